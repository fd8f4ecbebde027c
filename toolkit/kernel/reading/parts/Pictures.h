// Photographs and other pictures. Page analysis makes words of a photograph's shades and draws its borders
// anywhere, so photographs are found by their shades, taken out before it, and put back as pictures. On pages
// without any, nothing is taken out. Of the pictures that it reports itself, some are none.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

namespace reading {

// In pixels. A photograph that fills most of the page is its ground, and stays.
std::vector<RECT> findPhotographs(const Cutout& sheet);
void tidyPictures(std::vector<OpticalReader::Block>& blocks, const Cutout& sheet);

} // namespace reading
