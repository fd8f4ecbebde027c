// Large capitals at the beginning of a text, beside its first lines. Page analysis puts them anywhere or
// drops them, so they are taken out before it, read by themselves, and then put before their word.
#pragma once

#include "toolkit/kernel/reading/Cutout.h"
#include "toolkit/kernel/reading/Findings.h"

#include <functional>
#include <string>

namespace reading {

struct DropCap {
    Line line;  // it alone, as it was read
    RECT place; // in pixels
    RECT box;   // in twips, like those of lines
};

// What looks like one: two rows of letters or more stand close behind it, and the text goes on below it.
std::vector<RECT> findDropCaps(const Cutout& sheet);
Cutout withoutDropCaps(const Cutout& sheet, const std::vector<DropCap>& capitals);
// Joins it to the word behind it, unless it is one of its own, as in "A boat". False when no line begins
// there.
bool putBeforeItsWord(std::vector<Element>& elements, const DropCap& capital,
                      const std::function<bool(const std::u16string& word)>& isKnown);

} // namespace reading
