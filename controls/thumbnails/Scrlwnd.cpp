/*
 * A window that shows a part of a larger content and scrolls over it. The content size, client
 * size and offset are kept in members, and the system's bars are set from them. Bar messages and
 * the wheel meet in DoScroll, which changes the offset and repaints; painting shifts the origin by
 * that offset, so OnDraw works in content coordinates. SetScrollSize comes first, since it resets
 * both steps and the offset is checked against it.
 */
#include "controls/thumbnails/Scrlwnd.h"

#include "frame/control/TraceScope.h"
#include "platform/user/System.h"

#include <algorithm>
#include <cstdlib>

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

namespace {

constexpr UINT nWheelPage = UINT(-1); // the setting "one screen at a time"

// The range is inclusive, hence the - 1. With a size of 1000 and a client of 300 it is 0 to 999
// with a page of 300, and the system lets the thumb go to 700, just the size less the client.
SCROLLINFO ScrollRange(int nSize, int nClient, int nPos) {
    return {sizeof(SCROLLINFO), SIF_RANGE | SIF_PAGE | SIF_POS, 0, nSize - 1, UINT(nClient), nPos, 0};
}

} // namespace

BEGIN_MESSAGE_MAP(CTVScrlWnd, CWnd)
ON_WM_CREATE()
ON_WM_SYSCOLORCHANGE()
ON_WM_HSCROLL()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_PRINTCLIENT, &CTVScrlWnd::OnPrintClient)
END_MESSAGE_MAP()

CTVScrlWnd::CTVScrlWnd() { TRACE_SCOPE("CTVScrlWnd.CTVScrlWnd"); }
CTVScrlWnd::~CTVScrlWnd() { TRACE_MESSAGE(Info, "CTVScrlWnd.~CTVScrlWnd Return ", 0); }

int CTVScrlWnd::OnCreate(LPCREATESTRUCT) {
    // Loads the wheel setting at the start, by the same path that refreshes it later.
    OnSysColorChange();
    return 0;
}

// System settings have changed. The message is passed on to the next window procedure.
void CTVScrlWnd::OnSysColorChange() {
    CWnd::OnSysColorChange();
    SystemParametersInfo(SPI_GETWHEELSCROLLLINES, 0, &m_nWheelScrollLines, 0);
}

// ---- content, offset and steps ----

void CTVScrlWnd::SetScrollSize(int cx, int cy, BOOL bRedraw) {
    TRACE_MESSAGE(Detail, "TVScrlWnd.SetScrollSize: <cx = ", cx, "> <cy = ", cy, "> <bRedraw = ", bRedraw,
                  ">");
    m_szScroll.SetSize(cx, cy);
    // An axis whose content fits the window needs no redrawing of its bar.
    const BOOL bRedrawHorz = bRedraw && cx > m_szClient.cx, bRedrawVert = bRedraw && cy > m_szClient.cy;
    // If the offset lies outside the new content on either axis, both go back to the start. This
    // comes before the bars are set, as they take their position from it.
    if (cx < m_ptOffset.x || cy < m_ptOffset.y)
        m_ptOffset.SetPoint(0, 0);

    SCROLLINFO info = ScrollRange(cx, m_szClient.cx, m_ptOffset.x);
    SetScrollInfo(SB_HORZ, &info, bRedrawHorz);
    info = ScrollRange(cy, m_szClient.cy, m_ptOffset.y);
    SetScrollInfo(SB_VERT, &info, bRedrawVert);
    // Zeros bring back the default steps for the new size, so a caller with steps of its own must
    // set them after this call. A height of 1000 gives a line of 10 and a page of 100.
    SetScrollLine(0, 0);
    SetScrollPage(0, 0);
    if (bRedrawHorz || bRedrawVert)
        Invalidate();
}

void CTVScrlWnd::GetScrollSize(CSize& size) const {
    TRACE_MESSAGE(Detail, "TVScrlWnd.GetScrollSize.");
    size = m_szScroll;
}

