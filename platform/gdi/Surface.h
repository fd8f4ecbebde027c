// Pixel memory. Everything that can be drawn on or copied from is a surface: a window's contents, a bitmap, a
// printed page.
#pragma once

#include "platform/core/Types.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

using pixman_image_t = union pixman_image;

namespace platform {

enum class PixelFormat : uint8_t { Mono = 1, Indexed4 = 4, Rgb24 = 24, Rgb32 = 32 };

// Mono: the highest bit is the left pixel. Indexed4: the high nibble is the left pixel. Rgb24 and Rgb32:
// blue, green, red in memory; the fourth byte means nothing here, but pictures with opacity carry it there.
class Surface {
public:
    // Black at first; rows are padded to 4 bytes. Null when a side is not positive or the whole is beyond 2
    // GB.
    static std::shared_ptr<Surface> create(int width, int height, PixelFormat format, bool bottomUp = false);
    // On somebody else's memory, which must outlive it.
    static std::shared_ptr<Surface> on(uint8_t* memory, int width, int height, PixelFormat format,
                                       bool bottomUp);

    const int width;
    const int height;
    const PixelFormat format;
    const bool bottomUp;           // in memory; row 0 of `row` is the top one all the same
    std::vector<COLORREF> colours; // of Mono and Indexed4: 2 and 16 entries
    // A mono surface from CreateBitmap has no colours of its own: the context's text colour stands for 0 and
    // its background colour for 1 when it is copied to colour.
    bool usesContextColours = false;
    RECT touched{}; // bounds of all that was drawn since the display last cleared this

    size_t stride() const { return rowBytes; }
    size_t size() const { return rowBytes * size_t(height); }
    uint8_t* memory() { return start; }
    uint8_t* row(int y) { return start + rowBytes * size_t(bottomUp ? height - 1 - y : y); }
    const uint8_t* row(int y) const { return const_cast<Surface*>(this)->row(y); }

    COLORREF pixel(int x, int y) const;           // outside: 0xFFFFFFFF
    void setPixel(int x, int y, COLORREF colour); // outside: nothing

    // A pixel's value is its colour as 0xRRGGBB, or its index in the colour table. Encoding takes the nearest
    // entry: least squared distance, lowest index.
    uint32_t encode(COLORREF colour) const;
    COLORREF decode(uint32_t value) const;
    void read(int x, int y, int count, uint32_t* values) const;
    void write(int x, int y, int count, const uint32_t* values);

    // For the compositing library; null for surfaces with a colour table.
    pixman_image_t* image() { return compositing.get(); }

    Surface(int width, int height, PixelFormat format, bool bottomUp, uint8_t* memory);

private:
    struct Release {
        void operator()(pixman_image_t* image) const;
    };
    const size_t rowBytes;
    std::vector<uint8_t> own;
    uint8_t* const start;
    std::unique_ptr<pixman_image_t, Release> compositing;
};

constexpr bool hasColourTable(PixelFormat format) { return format < PixelFormat::Rgb24; }
// Another depth; with a colour table each pixel takes the nearest entry.
std::shared_ptr<Surface> converted(const Surface& surface, PixelFormat format);
// A 32-bit picture with its opacity in another size, with smooth edges.
std::shared_ptr<Surface> resized(const Surface& picture, SIZE size);

bool savePng(const Surface& surface, const std::string& path);
std::vector<uint8_t> encodePng(const Surface& surface);
// Null when the file can't be read or is damaged in any place. Gives a 32-bit surface, or the depth of the
// file where `keepDepth` asks for it.
std::shared_ptr<Surface> loadPng(const std::string& path, bool keepDepth = false);
std::shared_ptr<Surface> loadPng(const uint8_t* data, size_t size, bool keepDepth = false);

} // namespace platform
