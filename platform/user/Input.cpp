// Keyboard focus, activation and mouse capture. Every message sent here may change them again; the latest
// change wins.
#include "platform/user/Input.h"

#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/gdi/Bitmap.h"
#include "platform/user/InputState.h"
#include "platform/user/Message.h"
#include "platform/user/Tracking.h"
#include "platform/user/Window.h"

#include <map>
#include <mutex>
#include <utility>

namespace platform {

namespace {

void giveFocus(HWND handle) {
    Queue& queue = currentQueue();
    const HWND loser = std::exchange(queue.focus, handle);
    if (loser == handle)
        return;
    if (const auto window = findWindow(loser))
        deliver(*window, WM_KILLFOCUS, reinterpret_cast<WPARAM>(handle));
    const auto window = findWindow(handle);
    if (window && queue.focus == handle)
        deliver(*window, WM_SETFOCUS, reinterpret_cast<WPARAM>(loser));
}

void tellActive(const std::shared_ptr<Window>& window, int how, HWND other) {
    if (!window)
        return;
    deliver(*window, WM_NCACTIVATE, WPARAM(how != WA_INACTIVE), reinterpret_cast<LPARAM>(other));
    deliver(*window, WM_ACTIVATE, WPARAM(how), reinterpret_cast<LPARAM>(other));
}

bool canBeActive(const Window& window) {
    return window.alive && !window.destroying && isVisible(window) && isEnabled(window) &&
           !(window.style & WS_MINIMIZE) && !(window.exStyle & WS_EX_NOACTIVATE) && isHome(window);
}

std::shared_ptr<Window> nextActive(const Window& gone) {
    if (gone.owner && canBeActive(*gone.owner))
        return gone.owner->shared_from_this();
    Change change;
    for (const auto& top : desktop().children)
        if (top.get() != &gone && canBeActive(*top))
            return top;
    return nullptr;
}

} // namespace

bool activate(const std::shared_ptr<Window>& window, int how) {
    Queue& queue = currentQueue();
    const HWND handle = window ? window->handle : nullptr;
    if (queue.active == handle)
        return true;
    if (window && !isEnabled(*window))
        return false;
    const HWND former = std::exchange(queue.active, handle);
    if (window) {
        rememberFocus(window->thread);
        reorder(window, HWND_TOP);
    }
    tellActive(findWindow(former), WA_INACTIVE, handle);
    if (queue.active != handle)
        return false;
    if (!window) {
        giveFocus(nullptr);
        return true;
    }
    tellActive(window, how, former);
    if (queue.active != handle || !window->alive)
        return false;
    const auto focus = findWindow(queue.focus);
    if (!focus || !isInside(focus.get(), *window))
        giveFocus(handle);
    return queue.active == handle;
}

void leaveInput(Window& window, Window* parent) {
    Queue& queue = queueOf(*window.thread);
    const auto isGone = [&](HWND handle) {
        const auto found = findWindow(handle);
        return handle && (!found || isInside(found.get(), window));
    };
    if (isGone(queue.capture))
        ReleaseCapture();
    if (isGone(queue.mouseOver)) { // one that is only hidden or disabled must not come back looking hot
        const HWND left = std::exchange(queue.mouseOver, nullptr);
        if (window.alive && findWindow(left))
            PostMessageW(left, WM_MOUSELEAVE, 0, 0);
    }
    if (queue.caret.window && !findWindow(queue.caret.window))
        queue.caret = {};
    if (queue.active == window.handle) {
        if (!window.alive)
            queue.active = nullptr;
        const auto next = nextActive(window);
        if (next || window.alive)
            activate(next, WA_ACTIVE);
    }
    if (isGone(queue.focus)) {
        if (parent && parent->alive && isEnabled(*parent))
            SetFocus(parent->handle);
        if (isGone(queue.focus))
            giveFocus(nullptr);
    }
}

bool runLoop(ModalLoop& loop) {
    const LoopScope scope(loop);
    while (!loop.ended()) {
        MSG message;
        if (!GetMessageW(&message, nullptr, 0, 0)) {
            PostQuitMessage(int(message.wParam));
            return false;
        }
        if (!loop.translate(message)) {
            TranslateMessage(&message);
            DispatchMessageW(&message);
        }
    }
    return true;
}

void track(HWND window, const std::function<bool(MSG&)>& handle) {
    bool ended = false, waiting = false;
    ModalLoop loop;
    loop.kind = ModalLoop::Kind::Capture;
    loop.window = window;
    loop.ended = [&] { return ended || GetCapture() != window; };
    loop.translate = [&](MSG& message) {
        if (ended)
            return false;
        ended = !handle(message) || loop.ended(); // a loop inside this call may have ended it, too
        if (ended && waiting)                     // another loop ran inside this one's wait
            PostMessageW(nullptr, WM_NULL, 0, 0);
        return true;
    };
    const LoopScope scope(loop);
    struct Capture {
        const HWND window;
        ~Capture() {
            if (GetCapture() == window)
                ReleaseCapture();
        }
    } const capture{window};
    SetCapture(window);
    while (!loop.ended()) {
        MSG message;
        waiting = true;
        const BOOL goesOn = GetMessageW(&message, nullptr, 0, 0);
        waiting = false;
        if (!goesOn) { // for the loop outside
            PostQuitMessage(int(message.wParam));
            break;
        }
        loop.translate(message);
    }
    ended = true;
}

void trackMouse(HWND window, const std::function<bool(const MSG&)>& follow) {
    track(window, [&](const MSG& message) {
        if (isMouseMessage(message.message) || isKeyMessage(message.message) ||
            (!message.hwnd && message.message == WM_TIMER))
            return follow(message);
        DispatchMessageW(&message);
        return true;
    });
}

} // namespace platform

