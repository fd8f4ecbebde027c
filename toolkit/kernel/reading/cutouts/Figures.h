// Figures that the recognition library is unsure of, or among which it has overlooked a sign, are read again,
// each number by itself, where nothing but figures is expected. That also tells the "§" before a number,
// which the data of some languages don't know.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

namespace reading {

// The box of a word may end within it: this place reaches to the next blanks or words.
RECT wholeWord(const Line& line, size_t first, size_t last, const Pixels& ink);

// After the entries of lists (Entries.h).
void readFiguresAgain(std::vector<OpticalReader::Block>& blocks, const Cutout& cutout, OpticalReader& reader);

} // namespace reading
