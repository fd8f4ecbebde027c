/*
 * Keeps one selection of voice, variant, rate and volume for all callers and hands text to a
 * Speaker, which exists from the first Start to the Stop that matches it. Methods that change
 * `current` then push the whole of it to the speaker through passOnSetting. While any voice is
 * installed, `current.voice` names one of them: the constructor, LoadSettings and SelectVoice let
 * no other in, and passOnSetting relies on it. `kept` holds settings by language, from the
 * registry or ApplyLanguageEntry, and SelectVoice takes rate and volume from it when the language
 * changes.
 */
#include "toolkit/speech/TTSManager.h"

#include "platform/core/Machine.h"
#include "platform/core/Modules.h"
#include "platform/core/Unicode.h"
#include "toolkit/speech/Speaker.h"

#include <algorithm>
#include <map>

using namespace speech;

namespace {

constexpr WCHAR engineName[] = u"eSpeak NG";
constexpr WCHAR maleVariant[] = u"Male", femaleVariant[] = u"Female";
constexpr char firstLanguage[] = "en-us";

// A range, with the value that applies when none was chosen. For the rates, clamp turns 50 into 80
// and 500 into 400.
struct Scale {
    int minimum, preset, maximum;
    int clamp(int value) const { return std::clamp(value, minimum, maximum); }
};
constexpr Scale rates{80, 175, 400}; // words a minute
constexpr Scale volumes{0, 80, 100};

CString nameOf(const Voice& voice) { return platform::fromUtf8(voice.name); }

// The codes by which callers recognise a voice.
CString codeOf(const Voice& voice) {
    // The keys must be spelt as the synthesizer spells its languages. One that is not listed, such
    // as "fr-be", gives "UND".
    static const std::map<std::string, const WCHAR*> codes{
        {"en-us", u"ENU"}, {"en-gb", u"ENG"}, {"de", u"GED"}, {"fr-fr", u"FRF"}, {"nl", u"DUN"},
        {"sv", u"SWS"},    {"es", u"SPE"},    {"it", u"ITI"}, {"pt-br", u"PTB"}, {"ru", u"RUR"}};
    const auto found = codes.find(voice.language);
    return found == codes.end() ? u"UND" : found->second;
}

// ---- the registry: the present setting in one key, those of the languages in numbered keys below it ----

constexpr WCHAR settingsKey[] = u"TextToSpeech";

void writeSetting(CRegKey& key, const TTSVoiceSetting& setting) {
    key.SetStringValue(u"Engine", setting.engine);
    key.SetStringValue(u"Voice", setting.voice);
    key.SetStringValue(u"Variant", setting.variant);
    key.SetDWORDValue(u"Rate", DWORD(setting.rate));
    key.SetDWORDValue(u"Volume", DWORD(setting.volume));
}

// Gives nothing when the key can't be opened or names another engine. Single values that are
// missing do no harm: the variant falls back to male, rate and volume to their presets.
std::optional<TTSVoiceSetting> readSetting(HKEY parent, LPCWSTR name) {
    CRegKey key;
    if (key.Open(parent, name, KEY_READ) != ERROR_SUCCESS)
        return std::nullopt;
    // A value that can't be read becomes an empty text, so a key without "Engine" fails the
    // comparison at the end.
    const auto text = [&](LPCWSTR value) {
        WCHAR buffer[MAX_PATH];
        ULONG length = MAX_PATH;
        return CString(key.QueryStringValue(value, buffer, &length) == ERROR_SUCCESS ? buffer : u"");
    };
    // A stored number beyond the range of int turns negative in the cast and so ends at the
    // minimum.
    const auto number = [&](LPCWSTR value, const Scale& scale) {
        DWORD stored = 0;
        return key.QueryDWORDValue(value, stored) == ERROR_SUCCESS ? scale.clamp(int(stored)) : scale.preset;
    };
    const TTSVoiceSetting setting{text(u"Engine"), text(u"Voice"),
                                  text(u"Variant") == femaleVariant ? femaleVariant : maleVariant,
                                  number(u"Rate", rates), number(u"Volume", volumes)};
    return setting.engine == engineName ? std::optional(setting) : std::nullopt;
}

class Manager final : public ITTSManager {
public:
    // The first voice is taken to begin with, then each "en-us" voice replaces it, so the last of
    // those wins.
    Manager() {
        for (const Voice& voice : synthesizer.voices())
            if (current.voice.IsEmpty() || voice.language == firstLanguage)
                current.voice = nameOf(voice);
    }

