// A set of pixels made of rectangles, as a value: copied, combined and compared like a number.
#pragma once

#include "platform/core/Types.h"

#include <vector>

using pixman_region32_t = struct pixman_region32;

namespace platform {

class Region {
public:
    Region();
    explicit Region(const RECT& rectangle);
    Region(const Region& other);
    Region(Region&& other) noexcept;
    Region& operator=(Region other) noexcept;
    ~Region();

    bool empty() const;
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

    // For the compositing library, whose functions take a non-const pointer even to read.
    pixman_region32_t* raw() const {
        return reinterpret_cast<pixman_region32_t*>(const_cast<Storage*>(&storage));
    }

private:
    struct Storage { // laid out as the library's record, so that its header stays out of ours
        RECT extents;
        void* data;
    } storage;
};

inline Region operator|(Region one, const Region& other) { return one |= other; }
inline Region operator&(Region one, const Region& other) { return one &= other; }
inline Region operator-(Region one, const Region& other) { return one -= other; }

} // namespace platform
