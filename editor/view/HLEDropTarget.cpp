/*
 * Draws the bar that marks the drop place and scrolls the view during a drag. ShowBar remembers
 * the bar on the screen, so that the same drawing can remove it. OnDragScroll keeps the time of
 * the next scroll step, and leaving the window clears it.
 */
#include "editor/view/HLEDropTarget.h"

#include "editor/view/HLEView.h"

// Drawing a focus rectangle again erases it.
void CHLEDropTarget::ShowBar(const CRect& bar) {
    // Drawing the same bar again would erase it.
    if (bar == m_rectBar)
        return;
    CClientDC dc(CWnd::FromHandle(m_hWnd));
    for (const CRect& rect : {std::exchange(m_rectBar, bar), bar})
        if (!rect.IsRectEmpty())
            dc.DrawFocusRect(rect);
}

DROPEFFECT CHLEDropTarget::OnDragScroll(CWnd* pWnd, DWORD, CPoint point) {
    constexpr DWORD FIRST_DELAY = 300; // a drag that only crosses the edge must not scroll
    constexpr int STEP = 20;
    CRect inner;
    pWnd->GetClientRect(inner);
    inner.DeflateRect(nScrollInset, nScrollInset);

    const DWORD dwNow = ::GetTickCount();
    if (inner.PtInRect(point)) {
        m_dwNextScroll.reset();
    } else if (!m_dwNextScroll) {
        // The first call near the edge only sets the time.
        m_dwNextScroll = dwNow + FIRST_DELAY;
    } else if (LONG(dwNow - *m_dwNextScroll) >= 0) {
        // The signed difference in the test above holds even when the tick count wraps round to 0.
        m_dwNextScroll = dwNow + nScrollInterval;
        const auto step = [](int nAt, int nFirst, int nEnd) {
            return nAt < nFirst ? -STEP : nAt >= nEnd ? STEP : 0;
        };
        CHLEView* pView = static_cast<CHLEView*>(pWnd);
        // Scrolling would move the bar's pixels, and a later drawing at the old place could not
        // erase them.
        ShowBar({});
        pView->ScrollToPosition(pView->GetScrollPos(SB_HORZ) + step(point.x, inner.left, inner.right),
                                pView->GetScrollPos(SB_VERT) + step(point.y, inner.top, inner.bottom));
        pView->UpdateWindow();
    }
    return DROPEFFECT_NONE; // text can be dropped here all the same
}

void CHLEDropTarget::OnDragLeave(CWnd* pWnd) {
    m_dwNextScroll.reset();
    COleDropTarget::OnDragLeave(pWnd);
}
