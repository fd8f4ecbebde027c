#include "toolkit/kernel/reading/words/ItemSeries.h"

#include "toolkit/kernel/reading/words/ItemNumbers.h"

#include <gtest/gtest.h>

namespace {

using reading::ReadNumber;
using Numbers = std::vector<std::u16string>;

constexpr float sure = 95, unsure = 40;

Numbers corrected(std::vector<ReadNumber> numbers) {
    reading::correctBySeries(numbers);
    Numbers texts;
    for (const ReadNumber& number : numbers)
        texts.push_back(number.text);
    return texts;
}

TEST(ItemSeries, TellsWhatWasMisread) {
    const std::pair<std::vector<ReadNumber>, Numbers> cases[] = {
        // the first, by the second
        {{{u"f.", unsure, 2}, {u"2.", sure, 2}}, {u"1.", u"2."}},
        {{{u"(l)", sure, 3}, {u"(2)", sure, 3}, {u"(3)", sure, 3}}, {u"(1)", u"(2)", u"(3)"}},
        // with another number of signs than are printed
        {{{u"(i)", sure, 3}, {u"(i)", sure, 4}, {u"(ii)", sure, 5}}, {u"(i)", u"(ii)", u"(iii)"}},
        {{{u"b)", sure, 2}, {u"Cc)", sure, 2}, {u"d)", sure, 2}}, {u"b)", u"c)", u"d)"}},
        // between two others, also when its stop was taken for a letter, or nothing was read
        {{{u"6.", sure, 2}, {u"Ti", unsure, 2}, {u"8.", sure, 2}}, {u"6.", u"7.", u"8."}},
        {{{u"9.", sure, 2}, {u"", 0, 3}, {u"11.", sure, 3}}, {u"9.", u"10.", u"11."}},
        {{{u"12)", sure, 3}, {u"3)", unsure, 3}, {u"14)", sure, 3}}, {u"12)", u"13)", u"14)"}},
        // beside a gap
        {{{u"3.", sure, 2}, {u"4,", unsure, 2}, {u"9.", sure, 2}}, {u"3.", u"4.", u"9."}},
        {{{u"3.", sure, 2}, {u"8,", unsure, 2}, {u"9.", sure, 2}}, {u"3.", u"8.", u"9."}},
        // before a list of another kind, or the same one begun anew
        {{{u"1.3", sure, 3}, {u"14", sure, 3}, {u"2.", sure, 2}}, {u"1.3", u"1.4", u"2."}},
        {{{u"a)", sure, 2}, {u"b)", sure, 2}, {u"C)", unsure, 2}, {u"a)", sure, 2}},
         {u"a)", u"b)", u"c)", u"a)"}},
        {{{u"D.", sure, 2}, {u"1.", unsure, 2}, {u"II.", sure, 3}, {u"III.", sure, 4}},
         {u"D.", u"I.", u"II.", u"III."}},
        {{{u"D.", sure, 2},
          {u"1.", unsure, 2},
          {u"I.", unsure, 3},
          {u"II.", unsure, 4},
          {u"IV.", sure, 3},
          {u"V.", sure, 2}},
         {u"D.", u"I.", u"II.", u"III.", u"IV.", u"V."}},
        // one after the other
        {{{u"l.", sure, 2}, {u"Il.", sure, 3}, {u"Ill.", sure, 4}, {u"IV.", sure, 3}, {u"V.", sure, 2}},
         {u"I.", u"II.", u"III.", u"IV.", u"V."}},
    };
    for (const auto& [read, expected] : cases)
        EXPECT_EQ(corrected(read), expected);
}

TEST(ItemSeries, LeavesWhatItCannotKnow) {
    const std::vector<ReadNumber> cases[] = {
        {{u"2.", sure, 2}, {u"2.", sure, 2}, {u"4.", sure, 2}},     // shared places
        {{u"(2)", sure, 3}, {u"(N)", unsure, 3}},                   // (3), or (1) of the next clause
        {{u"B.", sure, 2}, {u"2.", unsure, 2}, {u"A.", sure, 2}},   // questions and their answers
        {{u"D.", unsure, 2}, {u"5.", sure, 2}, {u"A.", sure, 2}},   // that go on from the last page
        {{u"(2)", sure, 3}, {u"mit.", sure, 4}, {u"(4)", sure, 3}}, // a short last line
        {{u"f.", sure, 2}, {u"2.", sure, 2}},
        {{u"N)", unsure, 2}},
        {{u"No.", sure, 3}, {u"11.", sure, 3}, {u"12.", sure, 3}}, // the head of a column
        {{u"11.", sure, 3}, {u"12.", sure, 3}, {u"Dr.", sure, 3}}, // a sentence below the list
        {{u"8.", sure, 2}, {u"7.", unsure, 2}, {u"6.", sure, 2}},  // counted down
        {{u"11.", sure, 3}, {u"12.", sure, 3}, {u"3.", unsure, 3}, {u"4.", sure, 2}}, // with a speck
        {{u"01.08.", sure, 6}, {u"02.09.", unsure, 6}, {u"01.10.", sure, 6}},
        {{u"A.", sure, 2}, {u"V.", unsure, 2}, {u"C.", sure, 2}}, // initials
        {{u"15.00", sure, 5}, {u"7.80", sure, 4}, {u"1.25", unsure, 4}},
    };
    for (const std::vector<ReadNumber>& read : cases) {
        Numbers texts;
        for (const ReadNumber& number : read)
            texts.push_back(number.text);
        EXPECT_EQ(corrected(read), texts);
    }
}

// Lists that begin late, skip numbers or begin anew: however much in doubt, a right reading stays.
TEST(ItemSeries, SpoilsNoRightReading) {
    const Numbers counts[] = {{u"1.", u"2.", u"3.", u"4.", u"5."},
                              {u"(a)", u"(b)", u"(c)", u"(h)", u"(i)"},
                              {u"i)", u"ii)", u"iii)", u"iv)", u"v)"},
                              {u"4.1", u"4.2", u"4.9", u"4.10", u"4.11"}};
    for (const Numbers& count : counts)
        for (int list = 0; list < 5 * 5 * 5; ++list) {
            Numbers texts;
            bool isList = true;
            for (int i = 0, rest = list, last = -1; i < 3; last = rest % 5, rest /= 5, ++i) {
                isList = isList && (rest % 5 > last || rest % 5 == 0);
                texts.push_back(count[size_t(rest % 5)]);
            }
            for (int doubts = 0; isList && doubts < 8; ++doubts) {
                std::vector<ReadNumber> numbers;
                for (int i = 0; i < 3; ++i)
                    numbers.push_back(
                        {texts[size_t(i)], doubts >> i & 1 ? unsure : sure, texts[size_t(i)].size()});
                ASSERT_EQ(corrected(numbers), texts) << list << " " << doubts;
            }
        }
}

} // namespace
