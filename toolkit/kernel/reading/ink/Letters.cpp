/*
 * Picks letters from the pieces of ink by the size of their bounds, and gathers them into lines.
 * Limits mostly follow from the resolution; where that has to be found out, the usual height of
 * the letters gives it instead. Heights and baselines are medians, so that a few odd pieces don't
 * shift them.
 */
#include "toolkit/kernel/reading/ink/Letters.h"

#include "toolkit/kernel/reading/ink/Median.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace reading {

// Width has no lower limit, so that a narrow i or l passes, but long rules are kept out.
bool hasLetterSize(const RECT& piece, int dpi) {
    return heightOf(piece) >= lowestLetter(dpi) && heightOf(piece) <= highestPrint(dpi) &&
           widthOf(piece) <= highestPrint(dpi);
}

size_t countLetters(const Pixels& ink, int dpi) {
    return size_t(
        std::ranges::count_if(blobsOf(ink), [&](const RECT& blob) { return hasLetterSize(blob, dpi); }));
}

std::optional<int> dpiByLetters(const Pixels& ink) {
    constexpr int lowest = 4, highest = 60, lowestDpi = 72; // pixels
    constexpr size_t fewestLetters = 30;
    constexpr double usualHeight = 0.074; // inches: the small letters of 11 points
    std::vector<RECT> letters = blobsOf(ink);
    std::erase_if(letters, [&](const RECT& blob) {
        // Leaves out what is more than twice as wide as high, such as dashes, and what is over
        // five times as high as wide, such as upright rules.
        return heightOf(blob) < lowest || heightOf(blob) > highest || widthOf(blob) > 2 * heightOf(blob) ||
               5 * widthOf(blob) < heightOf(blob);
    });
    if (letters.size() < fewestLetters)
        return std::nullopt;
    const auto covered = [](const std::vector<RECT>& blobs) {
        return std::accumulate(blobs.begin(), blobs.end(), int64_t(0),
                               [](int64_t sum, const RECT& blob) { return sum + areaOf(blob); });
    };
    // The grain of a desk may have more pieces than the print, but small ones.
    std::vector<RECT> larger;
    std::ranges::copy_if(
        letters, std::back_inserter(larger),
        [&, height = usualHeightOf(letters)](const RECT& blob) { return heightOf(blob) > 2 * height; });
    // With 200 pieces of 5 by 5 and 40 of 20 by 20, the usual height is 5. The larger ones cover
    // 16000 of 21000 pixels, more than three quarters, and so replace the whole set.
    if (larger.size() >= fewestLetters && 4 * covered(larger) > 3 * covered(letters))
        letters = std::move(larger);
    // A usual height of 22 pixels gives 297 dpi. One of 5 would give 68, which is raised to 72.
    return std::max(lowestDpi, int(std::lround(usualHeightOf(letters) / usualHeight)));
}

std::vector<RECT> lettersOn(const Pixels& ink, int lowest, int highest) {
    std::vector<RECT> letters = blobsOf(ink);
    std::erase_if(letters,
                  [&](const RECT& blob) { return heightOf(blob) < lowest || heightOf(blob) > highest; });
    return letters;
}

// Letters that reach below the line, like g and p, don't move the result while they are in the
// minority.
int baselineOf(const std::vector<RECT>& letters) {
    std::vector<int> bottoms;
    for (const RECT& letter : letters)
        bottoms.push_back(letter.bottom);
    return median(std::move(bottoms));
}

int usualHeightOf(const std::vector<RECT>& letters) {
    std::vector<int> heights;
    std::ranges::transform(letters, std::back_inserter(heights), heightOf);
    return median(std::move(heights));
}

// Seven in ten must pass each test, though not the same ones in both. For a usual height of 24,
// bottoms may be 3 pixels off the base, and heights run from 16 to 36.
bool standOnOneBase(const std::vector<RECT>& letters) {
    const int height = usualHeightOf(letters), base = baselineOf(letters);
    const auto areMost = [&](auto isUsual) {
        return 10 * std::ranges::count_if(letters, isUsual) >= 7 * std::ssize(letters);
    };
    return areMost([&](const RECT& letter) {
               return std::abs(letter.bottom - base) <= std::max(1, height / 8);
           }) &&
           areMost([&](const RECT& letter) {
               return 3 * heightOf(letter) >= 2 * height && 2 * heightOf(letter) <= 3 * height;
           });
}

std::vector<LetterLine> linesOf(std::vector<RECT> letters) {
    // The order matters below: the gap is measured from the right edge of a line to the next
    // letter, so letters have to arrive from the left.
    std::ranges::sort(letters, {}, &RECT::left);
    std::vector<LetterLine> lines;
    for (const RECT& letter : letters) {
        const auto line = std::ranges::find_if(lines, [&](const LetterLine& line) {
            return areLevel(line.box, letter) && letter.left - line.box.right < 2 * heightOf(line.box);
        });
        if (line == lines.end()) {
            lines.push_back({letter, {letter}});
        } else {
            line->box = united(line->box, letter);
            line->letters.push_back(letter);
        }
    }
    return lines;
}

LineLetters::LineLetters(const Cutout& sheet) : all(blobsOf(sheet.ink)) {
    const int smallestDot = std::max(2, sheet.dpi / 100), largest = sheet.dpi / 2;
    std::erase_if(all, [&](const RECT& blob) {
        // The longer side decides, so that flat hyphens stay while dust goes. At 300 dpi, pieces
        // from 3 to 150 pixels are kept.
        const int longer = std::max(widthOf(blob), heightOf(blob));
        return longer < smallestDot || longer > largest;
    });
    // The binary search in between() relies on this order.
    std::ranges::sort(all, {}, &RECT::left);
    std::vector<int> heights;
    // Dots and commas stay in the list but don't count here, as they would pull the usual height
    // down.
    for (const RECT& letter : all)
        if (heightOf(letter) >= lowestLetter(sheet.dpi))
            heights.push_back(heightOf(letter));
    height = median(std::move(heights));
}

// Takes letters that begin at `left` or later and before `right`; one that merely reaches in from
// the left is not among them. If `right` is smaller than `left`, the result is empty. The span
// points into `all`, so it must not outlive this object.
std::span<const RECT> LineLetters::between(LONG left, LONG right) const {
    const auto first = std::ranges::lower_bound(all, left, {}, &RECT::left);
    return {first, std::ranges::lower_bound(first, all.end(), std::max(left, right), {}, &RECT::left)};
}

} // namespace reading
