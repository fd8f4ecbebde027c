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
    int rowsOfBars = 0;
    bool areWide = true;
    std::vector<RECT> bars;
    const auto endBars = [&] {
        const int height = bars.empty() ? 0 : heightOf(bars[0]);
        if (4 * height < 3 * lowest) // the edge of one that slants, or where two overlap
            return;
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
            endBars();
            bars = runs;
        }
        for (RECT& bar : bars)
            bar.bottom = y + 1;
    }
    endBars();
    return areWide && 3 * rowsOfBars > 2 * heightOf(blob);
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

// Where a line of a table runs into bars or along them, it goes on to the other side.
Pixels withoutLines(const Pixels& bars, const Cutout& sheet) {
    const int shortest = sheet.dpi / 8;
    const Pixels lines = opened(sheet.ink.whitened(bars), shortest, 1);
    std::vector<RECT> crossing;
    for (const RECT& bar : blobsOf(bars))
        for (const RECT& one : blobsIn(lines, {bar.left - shortest, bar.top, bar.left, bar.bottom}))
            for (const RECT& other : blobsIn(lines, {bar.right, bar.top, bar.right + shortest, bar.bottom}))
                if (one.top <= other.bottom && other.top <= one.bottom)
                    crossing.push_back({bar.left, std::min(one.top, other.top), bar.right,
                                        std::max(one.bottom, other.bottom)});
    return bars.whitened(crossing);
}

} // namespace

Pixels blackBarsOn(const Cutout& sheet) {
    constexpr int fineEnough = 150; // to tell by the gaps between letters which way the lines run
    const int lowest = std::max(8, sheet.dpi / 20), thickestStroke = std::max(2, sheet.dpi / 25),
              softEdge = std::max(1, sheet.dpi / 100);
    const Pixels black = blackOf(sheet.grey);
    if (!hasSolidSquare(black, lowest))
        return blankLike(sheet.ink);
    const auto solidOf = [&](const Pixels& ink) { return opened(ink, thickestStroke, thickestStroke); };
    const Pixels solid = solidOf(black), text = sheet.ink.whitened(solid);
    const int quarters = sheet.dpi >= fineEnough && liesOnItsSide(text, sheet.dpi) ? 1 : 0,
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
    return joined(sharp, dilated(soft, 2 * softEdge + 1, 2 * softEdge + 1));
}

Pixels barsBesidePrint(const Cutout& sheet) {
    const Pixels bars = blackBarsOn(sheet);
    return bars.countInk(bars.bounds()) == 0 ? bars : withoutLines(blackBarsOn(sheet.withDarkPrint()), sheet);
}

} // namespace reading
