// The head of a ruled table that is printed in white on a dark bar, where no lines are to be seen.
#pragma once

#include "toolkit/kernel/reading/tables/RuledTables.h"

namespace reading {

// Makes such a bar on top of the table its first row. Returns the sheet with the bar's letters black on
// white, or as it is. Where only light lines join the bar to its table, its print is dark already;
// `asPrinted` is the ink before that.
Cutout withDarkHead(const Cutout& withoutLines, const Pixels& asPrinted, FoundTable& table);

} // namespace reading
