/*
 * Wraps pixman's 32-bit region functions so that a region behaves as a plain value. A constructor
 * leaves an initialised record in the storage, the destructor finishes it, and what lies between
 * works on that record through raw(). The compound operators write into their left side, and the
 * free operators of the header build on them with a copy.
 */
#include "platform/gdi/Region.h"

#include <pixman.h>

#include <utility>

namespace platform {

Region::Region() {
    // The storage is reinterpreted as pixman's record, so a difference in size or alignment has to
    // stop the build.
    static_assert(sizeof(Storage) == sizeof(pixman_region32_t) &&
                  alignof(Storage) == alignof(pixman_region32_t));
    pixman_region32_init(raw());
}

Region::~Region() { pixman_region32_fini(raw()); }

bool Region::empty() const { return !pixman_region32_not_empty(raw()); }

Region::Region(const RECT& rectangle) {
    // A rectangle without area, say from 5 to 5, becomes the empty region.
    if (rectangle.left < rectangle.right && rectangle.top < rectangle.bottom)
        pixman_region32_init_rect(raw(), rectangle.left, rectangle.top,
                                  UINT(rectangle.right - rectangle.left),
                                  UINT(rectangle.bottom - rectangle.top));
    else
        pixman_region32_init(raw());
}

Region::Region(const Region& other) : Region() { pixman_region32_copy(raw(), other.raw()); }

// Starting from an empty region leaves the other one something its destructor can finish after the
// swap.
Region::Region(Region&& other) noexcept : Region() { std::swap(storage, other.storage); }

// The parameter is already a copy or a moved value; it takes the old rectangles away with it, and
// assigning a region to itself works.
Region& Region::operator=(Region other) noexcept {
    std::swap(storage, other.storage);
    return *this;
}

RECT Region::bounds() const {
    const pixman_box32_t& box = raw()->extents;
    return {box.x1, box.y1, box.x2, box.y2};
}

std::vector<RECT> Region::rectangles() const {
    int count = 0;
    // The array stays the region's own, hence the copies.
    const pixman_box32_t* boxes = pixman_region32_rectangles(raw(), &count);
    std::vector<RECT> result;
    for (int i = 0; i < count; ++i)
        result.push_back({boxes[i].x1, boxes[i].y1, boxes[i].x2, boxes[i].y2});
    return result;
}

bool Region::contains(POINT point) const {
    return pixman_region32_contains_point(raw(), point.x, point.y, nullptr);
}

bool Region::touches(const RECT& rectangle) const {
    pixman_box32_t box{rectangle.left, rectangle.top, rectangle.right, rectangle.bottom};
    // Partial overlap counts too, but a rectangle without area touches nothing, even in the middle
    // of the region.
    return rectangle.left < rectangle.right && rectangle.top < rectangle.bottom &&
           pixman_region32_contains_rectangle(raw(), &box) != PIXMAN_REGION_OUT;
}

Region& Region::operator|=(const Region& other) {
    pixman_region32_union(raw(), raw(), other.raw());
    return *this;
}
Region& Region::operator&=(const Region& other) {
    pixman_region32_intersect(raw(), raw(), other.raw());
    return *this;
}
Region& Region::operator-=(const Region& other) {
    pixman_region32_subtract(raw(), raw(), other.raw());
    return *this;
}
Region& Region::operator^=(const Region& other) {
    // The common part must be taken before the union changes this region. From 0–10 and 5–15 the
    // union 0–15 loses 5–10, which leaves 0–5 and 10–15.
    Region common = *this & other;
    return (*this |= other) -= common;
}

void Region::move(int dx, int dy) { pixman_region32_translate(raw(), dx, dy); }

bool Region::operator==(const Region& other) const { return pixman_region32_equal(raw(), other.raw()); }

} // namespace platform
