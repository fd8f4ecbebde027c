/*
 * Paints a button and keeps its pressed state, from which it also answers the check messages. A
 * mouse press sets the focus and reports BN_CLICKED but leaves the state alone; SetCheck or
 * BM_SETCHECK changes it. A changed state is painted at once, other changes with the next
 * WM_PAINT.
 */
#include "editor/view/controls/HLELineButton.h"

#include "platform/user/System.h"

BEGIN_MESSAGE_MAP(CHLELineButton, CWnd)
ON_WM_PAINT()
ON_MESSAGE(WM_SETFOCUS, &CHLELineButton::OnFocusChanged)
ON_MESSAGE(WM_KILLFOCUS, &CHLELineButton::OnFocusChanged)
ON_WM_SYSCOLORCHANGE()
ON_MESSAGE(BM_SETCHECK, &CHLELineButton::OnSetCheck)
ON_MESSAGE(BM_GETCHECK, &CHLELineButton::OnGetCheck)
ON_WM_GETDLGCODE()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

void CHLELineButton::SetBitmap(UINT nBitmapID) {
    m_picture.Load(nBitmapID);
    if (m_hWnd)
        Invalidate(FALSE);
}

void CHLELineButton::SetCheck(BOOL bPressed) {
    // The state is stored even before there is a window, and an equal one causes no repaint.
    if (std::exchange(m_bPressed, bPressed) != bPressed && m_hWnd)
        RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
}

void CHLELineButton::OnPaint() {
    CPaintDC dc(this);
    if (!m_picture.GetHandle())
        return;
    CRect rect;
    GetClientRect(rect);
    const int nShift = m_bPressed ? 1 : 0;
    const CSize size = m_picture.GetSize();
    // Centres the picture, one pixel further right and down while pressed: 16 by 16 in a window of
    // 24 by 24 starts at 4, 4, or at 5, 5.
    const CPoint corner = rect.CenterPoint() + CSize(nShift - size.cx / 2, nShift - size.cy / 2);

    dc.Draw3dRect(rect, ::GetSysColor(m_bPressed ? COLOR_WINDOWTEXT : COLOR_WINDOW),
                  ::GetSysColor(COLOR_WINDOWTEXT));
    rect.DeflateRect(1, 1);
    dc.Draw3dRect(rect, ::GetSysColor(m_bPressed ? COLOR_BTNSHADOW : COLOR_BTNHIGHLIGHT),
                  ::GetSysColor(COLOR_BTNSHADOW));
    // The two frames take two pixels at each edge; the focus frame later follows this inner
    // rectangle.
    rect.DeflateRect(1, 1);
    dc.FillSolidRect(rect, ::GetSysColor(COLOR_BTNFACE));

    m_picture.Draw(dc, corner);
    if (::GetFocus() == m_hWnd) {
        dc.SetBkColor(::GetSysColor(COLOR_WINDOW));
        dc.SetTextColor(::GetSysColor(COLOR_WINDOWTEXT));
        dc.DrawFocusRect(rect);
    }
}

// Default is not called, since the button's former procedure could draw its own look over this
// one.
LRESULT CHLELineButton::OnFocusChanged(WPARAM, LPARAM) {
    Invalidate(FALSE);
    return 0;
}

void CHLELineButton::OnSysColorChange() {
    m_picture.OnSysColorChange();
    Invalidate(FALSE);
}

LRESULT CHLELineButton::OnSetCheck(WPARAM nCheck, LPARAM) {
    SetCheck(nCheck == BST_CHECKED);
    return 0;
}

LRESULT CHLELineButton::OnGetCheck(WPARAM, LPARAM) { return m_bPressed ? BST_CHECKED : BST_UNCHECKED; }

UINT CHLELineButton::OnGetDlgCode() { return CWnd::OnGetDlgCode() | DLGC_BUTTON; }

void CHLELineButton::OnLButtonDown(UINT, CPoint) {
    SetFocus();
    // Handlers that run during SetFocus may destroy this window, so it is tested before the click
    // is reported.
    if (m_hWnd)
        GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), BN_CLICKED), LPARAM(m_hWnd));
}

// The parent shows the tips and status texts of its buttons.
void CHLELineButton::OnMouseMove(UINT nFlags, CPoint point) {
    CWnd::OnMouseMove(nFlags, point);
    // The parent expects a position in its own client area.
    MapWindowPoints(GetParent(), &point, 1);
    GetParent()->SendMessage(WM_MOUSEMOVE, nFlags, MAKELPARAM(point.x, point.y));
}

void CHLELineButton::OnMouseLeave() {
    Default();
    GetParent()->SendMessage(WM_MOUSELEAVE);
}
