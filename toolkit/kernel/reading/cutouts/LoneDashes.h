// A dash that is all there is in a table's cell or in an entry of a list. Page analysis finds no line in it,
// and the library takes it for another sign.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

namespace reading {

// The only ink at the place but for specks, if that is a level stroke; else empty. How long it may be and how
// high it must stand, the caller knows.
RECT loneDashAt(const RECT& place, const Pixels& ink, int dpi);
bool isAsLargeAsDash(const RECT& stroke, int dpi);
// Whether there is one outside of these places.
bool isDashBeside(std::span<const RECT> places, const Pixels& ink, int dpi);

} // namespace reading
