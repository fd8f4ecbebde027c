// Running modal loops: dialogs and menus, and those in which a person drags something.
#pragma once

#include "platform/user/Message.h"

#include <functional>

namespace platform {

struct ModalLoop;

// Takes the thread's messages until the loop has ended. A request to quit ends it too and stays for the one
// outside; then the answer is false.
bool runLoop(ModalLoop& loop);

// Captures the mouse and gives every message of the thread to `handle`, which also dispatches those that it
// has no use for, until that answers false or somebody else takes the capture. The window may be gone
// afterwards. A request to quit ends the loop and stays for the one outside.
void track(HWND window, const std::function<bool(MSG&)>& handle);

} // namespace platform
