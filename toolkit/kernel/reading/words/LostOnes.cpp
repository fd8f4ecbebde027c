#include "toolkit/kernel/reading/words/LostOnes.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/words/PrintedSigns.h"
#include "toolkit/kernel/reading/words/Signs.h"

#include <algorithm>
#include <optional>

namespace reading {
namespace {

// At the column with the least ink near the middle.
std::vector<RECT> halvesOf(const RECT& sign, const Pixels& ink) {
    const auto inkAt = [&](LONG x) { return ink.countInk({x, sign.top, x + 1, sign.bottom}); };
    const LONG third = widthOf(sign) / 3;
    LONG cut = sign.left + third;
    for (LONG x = cut; x < sign.right - third; ++x)
        cut = inkAt(x) < inkAt(cut) ? x : cut;
    std::vector<RECT> halves;
    for (const RECT& half :
         {RECT{sign.left, sign.top, cut, sign.bottom}, RECT{cut, sign.top, sign.right, sign.bottom}})
        for (const RECT& piece : signsIn(half, ink))
            halves.push_back(piece);
    return halves;
}

// The signs where the library has seen a single figure. An old-style 0 may be wider than high by itself.
std::vector<RECT> signsOf(const Letter& figure, const Pixels& ink) {
    std::vector<RECT> signs = signsIn(figure.box, ink);
    if (signs.size() == 1 && figure.unit != u'0' && widthOf(signs[0]) > heightOf(signs[0]))
        signs = halvesOf(signs[0], ink);
    std::erase_if(signs, [&](const RECT& sign) { // specks, and the edge of a bracket
        return 2 * heightOf(sign) < heightOf(figure.box) || 4 * widthOf(sign) < heightOf(sign);
    });
    return signs;
}

// The border of a table reaches out of the word.
bool endsWithin(const RECT& sign, const Pixels& ink) {
    RECT longer = sign;
    InflateRect(&longer, 0, 2);
    return ink.countInk(common(longer, ink.bounds())) == ink.countInk(sign);
}

// It has a stem, and nothing beside it.
bool isOne(const RECT& sign, const Pixels& ink) {
    const int height = heightOf(sign);
    int64_t stem = 0;
    for (LONG x = sign.left; x < sign.right; ++x)
        stem = std::max(stem, ink.countInk({x, sign.top, x + 1, sign.bottom}));
    int broken = 0;
    for (int y = sign.top; y < sign.bottom; ++y)
        broken += Strokes(ink, sign, y).count > 1;
    return 20 * stem >= 17 * height && 5 * broken <= height && endsWithin(sign, ink);
}

bool areAlike(const RECT& one, const RECT& other) {
    const auto isNear = [&](LONG a, LONG b) { return 10 * std::abs(a - b) <= heightOf(one); };
    return isNear(one.top, other.top) && isNear(one.bottom, other.bottom);
}

// Which of the two signs is the lost 1.
std::optional<size_t> lostOneAmong(const std::vector<RECT>& signs, char16_t figure, const Pixels& ink) {
    if (signs.size() != 2)
        return {};
    const bool isFirst = isOne(signs[0], ink), isSecond = isOne(signs[1], ink);
    const bool isLost =
        figure == u'1' ? isFirst && isSecond && areAlike(signs[0], signs[1]) : isFirst != isSecond;
    return isLost ? std::optional<size_t>(isFirst ? 0 : 1) : std::nullopt;
}

// In no face a number is narrower.
bool hasRoomForOne(const Word& word) {
    constexpr double narrowest = 0.42; // times its height
    const int height = heightOf(std::ranges::max_element(word.letters, {}, [](const Letter& letter) {
                                    return heightOf(letter.box);
                                })->box);
    return widthOf(word.box) > narrowest * height * double(word.letters.size() + 1);
}

// Where ones touch, a figure may have been bounded with the stem of the next one, which then has none.
bool hasSignForEachFigure(const Word& word, const Pixels& ink) {
    return std::ranges::all_of(word.letters, [&](const Letter& letter) {
        return !platform::isDigit(letter.unit) || !signsOf(letter, ink).empty();
    });
}

} // namespace

void addLostOnes(Word& word, const Pixels& ink) {
    if (!isPlainNumber(word.text()) || !hasRoomForOne(word) || !hasSignForEachFigure(word, ink))
        return;
    for (size_t i = word.letters.size(); i-- > 0;) {
        Letter& figure = word.letters[i];
        if (!platform::isDigit(figure.unit))
            continue;
        const std::vector<RECT> signs = signsOf(figure, ink);
        if (const auto one = lostOneAmong(signs, figure.unit, ink)) {
            figure.box = signs[1 - *one];
            word.letters.insert(word.letters.begin() + ptrdiff_t(i + *one),
                                {u'1', figure.confidence, signs[*one]});
        }
    }
}

} // namespace reading
