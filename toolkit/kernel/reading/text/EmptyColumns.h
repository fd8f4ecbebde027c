// In a list without lines a row may have no entry in a column. It gets a tab for that column, too, so that
// what follows stays under its heading. Only lines that have tabs are looked at.
#pragma once

#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// By the distance and the columns; both have their tabs.
bool areRowsOfOneList(const Line& above, const Line& below);

// `list` are the rows that page analysis has cut off, from top to bottom.
void findEmptyColumns(std::vector<Line>& lines, std::vector<Line> list);

} // namespace reading
