// What the view shows: the tiles under the window, and which part of all tiles that is. Every paint goes
// in parts through one bitmap, small enough for the processor's cache, and touches only the pages seen.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/TileDrawer.h"
#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/pages/DocumentPages.h"
#include "platform/user/System.h"
#include "toolkit/support/Skin.h"

#include <algorithm>

// Paints the tiles that lie in the window and keeps scroll bars, scroll position and caret in step
// with the layout. Tile rectangles are in content coordinates, with the scroll offset included,
// and pass through ToClient before they go to the window. OnDraw cuts the clip box into parts,
// draws each into m_bmpPaint through DrawTiles and DrawTile, and copies it to the window. DrawTile
// resets the shared m_pTileDrawer, sets its properties and then lets it draw; the marker of a drop
// takes the same path.
constexpr LogChannel traceChannel = LogChannel::Thumbnails;

// Width of the paint bitmap in tiles; its height is one tile.
constexpr int nTilesAtOnce = 2;

// ---- painting ----

BOOL CThumbnailView::OnEraseBackground(CDC*) { return TRUE; }

// A skin has the first say, and the plain colour is used only if its Draw returns false. OnDraw
// passes state 1 for a view without a document and 0 otherwise.
void CThumbnailView::PaintBackground(CDC& dc, const CRect& rect, UINT nState) const {
    if (CSkinnedTVC::m_manifest.Draw(dc, rect, nState, 0, nullptr))
        return;
    COLORREF clrBackground = m_clrBackground; // may name a colour of the system
    OleTranslateColor(m_clrBackground, nullptr, &clrBackground);
    dc.FillSolidRect(rect, clrBackground);
}

void CThumbnailView::OnDraw(CDC* pDC) {
    HideStaleTooltip(); // whatever moves pages under the pointer repaints
    const CRect rcView = GetViewRect();
    if (rcView.IsRectEmpty())
        return;
    if (!m_pQvIDocument) {
        PaintBackground(*pDC, rcView, 1);
        return;
    }
    if (CountPages(m_pQvIDocument) != m_pTLM->GetNormalTileCount())
        UpdateTileCount(); // a hidden view misses the closing of its document
    CRect rcClip;
    pDC->GetClipBox(rcClip);
    if (!rcClip.IntersectRect(rcClip, rcView))
        return;

    const CSize sizeTile = m_pTLM->GetTileSize();
    const CSize sizePart(std::max<int>(sizeTile.cx, 1) * nTilesAtOnce, std::max<int>(sizeTile.cy, 1));
    // The bitmap is kept from paint to paint and made anew when the size of a part has changed.
    // The old one is deleted first, since a CBitmap holds one handle at a time.
    BITMAP buffer{};
    if (!m_bmpPaint.m_hObject || !m_bmpPaint.GetBitmap(&buffer) ||
        CSize(buffer.bmWidth, buffer.bmHeight) != sizePart) {
        m_bmpPaint.DeleteObject();
        m_bmpPaint.CreateCompatibleBitmap(pDC, sizePart.cx, sizePart.cy);
    }
    CDC dcMemory;
    if (!m_bmpPaint.m_hObject || !dcMemory.CreateCompatibleDC(pDC)) {
        PaintBackground(*pDC, rcView, 0);
        return;
    }
    dcMemory.SelectObject(&m_bmpPaint);
    // Rounds down to a multiple of the part size, so that parts match the rows of tiles: with
    // parts 120 high and a clip top of 250, it starts at 250 - 10 = 240. The intersection with
    // rcClip then cuts the part back to 250.
    for (int y = rcClip.top - rcClip.top % sizePart.cy; y < rcClip.bottom; y += sizePart.cy)
        for (int x = rcClip.left - rcClip.left % sizePart.cx; x < rcClip.right; x += sizePart.cx) {
            const CRect rcPart = CRect(CPoint(x, y), sizePart) & rcClip;
            // Moves the part's corner to the origin of the bitmap, so everything below can go on
            // drawing in content coordinates; the source of BitBlt uses them too.
            dcMemory.SetViewportOrg(-rcPart.TopLeft());
            // The whole view is passed and not the part, so that a skin which depends on its
            // rectangle joins up from one part to the next.
            PaintBackground(dcMemory, rcView, 0);
            DrawTiles(dcMemory, rcPart);
            pDC->BitBlt(rcPart.left, rcPart.top, rcPart.Width(), rcPart.Height(), &dcMemory, rcPart.left,
                        rcPart.top, SRCCOPY);
        }
}

