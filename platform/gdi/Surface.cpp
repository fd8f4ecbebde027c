/*
 * Stores pictures as rows of packed pixels and translates between colours and stored values.
 * Surface::create and Surface::on check the size before they construct anything. read() and
 * write() know the bit layout of the formats, encode() and decode() know the colours; pixel(),
 * setPixel() and converted() combine the two pairs. Formats without a colour table also get a
 * pixman image over the same memory, so drawing through either shows in both.
 */
#include "platform/gdi/Surface.h"

#include <pixman.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <iterator>

#ifdef __x86_64__
#include <immintrin.h>
#endif

namespace platform {

namespace {

// 0xBBGGRR to 0xRRGGBB and back.
constexpr uint32_t swapped(uint32_t colour) {
    return (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF);
}

constexpr COLORREF standardColours[16] = {
    RGB(0, 0, 0),       RGB(128, 0, 0),   RGB(0, 128, 0),   RGB(128, 128, 0),
    RGB(0, 0, 128),     RGB(128, 0, 128), RGB(0, 128, 128), RGB(192, 192, 192),
    RGB(128, 128, 128), RGB(255, 0, 0),   RGB(0, 255, 0),   RGB(255, 255, 0),
    RGB(0, 0, 255),     RGB(255, 0, 255), RGB(0, 255, 255), RGB(255, 255, 255)};

// The format's number is its bits per pixel, and rows are padded to 4 bytes: 3 pixels of 24 bits
// are 72 bits, which take 12 bytes.
size_t bytesOfRow(int width, PixelFormat format) { return (size_t(width) * size_t(format) + 31) / 32 * 4; }

// The square serves for comparing, so no root is needed.
int squaredDistance(COLORREF one, COLORREF other) {
    const int red = GetRValue(one) - GetRValue(other), green = GetGValue(one) - GetGValue(other),
              blue = GetBValue(one) - GetBValue(other);
    return red * red + green * green + blue * blue;
}

// Between 24 and 32 bits. Whole words are several times as fast as bytes.
static_assert(std::endian::native == std::endian::little);

#ifdef __x86_64__
constexpr int shuffledPixels = 8;

// For at least `shuffledPixels`. Every thumbnail is widened on each paint.
[[gnu::target("avx2")]] void widenByShuffles(const uint8_t* bytes, uint32_t* values, int count) {
    // The 24 bytes are loaded as two halves of 16 that overlap, so nothing behind them is read.
    const __m256i order = _mm256_setr_epi8(0, 1, 2, -1, 3, 4, 5, -1, 6, 7, 8, -1, 9, 10, 11, -1, //
                                           4, 5, 6, -1, 7, 8, 9, -1, 10, 11, 12, -1, 13, 14, 15, -1);
    for (int next = 0; next < count; next += shuffledPixels) {
        // With 11 pixels the second block starts at 3 instead of 8 and writes pixels 3 to 7 again
        // with the same values. Fewer than 8 would make this negative.
        const int first = std::min(next, count - shuffledPixels); // the last block may repeat some pixels
        // The shuffle can't move bytes between the two halves. The upper one therefore starts at
        // byte 8, where pixel 4, from byte 12 on, has index 4; the -1 entries clear the top bytes.
        const __m256i halves = _mm256_loadu2_m128i(reinterpret_cast<const __m128i*>(bytes + first * 3 + 8),
                                                   reinterpret_cast<const __m128i*>(bytes + first * 3));
        _mm256_storeu_si256(reinterpret_cast<__m256i*>(values + first), _mm256_shuffle_epi8(halves, order));
    }
}
#endif

void widen(const uint8_t* bytes, uint32_t* values, int count) {
#ifdef __x86_64__
    // Asked at run time, as the program must also run on processors without AVX2.
    if (count >= shuffledPixels && __builtin_cpu_supports("avx2"))
        return widenByShuffles(bytes, values, count);
#endif
    for (int i = 0; i < count; ++i)
        values[i] = uint32_t(bytes[i * 3] | bytes[i * 3 + 1] << 8 | bytes[i * 3 + 2] << 16);
}

void narrow(const uint32_t* values, uint8_t* bytes, int count) {
    for (; count > 1; --count, bytes += 3)
        std::memcpy(bytes, values++, 4); // the next pixel overwrites the fourth byte
    // The last pixel gets exactly three bytes: behind it may be a pixel that must stay, or the end
    // of the memory.
    if (count > 0)
        std::memcpy(bytes, values, 3);
}

} // namespace

void Surface::Release::operator()(pixman_image_t* image) const { pixman_image_unref(image); }

// With `memory` the surface only refers to it, and the caller must keep it alive; otherwise it
// allocates its own. `own` needs rowBytes and `start` needs `own`, so the class must declare them
// in this order.
Surface::Surface(int width, int height, PixelFormat format, bool bottomUp, uint8_t* memory)
    : width(width), height(height), format(format), bottomUp(bottomUp), rowBytes(bytesOfRow(width, format)),
      own(memory ? 0 : rowBytes * size_t(height)), start(memory ? memory : own.data()) {
    // Formats with a colour table start with standard colours, the others get the pixman image.
    // For a bottom-up picture the image starts at the top row, which lies last in memory, and goes
    // backwards with a negative stride.
    if (format == PixelFormat::Mono)
        colours = {RGB(0, 0, 0), RGB(255, 255, 255)};
    else if (format == PixelFormat::Indexed4)
        colours.assign(std::begin(standardColours), std::end(standardColours));
    else
        compositing.reset(pixman_image_create_bits(
            format == PixelFormat::Rgb32 ? PIXMAN_x8r8g8b8 : PIXMAN_r8g8b8, width, height,
            reinterpret_cast<uint32_t*>(row(0)), bottomUp ? -int(rowBytes) : int(rowBytes)));
}

std::shared_ptr<Surface> Surface::create(int width, int height, PixelFormat format, bool bottomUp) {
    return on(nullptr, width, height, format, bottomUp);
}

std::shared_ptr<Surface> Surface::on(uint8_t* memory, int width, int height, PixelFormat format,
                                     bool bottomUp) {
    // The signs are tested first, since a negative width would become huge as size_t. 30000 by
    // 20000 pixels in Rgb32 need 2.4 billion bytes, more than INT32_MAX, and give null.
    if (width <= 0 || height <= 0 || bytesOfRow(width, format) * size_t(height) > INT32_MAX)
        return nullptr;
    return std::make_shared<Surface>(width, height, format, bottomUp, memory);
}

COLORREF Surface::pixel(int x, int y) const {
    // Outside the picture the answer is GDI's CLR_INVALID, which no real colour equals.
    if (x < 0 || y < 0 || x >= width || y >= height)
        return 0xFFFFFFFF;
    uint32_t value;
    read(x, y, 1, &value);
    return decode(value);
}

void Surface::setPixel(int x, int y, COLORREF colour) {
    if (x < 0 || y < 0 || x >= width || y >= height)
        return;
    const uint32_t value = encode(colour);
    write(x, y, 1, &value);
}

// The stored value for a colour: 0xRRGGBB, or the index of the nearest entry, the first one if
// several are equally near. RGB(200, 0, 0) is 3025 from entry 9 of the standard colours and 5184
// from entry 1, so it becomes 9.
uint32_t Surface::encode(COLORREF colour) const {
    if (!hasColourTable(format))
        return swapped(colour);
    const auto nearest = std::min_element(colours.begin(), colours.end(), [&](COLORREF one, COLORREF other) {
        return squaredDistance(one, colour) < squaredDistance(other, colour);
    });
    return uint32_t(nearest - colours.begin());
}

COLORREF Surface::decode(uint32_t value) const {
    if (!hasColourTable(format))
        return swapped(value);
    // A table may be shorter than the format allows; indexes behind its end count as black.
    return value < colours.size() ? colours[value] : 0;
}

// Gives 0xRRGGBB or table indexes, one per pixel. Nothing is checked here: the caller keeps x +
// count within the width and y within the height.
void Surface::read(int x, int y, int count, uint32_t* values) const {
    const uint8_t* bytes = row(y);
    switch (format) {
    case PixelFormat::Rgb32:
        std::memcpy(values, bytes + size_t(x) * 4, size_t(count) * 4);
        // The top byte may hold opacity; without it Rgb32 gives the same values as Rgb24.
        for (int i = 0; i < count; ++i)
            values[i] &= 0xFFFFFF;
        break;
    case PixelFormat::Rgb24:
        widen(bytes + size_t(x) * 3, values, count);
        break;
    case PixelFormat::Indexed4:
        // The left pixel of a pair is in the upper half: x = 5 is the lower half of byte 2.
        for (int i = 0; i < count; ++i, ++x)
            values[i] = x & 1 ? bytes[x / 2] & 15 : bytes[x / 2] >> 4;
        break;
    case PixelFormat::Mono:
        // The leftmost pixel is the highest bit: x = 10 is in byte 1, shifted down by 5.
        for (int i = 0; i < count; ++i, ++x)
            values[i] = bytes[x / 8] >> (7 - x % 8) & 1;
        break;
    }
}

// The counterpart of read(), with the same limits left to the caller. Rgb32 stores the top byte as
// given.
void Surface::write(int x, int y, int count, const uint32_t* values) {
    uint8_t* bytes = row(y);
    switch (format) {
    case PixelFormat::Rgb32:
        std::memcpy(bytes + size_t(x) * 4, values, size_t(count) * 4);
        break;
    case PixelFormat::Rgb24:
        narrow(values, bytes + size_t(x) * 3, count);
        break;
    case PixelFormat::Indexed4:
        for (int i = 0; i < count; ++i, ++x) {
            uint8_t& pair = bytes[x / 2];
            // The other half belongs to the neighbour and stays: 9 written to the left of 0x37
            // makes 0x97.
            pair = uint8_t(x & 1 ? (pair & 0xF0) | (values[i] & 15) : (pair & 0x0F) | (values[i] & 15) << 4);
        }
        break;
    case PixelFormat::Mono:
        for (int i = 0; i < count; ++i, ++x) {
            // Changes a single bit of the byte: x = 10 gives 0x20.
            const int bit = 0x80 >> x % 8;
            bytes[x / 8] = uint8_t(values[i] & 1 ? bytes[x / 8] | bit : bytes[x / 8] & ~bit);
        }
        break;
    }
}

std::shared_ptr<Surface> converted(const Surface& surface, PixelFormat format) {
    auto result = Surface::create(surface.width, surface.height, format);
    if (!result)
        return nullptr;
    // With the same table the indexes can be copied as they are.
    if (format == surface.format)
        result->colours = surface.colours;
    std::vector<uint32_t> row(size_t(surface.width));
    for (int y = 0; y < surface.height; ++y) {
        surface.read(0, y, surface.width, row.data());
        // Between Rgb24 and Rgb32 the values already agree. Otherwise they pass through a colour:
        // grey 128 is 49152 from black and 48387 from white, so in Mono it turns white.
        if (format != surface.format && (hasColourTable(format) || hasColourTable(surface.format)))
            for (uint32_t& value : row)
                value = result->encode(surface.decode(value));
        result->write(0, y, surface.width, row.data());
    }
    return result;
}

} // namespace platform
