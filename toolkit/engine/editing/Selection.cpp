/*
 * Turns two end objects, anchor and cursor, into a selection of a caret, text, cells or one
 * picture or field, and answers what it covers. Selection::between holds the rules for this, and
 * ofText and following build on it. A selection keeps ids, positions and a block of cells rather
 * than pointers into the tree, so the queries need the tree it was made for; after edits,
 * following makes one for the changed tree. Types are bit flags, and whole rows count as cells
 * too.
 */
#include "toolkit/engine/editing/Selection.h"

#include "toolkit/engine/tree/Nodes.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

bool namesCells(const LLEObject& object) { return object.kind & (LLE_OBJECT_CELL | LLE_OBJECTS_EDGES); }
bool namesNode(const LLEObject& object) { return object.kind & (LLE_OBJECT_PICTURE | LLE_OBJECT_FIELD); }

// The same place as a letter object that does not split a surrogate pair.
LLEObject asLetter(const PageTree& tree, const LLEObject& object) {
    // A position inside a pair moves back to its start: with a pair at 4 and 5, position 5 becomes
    // 4. An unsplit letter is returned as given and so keeps the side it names.
    const int position = tree.positionOf(object);
    if (tree.splitsPair(position))
        return tree.objectAt(position - 1);
    return object.kind == LLE_OBJECT_LETTER ? object : tree.objectAt(position);
}

// One end of selected text: a letter, or a picture or rule line.
struct TextEnd {
    LLEObject object;
    const NodePlace* place; // of the element, or of the box that holds the letter
    bool isElement;
    int start, end; // where the text begins that follows it, and where the text ends that precedes it

    TextEnd(const PageTree& tree, const LLEObject& given) : object(given) {
        isElement = namesNode(given) && isElementWithoutText(*tree.find(given.node)->node);
        if (!isElement)
            object = asLetter(tree, given);
        start = end = tree.positionOf(object);
        // Without paragraphs there is no box to look up by position, so the given node serves.
        place = isElement || tree.paragraphs().empty() ? tree.find(given.node)
                                                       : &tree.placeOf(*tree.paragraphAt(start).box);
        // An element separates two positions. If the paragraph before it ends at 12 and the next
        // starts at 13, start is 13 and end is 12; with no paragraph before it, end is 0.
        if (isElement)
            end = place->firstParagraph ? tree.paragraphs()[size_t(place->firstParagraph) - 1].end() : 0;
    }
    // Compares addresses, which gives the order in the tree only if both ends come from the same
    // one. Within one box the position decides.
    bool operator<(const TextEnd& other) const {
        return place != other.place ? place < other.place : start < other.start;
    }
};

std::pair<TextEnd, TextEnd> inOrder(const PageTree& tree, const LLEObject& anchor, const LLEObject& cursor) {
    const TextEnd one(tree, anchor), other(tree, cursor);
    return other < one ? std::pair(other, one) : std::pair(one, other);
}

// Right and bottom are exclusive. The edge of a cell in column 2 of a grid with four rows gives
// left 2, top 0, right 3 and bottom 4, if the cell spans one column.
CellBlock blockOf(const LLEObject& object, const TextNode& cell, const Grid& grid) {
    CellBlock block = CellBlock::of(cell);
    if (object.kind == LLE_OBJECT_COLUMNEDGE)
        block = {block.left, 0, block.right, grid.rows()};
    if (object.kind == LLE_OBJECT_ROWEDGE)
        block = {0, block.top, grid.columns(), block.bottom};
    return block;
}

std::optional<Selection> ofCells(const PageTree& tree, const LLEObject& anchor, const LLEObject& cursor) {
    const TextNode *one = tree.cellOf(anchor), *other = tree.cellOf(cursor);
    // Two letters in the same cell select text, not the cell; it counts as selected only if an end
    // names a cell or an edge.
    if (!one || !other || (one == other && !namesCells(anchor) && !namesCells(cursor)))
        return {};
    const TextNode& table = *tree.placeOf(*one).parent;
    if (&table != tree.placeOf(*other).parent)
        return {};

    const Grid grid(table);
    Selection selection{LLE_SELECTION_CELLS, anchor, cursor, {}, table.id.second};
    selection.cells = blockAround(table, blockOf(anchor, *one, grid), blockOf(cursor, *other, grid));
    if (selection.cells.left == 0 && selection.cells.right == grid.columns())
        selection.type |= LLE_SELECTION_ROWS;
    // Needs type, node and cells set first, as ranges reads them. The resulting range can span
    // cells outside the block, so the text of selected cells must be taken from ranges.
    const std::vector<LLERange> ranges = selection.ranges(tree);
    selection.range = {ranges.front().start, ranges.back().end};
    return selection;
}

} // namespace

