// The signs that are printed at a place, and whether a reading agrees with them.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

#include <string>

namespace reading {

std::u16string withoutBlanks(std::u16string text);

// From left to right; a colon is one. Pieces that end above `highestFoot`, from the place's top, don't count.
std::vector<RECT> signsIn(const RECT& place, const Pixels& ink, int highestFoot = 0);

// Whether each of its signs is one piece of ink, but for the colon.
bool isPlainNumber(const std::u16string& text);

// Whether the text, unlike the other, has a letter for each sign that is printed at the place.
bool fitsExactly(const std::u16string& text, const std::u16string& other, const RECT& place,
                 const Pixels& ink);

// Whether the print at the place speaks more against the second reading than against the first: it leaves out
// signs or, in a plain number, has points where there are none.
bool fitsLess(const std::u16string& second, const std::u16string& first, const RECT& place,
              const Pixels& ink);

} // namespace reading
