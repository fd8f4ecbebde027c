// Turns user input into messages: finds the target window, sends the messages that precede it, and fills in
// the parameters.
#include "platform/core/Machine.h"
#include "platform/user/Input.h"
#include "platform/user/InputState.h"
#include "platform/user/Keyboard.h"
#include "platform/user/Message.h"
#include "platform/user/Typing.h"
#include "platform/user/Window.h"

#include <utility>

namespace platform {

namespace {

using Kind = InputEvent::Kind;

// Input waits in one queue per thread, ordered by due time. addInput chooses the thread and the
// place in its queue. takeInput later looks through the calling thread's queue, aims each due
// event at a window, tests the filter and, when removing, lets accept update the key state and
// send the preceding messages before messageOf builds the result. Aiming and accepting both run
// window procedures, which may take input or destroy windows, so results are checked again after
// such calls. Key state, capture, focus and last click belong to the thread's queue, while the
// pointer position is shared by the process under a Change.
struct Aim {
    std::shared_ptr<Window> window;
    int hit = HTCLIENT;
    bool captured = false;
    UINT message = WM_NULL;
};

// Indexed by the event's button, as buttonKeys is, so both must keep the same order. The release
// message is the press plus 1 and the double click is the press plus 2.
constexpr UINT pressMessages[] = {WM_LBUTTONDOWN, WM_RBUTTONDOWN, WM_MBUTTONDOWN};
constexpr int buttonKeys[] = {VK_LBUTTON, VK_RBUTTON, VK_MBUTTON};

bool isMouse(const InputEvent& event) { return event.kind != Kind::Key && event.kind != Kind::Character; }
bool isPress(const InputEvent& event) { return event.kind == Kind::Button && event.down; }
bool isDown(const Queue& queue, int key) { return queue.keys[key] & 0x80; }

// Needs a target window. The second press must hit the same window with the same button, in time,
// and within half the double-click size to either side: with a width of 4, an offset of 2 counts
// (2 * 2 <= 4) and one of 3 does not. In the client area the window class must also ask for double
// clicks; on the frame they come regardless.
bool isSecondClick(const InputEvent& event, const Aim& aim) {
    const Queue::Click& last = currentQueue().lastClick;
    const Machine& facts = machine();
    return last.window == aim.window->handle && last.button == event.button &&
           event.due - last.when <= facts.doubleClickTime &&
           std::abs(event.point.x - last.point.x) * 2 <= facts.doubleClick.cx &&
           std::abs(event.point.y - last.point.y) * 2 <= facts.doubleClick.cy &&
           (aim.hit != HTCLIENT || (aim.window->windowClass->style & CS_DBLCLKS));
}

UINT mouseMessage(const InputEvent& event, const Aim& aim) {
    if (event.kind == Kind::Wheel)
        return WM_MOUSEWHEEL;
    UINT message = WM_MOUSEMOVE;
    if (event.kind == Kind::Button) {
        const UINT press = pressMessages[event.button];
        message = !event.down ? press + 1 : aim.window && isSecondClick(event, aim) ? press + 2 : press;
    }
    // Non-client messages run parallel to the client ones, so shifting the base is enough:
    // WM_LBUTTONDOWN 0x201 - 0x200 + 0xA0 gives 0xA1, WM_NCLBUTTONDOWN.
    return aim.hit == HTCLIENT ? message : message - WM_MOUSEMOVE + WM_NCMOUSEMOVE;
}

// With Alt, and for the key that opens menus, keys belong to the system.
UINT keyMessage(const InputEvent& event) {
    const Queue& queue = currentQueue();
    // The key state is still the one before this event, because accept records it later. A press
    // of Alt is therefore recognised by its own key number. Control held down keeps keys ordinary
    // even with Alt, so characters typed with both arrive as WM_CHAR.
    const bool system = !isDown(queue, VK_CONTROL) &&
                        (isDown(queue, VK_MENU) || event.key == UINT(VK_MENU) || event.key == UINT(VK_F10));
    if (event.kind == Kind::Character)
        return system ? WM_SYSCHAR : WM_CHAR;
    return event.down ? (system ? WM_SYSKEYDOWN : WM_KEYDOWN) : system ? WM_SYSKEYUP : WM_KEYUP;
}

Aim aimAt(const InputEvent& event) {
    const Queue& queue = currentQueue();
    Aim aim;
    if (!isMouse(event)) {
        // Without a focus window, keys go to the active window, and if that is missing too the aim
        // has no window.
        aim.window = findWindow(queue.focus ? queue.focus : queue.active);
        aim.message = keyMessage(event);
        return aim;
    }
    aim.window = findWindow(queue.capture);
    // With capture no hit test is made and the hit stays HTCLIENT, so the capturing window gets
    // client messages even when the pointer is outside it.
    aim.captured = aim.window != nullptr;
    if (!aim.captured) {
        const Hit hit = windowAt(event.point);
        aim.window = hit.window && isHome(*hit.window) ? hit.window : nullptr;
        aim.hit = hit.code;
    }
    // The wheel goes to the window under the pointer, or to the focus if there is none. Its hit
    // counts as client, so turning it over the frame of a window watched for leaving does not
    // count as leaving.
    if (event.kind == Kind::Wheel) {
        aim.hit = HTCLIENT;
        if (!aim.window)
            aim.window = findWindow(queue.focus);
    }
    aim.message = mouseMessage(event, aim);
    return aim;
}

// accept records a button before messageOf calls this for a removed event, so a left press carries
// MK_LBUTTON and its release no longer does.
WPARAM mouseKeys() {
    const Queue& queue = currentQueue();
    constexpr std::pair<int, WPARAM> flags[] = {{VK_LBUTTON, MK_LBUTTON},
                                                {VK_RBUTTON, MK_RBUTTON},
                                                {VK_MBUTTON, MK_MBUTTON},
                                                {VK_SHIFT, MK_SHIFT},
                                                {VK_CONTROL, MK_CONTROL}};
    WPARAM keys = 0;
    for (const auto& [key, flag] : flags)
        keys |= isDown(queue, key) ? flag : 0;
    return keys;
}

// Packs the lParam of a key message: repeat count 1, scan code from bit 16, then the flags. A
// first press of A, scan code 0x1E, without Alt gives 0x001E0001, and its release gives
// 0xC01E0001.
LPARAM keyDetails(const InputEvent& event) {
    constexpr int extended[] = {VK_PRIOR, VK_NEXT,   VK_END,    VK_HOME,     VK_LEFT,  VK_UP,  VK_RIGHT,
                                VK_DOWN,  VK_INSERT, VK_DELETE, VK_RCONTROL, VK_RMENU, VK_APPS};
    uint32_t details = 1 | MapVirtualKeyW(event.key, MAPVK_VK_TO_VSC) << 16;
    if (std::find(std::begin(extended), std::end(extended), int(event.key)) != std::end(extended))
        details |= 1u << 24;
    if (isDown(currentQueue(), VK_MENU))
        details |= 1u << 29;
    // Bit 30 says that the key was down before, which holds for a release and for an automatic
    // repeat.
    if (!event.down || event.repeated)
        details |= 1u << 30;
    if (!event.down)
        details |= 1u << 31;
    return LPARAM(details);
}

// Bit 0x80 means down, bit 1 toggled. The toggle flips only when a key goes from up to down, so
// repeats leave it alone: 0x00 becomes 0x81 on a press, stays 0x81 on a repeat, 0x01 on release
// and 0x80 on the next press.
void notice(uint8_t (&keys)[256], const InputEvent& event) {
    const auto set = [&](int key, bool down) {
        const bool toggles = down && !(keys[key] & 0x80);
        keys[key] = uint8_t((down ? 0x80 : 0) | ((keys[key] ^ (toggles ? 1 : 0)) & 1));
    };
    if (event.kind == Kind::Button) {
        set(buttonKeys[event.button], event.down);
    } else if (event.kind == Kind::Key && event.key < 256) {
        set(int(event.key), event.down);
        // The left and right keys also set their common key, two codes to one: VK_RCONTROL gives
        // (0xA3 - 0xA0) / 2 = 1, so VK_SHIFT + 1, which is VK_CONTROL.
        if (event.key >= UINT(VK_LSHIFT) && event.key <= UINT(VK_RMENU))
            set(VK_SHIFT + (int(event.key) - VK_LSHIFT) / 2, event.down);
    }
}

// Moving onto the frame of the watched window counts as leaving too. The watch ends with the
// message, so a window must call TrackMouseEvent again to hear of the next time.
void noticeLeaving(const Aim& aim) {
    Queue& queue = currentQueue();
    if (!queue.mouseOver || (aim.window && aim.window->handle == queue.mouseOver && aim.hit == HTCLIENT))
        return;
    PostMessageW(std::exchange(queue.mouseOver, nullptr), WM_MOUSELEAVE, 0, 0);
}

// Lets the window refuse a press before it gets it. False: it gets nothing.
bool mayPress(const Aim& aim) {
    // The shared pointer keeps the top-level window's record through the message, whose handler
    // may destroy the window; hence the test of alive before activating.
    const auto top = topLevelOf(*aim.window).shared_from_this();
    const HWND active = currentQueue().active;
    if (active == aim.window->handle)
        return true;
    const LRESULT answer = deliver(*aim.window, WM_MOUSEACTIVATE, reinterpret_cast<WPARAM>(top->handle),
                                   MAKELPARAM(uint64_t(aim.hit), aim.message));
    // The answer decides two separate things: whether to activate, and whether the press is
    // swallowed. MA_ACTIVATEANDEAT activates and drops the press, MA_NOACTIVATE does the opposite,
    // and an answer outside the four codes activates and lets the press through.
    if (answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT && top->alive)
        activate(top, WA_CLICKACTIVE);
    return answer != MA_ACTIVATEANDEAT && answer != MA_NOACTIVATEANDEAT;
}

// Sends what precedes the message. False: the window gets nothing.
bool accept(const InputEvent& event, const Aim& aim) {
    // Recorded first, even if nobody gets the event, so that handlers of the messages sent below
    // and messageOf see the new key state.
    notice(currentQueue().keys, event);
    // Kept for ToUnicode, which needs the character when the loop translates the key press later.
    if (event.kind == Kind::Key && event.down && event.key < 256)
        currentQueue().typed[event.key] = event.typed;
    if (!isMouse(event))
        return aim.window != nullptr;
    noticeLeaving(aim);
    if (!aim.window)
        return false;
    // The window may set its cursor before each mouse message. A disabled window is told HTERROR
    // and then gets nothing more.
    if (!aim.captured && event.kind != Kind::Wheel) {
        const bool enabled = isEnabled(*aim.window);
        deliver(*aim.window, WM_SETCURSOR, reinterpret_cast<WPARAM>(aim.window->handle),
                MAKELPARAM(uint64_t(enabled ? aim.hit : HTERROR), aim.message));
        // alive is tested twice because WM_SETCURSOR and the question in mayPress both run window
        // code that may destroy the window.
        if (!enabled || !aim.window->alive || (isPress(event) && !mayPress(aim)) || !aim.window->alive)
            return false;
    }
    if (isPress(event)) { // a third click begins again
        const bool second = aim.message == pressMessages[event.button] + 2 ||
                            aim.message == pressMessages[event.button] + 2 - WM_MOUSEMOVE + WM_NCMOUSEMOVE;
        // Reached only by presses that were not refused, so a swallowed press cannot become the
        // first half of a double click.
        currentQueue().lastClick =
            second ? Queue::Click() : Queue::Click{aim.window->handle, event.button, event.point, event.due};
    }
    // Captured and wheel events skipped the test above, and a handler may have disabled the window
    // since.
    return isEnabled(*aim.window);
}

MSG messageOf(const InputEvent& event, const Aim& aim) {
    MSG message{aim.window ? aim.window->handle : nullptr, aim.message, 0, 0, DWORD(event.due), event.point};
    const LPARAM onScreen = MAKELPARAM(uint64_t(event.point.x), uint64_t(event.point.y));
    if (event.kind == Kind::Key) {
        message.wParam = event.key;
        message.lParam = keyDetails(event);
    } else if (event.kind == Kind::Character) {
        message.wParam = event.character;
        message.lParam = 1;
    } else if (event.kind == Kind::Wheel) {
        message.wParam = MAKEWPARAM(mouseKeys(), uint64_t(event.wheel));
        message.lParam = onScreen;
    } else if (aim.hit != HTCLIENT) {
        message.wParam = WPARAM(aim.hit);
        message.lParam = onScreen;
    } else if (aim.window) {
        // Only client messages use coordinates relative to the window: a pointer at (110, 220)
        // with the client origin at (100, 200) gives (10, 20).
        const POINT origin = clientOrigin(*aim.window);
        message.wParam = mouseKeys();
        message.lParam = MAKELPARAM(uint64_t(event.point.x - origin.x), uint64_t(event.point.y - origin.y));
    }
    return message;
}

// Of the process; changed under a Change.
POINT pointer{0, 0};
Moment lastTyped = 0; // when a key was last pressed, unless that was Enter; no loop need have retrieved it
std::weak_ptr<Thread> lastFocused;

// A capture in any thread wins for the mouse, then the first visible top-level window whose
// rectangle holds the point. Only rectangles are compared and no window is asked. Everything else
// goes to the thread that had the focus last, or to the caller if that has ended.
Thread& threadFor(const InputEvent& event) {
    if (isMouse(event)) {
        for (const auto& thread : allThreads())
            if (queueOf(*thread).capture)
                return *thread;
        for (const auto& top : desktop().children)
            if (top->thread && isVisible(*top) && PtInRect(&top->place, event.point))
                return *top->thread;
    }
    const auto thread = lastFocused.lock();
    return thread && !thread->ended ? *thread : currentThread();
}

// Tries the children before the window itself, so the innermost window wins. An empty result means
// that the point goes through, and the caller tries the next sibling, then the parent.
Hit hitInside(const std::shared_ptr<Window>& window, POINT point) {
    const RECT place = windowRectangle(*window), client = clientRectangle(*window);
    if (!window->alive || !(window->style & WS_VISIBLE) || !PtInRect(&place, point))
        return {};
    // A window that is not the caller's own is not sent WM_NCHITTEST; it counts as client as a
    // whole.
    if (!isHome(*window))
        return {window, HTCLIENT};
    if (PtInRect(&client, point) && !(window->style & WS_DISABLED)) {
        // A copy, because the hit tests below run window code that may change the list of
        // children.
        const auto children = window->children;
        for (const auto& child : children)
            if (!(child->style & WS_DISABLED)) // the mouse goes through to the parent
                if (const Hit hit = hitInside(child, point); hit.window)
                    return hit;
    }
    const int code = int(deliver(*window, WM_NCHITTEST, 0, MAKELPARAM(uint64_t(point.x), uint64_t(point.y))));
    return code == HTTRANSPARENT || !window->alive ? Hit() : Hit{window, code};
}

} // namespace

Hit windowAt(POINT onScreen) {
    for (const auto& top : topLevelWindows())
        if (!(top->style & WS_MINIMIZE))
            if (const Hit hit = hitInside(top, onScreen); hit.window)
                return hit;
    return {};
}

void addInput(const InputEvent& event) {
    Change change;
    if (event.kind == Kind::Key && event.down)
        lastTyped = event.key == UINT(VK_RETURN) ? 0 : seat().now();
    auto& input = queueOf(threadFor(event)).input;
    // A busy program gets the newest position of the mouse, not its whole path. Steps that are scheduled
    // ahead are all kept.
    if (event.kind == Kind::Move && event.due <= seat().now() && !input.empty() &&
        input.back().kind == Kind::Move && input.back().due <= event.due) {
        input.back() = event;
        return;
    }
    // Goes behind events with the same due time, so those keep their order of arrival: into 10,
    // 20, 20 a new 20 goes last and a 15 goes second.
    const auto later =
        std::upper_bound(input.begin(), input.end(), event,
                         [](const auto& one, const auto& other) { return one.due < other.due; });
    input.insert(later, event);
}

bool isSomebodyTyping(DWORD since) {
    constexpr Moment pause = 1000; // milliseconds
    // Comes before the Change and before lastTyped is read, so that input delivered by catching up
    // is counted.
    if (const auto delayed = dynamic_cast<DelayedInput*>(&seat()))
        delayed->catchUp();
    Change change;
    // The signed difference survives the wrap of the 32-bit time: since 0xFFFFFFF0 and a key at
    // 0x00000010 differ by 32, which is later.
    return LONG(DWORD(lastTyped) - since) > 0 && seat().now() - lastTyped < pause;
}

void rememberFocus(const std::shared_ptr<Thread>& thread) {
    Change change;
    lastFocused = thread;
}

bool takeInput(MSG& message, const MessageFilter& filter, bool remove) {
    // Index of the event being looked at. Those before it were passed over and stay queued for a
    // later call with another filter.
    size_t skipped = 0;
    for (;;) {
        InputEvent event;
        // Tells after aimAt whether a window procedure has removed input meanwhile. If so, the
        // index may point to another event, and the search starts again.
        const size_t taken = currentQueue().inputTaken;
        {
            Change change;
            const auto& input = currentQueue().input;
            // The queue is ordered by due time, so the first event that is not yet due ends the
            // search.
            if (skipped >= input.size() || input[skipped].due > seat().now())
                return false;
            event = input[skipped];
        }
        const Aim aim = aimAt(event); // asks windows, which may look for messages themselves
        if (taken != currentQueue().inputTaken) {
            skipped = 0;
            continue;
        }
        if (!filter.takes(aim.message) || !filter.takes(aim.window ? aim.window->handle : nullptr)) {
            ++skipped;
            continue;
        }
        if (!remove) {
            // A mere look may not discard events that have no window, so it steps over them.
            if (!aim.window) {
                ++skipped;
                continue;
            }
            message = messageOf(event, aim);
            return true;
        }
        {
            Change change;
            auto& queue = currentQueue();
            // Removed before accept sends messages, since their handlers may look for input and
            // must not find this event again.
            queue.input.erase(queue.input.begin() + ptrdiff_t(skipped));
            ++queue.inputTaken;
            if (isMouse(event))
                pointer = event.point;
        }
        // A refused event is used up and the loop goes on. The index stays, because erasing moved
        // the next event into its place.
        if (accept(event, aim)) {
            message = messageOf(event, aim);
            return true;
        }
    }
}

} // namespace platform

