/*
 * Turns dashed lines to write on into solid ones, in the grey pixels and the ink alike. Level
 * strokes are gathered into rows, and a row must pass three tests: its strokes and gaps are
 * regular, it lies at the feet of the letters beside it, and it is no line of a table. The cheap
 * test for regularity comes first, so that pages without such rows return early and unchanged.
 */
#include "toolkit/kernel/reading/parts/DashedLines.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/RuleLines.h"
#include "toolkit/kernel/reading/words/Leaders.h"

namespace reading {
namespace {

std::vector<RECT> levelStrokesOf(const Cutout& cutout) {
    const int longest = cutout.dpi / 6, thickest = cutout.dpi / 40 + 1;
    std::vector<RECT> strokes = loneMarksOf(cutout, {longest, thickest});
    std::erase_if(strokes, [&](const RECT& stroke) {
        // Dots and squat marks are no dashes: a mark 5 pixels high must be wider than 10, and
        // wider than the largest dot.
        return widthOf(stroke) <= std::max(largestDot(cutout.dpi), 2 * heightOf(stroke));
    });
    return strokes;
}

bool areEqual(const std::vector<int>& lengths) {
    const auto [shortest, longest] = std::ranges::minmax(lengths);
    // Lengths from 20 to 24 are equal, and 20 to 25 are not. Short ones may always differ by 2
    // pixels. `lengths` must not be empty, so a row needs at least two strokes to have a gap.
    return longest - shortest <= std::max(2, shortest / 5);
}

// Unlike what is left of a pale line.
bool isRegular(const std::vector<RECT>& strokes) {
    std::vector<int> lengths, gaps;
    for (size_t i = 0; i < strokes.size(); ++i) {
        lengths.push_back(widthOf(strokes[i]));
        if (i > 0)
            gaps.push_back(strokes[i].left - strokes[i - 1].right);
    }
    return areEqual(lengths) && areEqual(gaps);
}

// Beside the text above it, the strokes of a long row are found only in part, or differ. `strokes` go to the
// right.
RECT wholeRowOf(const RECT& part, const std::vector<RECT>& strokes, int dpi) {
    const int widestGap = dpi / 5;
    RECT row = part;
    const auto takeIn = [&](const RECT& stroke) {
        if (overlapDown(stroke, row) &&
            std::max(stroke.left - row.right, row.left - stroke.right) < widestGap)
            row = united(row, stroke);
    };
    // Each stroke is measured against the row as it has grown so far. Going right extends it to
    // the right from stroke to stroke; only the way back does the same to the left.
    std::for_each(strokes.begin(), strokes.end(), takeIn);
    std::for_each(strokes.rbegin(), strokes.rend(), takeIn);
    return row;
}

// Hyphens and dashes run at half the height of the letters beside them, though below a quotation mark.
bool liesAtFeet(const RECT& row, std::vector<RECT> letters, int dpi) {
    std::erase_if(letters, [&](const RECT& letter) {
        const int gap = std::max(row.left - letter.right, letter.left - row.right);
        // Leaves the letters beside the two ends of the row. Those over or under it have a
        // negative gap, and those of the line above end too high.
        return gap < 0 || gap > dpi / 4 || letter.top > row.top || row.top - letter.bottom > heightOf(letter);
    });
    const auto standsAbove = [&](const RECT& letter) { return letter.bottom < row.top; };
    const auto reachesFarBelow = [&](const RECT& letter) {
        return 4 * (letter.bottom - row.bottom) > heightOf(letter);
    };
    // With a letter from 100 to 140, a row at 120 to 123 is a hyphen's height, since 17 pixels
    // below it are more than a quarter of 40. A row at 142 passes. Without letters beside it, a
    // row fails.
    return std::ranges::any_of(letters, standsAbove) && std::ranges::none_of(letters, reachesFarBelow);
}

} // namespace

Cutout withSolidLines(const Cutout& cutout) {
    const std::vector<RECT> level = levelStrokesOf(cutout);
    std::vector<Leader> rows = rowsOf(level, cutout);
    std::erase_if(rows, [](const Leader& row) { return !isRegular(row.dots); });
    if (rows.empty())
        return cutout;
    const std::vector<RECT> letters =
        lettersOn(cutout.ink, lowestLetter(cutout.dpi), highestPrint(cutout.dpi));
    const Pixels tables = brokenLinesOfTables(cutout.ink, cutout.dpi);
    std::erase_if(rows, [&](const Leader& row) {
        // The whole row is tested, because its regular part may end far from the letters.
        return !liesAtFeet(wholeRowOf(row.bounds, level, cutout.dpi), letters, cutout.dpi) ||
               (tables && tables.countInk(row.bounds) > 0);
    });
    std::vector<RECT> strokes;
    for (const Leader& row : rows)
        for (size_t i = 1; i < row.dots.size(); ++i)
            strokes.push_back(united(row.dots[i - 1], row.dots[i]));
    Cutout solid = cutout;
    solid.grey = solid.grey.blackened(strokes);
    solid.ink = solid.ink.blackened(strokes);
    return solid;
}

} // namespace reading
