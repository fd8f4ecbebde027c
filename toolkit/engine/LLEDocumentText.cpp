// Reading the open page.
#include "toolkit/engine/LLEDocument.h"

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/editing/Context.h"

#include <algorithm>
#include <map>

using namespace engine;

namespace {

// A negative count means all the rest.
LLERange rangeOf(const PageTree& tree, int position, int count) {
    // The end is reckoned from the unclamped position and in 64 bits, so a large count cannot
    // overflow. With a text length of 10, position -3 and count 5 give {0, 2}, and position 15
    // gives the empty range {10, 10}.
    const int start = std::clamp(position, 0, tree.length());
    const int64_t end = count < 0 ? tree.length() : int64_t(position) + count;
    return {start, int(std::clamp<int64_t>(end, start, tree.length()))};
}

} // namespace

int LLEDocument::GetDocLayerModifyCount() const { return state->stylesRevision(); }
std::vector<LLECharStyle> LLEDocument::GetCharStyles() const { return state->styles()->characters; }
std::vector<LLEParaStyle> LLEDocument::GetParaStyles() const { return state->styles()->paragraphs; }

LLEPageAttr LLEDocument::GetPageAttr() const {
    if (!IsLogicalPageAvailable())
        return state->globals.defaultPage;
    const store::PageText& page = state->tree().text();
    return {page.size.cx,     page.size.cy,       page.margins.left,
            page.margins.top, page.margins.right, page.margins.bottom};
}

// Letters are counted by format first, so that a format is looked up once and not again for its
// every letter. On a tie the smaller language number wins, because the map is ascending and
// max_element keeps the first maximum.
int LLEDocument::GetLanguage() const {
    std::map<int, int> byFormat, byLanguage;
    for (const ParagraphPlace& place : state->tree().paragraphs())
        for (const LLELetter& letter : place.paragraph->letters)
            ++byFormat[letter.format];
    for (const auto& [format, count] : byFormat)
        byLanguage[LLEFormatOf(format).character.language] += count;
    // Without this, 5 letters that have no language would outvote 3 that have one. If no other
    // language is left, the map is empty and the result is LLE_NO_LANGUAGE all the same.
    byLanguage.erase(LLE_NO_LANGUAGE);
    const auto most =
        std::ranges::max_element(byLanguage, {}, [](const auto& entry) { return entry.second; });
    return most == byLanguage.end() ? LLE_NO_LANGUAGE : most->first;
}

BOOL LLEDocument::UpdatePageStatistics() {
    if (!IsPageOpened())
        return FALSE;
    // LLECountText writes into the stored numbers, so the copy must be taken before it. FALSE
    // stands both for no open page and for unchanged numbers.
    const auto former = state->statistics;
    LLECountText(state->tree().text(), state->statistics.data());
    return state->statistics != former;
}

LLEString LLEDocument::GetPageText() const { return GetPageText(0, -1); }

LLEString LLEDocument::GetPageText(int position, int count) const {
    return CString(state->tree().string(rangeOf(state->tree(), position, count)));
}

// The result tells whether there is a logical page, not whether letters were found. The array is
// emptied in either case.
BOOL LLEDocument::GetPageLetters(int position, int count, LLELetterArray& letters) const {
    letters.RemoveAll();
    for (const LLELetter& letter : state->tree().letters(rangeOf(state->tree(), position, count)))
        letters.Add(letter);
    return IsLogicalPageAvailable();
}

BOOL LLEDocument::HasRedactionMarks() const {
    return IsLogicalPageAvailable() && LLEHasRedactionMarks(state->tree().text());
}

// The objects may come in either order. If one of them has no position, the result is a default
// LLERange.
LLERange LLEDocument::GetRangeFromObjects(const LLEObject& one, const LLEObject& other) const {
    const int from = state->tree().positionOf(one), to = state->tree().positionOf(other);
    return from < 0 || to < 0 ? LLERange() : LLERange{std::min(from, to), std::max(from, to)};
}