using namespace platform;

namespace {

// Input that is queued but not yet retrieved counts too.
template <class Function>
void forDueInput(Function function) {
    // GetCursorPos already holds a Change when it calls this, so they must be able to nest.
    Change change;
    for (const InputEvent& event : currentQueue().input)
        if (event.due <= seat().now())
            function(event);
}

} // namespace

// Starts from the last retrieved position and lets each due mouse event in this thread's queue
// replace it, so the newest wins. Events scheduled for later do not count.
BOOL GetCursorPos(POINT* point) {
    if (!point)
        return FALSE;
    Change change;
    *point = pointer;
    forDueInput([&](const InputEvent& event) {
        if (isMouse(event))
            *point = event.point;
    });
    return TRUE;
}

SHORT GetKeyState(int key) {
    const uint8_t state = key >= 0 && key < 256 ? currentQueue().keys[key] : 0;
    // The high byte makes the result negative while the key is down: state 0x81 gives 0xFF81,
    // which is -127 with the toggle bit set.
    return SHORT((state & 0x80 ? 0xFF80 : 0) | (state & 1));
}

HWND WindowFromPoint(POINT point) {
    const Hit hit = windowAt(point);
    return hit.window ? hit.window->handle : nullptr;
}

UINT GetDoubleClickTime() { return machine().doubleClickTime; }

BOOL TrackMouseEvent(TRACKMOUSEEVENT* event) {
    if (!event || event->cbSize < sizeof *event)
        return FALSE;
    Queue& queue = currentQueue();
    if (event->dwFlags == TME_QUERY) {
        event->dwFlags = queue.mouseOver ? TME_LEAVE : 0;
        event->hwndTrack = queue.mouseOver;
        return TRUE;
    }
    // Only leaving can be tracked; a request without TME_LEAVE fails.
    if (!(event->dwFlags & TME_LEAVE) || !IsWindow(event->hwndTrack))
        return FALSE;
    if (event->dwFlags & TME_CANCEL) {
        if (queue.mouseOver == event->hwndTrack)
            queue.mouseOver = nullptr;
        return TRUE;
    }
    // A queue watches one window at a time, so a new request replaces the old one. If the mouse is
    // not over the window now, the watch would never end, so the leave message is posted at once.
    if (event->hwndTrack == queue.capture || WindowFromPoint(pointer) == event->hwndTrack)
        queue.mouseOver = event->hwndTrack;
    else
        PostMessageW(event->hwndTrack, WM_MOUSELEAVE, 0, 0);
    return TRUE;
}
