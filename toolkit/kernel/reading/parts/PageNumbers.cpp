/*
 * Looks on a sheet for one to four digits between two dashes and makes a line of text of them.
 * Shape alone picks a candidate: a dash opens a row, and the row is tested for its number of
 * signs, their heights and their gaps. Then the reader gets just the digits, and the candidate is
 * dropped if too few letters come back or one is no digit. The dashes aren't read but put around
 * the number afterwards, with its confidence.
 */
#include "toolkit/kernel/reading/parts/PageNumbers.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/words/Measure.h"

namespace reading {
namespace {

bool isDash(const RECT& sign) { return widthOf(sign) >= 2 * heightOf(sign); }

// All that stands in one row with the dash, from left to right.
std::vector<RECT> rowAround(const RECT& dash, const LineLetters& letters, int dpi) {
    // Reaches further to the right, where the number and its closing dash must follow: at 300 dpi
    // from 150 pixels before the dash to 300 behind it. Other signs within reach join the row,
    // too, and can make it fail the test below.
    const int alone = dpi / 2;
    RECT band = dash;
    InflateRect(&band, 0, dpi / 15);
    std::vector<RECT> row;
    std::ranges::copy_if(letters.between(dash.left - alone, dash.right + 2 * alone), std::back_inserter(row),
                         [&](const RECT& sign) { return overlapDown(sign, band); });
    return row;
}

bool isNumberBetweenDashes(std::span<const RECT> row, int dpi) {
    constexpr size_t mostDigits = 4;
    if (row.size() < 3 || row.size() > mostDigits + 2 || !isDash(row.front()) || !isDash(row.back()))
        return false;
    // The first digit is the measure. If it is 40 pixels high, the others may begin and end up to
    // 5 pixels higher or lower, the dashes must lie less than 10 from its middle, and no gap may
    // exceed 40.
    const RECT& first = row[1];
    const int height = heightOf(first), middle = centreOf(first).y;
    const auto isDigit = [&](const RECT& sign) {
        return height >= lowestLetter(dpi) && widthOf(sign) < height &&
               8 * std::abs(sign.top - first.top) <= height &&
               8 * std::abs(sign.bottom - first.bottom) <= height;
    };
    const auto isInMiddle = [&](const RECT& dash) {
        return 4 * std::abs(centreOf(dash).y - middle) < height && widthOf(dash) < height;
    };
    for (size_t i = 1; i < row.size(); ++i)
        if (row[i].left - row[i - 1].right > height)
            return false;
    return std::ranges::all_of(row.subspan(1, row.size() - 2), isDigit) && isInMiddle(row.front()) &&
           isInMiddle(row.back());
}

// The dashes are words of their own, unless they touch the number nearly, as in "-12-".
Line lineOf(Word number, std::span<const RECT> row) {
    const auto dashAt = [&](const RECT& place) {
        return Word{{{u'-', number.confidence, place}}, number.confidence, place};
    };
    const Word opening = dashAt(row.front()), closing = dashAt(row.back());
    Line line{.box = united(united(opening.box, number.box), closing.box), .baseline = int(row[1].bottom)};
    // The gap behind the opening dash decides for both. Beside digits 40 pixels high, 10 pixels or
    // more give three words, and fewer give one.
    if (4 * (row[1].left - row[0].right) >= heightOf(row[1])) {
        line.words = {opening, std::move(number), closing};
        return line;
    }
    number.letters.insert(number.letters.begin(), opening.letters[0]);
    number.letters.push_back(closing.letters[0]);
    number.box = line.box;
    line.words = {std::move(number)};
    return line;
}

} // namespace

std::vector<PageNumber> findPageNumbers(const Cutout& sheet, CutoutReader& reader) {
    const LineLetters letters(sheet);
    std::vector<PageNumber> found;
    for (const RECT& sign : letters.all) {
        const std::vector<RECT> row =
            isDash(sign) ? rowAround(sign, letters, sheet.dpi) : std::vector<RECT>();
        // The row must begin with this very dash, or the closing one could count as an opening
        // one, and so could a dash shortly behind other text.
        if (!isNumberBetweenDashes(row, sheet.dpi) || !EqualRect(&row.front(), &sign))
            continue;
        Word number = reader.readFigures(sheet.grey, sheet.dpi, united(row[1], row[row.size() - 2]));
        // A row has three signs at least, so this rejects an empty word, too, for which all_of
        // would be true.
        if (number.letters.size() + 2 < row.size() ||
            !std::ranges::all_of(number.letters, platform::isDigit, &Letter::unit))
            continue;
        std::vector<Line> lines{lineOf(std::move(number), row)};
        const RECT place = lines[0].box;
        measure(lines, sheet);
        std::vector<Word>& words = lines[0].words;
        // Of three words the middle one is the number. A single word just gets its own stroke
        // again.
        words.front().stroke = words.back().stroke = words[words.size() / 2].stroke; // a dash is thinner
        found.push_back({place, std::move(lines[0])});
    }
    return found;
}

} // namespace reading
