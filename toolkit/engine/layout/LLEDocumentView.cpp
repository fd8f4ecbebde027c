// The members of LLEDocument that show the page, and the geometry that the rest of the engine asks for.
#include "platform/gdi/Context.h"
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/layout/Geometry.h"
#include "toolkit/engine/layout/HitTest.h"
#include "toolkit/engine/layout/PagePainter.h"
#include "toolkit/engine/layout/PageView.h"
#include "toolkit/engine/layout/Rectangles.h"

#include <algorithm>

using namespace engine;

namespace {

// Lays the page out only as far as the node's last paragraph. The node is looked up by its
// address, so it has to be the one in the session's current tree; null when it is not shown.
const ShownNode* shownNodeOf(Session& session, const store::TextNode& node) {
    return session.view().layout({.paragraph = session.tree().placeOf(node).endParagraph}).find(&node);
}

} // namespace

void LLEDocument::SetAttribDC(HDC context, BOOL printing) {
    PageView& view = session().view();
    const int dpiX = GetDeviceCaps(context, LOGPIXELSX), dpiY = GetDeviceCaps(context, LOGPIXELSY);
    // A device that reports no resolution leaves the old scale in place; the zoom is kept in
    // either case.
    if (dpiX > 0 && dpiY > 0)
        view.scale = {dpiX, dpiY, view.scale.zoom};
    // Set anew on each call, so a call without `printing` ends the printing mode for Draw() and
    // CalculatePageLength().
    view.setPrinter(printing && GetDeviceCaps(context, VERTRES) > 0 ? std::optional(Printer(context))
                                                                    : std::nullopt);
}

// Lines are broken with the designed widths of the letters, which no device changes.
void LLEDocument::SetMetricDC(HDC) {}

void LLEDocument::SetZoomFactor(int percent) {
    constexpr int largestZoom = 6400;
    // A zoom of 0 or less becomes 1 percent.
    session().view().scale.zoom = std::clamp(percent, 1, largestZoom);
}

void LLEDocument::SetViewRect(const RECT& rect) { session().view().viewRect = rect; }
RECT LLEDocument::GetViewRect() const { return session().view().viewRect; }

void LLEDocument::Draw(HDC context, const RECT& clip) {
    if (!IsLogicalPageAvailable())
        return;
    PageView& view = session().view();
    if (const auto& printer = view.printer()) {
        // The page-faithful format prints the page as a whole, for which everything must be laid
        // out. The other formats print the slice that begins at the top of the view rectangle, so
        // that has to be moved on from sheet to sheet.
        const Printer::Shown shown = session().format() == ViewFormat::Faithful
                                         ? printer->wholePage(view.layout(Needed::all()), clip)
                                         : printer->sliceFrom(view.viewRect.top);
        // The shift of the origin is undone afterwards; otherwise a second call on the same
        // context would add to it.
        const int saved = SaveDC(context);
        OffsetViewportOrgEx(context, shown.offset.x, shown.offset.y, nullptr);
        paintPage(session(), context, shown.scale, shown.area);
        RestoreDC(context, saved);
    } else {
        paintPage(session(), context, view.scale, clip);
    }
    // Painting may leave the layout unfinished below the clip. The rest is then done by
    // UpdateDocument(), which is asked for here.
    if (IsUpdateDocumentRequired())
        session().requestUpdate();
}

RECT LLEDocument::GetDocumentRect() {
    PageView& view = session().view();
    // Until the layout is complete this is partly an estimate and may change with
    // UpdateDocument().
    return IsLogicalPageAvailable() ? view.scale.toPixels(view.layout().document) : RECT{0, 0, 0, 0};
}

RECT LLEDocument::GetContentRect() {
    PageView& view = session().view();
    return IsLogicalPageAvailable() ? view.scale.toPixels(view.layout().content) : RECT{0, 0, 0, 0};
}

RECT LLEDocument::GetPageRect() {
    PageView& view = session().view();
    return IsLogicalPageAvailable() ? view.scale.toPixels(view.layout().page) : RECT{0, 0, 0, 0};
}

BOOL LLEDocument::GetObjectRect(const LLEObject& object, RECT& rect, const LLEObject*) {
    PageView& view = session().view();
    const auto twips = IsLogicalPageAvailable() ? view.rectOf(object) : std::nullopt;
    // `rect` keeps its old value when the object has no place.
    if (twips)
        rect = view.scale.toPixels(*twips);
    return twips.has_value();
}

LLEObjectList LLEDocument::ObjectFromPoint(POINT point, BOOL exact) {
    return IsLogicalPageAvailable() ? objectsAt(session(), point, exact) : LLEObjectList();
}

RECT LLEDocument::GetInvalidRect() {
    return IsLogicalPageAvailable() ? session().view().takeInvalidRect() : RECT{0, 0, 0, 0};
}

void LLEDocument::Invalidate(BOOL all) {
    // Both ways repaint everything, but only `all` also discards the layout, and with an open page
    // takes up the state of the store again.
    session().view().invalidateAll();
    if (!all)
        return;
    session().view().dropLayout();
    if (IsPageOpened())
        session().followStore();
}

