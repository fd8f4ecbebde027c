// One window shows the tips of all its tools, after the mouse has hovered over one.
#include "platform/widgets/ToolTips.h"

#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/core/Thread.h"
#include "platform/gdi/ImageList.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/System.h"
#include "platform/user/Timer.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"

#include <algorithm>
#include <cstddef>
#include <list>
#include <map>
#include <memory>
#include <utility>

namespace platform {

namespace {

// Keeps a list of tools and shows the text of one at a time in a single pop-up window. Mouse
// messages reach `relay`, either sent by the program or taken from watched windows. It picks the
// tool under the pointer and starts a timer, whose end calls `show`; two more timers then lead to
// `hide`. Tracking by the program bypasses the mouse and the timers. `current` and `tracked` point
// into the list, so they must be cleared before their tool is erased.
constexpr UINT_PTR showTimer = 1, watchTimer = 2, hideTimer = 3;
constexpr UINT watchPeriod = 100;

// `text` holds a copy of a string that the caller passed. It stays empty for a callback, a
// resource number or a null pointer; `info.lpszText` then tells which of them it is.
struct Tool {
    TTTOOLINFOW info{};
    std::u16string text;

    bool isWindow() const { return info.uFlags & TTF_IDISHWND; }
    // With TTF_IDISHWND the tool is a whole window and `uId` carries its handle. Otherwise the
    // tool is a rectangle inside `info.hwnd`, and `uId` is just a number.
    HWND window() const { return isWindow() ? reinterpret_cast<HWND>(info.uId) : info.hwnd; }
    // On the screen.
    RECT place() const {
        // A rectangle is stored in client coordinates of `info.hwnd` and converted at each call,
        // so it follows the window when that moves. If the client area begins at (100, 200), {10,
        // 5, 30, 25} becomes {110, 205, 130, 225}.
        RECT area = info.rect;
        if (isWindow())
            GetWindowRect(window(), &area);
        else
            MapWindowPoints(info.hwnd, nullptr, reinterpret_cast<POINT*>(&area), 2);
        return area;
    }
    // A window tool also covers its child windows. A rectangle tool needs the pointer directly
    // over its own window, so a child lying on top of the rectangle hides it.
    bool contains(HWND under, POINT onScreen) const {
        const RECT area = place();
        return (under == window() || (isWindow() && IsChild(window(), under))) && IsWindowVisible(under) &&
               PtInRect(&area, onScreen);
    }
};

class ToolTips : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    using Tools = std::list<Tool>;
    Tools::iterator find(const TTTOOLINFOW& wanted);
    void add(const TTTOOLINFOW& info);
    void set(Tool& tool, const TTTOOLINFOW& info);
    void give(const Tool& tool, TTTOOLINFOW& info) const;
    void remove(Tools::iterator tool);

    void relay(const MSG& message);
    void watch(HWND target);
    std::u16string ask(Tool& tool);
    std::u16string textOf(Tool& tool);
    void show(Tool& tool, const POINT* at = nullptr);
    void hide();
    bool mouseIsOn(const Tool& tool) const;
    void paint(HDC context) override;
    LRESULT askTools(UINT message, WPARAM wParam, LPARAM lParam);

