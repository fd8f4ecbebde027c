// From the twips in which a page is laid out to the pixels in which it is shown, and back.
#pragma once

#include "platform/core/Types.h"

namespace engine {

struct Scale {
    static constexpr int twipsAtFullSize = 1440 * 100; // an inch times 100 per cent

    int dpiX = 96, dpiY = 96;
    int zoom = 100;

    int x(int twips) const { return MulDiv(twips, zoom * dpiX, twipsAtFullSize); }
    int y(int twips) const { return MulDiv(twips, zoom * dpiY, twipsAtFullSize); }
    float exactX(float twips) const { return twips * float(zoom * dpiX) / twipsAtFullSize; }
    float exactY(float twips) const { return twips * float(zoom * dpiY) / twipsAtFullSize; }
    RECT toPixels(const RECT& r) const { return {x(r.left), y(r.top), x(r.right), y(r.bottom)}; }

    POINT toTwips(POINT pixel) const {
        return {MulDiv(pixel.x, twipsAtFullSize, zoom * dpiX), MulDiv(pixel.y, twipsAtFullSize, zoom * dpiY)};
    }
    RECT toTwips(const RECT& r) const {
        const POINT first = toTwips(POINT{r.left, r.top}), last = toTwips(POINT{r.right, r.bottom});
        return {first.x, first.y, last.x, last.y};
    }

    Scale turned() const { return {dpiY, dpiX, zoom}; } // for vertical text
    bool operator==(const Scale&) const = default;
};

} // namespace engine
