// A grid is written as its cells, a letter each: "ab/cb" has a cell b that spans two rows.
#include "toolkit/store/TableGrid.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

using store::TableGrid;

namespace {

// Letters are given in reading order by first appearance, so the texts do not depend on the ids,
// and a cell may change its letter after an edit.
std::string text(const TableGrid& grid) {
    std::map<LONG, char> letters;
    std::string result;
    for (int row = 0; row < grid.count(TableGrid::Rows); ++row) {
        result += row ? "/" : "";
        for (int column = 0; column < grid.count(TableGrid::Columns); ++column) {
            char& letter = letters[grid.cellAt(row, column).id];
            // Looking up a new id has already added an entry holding zero, hence the - 1: the
            // first cell finds a size of 1 and becomes a.
            if (!letter)
                letter = char('a' + letters.size() - 1);
            result += letter;
        }
    }
    return result;
}

// Two rows and two columns of 1000 twips.
TableGrid fourCells() {
    TableGrid grid(2000, 2000);
    // A span may reach past the last row or column; 99 simply means all of them.
    grid.insert(TableGrid::Columns, 1000, {0, 99});
    grid.insert(TableGrid::Rows, 1000, {0, 99});
    return grid;
}

TEST(TableGrid, LinesSplitAndJoinCells) {
    EXPECT_EQ(text(fourCells()), "ab/cd");
    const struct {
        const char* name;
        // The edits capture nothing, so they convert to plain function pointers. Each gets a fresh
        // grid.
        bool (*edit)(TableGrid&);
        bool done;
        const char* cells;
    } cases[] = {
        {"line through one row",
         [](TableGrid& g) {
             // The new line exists only in the lower row, yet it adds a column to the whole grid,
             // which the upper left cell now spans: hence "aab".
             return g.insert(TableGrid::Columns, 500, {1, 1});
         },
         true, "aab/cde"},
        {"line through one column",
         [](TableGrid& g) {
             return g.insert(TableGrid::Rows, 1500, {0, 0});
         },
         true, "ab/cd/ed"},
        {"too near to another",
         [](TableGrid& g) {
             // It would lie 29 twips from the line at 1000, closer than the 30 at which moved
             // lines are stopped further down.
             return g.insert(TableGrid::Rows, 1029, {0, 1});
         },
         false, "ab/cd"},
        {"outside",
         [](TableGrid& g) {
             return g.insert(TableGrid::Columns, 2500, {0, 1});
         },
         false, "ab/cd"},
        {"part of a line",
         [](TableGrid& g) {
             // The line remains in the other row, so the grid still has two columns.
             return g.remove(TableGrid::Columns, 1, {0, 0});
         },
         true, "aa/bc"},
        {"whole line",
         [](TableGrid& g) {
             // With the line gone from both columns, the two rows become one.
             return g.remove(TableGrid::Rows, 1, {0, 1});
         },
         true, "ab"},
        {"border",
         [](TableGrid& g) {
             return g.remove(TableGrid::Rows, 0, {0, 1});
         },
         false, "ab/cd"},
        {"moved in one row",
         [](TableGrid& g) {
             // The piece in the upper row stays at 1000 and the lower one goes to 300, so there
             // are three columns now.
             return g.move(TableGrid::Columns, 1, 300, {1, 1});
         },
         true, "aab/cdd"},
        {"moved onto its neighbour",
         [](TableGrid& g) {
             // Stopped before the border instead of refused, so the edit counts as done and the
             // cells are the same.
             return g.move(TableGrid::Columns, 1, 1990, {0, 1});
         },
         true, "ab/cd"},
    };
    for (const auto& c : cases) {
        TableGrid grid = fourCells();
        EXPECT_EQ(c.edit(grid), c.done) << c.name;
        EXPECT_EQ(text(grid), c.cells) << c.name;
    }
}

TEST(TableGrid, JoiningAcrossASpanningCellStaysRectangular) {
    TableGrid grid = fourCells();
    grid.remove(TableGrid::Rows, 1, {1, 1}); // "ab/cb"
    EXPECT_EQ(text(grid), "ab/cb");
    grid.remove(TableGrid::Columns, 1, {0, 0}); // b reaches into both rows
    // Joining a with b must give a rectangle. As b covers both rows, c is taken in as well.
    EXPECT_EQ(text(grid), "a");
}

TEST(TableGrid, TurnsWithItsPage) {
    TableGrid grid = fourCells(); // "ab/cd"
    grid.insert(TableGrid::Columns, 300, {1, 1});
    EXPECT_EQ(text(grid), "aab/cde");
    grid.turn(1, false);
    EXPECT_EQ(text(grid), "ab/cb/de"); // c, d and e have become the left column
    // The old column lines have become row lines.
    EXPECT_EQ(grid.lines(TableGrid::Rows), (std::vector<int>{0, 300, 1000, 2000}));
    grid.turn(3, false);
    EXPECT_EQ(text(grid), "aab/cde");
    // A flip without a turn swaps top and bottom: "aab/cde" becomes "cde/aab", which in new
    // letters is "abc/dde".
    grid.turn(0, true);
    EXPECT_EQ(text(grid), "abc/dde");
}

// Removing one line may join cells so that others end with it.
TEST(TableGrid, ShrinkingMayTakeSeveralLines) {
    TableGrid grid(4000, 2000);
    grid.insert(TableGrid::Rows, 1000, {0, 99});
    for (const int position : {1000, 2000, 3000})
        grid.insert(TableGrid::Columns, position, {0, 99});
    grid.remove(TableGrid::Rows, 1, {3, 3});
    for (const int line : {2, 1})
        grid.remove(TableGrid::Columns, line, {1, 1});
    // The lower left cell spans three columns and the last one both rows.
    EXPECT_EQ(text(grid), "abcd/eeed");
    // Only the line at 3000 falls outside. Removing it joins c with d, which reaches into the
    // lower row and so takes in e, which spans the first three columns; thus the lines at 1000 and
    // 2000 go too.
    grid.resize(2500, 2000, 0, 0);
    EXPECT_EQ(text(grid), "a");
}

TEST(TableGrid, ResizingKeepsLinesOnThePage) {
    TableGrid grid = fourCells();
    // The last two numbers are how far the left and top edges moved in, so the line at 1000 is now
    // at 500.
    grid.resize(1500, 2000, 500, 0); // the left edge moved inwards
    EXPECT_EQ(grid.lines(TableGrid::Columns), (std::vector<int>{0, 500, 1500}));
    grid.resize(490, 2000, 0, 0); // the line falls outside
    EXPECT_EQ(text(grid), "a/b");
}

TEST(TableGrid, PiecesLineUpAndStopAtTheirNeighbours) {
    constexpr auto Columns = TableGrid::Columns;
    const struct {
        const char* name;
        int line; // 0 inserts
        int position;
        TableGrid::Span rows;
        const char* cells;
        // Positions 20 twips from a piece in another row are drawn onto it: 520 and 480 become
        // 500, and 1020 goes back to 1000. In the same row a gap of 30 is kept instead, giving 530
        // beside 500 and 1970 beside the border at 2000.
        std::vector<int> lines;
    } cases[] = {
        {"inserted near a piece in another row", 0, 520, {0, 0}, "abc/def", {0, 500, 1000, 2000}},
        {"inserted near one in its own", 0, 520, {0, 1}, "aab/cde", {0, 500, 1000, 2000}},
        {"moved near a piece in another row", 2, 480, {0, 0}, "abb/cde", {0, 500, 1000, 2000}},
        {"moved past it", 2, 200, {0, 0}, "abbb/ccde", {0, 200, 500, 1000, 2000}},
        {"moved a little off the rest", 2, 1020, {0, 0}, "aab/cde", {0, 500, 1000, 2000}},
        {"a whole piece moved a little", 1, 510, {1, 1}, "aab/cde", {0, 510, 1000, 2000}},
        {"against a piece in its own row", 2, 100, {1, 1}, "aaab/cdee", {0, 500, 530, 1000, 2000}},
        {"a whole line against the border", 2, 2500, {0, 1}, "aab/cde", {0, 500, 1970, 2000}},
    };
    for (const auto& c : cases) {
        TableGrid grid = fourCells();
        grid.insert(Columns, 500, {1, 1});
        if (c.line)
            grid.move(Columns, c.line, c.position, c.rows);
        else
            grid.insert(Columns, c.position, c.rows);
        EXPECT_EQ(text(grid), c.cells) << c.name;
        EXPECT_EQ(grid.lines(Columns), c.lines) << c.name;
    }
}

} // namespace
