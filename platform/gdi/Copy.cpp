/*
 * Copies pixels between contexts, and from pixel memory into contexts, with scaling, mirroring,
 * raster operations and blending. Each public call describes its source as a Picture and its goal
 * as a rectangle in device points. `prepare` then cuts both to what exists, scales when needed and
 * takes a copy when source and target share a surface. After that, plain copies go through the
 * compositing library, while other operations and blending run row by row through copyRows, where
 * Translation first brings the source values into the target's form. Text and background colours
 * come from the target's state throughout.
 */
#include "platform/gdi/Copy.h"

#include "platform/core/Modules.h"
#include "platform/gdi/Painter.h"
#include "platform/gdi/Surface.h"

#include <pixman.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

using namespace platform;

namespace {

// Where pixels come from: a part of a surface, in its own points.
struct Picture {
    // Null means that there is nothing to copy; `prepare` checks for it.
    std::shared_ptr<Surface> surface;
    // May reach beyond `limits` until `limit` cuts it.
    RECT part{0, 0, 0, 0};
    RECT limits{0, 0, 0, 0}; // beyond them there is nothing to copy
    bool mirrored[2] = {};   // in x and in y
};

// A rectangle given by a corner and signed sizes.
struct Extent {
    RECT rectangle;
    bool mirrored[2];
};
// The signs of the sizes are kept apart as flags, in x and then in y, so that the later steps work
// on a rectangle and mirror separately.
Extent extentOf(const Context& context, int x, int y, int width, int height) {
    return {context.toDevice(rectangleAt(x, y, width, height)), {width < 0, height < 0}};
}

Picture pictureOf(const Context& context, const Extent& extent) {
    Picture picture;
    picture.part = extent.rectangle;
    std::copy(std::begin(extent.mirrored), std::end(extent.mirrored), picture.mirrored);
    // With a single target the picture can point straight at its surface, without a copy.
    if (context.targets.size() == 1) {
        const Target& target = context.targets.front();
        picture.surface = target.surface;
        // The visible part is in device points. The offset brings it to the surface's own points,
        // as it does with the part: with an offset of 40, columns 5 to 15 become 45 to 55.
        picture.limits = target.visible.bounds();
        OffsetRect(&picture.part, target.offset.x, target.offset.y);
        OffsetRect(&picture.limits, target.offset.x, target.offset.y);
        const RECT whole{0, 0, target.surface->width, target.surface->height};
        IntersectRect(&picture.limits, &picture.limits, &whole);
        return picture;
    }
    // The screen: put together what its windows show there.
    RECT part;
    // Outside the device there is nothing to collect, and the picture goes back without a surface.
    if (!IntersectRect(&part, &extent.rectangle, &context.device))
        return picture;
    auto together = std::make_shared<Context>();
    picture.surface = Surface::create(part.right - part.left, part.bottom - part.top, PixelFormat::Rgb32);
    picture.limits = {0, 0, part.right - part.left, part.bottom - part.top};
    // The part keeps its full size, only shifted to the new surface's points, so it may still
    // exceed the limits; `limit` later shrinks the target by the same share.
    OffsetRect(&picture.part, -part.left, -part.top);
    for (const Target& target : context.targets) {
        // One target after the other is drawn into the same surface, each clipped to its own
        // visible region. If part.left is 100, the offset of -100 puts device column 130 at column
        // 30.
        together->targets = {{picture.surface, {-part.left, -part.top}, target.visible}};
        paint(*together, [&](Painter& painter) {
            if (target.surface->image())
                painter.copy(part, target.surface->image(), part.left + target.offset.x,
                             part.top + target.offset.y);
        });
    }
    return picture;
}

// Brings pixel values of one surface to those of another.
class Translation {
public:
    Translation(const Surface& source, const Surface& target, const DrawState& state)
        : source(source), target(target) {
        // Decides once per copy how values change: direct colours stay as they are or are matched
        // to the target's table, and indices are looked up in a table made here.
        if (!hasColourTable(source.format)) {
            kind = hasColourTable(target.format) ? Kind::Nearest : Kind::Same;
        } else if (source.usesContextColours && target.usesContextColours) {
            kind = Kind::Same;
        } else {
            kind = Kind::Table;
            for (COLORREF colour : source.colours)
                table.push_back(target.encode(colour));
            // In a surface that uses the context's colours, value 0 takes the text colour and
            // value 1 the background colour, whatever its own table says.
            if (source.usesContextColours)
                table = {target.encode(state.textColour), target.encode(state.backgroundColour)};
        }
    }

