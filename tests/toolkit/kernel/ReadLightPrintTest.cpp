// Light print on dark ground.
#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/reading/cutouts/CutoutReader.h"
#include "toolkit/kernel/reading/ink/Panels.h"
#include "toolkit/kernel/reading/ink/RuleLines.h"
#include "toolkit/kernel/reading/tables/DarkHeads.h"

#include <random>

namespace {

using namespace store;
using namespace scans;

// With white print on dark bars there.
std::shared_ptr<Picture> withBars(const Picture& scan, std::span<const RECT> bars) {
    // White paper becomes 64 (255 - 191) and black letters become white. The bars are given in the
    // units of the page and compared in pixels, without their right and bottom edges.
    return painted(scan, [&](int x, int y, int grey) {
        const bool isOnBar = std::ranges::any_of(bars, [&](const RECT& bar) {
            const RECT place = scan.inPixels(bar);
            return x >= place.left && x < place.right && y >= place.top && y < place.bottom;
        });
        return isOnBar ? 255 - grey * 3 / 4 : grey;
    });
}

TEST(ReadLightPrint, WhiteHeadingsOnDarkBarsAreReadInTheirPlaces) {
    PageDraft draft({7000, 4800});
    const RECT bars[] = {{400, 400, 6600, 800}, {400, 2600, 6600, 3000}};
    draft.text({500, 460, 6500, 800}, u"The harbour in spring", arial);
    draft.text({400, 900, 6600, 2300}, prose, arial);
    draft.text({500, 2660, 6500, 3000}, u"Boats are painted", arial);
    draft.text({400, 3100, 6600, 4500}, prose, arial);
    // The headings must come out between the texts and not before or after them, though they are
    // found as light print.
    EXPECT_EQ(wordsOf(read(jobFor(withBars(*scanOf(draft), bars)))),
              "The harbour in spring|" + platform::toUtf8(prose) + "|Boats are painted|" +
                  platform::toUtf8(prose));
}

TEST(ReadLightPrint, ADarkHeadIsTheFirstRowOfItsTableAndADarkTitleIsNot) {
    PageDraft draft({7000, 4600});
    // Both bars end exactly where a table starts, so their position doesn't tell a head from a
    // title. The first holds an entry above each column, the second one line of words.
    const RECT bars[] = {{600, 600, 6600, 1000}, {600, 2600, 6600, 3000}};
    draft.text({700, 660, 2500, 1000}, u"Article", arial);
    draft.text({2700, 660, 4500, 1000}, u"Number", arial);
    draft.text({4700, 660, 6500, 1000}, u"Price", arial);
    draft.table({600, 1000, 6600, 1800}, {{u"Paper", u"24", u"7.50"}, {u"Candles", u"36", u"9.20"}}, arial);
    draft.text({700, 2660, 6500, 3000}, u"Prices in the coming spring", arial);
    draft.table({600, 3000, 6600, 3800}, {{u"Window", u"67.50"}, {u"Curtain", u"29.20"}}, arial);
    const NodeRef body = read(jobFor(withBars(*scanOf(draft), bars)));
    EXPECT_EQ(wordsOf(body), "Article|Number|Price|Paper|24|7.50|Candles|36|9.20|"
                             "Prices in the coming spring|Window|67.50|Curtain|29.20");
    // The head adds three cells to the six that were drawn. For the second table, the title stands
    // in the text as a paragraph of its own.
    EXPECT_EQ(body->children.at(0)->children.size(), 9u);
}

// An ordinary grid with a shaded head, by default with lines that are darker than the bar.
std::string readGrid(const std::vector<std::u16string>& heads, const PageDraft::Look& look, int line = 0,
                     int darkest = 110, int thickness = 2) {
    PageDraft draft({7000, 3000});
    const RECT bar{600, 600, 6600, 1000}; // of which the grid has three, one below the other
    const std::vector<std::vector<std::u16string>> rows{
        heads, {u"Monday", u"Rowing", u"Choir"}, {u"Friday", u"Sailing", u"Theatre"}};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            draft.text({620 + 2000 * column, 660 + 400 * row, 2600 + 2000 * column, 1000 + 400 * row},
                       rows[size_t(row)][size_t(column)], row == 0 ? look : arial);
    // Only the first row is inverted; the other two keep dark print on white.
    const auto shaded = withBars(*scanOf(draft), {&bar, 1});
    const RECT place = shaded->inPixels(bar);
    const int width = (place.right - place.left) / 3, height = place.bottom - place.top;
    // The lines are painted over the finished scan, four in each direction: the "+ thickness" adds
    // the last ones, at 3 * width and 3 * height. The test for inside is needed, as a negative
    // remainder would be less than the thickness, too.
    const auto scan = painted(*shaded, [&](int x, int y, int grey) {
        const int right = x - place.left, down = y - place.top;
        const bool isInside =
            right >= 0 && right < 3 * width + thickness && down >= 0 && down < 3 * height + thickness;
        // Anything darker than darkest is raised to it. By default the bar goes from 64 to 110, so
        // that lines of 0 stand out from it as darker.
        return isInside && (right % width < thickness || down % height < thickness) ? line
                                                                                    : std::max(grey, darkest);
    });
    return wordsOf(read(jobFor(scan)));
}

TEST(ReadLightPrint, BlackLinesOnADarkHeadLeaveItReadable) {
    EXPECT_EQ(readGrid({u"Day", u"Morning", u"Evening"}, arial),
              "Day|Morning|Evening|Monday|Rowing|Choir|Friday|Sailing|Theatre");
}

TEST(ReadLightPrint, ADarkHeadWithLightLinesIsTheFirstRow) {
    // The bar stays at 64 here, as darkest is just 30. Lines of 150 are thus lighter than the head
    // but darker than the paper below it, and the same line changes sides on its way down.
    EXPECT_EQ(readGrid({u"Day", u"Morning", u"Evening"}, arial, 150, 30, 3),
              "Day|Morning|Evening|Monday|Rowing|Choir|Friday|Sailing|Theatre");
}

TEST(ReadLightPrint, ADarkHeadIsWholeThoughItsLettersLeaveLittleOfIt) {
    // Bold capitals of 13 points, in words that nearly fill their cells, leave less dark ground
    // around them than the other heads do.
    EXPECT_EQ(readGrid({u"SETTLEMENT", u"FREE TESTS", u"FIFTEEN"}, {13, true, false, u"Arial"}),
              "SETTLEMENT|FREE TESTS|FIFTEEN|Monday|Rowing|Choir|Friday|Sailing|Theatre");
}

TEST(ReadLightPrint, ADarkCellMayHoldASingleLetter) {
    PageDraft draft({5000, 1400});
    const RECT cell{500, 500, 2500, 900};
    draft.text({700, 560, 2300, 900}, u"A", arial);
    const auto scan = withBars(*scanOf(draft), {&cell, 1});
    const reading::Cutout sheet = reading::Cutout(*scan).withDarkPrint();
    reading::CutoutReader reader(sheet, {"eng"}, [](int) { return true; });
    // The bounds are in pixels, the size beside them in twips: 2500 - 500 and 900 - 500. No lines
    // are put into the grid, so the table is a single cell.
    const reading::Element table = reader.readTable(sheet, {scan->inPixels(cell), {2000, 400}});
    ASSERT_EQ(table.cells.at(0).lines.size(), 1u);
    EXPECT_EQ(table.cells[0].lines[0].words.at(0).text(), u"A");
    // The size of a line is in twips here: 240 are 12 points.
    EXPECT_NEAR(table.cells[0].lines[0].size, 240, 10);
}

// Its sides, which stand there on a page that slants, are no upright strokes beside the headings.
TEST(ReadLightPrint, ADarkHeadMayBeALittleNarrowerThanItsTable) {
    using enum TableGrid::Direction;
    PageDraft draft({7000, 2400});
    const RECT bar{600, 600, 6600, 1000};
    for (const int column : {0, 1})
        draft.text({900 + 3000 * column, 660, 3500 + 3000 * column, 1000}, u"Heading", arial);
    const auto scan = withBars(*scanOf(draft), {&bar, 1});
    const reading::Cutout sheet(*scan);
    // This is a fortieth of an inch, or 36 twips. The table sticks out by it on both sides of the
    // bar, starts at the bar's lower edge and is an inch high.
    const int beside = sheet.dpi / 40;
    const RECT dark = scan->inPixels(bar);
    reading::FoundTable table{{dark.left - beside, dark.bottom, dark.right + beside, dark.bottom + sheet.dpi},
                              {sheet.inTwips(dark.right - dark.left + 2 * beside), 1440}};
    table.grid.insert(Columns, 3000, {0, 0});

    // The call changes the table, which gets a second row for the head, and returns a cutout in
    // which the bar's print can be read.
    const reading::Cutout head = withDarkHead(sheet, sheet.ink, table);
    EXPECT_EQ(table.grid.count(Rows), 2);
    // The strips at both ends lie outside the headings, so ink left in them could only come from
    // the sides of the bar.
    EXPECT_EQ(head.ink.countInk({0, dark.top, dark.left + 2 * beside, dark.bottom}), 0);
    EXPECT_EQ(head.ink.countInk({dark.right - 2 * beside, dark.top, sheet.ink.width(), dark.bottom}), 0);
}

// Where the lines in the bar are light and none is to be seen below it, the table seems to begin within the
// bar.
TEST(ReadLightPrint, ADarkHeadDoesNotShareItsRowWithTheFirstEntries) {
    using enum TableGrid::Direction;
    PageDraft draft({7000, 2400});
    const RECT bar{600, 600, 6600, 1000};
    for (int column = 0; column < 3; ++column)
        for (int row = 0; row < 3; ++row)
            draft.text({700 + 2000 * column, 660 + 400 * row, 2500 + 2000 * column, 1000 + 400 * row},
                       row == 0 ? u"Heading" : u"Entry", arial);
    const auto scan = withBars(*scanOf(draft), {&bar, 1});
    const reading::Cutout sheet(*scan);
    // The bounds start at 800, in the middle of the bar, which goes from 600 to 1000. The level
    // line at 600 is counted from there: it lies at 1400 on the page, between the two rows of
    // entries.
    reading::FoundTable table{scan->inPixels({600, 800, 6600, 1800}), {6000, 1000}};
    table.grid.insert(Rows, 600, {0, 0});
    for (const int column : {2000, 4000})
        table.grid.insert(Columns, column, {1, 1});

    // The cutout it returns isn't needed here; what matters is how the table itself is changed.
    withDarkHead(sheet.withDarkPrint(), sheet.ink, table);
    // The top must move up to that of the bar, and the first row must be split into head and
    // entries. Nine cells mean that the column lines go through all three rows.
    EXPECT_EQ(table.bounds.top, scan->inPixels(bar).top);
    EXPECT_EQ(table.grid.count(Rows), 3);
    EXPECT_EQ(table.grid.cells().size(), 9u);
}

// Straightening leaves up to a quarter of a degree, so that a long bar lies a little lower at one end. Grain
// lets single dots stand out of it.
TEST(ReadLightPrint, ABarAsLongAsThePageIsFoundThoughItSlantsAndIsRagged) {
    constexpr int length = 1600, breadth = 60, margin = 50;
    const auto countPanels = [&](double slope, bool level, int grain) {
        // The longer side gets the length of the bar and its margins, 1700 pixels, and the shorter
        // one 200. Even a slope of 0.02 shifts the bar by just 31, so it stays on the page, as the
        // unchecked index below requires.
        const SIZE page =
            level ? SIZE{length + 2 * margin, 4 * margin} : SIZE{4 * margin, length + 2 * margin};
        std::vector<uint8_t> rows(size_t(page.cx) * size_t(page.cy), 255);
        for (int along = 0; along < length; ++along) {
            // Every thirtieth step sticks out by grain pixels on both long sides; with 0 the edges
            // are smooth.
            const int dot = along % 30 == 15 ? grain : 0;
            for (int across = -dot; across < breadth + dot; ++across) {
                const int x = margin + along, y = margin + across + int(slope * along);
                // For an upright bar x and y change places, so both directions are tested with the
                // same shape.
                rows[size_t(level ? y * page.cx + x : x * page.cx + y)] = 0;
            }
        }
        return reading::panelsOn(Pixels::fromRows(rows.data(), page, 8, size_t(page.cx)).blackWhite(), dpi)
            .size();
    };
    // A quarter of a degree is a slope of about 0.0044. With 0.004 the far end of the bar lies 6
    // pixels off, a tenth of its breadth; with the 0.02 below it is half.
    for (const double slope : {-0.004, -0.002, 0.0, 0.002, 0.004})
        for (const bool level : {true, false})
            for (const int grain : {0, 1})
                EXPECT_EQ(countPanels(slope, level, grain), 1u) << slope << (level ? " level" : " upright");
    EXPECT_EQ(countPanels(0.02, true, 0), 0u); // that is no rectangle
}

// It stands within the column's bounds where that slants, and touches it at the top.
TEST(ReadLightPrint, PrintBesideADarkColumnIsWhole) {
    PageDraft draft({7000, 7000});
    draft.text({300, 500, 2900, 800}, u"Ingrid Halvorsen", arial);
    draft.text({300, 1200, 2900, 1500}, u"29 January 1992", arial);
    const std::u16string lines[] = {u"Harbour office", u"Evening school", u"Fluent in English",
                                    u"Kitchen help",   u"Under the mill", u"Music and chess"};
    for (int i = 0; i < 6; ++i)
        draft.text({3100, 500 + 1000 * i, 6800, 800 + 1000 * i}, lines[i],
                   {12 + i, i % 2 == 1, false, u"Arial"});
    const auto scan = scanOf(draft);
    const RECT right = scan->inPixels({3000, 0, 7000, 7000});
    LONG edge = right.right;
    // Finds the leftmost ink on the right half. The blobs are counted from the edge of the part,
    // so its left has to be added to get a position on the page.
    for (const RECT& letter : reading::blobsOf(scan->pixels().blackWhite().part(right)))
        edge = std::min(edge, right.left + letter.left);
    // The dark ground covers the first pixels of that ink at the very top and draws back by one
    // pixel every 100 rows. Paper becomes 50 there and black print 241.
    const auto column = painted(*scan, [&](int x, int y, int grey) {
        return x < edge + 1 - y / 100 ? 50 + (255 - grey) * 3 / 4 : grey;
    });
    const std::string words = wordsOf(read(jobFor(column)));
    for (const std::u16string& line : lines)
        EXPECT_NE(words.find(platform::toUtf8(line)), std::string::npos) << words;
    EXPECT_NE(words.find("Ingrid Halvorsen"), std::string::npos) << words;
}

// Letters may hang down to it or stand up against it, unlike the lines of a table.
TEST(ReadLightPrint, ABarIsFoundThoughLettersTouchIt) {
    constexpr SIZE page{700, 300};
    // Draws a bar from 100 to 150 with strokes every 60 pixels, which run from top to bottom and
    // so may stick out of it above, below or on both sides.
    const auto panelsWith = [&](int top, int bottom, int width) {
        std::vector<uint8_t> rows(size_t(page.cx) * size_t(page.cy), 255);
        for (int y = top; y < bottom; ++y)
            for (int x = 50; x < 650; ++x)
                if ((y >= 100 && y < 150) || x % 60 < width)
                    rows[size_t(y * page.cx + x)] = 0;
        return reading::panelsOn(Pixels::fromRows(rows.data(), page, 8, size_t(page.cx)).blackWhite(), dpi);
    };
    for (const auto& [top, bottom] : {std::pair(100, 150), {80, 150}, {100, 170}, {80, 170}}) {
        const auto panels = panelsWith(top, bottom, 12);
        ASSERT_EQ(panels.size(), 1u) << top << ' ' << bottom;
        // Strokes that stick out by 20 must not make the panel higher: its place is that of the
        // bar alone.
        EXPECT_NEAR(panels[0].place.top, 100, 3);
        EXPECT_NEAR(panels[0].place.bottom, 150, 3);
    }
    // Strokes of 2 pixels that run on for 80 below the bar are the lines of a table, and then the
    // bar is no panel.
    EXPECT_EQ(panelsWith(100, 230, 2).size(), 0u);
}

// The stems of the letters in it may not.
TEST(ReadLightPrint, UprightLinesOfATableMayEndAtItsWhitenedHead) {
    constexpr SIZE page{700, 400};
    const auto drawn = [&](std::span<const RECT> areas) {
        std::vector<uint8_t> rows(size_t(page.cx) * size_t(page.cy), 255);
        for (const auto& [left, top, right, bottom] : areas)
            for (int y = top; y < bottom; ++y)
                std::fill_n(&rows[size_t(y * page.cx + left)], right - left, uint8_t(0));
        return Pixels::fromRows(rows.data(), page, 8, size_t(page.cx));
    };
    const RECT head{50, 50, 650, 110}, stem{200, 65, 204, 95};
    // The head is missing from the page itself, as if whitened already. Its edges come from a
    // second drawing that holds nothing else, while the stem stands where the head was.
    const Pixels
        grey = drawn(std::array<RECT, 5>{
            {{50, 200, 650, 203}, {50, 110, 53, 200}, {350, 110, 353, 200}, {647, 110, 650, 200}, stem}}),
        edges = reading::levelEdgesOfPanels(drawn({&head, 1}).blackWhite(), dpi);
    EXPECT_EQ(reading::blobsOf(reading::RuleLines(grey, grey.blackWhite(), dpi).vertical).size(), 0u);
    // The three lines end at 110, where the head does, and are found once its edges are known. The
    // stem, which is 30 high and touches neither edge, is left out in both cases.
    EXPECT_EQ(reading::blobsOf(reading::RuleLines(grey, grey.blackWhite(), dpi, edges).vertical).size(), 3u);
}

// A scanner's grain isn't the shades of a photograph.
TEST(ReadLightPrint, LightPrintInADarkColumnIsReadThroughItsGrainThoughItSlants) {
    PageDraft draft({7000, 7000});
    draft.text({300, 500, 2900, 800}, u"Ingrid Halvorsen", arial);
    draft.text({300, 1200, 2900, 1500}, u"halvorsen@post.example", {10, false, false, u"Arial"});
    draft.text({300, 1900, 2900, 2200}, u"29 January 1992", arial);
    draft.text({3400, 500, 6700, 6500}, prose, arial);
    const auto scan = scanOf(draft);
    for (const double slant : {0.0, 0.01}) {
        // It is made anew for each slant, so both start with the same grain.
        std::minstd_rand grain;
        const auto column = painted(*scan, [&](int x, int y, int grey) {
            // Paper becomes 20 to 119 and black print 147 to 246, so print and ground stay apart
            // whatever the grain adds. With a slant of 0.01 the edge moves by a pixel every 100
            // rows.
            return x < 430 + slant * y ? 20 + int(grain() % 100) + (255 - grey) / 2 : grey;
        });
        const std::string words = wordsOf(read(jobFor(column)));
        for (const char* line : {"Ingrid Halvorsen", "halvorsen@post.example", "29 January 1992"})
            EXPECT_NE(words.find(line), std::string::npos) << words;
        // The ground varies by up to 99, yet it must not make the column a picture.
        EXPECT_EQ(words.find("(picture)"), std::string::npos) << words;
    }
}

// As a person does in a paint program: its edges run through words.
TEST(ReadLightPrint, ASearchThatMustMissNothingReadsWhatWasInvertedWhicheverWayItsLinesRun) {
    PageDraft draft({7000, 3500});
    draft.text({600, 600, 6400, 2900}, prose, arial);
    const auto scan = scanOf(draft);
    // The part starts above the text and covers the middle of its lines, so a line goes from dark
    // print to light and back.
    const RECT part = scan->inPixels({2000, 300, 5000, 2000});
    const auto inverted = painted(*scan, [&](int x, int y, int grey) {
        return PtInRect(&part, {x, y}) ? 255 - grey : grey;
    });
    for (const int quarters : {0, 1, 3}) {
        ReadingJob job = jobFor(inverted->turned(quarters, false));
        // This is what asks for a search that misses nothing. The passage must be found in one
        // piece, across the edges of the inverted part.
        job.expected.textOnPictures = true;
        const std::string words = wordsOf(read(job));
        EXPECT_NE(words.find("is more delicate than the first. Its paper has turned brown at the edges"),
                  std::string::npos)
            << quarters << ": " << words;
    }
}

TEST(ReadLightPrint, WhitePrintOnAColouredPageIsReadAndKeptWhenCleaned) {
    PageDraft title({6000, 4000}), page({7000, 3500});
    title.text({600, 900, 5800, 2500}, u"Menu", {40, false, false, u"Arial"});
    page.text({600, 900, 6400, 3000}, prose, arial);
    for (const auto& [draft, text, size] :
         {std::tuple(title, std::string("Menu"), 4000), std::tuple(page, platform::toUtf8(prose), 1200)}) {
        const auto picture = shaded(scanOf(draft)->pixels(), [](int grey, double, double) {
            // Black print becomes white and the paper a dark blue, (35, 55, 125).
            return RGB(255 - grey * 220 / 255, 255 - grey * 200 / 255, 255 - grey * 130 / 255);
        });
        const auto clean = KernelCleanPicture(*picture);
        // The cleaning may give nothing, and the loop below reads its result.
        ASSERT_TRUE(clean);
        for (const auto& each : {picture, clean}) {
            const NodeRef body = read(jobFor(each));
            ASSERT_EQ(wordsOf(body), text);
            // The size is in hundredths of a point, 4000 for the 40 points of the title, and may
            // be a tenth off. So cleaning must keep the size of the letters as well as the words.
            EXPECT_NEAR(lookOf(body->children[0]).size, size, size / 10);
        }
    }
}

} // namespace
