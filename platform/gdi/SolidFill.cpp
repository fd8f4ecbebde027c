/*
 * Converts a rectangle to device pixels and fills it; without a context or an area, nothing is
 * drawn.
 */
#include "platform/gdi/SolidFill.h"

#include "platform/gdi/Painter.h"

void platform::fillSolid(HDC handle, const RECT& rectangle, COLORREF colour) {
    const auto context = findContext(handle);
    if (!context)
        return;
    if (const RECT area = context->toDevice(rectangle); !IsRectEmpty(&area))
        paint(*context, [&](Painter& painter) { painter.fill(area, colour); });
}
