/*
 * Implements the rectangle functions on exclusive right and bottom edges, and keeps the last-error
 * value. Null pointers are answered, not followed: they give FALSE, except that IsRectEmpty calls
 * a missing rectangle empty. SetRect does the writing for the functions that move or resize, and
 * IsRectEmpty decides what counts as an area for the two that combine rectangles.
 */
#include "platform/core/Types.h"

#include <algorithm>

// Coordinates come from anywhere; sums wrap as they do in the interfaces' 32 bits.
static LONG sum(LONG value, int more) { return LONG(uint32_t(value) + uint32_t(more)); }

BOOL SetRect(RECT* rectangle, int left, int top, int right, int bottom) {
    if (!rectangle)
        return FALSE;
    *rectangle = {left, top, right, bottom};
    return TRUE;
}

BOOL SetRectEmpty(RECT* rectangle) { return SetRect(rectangle, 0, 0, 0, 0); }

BOOL IsRectEmpty(const RECT* rectangle) {
    return !rectangle || rectangle->left >= rectangle->right || rectangle->top >= rectangle->bottom;
}

BOOL EqualRect(const RECT* one, const RECT* other) {
    return one && other && one->left == other->left && one->top == other->top && one->right == other->right &&
           one->bottom == other->bottom;
}

BOOL PtInRect(const RECT* rectangle, POINT point) {
    return rectangle && point.x >= rectangle->left && point.x < rectangle->right &&
           point.y >= rectangle->top && point.y < rectangle->bottom;
}

BOOL OffsetRect(RECT* rectangle, int dx, int dy) {
    if (!rectangle)
        return FALSE;
    return SetRect(rectangle, sum(rectangle->left, dx), sum(rectangle->top, dy), sum(rectangle->right, dx),
                   sum(rectangle->bottom, dy));
}

BOOL InflateRect(RECT* rectangle, int dx, int dy) {
    if (!rectangle)
        return FALSE;
    // Negated as unsigned numbers, since negating the smallest int would overflow. Inflating {0,
    // 0, 10, 10} by -1 gives {1, 1, 9, 9}.
    const int lessX = int(0u - uint32_t(dx));
    const int lessY = int(0u - uint32_t(dy));
    return SetRect(rectangle, sum(rectangle->left, lessX), sum(rectangle->top, lessY),
                   sum(rectangle->right, dx), sum(rectangle->bottom, dy));
}

BOOL IntersectRect(RECT* result, const RECT* one, const RECT* other) {
    if (!result || !one || !other)
        return FALSE;
    // Built apart from the result, which may therefore be one of the inputs. Rectangles that only
    // touch, such as 0 to 10 and 10 to 20, get left 10 and right 10, which is empty.
    RECT common{std::max(one->left, other->left), std::max(one->top, other->top),
                std::min(one->right, other->right), std::min(one->bottom, other->bottom)};
    if (IsRectEmpty(one) || IsRectEmpty(other) || IsRectEmpty(&common))
        common = {0, 0, 0, 0};
    *result = common;
    return !IsRectEmpty(result);
}

BOOL UnionRect(RECT* result, const RECT* one, const RECT* other) {
    if (!result || !one || !other)
        return FALSE;
    // An empty rectangle adds nothing, wherever its edges lie; otherwise it would stretch the
    // result towards them.
    if (IsRectEmpty(one))
        *result = IsRectEmpty(other) ? RECT{0, 0, 0, 0} : *other;
    else if (IsRectEmpty(other))
        *result = *one;
    else
        *result = {std::min(one->left, other->left), std::min(one->top, other->top),
                   std::max(one->right, other->right), std::max(one->bottom, other->bottom)};
    return !IsRectEmpty(result);
}

// One value for each thread, so that a failure elsewhere can't replace the code before it is read.
static thread_local DWORD lastError = 0;
DWORD GetLastError() { return lastError; }
void SetLastError(DWORD error) { lastError = error; }