    std::vector<TTSLanguageEntry> GetLanguageEntries() override {
        std::vector<TTSLanguageEntry> entries{{languageOf(current), current}};
        // A setting kept for the very language of the present voice is left out, since the first
        // entry already speaks for that language.
        for (const auto& [language, setting] : kept)
            if (language != entries.front().language)
                entries.push_back({language, setting});
        return entries;
    }

    BOOL LoadSettings(HKEY parent) override {
        const auto stored = readSetting(parent, settingsKey);
        CRegKey key;
        // All checks come before the first change, so FALSE leaves both `current` and `kept` as
        // they were.
        if (!stored || !findVoice(stored->voice) || key.Open(parent, settingsKey, KEY_READ) != ERROR_SUCCESS)
            return FALSE;
        current = *stored;
        kept.clear();
        for (DWORD index = 0;; ++index) {
            WCHAR name[MAX_PATH];
            // RegEnumKeyExW overwrites the length with that of the name it found, so each round
            // must start from the full size again.
            DWORD length = MAX_PATH;
            if (RegEnumKeyExW(key, index, name, &length, nullptr, nullptr, nullptr, nullptr) != ERROR_SUCCESS)
                break;
            // The subkeys are named by language id in decimal: "1031" becomes 0x407. Settings
            // whose voice is no longer installed are passed over.
            if (const auto setting = readSetting(key, name); setting && findVoice(setting->voice))
                kept[LANGID(_wtoi(name))] = *setting;
        }
        passOnSetting();
        return TRUE;
    }

    void SaveSettings(HKEY parent) override {
        CRegKey key;
        if (key.Create(parent, settingsKey) != ERROR_SUCCESS)
            return;
        writeSetting(key, current);
        // The decimal names are what LoadSettings turns back into language ids; both must change
        // together.
        for (const auto& [language, setting] : kept)
            if (CRegKey own; own.Create(key, platform::format(u"%d", {language}).c_str()) == ERROR_SUCCESS)
                writeSetting(own, setting);
    }

    BOOL Start() override {
        if (synthesizer.voices().empty())
            return FALSE;
        // Only the first of several starts makes the speaker.
        if (starts++ == 0)
            speaker.emplace(synthesizer);
        // A new speaker has been given nothing but the synthesizer, so it needs the manner before
        // the first text.
        passOnSetting();
        return TRUE;
    }
    void Stop() override {
        // A Stop without a Start is ignored, which keeps the count from going below zero.
        if (starts > 0 && --starts == 0)
            speaker.reset();
    }

    void ApplyLanguageEntry(LANGID language, const TTSLanguageEntry& entry) override {
        // The argument decides the language, not the one inside the entry. An entry without a
        // setting leaves what was kept, and nothing changes for the speaker until SelectVoice.
        if (entry.setting)
            kept[language] = *entry.setting;
    }

    void GetCurrentEngine(CString& engine) override { engine = current.engine; }
    BOOL GetEngines(std::vector<CString>& engines) override {
        engines = {engineName};
        return TRUE;
    }
    BOOL GetVoices(LPCWSTR engine, std::vector<TTSVoice>& voices) override {
        voices.clear();
        if (current.engine != engine)
            return FALSE;
        for (const Voice& voice : synthesizer.voices())
            voices.push_back({nameOf(voice), codeOf(voice)});
        return TRUE;
    }
    BOOL GetVoiceNames(LPCWSTR engine, std::vector<CString>& names) override {
        std::vector<TTSVoice> voices;
        const BOOL found = GetVoices(engine, voices);
        // GetVoices leaves its list empty for an unknown engine, so the names end up empty along
        // with FALSE.
        names.clear();
        for (const TTSVoice& voice : voices)
            names.push_back(voice.name);
        return found;
    }
    BOOL GetVariants(LPCWSTR engine, LPCWSTR voice, std::vector<CString>& variants) override {
        variants.clear();
        if (current.engine == engine && findVoice(voice))
            variants = {maleVariant, femaleVariant};
        return !variants.empty();
    }

    // With a single engine there is nothing to switch; the answer only tells whether the name is
    // the right one.
    BOOL SelectEngine(LPCWSTR engine) override { return current.engine == engine; }
    BOOL SelectVoice(LPCWSTR voice) override {
        if (!findVoice(voice))
            return FALSE;
        // Must be taken before the voice is replaced, as languageOf looks at the voice in
        // `current`.
        const LANGID before = PRIMARYLANGID(languageOf(current));
        current.voice = voice;
        const LANGID now = PRIMARYLANGID(languageOf(current));
        // Only the primary languages are compared: settings kept for 0x407 serve a voice of 0xC07
        // too, as both have the primary language 0x07. A change within one primary language keeps
        // the present rate and volume. If several kept entries match, the one with the highest id
        // is applied last and wins.
        for (const auto& [language, setting] : kept)
            if (now != before && PRIMARYLANGID(language) == now) {
                SetRate(setting.rate);
                SetVolume(setting.volume);
            }
        passOnSetting();
        return TRUE;
    }
    BOOL SelectVariant(LPCWSTR variant) override {
        const CString name = variant;
        if (name != maleVariant && name != femaleVariant)
            return FALSE;
        current.variant = name;
        passOnSetting();
        return TRUE;
    }
    void GetCurrentVoice(CString& voice) override { voice = current.voice; }
    void GetCurrentVariant(CString& variant) override { variant = current.variant; }