using namespace platform;

HWND SetFocus(HWND handle) {
    Queue& queue = currentQueue();
    const HWND former = queue.focus;
    const auto window = findWindow(handle);
    if (handle && (!window || !isHome(*window) || !isEnabled(*window) || window->destroying)) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return nullptr;
    }
    if (window && !activate(topLevelOf(*window).shared_from_this(), WA_ACTIVE))
        return nullptr;
    if (!window || window->alive)
        giveFocus(handle);
    return former;
}
HWND GetFocus() { return currentQueue().focus; }

HWND SetActiveWindow(HWND handle) {
    const HWND former = currentQueue().active;
    const auto window = findWindow(handle);
    if (handle && (!window || !isHome(*window) || window->parent))
        return nullptr;
    activate(window, WA_ACTIVE);
    return former;
}
HWND GetActiveWindow() { return currentQueue().active; }

HWND SetCapture(HWND handle) {
    Queue& queue = currentQueue();
    const auto window = findWindow(handle);
    if (handle && (!window || !isHome(*window)))
        return nullptr;
    const HWND former = queue.capture;
    {
        Change change;
        queue.capture = handle;
    }
    const auto loser = findWindow(former);
    if (loser && former != handle)
        deliver(*loser, WM_CAPTURECHANGED, 0, reinterpret_cast<LPARAM>(handle));
    return former;
}
BOOL ReleaseCapture() {
    SetCapture(nullptr);
    return TRUE;
}
HWND GetCapture() { return currentQueue().capture; }

HCURSOR LoadCursorW(HINSTANCE module, LPCWSTR name) {
    if (!IS_INTRESOURCE(name) || !name)
        return nullptr;
    static std::mutex lock;
    static auto& loaded = lasting<std::map<std::pair<HINSTANCE, LPCWSTR>, HCURSOR>>();
    std::lock_guard guard(lock);
    HCURSOR& cursor = loaded[{module, name}];
    if (!cursor && module) {
        cursor =
            static_cast<HCURSOR>(LoadImageW(module, name, IMAGE_CURSOR, 0, 0, LR_SHARED | LR_DEFAULTSIZE));
    } else if (!cursor) {
        auto own = std::make_shared<Icon>();
        own->resourceId = int(reinterpret_cast<uintptr_t>(name));
        own->cursor = own->shared = true;
        cursor = addIcon(own);
    }
    return cursor;
}
HCURSOR SetCursor(HCURSOR cursor) { return std::exchange(currentQueue().cursor, cursor); }
HCURSOR GetCursor() { return currentQueue().cursor; }

// ---- caret ----------------------------------------------------------------------------------------------

BOOL CreateCaret(HWND window, HBITMAP, int width, int height) {
    if (!IsWindow(window))
        return FALSE;
    const Machine& facts = machine();
    currentQueue().caret = {
        window, {0, 0}, {width ? width : facts.border, height ? height : facts.border}, 1, seat().now()};
    return TRUE;
}
BOOL DestroyCaret() { return std::exchange(currentQueue().caret, {}).window != nullptr; }

namespace {

CaretState* caretOf(HWND window) {
    CaretState& caret = currentQueue().caret;
    return caret.window && (!window || window == caret.window) ? &caret : nullptr;
}

} // namespace

BOOL ShowCaret(HWND window) {
    CaretState* caret = caretOf(window);
    if (caret && caret->hidden > 0 && --caret->hidden == 0)
        caret->since = seat().now();
    return caret != nullptr;
}
BOOL HideCaret(HWND window) {
    CaretState* caret = caretOf(window);
    if (caret)
        ++caret->hidden;
    return caret != nullptr;
}
BOOL SetCaretPos(int x, int y) {
    CaretState* caret = caretOf(nullptr);
    if (!caret)
        return FALSE;
    caret->place = {x, y};
    caret->since = seat().now();
    return TRUE;
}
BOOL GetCaretPos(POINT* point) {
    const CaretState* caret = caretOf(nullptr);
    *point = caret ? caret->place : POINT{0, 0};
    return caret != nullptr;
}
