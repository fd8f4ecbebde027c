#include "toolkit/kernel/reading/ink/Photographs.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Paper.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/store/Leptonica.h"

#include <array>

namespace reading {

using store::LentPix;

namespace {

// One of wood or sand, or a faded one, has as few shades as a tinted panel, but they change from place to
// place, unlike a panel's even or slowly changing ones; a scanner's grain is gone in a small copy. Hardly any
// ink stands out from it, and none as large as a letter, which may be smaller where a scan states a false
// resolution.
bool isPalePhotograph(const Pixels& grey, int dpi) {
    constexpr int smallDpi = 25, reach = 2, leastDifference = 3;
    const Pixels inner = grey.part(grown(grey.bounds(), -dpi / 20)), // without a frame
        ink = inner.blackWhite();
    if (1000 * ink.countInk(ink.bounds()) > areaOf(ink.bounds()) ||
        !lettersOn(ink, lowestLetter(dpi), ink.height()).empty())
        return false;
    const Pixels small = inner.scaled({inner.width() * smallDpi / dpi, inner.height() * smallDpi / dpi}),
                 differences(pixAbsDifference(LentPix(small), LentPix(smoothed(small, reach)))),
                 even = darkerThan(differences, leastDifference);
    const RECT surrounded = grown(even.bounds(), -reach);
    const int64_t uneven = areaOf(surrounded) - even.countInk(surrounded);
    return 10 * uneven > areaOf(surrounded);
}

} // namespace

std::vector<RECT> photographsOn(const Pixels& grey, int dpi) {
    constexpr double filled = 0.75;
    constexpr size_t fewLetters = 5; // in the shades of a light photograph, or on it
    const int smallest = dpi / 2, widestLight = dpi / 40, thickestStroke = dpi / 8;
    const Pixels noPaper = drawnOn(grey),
                 closed(pixCloseSafeBrick(nullptr, LentPix(noPaper), widestLight, widestLight)),
                 solid = opened(closed, thickestStroke, thickestStroke);
    std::vector<RECT> areas = blobsOf(solid);
    std::erase_if(areas, [&](const RECT& area) {
        if (std::min(widthOf(area), heightOf(area)) < smallest ||
            double(solid.countInk(area)) < filled * double(areaOf(area)))
            return true;
        const Pixels content = grey.part(area);
        if (!hasManyShades(content))
            return !isPalePhotograph(content, dpi);
        return looksPrinted(content) && countLetters(content.blackWhite(), dpi) > fewLetters;
    });
    return areas;
}

bool hasPictureAtEdge(const Pixels& grey, int dpi) {
    constexpr int paperFrom = 220;
    const int step = std::max(1, dpi / 50), right = grey.width() - 1, bottom = grey.height() - 1;
    int length = 0;
    const auto look = [&](auto pointAt) { // by its depth, from the edge inwards
        length +=
            step * std::ranges::all_of(std::array{dpi / 50, dpi / 10, dpi / 6, dpi / 4}, [&](int depth) {
                const POINT point = pointAt(depth);
                return GetRValue(grey.colourAt(point.x, point.y)) < paperFrom;
            });
    };
    for (int x = 0; x <= right; x += step) {
        look([&](int depth) { return POINT{x, depth}; });
        look([&](int depth) { return POINT{x, bottom - depth}; });
    }
    for (int y = 0; y <= bottom; y += step) {
        look([&](int depth) { return POINT{depth, y}; });
        look([&](int depth) { return POINT{right - depth, y}; });
    }
    return length >= dpi;
}

} // namespace reading
