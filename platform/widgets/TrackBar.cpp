// A thumb on a channel; places are computed along it, whichever way it runs.
#include "platform/widgets/TrackBar.h"

#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/System.h"
#include "platform/user/TabOrder.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"

#include <algorithm>
#include <vector>

namespace platform {

namespace {

// A slider that maps a value between `lowest` and `highest` to a pixel offset along its channel
// and back. Geometry is computed in two directions, along and across, and only `across` turns it
// into a horizontal or vertical box. Mouse and keys go through `moveTo`, which limits the value
// and reports whether it changed; `tell` then informs the parent by a scroll message. Changes made
// by the program also use `moveTo` but send nothing.
class TrackBar : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool vertical() const { return has(TBS_VERT); }
    // At least 1, because `offsetOf` divides by it even when both ends are equal. The difference
    // of two ints may not fit an int, hence the 64 bits.
    int64_t range() const { return std::max<int64_t>(1, int64_t(highest) - lowest); }
    // A fifth of the range, but never 0: a range of 100 gives 20, a range of 3 gives 1.
    int page() const { return std::max(1, int(range() / 5)); }

    // Along the channel, from its beginning.
    int length() const { return std::max(1, (vertical() ? height(client()) : width(client())) - 2 * margin); }
    // With a range of 0 to 100 on 200 pixels, the value 25 lies at 25 * 200 / 100 = 50.
    int offsetOf(int value) const { return int((value - int64_t(lowest)) * length() / range()); }
    int valueAt(POINT point) const;
    RECT across(int from, int to, int begin, int end) const; // a box from its two directions
    RECT thumb() const;
    RECT channel() const;
    std::vector<int> ticks() const;
    void paint(HDC context) override;

    bool moveTo(int64_t value);
    void tell(int code);
    bool key(UINT key);

