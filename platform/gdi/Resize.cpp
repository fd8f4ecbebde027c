// Small pictures in other sizes, for screens of other resolutions.
#include "platform/gdi/Surface.h"

#include <pixman.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

namespace platform {
namespace {

// Applies `change` to the three colour bytes and keeps the opacity in the top byte. `change` must
// not return more than 255, or it would spill into the neighbouring colour.
template <class Change>
uint32_t withColours(uint32_t pixel, Change change) {
    const uint32_t opacity = pixel >> 24;
    uint32_t result = opacity << 24;
    for (int shift = 0; shift < 24; shift += 8)
        result |= change(pixel >> shift & 0xFF, opacity) << shift;
    return result;
}

// Colours count by their opacity: what is transparent has some, too, which must not show at the edges.
uint32_t weighted(uint32_t pixel) {
    // Colour 200 at opacity 128 becomes 25727 / 255 = 100.
    return withColours(pixel,
                       [](uint32_t colour, uint32_t opacity) { return (colour * opacity + 127) / 255; });
}
uint32_t unweighted(uint32_t pixel) {
    constexpr uint32_t faintest = 16; // sharpening falsifies the colours of what is fainter
    // The limit also keeps opacity 0 away from the division.
    return pixel >> 24 < faintest ? 0 : withColours(pixel, [](uint32_t colour, uint32_t opacity) {
        // Sharpening can lift a colour above its opacity: 120 at opacity 100 would give 306, so it
        // is cut to 255.
        return std::min<uint32_t>((colour * 255 + opacity / 2) / opacity, 255);
    });
}

void change(Surface& picture, uint32_t (*pixel)(uint32_t)) {
    for (int y = 0; y < picture.height; ++y) {
        auto* const row = reinterpret_cast<uint32_t*>(picture.row(y));
        std::transform(row, row + picture.width, row, pixel);
    }
}

using Image = std::unique_ptr<pixman_image_t, decltype(&pixman_image_unref)>;
// Only refers to the surface's memory, so the surface must outlive the image. The format has an
// alpha channel, so that opacity is filtered along with the colours.
Image imageOf(Surface& picture) {
    return {pixman_image_create_bits(PIXMAN_a8r8g8b8, picture.width, picture.height,
                                     reinterpret_cast<uint32_t*>(picture.memory()), int(picture.stride())),
            &pixman_image_unref};
}

} // namespace

// Expects a picture in Rgb32, as its rows are copied byte by byte. Weighting works in place, hence
// the copy, which is also the answer if the size stays the same. Null if no surface of the new
// size can be made.
std::shared_ptr<Surface> resized(const Surface& picture, SIZE size) {
    const auto source = Surface::create(picture.width, picture.height, PixelFormat::Rgb32);
    for (int y = 0; y < picture.height; ++y)
        std::copy_n(picture.row(y), picture.stride(), source->row(y));
    if (size.cx == picture.width && size.cy == picture.height)
        return source;
    const auto result = Surface::create(size.cx, size.cy, PixelFormat::Rgb32);
    if (!result)
        return nullptr;
    change(*source, weighted);

    const Image from = imageOf(*source), to = imageOf(*result);
    // Pixman maps from the result back to the source, so the scale is old by new: from 32 to 64
    // pixels it is 0.5.
    const pixman_fixed_t x = pixman_double_to_fixed(double(picture.width) / size.cx),
                         y = pixman_double_to_fixed(double(picture.height) / size.cy);
    pixman_transform_t transform;
    pixman_transform_init_scale(&transform, x, y);
    pixman_image_set_transform(from.get(), &transform);
    // The filter reaches beyond the picture; repeating the border pixels keeps transparency from
    // bleeding in there.
    pixman_image_set_repeat(from.get(), PIXMAN_REPEAT_PAD);
    int count = 0;
    pixman_fixed_t* const filter = pixman_filter_create_separable_convolution(
        &count, x, y, PIXMAN_KERNEL_LANCZOS2, PIXMAN_KERNEL_LANCZOS2, PIXMAN_KERNEL_BOX, PIXMAN_KERNEL_BOX, 4,
        4);
    // Pixman copies the filter values, so they can be freed at once.
    pixman_image_set_filter(from.get(), PIXMAN_FILTER_SEPARABLE_CONVOLUTION, filter, count);
    std::free(filter);
    pixman_image_composite32(PIXMAN_OP_SRC, from.get(), nullptr, to.get(), 0, 0, 0, 0, 0, 0, size.cx,
                             size.cy);
    // Weighted colours served only the filter; the result has plain ones again, like the source.
    change(*result, unweighted);
    return result;
}

} // namespace platform
