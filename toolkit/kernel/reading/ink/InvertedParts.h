// Parts of a page that somebody has inverted, as paint programs do.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

namespace reading {

// A mask of the black areas of any shape that have lines of white letters, whichever way these run. Lines may
// cross their edges, half black and half white. Empty without large black areas. `grey` has 8 bits, `ink` 1.
Pixels invertedPartsOf(const Pixels& grey, const Pixels& ink, int dpi);

} // namespace reading