void LLEDocument::ResetScrollPos(const LLEObject*) { Invalidate(FALSE); }
void LLEDocument::SetFocus() { session().view().focused = true; }
void LLEDocument::KillFocus() { session().view().focused = false; }

BOOL LLEDocument::RefreshPicture(const LLEObject& object) {
    if (!IsPageOpened() || object.kind != LLE_OBJECT_PICTURE || !session().tree().find(object.node))
        return FALSE;
    // Drops the pictures kept for the whole page, not just this one; they are needed again at the
    // next painting.
    session().view().pictures.clear();
    Invalidate(FALSE);
    return TRUE;
}

BOOL LLEDocument::IsUpdateDocumentRequired() {
    return IsLogicalPageAvailable() && !session().view().layout().isComplete();
}

BOOL LLEDocument::UpdateDocument() {
    // Reported even if nothing is left to do, so that the request counts as served.
    session().updateRan();
    if (!IsUpdateDocumentRequired())
        return FALSE;
    PageView& view = session().view();
    // A copy, because finishing the layout changes what the view holds and there would be nothing
    // left to compare with.
    const PageLayout estimated = view.layout();
    const PageLayout& exact = view.layout(Needed::all());
    // TRUE only if the estimate was wrong: the document's rectangle, the number of paragraphs or
    // the height of one of them differs.
    return !same(estimated.document, exact.document) ||
           !std::ranges::equal(estimated.paragraphs, exact.paragraphs, {}, &ShownParagraph::height,
                               &ShownParagraph::height);
}

BOOL LLEDocument::CalculatePageLength(CPrintInfo*, CDWordArray& sheetEnds) {
    PageView& view = session().view();
    // Sheets depend on the printer, so SetAttribDC() must have been called for printing before. On
    // failure `sheetEnds` is left as it was.
    if (!IsLogicalPageAvailable() || !view.printer())
        return FALSE;
    sheetEnds.RemoveAll();
    for (const int end : view.printer()->sliceText(view.layout(Needed::all()), GetPageAttr()))
        sheetEnds.Add(DWORD(end));
    return TRUE;
}

namespace engine {

std::optional<LLEShape> shownShape(Session& session, const store::TextNode& node) {
    const ShownNode* shown = shownNodeOf(session, node);
    if (!shown)
        return {};
    const Scale& scale = session.view().scale;
    // An irregular outline is converted point by point from twips; other nodes need only their
    // rectangle, with its corners put in order.
    if (shown->isIrregular())
        return LLEShape::ConvertFromTwips(shown->shape(), {scale.dpiX, scale.dpiY}, scale.zoom);
    return LLEShape(scale.toPixels(ordered(shown->rect)));
}

RECT shownBounds(Session& session, const store::TextNode& node) {
    const ShownNode* shown = shownNodeOf(session, node);
    // A node that is not shown answers with its stored bounds, unlike in shownShape(), which
    // returns none.
    return shown ? ordered(shown->rect) : node.shape.bound;
}

std::vector<int> shownRowEdges(Session& session, const store::TextNode& table) {
    const ShownNode* shown = shownNodeOf(session, table);
    return shown ? shown->rowEdges : std::vector<int>();
}

int topOnPage(Session& session, const PageTree& tree, int paragraph) {
    const auto page = session.view().faithfulLayout(tree, paragraph);
    const ShownNode& box = page->nodeOf(page->blockOf(paragraph));
    // Takes off how far the layout has moved the box from its stored shape. With a box stored at
    // 1000 but laid out at 1040, a paragraph at 1100 is reported at 1060.
    return page->onPage(paragraph, {0, 0, 0, 0}).top - (box.rect.top - box.node->shape.bound.top);
}

LLEContext::Caret caretPlace(Session& session, const LLEObject& object) {
    const auto letter = shownLetterOf(session.tree(), object);
    if (!letter)
        return {0, 0};
    // Laying out down to the caret's paragraph is enough, since only paragraphs before it are
    // counted below.
    const PageLayout& page = session.view().layout({.paragraph = letter->paragraph});
    const auto& layout = page.paragraph(letter->paragraph).layout;
    if (!layout)
        return {0, 0};
    const int line = layout->lineIndexOf(letter->letter);
    // The place in the line counts from its first letter: behind letter 45 of a line that starts
    // at 40, it is 6.
    LLEContext::Caret caret{line, letter->letter + letter->after - layout->lines[size_t(line)].start};
    // A row of a table counts as the lines of its first cell; the caret's row, as those of its own.
    const ParagraphPlace& own = session.tree().paragraphs()[size_t(letter->paragraph)];
    for (int index = 0; index < letter->paragraph; ++index) {
        const ParagraphPlace& place = session.tree().paragraphs()[size_t(index)];
        const bool counts = !place.table || place.box == own.box ||
                            (place.box->cell.column == 0 &&
                             (place.table != own.table || place.box->cell.row != own.box->cell.row));
        // A paragraph without a layout adds no lines.
        if (counts && page.paragraph(index).layout)
            caret.line += int(page.paragraph(index).layout->lines.size());
    }
    return caret;
}

} // namespace engine
