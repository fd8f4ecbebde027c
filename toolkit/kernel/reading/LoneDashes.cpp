#include "toolkit/kernel/reading/LoneDashes.h"

#include <algorithm>

namespace reading {
namespace {

// On a slanting page the ends of a stroke lie a pixel apart, which is half of a thin one's height.
bool isLevelStroke(const RECT& piece, const Pixels& ink) {
    const int64_t filled = ink.countInk(piece);
    return widthOf(piece) >= 2 * heightOf(piece) &&
           (4 * filled >= 3 * areaOf(piece) || filled >= widthOf(piece) * (heightOf(piece) - 1));
}

} // namespace

RECT loneDashAt(const RECT& place, const Pixels& ink, int dpi) {
    const RECT area = common(place, ink.bounds());
    const int speck = std::max(2, dpi / 100);
    std::vector<RECT> pieces = blobsOf(ink.part(area));
    std::erase_if(pieces,
                  [&](const RECT& piece) { return std::max(widthOf(piece), heightOf(piece)) <= speck; });
    if (pieces.size() != 1)
        return {};
    RECT dash = pieces[0];
    OffsetRect(&dash, area.left, area.top);
    return isLevelStroke(dash, ink) ? dash : RECT{};
}

} // namespace reading
