// Tells a click from the start of a drag.
#pragma once

#include "platform/core/Machine.h"
#include "platform/user/Queue.h"
#include "platform/user/Window.h"

#include <cstdlib>

namespace platform {

enum class PressEnd { Released, Dragged, Lost };

// Waits until the button is released or the mouse has moved too far for a click. The window may be gone
// afterwards.
inline PressEnd followPress(HWND window, POINT inClient, UINT released) {
    PressEnd end = PressEnd::Lost;
    POINT start = inClient;
    ClientToScreen(window, &start);
    trackMouse(window, [&](const MSG& message) {
        if (message.message == released)
            end = PressEnd::Released;
        else if (std::abs(message.pt.x - start.x) >= machine().drag.cx ||
                 std::abs(message.pt.y - start.y) >= machine().drag.cy)
            end = PressEnd::Dragged;
        return end == PressEnd::Lost;
    });
    return end;
}

} // namespace platform
