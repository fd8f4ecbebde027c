// The three view formats, the zoom, and the overlay editors that come with the page-faithful format.
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLELayoutEditor.h"
#include "editor/view/HLEView.h"
#include "frame/text/HLEMeasure.h"

#include <algorithm>

namespace {

// The engine's properties that go with a view format. It only stores the bits of STORED_, for other readers.
constexpr DWORD STORED_IN_PLAINTEXT = 0x3C0, STORED_IN_FORMATTEDTEXT = 0x200, ALL_STORED = 0x7C0;
// Takes in the bits of each entry below. SetViewFormat clears these before it sets the new ones,
// so a bit that is added to an entry but not here would outlive the next change of format.
constexpr DWORD FORMAT_MASK = LLE_PROPERTY_WORDWRAP | LLE_PROPERTY_ONEFLOW | LLE_PROPERTY_PLAIN | ALL_STORED;
// Indexed by the format number, so the order of the entries must follow those numbers.
constexpr DWORD FORMAT_PROPERTIES[] = {LLE_PROPERTY_ONEFLOW | LLE_PROPERTY_PLAIN | STORED_IN_PLAINTEXT,
                                       LLE_PROPERTY_ONEFLOW | STORED_IN_FORMATTEDTEXT, 0};

} // namespace

// With bForce the format is applied again even if it is the current one. The cast in the range
// test also turns away negative numbers: -1 becomes a huge size_t.
void CHLEView::SetViewFormat(int nFormat, BOOL bForce) {
    if ((!bForce && nFormat == m_nViewFormat) || size_t(nFormat) >= std::size(FORMAT_PROPERTIES) || !m_hWnd)
        return;
    Guarded(HLE_PROCESS_DISPLAY, [&] {
        const CHLERedrawLock redrawLock(this, &m_bRedrawView);
        m_nViewFormat = nFormat;
        if (IsTextView())
            DropOverlayEditors(); // first, for they give the selection back

        // Plain text does not wrap. m_bWordWrap itself stays as it is, so wrapping comes back with
        // the next format that allows it.
        const DWORD dwWrap = m_bWordWrap && nFormat != HLE_VIEW_PLAINTEXT ? LLE_PROPERTY_WORDWRAP : 0;
        m_document.SetProperties(
            {(m_document.GetProperties().flags & ~FORMAT_MASK) | FORMAT_PROPERTIES[nFormat] | dwWrap});
        m_document.ResetScrollPos();
        OnViewFormatChanged();

        if (IsPageReady()) {
            ShowSelection(FALSE);
            ScrollToPosition(0, 0);
            // SetZoom returns early when the factor comes out the same, so the refresh that
            // follows cannot be left to it.
            SetZoom(&m_zoom, FALSE); // each format fits the window in its own way
            RefreshView();
            UpdateSelectionContext();
            PostMessage(MSG_DELAYED_UPDATE, HLE_DELAYED_RULERS);
            PostFrameUpdate();
            ShowSelection(TRUE);
            RedrawInvalidRect(TRUE);
        }
        // Outside the test for a ready page: the editors are made for the window, even while there
        // is no page.
        if (!IsTextView() && m_hWnd)
            CreateOverlayEditors();
    });
}

// The two editors are made as a pair, so the layout editor alone tells whether they exist.
void CHLEView::CreateOverlayEditors() {
    if (m_pLayoutEditor)
        return;
    m_pLayoutEditor = std::make_shared<CHLELayoutEditor>(this);
    m_pFormEditor = std::make_shared<CHLEFormEditor>(this);
}

// Each member is emptied before Detach, so whatever Detach calls in the view finds no editor
// there. The local pointer keeps the editor alive until Detach is back.
void CHLEView::DropOverlayEditors() {
    if (const auto pEditor = std::exchange(m_pLayoutEditor, nullptr))
        pEditor->Detach();
    if (const auto pEditor = std::exchange(m_pFormEditor, nullptr))
        pEditor->Detach();
}

// The local copies keep an editor alive even if the view drops it during the call.
void CHLEView::UpdateOverlayShapes() {
    if (const auto pEditor = m_pLayoutEditor)
        pEditor->UpdateSelectionShapes();
    if (const auto pEditor = m_pFormEditor)
        pEditor->UpdateSelectionShapes();
}

