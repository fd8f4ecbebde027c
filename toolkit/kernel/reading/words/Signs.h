// Signs that the recognition library takes for others in every face: it looks neither at where a stroke
// stands nor at how long it is, and it knows no fractions. Only signs that are often mistaken are looked at.
// UprightStrokes tells I, l, 1 and the bar apart.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/words/Findings.h"

#include <span>

namespace reading {

// Its letters without the punctuation around them.
std::span<Letter> bareWord(Word& word);

// A line may slant a little, so the letters beside a sign tell where it stands.
int baselineAt(const Line& line, const RECT& sign);

// The box of a letter may reach into the next line; this is the unbroken ink at the height of its middle.
RECT ownInk(const Line& line, const RECT& box, const Pixels& ink, double fontSize);

// One row of a sign from left to right.
struct Strokes {
    int count = 0, longest = 0;
    Strokes(const Pixels& ink, const RECT& sign, int y);
};

// By their shapes. For a line whose letters are bounded, in pixels of `ink`.
void correctSigns(Line& line, const Pixels& ink, double fontSize);

// By what the page says elsewhere: dashes in its typeface, the other apostrophes, and the dictionary where
// only an accent is in doubt. For measured lines.
void settleSigns(std::vector<Element>& elements, const KnownWord& isKnown);

} // namespace reading
