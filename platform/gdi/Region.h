// A set of pixels made of rectangles, as a value: copied, combined and compared like a number.
#pragma once

#include "platform/core/Types.h"

#include <pixman.h>

#include <vector>

namespace platform {

class Region {
public:
    Region() { pixman_region32_init(&region); }
    explicit Region(const RECT& rectangle);
    Region(const Region& other);
    Region(Region&& other) noexcept;
    Region& operator=(Region other) noexcept;
    ~Region() { pixman_region32_fini(&region); }

    bool empty() const { return !pixman_region32_not_empty(raw()); }
    RECT bounds() const;
    std::vector<RECT> rectangles() const; // top to bottom, left to right, none overlapping
    bool contains(POINT point) const;
    bool touches(const RECT& rectangle) const;

    Region& operator|=(const Region& other);
    Region& operator&=(const Region& other);
    Region& operator-=(const Region& other);
    Region& operator^=(const Region& other);
    void move(int dx, int dy);
    bool operator==(const Region& other) const;

    // For the compositing library.
    // Reading needs no const there, but changes nothing.
    pixman_region32_t* raw() const { return const_cast<pixman_region32_t*>(&region); }

private:
    pixman_region32_t region;
};

inline Region operator|(Region one, const Region& other) { return one |= other; }
inline Region operator&(Region one, const Region& other) { return one &= other; }
inline Region operator-(Region one, const Region& other) { return one -= other; }

} // namespace platform
