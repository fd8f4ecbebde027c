/*
 * Paints colours, brushes, letter masks and pictures into a surface, clipped to what a context may
 * paint on. The Painter's constructor works out the clip area in surface coordinates; its methods
 * take the caller's coordinates, add the offset and intersect with that area, either directly or
 * through store(). For brushes and raster operations, Ink converts the brush to the surface's
 * pixel values, Combination turns the operation code into bitwise terms, and the free fill()
 * functions apply both to the pixels. Surfaces differ in format, so the methods choose a path for
 * each kind.
 */
#include "platform/gdi/Painter.h"

#include "platform/core/Machine.h"

#include <algorithm>
#include <cstring>
#include <cwchar>

namespace platform {

Combination::Combination(DWORD operation) : table(uint8_t(operation >> 16)) {
    for (int i = 0; i < 8; ++i)
        terms[i] = table >> i & 1 ? ~0u : 0;
    // Turns the truth table into an XOR of ANDs, so that whole pixels can be combined with bit
    // operations instead of bit by bit. The index is pattern * 4 + source * 2 + target. For table
    // 0x5A, pattern XOR target, just terms 4 and 1 remain set.
    for (int operand = 1; operand < 8; operand *= 2)
        for (int i = 0; i < 8; ++i)
            if (i & operand)
                terms[i] ^= terms[i ^ operand];
}

Combination Combination::ofPen(int rop2) {
    // A pen has no source operand, so each pair of bits is written twice, for source 0 and 1.
    // R2_COPYPEN is 13: pairs is 12, the low half is 0 and the high half 3, which gives table
    // 0xF0, a plain copy of the pattern.
    const DWORD pairs = DWORD(std::clamp(rop2, 1, 16) - 1); // a bit for each pen * 2 + target
    return Combination((pairs & 3) << 16 | (pairs & 3) << 18 | (pairs >> 2) << 20 | (pairs >> 2) << 22);
}

namespace {

// (colour * alpha + pixel * (255 - alpha)) / 255, rounded, for all three channels: red and blue side by side.
inline uint32_t mix(uint32_t colour, uint32_t pixel, uint32_t alpha) {
    const uint32_t rest = 255 - alpha;
    // Red and blue lie 16 bits apart, and a product sum is at most 255 * 255 + 128, so red and
    // blue can't run into each other.
    uint32_t pair = (colour & 0xFF00FF) * alpha + (pixel & 0xFF00FF) * rest + 0x800080;
    uint32_t green = (colour >> 8 & 0xFF) * alpha + (pixel >> 8 & 0xFF) * rest + 0x80;
    // Adding the high byte before the shift divides by 255 instead of 256. For 255 over 0 at alpha
    // 128 the sum is 32768, plus 128, shifted: 128. The top byte of the result is 0.
    pair = (pair + (pair >> 8 & 0xFF00FF)) >> 8 & 0xFF00FF;
    green = (green + (green >> 8)) & 0xFF00;
    return pair | green;
}

// Of a 32-bit surface. The C library fills long rows much faster than pixman, but a call for each row of a
// narrow box, such as a frame or a shadow, costs more than the row.
void fillBox(Surface& surface, const pixman_box32_t box, uint32_t value) {
    // wmemset writes units of wchar_t, so these must be as large as a pixel.
    static_assert(sizeof(wchar_t) == sizeof value);
    constexpr int blockWidth = 4, longRow = 48;
    const uint32_t block[blockWidth] = {value, value, value, value};
    const int width = box.x2 - box.x1;
    const auto eachRow = [&](const auto& fillRow) {
        uint32_t* const top = reinterpret_cast<uint32_t*>(surface.row(box.y1)) + box.x1;
        // Counted in pixels. In a bottom-up surface the next row down lies earlier in memory,
        // hence the negative step.
        const ptrdiff_t step = surface.bottomUp ? -surface.width : surface.width;
        for (int y = 0; y < box.y2 - box.y1; ++y)
            fillRow(top + y * step);
    };
    if (width >= longRow)
        eachRow([&](uint32_t* row) {
            std::wmemset(reinterpret_cast<wchar_t*>(row), wchar_t(value), size_t(width));
        });
    else if (width >= blockWidth)
        eachRow([&](uint32_t* row) {
            // The last block is moved back to end at the edge and may overlap the one before: a
            // width of 10 is written at 0, 4 and 6.
            for (int x = 0; x < width; x += blockWidth)
                std::memcpy(row + std::min(x, width - blockWidth), block, sizeof block);
        });
    else
        eachRow([&](uint32_t* row) { std::fill_n(row, width, value); });
}

} // namespace

Painter::Painter(const Context& context, const Target& target)
    : surface(*target.surface), area(context.paintable(target)), offset(target.offset) {
    area.move(offset.x, offset.y);
    // After this the area lies inside the surface, so the methods that intersect with it can write
    // without checking coordinates again.
    area &= Region(RECT{0, 0, surface.width, surface.height});
    const RECT reach = area.bounds();
    // Marks everything that this painter may reach as touched at once, whatever is painted later.
    UnionRect(&surface.touched, &surface.touched, &reach);
}

RECT Painter::bounds() const {
    RECT result = area.bounds();
    // Goes back to the caller's coordinates, the reverse of the move in the constructor.
    OffsetRect(&result, -offset.x, -offset.y);
    return result;
}

void Painter::fill(const RECT& rectangle, COLORREF colour) { fill(Region(rectangle), colour); }

void Painter::fill(const Region& region, COLORREF colour) {
    Region part = region;
    part.move(offset.x, offset.y);
    part &= area;
    int count = 0;
    const pixman_box32_t* boxes = pixman_region32_rectangles(part.raw(), &count);
    if (surface.format == PixelFormat::Rgb32) {
        // The top byte is set to 0xFF, so filled pixels count as opaque.
        for (; count > 0; --count, ++boxes)
            fillBox(surface, *boxes, surface.encode(colour) | 0xFF000000);
        return;
    }
    if (surface.image()) {
        // Pixman takes 16 bits per channel; multiplying by 257 maps 0xFF to 0xFFFF exactly.
        const pixman_color_t value{uint16_t(GetRValue(colour) * 257), uint16_t(GetGValue(colour) * 257),
                                   uint16_t(GetBValue(colour) * 257), 0xFFFF};
        pixman_image_fill_boxes(PIXMAN_OP_SRC, surface.image(), &value, count, boxes);
        return;
    }
    // The remaining formats have no pixman image. One encoded row per box is prepared and written
    // to each of its lines.
    const uint32_t value = surface.encode(colour);
    for (; count > 0; --count, ++boxes) {
        buffer.assign(size_t(boxes->x2 - boxes->x1), value);
        for (int y = boxes->y1; y < boxes->y2; ++y)
            surface.write(boxes->x1, y, boxes->x2 - boxes->x1, buffer.data());
    }
}

void Painter::cover(Span span, const uint8_t* opacity, COLORREF colour) {
    const uint32_t value = surface.encode(colour);
    const bool indexed = hasColourTable(surface.format);
    store(span, [&](uint32_t* pixels, int skip, int count) {
        for (int i = 0; i < count; ++i) {
            const uint32_t alpha = opacity[skip + i];
            // Pixels of an indexed format are numbers in a colour table and can't be mixed, so
            // half opacity or more paints fully and less paints nothing. `skip` is the number of
            // entries cut off on the left.
            if (alpha == 255 || (indexed && alpha >= 128))
                pixels[i] = value;
            else if (alpha && !indexed)
                pixels[i] = mix(value, pixels[i], alpha);
        }
    });
}

void Painter::blend(Span span, const uint32_t* colours) {
    const bool indexed = hasColourTable(surface.format);
    store(span, [&](uint32_t* pixels, int skip, int count) {
        for (int i = 0; i < count; ++i) {
            // The colour is not multiplied by its opacity beforehand; mix() does that.
            const uint32_t colour = colours[skip + i] & 0xFFFFFF, alpha = colours[skip + i] >> 24;
            if (alpha == 0)
                continue;
            if (!indexed)
                pixels[i] = alpha == 255 ? colour : mix(colour, pixels[i], alpha);
            else if (alpha >= 128)
                pixels[i] = surface.encode(RGB(int(colour >> 16), int(colour >> 8), int(colour)));
        }
    });
}

void Painter::copy(const RECT& rectangle, pixman_image_t* source, int sourceX, int sourceY) {
    Region part(rectangle);
    part.move(offset.x, offset.y);
    part &= area;
    int count = 0;
    const pixman_box32_t* box = pixman_region32_rectangles(part.raw(), &count);
    // Leads from a surface coordinate to the matching source one, so clipping on the left also
    // skips source columns. With a left edge of 10, an offset of 100 and source 0, dx is -110, and
    // a box starting at 115 reads from column 5.
    const int dx = sourceX - rectangle.left - offset.x, dy = sourceY - rectangle.top - offset.y;
    for (; count > 0; --count, ++box)
        pixman_image_composite32(PIXMAN_OP_SRC, source, nullptr, surface.image(), box->x1 + dx, box->y1 + dy,
                                 0, 0, box->x1, box->y1, box->x2 - box->x1, box->y2 - box->y1);
}

void Painter::copy(const RECT& rectangle, Surface& source, int sourceX, int sourceY) {
    // Pixman has no fast path between 24 and 32 bits, and copies rows more slowly than the C library.
    Region part(rectangle);
    part.move(offset.x, offset.y);
    part &= area;
    const int dx = sourceX - rectangle.left - offset.x, dy = sourceY - rectangle.top - offset.y;
    // The format's value serves as its number of bits per pixel.
    const size_t bytes = size_t(surface.format) / 8;
    // Treats a row as 32-bit words. So if the formats differ, one of the two surfaces has to be
    // Rgb32.
    const auto wordsAt = [](Surface& wide, int x, int y) {
        return reinterpret_cast<uint32_t*>(wide.row(y)) + x;
    };
    for (const RECT& box : part.rectangles())
        for (int y = box.top; y < box.bottom; ++y)
            if (source.format == surface.format)
                std::memmove(surface.row(y) + size_t(box.left) * bytes,
                             source.row(y + dy) + size_t(box.left + dx) * bytes,
                             size_t(box.right - box.left) * bytes);
            else if (surface.format == PixelFormat::Rgb32)
                source.read(box.left + dx, y + dy, box.right - box.left, wordsAt(surface, box.left, y));
            else
                surface.write(box.left, y, box.right - box.left, wordsAt(source, box.left + dx, y + dy));
}

Ink::Ink(const Surface& surface, const DrawState& state, const Brush& brush)
    : colour(brush.systemColour >= 0 ? systemColour(brush.systemColour) : brush.colour),
      value(surface.encode(colour)) {
    if (!brush.pattern)
        return;
    const Surface& pattern = *brush.pattern;
    width = pattern.width;
    height = pattern.height;
    origin = state.brushOrigin;
    // The pattern is converted once to the surface's own pixel values, so painting needs no
    // conversion per pixel.
    tile.resize(size_t(width) * size_t(height));
    for (int y = 0; y < height; ++y)
        pattern.read(0, y, width, &tile[size_t(y) * size_t(width)]);
    const uint32_t contextColours[] = {surface.encode(state.textColour),
                                       surface.encode(state.backgroundColour)};
    // A pattern that uses the context's colours holds 0 for the text colour and 1 for the
    // background. Others are decoded and encoded again for this surface.
    for (uint32_t& pixel : tile)
        pixel = pattern.usesContextColours ? contextColours[pixel] : surface.encode(pattern.decode(pixel));
}

void fill(Painter& painter, const RECT& rectangle, const Ink& ink, const Combination& combination) {
    // A plain colour that ignores the target needs no reading of pixels and takes the faster path.
    if (ink.plain() && combination.copiesPattern())
        return painter.fill(rectangle, ink.colour);
    RECT part;
    const RECT bounds = painter.bounds();
    if (!IntersectRect(&part, &rectangle, &bounds))
        return;
    for (int y = part.top; y < part.bottom; ++y)
        painter.store({part.left, y, part.right - part.left}, [&](uint32_t* pixels, int skip, int count) {
            // Decided once per run rather than per pixel. No source takes part here, so that
            // operand is 0.
            if (ink.plain()) {
                const uint32_t value = ink.at(0, 0);
                for (int i = 0; i < count; ++i)
                    pixels[i] = combination(value, 0, pixels[i]);
            } else {
                // Adding `skip` keeps the pattern in place when clipping cuts off the start of the
                // row.
                for (int i = 0; i < count; ++i)
                    pixels[i] = combination(ink.at(part.left + skip + i, y), 0, pixels[i]);
            }
        });
}

void fill(Painter& painter, const Region& region, const Ink& ink, const Combination& combination) {
    // The rectangles of a region don't overlap, so an operation such as XOR meets each pixel once.
    for (const RECT& rectangle : region.rectangles())
        fill(painter, rectangle, ink, combination);
}

RECT rectangleAt(int x, int y, int width, int height) {
    // The sums are made in 64 bits, since a large position plus a large size could overflow an
    // int.
    const LONG left = kept(x), top = kept(y), right = kept(int64_t(x) + width),
               bottom = kept(int64_t(y) + height);
    // A negative size extends to the left or upwards: 10 with a width of -4 gives 6 to 10.
    return {std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)};
}

COLORREF systemColour(int index) {
    const auto& colours = machine().colours;
    // An index outside the table gives 0, which is black.
    return index >= 0 && index < int(colours.size()) ? colours[size_t(index)] : 0;
}

} // namespace platform