// The end stands behind the last letter, so that it lies in that letter's line.
BOOL LLEDocument::GetObjectsFromRange(LLERange range, LLEObject& begin, LLEObject& end) const {
    const PageTree& tree = state->tree();
    // A range given backwards is turned round, but one that reaches outside the text is refused,
    // not clamped, and leaves `begin` and `end` as they were.
    range = {std::min(range.start, range.end), std::max(range.start, range.end)};
    if (!IsPageOpened() || tree.clamped(range) != range)
        return FALSE;
    begin = tree.objectAt(range.start);
    // Range {3, 7} in a longer paragraph that starts at 0 ends behind letter 6. If a paragraph
    // starts at 7, that start is the end instead, since position 6 is then the break between
    // paragraphs and no letter.
    const bool endsInText = range.length() > 0 && tree.paragraphAt(range.end).start < range.end;
    end = endsInText ? LLEObject{LLE_OBJECT_LETTER, range.end - 1, LLE_AFTER} : tree.objectAt(range.end);
    return TRUE;
}

// The list keeps the caller's pointer, not a copy, so the range must outlive its entry. Entries
// are compared by address: two ranges with equal bounds can both be listed.
void LLEDocument::AddRange(LLERange* range) {
    if (range && IsPageOpened() && std::ranges::count(state->ranges, range) == 0)
        state->ranges.push_back(range);
}

void LLEDocument::RemoveRange(LLERange* range) { std::erase(state->ranges, range); }

const LLETextAttr* LLEDocument::GetTextAttr(const LLEObject& object) const {
    const int position = state->tree().positionOf(object);
    const bool hasText = !(object.kind & (LLE_OBJECT_PICTURE | LLE_OBJECT_FIELD));
    return IsLogicalPageAvailable() && hasText && position >= 0 ? textAttrAt(*state, position) : nullptr;
}

// The ids run from the box of the paragraph outward to the outermost node. An object without a
// position gives an empty list.
std::vector<_LS_OBJID> LLEDocument::GetNodesAround(const LLEObject& object) const {
    std::vector<_LS_OBJID> ids;
    const PageTree& tree = state->tree();
    const int position = IsLogicalPageAvailable() ? tree.positionOf(object) : -1;
    for (const store::TextNode* node = position >= 0 ? tree.paragraphAt(position).box : nullptr; node;
         node = tree.placeOf(*node).parent)
        ids.push_back(node->id);
    return ids;
}

// `link` is written only when a link is found; a negative start of the run stands for none.
BOOL LLEDocument::GetCrossRefAttr(const LLEObject& object, LLECrossRefAttr& link) const {
    const bool isLetter = object.kind & (LLE_OBJECT_LETTER | LLE_OBJECT_LINK | LLE_OBJECT_SUSPECTWORD);
    const LLERange run = isLetter ? state->tree().linkAt(object.index) : LLERange();
    if (run.start >= 0)
        link = linkOf(state->tree(), run);
    return run.start >= 0;
}

BOOL LLEDocument::IsFormField(const LLEObject& object) const {
    const NodePlace* place = object.kind == LLE_OBJECT_FIELD ? state->tree().find(object.node) : nullptr;
    return place && place->node->kind == store::LayoutKind::Form;
}

BOOL LLEDocument::GetPictureInfo(const LLEObject& object, LLEShape& shape) const {
    const NodePlace* place = object.kind == LLE_OBJECT_PICTURE ? state->tree().find(object.node) : nullptr;
    // The shape is a place on the page's picture, converted with that picture's resolution. A node
    // with pixels of its own is therefore turned down, as is a page without a picture.
    if (!place || place->node->pixels || !state->page()->picture)
        return FALSE;
    const store::Picture& picture = *state->page()->picture;
    shape = LLEShape::ConvertFromTwips(place->node->placeOnPicture(), {picture.xDpi, picture.yDpi}, 100);
    return TRUE;
}
