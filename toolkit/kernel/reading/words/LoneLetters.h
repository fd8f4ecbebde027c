// Letters that stand alone, as grades, shifts and sizes do: nothing beside them tells how high a capital is,
// so that C, O, S and others of one shape are read in either case, however sure the library is of the letter.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

bool isInTwoCases(const Word& word); // "Vv"

// Where both cases are read for one letter ("Vv"). For a line whose letters are bounded, in pixels of `ink`.
void correctLoneLetters(Line& line, const Pixels& ink);

// An S is read as a 5 there, but never the other way round. For measured lines, and the whole page.
void correctLoneFives(Element& text, const Cutout& page);

// By the capitals in their line or table. For measured lines.
void settleLoneLetters(std::vector<Element>& elements);

} // namespace reading
