// Which way the lines on a page run. `ink` has 1 bit.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

namespace reading {

// Whether the letters stand close above each other, not side by side.
bool liesOnItsSide(const Pixels& text, int dpi);
// To the right, where there are enough pixels to tell. The text may stand upside down then.
int quartersUntilLevel(const Pixels& text, int dpi);

// The angle to the right, in radians, that makes the lines level; 0 when they are, or when there are none.
double straighteningAngle(const Pixels& ink, int dpi);
double straighteningAngleOfList(const Pixels& ink, int dpi); // told by a few short lines
double slantOf(const Pixels& lines);                         // the same for a stamp, which may slant a lot

// A suspicion only: print in capitals or in Russian seems so, too.
bool seemsUpsideDown(const Pixels& ink);

} // namespace reading
