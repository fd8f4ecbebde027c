/*
 * Works out where a window of a given size belongs and moves it there. Top-level windows are
 * centred over another window or the work area and then pushed back inside the work area. Child
 * windows are centred in their parent's client coordinates instead and are not held to the work
 * area.
 */
#include "platform/user/ScreenPlace.h"

#include "platform/core/Machine.h"
#include "platform/user/Window.h"

#include <algorithm>

namespace platform {

static POINT centredIn(const RECT& area, SIZE size) {
    return {(area.left + area.right - size.cx) / 2, (area.top + area.bottom - size.cy) / 2};
}

// In an area from 0 to 800 a window 300 wide wanted at 700 goes to 500. The maximum is taken last,
// so a window larger than the area keeps its left and top edges visible.
POINT onScreen(POINT corner, SIZE size) {
    const RECT& area = machine().workArea;
    return {std::max(area.left, std::min(corner.x, area.right - size.cx)),
            std::max(area.top, std::min(corner.y, area.bottom - size.cy))};
}

POINT centredPlace(HWND over, SIZE size) {
    RECT around = machine().workArea;
    if (over && IsWindowVisible(over))
        GetWindowRect(over, &around);
    return onScreen(centredIn(around, size), size);
}

void fitDialog(HWND dialog, SIZE client, HWND owner) {
    RECT frame{0, 0, client.cx, client.cy};
    // The frame is derived from the styles the dialog has now, without a menu, so these must be
    // set beforehand.
    AdjustWindowRectEx(&frame, DWORD(GetWindowLongW(dialog, GWL_STYLE)), FALSE,
                       DWORD(GetWindowLongW(dialog, GWL_EXSTYLE)));
    const SIZE size{frame.right - frame.left, frame.bottom - frame.top};
    const POINT place = centredPlace(owner ? GetAncestor(owner, GA_ROOT) : nullptr, size);
    SetWindowPos(dialog, nullptr, place.x, place.y, size.cx, size.cy, SWP_NOZORDER | SWP_NOACTIVATE);
}

BOOL centreWindow(HWND window, HWND over) {
    RECT place;
    if (!GetWindowRect(window, &place))
        return FALSE;
    const SIZE size{place.right - place.left, place.bottom - place.top};
    POINT corner;
    if (GetWindowLongW(window, GWL_STYLE) & LONG(WS_CHILD)) {
        const HWND parent = GetParent(window);
        RECT room;
        GetClientRect(over ? over : parent, &room);
        // A child is placed in its parent's client coordinates, so the rectangle of `over` is
        // converted to them first.
        if (over)
            MapWindowPoints(over, parent, reinterpret_cast<POINT*>(&room), 2);
        corner = centredIn(room, size);
    } else {
        corner = centredPlace(over ? over : GetWindow(window, GW_OWNER), size);
    }
    return SetWindowPos(window, nullptr, corner.x, corner.y, 0, 0,
                        SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

} // namespace platform
