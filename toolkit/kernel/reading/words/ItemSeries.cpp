#include "toolkit/kernel/reading/words/ItemSeries.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/words/ItemNumbers.h"

#include <algorithm>

namespace reading {
namespace {

constexpr float sure = 80; // per cent

// Signs that touch are read as one, but none that is printed gets lost in a right reading.
bool isNumber(const ReadNumber& number) {
    return isItemNumber(number.text) && number.signs <= number.text.size();
}

// Letters and digits that print alike are one, also where several follow each other. No digit is like
// another.
std::u16string shapeOf(std::u16string_view text, bool isSure) {
    constexpr std::u16string_view strokes = u"1il|",
                                  alike[] = {u"1fu", u"0oq", u"2z", u"5s", u"7t", u"8b", u"9g"};
    std::u16string shape;
    for (char16_t unit : platform::lower(text)) {
        if (strokes.find(unit) != strokes.npos)
            unit = strokes[0];
        for (const std::u16string_view group : alike)
            if (!isSure && group.find(unit) != group.npos)
                unit = group[0];
        if ((platform::isLetter(unit) || platform::isDigit(unit)) && !shape.ends_with(unit))
            shape += unit;
    }
    return shape;
}

// The stop behind a number may have been taken for any sign.
bool looksLike(const ReadNumber& number, const std::u16string& printed) {
    const bool isSure = number.confidence >= sure;
    const std::u16string read = shapeOf(number.text, isSure), expected = shapeOf(printed, isSure);
    return number.signs == printed.size() &&
           (isSure ? read == expected : read.empty() || read.starts_with(expected));
}

// As "3)" does of "13)".
bool lacksFirstSign(const ReadNumber& number, const std::u16string& printed) {
    return number.confidence < sure && number.signs == printed.size() &&
           number.text.size() + 1 == printed.size() && printed.ends_with(number.text);
}

bool hasFigures(const std::u16string& text) { return std::ranges::any_of(text, platform::isDigit); }

// What the numbers beside it tell; empty when they don't. A right number may stand beside one that begins or
// ends another list, so it takes two to doubt it.
std::u16string provenAt(const std::vector<ReadNumber>& numbers, size_t index) {
    const ReadNumber& number = numbers[index];
    const auto textAt = [&](size_t i) { return i < numbers.size() ? numbers[i].text : std::u16string(); };
    const std::u16string above = textAt(index - 1), below = textAt(index + 1);
    if (isNumber(number) && (areInSeries(above, number.text) || areInSeries(number.text, below)))
        return {};
    std::vector<std::u16string> candidates = numbersAfter(above);
    if (!mayBeFirst(below))
        std::ranges::move(numbersBefore(below), std::back_inserter(candidates));
    const bool wasRead = !shapeOf(number.text, false).empty();
    const auto isProven = [&](const std::u16string& candidate) {
        const bool follows = areInSeries(above, candidate), precedes = areInSeries(candidate, below),
                   isBesideTwo = (follows && areInSeries(textAt(index - 2), above)) ||
                                 (precedes && areInSeries(below, textAt(index + 2))),
                   mayBeRight = isNumber(number) && hasFigures(number.text) >= hasFigures(candidate);
        if (follows && precedes && lacksFirstSign(number, candidate))
            return true;
        return looksLike(number, candidate) &&
               ((follows && precedes) || (wasRead && (isBesideTwo || !mayBeRight)));
    };
    const auto proven = std::ranges::find_if(candidates, isProven);
    return proven == candidates.end() ? std::u16string() : *proven;
}

} // namespace

void correctBySeries(std::vector<ReadNumber>& numbers) {
    for (bool hasChanged = true; hasChanged;) {
        hasChanged = false;
        for (size_t i = 0; i < numbers.size(); ++i)
            if (const std::u16string proven = provenAt(numbers, i);
                !proven.empty() && proven != numbers[i].text) {
                numbers[i].text = proven;
                hasChanged = true;
            }
    }
}

} // namespace reading
