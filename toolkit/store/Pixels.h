// Unpacked pixels in their own depth: 1 bit (ink is 1), 8 bits of grey or 32 bits of colour. A value that is
// cheap to copy and never changes, so threads can share it. An operation that fails for lack of memory
// returns empty pixels, and so does every operation on empty pixels: one test at the end of a chain is
// enough.
#pragma once

#include "platform/gdi/Surface.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

struct Pix;

namespace store {

class Pixels {
public:
    Pixels() = default;
    explicit Pixels(Pix* owned);
    explicit Pixels(const platform::Surface& surface); // a surface of greys becomes 8 bits
    // Rows from the top, of 1, 8 or 24 bits (blue, green, red).
    static Pixels fromRows(const uint8_t* rows, SIZE size, int bits, size_t rowBytes);
    void toRows(uint8_t* rows, size_t rowBytes) const;
    std::vector<std::byte> toBmp(SIZE dpi) const; // a whole file; empty on failure

    explicit operator bool() const { return bool(pix); }
    int width() const { return size.cx; }
    int height() const { return size.cy; }
    int depth() const { return bits; }
    RECT bounds() const { return {0, 0, size.cx, size.cy}; }
    size_t bytes() const { return words * 4 * size_t(size.cy); }

    COLORREF colourAt(int x, int y) const; // white outside
    // Of 1-bit pixels; false outside.
    bool isInk(int x, int y) const {
        return x >= 0 && y >= 0 && x < size.cx && y < size.cy && (row(y)[x >> 5] >> (31 - (x & 31)) & 1);
    }
    int64_t countInk(const RECT& area) const;
    // A part that lies within the bounds, as 32 bits.
    std::shared_ptr<platform::Surface> surface(const RECT& part) const;

    Pixels inDepth(int depth) const;     // 1 bit: what is darker than middle grey
    Pixels evenlyLit() const;            // grey, without the shadows of a photographed or darkened page
    Pixels blackWhite() const;           // ink parted from paper, whatever the lighting
    Pixels part(const RECT& area) const; // white where the area exceeds the bounds
    Pixels halved() const;               // each pixel the mean of four; 1 bit becomes grey
    Pixels scaled(SIZE target) const;    // averaged; 1 bit becomes grey
    Pixels turned(int quarters, bool upsideDown) const; // to the right, then upside down
    Pixels rotated(double radians) const;               // to the right, about the centre; the size stays
    Pixels blackened(std::span<const RECT> areas) const;
    Pixels whitened(std::span<const RECT> areas) const;
    Pixels whitened(const Pixels& mask) const;            // where the mask has ink
    Pixels onlyWithin(std::span<const RECT> areas) const; // white elsewhere
    Pixels with(const Pixels& patch, POINT corner) const; // the patch is brought to this depth

private:
    friend class LentPix;
    // The leftmost pixel lies in the highest bits of a word; a colour is 0xRRGGBB00.
    const uint32_t* row(int y) const { return data + words * size_t(y); }

    std::shared_ptr<Pix> pix;
    const uint32_t* data = nullptr;
    size_t words = 0; // of a row
    SIZE size{0, 0};
    int bits = 0;
};

} // namespace store