void CTVScrlWnd::SetScrollOffset(int x, int y, BOOL bRedraw) {
    TRACE_MESSAGE(Detail, "TVScrlWnd.SetScrollOffset: <x = ", x, "> <y = ", y, "> <bRedraw = ", bRedraw, ">");
    // An offset past the last position becomes 0 and is not cut to the end: with a size of 1000
    // and a client of 300, 700 stays and 701 gives 0. An axis whose content fits gets 0 for any
    // offset from 0 up.
    const CPoint ptNew(x > m_szScroll.cx - m_szClient.cx ? 0 : x, y > m_szScroll.cy - m_szClient.cy ? 0 : y);
    if (ptNew == m_ptOffset)
        return;
    m_ptOffset = ptNew;
    // SIF_POS alone leaves the range and page of the bar as they are.
    SCROLLINFO info{sizeof info, SIF_POS, 0, 0, 0, ptNew.x, 0};
    SetScrollInfo(SB_HORZ, &info, bRedraw);
    info.nPos = ptNew.y;
    SetScrollInfo(SB_VERT, &info, bRedraw);
    if (bRedraw)
        Invalidate();
}

void CTVScrlWnd::GetScrollOffset(CPoint& pt) const {
    TRACE_MESSAGE(Detail, "TVScrlWnd.GetScrollOffset.");
    pt = m_ptOffset;
}

void CTVScrlWnd::SetScrollLine(int cx, int cy) {
    TRACE_MESSAGE(Detail, "TVScrlWnd.SetScrollLine: <cx = ", cx, "> <cy = ", cy, ">");
    m_szLine.SetSize(CalcLineOrPage(cx, m_szScroll.cx, 100), CalcLineOrPage(cy, m_szScroll.cy, 100));
}

void CTVScrlWnd::SetScrollPage(int cx, int cy) {
    TRACE_MESSAGE(Detail, "TVScrlWnd.SetScrollPage: <cx = ", cx, "> <cy = ", cy, ">");
    m_szPage.SetSize(CalcLineOrPage(cx, m_szScroll.cx, 10), CalcLineOrPage(cy, m_szScroll.cy, 10));
}

// A step of 0 means that fraction of the whole.
int CTVScrlWnd::CalcLineOrPage(int nVal, int nSize, int nDiv) {
    TRACE_MESSAGE(Detail, "TVScrlWnd.CalcLineOrPage: <nVal = ", nVal, "> <nSize = ", nSize,
                  "> <nDiv = ", nDiv, ">");
    // A default step is at least 1, as a step of 0 would never move a small content. A given step
    // is cut to the content's size.
    return nVal == 0 ? std::max(nSize / nDiv, 1) : std::min(nVal, nSize);
}

// ---- the window's own bars ----

int CTVScrlWnd::SetScrollPos(int nBar, int nPos, BOOL bRedraw) {
    TRACE_MESSAGE(Detail, "TVScrlWnd.SetScrollPos: <nBar = ", nBar, "> <nPos = ", nPos,
                  "> <bRedraw = ", bRedraw, ">");
    // The leading :: calls the system's function; without it the method would call itself.
    return ::SetScrollPos(m_hWnd, nBar, nPos, bRedraw);
}

int CTVScrlWnd::GetScrollPos(int nBar) const {
    TRACE_MESSAGE(Detail, "TVScrlWnd.GetScrollPos: <nBar = ", nBar, ">");
    return ::GetScrollPos(m_hWnd, nBar);
}

BOOL CTVScrlWnd::GetScrollRange(int nBar, int* lpMinPos, int* lpMaxPos) const {
    TRACE_MESSAGE(Detail, "TVScrlWnd.GetScrollRange: <nBar = ", nBar, ">");
    return ::GetScrollRange(m_hWnd, nBar, lpMinPos, lpMaxPos);
}

