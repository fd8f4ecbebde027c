// No printed letter is left out in silence. Page analysis takes the columns of a list for running text or for
// vertical text, drops those with one or two letters to a line, and passes over large print, single digits
// and the numbers before a text. So the letters on the page are compared with the words that came back, and
// what is left over is read again: in rows with the blocks beside it, or by itself.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

namespace reading {

// The letters that no word covers. For lines that are not measured yet.
std::vector<RECT> lettersLeftOver(std::span<const OpticalReader::Block> blocks, const Cutout& cutout);

// Letters that belong to no block become blocks of the kind Overlooked, whose lines have boxes and no words.
// Where lists are looked for, blocks that are columns of one list become one, to be read again.
void takeInLeftOver(std::vector<OpticalReader::Block>& blocks, const Cutout& sheet, bool findLists);

// Where nothing is read there are no words to compare with, only ink outside of all blocks.
void addOverlookedInk(std::vector<OpticalReader::Block>& blocks, const Cutout& sheet);

} // namespace reading