    void operator()(uint32_t* values, int count) {
        if (kind == Kind::Table)
            for (int i = 0; i < count; ++i)
                values[i] = table[values[i]];
        if (kind == Kind::Nearest)
            for (int i = 0; i < count; ++i) {
                if (values[i] != last) { // pictures repeat their colours
                    last = values[i];
                    nearest = target.encode(source.decode(last));
                }
                values[i] = nearest;
            }
    }

private:
    enum class Kind { Same, Table, Nearest } kind;
    // Only references: both surfaces have to outlive the translation.
    const Surface& source;
    const Surface& target;
    std::vector<uint32_t> table;
    // The last colour and its match carry over from row to row, so a run of one colour is encoded
    // once even across rows.
    uint32_t last = 0xFFFFFFFF;
    uint32_t nearest = 0;
};

// Calls `combine(pixels, source values, first x, y, count)` for each visible row of the rectangle, with the
// picture's pixels already in the form of the target. Both have the same size.
template <class Combine>
void copyRows(Painter& painter, const RECT& rectangle, const Picture& picture, const DrawState& state,
              const Combine& combine) {
    Translation translate(*picture.surface, painter.surface, state);
    RECT part;
    const RECT bounds = painter.bounds();
    if (!IntersectRect(&part, &rectangle, &bounds))
        return;
    // Added to a target position these give the source position: with the rectangle at 100 and the
    // part at 30, dx is -70 and column 110 reads column 40. The source isn't checked against its
    // limits here, so `prepare` has to come first.
    const int dx = picture.part.left - rectangle.left, dy = picture.part.top - rectangle.top;
    std::vector<uint32_t> row(size_t(part.right - part.left));
    for (int y = part.top; y < part.bottom; ++y) {
        picture.surface->read(part.left + dx, y + dy, int(row.size()), row.data());
        translate(row.data(), int(row.size()));
        // The row may be stored in pieces. `skip` is the distance of a piece from the start of the
        // row, and the source values and x have to advance by it too.
        painter.store({part.left, y, int(row.size())}, [&](uint32_t* pixels, int skip, int count) {
            combine(pixels, row.data() + skip, part.left + skip, y, count);
        });
    }
}

// The picture as the compositing library sees it, filling a rectangle of another size. HALFTONE gives each
// pixel the average of what it covers, or between pixels their mixture; everything else takes the nearest
// pixel.
class ScaledImage {
public:
    // The surface has to be of 24 or 32 bits. The image points into its memory without owning it,
    // so the surface must outlive this object.
    ScaledImage(const Picture& picture, const RECT& rectangle, int mode) {
        Surface& surface = *picture.surface;
        const int width = picture.part.right - picture.part.left,
                  height = picture.part.bottom - picture.part.top;
        // Source pixels per target pixel: 200 columns on 100 give 2, and 50 on 100 give 0.5.
        const double x = double(width) / (rectangle.right - rectangle.left),
                     y = double(height) / (rectangle.bottom - rectangle.top);
        const bool wide = surface.format == PixelFormat::Rgb32;
        // An image of the part alone, so that nothing beyond its edges mixes in.
        uint8_t* const corner = surface.row(picture.part.top) + size_t(picture.part.left) * (wide ? 4 : 3);
        // The image begins at the part's top row. In a bottom-up surface the following rows lie at
        // lower addresses, hence the negative stride.
        image = pixman_image_create_bits(wide ? PIXMAN_x8r8g8b8 : PIXMAN_r8g8b8, width, height,
                                         reinterpret_cast<uint32_t*>(corner),
                                         surface.bottomUp ? -int(surface.stride()) : int(surface.stride()));
        pixman_transform_t transform;
        pixman_transform_init_scale(&transform, pixman_double_to_fixed(picture.mirrored[0] ? -x : x),
                                    pixman_double_to_fixed(picture.mirrored[1] ? -y : y));
        // Mirroring walks backwards from the far edge. For 10 columns on 20, the first pixel
        // centre 0.5 maps to 10 - 0.25 = 9.75, column 9, and the last, 19.5, to 0.25, column 0.
        transform.matrix[0][2] = picture.mirrored[0] ? pixman_int_to_fixed(width) : 0;
        transform.matrix[1][2] = picture.mirrored[1] ? pixman_int_to_fixed(height) : 0;
        pixman_image_set_transform(image, &transform);
        // Filters reach past the edges; there they get the edge pixels repeated instead of
        // transparent ones, which would darken the border.
        pixman_image_set_repeat(image, PIXMAN_REPEAT_PAD);
        if (mode != HALFTONE) {
            pixman_image_set_filter(image, PIXMAN_FILTER_NEAREST, nullptr, 0);
        } else if (x <= 1 && y <= 1) {
            // Nothing shrinks in either direction, so mixing neighbours is enough.
            pixman_image_set_filter(image, PIXMAN_FILTER_BILINEAR, nullptr, 0);
        } else {
            int count = 0;
            // A box as wide as the source pixels that one target pixel covers makes the average.
            // If only one direction shrinks, the other keeps a width of at least one pixel.
            pixman_fixed_t* values = pixman_filter_create_separable_convolution(
                &count, pixman_double_to_fixed(std::max(x, 1.0)), pixman_double_to_fixed(std::max(y, 1.0)),
                PIXMAN_KERNEL_BOX, PIXMAN_KERNEL_BOX, PIXMAN_KERNEL_BOX, PIXMAN_KERNEL_BOX, 4, 4);
            pixman_image_set_filter(image, PIXMAN_FILTER_SEPARABLE_CONVOLUTION, values, count);
            // The image has made its own copy of the filter values, and the array from the library
            // belongs to the caller.
            std::free(values);
        }
    }
    ~ScaledImage() { pixman_image_unref(image); }
    // A copy would release the same image twice.
    ScaledImage(const ScaledImage&) = delete;
    ScaledImage& operator=(const ScaledImage&) = delete;

