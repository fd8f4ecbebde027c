// Arithmetic on the rectangles of a laid-out page. Unlike the system's functions these count a rectangle
// without area, such as a line or an empty paragraph, as a place.
#pragma once

#include "platform/core/Rectangles.h"

#include <algorithm>

namespace engine {

using platform::heightOf, platform::widthOf;

inline RECT moved(const RECT& r, POINT by) {
    return {r.left + by.x, r.top + by.y, r.right + by.x, r.bottom + by.y};
}
inline RECT grown(const RECT& r, int dx, int dy) {
    return {r.left - dx, r.top - dy, r.right + dx, r.bottom + dy};
}
inline RECT grown(const RECT& r, int by) { return grown(r, by, by); }
inline RECT ordered(const RECT& r) {
    return {std::min(r.left, r.right), std::min(r.top, r.bottom), std::max(r.left, r.right),
            std::max(r.top, r.bottom)};
}
inline RECT spanning(const RECT& a, const RECT& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}
inline bool same(const RECT& a, const RECT& b) { return EqualRect(&a, &b); }
inline bool meet(const RECT& a, const RECT& b) {
    return a.left <= b.right && b.left <= a.right && a.top <= b.bottom && b.top <= a.bottom;
}

// Between their nearest sides; less than 0 where one lies above the other.
inline int gapAcross(const RECT& one, const RECT& other) {
    return std::max(one.left, other.left) - std::min(one.right, other.right);
}

// Whether the middle of a letter or word is as high as the line, whatever reaches out of it.
inline bool isOnLineOf(const RECT& letter, const RECT& line) {
    const int middle = (letter.top + letter.bottom) / 2;
    return line.top <= middle && middle < line.bottom;
}

// How far a coordinate lies outside the half-open range; 0 inside.
inline int distanceOutside(int value, int first, int end) {
    return std::max({first - value, value - end + 1, 0});
}

} // namespace engine
