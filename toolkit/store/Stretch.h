// Scaling pixels onto a surface.
#pragma once

#include "toolkit/store/Pixels.h"

namespace store {

struct Stretch {
    double x, y;       // source pixels for one of the target, below 2 for a true average
    double left, top;  // the source point at the destination's corner
    bool soft = false; // enlarged pixels blend instead of staying sharp
};

// Fills `destination` on a 24- or 32-bit surface; beyond the source its border is repeated.
void stretch(const Pixels& source, const Stretch& by, platform::Surface& target, const RECT& destination);

} // namespace store
