/*
 * Finds tinted ground that a threshold turned into solid ink, and whitens it where dark print
 * stands on it. The constructor first collects the thick, not too dark parts of the ink outside
 * photographs. Then it takes one shade after another, the commonest first, and looks for ground of
 * that shade on the whole page. Each piece of ground becomes a `Tint`, which decides whether it
 * bears dark print and makes the whitened copy that goes back into `grey`.
 */
#include "toolkit/kernel/reading/ink/Tints.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Photographs.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/store/Leptonica.h"

#include <algorithm>
#include <numeric>

namespace reading {
namespace {

using store::LentPix;

constexpr int shadesOfTint = 36; // on a page that isn't evenly lit

// The darkest of those that most of the ground has.
int commonestShade(const Pixels& grey, const Pixels& ground) {
    Numa* histogram = pixGetGrayHistogramMasked(LentPix(grey), LentPix(ground), 0, 0, 1);
    std::vector<float> counts(256);
    for (int level = 0; level < numaGetCount(histogram); ++level)
        numaGetFValue(histogram, level, &counts[size_t(level)]);
    numaDestroy(&histogram);
    const auto countFrom = [&](int shade) {
        return std::accumulate(&counts[0] + shade, &counts[0] + shade + shadesOfTint, 0.0f);
    };
    int best = 0;
    // Only a larger count replaces the best, so the darkest of equal windows wins. Ground with
    // shades 180 to 199 gives 164, whose window ends at 199: the result is a lower limit, not the
    // average.
    for (int shade = 1; shade + shadesOfTint <= 256; ++shade)
        best = countFrom(shade) > countFrom(best) ? shade : best;
    return best;
}

// A part of the page with the ground of one shade on it.
struct Tint {
    Pixels grey, ground;
    // `shade` is the dark end of a window of `shadesOfTint` shades, as `commonestShade` returns
    // it.
    int shade, dpi;

    // Unlike in a drawing, most of what is darker are letters. White print on a bar has few dark ones beside
    // it.
    bool hasDarkPrint() const {
        constexpr int clearlyDarker = 40, clearlyLighter = 20;
        constexpr size_t fewestLetters = 2;
        const Pixels others = inverted(ground),
                     dark = darkerThan(grey, shade - clearlyDarker).whitened(others),
                     light = ground.whitened(darkerThan(grey, shade + shadesOfTint + clearlyLighter));
        const std::vector<RECT> letters = lettersIn(dark);
        int64_t inLetters = 0;
        for (const RECT& letter : letters)
            inLetters += dark.countInk(letter);
        return letters.size() >= fewestLetters && letters.size() > 2 * lettersIn(light).size() &&
               2 * inLetters > dark.countInk(dark.bounds());
    }

    Pixels whitened() const {
        const int side = 2 * std::max(1, dpi / 100) + 1;
        // Stretches the shades so that `shade` and all lighter ones become white, while darker
        // ones keep their order: with a shade of 160, print of 40 becomes about 64. The mask is
        // widened a little to take in the soft rim of the ground.
        const Pixels white(pixGammaTRC(nullptr, LentPix(grey), 1, 0, shade));
        Pix* const result = pixCopy(nullptr, LentPix(grey));
        pixCombineMasked(result, LentPix(white), LentPix(dilated(ground, side, side)));
        return Pixels(result);
    }

private:
    std::vector<RECT> lettersIn(const Pixels& print) const {
        std::vector<RECT> letters = lettersOn(print, lowestLetter(dpi), highestPrint(dpi));
        std::erase_if(letters, [&](const RECT& letter) { return widthOf(letter) > highestPrint(dpi); });
        return letters;
    }
};

} // namespace

WithoutTints::WithoutTints(const Pixels& page, const Pixels& ink, int dpi) : grey(page) {
    constexpr int darkestTint = 96, mostTints = 4;
    const int smallest = dpi / 12, thickestStroke = dpi / 20, edge = dpi / 50;
    Pixels taken = opened(opened(ink, smallest, smallest).whitened(darkerThan(page, darkestTint)),
                          smallest / 2, smallest / 2);
    if (taken.countInk(taken.bounds()) == 0)
        return;
    const std::vector<RECT> photographs = photographsOn(page, dpi);
    taken = taken.whitened(photographs);
    // Shades are measured without grain, which would scatter the ground over more than one window.
    // The result is still made from the sharp pixels.
    const Pixels even = smoothed(page).whitened(photographs);
    for (int i = 0; i < mostTints && taken.countInk(taken.bounds()) > smallest * smallest; ++i) {
        const int shade = commonestShade(even, taken);
        const Pixels own = darkerThan(even, shade + shadesOfTint).whitened(darkerThan(even, shade)),
                     closed(pixCloseSafeBrick(nullptr, LentPix(own), thickestStroke, thickestStroke)),
                     grounds = opened(closed, smallest, smallest);
        // Taken out whether or not it bears print, or the next round would find the same shade
        // again.
        taken = taken.whitened(dilated(own, 3, 3));
        for (const RECT& place : blobsOf(grounds)) {
            // The margin is wider than what `whitened` adds around the ground, so its rim isn't
            // cut off.
            const RECT area = common(grown(place, edge), page.bounds());
            const Tint tint{grey.part(area), grounds.part(area), shade, dpi};
            if (2 * own.countInk(place) > grounds.countInk(place) && // else the letters of a word
                tint.hasDarkPrint()) {
                grey = grey.with(tint.whitened(), {area.left, area.top});
                places.push_back(area);
            }
        }
    }
}

} // namespace reading
