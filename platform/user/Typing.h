// Whether a person is typing: a box that came now would take the next keys.
#pragma once

#include "platform/core/Types.h"

namespace platform {

// Whether keys have been pressed since that time of GetTickCount, the last of them just now. Enter ends it.
bool isSomebodyTyping(DWORD since);

} // namespace platform
