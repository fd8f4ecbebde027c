// Pages from which words were redacted: loaded again, or printed and scanned.
#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/FindZones.h"
#include "toolkit/kernel/reading/ink/RedactedText.h"
#include "toolkit/kernel/reading/ink/Shades.h"

#include <array>
#include <random>

namespace {

using namespace store;
using namespace scans;

// The lines of a text, which may go on in the next one.
void addPlacesOf(const std::u16string& text, const NodeRef& node, std::vector<RECT>& places) {
    // Children come before the node's own paragraphs, and the places of them all go into one list.
    // The search starts anew in each paragraph, so a text that runs over from one paragraph into
    // another isn't found.
    for (const NodeRef& child : node->children)
        addPlacesOf(text, child, places);
    for (const ParagraphRef& paragraph : node->paragraphs) {
        const auto& letters = paragraph->letters;
        // This finds the first match in the paragraph; a second one there gets no place. Without a
        // match the search gives the end, and the loop below adds nothing.
        auto letter = std::search(letters.begin(), letters.end(), text.begin(), text.end(),
                                  [](const LLELetter& each, char16_t unit) { return each.unit == unit; });
        for (size_t i = 0; i < text.size() && letter != letters.end(); ++i, ++letter) {
            // A rectangle is begun with the first letter, and again where a letter lies further
            // left than the rectangle begun last, as the text has then gone on in the next line.
            // The test of i must come first, since places may still be empty.
            if (i == 0 || letter->place.left < places.back().left)
                places.push_back(letter->place);
            UnionRect(&places.back(), &places.back(), &letter->place);
        }
    }
}

// The bars come from the laid-out text that scanOf hands back beside the scan, so they fit the
// words whatever widths the font gives them. The margin is in the units of the letters' places;
// with 0 a bar just covers its letters.
std::shared_ptr<Picture> redacted(const PageDraft& draft, const std::vector<std::u16string>& texts,
                                  int margin = 0) {
    TextRef drawn;
    const auto scan = scanOf(draft, &drawn);
    std::vector<RECT> bars;
    for (const std::u16string& text : texts)
        addPlacesOf(text, drawn->body, bars);
    for (RECT& bar : bars)
        bar = platform::grown(bar, margin);
    return scan->blackened(bars);
}

// It has the signature of scannedAgain and inColour, so that the tests can loop over a braced list
// of these functions.
std::shared_ptr<Picture> asItIs(const Picture& page) { return page.blackWhite(); }

// As a scanner sees the printed page.
std::shared_ptr<Picture> scannedAgain(const Picture& page) {
    // Eight bits come first, so that turning and smoothing have greys to work with at the edges of
    // the letters.
    const Pixels soft = reading::smoothed(page.pixels().inDepth(8).rotated(0.012));
    // Its seed is the default one, so the grain is the same in every run and a failure can be
    // repeated.
    std::minstd_rand grain;
    // Black becomes 30 to 41 and white 234 to 245 (255 * 4 / 5 = 204, plus 30, plus 0 to 11), so
    // neither is pure any more.
    return painted(*Picture::from(soft, dpi, dpi),
                   [&](int, int, int grey) { return 30 + grey * 4 / 5 + int(grain() % 12); });
}

std::shared_ptr<Picture> inColour(const Picture& page) {
    // White turns into the yellowish (255, 247, 225), while black stays black. Without the lower
    // limit, a grey of 20 would give a blue of -10.
    return shaded(page.pixels(), [](int grey, double, double) {
        return RGB(grey, std::max(0, grey - 8), std::max(0, grey - 30));
    });
}

TEST(ReadBlackBars, SpoilNoWordBesideThem) {
    PageDraft draft({7400, 2800});
    draft.text({300, 300, 7100, 1300}, u"familiar Margaret Castellane Lindqvist\nbetween Lindqvist",
               {.points = 13});
    draft.text({300, 1500, 7100, 2500}, u"copied Lindqvist\nCastellane Howard Lindqvist", {.points = 13});
    // "Castellane" is blacked out only after "Margaret", so the one in the second text must
    // survive close to bars. "Lindqvist" also matches inside the longer names, where its bar just
    // falls on theirs.
    const auto page = redacted(draft, {u"Margaret Castellane Lindqvist", u"Howard Lindqvist", u"Lindqvist"});
    for (const auto& seen : {asItIs, scannedAgain, inColour})
        for (const bool missesNothing : {false, true}) {
            ReadingJob job = jobFor(seen(*page));
            // A search that must miss nothing looks harder at dark areas. It must not make up
            // words from the bars either.
            job.expected.textOnPictures = missesNothing;
            EXPECT_EQ(wordsOf(read(job)), "familiar|between|copied|Castellane") << missesNothing;
        }
}

// Those of two lines touch each other. The last one goes on in the next line.
TEST(ReadBlackBars, PartNeitherLinesNorParagraphs) {
    const std::vector<std::u16string> texts{u"more delicate", u"edges, and some of the pages",
                                            u"nobody has read for many"};
    PageDraft draft({9000, 3000});
    draft.text({600, 600, 8400, 2400}, prose, arial);
    std::u16string rest = prose;
    // The character after the text goes as well, so that "is more delicate than" becomes "is than"
    // with one space. Each text must occur in the prose: erase throws if find gives npos.
    for (const std::u16string& text : texts)
        rest.erase(rest.find(text), text.size() + 1);
    const auto page = redacted(draft, texts, 20);
    for (const auto& seen : {asItIs, scannedAgain}) {
        const auto picture = seen(*page);
        EXPECT_EQ(wordsOf(read(jobFor(picture))), platform::toUtf8(rest));
        // The zones are also looked for on their own, as bars that touch could split the text into
        // several zones or make it pass for something other than text.
        const auto zones = KernelFindZones(*picture);
        ASSERT_EQ(zones.size(), 1u);
        EXPECT_EQ(zones[0].type, HM::ZT_TEXT);
    }
}

// What counts is the connected pieces of the mask, so two bars that touch would count as one.
size_t countBarsIn(const Picture& page) {
    return reading::blobsOf(reading::barsInText(reading::Cutout(page))).size();
}

std::shared_ptr<Picture> withBlack(const Picture& scan, const std::vector<RECT>& areas) {
    std::vector<RECT> places;
    // The areas are converted once, ahead of the loop over the pixels. PtInRect leaves out the
    // right and bottom edges, so areas that share an edge don't overlap.
    std::ranges::transform(areas, std::back_inserter(places),
                           [&](const RECT& area) { return scan.inPixels(area); });
    return painted(scan, [&](int x, int y, int grey) {
        const auto isThere = [&](const RECT& place) { return PtInRect(&place, {x, y}) != 0; };
        return std::ranges::any_of(places, isThere) ? 0 : grey;
    });
}

// Six of its rows, each with these words. The second cells of two of them are black.
std::shared_ptr<Picture> tableOf(const std::array<std::u16string, 4>& words) {
    // The grid ends at 600 + 4 * 1900 = 8200 on the right and 600 + 6 * 450 = 3300 at the bottom.
    // Its lines start at these positions and are 15 thick, hence the "+ line" that closes the last
    // corner.
    constexpr int wide = 1900, high = 450, line = 15, right = 600 + 4 * wide, bottom = 600 + 6 * high;
    PageDraft draft({9000, 4500});
    std::vector<RECT> black;
    // The bound is included: six rows need seven level lines, just as the four columns below need
    // five upright ones.
    for (int y = 600; y <= bottom; y += high)
        black.push_back({600, y, right + line, y + line});
    for (int x = 600; x <= right; x += wide)
        black.push_back({x, 600, x + line, bottom + line});
    for (int i = 0; i < 24; ++i) {
        // The cells are counted row by row. So 5 is column 1 of row 1, at (2500, 1050), and 17 is
        // column 1 of row 4, at (2500, 2400).
        const int left = 600 + i % 4 * wide, top = 600 + i / 4 * high;
        // The black reaches from line to line, so it runs together with the grid and has no white
        // around it.
        if (i == 5 || i == 17)
            black.push_back({left, top, left + wide, top + high});
        else if (!words[i % 4].empty())
            draft.text({left + 100, top + 80, left + wide, top + high}, words[i % 4], arial);
    }
    return withBlack(*scanOf(draft), black);
}

// As where names of a list were blacked out, each with its whole cell.
TEST(ReadBlackBars, LeaveTheOtherCellsOfATable) {
    // A blacked-out cell stays in its row as an empty one, hence the two separators in a row. Were
    // it dropped, the later cells would move to the left.
    const std::string row = "Repair|Lindqvist|Howard|familiar", redacted = "Repair||Howard|familiar";
    const auto page = tableOf({u"Repair", u"Lindqvist", u"Howard", u"familiar"});
    for (const auto& seen : {asItIs, scannedAgain})
        EXPECT_EQ(wordsOf(read(jobFor(seen(*page)))),
                  row + "|" + redacted + "|" + row + "|" + row + "|" + redacted + "|" + row);
}

// The grid and its two black cells are those of the test above, but no row has words after its
// first cell.
TEST(RedactedText, IsNoTimePlan) { EXPECT_EQ(countBarsIn(*tableOf({u"Repair", u"", u"", u""})), 0u); }

// Between the rules of a letterhead.
TEST(RedactedText, IsNoLogo) {
    PageDraft draft({9000, 3000});
    draft.text({1800, 680, 8400, 1080}, u"Northwind Logistics", {14, true, false, u"Arial"});
    draft.text({600, 1180, 8400, 2400}, prose, arial);
    // The third area is the logo. It fills the height between the two rules, from 600 to 1115, and
    // touches both, with the title to its right.
    const auto page =
        withBlack(*scanOf(draft), {{600, 600, 8400, 615}, {600, 1100, 8400, 1115}, {600, 600, 1500, 1115}});
    EXPECT_EQ(countBarsIn(*page), 0u);
}

// As of a marker. One that slants isn't found, and was taken for a box of a form that nobody has filled.
TEST(RedactedText, MayHaveBarsOfOneSize) {
    PageDraft draft({9000, 3000});
    draft.text({600, 600, 8400, 2000}, prose, arial);
    const auto page = redacted(draft, {u"delicate"});
    // The real bar is measured first, so that the marker's stroke can be given the same width and
    // total height.
    const RECT bar = reading::blobsOf(reading::barsInText(reading::Cutout(*page))).at(0),
               below = page->inPixels({600, 2300, 8400, 2800});
    const int wide = platform::widthOf(bar), high = platform::heightOf(bar), slant = high * 2 / 5;
    const auto withMarker = painted(*page, [&](int x, int y, int grey) {
        // The stroke sinks by slant over its width and is thinner by as much. With a height of 50
        // it is 30 thick and sinks by 20, so it fills a box as high as the bar's. Its size alone
        // can't tell it from a bar.
        const int along = x - below.left, down = y - below.top - slant * along / wide;
        return along >= 0 && along < wide && down >= 0 && down < high - slant ? 0 : grey;
    });
    EXPECT_EQ(countBarsIn(*withMarker), 1u);
}

TEST(RedactedText, HasNoOtherBlackThings) {
    PageDraft draft({9000, 7000});
    draft.text({600, 600, 8400, 2000}, u"HILLTOP", {60, true, false, u"Arial"});
    draft.text({600, 2600, 8400, 4000}, prose, arial);
    draft.text({600, 5100, 5400, 5500}, u"Opening hours", {14, true, false, u"Arial"});
    draft.text({6600, 5100, 8400, 5500}, u"17", arial);
    // The panel and the day get inverted below and so hold white print. The rule, the bullet and
    // the margin, which runs along the upper edge of the page, are plain black.
    const RECT rule{600, 2200, 8400, 2310}, panel{500, 5000, 5500, 5600}, day{6500, 5000, 8500, 6500},
        bullet{300, 2660, 440, 2800}, margin{0, 0, 9000, 250};
    // The same page is tried without and with a real bar: the count must be 0, then 1. So the
    // other things neither count as bars nor keep the bar from being found.
    for (const bool isRedacted : {false, true}) {
        const auto page = redacted(draft, isRedacted ? std::vector<std::u16string>{u"delicate"}
                                                     : std::vector<std::u16string>());
        const RECT dark[] = {page->inPixels(panel), page->inPixels(day)};
        const auto inverted = painted(*page, [&](int x, int y, int grey) {
            return PtInRect(&dark[0], {x, y}) || PtInRect(&dark[1], {x, y}) ? 255 - grey : grey;
        });
        EXPECT_EQ(countBarsIn(*withBlack(*inverted, {rule, bullet, margin})), size_t(isRedacted));
    }
}

// Their dashes, the foot of a "2" and the strokes of "M" and "W" are as high as small print.
TEST(RedactedText, KeepsTheStrokesOfLargeTitles) {
    for (const char16_t* const title : {u"22 July \u2013 27 July", u"WILLIAM & MARY", u"-18 \u00B0C, Room 2"})
        for (const char16_t* const font : {u"Arial", u"Times New Roman"}) {
            PageDraft draft({9000, 7000});
            // Letters of 54 points stand above print of 9, so that a stroke of the title can have
            // the height of a whole small line. The one bar to be found is that over "delicate".
            draft.text({400, 400, 8800, 2800}, title, {54, true, false, font});
            draft.text({600, 3200, 8400, 6600}, prose, {9, false, false, u"Times New Roman"});
            EXPECT_EQ(countBarsIn(*redacted(draft, {u"delicate"})), 1u) << platform::toUtf8(title);
        }
}

// Black bars stand beside words there, too.
TEST(RedactedText, IsNoFormAndNoChart) {
    constexpr int rows = 6, high = 220, wide = 500, frame = 20;
    // Draws six rows with the same text and lets the caller add black areas to each. The top it
    // hands over lies 20 below that of the text.
    const auto drawn = [&](const char16_t* text, const auto& add) {
        PageDraft draft({9000, 7000});
        std::vector<RECT> black;
        for (int row = 0; row < rows; ++row) {
            const int top = 600 + 600 * row;
            draft.text({600, top, 8400, top + 400}, text, arial);
            add(row, top + 20, black);
        }
        return withBlack(*scanOf(draft), black);
    };
    const auto answers =
        drawn(u"Green           Yellow           Orange", [&](int row, int top, auto& black) {
            for (int i = 0; i < 3; ++i) {
                const RECT box{1400 + 1450 * i, top, 1400 + 1450 * i + wide, top + high};
                // Row by row, the black box is the first, second, second, first, second and
                // second, so the black ones form no plain column. The others are drawn as frames
                // of four thin sides.
                if (i == row * row % 3)
                    black.push_back(box);
                else
                    for (const RECT& side : {RECT{box.left, box.top, box.right, box.top + frame},
                                             RECT{box.left, box.bottom - frame, box.right, box.bottom},
                                             RECT{box.left, box.top, box.left + frame, box.bottom},
                                             RECT{box.right - frame, box.top, box.right, box.bottom}})
                        black.push_back(side);
            }
        });
    const auto chart = drawn(u"Norwich", [&](int row, int top, auto& black) {
        // The bars start at one edge and end at 2500, 3900, 5300, 3200, 4600 and 2500, as those of
        // a chart do.
        black.push_back({1650, top, 2500 + 700 * (row * 2 % 5), top + high});
    });
    const auto rules = drawn(u"Using this page wisely", [&](int, int top, auto& black) {
        // These lie under the words and are as wide as the whole text area, but only 110 high.
        black.push_back({600, top + 260, 8400, top + 370});
    });
    EXPECT_EQ(countBarsIn(*answers), 0u);
    EXPECT_EQ(countBarsIn(*chart), 0u);
    EXPECT_EQ(countBarsIn(*rules), 0u);
}

// The keys of its legend stand before words, below its bars.
TEST(RedactedText, IsNoLegendOfAChart) {
    PageDraft draft({9000, 4000});
    for (const int top : {2600, 3000})
        draft.text({2330, top, 8400, top + 400}, u"Visitors from other countries and towns", arial);
    const auto black = withBlack(
        *scanOf(draft), {{1650, 600, 6000, 820}, {1650, 1400, 5000, 1620}, {1650, 2700, 2250, 2920}});
    // These are the second series: a bar close below each black one, and its key in the legend.
    const RECT others[] = {black->inPixels({1650, 850, 4000, 1070}),
                           black->inPixels({1650, 1650, 5500, 1870}),
                           black->inPixels({1650, 3100, 2250, 3320})};
    // With 0 both series are black; with 110 the second one is a grey that a change to black and
    // white may turn either way.
    for (const int shade : {0, 110}) {
        const auto chart = painted(*black, [&](int x, int y, int grey) {
            const auto isThere = [&](const RECT& place) { return PtInRect(&place, {x, y}) != 0; };
            return std::ranges::any_of(others, isThere) ? shade : grey;
        });
        EXPECT_EQ(countBarsIn(*chart), 0u) << shade;
    }
}

} // namespace
