/*
 * Puts a copied table, or text with tabs and line ends, into the cells of the table that the
 * selection is in. Both forms of pasteIntoCells bring what they get into the shape of a table node
 * and hand it to fill, which first enlarges the target, then gives the covered cells new
 * paragraphs, and at last sets places and caret. retypeCells adds no cells: it replaces just the
 * texts that differ. Where one of the three returns false, it has done so before its first change.
 */
#include "toolkit/engine/commands/CellPaster.h"

#include "toolkit/engine/editing/Context.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/Rows.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

// Letters decide, not the number of paragraphs: a box of three paragraphs without letters is
// empty, one with a child node or a single blank is not.
bool isEmpty(const TextNode& box) {
    return box.children.empty() && std::ranges::all_of(box.paragraphs, [](const ParagraphRef& paragraph) {
               return paragraph->letters.empty();
           });
}

// Other programs put an empty paragraph behind their table.
const TextNode* tableAlone(const TextNode& body) {
    const TextNode* table = nullptr;
    for (const NodeRef& node : body.children) {
        const bool isTable = node->kind == LayoutKind::Table;
        // A table is refused if one came before it, any other node unless it is an empty text box.
        // An empty box, a table and another empty box pass; two tables don't.
        if (isTable ? table != nullptr : node->kind != LayoutKind::TextBox || !isEmpty(*node))
            return nullptr;
        table = isTable ? node.get() : table;
    }
    return table;
}

ParagraphRef inFormatOf(const TextNode& cell, const Paragraph& text) {
    const auto own = std::make_shared<Paragraph>(*cell.paragraphs.front());
    // Read before the letters are exchanged below, since it is the cell's own format that is
    // wanted and not that of the text.
    const int format = firstFormat(*own);
    own->letters = text.letters;
    for (LLELetter& letter : own->letters)
        letter.format = format;
    return own;
}

// A merged cell takes up all that was copied for its place. What a merged one among the copied cells covers
// is emptied.
std::vector<ParagraphRef> contentsFor(const TextNode& cell, const TextNode& copied, POINT shift,
                                      bool keepsFormat) {
    std::vector<const TextNode*> sources;
    for (const NodeRef& source : copied.children) {
        // The shift's x counts columns and its y rows. With a shift of (2, 1) the copied cell at
        // row 0, column 1 belongs to row 1, column 3.
        const int row = source->cell.row + shift.y, column = source->cell.column + shift.x;
        // A copied cell counts with its first place alone, as a block of one by one. So the text
        // of a merged one goes to the cell over its corner, and the others that it covers find no
        // source.
        if (overlap(CellBlock::of(cell), {column, row, column + 1, row + 1}))
            sources.push_back(source.get());
    }
    // Among several sources the empty ones would leave blank paragraphs between the texts. A
    // single one stays even if empty, so that its paragraph can bring its format along.
    if (sources.size() > 1)
        std::erase_if(sources, [](const TextNode* source) { return isEmpty(*source); });
    std::vector<ParagraphRef> contents;
    for (const TextNode* source : sources)
        for (const ParagraphRef& paragraph : source->paragraphs)
            contents.push_back(keepsFormat ? paragraph : inFormatOf(cell, *paragraph));
    // A cell keeps at least one paragraph, because inFormatOf and newCell read the first one
    // without asking.
    if (contents.empty())
        contents.push_back(inFormatOf(cell, {}));
    return contents;
}

// An empty cell for that place, with the looks of the nearest one.
NodeRef newCell(const TextNode& table, int row, int column, const Grid& former, Change& change) {
    // Places outside the former grid are drawn back to its edge: in a table of 2 rows, a new cell
    // at row 2, column 1 is modelled on the one at row 1, column 1.
    const TextNode* nearest =
        cellAt(table, std::min(row, former.rows() - 1), std::min(column, former.columns() - 1));
    const TextNode& model = nearest ? *nearest : *table.children.back();
    // What isn't set here comes from the model. The new cell takes up one place even if the model
    // is merged.
    return changed(model, [&](TextNode& cell) {
        cell.id = change.newId();
        cell.cell = {row, column, 1, 1, model.cell.alignment};
        cell.source.Clear();
        cell.paragraphs = {emptyParagraph(firstFormat(*model.paragraphs.front()))};
    });
}

// The table gets as many rows and columns. Rows are shown as high as their text needs; new columns are as
// wide as the last one where there is room beside the table, and else all of them get narrower.
void enlarge(Change& change, const TextNode& present, int rows, int columns) {
    const Grid former(present);
    rows = std::max(rows, former.rows());
    columns = std::max(columns, former.columns());
    if (rows == former.rows() && columns == former.columns())
        return;
    // Multiplied in 64 bits, as the product of two large ints could overflow and slip under the
    // limit.
    require(int64_t(rows) * columns <= mostCells);
    const TextNode* parent = change.tree().placeOf(present).parent;
    const RECT room = roomToGrow(present, parent->children, withinMargins(change.tree().text()));

    std::vector<int> heights = former.rowHeights(), widths = former.columnWidths();
    heights.resize(size_t(rows), 1);
    widths.resize(size_t(columns), widths.back());
    std::vector<int> edges = edgesFrom(0, widths);
    // At least the present width, so a table that already reaches beyond the room isn't narrowed
    // to fit it.
    const int widest = std::max(room.right, present.shape.bound.right) - present.shape.bound.left;
    // The edges aren't computed anew in the loop, so all columns shrink by the same factor. Three
    // of 100 with room for 250 become MulDiv(100, 250, 300) = 83 each, and none falls below 1.
    for (size_t i = 0; edges.back() > widest && i < widths.size(); ++i)
        widths[i] = std::max(MulDiv(widths[i], widest, edges.back()), 1);

    change.changeNode(present.id, [&](TextNode& table) {
        // Former rows get just the columns behind their last one, new rows get all. From 2 by 2 to
        // 3 by 3 that makes 1 + 1 + 3 = 5 new cells.
        for (int row = 0; row < rows; ++row)
            for (int column = row < former.rows() ? former.columns() : 0; column < columns; ++column)
                table.children.push_back(newCell(present, row, column, former, change));
        applyGrid(table, Grid({table.shape.bound.left, table.shape.bound.top}, heights, widths));
    });
}

