#include "toolkit/kernel/PageImages.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int failed = -1;
constexpr int thumbnailSide = 256;

struct AreaOptions {
    int first = 0, alignment = 4, last = 1;
};
AreaOptions options;
int areaMode = AREA_PLAIN;

std::shared_ptr<store::Picture> imageOf(HPAGE page, int image) {
    const auto picture = store::Picture::find(page);
    if (!picture)
        return nullptr;
    switch (image) {
    case 2:
        return picture;
    case 3:
        return picture->blackWhite();
    case 5:
        return picture->thumbnail(thumbnailSide);
    }
    return nullptr;
}

IMGINFO describe(const store::Picture& picture, int width, int height, bool oneBit, int alignment) {
    const int bits = oneBit ? 1 : picture.isGrey() ? 8 : 24;
    const int rowBytes = ((width * bits + 7) / 8 + alignment - 1) / alignment * alignment;
    return {width, height, picture.xDpi, picture.yDpi, rowBytes, WORD(bits), WORD(picture.typeCode(oneBit))};
}

bool isInk(const platform::Surface& surface, int x, int y) { return surface.row(y)[x * 4] < 128; }
void setBit(BYTE* row, int x) { row[x / 8] |= BYTE(0x80 >> (x % 8)); }

int scaled(int position, int to, int from) { return int(int64_t(position) * to / from); }

// Thin strokes survive: one dark pixel is enough for the one that stands for it.
void takeInk(const store::Picture& picture, const RECT& part, const IMGINFO& info, BYTE* rows) {
    const int width = part.right - part.left, height = part.bottom - part.top;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (isInk(*picture.pixels(), part.left + x, part.top + y))
                setBit(rows + scaled(y, info.height, height) * info.rowBytes, scaled(x, info.width, width));
}

void takePixels(const platform::Surface& surface, const IMGINFO& info, BYTE* rows) {
    for (int y = 0; y < info.height; ++y, rows += info.rowBytes)
        for (int x = 0; x < info.width; ++x) {
            const uint8_t* const pixel = surface.row(y) + x * 4;
            if (info.bitsPerPixel == 24)
                std::copy_n(pixel, 3, rows + x * 3);
            else if (info.bitsPerPixel == 8)
                rows[x] = pixel[0];
            else if (isInk(surface, x, y))
                setBit(rows, x);
        }
}

} // namespace

int krnGetImgInfo(int, HPAGE page, int image, IMGINFO* info) {
    const auto picture = imageOf(page, image);
    if (!picture || !info)
        return failed;
    *info = describe(*picture, picture->width(), picture->height(), image == 3, 4);
    return 0;
}

int krnGetImgArea(int, HPAGE page, int image, const RECT& area, const SIZE* size, IMGINFO* info,
                  BYTE*& buffer) {
    const int mode = std::exchange(areaMode, AREA_PLAIN);
    const bool oneBit = image == 3 || mode == AREA_ONE_BIT;
    auto picture = imageOf(page, image);
    if (picture && oneBit)
        picture = picture->blackWhite();
    if (!picture || !info)
        return failed;
    const RECT part{std::max(area.left, 0), std::max(area.top, 0), std::min(area.right, picture->width()),
                    std::min(area.bottom, picture->height())};
    const int width = part.right - part.left, height = part.bottom - part.top;
    const SIZE wanted = size ? *size : SIZE{width, height};
    if (width <= 0 || height <= 0)
        return failed;
    const auto surface = platform::Surface::create(wanted.cx, wanted.cy, platform::PixelFormat::Rgb32);
    if (!surface)
        return failed;
    const IMGINFO result = describe(*picture, wanted.cx, wanted.cy, oneBit, options.alignment);
    auto* const rows = new BYTE[size_t(result.rowBytes) * size_t(result.height)]();
    if (oneBit && mode == AREA_KEEPS_INK && wanted.cx <= width && wanted.cy <= height) {
        takeInk(*picture, part, result, rows);
    } else {
        picture->draw(*surface, {0, 0, wanted.cx, wanted.cy}, part);
        takePixels(*surface, result, rows);
    }
    *info = result;
    buffer = rows;
    return 0;
}

int krnFree(BYTE* buffer) {
    delete[] buffer;
    return buffer ? 0 : failed;
}

int KernelGetAreaOptions(int, int* first, int* alignment, int* last) {
    *first = options.first;
    *alignment = options.alignment;
    *last = options.last;
    return 0;
}
int KernelSetAreaOptions(int, int first, int alignment, int last) {
    if (alignment != 2 && alignment != 4)
        return failed;
    options = {first, alignment, last};
    return 0;
}
int KernelSetAreaMode(int, int mode) {
    areaMode = mode;
    return 0;
}