    pixman_image_t* image;
};

// A picture of its own in the size of the rectangle. One with a colour table keeps it, unless it is averaged.
Picture scaled(const Picture& picture, const RECT& rectangle, const DrawState& state) {
    const int width = rectangle.right - rectangle.left, height = rectangle.bottom - rectangle.top;
    const RECT whole{0, 0, width, height};
    Picture source = picture;
    // Indices can't be averaged, only colours, so the picture becomes 32-bit first. Its rows are
    // written once more through Translation, which applies the text and background colours of the
    // state.
    if (hasColourTable(picture.surface->format) && state.stretchMode == HALFTONE) {
        source.surface = converted(*picture.surface, PixelFormat::Rgb32);
        Translation translate(*picture.surface, *source.surface, state);
        std::vector<uint32_t> row(size_t(source.surface->width));
        for (int y = 0; y < source.surface->height; ++y) {
            picture.surface->read(0, y, int(row.size()), row.data());
            translate(row.data(), int(row.size()));
            source.surface->write(0, y, int(row.size()), row.data());
        }
    }
    Surface& from = *source.surface;
    // Mirroring is done while scaling, so the result is an unmirrored picture that fills its
    // surface exactly.
    Picture result{Surface::create(width, height, from.format), whole, whole};
    // Without a surface, `prepare` reports that there is nothing to copy.
    if (!result.surface)
        return result;
    if (from.image()) {
        const ScaledImage image(source, rectangle, state.stretchMode);
        pixman_image_composite32(PIXMAN_OP_SRC, image.image, nullptr, result.surface->image(), 0, 0, 0, 0, 0,
                                 0, width, height);
        return result;
    }
    // The loops below move bare indices, which mean the same only with the same colours.
    result.surface->colours = from.colours;
    result.surface->usesContextColours = from.usesContextColours;
    const auto nearest = [](int place, int size, LONG begin, LONG end, bool mirrored) {
        // Takes the source pixel under the centre of the target pixel. Two columns on four give
        // (1, 3, 5, 7) * 2 / 8 = 0, 0, 1, 1, and mirrored 1, 1, 0, 0. With equal sizes each pixel
        // maps to itself. The 64 bits keep the product from overflowing.
        const int offset = int((2 * int64_t(place) + 1) * (end - begin) / (2 * int64_t(size)));
        return mirrored ? end - 1 - offset : begin + offset;
    };
    std::vector<uint32_t> row(size_t(from.width)), stretched(size_t(width), 0);
    for (int y = 0; y < height; ++y) {
        // Reads whole rows and picks columns from them, so the part must lie inside the surface,
        // which `limit` has seen to.
        from.read(0, nearest(y, height, source.part.top, source.part.bottom, source.mirrored[1]), from.width,
                  row.data());
        for (int x = 0; x < width; ++x)
            stretched[size_t(x)] =
                row[size_t(nearest(x, width, source.part.left, source.part.right, source.mirrored[0]))];
        result.surface->write(0, y, width, stretched.data());
    }
    return result;
}

// Leaves out what the picture doesn't have, and the same share of the target.
void limit(RECT& rectangle, Picture& picture) {
    // The uncut part is needed below as the scale for all four edges.
    const RECT part = picture.part;
    if (!IntersectRect(&picture.part, &part, &picture.limits)) {
        rectangle = {};
        return;
    }
    const auto place = [](LONG value, LONG from, LONG to, LONG begin, LONG end, bool mirrored) {
        // If a part from 0 to 10 is cut to 0 to 5 and the target spans 100 to 200, the right edge
        // becomes 100 + 5 * 100 / 10 = 150. Mirrored, the edges come out as 200 and 150. The
        // divisor isn't zero because `prepare` turns empty parts away.
        const int offset = MulDiv(value - from, end - begin, to - from);
        return mirrored ? end - offset : begin + offset;
    };
    const RECT whole = rectangle;
    rectangle.left =
        place(picture.part.left, part.left, part.right, whole.left, whole.right, picture.mirrored[0]);
    rectangle.right =
        place(picture.part.right, part.left, part.right, whole.left, whole.right, picture.mirrored[0]);
    rectangle.top =
        place(picture.part.top, part.top, part.bottom, whole.top, whole.bottom, picture.mirrored[1]);
    rectangle.bottom =
        place(picture.part.bottom, part.top, part.bottom, whole.top, whole.bottom, picture.mirrored[1]);
    // Mirrored edges arrive in reverse order.
    if (rectangle.left > rectangle.right)
        std::swap(rectangle.left, rectangle.right);
    if (rectangle.top > rectangle.bottom)
        std::swap(rectangle.top, rectangle.bottom);
}

bool sameSize(const RECT& one, const RECT& other) {
    return one.right - one.left == other.right - other.left &&
           one.bottom - one.top == other.bottom - other.top;
}

// Readies a picture for a rectangle of the target: nothing outside it, not the surface that is drawn on, and
// of the same size unless `scaleLater`. False when there is nothing to copy.
bool prepare(const Context& target, RECT& rectangle, Picture& picture, bool scaleLater) {
    if (!picture.surface || IsRectEmpty(&rectangle) || IsRectEmpty(&picture.part))
        return false;
    limit(rectangle, picture);
    // Rounding can use up the rectangle as well: 4 of 100 source columns on a target of 10 make
    // 0.4 of a pixel, which rounds to 0.
    if (IsRectEmpty(&rectangle))
        return false;
    const bool same = sameSize(rectangle, picture.part) && !picture.mirrored[0] && !picture.mirrored[1];
    // Goes by the surface, not by the areas. Drawing row by row from the surface that is being
    // drawn on could read pixels already overwritten, so such a picture is copied first.
    const bool overlaps = std::any_of(target.targets.begin(), target.targets.end(),
                                      [&](const Target& one) { return one.surface == picture.surface; });
    // This also serves for the copy when the sizes agree. Afterwards the picture has the
    // rectangle's size and no mirroring, even with `scaleLater`.
    if ((!same && !scaleLater) || overlaps)
        picture = scaled(picture, rectangle, target.state);
    return picture.surface != nullptr;
}

BOOL copy(const Context& target, RECT rectangle, Picture picture, DWORD operation) {
    const Combination combination(operation);
    // The library can do the work alone only if the operation just copies and both sides have an
    // image it can use; the surface is checked for null before it is asked for one.
    const bool plain = combination.copiesSource() && picture.surface && picture.surface->image() &&
                       std::all_of(target.targets.begin(), target.targets.end(),
                                   [](const Target& one) { return one.surface->image(); });
    // Having nothing to copy counts as success.
    if (!prepare(target, rectangle, picture, plain))
        return TRUE;
    // Asked after `prepare`, which may have scaled the picture already.
    if (plain && sameSize(rectangle, picture.part) && !picture.mirrored[0] && !picture.mirrored[1]) {
        paint(target, [&](Painter& painter) {
            painter.copy(rectangle, *picture.surface, picture.part.left, picture.part.top);
        });
    } else if (plain) {
        // Scaled while it is drawn, which saves a surface in between; one image serves all
        // targets.
        const ScaledImage image(picture, rectangle, target.state.stretchMode);
        paint(target, [&](Painter& painter) { painter.copy(rectangle, image.image, 0, 0); });
    } else {
        paint(target, [&](Painter& painter) {
            // Made for each painter because the brush's values depend on the form of the surface.
            const Ink ink(painter.surface, target.state, *target.state.brush);
            copyRows(painter, rectangle, picture, target.state,
                     [&](uint32_t* pixels, const uint32_t* source, int x, int y, int count) {
                         // Brush, source and present pixel meet here as values of the target
                         // surface; the brush goes by position, so x has to advance with i.
                         for (int i = 0; i < count; ++i)
                             pixels[i] = combination(ink.at(x + i, y), source[i], pixels[i]);
                     });
        });
    }
    return TRUE;
}

// Pixel memory counts rows from the bottom unless its height is negative.
Picture pictureOf(std::shared_ptr<Surface> surface, bool fromBottom, int x, int y, int width, int height) {
    Picture picture;
    picture.part = rectangleAt(x, y, width, height);
    // Turns rows counted from the bottom into rows from the top: in 100 rows, y = 10 with height
    // 20 spans 10 to 30 and becomes 70 to 90.
    if (fromBottom)
        picture.part = {picture.part.left, surface->height - picture.part.bottom, picture.part.right,
                        surface->height - picture.part.top};
    picture.limits = {0, 0, surface->width, surface->height};
    picture.mirrored[0] = width < 0;
    picture.mirrored[1] = height < 0;
    picture.surface = std::move(surface);
    return picture;
}

BOOL copy(const Context& target, const Extent& to, Picture picture, DWORD operation) {
    // Mirroring on both sides cancels out, so the flags are combined by exclusive or.
    for (int axis = 0; axis < 2; ++axis)
        picture.mirrored[axis] ^= to.mirrored[axis];
    return copy(target, to.rectangle, std::move(picture), operation);
}

// The part of the picture that exists, with rows and columns exchanged.
Picture transposed(const Picture& picture) {
    RECT part;
    if (!picture.surface || !IntersectRect(&part, &picture.part, &picture.limits))
        return {};
    const Surface& from = *picture.surface;
    // Width and height change places; the colours go along because indices are copied unchanged.
    Picture result{Surface::create(part.bottom - part.top, part.right - part.left, from.format)};
    result.surface->colours = from.colours;
    result.surface->usesContextColours = from.usesContextColours;
    result.limits = {0, 0, result.surface->width, result.surface->height};
    // The whole part is exchanged, not just what exists of it, so `limit` can still cut the target
    // in proportion. The flags stay false, as PlgBlt takes no negative source sizes.
    result.part = {picture.part.top, picture.part.left, picture.part.bottom, picture.part.right};
    OffsetRect(&result.part, -part.top, -part.left);
    std::vector<uint32_t> row(size_t(result.surface->height));
    // Each source row becomes a column: pixel x of row y lands in column y - part.top, row x.
    for (int y = part.top; y < part.bottom; ++y) {
        from.read(part.left, y, int(row.size()), row.data());
        for (size_t x = 0; x < row.size(); ++x)
            result.surface->write(y - part.top, int(x), 1, &row[x]);
    }
    return result;
}

// Byte by byte in 16 bits, which the compiler turns into vector instructions.
void mixInto(uint32_t* pixels, const uint32_t* colours, int count, uint8_t alpha) {
    const auto to = reinterpret_cast<uint8_t*>(pixels);
    const auto from = reinterpret_cast<const uint8_t*>(colours);
    const uint8_t rest = uint8_t(255 - alpha);
    // The sum is at most 255 * 255 + 127 = 65152 and fits 16 bits; 127 rounds to the nearest. With
    // alpha 128, 200 over 100 gives (25600 + 12700 + 127) / 255 = 150.
    for (int i = 0; i < count * 4; ++i)
        to[i] = uint8_t(uint16_t(from[i] * alpha + to[i] * rest + 127) / 255);
    // The loop mixed the unused top byte too; clearing it leaves a bare 24-bit colour.
    for (int i = 0; i < count; ++i)
        pixels[i] &= 0xFFFFFF;
}

// Programs look for this library by name and do without blending when it is missing.
const HMODULE blendingLibrary = [] {
    Module module;
    module.name = _T("msimg32.dll");
    module.entries["AlphaBlend"] = reinterpret_cast<void*>(&AlphaBlend);
    return registerModule(std::move(module));
}();

} // namespace

