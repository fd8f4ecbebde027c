// The view's voice: it keeps the speech manager started while speech is on. The manager and the voices are
// loaded when somebody first asks for them; without them, nothing here has an effect.
#pragma once

#include "platform/core/Modules.h"
#include "toolkit/speech/TTSManager.h"

class CHLESpeech {
public:
    CHLESpeech() = default;
    ~CHLESpeech();
    CHLESpeech(const CHLESpeech&) = delete;
    CHLESpeech& operator=(const CHLESpeech&) = delete;

    ITTSManager* GetManager() { return Load(), m_pManager; }
    BOOL HasVoice() { return Load(), m_bHasVoice; }
    BOOL IsOn() const { return m_bOn; }
    void Switch(BOOL bOn, int nUILanguage); // the language chooses the voice until one is stored

    // Only while speech is on.
    void TogglePause();
    void ChangeRate(int nSteps);
    void RestoreDefaults();
    void KeepChanges(LANGID language); // of rate and volume, for the voices of that language
    void OnPageClosing(int nTextLanguage);
    static void SaveSettings(ITTSManager& manager);

private:
    void Load();
    BOOL FindAnyVoice() const;
    void SelectDefaultVoice(int nUILanguage);

    BOOL m_bLoaded = FALSE; // or tried to
    HMODULE m_hLibrary = nullptr;
    ITTSManager* m_pManager = nullptr;
    BOOL m_bHasVoice = FALSE;
    BOOL m_bOn = FALSE;
    BOOL m_bChanged = FALSE; // by the speech keys
};