void CThumbnailView::DrawTiles(CDC& dc, const CRect& rcClip) {
    const int nFirst = m_pTLM->FindTileIntersectingRect(rcClip, true);
    const int nLast = m_pTLM->FindTileIntersectingRect(rcClip, false);
    for (int i = nFirst; i >= 0 && i <= nLast; ++i)
        if (const CRect rcTile = m_pTLM->GetTileRect(i); !(rcTile & rcClip).IsRectEmpty())
            DrawTile(dc, i, rcTile, false);

    if (!m_bShowDropMarker)
        return;
    const CRect rcBeyond = GetMarkerBeyondRow(m_nDropPageNumber);
    // The page before the gap is only lent for this call: DrawTileToDC wants an image, but with
    // bOverlayOnly it draws nothing except the second half of the marker.
    if (!(rcBeyond & rcClip).IsRectEmpty())
        DrawTile(dc, m_nDropPageNumber - 1, rcBeyond, true);
}

void CThumbnailView::DrawTile(CDC& dc, int i, const CRect& rcTile, bool bOverlayOnly) {
    const CSmrtPage state(m_pQvIDocument, i);
    const HM::IP<HM::IPage> page = state.GetPage();
    if (!page)
        return;
    TRACE_CHECK(m_pTLM->IsValidTile(i));
    TRACE_CHECK(GetPageNumber_imp(page) == i + 1);
    // The drawer keeps what it was told for the previous tile, so the reset comes first.
    // SetDropMarker has to follow it, or its flags would be cleared again.
    m_pTileDrawer->ResetTileProperties();
    m_pTileDrawer->SetDisplayProperties(i == m_nFocusedPageNumber - 1, state.IsSelected() != FALSE,
                                        i == GetViewingPageNum_imp() - 1);
    m_pTileDrawer->SetPageProperties(i + 1);
    m_pTileDrawer->SetStatusProperties(state.GetStatus(), state.IsProofed() != FALSE,
                                       state.IsBookmarked() != FALSE);
    BOOL bReady = TRUE; // else the tile is drawn again once the picture is there
    page->PrepareThumbnail(&bReady);
    m_pTileDrawer->SetPictureReady(bReady != FALSE);
    SetDropMarker(i);
    HM::IP<HM::IImage> image;
    page->GetImage(HM::IMG_THUMBNAIL, image.Out());
    m_pTileDrawer->DrawTileToDC(image, &dc, rcTile, m_bHasFocus, bOverlayOnly, false, 0);
}

// ---- the marker of a drop ----

// The marker lies between two tiles, half on each. Between two rows it stays at the end of the upper one.
void CThumbnailView::SetDropMarker(int nIndex) {
    if (!m_bShowDropMarker || m_nDropPageNumber == -1)
        return;
    TRACE_CHECK((m_nDropPageNumber >= -1) && (m_nDropPageNumber <= m_pTLM->GetNormalTileCount()));
    // With m_nDropPageNumber 3 the marker lies between pages 3 and 4: the tile with index 2 takes
    // the first half, the one with index 3 the second. If index 3 begins a row of several columns
    // it gets none, and GetMarkerBeyondRow places that half to the right of index 2.
    const bool bRowStart = nIndex > 0 && m_pTLM->GetColCount() > 1 && m_pTLM->IsLeftEdgeTile(nIndex);
    m_pTileDrawer->SetDDProperties(nIndex == m_nDropPageNumber && !bRowStart,
                                   nIndex == m_nDropPageNumber - 1);
}

// The place of its second half when there is no tile under it.
CRect CThumbnailView::GetMarkerBeyondRow(int nDropPageNumber) {
    const int nLast = nDropPageNumber - 1;
    if (!m_pTLM->IsValidTile(nLast) || m_pTLM->GetColCount() <= 0)
        return {};
    const CRect rcLast = m_pTLM->GetTileRect(nLast);
    // In one column the next tile takes the second half itself, so the place below is needed only
    // after the last page. In several columns the place is one tile width to the right of the tile
    // at the row's end.
    if (m_pTLM->GetColCount() == 1)
        return m_pTLM->IsValidTile(nDropPageNumber) ? CRect() : rcLast + CSize(0, rcLast.Height());
    return m_pTLM->IsRightEdgeTile(nLast) ? rcLast + CSize(rcLast.Width(), 0) : CRect();
}

