// What a run has to say or to ask waits until the person stops typing. A box that came before would take the
// next keys: letters would be lost, and a blank or a "y" be its answer.
#pragma once

#include "platform/core/Types.h"

#include <functional>

// At once when no keys have been pressed since then, or not lately; else from the message queue.
void whenTypingPauses(DWORD since, std::function<void()> act);
