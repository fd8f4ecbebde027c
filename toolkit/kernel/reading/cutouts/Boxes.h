// The boxes of a form, to be ticked or left empty. They are not among the recognition library's characters:
// it makes letters of them and joins the lines that they stand in. So they are taken out before reading and
// come back as signs.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

namespace reading {

struct Box {
    RECT bounds; // of its frame
    RECT ink;    // also of a cross or tick that is larger
    bool isTicked;
};

// A solid square is a box that was filled in where it is as wide as the page's other boxes, else a bullet.
std::vector<Box> boxesOf(const Cutout& cutout, int usualWidth);
int usualBoxWidth(const Cutout& page); // 0 without boxes
Cutout withoutBoxes(const Cutout& cutout, std::span<const Box> boxes);
// Each becomes a word of the line beside which it stands, or a line of its own. For lines that are not
// measured yet.
void insertBoxes(std::vector<OpticalReader::Block>& blocks, std::span<const Box> boxes, int dpi);

} // namespace reading
