/*
 * Doubts a resolution of at most 96 dpi when it makes the paper longer than 17 inches upright or
 * 24 otherwise, and then works out one at which the sheet's longer side measures 11 inches. The
 * sheet is looked for in a grey thumbnail, as it may fill only part of the picture.
 */
#include "toolkit/store/PaperSize.h"

#include "toolkit/store/Leptonica.h"

#include <algorithm>

namespace store {
namespace {

int longestSide(const RECT& r) { return std::max(r.right - r.left, r.bottom - r.top); }

// The largest light area, where the rest is a dark desk; else the whole picture.
RECT sheetIn(const Pixels& grey) {
    constexpr float darkestLight = 1.6f; // against the desk
    constexpr int widestText = 5, smallestShare = 4;
    Numa* histogram = pixGetGrayHistogram(LentPix(grey), 1);
    l_int32 split = 0;
    l_float32 desk = 0, paper = 0;
    numaSplitDistribution(histogram, 0, &split, &desk, &paper, nullptr, nullptr, nullptr);
    numaDestroy(&histogram);
    // Without a clear step in brightness there is no desk: 150 against 100 stays below 160 and
    // keeps the whole picture.
    if (paper < darkestLight * desk)
        return grey.bounds();
    const Pixels dark(pixThresholdToBinary(LentPix(grey), split));
    // Opening removes dark marks narrower than 5 pixels, so that print doesn't break up the light
    // sheet.
    const Pixels withoutText(pixOpenBrick(nullptr, LentPix(dark), widestText, widestText));
    Boxa* areas = pixConnCompBB(LentPix(Pixels(pixInvert(nullptr, LentPix(withoutText)))), 4);
    RECT sheet{};
    for (int i = 0; i < boxaGetCount(areas); ++i) {
        l_int32 x = 0, y = 0, width = 0, height = 0;
        boxaGetBoxGeometry(areas, i, &x, &y, &width, &height);
        if (const RECT area{x, y, x + width, y + height}; longestSide(area) > longestSide(sheet))
            sheet = area;
    }
    boxaDestroy(&areas);
    return smallestShare * longestSide(sheet) < longestSide(grey.bounds()) ? grey.bounds() : sheet;
}

} // namespace

SIZE believableDpi(const Picture& picture) {
    constexpr int screenDpi = 96, usualPaper = 11; // inches
    constexpr int thumbnailSide = 200;
    const SIZE marked{picture.xDpi, picture.yDpi}, twips = picture.sizeInTwips();
    const int largestPaper = twips.cy > twips.cx ? 17 : 24; // screens lie
    if (std::max(marked.cx, marked.cy) > screenDpi || std::max(twips.cx, twips.cy) <= largestPaper * 1440)
        return marked;
    const auto small = picture.thumbnail(thumbnailSide);
    const Pixels grey = small ? small->pixels().inDepth(8) : Pixels();
    const double share = grey ? double(longestSide(sheetIn(grey))) / longestSide(grey.bounds()) : 1;
    // A longer side of 49,500 twips at 96 dpi gives 96 * 49,500 / 15,840 = 300; a sheet that fills
    // 0.8 of it gives about 240.
    const auto scaled = [&](LONG dpi) {
        return LONG(dpi * share * std::max(twips.cx, twips.cy) / (usualPaper * 1440));
    };
    return {scaled(marked.cx), scaled(marked.cy)};
}

} // namespace store
