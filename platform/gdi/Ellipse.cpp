// Arcs and regions of ellipses.
#include "platform/gdi/Context.h"
#include "platform/gdi/Draw.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

// Through the middles of the outermost pixels of a rectangle.
struct Ellipse {
    // Right and bottom are exclusive: 0 to 10 gives centre and radius 4.5, so the curve spans
    // pixels 0 to 9. Swapped sides give the same.
    Ellipse(int left, int top, int right, int bottom)
        : x((double(left) + right - 1) / 2), y((double(top) + bottom - 1) / 2),
          radiusX((std::abs(double(right) - left) - 1) / 2),
          radiusY((std::abs(double(bottom) - top) - 1) / 2) {}

    // Counterclockwise on the screen, from the rightmost point.
    POINT at(double angle) const {
        return {LONG(std::floor(x + radiusX * std::cos(angle) + 0.5)),
                LONG(std::floor(y - radiusY * std::sin(angle) + 0.5))};
    }
    // The angle that at() needs to land on the ray through the point, not the geometric one: with
    // radii 20 and 10, a point 20 right and 10 up gives 45 degrees.
    double angleTowards(int pointX, int pointY) const {
        return std::atan2((y - pointY) * radiusX, (pointX - x) * radiusY);
    }

    const double x, y, radiusX, radiusY;
};

bool touch(POINT a, POINT b) { return std::abs(a.x - b.x) <= 1 && std::abs(a.y - b.y) <= 1; }

} // namespace

BOOL Arc(HDC context, int left, int top, int right, int bottom, int startX, int startY, int endX, int endY) {
    if (left == right || top == bottom)
        return platform::findContext(context) != nullptr;
    const Ellipse ellipse(left, top, right, bottom);
    const double start = ellipse.angleTowards(startX, startY);
    double sweep = ellipse.angleTowards(endX, endY) - start;
    // Equal rays give 0, which becomes a full turn.
    if (sweep <= 0)
        sweep += 2 * std::numbers::pi;
    constexpr double mostSteps = 100000;
    // Steps of at most about half a pixel below the cap: a full turn at radius 50 takes 629.
    const int steps = int(std::min(mostSteps, 2 * sweep * std::max(ellipse.radiusX, ellipse.radiusY))) + 1;

    // A pixel whose neighbours touch each other would only thicken the curve.
    std::vector<POINT> points{ellipse.at(start)};
    for (int step = 1; step <= steps; ++step) {
        const POINT next = ellipse.at(start + sweep * step / steps);
        if (points.size() > 1 && touch(points[points.size() - 2], next))
            points.back() = next;
        else
            points.push_back(next);
    }
    return Polyline(context, points.data(), int(points.size()));
}

HRGN CreateEllipticRgn(int left, int top, int right, int bottom) {
    const HRGN handle = CreateRectRgn(0, 0, 0, 0);
    const Ellipse ellipse(left, top, right, bottom);
    for (int y = std::min(top, bottom); y < std::max(top, bottom); ++y) {
        // The extra 0.5 reaches the outer pixel edges and keeps the root's argument positive. For
        // 0 to 10, row 0 has height -0.9 and half about 2.18, which covers pixels 3 to 6.
        const double height = (y - ellipse.y) / (ellipse.radiusY + 0.5);
        const double half = (ellipse.radiusX + 0.5) * std::sqrt(1 - height * height);
        *platform::findRegion(handle) |= platform::Region(
            RECT{LONG(std::ceil(ellipse.x - half)), y, LONG(std::floor(ellipse.x + half)) + 1, y + 1});
    }
    return handle;
}
