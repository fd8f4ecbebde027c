#include "toolkit/kernel/reading/ink/Panels.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Paper.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/store/Leptonica.h"

#include <array>
#include <cmath>
#include <numeric>
#include <optional>

namespace reading {
namespace {

using store::LentPix;

// The part of a dark blob that has ink along the whole of each side; empty when the blob is no rectangle. A
// scanned bar or column slants a little, and grain makes its edges ragged. The side that lacks most moves in
// first: where a long bar slants, its ends are whole once the wedges above and below it are gone.
RECT withoutEdges(const Pixels& ink, const RECT& blob, int dpi, int widest) {
    constexpr double straight = 0.97;
    struct Side {
        LONG RECT::*edge, RECT::*opposite;
        bool level;
    };
    constexpr std::array<Side, 4> sides{{{&RECT::left, &RECT::right, false},
                                         {&RECT::right, &RECT::left, false},
                                         {&RECT::top, &RECT::bottom, true},
                                         {&RECT::bottom, &RECT::top, true}}};
    const int step = std::max(2, dpi / 100);
    RECT inner = blob;
    const auto inwards = [&](const Side& side) {
        return blob.*side.edge < blob.*side.opposite ? step : -step;
    };
    const auto inkAlong = [&](const Side& side) {
        RECT strip = inner; // without the corners, which are as ragged as the sides beside them
        InflateRect(&strip, side.level ? -step : 0, side.level ? 0 : -step);
        strip.*side.opposite = strip.*side.edge + inwards(side);
        return coverage(ink, strip, side.level);
    };
    for (;;) {
        const Side& worst = *std::ranges::min_element(sides, {}, inkAlong);
        if (inkAlong(worst) >= straight)
            return inner;
        inner.*worst.edge += inwards(worst);
        if (std::abs(inner.*worst.edge - blob.*worst.edge) > widest)
            return {};
    }
}

RECT withoutEdges(const Pixels& ink, const RECT& blob, int dpi) {
    constexpr int levelEnough = 220; // straightening leaves a slope of one in so many
    const auto [shorter, longer] = std::minmax({widthOf(blob), heightOf(blob)});
    return withoutEdges(ink, blob, dpi, shorter / 16 + longer / levelEnough);
}

// The panel around a part of it, without letters that touch it: those beside it are lower than the panel,
// those above and below it narrower.
Pixels shapeAround(const RECT& inner, const Pixels& ink, int dpi) {
    const Pixels all = ink.blackened({{inner}}),
                 high = opened(all, 1, std::min(dpi / 2, heightOf(inner) / 2)),
                 wide = opened(all, std::min(dpi / 2, widthOf(inner) / 2), 1);
    return high.whitened(inverted(wide));
}

// The bounds of a long bar or column without letters that touch it; empty where there are other things at its
// sides, as a table has lines below its dark head, and for the strokes of a large title.
RECT withoutTouchingLetters(const Pixels& ink, const RECT& blob, int dpi) {
    RECT inner = withoutEdges(ink, blob, dpi, highestPrint(dpi));
    if (IsRectEmpty(&inner))
        return {};
    OffsetRect(&inner, -blob.left, -blob.top);
    const Pixels own = ink.part(blob), shape = shapeAround(inner, own, dpi);
    const int softEdge = 2 * std::max(1, dpi / 100) + 1;
    for (const RECT& piece : blobsOf(own.blackened({{inner}}).whitened(dilated(shape, softEdge, softEdge))))
        if (std::max(widthOf(piece), heightOf(piece)) > highestPrint(dpi))
            return {};
    RECT bounds = united(blobsOf(shape));
    const auto [shorter, longer] = std::minmax({widthOf(bounds), heightOf(bounds)});
    OffsetRect(&bounds, blob.left, blob.top);
    return longer >= dpi && longer >= 3 * shorter ? bounds : RECT{};
}

// The shade of nearly all of a panel, however a printer's dots or a scanner's grain hide it. They vanish in a
// small copy, and the darkest of each of its tiles is no light print. A photograph has no such shade.
std::optional<int> groundOf(const Pixels& panel) {
    constexpr int tile = 8, range = 12;
    constexpr double nearlyAll = 0.75;
    const Pixels small = panel.halved().halved(),
                 darkest(pixScaleGrayMinMax(LentPix(small), tile, tile, L_CHOOSE_MIN));
    if (!darkest)
        return std::nullopt;
    const std::vector<float> counts = histogramOf(darkest);
    const auto sum = [&](int from, int to) {
        return std::accumulate(&counts[0] + from, &counts[0] + to, 0.0);
    };
    for (int from = 0; from + range <= 256; ++from)
        if (sum(from, from + range) > nearlyAll * sum(0, 256))
            return from + range;
    return std::nullopt;
}

} // namespace

Panel withSoftEdges(const RECT& place, const RECT& inner, int dpi) {
    const int softEdge = std::max(1, dpi / 100);
    return {grown(place, softEdge), grown(inner, -softEdge)};
}

std::vector<Panel> panelsOn(const Pixels& ink, int dpi) {
    std::vector<Panel> panels;
    const auto add = [&](const RECT& place) {
        if (heightOf(place) < std::max(8, dpi / 10) || widthOf(place) < std::max(8, dpi / 6) ||
            2 * ink.countInk(place) < areaOf(place))
            return false;
        const RECT inner = withoutEdges(ink, place, dpi);
        if (!IsRectEmpty(&inner))
            panels.push_back(withSoftEdges(place, inner, dpi));
        return !IsRectEmpty(&inner);
    };
    for (const RECT& blob : blobsOf(ink))
        if (!add(blob) && std::max(widthOf(blob), heightOf(blob)) >= dpi)
            add(withoutTouchingLetters(ink, blob, dpi));
    return panels;
}

Pixels printBeside(const Panel& panel, const Pixels& ink, int dpi) {
    const auto& [place, inner] = panel;
    const int softEdge = std::max(1, dpi / 100), side = 2 * softEdge + 1;
    const RECT area = grown(place, highestPrint(dpi));
    const auto inArea = [&](RECT part) {
        OffsetRect(&part, -area.left, -area.top);
        return part;
    };
    const Pixels all = ink.part(area).blackened({{inArea(inner)}}),
                 dark = dilated(shapeAround(inArea(inner), all, dpi), side, side), print = all.whitened(dark);
    const RECT bounds = inArea(grown(place, -softEdge));
    std::vector<RECT> letters = blobsOf(print);
    std::erase_if(letters, [&](const RECT& piece) {
        return !hasLetterSize(piece, dpi) || areaOf(common(piece, bounds)) == 0;
    });
    if (letters.empty())
        return {};
    for (RECT& letter : letters)
        letter = grown(letter, heightOf(letter) / 2); // with its accents
    const Pixels mask = dilated(print.onlyWithin(letters), side, side).whitened(dark);
    return blankLike(ink).with(mask, {area.left, area.top});
}

Pixels levelEdgesOfPanels(const Pixels& ink, int dpi) {
    std::vector<RECT> edges;
    for (const auto& [place, inner] : panelsOn(ink, dpi)) {
        edges.push_back({place.left, place.top, place.right, inner.top});
        edges.push_back({place.left, inner.bottom, place.right, place.bottom});
    }
    return blankLike(ink).blackened(edges);
}

Pixels withDarkPrint(const Pixels& panel) {
    if (!hasManyShades(panel))
        return withWhitePaper(inverted(panel));
    const std::optional<int> ground = groundOf(panel);
    return ground ? Pixels(pixGammaTRC(nullptr, LentPix(inverted(smoothed(panel))), 1, 0, 255 - *ground))
                  : Pixels();
}

} // namespace reading
