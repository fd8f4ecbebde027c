// In a list without lines a row may have no entry in a column. It gets a tab for that column, too, so that
// what follows stays under its heading. Only lines that have tabs are looked at.
#pragma once

#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// What stands behind each tab, up to the next one.
std::vector<RECT> entriesBehindTabs(const Line& line);

void findEmptyColumns(std::vector<Line>& lines);

} // namespace reading
