// Lines in their four styles, and the borders, shading and shadows of elements. Places are document pixels.
#pragma once

#include "toolkit/engine/layout/Canvas.h"
#include "toolkit/store/LLEFormats.h"

namespace engine {

// Centred on the way from one point to the other.
void paintLine(const Canvas& canvas, POINT from, POINT to, const LLELineDesc& line);

// An area with a border record; with `oval` it is the ellipse in the rectangle.
struct Bordered {
    platform::Region area;
    const LLEBorderAttr& border;
    bool oval = false;
};
void paintShading(const Canvas& canvas, const Bordered& element); // with the shadow
void paintBorder(const Canvas& canvas, const Bordered& element);

} // namespace engine
