// Dropping and pasting pages: where a drag would put them, and the calls to the documents. The tiles are
// updated by the documents' events.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/TileDrawer.h"
#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/control/ScopedValue.h"
#include "frame/pages/DocumentPages.h"
#include "frame/pages/PageTransfer.h"

#include <algorithm>

namespace {

// Follows a drag of pages above the view and turns a drop or a paste into a transfer between
// documents. Entering and moving keep m_nDropPageNumber at the place where the pages would go in,
// and the marker follows it. The drop works the place out again for its own point, asks the host
// and then transfers the pages. A refused drop still ends the drag display, unless the window has
// gone meanwhile. Pasting takes its pages from the clipboard and shares the return to the viewing
// page with the drop.
constexpr LogChannel traceChannel = LogChannel::Thumbnails;

DROPEFFECT EffectOf(DWORD keys) { return keys & MK_CONTROL ? DROPEFFECT_COPY : DROPEFFECT_MOVE; }

} // namespace

// ---- a drag above the view --------------------------------------------------------------------------------

DROPEFFECT CThumbnailView::OnDragEnter(COleDataObject* data, DWORD keys, CPoint point) {
    TRACE_SCOPE("ThumbnailView.OnDragEnter", "dwKeyState = %i", keys);
    const CLifeGuard guard(this);
    IUnknown* pSource = nullptr;
    int eRunPages = RUN_ALL;
    if (ValidateProcessID(data) != S_OK ||
        FAILED(CPagesDataSource::GetSourceRunPages(data, &pSource, &eRunPages)))
        return trace.LogReturn(DROPEFFECT_NONE);
    // Moving a whole document onto itself would change nothing, so ChangeCursor shows the refusing
    // cursor for it. Ctrl is left out here; OnDragOver takes it into account.
    m_bDragFromSelf = m_bDragStarted && eRunPages == RUN_ALL;
    HM::IP<HM::IImage> image;
    if (const HRESULT hr = CPagesDataSource::GetImageOverlay(data, image); FAILED(hr))
        TRACE_MESSAGE(Error, "ThumbnailView.OnDragEnter: failed! HRESULT = ", hr);
    m_pTileDrawer->GenerateDDOverlay(image);
    m_bShowDropMarker = TRUE;
    m_nDropPageNumber = -1; // the drag that left took the marker away, also from here
    if (m_pQvIDocument)
        MoveDropMarker(point);
    return trace.LogReturn(EffectOf(keys));
}

DROPEFFECT CThumbnailView::OnDragOver(COleDataObject* data, DWORD keys, CPoint point) {
    TRACE_SCOPE("ThumbnailView.OnDragOver", "dwKeyState = %i", keys);
    const CLifeGuard guard(this);
    IUnknown* pSource = nullptr;
    int eRunPages = RUN_ALL;
    HM::IP<HM::IDocument> source;
    if (ValidateProcessID(data) != S_OK ||
        FAILED(CPagesDataSource::GetSourceRunPages(data, &pSource, &eRunPages)) ||
        FAILED(GetDocument(pSource, source)) || !m_pQvIDocument)
        return trace.LogReturn(DROPEFFECT_NONE);
    MoveDropMarker(point);
    // With Ctrl held, a drag of all pages is a copy, which has an effect in the same document too.
    m_bDragFromSelf = m_bDragStarted && eRunPages == RUN_ALL && !(keys & MK_CONTROL);
    const bool bAllowed = IsDropAllowed(pSource, source.get() == m_pQvIDocument.get());
    return trace.LogReturn(bAllowed ? EffectOf(keys) : DROPEFFECT_NONE);
}

bool CThumbnailView::IsDropAllowed(IUnknown* pSource, bool bSameDocument) const {
    return (bSameDocument ? m_bEnablePageDropFromSameDocument : m_bEnablePageDropFromOtherDocument) &&
           CanDropPages(CComQIPtr<IHDocument>(pSource), m_pIHDocument);
}

