/*
 * Tells justified text from the rows of a list by the white between words. Blanks are first
 * measured line by line, then the widest two of a line are compared, and at last the lines are
 * compared with each other, since gaps that run down through most of them speak for a list.
 */
#include "toolkit/kernel/reading/ink/JustifiedText.h"

#include <algorithm>

namespace reading {
namespace {

struct Blank {
    LONG left, right;
    int width() const { return right - left; }
};
using Blanks = std::vector<Blank>;

// Between the letters of a word stands a little white, too, and dots stand above them.
Blanks blanksOf(const WordsOfLine& line, int height) {
    Blanks blanks;
    LONG right = line.empty() ? 0 : line.front().right;
    for (const RECT& word : line) {
        // With a height of 10, white of 6 pixels is a blank and white of 5 isn't.
        if (2 * (word.left - right) > height)
            blanks.push_back({right, word.left});
        // The furthest edge so far counts, not that of the last word, or a short piece above a
        // long one would open a blank that isn't there.
        right = std::max(right, word.right);
    }
    return blanks;
}

// The two widest tell: a row of a list has one gap that is much wider than the blanks in its entries.
bool areEven(Blanks blanks, int height) {
    std::ranges::sort(blanks, std::greater(), &Blank::width);
    // For a height of 10, blanks of 30 and 20 are even (60 <= 70), while 40 and 20 aren't (80 >
    // 70).
    return blanks.size() < 2 || 2 * blanks[0].width() <= 3 * blanks[1].width() + height;
}

bool standBelowEachOther(const std::vector<Blanks>& lines) {
    const auto isGap = [&](const Blank& blank) {
        const LONG middle = (blank.left + blank.right) / 2;
        const auto hasItToo = [&](const Blanks& line) {
            return std::ranges::any_of(
                line, [&](const Blank& other) { return other.left <= middle && middle < other.right; });
        };
        // The line that the blank comes from counts too. Of four lines all must have it, of five
        // only four.
        return 4 * std::ranges::count_if(lines, hasItToo) > 3 * std::ssize(lines);
    };
    return std::ranges::any_of(lines, [&](const Blanks& line) { return std::ranges::any_of(line, isGap); });
}

} // namespace

bool hasEvenBlanks(const WordsOfLine& line, int height) { return areEven(blanksOf(line, height), height); }

bool areJustified(const std::vector<WordsOfLine>& lines, int height) {
    RECT bounds{};
    for (const WordsOfLine& line : lines)
        bounds = united(bounds, united(line));
    std::vector<Blanks> even;
    size_t uneven = 0;
    for (const WordsOfLine& line : lines) {
        Blanks blanks = blanksOf(line, height);
        const int missing = widthOf(bounds) - widthOf(united(line));
        // Short lines, such as the last of a paragraph, aren't stretched, and fewer than two
        // blanks would pass as even without telling anything.
        if (blanks.size() < 2 || missing > height)
            continue;
        if (areEven(blanks, height))
            even.push_back(std::move(blanks));
        else
            ++uneven;
    }
    return even.size() >= fewestJustified && even.size() > 3 * uneven && !standBelowEachOther(even);
}

} // namespace reading
