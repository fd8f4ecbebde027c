// The stock objects, which always exist.
#pragma once

#include "platform/core/Types.h"

namespace platform {

inline constexpr int stockBitmap = 21; // what a memory context draws on before a bitmap is selected

HGDIOBJ stockObject(int index); // null for an unknown index

} // namespace platform