void fill(Change& change, const Selection& selection, const TextNode& copied, bool keepsFormat) {
    const TextNode& table = *selection.table(change.tree());
    const CellBlock target = selection.block(change.tree());
    const POINT shift{target.left, target.top};
    const Grid from(copied);
    // The selection gives the corner and the copied table the size. Two columns and three rows
    // pasted at column 1, row 2 cover {1, 2, 3, 5}, so the table needs 5 rows and 3 columns.
    const CellBlock block{shift.x, shift.y, shift.x + from.columns(), shift.y + from.rows()};
    LONG last = 0;
    // The id and the letters are taken before the table is enlarged; afterwards the node is looked
    // up by its id again.
    const _LS_OBJID id = table.id;
    const std::vector<LLELetter> replaced = change.tree().letters(change.tree().rangeOf(table));
    enlarge(change, table, block.bottom, block.right);
    change.changeNode(id, [&](TextNode& filled) {
        for (NodeRef& cell : filled.children)
            if (overlap(block, CellBlock::of(*cell))) {
                // Ends up as the last filled cell in the order of the children, where the caret
                // goes.
                last = cell->id.second;
                cell = changed(*cell, [&](TextNode& copy) {
                    copy.paragraphs = contentsFor(copy, copied, shift, keepsFormat);
                });
            }
    });
    change.takeOverPlaces(change.tree().rangeOf(change.node(id)), replaced);
    change.placeCaret(change.tree().rangeOf(*change.tree().find(last)->node).end);
}

struct CellTexts {
    // Begins with one text, so there is always one more text than ends: "a", tab, "b", line end
    // gives "a", "b" and an empty one.
    explicit CellTexts(const std::vector<LLELetter>& letters) : texts(1) {
        for (const LLELetter& letter : letters)
            if (letter.unit == u'\t' || letter.unit == u'\n') {
                ends += letter.unit;
                texts.emplace_back();
            } else {
                texts.back() += letter.unit;
            }
    }
    std::vector<std::u16string> texts;
    std::u16string ends; // the tabs and paragraph ends between them
};

bool isInCells(const Change& change, const Selection& selection) {
    const TextNode* table = selection.table(change.tree());
    return table && table->kind == LayoutKind::Table;
}

} // namespace

bool pasteIntoCells(Change& change, const Selection& selection, const TextNode& copiedBody) {
    const TextNode* copied = isInCells(change, selection) ? tableAlone(copiedBody) : nullptr;
    // A single copied cell is taken only when cells are selected. With just a caret in the table
    // the answer is false, and nothing is filled.
    const bool isWanted = copied && (selection.type & LLE_SELECTION_CELLS || copied->children.size() > 1);
    if (isWanted)
        fill(change, selection, *copied, true);
    return isWanted;
}

bool pasteIntoCells(Change& change, const Selection& selection, std::u16string_view text) {
    // Without selected cells only a tab tells that the text comes from cells, since a line end
    // also stands in ordinary text.
    const bool hasTabs = text.find(u'\t') != text.npos,
               isOfCells = hasTabs || text.ends_with(u'\n') || text.ends_with(u'\r');
    if (!isInCells(change, selection) || !(selection.type & LLE_SELECTION_CELLS ? isOfCells : hasTabs))
        return false;
    std::vector<ParagraphRef> rows;
    auto row = std::make_shared<Paragraph>();
    for (const LLELetter& letter : typedLetters(text, {}))
        if (letter.unit == u'\n')
            rows.push_back(std::exchange(row, std::make_shared<Paragraph>()));
        else
            row->letters.push_back(letter);
    // A line end at the very end closes the last row and begins no further one; a last row without
    // a line end still counts.
    if (!row->letters.empty())
        rows.push_back(row);
    // This table never enters the page. It only serves fill as the source.
    TextNode copied;
    copied.kind = LayoutKind::Table;
    copied.children = paragraphsAsCells(rows, {0, 0, 1, 1}, change);
    fill(change, selection, copied, false);
    return true;
}

bool retypeCells(Change& change, const Selection& selection, std::u16string_view text) {
    const std::vector<LLERange> cells = selection.ranges(change.tree());
    const CellTexts former(selection.letters(change.tree())), wanted(typedLetters(text, {}));
    // Equal ends also mean equally many texts, which lets one index serve both lists below.
    if (cells.size() < 2 || wanted.ends != former.ends)
        return false;
    LLERange typed{cells.front().start, cells.back().end};
    const std::vector<LLELetter> replaced = change.tree().letters(typed);
    const int length = change.tree().length();

    // From the last one, so that the places before it hold.
    size_t next = wanted.texts.size();
    for (auto cell = cells.rbegin(); cell != cells.rend(); ++cell)
        for (int end = cell->end; end >= cell->start;) {
            --next;
            const LLERange range{end - int(former.texts[next].size()), end};
            if (wanted.texts[next] != former.texts[next])
                change.replace(range, typedLetters(wanted.texts[next], modelLetter(change.tree(), range)));
            end = range.start - 1;
        }
    // The start holds, and the end moves by what the page has grown or shrunk.
    typed.end += change.tree().length() - length;
    change.retakePlaces(typed, replaced);
    change.placeCaret(typed.end);
    return true;
}

} // namespace engine