    // A list, because its elements keep their addresses while others are added or erased;
    // `current` and `tracked` depend on that.
    Tools tools;
    Tool* current = nullptr; // under the mouse, its tip shown or to be shown
    Tool* tracked = nullptr; // shown at the program's request
    POINT trackPoint{0, 0};
    std::map<HWND, std::unique_ptr<ProcedureLayer>>
        watched; // windows whose mouse messages are relayed automatically
    bool active = true;
    bool silenced = false; // after a press, until the mouse goes elsewhere
    // Tick count at which a tip last disappeared. It means nothing until `shownBefore` is set.
    DWORD hiddenAt = 0;
    bool shownBefore = false;
    // Greatest text width before lines are wrapped; a negative value keeps the text on one line.
    int widest = -1;
    // CLR_DEFAULT stands for the system colour, which is looked up at each painting and so follows
    // a change of the system's colours.
    COLORREF ground = CLR_DEFAULT;
    COLORREF textColour = CLR_DEFAULT;
};

// ---- tools ----------------------------------------------------------------------------------------------

ToolTips::Tools::iterator ToolTips::find(const TTTOOLINFOW& wanted) {
    // The window and the number together identify a tool. If two tools share both, the one added
    // first is found.
    return std::ranges::find_if(tools, [&](const Tool& tool) {
        return tool.info.hwnd == wanted.hwnd && tool.info.uId == wanted.uId;
    });
}

// Older callers don't know the last member.
void ToolTips::set(Tool& tool, const TTTOOLINFOW& info) {
    // A caller with a smaller `cbSize` has no `lParam` in its record. Reading it would go beyond
    // the caller's memory, so the former value stays.
    const LPARAM former = tool.info.lParam;
    tool.info.cbSize = info.cbSize;
    tool.info.uFlags = info.uFlags;
    tool.info.hwnd = info.hwnd;
    tool.info.uId = info.uId;
    tool.info.rect = info.rect;
    tool.info.hinst = info.hinst;
    tool.info.lpszText = info.lpszText;
    tool.info.lParam = info.cbSize >= sizeof info ? info.lParam : former;
    // Only a real string is copied. The callback mark and resource numbers are values disguised as
    // pointers and must not be read through.
    const bool ownText =
        info.lpszText && info.lpszText != LPSTR_TEXTCALLBACKW && !IS_INTRESOURCE(info.lpszText);
    tool.text = ownText ? info.lpszText : u"";
}

// Fills the caller's record. A stored string is copied into the caller's buffer, which must have
// room for 80 characters including the final null; longer texts are cut. Without a stored string
// the caller gets back the callback mark, resource number or null pointer itself.
void ToolTips::give(const Tool& tool, TTTOOLINFOW& info) const {
    const LPWSTR buffer = info.lpszText;
    info.uFlags = tool.info.uFlags;
    info.hwnd = tool.info.hwnd;
    info.uId = tool.info.uId;
    info.rect = tool.info.rect;
    info.hinst = tool.info.hinst;
    if (info.cbSize >= sizeof info)
        info.lParam = tool.info.lParam;
    if (buffer && buffer != LPSTR_TEXTCALLBACKW && !tool.text.empty())
        lstrcpynW(buffer, tool.text.c_str(), 80);
    else if (tool.text.empty())
        info.lpszText = tool.info.lpszText;
}

void ToolTips::add(const TTTOOLINFOW& info) {
    set(tools.emplace_back(), info);
    if (info.uFlags & TTF_SUBCLASS)
        watch(tools.back().window());
}

// Does nothing for the end iterator, so the result of `find` can be passed on unchecked.
void ToolTips::remove(Tools::iterator tool) {
    if (tool == tools.end())
        return;
    // Hiding and clearing come before the erasing, since both pointers would otherwise refer to a
    // destroyed tool.
    if (current == &*tool || tracked == &*tool) {
        hide();
        current = tracked = nullptr;
    }
    // Read before `erase`, which makes the iterator invalid.
    const HWND target = tool->window();
    tools.erase(tool);
    // Several tools can lie in one window and share its layer. The window stays watched until the
    // last tool with TTF_SUBCLASS there is gone.
    if (std::ranges::none_of(tools, [&](const Tool& other) {
            return other.window() == target && other.info.uFlags & TTF_SUBCLASS;
        }))
        watched.erase(target);
}

void ToolTips::watch(HWND target) {
    // Creates an empty entry for a window not seen before. A filled one means that the window is
    // already watched, and a second layer would relay each message twice.
    auto& layer = watched[target];
    if (layer)
        return;
    layer = std::make_unique<ProcedureLayer>();
    // The lambda captures nothing, so that it can serve as a plain function; the object comes in
    // through the pointer given to `enter`.
    const BoundProcedure see = [](void* object, HWND seen, UINT message, WPARAM wParam,
                                  LPARAM lParam) -> LRESULT {
        auto& tips = *static_cast<ToolTips*>(object);
        // Fetched before relaying: `relay` can hide a tip and so notify the program, which may
        // respond by removing the tool and with it this layer.
        const WNDPROC next = tips.watched.at(seen)->below();
        if (isMouseMessage(message)) {
            MSG relayed{seen, message, wParam, lParam, 0, {}};
            tips.relay(relayed);
        }
        // The window gets its message in any case; watching never swallows one.
        return CallWindowProcW(next, seen, message, wParam, lParam);
    };
    layer->enter(target, see, this);
}

// ---- texts ----------------------------------------------------------------------------------------------

// Sends the wide request to the parent, and the 8-bit one if that gives nothing.
std::u16string ToolTips::ask(Tool& tool) {
    // Works for both record types. The text pointer first refers to the record's own buffer, so
    // the receiver can write there, point to another string, or name a string resource.
    const auto send = [&](auto& record, UINT code) {
        record.hdr = {window, tool.info.uId, code};
        record.lpszText = record.szText;
        record.uFlags = tool.info.uFlags;
        record.lParam = tool.info.lParam;
        SendMessageW(tool.info.hwnd, WM_NOTIFY, tool.info.uId, reinterpret_cast<LPARAM>(&record));
    };
    NMTTDISPINFOW wide{};
    send(wide, TTN_GETDISPINFOW);
    CString text;
    // With a module handle and a small number in place of a pointer, the answer is a string
    // resource. Otherwise it is text, in the record's buffer or elsewhere.
    if (wide.hinst && IS_INTRESOURCE(wide.lpszText))
        text.LoadString(wide.hinst, UINT(reinterpret_cast<uintptr_t>(wide.lpszText)));
    else if (wide.lpszText && !IS_INTRESOURCE(wide.lpszText))
        text = wide.lpszText;
    if (text.IsEmpty()) {
        NMTTDISPINFOA narrow{};
        send(narrow, TTN_GETDISPINFOA);
        if (narrow.lpszText)
            text = narrow.lpszText;
        // The decision whether to keep the text must come from the answer that was used last.
        wide.uFlags = narrow.uFlags;
    }
    if (wide.uFlags & TTF_DI_SETITEM) { // it won't change: never ask again
        tool.text = text.text();
        // A null pointer makes `textOf` return the stored text from now on, even if that is empty.
        tool.info.lpszText = nullptr;
    }
    return text.text();
}

std::u16string ToolTips::textOf(Tool& tool) {
    // A stored string comes first, and a null pointer means that there is nothing more to look up.
    if (!tool.text.empty() || !tool.info.lpszText)
        return tool.text;
    if (tool.info.lpszText == LPSTR_TEXTCALLBACKW)
        return ask(tool);
    CString text;
    text.LoadString(tool.info.hinst, UINT(reinterpret_cast<uintptr_t>(tool.info.lpszText)));
    return text.text();
}

// ---- showing --------------------------------------------------------------------------------------------

void ToolTips::relay(const MSG& message) {
    // While the program places the tip itself, the mouse has no influence on it.
    if (tracked)
        return;
    // Any other mouse message, such as a button press, ends the tip. `current` is kept, so further
    // moves over the same tool return early below and leave `silenced` set.
    if (message.message != WM_MOUSEMOVE) {
        silenced = true;
        hide();
        return;
    }
    // The position is relative to the window that got the message, while tools are compared on the
    // screen.
    POINT mouse{GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)};
    ClientToScreen(message.hwnd, &mouse);
    const HWND over = WindowFromPoint(mouse); // a control may pass its messages to the window that it lies in
    const HWND under = IsChild(message.hwnd, over) ? over : message.hwnd;
    // Where tools overlap, the one added first wins.
    const auto found = std::ranges::find_if(tools, [&](const Tool& t) { return t.contains(under, mouse); });
    Tool* const now = found == tools.end() ? nullptr : &*found;
    // Moving about within a tool doesn't restart the timer: the delay counts from entering it, not
    // from when the mouse comes to rest.
    if (now == current)
        return;
    hide();
    current = now;
    silenced = false;
    if (!now || !active)
        return;
    // From one tip to the next there is no need to wait long.
    const UINT delay = machine().doubleClickTime;
    // With a double-click time of 500 ms, the first tip waits 500 ms, and one that follows within
    // 500 ms of the last waits 100. The unsigned difference stays right when the tick count wraps:
    // 0x10 - 0xFFFFFFF0 is 0x20, or 32 ms.
    const bool goesOn = shownBefore && GetTickCount() - hiddenAt < delay;
    SetTimer(window, showTimer, goesOn ? delay / 5 : delay, nullptr);
}

