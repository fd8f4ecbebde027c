/*
 * Scales part of a picture onto a surface with pixman, in bands of 32 rows. For each band, Axis
 * works out which source pixels it needs; these are fetched as 32 bits, scaled into one reused
 * band surface and written to the target row by row. Positions count from the destination's
 * corner, even where that lies outside the target.
 */
#include "toolkit/store/Stretch.h"

#include <pixman.h>

#include <algorithm>
#include <cmath>

namespace store {
namespace {

// One direction of the mapping, in the library's fixed point but wider.
struct Axis {
    Axis(double step, double start, int length)
        : step(std::llround(step * pixman_fixed_1)), start(std::llround(start * pixman_fixed_1)),
          length(length) {}

    // 64 bits, because pixman's own 16.16 numbers end below 32768 pixels.
    int64_t at(int target) const { return start + step * target; }
    // The source pixels that the targets from `first` to `end` need.
    std::pair<int, int> reach(int first, int end) const {
        // The margin leaves the filter its neighbours. With a step of 1.5 from 0, targets 0 to 32
        // end at 48 and reach to 50, if the source is that long. The clamps leave at least one
        // pixel, even beyond the source.
        const int from = int(std::clamp<int64_t>(at(first) / pixman_fixed_1 - 1, 0, length - 1));
        return {from, int(std::clamp<int64_t>(at(end) / pixman_fixed_1 + 2, from + 1, length))};
    }
    // Measured from the start of the fetched piece, which keeps the number small enough for 32
    // bits: at a step of 1.5, target 100 lies at 150, and in a piece from 149 at 1.
    pixman_fixed_t offset(int target, int sourceFrom) const {
        return pixman_fixed_t(at(target) - int64_t(sourceFrom) * pixman_fixed_1);
    }

    const int64_t step, start;
    const int length;
};

} // namespace

// Pixman is fast only from 32 bits into 32 bits. So the source is widened, scaled and narrowed again, in
// bands that fit the processor's cache.
void stretch(const Pixels& source, const Stretch& by, platform::Surface& target, const RECT& destination) {
    constexpr int bandHeight = 32;
    const RECT whole{0, 0, target.width, target.height};
    RECT visible;
    if (!IntersectRect(&visible, &destination, &whole))
        return;
    const Axis across(by.x, by.left, source.width()), down(by.y, by.top, source.height());
    // What is clipped off still counts: a destination that starts at -50 begins with its target
    // 50.
    const int width = visible.right - visible.left, firstX = visible.left - destination.left;
    const auto [left, right] = across.reach(firstX, firstX + width);
    const auto band = platform::Surface::create(width, bandHeight, platform::PixelFormat::Rgb32);
    for (int y = visible.top; y < visible.bottom; y += bandHeight) {
        const int height = std::min(bandHeight, visible.bottom - y), firstY = y - destination.top;
        const auto [top, bottom] = down.reach(firstY, firstY + height);
        const auto wide = source.surface({left, top, right, bottom});
        pixman_transform_t transform;
        pixman_transform_init_scale(&transform, pixman_fixed_t(across.step), pixman_fixed_t(down.step));
        transform.matrix[0][2] = across.offset(firstX, left);
        transform.matrix[1][2] = down.offset(firstY, top);
        pixman_image_set_transform(wide->image(), &transform);
        // The horizontal step alone decides whether this is an enlargement.
        const bool sharp = by.x < 1 && !by.soft;
        pixman_image_set_filter(wide->image(), sharp ? PIXMAN_FILTER_NEAREST : PIXMAN_FILTER_BILINEAR,
                                nullptr, 0);
        // At the source's border the piece has no margin, so its outermost pixels are repeated.
        pixman_image_set_repeat(wide->image(), PIXMAN_REPEAT_PAD);
        pixman_image_composite32(PIXMAN_OP_SRC, wide->image(), nullptr, band->image(), 0, 0, 0, 0, 0, 0,
                                 width, height);
        for (int row = 0; row < height; ++row)
            target.write(visible.left, y + row, width, reinterpret_cast<const uint32_t*>(band->row(row)));
    }
}

} // namespace store
