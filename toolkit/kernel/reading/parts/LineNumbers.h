// The column of line numbers at the left of a pleading or a poem, which are no text and are left out. Only
// looked for where the page is said to have them.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

#include <optional>

namespace reading {

// The margin from the page's left edge to the end of the numbers.
std::optional<RECT> findLineNumbers(const Cutout& withoutLines, const TextReader& read);

} // namespace reading
