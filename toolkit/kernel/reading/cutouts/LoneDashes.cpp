#include "toolkit/kernel/reading/cutouts/LoneDashes.h"

#include <algorithm>

namespace reading {
namespace {

// On a slanting page the ends of a stroke lie a pixel apart, which is half of a thin one's height. In a
// coarse scan it has gaps.
bool isLevelStroke(const RECT& piece, const Pixels& ink) {
    const int64_t filled = ink.countInk(piece);
    return widthOf(piece) >= 2 * heightOf(piece) &&
           (4 * filled >= 3 * areaOf(piece) || 3 * filled >= 2 * widthOf(piece) * (heightOf(piece) - 1));
}

} // namespace

RECT loneDashAt(const RECT& place, const Pixels& ink, int dpi) {
    const int speck = std::max(2, dpi / 100);
    std::vector<RECT> pieces = blobsIn(ink, common(place, ink.bounds()));
    std::erase_if(pieces,
                  [&](const RECT& piece) { return std::max(widthOf(piece), heightOf(piece)) <= speck; });
    return pieces.size() == 1 && isLevelStroke(pieces[0], ink) ? pieces[0] : RECT{};
}

bool isAsLargeAsDash(const RECT& stroke, int dpi) {
    return widthOf(stroke) >= dpi / 45 && widthOf(stroke) <= dpi / 5 && heightOf(stroke) <= dpi / 25;
}

bool isDashBeside(std::span<const RECT> places, const Pixels& ink, int dpi) {
    return std::ranges::any_of(blobsOf(ink), [&](const RECT& stroke) {
        const auto isThere = [&](const RECT& place) { return areaOf(common(place, stroke)) > 0; };
        const RECT dash = isAsLargeAsDash(stroke, dpi) && std::ranges::none_of(places, isThere)
                              ? loneDashAt(grown(stroke, dpi / 25), ink, dpi)
                              : RECT{};
        return !IsRectEmpty(&dash);
    });
}

} // namespace reading
