// Which of the pictures that page analysis reports are pictures.
#pragma once

#include "toolkit/kernel/reading/OpticalReader.h"

namespace reading {

void tidyPictures(std::vector<OpticalReader::Block>& blocks, const Cutout& sheet);

} // namespace reading
