/*
 * Draws a line by measuring how far the middle of each nearby pixel lies from it. The corners are
 * moved to the device, and their reach is cut to what the painter can touch. A mask of that area
 * gathers the opacity segment by segment, and the painter then blends it row by row.
 */
#include "platform/gdi/SmoothLine.h"

#include "platform/gdi/Painter.h"

#include <vector>

namespace platform {

namespace {

// The pixels that a line through these corners may touch.
RECT reachOf(std::span<const Point> corners, float width) {
    // Starts inside out, so that the first corner sets the four sides.
    RECT reach{farthest, farthest, -farthest, -farthest};
    // Half the width, and a pixel more for the soft edge.
    const float margin = width / 2 + 1;
    for (const Point& corner : corners)
        reach = {std::min(reach.left, kept(int64_t(corner.x - margin))),
                 std::min(reach.top, kept(int64_t(corner.y - margin))),
                 std::max(reach.right, kept(int64_t(corner.x + margin) + 1)),
                 std::max(reach.bottom, kept(int64_t(corner.y + margin) + 1))};
    return reach;
}

} // namespace

void drawSmoothLine(HDC handle, std::span<const Point> logical, float width, COLORREF colour) {
    const auto context = findContext(handle);
    if (!context || logical.size() < 2)
        return;
    // Only the origin is converted and then added, so the corners keep their fractions.
    const POINT origin = context->toDevice(POINT{0, 0});
    std::vector<Point> corners;
    for (const Point& corner : logical)
        corners.push_back({corner.x + float(origin.x), corner.y + float(origin.y)});

    paint(*context, [&](Painter& painter) {
        const RECT bounds = painter.bounds(), reach = reachOf(corners, width);
        RECT area;
        if (!IntersectRect(&area, &bounds, &reach))
            return;
        // Segments are collected first, so that no pixel is blended twice where they meet.
        const size_t columns = size_t(area.right - area.left);
        std::vector<uint8_t> opacity(columns * size_t(area.bottom - area.top));
        for (size_t i = 0; i + 1 < corners.size(); ++i) {
            const std::span<const Point> segment(&corners[i], 2);
            RECT part = reachOf(segment, width);
            // A segment outside the area leaves an empty part, and the loops do nothing.
            IntersectRect(&part, &part, &area);
            for (int y = part.top; y < part.bottom; ++y)
                for (int x = part.left; x < part.right; ++x) {
                    // Negative within the line: at distance 1 and width 4 it is -1.
                    const float outside = distanceTo(segment, {float(x) + 0.5f, float(y) + 0.5f}) - width / 2;
                    uint8_t& pixel = opacity[size_t(y - area.top) * columns + size_t(x - area.left)];
                    // The larger value wins instead of the sum, so joins don't get darker than the
                    // line.
                    pixel = std::max(pixel, uint8_t(covered(outside) * 255 + 0.5f));
                }
        }
        for (int y = area.top; y < area.bottom; ++y)
            painter.cover({area.left, y, int(columns)}, &opacity[size_t(y - area.top) * columns], colour);
    });
}

} // namespace platform
