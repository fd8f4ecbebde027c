// Finding tables by their drawn lines. Lengths are pixels of the cutout.
#pragma once

#include "toolkit/kernel/reading/Cutout.h"
#include "toolkit/store/TableGrid.h"

namespace reading {

struct RuledTable {
    RECT bounds;
    store::TableGrid grid; // in twips from the corner of the bounds
};

std::vector<RuledTable> findRuledTables(const Cutout& cutout, const RuleLines& lines);

// Adds the lines that are drawn within `bounds` to a grid of that size which has none. Cells that no line
// parts are merged.
void addDrawnLines(const Cutout& cutout, const RuleLines& lines, const RECT& bounds, store::TableGrid& grid);

// Where a cell lies, in twips from the table's corner.
RECT placeOf(const store::TableGrid& grid, const store::TableGrid::Cell& cell);

} // namespace reading
