// The window system's record of a window. For platform/ only; all other code uses handles.
#pragma once

#include "platform/core/Thread.h"
#include "platform/core/Types.h"
#include "platform/gdi/Region.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Procedure.h"
#include "platform/user/ScrollBar.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace platform {

struct WindowClass {
    std::u16string name;
    ATOM atom = 0;
    UINT style = 0;
    WNDPROC procedure = nullptr;
    HINSTANCE instance = nullptr;
    HICON icon = nullptr;
    HCURSOR cursor = nullptr;
    HBRUSH background = nullptr; // or COLOR_x + 1
    std::u16string menu;
    int extraBytes = 0;
};

// Whether a window has a bar of its own is told by its style alone.
struct ScrollState {
    int minimum = 0;
    int maximum = 100;
    UINT page = 0;
    int position = 0;
    int track = 0; // where the thumb is while the user drags it
    ScrollPart pressed = ScrollPart::None;
    bool enabled = true;
};

// Lives until the outermost call into it returns; the handle is dead after WM_NCDESTROY. Touched only by the
// thread it belongs to, except handle, thread and `alive`.
struct Window : std::enable_shared_from_this<Window> {
    HWND handle = nullptr;
    std::shared_ptr<Thread> thread;
    std::shared_ptr<WindowClass> windowClass;

    Window* parent = nullptr; // of a child
    Window* owner = nullptr;  // of a top-level window
    std::vector<std::shared_ptr<Window>>
        children; // top first; those of the desktop are the top-level windows

    DWORD style = 0;
    DWORD exStyle = 0;
    UINT_PTR id = 0; // of a child; a menu handle otherwise
    RECT place{0, 0, 0,
               0}; // window rectangle in the parent's client area; on the screen for top-level windows
    RECT client{0, 0, 0, 0}; // client rectangle relative to `place`'s corner
    std::u16string text;
    HFONT font = nullptr;

    WNDPROC procedure = nullptr; // the top one; each layer keeps the one it replaced
    LONG_PTR userData = 0;
    std::vector<uint8_t> extra;      // class bytes, as WNDCLASS asks for
    HMENU systemMenu = nullptr;      // made when it is first asked for
    void* frameworkObject = nullptr; // the class library's object that stands for this window

    Region invalid; // in client points
    bool eraseWanted = false;
    bool frameInvalid = false;
    bool frameActive = false; // the caption is drawn as that of the active window
    bool redrawOff = false;
    DWORD animation = 0;              // AW_x of its last AnimateWindow
    int paints = 0;                   // how often WM_PAINT was sent
    ScrollState scroll[3];            // SB_HORZ, SB_VERT, and SB_CTL of a scroll bar control
    std::shared_ptr<Surface> surface; // of top-level windows; children draw into it

    bool alive = true;                        // false after WM_NCDESTROY
    bool destroying = false;                  // from before WM_DESTROY
    bool ending = false;                      // from before WM_NCDESTROY
    std::vector<std::function<void()>> atEnd; // further objects that are destroyed with the window
    std::vector<WNDPROC> passOn;              // tokens of layers that were removed while others were on top
};

std::shared_ptr<Window> findWindow(HWND handle);
Window&
desktop(); // holds all top-level windows, but is not their parent. Its surface is what lies behind them
std::vector<std::shared_ptr<Window>> topLevelWindows(); // as they are now, top first

inline bool isTopLevel(const Window& window) { return !window.parent; }
Window& topLevelOf(Window& window);
// The list that the window stands in, top first. That of the top-level windows changes under a Change.
std::vector<std::shared_ptr<Window>>& siblingsOf(Window& window);
// Moves it behind that sibling, or where HWND_TOP and the like say. Sends no messages; false when nothing
// changed.
bool reorder(const std::shared_ptr<Window>& window, HWND after);
bool isInside(const Window* window, const Window& ancestor); // or the window itself
bool isVisible(const Window& window);                        // with all its ancestors
bool isEnabled(const Window& window);                        // with all its ancestors

// Runs the window's procedures, with the message on the thread's stack of current messages. The caller must
// hold the record and check `alive` afterwards. Returns 0 for a destroyed window.
LRESULT deliver(Window& window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);

inline bool isHome(const Window& window) { return !window.thread || window.thread.get() == &currentThread(); }
// Runs `function` on the window's thread and returns its result.
template <class Function>
auto atHome(const Window& window, Function function) {
    if (isHome(window))
        return function();
    const auto result = std::make_shared<decltype(function())>();
    call(*window.thread, [result, function] { *result = function(); });
    return *result;
}

// Geometry in screen points.
POINT clientOrigin(const Window& window);
RECT windowRectangle(const Window& window);
RECT clientRectangle(const Window& window);

} // namespace platform
