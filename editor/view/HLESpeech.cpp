/*
 * Speaks through a manager that comes out of a library loaded at run time. Load does its work
 * once, on the first question for the manager or a voice, and leaves null or FALSE behind where a
 * step fails; Switch builds on that answer. Switching on starts the manager and gives it stored
 * settings, or else a voice by the UI language. Changes of rate or defaults raise m_bChanged, and
 * when a page closes that flag decides whether anything is written to the application's registry
 * key.
 */
#include "editor/view/HLESpeech.h"

#include "frame/control/Platform.h"
#include "platform/mfc/App.h"
#include "toolkit/kernel/Kernel.h"
#include "toolkit/kernel/Languages.h"

#include <algorithm>

namespace {

constexpr LANGID US_ENGLISH = 0x409;

LPCWSTR VoiceCodeOf(int nUILanguage) {
    constexpr std::pair<int, LPCWSTR> CODES[] = {{LANGUAGE_GERMAN, u"GED"},   {LANGUAGE_FRENCH, u"FRF"},
                                                 {LANGUAGE_DUTCH, u"DUN"},    {LANGUAGE_SWEDISH, u"SWS"},
                                                 {LANGUAGE_SPANISH, u"SPE"},  {LANGUAGE_ITALIAN, u"ITI"},
                                                 {LANGUAGE_BRAZILIAN, u"PTB"}};
    for (const auto& [nLanguage, pszCode] : CODES)
        if (nLanguage == nUILanguage)
            return pszCode;
    return u"ENU";
}

// Only by a full path: a bare name would be looked for in folders that others can write.
HMODULE LoadManagerLibrary() {
    WCHAR szHome[1024] = {};
    krnGetHomePathW(szHome, int(std::size(szHome)));
    if (!ground::isAbsolutePath(szHome))
        return nullptr;
    // The flag needs a full path and makes the loader look for the library's own dependencies in
    // its folder. No separator is added between the folder and the name.
    return ::LoadLibraryExW(CString(szHome) + TTS_LIBRARY_NAME, nullptr, LOAD_WITH_ALTERED_SEARCH_PATH);
}

// FALSE means either that the key couldn't be opened or that the work failed. The key belongs to
// the caller of GetAppRegistryKey, so it is closed here after the work.
template <class Work>
BOOL WithApplicationKey(Work work) {
    const HKEY hKey = AfxGetApp()->GetAppRegistryKey();
    const BOOL bDone = hKey && work(hKey);
    if (hKey)
        ::RegCloseKey(hKey);
    return bDone;
}

} // namespace

void CHLESpeech::Load() {
    // The flag is set before the attempt, so a failed load isn't tried again at every question.
    if (std::exchange(m_bLoaded, TRUE))
        return;
    m_hLibrary = LoadManagerLibrary();
    if (!m_hLibrary)
        return;
    if (const auto pfnInitialize =
            InitializeTTSManagerProc(::GetProcAddress(m_hLibrary, "InitializeTTSManager")))
        pfnInitialize(&m_pManager);
    if (!m_pManager)
        return;
    // Started only while the voices are looked up; m_bOn stays FALSE, and Switch starts the
    // manager again.
    const BOOL bStarted = m_pManager->Start();
    m_bHasVoice = FindAnyVoice();
    if (bStarted)
        m_pManager->Stop();
}

CHLESpeech::~CHLESpeech() {
    // The order matters: the release function lives in the library, so the library goes last.
    Switch(FALSE, 0);
    if (const auto pfnRelease =
            m_pManager ? ReleaseTTSManagerProc(::GetProcAddress(m_hLibrary, "ReleaseTTSManager")) : nullptr)
        pfnRelease();
    if (m_hLibrary)
        ::FreeLibrary(m_hLibrary);
}

BOOL CHLESpeech::FindAnyVoice() const {
    std::vector<CString> engines;
    m_pManager->GetEngines(engines);
    for (const CString& strEngine : engines) {
        std::vector<CString> voices;
        m_pManager->GetVoiceNames(strEngine, voices);
        // A voice counts only if it has at least one variant.
        for (const CString& strVoice : voices)
            if (std::vector<CString> variants;
                m_pManager->GetVariants(strEngine, strVoice, variants) && !variants.empty())
                return TRUE;
    }
    return FALSE;
}

