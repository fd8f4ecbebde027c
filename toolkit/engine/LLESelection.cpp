/*
 * Answers questions about the current selection and replaces it as a whole. Queries take the
 * selection from the session and resolve it against the page tree, so its places are compared as
 * text positions. The anchor and the cursor stay in the order in which they were set; reading
 * order is worked out on request. Changes go through session.select with a complete new selection,
 * so a failed SetRange leaves the old one standing. The numbering queries share one backward
 * search through the paragraphs before the selection.
 */
#include "toolkit/engine/LLESelection.h"

#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/editing/Context.h"

#include <algorithm>

using namespace engine;

namespace {

// At 268,435,456 this stays far below the 32-bit limit, which leaves room for adding offsets
// without overflow.
constexpr LONG endlessly = 1 << 28; // a flow of text is as long as it needs to be

// Equal positions count as forwards, so a collapsed selection is never backwards.
bool isBackwards(const Session& session) {
    const Selection& selection = session.selection();
    return session.tree().positionOf(selection.cursor) < session.tree().positionOf(selection.anchor);
}

// The paragraphs before the one in which the selection begins.
std::span<const ParagraphPlace> paragraphsBefore(const Session& session) {
    // The paragraph that holds the start is itself left out: a start in paragraph 3 gives
    // paragraphs 0 to 2. Without text the count is 0 and the span empty. The span owns nothing, so
    // use it before the tree changes.
    const Selection& selection = session.selection();
    const int count = selection.hasText() ? session.tree().paragraphIndexAt(selection.range.start) : 0;
    return std::span(session.tree().paragraphs()).first(size_t(count));
}

// Walks backwards so that the nearest number wins; a number of 0 means the paragraph has none. The
// pointer leads into the caller's paragraphs.
const ParagraphPlace* lastNumbered(std::span<const ParagraphPlace> paragraphs) {
    for (auto place = paragraphs.rbegin(); place != paragraphs.rend(); ++place)
        if (place->number)
            return &*place;
    return nullptr;
}

} // namespace

// Keeps only a reference to the session, which must outlive this object. The document is
// dereferenced at once and must not be null.
LLESelection::LLESelection(LLEDocument* document) : session(document->session()) {}

int LLESelection::GetType() const { return session.selection().type; }

int LLESelection::GetTypeEx() const {
    return session.selection().isAllRedacted(session.tree()) ? LLE_SELECTION_REDACTED : GetType();
}

int LLESelection::GetCopiedTypes() const { return session.selection().copiedTypes(session.tree()); }

BOOL LLESelection::HasPictures() const {
    const auto isPicture = [](const NodePlace* place) {
        return place->node->kind == store::LayoutKind::Picture;
    };
    return GetType() == LLE_SELECTION_PICTURE ||
           std::ranges::any_of(session.selection().elements(session.tree()), isPicture);
}

std::vector<_LS_OBJID> LLESelection::GetElements() const {
    std::vector<_LS_OBJID> ids;
    for (const NodePlace* place : session.selection().elements(session.tree()))
        ids.push_back(place->node->id);
    return ids;
}

// Both ends are written even when the result is FALSE.
BOOL LLESelection::GetRange(LLEObject& anchor, LLEObject& cursor) const {
    anchor = GetBeginPos(FALSE);
    cursor = GetEndPos(FALSE);
    return GetType() != LLE_SELECTION_NONE;
}

BOOL LLESelection::GetRangeInOrder(LLEObject& begin, LLEObject& end) const {
    // Swapping the output arguments does the sorting, as GetRange writes the anchor to its first
    // one. With the anchor at 9 and the cursor at 4, the anchor goes to `end` and the cursor to
    // `begin`.
    return isBackwards(session) ? GetRange(end, begin) : GetRange(begin, end);
}

LLEObject LLESelection::GetBeginPos(BOOL ordered) const {
    return ordered && isBackwards(session) ? session.selection().cursor : session.selection().anchor;
}

LLEObject LLESelection::GetEndPos(BOOL ordered) const {
    return ordered && isBackwards(session) ? session.selection().anchor : session.selection().cursor;
}

BOOL LLESelection::SetRange(const LLEObject& anchor, const LLEObject& cursor,
                            const std::vector<_LS_OBJID>& beside) {
    auto selection = session.isPageOpen() ? Selection::between(session.tree(), anchor, cursor) : std::nullopt;
    if (!selection)
        return FALSE;
    // Only the second half of each id is used, since the selection names its elements by node. Its
    // own node is skipped so that it is not listed beside itself.
    for (const _LS_OBJID id : beside)
        if (id.second != selection->node)
            selection->beside.push_back(id.second);
    session.select(*selection);
    return TRUE;
}

BOOL LLESelection::SetRangeEnd() {
    LLEObject cursor = GetEndPos(FALSE);
    // A cell or an edge is first exchanged for the object at its text position, so that the
    // selection collapses to that place instead of taking the cell or edge.
    if (cursor.kind & (LLE_OBJECT_CELL | LLE_OBJECTS_EDGES))
        cursor = GetLLEObject(GetTextPosition(cursor));
    return SetRange(cursor, cursor);
}

