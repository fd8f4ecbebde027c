/*
 * Wraps Leptonica images in a value type whose copies share their pixels, and converts them from
 * and to surfaces, rows of bytes and BMP. An operation lends its pixels to the library through a
 * short-lived LentPix header and hands the new image to the Pixels constructor, which takes
 * ownership. Methods leave their own object unchanged; the free functions blackened and toBmp work
 * in place when they hold the only reference, and on a copy otherwise. A failed allocation or
 * library call mostly travels on as a null Pix and ends as empty Pixels.
 */
#include "toolkit/store/Pixels.h"

#include "toolkit/store/Leptonica.h"

#if __has_include(<leptonica/pix_internal.h>)
#include <leptonica/pix_internal.h> // has the reference count since Leptonica 1.83
#endif

#include <algorithm>
#include <atomic>
#include <utility>
#include <vector>

namespace store {
namespace {

using platform::PixelFormat;
using platform::Surface;

// Failures are reported through results; the library would print them too.
const int silenced = setMsgSeverity(L_SEVERITY_NONE);

// In one-bit images a set bit is black, while in the deeper ones all bits set is white, so the
// same colour needs opposite operations.
int whiteOperation(int depth) { return depth == 1 ? PIX_CLR : PIX_SET; }
int blackOperation(int depth) { return depth == 1 ? PIX_SET : PIX_CLR; }

// A new Pix is all zeros, which is white only with one bit; the other depths have to be painted.
Pix* createWhite(int width, int height, int depth) {
    Pix* const pix = pixCreate(width, height, depth);
    pixRasterop(pix, 0, 0, width, height, whiteOperation(depth), nullptr, 0, 0);
    return pix;
}

void fill(Pix* pix, std::span<const RECT> areas, int operation) {
    for (const RECT& area : areas)
        pixRasterop(pix, area.left, area.top, area.right - area.left, area.bottom - area.top, operation,
                    nullptr, 0, 0);
}

// Works on a copy, because others may share the pixels.
Pixels filled(const Pixels& pixels, std::span<const RECT> areas, int operation) {
    Pix* const copy = pixCopy(nullptr, LentPix(pixels));
    fill(copy, areas, operation);
    return Pixels(copy);
}

// A row's length is in 32-bit words. Widening before the product keeps large images from
// overflowing int.
uint32_t* rowOf(Pix* pix, int y) { return pixGetData(pix) + size_t(pixGetWpl(pix)) * size_t(y); }

// Reads into 32 bits and notes on the way what the pixels need, so the final depth is chosen
// without a second pass.
Pixels fromSurface(const Surface& surface) {
    Pix* const pix = pixCreate(surface.width, surface.height, 32);
    if (!pix)
        return {};
    const bool indexed = platform::hasColourTable(surface.format);
    uint32_t colourful = 0, shaded = 0;
    for (int y = 0; y < surface.height; ++y) {
        uint32_t* const row = rowOf(pix, y);
        surface.read(0, y, surface.width, row);
        for (uint32_t* pixel = row; pixel < row + surface.width; ++pixel) {
            const uint32_t value = indexed ? __builtin_bswap32(surface.decode(*pixel)) >> 8 : *pixel;
            // Compares blue with green and green with red at once: any bit that differs means the
            // pixel isn't grey.
            colourful |= (value ^ value >> 8) & 0xFFFF;
            // Compares neighbouring bits of the lowest byte, which all agree only in 00 and FF.
            // For 80 the result is 40, so the picture has shades.
            shaded |= (value ^ value >> 1) & 0x7F;
            *pixel = value << 8;
        }
    }
    // One bit is chosen only for a Mono surface. Others that happen to be purely black and white
    // become 8 bits deep.
    return Pixels(pix).inDepth(colourful ? 32 : shaded || surface.format != PixelFormat::Mono ? 8 : 1);
}

// Whether print stands on paper that is clearly darker than elsewhere. The brightest pixel of a small tile is
// its paper; unlike in a photograph, it hardly differs from that of the next tiles, and most of the tile is
// as bright. The grain of a dark panel is as often brighter as darker.
bool hasShadedPrint(const Pixels& grey) {
    // A tile is 8 pixels of the quarter-size copy, so 32 of the original. Halving that copy three
    // times gives the means on the same grid as papers and inks.
    constexpr int tile = 8, darkestPaper = 40, smooth = 8, fewestTiles = 20;
    const Pixels small = grey.halved().halved();
    const Pixels papers(pixScaleGrayMinMax(LentPix(small), tile, tile, L_CHOOSE_MAX));
    const Pixels inks(pixScaleGrayMinMax(LentPix(small), tile, tile, L_CHOOSE_MIN));
    const Pixels means = small.halved().halved().halved();
    const auto levelAt = [](const Pixels& of, int x, int y) { return int(GetRValue(of.colourAt(x, y))); };
    std::vector<int> shades;
    for (int y = 1; y + 1 < papers.height(); ++y)
        for (int x = 1; x + 1 < papers.width(); ++x) {
            const int paper = levelAt(papers, x, y), ink = levelAt(inks, x, y);
            const auto [least, most] =
                std::minmax({paper, levelAt(papers, x - 1, y), levelAt(papers, x + 1, y),
                             levelAt(papers, x, y - 1), levelAt(papers, x, y + 1)});
            // With paper 200, neighbours from 196 to 203, ink 90 and mean 180, the tile counts:
            // the spread is 7, 90 is below 130, and 3 * 20 is below 110.
            if (least >= darkestPaper && most - least <= smooth && ink < least * 2 / 3 &&
                3 * (paper - levelAt(means, x, y)) < paper - ink)
                shades.push_back(paper);
        }
    std::sort(shades.begin(), shades.end());
    // The size is tested first, so the indexing never meets an empty list. Comparing the shades at
    // 5 and 95 percent ignores a few stray tiles: 150 against 240 counts as shaded, as 240 * 4 / 5
    // is 192.
    return shades.size() >= fewestTiles &&
           shades[shades.size() / 20] < shades[shades.size() * 19 / 20] * 4 / 5;
}

} // namespace

// The header points at the same pixels and copies none. The const_cast means that an operation
// which writes to its argument changes every Pixels that shares them, so ask isOnlyOwner before
// such a call.
LentPix::LentPix(const Pixels& pixels) {
    if (pixels && (header = pixCreateHeader(pixels.width(), pixels.height(), pixels.depth())))
        pixSetData(header, const_cast<uint32_t*>(pixels.data));
}

LentPix::~LentPix() {
    if (!header)
        return;
    // The pixels belong to the Pixels object. Unless they are detached first, pixDestroy would
    // free them while still in use.
    pixSetData(header, nullptr);
    pixDestroy(&header);
}

// Empty Pixels have a count of 0 and so are not an only owner. The answer holds only while no
// other thread can copy this very object.
bool LentPix::isOnlyOwner(const Pixels& pixels) {
    const bool isOnly = pixels.pix.use_count() == 1;
    std::atomic_thread_fence(std::memory_order_acquire); // the former owners have finished reading
    return isOnly;
}

// To paint in place, the caller has to move its Pixels in; a copy passed here raises the count to
// two and leads to the copying method.
Pixels blackened(Pixels pixels, std::span<const RECT> areas) {
    if (!LentPix::isOnlyOwner(pixels))
        return pixels.blackened(areas);
    fill(LentPix(pixels), areas, blackOperation(pixels.depth()));
    return pixels;
}

Pixels::Pixels(Pix* owned) {
    // Such a result is the lent header itself, whose pixels are detached when LentPix ends. It
    // needs pixels of its own, and the extra reference must be given back.
    if (owned && owned->refcount > 1) { // the operation had nothing to do and returned its argument
        Pix* argument = std::exchange(owned, pixCopy(nullptr, owned));
        pixDestroy(&argument);
    }
    if (!owned)
        return;
    pix.reset(owned, [](Pix* last) { pixDestroy(&last); });
    // Done while nobody else shares the pixels, so that a later operation finds these bits zero
    // already.
    pixSetPadBits(owned, 0); // some operations do this to their argument
    data = pixGetData(owned);
    words = size_t(pixGetWpl(owned));
    size = {pixGetWidth(owned), pixGetHeight(owned)};
    bits = pixGetDepth(owned);
}

Pixels::Pixels(const Surface& surface) : Pixels(fromSurface(surface)) {}

// Rows of 24 bits hold blue, green and red, and become 32 bits deep. Other depths are copied byte
// by byte through l_setDataByte, as the library keeps the first pixel in the highest bits of each
// word; 13 pixels of one bit take 2 bytes.
Pixels Pixels::fromRows(const uint8_t* rows, SIZE size, int bits, size_t rowBytes) {
    Pix* const pix = pixCreate(size.cx, size.cy, bits == 24 ? 32 : bits);
    for (int y = 0; pix && y < size.cy; ++y, rows += rowBytes) {
        uint32_t* const to = rowOf(pix, y);
        if (bits == 24)
            for (int x = 0; x < size.cx; ++x)
                composeRGBPixel(rows[x * 3 + 2], rows[x * 3 + 1], rows[x * 3], to + x);
        else
            for (int i = 0; i < (size.cx * bits + 7) / 8; ++i)
                l_setDataByte(to, i, rows[i]);
    }
    return Pixels(pix);
}

// The reverse of fromRows, written with shifts so that it doesn't depend on the machine's byte
// order. With 32 bits, i = 4 is the green of pixel 1, shifted by 16; with 8 bits, i = 5 is in word
// 1, also shifted by 16.
void Pixels::toRows(uint8_t* rows, size_t rowBytes) const {
    for (int y = 0; y < size.cy; ++y, rows += rowBytes) {
        const uint32_t* const from = row(y);
        if (bits == 32)
            for (int i = 0; i < size.cx * 3; ++i)
                rows[i] = uint8_t(from[i / 3] >> (8 + i % 3 * 8));
        else
            for (int i = 0; i < (size.cx * bits + 7) / 8; ++i)
                rows[i] = uint8_t(from[i / 4] >> (24 - i % 4 * 8));
    }
}

// Passing *this shares the pixels, so the function called finds two owners and swaps bytes in a
// copy.
std::vector<std::byte> Pixels::toBmp(SIZE dpi) const { return store::toBmp(*this, dpi); }

std::vector<std::byte> toBmp(Pixels pixels, SIZE dpi) {
    if (!LentPix::isOnlyOwner(pixels)) // the writer swaps its argument's bytes meanwhile
        pixels = Pixels(pixCopy(nullptr, LentPix(pixels)));
    uint8_t* file = nullptr;
    size_t length = 0;
    {
        const LentPix lent(pixels);
        pixSetResolution(lent, dpi.cx, dpi.cy);
        pixWriteMemBmp(&file, &length, lent);
    }
    pixels = {}; // a large scan isn't held a third time
    // The library allocated the file, so its own function must free it, even if the vector below
    // throws. After a failed write both start and length are zero and the result is empty.
    const std::unique_ptr<void, void (*)(void*)> owner(file, lept_free);
    const auto* const start = reinterpret_cast<const std::byte*>(file);
    return {start, start + length};
}

// Outside a grey or coloured picture everything is white, which lets callers look past the edges.
COLORREF Pixels::colourAt(int x, int y) const {
    if (bits == 1 || x < 0 || y < 0 || x >= size.cx || y >= size.cy)
        return bits == 1 && isInk(x, y) ? RGB(0, 0, 0) : RGB(255, 255, 255);
    // Pixel 5 is in word 1, shifted by 16. The product repeats the level in all three channels: 80
    // becomes 808080.
    if (bits == 8)
        return (row(y)[x / 4] >> (24 - x % 4 * 8) & 0xFF) * 0x010101;
    // Red is in the highest byte here but in the lowest of a COLORREF.
    return __builtin_bswap32(row(y)[x]) & 0xFFFFFF;
}

// Meant for one bit, where a set bit is ink. The library refuses other depths, and the count stays
// 0.
int64_t Pixels::countInk(const RECT& area) const {
    l_int32 count = 0;
    pixCountPixels(LentPix(part(area)), &count, nullptr);
    return count;
}

// The part must lie within the picture, since its rows are read without clipping.
std::shared_ptr<Surface> Pixels::surface(const RECT& part) const {
    const auto result = Surface::create(part.right - part.left, part.bottom - part.top, PixelFormat::Rgb32);
    if (!pix || !result)
        return nullptr;
    const size_t left = size_t(part.left), right = size_t(part.right);
    for (int y = part.top; y < part.bottom; ++y) {
        const uint32_t* const from = row(y);
        auto* to = reinterpret_cast<uint32_t*>(result->row(y - part.top));
        if (bits == 32)
            for (size_t x = left; x < right; ++x)
                *to++ = from[x] >> 8;
        else if (bits == 8)
            for (size_t x = left; x < right; ++x)
                *to++ = GET_DATA_BYTE(from, x) * 0x010101u;
        else
            for (size_t x = left; x < right; ++x)
                *to++ = GET_DATA_BIT(from, x) - 1;
    }
    return result;
}

// Returns shared pixels if the depth is right already. For one bit, levels below 128 become ink.
Pixels Pixels::inDepth(int depth) const {
    if (depth == bits)
        return *this;
    const LentPix from(*this);
    return Pixels(depth == 1   ? pixConvertTo1(from, 128)
                  : depth == 8 ? pixConvertTo8(from, 0)
                               : pixConvertTo32(from));
}

Pixels Pixels::evenlyLit() const {
    const Pixels grey = inDepth(8);
    if (bits == 1 || !hasShadedPrint(grey))
        return grey;
    // The paper's shade is what remains of a small copy when all that is narrower than large letters is
    // closed.
    constexpr int reduction = 8, widestStroke = 11, darkestPaper = 64;
    // Halving and then taking the brightest of each 4 x 4 pixels reduces by 8 in all and drops
    // thin strokes. Closing with 11 then fills dark marks narrower than about 88 pixels of the
    // original.
    const Pixels small(
        pixScaleGrayMinMax(LentPix(grey.halved()), reduction / 2, reduction / 2, L_CHOOSE_MAX));
    const Pixels closed(pixCloseGray(LentPix(small), widestStroke, widestStroke));
    const Pixels smooth(pixBlockconvGray(LentPix(closed), nullptr, 1, 1));
    const Pixels paper(pixScaleToSize(LentPix(smooth), size.cx, size.cy));
    Pix* const result = paper ? pixCreate(size.cx, size.cy, 8) : nullptr;
    for (int y = 0; result && y < size.cy; ++y) {
        const auto* const from = reinterpret_cast<const uint8_t*>(grey.row(y));
        const auto* const shade = reinterpret_cast<const uint8_t*>(paper.row(y));
        auto* const to = reinterpret_cast<uint8_t*>(rowOf(result, y));
        // Goes through the bytes in memory order, not in pixel order. That works because all three
        // rows have the same width, depth and layout.
        for (size_t i = 0; i < grey.words * 4; ++i) {
            // Makes the paper white: a level of 150 on a shade of 170 becomes 225. Taking the
            // shade as 64 at least limits the brightening to about four times, and what is
            // brighter than its paper is capped at 255.
            const int level = from[i] * 255 / (shade[i] < darkestPaper ? darkestPaper : shade[i]);
            to[i] = uint8_t(level > 255 ? 255 : level);
        }
    }
    return Pixels(result);
}

Pixels Pixels::blackWhite() const {
    if (bits == 1)
        return *this;
    const Pixels grey = evenlyLit();
    Numa* histogram = pixGetGrayHistogram(LentPix(grey), 1);
    l_int32 threshold = 0;
    l_float32 ink = 0, paper = 0, inkCount = 0;
    numaSplitDistribution(histogram, 0, &threshold, &ink, &paper, &inkCount, nullptr, nullptr);
    numaDestroy(&histogram);
    constexpr int leastContrast = 32; // below it the two groups are the grain of an empty page
    // With average levels of 60 for ink and 220 for paper the threshold is 141, so 140 is still
    // ink. Without two distinct groups only levels below 100 become ink, which keeps an empty page
    // empty.
    const bool twoGroups = inkCount > 0 && paper - ink >= leastContrast;
    return Pixels(pixThresholdToBinary(LentPix(grey), twoGroups ? int(ink + paper) / 2 + 1 : 100));
}

// The area may reach beyond the picture: the canvas starts white, and the library clips what it
// copies.
Pixels Pixels::part(const RECT& area) const {
    if (const RECT whole = bounds(); EqualRect(&area, &whole))
        return *this;
    const int width = area.right - area.left, height = area.bottom - area.top;
    Pix* const result = createWhite(width, height, bits);
    pixRasterop(result, 0, 0, width, height, PIX_SRC, LentPix(*this), area.left, area.top);
    return Pixels(result);
}

// One-bit pixels come out as 8-bit grey, so the depth may differ from that of the source.
Pixels Pixels::halved() const {
    const LentPix from(*this);
    return Pixels(bits == 1 ? pixScaleToGray2(from) : pixScaleAreaMap2(from));
}

// Halves while the picture is at least twice the target both ways, so that fine strokes are
// averaged and not skipped: 4000 to 900 goes through 2000 and 1000. The result has at least 8
// bits.
Pixels Pixels::scaled(SIZE target) const {
    if (pix && size.cx >= 2 * target.cx && size.cy >= 2 * target.cy)
        return halved().scaled(target);
    const Pixels shaded = inDepth(std::max(bits, 8));
    if (!shaded || (size.cx == target.cx && size.cy == target.cy))
        return shaded;
    // The library rounds the new size to the nearest pixel.
    const float x = float(target.cx) / float(size.cx), y = float(target.cy) / float(size.cy);
    // Rounding may leave a row or column too many or too few; part() cuts it off or adds white, so
    // that the size is exactly the target.
    return Pixels(pixScaleGeneral(LentPix(shaded), x, y, 0, 0)).part({0, 0, target.cx, target.cy});
}

// Quarters go to the right, from 0 to 3. The flag mirrors top and bottom afterwards, which is not
// the same as a half turn.
Pixels Pixels::turned(int quarters, bool upsideDown) const {
    const Pixels result = quarters ? Pixels(pixRotateOrth(LentPix(*this), quarters)) : *this;
    return upsideDown ? Pixels(pixFlipTB(nullptr, LentPix(result))) : result;
}

// Turns in grey so that edges are interpolated, then returns to the former depth. The size stays,
// so corners that turn outside are lost and the gaps become white.
Pixels Pixels::rotated(double radians) const {
    const Pixels shaded = inDepth(std::max(bits, 8));
    return Pixels(pixRotateAM(LentPix(shaded), float(radians), L_BRING_IN_WHITE)).inDepth(bits);
}

Pixels Pixels::blackened(std::span<const RECT> areas) const {
    return filled(*this, areas, blackOperation(bits));
}
Pixels Pixels::whitened(std::span<const RECT> areas) const {
    return filled(*this, areas, whiteOperation(bits));
}

Pixels Pixels::whitened(const Pixels& mask) const {
    // Without a mask the result is empty, not an unchanged copy, so a failure in making the mask
    // isn't overlooked.
    Pix* const copy = mask ? pixCopy(nullptr, LentPix(*this)) : nullptr;
    pixSetMasked(copy, LentPix(mask), bits == 1 ? 0 : 0xFFFFFFFF);
    return Pixels(copy);
}

Pixels Pixels::onlyWithin(std::span<const RECT> areas) const {
    Pix* const result = createWhite(size.cx, size.cy, bits);
    const LentPix from(*this);
    for (const RECT& area : areas)
        pixRasterop(result, area.left, area.top, area.right - area.left, area.bottom - area.top, PIX_SRC,
                    from, area.left, area.top);
    return Pixels(result);
}

// The patch takes on this picture's depth first, as raster operations need equal depths. What
// reaches over the edge is clipped.
Pixels Pixels::with(const Pixels& patch, POINT corner) const {
    const Pixels alike = patch.inDepth(bits);
    Pix* const copy = alike ? pixCopy(nullptr, LentPix(*this)) : nullptr;
    pixRasterop(copy, corner.x, corner.y, alike.width(), alike.height(), PIX_SRC, LentPix(alike), 0, 0);
    return Pixels(copy);
}

} // namespace store
