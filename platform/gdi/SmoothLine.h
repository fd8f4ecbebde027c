// Curves and slanted lines with smooth edges.
#pragma once

#include "platform/core/Types.h"
#include "platform/gdi/Outline.h"

#include <span>

namespace platform {

// Through logical points; the middle of pixel (0, 0) is (0.5, 0.5). Ends and joins are round.
void drawSmoothLine(HDC context, std::span<const Point> corners, float width, COLORREF colour);

} // namespace platform
