#include "toolkit/kernel/reading/ink/RedactedText.h"

#include "toolkit/kernel/reading/ink/BlackBars.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Orientation.h"
#include "toolkit/kernel/reading/ink/Shades.h"

#include <algorithm>
#include <cstdlib>

namespace reading {
namespace {

// Negative between those that lie apart.
int sharedWidth(const RECT& one, const RECT& other) {
    return std::min(one.right, other.right) - std::max(one.left, other.left);
}
int sharedHeight(const RECT& one, const RECT& other) {
    return std::min(one.bottom, other.bottom) - std::max(one.top, other.top);
}

// On a ground of several shades, or of another shape than a panel, light print stays light.
bool holdsLightPrint(const Pixels& bars, const Pixels& ink, const RECT& bar, int lowest) {
    const Pixels light = inverted(bars.part(bar));
    return std::ranges::any_of(blobsOf(light), [&](const RECT& hole) {
        RECT place = hole;
        OffsetRect(&place, bar.left, bar.top);
        const bool isInside =
            hole.left > 0 && hole.top > 0 && hole.right < light.width() && hole.bottom < light.height();
        return isInside && heightOf(hole) >= lowest && 5 * ink.countInk(place) > 2 * areaOf(hole);
    });
}

// As a dash of a title, or the foot of its "2": much higher strokes stand no farther away than words.
bool standsInHigherPrint(const RECT& bar, const std::vector<RECT>& strokes, int highest) {
    return std::ranges::any_of(strokes, [&](const RECT& stroke) {
        const int height = heightOf(stroke);
        return 2 * height >= 3 * heightOf(bar) && height <= highest &&
               -2 * sharedWidth(bar, stroke) < 3 * height && -sharedHeight(bar, stroke) <= heightOf(bar) / 4;
    });
}

RECT mirrored(const RECT& place) { return {-place.right, place.top, -place.left, place.bottom}; }

constexpr int label = 4; // letters, as in "Name"

// The letters beside a bar, in its line: each at most a blank from the last one.
class Neighbours {
public:
    Neighbours(const Pixels& print, const Pixels& black, int dpi)
        : black(black), behind(lettersOn(print, lowestLetter(dpi), highestTitle(dpi))) {
        std::ranges::transform(behind, std::back_inserter(before), mirrored);
        std::ranges::sort(behind, {}, &RECT::left);
        std::ranges::sort(before, {}, &RECT::left);
    }

    int countBefore(const RECT& bar) const { return count(mirrored(bar), before); }
    int countBehind(const RECT& bar) const { return count(bar, behind); }
    int countBeside(const RECT& bar) const { return countBefore(bar) + countBehind(bar); }

    // As boxes of a form have that nobody has filled, and the grey ones of a legend.
    bool haveSizeOf(const RECT& bar, int dpi) const {
        const auto isSame = [&](int piece, int withSoftEdges) {
            return piece <= withSoftEdges + dpi / 60 && piece >= withSoftEdges - dpi / 25;
        };
        return std::ranges::any_of(behind, [&](const RECT& piece) {
            return isSame(widthOf(piece), widthOf(bar)) && isSame(heightOf(piece), heightOf(bar)) &&
                   2 * black.countInk(piece) < areaOf(piece); // no bar that slants, as those of a marker
        });
    }

    // Above and below black cells of a list are words. In time plans, the other cells are empty.
    bool areAroundCells(const Pixels& cells, int dpi) const {
        constexpr int lettersForEachInch = 2;
        const int reach = dpi / 4;
        const Pixels around = dilated(cells, 1, 2 * reach + 1).whitened(cells);
        const auto isAround = [&](const RECT& letter) {
            const POINT centre = centreOf(letter);
            return around.isInk(centre.x, centre.y);
        };
        return std::ranges::count_if(behind, isAround) * reach * dpi >=
               lettersForEachInch * std::int64_t(around.countInk(around.bounds()));
    }

private:
    static int count(const RECT& bar, const std::vector<RECT>& letters) {
        int count = 0, height = 0;
        LONG end = bar.right;
        for (const RECT& letter : letters) {
            if (letter.left < end || heightOf(letter) > heightOf(bar) ||
                3 * sharedHeight(letter, bar) < 2 * heightOf(letter))
                continue;
            height = std::max(height, heightOf(letter));
            if (5 * (letter.left - end) > 6 * height)
                break;
            ++count;
            end = letter.right;
        }
        return count;
    }