std::optional<Selection> Selection::between(const PageTree& tree, LLEObject anchor, LLEObject cursor) {
    const int position = tree.positionOf(anchor);
    if (position < 0 || tree.positionOf(cursor) < 0)
        return {};
    if (namesNode(anchor) && anchor == cursor) {
        const bool isPicture = anchor.kind == LLE_OBJECT_PICTURE;
        return Selection{isPicture ? LLE_SELECTION_PICTURE : LLE_SELECTION_FIELD,
                         anchor,
                         cursor,
                         {position, position},
                         anchor.node};
    }
    // Ends that name cells stay as they are, because ofCells has to see their kind. If it finds no
    // common table, they become letters further down.
    for (LLEObject* end : {&anchor, &cursor})
        if (!namesCells(*end))
            *end = TextEnd(tree, *end).object;
    if (auto cells = ofCells(tree, anchor, cursor))
        return cells;

    const auto [first, last] = inOrder(tree, anchor, cursor);
    // Two elements with no text between them can give start 13 and end 12; the maximum makes that
    // an empty range at 13.
    const LLERange range{first.start, std::max(first.start, last.end)};
    // An empty range with an element at one end is still a text selection, as it holds that
    // element.
    const bool isCaret = range.length() == 0 && !first.isElement && !last.isElement;
    return Selection{isCaret ? LLE_SELECTION_CARET : LLE_SELECTION_TEXT, TextEnd(tree, anchor).object,
                     TextEnd(tree, cursor).object, range};
}

// Both positions must lie in the text, since value throws if between finds no selection.
Selection Selection::ofText(const PageTree& tree, int anchor, int cursor) {
    return between(tree, tree.objectAt(anchor), tree.objectAt(cursor)).value();
}

Selection Selection::following(const PageTree& before, const PageTree& changed,
                               std::span<const Edit> edits) const {
    if (type == LLE_SELECTION_NONE)
        return *this;
    if (const LLERange now = followBox(range, before, changed).value_or(follow(range, edits));
        type & (LLE_SELECTION_TEXT | LLE_SELECTION_CARET) && now != range) {
        // Moves each letter end with its own side of the range: if 5 to 9 becomes 7 to 11, the end
        // at 5 goes to 7, so a backward selection stays backward. Elements are found again by id.
        const auto moved = [&](const LLEObject& end) {
            const bool isStart = type == LLE_SELECTION_TEXT && end.index + end.side == range.start;
            return end.kind == LLE_OBJECT_LETTER ? changed.objectAt(isStart ? now.start : now.end) : end;
        };
        return between(changed, moved(anchor), moved(cursor)).value_or(caretAt(changed, now.start));
    }
    if (type & LLE_SELECTION_CELLS && !edits.empty()) { // letters have moved, the cells have not
        // The block is rebuilt from its corners. Its far sides are exclusive, so rows 0 to 3 and
        // columns 0 to 2 end in the cell at row 2, column 1.
        const LLEObject first{LLE_OBJECT_CELL, cells.top, cells.left, node},
            last{LLE_OBJECT_CELL, cells.bottom - 1, cells.right - 1, node};
        return between(changed, first, last).value_or(caretAt(changed, follow(range, edits).start));
    }
    const NodePlace* place = changed.find(node);
    // A picture that has become a text box can no longer be selected as a picture, so a caret
    // takes its place.
    const bool isConverted =
        type == LLE_SELECTION_PICTURE && place && place->node->kind == LayoutKind::TextBox;
    auto same = isConverted ? std::nullopt : between(changed, anchor, cursor);
    if (!same)
        return caretAt(changed, follow(range, edits).start);
    // between knows only the two ends, so the further nodes are carried over here, without those
    // that are gone.
    std::ranges::copy_if(beside, std::back_inserter(same->beside),
                         [&](LONG other) { return changed.find(other); });
    return *same;
}

std::vector<LLERange> Selection::ranges(const PageTree& tree) const {
    // A caret yields its empty range, so that its paragraph is still found; text that holds only
    // elements yields none.
    if (!(type & LLE_SELECTION_CELLS))
        return type == LLE_SELECTION_CARET || range.length() > 0 ? std::vector{range}
                                                                 : std::vector<LLERange>();
    std::vector<LLERange> found;
    for (const NodeRef& cell : table(tree)->children)
        if (cells.contains(*cell))
            found.push_back(tree.rangeOf(*cell));
    return found;
}

std::vector<LLELetter> Selection::letters(const PageTree& tree) const {
    std::vector<LLELetter> found;
    const ParagraphPlace* former = nullptr;
    for (const LLERange range : ranges(tree)) {
        const ParagraphPlace& place = tree.paragraphAt(range.start);
        // Only cells give several ranges. Two rows of two cells come out as a, tab, b, newline, c,
        // tab, d.
        if (former)
            found.push_back({.unit = former->box->cell.row == place.box->cell.row ? u'\t' : u'\n'});
        std::ranges::copy(tree.letters(range), std::back_inserter(found));
        former = &place;
    }
    return found;
}

