// Text helpers that the COM functions share: identifiers, registry values of classes, and copies that the
// caller frees.
#pragma once

#include "platform/com/Unknown.h"

#include <string>
#include <string_view>

namespace platform {

std::u16string guidText(REFGUID guid); // "{00000000-0000-0000-C000-000000000046}"
// The default value of a key below HKEY_CLASSES_ROOT; empty without one.
std::u16string classesValue(const std::u16string& name);
// For CoTaskMemFree; null without memory.
LPWSTR taskText(std::u16string_view text);

} // namespace platform
