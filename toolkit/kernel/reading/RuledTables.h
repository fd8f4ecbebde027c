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

// Adds the lines that are drawn within a zone to its grid, which has none. The cutout shows the zone with its
// surroundings, since the zone's edge may run along a line.
void addDrawnLinesOfZone(const Cutout& around, const RuleLines& lines, const RECT& zone,
                         store::TableGrid& grid);

// Where a cell lies, in twips from the table's corner.
RECT placeOf(const store::TableGrid& grid, const store::TableGrid::Cell& cell);

} // namespace reading