void CThumbnailView::OnDragLeave() {
    TRACE_SCOPE("ThumbnailView.OnDragLeave");
    const int nViewingPage = GetViewingPageNum_imp();
    if (nViewingPage > 0 && !m_DropTarget.IsScrolling())
        GotoPage(nViewingPage, false);
    EndDragOver();
}

// Leaves m_nDropPageNumber as it is; OnDragEnter sets it back to -1 for the next drag.
void CThumbnailView::EndDragOver() {
    m_bShowDropMarker = FALSE;
    Invalidate();
    SetCaret();
}

// Repaints just the former and the new place, and nothing while the place stays the same, since
// drag messages keep coming even when the mouse rests.
void CThumbnailView::MoveDropMarker(const CPoint& client) {
    const int nFormer = m_nDropPageNumber;
    CalcDropPageNumber(client);
    if (m_nDropPageNumber == nFormer)
        return;
    InvalidatePagesDDMarking(nFormer, true);
    InvalidatePagesDDMarking(m_nDropPageNumber, true);
}

// The result is the index in front of which the pages go: 0 is before the first page, the page
// count is behind the last, and -1 means nowhere. With 8 pages in 3 columns, the part of tile 4
// nearer its head gives 4 and the rest 5. The free area beside row 1 gives (1 + 1) * 3 = 6; beside
// row 2 the 9 is clamped to 8.
void CThumbnailView::CalcDropPageNumber(const CPoint& client) {
    const int nPageCount = m_pTLM->GetNormalTileCount(), nColCount = m_pTLM->GetColCount();
    CRect window;
    GetClientRect(&window);
    const CPoint pt = ToContent(client);
    m_nDropPageNumber = -1;
    // The window is tested in client coordinates, the tiles below in content coordinates.
    if (!window.PtInRect(client))
        return;
    if (nPageCount == 0)
        m_nDropPageNumber = 0;
    else if (m_pTLM->IsValidTile(pt))
        m_nDropPageNumber = m_pTLM->GetTileIndex(pt) + (m_pTLM->IsCloserToTileHead(pt) ? 0 : 1);
    else if (nColCount > 1 && (m_pTLM->GetFilledRowsRemainderArea().PtInRect(pt) ||
                               m_pTLM->GetPartialRowRemainderArea().PtInRect(pt)))
        m_nDropPageNumber = std::clamp((m_pTLM->GetTileRow(pt) + 1) * nColCount, 0, nPageCount);
    else if (pt.y >=
             std::max(m_pTLM->GetFilledRowsArea().bottom, m_pTLM->GetPartialRowRemainderArea().bottom))
        m_nDropPageNumber = nPageCount;
    TRACE_MESSAGE(Detail, "ThumbnailView.CalcDropPageNumber: <nDropPageNumber = ", m_nDropPageNumber, ">");
    TRACE_CHECK((m_nDropPageNumber >= -1) && (m_nDropPageNumber <= m_pTLM->GetNormalTileCount()));
}

// ---- dropping ---------------------------------------------------------------------------------------------

BOOL CThumbnailView::OnDrop(COleDataObject* data, DROPEFFECT effect, CPoint point) {
    return OnDropEx(data, effect, effect, point) != DROPEFFECT_NONE;
}

