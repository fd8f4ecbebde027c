/*
 * Draws a button as a sunken picture with a caption beside it and keeps the checked, pushed and
 * focus bits itself, in m_nState. WindowProc answers the button messages from these bits, so the
 * base class doesn't get to act on them. Mouse, space bar and BM_CLICK all end in Click, which
 * moves the check within the group by BM_SETCHECK and then notifies the parent. Painting reads the
 * same bits, and a change that shows must therefore invalidate the window.
 */
#include "editor/dialogs/HLEImageRadioButton.h"

#include "editor/dialogs/HLEDialog.h"
#include "frame/text/PaintBuffer.h"
#include "platform/user/System.h"
#include "toolkit/support/PixelUtils.h"

#include <algorithm>

namespace {

// Counted in pixels from the image's edge, the well's borders take 0 and 1, the focus rectangle 3,
// the double check frame 4 and 5, and the picture starts at 6. Changing one margin can make these
// overlap.
constexpr int imageMargin = 6, focusMargin = 3, checkMargin = 4, captionGap = 5;

bool IsRadioStyle(HWND hWnd) { return GetWindowLong(hWnd, GWL_STYLE) & LONG(BS_AUTORADIOBUTTON); }

// The rectangle shrinks by the frame just drawn, so repeated calls nest inside each other.
void DrawFrame(CDC& dc, CRect& rect, int nTopLeft, int nBottomRight) {
    dc.Draw3dRect(rect, GetSysColor(nTopLeft), GetSysColor(nBottomRight));
    rect.DeflateRect(1, 1);
}

CRect Shrunk(CRect rect, int nMargin) {
    rect.DeflateRect(nMargin, nMargin);
    return rect;
}

} // namespace

BEGIN_MESSAGE_MAP(CHLEImageRadioButton, CButton)
ON_WM_PAINT()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_KEYUP()
ON_WM_SYSCOLORCHANGE()
END_MESSAGE_MAP()

void CHLEImageRadioButton::SetImage(UINT nBitmapID) {
    m_picture.Load(nBitmapID);
    Invalidate(FALSE);
}

void CHLEImageRadioButton::OnSysColorChange() {
    m_picture.OnSysColorChange();
    Invalidate(FALSE);
}

void CHLEImageRadioButton::GetImageRect(CRect& rect) const {
    // The image stands at the left edge, centred vertically. A picture of 32 by 32 makes an image
    // of 44 by 44, which in a window 60 high starts at 8.
    const CSize size = m_picture.GetSize() + CSize(2 * imageMargin, 2 * imageMargin);
    GetClientRect(rect);
    rect = CRect(CPoint(0, (rect.Height() - size.cy) / 2), size);
}

// ---- state ----

LRESULT CHLEImageRadioButton::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    switch (nMessage) {
    case BM_GETCHECK:
        return m_nState & BST_CHECKED;
    case BM_SETCHECK:
        SetChecked(wParam == BST_CHECKED);
        return 0;
    case BM_GETSTATE:
        return m_nState;
    case BM_SETSTATE:
        SetStateBit(BST_PUSHED, wParam != 0);
        return 0;
    case BM_CLICK:
        Click();
        return 0;
    case BM_GETIMAGE:
        return reinterpret_cast<LRESULT>(m_picture.GetHandle());
    // Swallowed, so the picture changes through SetImage alone.
    case BM_SETIMAGE:
    case WM_UPDATEUISTATE:
        return 0;
    case WM_LBUTTONDBLCLK: // the system's button would track it with a state of its own
        return SendMessage(WM_LBUTTONDOWN, wParam, lParam);
    // The space bar acts on its release, in OnKeyUp. Passing the press on would let the base class
    // start a push of its own.
    case WM_KEYDOWN:
        if (wParam == VK_SPACE)
            return 0;
        break;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        SetStateBit(BST_FOCUS, nMessage == WM_SETFOCUS);
        Invalidate(FALSE);
        return 0;
    }
    return CButton::WindowProc(nMessage, wParam, lParam);
}

void CHLEImageRadioButton::SetStateBit(UINT nBit, bool bOn) {
    m_nState = bOn ? m_nState | nBit : m_nState & ~nBit;
}

// The Tab key enters a group at its checked button.
void CHLEImageRadioButton::SetChecked(bool bChecked) {
    if (bChecked == bool(m_nState & BST_CHECKED))
        return;
    SetStateBit(BST_CHECKED, bChecked);
    // The first argument holds the styles to remove, the second those to add, so the tab stop
    // travels with the check.
    ModifyStyle(bChecked ? 0 : WS_TABSTOP, bChecked ? WS_TABSTOP : 0);
    Invalidate(FALSE);
}

