// What a zone is, its state and the lines of its table, as the framework and the kernel name them.
#pragma once

#include "platform/core/Types.h"

namespace HM {

inline constexpr LONG ZT_AUTO = 1, ZT_IGNORE = 2, ZT_PICTURE = 4, ZT_TEXT = 8, ZT_TABLE = 0x10,
                      ZT_FORM = 0x20, ZT_VERTICAL = 0x40, ZT_LEFTVERTICAL = 0x80, ZT_RIGHTVERTICAL = 0x100;
inline constexpr LONG ZS_ZONE = 0x1, ZS_DOTTED = 0x2, ZS_SELECTED = 0x20, ZS_LOCKED = 0x40;
inline constexpr LONG LINES_NONE = 1, LINES_SINGLE = 2, LINES_DOUBLE = 4;

} // namespace HM
