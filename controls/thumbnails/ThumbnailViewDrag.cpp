// Dragging, copying and cutting pages. None of these changes the document: the receiver of the pages does.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/ResourceIds.h"
#include "controls/thumbnails/TileDrawer.h"
#include "frame/control/ScopedValue.h"
#include "platform/mfc/App.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

} // namespace

HRESULT CThumbnailView::DoPagesDragDrop(int eRunPages) {
    TRACE_SCOPE("ThumbnailView.DoPagesDragDrop", "eRunPages = %i", eRunPages);
    if (!m_pFireEvents)
        return trace.LogReturn(E_FAIL);
    const CScopedValue dragging(m_bDragStarted, TRUE); // the host may handle mouse messages while it is asked
    const bool bPageMove = GetKeyState(VK_CONTROL) >= 0;
    if (!m_bEnablePageDrag || !m_pFireEvents->QueryDragEnabled(bPageMove) || !m_hWnd)
        return trace.LogReturn(S_FALSE);
    if (!m_pPageOnLBDown)
        return trace.LogReturn(E_FAIL);

    HM::IP<HM::IImage> image;
    m_pPageOnLBDown->GetImage(HM::IMG_THUMBNAIL, image.Out());
    m_pTileDrawer->GenerateDDOverlay(image);
    m_nDropPageNumber = -1;
    m_bDragSeveralPages = Selection().GetRunPageCount(eRunPages) > 1;
    m_bDragWasClick = false;
    const HRESULT hr = DragPages(image.get(), eRunPages);
    m_bLButtonDown = m_bDragWasClick;
    return trace.LogReturn(hr);
}

// Cut pages stay until they are pasted.
HRESULT CThumbnailView::DoCopyOrCut(int eRunPages, BOOL bCopy) {
    TRACE_SCOPE("ThumbnailView.DoCopyOrCut", "eRunPages = %i, bCopy = %i", eRunPages, bCopy);
    if (!m_pQvIDocument) {
        TRACE_MESSAGE(Error, "ThumbnailView.DoCopyOrCut: HM::IDocument object is empty!");
        return trace.LogReturn(E_FAIL);
    }
    if (m_bPasting ||
        GetSelection().IsEmpty()) // an empty selection must not replace the clipboard's contents
        return trace.LogReturn(E_FAIL);
    return trace.LogReturn(PutPagesOnClipboard(eRunPages, bCopy) ? S_OK : E_FAIL);
}

void CThumbnailView::ChangeCursor(DROPEFFECT dropEffect) {
    TRACE_MESSAGE(Detail, "ThumbnailView.ChangeCursor.");
    SetPageDragCursor(m_bDragFromSelf && m_bShowDropMarker ? DROPEFFECT_NONE : dropEffect,
                      m_bDragSeveralPages);
}
