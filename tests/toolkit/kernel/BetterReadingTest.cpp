/*
 * Asks isBetterEntry whether a second reading of a print should replace the first, and fitsLess
 * which of two texts suits a print worse. The prints are drawn from a text by printOf as plain
 * black bars, so the ink shows how many signs there are, how wide they are and where the
 * punctuation sits, but not which figure or letter a bar is. The readings come from entryOf, with
 * one confidence for a whole text. Rows share nothing but the constants, so they can be added or
 * moved freely.
 */
#include "toolkit/kernel/reading/words/BetterReading.h"

#include "platform/core/Text.h"
#include "toolkit/kernel/reading/words/PrintedSigns.h"

#include <gtest/gtest.h>

namespace {

using reading::Entry;

// The width must stay a multiple of 8, as printOf counts cx / 8 bytes for a row. At 20 pixels a
// sign it holds 19 signs.
constexpr SIZE paper{400, 40};
constexpr int top = 10, baseline = 30;
// Drawn as one bar of 18 pixels instead of 12, so "H:42" is the print of "11:42" with its ones run
// together.
constexpr char16_t touchingOnes = u'H'; // two of them

// Figures and letters are bars.
void draw(std::vector<RECT>& ink, char16_t sign, LONG x) {
    // The marks differ only in where their ink lies: a full stop ends on the baseline, a comma
    // reaches 4 pixels below it, a hyphen floats at 21 to 24. A blank leaves no ink, only its
    // empty place.
    if (reading::isOneOf(sign, u".:"))
        ink.push_back({x, baseline - 4, x + 4, baseline});
    else if (sign == u',')
        ink.push_back({x, baseline - 4, x + 4, baseline + 4});
    else if (sign == u'-')
        ink.push_back({x, 21, x + 8, 24});
    else if (sign != u' ')
        ink.push_back({x, top, x + (sign == touchingOnes ? 18 : 12), baseline});
    // The lower dot is already drawn by the first branch; this adds the upper one.
    if (sign == u':')
        ink.push_back({x, 16, x + 4, 20});
}

store::Pixels printOf(std::u16string_view text) {
    std::vector<RECT> ink;
    // Signs start 20 pixels apart, so ordinary bars have 8 white pixels between them and the wide
    // bar still has 2.
    for (size_t i = 0; i < text.size(); ++i)
        draw(ink, text[i], LONG(10 + 20 * i));
    // One bit a pixel makes 50 bytes a row and 2000 in all, left at zero for blank paper.
    const std::vector<uint8_t> white(size_t(paper.cx / 8 * paper.cy));
    return store::Pixels::fromRows(white.data(), paper, 1, size_t(paper.cx / 8)).blackened(ink);
}

// A blank starts a new word, so "72 +97" becomes two words and "72+97" one. The entry begins with
// an empty word because back() needs one before the first letter.
Entry entryOf(std::u16string_view text, float confidence) {
    Entry entry{{{}, confidence}};
    for (const char16_t unit : text)
        if (unit == u' ')
            entry.push_back({{}, confidence});
        else
            entry.back().letters.push_back({unit, confidence, {}});
    return entry;
}

TEST(BetterReading, ARightNumberStaysAndAWrongOneGivesWay) {
    constexpr bool confirmed = true, once = false;
    // The field doubt is the confidence of the first reading. Where the ink fits both, the lead of
    // the second decides, and confirmation lowers the lead it needs: "9.93" at 87 against 61 wins
    // only when confirmed, while at 92 it wins without.
    const struct {
        const char16_t *printed, *first;
        float doubt;
        const char16_t* second;
        float confidence;
        bool isConfirmed, isBetter;
    } cases[] = {
        // The ink tells.
        {u"H:42", u"11:42", 79, u"1:42", 91, confirmed, false},
        {u"14:17", u"14:17", 68, u"1417", 82, confirmed, false},
        {u"14:17", u"14117", 68, u"14:17", 82, once, true},
        {u"55.33", u"55.33", 82, u"55-33", 93, confirmed, false},
        {u"21442", u"21442", 70, u"214.42", 96, confirmed, false},
        {u"4.", u"4.", 76, u"4,", 87, confirmed, false},
        {u"4,", u"4.", 76, u"4,", 87, confirmed, true},
        {u"5,922.70", u"5,922.70", 8, u"$5922.70", 96, confirmed, false},
        {u"1,609.30", u"-1,609.30", 78, u"1,609.30", 96, once, true},
        {u"-1,609.30", u"-1,609.30", 78, u"1,609.30", 96, once, false},
        {u"U/l", u"U/l", 37, u"U/", 84, once, false},
        {u"mU-l", u"mU/l", 28, u"mu/l", 45, once, false},
        {u"11:11", u"11:11)", 60, u"11:11", 92, once, true},
        {u"8SS", u"8SS_", 57, u"8SS", 91, confirmed, true},
        {u"e. K.", u"e. K.", 42, u"e.K.", 56, confirmed, false},
        {u"De :", u"De :", 75, u"De:", 95, once, false},
        {u"n.º 3", u"n.º 3", 40, u"n.2 3", 95, confirmed, false},
        {u"374,05", u"374,05", 55, u"374.05", 85, confirmed, false},
        // The ink agrees with both.
        {u"56.32", u"56.32", 71, u"$6.32", 87, confirmed, false},
        {u"5.53", u"5.53", 61, u"9.93", 87, once, false},
        {u"5.53", u"5.53", 61, u"9.93", 87, confirmed, true},
        {u"5.53", u"5.53", 61, u"9.93", 92, once, true},
        {u"55,82", u"55,82", 82, u"99,82", 89, confirmed, false},
        {u"O25", u"O25", 61, u"025", 96, confirmed, false}, // a code
        {u"S70", u"S70", 68, u"$70", 96, once, false},
        {u"Ian", u"Ian", 86, u"Jan", 96, confirmed, false},
        {u"Jill", u"Jill", 86, u"jill", 96, confirmed, false},
        {u"13", u"i3", 72, u"13", 96, once, true},
        {u"0.9", u"0.9", 23, u"°.9", 54, once, false},
        {u"72+97", u"72 +97", 35, u"72497", 47, once, false},
        {u"C", u"GG", 25, u"C", 40, once, true},
        {u"7S-843", u"7S-843", 77, u"75-843", 75, confirmed, false},
        {u"7S-843", u"7S-843", 77, u"75-843", 82, confirmed, true},
        {u"63 : 82", u"63 : 82", 75, u"63:82", 90, confirmed, false},
        {u"x 92", u"x 92", 61, u"X 92", 96, confirmed, false}, // alone, it has no size
        {u"mg-l", u"mg/l", 29, u"mg/", 74, confirmed, false},
        // The second is better, though less sure.
        {u"100 g", u"100g9", 86, u"100 g", 83, confirmed, true},
        {u"38-", u"38-", 76, u"3,8 -", 70, confirmed, false},
        {u"3,8 -", u"38 -", 76, u"3,8 -", 70, confirmed, true},
        {u"C", u"G", 83, u"Cc", 67, confirmed, true},
        // The flag of a 1.
        {u"1", u"|", 69, u"1", 96, once, true},
        {u"1", u"|", 69, u"1", 94, once, false},
        {u"1", u"I", 69, u"1", 96, once, false},
    };
    // The second reading is passed before the first, the reverse of their order in the table.
    for (const auto& [printed, first, doubt, second, confidence, isConfirmed, isBetter] : cases)
        EXPECT_EQ(reading::isBetterEntry(entryOf(second, confidence), isConfirmed, entryOf(first, doubt),
                                         {0, 0, paper.cx, paper.cy}, printOf(printed)),
                  isBetter)
            << platform::toUtf8(first) << " " << doubt << ", " << platform::toUtf8(second) << " "
            << confidence;
}

TEST(PrintedSigns, TheRingsOfAPercentSignMayStandApart) {
    const RECT place{0, 0, paper.cx, paper.cy};
    // The print has six shapes and "15.0%" only five signs, yet it must not count as the worse
    // fit, since the two last bars may be rings of its percent sign.
    EXPECT_FALSE(reading::fitsLess(u"15.0%", u"15.0%%", place, printOf(u"15.000")));
    // Without a percent sign nothing explains the spare bar: four signs for five shapes fit less.
    EXPECT_TRUE(reading::fitsLess(u"15.0", u"15.00", place, printOf(u"15.00")));
}

} // namespace
