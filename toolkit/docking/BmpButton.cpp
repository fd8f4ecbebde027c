/*
 * Paints a push button itself and can also handle the mouse so that a click does not take the
 * focus. After KickBackFocus, a press captures the mouse and pushes the button, moves release or
 * push it as the pointer leaves or returns, and letting go over it sends the click to the parent.
 * Without that call the base class does this work. The hot state follows the pointer in both cases
 * and decides on the frame of a flat button.
 */
#include "toolkit/docking/BmpButton.h"

#include "platform/core/Templates.h"
#include "platform/mfc/App.h"
#include "platform/user/Drawing.h"
#include "platform/user/Resource.h"
#include "platform/user/System.h"

IMPLEMENT_DYNAMIC(CBmpButton, CButton)

BEGIN_MESSAGE_MAP(CBmpButton, CButton)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_LBUTTONUP()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

void CBmpButton::SetBmpButtonType(int newType) {
    type = newType;
    if (m_hWnd)
        Invalidate(FALSE);
}

void CBmpButton::SetBmpNonAB(UINT bitmapId) {
    // The id is stored before the resource is looked up, so one that cannot be found leaves the
    // button without a picture and is not tried again until the id changes.
    if (std::exchange(pictureId, bitmapId) == bitmapId)
        return;
    picture.DeleteImageList();
    const HINSTANCE module = AfxFindResourceHandle(MAKEINTRESOURCE(int(bitmapId)), RT_BITMAP);
    const auto source = platform::readTemplate<platform::ImageTemplate>(
        platform::findResource(module, platform::ResourceType::Bitmap, bitmapId));
    if (source) {
        // The list is made in the size of this bitmap and holds it as picture 0, the one DrawItem
        // asks for.
        picture.Create(source->width, source->height, ILC_COLOR32 | ILC_MASK, 1, 0);
        const HICON icon = platform::addIcon(platform::iconFrom(*source));
        picture.Add(icon);
        ::DestroyIcon(icon);
    }
    if (m_hWnd)
        Invalidate(FALSE);
}

void CBmpButton::KickBackFocus(HWND window) {
    returnsFocus = true;
    focusTarget = window;
}

static void drawCross(CDC& context, const CRect& area, COLORREF colour) {
    // In an area of 16 x 16 the side is 8 and the corner (4, 4). Each step draws two pixels side
    // by side, so the cross covers columns 4 to 12 and rows 4 to 11. An area of 8 or less in
    // either direction gets none.
    const int side = std::max(std::min(area.Width(), area.Height()) - 8, 0);
    const CPoint corner = area.CenterPoint() - CSize((side + 1) / 2, side / 2);
    for (int step = 0; step < side; ++step) {
        context.FillSolidRect(corner.x + step, corner.y + step, 2, 1, colour);
        context.FillSolidRect(corner.x + step, corner.y + side - 1 - step, 2, 1, colour);
    }
}

void CBmpButton::DrawItem(LPDRAWITEMSTRUCT item) {
    CDC& context = *CDC::FromHandle(item->hDC);
    CRect area(item->rcItem);
    const bool pressed = item->itemState & ODS_SELECTED, enabled = !(item->itemState & ODS_DISABLED);
    // The whole area is filled because the button is invalidated without erasing, and an old frame
    // or picture would show through.
    context.FillSolidRect(area, ::GetSysColor(COLOR_BTNFACE));
    if (pressed || !flat || (hot && enabled))
        context.DrawEdge(area, pressed ? BDR_SUNKENOUTER : BDR_RAISEDINNER, BF_RECT);
    // Moved only after the frame is drawn, so the frame stays in place and just the contents
    // shift.
    if (pressed)
        area.OffsetRect(1, 1);

    if (type == CLOSE_BUTTON) {
        drawCross(context, area, ::GetSysColor(enabled ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    } else if (picture.m_hImageList) {
        // A picture of 16 x 16 in an area of 24 x 22 leaves room for 8 x 6 and is drawn 4 to the
        // right and 3 down.
        const CSize size = platform::iconSize(picture.m_hImageList),
                    room = centred ? area.Size() - size : CSize();
        // A disabled picture is blended half and half with the colour of the button face.
        picture.DrawEx(&context, 0, area.TopLeft() + CSize(room.cx / 2, room.cy / 2), size, CLR_NONE,
                       ::GetSysColor(COLOR_BTNFACE), ILD_DPISCALE | (enabled ? ILD_NORMAL : ILD_BLEND50));
    }
}

// A button that leaves the focus alone follows the mouse itself: the ordinary one would take the focus.
void CBmpButton::OnLButtonDown(UINT flags, CPoint point) {
    if (!returnsFocus)
        return CButton::OnLButtonDown(flags, point);
    if (focusTarget)
        ::SetFocus(focusTarget);
    // With the capture, moves and the release arrive here even when the pointer is outside the
    // button.
    SetCapture();
    SetState(TRUE);
}

// The second of two quick clicks is a click like the first.
void CBmpButton::OnLButtonDblClk(UINT flags, CPoint point) {
    // The system sends this message in place of a second button down, so without passing it on
    // every other quick click would be lost.
    SendMessage(WM_LBUTTONDOWN, flags, MAKELPARAM(point.x, point.y));
}

void CBmpButton::OnLButtonUp(UINT flags, CPoint point) {
    if (!returnsFocus || ::GetCapture() != m_hWnd)
        return CButton::OnLButtonUp(flags, point);
    // Read while the button still has the capture. It is HELD only if the pointer was last seen
    // over the button, so dragging away before letting go cancels the click.
    const bool clicked = GetButtonState() == HELD;
    ::ReleaseCapture();
    if (clicked)
        GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), BN_CLICKED), LPARAM(m_hWnd));
}

void CBmpButton::OnMouseMove(UINT flags, CPoint point) {
    CRect area;
    GetClientRect(area);
    if (returnsFocus && ::GetCapture() == m_hWnd)
        SetState(area.PtInRect(point));
    setHot(area.PtInRect(point));
    // The system reports leaving once for each request, so it is asked for again with every move.
    TRACKMOUSEEVENT leave{sizeof(TRACKMOUSEEVENT), TME_LEAVE, m_hWnd, 0};
    ::TrackMouseEvent(&leave);
    CButton::OnMouseMove(flags, point);
}

void CBmpButton::OnMouseLeave() { setHot(false); }

void CBmpButton::setHot(bool isHot) {
    // Moves come in quick succession, so only a real change repaints.
    if (std::exchange(hot, isHot) != isHot)
        Invalidate(FALSE);
}
