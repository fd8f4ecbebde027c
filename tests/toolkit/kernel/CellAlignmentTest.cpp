/*
 * Checks how alignmentsOf infers the alignment of a column from the room beside its texts. tableOf
 * builds a table from pairs of left and right room, and the answers are joined into a string with
 * one character for a cell, so that a failure shows the whole column.
 */
#include "toolkit/kernel/reading/text/CellAlignment.h"

#include <gtest/gtest.h>

namespace {

using reading::Element;

constexpr int width = 1000, height = 300, size = 200;

// A table of one column, whose texts have this room at their left and right.
Element tableOf(const std::vector<std::pair<int, int>>& rooms) {
    Element table{.kind = store::LayoutKind::Table};
    // The grid starts as a single row of the full height and is then divided.
    table.grid = store::TableGrid(width, height * int(rooms.size()));
    for (int top = 0; const auto& [left, right] : rooms) {
        // The first cell begins at the table's own edge, so borders come only from the second on:
        // three cells get them at 300 and 600.
        if (top > 0)
            table.grid.insert(store::TableGrid::Rows, top, {0, 0});
        Element& cell = table.cells.emplace_back();
        cell.frame = {0, top, width, top + height};
        reading::Line& line = cell.lines.emplace_back();
        // Room of 600 and 10 puts the text at 600 to 990.
        line.box = {left, top + 50, width - right, top + 250};
        line.size = size;
        top += height;
    }
    return table;
}

// The side whose room hardly varies gives the alignment. A heading that departs from the cells
// below gets none and does not spoil theirs; two cells are too few to tell.
TEST(CellAlignment, AColumnShowsItForTextsThatNearlyFillTheirCells) {
    const struct {
        const char* name;
        std::vector<std::pair<int, int>> rooms;
        const char* alignments; // l, r, c or - for each cell
    } cases[] = {{"figures", {{600, 10}, {400, 20}, {250, 15}, {30, 12}}, "rrrr"},
                 {"words", {{10, 500}, {15, 300}, {12, 150}, {10, 5}}, "llll"},
                 {"centred", {{400, 410}, {300, 290}, {200, 205}, {20, 10}}, "cccc"},
                 {"a heading of its own", {{10, 300}, {600, 10}, {400, 20}, {250, 15}}, "-rrr"},
                 {"all as wide as the column", {{60, 20}, {62, 15}, {58, 18}}, "---"},
                 {"too few", {{600, 10}, {300, 10}}, "--"}};
    for (const auto& row : cases) {
        std::string found;
        // No value means undecided. Anything but left or right is shown as c.
        for (const std::optional<int>& alignment : alignmentsOf(tableOf(row.rooms)))
            found += !alignment                      ? '-'
                     : *alignment == LLE_ALIGN_LEFT  ? 'l'
                     : *alignment == LLE_ALIGN_RIGHT ? 'r'
                                                     : 'c';
        EXPECT_EQ(found, row.alignments) << row.name;
    }
}

} // namespace