void CThumbnailView::InvalidatePagesDDMarking(int nDropPageNumber, bool bRedrawWindow) {
    TRACE_MESSAGE(Detail, "ThumbnailView.InvalidatePagesDDMarking: <nDropPageNumber = ", nDropPageNumber,
                  "> <bRedrawWindow = ", bRedrawWindow, ">");
    if (nDropPageNumber == -1 || !bRedrawWindow || m_pTLM->GetColCount() <= 0)
        return;
    const auto Redraw = [this](const CRect& rect) {
        if (!rect.IsRectEmpty())
            RedrawWindow(ToClient(rect), nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_UPDATENOW);
    };
    for (const int nIndex : {nDropPageNumber - 1, nDropPageNumber})
        if (m_pTLM->IsValidTile(nIndex))
            Redraw(m_pTLM->GetTileRect(nIndex));
    Redraw(GetMarkerBeyondRow(nDropPageNumber));
}

// ---- what has to be painted again ----

void CThumbnailView::RedrawPage(int nPageIndex) {
    TRACE_MESSAGE(Detail, "ThumbnailView.RedrawPage: <nPageIndex = ", nPageIndex, ">");
    if (m_pTLM->GetColCount() > 0)
        InvalidateRect(ToClient(m_pTLM->GetTileRect(nPageIndex)), FALSE);
}

void CThumbnailView::RedrawPages(const CDWordArray& pages) {
    TRACE_MESSAGE(Detail, "ThumbnailView.RedrawPages.");
    for (INT_PTR i = 0; i < pages.GetSize(); ++i)
        RedrawPage(int(pages[i]));
}

void CThumbnailView::RedrawPagesFrom(int nPageIndex) {
    TRACE_MESSAGE(Detail, "ThumbnailView.RedrawPagesFrom: <nPageIndex = ", nPageIndex, ">");
    CRect rect = GetViewRect();
    // Index 7 in 3 columns is in row 2, so with tiles 120 high painting starts at 240. If that is
    // below the window, the rectangle is empty and nothing is invalidated.
    if (m_pTLM->GetColCount() > 0) // from its row on; the last page may just have gone
        rect.top = std::max<int>(rect.top, nPageIndex / m_pTLM->GetColCount() * m_pTLM->GetTileSize().cy);
    if (!rect.IsRectEmpty())
        InvalidateRect(ToClient(rect), FALSE);
}

// ---- scrolling ----

CRect CThumbnailView::GetViewRect() const {
    CRect rect;
    GetClientRect(rect);
    CPoint ptOffset;
    GetScrollOffset(ptOffset);
    return rect + ptOffset;
}

void CThumbnailView::SetScrollSizes(SIZE sizeTotal, const SIZE& sizePage, const SIZE& sizeLine) {
    if (!m_hWnd)
        return;
    TRACE_MESSAGE(Detail, "ThumbnailView.SetScrollSizes.");
    CSize sizeFormer;
    GetScrollSize(sizeFormer);
    if (!(sizeFormer == sizeTotal)) {
        CPoint ptOffset;
        GetScrollOffset(ptOffset);
        SetScrollSize(sizeTotal, TRUE);
        // As near to the previous position as the contents allow. Bars may have appeared or disappeared.
        CRect rcClient;
        GetClientRect(rcClient);
        // The furthest possible offset is held between 0 and the former one, which gives the
        // smaller of the two: contents of 1000 in a window of 400 turn 700 into 600 and leave 200
        // alone. Contents smaller than the window give 0.
        ptOffset.x = std::clamp<int>(sizeTotal.cx - rcClient.Width(), 0, ptOffset.x);
        ptOffset.y = std::clamp<int>(sizeTotal.cy - rcClient.Height(), 0, ptOffset.y);
        SetScrollOffset(ptOffset, TRUE);
    }
    SetScrollPage(sizePage);
    SetScrollLine(sizeLine);
}

