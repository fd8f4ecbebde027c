// Keeps a position within its range and the window's bar in step with it.
#include "platform/widgets/Scroller.h"

#include "platform/core/Machine.h"
#include "platform/user/Input.h"
#include "platform/user/ScrollBar.h"

#include <algorithm>

namespace platform {

// Holds a position between 0 and last(), and tells the window's bar about each change. A control
// calls resize when its content or size changes, and passes scroll and wheel messages on; these
// end in moveTo, which clamps and returns the distance really moved, so the control knows how far
// to shift its picture.
void Scroller::resize(int newTotal, int newPage, bool hasBar, bool greyed) {
    total = std::max(newTotal, 0);
    shown = std::max(newPage, 0);
    at = std::clamp(at, 0, last());
    // After a bar has been in use, one call without it still goes on, to take it away.
    if (!hasBar && !withBar)
        return;
    // Stored before SetScrollInfo, which can send WM_SIZE and so lead back into this method.
    withBar = hasBar;
    SCROLLINFO info{sizeof info,
                    SIF_RANGE | SIF_PAGE | SIF_POS | (greyed ? SIF_DISABLENOSCROLL : 0),
                    0,
                    std::max(total - 1, 0),
                    UINT(shown),
                    at,
                    0};
    // A page that covers the whole range makes the bar disappear, or grey with
    // SIF_DISABLENOSCROLL.
    if (!hasBar || total <= shown)
        info.nMax = 0, info.nPage = 1;
    SetScrollInfo(window, bar, &info, TRUE);
}

int Scroller::moveTo(int position) {
    const int former = at;
    at = std::clamp(position, 0, last());
    if (at != former && withBar)
        SetScrollPos(window, bar, at, TRUE);
    return at - former;
}

int Scroller::reveal(int first, int lastOne) {
    // Also when the rows don't fit on a page: the first then goes to the top.
    if (first < at || lastOne - first >= shown)
        return moveTo(first);
    // With 5 rows shown from 0, revealing row 7 moves to 3, so that 3 to 7 are visible.
    return lastOne >= at + shown ? moveTo(lastOne - shown + 1) : 0;
}

int Scroller::scroll(WPARAM wParam, int line) {
    switch (LOWORD(wParam)) {
    case SB_LINEUP:
        return moveBy(-line);
    case SB_LINEDOWN:
        return moveBy(line);
    case SB_PAGEUP:
        // One line stays in view, 10 shown moving by 9, but it moves at least a line.
        return moveBy(-std::max(shown - line, line));
    case SB_PAGEDOWN:
        return moveBy(std::max(shown - line, line));
    case SB_TOP:
        return moveTo(0);
    case SB_BOTTOM:
        return moveTo(last());
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: {
        SCROLLINFO info{sizeof info, SIF_TRACKPOS, 0, 0, 0, 0, 0}; // all 32 bits of it
        GetScrollInfo(window, bar, &info);
        return moveTo(info.nTrackPos);
    }
    }
    return 0;
}

int Scroller::wheel(WPARAM wParam, int line) {
    // Fine wheels send parts of a notch. At 3 lines, a turn of 60 adds 180: one line now, 60 kept
    // for later.
    turned += int16_t(HIWORD(wParam)) * int(std::min(machine().wheelLines, 100u));
    const int lines = turned / WHEEL_DELTA;
    turned -= lines * WHEEL_DELTA;
    return moveBy(-lines * line);
}

} // namespace platform
