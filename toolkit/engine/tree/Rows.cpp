/*
 * Turns a table's rows into paragraphs and paragraphs back into text box cells. On the way out the
 * cells are walked in their stored order and joined by tabs; on the way in the tabs set the number
 * of columns and a Grid gives the places. Both build new paragraphs, so the shared ones they read
 * stay as they are.
 */
#include "toolkit/engine/tree/Rows.h"

#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/Tables.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

// What stands at the beginning or end of a row stands in its first or last cell alone.
LLEParaFormat formatInColumn(LLEParaFormat row, int column, int columns) {
    if (column > 0) {
        row.left = row.firstLine = 0;
        row.bullets = {};
        row.dropCap = {};
    }
    if (column + 1 < columns)
        row.right = 0;
    return row;
}

} // namespace

std::vector<ParagraphRef> rowsAsParagraphs(const TextNode& table) {
    std::vector<ParagraphRef> rows;
    std::shared_ptr<Paragraph> row;
    int rowIndex = -1;
    for (const NodeRef& cell : table.children)
        for (const ParagraphRef& paragraph : cell->paragraphs) {
            // A change of row number starts a paragraph, copied from the row's first one with its
            // style and format. The cells of a row must therefore stand together.
            if (std::exchange(rowIndex, cell->cell.row) != cell->cell.row) {
                rows.push_back(row = std::make_shared<Paragraph>(*paragraph));
                continue;
            }
            const int format = lastFormat(*row);
            // Lines no longer end where more text follows; only the paragraph added last keeps its
            // line ends.
            for (LLELetter& letter : row->letters)
                letter.flags &= ~LETTER_LINEEND;
            row->letters.push_back(
                {.unit = &paragraph == &cell->paragraphs.front() ? u'\t' : u' ', .format = format});
            row->letters.insert(row->letters.end(), paragraph->letters.begin(), paragraph->letters.end());
        }
    return rows;
}

std::vector<NodeRef> paragraphsAsCells(const std::vector<ParagraphRef>& paragraphs, const RECT& bound,
                                       PageEditor& editor) {
    // Paragraphs with 2 and 0 tabs give 3 columns, and the second one fills only its first cell.
    int columns = 1;
    for (const ParagraphRef& paragraph : paragraphs)
        columns = std::max(columns, 1 + int(std::ranges::count(paragraph->letters, u'\t', &LLELetter::unit)));
    // Widened to 64 bits so that the product can't overflow before it is compared.
    require(int64_t(columns) * int64_t(paragraphs.size()) <= mostCells);
    const Grid grid(bound, int(paragraphs.size()), columns);

    std::vector<NodeRef> cells;
    for (int row = 0; row < grid.rows(); ++row) {
        const Paragraph& source = *paragraphs[size_t(row)];
        const int format = firstFormat(source);
        auto from = source.letters.begin();
        for (int column = 0; column < columns; ++column) {
            const auto to = std::ranges::find(from, source.letters.end(), u'\t', &LLELetter::unit);
            auto cell =
                newNode(editor.newId(), LayoutKind::TextBox, grid.rectOf({column, row, column + 1, row + 1}));
            cell->cell = {row, column};
            cell->border = frameOf(thinLine, LLE_SCOPE_CELL);
            cell->paragraphs = {std::make_shared<Paragraph>(
                Paragraph{{from, to}, formatInColumn(source.format, column, columns), source.style, format})};
            cells.push_back(cell);
            // Steps over the tab but not beyond the end, so further columns find an empty range.
            from = to + (to != source.letters.end());
        }
    }
    return cells;
}

} // namespace engine
