// Pages leave and arrive, by drag or by clipboard. The documents do the moving; the rows follow from their
// events.
#include "controls/docmanager/pagelist/DetailView.h"

#include "frame/control/Platform.h"
#include "frame/control/ScopedValue.h"
#include "frame/pages/PageTransfer.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::DocumentManager;
constexpr int markerLeft = 16; // on a screen of 96 dpi

bool IsCopyKeyDown() { return GetKeyState(VK_CONTROL) < 0; }

} // namespace

// ---- dragging out of the list -----------------------------------------------------------------------------

void CDetailView::OnBegindrag(NMHDR* pNMHDR, LRESULT* pResult) {
    TRACE_MESSAGE(Detail, "DetailView.OnBegindrag.");
    *pResult = 0;
    if (!m_pQvIDocument)
        return;
    // The press ends here as far as the selection goes: after the drop, rows have other indexes.
    m_bCollectMode = false;
    SelectPagesLikeRows();
    if (!m_bEnablePageDrag || IsWFRunning() ||
        (m_pFireEvents && !m_pFireEvents->QueryDragEnabled(!IsCopyKeyDown())) || !m_hWnd)
        return;
    const int nSelectedPageCount = int(GetSelectedCount());
    TRACE_CHECK(nSelectedPageCount > 0);
    DoPagesDragDrop(nSelectedPageCount == CountPages(m_pQvIDocument) ? RUN_ALL : RUN_SELECTED);
}

HRESULT CDetailView::DoPagesDragDrop(int eRunPages) {
    TRACE_SCOPE("DetailView.DoPagesDragDrop", "eRunPages = %i", eRunPages);
    const HM::IP<HM::IPage> pressed = std::exchange(m_pQvPageOnLBDown, {});
    if (!pressed) {
        TRACE_MESSAGE(Error, "DetailView.DoPagesDragDrop: HM::IPage object is empty!");
        return trace.LogReturn(S_FALSE);
    }
    HM::IP<HM::IImage> image;
    pressed->GetImage(HM::IMG_THUMBNAIL, image.Out());
    const CScopedValue dragging(m_bDragSource, TRUE);
    m_bMultiPageDrag = Selection().GetRunPageCount(eRunPages) > 1;
    return trace.LogReturn(DragPages(image.get(), eRunPages));
}

// ---- a drag above the list --------------------------------------------------------------------------------

// `dropPnt` comes in client coordinates, and returns as the marker's place on the screen.
bool CDetailView::GetDropParams(CPoint* dropPnt, int* dropIdx) const {
    CRect header, row;
    m_wndHeader.GetWindowRect(&header);
    const int nTop = header.Height(), y = std::max<int>(dropPnt->y, nTop);
    int nIndex = 0, nMarker = nTop;
    if (GetItemRect(GetTopIndex(), &row, LVIR_BOUNDS)) { // otherwise the list is empty
        const int nItem = std::min(GetTopIndex() + (y - int(row.top)) / row.Height(), GetPageRowCount() - 1);
        GetItemRect(nItem, &row, LVIR_BOUNDS);
        if (row.top < nTop)
            return false;
        const bool bBefore = y < row.CenterPoint().y;
        nIndex = bBefore ? nItem : nItem + 1;
        nMarker = bBefore ? row.top : row.bottom;
    }
    *dropIdx = nIndex;
    *dropPnt = CPoint(ground::onThisScreen(markerLeft), nMarker);
    ClientToScreen(dropPnt);
    TRACE_MESSAGE(Detail, "DetailView.GetDropParams. <dropPnt.x = ", dropPnt->x,
                  "> <dropPnt.y = ", dropPnt->y, "> <dropIdx = ", nIndex, ">");
    return true;
}

DROPEFFECT CDetailView::OnDragEnter(COleDataObject* pDataObject, DWORD dwKeyState, CPoint point) {
    TRACE_SCOPE("DetailView.OnDragEnter", "dwKeyState = %i", dwKeyState);
    OnDragOver(pDataObject, dwKeyState, point);
    return trace.LogReturn(DROPEFFECT_NONE);
}

// Switches, host and the pages' own document are asked only at the drop.
DROPEFFECT CDetailView::OnDragOver(COleDataObject* pDataObject, DWORD dwKeyState, CPoint point) {
    m_nDropIndex = -1;
    if (ValidateProcessID(pDataObject) != S_OK || !m_pQvIDocument || IsWFRunning()) {
        m_dropMarker.Hide();
        return DROPEFFECT_NONE;
    }
    if (GetDropParams(&point, &m_nDropIndex))
        m_dropMarker.ShowAt(point);
    else
        m_dropMarker.Hide();
    return IsCopyKeyDown() ? DROPEFFECT_COPY : DROPEFFECT_MOVE;
}

