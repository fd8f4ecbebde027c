// The lowest level of drawing: one surface, seen through a context's clip. For this folder only.
#pragma once

#include "platform/gdi/Context.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/Surface.h"

#include <pixman.h>

#include <algorithm>

namespace platform {

// A raster operation as the xor of its terms, evaluated bitwise for all bits of a pixel value at once. Values
// with a colour table are combined as indices, so that self-inverting operations work at any depth.
class Combination {
public:
    explicit Combination(DWORD operation); // PATCOPY and so on
    static Combination ofPen(int rop2);    // R2_x: the pen or brush is the pattern
    bool usesSource() const { return terms[2] | terms[3] | terms[6] | terms[7]; }
    bool copiesPattern() const { return table == 0xF0; }
    bool copiesSource() const { return table == 0xCC; }

    uint32_t operator()(uint32_t pattern, uint32_t source, uint32_t target) const {
        return terms[0] ^ (terms[1] & target) ^ (source & (terms[2] ^ (terms[3] & target))) ^
               (pattern & (terms[4] ^ (terms[5] & target) ^ (source & (terms[6] ^ (terms[7] & target)))));
    }

private:
    uint8_t table; // a bit for each pattern * 4 + source * 2 + target
    uint32_t terms[8];
};

struct Span {
    int x;
    int y;
    int count;
};

class Painter {
public:
    Painter(const Context& context, const Target& target);

    Surface& surface;
    bool empty() const { return area.empty(); }
    RECT bounds() const; // in device points, as everything here

    // Calls `operation(values, skip, count)` for each visible run of the span: it changes `count` pixel
    // values in place, the first of which is the span's pixel number `skip`.
    template <class Operation>
    void store(Span span, const Operation& operation) {
        int count = 0;
        const pixman_box32_t* box = pixman_region32_rectangles(area.raw(), &count);
        const int x = span.x + offset.x, y = span.y + offset.y;
        for (; count > 0 && box->y1 <= y; --count, ++box) {
            const int left = std::max(x, box->x1), right = std::min(x + span.count, box->x2);
            if (y >= box->y2 || left >= right)
                continue;
            if (surface.format == PixelFormat::Rgb32) {
                operation(reinterpret_cast<uint32_t*>(surface.row(y)) + left, left - x, right - left);
            } else {
                buffer.resize(size_t(right - left));
                surface.read(left, y, right - left, buffer.data());
                operation(buffer.data(), left - x, right - left);
                surface.write(left, y, right - left, buffer.data());
            }
        }
    }

    // Unscaled, from another surface without a colour table.
    void copy(const RECT& rectangle, Surface& source, int sourceX, int sourceY);
    // Plain colour.
    void fill(const RECT& rectangle, COLORREF colour);
    void fill(const Region& region, COLORREF colour);
    // Blends a colour with a per-pixel opacity of 0 to 255; with a colour table, pixels from half opacity on
    // are set.
    void cover(Span span, const uint8_t* opacity, COLORREF colour);
    // Colours with their opacity in the highest byte.
    void blend(Span span, const uint32_t* pixels);
    // Same-sized copy of a part of a surface that has no colour table, onto one that has none.
    void copy(const RECT& rectangle, pixman_image_t* source, int sourceX, int sourceY);

private:
    Region area; // in the surface's own points
    POINT offset;
    std::vector<uint32_t> buffer;
};

// Calls `draw(painter)` for each surface on which the context can draw something.
template <class Draw>
void paint(const Context& context, const Draw& draw) {
    for (const Target& target : context.targets)
        if (Painter painter(context, target); !painter.empty())
            draw(painter);
}

// A pen's or brush's colours as a surface stores them.
class Ink {
public:
    Ink(const Surface& surface, COLORREF colour) : colour(colour), value(surface.encode(colour)) {}
    Ink(const Surface& surface, const DrawState& state, const Brush& brush);

    bool plain() const { return tile.empty(); }
    const COLORREF colour;
    uint32_t at(int x, int y) const {
        return plain() ? value
                       : tile[size_t(wrap(y - origin.y, height)) * size_t(width) +
                              size_t(wrap(x - origin.x, width))];
    }

private:
    static int wrap(int value, int size) { return (value % size + size) % size; }
    uint32_t value;
    POINT origin{0, 0};
    int width = 0;
    int height = 0;
    std::vector<uint32_t> tile;
};

void fill(Painter& painter, const RECT& rectangle, const Ink& ink, const Combination& combination);
void fill(Painter& painter, const Region& region, const Ink& ink, const Combination& combination);

// Coordinates are clamped to this, so that their sums and differences can't overflow.
inline constexpr LONG farthest = 0x1FFFFFFF;
inline LONG kept(int64_t value) { return LONG(std::clamp<int64_t>(value, -farthest, farthest)); }
// The rectangle given by a corner and signed sizes.
RECT rectangleAt(int x, int y, int width, int height);

} // namespace platform
