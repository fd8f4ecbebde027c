// A bar that is filled in part.
#include "platform/widgets/ProgressBar.h"

#include "platform/gdi/ImageList.h"
#include "platform/user/Drawing.h"
#include "platform/user/System.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

// Draws a bar filled in proportion to position, which handle() sets by message and moveTo() keeps
// between lowest and highest, also when the range changes.
class ProgressBar : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void paint(HDC context) override;
    // Answers with the former position. In a range of 0 to 100, 150 becomes 100.
    int moveTo(int64_t to) {
        const int former = std::exchange(position, int(std::clamp<int64_t>(to, lowest, highest)));
        if (former != position)
            redraw();
        return former;
    }
    LRESULT setRange(int low, int high) {
        // Has to be taken before the limits change; it holds only the low 16 bits of each.
        const LRESULT former = MAKELRESULT(lowest, highest);
        lowest = low;
        highest = std::max(low, high);
        // Brings the position into the new range. The redraw after it is still needed, as an
        // unchanged position can now fill another share of the bar.
        moveTo(position);
        redraw();
        return former;
    }

    int lowest = 0;
    int highest = 100;
    int position = 0;
};

void ProgressBar::paint(HDC context) {
    const RECT area = client();
    const COLORREF face = GetSysColor(COLOR_3DFACE), shadow = GetSysColor(COLOR_3DSHADOW);
    fill(context, area, mixed(face, GetSysColor(COLOR_WINDOW), 50));
    frame(context, area, mixed(face, shadow, 70));
    RECT done = inflated(area, -1, -1);
    // In 64 bits, as the distance between two int limits can overflow an int; at least 1, so that
    // an empty range doesn't divide by zero. Position 50 of 0 to 200 fills 30 of 120 pixels.
    const int64_t part = int64_t(position) - lowest, whole = std::max<int64_t>(1, int64_t(highest) - lowest);
    if (has(PBS_VERTICAL))
        done.top = done.bottom - int(height(done) * part / whole);
    else
        done.right = done.left + int(width(done) * part / whole);
    fill(context, done, GetSysColor(COLOR_HIGHLIGHT));
}

LRESULT ProgressBar::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_MOUSEMOVE:
        return 0;
    case PBM_SETRANGE:
        return setRange(LOWORD(uint64_t(lParam)), HIWORD(uint64_t(lParam)));
    case PBM_SETRANGE32:
        return setRange(int(wParam), int(lParam));
    case PBM_SETPOS:
        return moveTo(int(wParam));
    case PBM_GETPOS:
        return position;
    }
    return Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT progressBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<ProgressBar>(window, message, wParam, lParam);
}

} // namespace platform
