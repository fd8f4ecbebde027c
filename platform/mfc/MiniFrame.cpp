/*
 * Gives small tool windows their frame behaviour on top of CFrameWnd. Creation adds the tool
 * window style just before the window is made. Afterwards the MFS_ bits of the window style
 * decide, at each message, whether the border sizes or moves the window and whether the caption
 * looks active.
 */
#include "platform/mfc/Frame.h"

IMPLEMENT_DYNCREATE(CMiniFrameWnd, CFrameWnd)

BEGIN_MESSAGE_MAP(CMiniFrameWnd, CFrameWnd)
ON_WM_NCHITTEST()
ON_WM_NCACTIVATE()
ON_WM_GETMINMAXINFO()
END_MESSAGE_MAP()

BOOL CMiniFrameWnd::Create(LPCWSTR className, LPCWSTR title, DWORD style, const RECT& place, CWnd* parent,
                           UINT id) {
    return CreateEx(0, className, title, style, place, parent, id);
}

BOOL CMiniFrameWnd::CreateEx(DWORD exStyle, LPCWSTR className, LPCWSTR title, DWORD style, const RECT& place,
                             CWnd* parent, UINT id) {
    // Goes straight to CWnd, past any CreateEx of CFrameWnd.
    return CWnd::CreateEx(exStyle, className, title, style, place, parent, id);
}

BOOL CMiniFrameWnd::PreCreateWindow(CREATESTRUCT& create) {
    create.dwExStyle |= WS_EX_TOOLWINDOW;
    return CFrameWnd::PreCreateWindow(create);
}

void CMiniFrameWnd::CalcWindowRect(LPRECT client, UINT) {
    ::AdjustWindowRectEx(client, GetStyle(), FALSE, GetExStyle());
}

// The border sizes the window, moves it or does nothing, whatever the system thinks of its style.
LRESULT CMiniFrameWnd::OnNcHitTest(CPoint point) {
    const LRESULT hit = CFrameWnd::OnNcHitTest(point);
    const DWORD style = GetStyle();
    // The codes from HTLEFT to HTBOTTOMRIGHT are consecutive and cover all sides and corners.
    const bool border = (hit >= HTLEFT && hit <= HTBOTTOMRIGHT) || hit == HTBORDER;
    if (!border)
        return hit;
    if (!(style & MFS_THICKFRAME))
        return style & MFS_MOVEFRAME ? HTCAPTION : HTBORDER;
    CRect place;
    GetWindowRect(place);
    // Corners reach 8 pixels along each side: with left = 100, x = 107 gives column 0 and x = 108
    // column 1.
    const int x = point.x < place.left + 8 ? 0 : point.x >= place.right - 8 ? 2 : 1;
    const int y = point.y < place.top + 8 ? 0 : point.y >= place.bottom - 8 ? 2 : 1;
    constexpr int hits[3][3] = {
        {HTTOPLEFT, HTTOP, HTTOPRIGHT}, {HTLEFT, HTBORDER, HTRIGHT}, {HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT}};
    return hits[y][x];
}

// Palettes look active together with the window they belong to.
BOOL CMiniFrameWnd::OnNcActivate(BOOL active) {
    return BOOL(DefWindowProc(WM_NCACTIVATE, WPARAM(active || (GetStyle() & MFS_SYNCACTIVE)), 0));
}

// Lifts the system's minimum size, which would be too large for small palettes.
void CMiniFrameWnd::OnGetMinMaxInfo(MINMAXINFO* info) { info->ptMinTrackSize = {0, 0}; }
