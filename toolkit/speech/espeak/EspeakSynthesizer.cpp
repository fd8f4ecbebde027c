// The speech library. It uses nothing of the ground, which loads it.
#include "platform/core/Lasting.h"
#include "toolkit/speech/SoundOutput.h"
#include "toolkit/speech/Synthesizer.h"

#include <espeak-ng/espeak_ng.h>

#include <algorithm>
#include <clocale>
#include <optional>

namespace speech {

namespace {

// Called by eSpeak NG during espeak_ng_Synthesize, with the taker's address in `user_data`. Null
// samples mark the end of the synthesis and aren't passed on. Returning 1 makes the engine stop.
int onSound(short* samples, int count, espeak_EVENT* events) {
    const auto& take = *static_cast<SoundTaker*>(events->user_data);
    const bool goOn = !samples || take({samples, size_t(count)});
    return goOn ? 0 : 1;
}

// Counts the bytes that begin a UTF-8 character, leaving out continuation bytes (binary 10xxxxxx).
// The two bytes C3 A9 count as one character, "ab" as two, an empty text as none.
bool isOneCharacter(const std::string& text) {
    return std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; }) == 1;
}

class EspeakSynthesizer final : public Synthesizer {
public:
    EspeakSynthesizer() {
        // The path to the data must be set before the voices can be listed. Sounds are left to
        // start, so listing voices doesn't need them.
        espeak_ng_InitializePath(nullptr);
        // The first byte of `languages` is a priority.
        for (const espeak_VOICE** voice = espeak_ListVoices(nullptr); voice && *voice; ++voice)
            installed.push_back({(*voice)->name, (*voice)->languages + 1, (*voice)->identifier});
    }

    const std::vector<Voice>& voices() override { return installed; }

    bool start() override {
        // A failure is remembered as well as a success, so later calls return the same answer
        // without another attempt.
        if (!started)
            started = !installed.empty() && loadSounds();
        return *started;
    }

    void synthesize(const std::string& text, const Manner& manner, SoundTaker take) override {
        // The suffix picks a female variant of the same voice file. A voice is loaded only when it
        // differs from the last; if loading fails, nothing is spoken and `loadedVoice` keeps its
        // former value.
        if (const std::string voice = manner.voiceFile + (manner.female ? "+f3" : ""); voice != loadedVoice) {
            if (espeak_ng_SetVoiceByName(voice.c_str()) != ENS_OK)
                return;
            loadedVoice = voice;
        }
        espeak_ng_SetParameter(espeakRATE, manner.wordsPerMinute, 0);
        espeak_ng_SetParameter(espeakVOLUME, manner.volume, 0);
        // A sign that stands alone, as one that has just been typed, is called by its name.
        espeak_ng_SetParameter(espeakPUNCTUATION, isOneCharacter(text) ? espeakPUNCT_ALL : espeakPUNCT_NONE,
                               0);
        // The size includes the terminating null. Passing the address of `take` works because
        // output is synchronous: the callbacks are over when this call returns.
        espeak_ng_Synthesize(text.c_str(), text.size() + 1, 0, POS_CHARACTER, 0,
                             espeakCHARS_UTF8 | espeakENDPAUSE, nullptr, &take);
    }

private:
    static bool loadSounds() {
        // Copied, because a later setlocale may overwrite the text it returned.
        const std::string hostLocale = std::setlocale(LC_CTYPE, nullptr); // eSpeak NG changes it
        const bool ready = espeak_ng_Initialize(nullptr) == ENS_OK &&
                           espeak_ng_InitializeOutput(ENOUTPUT_MODE_SYNCHRONOUS, 0, nullptr) == ENS_OK;
        std::setlocale(LC_CTYPE, hostLocale.c_str());
        espeak_SetSynthCallback(onSound);
        // SoundOutput's rate is fixed, so an engine with another rate counts as a failed start.
        return ready && espeak_ng_GetSampleRate() == sampleRate;
    }

    std::vector<Voice> installed;
    std::optional<bool> started;
    std::string loadedVoice;
};

} // namespace

} // namespace speech

speech::Synthesizer* GetSynthesizer() {
    static speech::Synthesizer& only = platform::lasting<speech::EspeakSynthesizer>();
    return &only;
}
