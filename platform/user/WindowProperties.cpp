// A window's attributes: styles, texts, numbers, properties, and whether it takes input.
#include "platform/user/WindowProperties.h"
#include "platform/core/Text.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"
#include "platform/user/WindowRecord.h"

#include <cstring>
#include <unistd.h>
#include <utility>

using namespace platform;

namespace {

// Reads and writes the attributes kept in a window's record. Text goes through messages, so the
// window's procedure answers for it. Changes of style and of the enabled state run on the window's
// thread and send messages around the change, while the other values are exchanged directly. The
// 32-bit calls and modifyStyle end in the LONG_PTR pair. Most lookups come through here, which
// sets the error for an unknown handle and leaves the caller to return 0 or FALSE; the visibility
// and enabled queries leave the error alone.
std::shared_ptr<Window> known(HWND handle) {
    auto window = findWindow(handle);
    if (!window)
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
    return window;
}

LONG_PTR changeStyle(Window& window, int index, LONG_PTR value) {
    DWORD& style = index == GWL_STYLE ? window.style : window.exStyle;
    const DWORD former = style;
    STYLESTRUCT change{former, DWORD(value)};
    // The handler may alter styleNew, which is why the style is taken from the structure
    // afterwards. A window destroyed by the message keeps its old value and gets no second
    // message.
    deliver(window, WM_STYLECHANGING, WPARAM(index), reinterpret_cast<LPARAM>(&change));
    if (!window.alive)
        return former;
    style = change.styleNew;
    deliver(window, WM_STYLECHANGED, WPARAM(index), reinterpret_cast<LPARAM>(&change));
    return former;
}

template <class T>
T swapped(T& place, LONG_PTR value) {
    return std::exchange(place, reinterpret_cast<T>(value));
}

} // namespace

std::u16string platform::windowText(HWND window) {
    // One unit more for the terminator: for a length of 5 the buffer has 6, and the text is then
    // cut to the count really copied.
    std::u16string text(size_t(GetWindowTextLengthW(window)) + 1, u'\0');
    text.resize(size_t(GetWindowTextW(window, text.data(), int(text.size()))));
    return text;
}

