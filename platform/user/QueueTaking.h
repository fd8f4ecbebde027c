// Retrieving messages from the calling thread's queue. For this folder only.
#pragma once

#include "platform/user/InputState.h"

namespace platform {

// Posted messages first, then WM_QUIT, input, painting, timers. With `remove`, input and timers are consumed.
bool takeMessage(MSG& message, const MessageFilter& filter, bool remove);
// Waits until there may be a message, or another thread has sent one.
void waitForMessage(const MessageFilter& filter);

// Shows the message to the hooks, which may change it.
void callHooks(MSG& message, bool removed);

} // namespace platform
