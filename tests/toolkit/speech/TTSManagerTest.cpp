/*
 * The speech manager is loaded from its library, and its sound goes into memory, where the tests
 * measure it. Speak returns before the text is spoken, so soundOf waits and then takes the samples
 * away, leaving the next call an empty buffer. The output is set for the whole process: SetUp
 * installs it before the manager starts, and TearDown removes it after the library is released.
 */
#include "toolkit/speech/TTSManager.h"

#include "platform/core/Modules.h"
#include "toolkit/kernel/Kernel.h"
#include "toolkit/speech/MemorySound.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <thread>

namespace {

// The manager, reached the way the editor reaches it.
struct Speech : testing::Test {
    void SetUp() override {
        // With this flag, libraries that this one needs are looked for in its own folder first.
        library = LoadLibraryExW((KernelHomeFolder() + TTS_LIBRARY_NAME).c_str(), nullptr,
                                 LOAD_WITH_ALTERED_SEARCH_PATH);
        ASSERT_TRUE(library);
        InitializeTTSManagerProc(GetProcAddress(library, "InitializeTTSManager"))(&manager);
        speech::setSoundOutput(sound);
        ASSERT_TRUE(manager->Start());
    }
    void TearDown() override {
        // The manager is stopped and released while its library is still loaded, as the code for
        // both lies there.
        manager->Stop();
        ReleaseTTSManagerProc(GetProcAddress(library, "ReleaseTTSManager"))();
        FreeLibrary(library);
        speech::setSoundOutput(nullptr);
    }

    // The samples are taken out, but the list of spoken texts keeps growing. During a pause the
    // result is empty.
    std::vector<int16_t> soundOf(const CString& text) {
        manager->Speak(text, text.GetLength());
        speech::waitUntilSpoken();
        return std::exchange(sound->samples, {});
    }
    // Looks among the current engine's voices for a language code and gives the voice's name, or
    // an empty string if there is none.
    CString voiceCoded(LPCWSTR code) {
        CString engine;
        std::vector<TTSVoice> voices;
        manager->GetCurrentEngine(engine);
        manager->GetVoices(engine, voices);
        const auto found = std::ranges::find(voices, CString(code), &TTSVoice::language);
        return found == voices.end() ? CString() : found->name;
    }

    HMODULE library = nullptr;
    ITTSManager* manager = nullptr;
    const std::shared_ptr<speech::MemorySound> sound = std::make_shared<speech::MemorySound>();
};

TEST_F(Speech, RateAndVolumeChangeTheSound) {
    const CString text = u"Good morning. How are you?";
    const auto usual = soundOf(text);
    EXPECT_EQ(sound->texts, std::vector{text.text()});
    // The usual sound must last over a second, which gives the comparisons of length and loudness
    // below something to measure.
    ASSERT_GT(usual.size(), size_t(speech::sampleRate));
    manager->SetRate(10000);
    manager->SetVolume(20);
    const auto changed = soundOf(text);
    EXPECT_LT(changed.size(), usual.size() * 2 / 3);
    EXPECT_LT(std::ranges::max(changed), std::ranges::max(usual) / 2);
    EXPECT_GT(std::ranges::max(soundOf(u",")), 100); // a typed comma is heard
}

TEST_F(Speech, HasAVoiceForEachInterfaceLanguage) {
    for (const LPCWSTR code : {u"ENU", u"ENG", u"GED", u"FRF", u"DUN", u"SWS", u"SPE", u"ITI", u"PTB"}) {
        ASSERT_TRUE(manager->SelectVoice(voiceCoded(code)));
        ASSERT_TRUE(manager->SelectVariant(u"Female"));
        EXPECT_FALSE(soundOf(u"7").empty());
    }
    // Names that aren't on offer are refused.
    EXPECT_FALSE(manager->SelectVoice(u"../../etc/passwd"));
    EXPECT_FALSE(manager->SelectVariant(u"Robot"));
    EXPECT_FALSE(manager->SelectEngine(u"Other"));
}

TEST_F(Speech, APauseHoldsTheSoundBackAndStoppingDropsIt) {
    manager->Pause();
    EXPECT_TRUE(soundOf(u"later").empty());
    manager->Resume();
    // Nothing new is spoken here; the sound is that of "later", held back until now.
    EXPECT_FALSE(soundOf(u"").empty());

    manager->Pause();
    soundOf(u"never. Nor this.");
    manager->StopSpeaking();
    // Stopping also ends the pause, so an empty result below means that the text was dropped and
    // not just held.
    EXPECT_FALSE(manager->IsPaused());
    EXPECT_TRUE(soundOf(u"").empty());
    EXPECT_EQ(sound->interruptions, 1);
}

TEST_F(Speech, StaysOnlyALittleAheadOfTheListener) {
    // An output that never plays anything: what it was given keeps waiting. It counts as full
    // after a quarter of a second. The flag is atomic because the test watches it while speech is
    // being made.
    struct Stalled : speech::MemorySound {
        std::atomic<bool> isFull = false;
        size_t waiting() override {
            isFull = samples.size() > speech::sampleRate / 4;
            return samples.size();
        }
    };
    const auto output = std::make_shared<Stalled>();
    speech::setSoundOutput(output);
    const std::u16string page(5000, u'7');
    manager->Speak(page.c_str(), int(page.size()));
    while (!output->isFull)
        std::this_thread::yield();
    manager->StopSpeaking();
    // The samples may be read only once nothing is being added. Of 5000 digits, less than a second
    // may have been made.
    speech::waitUntilSpoken();
    EXPECT_LT(output->samples.size(), size_t(speech::sampleRate));
}

TEST_F(Speech, SettingsComeBackFromTheRegistry) {
    CRegKey key;
    key.Create(HKEY_CURRENT_USER, u"Software\\SpeechTest");
    EXPECT_FALSE(manager->LoadSettings(key));
    manager->SelectVoice(voiceCoded(u"GED"));
    manager->SetRate(222);
    // The entry in front is the one for German, and it is stored with the voice and the rate of
    // 222 just chosen.
    const TTSLanguageEntry german = manager->GetLanguageEntries().front();
    EXPECT_EQ(german.language, 0x407);
    manager->ApplyLanguageEntry(german.language, german);
    manager->SelectVoice(voiceCoded(u"SWS"));
    manager->SetRate(111);
    manager->SaveSettings(key);

    // A new manager has none of these values in memory, so they must come from the registry.
    manager->Stop();
    ReleaseTTSManager();
    InitializeTTSManager(&manager);
    ASSERT_TRUE(manager->LoadSettings(key));
    CString voice;
    manager->GetCurrentVoice(voice);
    EXPECT_EQ(voice, voiceCoded(u"SWS"));
    EXPECT_EQ(manager->GetRate(), 111);
    // Choosing a German voice brings back the rate stored for that language, in place of 111.
    manager->SelectVoice(voiceCoded(u"GED"));
    EXPECT_EQ(manager->GetRate(), 222);
}

} // namespace
