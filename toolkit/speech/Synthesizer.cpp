/*
 * Looks up GetSynthesizer in the speech library and returns the synthesizer it hands out. Without
 * that entry, callers get a silent one that lists no voices and whose start fails, so they need no
 * null check.
 */
#include "toolkit/speech/Synthesizer.h"

#include "platform/core/Lasting.h"
#include "toolkit/support/OptionalLibrary.h"

namespace speech {

namespace {

struct WithoutVoices final : Synthesizer {
    const std::vector<Voice>& voices() override { return none; }
    bool start() override { return false; }
    void synthesize(const std::string&, const Manner&, SoundTaker) override {}

    const std::vector<Voice> none{};
};

} // namespace

Synthesizer& loadSynthesizer() {
    static Synthesizer& silent = platform::lasting<WithoutVoices>();
    const FARPROC entry = toolkit::entryOf(u"liblumeric-speech.so", "GetSynthesizer");
    return entry ? *reinterpret_cast<decltype(&GetSynthesizer)>(entry)() : silent;
}

} // namespace speech
