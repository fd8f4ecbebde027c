// The table that holds the selection: its borders, sizes and cells.
#include "toolkit/engine/commands/Commands.h"

#include "toolkit/engine/editing/Context.h"
#include "toolkit/engine/tree/Borders.h"
#include "toolkit/engine/tree/Nodes.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

constexpr int narrowest = 20; // a cell that can still be split

// The caret stays in the first of the selected cells when `changeTable` has rebuilt them.
void changeCells(Call& call, bool rebuilds,
                 const std::function<void(TextNode&, const CellBlock&, Change&)>& changeTable) {
    // The id and the block are taken before the edit. The table's node is replaced by the change,
    // so it is found again by its id afterwards. The selection must lie in a table.
    const Selection& selection = call.session.selection();
    const _LS_OBJID id = selection.table(call.session.tree())->id;
    const CellBlock block = selection.block(call.session.tree());
    call.edit([&](Change& change) {
        change.changeNode(id, [&](TextNode& table) { changeTable(table, block, change); });
        // The cells that the selection knew may be gone after a merge or a split. The caret is
        // therefore placed by row and column, in the cell now at the top left of the block.
        if (rebuilds)
            change.placeCaret(change.tree().rangeOf(*cellAt(change.node(id), block.top, block.left)).start);
    });
}

bool isEmpty(const TextNode& cell) {
    return cell.paragraphs.size() == 1 && cell.paragraphs[0]->letters.empty();
}

// Makes the cell two columns wide by drawing a new edge through its middle.
void addColumnEdge(TextNode& table, Grid& grid, int column) {
    // The edges hold for all rows. With edges 0, 100, 200 and column 0, the new ones are 0, 50,
    // 100, 200. The second requirement leaves room for the one cell that splitCell adds.
    auto& edges = grid.columnEdges;
    const int left = edges[size_t(column)], right = edges[size_t(column) + 1];
    require(right - left >= narrowest && table.children.size() < mostCells);
    edges.insert(edges.begin() + column + 1, (left + right) / 2);
    for (NodeRef& cell : table.children)
        if (CellBlock::of(*cell).right > column)
            cell = changed(*cell, [&](TextNode& copy) {
                // Cells that begin behind the column move on by one; those that cover it become
                // one column wider. A cell of another row that spanned columns 0 and 1 thus spans
                // three and looks the same as before.
                ++(copy.cell.column > column ? copy.cell.column : copy.cell.columns);
            });
}

} // namespace

// Refuses sizes that make no usable table. Each size is checked before it is added and the sum
// after each step, so `total` cannot run far past `farthest`.
Grid gridFrom(POINT corner, const LLETableAttr& sizes) {
    require(sizes.rowHeights.size() * sizes.columnWidths.size() <= mostCells);
    for (const std::vector<int>* all : {&sizes.rowHeights, &sizes.columnWidths}) {
        int total = 0;
        for (const int size : *all)
            require(size > 0 && size <= farthest && (total += size) <= farthest);
        // Since each size is positive, the sum is zero only if there are no rows or no columns at
        // all.
        require(total > 0);
    }
    return Grid(corner, sizes.rowHeights, sizes.columnWidths);
}

void setCellBorders(Call& call) {
    const auto& border = call.record<LLEBorderAttr>();
    require(border.IsValid());
    changeCells(call, false, [&](TextNode& table, const CellBlock& block, Change&) {
        setBorderOfCells(table, block, border);
    });
}

// Rows are shown as high as their text needs. Those that were not dragged go on doing so.
void setTableSize(Call& call) {
    LLETableAttr sizes = call.record<LLETableAttr>();
    const LLETableAttr present =
        tableAttrOf(call.session, *call.session.selection().table(call.session.tree()));
    // The sizes are matched to rows and columns by their index, so the counts have to agree; this
    // command neither adds nor removes any.
    require(sizes.rowHeights.size() == present.rowHeights.size() &&
            sizes.columnWidths.size() == present.columnWidths.size());
    requireOnPage({sizes.left, sizes.top, sizes.left, sizes.top});
    changeCells(call, false, [&](TextNode& table, const CellBlock&, Change&) {
        const RECT& bound = table.shape.bound;
        const std::vector<int> heights = Grid(table).rowHeights();
        // A row whose size came back unchanged gets the height from the grid again, not the one it
        // is shown with. If the grid says 240 and the row is shown as 300, then 300 leaves it at
        // 240, while 400 makes it 400.
        for (size_t row = 0; row < heights.size(); ++row)
            if (sizes.rowHeights[row] == present.rowHeights[row] && heights[row] > 0)
                sizes.rowHeights[row] = heights[row];
        // The corner moves by the distance it was dragged: with 580 present, 600 wanted and a
        // bound at 575, it goes to 595.
        applyGrid(
            table,
            gridFrom({bound.left + sizes.left - present.left, bound.top + sizes.top - present.top}, sizes));
    });
}

