/*
 * Keeps the range, page and position of scroll bars, draws them and follows the mouse on them,
 * both for bars in a window's frame and for scroll bar controls. Drawing and hit testing take
 * their geometry from the same Measures, so they agree on where each part lies. A press marks its
 * part in the window's ScrollState and sends scroll messages while trackMouse runs. It never
 * changes the position itself: the program that receives the messages does that, through
 * SetScrollInfo or SetScrollPos.
 */
#include "platform/user/ScrollBar.h"

#include "platform/core/Machine.h"
#include "platform/gdi/Draw.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/Painting.h"
#include "platform/user/Queue.h"
#include "platform/user/System.h"
#include "platform/user/Timer.h"
#include "platform/user/Window.h"
#include "platform/user/WindowFrame.h"

#include <utility>

namespace platform {

namespace {

int shortestThumb() { return onThisScreen(8); }
constexpr UINT firstRepeat = 300, nextRepeat = 50; // while a button of the bar is held
constexpr DWORD verticalControl = 1;               // style of a scroll bar control

// The last position still shows a full page: a range of 0 to 99 with page 10 ends at 90, and page
// 0 counts as 1 and ends at 99. The sum is done in 64 bits, since a wide range would overflow an
// int, and the result is never below the minimum.
int lastPosition(const ScrollState& state) {
    return int(std::max<int64_t>(state.minimum, int64_t(state.maximum) - std::max(state.page, 1u) + 1));
}
bool canScroll(const ScrollState& state) { return lastPosition(state) > state.minimum; }
// During a drag the thumb follows the pointer through `track`, whether or not the program has
// taken over the new position.
int thumbPosition(const ScrollState& state) {
    return state.pressed == ScrollPart::Thumb ? state.track : state.position;
}

// Along the bar, from its beginning.
struct Measures {
    // `length` is made up of two arrows and the room between them. `start` counts from the bar's
    // beginning, arrow included, and `thumb` is 0 when there is none.
    int length, arrow, room, thumb, start;

