// A picture of the screen that is kept up to date piece by piece, for seats with a real display.
#pragma once

#include "platform/core/Thread.h"
#include "platform/gdi/Region.h"
#include "platform/gdi/Surface.h"

#include <memory>
#include <vector>

namespace platform {

// It resets the windows' `Surface::touched`, so a program can have only one.
class ScreenMirror {
public:
    Region update(); // returns what has changed in the picture
    Surface& picture() const {
        return *pixels;
    }                         // after the first update; another one when the screen's size changes
    Moment nextBlink() const; // when the caret changes by itself; `never` without one

    struct Layer {
        std::shared_ptr<Surface> surface;
        RECT place;
    };

private:
    std::shared_ptr<Surface> pixels;
    std::vector<Layer> layers; // as they were shown last, bottom first
    Region caret;
    RECT dragged{};
};

} // namespace platform
