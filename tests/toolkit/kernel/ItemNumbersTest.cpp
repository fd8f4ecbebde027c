/*
 * Checks the neighbours of item numbers against lists that are counted out here. For each pair of
 * surrounding signs the test gathers what may follow and precede every printed counter, then
 * compares these sets with numbersAfter and numbersBefore. Sets are needed because one counter can
 * belong to several lists: "i." leads to "j." among letters and to "ii." among Roman numerals.
 */
#include "toolkit/kernel/reading/words/ItemNumbers.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

namespace {

using reading::areInSeries;
using reading::isItemNumber;
using reading::mayBeFirst;
using reading::numbersAfter;
using reading::numbersBefore;

using Numbers = std::set<std::u16string>;

Numbers asSet(const std::vector<std::u16string>& numbers) { return {numbers.begin(), numbers.end()}; }

std::u16string digits(int number) {
    const std::string text = std::to_string(number);
    return {text.begin(), text.end()};
}

// Holds for 1 to 29 only, as there are no tens beyond "xx": 21 gives "xx" and "i".
std::u16string roman(int number, bool capitals) {
    constexpr const char *ones[] = {"", "i", "ii", "iii", "iv", "v", "vi", "vii", "viii", "ix"},
                         *tens[] = {"", "x", "xx"};
    std::string text = std::string(tens[number / 10]) + ones[number % 10];
    if (capitals)
        std::ranges::transform(text, text.begin(), [](char sign) { return char(sign - 'a' + 'A'); });
    return {text.begin(), text.end()};
}

// Every way to count, from the first item on.
std::vector<std::vector<std::u16string>> allCounts() {
    // Figures, small letters, capitals, small Roman numerals and capital ones, in this order, each
    // beginning with its first item.
    std::vector<std::vector<std::u16string>> counts(5);
    for (int i = 1; i <= 120; ++i)
        counts[0].push_back(digits(i));
    for (char16_t i = 0; i < 26; ++i) {
        counts[1].emplace_back(1, char16_t(u'a' + i));
        counts[2].emplace_back(1, char16_t(u'A' + i));
    }
    for (int i = 1; i <= 21; ++i) {
        counts[3].push_back(roman(i, false));
        counts[4].push_back(roman(i, true));
    }
    return counts;
}

TEST(ItemNumbers, CountUpAndDownInEveryKindOfList) {
    constexpr std::pair<std::u16string_view, std::u16string_view> signs[] = {
        {u"", u"."}, {u"", u")"}, {u"(", u")"}, {u"4.", u""}, {u"7.2.", u"."}, {u"(12.", u")"}};
    for (const auto& around : signs) {
        std::map<std::u16string, Numbers> next, last;
        Numbers firsts;
        const auto printed = [&](const std::u16string& counter) {
            return std::u16string(around.first) + counter + std::u16string(around.second);
        };
        for (const std::vector<std::u16string>& count : allCounts()) {
            // A lone "(" has one sign and still takes all five counts, while "4.", "7.2." and
            // "(12." are longer and take figures only.
            if (around.first.size() > 1 && count[0] != u"1")
                continue; // below "4." only figures count
            firsts.insert(printed(count[0]));
            // The last item of a count gets no successor here, so "120." and "z." are looked up
            // only as items that have something before them.
            for (size_t i = 0; i + 1 < count.size(); ++i) {
                next[printed(count[i])].insert(printed(count[i + 1]));
                last[printed(count[i + 1])].insert(printed(count[i]));
            }
        }
        for (const auto& [number, expected] : next) {
            EXPECT_EQ(asSet(numbersAfter(number)), expected);
            EXPECT_TRUE(isItemNumber(number));
            EXPECT_EQ(mayBeFirst(number), firsts.contains(number));
        }
        for (const auto& [number, expected] : last) {
            Numbers found = asSet(numbersBefore(number));
            // The lists made here have no leading zeros, so "09.", which is also found before
            // "10.", is dropped before the comparison.
            std::erase_if(found, [&](const std::u16string& each) { return !next.contains(each); }); // "09"
            EXPECT_EQ(found, expected);
        }
    }
}

// Going down from two figures to one leaves open whether a zero was printed, so both forms are
// expected, the plain one first.
TEST(ItemNumbers, KeepTheirZeros) {
    EXPECT_TRUE(areInSeries(u"01.", u"02."));
    EXPECT_TRUE(areInSeries(u"09.", u"10."));
    EXPECT_EQ(numbersBefore(u"10."), (std::vector<std::u16string>{u"9.", u"09."}));
    EXPECT_EQ(numbersBefore(u"100."), (std::vector<std::u16string>{u"99.", u"099."}));
}

TEST(ItemNumbers, OtherWordsAreNone) {
    // Items of a series share their closing sign and all figures before the last: "4.1" and "5.2"
    // differ in the leading one.
    EXPECT_FALSE(areInSeries(u"1.", u"2)"));
    EXPECT_FALSE(areInSeries(u"4.1", u"5.2"));
    for (const std::u16string word :
         {u"", u".", u"()", u"12", u"A", u"it.", u"1998.", u"(1", u"12.a", u"-", u".5"}) {
        EXPECT_FALSE(isItemNumber(word)) << word.size();
        EXPECT_TRUE(numbersBefore(word).empty());
    }
}

} // namespace
