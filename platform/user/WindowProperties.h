// Text and styles of a window, each in one call.
#pragma once

#include "platform/core/Types.h"

#include <string>

namespace platform {

std::u16string windowText(HWND window);

// FALSE when the style, or the extended one, is as wanted already. With `flags` SetWindowPos follows, so that
// the frame is recomputed.
BOOL modifyStyle(HWND window, int which, DWORD remove, DWORD add, UINT flags);

} // namespace platform
