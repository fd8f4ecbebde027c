// A window around the bar that frames draw too.
#include "platform/widgets/ScrollBar.h"

#include "platform/gdi/Draw.h"
#include "platform/user/Input.h"
#include "platform/user/TabOrder.h"
#include "platform/user/WindowRecord.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"

namespace platform {

namespace {

// Turns mouse and keyboard input on a bar into WM_HSCROLL or WM_VSCROLL for the parent. Range and
// position live in the window's record under SB_CTL, not in this class, and paint reads them from
// there. Dragging is left to trackScrollBar, while keys go through a table and tell. With a size
// box or grip style the window draws a grip instead and doesn't track.
class ScrollBar : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool vertical() const { return has(SBS_VERT); }
    bool isGrip() const { return style() & (SBS_SIZEBOX | SBS_SIZEGRIP); }
    // Only the code is sent, with no position in the high word; lParam tells the parent which bar
    // it was.
    void tell(int code) const {
        SendMessageW(parent(), vertical() ? WM_VSCROLL : WM_HSCROLL, WPARAM(code),
                     reinterpret_cast<LPARAM>(window));
    }
    bool key(UINT key) const;
    void paint(HDC context) override;
};

void ScrollBar::paint(HDC context) {
    RECT area = client();
    paintBackground(context, area, WM_CTLCOLORSCROLLBAR);
    if (isGrip())
        DrawFrameControl(context, &area, DFC_SCROLL, DFCS_SCROLLSIZEGRIP);
    else if (const auto record = findWindow(window))
        drawScrollBar(context, record->scroll[SB_CTL], area, vertical());
    if (focused() && !isGrip()) {
        RECT thumb =
            scrollPartRectangle(findWindow(window)->scroll[SB_CTL], area, vertical(), ScrollPart::Thumb);
        // Keeps the focus rectangle inside the thumb's border.
        InflateRect(&thumb, -2, -2);
        DrawFocusRect(context, &thumb);
    }
}

// Both pairs of arrows work whatever the direction of the bar: VK_LEFT moves a vertical one up a
// line.
bool ScrollBar::key(UINT key) const {
    static constexpr struct {
        int key, code;
    } keys[] = {{VK_UP, SB_LINEUP},      {VK_LEFT, SB_LINEUP},  {VK_DOWN, SB_LINEDOWN},
                {VK_RIGHT, SB_LINEDOWN}, {VK_PRIOR, SB_PAGEUP}, {VK_NEXT, SB_PAGEDOWN},
                {VK_HOME, SB_TOP},       {VK_END, SB_BOTTOM}};
    for (const auto& each : keys)
        if (key == UINT(each.key)) {
            tell(each.code);
            // Ends the action, as releasing the mouse would, for parents that wait for it.
            tell(SB_ENDSCROLL);
            return true;
        }
    return false;
}

LRESULT ScrollBar::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: {
        POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        // trackScrollBar is given screen coordinates, whereas the message has client ones.
        ClientToScreen(window, &point);
        // A bar outside the tab order leaves the focus where it is.
        if (has(WS_TABSTOP))
            SetFocus(window);
        if (!isGrip())
            trackScrollBar(window, SB_CTL, point);
        return 0;
    }
    case WM_MOUSEMOVE:
        return 0;
    case WM_KEYDOWN:
        if (key(UINT(wParam)))
            return 0;
        break;
    }
    return Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT scrollBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<ScrollBar>(window, message, wParam, lParam);
}

} // namespace platform