    Pixels black;
    std::vector<RECT> behind, before; // from left to right; those before a bar are mirrored
};

// The next bar above or below begins or ends at the same place, as in charts and lists.
bool isInColumn(const std::vector<RECT>& bars, size_t index, LONG RECT::*edge, int dpi) {
    const auto isThere = [&](size_t other) {
        return other < bars.size() && std::abs(bars[other].*edge - bars[index].*edge) <= dpi / 18;
    };
    return isThere(index - 1) || isThere(index + 1);
}

// Whether a bar has taken the place of words, so that their text goes on beside it. Charts, legends and
// answer sheets have black bars beside words, too.
bool standsForWords(const std::vector<RECT>& bars, size_t index, const Neighbours& letters, int dpi) {
    constexpr int words = 6; // letters
    const RECT& bar = bars[index];
    const bool begins = isInColumn(bars, index, &RECT::left, dpi),
               ends = isInColumn(bars, index, &RECT::right, dpi),
               isLong = 5 * widthOf(bar) >= 11 * heightOf(bar); // boxes are shorter
    const int before = begins ? 0 : letters.countBefore(bar), behind = ends ? 0 : letters.countBehind(bar);
    const bool isInText = std::min(before, behind) >= label ||
                          (isLong && std::max(before, behind) >= (begins || ends ? words : label));
    return isInText && !letters.haveSizeOf(bar, dpi);
}

bool haveReplacedWords(const std::vector<RECT>& bars, const Neighbours& letters, int dpi) {
    for (size_t i = 0; i < bars.size(); ++i)
        if (standsForWords(bars, i, letters, dpi))
            return true;
    return false;
}

int shortestLine(int dpi) { return dpi / 8; }

// The lines around a black cell of a table go on beyond its corners. Logos and charts have lines on two
// sides.
bool isCell(const RECT& bar, const Pixels& levelLines, const Pixels& uprightLines, int dpi) {
    const auto touching = [&](const Pixels& lines) {
        RECT all{};
        for (const RECT& line : blobsIn(lines, grown(bar, dpi / 60)))
            all = united(all, line);
        return all;
    };
    return 8 * heightOf(bar) > dpi && // unlike rests in music
           3 * heightOf(touching(levelLines)) > 2 * heightOf(bar) &&
           3 * widthOf(touching(uprightLines)) > 2 * widthOf(bar);
}

// Page analysis takes a table with black cells for a picture, or passes over words beside them. Without their
// inside they are empty ones.
Pixels insideOfCells(const Pixels& bars, const Pixels& thinPrint, const Neighbours& letters, int dpi) {
    const int frame = 2 * (dpi / 60) + 1;
    const Pixels levelLines = opened(thinPrint, shortestLine(dpi), 1),
                 uprightLines = opened(thinPrint, 1, shortestLine(dpi));
    const Pixels cells =
        maskOf(bars, [&](const RECT& bar) { return isCell(bar, levelLines, uprightLines, dpi); });
    return letters.areAroundCells(cells, dpi) ? cells.whitened(dilated(inverted(cells), frame, frame))
                                              : blankLike(cells);
}

// Where a line of a table runs into bars or along them, it goes on to the other side.
Pixels withoutLines(const Pixels& bars, const Pixels& print, int dpi) {
    const int shortest = shortestLine(dpi);
    const Pixels lines = opened(print, shortest, 1);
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

Pixels barsInText(const Cutout& sheet) {
    // Most pages have none. The ground of a light heading is no bar.
    if (const Pixels black = blackBarsOn(sheet); black.countInk(black.bounds()) == 0)
        return black;
    const Pixels black = blackBarsOn(sheet.withDarkPrint());
    const int dpi = sheet.dpi, thick = std::max(1, dpi / 30),
              quarters = quartersUntilLevel(sheet.ink.whitened(black), dpi);
    const Pixels level = black.turned(quarters, false), ink = sheet.ink.turned(quarters, false),
                 print = ink.whitened(level), thickPrint = opened(print, thick, thick);
    const std::vector<RECT> strokes = blobsOf(thickPrint);
    const Neighbours letters(print, blackOf(sheet.grey).turned(quarters, false), dpi);
    const Pixels bars = level.whitened(maskOf(level, [&](const RECT& bar) {
        return holdsLightPrint(level, ink, bar, lowestLetter(dpi)) ||
               (standsInHigherPrint(bar, strokes, highestTitle(dpi)) && letters.countBeside(bar) < label);
    }));
    const Pixels taken =
        haveReplacedWords(blobsOf(bars), letters, dpi)
            ? bars
            : insideOfCells(bars, print.whitened(dilated(thickPrint, thick, thick)), letters, dpi);
    return withoutLines(taken, print, dpi).turned((4 - quarters) % 4, false);
}

} // namespace reading
