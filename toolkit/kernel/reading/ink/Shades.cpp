/*
 * Measures the shades and colours of pages and makes masks and altered images from them. The tests
 * for shades start from `histogramOf`; the test for grain compares neighbouring pixels instead,
 * and the one for colours lets Leptonica sample the page. Nothing is kept between calls, so these
 * functions may be called in any order.
 */
#include "toolkit/kernel/reading/ink/Shades.h"

#include "toolkit/store/Leptonica.h"

#include <algorithm>
#include <numeric>

namespace reading {

using store::LentPix;

std::vector<float> histogramOf(const Pixels& grey) {
    std::vector<float> counts(256);
    // A factor of 2 samples every second pixel of every second row, so the counts come to about a
    // quarter of the pixels. Compare them with each other, not with an area.
    Numa* histogram = pixGetGrayHistogram(LentPix(grey), 2);
    for (int level = 0; level < numaGetCount(histogram); ++level)
        numaGetFValue(histogram, level, &counts[size_t(level)]);
    numaDestroy(&histogram);
    return counts;
}

int lightFrom(const std::vector<float>& counts) {
    // L_COPY gives Leptonica its own array, so the cast doesn't let it change or free the caller's
    // counts.
    Numa* histogram = numaCreateFromFArray(const_cast<float*>(counts.data()), int(counts.size()), L_COPY);
    l_int32 split = 0;
    numaSplitDistribution(histogram, 0, &split, nullptr, nullptr, nullptr, nullptr, nullptr);
    numaDestroy(&histogram);
    return std::clamp(split, 0, 255);
}

bool hasManyShades(const Pixels& grey) {
    constexpr int bucket = 16;
    const std::vector<float> counts = histogramOf(grey);
    std::vector<double> shades;
    for (size_t level = 0; level < counts.size(); level += bucket)
        shades.push_back(std::accumulate(&counts[level], &counts[level] + bucket, 0.0));
    // If the two fullest buckets hold 40% and 25%, their 65% stays below the limit and no shade
    // prevails; 50% and 25% would be too much. Two are added because one shade may lie across the
    // border of two buckets.
    std::ranges::sort(shades, std::greater());
    return shades[0] + shades[1] < 0.7 * std::accumulate(shades.begin(), shades.end(), 0.0);
}

bool looksPrinted(const Pixels& grey) {
    const std::vector<float> counts = histogramOf(grey);
    const auto sum = [&](int from, int to) {
        return std::accumulate(&counts[0] + from, &counts[0] + to, 0.0);
    };
    return sum(96, 192) < sum(0, 256) / 6 && sum(192, 256) > sum(0, 256) / 3;
}

// By how often black and white change along rows or columns: on most pages once in 12 to 40 pixels.
bool mayBeGrain(const Pixels& ink) {
    constexpr int64_t smallest = 250000; // pixels; less is read soon, whatever it is
    constexpr int pixelsForChange = 7;
    const int64_t area = areaOf(ink.bounds());
    const auto changesOften = [&](int right, int down) {
        Pix* const shifted = pixTranslate(nullptr, LentPix(ink), right, down, L_BRING_IN_WHITE);
        // Ink remains where a pixel differs from its neighbour. An area of 250000 pixels needs
        // 35715 such changes in one direction.
        const Pixels changes(pixXor(shifted, shifted, LentPix(ink)));
        return pixelsForChange * changes.countInk(changes.bounds()) > area;
    };
    return area >= smallest && (changesOften(1, 0) || changesOften(0, 1));
}

Pixels darkerThan(const Pixels& grey, int shade) {
    return Pixels(pixThresholdToBinary(LentPix(grey), shade));
}

Pixels smoothed(const Pixels& pixels, int reach) {
    // The convolution needs at least 8 bits. A reach of 1 averages squares of 3 by 3 pixels.
    const Pixels shaded = pixels.inDepth(std::max(pixels.depth(), 8));
    return Pixels(pixBlockconv(LentPix(shaded), reach, reach));
}

Pixels smoothedWithin(std::span<const RECT> areas, const Pixels& pixels, int reach) {
    const Pixels smooth = smoothed(pixels, reach);
    Pix* const result = smooth ? pixCopy(nullptr, LentPix(pixels.inDepth(smooth.depth()))) : nullptr;
    for (const RECT& area : areas)
        pixRasterop(result, area.left, area.top, widthOf(area), heightOf(area), PIX_SRC, LentPix(smooth),
                    area.left, area.top);
    return Pixels(result);
}

bool hasColours(const Pixels& pixels) {
    constexpr int black = 40, paper = 230, leastDifference = 60, step = 2;
    constexpr float speck = 5e-5f;
    l_float32 ink = 0, coloured = 0; // shares of the page and of its ink
    // The product is the coloured share of the whole page: of 6 million pixels, more than about
    // 300 must be coloured.
    return pixels.depth() == 32 &&
           pixColorFraction(LentPix(pixels), black, paper, leastDifference, step, &ink, &coloured) == 0 &&
           ink * coloured > speck;
}

Pixels withPaleColours(const Pixels& pixels, int palest) {
    if (pixels.depth() != 32)
        return pixels;
    const Pixels grey = pixels.inDepth(8);
    const size_t width = size_t(pixels.width()), height = size_t(pixels.height());
    std::vector<uint8_t> colours(3 * width * height), shades(width * height);
    pixels.toRows(colours.data(), 3 * width);
    grey.toRows(shades.data(), width);
    for (size_t i = 0; i < shades.size(); ++i) {
        const auto [least, most] = std::minmax({colours[3 * i], colours[3 * i + 1], colours[3 * i + 2]});
        // This is the strongest channel plus twice its distance from the weakest. With `palest` at
        // 200, (120, 100, 100) becomes 160 and (200, 50, 50) would be 500, so 200; a grey (60, 60,
        // 60) stays 60. Paper lighter than `palest` keeps its shade through the outer maximum.
        shades[i] = std::max(shades[i], uint8_t(std::min(palest, 3 * most - 2 * least)));
    }
    return Pixels::fromRows(shades.data(), {pixels.width(), pixels.height()}, 8, width);
}

} // namespace reading
