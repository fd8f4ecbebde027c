// Drop caps: large capitals at the beginning of a text, beside its first lines. Page analysis puts them
// anywhere or drops them, so they are taken out before it, read by themselves, and then put before their
// word.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

namespace reading {

struct DropCap {
    Line line;          // it alone, as it was read
    RECT pixels, twips; // its bounds; twips like those of measured lines
};

// Two rows of letters or more stand close behind each, and the text goes on below it.
std::vector<DropCap> findDropCaps(const Cutout& sheet, const TextReader& read);
Cutout withoutDropCaps(const Cutout& sheet, const std::vector<DropCap>& capitals);
// Joins it to the word behind it, unless it is one of its own, as in "A boat". False when no line begins
// there.
bool putBeforeItsWord(std::vector<Element>& elements, const DropCap& capital,
                      const std::function<bool(const std::u16string& word)>& isKnown);

} // namespace reading
