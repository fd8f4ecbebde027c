#include "toolkit/speech/Synthesizer.h"

#include "platform/core/Text.h"
#include "toolkit/speech/SoundOutput.h"

#include <espeak-ng/espeak_ng.h>

#include <clocale>

namespace speech {

namespace {

int onSound(short* samples, int count, espeak_EVENT* events) {
    const auto& take = *static_cast<SoundTaker*>(events->user_data);
    const bool goOn = !samples || take({samples, size_t(count)});
    return goOn ? 0 : 1;
}

} // namespace

const std::vector<Voice>& installedVoices() {
    static const std::vector<Voice> voices = [] {
        espeak_ng_InitializePath(nullptr);
        std::vector<Voice> found;
        // The first byte of `languages` is a priority.
        for (const espeak_VOICE** voice = espeak_ListVoices(nullptr); voice && *voice; ++voice)
            found.push_back(
                {platform::fromUtf8((*voice)->name), (*voice)->languages + 1, (*voice)->identifier});
        return found;
    }();
    return voices;
}

bool startSynthesizer() {
    static const bool started = [] {
        if (installedVoices().empty())
            return false;
        const std::string hostLocale = std::setlocale(LC_CTYPE, nullptr); // the library changes it
        const bool ready = espeak_ng_Initialize(nullptr) == ENS_OK &&
                           espeak_ng_InitializeOutput(ENOUTPUT_MODE_SYNCHRONOUS, 0, nullptr) == ENS_OK;
        std::setlocale(LC_CTYPE, hostLocale.c_str());
        espeak_SetSynthCallback(onSound);
        return ready && espeak_ng_GetSampleRate() == sampleRate;
    }();
    return started;
}

void synthesize(const std::u16string& text, const Manner& manner, SoundTaker take) {
    static std::string loadedVoice;
    if (const std::string voice = manner.voiceFile + (manner.female ? "+f3" : ""); voice != loadedVoice) {
        if (espeak_ng_SetVoiceByName(voice.c_str()) != ENS_OK)
            return;
        loadedVoice = voice;
    }
    espeak_ng_SetParameter(espeakRATE, manner.wordsPerMinute, 0);
    espeak_ng_SetParameter(espeakVOLUME, manner.volume, 0);
    // A sign that stands alone, as one that has just been typed, is called by its name.
    espeak_ng_SetParameter(espeakPUNCTUATION, text.size() == 1 ? espeakPUNCT_ALL : espeakPUNCT_NONE, 0);
    const std::string utf8 = platform::toUtf8(text);
    espeak_ng_Synthesize(utf8.c_str(), utf8.size() + 1, 0, POS_CHARACTER, 0,
                         espeakCHARS_UTF8 | espeakENDPAUSE, nullptr, &take);
}

} // namespace speech
