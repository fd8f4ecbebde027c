// How input reaches windows, and what happens to focus, activation and capture when windows go. For the files
// of this folder only.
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

// The next input that is due, as a message; finds its window, and with `remove` does what comes before it.
bool takeInput(MSG& message, const MessageFilter& filter, bool remove);

struct Hit {
    std::shared_ptr<Window> window;
    int code = 0; // HT...
};
Hit windowAt(POINT onScreen);

// Answers whether the window is active now.
bool activate(const std::shared_ptr<Window>& window, int how);
// Keys for nobody in particular go to the thread that was active last.
void rememberFocus(const std::shared_ptr<Thread>& thread);
// The window was hidden, or is gone: focus, activation, capture and caret go to others.
void leaveInput(Window& window, Window* parent);

} // namespace platform
