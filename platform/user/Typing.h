// Whether a person is typing: a box that came now would take the next keys.
#pragma once

#include "platform/core/Types.h"

namespace platform {

// A seat on which keys wait while a long step keeps the thread busy.
class DelayedInput {
public:
    virtual void catchUp() = 0; // puts them into the queues, without handling any

protected:
    ~DelayedInput() = default;
};

// Whether keys have been pressed since that time of GetTickCount, the last of them just now. Enter ends it.
bool isSomebodyTyping(DWORD since);

} // namespace platform
