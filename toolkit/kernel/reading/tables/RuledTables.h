// Finding tables by their drawn lines. Lengths are pixels of the cutout.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"
#include "toolkit/kernel/reading/ink/RuleLines.h"
#include "toolkit/store/PageText.h"
#include "toolkit/store/TableGrid.h"

namespace reading {

struct FoundTable {
    RECT bounds;
    store::TableGrid grid; // in twips from the corner of the bounds
    int direction = LLE_DIRECTION_HORIZONTAL;
    bool isRuled = true;
};

// Only those whose text stands upright.
std::vector<FoundTable> findRuledTables(const Cutout& cutout, const RuleLines& lines);

// The rows and columns of a table without column lines that is known to lie there. `columns` are where they
// begin.
store::TableGrid gridWithin(const Cutout& withoutLines, const RuleLines& lines, const RECT& table,
                            const std::vector<int>& columns);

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
