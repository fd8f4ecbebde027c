// Arithmetic on rectangles as values, for all layers. As for the system's functions, a rectangle without area
// is no place: uniting ignores it.
#pragma once

#include "platform/core/Types.h"

#include <span>

namespace platform {

inline int widthOf(const RECT& r) { return r.right - r.left; }
inline int heightOf(const RECT& r) { return r.bottom - r.top; }
inline int64_t areaOf(const RECT& r) { return int64_t(widthOf(r)) * heightOf(r); }
inline POINT centreOf(const RECT& r) { return {(r.left + r.right) / 2, (r.top + r.bottom) / 2}; }
inline RECT grown(const RECT& r, int by) { return {r.left - by, r.top - by, r.right + by, r.bottom + by}; }
inline RECT united(RECT one, const RECT& other) { return UnionRect(&one, &one, &other), one; }
inline RECT united(std::span<const RECT> all) {
    RECT bounds{};
    for (const RECT& each : all)
        bounds = united(bounds, each);
    return bounds;
}
inline RECT common(RECT one, const RECT& other) { return IntersectRect(&one, &one, &other), one; }

inline bool overlap(const RECT& one, const RECT& other) {
    RECT both;
    return IntersectRect(&both, &one, &other) != FALSE;
}
// As far as their left and right sides, or their tops and bottoms, tell.
inline bool overlapAcross(const RECT& one, const RECT& other) {
    return one.left < other.right && other.left < one.right;
}
inline bool overlapDown(const RECT& one, const RECT& other) {
    return one.top < other.bottom && other.top < one.bottom;
}

} // namespace platform
