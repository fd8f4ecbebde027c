/*
 * Checks that measure moves the borders of words to the real gaps in the ink. printOf paints four
 * blocks as two words of two letters, the table gives the words boxes that cut or miss parts of
 * them, and afterwards both boxes must enclose exactly their own blocks.
 */
#include "platform/gdi/Surface.h"
#include "toolkit/kernel/reading/Measure.h"

#include <gtest/gtest.h>

namespace {

using reading::Line;

// Only the white between blocks tells words apart: 3 pixels within a word, 14 between two.
constexpr int top = 30, bottom = 54, letterWidth = 16, gap = 3, blank = 14;

// Each letter is a block.
reading::Cutout printOf(const std::vector<int>& letters, bool isUnderlined) {
    const auto paper = platform::Surface::create(500, 100, platform::PixelFormat::Rgb24, true);
    // The right and lower bounds are excluded. Three equal bytes a pixel give black or white.
    const auto fill = [&](int left, int right, int from, int to, uint8_t shade) {
        for (int y = from; y < to; ++y)
            std::fill_n(paper->row(y) + 3 * left, 3 * (right - left), shade);
    };
    fill(0, 500, 0, 100, 255);
    for (const int left : letters)
        fill(left, left + letterWidth, top, bottom, 0);
    // The line runs within the lowest two rows of the letters and bridges the gaps, so no column
    // between the words is wholly white.
    if (isUnderlined)
        fill(letters.front(), letters.back(), bottom - 2, bottom, 0);
    return reading::Cutout(store::Picture(*paper, 300, 300));
}

// The library's border between the two words may lie within a letter, and the box of a letter that stands
// alone may hold only its edge.
TEST(CutLetters, BelongWhollyToTheirWords) {
    // The blocks start at 100, 119, 149 and 168, so the words span 100 to 135 and 149 to 184.
    const int first = 100, second = first + letterWidth + gap, third = second + letterWidth + blank,
              fourth = third + letterWidth + gap;
    const std::vector<int> letters{first, second, third, fourth};
    const int endOfFormer = second + letterWidth, end = fourth + letterWidth;
    // In the second row both boxes meet at 130, which gives 5 pixels of the former word's last
    // letter to the next word. In the fourth, the ink at 100 to 106, 130 to 135, 149 to 158 and
    // 180 to 184 lies in neither box.
    const struct {
        const char* purpose;
        LONG left, border, nextLeft, right;
        bool isUnderlined = false;
    } cases[] = {
        {"right boxes", first, endOfFormer, third, end},
        {"the former word's last letter is cut", first, endOfFormer - 5, endOfFormer - 5, end},
        {"the next word's first letter is cut", first, third + 5, third + 5, end},
        {"edges that no box has", first + 6, endOfFormer - 5, third + 9, end - 4},
        {"an underline", first, endOfFormer, third, end, true},
    };
    for (const auto& [purpose, left, border, nextLeft, right, isUnderlined] : cases) {
        SCOPED_TRACE(purpose);
        const reading::Cutout cutout = printOf(letters, isUnderlined);
        const auto wordIn = [](LONG from, LONG to) {
            return reading::Word{.letters = {{u'n', 90, {}}, {u'n', 90, {}}}, .box = {from, top, to, bottom}};
        };
        // The line's own box and baseline are right in every row; only the words' edges vary.
        std::vector<Line> lines{{.words = {wordIn(left, border), wordIn(nextLeft, right)},
                                 .box = {first, top, end, bottom},
                                 .baseline = bottom}};
        reading::measure(lines, cutout);
        const auto edges = [](const RECT& box) { return std::pair(box.left, box.right); };
        // Expected edges go through the cutout's own conversion, so rounding to twips cannot make
        // them differ.
        const auto inTwips = [&](LONG from, LONG to) {
            return edges(cutout.inTwips({from, top, to, bottom}));
        };
        EXPECT_EQ(edges(lines[0].words[0].box), inTwips(first, endOfFormer));
        EXPECT_EQ(edges(lines[0].words[1].box), inTwips(third, end));
    }
}

} // namespace
