// The black bars on a page, such as a redaction leaves, also where it was printed and scanned again.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"

namespace reading {

// A bar is black throughout, lies along the lines, is as high as most letters or higher, and wider than high.
// Those of several lines may touch each other. Returns a mask, without ink where there are none.
Pixels blackBarsOn(const Cutout& sheet);

} // namespace reading
