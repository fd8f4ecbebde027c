// Scrolling. The scroll bars are controls of the frame; in the text formats a strip at the left stays put.
#include "editor/view/HLEView.h"
#include "frame/control/Platform.h"
#include "frame/control/ScopedValue.h"
#include "platform/mfc/Controls.h"
#include "platform/mfc/Frame.h"

#include <algorithm>

int CHLEView::GetTextMargin() { return ground::onThisScreen(24); }
int CHLEView::GetPageMargin() { return ground::onThisScreen(20); }

CScrollBar* CHLEView::GetScrollBarCtrl(int nBar) const {
    const CFrameWnd* pFrame = GetParentFrame();
    CScrollBar* pBar = pFrame ? pFrame->GetScrollBarCtrl(nBar) : nullptr;
    return pBar ? pBar : CScrollView::GetScrollBarCtrl(nBar);
}

// At page width the column of text fills the window; the empty margin beside it is nothing to scroll to.
int CHLEView::GetTextViewWidth(const CRect& page, int nClientWidth) {
    HLEZoom zoom;
    GetZoom(&zoom);
    if (zoom.nType != HLE_ZOOM_PAGEWIDTH)
        return page.right + GetTextMargin();
    // With a window 800 wide and a margin of 24, text that ends at 700 gives 800, so there is
    // nothing to scroll; text that ends at 900 gives 924.
    const int nTextRight = page.left + m_document.GetContentRect().right;
    return nTextRight <= nClientWidth ? nClientWidth : nTextRight + GetTextMargin();
}

void CHLEView::UpdateScrollSizes() {
    static thread_local bool s_bUpdating = false; // a bar that appears changes the window's size
    if (s_bUpdating || m_document.IsPageDestroyed() || IsPrinting())
        return;
    const CScopedValue updating(s_bUpdating, true);

    CRect client, page;
    GetClientRect(client);
    GetPageRect(page);
    CSize total, step = client.Size();
    if (IsTextView()) {
        total = {GetTextViewWidth(page, client.Width()), page.Height()};
        // A page step leaves out the strip at the left, since that much of the window doesn't
        // scroll.
        step.cx = std::max(step.cx - GetTextMargin(), 0);
    } else {
        // Where the zoom fits the page to the window, the size is the client's, so there is
        // nothing to scroll that way: both ways for a whole page, sideways for page width, up and
        // down for fit height.
        const bool bWhole = m_zoom.nType == HLE_ZOOM_WHOLEPAGE;
        total.cx =
            bWhole || m_zoom.nType == HLE_ZOOM_PAGEWIDTH ? client.Width() : page.right + GetPageMargin();
        total.cy =
            bWhole || m_zoom.nType == HLE_ZOOM_FITHEIGHT ? client.Height() : page.bottom + GetPageMargin();
    }
    if (total == m_totalDev && step == m_pageDev)
        return;

    const CScrollBarLock barLock(this);
    const CPoint former = GetScrollPosition();
    SetScrollSizes(MM_TEXT, total, step);
    // New sizes can force the position back into range; what is on the screen is then out of place
    // and must be painted afresh.
    if (GetScrollPosition() != former)
        Invalidate(FALSE);
}

CPoint CHLEView::ClampScrollPosition(CPoint position) {
    BOOL bHorizontal = FALSE, bVertical = FALSE;
    CheckScrollBars(bHorizontal, bVertical);
    // A direction without a bar stays at 0. With a limit of 300, -20 becomes 0 and 350 becomes
    // 300. A negative limit is raised to 0, because std::clamp needs an upper bound that isn't
    // below the lower one.
    return {std::clamp<int>(position.x, 0, bHorizontal ? std::max(GetScrollLimit(SB_HORZ), 0) : 0),
            std::clamp<int>(position.y, 0, bVertical ? std::max(GetScrollLimit(SB_VERT), 0) : 0)};
}

void CHLEView::ScrollContents(CPoint position) {
    // This is how far the contents move, not the view: from 100 to 150 it is -50, so they go up.
    // Callers must have clamped the position.
    const CSize by = GetScrollPosition() - position;
    if (by == CSize())
        return;
    ShowCaret(FALSE);
    SetScrollPos(SB_HORZ, position.x);
    SetScrollPos(SB_VERT, position.y);
    if (IsTextView() && by.cx == 0)
        ScrollWindow(0, by.cy);
    else
        Invalidate(FALSE); // the fixed strip and the background around a page don't move along
    ShowCaret(TRUE);
    PostFrameUpdate(); // the rulers follow
}

BOOL CHLEView::OnScrollBy(CSize by, BOOL bDoScroll) {
    TakeFocus();
    if (!m_hWnd || m_document.IsPageDestroyed())
        return FALSE;
    const CPoint position = ClampScrollPosition(GetScrollPosition() + by);
    // FALSE also tells TrackSelection, through OnScroll, that the end is reached. With bDoScroll
    // FALSE the answer is all that the caller gets.
    if (position == GetScrollPosition())
        return FALSE;
    if (bDoScroll)
        ScrollContents(position);
    return TRUE;
}

void CHLEView::ScrollToPosition(int x, int y) {
    if (m_hWnd && !m_document.IsPageDestroyed())
        ScrollContents(ClampScrollPosition({x, y}));
}

void CHLEView::EnsureRectVisible(const CRect& rect) {
    if (!IsPageReady())
        return;
    CRect view = GetViewRect();
    if (IsTextView())
        view.left += GetTextMargin();
    if (view.IsRectEmpty())
        return;

    // An object taller than the view that already begins inside it stays put. Sideways, in a view
    // from 0 to 900, a right edge at 950 scrolls by 50 + 300 = 350.
    CSize by;
    if (rect.top < view.top)
        by.cy = rect.top - view.top;
    else if (rect.bottom > view.bottom && (rect.Height() < view.Height() || rect.top >= view.bottom))
        by.cy = rect.bottom - view.bottom;
    // Sideways a third more, so that typing on doesn't scroll with every letter.
    if (rect.left < view.left)
        by.cx = rect.left - view.left - view.Width() / 3;
    else if (rect.right > view.right)
        by.cx = rect.right - view.right + view.Width() / 3;
    if (by == CSize())
        return;
    const CPoint position = GetScrollPosition() + by;
    ScrollToPosition(position.x, position.y);
    UpdateWindow();
}

void CHLEView::EnsureObjectVisible(const LLEObject& object) {
    if (CRect rect; IsPageReady() && m_document.GetObjectRect(object, rect))
        EnsureRectVisible(rect);
}

// rect moves with the scrolling, cover doesn't. In a view from 0 to 600 covered from 400 down, a
// rect from 450 to 470 should be centred at 200, which takes 260 of scrolling. If the limit allows
// only 40, it lands at 410, still covered, and the other area is tried before the result is FALSE.
BOOL CHLEView::ScrollOutFrom(const CRect& rect, const CRect& cover) {
    const CRect view = GetViewRect();
    CRect above = view, below = view;
    above.bottom = std::min(view.bottom, cover.top);
    below.top = std::max(view.top, cover.bottom);
    if (above.Height() < below.Height())
        std::swap(above, below);
    for (const CRect& free : {above, below}) { // the larger one first
        const CSize by(0, rect.CenterPoint().y - free.CenterPoint().y);
        const CPoint position = ClampScrollPosition(GetScrollPosition() + by);
        const int nTop = rect.top - (position.y - GetScrollPosition().y);
        if (nTop >= free.top && nTop + rect.Height() <= free.bottom) {
            ScrollToPosition(position.x, position.y);
            UpdateWindow();
            return TRUE;
        }
    }
    return FALSE;
}