int SetStretchBltMode(HDC handle, int mode) {
    const auto context = findContext(handle);
    return context ? std::exchange(context->state.stretchMode, mode) : 0;
}

BOOL BitBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
            DWORD operation) {
    // Equal sizes mean no scaling, and a negative size mirrors source and target alike, which
    // cancels out.
    return StretchBlt(target, x, y, width, height, source, sourceX, sourceY, width, height, operation);
}

BOOL StretchBlt(HDC targetHandle, int x, int y, int width, int height, HDC sourceHandle, int sourceX,
                int sourceY, int sourceWidth, int sourceHeight, DWORD operation) {
    // Such an operation needs only the brush and the target, so the source handle may be null.
    if (!Combination(operation).usesSource())
        return PatBlt(targetHandle, x, y, width, height, operation);
    const auto target = findContext(targetHandle), source = findContext(sourceHandle);
    if (!target || !source)
        return FALSE;
    return copy(*target, extentOf(*target, x, y, width, height),
                pictureOf(*source, extentOf(*source, sourceX, sourceY, sourceWidth, sourceHeight)),
                operation);
}

BOOL PlgBlt(HDC targetHandle, const POINT* corners, HDC sourceHandle, int sourceX, int sourceY, int width,
            int height, HBITMAP mask, int, int) {
    const auto target = findContext(targetHandle), source = findContext(sourceHandle);
    if (!target || !source || !corners || mask || width < 0 || height < 0)
        return FALSE;
    // The corners where the picture's upper left, upper right and lower left go.
    const POINT origin = corners[0], right = corners[1], below = corners[2];
    const Picture picture = pictureOf(*source, extentOf(*source, sourceX, sourceY, width, height));
    // The edges stay parallel to the axes, so it is a stretch; an upper right corner left of the
    // origin gives a negative width and thereby mirrors.
    if (right.y == origin.y && below.x == origin.x)
        return copy(*target, extentOf(*target, origin.x, origin.y, right.x - origin.x, below.y - origin.y),
                    picture, SRCCOPY);
    // The top edge runs vertically: a quarter turn, made of a transposition and mirroring. Corners
    // (50,0), (50,100), (0,0) give width -50 and height 100, which turns the picture clockwise.
    if (right.x == origin.x && below.y == origin.y)
        return copy(*target, extentOf(*target, origin.x, origin.y, below.x - origin.x, right.y - origin.y),
                    transposed(picture), SRCCOPY);
    // Other angles and slanted shapes are refused.
    return FALSE;
}