BOOL LLESelection::SetRangeNone() {
    session.select({});
    return TRUE;
}

// The layout finds what has to be redrawn by itself.
void LLESelection::Show(BOOL show, BOOL redraw) { session.selectionShown = show; }

int LLESelection::GetTextPosition(const LLEObject& object, BOOL) const {
    return session.tree().positionOf(object);
}
LLEObject LLESelection::GetLLEObject(int position) const { return session.tree().objectAt(position); }

BOOL LLESelection::IsObjectIncluded(const LLEObject& object) const {
    const Selection& selection = session.selection();
    const PageTree& tree = session.tree();
    const int position = tree.positionOf(object);
    if (position < 0)
        return FALSE;
    // The cell must lie in the selected table and be among the selected cells. An object inside a
    // cell counts through the cell that holds it.
    if (selection.type & LLE_SELECTION_CELLS) {
        const store::TextNode* cell = tree.cellOf(object);
        return cell && tree.placeOf(*cell).parent == selection.table(tree) && selection.cells.contains(*cell);
    }
    // Without text there is no range to compare, so the object has to be the selected one itself,
    // by kind and node.
    if (!selection.hasText())
        return object.kind == selection.anchor.kind && object.node == selection.node;
    // Pictures and fields are looked up among the selected elements, not by position. Comparing
    // pointers works because both sides come from the same tree.
    if (object.kind & (LLE_OBJECT_PICTURE | LLE_OBJECT_FIELD)) {
        const auto elements = selection.elements(tree);
        return std::ranges::find(elements, tree.find(object.node)) != elements.end();
    }
    // A letter brings its own index; other kinds stand for their text position. The end is
    // exclusive: the range 5 to 8 holds 5, 6 and 7, and a collapsed range holds nothing.
    const int letter = object.kind == LLE_OBJECT_LETTER ? object.index : position;
    return selection.range.start <= letter && letter < selection.range.end;
}

LLEString LLESelection::GetText() const {
    std::u16string text;
    for (const LLELetter& letter : session.selection().letters(session.tree()))
        text += letter.unit;
    return CString(text);
}

const LLEContext& LLESelection::GetContext() { return context = contextOf(session); }

// Taken at the cursor, even when the selection runs backwards.
const LLETextAttr* LLESelection::GetTextAttr() const { return session.owner.GetTextAttr(GetEndPos(FALSE)); }

BOOL LLESelection::GetCrossRefAttr(LLECrossRefAttr& link) const {
    // A negative start means there is no link, and the caller's `link` then stays as it was.
    const LLERange run = session.selection().link(session.tree());
    if (run.start >= 0)
        link = linkOf(session.tree(), run);
    return run.start >= 0;
}

BOOL LLESelection::GetNumberingInfo(LLEParaFormat& before, LLEParaFormat& list) const {
    const auto paragraphs = paragraphsBefore(session);
    // Both are cleared before anything can be missing, so the caller never reads old formats. If
    // the paragraphs before have the numbers 1, 2 and none, `before` describes the third without
    // the flag, `list` the second, and the result is TRUE.
    before = list = {.mask = 0};
    if (!paragraphs.empty()) {
        before = reportedFormat(paragraphs.back());
        before.mask |= paragraphs.back().number ? LLE_PARA_NUMBERED : 0;
    }
    const ParagraphPlace* numbered = lastNumbered(paragraphs);
    if (numbered)
        list = reportedFormat(*numbered);
    return numbered != nullptr;
}

int LLESelection::GetNumberingLastNumber() const {
    const ParagraphPlace* numbered = lastNumbered(paragraphsBefore(session));
    return numbered ? numbered->number : 0;
}

BOOL LLESelection::CalculateLineBounds(int bound, int& first, int& second) const {
    const store::TextNode* table = session.selection().table(session.tree());
    // On FALSE neither output is written.
    if (!table || bound < LLE_BOUND_LEFT || bound > LLE_BOUND_BOTTOM)
        return FALSE;
    RECT frame = frameAround(session, *table).rect;
    if (session.format() != ViewFormat::Faithful) {
        const LLETableAttr attr = tableAttrOf(session, *table);
        // Moves the frame so that its left edge lands on -attr.left and its top on -attr.top. A
        // frame from 40 to 600 with attr.left 15 moves by -55 and runs from -15 to 545. The bottom
        // is replaced only afterwards, or it would be shifted too.
        OffsetRect(&frame, -frame.left - attr.left, -frame.top - attr.top);
        frame.bottom = endlessly;
    } else { // the margins only lie around what stands on the page
        const SIZE paper = session.tree().text().size;
        frame.right = std::max(frame.right, paper.cx);
        frame.bottom = std::max(frame.bottom, paper.cy);
    }
    // Opposite bounds share one pair of limits: left and right take the horizontal one, top and
    // bottom the vertical one.
    const bool across = bound == LLE_BOUND_LEFT || bound == LLE_BOUND_RIGHT;
    first = across ? frame.left : frame.top;
    second = across ? frame.right : frame.bottom;
    return TRUE;
}