BOOL platform::modifyStyle(HWND window, int which, DWORD remove, DWORD add, UINT flags) {
    // Removal comes before addition, so a bit named in both ends up set: 0110 without 0010 and
    // with 0001 gives 0101.
    const DWORD former = DWORD(GetWindowLongW(window, which)), style = (former & ~remove) | add;
    if (style == former)
        return FALSE;
    SetWindowLongW(window, which, LONG(style));
    if (flags)
        SetWindowPos(window, nullptr, 0, 0, 0, 0,
                     flags | SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    return TRUE;
}

LONG_PTR GetWindowLongPtrW(HWND handle, int index) {
    const auto window = known(handle);
    if (!window)
        return 0;
    switch (index) {
    case GWL_STYLE:
        return window->style;
    case GWL_EXSTYLE:
        return window->exStyle;
    case GWLP_ID:
        return LONG_PTR(window->id);
    case GWLP_WNDPROC:
        return reinterpret_cast<LONG_PTR>(window->procedure);
    case GWLP_HINSTANCE:
        return reinterpret_cast<LONG_PTR>(window->windowClass->instance);
    case GWLP_HWNDPARENT:
        return reinterpret_cast<LONG_PTR>(GetParent(handle));
    case GWLP_USERDATA:
        return window->userData;
    }
    LONG_PTR value = 0;
    // The sign is tested before the cast, which would turn a negative index into a huge one. With
    // 16 extra bytes and an 8-byte value, index 8 is the last that fits. Copied with memcpy, since
    // the index need not be aligned.
    if (index >= 0 && size_t(index) + sizeof value <= window->extra.size())
        memcpy(&value, window->extra.data() + index, sizeof value);
    else
        SetLastError(ERROR_INVALID_PARAMETER);
    return value;
}

LONG_PTR SetWindowLongPtrW(HWND handle, int index, LONG_PTR value) {
    const auto window = known(handle);
    if (!window)
        return 0;
    switch (index) {
    case GWL_STYLE:
    case GWL_EXSTYLE:
        // Must run on the window's own thread, because it calls the window's procedure before and
        // after the change.
        return atHome(*window, [=] { return changeStyle(*window, index, value); });
    case GWLP_ID:
        return LONG_PTR(std::exchange(window->id, UINT_PTR(value)));
    case GWLP_WNDPROC:
        return reinterpret_cast<LONG_PTR>(swapped(window->procedure, value));
    case GWLP_HWNDPARENT: {
        const HWND former = GetParent(handle), owner = reinterpret_cast<HWND>(value);
        // The same index means the parent for a child and the owner for a top-level window.
        if (window->parent) {
            SetParent(handle, owner);
        } else {
            const auto found = findWindow(owner);
            // Any window may be named, but its top-level window becomes the owner. The window
            // itself or one inside it gives no owner, since the window would otherwise own itself.
            window->owner = found && !isInside(found.get(), *window) ? &topLevelOf(*found) : nullptr;
        }
        return reinterpret_cast<LONG_PTR>(former);
    }
    case GWLP_USERDATA:
        return std::exchange(window->userData, value);
    }
    // Reading first yields the value to return, and also sets the error for an index out of range,
    // where nothing is written. GWLP_HINSTANCE comes here too and is only read.
    const LONG_PTR former = GetWindowLongPtrW(handle, index);
    if (index >= 0 && size_t(index) + sizeof value <= window->extra.size())
        memcpy(window->extra.data() + index, &value, sizeof value);
    return former;
}

LONG GetWindowLongW(HWND handle, int index) { return LONG(GetWindowLongPtrW(handle, index)); }

LONG SetWindowLongW(HWND handle, int index, LONG value) {
    const bool isStyle = index == GWL_STYLE || index == GWL_EXSTYLE;
    // Styles are widened without sign, so WS_POPUP, the top bit, does not fill the upper half.
    // Other values keep their sign: -1 stays -1.
    return LONG(SetWindowLongPtrW(handle, index, isStyle ? LONG_PTR(DWORD(value)) : LONG_PTR(value)));
}

int GetClassNameW(HWND handle, LPWSTR name, int size) {
    const auto window = known(handle);
    if (!window || !name || size <= 0)
        return 0;
    // Copies at most size - 1 characters and a terminator, so the length returned is that of the
    // shortened name.
    return lstrlenW(lstrcpynW(name, window->windowClass->name.c_str(), size));
}

int GetWindowTextW(HWND handle, LPWSTR text, int size) {
    if (!text || size <= 0)
        return 0;
    // Leaves an empty string for the caller even if nobody answers the message.
    text[0] = 0;
    return int(SendMessageW(handle, WM_GETTEXT, WPARAM(size), reinterpret_cast<LPARAM>(text)));
}
int GetWindowTextLengthW(HWND handle) { return int(SendMessageW(handle, WM_GETTEXTLENGTH, 0, 0)); }
BOOL SetWindowTextW(HWND handle, LPCWSTR text) {
    return SendMessageW(handle, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text)) != 0;
}

int GetDlgCtrlID(HWND handle) {
    const auto window = known(handle);
    // For a top-level window the field holds a menu handle, so 0 is returned instead.
    return window && window->parent ? int(window->id) : 0;
}

DWORD GetWindowThreadProcessId(HWND handle, DWORD* process) {
    const auto window = known(handle);
    // Written for an unknown handle too, as 0, so the caller doesn't read an old value.
    if (process)
        *process = window ? GetCurrentProcessId() : 0;
    return window && window->thread ? window->thread->id : 0;
}

BOOL IsWindowVisible(HWND handle) {
    const auto window = findWindow(handle);
    return window && isVisible(*window);
}
BOOL IsWindowEnabled(HWND handle) {
    const auto window = findWindow(handle);
    // Looks at the window's own style only; a disabled parent makes no difference here.
    return window && !(window->style & WS_DISABLED);
}

BOOL EnableWindow(HWND handle, BOOL enable) {
    const auto window = known(handle);
    if (!window)
        return FALSE;
    return atHome(*window, [=]() -> BOOL {
        const bool wasDisabled = window->style & WS_DISABLED;
        // Already as wanted, so no message is sent: enabling an enabled window compares false with
        // false. The result says whether the window was disabled before.
        if (wasDisabled == !enable)
            return wasDisabled;
        if (enable) {
            window->style &= ~WS_DISABLED;
        } else {
            // Sent while the window is still enabled, so that it can end a drag or give up the
            // mouse before it is cut off from input.
            deliver(*window, WM_CANCELMODE);
            window->style |= WS_DISABLED;
            if (GetFocus() == handle)
                SetFocus(nullptr);
        }
        deliver(*window, WM_ENABLE, WPARAM(enable != FALSE));
        return wasDisabled;
    });
}