int StretchDIBits(HDC handle, int x, int y, int width, int height, int sourceX, int sourceY, int sourceWidth,
                  int sourceHeight, const void* bits, const BITMAPINFO* description, UINT usage,
                  DWORD operation) {
    const auto target = findContext(handle);
    if (!target || !description || !bits)
        return 0;
    const auto surface = surfaceFrom(*description, bits);
    if (!surface)
        return 0;
    // A positive height means that sourceY counts from the bottom row. The outcome isn't looked
    // at: the result is the number of rows in the description, even if none was visible.
    copy(*target, extentOf(*target, x, y, width, height),
         pictureOf(surface, description->bmiHeader.biHeight > 0, sourceX, sourceY, sourceWidth, sourceHeight),
         operation);
    return surface->height;
}

int SetDIBitsToDevice(HDC handle, int x, int y, DWORD width, DWORD height, int sourceX, int sourceY,
                      UINT firstRow, UINT rows, const void* bits, const BITMAPINFO* description, UINT usage) {
    const auto target = findContext(handle);
    // The lowest int has no positive counterpart, so std::abs below couldn't take it.
    if (!target || !description || !bits || description->bmiHeader.biHeight == INT32_MIN)
        return 0;
    // `bits` holds a band of the picture: a picture of its own.
    const int whole = std::abs(description->bmiHeader.biHeight), first = int(std::min(firstRow, UINT(whole)));
    // Rows past the end are dropped: of 100 rows, 20 starting at 90 leave 10.
    const int count = int(std::min(rows, UINT(whole - first)));
    const bool fromBottom = description->bmiHeader.biHeight > 0;
    BITMAPINFOHEADER band = description->bmiHeader;
    // The sign stays, since it tells the order of rows in memory.
    band.biHeight = fromBottom ? count : -count;
    const auto surface = surfaceFrom(band, coloursOf(*description), bits);
    if (!surface)
        return 0;
    // Rows from the top, of the whole picture.
    const int bandTop = fromBottom ? whole - first - count : first;
    // With 100 rows from the bottom, a band of 10 starting at 20 has its top at 100 - 20 - 10 =
    // 70. For the full height and sourceY 0 the part starts at 0 - 70 = -70 within the band, and
    // `limit` leaves just target rows 70 to 80.
    const int partTop = fromBottom ? whole - sourceY - int(height) : sourceY;
    // Both tops already count from the top, hence `false` whatever the order in memory.
    copy(*target, extentOf(*target, x, y, int(width), int(height)),
         pictureOf(surface, false, sourceX, partTop - bandTop, int(width), int(height)), SRCCOPY);
    return count;
}

