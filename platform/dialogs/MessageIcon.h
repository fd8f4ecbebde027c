// The four pictures of message boxes.
#pragma once

#include "platform/core/Types.h"

namespace platform {

int messageIconSize();
// `kind` is one of MB_ICON…; the edges blend into `ground`.
HBITMAP messageIcon(UINT kind, COLORREF ground);

} // namespace platform
