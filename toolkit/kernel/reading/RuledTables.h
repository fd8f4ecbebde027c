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

// A table zone on the straightened page.
struct TableZone {
    TableZone(const Cutout& page, const RECT& place); // twips

    // Adds the lines that are drawn, and those that only the gaps in the text show. Where the grid has lines
    // between rows, or between columns, these stay as they are.
    void addLines(store::TableGrid& grid) const;

    Cutout around; // with the surroundings, since the zone's edge may run along a line
    RECT bounds;
    RuleLines lines;
};

// Where a cell lies, in twips from the table's corner.
RECT placeOf(const store::TableGrid& grid, const store::TableGrid::Cell& cell);

} // namespace reading
