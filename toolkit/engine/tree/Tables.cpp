/*
 * Derives the column and row edges of a table from the shapes and spans of its cells, and gives
 * shapes back from edges. Grid holds the edges: one constructor reads them from a table, the
 * others compute them, and rectOf turns a CellBlock into a place. overlap, cellAt and blockAround
 * work on blocks alone, without positions; applyGrid writes a grid into a table.
 */
#include "toolkit/engine/tree/Tables.h"

#include "toolkit/engine/tree/Nodes.h"

#include <algorithm>
#include <map>

using namespace store;

namespace engine {

namespace {

// Edges that lie wholly inside merged cells are spread evenly between their known neighbours.
std::vector<int> completed(const std::map<int, int>& known) {
    std::vector<int> edges;
    for (const auto& [index, position] : known) {
        // Edge 0 at 0 and edge 3 at 900 give 3 steps, and so 300, 600 and 900. `from` is read
        // before the loop because edges.back() changes in it.
        const int from = edges.empty() ? position : edges.back(), steps = index + 1 - int(edges.size());
        for (int step = 1; step <= steps; ++step)
            edges.push_back(from + MulDiv(position - from, step, steps));
    }
    return edges;
}

std::vector<int> distances(const std::vector<int>& edges) {
    std::vector<int> sizes;
    for (size_t i = 1; i < edges.size(); ++i)
        sizes.push_back(edges[i] - edges[i - 1]);
    return sizes;
}

CellBlock united(const CellBlock& one, const CellBlock& other) {
    return {std::min(one.left, other.left), std::min(one.top, other.top), std::max(one.right, other.right),
            std::max(one.bottom, other.bottom)};
}

} // namespace

CellBlock CellBlock::of(const TextNode& node) {
    const TextNode::Cell& cell = node.cell;
    // A cell in row 1 and column 2 that spans 2 columns and 1 row gives {2, 1, 4, 2}.
    return {cell.column, cell.row, cell.column + cell.columns, cell.row + cell.rows};
}

bool CellBlock::contains(const TextNode& cell) const { return united(*this, of(cell)) == *this; }

Grid::Grid(const TextNode& table) {
    std::map<int, int> across, down;
    for (const NodeRef& cell : table.children) {
        const CellBlock block = CellBlock::of(*cell);
        const RECT& bound = cell->shape.bound;
        // insert keeps the first position of an edge, so the earlier cell decides where two
        // disagree.
        across.insert({{block.left, bound.left}, {block.right, bound.right}});
        down.insert({{block.top, bound.top}, {block.bottom, bound.bottom}});
    }
    // Takes effect only where no cell begins at 0, and gives a table without cells its one edge.
    across.emplace(0, table.shape.bound.left);
    down.emplace(0, table.shape.bound.top);
    columnEdges = completed(across);
    rowEdges = completed(down);
}

// From 0 to 1000, 3 columns have the edges 0, 333, 667 and 1000: rounding doesn't add up, and the
// last edge meets the bound.
Grid::Grid(const RECT& bound, int rows, int columns)
    : columnEdges(completed({{0, bound.left}, {columns, bound.right}})),
      rowEdges(completed({{0, bound.top}, {rows, bound.bottom}})) {}

Grid::Grid(POINT corner, const std::vector<int>& rowHeights, const std::vector<int>& columnWidths)
    : columnEdges(edgesFrom(corner.x, columnWidths)), rowEdges(edgesFrom(corner.y, rowHeights)) {}

RECT Grid::rectOf(const CellBlock& block) const {
    // at() throws for a block beyond the grid; a negative index becomes a huge one and throws too.
    return {columnEdges.at(size_t(block.left)), rowEdges.at(size_t(block.top)),
            columnEdges.at(size_t(block.right)), rowEdges.at(size_t(block.bottom))};
}

std::vector<int> Grid::columnWidths() const { return distances(columnEdges); }
std::vector<int> Grid::rowHeights() const { return distances(rowEdges); }

bool overlap(const CellBlock& one, const CellBlock& other) {
    return one.left < other.right && other.left < one.right && one.top < other.bottom &&
           other.top < one.bottom;
}

const TextNode* cellAt(const TextNode& table, int row, int column) {
    for (const NodeRef& cell : table.children) {
        const CellBlock block = CellBlock::of(*cell);
        if (row >= block.top && row < block.bottom && column >= block.left && column < block.right)
            return cell.get();
    }
    return nullptr;
}

CellBlock blockAround(const TextNode& table, CellBlock one, const CellBlock& other) {
    CellBlock block = united(one, other);
    // Growing can reach a cell that was passed already, so the walk repeats until nothing changes.
    // {0, 0, 2, 2} misses the cell {2, 0, 4, 1}, then {1, 1, 3, 2} widens it to {0, 0, 3, 2}, and
    // the second walk takes in the first cell: {0, 0, 4, 2}.
    do {
        one = block;
        for (const NodeRef& cell : table.children)
            if (overlap(block, CellBlock::of(*cell)))
                block = united(block, CellBlock::of(*cell));
    } while (block != one);
    return block;
}

void applyGrid(TextNode& table, const Grid& grid) {
    setShape(table, grid.rectOf({0, 0, grid.columns(), grid.rows()}));
    for (NodeRef& cell : table.children) {
        const RECT place = grid.rectOf(CellBlock::of(*cell));
        // A cell is replaced by a changed copy, as others may share it; one that fits already is
        // kept.
        if (!EqualRect(&place, &cell->shape.bound))
            cell = changed(*cell, [&](TextNode& copy) { reshape(copy, place); });
    }
    std::ranges::stable_sort(
        table.children, {}, [](const NodeRef& cell) { return std::pair(cell->cell.row, cell->cell.column); });
}

std::vector<int> edgesFrom(int origin, const std::vector<int>& sizes) {
    std::vector<int> edges{origin};
    for (const int size : sizes)
        edges.push_back(edges.back() + size);
    return edges;
}

} // namespace engine
