// Turning text into sound. The speech library does it, a shared object of its own: eSpeak NG's licence binds
// whoever links it, and no host has to.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

namespace speech {

// All texts are UTF-8.
struct Voice {
    std::string name;
    std::string language; // "en-us"
    std::string file;
};

struct Manner {
    std::string voiceFile;
    bool female = false;
    int wordsPerMinute = 0;
    int volume = 0; // percent
};

using SoundTaker = std::function<bool(std::span<const int16_t> samples)>;

class Synthesizer {
public:
    virtual const std::vector<Voice>& voices() = 0; // that are installed
    // Loads the sound data, once. False when they are missing.
    virtual bool start() = 0;
    // Hands the sound to `take` piece by piece, until that returns false. One call at a time.
    virtual void synthesize(const std::string& text, const Manner& manner, SoundTaker take) = 0;

protected:
    ~Synthesizer() = default;
};

// The speech library's, which stays loaded. Without the library, or without eSpeak NG, it has no voices.
Synthesizer& loadSynthesizer();

} // namespace speech

// What the speech library exports.
extern "C" speech::Synthesizer* GetSynthesizer();
