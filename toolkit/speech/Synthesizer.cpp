#include "toolkit/speech/Synthesizer.h"

#include "platform/core/Files.h"
#include "platform/core/Lasting.h"
#include "platform/core/Modules.h"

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
    const auto ground = platform::findModule(platform::moduleAt(reinterpret_cast<void*>(&loadSynthesizer)));
    const std::u16string folder = platform::splitPath(ground->path).folder;
    const HMODULE library = LoadLibrary(platform::joinPath(folder, u"liblumeric-speech.so").c_str());
    const FARPROC entry = library ? GetProcAddress(library, "GetSynthesizer") : nullptr;
    return entry ? *reinterpret_cast<decltype(&GetSynthesizer)>(entry)() : silent;
}

} // namespace speech
