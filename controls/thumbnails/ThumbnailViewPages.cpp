// Pages by number, index, handle and place; the viewing page, and the ways to another one.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/ResourceIds.h"
#include "controls/thumbnails/TileDrawer.h"
#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/pages/DocumentPages.h"
#include "platform/mfc/App.h"

#include <algorithm>

namespace {

// Converts between the ways to name a page and moves the view to another viewing page. Page
// numbers start at 1, with 0 for no page, while the document, the tiles and WM_SETVIEWINGPAGE
// count from 0, so the methods add or subtract 1 where they cross over. GotoPage decides whether a
// change is allowed and asks for it by message; OnSetViewingPage hands such a request to
// SetViewingPage.
constexpr LogChannel traceChannel = LogChannel::Thumbnails;

} // namespace

// ---- numbers, handles, places -----------------------------------------------------------------------------

int CThumbnailView::GetViewingPageNum_imp() const {
    // Stays -1 without a document, which makes the page number 0.
    LONG nIndex = -1;
    if (m_pQvIDocument)
        m_pQvIDocument->GetActivePageNum(&nIndex);
    const int nPageNum = nIndex + 1;
    TRACE_CHECK_AS("(nPageNum == 0) || ((nPageNum >= 1) && (nPageNum <= nPageCount))",
                   nPageNum >= 0 && nPageNum <= CountPages(m_pQvIDocument));
    TRACE_MESSAGE(Detail, "ThumbnailView.reincarnation: <nPageNum = ", nPageNum, ">");
    return nPageNum;
}

int CThumbnailView::GetPageNumber_imp(const HM::IP<HM::IPage>& page) const {
    // FollowFocusedPage relies on 0 for a page that has no place in the document any more; a
    // missing document gives the same 0.
    const int nPagePosition = m_pQvIDocument ? CSmrtPage(page).GetIndex() + 1 : 0;
    if (nPagePosition <= 0)
        return 0;
    TRACE_CHECK_AS("(nPagePosition >= 1) && (nPagePosition <= nPageCount)",
                   (nPagePosition >= 1) && (nPagePosition <= CountPages(m_pQvIDocument)));
    TRACE_MESSAGE(Detail, "ThumbnailView.GetPageNumber_imp: <nPagePosition = ", nPagePosition, ">");
    return nPagePosition;
}

int CThumbnailView::GetPageNumberFromPoint(const CPoint& content) {
    TRACE_MESSAGE(Detail, "ThumbnailView.GetPageNumberFromPoint: <point.x = ", content.x,
                  "> <point.y = ", content.y, ">");
    // The point is in content coordinates, with the scroll offset included. A point beside the
    // tiles gives 0.
    return m_pTLM->IsValidTile(content) ? m_pTLM->GetTileIndex(content) + 1 : 0;
}

HM::IP<HM::IPage> CThumbnailView::GetPageFromPoint(const CPoint& content) {
    TRACE_MESSAGE(Detail, "ThumbnailView.GetPageFromPoint: <point.x = ", content.x,
                  "> <point.y = ", content.y, ">");
    const int nPage = GetPageNumberFromPoint(content);
    return nPage > 0 ? CSmrtPage(m_pQvIDocument, nPage - 1).GetPage() : HM::IP<HM::IPage>();
}

void CThumbnailView::SetThumbnailImgSize(LONG width, LONG height) {
    TRACE_MESSAGE(Detail, "ThumbnailView.SetThumbnailImgSize: <width = ", width, "> <height = ", height, ">");
    // A null window gives the DC of the whole screen, so this works before the view has a window
    // of its own.
    CClientDC screen(nullptr);
    // This hands the new tile size to m_pTLM, so it has to come before the width is set and the
    // layout recalculated.
    m_pTileDrawer->RenderBitmapHost(&screen, width, height);
    if (m_hWnd) { // large tiles have widened the layout, small ones need the window's own width again
        CRect client;
        GetClientRect(&client);
        m_pTLM->SetAvailableWidth(client.Width());
    }
    m_pTLM->RecalcLayout();
}

// ---- the viewing page -------------------------------------------------------------------------------------

LRESULT CThumbnailView::OnSetViewingPage(WPARAM wParam, LPARAM bForce) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    const int nViewingPage = int(wParam);
    TRACE_SCOPE("ThumbnailView.OnSetViewingPage", "wParam = %i, lParam = %i", nViewingPage, int(bForce));
    // The result of the message is inverted: 0 if SetViewingPage returned true, 1 if not.
    return trace.LogReturn(LRESULT(!SetViewingPage(nViewingPage, bForce != 0)));
}

// While the user proofreads, the viewing page stays. A page outside that task is refused, except that the
// last page is replaced by the one before it.
void CThumbnailView::GotoPage(int nPage, bool bForce) {
    TRACE_SCOPE("ThumbnailView.GotoPage", "nPage = %i, bForce = %i", nPage, int(bForce));
    if (!m_pQvIDocument) {
        TRACE_MESSAGE(Error, "ThumbnailView.GotoPage: HM::IDocument object is empty!");
        trace.LogReturn(0);
        return;
    }
    const int nPageCount = CountPages(m_pQvIDocument);
    const bool bProofing = IsProofing();
    if (bProofing) {
        const CSmrtPage page(m_pQvIDocument, nPage - 1);
        HM::IP<HM::IImage> image;
        if (!page.GetPage() || FAILED(page.GetPage()->GetImage(HM::IMG_PAGE, image.Out())) ||
            !IsWFActPageBusy(nPage - 1)) {
            // Goes back by one page at most: with 8 pages, 8 is tried again as 7, and 7 is no
            // longer the last page, so a second refusal ends here.
            if (nPage == nPageCount && nPage != 1)
                GotoPage(nPage - 1, bForce);
            trace.LogReturn(1);
            return;
        }
    }
    const int nViewingPage = GetViewingPageNum_imp();
    // Clamped after the check above, which sees the number as it was asked for. With 8 pages, 0
    // becomes 1 and 12 becomes 8.
    nPage = std::min(std::max(nPage, 1), nPageCount);
    if (bProofing && bForce) {
        trace.LogReturn(0);
        return;
    }
    // SendMessage returns after the message has been handled, so the anchor below is taken from
    // the focus as it is then. Without a change, only a focus that has left the viewing page is
    // brought back.
    if (!bProofing && (bForce || nPage != nViewingPage)) {
        SendMessage(WM_SETVIEWINGPAGE, WPARAM(nPage - 1));
    } else if (m_nFocusedPageNumber != nViewingPage) {
        SetFocusToPage(nViewingPage);
    }
    m_nAnchorPageNumber = m_nFocusedPageNumber;
    trace.LogReturn(1);
}

// ---- asking for a page ------------------------------------------------------------------------------------

void CThumbnailView::OnGotoPage() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_SCOPE("ThumbnailView.OnGotoPage");
    const int nIndex = AskForPage();
    if (nIndex < 0) {
        trace.LogReturn(0);
        return;
    }
    PostMessage(WM_SETVIEWINGPAGE, WPARAM(nIndex));
    GotoPage(nIndex + 1, false);
    trace.LogReturn(1);
}
