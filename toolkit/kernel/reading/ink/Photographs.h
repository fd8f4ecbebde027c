// Where a page has photographs. `grey` has 8 bits; lengths are pixels.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

namespace reading {

std::vector<RECT> photographsOn(const Pixels& grey, int dpi); // large areas without paper, but no panels
bool hasPictureAtEdge(const Pixels& grey, int dpi); // an inch or more of it, wider than a scanner's border

} // namespace reading
