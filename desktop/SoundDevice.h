// As long as this stands, spoken output goes to the desktop's sound device. Without one it is silent.
#pragma once

namespace desktop {

class SoundDevice {
public:
    SoundDevice();
    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;
};

} // namespace desktop
