// The library overlooks blanks beside a minus, most of all between short numbers: "27 - 81 = 478" becomes
// "27-81=478". A range such as "9-17" is printed without them, a date, a telephone or part number, too.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

namespace reading {

// For all that was read together, with its boxes in pixels of `ink`, once nothing is read again: in
// typewriter faces the parts of a sum stand as far apart as the entries of a list.
void partJoinedSums(std::vector<OpticalReader::Block>& blocks, const Pixels& ink);

} // namespace reading
