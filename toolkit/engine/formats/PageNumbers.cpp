/*
 * Finds the page number in a header or footer line and works out how the numbers of all pages
 * count on. A line is split at its tabs, and in each part the runs of digits are tried from the
 * left until one stands alone or behind a word for page. The results are spans into the caller's
 * line, so they live no longer than its letters. countPages works on plain numbers instead: it
 * looks for those that keep the same distance from their page's place, then tells where counting
 * starts anew.
 */
#include "toolkit/engine/formats/PageNumbers.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>

namespace engine {

namespace {

using Letters = std::span<const LLELetter>;

// How the words for a page begin, and their short forms, in the languages of the program.
constexpr std::u16string_view beginnings[] = {u"pag", u"pág", u"seite", u"sida", u"стр", u"sheet", u"blatt"},
                              shortForms[] = {u"p", u"pp", u"s", u"bl", u"с"},
                              wordsForOf[] = {u"/",   u"of", u"von", u"van", u"de",
                                              u"sur", u"di", u"av",  u"из",  u"("};
// Longer runs of digits are not taken for page numbers. This also keeps valueOf far from overflow
// for what is found here, as 9999 is the largest.
constexpr ptrdiff_t mostDigits = 4;

bool isDigit(const LLELetter& letter) { return platform::isDigit(letter.unit); }
bool isLetter(const LLELetter& letter) { return platform::isLetter(letter.unit); }
bool isPartOfText(const LLELetter& letter) { return isDigit(letter) || isLetter(letter); }

// Spaces, dots and colons at the end are skipped, then the last word is gathered backwards in
// lower case. "Page: " gives "page", which begins with "pag". Short forms must be the whole word,
// so "p." fits but "shop" does not.
bool endsWithWordForPage(Letters text) {
    while (!text.empty() && std::ranges::count(std::u16string_view(u" .:"), text.back().unit))
        text = text.first(text.size() - 1);
    std::u16string word;
    for (; !text.empty() && isLetter(text.back()); text = text.first(text.size() - 1))
        word.insert(word.begin(), platform::lower(text.back().unit));
    return std::ranges::count(shortForms, word) ||
           std::ranges::any_of(beginnings, [&](auto beginning) { return word.starts_with(beginning); });
}

// The number of pages that stands behind a page's own: "3/12", "3 of 12", "3 (12)".
Letters numberOfPagesBehind(Letters text) {
    // For " of 12" the text before the digits is "of" once blanks are dropped, and the result is
    // "12". Digits with a letter right behind them, as in "12a", don't count. Without digits the
    // result is empty.
    const auto first = std::ranges::find_if(text, isDigit);
    const auto end = std::find_if_not(first, text.end(), isDigit);
    std::u16string between;
    for (const LLELetter& letter : Letters(text.begin(), first))
        if (letter.unit > u' ')
            between += platform::lower(letter.unit);
    const bool isNumber = end - first <= mostDigits && (end == text.end() || !isLetter(*end));
    return isNumber && std::ranges::count(wordsForOf, between) ? Letters(first, end) : Letters();
}

// In "Page 3 of 12" the run "3" stands behind "Page" and is returned. In "Invoice 3071" the number
// is neither alone nor behind a word for page, so nothing is found.
Letters pageNumberInPart(Letters part) {
    for (auto first = part.begin(); (first = std::find_if(first, part.end(), isDigit)) != part.end();) {
        const auto end = std::find_if_not(first, part.end(), isDigit);
        const Letters before(part.begin(), first), after(end, part.end());
        const Letters pages = numberOfPagesBehind(after);
        // The number of pages and its word are left out of the rest, or "3 of 12" would not count
        // as standing alone.
        const Letters rest(pages.empty() ? after.begin() : pages.end(), part.end());
        const bool isAlone =
            std::ranges::none_of(before, isPartOfText) && std::ranges::none_of(rest, isPartOfText);
        // A stamped number has zeros before it, which a counted one would lose.
        if ((isAlone || endsWithWordForPage(before)) && first->unit != u'0' && end - first <= mostDigits)
            return {first, end};
        first = end;
    }
    return {};
}

} // namespace

// Each tab begins a new part that is judged by itself. With "Invoice 3071", a tab and "- 3 -", the
// first part gives nothing and the second gives "3".
Letters pageNumberIn(Letters line) {
    for (auto first = line.begin();;) {
        const auto tab = std::ranges::find(first, line.end(), u'\t', &LLELetter::unit);
        if (const Letters found = pageNumberInPart({first, tab}); !found.empty() || tab == line.end())
            return found;
        first = tab + 1;
    }
}

Letters numberOfPagesIn(Letters line) {
    const Letters number = pageNumberIn(line);
    if (number.empty())
        return {};
    // The number is a piece of `line`, so the distance of their pointers is its offset. The search
    // ends at the next tab, since the total must stand in the same part.
    const Letters rest = line.subspan(size_t(number.data() + number.size() - line.data()));
    return numberOfPagesBehind({rest.begin(), std::ranges::find(rest, u'\t', &LLELetter::unit)});
}

int valueOf(Letters digits) {
    int value = 0;
    for (const LLELetter& digit : digits)
        value = 10 * value + digit.unit - u'0';
    return value;
}

std::vector<CountedPage> countPages(const std::vector<std::vector<int>>& printed) {
    // Numbers that count on are all as far ahead of their pages' places in the document.
    const auto aheadOf = [](size_t page, int number) { return number - int(page); };
    // Sets of pages, not counters: a number that occurs twice on one page must not look like two
    // pages that agree.
    std::map<int, std::set<size_t>> pagesAhead;
    for (size_t page = 0; page < printed.size(); ++page)
        for (const int number : printed[page])
            pagesAhead[aheadOf(page, number)].insert(page);

    std::vector<CountedPage> pages(printed.size());
    std::vector<int> numbers(printed.size()); // also of pages that show none; 0: unknown
    // Backwards, so that a page without a number can take the one before its successor's. With
    // nothing, 2 and 3 printed, the last two are both 1 ahead of their places, and the first page
    // becomes 1.
    for (size_t page = printed.size(); page-- > 0;) {
        // Starting at 1 means that at least two pages must agree. On a tie the number listed first
        // stays.
        size_t most = 1;
        for (const int number : printed[page])
            if (const size_t count = pagesAhead[aheadOf(page, number)].size(); count > most) {
                pages[page].printed = number;
                most = count;
            }
        if (printed.size() == 1 && std::ranges::count(printed[page], 1)) // others may be added
            pages[page].printed = 1;
        numbers[page] = pages[page].printed       ? *pages[page].printed
                        : page + 1 < pages.size() ? std::max(numbers[page + 1] - 1, 0)
                                                  : 0;
    }
    int next = 1;
    for (size_t page = 0; page < pages.size(); ++page) {
        // With two unnumbered pages and then 1 and 2, the first two remain 0, `next` has reached 3
        // at the third page, and that page gets the start 1.
        if (numbers[page] && numbers[page] != next)
            pages[page].start = next = numbers[page];
        ++next;
    }
    // Where counting starts anew, the number of pages is not the last page's number, so `last`
    // stays empty.
    if (std::ranges::none_of(pages, [](const CountedPage& page) { return page.start.has_value(); }))
        for (CountedPage& page : pages)
            page.last = int(pages.size());
    return pages;
}

} // namespace engine
