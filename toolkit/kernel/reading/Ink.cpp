#include "toolkit/kernel/reading/Ink.h"

#include "toolkit/store/Leptonica.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

namespace reading {
namespace {

using store::LentPix;

Pixels dilated(const Pixels& ink, int width, int height) {
    return Pixels(pixDilateBrick(nullptr, LentPix(ink), width, height));
}

// The ink into which a rectangle of that size fits.
Pixels opened(const Pixels& ink, int width, int height) {
    return Pixels(pixOpenCompBrick(nullptr, LentPix(ink), width, height));
}

std::vector<float> histogramOf(const Pixels& grey) {
    std::vector<float> counts(256);
    Numa* histogram = pixGetGrayHistogram(LentPix(grey), 2);
    for (int level = 0; level < numaGetCount(histogram); ++level)
        numaGetFValue(histogram, level, &counts[size_t(level)]);
    numaDestroy(&histogram);
    return counts;
}

RECT rectangleOf(Boxa* boxes, int index) {
    l_int32 x = 0, y = 0, width = 0, height = 0;
    boxaGetBoxGeometry(boxes, index, &x, &y, &width, &height);
    return {x, y, x + width, y + height};
}

} // namespace

std::vector<RECT> blobsOf(const Pixels& ink) {
    Boxa* boxes = pixConnCompBB(LentPix(ink), 8);
    std::vector<RECT> blobs;
    for (int i = 0; i < boxaGetCount(boxes); ++i)
        blobs.push_back(rectangleOf(boxes, i));
    boxaDestroy(&boxes);
    return blobs;
}

std::vector<RECT> specksOf(const Pixels& ink, int dpi) {
    const int largest = std::max(1, dpi / 150); // the dot of a small i is twice as wide
    std::vector<RECT> specks = blobsOf(ink);
    std::erase_if(specks,
                  [&](const RECT& blob) { return std::max(widthOf(blob), heightOf(blob)) > largest; });
    return specks;
}

Pixels blobsOutside(const Pixels& ink, std::span<const RECT> areas) {
    Pixa* pieces = nullptr;
    Boxa* boxes = pixConnComp(LentPix(ink), &pieces, 8);
    Pix* const mask = pixCreate(ink.width(), ink.height(), 1);
    for (int i = 0; i < boxaGetCount(boxes); ++i) {
        const RECT blob = rectangleOf(boxes, i);
        int64_t inside = 0;
        for (const RECT& area : areas)
            inside += areaOf(common(blob, area));
        if (2 * inside >= areaOf(blob))
            continue;
        Pix* piece = pixaGetPix(pieces, i, L_CLONE);
        pixRasterop(mask, blob.left, blob.top, widthOf(blob), heightOf(blob), PIX_PAINT, piece, 0, 0);
        pixDestroy(&piece);
    }
    boxaDestroy(&boxes);
    pixaDestroy(&pieces);
    return dilated(Pixels(mask), 3, 3);
}

double straighteningAngle(const Pixels& ink) {
    constexpr float widest = 12, leastDegrees = 0.25f, leastConfidence = 3;
    // Without the margins: the edge of a scanner's black border is level whatever the page is.
    const int x = ink.width() / 14, y = ink.height() / 14;
    const Pixels inner = ink.part({x, y, ink.width() - x, ink.height() - y});
    l_float32 degrees = 0, confidence = 0;
    pixFindSkewSweepAndSearch(LentPix(inner), &degrees, &confidence, 4, 2, widest, 1, 0.02f);
    return confidence >= leastConfidence && std::abs(degrees) >= leastDegrees
               ? degrees * std::numbers::pi / 180
               : 0;
}

Pixels withWhitePaper(const Pixels& grey) {
    constexpr int darkestPaper = 48, whiteEnough = 245;
    const std::vector<float> counts = histogramOf(grey);
    // The commonest shade is the paper's.
    const int paper = int(std::max_element(counts.begin() + darkestPaper, counts.end()) - counts.begin());
    if (paper >= whiteEnough || counts[size_t(paper)] == 0)
        return grey;
    return Pixels(pixGammaTRC(nullptr, LentPix(grey), 1, 0, paper));
}

Pixels paperOf(const Pixels& grey) {
    constexpr int paperFrom = 220;
    return Pixels(pixInvert(nullptr, LentPix(Pixels(pixThresholdToBinary(LentPix(grey), paperFrom)))));
}

bool looksPrinted(const Pixels& grey) {
    const std::vector<float> counts = histogramOf(grey);
    const auto sum = [&](int from, int to) {
        return std::accumulate(&counts[0] + from, &counts[0] + to, 0.0);
    };
    return sum(96, 192) < sum(0, 256) / 6 && sum(192, 256) > sum(0, 256) / 3;
}

RuleLines::RuleLines(const Pixels& ink, int dpi) {
    const int thickest = std::max(4, dpi / 25);
    const Pixels thin = ink.whitened(dilated(opened(ink, thickest, thickest), 3, 3));
    // Widened first, since a scanned line wavers.
    horizontal = opened(dilated(thin, 1, 2), std::max(8, dpi / 4), 1);
    vertical = opened(dilated(thin, 2, 1), 1, std::max(8, dpi / 7));
    mask = dilated(Pixels(pixOr(nullptr, LentPix(horizontal), LentPix(vertical))), 5, 5);
}

} // namespace reading
