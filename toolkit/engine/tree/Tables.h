// The grid of a table or form table, as the shapes and spans of its cells give it.
#pragma once

#include "toolkit/store/PageText.h"

#include <vector>

namespace engine {

inline constexpr int mostCells = 10000; // of a table that a command makes

// Rows top..bottom and columns left..right, half-open.
struct CellBlock {
    int left = 0, top = 0, right = 0, bottom = 0;

    static CellBlock of(const store::TextNode& cell);
    bool contains(const store::TextNode& cell) const; // wholly
    bool operator==(const CellBlock&) const = default;
};

struct Grid {
    explicit Grid(const store::TextNode& table);
    Grid(const RECT& bound, int rows, int columns); // of equal cells
    Grid(POINT corner, const std::vector<int>& rowHeights, const std::vector<int>& columnWidths);

    std::vector<int> columnEdges, rowEdges; // twips on the page; one more than there are columns and rows

    int columns() const { return int(columnEdges.size()) - 1; }
    int rows() const { return int(rowEdges.size()) - 1; }
    RECT rectOf(const CellBlock& block) const;
    std::vector<int> columnWidths() const;
    std::vector<int> rowHeights() const;
};

bool overlap(const CellBlock& one, const CellBlock& other);
const store::TextNode* cellAt(const store::TextNode& table, int row, int column); // that covers it, or null
// The smallest block that holds both and cuts no merged cell.
CellBlock blockAround(const store::TextNode& table, CellBlock one, const CellBlock& other);
// Gives the table and its cells the shapes that the grid says, and puts the cells in reading order.
void applyGrid(store::TextNode& table, const Grid& grid);
// Edges that lie `sizes` apart, the first at `origin`.
std::vector<int> edgesFrom(int origin, const std::vector<int>& sizes);

} // namespace engine
