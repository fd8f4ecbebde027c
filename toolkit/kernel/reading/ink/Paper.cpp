#include "toolkit/kernel/reading/ink/Paper.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/store/Leptonica.h"

#include <algorithm>
#include <numeric>

namespace reading {
namespace {

using store::LentPix;

Pixels brightened(const Pixels& grey) {
    constexpr int darkestPaper = 48, whiteEnough = 245, smallestShare = 6;
    const std::vector<float> counts = histogramOf(grey);
    const auto commonestFrom = [&](int level) {
        return int(std::max_element(counts.begin() + level, counts.end()) - counts.begin());
    };
    // The commonest shade is the paper's, unless it is that of a desk on which a lighter sheet lies.
    const int light = std::max(darkestPaper, lightFrom(counts));
    const double all = std::accumulate(counts.begin(), counts.end(), 0.0),
                 lightOnes = std::accumulate(counts.begin() + light, counts.end(), 0.0);
    const int paper = commonestFrom(smallestShare * lightOnes > all ? light : darkestPaper);
    if (paper >= whiteEnough || counts[size_t(paper)] == 0)
        return grey;
    return Pixels(pixGammaTRC(nullptr, LentPix(grey), 1, 0, paper));
}

// Of a mostly dark page, what is light, when more marks are lighter than their surroundings than darker.
Pixels lightPrintOn(const Pixels& grey) {
    const std::vector<float> counts = histogramOf(grey);
    const int split = lightFrom(counts);
    if (std::accumulate(counts.begin(), counts.begin() + split, 0.0) <
        std::accumulate(counts.begin() + split, counts.end(), 0.0))
        return {};
    const Pixels dark = darkerThan(grey, split), light = inverted(dark);
    const auto countMarks = [](const Pixels& ink) {
        const int lowest = std::max(4, ink.height() / 400), highest = ink.height() / 6;
        return std::ranges::count_if(blobsOf(ink), [&](const RECT& blob) {
            return heightOf(blob) >= lowest && heightOf(blob) <= highest && widthOf(blob) <= highest;
        });
    };
    return countMarks(light) > countMarks(dark) ? light : Pixels();
}

constexpr int shadeReduction = 8;

} // namespace

Pixels paperOf(const Pixels& grey) {
    constexpr int paperFrom = 220;
    return inverted(darkerThan(grey, paperFrom));
}

Pixels drawnOn(const Pixels& grey) { return inverted(paperOf(grey)); }

bool isLightOnDark(const Pixels& grey) {
    const Pixels light = lightPrintOn(grey);
    if (!light)
        return false;
    // A sheet on a desk and a photograph have solid light areas, or shades.
    const int solid = std::max(8, light.width() / 60);
    return 4 * opened(light, solid, solid).countInk(light.bounds()) < light.countInk(light.bounds()) &&
           looksPrinted(brightened(inverted(grey)));
}

Pixels withWhitePaper(const Pixels& grey) {
    // Brightening a dark page would make light print vanish, also beside a light picture.
    return isLightOnDark(grey) ? brightened(inverted(grey)) : lightPrintOn(grey) ? grey : brightened(grey);
}

Pixels darkPartsOf(const Pixels& grey) { return darkerThan(grey, lightFrom(histogramOf(grey))); }

Pixels deskOn(const Pixels& ink, int dpi) {
    constexpr size_t mostHoles = 20; // more are white print on a dark page
    const Pixels solid = opened(ink, dpi / 8, dpi / 8);
    for (const RECT& area : blobsOf(solid)) {
        if (20 * widthOf(area) < 19 * ink.width() || 20 * heightOf(area) < 19 * ink.height())
            continue;
        const Pixels desk = dilated(pieceWith(solid, area), dpi / 15, dpi / 15);
        if (countLetters(inverted(ink).whitened(inverted(desk)), dpi) <= mostHoles)
            return desk;
    }
    return {};
}

Pixels shadeOf(const Pixels& pixels) {
    constexpr int widestStroke = 11;
    const Pixels smooth = pixels.inDepth(8).halved().halved(); // the paper has a grain
    const Pixels small(
        pixScaleGrayMinMax(LentPix(smooth), shadeReduction / 4, shadeReduction / 4, L_CHOOSE_MAX));
    const Pixels paper(pixCloseGray(LentPix(small), widestStroke, widestStroke));
    return Pixels(pixExtendByReplication(LentPix(paper), 1, 1)); // for what is less than a tile
}

Pixels evenedOut(const Pixels& pixels, const Pixels& shade) {
    Pix* const factors = pixGetInvBackgroundMap(LentPix(shade), 255, 2, 2);
    Pix* const result =
        pixels.depth() == 32
            ? pixApplyInvBackgroundRGBMap(LentPix(pixels), factors, factors, factors, shadeReduction,
                                          shadeReduction)
            : pixApplyInvBackgroundGrayMap(LentPix(pixels), factors, shadeReduction, shadeReduction);
    Pix* owned = factors;
    pixDestroy(&owned);
    return Pixels(result);
}

} // namespace reading
