// Taking messages out of the calling thread's queue. For the files of this folder only.
#pragma once

#include "platform/user/InputState.h"

namespace platform {

// Posted messages first, then the end of the program, input, painting, timers. With `remove`, input and
// timers count as used.
bool takeMessage(MSG& message, const MessageFilter& filter, bool remove);
// Until there may be one, or another thread has sent something.
void waitForMessage(const MessageFilter& filter);

// Shows the message to the hooks, which may change it.
void callHooks(MSG& message, bool removed);

} // namespace platform
