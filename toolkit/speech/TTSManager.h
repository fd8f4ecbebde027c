// The text-to-speech manager. It is a library of its own: load TTS_LIBRARY_NAME from the kernel's home folder
// and look up the two entry points. All callers share one manager.
#pragma once

#include "platform/core/Registry.h"
#include "platform/core/Text.h"

#include <optional>
#include <vector>

struct TTSVoice {
    CString name;
    CString language; // three letters: "ENU", "GED"
};

struct TTSVoiceSetting {
    CString engine, voice, variant;
    int rate = 0;
    int volume = 0;
};

struct TTSLanguageEntry {
    LANGID language = 0;
    std::optional<TTSVoiceSetting> setting;
};

class ITTSManager {
public:
    // First the present selection under the language of its voice, then what is kept for other languages.
    virtual std::vector<TTSLanguageEntry> GetLanguageEntries() = 0;
    // FALSE when the key holds no settings, or none for a voice that is installed. The key stays open.
    virtual BOOL LoadSettings(HKEY key) = 0;
    virtual void SaveSettings(HKEY key) = 0;
    // Counted; the last Stop ends the speech.
    virtual BOOL Start() = 0;
    virtual void Stop() = 0;
    // Keeps the entry's setting for that language: choosing one of its voices brings back rate and volume.
    virtual void ApplyLanguageEntry(LANGID language, const TTSLanguageEntry& entry) = 0;

    virtual void GetCurrentEngine(CString& engine) = 0;
    virtual BOOL GetEngines(std::vector<CString>& engines) = 0;
    virtual BOOL GetVoices(LPCWSTR engine, std::vector<TTSVoice>& voices) = 0;
    virtual BOOL GetVoiceNames(LPCWSTR engine, std::vector<CString>& names) = 0;
    virtual BOOL GetVariants(LPCWSTR engine, LPCWSTR voice, std::vector<CString>& variants) = 0;
    virtual BOOL SelectEngine(LPCWSTR engine) = 0;
    virtual BOOL SelectVoice(LPCWSTR voice) = 0;
    virtual BOOL SelectVariant(LPCWSTR variant) = 0;
    virtual void GetCurrentVoice(CString& voice) = 0;
    virtual void GetCurrentVariant(CString& variant) = 0;

    // Values outside a range are taken as its nearest end. Changes are heard from the next sentence on.
    virtual void SetDefaultRate() = 0;
    virtual void SetDefaultVolume() = 0;
    virtual int GetRate() = 0;
    virtual void GetRateRange(int& minimum, int& maximum) = 0;
    virtual void SetRate(int rate) = 0;
    virtual int GetVolume() = 0;
    virtual void GetVolumeRange(int& minimum, int& maximum) = 0;
    virtual void SetVolume(int volume) = 0;

    // Queues the text and returns at once. Only between Start and Stop.
    virtual void Speak(LPCWSTR text, int length) = 0;
    virtual void Pause() = 0;
    virtual void Resume() = 0;
    virtual void StopSpeaking() = 0; // also ends a pause
    virtual BOOL IsPaused() = 0;

protected:
    ~ITTSManager() = default;
};

inline constexpr WCHAR TTS_LIBRARY_NAME[] = u"TTSManager.dll";

// Counted: each successful InitializeTTSManager needs its ReleaseTTSManager.
BOOL InitializeTTSManager(ITTSManager** manager);
void ReleaseTTSManager();
using InitializeTTSManagerProc = decltype(&InitializeTTSManager);
using ReleaseTTSManagerProc = decltype(&ReleaseTTSManager);
