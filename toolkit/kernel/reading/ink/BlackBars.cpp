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

// On a ground of several shades, or of another shape than a panel, light print stays light.
bool holdsLightPrint(const Pixels& bars, const Pixels& ink, const RECT& bar, int lowest) {
    const Pixels light = inverted(bars.part(bar));
    return std::ranges::any_of(blobsOf(light), [&](const RECT& hole) {
        RECT place = hole;
        OffsetRect(&place, bar.left, bar.top);
        return isInside(hole, light) && heightOf(hole) >= lowest &&
               5 * ink.countInk(place) > 2 * areaOf(hole);
    });
}

// A bar is as high as the line in which it stands. Beside a dash of a title, and above the foot of its "2",
// are strokes that are much higher, no farther away than words.
bool standsInHigherPrint(const RECT& bar, const std::vector<RECT>& strokes, int highest) {
    const bool isLevel = widthOf(bar) > heightOf(bar); // or the page lies on its side
    const auto gap = [](LONG from, LONG to, LONG otherFrom, LONG otherTo) {
        return std::max(from, otherFrom) - std::min(to, otherTo);
    };
    return std::ranges::any_of(strokes, [&](const RECT& stroke) {
        const LONG across = gap(bar.left, bar.right, stroke.left, stroke.right),
                   down = gap(bar.top, bar.bottom, stroke.top, stroke.bottom);
        const int height = isLevel ? heightOf(stroke) : widthOf(stroke),
                  barHeight = isLevel ? heightOf(bar) : widthOf(bar);
        return 2 * height >= 3 * barHeight && height <= highest &&
               2 * (isLevel ? across : down) < 3 * height && (isLevel ? down : across) <= barHeight / 4;
    });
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
    const auto withEdges = [&](const Pixels& ink) {
        return dilated(ink, 2 * softEdge + 1, 2 * softEdge + 1);
    };
    const Pixels solid = solidOf(black), text = sheet.ink.whitened(withEdges(solid));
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
    return joined(sharp, withEdges(soft));
}

Pixels barsBesidePrint(const Cutout& sheet) {
    const Pixels bars = blackBarsOn(sheet);
    if (bars.countInk(bars.bounds()) == 0)
        return bars;
    const Pixels all = blackBarsOn(sheet.withDarkPrint());
    const int thick = std::max(1, sheet.dpi / 30);
    const std::vector<RECT> strokes = blobsOf(opened(sheet.ink.whitened(all), thick, thick));
    const auto isBar = [&](const RECT& bar) {
        return !holdsLightPrint(all, sheet.ink, bar, lowestLetter(sheet.dpi)) &&
               !standsInHigherPrint(bar, strokes, highestTitle(sheet.dpi));
    };
    return withoutLines(maskOf(all, isBar), sheet);
}

} // namespace reading
