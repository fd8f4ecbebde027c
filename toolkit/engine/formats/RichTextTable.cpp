/*
 * Gathers the cells of a table in reading order and then lays one grid under its rows. `apply`
 * fills `next` until \cellx moves it to `formats`; paragraphs go to the open cell, `endCell` moves
 * them to `contents`, and `endRow` pairs contents with formats by position. `finish` closes an
 * open row, finds the common column edges and makes the nodes. The formats outlive the row, since
 * a following row may come without a definition; \trowd clears them.
 */
#include "toolkit/engine/formats/RichTextTable.h"

#include "toolkit/engine/formats/Damaged.h"
#include "toolkit/engine/formats/RichTextWords.h"
#include "toolkit/engine/tree/Tables.h"

#include <algorithm>
#include <set>
#include <utility>

using namespace store;

namespace engine::rtf {

namespace {

constexpr int sameEdge = 15; // edges of different rows that are this close are meant to be one
// In `columnEdges` an edge gives way to one at most 15 to its left. A cell of 31 or more therefore
// keeps its two edges on different columns and spans at least one.
constexpr int narrowestCell = 2 * sameEdge + 1;
constexpr int defaultCellWidth = 1440, defaultLineHeight = 300;
constexpr int mostPadding = 1440;
constexpr int thinnestLine = 10, thickestLine = 255;

bool hasLetters(const std::vector<ParagraphRef>& paragraphs) {
    return std::ranges::any_of(paragraphs, [](const ParagraphRef& one) { return !one->letters.empty(); });
}

// Nothing is lost when a cell that is merged away has text all the same.
void takeOver(std::vector<ParagraphRef>& target, const std::vector<ParagraphRef>& merged) {
    if (hasLetters(merged))
        target.insert(target.end(), merged.begin(), merged.end());
}

// 2500 means 25 percent. Of two patterns equally near, the earlier in the table wins: 15 percent
// gets the one of 10, not that of 20. The search leaves out what stands before LLE_PATTERN_NONE,
// so that number is added back to the position.
int patternOfShading(int hundredthsOfPercent) {
    const auto patterns = std::span(shadingPercentOfPattern).subspan(LLE_PATTERN_NONE);
    const int percent = std::clamp(hundredthsOfPercent / 100, 0, 100);
    const auto nearest =
        std::ranges::min_element(patterns, {}, [&](int own) { return std::abs(own - percent); });
    return LLE_PATTERN_NONE + int(nearest - patterns.begin());
}

} // namespace

bool TableCollector::apply(const Item& word, const Definitions& definitions) {
    const std::string_view name = word.text;
    const int length = std::clamp(word.value(), -longestLength, longestLength);
    if (name == "trowd") {
        left = height = padding[0] = padding[1] = 0;
        formats.clear();
        next = {};
    } else if (name == "trleft") {
        left = length;
    } else if (name == "trrh") {
        // The sign is dropped. A height of 0 makes `endRow` estimate one from the paragraphs.
        height = std::abs(length);
    } else if (name == "cellx") {
        checkInput(formats.size() < mostTableColumns);
        next.right = length;
        // \cellx ends a cell's definition. The next cell starts from defaults, and without a side,
        // so that line words which follow are left to others until a side is named again.
        formats.push_back(std::exchange(next, {}));
        side.reset();
    } else if (name == "clmrg") {
        next.joinsLeft = true;
    } else if (name == "clvmrg") {
        next.joinsAbove = true;
    } else if (const auto alignment = valueOf(cellAlignments, name)) {
        next.alignment = *alignment;
    } else if (const auto direction = valueOf(cellDirections, name)) {
        next.direction = *direction;
    } else {
        return applyToPadding(word) || applyToLine(word, definitions) || applyToShading(word, definitions);
    }
    return true;
}

bool TableCollector::applyToPadding(const Item& word) {
    const int length = std::clamp(word.value(), 0, mostPadding);
    // The last word wins: \trgaph sets both sides, and a later \trpaddl or \trpaddr replaces one
    // of them.
    if (word.text == "trgaph")
        padding[0] = padding[1] = length;
    else if (word.text == "trpaddl" || word.text == "trpaddr")
        padding[word.text == "trpaddr"] = length;
    else if (word.text == "clpadl" || word.text == "clpadr")
        next.padding[word.text == "clpadr"] = length;
    else
        return false;
    return true;
}

bool TableCollector::applyToLine(const Item& word, const Definitions& definitions) {
    if (const auto chosen = valueOf(cellSides, word.text)) {
        side = chosen;
        return true;
    }
    if (!side)
        return false;
    LLELineDesc& line = next.border.lines[size_t(*side)];
    // A style without a width still gets a visible line of 10. A width that came before the style
    // is kept: \brdrw15\brdrs gives 15, as does the other order.
    if (const auto style = valueOf(lineStyles, word.text))
        line = {*style, *style == LLE_LINE_NONE ? 0 : std::max(line.width, thinnestLine), line.colour};
    else if (word.text == "brdrw")
        line.width = std::clamp(word.value(), thinnestLine, thickestLine);
    else if (word.text == "brdrcf")
        line.colour = definitions.colour(word.value(), RGB(0, 0, 0));
    else
        return false;
    return true;
}

bool TableCollector::applyToShading(const Item& word, const Definitions& definitions) {
    LLEBorderAttr& border = next.border;
    if (word.text == "clcbpat")
        border.fill = definitions.colour(word.value(), LLE_COLOUR_NONE);
    else if (word.text == "clcfpat")
        border.pattern.colour = definitions.colour(word.value(), LLE_COLOUR_AUTO);
    else if (word.text == "clshdng")
        border.pattern.number = patternOfShading(word.value());
    else if (const auto hatch = valueOf(hatches, word.text))
        border.pattern.number = *hatch;
    else
        return false;
    return true;
}

void TableCollector::addParagraph(ParagraphRef paragraph) { paragraphs.push_back(std::move(paragraph)); }

// An empty cell is kept too, because contents and formats are matched by position.
void TableCollector::endCell() {
    checkInput(contents.size() < mostTableColumns);
    contents.push_back(std::exchange(paragraphs, {}));
}

// Edges count from the row's own left one. A cell without a definition gets a default one.
void TableCollector::endRow() {
    // Paragraphs that no \cell has closed form the last cell. A row without cells leaves no trace.
    if (!paragraphs.empty())
        endCell();
    if (contents.empty())
        return;
    checkInput(rows.size() < mostTableRows);
    // The padding starts at the largest sum that two sides can have, so that the first cell lowers
    // it to its own.
    Row& row = rows.emplace_back(Row{height, 2 * mostPadding, {}});
    int edge = 0;
    for (size_t i = 0; i < contents.size(); ++i) {
        CellFormat format =
            i < formats.size() ? formats[i] : CellFormat{.right = left + edge + defaultCellWidth};
        row.padding = std::min(row.padding, format.padding[0].value_or(padding[0]) +
                                                format.padding[1].value_or(padding[1]));
        // Edges rise by at least `narrowestCell`, even when the definitions go backwards. With
        // \trleft-100, \cellx2000 gives 2100; a following \cellx1500 would give 1600 and becomes
        // 2131.
        format.right = edge = std::max(format.right - left, edge + narrowestCell);
        if (height == 0)
            row.height = std::max(row.height, defaultLineHeight * int(contents[i].size()));
        // A first cell has nothing to its left and stays a cell of its own. Otherwise the cell
        // before is widened to this edge.
        if (format.joinsLeft && i > 0) {
            row.cells.back().format.right = edge;
            takeOver(row.cells.back().paragraphs, contents[i]);
        } else {
            row.cells.push_back({format, std::move(contents[i])});
        }
    }
    contents.clear();
}

std::vector<int> TableCollector::columnEdges() const {
    std::set<int> all;
    for (const Row& row : rows)
        for (const Cell& cell : row.cells)
            all.insert(cell.format.right);
    // Each edge is compared with the last one kept, not the last one seen: of 1000, 1010 and 1020,
    // the second is dropped and the third stays.
    std::vector<int> edges{0};
    for (const int edge : all)
        if (edge > edges.back() + sameEdge)
            edges.push_back(edge);
    checkInput(edges.size() <= mostTableColumns);
    return edges;
}

NodeRef TableCollector::finish() {
    endRow();
    std::vector<int> across = columnEdges();
    const int columns = int(across.size()) - 1;
    int padding = 2 * cellPadding.cx;
    for (const Row& row : rows)
        padding = std::min(padding, row.padding);
    std::vector<int> down{0};
    std::vector<std::shared_ptr<TextNode>> cells;
    // For each column, the lowest cell so far that begins there. The pointers stay valid while
    // `cells` grows, as the nodes themselves don't move.
    std::vector<TextNode*> lowestBeginningAt(across.size());

    for (const Row& row : std::exchange(rows, {})) {
        const int rowNumber = int(down.size()) - 1;
        down.push_back(down.back() + row.height);
        checkInput(isCoordinate(down.back()));
        int column = 0;
        for (const Cell& cell : row.cells) {
            // The last cell of a short row reaches to the table's edge.
            const int end =
                &cell == &row.cells.back()
                    ? columns
                    : int(std::ranges::upper_bound(across, cell.format.right) - across.begin()) - 1;
            TextNode*& above = lowestBeginningAt[size_t(column)];
            // A cell grows downwards only into the row directly below it and only when both end at
            // the same column, so that it stays a rectangle. A flagged cell that fits nothing
            // above becomes a cell of its own.
            if (cell.format.joinsAbove && above && CellBlock::of(*above).bottom == rowNumber &&
                CellBlock::of(*above).right == end) {
                ++above->cell.rows;
                // The bottom line now lies at this row, so it is this cell's that counts.
                above->border.lines[LLE_SIDE_BOTTOM] = cell.format.border.Line(LLE_SIDE_BOTTOM);
                takeOver(above->paragraphs, cell.paragraphs);
            } else {
                above = cells.emplace_back(std::make_shared<TextNode>()).get();
                above->cell = {rowNumber, column, 1, end - column, cell.format.alignment};
                above->direction = cell.format.direction;
                above->border = cell.format.border;
                above->paragraphs = cell.paragraphs;
            }
            column = end;
        }
    }

    // The columns get the room that our wider padding takes from their words.
    for (int column = 1; column <= columns; ++column)
        across[size_t(column)] += column * (2 * cellPadding.cx - padding);
    // Shapes are set only now, because the widening above moves every inner edge.
    const auto table = std::make_shared<TextNode>();
    table->kind = LayoutKind::Table;
    table->shape = RECT{0, 0, across.back(), down.back()};
    for (const auto& cell : cells) {
        const CellBlock block = CellBlock::of(*cell);
        cell->shape = RECT{across[size_t(block.left)], down[size_t(block.top)], across[size_t(block.right)],
                           down[size_t(block.bottom)]};
        table->children.push_back(cell);
    }
    return table;
}

} // namespace engine::rtf
