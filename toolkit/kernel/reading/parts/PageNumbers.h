// Page numbers between dashes, such as "- 12 -". In so short a line the recognition library takes the dashes
// for letters and the digits for others, so they are taken out and their digits read alone.
#pragma once

#include "toolkit/kernel/reading/cutouts/CutoutReader.h"

namespace reading {

struct PageNumber {
    RECT place; // in pixels
    Line line;  // measured
};
// Those that stand by themselves.
std::vector<PageNumber> findPageNumbers(const Cutout& sheet, CutoutReader& reader);

} // namespace reading
