// In a typewriter face page analysis may take the cents of a list of prices for a column of their own, so
// that "12.85" is cut in two. Blocks that do so become one, which is read again. All others stay.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

namespace reading {

void joinCutNumbers(std::vector<OpticalReader::Block>& blocks);

// So may the "§ 1", "§ 2" before headings that are indented. Each is put back into its heading's line.
void joinHeadings(std::vector<OpticalReader::Block>& blocks);

} // namespace reading
