// A piece of ink cut from a page, and how alike two such pieces are.
#pragma once

#include "toolkit/store/Pixels.h"

#include <span>
#include <vector>

namespace learn {

inline constexpr int largestGlyph = 1024; // pixels a side

// One bit per pixel, ink is 1, the leftmost pixel in the highest bit; rows are padded to 16 bits.
class Glyph {
public:
    Glyph() = default;
    explicit Glyph(const RECT& place); // without ink; no larger than `largestGlyph`
    // Exactly these pixels; empty when they spread too far.
    explicit Glyph(std::span<const POINT> ink);

    const RECT& place() const { return bounds; } // on its page, in pixels
    int width() const { return bounds.right - bounds.left; }
    int height() const { return bounds.bottom - bounds.top; }
    bool isEmpty() const { return bits.empty(); }
    int rowBytes() const { return (width() + 15) / 16 * 2; }
    std::span<const BYTE> rows() const { return bits; }
    std::span<BYTE> rows() { return bits; }

    // Counted from the glyph's corner; false outside.
    bool isInk(int x, int y) const {
        return x >= 0 && y >= 0 && x < width() && y < height() &&
               (bits[size_t(y * rowBytes() + x / 8)] & (0x80 >> x % 8));
    }
    void setInk(int x, int y) { bits[size_t(y * rowBytes() + x / 8)] |= BYTE(0x80 >> x % 8); }
    std::vector<POINT> ink() const; // on its page

private:
    RECT bounds{0, 0, 0, 0};
    std::vector<BYTE> bits;
};

// The ink inside `area`, without the slivers of neighbouring letters that reach into it. A letter that ends
// at most `reach` pixels outside is taken whole.
Glyph glyphWithin(const store::Pixels& page, const RECT& area, int reach = 0);
// For the rectangles of letters that were read: they often cut off the ends of an unusual letter.
int usualReach(const RECT& letter);
// The ink that is connected with that point. Empty on paper, and on something too large for a letter.
Glyph inkAt(const store::Pixels& page, POINT point);

// The share of differing pixels when `glyph` is scaled to `learned`. No two prints of a letter have the same
// ragged outline, so a pixel at the edge of the other's stroke counts little, and one away from it much.
double difference(const Glyph& glyph, const Glyph& learned);

} // namespace learn
