/*
 * Translates between the sides that each cell keeps and one record for a whole block, which has
 * the four outer sides first and then up to two inner lines. Single objects go through `borderOf`
 * and `setBorder`, which hand a table on as a block of all its cells. Reading and writing a block
 * both ask `lineFor` which line of the record a cell's side belongs to, so the two directions
 * agree.
 */
#include "toolkit/engine/tree/Borders.h"

#include "toolkit/engine/tree/Nodes.h"

#include <algorithm>
#include <array>

using namespace store;

namespace engine {

namespace {

constexpr int noLine = -1;

CellBlock wholeOf(const TextNode& table) {
    const Grid grid(table);
    return {0, 0, grid.columns(), grid.rows()};
}

bool isVertical(int side) { return side == LLE_SIDE_LEFT || side == LLE_SIDE_RIGHT; }
int opposite(int side) { return (side + 2) % LLE_SIDE_COUNT; }
int edgeOf(const CellBlock& block, int side) {
    return std::array{block.left, block.top, block.right, block.bottom}[size_t(side)];
}

int innerLine(int scope, bool vertical) {
    // A block or table has both inner lines, the horizontal one first. A row has only vertical
    // ones inside and a column only horizontal ones, so there the single inner line takes the
    // first index after the sides.
    if (scope == LLE_SCOPE_BLOCK || scope == LLE_SCOPE_TABLE)
        return LLE_SIDE_COUNT + vertical;
    return scope == (vertical ? LLE_SCOPE_ROW : LLE_SCOPE_COLUMN) ? LLE_SIDE_COUNT : noLine;
}

// Which line of the block's record is this side of a cell, inside the block or touching it from outside.
int lineFor(const TextNode& node, int side, const CellBlock& block, int scope) {
    const CellBlock cell = CellBlock::of(node);
    if (block.contains(node))
        return edgeOf(cell, side) == edgeOf(block, side) ? side : innerLine(scope, isVertical(side));
    // A neighbour shares the block's edge with its opposite side: if the block starts at column 1,
    // the right side of a cell in column 0 is the block's left line. It must lie wholly within the
    // block's rows, or its side would reach beyond the block.
    const bool liesAlong = isVertical(side) ? cell.top >= block.top && cell.bottom <= block.bottom
                                            : cell.left >= block.left && cell.right <= block.right;
    return liesAlong && edgeOf(cell, side) == edgeOf(block, opposite(side)) ? opposite(side) : noLine;
}

// Looks at where cells start, so one merged cell that fills the block is still a cell, and a whole
// table of a single row is a row.
int scopeOf(const TextNode& table, const CellBlock& block) {
    bool rows = false, columns = false;
    for (const NodeRef& cell : table.children)
        if (block.contains(*cell)) {
            rows |= cell->cell.row > block.top;
            columns |= cell->cell.column > block.left;
        }
    if (rows && columns)
        return block == wholeOf(table) ? LLE_SCOPE_TABLE : LLE_SCOPE_BLOCK;
    return rows ? LLE_SCOPE_COLUMN : columns ? LLE_SCOPE_ROW : LLE_SCOPE_CELL;
}

} // namespace

LLEBorderAttr borderOf(const TextNode& node) {
    if (node.kind == LayoutKind::Table)
        return borderOfCells(node, wholeOf(node));
    LLEBorderAttr border = node.border;
    border.scope = isLine(node) ? LLE_SCOPE_LINE : LLE_SCOPE_FRAME;
    if (isLine(node))
        border.lines.resize(1, thinLine);
    else
        border.lines.resize(LLE_SIDE_COUNT);
    return border;
}

void setBorder(TextNode& node, const LLEBorderAttr& border) {
    LLEBorderAttr wanted = border;
    if (node.kind == LayoutKind::Table) {
        setBorderOfCells(node, wholeOf(node), wanted);
        return;
    }
    const LLEBorderAttr present = borderOf(node);
    wanted.scope = present.scope;
    wanted.changed = 0;
    wanted.lines.resize(present.lines.size());
    if (wanted != present)
        node.border = wanted;
}

LLEBorderAttr borderOfCells(const TextNode& table, const CellBlock& block) {
    const TextNode* first = cellAt(table, block.top, block.left);
    LLEBorderAttr border = first ? first->border : LLEBorderAttr();
    border.scope = scopeOf(table, block);
    // `noLine` loses against the bottom side here, so a cell gets four lines, a row or column
    // five, a block or table six.
    const int lastLine =
        std::max({innerLine(border.scope, false), innerLine(border.scope, true), int(LLE_SIDE_BOTTOM)});
    border.lines.assign(size_t(lastLine + 1), {});
    // Backwards: where cells differ, the first one has the last word.
    for (auto cell = table.children.rbegin(); cell != table.children.rend(); ++cell)
        for (int side = 0; side < LLE_SIDE_COUNT && block.contains(**cell); ++side)
            if (const int line = lineFor(**cell, side, block, border.scope); line != noLine)
                border.lines[size_t(line)] = (*cell)->border.Line(side);
    return border;
}

void setBorderOfCells(TextNode& table, CellBlock block, const LLEBorderAttr& border) {
    if (border.scope == LLE_SCOPE_TABLE)
        block = wholeOf(table);
    // Goes through all cells, not only those in the block, because neighbours outside keep the
    // shared edge as well. Fill and pattern stay within the block.
    for (NodeRef& cell : table.children) {
        LLEBorderAttr old = cell->border;
        old.scope = LLE_SCOPE_CELL;
        old.lines.resize(LLE_SIDE_COUNT);
        LLEBorderAttr own = old;
        // As a `size_t`, `noLine` is larger than any count of lines, so one comparison passes over
        // both sides that don't belong to the block and lines that the record lacks.
        for (int side = 0; side < LLE_SIDE_COUNT && border.changed & LLE_BORDER_LINES; ++side)
            if (const int line = lineFor(*cell, side, block, border.scope);
                size_t(line) < border.lines.size())
                own.lines[size_t(side)] = border.Line(line);
        if (block.contains(*cell) && border.changed & LLE_BORDER_FILL)
            own.fill = border.fill;
        if (block.contains(*cell) && border.changed & LLE_BORDER_PATTERN)
            own.pattern = border.pattern;
        // Compared with the filled-up `old`, not with the stored border, so that a missing line or
        // another scope alone replaces no cell.
        if (own != old)
            cell = changed(*cell, [&](TextNode& copy) { copy.border = own; });
    }
}

} // namespace engine