void mergeCells(Call& call) {
    changeCells(call, true, [](TextNode& table, const CellBlock& block, Change&) {
        // Taken before any cell is removed, so that the edges stay even where no cell begins any
        // more. splitCell can go back to them later.
        const Grid grid(table);
        const auto isMerged = [&](const NodeRef& cell) { return block.contains(*cell); };
        // The first cell of the block supplies the id and all else that is not set below.
        auto merged = std::make_shared<TextNode>(**std::ranges::find_if(table.children, isMerged));
        std::vector<ParagraphRef> paragraphs;
        for (const NodeRef& cell : table.children)
            if (isMerged(cell) && !isEmpty(*cell))
                paragraphs.insert(paragraphs.end(), cell->paragraphs.begin(), cell->paragraphs.end());
        // If all cells were empty, the merged one keeps the single empty paragraph of the first. A
        // cell without any paragraph would not count as empty.
        if (!paragraphs.empty())
            merged->paragraphs = paragraphs;
        merged->cell = {block.top, block.left, block.bottom - block.top, block.right - block.left,
                        merged->cell.alignment};
        // Has to be read while the old cells are still in the table.
        merged->border.lines = borderOfCells(table, block).lines;
        merged->border.lines.resize(LLE_SIDE_COUNT);
        merged->shape = grid.rectOf(block);
        std::erase_if(table.children, isMerged);
        table.children.push_back(merged);
        applyGrid(table, grid);
    });
}

// A merged cell falls back into the cells of the grid; any other becomes two side by side.
void splitCell(Call& call) {
    changeCells(call, true, [](TextNode& table, CellBlock block, Change& change) {
        Grid grid(table);
        // A single cell is first made two columns wide. From then on it is split like any merged
        // cell, over a block that is one column wider; `block` is a copy for that reason.
        if (block.right - block.left == 1 && block.bottom - block.top == 1) {
            addColumnEdge(table, grid, block.left);
            ++block.right;
        }
        const auto old =
            std::ranges::find_if(table.children, [&](const NodeRef& cell) { return block.contains(*cell); });
        // Keeps the node alive when its entry is erased from the children.
        const NodeRef whole = *old;
        table.children.erase(old);
        const int format = lastFormat(*whole->paragraphs.back());
        // One cell for each place in the block: two rows by three columns give six.
        for (int row = block.top; row < block.bottom; ++row)
            for (int column = block.left; column < block.right; ++column)
                table.children.push_back(changed(*whole, [&](TextNode& cell) {
                    cell.cell = {row, column, 1, 1, whole->cell.alignment};
                    // The first cell keeps the id and the text. The others get new ids and one
                    // empty paragraph each, in the format in which the text ended.
                    if (row == block.top && column == block.left)
                        return;
                    cell.id = change.newId();
                    cell.shape = grid.rectOf(CellBlock::of(cell));
                    cell.source.Clear();
                    cell.paragraphs = {emptyParagraph(format)};
                }));
        applyGrid(table, grid);
    });
}

void alignCells(Call& call) {
    const int alignment = call.number(LLE_CELL_TOP, LLE_CELL_BOTTOM);
    changeCells(call, false, [&](TextNode& table, const CellBlock& block, Change&) {
        // Cells that already have this alignment are left alone, so their nodes are not copied.
        for (NodeRef& cell : table.children)
            if (block.contains(*cell) && cell->cell.alignment != alignment)
                cell = changed(*cell, [&](TextNode& copy) { copy.cell.alignment = alignment; });
    });
}

} // namespace engine
