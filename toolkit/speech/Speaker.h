// The queue of texts to be spoken, and the thread that turns them into sound for the output.
#pragma once

#include "toolkit/speech/Synthesizer.h"

#include <string_view>
#include <thread>

namespace speech {

// At most one exists at a time. Its end stops the speech.
class Speaker {
public:
    explicit Speaker(Synthesizer& synthesizer);
    ~Speaker();

    void setManner(const Manner& manner);
    void say(std::u16string_view text);
    void pause(bool paused);
    bool isPaused() const;
    void stop();

private:
    Synthesizer& synthesizer;
    std::thread thread; // started with the first text
};

} // namespace speech