    void SetDefaultRate() override { SetRate(rates.preset); }
    void SetDefaultVolume() override { SetVolume(volumes.preset); }
    int GetRate() override { return current.rate; }
    void GetRateRange(int& minimum, int& maximum) override {
        minimum = rates.minimum;
        maximum = rates.maximum;
    }
    void SetRate(int rate) override {
        current.rate = rates.clamp(rate);
        passOnSetting();
    }
    int GetVolume() override { return current.volume; }
    void GetVolumeRange(int& minimum, int& maximum) override {
        minimum = volumes.minimum;
        maximum = volumes.maximum;
    }
    void SetVolume(int volume) override {
        current.volume = volumes.clamp(volume);
        passOnSetting();
    }

    void Speak(LPCWSTR text, int length) override {
        // Without a speaker, that is outside Start and Stop, the text is dropped.
        if (speaker && text && length > 0)
            speaker->say({text, size_t(length)});
    }
    void Pause() override {
        if (speaker)
            speaker->pause(true);
    }
    void Resume() override {
        if (speaker)
            speaker->pause(false);
    }
    void StopSpeaking() override {
        if (speaker)
            speaker->stop();
    }
    BOOL IsPaused() override { return speaker && speaker->isPaused(); }

private:
    // Compares the whole name in UTF-8, case included. The result points into the synthesizer's
    // own list; null means that no such voice is installed.
    const Voice* findVoice(const CString& name) {
        const std::string wanted = platform::toUtf8(name.text());
        for (const Voice& voice : synthesizer.voices())
            if (voice.name == wanted)
                return &voice;
        return nullptr;
    }

    // Turns a voice's language into a locale name, "en-us" into "en_us", and asks the platform for
    // its id. A voice that isn't installed is looked up as an empty locale.
    LANGID languageOf(const TTSVoiceSetting& setting) {
        const Voice* const voice = findVoice(setting.voice);
        std::string locale = voice ? voice->language : "";
        std::replace(locale.begin(), locale.end(), '-', '_');
        const LANGID language = platform::languageIdOf(locale.c_str());
        constexpr LANGID mainCountry = 0x400;
        // An id without a country gets the default one: 0x07 becomes 0x407. Zero stays zero, so
        // that an unknown language doesn't turn into 0x400.
        return language != 0 && language == PRIMARYLANGID(language) ? language | mainCountry : language;
    }

    // Does nothing while stopped; Start calls it again. The voice is found whenever there is a
    // speaker, because Start refuses to make one without voices.
    void passOnSetting() {
        if (speaker)
            speaker->setManner({findVoice(current.voice)->file, current.variant == femaleVariant,
                                current.rate, current.volume});
    }

    Synthesizer& synthesizer = loadSynthesizer();
    TTSVoiceSetting current{engineName, u"", maleVariant, rates.preset, volumes.preset};
    std::map<LANGID, TTSVoiceSetting> kept;
    int starts = 0;
    std::optional<Speaker> speaker; // while started
};

// Callers hold plain pointers to this manager, which last until `users` falls to zero.
std::unique_ptr<Manager> sharedManager;
int users = 0;

// Initialised for its effect, before anyone can ask for the library: it makes both functions known
// under the names that callers look up.
const HMODULE library = platform::registerModule(
    {.name = TTS_LIBRARY_NAME,
     .entries = {{"InitializeTTSManager", reinterpret_cast<void*>(&InitializeTTSManager)},
                 {"ReleaseTTSManager", reinterpret_cast<void*>(&ReleaseTTSManager)}}});

} // namespace

// A null argument fails before the count goes up, so that call must not be matched by a release.
BOOL InitializeTTSManager(ITTSManager** manager) {
    if (!manager)
        return FALSE;
    if (users++ == 0)
        sharedManager = std::make_unique<Manager>();
    *manager = sharedManager.get();
    return TRUE;
}

void ReleaseTTSManager() {
    // The last release destroys the manager along with its selection and kept settings; what
    // SaveSettings hasn't written is lost.
    if (users > 0 && --users == 0)
        sharedManager.reset();
}