// Hidden members too, which the dialog's own walk would leave out.
std::vector<HWND> CHLEImageRadioButton::GetGroup() const {
    const auto startsGroup = [](HWND hWnd) { return GetWindowLong(hWnd, GWL_STYLE) & LONG(WS_GROUP); };
    // Goes back to the member with WS_GROUP, then forward until the next such window or one that
    // is no radio button. With A and D starting groups in A, B, C, D, a call on C gives A, B, C.
    // At the end of the siblings the handle is null, for which the style reads as 0, and the walk
    // stops.
    HWND hFirst = m_hWnd;
    while (!startsGroup(hFirst) && IsRadioStyle(::GetWindow(hFirst, GW_HWNDPREV)))
        hFirst = ::GetWindow(hFirst, GW_HWNDPREV);
    std::vector<HWND> group{hFirst};
    for (HWND hNext = hFirst;
         (hNext = ::GetWindow(hNext, GW_HWNDNEXT)) && !startsGroup(hNext) && IsRadioStyle(hNext);)
        group.push_back(hNext);
    return group;
}

void CHLEImageRadioButton::Click() {
    // Members are reached by message because only their handles are known. The comparison gives 1,
    // which is BST_CHECKED, for this button and 0 for the others. The parent is told afterwards,
    // so it finds the new state, and also when the button was already checked.
    if (IsRadioStyle(m_hWnd))
        for (const HWND hMember : GetGroup())
            ::SendMessage(hMember, BM_SETCHECK, hMember == m_hWnd, 0);
    GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), BN_CLICKED), LPARAM(m_hWnd));
}

// ---- input ----

bool CHLEImageRadioButton::IsOnImage(CPoint point) const {
    CRect image;
    GetImageRect(image);
    return image.PtInRect(point);
}

void CHLEImageRadioButton::OnLButtonDown(UINT, CPoint point) {
    // The caption doesn't react to the mouse, only the image does.
    if (!IsOnImage(point))
        return;
    SetFocus();
    // With the capture the release arrives here even when the mouse has left the button, and a
    // release off the image cancels the click.
    SetCapture();
    SetStateBit(BST_PUSHED, true);
}

void CHLEImageRadioButton::OnLButtonUp(UINT, CPoint point) {
    SetStateBit(BST_PUSHED, false);
    if (GetCapture() != this)
        return;
    // The capture is given up before Click, so the parent's handler runs with the mouse free.
    ReleaseCapture();
    if (IsOnImage(point))
        Click();
}

void CHLEImageRadioButton::OnKeyUp(UINT nKey, UINT, UINT) {
    if (nKey == VK_SPACE)
        Click();
}

// ---- painting ----

void CHLEImageRadioButton::OnPaint() {
    CPaintDC target(this);
    CRect client;
    GetClientRect(client);
    CPaintBuffer dc(target, client.Size());
    dc.FillSolidRect(client, GetSysColor(COLOR_BTNFACE));
    Draw(dc, Everything);
}

void CHLEImageRadioButton::Draw(CDC& dc, UINT nParts) {
    const CSaveClipRgn saved(&dc);
    CRect image;
    GetImageRect(image);
    if (nParts & Everything) {
        DrawWell(dc, image);
        m_picture.Draw(dc, image.TopLeft() + CSize(imageMargin, imageMargin));
        // A full paint includes the check frame in either state, but the focus frame only while
        // the button has the focus.
        nParts = m_nState & BST_FOCUS ? nParts | CheckFrame | FocusFrame : Everything | CheckFrame;
    }
    dc.SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
    if (nParts & FocusFrame) {
        dc.SetBkColor(GetSysColor(COLOR_WINDOW));
        dc.DrawFocusRect(Shrunk(image, focusMargin));
    }
    if (nParts & CheckFrame) {
        // The unchecked frame is drawn too, in the window colour of the well, so it wipes out an
        // earlier highlight when just this part is redrawn.
        const int nColor = m_nState & BST_CHECKED ? COLOR_HIGHLIGHT : COLOR_WINDOW;
        CRect frame = Shrunk(image, checkMargin);
        DrawFrame(dc, frame, nColor, nColor);
        DrawFrame(dc, frame, nColor, nColor);
    }
    if (nParts & Everything) {
        CRect caption;
        GetClientRect(caption);
        caption.left = image.right + captionGap;
        dc.SelectObject(GetParent()->GetFont());
        dc.SetBkMode(TRANSPARENT);
        DrawCaption(dc, caption);
    }
}

void CHLEImageRadioButton::DrawWell(CDC& dc, CRect area) const {
    DrawFrame(dc, area, COLOR_BTNSHADOW, COLOR_WINDOW);
    DrawFrame(dc, area, COLOR_WINDOWTEXT, COLOR_3DLIGHT);
    dc.FillSolidRect(area, GetSysColor(COLOR_WINDOW));
}

void CHLEImageRadioButton::DrawCaption(CDC& dc, CRect area) {
    const CString strText = HLEGetText(*this);
    CRect text = area;
    // The first call only measures, fitting the rectangle to the wrapped text. In an area of 100
    // by 40, a text of 60 by 26 then moves by 20 and 7 to the centre.
    dc.DrawText(strText, text, DT_WORDBREAK | DT_CALCRECT);
    text.OffsetRect((area.Width() - text.Width()) / 2, (area.Height() - text.Height()) / 2);
    dc.DrawText(strText, text, DT_WORDBREAK);
}