int CTVScrlWnd::SetScrollInfo(int nBar, SCROLLINFO* lpScrollInfo, BOOL bRedraw) {
    TRACE_MESSAGE(Detail, "TVScrlWnd.SetScrollInfo: <nBar = ", nBar, "> <bRedraw = ", bRedraw, ">");
    return ::SetScrollInfo(m_hWnd, nBar, lpScrollInfo, bRedraw);
}

BOOL CTVScrlWnd::GetScrollInfo(int nBar, SCROLLINFO* lpScrollInfo) const {
    TRACE_MESSAGE(Detail, "TVScrlWnd.GetScrollInfo: <nBar = ", nBar, ">");
    return ::GetScrollInfo(m_hWnd, nBar, lpScrollInfo);
}

// ---- scrolling ----

void CTVScrlWnd::OnHScroll(UINT nSBCode, UINT, CScrollBar*) {
    // Passing the address of one coordinate lets DoScroll serve both directions and change the
    // offset in place.
    DoScroll(SB_HORZ, nSBCode, &m_ptOffset.x, m_szScroll.cx, m_szPage.cx, m_szLine.cx, TRUE);
}

void CTVScrlWnd::OnVScroll(UINT nSBCode, UINT, CScrollBar*) {
    DoScroll(SB_VERT, nSBCode, &m_ptOffset.y, m_szScroll.cy, m_szPage.cy, m_szLine.cy, TRUE);
}

// Turns a scroll code into a new position between 0 and nMax, stores it through pPos, moves the
// bar and has the window repainted. The caller must pass size, steps and coordinate of the same
// axis as nBar.
void CTVScrlWnd::DoScroll(int nBar, UINT nSBCode, LONG* pPos, int nSize, int nPage, int nLine, BOOL bUpdate) {
    CRect rcClient;
    GetClientRect(rcClient);
    const int nMax = nSize - (nBar == SB_VERT ? rcClient.Height() : rcClient.Width());
    // The content is smaller than the window, so there is nowhere to scroll.
    if (nMax < 0)
        return;

    int nPos = *pPos;
    switch (nSBCode) {
    case SB_LINEUP:
        nPos = std::max(nPos - nLine, 0);
        break;
    case SB_LINEDOWN:
        // The last step is shortened to end exactly at nMax: with nMax 700 and a line of 10, 695
        // goes to 700.
        nPos = nPos < nMax - nLine ? nPos + nLine : nMax;
        break;
    case SB_PAGEUP:
        nPos = std::max(nPos - nPage, 0);
        break;
    case SB_PAGEDOWN:
        nPos = nPos < nMax - nPage ? nPos + nPage : nMax;
        break;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK: { // the message itself carries just 16 bits
        // SIF_TRACKPOS asks the bar for the full 32-bit position during the drag.
        SCROLLINFO info{.cbSize = sizeof info, .fMask = SIF_TRACKPOS};
        if (!GetScrollInfo(nBar, &info))
            return;
        nPos = info.nTrackPos;
        break;
    }
    case SB_TOP:
        nPos = 0;
        break;
    case SB_BOTTOM:
        nPos = nMax;
        break;
    default:
        // Other codes, such as SB_ENDSCROLL, carry no movement.
        return;
    }
    // At either end of the content, repeated steps cause no repainting.
    if (nPos == *pPos)
        return;
    *pPos = nPos;
    SetScrollPos(nBar, nPos, TRUE);
    Invalidate();
    // Bar messages paint at once, so the content follows the thumb. The wheel passes FALSE and
    // paints once after its last step.
    if (bUpdate)
        UpdateWindow();
}

