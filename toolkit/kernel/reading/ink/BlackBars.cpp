#include "toolkit/kernel/reading/ink/BlackBars.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Orientation.h"
#include "toolkit/kernel/reading/ink/Shades.h"

#include <algorithm>
#include <cstdlib>

namespace reading {
namespace {

std::vector<RECT> runsIn(const Pixels& ink, const RECT& area, int y) {
    std::vector<RECT> runs;
    for (int x = area.left; x < area.right; ++x)
        if (ink.isInk(x, y)) {
            if (runs.empty() || runs.back().right < x)
                runs.push_back({x, y, x, y + 1});
            runs.back().right = x + 1;
        }
    return runs;
}

// Most rows of a bar begin and end where those above them do, also where it touches the bars of other lines.
// The strokes of large letters are higher than wide, or have other edges, as logos and photographs have.
bool isMadeOfBars(const Pixels& solid, const RECT& blob, int lowest, int slack) {
    const int steep = 10 * slack;
    int rowsOfBars = 0;
    bool areWide = true, slant = false;
    std::vector<RECT> bars, above;
    const auto endBars = [&](bool runOn) {
        const int height = bars.empty() ? 0 : heightOf(bars[0]);
        if (4 * height < 3 * lowest) // the edge of one that slants, or where two overlap
            return;
        slant |= runOn && height < steep; // as the strokes of a large "M" or "W"
        rowsOfBars += height;
        areWide &=
            std::ranges::all_of(bars, [](const RECT& bar) { return 2 * widthOf(bar) >= 3 * heightOf(bar); });
    };
    const auto goesOn = [&](const RECT& above, const RECT& run) {
        return std::abs(above.left - run.left) <= slack && std::abs(above.right - run.right) <= slack;
    };
    for (int y = blob.top; y < blob.bottom; ++y) {
        const std::vector<RECT> runs = runsIn(solid, blob, y);
        if (!std::ranges::equal(bars, runs, goesOn)) {
            endBars(std::ranges::equal(above, runs, goesOn));
            bars = runs;
        }
        above = runs;
        for (RECT& bar : bars)
            bar.bottom = y + 1;
    }
    endBars(false);
    return areWide && !slant && 3 * rowsOfBars > 2 * heightOf(blob);
}

// Close around it the paper is light, apart from letters and lines that touch it.
bool liesOnPaper(const Pixels& solid, const RECT& blob, const Pixels& grey, int softEdge) {
    constexpr int middleGrey = 128;
    const int side = 2 * softEdge + 1;
    const RECT area = grown(blob, side);
    const Pixels own = pieceWith(solid.part(area), {side, side, side + widthOf(blob), side + heightOf(blob)}),
                 inner = dilated(own, side, side), ring = dilated(inner, side, side).whitened(inner),
                 light = ring.whitened(darkerThan(grey.part(area), middleGrey));
    return 4 * light.countInk(light.bounds()) > 3 * ring.countInk(ring.bounds());
}

// A copier leaves black margins.
bool isInside(const RECT& blob, const Pixels& page) {
    return blob.left > 0 && blob.top > 0 && blob.right < page.width() && blob.bottom < page.height();
}

int heightOfPrint(const Pixels& ink, int dpi) {
    std::vector<RECT> letters = lettersOn(ink, lowestLetter(dpi), highestPrint(dpi));
    std::erase_if(letters, [](const RECT& letter) { return widthOf(letter) > 2 * heightOf(letter); }); // bars
    return letters.empty() ? 0 : usualHeightOf(letters);
}

} // namespace

Pixels blackBarsOn(const Cutout& sheet) {
    const int lowest = std::max(8, sheet.dpi / 20), thickestStroke = std::max(2, sheet.dpi / 25),
              softEdge = std::max(1, sheet.dpi / 100);
    const Pixels black = blackOf(sheet.grey);
    if (!hasSolidSquare(black, lowest))
        return blankLike(sheet.ink);
    const auto solidOf = [&](const Pixels& ink) { return opened(ink, thickestStroke, thickestStroke); };
    const auto withEdges = [&](const Pixels& ink) {
        return dilated(ink, 2 * softEdge + 1, 2 * softEdge + 1);
    };
    const Pixels solid = solidOf(black), text = sheet.ink.whitened(withEdges(solid));
    const int quarters = quartersUntilLevel(text, sheet.dpi),
              height = std::max(lowest, heightOfPrint(sheet.ink.turned(quarters, false), sheet.dpi));
    const Pixels grey = sheet.grey.turned(quarters, false);
    const auto barsOf = [&](const Pixels& ink, int slack, bool needsPaper) {
        const Pixels level = ink.turned(quarters, false);
        return maskOf(level,
                      [&](const RECT& blob) {
                          return heightOf(blob) >= height && isInside(blob, level) &&
                                 isMadeOfBars(level, blob, height, slack) &&
                                 (!needsPaper || liesOnPaper(level, blob, grey, softEdge));
                      })
            .turned((4 - quarters) % 4, false);
    };
    // Those that nobody has scanned again have sharp edges, close to letters, and stand out on a dark ground.
    const Pixels sharp = barsOf(solidOf(darkerThan(sheet.grey, 1)), 0, false),
                 soft = barsOf(solidOf(solid.whitened(sharp)), softEdge, true);
    return joined(sharp, withEdges(soft));
}

} // namespace reading
