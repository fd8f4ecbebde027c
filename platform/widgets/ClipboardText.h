// Text to and from the clipboard, for all controls that hold some.
#pragma once

#include "platform/core/Types.h"

#include <string>
#include <string_view>

namespace platform {

bool copyText(HWND owner, std::u16string_view text);
std::u16string clipboardText(HWND reader); // empty without any

} // namespace platform
