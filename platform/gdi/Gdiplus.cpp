/*
 * Draws straight lines, with an arrow head if the pen has one, by turning them into triangles.
 * DrawLine converts the ends to device pixels, has the body and head built as triangles, and lets
 * pixman work out how much of each pixel they cover. The painter then lays the pen's colour on row
 * by row with these opacities. Startup and shutdown keep a set of open tokens under a lock, and
 * DrawLine refuses to work while that set is empty.
 */
#include "platform/gdi/Gdiplus.h"

#include "platform/gdi/Painter.h"
#include "platform/gdi/Surface.h"

#include <pixman.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <mutex>
#include <set>

namespace Gdiplus {

namespace {

std::mutex lock;
std::set<ULONG_PTR> tokens;
// Counted up before use, so the first token is 1 and an ended one is not handed out again.
ULONG_PTR lastToken = 0;

struct Place {
    double x;
    double y;
};
Place operator+(Place one, Place other) { return {one.x + other.x, one.y + other.y}; }
Place operator-(Place one, Place other) { return {one.x - other.x, one.y - other.y}; }
Place operator*(Place one, double factor) { return {one.x * factor, one.y * factor}; }

using Triangle = std::array<Place, 3>;

// Two triangles form a rectangle with square ends. From (0, 0) to (10, 0) with width 2, `side` is
// (0, 1) and the corners lie at y = 1 and y = -1. Without length there is no direction to divide
// by, so nothing is added.
void addStroke(std::vector<Triangle>& shape, Place from, Place to, double width) {
    const Place way = to - from;
    const double length = std::hypot(way.x, way.y);
    if (length == 0)
        return;
    const Place side = Place{-way.y, way.x} * (width / 2 / length);
    shape.push_back({from + side, from - side, to + side});
    shape.push_back({to + side, from - side, to - side});
}

// A stroke with its cap, whose tip is the line's end.
std::vector<Triangle> shapeOf(Place from, Place tip, double width, const AdjustableArrowCap* cap) {
    std::vector<Triangle> shape;
    Place bodyEnd = tip;
    if (cap) {
        const double length = std::hypot(tip.x - from.x, tip.y - from.y);
        // Needs two different ends; DrawLine returns early when they coincide.
        const Place direction = (tip - from) * (1 / length);
        // With height 4, width 3 and a pen of 2, the base lies 8 pixels behind the tip and the
        // head spreads 3 to each side.
        const Place base = tip - direction * (cap->height * width);
        const Place side = Place{-direction.y, direction.x} * (cap->width * width / 2);
        if (cap->filled) {
            shape.push_back({tip, base + side, base - side});
            // The body stops at the base, or a thick line would show beside the narrow tip. If the
            // line is no longer than the head, the body shrinks to nothing and the head alone is
            // drawn.
            bodyEnd = length > cap->height * width ? base : from;
        } else {
            addStroke(shape, tip, base + side, width);
            addStroke(shape, tip, base - side, width);
        }
    }
    addStroke(shape, from, bodyEnd, width);
    return shape;
}

RECT boundsOf(const std::vector<Triangle>& shape) {
    // Starts inside out so that the first corner sets all sides. The cast cuts towards zero and a
    // pixel reaches half a unit around its place, hence the margins: 3.7 touches pixel 4, and the
    // right side, which is exclusive, becomes 5.
    RECT box{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const Triangle& triangle : shape)
        for (const Place corner : triangle)
            box = {std::min(box.left, LONG(corner.x) - 1), std::min(box.top, LONG(corner.y) - 1),
                   std::max(box.right, LONG(corner.x) + 2), std::max(box.bottom, LONG(corner.y) + 2)};
    return box;
}

// The share of each pixel of `area` that the shape covers. Integer places are the middles of pixels.
std::vector<uint8_t> coverage(const std::vector<Triangle>& shape, const RECT& area) {
    const int width = area.right - area.left, height = area.bottom - area.top;
    // Pixman wants rows of whole 32-bit words: 13 pixels take 16 bytes. DrawLine repeats this sum
    // to find the rows.
    const int stride = (width + 3) / 4 * 4;
    // Must start at zero, because the triangles are added to what is there. Along a shared edge,
    // the parts thus add up to a full pixel.
    std::vector<uint8_t> opacity(size_t(stride) * size_t(height));
    pixman_image_t* image = pixman_image_create_bits(PIXMAN_a8, width, height,
                                                     reinterpret_cast<uint32_t*>(opacity.data()), stride);
    std::vector<pixman_triangle_t> triangles;
    const auto point = [&](Place place) {
        return pixman_point_fixed_t{pixman_double_to_fixed(place.x - area.left + 0.5),
                                    pixman_double_to_fixed(place.y - area.top + 0.5)};
    };
    for (const Triangle& one : shape)
        triangles.push_back({point(one[0]), point(one[1]), point(one[2])});
    pixman_add_triangles(image, 0, 0, int(triangles.size()), triangles.data());
    // Frees only pixman's description; the pixels belong to the vector.
    pixman_image_unref(image);
    return opacity;
}

} // namespace

Status GdiplusStartup(ULONG_PTR* token, const GdiplusStartupInput* input, GdiplusStartupOutput*) {
    if (!token || !input || input->GdiplusVersion != 1)
        return InvalidParameter;
    const std::lock_guard guard(lock);
    *token = ++lastToken;
    tokens.insert(*token);
    return Ok;
}

void GdiplusShutdown(ULONG_PTR token) {
    const std::lock_guard guard(lock);
    // An unknown token changes nothing.
    tokens.erase(token);
}

Status Graphics::SetSmoothingMode(SmoothingMode mode) {
    smoothing = mode;
    return Ok;
}

Status Graphics::DrawLine(const Pen* pen, INT x1, INT y1, INT x2, INT y2) {
    {
        // Held for the test alone, not during the drawing.
        const std::lock_guard guard(lock);
        if (tokens.empty())
            return GdiplusNotInitialized;
    }
    const auto target = platform::findContext(context);
    if (!pen || !target)
        return InvalidParameter;
    const POINT start = target->toDevice(POINT{x1, y1}), end = target->toDevice(POINT{x2, y2});
    const Place from{double(start.x), double(start.y)}, tip{double(end.x), double(end.y)};
    // Compared after the conversion, as different logical points can fall on the same pixel.
    if (start.x == end.x && start.y == end.y)
        return Ok;
    const std::vector<Triangle> shape = shapeOf(from, tip, pen->width, pen->endCap.get());
    const RECT box = boundsOf(shape);
    const ARGB colour = pen->colour.GetValue();
    paint(*target, [&](platform::Painter& painter) {
        RECT area;
        const RECT bounds = painter.bounds();
        // Places far outside don't fit the compositing library's numbers.
        constexpr int farthest = 16000;
        // IntersectRect comes first because the other tests read `area`. A line that reaches too
        // far is left out whole.
        if (!IntersectRect(&area, &box, &bounds) || box.left < area.left - farthest ||
            box.top < area.top - farthest || box.right > area.left + farthest ||
            box.bottom > area.top + farthest)
            return;
        std::vector<uint8_t> opacity = coverage(shape, area);
        // Without smoothing, a pixel is drawn if at least half covered. The pen's alpha then
        // scales the result: 200 with alpha 128 gives 25600 / 255 = 100.
        for (uint8_t& one : opacity)
            one = uint8_t((smoothing == SmoothingModeAntiAlias ? one
                           : one >= 128                        ? 255
                                                               : 0) *
                          (colour >> 24) / 255);
        const int width = area.right - area.left, stride = (width + 3) / 4 * 4;
        for (int y = area.top; y < area.bottom; ++y)
            painter.cover({area.left, y, width}, &opacity[size_t(y - area.top) * size_t(stride)],
                          RGB(int(colour >> 16), int(colour >> 8), int(colour)));
    });
    return Ok;
}

} // namespace Gdiplus