    const int thumbWidth = onThisScreen(11), channelWidth = onThisScreen(4), tickLength = onThisScreen(4),
              margin = onThisScreen(8);
    int lowest = 0;
    int highest = 100;
    int position = 0;
    int frequency = 1;
    bool dragging = false;
    int grip = 0;       // between the pointer and the thumb's middle
    WPARAM heldKey = 0; // one that moves the thumb
};

// `from` and `to` count from the channel's beginning, so the margin is added here; `begin` and
// `end` are already client coordinates. With a margin of 8, across(0, 200, 10, 14) is {8, 10, 208,
// 14} horizontally and {10, 8, 14, 208} vertically.
RECT TrackBar::across(int from, int to, int begin, int end) const {
    return vertical() ? RECT{begin, margin + from, end, margin + to}
                      : RECT{margin + from, begin, margin + to, end};
}

RECT TrackBar::channel() const {
    const RECT area = client();
    const int depth = vertical() ? width(area) : height(area);
    // Ticks on one side take room there, and the channel is centred in the rest. With a depth of
    // 30 and ticks and channel of 4 each, room is 24 and the channel starts at 10, or at 16 with
    // the ticks above.
    const int room = has(TBS_NOTICKS) || has(TBS_BOTH) ? depth : depth - tickLength - 2;
    const int start = (room - channelWidth) / 2 + (has(TBS_TOP) && !has(TBS_NOTICKS) ? tickLength + 2 : 0);
    return across(0, length(), start, start + channelWidth);
}

RECT TrackBar::thumb() const {
    const RECT slot = channel();
    const int middle = vertical() ? (slot.left + slot.right) / 2 : (slot.top + slot.bottom) / 2;
    const int at = offsetOf(position), half = onThisScreen(9);
    // The odd extra pixel keeps the thumb symmetrical about the channel's middle.
    return across(at - thumbWidth / 2, at - thumbWidth / 2 + thumbWidth, middle - half, middle + half + 1);
}

int TrackBar::valueAt(POINT point) const {
    const int64_t along = (vertical() ? point.y : point.x) - margin;
    // Doubling, adding 1 and halving rounds to the nearest value. With a range of 100 on 200
    // pixels, offset 51 is 25.5 and gives (51 + 1) / 2 = 26. Points beyond the channel yield its
    // end values.
    return int(std::clamp<int64_t>(lowest + (along * range() * 2 / length() + 1) / 2, lowest, highest));
}

// The two ends are always there. Those between need at least about 3 pixels each: for a range of
// 100 on 200 pixels, frequency 1 would take 300 and is left out, while 2 takes 150. The 64-bit
// counter can't overflow near the largest int.
std::vector<int> TrackBar::ticks() const {
    std::vector<int> values{lowest, highest};
    // Never closer than the user can tell apart.
    if (has(TBS_AUTOTICKS) && frequency > 0 && range() / frequency * 3 <= length())
        for (int64_t value = int64_t(lowest) + frequency; value < highest; value += frequency)
            values.push_back(int(value));
    return values;
}

void TrackBar::paint(HDC context) {
    const RECT area = client();
    paintBackground(context, area, WM_CTLCOLORSTATIC);
    const COLORREF face = GetSysColor(COLOR_3DFACE), shadow = GetSysColor(COLOR_3DSHADOW);
    const RECT slot = channel(), knob = thumb();
    fill(context, slot, mixed(face, shadow, 70));
    fill(context, inflated(slot, -1, -1), mixed(face, GetSysColor(COLOR_WINDOW), 60));
    if (!has(TBS_NOTICKS))
        for (const int value : ticks()) {
            const int at = offsetOf(value);
            // The thumb's edges across the channel don't depend on its position, so they give all
            // ticks a common line.
            const int below = vertical() ? knob.right + 1 : knob.bottom + 1,
                      above = vertical() ? knob.left : knob.top;
            if (!has(TBS_TOP) || has(TBS_BOTH))
                fill(context, across(at, at + 1, below, below + tickLength), shadow);
            if (has(TBS_TOP) || has(TBS_BOTH))
                fill(context, across(at, at + 1, above - 1 - tickLength, above - 1), shadow);
        }
    if (!has(TBS_NOTHUMB)) {
        RECT box = knob;
        DrawFrameControl(context, &box, DFC_BUTTON,
                         DFCS_BUTTONPUSH | (enabled() ? 0 : DFCS_INACTIVE) |
                             (dragging ? DFCS_PUSHED
                              : hot()  ? DFCS_HOT
                                       : 0));
    }
    if (focused())
        DrawFocusRect(context, &area);
}

// ---- moving ---------------------------------------------------------------------------------------------

bool TrackBar::moveTo(int64_t value) {
    // The program can set one end before the other, leaving `highest` below `lowest` for a while.
    // The inner `max` keeps the bounds valid for `std::clamp`, and the position becomes `lowest`.
    const int to = int(std::clamp<int64_t>(value, lowest, std::max(lowest, highest)));
    const bool moved = to != position;
    position = to;
    if (moved)
        redraw();
    return moved;
}

// The position travels only with the two thumb codes, and only its low 16 bits fit: 70000 arrives
// as 4464. TBM_GETPOS returns it whole.
void TrackBar::tell(int code) {
    const bool thumbCode = code == TB_THUMBTRACK || code == TB_THUMBPOSITION;
    SendMessageW(parent(), vertical() ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(code, thumbCode ? position : 0),
                 reinterpret_cast<LPARAM>(window));
}

bool TrackBar::key(UINT key) {
    // The targets are 64-bit so that a step from the largest or smallest int doesn't overflow
    // before `moveTo` limits it.
    const struct {
        int key, code;
        int64_t to;
    } keys[] = {{VK_LEFT, TB_LINEUP, int64_t(position) - 1},
                {VK_UP, TB_LINEUP, int64_t(position) - 1},
                {VK_RIGHT, TB_LINEDOWN, int64_t(position) + 1},
                {VK_DOWN, TB_LINEDOWN, int64_t(position) + 1},
                {VK_PRIOR, TB_PAGEUP, int64_t(position) - page()},
                {VK_NEXT, TB_PAGEDOWN, int64_t(position) + page()},
                {VK_HOME, TB_TOP, lowest},
                {VK_END, TB_BOTTOM, highest}};
    for (const auto& each : keys)
        if (key == UINT(each.key)) {
            if (moveTo(each.to))
                tell(each.code);
            // The key counts as handled even at the end of the range, where nothing moves and
            // nothing is told.
            return true;
        }
    return false;
}

// ---- messages -------------------------------------------------------------------------------------------

LRESULT TrackBar::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    const int along = vertical() ? point.y : point.x;
    switch (message) {
    case WM_GETDLGCODE:
        // Without this a dialog would use the arrow keys to move the focus.
        return DLGC_WANTARROWS;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: {
        SetFocus(window);
        const RECT knob = thumb();
        const int middle = margin + offsetOf(position);
        if (PtInRect(&knob, point)) {
            dragging = true;
            // Subtracted again on each move, so the thumb doesn't jump to the pointer. Pressed at
            // 63 with the middle at 60, grip is 3; a move to 83 then sets the value for 80.
            grip = along - middle;
            SetCapture(window);
            redraw();
        } else {
            // A press beside the thumb moves it one page towards the pointer, not directly there.
            const bool back = along < middle;
            if (moveTo(int64_t(position) + (back ? -page() : page())))
                tell(back ? TB_PAGEUP : TB_PAGEDOWN);
            tell(TB_ENDTRACK);
        }
        return 0;
    }
    case WM_MOUSEMOVE:
        if (dragging &&
            moveTo(valueAt({point.x - (vertical() ? 0 : grip), point.y - (vertical() ? grip : 0)})))
            tell(TB_THUMBTRACK);
        break;
    case WM_LBUTTONUP:
        if (dragging) {
            // Sends WM_CAPTURECHANGED at once, which clears `dragging`. A drag that loses the
            // capture to another window ends the same way, but without the two messages below.
            ReleaseCapture();
            tell(TB_THUMBPOSITION);
            tell(TB_ENDTRACK);
        }
        return 0;
    case WM_CAPTURECHANGED:
        dragging = false;
        redraw();
        return 0;
    case WM_KEYDOWN:
        if (!key(UINT(wParam)))
            break;
        heldKey = wParam;
        return 0;
    case WM_KEYUP: // also of a key that was pressed elsewhere, such as the Tab that led here
        if (wParam == heldKey) {
            heldKey = 0;
            tell(TB_ENDTRACK);
        }
        return 0;

    case TBM_GETPOS:
        return position;
    case TBM_SETPOS:
        return moveTo(int(lParam)), 0;
    case TBM_GETRANGEMIN:
        return lowest;
    case TBM_GETRANGEMAX:
        return highest;
    case TBM_SETRANGE:
    case TBM_SETRANGEMIN:
    case TBM_SETRANGEMAX:
        // TBM_SETRANGE packs both ends as signed 16-bit numbers; the single messages carry a full
        // int.
        if (message == TBM_SETRANGE)
            lowest = GET_X_LPARAM(lParam), highest = GET_Y_LPARAM(lParam);
        else
            (message == TBM_SETRANGEMIN ? lowest : highest) = int(lParam);
        // Brings the position into the new range. The redraw below is still needed, since an
        // unchanged position may now lie elsewhere on the channel.
        moveTo(position);
        redraw();
        return 0;
    case TBM_SETTICFREQ:
        frequency = int(wParam);
        redraw();
        return 0;
    }
    return Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT trackBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<TrackBar>(window, message, wParam, lParam);
}

} // namespace platform
