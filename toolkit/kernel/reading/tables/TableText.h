// The lines of text in a table, for finding the rows and columns that no rule parts. Lengths are pixels.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

namespace reading {

class TableText {
public:
    TableText(const Pixels& text, const RECT& bounds, int dpi);

    struct Line {
        RECT box;
        int baseline;
        std::vector<RECT> entries; // from left to right, with gaps between them that are wider than a blank
    };
    const std::vector<Line>& lines() const { return found; }

    // Where a gap that is wider than between words runs down through nearly all lines.
    std::vector<int> columns() const;
    // Whether an entry of the line runs through a column's beginning, like the heading of a section.
    bool runsThrough(const Line& line, int column) const;
    // Whether the line begins in the first column and goes on in another.
    bool runsAcross(size_t line, const std::vector<int>& columns) const;
    // Whether the lines are rows, and not those of running text that fills the columns.
    bool isInRows(const std::vector<int>& columns) const;
    // Whether the columns are a few close lines of much the same width, as when addresses stand side by side.
    bool mayBeAddresses(const std::vector<int>& columns) const;
    // Whether the line is no wrapped text of the cells above it. Not for the first line.
    bool beginsRow(size_t line, const std::vector<int>& columns) const;

private:
    bool partsColumns(const RECT& gap, int leftColumn, int rightColumnEnd) const;
    bool fillsItsColumn(const RECT& entry) const;
    // Of each column, one for each line that has any.
    std::vector<std::vector<RECT>> entriesIn(const std::vector<int>& columns) const;

    Pixels text;
    std::vector<Line> found;
    int size = 1; // the height of a usual line
};

} // namespace reading
