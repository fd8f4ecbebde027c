// Shapes with smooth edges: how far a pixel's middle lies from a line, and how much of the pixel is covered.
#pragma once

#include <algorithm>
#include <cmath>
#include <span>

namespace platform {

struct Point {
    float x;
    float y;
};

// To the nearest point of the line through these corners; two equal ones make a dot.
inline float distanceTo(std::span<const Point> corners, Point p) {
    float nearest = 1e9f;
    for (size_t i = 0; i + 1 < corners.size(); ++i) {
        const Point a = corners[i], b = corners[i + 1];
        const Point along{b.x - a.x, b.y - a.y}, to{p.x - a.x, p.y - a.y};
        const float length = along.x * along.x + along.y * along.y;
        const float part =
            length > 0 ? std::clamp((to.x * along.x + to.y * along.y) / length, 0.0f, 1.0f) : 0.0f;
        nearest = std::min(nearest, std::hypot(to.x - part * along.x, to.y - part * along.y));
    }
    return nearest;
}

// From 0 to 1, for a pixel whose middle lies that far outside of the shape; negative inside.
inline float covered(float outside) { return std::clamp(0.5f - outside, 0.0f, 1.0f); }

} // namespace platform
