/*
 * Finds what may follow a printed item number by counting on its last part and keeping the signs
 * around it. The other functions rest on that: a text is an item number when it has a successor,
 * and a first number is found by testing candidates for being in series with the second.
 */
#include "toolkit/kernel/reading/ItemNumbers.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"

#include <algorithm>
#include <iterator>

namespace reading {
namespace {

// Must stay in counting order, since the next entry is taken as the successor; the last one serves
// only as that.
constexpr std::u16string_view romanNumbers[] = {u"i",    u"ii",  u"iii",  u"iv",    u"v",   u"vi",   u"vii",
                                                u"viii", u"ix",  u"x",    u"xi",    u"xii", u"xiii", u"xiv",
                                                u"xv",   u"xvi", u"xvii", u"xviii", u"xix", u"xx",   u"xxi"};

bool isDigit(char16_t unit) { return unit >= u'0' && unit <= u'9'; }

// Trailing nines become 0 until another figure takes the carry: "129" gives "130". With nines
// alone a figure is added, so "99" gives "100".
std::u16string afterDigits(std::u16string digits) {
    size_t i = digits.size();
    while (i > 0 && digits[i - 1] == u'9')
        digits[--i] = u'0';
    return i > 0 ? (++digits[i - 1], digits) : u'1' + digits;
}

// Both readings are kept, as "i" leads to "j" and "ii". Nothing follows "z" or "xxi".
std::vector<std::u16string> afterLetters(std::u16string_view letters) {
    std::vector<std::u16string> next;
    const auto isIn = [&](char16_t first, char16_t last) { return letters[0] >= first && letters[0] < last; };
    if (letters.size() == 1 && (isIn(u'a', u'z') || isIn(u'A', u'Z')))
        next.emplace_back(1, char16_t(letters[0] + 1));
    for (size_t i = 0; i + 1 < std::size(romanNumbers); ++i)
        if (letters == romanNumbers[i])
            next.emplace_back(romanNumbers[i + 1]);
        else if (letters == platform::upper(std::u16string(romanNumbers[i])))
            next.push_back(platform::upper(std::u16string(romanNumbers[i + 1])));
    return next;
}

} // namespace

std::vector<std::u16string> numbersAfter(std::u16string_view number) {
    constexpr size_t mostDigits = 3; // a year is no number of a list
    const std::u16string_view whole = number;
    if (number.starts_with(u'('))
        number.remove_prefix(1);
    const bool isClosed = number.ends_with(u'.') || number.ends_with(u')');
    if (isClosed)
        number.remove_suffix(1);
    // All but the last part stay: "4." in "4.1".
    const size_t last = number.rfind(u'.') + 1;
    const std::u16string_view part = number.substr(last), parents = number.substr(0, last);
    const auto mayBeParent = [](char16_t unit) { return isDigit(unit) || unit == u'.'; };
    // A bare "12" needs a closing sign to count, "4.1" doesn't; "(a." fails for its open bracket.
    if (part.empty() || (parents.empty() && !isClosed) || parents.starts_with(u'.') ||
        !std::ranges::all_of(parents, mayBeParent) || (whole.starts_with(u'(') && !whole.ends_with(u')')))
        return {};
    std::vector<std::u16string> next;
    if (part.size() <= mostDigits && std::ranges::all_of(part, isDigit))
        next.push_back(afterDigits(std::u16string(part)));
    else if (parents.empty())
        next = afterLetters(part);
    // `part` must still be a view into `whole`, as the pointer difference is its offset: 1 in
    // "(iii)", so "iv" lands between the brackets.
    for (std::u16string& each : next)
        each = std::u16string(whole.substr(0, size_t(part.data() - whole.data()))) + each +
               std::u16string(whole.substr(size_t(part.data() - whole.data()) + part.size()));
    return next;
}

std::u16string firstNumberBefore(std::u16string_view second) {
    const auto counts = [](char16_t unit) { return isDigit(unit) || platform::isLetter(unit); };
    const auto end = std::find_if(second.rbegin(), second.rend(), counts);
    // The last run of letters or figures gets replaced: in "4.2." that is "2", so "4.1." is tried
    // first.
    const auto start = std::find_if_not(end, second.rend(), counts);
    for (const std::u16string_view first : {u"1", u"a", u"A", u"i", u"I"}) {
        std::u16string number(second.begin(), start.base());
        number.append(first).append(end.base(), second.end());
        if (areInSeries(number, second))
            return number;
    }
    return {};
}

bool isItemNumber(std::u16string_view text) { return !numbersAfter(text).empty(); }

// The signs must match too: "2)" doesn't follow "1.".
bool areInSeries(std::u16string_view number, std::u16string_view next) {
    return std::ranges::count(numbersAfter(number), next) > 0;
}

} // namespace reading
