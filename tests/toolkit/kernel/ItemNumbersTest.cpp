#include "toolkit/kernel/reading/ItemNumbers.h"

#include <gtest/gtest.h>

namespace {

using reading::areInSeries;
using reading::firstNumberBefore;
using reading::isItemNumber;

TEST(ItemNumbers, TellWhatComesNext) {
    const std::pair<std::u16string, std::u16string> series[] = {
        {u"1.", u"2."}, {u"9)", u"10)"},   {u"199.", u"200."},     {u"(b)", u"(c)"},
        {u"A.", u"B."}, {u"iii.", u"iv."}, {u"(IX)", u"(X)"},      {u"i.", u"ii."},
        {u"i.", u"j."}, {u"4.1", u"4.2"},  {u"7.2.9.", u"7.2.10."}};
    for (const auto& [number, next] : series) {
        EXPECT_TRUE(areInSeries(number, next)) << number.size();
        EXPECT_FALSE(areInSeries(next, number));
    }
    EXPECT_FALSE(areInSeries(u"1.", u"2)"));
    EXPECT_FALSE(areInSeries(u"4.1", u"5.2"));
}

TEST(ItemNumbers, TheSecondTellsTheFirst) {
    EXPECT_EQ(firstNumberBefore(u"2."), u"1.");
    EXPECT_EQ(firstNumberBefore(u"(b)"), u"(a)");
    EXPECT_EQ(firstNumberBefore(u"II."), u"I.");
    EXPECT_EQ(firstNumberBefore(u"4.2"), u"4.1");
    EXPECT_EQ(firstNumberBefore(u"3."), u"");
}

TEST(ItemNumbers, OtherWordsAreNone) {
    for (const std::u16string word :
         {u"", u".", u"()", u"12", u"A", u"it.", u"1998.", u"(1", u"12.a", u"-", u".5"})
        EXPECT_FALSE(isItemNumber(word)) << word.size();
}

} // namespace