void CThumbnailView::UpdateScrollBar() {
    TRACE_MESSAGE(Detail, "ThumbnailView.UpdateScrollBar.");
    CRect rcClient;
    GetClientRect(rcClient);
    const CSize sizeTile = m_pTLM->GetTileSize();
    // A width of 0 asks for no horizontal scrolling as long as one tile fits the window. A line is
    // one row of tiles and a page three rows.
    const bool bTooNarrow = rcClient.Width() > 0 && rcClient.Width() < sizeTile.cx;
    SetScrollSizes(CSize(bTooNarrow ? sizeTile.cx : 0, m_pTLM->GetLayoutArea().bottom),
                   CSize(0, 3 * sizeTile.cy), CSize(0, sizeTile.cy));
}

// If all pages would fit without the vertical bar, they are laid out without it, and the bar disappears.
void CThumbnailView::UpdateMultiColumn() {
    if (!m_hWnd)
        return;
    TRACE_MESSAGE(Detail, "ThumbnailView.UpdateMultiColumn.");
    CRect rcClient;
    GetClientRect(rcClient);
    CRect rcWithoutBar = rcClient;
    if (GetStyle() & WS_VSCROLL)
        rcWithoutBar.right += GetSystemMetrics(SM_CXVSCROLL);
    if (m_pQvIDocument && m_pTLM->GetLayoutArea().Height() > rcClient.Height()) {
        const int nRoom = m_pTLM->CalcMaxVisibleTileCount(rcWithoutBar);
        const int nPageCount = CountPages(m_pQvIDocument);
        TRACE_CHECK(nPageCount > 0);
        // If the window has room for 8 tiles with the bar and 12 without it, 11 pages are laid out
        // for the wider window and 13 are not.
        if (nRoom > m_pTLM->CalcMaxVisibleTileCount(rcClient) && nPageCount <= nRoom) {
            m_pTLM->SetAvailableWidth(rcWithoutBar.Width());
            return;
        }
    }
    m_pTLM->RecalcLayout();
}

void CThumbnailView::ScrollIntoView(int nPageNum) {
    TRACE_MESSAGE(Detail, "ThumbnailView.ScrollIntoView: <nPageNum = ", nPageNum, ">");
    const int nIndex = nPageNum - 1;
    if (m_pTLM->GetColCount() <= 0 || !m_pTLM->IsValidTile(nIndex))
        return;
    // With a view from 0 to 400, a tile from 360 to 480 scrolls by 80, just far enough to show its
    // lower edge.
    const CRect rcView = GetViewRect(), rcTile = m_pTLM->GetTileRect(nIndex);
    if (m_pTLM->IsTileFullHeightInRect(rcView, nIndex))
        return;
    // Of a tile that is higher than the window the upper part counts.
    if (rcTile.top < rcView.top || rcTile.Height() > rcView.Height())
        ScrollImage(rcTile.top - rcView.top);
    else
        ScrollImage(rcTile.bottom - rcView.bottom);
}

void CThumbnailView::ScrollImage(int nVInc) {
    TRACE_MESSAGE(Detail, "ThumbnailView.ScrollImage: <nVInc = ", nVInc, ">");
    CPoint ptOffset;
    GetScrollOffset(ptOffset);
    SetScrollOffset(ptOffset.x, ptOffset.y + nVInc, TRUE);
}

// Never shown: it tells magnifiers and screen readers where the focused tile is.
void CThumbnailView::SetCaret() {
    TRACE_MESSAGE(Detail, "ThumbnailView.SetCaret.");
    // A caret belongs to the window with the keyboard focus, so the caret of another window is
    // left alone.
    if (::GetFocus() != m_hWnd)
        return;
    CRect rcClient;
    GetClientRect(rcClient);
    const CPoint ptMiddle((rcClient.left + rcClient.right) / 2, 0);
    if (m_pTLM->GetNormalTileCount() == 0) {
        SetCaretPos(ptMiddle);
        return;
    }
    if (m_nFocusedPageNumber < 1) {
        m_nFocusedPageNumber = 1;
        m_pFocusedPage = CSmrtPage(m_pQvIDocument, 0).GetPage();
        RedrawPage(0);
    }
    if (m_pTLM->GetColCount() <= 0) {
        SetCaretPos(ptMiddle);
        return;
    }
    TRACE_CHECK(m_pTLM->IsValidTile(m_nFocusedPageNumber - 1));
    if (m_pTLM->IsValidTile(m_nFocusedPageNumber - 1))
        SetCaretPos(ToClient(m_pTLM->GetTileRect(m_nFocusedPageNumber - 1)).BottomRight() - CSize(20, 20));
}
