// Running modal loops: dialogs and menus, and those in which the user drags something.
#pragma once

#include "platform/user/Message.h"

#include <functional>

namespace platform {

struct ModalLoop;

// Pumps the thread's messages until the loop has ended. WM_QUIT ends it too, and is left for the outer loop;
// then the result is false.
bool runLoop(ModalLoop& loop);

// Captures the mouse and passes every message of the thread to `handle`, which must dispatch those that it
// doesn't use, until it returns false or the capture is lost. The window may be gone afterwards. WM_QUIT ends
// the loop and is left for the outer one.
void track(HWND window, const std::function<bool(MSG&)>& handle);

} // namespace platform
