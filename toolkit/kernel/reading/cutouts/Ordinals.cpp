#include "toolkit/kernel/reading/cutouts/Ordinals.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/cutouts/Figures.h"
#include "toolkit/kernel/reading/words/PrintedSigns.h"
#include "toolkit/kernel/reading/words/Signs.h"

#include <algorithm>

namespace reading {
namespace {

constexpr char16_t masculine = u'º', feminine = u'ª', degree = u'°';

// "n", "(N." or "12.": what an ordinal stands behind.
bool mayPrecede(std::span<const Letter> letters) {
    if (!letters.empty() && letters.back().unit == u'.')
        letters = letters.first(letters.size() - 1);
    if (letters.empty())
        return false;
    const bool isFirstLetter = letters.size() == 1 || !platform::isLetter(letters[letters.size() - 2].unit);
    return platform::isDigit(letters.back().unit) || (isOneOf(letters.back().unit, u"nN") && isFirstLetter);
}

// In rows from top to bottom, each of which has ink at its left, in its middle or at its right.
class Shape {
public:
    Shape(const Pixels& ink, const RECT& letter) : ink(ink), letter(letter), height(heightOf(letter)) {}

    char16_t ordinal() const {
        constexpr int lowest = 5, narrowest = 4; // pixels; smaller ones have no shape
        const int width = widthOf(letter);
        if (height < lowest || width < narrowest || 10 * width < 6 * height || 4 * width > 5 * height)
            return 0;
        if (isRing())
            return hasCorner(letter.right - 1, 0) ? feminine : masculine; // an a of italics has a stem there
        return isA() ? feminine : 0;
    }

private:
    bool hasInk(LONG left, LONG right, int row) const {
        return ink.countInk({left, letter.top + row, right, letter.top + row + 1}) > 0;
    }
    int side() const { return std::max(1, 2 * widthOf(letter) / 5); }
    bool hasLeft(int row) const { return hasInk(letter.left, letter.left + side(), row); }
    bool hasRight(int row) const { return hasInk(letter.right - side(), letter.right, row); }
    bool hasMiddle(int row) const {
        const LONG middle = letter.left + (widthOf(letter) - 1) / 2;
        return hasInk(middle, letter.left + widthOf(letter) / 2 + 1, row);
    }
    template <class Is>
    static bool areAll(int first, int end, const Is& is) {
        while (first < end && is(first))
            ++first;
        return first >= end;
    }
    bool hasCorner(LONG x, int row) const { return hasInk(x, x + 1, row) && hasInk(x, x + 1, row + 1); }

    bool isRing() const {
        const auto isOpen = [&](int row) { return hasLeft(row) && hasRight(row) && !hasMiddle(row); };
        return areAll(height / 3, height - height / 3, isOpen) && (hasMiddle(0) || hasMiddle(1)) &&
               (hasMiddle(height - 1) || hasMiddle(height - 2)) && !hasCorner(letter.left, 0) &&
               !hasCorner(letter.right - 1, height - 2);
    }

    // Open at the left between its arc and its bowl.
    bool isA() const {
        int gap = height / 6;
        while (gap < 3 * height / 5 && hasLeft(gap))
            ++gap;
        return gap < 3 * height / 5 && Strokes(ink, letter, letter.top + gap).count == 1 &&
               !areAll(0, gap, [&](int row) { return !hasLeft(row); }) &&
               areAll(height / 5, 4 * height / 5, [&](int row) { return hasRight(row); }) &&
               areAll(3 * height / 5, 9 * height / 10, [&](int row) { return hasLeft(row); });
    }

    const Pixels& ink;
    const RECT letter;
    const int height;
};

// Some faces have a bar below it, which touches it in small print. Empty where there are more pieces.
RECT withoutBar(const RECT& sign, const Pixels& ink) {
    const int width = widthOf(sign), height = heightOf(sign);
    RECT letter = sign;
    for (LONG row = sign.bottom - 1; row >= sign.bottom - height / 3; --row) {
        const Strokes here(ink, sign, row), above(ink, sign, row - 1);
        if (above.count == 0 ||
            (above.count == 1 && 2 * above.longest <= width && 10 * here.longest >= 7 * width))
            letter.bottom = row;
    }
    const std::vector<RECT> pieces = blobsIn(ink, letter);
    return pieces.size() == 1 ? pieces[0] : RECT{};
}

// The sign, without its bar, if it stands well above the foot of the one before it. So does the 0 of an
// old-style "40", but that is larger and no higher.
RECT raisedLetter(const RECT& sign, const RECT& before, int highest, const Pixels& ink) {
    if (8 * (before.bottom - sign.bottom) < highest)
        return {};
    const RECT letter = withoutBar(sign, ink);
    const int height = heightOf(before);
    const bool isFigure = 100 * heightOf(letter) > 62 * height && 5 * (before.top - letter.top) < height;
    return 4 * (before.bottom - letter.bottom) < highest || isFigure ? RECT{} : letter;
}

void findOrdinal(Word& word, const RECT& place, const Pixels& ink) {
    const std::vector<RECT> signs = signsIn(place, ink);
    const int highest = signs.empty() ? 0 : heightOf(std::ranges::max(signs, {}, heightOf));
    std::vector<Letter>& letters = word.letters;
    for (size_t at = 1; at < std::min(signs.size(), letters.size()); ++at) {
        const RECT letter = raisedLetter(signs[at], signs[at - 1], highest, ink);
        if (IsRectEmpty(&letter))
            continue;
        const auto isPunctuation = [](const Letter& sign) { return isOneOf(sign.unit, u".,;:)"); };
        const size_t behind = signs.size() - at - 1;
        const char16_t ordinal = Shape(ink, letter).ordinal();
        if (!ordinal || letters.size() <= at + behind || !mayPrecede(std::span(letters).first(at)) ||
            !std::ranges::all_of(std::span(letters).last(behind), isPunctuation))
            return;
        letters[at].unit = ordinal;
        letters.erase(letters.begin() + ptrdiff_t(at) + 1, letters.end() - ptrdiff_t(behind));
        return;
    }
}

} // namespace

void findOrdinals(Line& line, const Pixels& ink) {
    for (size_t i = 0; i < line.words.size(); ++i) {
        std::vector<Letter>& letters = line.words[i].letters;
        if (letters.size() > 1 && letters[0].unit == masculine && letters[1].unit == u'C')
            letters[0].unit = degree; // "25 °C"; but in "4ºC" it may be a floor
        const bool mayHoldOrdinal = std::ranges::any_of(letters, [&](const Letter& letter) {
            return mayPrecede({letters.data(), size_t(&letter - letters.data())});
        });
        if (mayHoldOrdinal)
            findOrdinal(line.words[i], wholeWord(line, i, i, ink), ink);
    }
}

} // namespace reading
