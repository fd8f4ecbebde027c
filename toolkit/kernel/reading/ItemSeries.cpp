#include "toolkit/kernel/reading/ItemSeries.h"

#include "platform/core/Text.h"
#include "toolkit/kernel/reading/ItemNumbers.h"

#include <algorithm>

namespace reading {
namespace {

using Numbers = std::vector<std::u16string>;

// Signs that touch are read as one, but none that is printed gets lost in a right reading.
bool isMisread(const ReadNumber& number) {
    return !isItemNumber(number.text) || number.signs > number.text.size();
}

bool isSure(const ReadNumber& number) {
    constexpr float sure = 75;
    return !isMisread(number) && number.confidence >= sure;
}

bool hasFigures(const std::u16string& text) {
    return std::ranges::any_of(text, [](char16_t unit) { return unit >= u'0' && unit <= u'9'; });
}

// Whether a list may go on so, even if it skips some numbers.
bool makesSense(const std::u16string* above, const std::u16string& number, const std::u16string* below) {
    const bool isShared = // as places in a race are
        hasFigures(number) && ((above && *above == number) || (below && *below == number));
    if (isShared || (above && areInSeries(*above, number)) || (below && areInSeries(number, *below)))
        return true;
    return (!above || mayBeFirst(number) || stepsBetween(*above, number)) &&
           (!below || mayBeFirst(*below) || stepsBetween(number, *below));
}

// "l." and "1." are hardly told from "I.".
bool looksLike(const std::u16string& read, const std::u16string& printed) {
    constexpr std::u16string_view strokes = u"1lIi|";
    const auto isStroke = [&](char16_t unit) { return strokes.find(unit) != strokes.npos; };
    return std::ranges::equal(read, printed, [&](char16_t one, char16_t other) {
        return one == other || (isStroke(one) && isStroke(other));
    });
}

// "4," is no misread "8.".
bool isRead(const std::u16string& expected, const ReadNumber& number) {
    return number.text.find(counterOf(expected)) != number.text.npos || looksLike(number.text, expected);
}

// As a "III." has, but no number with a single letter or figure.
bool hasItsLength(const std::u16string& expected, const ReadNumber& number) {
    return isMisread(number) && counterOf(expected).size() > 1 && number.signs == expected.size();
}

// What stands behind "(2)" may also be the first of another list. Its signs tell, or how many there are.
bool isSurelyNoFirst(const std::u16string& expected, const ReadNumber& number) {
    const std::u16string counter(counterOf(expected));
    const auto tells = [&](char16_t unit) {
        return std::u16string_view(u"1aAiI().").find(unit) == std::u16string_view::npos &&
               (hasFigures(expected) ? hasFigures({unit})
                                     : platform::lower(counter).find(platform::lower(unit)) != counter.npos);
    };
    return (counter.size() > 1 && number.signs == expected.size()) || std::ranges::any_of(number.text, tells);
}

// Empty when the neighbours don't tell.
std::u16string provenBy(const std::u16string* above, const ReadNumber& number, const std::u16string* below,
                        bool isTop) {
    const Numbers after = above ? numbersAfter(*above) : Numbers(),
                  before = below && !mayBeFirst(*below) ? numbersBefore(*below) : Numbers();
    const auto find = [&](const Numbers& among, const auto& isProven) {
        const auto found = std::ranges::find_if(among, [&](const std::u16string& expected) {
            return number.signs <= expected.size() && isProven(expected);
        });
        return found == among.end() ? std::u16string() : *found;
    };
    const std::u16string between =
        find(after, [&](const std::u16string& expected) { return std::ranges::count(before, expected) > 0; });
    if (!between.empty())
        return between;
    const bool hasGap = above && below && stepsBetween(*above, *below); // on either side of this number
    const std::u16string first = find(before, [&](const std::u16string& expected) {
        if (isSure(number) || hasGap)
            return isSure(number) ? looksLike(number.text, expected) : isRead(expected, number);
        // "D." may stand before "5.", but no "f." before "2."
        return mayBeFirst(expected) || isRead(expected, number) || hasItsLength(expected, number) ||
               (isTop && (isMisread(number) || hasFigures(number.text) == hasFigures(expected)));
    });
    if (!first.empty() || isSure(number))
        return first;
    return find(after, [&](const std::u16string& expected) {
        return hasGap ? isRead(expected, number) : isSurelyNoFirst(expected, number);
    });
}

// Surely read, or counting on from another nearby. The latter only for "M.", which may be an initial.
bool isProof(const std::vector<ReadNumber>& numbers, size_t index) {
    if (index >= numbers.size() || isMisread(numbers[index]))
        return false;
    const auto countOn = [&](size_t one, size_t other) {
        return one < other && other < numbers.size() && !isMisread(numbers[one]) &&
               !isMisread(numbers[other]) &&
               stepsBetween(numbers[one].text, numbers[other].text) == int(other - one);
    };
    const std::u16string& text = numbers[index].text;
    return (isSure(numbers[index]) && (hasFigures(text) || text.back() == u')')) ||
           countOn(index, index + 1) || countOn(index, index + 2) || countOn(index - 1, index) ||
           countOn(index - 2, index);
}

} // namespace

void correctBySeries(std::vector<ReadNumber>& numbers) {
    for (bool hasChanged = true; hasChanged;) {
        hasChanged = false;
        for (size_t i = 0; i < numbers.size(); ++i) {
            ReadNumber& number = numbers[i];
            const std::u16string *above = isProof(numbers, i - 1) ? &numbers[i - 1].text : nullptr,
                                 *below = isProof(numbers, i + 1) ? &numbers[i + 1].text : nullptr;
            if (!isMisread(number) && makesSense(above, number.text, below))
                continue;
            if (const std::u16string proven = provenBy(above, number, below, i == 0);
                !proven.empty() && proven != number.text) {
                number = {proven, 100, proven.size()};
                hasChanged = true;
            }
        }
    }
}

} // namespace reading