BOOL AlphaBlend(HDC targetHandle, int x, int y, int width, int height, HDC sourceHandle, int sourceX,
                int sourceY, int sourceWidth, int sourceHeight, BLENDFUNCTION blend) {
    const auto target = findContext(targetHandle), source = findContext(sourceHandle);
    // Only one alpha for the whole picture is supported, not one per pixel, and no mirroring.
    if (!target || !source || blend.BlendOp != AC_SRC_OVER || blend.AlphaFormat != 0 || width < 0 ||
        height < 0 || sourceWidth < 0 || sourceHeight < 0)
        return FALSE;
    RECT rectangle = extentOf(*target, x, y, width, height).rectangle;
    Picture picture = pictureOf(*source, extentOf(*source, sourceX, sourceY, sourceWidth, sourceHeight));
    // Scaled at once, because copyRows needs a picture of the rectangle's size.
    if (!prepare(*target, rectangle, picture, false))
        return TRUE;
    paint(*target, [&](Painter& painter) {
        const Surface& surface = painter.surface;
        copyRows(painter, rectangle, picture, target->state,
                 [&](uint32_t* pixels, const uint32_t* colours, int, int, int count) {
                     if (!hasColourTable(surface.format))
                         return mixInto(pixels, colours, count, blend.SourceConstantAlpha);
                     // Indices can't be mixed: both are turned into colours, and the mixture is
                     // encoded into the target's table again.
                     for (int i = 0; i < count; ++i) {
                         const COLORREF from = surface.decode(colours[i]);
                         COLORREF mixed = surface.decode(pixels[i]);
                         mixInto(&mixed, &from, 1, blend.SourceConstantAlpha);
                         pixels[i] = surface.encode(mixed);
                     }
                 });
    });
    return TRUE;
}