// Asks for the pointer's present position, because the mouse can leave a tool without any message
// being relayed.
bool ToolTips::mouseIsOn(const Tool& tool) const {
    POINT mouse;
    GetCursorPos(&mouse);
    return tool.contains(WindowFromPoint(mouse), mouse);
}

// Without `at` the tip follows the mouse and gets timers; with it the tip stands at the program's
// point and gets none.
void ToolTips::show(Tool& tool, const POINT* at) {
    // Unless TTS_ALWAYSTIP is set, tips appear only for tools in the active top-level window.
    const HWND top = GetAncestor(tool.window(), GA_ROOT);
    if (!has(TTS_ALWAYSTIP) && GetActiveWindow() != top)
        return;
    const std::u16string text = textOf(tool);
    // Asking for the text runs the program's code, which may delete this very tool. Only addresses
    // are compared, so a destroyed tool isn't read.
    if (text.empty() || std::ranges::none_of(tools, [&](const Tool& each) { return &each == &tool; }))
        return;
    // `paint` takes the text from the window, so it has to be set before the window is drawn.
    SetWindowTextW(window, text.c_str());

    const UINT format = (has(TTS_NOPREFIX) ? DT_NOPREFIX : 0) | (widest >= 0 ? DT_WORDBREAK : DT_SINGLELINE);
    SIZE size = textSize(Measure(window, font()), text, format, std::max(widest, 0));
    // Room for the border and the gaps that `paint` leaves: 5 on the left and right, 3 above and
    // below. A text of 80 by 13 gives a window of 90 by 19. Both places must change together.
    size.cx += 10;
    size.cy += 6;
    POINT corner{};
    const RECT place = tool.place();
    if (at) {
        corner = *at;
    } else if (tool.info.uFlags & TTF_CENTERTIP) {
        // Centred below the tool: for one from 100 to 200 and a tip 60 wide, left is (100 + 200 -
        // 60) / 2 = 120.
        corner = {(place.left + place.right - size.cx) / 2, place.bottom + 2};
    } else {
        GetCursorPos(&corner);
        corner.y += onThisScreen(20); // below the pointer
    }
    const RECT& work = machine().workArea;
    // A tip that would cross the lower edge moves up. With `corner.y` 720, height 19 and the edge
    // at 730, it goes to 720 - 24 - 19 = 677 and ends at 696. A point chosen by the program keeps
    // its height.
    if (corner.y + size.cy > work.bottom && !at)
        corner.y = corner.y - 24 - size.cy;
    // `std::clamp` needs an upper bound not below the lower one. The inner `max` ensures that when
    // the tip is wider than the work area; it then starts at the left edge.
    corner.x = std::clamp(corner.x, work.left, std::max(work.left, LONG(work.right - size.cx)));
    SetWindowPos(window, HWND_TOPMOST, corner.x, corner.y, size.cx, size.cy, SWP_NOACTIVATE);
    // Sent when size and place are set but the window is still hidden.
    notify(TTN_SHOW);
    ShowWindow(window, SW_SHOWNA);
    UpdateWindow(window);
    shownBefore = true;
    if (!at) {
        // The tip goes after ten double-click times, 5 s at 500 ms, or sooner if the watch finds
        // the mouse elsewhere. Showing again restarts both timers.
        SetTimer(window, hideTimer, machine().doubleClickTime * 10, nullptr);
        SetTimer(window, watchTimer, watchPeriod, nullptr);
    }
}

