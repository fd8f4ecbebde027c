// A sound output that keeps what it gets, for tests and for programs that record speech.
#pragma once

#include "toolkit/speech/SoundOutput.h"

#include <string>
#include <vector>

namespace speech {

class MemorySound : public SoundOutput {
public:
    std::vector<std::u16string> texts; // complete as soon as the manager's Speak returns
    std::vector<int16_t> samples;      // read them after `waitUntilSpoken`
    bool paused = false;
    int interruptions = 0;

    void announce(std::u16string_view text) override { texts.emplace_back(text); }
    void play(std::span<const int16_t> more) override {
        samples.insert(samples.end(), more.begin(), more.end());
    }
    size_t waiting() override { return 0; }
    void pause(bool on) override { paused = on; }
    void discard() override { ++interruptions; }
};

} // namespace speech
