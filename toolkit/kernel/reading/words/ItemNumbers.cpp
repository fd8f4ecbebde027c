/*
 * Works out what the neighbours of an item's number may be, from its text alone. A number is split
 * into what stays and the counter at its end, the counter goes one step up or down, and the rest
 * is put back around each result. Whether a text is a number at all, and whether two follow each
 * other, is answered by the same steps, so a stricter split changes these answers too. The only
 * shared state is a table of letter counts, built on first use.
 */
#include "toolkit/kernel/reading/words/ItemNumbers.h"

#include "platform/core/Lasting.h"
#include "platform/core/Text.h"
#include "platform/core/Unicode.h"

#include <algorithm>
#include <iterator>

namespace reading {
namespace {

using Numbers = std::vector<std::u16string>;

// All ways to count but with figures: a to z, i to xxi, and both in capitals.
const std::vector<Numbers>& letterCounts() {
    static auto& counts = platform::lasting<std::vector<Numbers>>([] {
        Numbers letters,
            romans{u"i",   u"ii",   u"iii", u"iv", u"v",   u"vi",   u"vii",   u"viii", u"ix", u"x",  u"xi",
                   u"xii", u"xiii", u"xiv", u"xv", u"xvi", u"xvii", u"xviii", u"xix",  u"xx", u"xxi"};
        for (char16_t letter = u'a'; letter <= u'z'; ++letter)
            letters.emplace_back(1, letter);
        std::vector<Numbers> all{letters, romans};
        for (const Numbers& small : {letters, romans})
            std::ranges::transform(small, std::back_inserter(all.emplace_back()),
                                   [](const std::u16string& each) { return platform::upper(each); });
        return all;
    }());
    return counts;
}

constexpr size_t mostDigits = 3; // a year is no number of a list

// "4." + "12" + "": only the last part counts on.
struct Parts {
    // Views into the number that was split, so they must not outlive its text.
    std::u16string_view before, counter, after;
};

// The counter is empty when it is no number of an item.
Parts partsOf(std::u16string_view number) {
    const size_t start = number.starts_with(u'('),
                 end = number.size() - (number.ends_with(u'.') || number.ends_with(u')'));
    if (start >= end || (start == 1 && !number.ends_with(u')')))
        return {};
    const std::u16string_view inner = number.substr(start, end - start);
    // Without a stop rfind gives npos, and adding 1 wraps it to 0: no parents, all is counter.
    const size_t last = inner.rfind(u'.') + 1;
    const auto mayBeParent = [](char16_t unit) { return platform::isDigit(unit) || unit == u'.'; };
    const std::u16string_view parents = inner.substr(0, last), counter = inner.substr(last);
    const bool isCounted = std::ranges::all_of(counter, platform::isDigit);
    // A bare "12" or "a" is refused for want of a stop or bracket, while "4.12" passes by the stop
    // inside it. Behind parents only figures count, so "4.a" is refused. Letters aren't checked
    // here: countersBeside finds no count for "abc".
    if ((parents.empty() && end == number.size()) || parents.starts_with(u'.') ||
        !std::ranges::all_of(parents, mayBeParent) || (!parents.empty() && !isCounted) ||
        (isCounted && counter.size() > mostDigits))
        return {};
    return {number.substr(0, start + last), counter, number.substr(end)};
}

// Trailing nines turn to noughts and the figure before them goes up: "199" gives "200". Where all
// were nines a 1 goes in front: "99" gives "100".
std::u16string afterDigits(std::u16string digits) {
    size_t i = digits.size();
    while (i > 0 && digits[i - 1] == u'9')
        digits[--i] = u'0';
    return i > 0 ? (++digits[i - 1], digits) : u'1' + digits;
}

// Before "10" comes "9", or "09" where all have two digits.
Numbers beforeDigits(std::u16string digits) {
    size_t i = digits.size();
    while (i > 0 && digits[i - 1] == u'0')
        digits[--i] = u'9';
    // Only noughts: nothing comes before them.
    if (i == 0)
        return {};
    const bool losesDigit = i == 1 && digits[0] == u'1' && digits.size() > 1;
    --digits[i - 1];
    return losesDigit ? std::vector{digits.substr(1), digits} : std::vector{digits};
}

Numbers countersBeside(std::u16string_view counter, int step) {
    Numbers beside;
    if (counter.empty())
        return beside;
    if (std::ranges::all_of(counter, platform::isDigit))
        return step > 0 ? Numbers{afterDigits(std::u16string(counter))}
                        : beforeDigits(std::u16string(counter));
    for (const Numbers& count : letterCounts()) {
        const auto own = std::ranges::find(count, counter);
        // Keeps own[step] inside the count: nothing follows "z" or "xxi", nothing precedes "a" or
        // "i" as a numeral.
        const bool isEnd = own == count.end() || own == (step > 0 ? count.end() - 1 : count.begin());
        if (!isEnd)
            beside.push_back(own[step]);
    }
    return beside;
}

// `step` is 1 or -1.
Numbers numbersBeside(std::u16string_view number, int step) {
    const Parts parts = partsOf(number);
    Numbers numbers = countersBeside(parts.counter, step);
    for (std::u16string& each : numbers)
        each = std::u16string(parts.before) + each + std::u16string(parts.after);
    return numbers;
}

} // namespace

std::vector<std::u16string> numbersAfter(std::u16string_view number) { return numbersBeside(number, 1); }

std::vector<std::u16string> numbersBefore(std::u16string_view number) { return numbersBeside(number, -1); }

bool mayBeFirst(std::u16string_view number) {
    const std::u16string_view counter = partsOf(number).counter;
    // The size is tested first, since the counter is empty for a text that is no number.
    return counter.size() == 1 && std::u16string_view(u"1aAiI").find(counter[0]) != counter.npos;
}

// The last of a count, such as "z.", has no successor and so isn't one here.
bool isItemNumber(std::u16string_view text) { return !numbersAfter(text).empty(); }

bool areInSeries(std::u16string_view number, std::u16string_view next) {
    return std::ranges::count(numbersAfter(number), next) > 0;
}

} // namespace reading
