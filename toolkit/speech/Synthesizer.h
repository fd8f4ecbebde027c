// Turning text into sound. Synthesizer.cpp is the only file that knows eSpeak NG.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

namespace speech {

struct Voice {
    std::u16string name;
    std::string language; // "en-us"
    std::string file;
};
const std::vector<Voice>& installedVoices();

struct Manner {
    std::string voiceFile;
    bool female = false;
    int wordsPerMinute = 0;
    int volume = 0; // percent
};

// Loads the sound data, once. False when they are missing.
bool startSynthesizer();
// Hands the sound to `take` piece by piece, until that returns false. One call at a time.
using SoundTaker = std::function<bool(std::span<const int16_t> samples)>;
void synthesize(const std::u16string& text, const Manner& manner, SoundTaker take);

} // namespace speech
