// The arrows ask their parent before each step and write the number into their buddy.
#include "platform/widgets/UpDown.h"

#include "platform/core/Text.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/ScrollBar.h"
#include "platform/user/System.h"
#include "platform/user/Timer.h"
#include "platform/user/WindowProperties.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

constexpr UINT_PTR repeatTimer = 1;
constexpr UINT firstRepeat = 400, nextRepeat = 60;

class UpDown : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    enum class Arrow { None, More, Less };
    RECT placeOf(Arrow arrow) const;
    Arrow hit(POINT point) const;
    void paint(HDC context) override;

    void setBuddy(HWND window);
    void alignToBuddy();
    void readBuddy();
    void moveTo(int to);
    void step(Arrow arrow);

    HWND buddy = nullptr;
    ProcedureLayer buddyKeys;
    int lower = 100; // where Less leads to; may be the greater number
    int upper = 0;
    int position = 0;
    Arrow held = Arrow::None;
    Arrow hovered = Arrow::None;
};

RECT UpDown::placeOf(Arrow arrow) const {
    RECT area = client();
    if (has(UDS_HORZ))
        (arrow == Arrow::More ? area.left : area.right) = (area.left + area.right) / 2;
    else
        (arrow == Arrow::More ? area.bottom : area.top) = (area.top + area.bottom) / 2;
    return area;
}

UpDown::Arrow UpDown::hit(POINT point) const {
    for (const Arrow arrow : {Arrow::More, Arrow::Less})
        if (const RECT place = placeOf(arrow); PtInRect(&place, point))
            return arrow;
    return Arrow::None;
}

void UpDown::paint(HDC context) {
    const RECT area = client();
    fill(context, area, GetSysColor(COLOR_3DFACE));
    for (const Arrow arrow : {Arrow::More, Arrow::Less}) {
        RECT place = placeOf(arrow);
        const bool more = arrow == Arrow::More;
        const UINT direction = has(UDS_HORZ) ? (more ? DFCS_SCROLLRIGHT : DFCS_SCROLLLEFT)
                                             : (more ? DFCS_SCROLLUP : DFCS_SCROLLDOWN);
        DrawFrameControl(context, &place, DFC_SCROLL,
                         direction | (enabled() ? 0 : DFCS_INACTIVE) |
                             (held == arrow               ? DFCS_PUSHED
                              : hot() && hovered == arrow ? DFCS_HOT
                                                          : 0));
    }
    frame(context, area, GetSysColor(COLOR_3DSHADOW));
}

// ---- the buddy ------------------------------------------------------------------------------------------

void UpDown::setBuddy(HWND wanted) {
    buddyKeys.leave();
    buddy = wanted;
    if (!buddy)
        return;
    if (has(UDS_ARROWKEYS))
        buddyKeys.enter(
            buddy,
            [](void* object, HWND, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
                auto& arrows = *static_cast<UpDown*>(object);
                if (message == WM_KEYDOWN && (wParam == VK_UP || wParam == VK_DOWN)) {
                    arrows.step(wParam == VK_UP ? Arrow::More : Arrow::Less);
                    return 0;
                }
                return arrows.buddyKeys.next(message, wParam, lParam);
            },
            this);
    alignToBuddy();
}

// Takes its width from the side of the buddy.
void UpDown::alignToBuddy() {
    if (!(style() & (UDS_ALIGNLEFT | UDS_ALIGNRIGHT)) || !buddy)
        return;
    const int wide = onThisScreen(16);
    RECT field;
    GetWindowRect(buddy, &field);
    MapWindowPoints(nullptr, parent(), reinterpret_cast<POINT*>(&field), 2);
    const bool left = has(UDS_ALIGNLEFT);
    MoveWindow(buddy, field.left + (left ? wide : 0), field.top, width(field) - wide, height(field), TRUE);
    MoveWindow(window, left ? field.left : field.right - wide, field.top, wide, height(field), TRUE);
}

void UpDown::readBuddy() {
    if (!has(UDS_SETBUDDYINT) || !buddy)
        return;
    std::u16string text = windowText(buddy);
    std::erase(text, u',');
    if (const auto number = readInteger(text))
        position = int(std::clamp<int64_t>(*number, std::min(lower, upper), std::max(lower, upper)));
}

void UpDown::moveTo(int to) {
    const int least = std::min(lower, upper), most = std::max(lower, upper);
    if (has(UDS_WRAP) && (to < least || to > most))
        to = to < least ? most : least;
    position = std::clamp(to, least, most);
    if (!has(UDS_SETBUDDYINT) || !buddy)
        return;
    std::u16string text = format(u"%d", {position});
    if (!has(UDS_NOTHOUSANDS))
        for (int at = int(text.size()) - 3; at > (position < 0 ? 1 : 0); at -= 3)
            text.insert(size_t(at), 1, u',');
    SetWindowTextW(buddy, text.c_str());
}

void UpDown::step(Arrow arrow) {
    if (arrow == Arrow::None || !enabled())
        return;
    readBuddy();
    NMUPDOWN record{};
    record.iPos = position;
    record.iDelta = (arrow == Arrow::More) == (upper >= lower) ? 1 : -1;
    if (notify(UDN_DELTAPOS, record) || !IsWindow(window))
        return;
    moveTo(position + record.iDelta);
    const UINT message = has(UDS_HORZ) ? WM_HSCROLL : WM_VSCROLL;
    SendMessageW(parent(), message, MAKEWPARAM(SB_THUMBPOSITION, position), reinterpret_cast<LPARAM>(window));
}

// ---- messages -------------------------------------------------------------------------------------------

LRESULT UpDown::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_CREATE:
        if (has(UDS_AUTOBUDDY)) // the control before it
            setBuddy(GetWindow(window, GW_HWNDPREV));
        return 0;
    case WM_DESTROY:
        buddyKeys.leave();
        break;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (buddy)
            SetFocus(buddy);
        held = hit(point);
        SetCapture(window);
        SetTimer(window, repeatTimer, firstRepeat, nullptr);
        redraw();
        step(held);
        return 0;
    case WM_TIMER:
        SetTimer(window, repeatTimer, nextRepeat, nullptr);
        if (held == hovered)
            step(held);
        return 0;
    case WM_MOUSEMOVE:
        if (const Arrow now = hit(point); now != hovered) {
            hovered = now;
            redraw();
        }
        break;
    case WM_LBUTTONUP:
        if (GetCapture() == window)
            ReleaseCapture();
        return 0;
    case WM_CAPTURECHANGED:
        KillTimer(window, repeatTimer);
        held = Arrow::None;
        redraw();
        return 0;

    case UDM_GETBUDDY:
        return reinterpret_cast<LRESULT>(buddy);
    case UDM_SETRANGE: // the upper end in the low word
        upper = GET_X_LPARAM(lParam);
        lower = GET_Y_LPARAM(lParam);
        return 0;
    case UDM_SETRANGE32:
        lower = int(wParam);
        upper = int(lParam);
        return 0;
    case UDM_SETPOS: {
        const int former = position;
        moveTo(std::clamp(GET_X_LPARAM(lParam), std::min(lower, upper), std::max(lower, upper)));
        return former;
    }
    case UDM_GETPOS:
        readBuddy();
        return MAKELRESULT(position, 0);
    }
    return Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT upDownProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<UpDown>(window, message, wParam, lParam);
}

} // namespace platform
