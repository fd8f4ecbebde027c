// How input reaches windows, and what happens to focus, activation and capture when windows are hidden or
// destroyed. For this folder only.
#pragma once

#include "platform/user/Message.h"
#include "platform/user/Queue.h"
#include "platform/user/WindowRecord.h"

namespace platform {

// What a loop asks for: a window with its children, or any; and a range of numbers, or all.
struct MessageFilter {
    HWND window = nullptr;
    UINT first = 0;
    UINT last = 0;

    bool takesAll() const { return !window && !first && !last; }
    bool takes(UINT message) const { return (!first && !last) || (message >= first && message <= last); }
    bool takes(HWND target) const;
    bool takes(const MSG& message) const { return takes(message.message) && takes(message.hwnd); }
};

// Returns the next input that is due, as a message for its target window. With `remove` it also sends the
// messages that precede it.
bool takeInput(MSG& message, const MessageFilter& filter, bool remove);

struct Hit {
    std::shared_ptr<Window> window;
    int code = 0; // HT...
};
Hit windowAt(POINT onScreen);

// Returns whether the window is active now.
bool activate(const std::shared_ptr<Window>& window, int how);
// Keys without a target window go to the thread that was active last.
void rememberFocus(const std::shared_ptr<Thread>& thread);
// The window was hidden or destroyed: moves focus, activation, capture and caret elsewhere.
void leaveInput(Window& window, Window* parent);

} // namespace platform
