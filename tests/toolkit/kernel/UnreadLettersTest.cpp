// What a redaction's second look finds: light print on dark grounds, and ink that a pen has joined.
#include "toolkit/kernel/UnreadLetters.h"

#include "platform/core/Rectangles.h"
#include "tests/toolkit/kernel/Scans.h"

#include <cmath>

namespace {

using namespace store;
using namespace scans;
using platform::heightOf, platform::widthOf;

constexpr RECT panel{1000, 800, 7000, 4400}; // twips

// The draft's print in white on a dark panel with faint stripes.
std::shared_ptr<Picture> onDarkPanel(const PageDraft& draft, std::vector<RECT> whiteLines = {},
                                     std::vector<RECT> blackBars = {}) {
    return painted(*scanOf(draft), [&](int x, int y, int grey) {
        // Pixels become twips here, as the areas are given in twips while the stripes below are
        // counted in pixels.
        const POINT place{x * 1440 / dpi, y * 1440 / dpi};
        const auto isAt = [&](const RECT& area) { return PtInRect(&area, place); };
        // The order decides where areas overlap: bars cover lines, and lines cover the panel. On
        // the panel the draft is inverted, so black print of 0 becomes 255, while white paper
        // would become 0 and takes the 50 or 90 of its stripe instead.
        return std::ranges::any_of(blackBars, isAt)    ? 0
               : std::ranges::any_of(whiteLines, isAt) ? 255
               : isAt(panel)                           ? std::max(255 - grey, x % 12 < 6 ? 50 : 90)
                                                       : grey;
    });
}

std::vector<RECT> lightLinesOn(const std::shared_ptr<Picture>& picture) {
    return KernelFindUnreadLetters(*picture, {}).lightLines;
}

TEST(LightLines, AreFoundHoweverCloseTheyStand) {
    PageDraft draft({8000, 5200});
    // The boxes are 300 twips high but follow each other every 230, so each overlaps the next by
    // 70. Lines that were run together would make the count smaller than eight.
    for (int i = 0; i < 8; ++i)
        draft.text({1600, 1300 + 230 * i, 6900, 1600 + 230 * i}, u"231 Priory Avenue, Leamouth", {11});
    EXPECT_EQ(lightLinesOn(onDarkPanel(draft)).size(), 8u);
}

TEST(LightLines, AreFoundWhereALineCrossesOrUnderlinesThem) {
    PageDraft draft({8000, 5200});
    draft.text({1600, 1300, 6900, 1700}, u"14 Tanner Row, Oakhampton", {12});
    // Both lines are as white as the print and 25 twips high. The first runs from edge to edge of
    // the panel, the second only below the words.
    const RECT crossing{1000, 1460, 7000, 1485}, underlining{1600, 1535, 6000, 1560};
    for (const RECT& line : {crossing, underlining}) {
        const std::vector<RECT> lines = lightLinesOn(onDarkPanel(draft, {line}));
        ASSERT_EQ(lines.size(), 1u) << line.top;
        // The width shows that the words were not left in fragments, and the height that the find
        // did not grow far beyond one line of print.
        EXPECT_GT(widthOf(lines[0]), 2000);
        EXPECT_LT(heightOf(lines[0]), 600);
    }
}

TEST(LightLines, AreNoneBetweenBlackBars) {
    // The strip of 100 twips between the bars has the panel's 50 or 90 against their 0, so it is a
    // light band on a darker ground though nothing is written there.
    const RECT upper{1600, 1300, 5000, 1600}, lower{1600, 1700, 5000, 2000};
    EXPECT_TRUE(lightLinesOn(onDarkPanel(PageDraft({8000, 5200}), {}, {upper, lower})).empty());
}

// A signature stands on a rule, and its strokes run through the name below.
TEST(PiecesOfInk, EndAtTheRulesThatTheyTouch) {
    PageDraft draft({8000, 3000});
    draft.text({1000, 1000, 7000, 1400}, u"Simon Brand", {14});
    draft.rule({1000, 980, 7000, 1000});
    const RECT stroke{1600, 900, 2300, 1180};
    const auto picture = painted(*scanOf(draft), [&](int x, int y, int grey) {
        const int across = x * 1440 / dpi - stroke.left, down = y * 1440 / dpi - stroke.top;
        // The stroke falls 2 twips for every 5 across, from 900 to 1180. It meets the rule at 980,
        // 200 twips from its start, and then runs on among the letters.
        const bool isOnStroke =
            across >= 0 && across < widthOf(stroke) && std::abs(down - across * 2 / 5) < 20;
        return isOnStroke ? 0 : grey;
    });
    // Below the rule the stroke is about 450 twips wide, so a piece of more than 500 has letters
    // joined to it. The upper limit excludes a piece that still contains the rule, which is 6000
    // wide.
    const auto joinsLetters = [](const RECT& piece) { return widthOf(piece) > 500 && widthOf(piece) < 2000; };
    EXPECT_TRUE(std::ranges::any_of(KernelFindUnreadLetters(*picture, {}).pieces, joinsLetters));
}

TEST(Pens, AreFoundThoughARuleCutsTheirStrokes) {
    PageDraft draft({8000, 3000});
    draft.text({1000, 600, 7000, 1000}, u"We shall mend the boat on Monday.", {12});
    draft.rule({1000, 1980, 7000, 2000});
    const auto strokesOfHeight = [&](int height) {
        const auto picture = painted(*scanOf(draft), [&](int x, int y, int grey) {
            const int across = x * 1440 / dpi - 1500, down = y * 1440 / dpi - 1990;
            // Four parallel strokes, one every 750 twips, each falling as fast as it runs across.
            // The height cuts them off evenly above and below 1990, the middle of the rule.
            const bool isOnPen = across >= 0 && across < 3000 && 2 * std::abs(down) < height &&
                                 std::abs(across % 750 - 375 - down) < 40;
            return isOnPen ? 0 : grey;
        });
        return KernelFindUnreadLetters(*picture, {}).strokes.size();
    };
    // The rule leaves halves of about 165 twips, which is lower than the strokes of 200 that are
    // refused below. The height has to be taken across the rule.
    EXPECT_GT(strokesOfHeight(350), 0u);
    EXPECT_EQ(strokesOfHeight(200), 0u); // as high as letters
}

TEST(Pens, AreNoBarsOfARedactionThatTouchThoseOfTheNextLine) {
    PageDraft draft({8000, 3000});
    draft.text({1000, 600, 7000, 1000}, u"We shall mend the boat on Monday.", {12});
    const auto scan = scanOf(draft);
    const auto countStrokes = [&](const std::vector<RECT>& bars) {
        return KernelFindUnreadLetters(*scan->blackened(bars), {}).strokes.size();
    };
    // The upper bar overlaps each of the others by 10 twips in height, so they form one black
    // shape 480 high, taller than a letter and stepped like something that slants.
    const RECT upper{3000, 1500, 5000, 1750}, lower{1500, 1740, 3600, 1980}, last{4200, 1740, 5600, 1980};
    EXPECT_EQ(countStrokes({upper, lower}), 0u);
    EXPECT_EQ(countStrokes({upper, lower, last}), 0u);
    // Forty boxes, each 50 twips further right and 20 further down, overlap into one slanting
    // band. Being made of blackened rectangles must not be enough to rule out a stroke.
    std::vector<RECT> steps; // of a stroke
    for (int i = 0; i < 40; ++i)
        steps.push_back({1500 + 50 * i, 1500 + 20 * i, 1700 + 50 * i, 1600 + 20 * i});
    EXPECT_GT(countStrokes(steps), 0u);
}

// As high as a pen's strokes in a face with low letters.
TEST(Pens, AreNoBrackets) {
    PageDraft draft({8000, 3000});
    draft.text({1000, 600, 7000, 1000}, u"We shall mend the boat on Monday.", {12});
    const auto picture = painted(*scanOf(draft), [&](int x, int y, int grey) {
        const int across = x * 1440 / dpi - 1500, down = y * 1440 / dpi - 1800;
        // Five upright bars, 40 twips wide and 350 high. That is the height at which slanting
        // strokes are found above, so height alone must not decide.
        return across >= 0 && across < 3000 && across % 600 < 40 && down >= 0 && down < 350 ? 0 : grey;
    });
    EXPECT_TRUE(KernelFindUnreadLetters(*picture, {}).strokes.empty());
}

// Level text, and a stamp beside it or over it.
std::shared_ptr<Picture> stamped(const std::u16string& words, double angle, bool isRed, int top) {
    constexpr SIZE size{9000, 7000};
    // Text and stamp are drawn on separate sheets of one size, so that the stamp can be rotated
    // while the text stays level.
    PageDraft text(size), stamp(size);
    int line = 600;
    drawLines(text, 800, line,
              {u"Our boats are painted in the spring.", u"The harbour opens again in April.",
               u"Nobody has seen the old ferry since then."});
    stamp.text({3000, 3300, 8000, 3900}, words, {20, true, false, u"Arial"});
    const Pixels print = scanOf(text)->pixels().inDepth(8),
                 slanting = scanOf(stamp)->pixels().inDepth(8).rotated(-angle);
    // The stamp is drawn around a height of 3600, and this shift in pixels brings it to about the
    // height asked for. It is negative for 4500, which moves the stamp down, and positive for
    // 1200, which moves it up.
    const int up = (3600 - top) * dpi / 1440;
    return shaded(print, [&](int grey, double x, double y) {
        const int column = int(std::lround(x * print.width())),
                  row = int(std::lround(y * print.height())) + up;
        // Rows that the shift takes beyond the stamp's sheet count as white paper.
        const int ink = row < 0 || row >= slanting.height() ? 255 : GetRValue(slanting.colourAt(column, row));
        // The darker of the two inks wins in each channel. Full red ink on white gives 200, 0, 0,
        // but where black text lies beneath, all three stay 0, so the text can still be told from
        // the stamp by its colour.
        return isRed ? RGB(std::min(grey, 200 + ink * 55 / 255), std::min(grey, ink), std::min(grey, ink))
                     : RGB(std::min(grey, ink), std::min(grey, ink), std::min(grey, ink));
    });
}

TEST(SlantingPrint, OfAStampIsReadByASearchThatMustMissNothing) {
    const struct {
        double angle;
        bool isRed;
        int top;
    } cases[] = {{0.2, false, 4500}, {-0.5, false, 4500}, {0.4, true, 4500}};
    for (const auto& [angle, isRed, top] : cases) {
        const auto picture = stamped(u"SANDIFORD", angle, isRed, top);
        // The word has nine letters, and two may be missed or joined to others. This checks the
        // search by itself before the whole reading is tried.
        EXPECT_GE(KernelFindUnreadLetters(*picture, {}).slanting.size(), 7u) << angle;
        ReadingJob job = jobFor(picture);
        // The job has to ask for text on pictures before it is read, as this test is about a
        // search that must miss nothing.
        job.expected.textOnPictures = true;
        const std::string words = wordsOf(read(job));
        EXPECT_NE(words.find("SANDIFORD"), std::string::npos) << angle << ": " << words;
        // Reading the stamp must not cost the level text above it.
        EXPECT_NE(words.find("The harbour opens"), std::string::npos) << angle << ": " << words;
    }
}

TEST(SlantingPrint, IsFoundInColoursWhereBlackTextRunsThroughIt) {
    // At 1200 the stamp lies across the lines of text. In black the two would merge into one ink,
    // so this case is tried in red only.
    EXPECT_GE(KernelFindUnreadLetters(*stamped(u"SANDIFORD", 0.3, true, 1200), {}).slanting.size(), 7u);
}

TEST(SlantingPrint, IsNoneOnAPageThatSlantsAsAWhole) {
    PageDraft draft({9000, 7000});
    draft.text({1500, 1500, 7500, 5500}, prose + u" " + prose, arial);
    // Once level and once rotated as a whole: the lines stay parallel to each other, so none of
    // them slants against the rest of the page.
    for (const double angle : {0.0, 0.1}) {
        const auto page = Picture::from(scanOf(draft)->pixels().inDepth(8).rotated(angle), dpi, dpi);
        EXPECT_TRUE(KernelFindUnreadLetters(*page, {}).slanting.empty()) << angle;
    }
}

} // namespace
