// The raised figures of notes, which the recognition library takes for apostrophes, asterisks and the like.
// Only such signs are looked at; those that are lower or wider than a figure stay as they are.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

namespace reading {

void readRaisedFigures(std::vector<OpticalReader::Block>& blocks, const Cutout& cutout,
                       OpticalReader& reader);

} // namespace reading
