// Fills, copies and scaling of a large surface through a device context, against the compositing library
// alone.
#include "benchmarks/Ratio.h"
#include "platform/gdi/Copy.h"
#include "platform/gdi/Surface.h"

#include <pixman.h>

#include <cstdlib>

using namespace platform;

namespace {

// Each of the three ratios does one drawing job twice, first by a GDI call on a memory device
// context, then by pixman on the pixels of a surface. A Picture joins the surface, the bitmap made
// from it and a context that has the bitmap selected, so both sides write to the same target.
// Brushes, scaling filter and pictures are made before the measuring starts, so they don't count.
constexpr int width = 1200, height = 900;

struct Picture {
    // The members are initialised in the order of their declaration, which matters here: the
    // bitmap needs the surface, and former needs both context and bitmap.
    explicit Picture(int width = ::width, int height = ::height)
        : surface(Surface::create(width, height, PixelFormat::Rgb32)), bitmap(addBitmap(surface)),
          context(CreateCompatibleDC(nullptr)), former(SelectObject(context, bitmap)) {}
    // A bitmap can't be deleted while a context has it selected, so the former one goes back
    // first.
    ~Picture() {
        SelectObject(context, former);
        DeleteObject(bitmap);
        DeleteDC(context);
    }
    // A copy would delete the same bitmap and context a second time.
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    std::shared_ptr<Surface> surface;
    HBITMAP bitmap;
    HDC context;
    HGDIOBJ former;
};

void scale(int targetWidth, int targetHeight) {
    const Picture source, target(targetWidth, targetHeight);
    // A second image over the source's pixels, so that transform and filter stay off the surface's
    // own image. It doesn't own the pixels, so source has to outlive it.
    pixman_image_t* image = pixman_image_create_bits(PIXMAN_x8r8g8b8, width, height,
                                                     reinterpret_cast<uint32_t*>(source.surface->memory()),
                                                     int(source.surface->stride()));
    pixman_transform_t transform;
    // A pixman transform leads from target to source, so the factor is source pixels per target
    // pixel: 1200 / 500 = 2.4 across and 900 / 375 = 2.4 down.
    const pixman_fixed_t x = pixman_double_to_fixed(double(width) / targetWidth),
                         y = pixman_double_to_fixed(double(height) / targetHeight);
    pixman_transform_init_scale(&transform, x, y);
    pixman_image_set_transform(image, &transform);
    // Filter samples beyond the border take the nearest edge pixel instead of a transparent one.
    pixman_image_set_repeat(image, PIXMAN_REPEAT_PAD);
    int count = 0;
    pixman_fixed_t* filter = pixman_filter_create_separable_convolution(
        &count, x, y, PIXMAN_KERNEL_BOX, PIXMAN_KERNEL_BOX, PIXMAN_KERNEL_BOX, PIXMAN_KERNEL_BOX, 4, 4);
    pixman_image_set_filter(image, PIXMAN_FILTER_SEPARABLE_CONVOLUTION, filter, count);
    // The image has made its own copy of the filter values.
    std::free(filter);
    SetStretchBltMode(target.context, HALFTONE);
    ratio(
        "scale", 1.3,
        [&] {
            StretchBlt(target.context, 0, 0, targetWidth, targetHeight, source.context, 0, 0, width, height,
                       SRCCOPY);
        },
        [&] {
            pixman_image_composite32(PIXMAN_OP_SRC, image, nullptr, target.surface->image(), 0, 0, 0, 0, 0, 0,
                                     targetWidth, targetHeight);
        });
    pixman_image_unref(image);
}

const Benchmark drawing([] {
    const Picture source, target;
    const RECT all{0, 0, width, height};
    const HBRUSH brush = CreateSolidBrush(RGB(20, 40, 60));
    ratio(
        "fill", 1.3, [&] { FillRect(target.context, &all, brush); },
        [&] {
            const pixman_box32_t box{0, 0, width, height};
            // Pixman's channels have 16 bits, so each byte of the brush colour is doubled: 20 is
            // 0x14 and becomes 0x1414.
            const pixman_color_t colour{0x1414, 0x2828, 0x3C3C, 0xFFFF};
            pixman_image_fill_boxes(PIXMAN_OP_SRC, target.surface->image(), &colour, 1, &box);
        });
    DeleteObject(brush);
    ratio(
        "copy", 1.3, [&] { BitBlt(target.context, 0, 0, width, height, source.context, 0, 0, SRCCOPY); },
        [&] {
            pixman_image_composite32(PIXMAN_OP_SRC, source.surface->image(), nullptr, target.surface->image(),
                                     0, 0, 0, 0, 0, 0, width, height);
        });
    scale(500, 375);
});

} // namespace