std::vector<const NodePlace*> Selection::elements(const PageTree& tree) const {
    std::vector<const NodePlace*> found;
    if (type & (LLE_SELECTION_PICTURE | LLE_SELECTION_FIELD))
        for (const NodePlace& place : tree.nodes())
            if (place.node->id.second == node || std::ranges::count(beside, place.node->id.second))
                found.push_back(&place);
    if (type != LLE_SELECTION_TEXT)
        return found;
    const auto ends = inOrder(tree, anchor, cursor);
    const TextEnd &from = ends.first, &to = ends.second;
    const int first = tree.paragraphIndexAt(range.start), last = tree.paragraphIndexAt(range.end);
    const bool startsParagraph = tree.paragraphAt(range.start).start == range.start,
               endsParagraph = tree.paragraphAt(range.end).end() == range.end;
    const TextNode* around = table(tree);
    for (const NodePlace& place : tree.nodes()) {
        const bool isTable = place.node->kind == LayoutKind::Table;
        // The selection must hold a table from its first paragraph on: with first at 4, a table
        // that begins there counts only if the range starts that paragraph, as 4 > 3. For other
        // elements 4 > 4 fails, because they stand before the paragraph.
        const bool isBehindStart = from.isElement
                                       ? &place >= from.place
                                       : place.firstParagraph > first - (isTable && startsParagraph);
        // endParagraph is exclusive: with last at 6, a table ending at 7 counts only if the range
        // reaches the end of paragraph 6.
        const bool isBeforeEnd = to.isElement ? &place <= to.place
                                 : isTable    ? place.endParagraph <= last + endsParagraph
                                              : place.firstParagraph <= last;
        // A selection inside a cell does not include the table around it.
        if ((isTable || isElementWithoutText(*place.node)) && isBehindStart && isBeforeEnd &&
            place.node != around)
            found.push_back(&place);
    }
    return found;
}

int Selection::copiedTypes(const PageTree& tree) const {
    if (hasText())
        return type;
    int types = LLE_SELECTION_NONE;
    // A box with text counts as text, but a form field and a line add nothing, so the result can
    // be empty.
    for (const NodePlace* place : elements(tree))
        if (!isElementWithoutText(*place->node))
            types |= place->node->kind == LayoutKind::Form ? 0 : LLE_SELECTION_TEXT;
        else if (!isLine(*place->node))
            types |= LLE_SELECTION_PICTURE;
    return types;
}

std::vector<LLERange> Selection::copiedRanges(const PageTree& tree) const {
    if (hasText())
        return ranges(tree);
    std::vector<LLERange> found;
    for (const NodePlace* place : elements(tree))
        if (place->firstParagraph < place->endParagraph)
            found.push_back(tree.rangeOf(*place->node));
    return found;
}

std::vector<LLERange> Selection::paragraphRanges(const PageTree& tree) const {
    // A paragraph that the range only touches at its start is left out: if one starts at 10, the
    // range from 3 to 10 becomes 3 to 9.
    if (type == LLE_SELECTION_TEXT && range.length() > 0 && tree.paragraphAt(range.end).start == range.end)
        return {{range.start, range.end - 1}};
    return ranges(tree);
}

const TextNode* Selection::table(const PageTree& tree) const {
    if (type & LLE_SELECTION_CELLS)
        return tree.find(node)->node;
    if (!hasText() || namesNode(anchor) || namesNode(cursor)) // no picture or rule line stands in a cell
        return nullptr;
    const ParagraphPlace& first = tree.paragraphAt(range.start);
    // Text that runs from one box into another is in no table.
    return first.box == tree.paragraphAt(range.end).box ? first.table : nullptr;
}

const TextNode& Selection::cell(const PageTree& tree) const {
    // Outside a table this is simply the box around the text, so table has to be asked first.
    return type & LLE_SELECTION_CELLS ? *tree.cellOf(cursor) : *tree.paragraphAt(range.start).box;
}

CellBlock Selection::block(const PageTree& tree) const {
    return type & LLE_SELECTION_CELLS ? cells : CellBlock::of(cell(tree));
}

// A caret at the end of a paragraph is in no link, so that a click behind the text does not follow one.
LLERange Selection::link(const PageTree& tree) const {
    if (type == LLE_SELECTION_CARET)
        return range.start < tree.paragraphAt(range.start).end() ? tree.linkAt(cursor.index) : LLERange();
    // Selected text must lie within the link: for a run from 10 to 20, a selection from 12 to 18
    // gives the run, one from 12 to 22 nothing.
    const LLERange run = type == LLE_SELECTION_TEXT ? tree.linkAt(range.start) : LLERange();
    return range.end <= run.end ? run : LLERange();
}

bool Selection::isAllRedacted(const PageTree& tree) const {
    // Stays false if there are no letters at all, so an empty selection does not count as
    // redacted.
    bool any = false;
    for (const LLERange part : copiedRanges(tree))
        for (const ParagraphPlace& place : tree.paragraphsIn(part))
            for (int i = std::max(part.start, place.start); i < std::min(part.end, place.end()); ++i) {
                if (!(place.paragraph->letters[size_t(i - place.start)].flags & LETTER_REDACTED))
                    return false;
                any = true;
            }
    return any;
}

} // namespace engine
