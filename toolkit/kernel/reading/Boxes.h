// The boxes of a form, to be ticked or left empty. They are not among the recognition library's characters:
// it makes letters of them and joins the lines that they stand in. So they are taken out before reading and
// come back as signs.
#pragma once

#include "toolkit/kernel/reading/OpticalReader.h"

namespace reading {

struct Box {
    RECT bounds; // of its frame
    RECT ink;    // also of a cross or tick that is larger
    bool isTicked;
};

std::vector<Box> boxesOf(const Cutout& cutout);
Cutout withoutBoxes(const Cutout& cutout, std::span<const Box> boxes);
// Each becomes a word of the line beside which it stands, or a line of its own. For lines that are not
// measured yet.
void insertBoxes(std::vector<OpticalReader::Block>& blocks, std::span<const Box> boxes, int dpi);

} // namespace reading