// The source does nothing more, whatever was done here; it only learns of pages moved within their document.
DROPEFFECT CThumbnailView::OnDropEx(COleDataObject* data, DROPEFFECT, DROPEFFECT, CPoint point) {
    TRACE_SCOPE("ThumbnailView.OnDropEx");
    const CLifeGuard guard(this);
    IUnknown* pSource = nullptr;
    int eRunPages = RUN_ALL;
    // There is no early return on failure: a refused process ID leaves pSource null, which skips
    // the transfer, and EndDragOver still takes the marker away.
    HRESULT hr = ValidateProcessID(data) == S_OK ? S_OK : E_FAIL;
    if (SUCCEEDED(hr))
        hr = CPagesDataSource::GetSourceRunPages(data, &pSource, &eRunPages);
    if (FAILED(hr))
        TRACE_MESSAGE(Error, "ThumbnailView.OnDropEx: failed! HRESULT = ", hr);

    const CComQIPtr<IHDocument> source(pSource);
    // Held for the whole drop, because the host may attach another document to the view when it is
    // asked below.
    const CComPtr<IHDocument> target = m_pIHDocument;
    const bool bCopy = GetKeyState(VK_CONTROL) < 0, bSameDocument = source == target;
    const bool bWholeDocumentOntoItself = m_bDragStarted && eRunPages == RUN_ALL && !bCopy;
    bool bDropped = false;
    // DoPagesDragDrop reads this after the drag and then lets the press go on as a click.
    m_bDragWasClick = IsUnsteadyClick(point);
    if (source && target && m_pQvIDocument && !m_bDragWasClick) {
        MoveDropMarker(point);
        HM::IP<HM::IDocument> document;
        GetDocument(source, document);
        const int nPageCount = SelectionOf(document).GetRunPageCount(eRunPages);
        // The order matters: the host is asked only when the drop is possible, and since it may
        // end the window or attach another document meanwhile, both are checked again before any
        // page is transferred.
        bDropped = m_nDropPageNumber >= 0 && m_pFireEvents && IsDropAllowed(pSource, bSameDocument) &&
                   m_pFireEvents->QueryDropEnabled(pSource, !bCopy, nPageCount, m_nDropPageNumber) &&
                   m_hWnd && m_pIHDocument == target && !bWholeDocumentOntoItself &&
                   DropPages(*source, *target, m_nDropPageNumber, bCopy);
        if (bDropped)
            ShowViewingPage();
        if (!m_hWnd)
            return trace.LogReturn(DROPEFFECT_NONE);
    }
    EndDragOver();
    if (bDropped)
        m_pFireEvents->DropDone();
    return trace.LogReturn(bDropped && bSameDocument && !bCopy ? DROPEFFECT_MOVE : DROPEFFECT_NONE);
}

void CThumbnailView::ShowViewingPage() {
    if (m_hWnd && GetViewingPageNum_imp() > 0)
        GotoPage(GetViewingPageNum_imp(), false);
}

// ---- pasting ----------------------------------------------------------------------------------------------

HRESULT CThumbnailView::DoPaste(int nPageIndexTo) {
    TRACE_SCOPE("ThumbnailView.DoPaste", "nPageIndexTo = %i", nPageIndexTo);
    const CClipboardPages pages;
    HRESULT hr = pages.result;
    if (pages.source && m_pIHDocument && m_pQvIDocument) {
        const bool bNothing = pages.indexes.IsEmpty(); // still counts as a paste, one that fails
        if (!bNothing) {
            // While this is set, DoCopyOrCut refuses, so this view does not replace the clipboard
            // in the middle of a paste.
            const CScopedValue pasting(m_bPasting, true);
            hr = PastePages(pages, *m_pIHDocument, nPageIndexTo, m_log);
            ShowViewingPage();
        }
        // A paste without pages comes through here with the clipboard's own result unchanged, so
        // the event is fired even if the caller gets a failure.
        if ((bNothing || SUCCEEDED(hr)) && m_hWnd) {
            if (pages.bCut) // cut pages can be pasted once
                COleDataSource::FlushClipboard();
            Fire_PagesPasted();
            Invalidate();
            SetCaret();
        }
    }
    if (FAILED(hr))
        TRACE_MESSAGE(Error, "ThumbnailView.DoPaste: failed! HRESULT = ", hr);
    return trace.LogReturn(hr);
}

void CThumbnailView::Fire_PagesPasted() {
    TRACE_MESSAGE(Detail, "ThumbnailView.Fire_PagesPasted.");
    FireEvent(HM::EN_TVC_PAGESPASTED);
}
