// Which resource a dialog or a property page was made from.
#pragma once

#include "platform/core/Types.h"

namespace platform {

// 0 for any other window, and for a dialog whose template was put together in code.
uint32_t templateIdOf(HWND window);

} // namespace platform