BOOL CTVScrlWnd::OnMouseWheel(UINT, short zDelta, CPoint) {
    const bool bPages = m_nWheelScrollLines == nWheelPage, bUp = zDelta > 0;
    const UINT nSBCode = bPages ? (bUp ? SB_PAGEUP : SB_PAGEDOWN) : (bUp ? SB_LINEUP : SB_LINEDOWN);
    m_nWheelDelta += zDelta;
    // In page mode the setting is a marker and not a count, so it must not be multiplied. A full
    // notch of 120 with three lines gives 360, which is three steps of WHEEL_DELTA. The 64-bit
    // product leaves room for large settings.
    const int64_t nWay = int64_t(std::abs(m_nWheelDelta)) * (bPages ? 1 : m_nWheelScrollLines);
    // The wheel moves the content sideways when the window has no vertical bar.
    const bool bVertical = GetStyle() & WS_VSCROLL;
    for (int64_t nDone = 0; nDone < nWay; nDone += WHEEL_DELTA) {
        if (bVertical)
            DoScroll(SB_VERT, nSBCode, &m_ptOffset.y, m_szScroll.cy, m_szPage.cy, m_szLine.cy, FALSE);
        else
            DoScroll(SB_HORZ, nSBCode, &m_ptOffset.x, m_szScroll.cx, m_szPage.cx, m_szLine.cx, FALSE);
    }
    UpdateWindow();
    m_nWheelDelta %= WHEEL_DELTA;
    return FALSE;
}

void CTVScrlWnd::OnSize(UINT nType, int cx, int cy) {
    TRACE_MESSAGE(Detail, "TVScrlWnd.OnSize: <nType = ", nType, "> <cx = ", cx, "> <cy = ", cy, ">");
    CWnd::OnSize(nType, cx, cy);
    const CSize szNew(cx, cy);
    // Stored before the bars are touched: SetScrollInfo can show or hide a bar, which resizes the
    // client area and calls this method again from within.
    m_szClient = szNew;
    // The last valid offset on each axis; a negative value means that the content is smaller than
    // the window.
    const CPoint ptEnd(m_szScroll - szNew);
    CPoint ptNew = m_ptOffset;
    if (ptEnd.x > 0) {
        SCROLLINFO info = ScrollRange(m_szScroll.cx, cx, m_ptOffset.x);
        SetScrollInfo(SB_HORZ, &info, FALSE);
        // Cut to the end here, because SetScrollOffset would send an offset beyond it back to 0.
        // With a size of 1000, a client grown from 300 to 400 moves an offset of 700 to 600.
        ptNew.x = std::min(ptNew.x, ptEnd.x);
    }
    // A bar that has just appeared took room from the other one; the nested call has done the rest for the
    // new size.
    if (ptEnd.y > 0 && m_szClient == szNew) {
        SCROLLINFO info = ScrollRange(m_szScroll.cy, cy, m_ptOffset.y);
        SetScrollInfo(SB_VERT, &info, FALSE);
        ptNew.y = std::min(ptNew.y, ptEnd.y);
    }
    if (ptNew != m_ptOffset && m_szClient == szNew) { // no space is shown beyond the end
        // Needed because SetScrollOffset is told not to redraw.
        Invalidate();
        SetScrollOffset(ptNew, FALSE);
    }
}

// ---- painting ----

void CTVScrlWnd::OnPaint() {
    CPaintDC dc(this);
    // A point at the offset lands in the window's top left corner, so OnDraw need not know how far
    // the content is scrolled.
    dc.SetViewportOrg(-m_ptOffset);
    OnDraw(&dc);
}

BOOL CTVScrlWnd::OnEraseBkgnd(CDC* pDC) { return OnEraseBackground(pDC); }

LRESULT CTVScrlWnd::OnPrintClient(WPARAM wParam, LPARAM lParam) {
    TRACE_MESSAGE(Detail, "TVScrlWnd.OnPrintClient: <wParam = ", wParam, "> <lParam = ", lParam, ">");
    if (const HDC hdc = reinterpret_cast<HDC>(wParam)) {
        CDC& dc = *CDC::FromHandle(hdc);
        const CPoint ptOrigin = dc.GetViewportOrg();
        // The context belongs to the caller and may have an origin already, so the offset is taken
        // from that one, and the old origin is put back afterwards.
        dc.SetViewportOrg(ptOrigin - CSize(m_ptOffset));
        OnDraw(&dc);
        dc.SetViewportOrg(ptOrigin);
    }
    return 0;
}