    // On a bar too short for two full arrows each gets half of it. Example: length 200, thickness
    // 16, range 0 to 99, page 10 and position 45 give arrows of 16, a room of 168, a thumb of 168
    // * 10 / 100 = 16 (unless the shortest thumb is longer) and a start of 16 + 152 * 45 / 90 =
    // 92.
    Measures(const ScrollState& state, int length, int thickness)
        : length(length), arrow(std::min(thickness, length / 2)), room(length - 2 * arrow), thumb(0),
          start(arrow) {
        // Leaves the bar without a thumb. It also guards the division below, because canScroll
        // makes sure that the last position lies above the minimum.
        if (!state.enabled || !canScroll(state))
            return;
        const int64_t range = int64_t(state.maximum) - state.minimum + 1;
        // The thumb takes the share of the room that the page has of the range. Without a page it
        // is as long as the bar is thick.
        thumb = state.page ? std::max(shortestThumb(), int(room * int64_t(state.page) / range)) : thickness;
        if (thumb > room)
            thumb = 0;
        start +=
            MulDiv(room - thumb, thumbPosition(state) - state.minimum, lastPosition(state) - state.minimum);
    }
    // The reverse of the calculation of `start`: in the example above a start of 92 is 76 of 152
    // pixels and gives position 45 again. Places beyond the track are clamped to its ends, and the
    // divisor is at least 1 for a thumb that fills the room.
    int positionAt(const ScrollState& state, int wantedStart) const {
        const int way = std::clamp(wantedStart - arrow, 0, room - thumb);
        return state.minimum + MulDiv(lastPosition(state) - state.minimum, way, std::max(1, room - thumb));
    }
};
Measures measure(const ScrollState& state, const RECT& bar, bool vertical) {
    const int width = bar.right - bar.left, height = bar.bottom - bar.top;
    return Measures(state, vertical ? height : width, vertical ? width : height);
}

bool isVertical(const Window& window, int bar) {
    return bar == SB_CTL ? (window.style & verticalControl) != 0 : bar == SB_VERT;
}

// Checks the bar number before it is used as an index, so SB_BOTH finds nothing. The pointer leads
// into the window and is good only while the caller holds it.
ScrollState* findState(const std::shared_ptr<Window>& window, int bar) {
    return window && bar >= SB_HORZ && bar <= SB_CTL ? &window->scroll[bar] : nullptr;
}

// A control is only invalidated and gets painted later. A bar in the frame is drawn at once
// through the window's own context, whose origin fits the rectangle's.
void redrawBar(Window& window, int bar) {
    if (bar == SB_CTL) {
        InvalidateRect(window.handle, nullptr, FALSE);
        return;
    }
    const RECT rectangle = scrollBarRectangle(window, bar);
    if (IsRectEmpty(&rectangle) || !isDrawn(window))
        return;
    const HDC context = GetWindowDC(window.handle);
    drawScrollBar(context, window.scroll[bar], rectangle, isVertical(window, bar));
    ReleaseDC(window.handle, context);
}

// Does nothing unless the style really changes. Otherwise SWP_FRAMECHANGED has the frame worked
// out anew, which can run the program's handlers, so callers must check afterwards that the window
// is alive.
void showBars(Window& window, DWORD bars, bool show) {
    const DWORD style = show ? window.style | bars : window.style & ~bars;
    if (style == window.style)
        return;
    window.style = style;
    SetWindowPos(window.handle, nullptr, 0, 0, 0, 0,
                 SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

// The order matters: the page is limited by the corrected maximum, and the position by both. With
// a range of 0 to 99 a page of 200 becomes 100, which leaves 0 as the only position.
void clamp(ScrollState& state) {
    state.maximum = std::max(state.minimum, state.maximum);
    state.page = UINT(std::min<int64_t>(state.page, int64_t(state.maximum) - state.minimum + 1));
    state.position = std::clamp(state.position, state.minimum, lastPosition(state));
}

} // namespace

// The five parts follow one another without gaps. Without a thumb `start` stays at the end of the
// first arrow, so PageUp is empty and PageDown takes the whole track.
RECT scrollPartRectangle(const ScrollState& state, const RECT& bar, bool vertical, ScrollPart part) {
    const Measures m = measure(state, bar, vertical);
    const int thumbEnd = m.start + m.thumb, trackEnd = m.length - m.arrow;
    int from = 0, to = 0;
    switch (part) {
    case ScrollPart::None:
        break;
    case ScrollPart::LineUp:
        to = m.arrow;
        break;
    case ScrollPart::PageUp:
        from = m.arrow, to = m.start;
        break;
    case ScrollPart::Thumb:
        from = m.start, to = thumbEnd;
        break;
    case ScrollPart::PageDown:
        from = thumbEnd, to = trackEnd;
        break;
    case ScrollPart::LineDown:
        from = trackEnd, to = m.length;
        break;
    }
    return vertical ? RECT{bar.left, bar.top + from, bar.right, bar.top + to}
                    : RECT{bar.left + from, bar.top, bar.left + to, bar.bottom};
}

// PtInRect leaves out the right and bottom edges, so a point on a border belongs to one part only.
ScrollPart scrollPartAt(const ScrollState& state, const RECT& bar, bool vertical, POINT point) {
    using enum ScrollPart;
    for (const ScrollPart part : {LineUp, LineDown, Thumb, PageUp, PageDown}) {
        const RECT rectangle = scrollPartRectangle(state, bar, vertical, part);
        if (PtInRect(&rectangle, point))
            return part;
    }
    return None;
}

void drawScrollBar(HDC context, const ScrollState& state, const RECT& bar, bool vertical) {
    const auto rectangle = [&](ScrollPart part) { return scrollPartRectangle(state, bar, vertical, part); };
    const UINT inactive = state.enabled && canScroll(state) ? 0 : DFCS_INACTIVE;
    const auto arrow = [&](ScrollPart part, UINT look) {
        RECT button = rectangle(part);
        DrawFrameControl(context, &button, DFC_SCROLL,
                         look | inactive | (state.pressed == part ? DFCS_PUSHED : 0));
    };
    arrow(ScrollPart::LineUp, vertical ? DFCS_SCROLLUP : DFCS_SCROLLLEFT);
    arrow(ScrollPart::LineDown, vertical ? DFCS_SCROLLDOWN : DFCS_SCROLLRIGHT);
    for (const ScrollPart part : {ScrollPart::PageUp, ScrollPart::PageDown}) {
        const RECT track = rectangle(part);
        FillRect(context, &track,
                 GetSysColorBrush(state.pressed == part ? COLOR_BTNSHADOW : COLOR_SCROLLBAR));
    }
    RECT thumb = rectangle(ScrollPart::Thumb);
    if (!IsRectEmpty(&thumb))
        DrawEdge(context, &thumb, EDGE_RAISED, BF_RECT | BF_MIDDLE);
}

namespace {

// From a press on a bar until the button is released.
class BarPress {
public:
    BarPress(const std::shared_ptr<Window>& pressed, int bar, POINT onScreen)
        : window(pressed), bar(bar), vertical(isVertical(*pressed, bar)), state(pressed->scroll[bar]),
          pointer(onScreen), part(partUnderPointer()) {}

    void run() {
        if (part == ScrollPart::None || !state.enabled || !canScroll(state))
            return;
        // `track` has to be set before the thumb is marked as pressed, because from then on
        // thumbPosition reads it; otherwise the thumb would jump to the value of an earlier drag.
        state.track = state.position;
        state.pressed = part;
        redrawBar(*window, bar);
        // Keeps the thumb under the spot where it was seized. If it starts at 92 and is pressed at
        // 100, the grip is -8, and moving the pointer to 110 asks for a start of 102.
        grip = measures().start - alongBar();
        if (part != ScrollPart::Thumb) {
            // The first step comes with the press itself, further ones from the timer. It is a
            // timer without a window, the kind that trackMouse hands to follow.
            step();
            timer = SetTimer(nullptr, 0, firstRepeat, nullptr);
        }
        trackMouse(window->handle, [this](const MSG& message) { return follow(message); });
        end();
    }

private:
    RECT place() const { return scrollBarRectangle(*window, bar); }
    Measures measures() const { return measure(state, place(), vertical); }
    POINT inWindow() const {
        const RECT whole = windowRectangle(*window);
        return {pointer.x - whole.left, pointer.y - whole.top};
    }
    int alongBar() const { return vertical ? inWindow().y : inWindow().x; }
    ScrollPart partUnderPointer() const { return scrollPartAt(state, place(), vertical, inWindow()); }

    // A control reports to its parent and names itself in lParam; a bar in the frame reports to
    // its own window with 0. The position has only 16 bits here, so 70000 arrives as 4464. A
    // receiver gets the full value from GetScrollInfo with SIF_TRACKPOS.
    void tell(int code, int position = 0) const {
        const HWND handle = window->handle;
        const bool control = bar == SB_CTL;
        SendMessageW(control ? GetParent(handle) : handle, vertical ? WM_VSCROLL : WM_HSCROLL,
                     MAKEWPARAM(uint64_t(code), uint64_t(position)),
                     control ? reinterpret_cast<LPARAM>(handle) : 0);
    }
    void step() const {
        constexpr std::pair<ScrollPart, int> codes[] = {{ScrollPart::LineUp, SB_LINEUP},
                                                        {ScrollPart::LineDown, SB_LINEDOWN},
                                                        {ScrollPart::PageUp, SB_PAGEUP},
                                                        {ScrollPart::PageDown, SB_PAGEDOWN}};
        for (const auto& [each, code] : codes)
            if (each == part)
                tell(code);
    }

    // Returning false ends trackMouse, either on release or because a handler has destroyed the
    // window.
    bool follow(const MSG& message) {
        if (message.message == WM_LBUTTONUP)
            return false;
        if (message.message == WM_TIMER && message.wParam == timer) {
            // Setting the same timer again replaces the long first delay by the short one.
            SetTimer(nullptr, timer, nextRepeat, nullptr);
            // Paging moves the thumb towards the pointer; once it is there, another part lies
            // under the pointer and the steps stop. The timer runs on, so they resume if the
            // pointer returns to the pressed part.
            if (partUnderPointer() == part) // a page stops at the pointer
                step();
        } else if (message.message == WM_MOUSEMOVE) {
            pointer = message.pt;
            if (part == ScrollPart::Thumb)
                dragThumb();
        }
        return window->alive;
    }
    // Several pixels may map to one position, so the bar is redrawn and the program told only when
    // the position differs from the last one.
    void dragThumb() {
        const int wanted = measures().positionAt(state, alongBar() + grip);
        if (std::exchange(state.track, wanted) != wanted) {
            redrawBar(*window, bar);
            tell(SB_THUMBTRACK, wanted);
        }
    }
    void end() {
        if (timer)
            KillTimer(nullptr, timer);
        // Sent while the thumb still counts as pressed, so that a handler asking for SIF_TRACKPOS
        // gets the place of release and not the old position.
        if (part == ScrollPart::Thumb && window->alive)
            tell(SB_THUMBPOSITION, state.track);
        state.pressed = ScrollPart::None;
        // Asked again, because the handler of the message above may have destroyed the window.
        if (window->alive) {
            redrawBar(*window, bar);
            tell(SB_ENDSCROLL);
        }
    }

    // Holding the window keeps `state`, a reference into it, valid even if a handler destroys the
    // window during the press.
    const std::shared_ptr<Window> window;
    const int bar;
    const bool vertical;
    ScrollState& state;
    POINT pointer; // on the screen
    // Found from all the members above, so it must stay declared after them. It remains the part
    // that was pressed, wherever the pointer goes.
    const ScrollPart part;
    int grip = 0; // from the pointer to the thumb's beginning
    UINT_PTR timer = 0;
};

} // namespace

void trackScrollBar(HWND handle, int bar, POINT onScreen) {
    const auto window = findWindow(handle);
    if (findState(window, bar))
        BarPress(window, bar, onScreen).run();
}

} // namespace platform

using namespace platform;

// Takes over only the fields named in fMask and returns the position after clamping, which may
// differ from the one asked for: 95 becomes 90 with a range of 0 to 99 and page 10.
int SetScrollInfo(HWND handle, int bar, const SCROLLINFO* info, BOOL redraw) {
    const auto window = findWindow(handle);
    ScrollState* state = findState(window, bar);
    if (!state || !info)
        return 0;
    if (info->fMask & SIF_RANGE) {
        state->minimum = info->nMin;
        state->maximum = info->nMax;
    }
    if (info->fMask & SIF_PAGE)
        state->page = info->nPage;
    if (info->fMask & SIF_POS)
        state->position = info->nPos;
    clamp(*state);
    if (info->fMask & (SIF_RANGE | SIF_PAGE)) {
        // A bar with nothing to scroll is greyed if it is a control or SIF_DISABLENOSCROLL is
        // given; otherwise it is hidden. It comes back once there is something to scroll. A
        // control passes no style bits, so showBars leaves it alone.
        const bool needed = canScroll(*state), greys = bar == SB_CTL || (info->fMask & SIF_DISABLENOSCROLL);
        state->enabled = needed || !greys;
        if (needed || !greys)
            showBars(*window, bar == SB_HORZ ? WS_HSCROLL : bar == SB_VERT ? WS_VSCROLL : 0, needed);
    }
    const int position = state->position; // a handler of the new size may have scrolled, too
    if (redraw && window->alive)
        redrawBar(*window, bar);
    return position;
}

BOOL GetScrollInfo(HWND handle, int bar, SCROLLINFO* info) {
    const auto window = findWindow(handle);
    const ScrollState* state = findState(window, bar);
    if (!state || !info)
        return FALSE;
    if (info->fMask & SIF_RANGE) {
        info->nMin = state->minimum;
        info->nMax = state->maximum;
    }
    if (info->fMask & SIF_PAGE)
        info->nPage = state->page;
    if (info->fMask & SIF_POS)
        info->nPos = state->position;
    // Outside a drag of the thumb this equals nPos.
    if (info->fMask & SIF_TRACKPOS)
        info->nTrackPos = thumbPosition(*state);
    return TRUE;
}

int SetScrollPos(HWND handle, int bar, int position, BOOL redraw) {
    // Read before the change. A result of 0 can also mean that there is no such bar.
    const int former = GetScrollPos(handle, bar);
    const SCROLLINFO info{sizeof info, SIF_POS, 0, 0, 0, position, 0};
    SetScrollInfo(handle, bar, &info, redraw);
    return former;
}

int GetScrollPos(HWND handle, int bar) {
    const auto window = findWindow(handle);
    const ScrollState* state = findState(window, bar);
    return state ? state->position : 0;
}

BOOL SetScrollRange(HWND handle, int bar, int minimum, int maximum, BOOL redraw) {
    const SCROLLINFO info{sizeof info, SIF_RANGE, minimum, maximum, 0, 0, 0};
    SetScrollInfo(handle, bar, &info, redraw);
    // Tells whether the window still exists, not whether the bar number was valid.
    return IsWindow(handle);
}

// Both pointers must be valid, because they are written even for an unknown window or bar, with 0
// in that case.
BOOL GetScrollRange(HWND handle, int bar, int* minimum, int* maximum) {
    const auto window = findWindow(handle);
    const ScrollState* state = findState(window, bar);
    *minimum = state ? state->minimum : 0;
    *maximum = state ? state->maximum : 0;
    return state != nullptr;
}

BOOL ShowScrollBar(HWND handle, int bar, BOOL show) {
    const auto window = findWindow(handle);
    if (!window)
        return FALSE;
    // A control is a window itself and is shown or hidden as one. For the others, SB_BOTH passes
    // both tests below and changes both styles at once.
    if (bar == SB_CTL)
        ShowWindow(handle, show ? SW_SHOW : SW_HIDE);
    else
        showBars(*window, (bar != SB_VERT ? WS_HSCROLL : 0) | (bar != SB_HORZ ? WS_VSCROLL : 0),
                 show != FALSE);
    return TRUE;
}