void CDetailView::OnDragLeave() {
    m_nDropIndex = -1;
    m_dropMarker.Hide();
}

// ---- dropping ---------------------------------------------------------------------------------------------

BOOL CDetailView::OnDrop(COleDataObject* pDataObject, DROPEFFECT dropEffect, CPoint point) {
    return OnDropEx(pDataObject, dropEffect, dropEffect, point) == DROPEFFECT_NONE;
}

// The source has nothing more to do, whatever was done here.
DROPEFFECT CDetailView::OnDropEx(COleDataObject* pDataObject, DROPEFFECT dropDefault, DROPEFFECT dropList,
                                 CPoint point) {
    TRACE_SCOPE("DetailView.OnDropEx");
    const CLifeGuard guard(this);
    const int nDropIndex = m_nDropIndex;
    OnDragLeave();
    if (nDropIndex >= 0 && DropDraggedPages(pDataObject, nDropIndex) && m_pFireEvents)
        m_pFireEvents->DropDone();
    return trace.LogReturn(DROPEFFECT_NONE);
}

bool CDetailView::DropDraggedPages(COleDataObject* pDataObject, int nDropIndex) {
    IUnknown* pSource = nullptr;
    int eRunPages = RUN_ALL;
    if (ValidateProcessID(pDataObject) != S_OK ||
        FAILED(CPagesDataSource::GetSourceRunPages(pDataObject, &pSource, &eRunPages)))
        return false;
    const CComQIPtr<IHDocument> source(pSource);
    const CComPtr<IHDocument> target = m_pIHDocument;
    // Pages from any other view count as another document's, even where it shows the same one.
    const BOOL bAllowed = m_bDragSource ? m_bEnablePageDropSameDoc : m_bEnablePageDropOtherDoc;
    if (!source || !target || !m_pFireEvents || !bAllowed || !CanDropPages(source, target))
        return false;

    HM::IP<HM::IDocument> document;
    GetDocument(source, document);
    const int nPageCount = SelectionOf(document).GetRunPageCount(eRunPages);
    const bool bCopy = IsCopyKeyDown();
    if (!m_pFireEvents->QueryDropEnabled(source, !bCopy, nPageCount, nDropIndex))
        return false;
    const bool bStillAttached = m_hWnd && m_pQvIDocument && m_pIHDocument == target;
    const bool bWholeDocumentOntoItself = m_bDragSource && eRunPages == RUN_ALL && !bCopy;
    return bStillAttached && !bWholeDocumentOntoItself && DropPages(*source, *target, nDropIndex, bCopy);
}

// ---- clipboard --------------------------------------------------------------------------------------------

HRESULT CDetailView::DoCopyOrCut(int eRunPages, BOOL bCopy) {
    TRACE_SCOPE("DetailView.DoCopyOrCut", "eRunPages = %i, bCopy = %i", eRunPages, bCopy);
    if (!m_pQvIDocument) {
        TRACE_MESSAGE(Error, "DetailView.DoCopyOrCut: HM::IDocument object is empty!");
        return trace.LogReturn(E_FAIL);
    }
    if (m_bPasting || GetFirstSelectedPageIndex() < 0)
        return trace.LogReturn(E_FAIL);
    CPagesDataSourcePtr source = PutPagesOnClipboard(eRunPages, bCopy);
    const HRESULT hr = source ? S_OK : E_FAIL;
    m_clipboard.Take(std::move(source));
    return trace.LogReturn(hr);
}

HRESULT CDetailView::DoPaste(int nPageIndexTo) {
    TRACE_SCOPE("DetailView.DoPaste", "nPageIndexTo = %i", nPageIndexTo);
    m_clipboard.FlushIfStale();
    const CClipboardPages pages;
    HRESULT hr = m_pQvIDocument ? pages.result : E_FAIL;
    if (SUCCEEDED(hr)) {
        const CScopedValue pasting(m_bPasting, true);
        hr = PastePages(pages, *m_pIHDocument, nPageIndexTo, m_log);
    }
    if (FAILED(hr)) {
        TRACE_MESSAGE(Error, "DetailView.DoPaste: failed! HRESULT = ", hr);
        return trace.LogReturn(hr);
    }
    if (pages.bCut) // cut pages can be pasted once
        m_clipboard.Flush();
    else
        m_clipboard.FlushIfStale();
    if (m_hWnd)
        FireEvent(HM::EN_DMC_PAGESPASTED);
    return trace.LogReturn(hr);
}
