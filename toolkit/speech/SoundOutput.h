// Where the speech manager's sound goes. The program sets the output; without one, speech is silent.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

namespace speech {

inline constexpr int sampleRate = 22050; // one channel, 16 bits, the machine's byte order

// Called from the window's thread and from the manager's own, but never from both at once. No call may block.
class SoundOutput {
public:
    virtual ~SoundOutput() = default;

    // A text has been queued; its sound follows.
    virtual void announce(std::u16string_view text) {}
    // Appends to what waits to be played.
    virtual void play(std::span<const int16_t> samples) = 0;
    // Samples not yet played. The manager keeps only a fraction of a second ahead of the listener.
    virtual size_t waiting() = 0;
    virtual void pause(bool paused) = 0;
    // Drops what waits.
    virtual void discard() = 0;
};

// The previous output is not called any more when this returns.
void setSoundOutput(std::shared_ptr<SoundOutput> output);
// Returns when the sound of all queued texts has gone to the output, or speech is paused.
void waitUntilSpoken();

} // namespace speech