BOOL CHLEView::IsLayoutTracking() const { return m_pLayoutEditor && m_pLayoutEditor->IsOrdering(); }
BOOL CHLEView::IsFormTracking() const { return m_pFormEditor && m_pFormEditor->IsOrdering(); }

// ---- zoom ----

void CHLEView::GetZoom(HLEZoom* pZoom) const {
    *pZoom = m_zoom;
    // Tells what a text view really shows: GetFitFactor treats the whole page there like the page
    // width and has no fit to the height. m_zoom keeps the user's choice for the page-faithful
    // format.
    if (IsTextView() && m_zoom.nType == HLE_ZOOM_WHOLEPAGE)
        pZoom->nType = HLE_ZOOM_PAGEWIDTH;
    else if (IsTextView() && m_zoom.nType == HLE_ZOOM_FITHEIGHT)
        *pZoom = {};
}

// Gives the percentage at which the page, or in a text view its text column, fills the window.
// Sizes are taken at 100 percent, so room divided by size is the zoom: 900 pixels of room for 600
// pixels of text give 150.
int CHLEView::GetFitFactor(int nZoomType) {
    const LLEPageAttr page = m_document.GetPageAttr();
    const auto across = [&](int nTwips) { return TwipsToPixelsX(nTwips, m_dpi.cx, m_dpi.cy, 100); };
    CRect client;
    GetClientRect(client);

    if (IsTextView()) {
        const int nTextWidth = across(page.width) - across(page.left) - across(page.right);
        return nZoomType == HLE_ZOOM_FITHEIGHT || nTextWidth <= 0
                   ? 100
                   : ::MulDiv(client.Width() - 2 * GetTextMargin(), 100, nTextWidth);
    }
    const CSize size(across(page.width), TwipsToPixelsY(page.height, m_dpi.cx, m_dpi.cy, 100));
    const CSize room = client.Size() - CSize(2 * GetPageMargin(), 2 * GetPageMargin());
    if (size.cx <= 0 || size.cy <= 0)
        return 100;
    // The tighter side decides, and the division rounds down so that the page still fits: 900 x
    // 600 pixels of room for a page of 800 x 1100 give 112 and 54, so 54.
    if (nZoomType == HLE_ZOOM_WHOLEPAGE)
        return std::min(room.cx * 100 / size.cx, room.cy * 100 / size.cy);
    return nZoomType == HLE_ZOOM_PAGEWIDTH ? ::MulDiv(room.cx, 100, size.cx)
                                           : ::MulDiv(room.cy, 100, size.cy);
}

void CHLEView::SetZoom(const HLEZoom* pZoom, BOOL bForce) {
    constexpr int LARGEST_FACTOR = 6400; // that the engine draws
    Guarded(HLE_PROCESS_DISPLAY, [&] {
        // Read before m_zoom is overwritten, for the comparison below needs it. pZoom may point to
        // m_zoom itself, as it does in OnSize.
        const int nFormerFactor = m_zoom.nFactor;
        m_zoom = *pZoom;
        if (m_zoom.nType != HLE_ZOOM_FACTOR && IsPageReady())
            m_zoom.nFactor = GetFitFactor(m_zoom.nType);
        // A window smaller than its margins gives a negative fit, which is brought back into range
        // here.
        m_zoom.nFactor = std::clamp(m_zoom.nFactor, HLE_ZOOM_MIN, LARGEST_FACTOR);
        // A new zoom type is kept even when its factor is the old one; only the scrolling and
        // drawing are spared.
        if (!bForce && m_zoom.nFactor == nFormerFactor)
            return;

        m_document.SetZoomFactor(m_zoom.nFactor);
        m_nColumn.reset();
        if (IsPageReady()) {
            ScrollToPosition(0, 0);
            RefreshAfterChange();
        }
    });
}

void CHLEView::OnSize(UINT nType, int cx, int cy) {
    const CScrollBarLock barLock(this);
    CScrollView::OnSize(nType, cx, cy);
    if (m_document.IsPageDestroyed())
        return;
    // A fixed factor does not depend on the size of the window, the others do.
    if (m_zoom.nType != HLE_ZOOM_FACTOR)
        SetZoom(&m_zoom, FALSE);
    RefreshView();
    ShowCaret(TRUE);
}
