// Bringing what was read to its ink.
#include "toolkit/kernel/reading/words/Measure.h"

#include "platform/gdi/Surface.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

namespace {

using namespace reading;

// "of 1.5% a month", with all letters at their ink.
struct PrintedLine {
    // Composes a page and takes the letters with their places from the composed text, so the line
    // is known exactly and nothing has to be recognised.
    PrintedLine() {
        PageDraft draft({8000, 2000});
        draft.text({300, 300, 7700, 1700}, u"interest of 1.5% a month", {12});
        std::shared_ptr<store::Picture> picture;
        const store::TextRef text = KernelComposePage(*draft.finish(), 200, picture);
        // Must be set before the loop, because add() uses the page to turn the place of each
        // letter into a place in the cutout.
        page.emplace(*picture);
        for (const LLELetter& letter : text->body->children[0]->paragraphs[0]->letters)
            if (letter.unit == u' ')
                line.words.emplace_back();
            else
                add(letter);
        for (const Word& word : line.words)
            line.box = united(line.box, word.box);
        // No letter of "interest" reaches below the line, so the bottom of that word is the
        // baseline.
        line.baseline = line.words[0].box.bottom;
    }
    // Measures a copy, so one line can be measured as it was printed and again after its boxes
    // were changed.
    std::vector<Line> measured() const {
        std::vector<Line> lines{line};
        measure(lines, *page);
        return lines;
    }

    std::optional<Cutout> page;
    Line line;

private:
    void add(const LLELetter& letter) {
        // The first letter has no space before it that would have begun a word.
        if (line.words.empty())
            line.words.emplace_back();
        Word& word = line.words.back();
        word.letters.push_back({letter.unit, 95, page->fromPage(letter.place)});
        word.box = united(word.box, word.letters.back().box);
    }
};

TEST(Measure, AShortWordTakesInTheLettersThatItsPlaceLacks) {
    PrintedLine printed;
    // Taken before the boxes are narrowed, as the result to compare with.
    const std::vector<Line> right = printed.measured();
    Word &number = printed.line.words[2], &article = printed.line.words[3];
    // Letter 2 is the "5", so the box loses "1.".
    number.box.left = number.letters[2].box.left; // "5%"
    article.box.right = centreOf(article.box).x;
    const std::vector<Line> measured = printed.measured();
    // The untouched neighbours "of" and "month" are compared too: a word that takes in its lacking
    // letters must not take any of theirs.
    for (const size_t word : {1, 2, 3, 4})
        for (size_t i = 0; i < right[0].words[word].letters.size(); ++i) {
            const RECT &expected = right[0].words[word].letters[i].box,
                       &found = measured[0].words[word].letters[i].box;
            EXPECT_TRUE(EqualRect(&expected, &found)) << word << ", " << i;
        }
}

constexpr int top = 30, bottom = 54, letterWidth = 16, gap = 3, blank = 14;

// Each letter is a block.
Cutout printOf(const std::vector<int>& letters, bool isUnderlined) {
    // Three bytes make a pixel, hence the factor 3 in fill. White goes first over the whole paper,
    // then the letters, then the line under them.
    const auto paper = platform::Surface::create(500, 100, platform::PixelFormat::Rgb24, true);
    const auto fill = [&](int left, int right, int from, int to, uint8_t shade) {
        for (int y = from; y < to; ++y)
            std::fill_n(paper->row(y) + 3 * left, 3 * (right - left), shade);
    };
    fill(0, 500, 0, 100, 255);
    for (const int left : letters)
        fill(left, left + letterWidth, top, bottom, 0);
    // Runs from the first letter to the left edge of the last, over the two lowest rows of the
    // letters, so that no column between them is free of ink.
    if (isUnderlined)
        fill(letters.front(), letters.back(), bottom - 2, bottom, 0);
    return Cutout(store::Picture(*paper, 300, 300));
}

// The library's border between the two words may lie within a letter, and the box of a letter that stands
// alone may hold only its edge.
TEST(Measure, CutLettersBelongWhollyToTheirWords) {
    // The letters begin at 100, 119, 149 and 168. The former word therefore ends at 135 and the
    // next one at 184, with a blank of 14 between them.
    const int first = 100, second = first + letterWidth + gap, third = second + letterWidth + blank,
              fourth = third + letterWidth + gap;
    const std::vector<int> letters{first, second, third, fourth};
    const int endOfFormer = second + letterWidth, end = fourth + letterWidth;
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
        const Cutout cutout = printOf(letters, isUnderlined);
        // The letters come without boxes, so only the box of the word and the ink can tell where
        // they stand.
        const auto wordIn = [](LONG from, LONG to) {
            return Word{.letters = {{u'n', 90, {}}, {u'n', 90, {}}}, .box = {from, top, to, bottom}};
        };
        // The box and the baseline of the line are right in every case; only the edges of the
        // words are wrong.
        std::vector<Line> lines{{.words = {wordIn(left, border), wordIn(nextLeft, right)},
                                 .box = {first, top, end, bottom},
                                 .baseline = bottom}};
        measure(lines, cutout);
        const auto edges = [](const RECT& box) { return std::pair(box.left, box.right); };
        // Measured boxes are in twips, 4.8 to a pixel at 300 dpi. The expected edges go through
        // the cutout's own conversion, so both are rounded alike.
        const auto inTwips = [&](LONG from, LONG to) {
            return edges(cutout.inTwips({from, top, to, bottom}));
        };
        EXPECT_EQ(edges(lines[0].words[0].box), inTwips(first, endOfFormer));
        EXPECT_EQ(edges(lines[0].words[1].box), inTwips(third, end));
    }
}

// The library reads pale letters that count as paper beside darker print.
TEST(Measure, AWordWithoutInkStaysAsItWasRead) {
    // The only letter drawn reaches from 100 to 116, so there is no ink under this box, and the
    // text must come through unchanged.
    constexpr RECT box{200, top, 250, bottom};
    std::vector<Line> lines{{.words = {{.letters = {{u'A', 90, {}}, {u'4', 90, {}}}, .box = box}},
                             .box = box,
                             .baseline = bottom}};
    measure(lines, printOf({100}, false));
    EXPECT_EQ(lines[0].words[0].text(), u"A4");
}

} // namespace
