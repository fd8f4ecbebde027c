/*
 * Plays spoken samples by queueing them on an SDL device. SoundDevice installs the output for its
 * lifetime; the first play opens the device, and the other calls do nothing to SDL until then.
 */
#include "desktop/SoundDevice.h"

#include "toolkit/speech/SoundOutput.h"

#include <SDL.h>

#include <optional>

namespace desktop {

namespace {

// The device opens with the first sound, so a person who hears nothing spoken never waits for it.
class QueuedSound : public speech::SoundOutput {
public:
    ~QueuedSound() override {
        if (isOpen())
            SDL_CloseAudioDevice(*device);
    }

    void play(std::span<const int16_t> samples) override {
        // A failed attempt leaves 0 in device, which still counts as a value, so it isn't repeated
        // with every sound.
        if (!device)
            open();
        if (isOpen())
            SDL_QueueAudio(*device, samples.data(), Uint32(samples.size_bytes()));
    }
    // SDL counts bytes: 4800 of them are 2400 samples on the one channel.
    size_t waiting() override { return isOpen() ? SDL_GetQueuedAudioSize(*device) / sizeof(int16_t) : 0; }
    void pause(bool on) override {
        // Kept even without a device, so that open can apply it.
        paused = on;
        if (isOpen())
            SDL_PauseAudioDevice(*device, paused);
    }
    void discard() override {
        if (isOpen())
            SDL_ClearQueuedAudio(*device);
    }

private:
    bool isOpen() const { return device.value_or(0) != 0; }
    void open() {
        const SDL_AudioSpec wanted{
            .freq = speech::sampleRate, .format = AUDIO_S16SYS, .channels = 1, .samples = 1024};
        device = SDL_WasInit(SDL_INIT_AUDIO) ? SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0) : 0;
        // SDL opens a device paused, so this call is also what starts the sound.
        pause(paused);
    }

    std::optional<SDL_AudioDeviceID> device; // 0: there is none
    bool paused = false;
};

} // namespace

SoundDevice::SoundDevice() {
    SDL_InitSubSystem(SDL_INIT_AUDIO);
    speech::setSoundOutput(std::make_shared<QueuedSound>());
}

SoundDevice::~SoundDevice() { speech::setSoundOutput(nullptr); }

} // namespace desktop
