// Signs that the recognition library takes for others in every face: it looks neither at where a stroke
// stands nor at how long it is, and it knows no fractions. Only signs that are often mistaken are looked at.
#pragma once

#include "toolkit/kernel/reading/Findings.h"
#include "toolkit/kernel/reading/Ink.h"

#include <functional>
#include <span>

namespace reading {

// Its letters without the punctuation around them.
std::span<Letter> bareWord(Word& word);

// Letters that stand alone, as grades and sizes do: nothing beside them tells how high a capital is, so that
// both are read for one ("Vv"), and any letters for the bare strokes of "I" and "III". For a line whose
// letters are bounded, in pixels of `ink`.
void correctLoneLetters(Line& line, const Pixels& ink);

// By their shapes. For such a line, too.
void correctSigns(Line& line, const Pixels& ink, double fontSize);

// By what the page says elsewhere: dashes in its typeface, the other apostrophes, and the dictionary where
// only an accent or an "I" is in doubt. For measured lines.
void settleSigns(std::vector<Element>& elements,
                 const std::function<bool(const std::u16string& word)>& isKnown);

} // namespace reading
