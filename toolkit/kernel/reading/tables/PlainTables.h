// Tables without lines, such as the entries of a bank statement. They are looked for only in the layouts
// "Table" and "Spreadsheet"; elsewhere they are text with tabs. Lengths are pixels of the cutout.
#pragma once

#include "toolkit/kernel/reading/ink/RuleLines.h"
#include "toolkit/kernel/reading/tables/RuledTables.h"

namespace reading {

// Each list is a table, or all the page is one, with the columns of the largest list.
std::vector<FoundTable> findPlainTables(const Cutout& withoutLines, const RuleLines& lines, bool isOneTable);

} // namespace reading
