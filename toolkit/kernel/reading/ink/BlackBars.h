// The black bars that a redaction leaves on a page, also where it was printed and scanned again.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"

namespace reading {

// A bar is black throughout, lies along the lines, is as high as most letters or higher, and wider than high.
// Those of several lines may touch each other. Returns a mask, without ink where there are none.
Pixels blackBarsOn(const Cutout& sheet);

// Those that spoil reading: the library takes them, and the letters beside them, for other letters. What has
// light print on it is none, and the lines of a table go on through them.
Pixels barsBesidePrint(const Cutout& sheet);

} // namespace reading
