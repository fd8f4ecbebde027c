// The most frequent drawing call, without a brush and without a change to the context's state.
#pragma once

#include "platform/core/Types.h"

namespace platform {

void fillSolid(HDC context, const RECT& rectangle, COLORREF colour);

} // namespace platform
