#include "toolkit/engine/commands/CellPaster.h"

#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/Rows.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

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
        if (isTable ? table != nullptr : node->kind != LayoutKind::TextBox || !isEmpty(*node))
            return nullptr;
        table = isTable ? node.get() : table;
    }
    return table;
}

ParagraphRef inFormatOf(const TextNode& cell, const Paragraph& text) {
    const auto own = std::make_shared<Paragraph>(*cell.paragraphs.front());
    const int format = own->letters.empty() ? own->emptyFormat : own->letters.front().format;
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
        const int row = source->cell.row + shift.y, column = source->cell.column + shift.x;
        if (overlap(CellBlock::of(cell), {column, row, column + 1, row + 1}))
            sources.push_back(source.get());
    }
    if (sources.size() > 1)
        std::erase_if(sources, [](const TextNode* source) { return isEmpty(*source); });
    std::vector<ParagraphRef> contents;
    for (const TextNode* source : sources)
        for (const ParagraphRef& paragraph : source->paragraphs)
            contents.push_back(keepsFormat ? paragraph : inFormatOf(cell, *paragraph));
    if (contents.empty())
        contents.push_back(inFormatOf(cell, {}));
    return contents;
}

bool fill(Change& change, const Selection& selection, const TextNode& copied, bool keepsFormat) {
    const TextNode& table = *selection.table(change.tree());
    const POINT shift{selection.cells.left, selection.cells.top};
    const Grid from(copied), into(table);
    const CellBlock block{shift.x, shift.y, shift.x + from.columns(), shift.y + from.rows()};
    if (block.right > into.columns() || block.bottom > into.rows())
        return false;
    LONG last = 0;
    const _LS_OBJID id = table.id;
    change.changeNode(id, [&](TextNode& filled) {
        for (NodeRef& cell : filled.children)
            if (overlap(block, CellBlock::of(*cell))) {
                last = cell->id.second;
                cell = changed(*cell, [&](TextNode& copy) {
                    copy.paragraphs = contentsFor(copy, copied, shift, keepsFormat);
                });
            }
    });
    change.placeCaret(change.tree().rangeOf(*change.tree().find(last)->node).end);
    return true;
}

} // namespace

bool pasteIntoCells(Change& change, const Selection& selection, const TextNode& copiedBody) {
    const TextNode* copied = selection.type & LLE_SELECTION_CELLS ? tableAlone(copiedBody) : nullptr;
    return copied && fill(change, selection, *copied, true);
}

bool pasteIntoCells(Change& change, const Selection& selection, std::u16string_view text) {
    const bool isOfCells = text.find(u'\t') != text.npos || text.ends_with(u'\n') || text.ends_with(u'\r');
    if (!(selection.type & LLE_SELECTION_CELLS) || !isOfCells)
        return false;
    std::vector<ParagraphRef> rows;
    auto row = std::make_shared<Paragraph>();
    for (const LLELetter& letter : typedLetters(text, {}))
        if (letter.unit == u'\n')
            rows.push_back(std::exchange(row, std::make_shared<Paragraph>()));
        else
            row->letters.push_back(letter);
    if (!row->letters.empty())
        rows.push_back(row);
    TextNode copied;
    copied.kind = LayoutKind::Table;
    copied.children = paragraphsAsCells(rows, {0, 0, 1, 1}, change);
    return fill(change, selection, copied, false);
}

} // namespace engine