void ToolTips::hide() {
    // Timers are stopped even if no tip is visible, because one may still be waiting to appear.
    for (const UINT_PTR timer : {showTimer, watchTimer, hideTimer})
        KillTimer(window, timer);
    // Only a tip that was really shown counts for `hiddenAt` and is reported to the program.
    if (!(style() & WS_VISIBLE))
        return;
    ShowWindow(window, SW_HIDE);
    hiddenAt = GetTickCount();
    notify(TTN_POP);
}

void ToolTips::paint(HDC context) {
    const RECT area = client();
    fill(context, area, ground == CLR_DEFAULT ? GetSysColor(COLOR_INFOBK) : ground);
    frame(context, area, GetSysColor(COLOR_3DSHADOW));
    SetTextColor(context, textColour == CLR_DEFAULT ? GetSysColor(COLOR_INFOTEXT) : textColour);
    drawText(context, text(), inflated(area, -5, -3),
             (has(TTS_NOPREFIX) ? DT_NOPREFIX : 0) | (widest >= 0 ? DT_WORDBREAK : DT_SINGLELINE));
}

// ---- messages -------------------------------------------------------------------------------------------

LRESULT ToolTips::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCCREATE: // one that was not asked for as a pop-up has a title bar by now
        if (const LONG style = GetWindowLongW(window, GWL_STYLE); !(style & LONG(WS_POPUP)))
            SetWindowLongW(window, GWL_STYLE, (style & ~LONG(WS_CAPTION)) | LONG(WS_POPUP));
        break;
    // Lets mouse messages pass through the tip to the window beneath it.
    case WM_NCHITTEST:
        return HTTRANSPARENT;
    case WM_DESTROY:
        // The layers hold a pointer to this object, so they go while it still exists.
        watched.clear();
        tools.clear();
        current = tracked = nullptr;
        break;
    case WM_TIMER:
        if (wParam == showTimer) {
            // Windows timers repeat until killed; this one is to fire once.
            KillTimer(window, showTimer);
            // Much can change during the delay, so everything is checked again.
            if (current && !silenced && active && mouseIsOn(*current))
                show(*current);
        } else if (wParam == watchTimer) {
            if (!current || !mouseIsOn(*current)) {
                hide();
                // Forgetting the tool lets `relay` treat a return to it as a new visit.
                current = nullptr;
            }
        } else if (wParam == hideTimer) {
            // `current` stays, so an expired tip doesn't come back while the mouse remains on the
            // same tool.
            hide();
        }
        return 0;

    case TTM_ACTIVATE:
        active = wParam != 0;
        if (!active)
            hide();
        return 0;
    case TTM_RELAYEVENT:
        if (const auto& relayed = *reinterpret_cast<const MSG*>(lParam); isMouseMessage(relayed.message))
            relay(relayed);
        return 0;
    case TTM_SETMAXTIPWIDTH:
        // Returns the former width. A visible tip keeps its size until it is shown again.
        return std::exchange(widest, int(lParam));
    case TTM_SETTIPBKCOLOR:
        ground = COLORREF(wParam);
        redraw();
        return 0;
    case TTM_SETTIPTEXTCOLOR:
        textColour = COLORREF(wParam);
        redraw();
        return 0;
    }
    return askTools(message, wParam, lParam);
}

