#include "toolkit/store/Picture.h"

#include "platform/core/Files.h"
#include "platform/core/Handle.h"
#include "platform/core/Text.h"
#include "platform/gdi/Surface.h"

#include <pixman.h>

#include <pixman.h>

#include <algorithm>
#include <span>
#include <string_view>

namespace store {
namespace {

using platform::PixelFormat;
using platform::Surface;

platform::HandleTable<std::weak_ptr<Picture>>& tokens() {
    static platform::HandleTable<std::weak_ptr<Picture>> table(platform::tokenHandles);
    return table;
}

struct Scale {
    double x, y;   // source pixels a target pixel
    double dx, dy; // source point of the target's corner
};

void scale(Surface& source, const Scale& by, Surface& target, const RECT& destination) {
    pixman_image_t* const from = source.image();
    pixman_transform_t transform;
    pixman_transform_init_scale(&transform, pixman_double_to_fixed(by.x), pixman_double_to_fixed(by.y));
    transform.matrix[0][2] = pixman_double_to_fixed(by.dx);
    transform.matrix[1][2] = pixman_double_to_fixed(by.dy);
    pixman_image_set_transform(from, &transform);
    // Enlarged pixels stay sharp.
    pixman_image_set_filter(from, by.x < 1 ? PIXMAN_FILTER_NEAREST : PIXMAN_FILTER_BILINEAR, nullptr, 0);
    pixman_image_set_repeat(from, PIXMAN_REPEAT_PAD);
    pixman_image_composite32(PIXMAN_OP_SRC, from, nullptr, target.image(), 0, 0, 0, 0, destination.left,
                             destination.top, destination.right - destination.left,
                             destination.bottom - destination.top);
    // Others use the surface too.
    pixman_image_set_transform(from, nullptr);
    pixman_image_set_filter(from, PIXMAN_FILTER_NEAREST, nullptr, 0);
    pixman_image_set_repeat(from, PIXMAN_REPEAT_NONE);
}

void fillWhite(Surface& target, const RECT& part) {
    const size_t bytes = target.format == PixelFormat::Rgb24 ? 3 : 4;
    for (int y = std::max(0, part.top); y < std::min(target.height, part.bottom); ++y) {
        const int left = std::max(0, part.left), right = std::min(target.width, part.right);
        if (left < right)
            std::fill_n(target.row(y) + size_t(left) * bytes, size_t(right - left) * bytes, uint8_t(0xFF));
    }
}

// The level of grey that parts ink from paper best: the two groups differ most between, least within.
int inkThreshold(const std::array<int64_t, 256>& counts) {
    int64_t all = 0, sum = 0;
    for (int level = 0; level < 256; ++level) {
        all += counts[size_t(level)];
        sum += level * counts[size_t(level)];
    }
    int64_t below = 0, sumBelow = 0;
    double best = -1;
    int threshold = 127;
    for (int level = 0; level < 255; ++level) {
        below += counts[size_t(level)];
        sumBelow += level * counts[size_t(level)];
        if (below == 0 || below == all)
            continue;
        const double apart = double(sumBelow) / double(below) - double(sum - sumBelow) / double(all - below);
        const double quality = double(below) * double(all - below) * apart * apart;
        if (quality > best) {
            best = quality;
            threshold = level;
        }
    }
    return threshold;
}

int greyOf(const uint8_t* pixel) { return (pixel[0] * 29 + pixel[1] * 150 + pixel[2] * 77) >> 8; }

// As a PNG file tells it in its chunk "pHYs", in pixels a metre.
SIZE resolutionOf(std::span<const uint8_t> file) {
    constexpr SIZE unknown{300, 300};
    const auto number = [&](size_t at) {
        return uint32_t(file[at]) << 24 | uint32_t(file[at + 1]) << 16 | uint32_t(file[at + 2]) << 8 |
               file[at + 3];
    };
    // Each chunk: length, name, content, checksum.
    for (size_t at = 8; at + 21 <= file.size(); at += size_t(number(at)) + 12) {
        const std::string_view name(reinterpret_cast<const char*>(&file[at + 4]), 4);
        if (name == "IDAT")
            break;
        if (name != "pHYs" || file[at + 16] != 1)
            continue;
        const SIZE dpi{int(number(at + 8) * 0.0254 + 0.5), int(number(at + 12) * 0.0254 + 0.5)};
        const bool sound = std::min(dpi.cx, dpi.cy) >= 20 && std::max(dpi.cx, dpi.cy) <= 9600;
        return sound ? dpi : unknown;
    }
    return unknown;
}

} // namespace

Picture::Picture(const Surface& given, int xDpi, int yDpi) : xDpi(xDpi), yDpi(yDpi) {
    auto copy = Surface::create(given.width, given.height, PixelFormat::Rgb32);
    for (int y = 0; y < given.height; ++y) {
        uint8_t* to = copy->row(y);
        const uint8_t* from = given.row(y);
        for (int x = 0; x < given.width; ++x, to += 4) {
            if (given.format == PixelFormat::Rgb32 || given.format == PixelFormat::Rgb24) {
                std::copy_n(from, 3, to);
                from += given.format == PixelFormat::Rgb32 ? 4 : 3;
            } else {
                const COLORREF colour = given.pixel(x, y);
                to[0] = GetBValue(colour), to[1] = GetGValue(colour), to[2] = GetRValue(colour);
            }
            to[3] = 0xFF;
            grey &= to[0] == to[1] && to[1] == to[2];
        }
    }
    levels.push_back(std::move(copy));
}

Picture::~Picture() {
    if (number)
        tokens().remove(number);
}

std::shared_ptr<Surface> Picture::level(size_t number) {
    while (levels.size() <= number) {
        Surface& last = *levels.back();
        auto half =
            Surface::create(std::max(1, last.width / 2), std::max(1, last.height / 2), PixelFormat::Rgb32);
        // Sampled between four pixels: their mean.
        scale(last, {2, 2, 0, 0}, *half, {0, 0, half->width, half->height});
        levels.push_back(std::move(half));
    }
    return levels[number];
}

void Picture::draw(Surface& target, const RECT& destination, const RECT& source) {
    const int width = destination.right - destination.left, height = destination.bottom - destination.top;
    if (width <= 0 || height <= 0)
        return;
    double x = double(source.right - source.left) / width, y = double(source.bottom - source.top) / height;
    size_t number = 0;
    double size = 1;
    while (std::min(x, y) >= 2 * size && std::min(width * 1.0, levels[0]->width / (2 * size)) >= 1 &&
           std::min(levels[0]->width, levels[0]->height) >= 2 * size) {
        ++number;
        size *= 2;
    }
    scale(*level(number), {x / size, y / size, source.left / size, source.top / size}, target, destination);

    // What lies beyond the picture was padded with its border.
    const auto targetX = [&](int at) { return destination.left + int((at - source.left) / x + 0.5); };
    const auto targetY = [&](int at) { return destination.top + int((at - source.top) / y + 0.5); };
    if (source.left < 0)
        fillWhite(target, {destination.left, destination.top, targetX(0), destination.bottom});
    if (source.right > this->width())
        fillWhite(target, {targetX(this->width()), destination.top, destination.right, destination.bottom});
    if (source.top < 0)
        fillWhite(target, {destination.left, destination.top, destination.right, targetY(0)});
    if (source.bottom > this->height())
        fillWhite(target, {destination.left, targetY(this->height()), destination.right, destination.bottom});
}

std::shared_ptr<Picture> Picture::blackWhite() {
    if (ofBlackWhite)
        return ofBlackWhite;
    std::array<int64_t, 256> counts{};
    for (int y = 0; y < height(); ++y)
        for (int x = 0; x < width(); ++x)
            ++counts[size_t(greyOf(levels[0]->row(y) + x * 4))];
    const int threshold = inkThreshold(counts);

    auto result = Surface::create(width(), height(), PixelFormat::Rgb32);
    for (int y = 0; y < height(); ++y)
        for (int x = 0; x < width(); ++x)
            std::fill_n(result->row(y) + x * 4, 4,
                        uint8_t(greyOf(levels[0]->row(y) + x * 4) <= threshold ? 0 : 0xFF));
    return ofBlackWhite = std::make_shared<Picture>(*result, xDpi, yDpi);
}

std::shared_ptr<Picture> Picture::thumbnail(int longest) {
    if (ofThumbnail && thumbnailLongest == longest)
        return ofThumbnail;
    const int side = std::max(width(), height());
    const int shorter = std::min(side, longest);
    auto result = Surface::create(std::max(1, MulDiv(width(), shorter, side)),
                                  std::max(1, MulDiv(height(), shorter, side)), PixelFormat::Rgb32);
    draw(*result, {0, 0, result->width, result->height}, {0, 0, width(), height()});
    thumbnailLongest = longest;
    return ofThumbnail = std::make_shared<Picture>(*result, std::max(1, MulDiv(xDpi, shorter, side)),
                                                   std::max(1, MulDiv(yDpi, shorter, side)));
}

std::shared_ptr<Picture> Picture::turned(int quarters, bool upsideDown) const {
    const bool sideways = quarters % 2 != 0;
    auto result =
        Surface::create(sideways ? height() : width(), sideways ? width() : height(), PixelFormat::Rgb32);
    for (int y = 0; y < height(); ++y)
        for (int x = 0; x < width(); ++x) {
            POINT to{x, y};
            if (quarters == 1)
                to = {height() - 1 - y, x};
            else if (quarters == 2)
                to = {width() - 1 - x, height() - 1 - y};
            else if (quarters == 3)
                to = {y, width() - 1 - x};
            if (upsideDown)
                to.y = result->height - 1 - to.y;
            std::copy_n(levels[0]->row(y) + x * 4, 4, result->row(to.y) + to.x * 4);
        }
    return std::make_shared<Picture>(*result, sideways ? yDpi : xDpi, sideways ? xDpi : yDpi);
}

HPAGE Picture::token() {
    if (!number)
        number = tokens().add(std::make_shared<std::weak_ptr<Picture>>(weak_from_this()));
    return platform::handleFrom<HPAGE>(number);
}

std::shared_ptr<Picture> Picture::find(HPAGE token) {
    const auto entry = tokens().find(token);
    return entry ? entry->lock() : nullptr;
}

std::shared_ptr<Picture> loadPicture(const std::u16string& path) {
    const auto file = platform::readFile(path);
    if (!file)
        return nullptr;
    const std::span bytes(reinterpret_cast<const uint8_t*>(file->data()), file->size());
    const auto surface = platform::loadPng(bytes.data(), bytes.size());
    const SIZE dpi = resolutionOf(bytes);
    return surface ? std::make_shared<Picture>(*surface, dpi.cx, dpi.cy) : nullptr;
}

} // namespace store
