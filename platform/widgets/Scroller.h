// One direction in which a control scrolls, in rows or pixels, with the window's own bar for it.
#pragma once

#include "platform/core/Types.h"
#include "platform/user/ScrollBar.h"

namespace platform {

class Scroller {
public:
    // Without a bar the position moves all the same.
    Scroller(HWND window, int bar) : window(window), bar(bar) {}

    int position() const { return at; }
    int page() const { return shown; }
    int last() const { return total > shown ? total - shown : 0; } // the highest position

    // Sets the total and the visible extent. The bar may appear or disappear, which changes the client area
    // and sends WM_SIZE inside the call. With `greyed` it stays, disabled.
    void resize(int total, int page, bool hasBar = true, bool greyed = false);

    // Each returns how far the position moved.
    int moveTo(int position);
    int moveBy(int distance) { return moveTo(at + distance); }
    int reveal(int first, int last);         // scrolls as little as shows both, or at least the first
    int scroll(WPARAM wParam, int line = 1); // WM_HSCROLL and WM_VSCROLL
    int wheel(WPARAM wParam, int line = 1);  // WM_MOUSEWHEEL

private:
    const HWND window;
    const int bar;
    int at = 0;
    int total = 0;
    int shown = 0;
    int turned = 0; // wheel movement left over, less than a notch
    bool withBar = false;
};

} // namespace platform