LRESULT ToolTips::askTools(UINT message, WPARAM wParam, LPARAM lParam) {
    // Evaluated only for messages whose `lParam` points to a tool record; for others it would be
    // no valid address.
    const auto info = [&]() -> TTTOOLINFOW& { return *reinterpret_cast<TTTOOLINFOW*>(lParam); };
    switch (message) {
    case TTM_GETTOOLCOUNT:
        return LRESULT(tools.size());
    case TTM_ADDTOOLW:
        return add(info()), TRUE;
    case TTM_DELTOOLW:
        return remove(find(info())), 0;
    case TTM_GETTOOLINFOW:
        if (const auto tool = find(info()); tool != tools.end())
            return give(*tool, info()), TRUE;
        return FALSE;
    case TTM_SETTOOLINFOW:
        if (const auto tool = find(info()); tool != tools.end())
            set(*tool, info());
        return 0;
    case TTM_UPDATETIPTEXTW:
        if (const auto tool = find(info()); tool != tools.end()) {
            // Starts from the stored record so that only the text changes, while flags, rectangle
            // and `lParam` remain.
            TTTOOLINFOW changed = tool->info;
            changed.hinst = info().hinst;
            changed.lpszText = info().lpszText;
            set(*tool, changed);
            // A visible tip is shown anew because the new text may need another size.
            if (style() & WS_VISIBLE && (&*tool == current || &*tool == tracked))
                show(*tool, tracked ? &trackPoint : nullptr);
        }
        return 0;
    case TTM_ENUMTOOLSW:
        if (wParam >= tools.size())
            return FALSE;
        return give(*std::next(tools.begin(), std::ptrdiff_t(wParam)), info()), TRUE;
    case TTM_TRACKPOSITION:
        // Kept even when nothing is tracked, so the program may send the position before it starts
        // tracking. The coordinates are signed, as screens can lie left of or above the main one.
        trackPoint = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        if (tracked)
            SetWindowPos(window, HWND_TOPMOST, trackPoint.x, trackPoint.y, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE);
        return 0;
    case TTM_TRACKACTIVATE:
        // Comes first in every case: it also stops mouse timers, which would otherwise end the
        // tracked tip.
        hide();
        tracked = nullptr;
        // A null `lParam` is allowed, and a zero `wParam` ends tracking without starting another.
        if (const auto tool = lParam ? find(info()) : tools.end(); wParam && tool != tools.end()) {
            tracked = &*tool;
            show(*tool, &trackPoint);
        }
        return 0;
    }
    return Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT toolTipsProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<ToolTips>(window, message, wParam, lParam);
}

} // namespace platform