void CHLESpeech::Switch(BOOL bOn, int nUILanguage) {
    // The state is compared first, so switching off what was never on, as the destructor may do,
    // doesn't load the library.
    if (m_bOn == (bOn != FALSE) || !HasVoice())
        return;
    if (!bOn) {
        m_pManager->Stop();
        m_bOn = FALSE;
        return;
    }
    m_bOn = m_pManager->Start() != FALSE;
    if (!WithApplicationKey([&](HKEY hKey) { return m_pManager->LoadSettings(hKey); }))
        SelectDefaultVoice(nUILanguage);
}

void CHLESpeech::SelectDefaultVoice(int nUILanguage) {
    CString strEngine;
    std::vector<TTSVoice> voices;
    m_pManager->GetCurrentEngine(strEngine);
    m_pManager->GetVoices(strEngine, voices);
    // For Dutch the order is DUN, ENU, ENG, ENA. If none of them is found, the manager's present
    // voice stays.
    for (const LPCWSTR pszCode : {VoiceCodeOf(nUILanguage), u"ENU", u"ENG", u"ENA"}) {
        // Searched from the back: of several voices for one language the last is taken.
        const auto voice = std::find_if(voices.rbegin(), voices.rend(), [&](const TTSVoice& each) {
            return each.language.CompareNoCase(pszCode) == 0;
        });
        if (voice == voices.rend())
            continue;
        m_pManager->SelectVoice(voice->name);
        if (std::vector<CString> variants;
            m_pManager->GetVariants(strEngine, voice->name, variants) && !variants.empty())
            m_pManager->SelectVariant(variants.front());
        return;
    }
}

void CHLESpeech::TogglePause() { m_pManager->IsPaused() ? m_pManager->Resume() : m_pManager->Pause(); }

void CHLESpeech::ChangeRate(int nSteps) {
    int nMin = 0, nMax = 0;
    m_pManager->GetRateRange(nMin, nMax);
    // One step is a hundredth of the range, but at least 1: a range of 50 to 250 gives steps of 2,
    // a range of 0 to 40 steps of 1.
    const int nRate =
        std::clamp(m_pManager->GetRate() + nSteps * std::max((nMax - nMin) / 100, 1), nMin, nMax);
    // Compared before the new rate is set; a key pressed at the end of the range changes nothing
    // and leaves the flag alone.
    m_bChanged |= nRate != m_pManager->GetRate();
    m_pManager->SetRate(nRate);
}

void CHLESpeech::RestoreDefaults() {
    m_pManager->SetDefaultRate();
    m_pManager->SetDefaultVolume();
    m_bChanged = TRUE;
}

// The manager's first entry is what it speaks with now.
void CHLESpeech::KeepChanges(LANGID language) {
    const std::vector<TTSLanguageEntry> entries = m_pManager->GetLanguageEntries();
    const auto entry = std::ranges::find(entries, language, &TTSLanguageEntry::language);
    // The exchange comes first, so the flag is cleared even if the language has no entry to apply
    // the changes to.
    if (std::exchange(m_bChanged, FALSE) && entry != entries.end() && entry->setting)
        m_pManager->ApplyLanguageEntry(language, entries.front());
}

void CHLESpeech::OnPageClosing(int nTextLanguage) {
    m_pManager->StopSpeaking();
    if (!m_bChanged)
        return;
    LANGID language = 0;
    // A result of 0 means that the language was found. The entry is applied before the settings
    // are saved.
    KeepChanges(ChrGetLanguageInfo(nTextLanguage, language) == 0 ? language : US_ENGLISH);
    SaveSettings(*m_pManager);
}

void CHLESpeech::SaveSettings(ITTSManager& manager) {
    WithApplicationKey([&](HKEY hKey) { return manager.SaveSettings(hKey), true; });
}
