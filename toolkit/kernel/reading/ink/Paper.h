// Where the paper of a page is, and making it white. `grey` has 8 bits, `ink` 1.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

namespace reading {

Pixels paperOf(const Pixels& grey); // a mask of what is nearly white
Pixels drawnOn(const Pixels& grey); // of all else, also what a pale pen wrote

// Whether the print is lighter than the page, as on many title pages. With white paper it is black.
bool isLightOnDark(const Pixels& grey);
Pixels withWhitePaper(const Pixels& grey); // brightened, when the paper is dark

Pixels darkPartsOf(const Pixels& grey); // a mask of the darker of two groups of shades
// A mask of the dark desk that surrounds a photographed sheet; empty where there is none.
Pixels deskOn(const Pixels& ink, int dpi);

// A small copy of a grey or coloured page as if nothing were printed on it.
Pixels shadeOf(const Pixels& pixels);
Pixels evenedOut(const Pixels& pixels, const Pixels& shade); // the paper is white, colours stay

} // namespace reading
