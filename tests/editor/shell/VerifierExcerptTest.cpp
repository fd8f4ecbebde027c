/*
 * Checks how ChooseExcerpt picks the stretch of letters round a selection and its marked parts,
 * line by line, and when DoMostlyOverlap takes two boxes for the same place. lettersOf() makes
 * letter boxes from a short string and describe() turns the result back into one, so that a case
 * reads as a row of a table.
 */
#include "editor/shell/verifier/VerifierExcerpt.h"

#include <gtest/gtest.h>

#include <climits>

namespace {

// Letters are 10 pixels wide. '/' begins a line 30 pixels lower; '_' is a letter that was typed.
std::vector<CExcerptLetter> lettersOf(std::string_view text) {
    std::vector<CExcerptLetter> letters;
    CPoint at(0, 0);
    for (const char letter : text) {
        // A line break adds no letter, so it does not count in the indexes: in "abc/de" the "d"
        // has index 3.
        if (letter == '/') {
            at = {0, at.y + 30};
            continue;
        }
        // Spaces and typed letters have no ink and get an empty box, yet they move the next letter
        // on by 10 pixels. In "aa bb" the first "b" therefore begins at 30.
        letters.push_back(
            {letter == ' ' || letter == '_' ? CRect(0, 0, 0, 0) : CRect(at, CSize(10, 20)), letter == ' '});
        at.x += 10;
    }
    return letters;
}

// "0-50@0[20-30]": a fragment from left to right at its top, and the marked part.
std::string describe(const CExcerpt& excerpt) {
    std::string text;
    const auto span = [](const CRect& rect) {
        return std::to_string(rect.left) + "-" + std::to_string(rect.right);
    };
    // Each fragment needs an entry of its own in words, even if it is empty and prints as "[]";
    // at() throws when one is lacking.
    for (size_t i = 0; i < excerpt.fragments.size(); ++i)
        text += (i ? " " : "") + span(excerpt.fragments[i]) + "@" + std::to_string(excerpt.fragments[i].top) +
                "[" + (excerpt.words.at(i).IsRectEmpty() ? "" : span(excerpt.words[i])) + "]";
    return text;
}

TEST(VerifierExcerpt, ChoosesLettersAndMarks) {
    constexpr int all = INT_MAX;
    const struct {
        const char* name;
        const char* text;
        // Both ends of the selection are included. In "aa bb cc dd ee" letter 7 is the second "c"
        // at 70-80; a gapLimit of 1 stops at the spaces beside "cc", and 2 goes on to those beyond
        // "bb" and "dd", which gives 30-110.
        int first, last, gapLimit, room;
        const char* expected;
    } cases[] = {
        {"one word", "aa bb cc dd ee", 7, 7, 1, all, "60-80@0[70-80]"},
        {"three words", "aa bb cc dd ee", 7, 7, 2, all, "30-110@0[70-80]"},
        {"the line", "aa bb cc dd ee", 7, 7, all, all, "0-140@0[70-80]"},
        {"on a space, both words", "aa bb cc dd ee", 5, 5, 1, all, "30-80@0[50-60]"},
        {"as much as there is room for", "abcdefghijk", 5, 5, all, 25, "30-80@0[50-60]"},
        {"the room never cuts the selection", "abcdefghijk", 5, 9, all, 0, "50-100@0[50-100]"},
        {"two lines", "abc/de", 1, 3, all, all, "0-30@0[10-30] 0-20@30[0-10]"},
        {"a line outside the selection", "abc/de", 0, 0, all, all, "0-30@0[0-10] 0-20@30[]"},
        {"typed letters mark the ink they replace", "a__d", 1, 1, all, all, "0-40@0[10-30]"},
        {"a typed letter before all ink", "_bc", 0, 0, all, all, "6-30@0[6-10]"},
        {"lines of one letter", "a/b", 0, 0, all, all, "0-10@0[0-10] 0-10@30[]"},
        {"no ink", "__ _", 1, 1, all, all, ""},
        {"behind the last letter", "abc", 3, 3, all, all, ""},
        {"no letters", "", 0, 0, all, all, ""},
    };
    // The same room goes to both sides. With 25 pixels round the "f" at 50-60, two whole letters
    // fit on either side, as a third would need 30, and the result is 30-80.
    for (const auto& c : cases)
        EXPECT_EQ(describe(ChooseExcerpt({lettersOf(c.text), c.first, c.last, c.room, c.room, c.gapLimit})),
                  c.expected)
            << c.name;
}

TEST(VerifierExcerpt, AQuotationMarkDoesNotEndItsLine) {
    auto letters = lettersOf("'a.'/b");
    // The quotation marks now end at 6, above the "a" that starts at 8 and the full stop at 16.
    // They share no height with them, but the four must still form one line.
    letters[0].rect.bottom = letters[3].rect.bottom = 6;
    letters[1].rect.top = 8;
    letters[2].rect.top = 16;
    EXPECT_EQ(describe(ChooseExcerpt({letters, 1, 1})), "0-40@0[10-20] 0-10@30[]");
}

TEST(VerifierExcerpt, OverlapMustExceedSixTenthsOfTheSmaller) {
    // The second box has its edges swapped and means {3, 0, 13, 10}, so 70 of 100 are shared. In
    // the next line it is exactly 60 of 100, which is not enough.
    EXPECT_TRUE(DoMostlyOverlap({0, 0, 10, 10}, {13, 10, 3, 0}));
    EXPECT_FALSE(DoMostlyOverlap({0, 0, 10, 10}, {4, 0, 100, 100}));
    // Boxes of a single pixel do not count even when they are equal, and neither does one without
    // width.
    EXPECT_FALSE(DoMostlyOverlap({0, 0, 1, 1}, {0, 0, 1, 1}));
    EXPECT_FALSE(DoMostlyOverlap({0, 0, 0, 10}, {0, 0, 10, 10}));
}

} // namespace
