#include "toolkit/kernel/reading/words/DoubledSigns.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/words/PrintedSigns.h"
#include "toolkit/kernel/reading/words/WordShapes.h"

#include <algorithm>

namespace reading {
namespace {

// Which a figure is taken for; a capital for the small letter.
bool isDoubleOf(char16_t unit, char16_t printed) {
    switch (printed) {
    case u'4':
        return unit == u'A';
    case u'5':
        return isOneOf(unit, u"Ss");
    case u'6':
        return unit == u'é';
    case u'8':
        return unit == u'&';
    default:
        return unit != printed && platform::isCapital(printed) && platform::upper(unit) == printed;
    }
}

// The index of a letter that stands beside its double; the word's length without one.
size_t doubledIn(const std::vector<Letter>& letters) {
    for (size_t i = 0; i + 1 < letters.size(); ++i) {
        if (isDoubleOf(letters[i].unit, letters[i + 1].unit))
            return i;
        if (isDoubleOf(letters[i + 1].unit, letters[i].unit))
            return i + 1;
    }
    return letters.size();
}

// Two letters that touch are wider than one. Pale letters beside darker print have no signs.
bool fit(const std::vector<Letter>& letters, const std::vector<RECT>& signs) {
    if (signs.size() != letters.size())
        return false;
    const int height = heightOf(*std::ranges::max_element(signs, {}, heightOf));
    return std::ranges::equal(letters, signs, [&](const Letter& letter, const RECT& sign) {
        return widthOf(sign) < 0.9 * usualWidth(letter.unit) * height;
    });
}

} // namespace

void eraseDoubledSign(Word& word, const Pixels& ink) {
    const size_t doubled = doubledIn(word.letters);
    if (doubled == word.letters.size() ||
        std::ranges::none_of(word.letters, platform::isDigit, &Letter::unit))
        return;
    std::vector<Letter> letters = word.letters;
    letters.erase(letters.begin() + ptrdiff_t(doubled));
    if (fit(letters, signsIn(word.box, ink)))
        word.letters = std::move(letters);
}

} // namespace reading
