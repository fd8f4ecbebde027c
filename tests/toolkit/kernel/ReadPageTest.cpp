// Pages of our own, read from their ink like any scan: as a whole, by zones, and in whatever state they are.
#include "tests/toolkit/kernel/Camera.h"
#include "toolkit/kernel/reading/SecondTry.h"
#include "toolkit/kernel/reading/ink/Cutout.h"
#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Orientation.h"
#include "toolkit/kernel/reading/ink/Paper.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/store/PictureFile.h"
#include "toolkit/store/ZoneContent.h"

#include <array>
#include <cmath>
#include <random>
#include <regex>

namespace {

using namespace store;
using namespace scans;
using reading::centreOf;

// A page of 6000 by 2400 with one sentence boxed from 400 to 900 and another from 1400 to 1900.
// The zones and letter positions in the tests that use this page are worked out from these
// numbers, so moving a box means working them out again.
PageDraft twoLines() {
    PageDraft draft({6000, 2400});
    draft.text({400, 400, 5600, 900}, u"The harbour in spring", arial);
    draft.text({400, 1400, 5600, 1900}, u"Boats are painted", arial);
    return draft;
}

// Compares the letters found with those that were drawn, index by index. That is possible because
// the words are asserted first: with the same text, letter i is the same character on both sides.
TEST(ReadPage, LettersLieOnTheirInkAndAreCertain) {
    TextRef drawn;
    const NodeRef body = read(jobFor(scanOf(twoLines(), &drawn)));
    ASSERT_EQ(wordsOf(body), "The harbour in spring|Boats are painted");
    const auto &letters = body->children[0]->paragraphs[0]->letters,
               &truth = drawn->body->children[0]->paragraphs[0]->letters;
    for (size_t i = 0; i < letters.size(); ++i) {
        EXPECT_NEAR(centreOf(letters[i].place).x, centreOf(truth[i].place).x, 20) << i;
        EXPECT_LT(letters[i].doubt(), 64);
        // The sentence stands on one line and is a paragraph of its own, so the flag for the
        // line's end belongs to its last letter and the others carry none.
        EXPECT_EQ(letters[i].flags, i + 1 == letters.size() ? LETTER_LINEEND : 0);
    }
}

// One page holds four kinds of content, so that the order of the blocks is tested along with their
// looks. The empty cell beside Binding must still show up, as the empty entry between two bars.
TEST(ReadPage, ATitleATableAndAPictureKeepTheirLooksAndPlaces) {
    PageDraft draft({8000, 9000});
    draft.text({500, 400, 7500, 1600}, u"Harbour", {44, true, false, u"Arial"});
    draft.text({500, 1900, 7500, 3400}, prose, arial);
    draft.table({600, 3700, 7000, 5200}, {{u"Item", u"Sum"}, {u"Paper", u"4"}, {u"Binding", u""}}, arial);
    draft.picture({600, 5700, 7000, 8500});
    const NodeRef body = read(jobFor(scanOf(draft)));
    ASSERT_EQ(wordsOf(body), "Harbour|" + platform::toUtf8(prose) + "|Item|Sum|Paper|4|Binding||(picture)");
    // Sizes count in hundredths of a point: the title's 44 points are 4400. Ink tells a size only
    // roughly, hence the margins of 300 and 100.
    EXPECT_NEAR(lookOf(body->children[0]).size, 4400, 300);
    EXPECT_EQ(lookOf(body->children[0]).style, LLE_STYLE_BOLD);
    EXPECT_NEAR(lookOf(body->children[1]).size, 1200, 100);
    EXPECT_EQ(lookOf(body->children[1]).style, 0);
    // Cells follow each other row by row: Item, Sum, Paper, 4. Index 3 is therefore row 1, column
    // 1, counted from zero.
    const NodeRef cell = body->children[2]->children.at(3);
    EXPECT_EQ(cell->cell, (TextNode::Cell{1, 1}));
    // The table runs from 600 to 7000 and has two columns, so the second begins at 600 + 6400 / 2
    // = 3800.
    EXPECT_NEAR(cell->shape.bound.left, 3800, 30);
    EXPECT_EQ(cell->border.Line(LLE_SIDE_TOP).style, LLE_LINE_SINGLE);
    const NodeRef paper = body->children[2]->children.at(2);
    EXPECT_EQ(paper->paragraphs.at(0)->format.left, 0); // its padding is no indent
}

TEST(ReadPage, ASingleDigitAtTheFootIsThePagesNumber) {
    PageDraft draft({7000, 4000});
    draft.text({500, 400, 6500, 1700}, prose, arial);
    draft.text({3400, 3200, 3800, 3600}, u"4", arial);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), platform::toUtf8(prose) + "|4");
}

// Reads a nearly empty sheet with a number of one digit, of three, and with none, amid specks and
// grain. The last case shows that the dirt isn't taken for text, as the result must then be empty.
TEST(ReadPage, OfAnEmptySheetOnlyTheNumberIsRead) {
    for (const std::u16string number : {u"7", u"118", u""}) {
        PageDraft draft({7000, 9000});
        draft.text({3300, 8300, 4100, 8600}, number, arial);
        // Starting from 1 for each sheet gives the three of them the same sequence of grain, which
        // makes a failure repeatable.
        unsigned chance = 1;
        const auto scan = painted(*scanOf(draft), [&](int x, int y, int grey) {
            // Specks are 4 by 4 pixels and lie on the diagonal, at 0, 301, 602 and so on, because
            // the quotients of x and y must agree as well as the remainders being small.
            const bool isSpeck = x % 301 < 4 && y % 301 < 4 && x / 301 == y / 301; // else grain
            // The grain darkens a pixel by 0 to 23. It is taken from the upper bits, since the low
            // bits of such a generator repeat after a few steps; the unsigned type lets the
            // product wrap around without harm.
            return isSpeck ? 60 : grey - int((chance = chance * 1103515245 + 12345) >> 16) % 24;
        });
        const NodeRef body = read(jobFor(scan));
        EXPECT_EQ(wordsOf(body), platform::toUtf8(number));
    }
}

// Print of 8 points, turned by 0.03, must come out whole both where the layout has to be found and
// where a text zone around it states the layout.
TEST(ReadPage, FinePrintIsReadOnAPageThatSlantsALittle) {
    PageDraft draft({7000, 3000});
    draft.text({600, 700, 6400, 2600}, prose + u" " + prose, {8, false, false, u"Times New Roman"});
    const auto slanting = Picture::from(scanOf(draft)->pixels().rotated(0.03), dpi, dpi);
    for (const auto& zones :
         {std::vector<ZoneData>(), std::vector{zone(HM::ZT_TEXT, RECT{100, 100, 6900, 2900})}})
        EXPECT_EQ(wordsOf(read(jobFor(slanting, zones))), platform::toUtf8(prose + u" " + prose));
}

// Each case names its zones, whether the rest of the page is read too, and the words expected. The
// zones fit the boxes of twoLines: top encloses the first sentence, bottom the second.
TEST(ReadPage, ZonesAreObeyed) {
    const RECT top{300, 300, 5700, 1000}, bottom{300, 1300, 5700, 2000};
    LLEShape notched = RECT{300, 300, 5700, 2000};
    // Takes the upper right out of the zone. Above 1000 it then ends at x = 1800, behind "The
    // harbour", while the second sentence keeps the full width.
    notched.Subtract(RECT{1800, 300, 5700, 1000});
    const struct {
        const char* name;
        std::vector<ZoneData> zones;
        bool background;
        const char* text;
    } cases[] = {
        {"in their order",
         {zone(HM::ZT_TEXT, bottom), zone(HM::ZT_AUTO, top)},
         false,
         "Boats are painted|The harbour in spring"},
        {"irregular", {zone(HM::ZT_TEXT, notched)}, false, "The harbour|Boats are painted"},
        {"the feet of the line above stay out",
         {zone(HM::ZT_TEXT, RECT{300, 660, 5700, 2000})},
         false,
         "Boats are painted"},
        {"ignored, with the background", {zone(HM::ZT_IGNORE, top)}, true, "Boats are painted"},
        {"a picture, with the background",
         {zone(HM::ZT_PICTURE, bottom)},
         true,
         "The harbour in spring|(picture)"},
        {"without the background", {zone(HM::ZT_TEXT, top)}, false, "The harbour in spring"},
    };
    TextRef drawn;
    // The same page twice: scan has to be read from its ink, known also carries the text it was
    // drawn from. Zones must give the same words either way.
    const auto scan = scanOf(twoLines(), &drawn), known = scanOf(twoLines());
    known->drawnFrom = drawn;
    for (const auto& each : cases) {
        EXPECT_EQ(wordsOf(read(jobFor(scan, each.zones, each.background))), each.text) << each.name;
        // Two cases are tried on ink alone: the notched zone, and the one whose top at 660 cuts
        // through the first sentence's box of 400 to 900. As zones[0] is looked at, a case needs
        // at least one zone.
        if (!each.zones[0].shape.IsIrregular() && each.zones[0].shape.bound.top != 660) {
            EXPECT_EQ(wordsOf(read(jobFor(known, each.zones, each.background))), each.text) << each.name;
        }
    }
}

// People draw zones a little too small.
TEST(ReadPage, WhatSticksOutOfAZoneIsNoPicture) {
    PageDraft draft({5000, 8000});
    draft.picture({400, 400, 4400, 2400});
    draft.table({400, 3000, 4400, 5000}, {{u"Item", u"Sum"}, {u"Paper", u"40"}}, arial);
    // Two lines across and two down make a frame. The right one starts at 4385 and is 15 thick, so
    // it ends at 4400, flush with the lines across.
    for (const int y : {5600, 7400})
        draft.rule({400, y, 4400, y + 15});
    for (const int x : {400, 4385})
        draft.rule({x, 5600, x + 15, 7400});
    draft.text({800, 6200, 4000, 6600}, u"Received", arial);
    const auto scan = scanOf(draft);
    ZoneData table = zone(HM::ZT_TABLE, RECT{500, 3100, 4300, 4900});
    // The grid has to span its zone: 4300 - 500 = 3800 across and 4900 - 3100 = 1800 down.
    table.grid = TableGrid(3800, 1800);
    // A picture zone yields one picture and an ignored one nothing, though the drawn picture
    // sticks out of both by 100 on each side.
    for (const auto& [type, picture] : {std::pair(HM::ZT_PICTURE, "(picture)|"), {HM::ZT_IGNORE, ""}}) {
        const std::vector<ZoneData> zones{zone(type, RECT{500, 500, 4300, 2300}), table,
                                          zone(HM::ZT_TEXT, RECT{700, 6100, 2400, 6700})};
        EXPECT_EQ(wordsOf(read(jobFor(scan, zones, true))),
                  std::string(picture) + "Item|Sum|Paper|40|Received");
    }
}

// Reads the second sentence through two zones that differ in their upper edge alone. The text's
// own upper edge must follow the ink: raising the zone by 300 may move it by no more than 15.
TEST(ReadPage, TheRoomAboveTheTextOfAZoneStaysBlank) {
    const auto scan = scanOf(twoLines());
    const auto topOfText = [&](const RECT& shape) {
        return read(jobFor(scan, {zone(HM::ZT_TEXT, shape)}))->children.at(0)->shape.bound.top;
    };
    const LONG close = topOfText({300, 1300, 5700, 2000});
    EXPECT_GE(close, 1300);
    EXPECT_NEAR(topOfText({300, 1000, 5700, 2000}), close, 15);
}

// Turns the page by one or three quarters and reads it through a vertical zone. The words must be
// the same as upright, while the places remain those on the turned page. A plain vertical zone is
// expected to behave like a left one here.
TEST(ReadPage, VerticalZonesAreTurned) {
    const auto scan = scanOf(twoLines());
    const struct {
        LONG type;
        int quarters, direction;
    } cases[] = {{HM::ZT_RIGHTVERTICAL, 1, LLE_DIRECTION_DOWNWARDS},
                 {HM::ZT_LEFTVERTICAL, 3, LLE_DIRECTION_UPWARDS},
                 {HM::ZT_VERTICAL, 3, LLE_DIRECTION_UPWARDS}};
    for (const auto& [type, quarters, direction] : cases) {
        const NodeRef body =
            read(jobFor(scan->turned(quarters, false), {zone(type, RECT{0, 0, 2400, 6000})}));
        ASSERT_EQ(wordsOf(body), "The harbour in spring|Boats are painted");
        EXPECT_EQ(body->children[0]->direction, direction);
        const POINT first = centreOf(body->children[0]->paragraphs[0]->letters[0].place);
        // Upright, the first letter's centre is near (550, 610). One quarter turns that into (2400
        // - 610, 550), three quarters into (610, 6000 - 550).
        EXPECT_NEAR(first.x, quarters == 1 ? 2400 - 610 : 610, 60);
        EXPECT_NEAR(first.y, quarters == 1 ? 550 : 6000 - 550, 60);
    }
}

// A heading stands upright above text that lies on its side, and no zone tells which is which.
// Both directions have to be found on the same page.
TEST(ReadPage, APageOfMostlyVerticalTextIsReadInBothDirections) {
    PageDraft sideways({9000, 7000}), heading({7000, 1500});
    sideways.text({2600, 600, 8400, 6400}, prose + u" " + prose, arial);
    heading.text({600, 400, 6400, 1400}, u"The harbour in spring is full of boats that wait to be painted",
                 arial);
    // The turned page is 7000 wide, like the heading that is laid over its top 1500. The sideways
    // text starts at x = 2600, which the turn makes y = 2600, so the heading covers blank paper.
    const Pixels page = scanOf(sideways)->pixels().turned(1, false).with(scanOf(heading)->pixels(), {0, 0});
    const std::string words = wordsOf(read(jobFor(Picture::from(page, dpi, dpi))));
    // Looks for one phrase of each direction instead of comparing the whole, which leaves the
    // order of the blocks and their division open.
    EXPECT_NE(words.find("The harbour in spring"), words.npos) << words;
    EXPECT_NE(words.find("The second volume is more delicate"), words.npos) << words;
}

// There, letters that are set apart look like bullets, and a line by itself like the entries of a list.
TEST(ReadPage, OfAPageOnItsSideNothingIsLost) {
    constexpr PageDraft::Look typed{12, false, false, u"Courier New"};
    const struct {
        PageDraft::Look look;
        int quarters;
        std::string end;
    } cases[] = {{arial, 1, "It is still 11.15, until Phil will call."},
                 {typed, 3, "look forward to hearing from you."}};
    for (const auto& [look, quarters, end] : cases) {
        // The last sentence is drawn in a box of its own, 600 below that of the prose. Both a
        // phrase from the middle and this sentence must be found, so neither block may be dropped.
        PageDraft page({11000, 6500});
        page.text({600, 600, 10400, 4600}, prose, look);
        page.text({600, 5200, 10400, 5700}, platform::fromUtf8(end), look);
        const std::string words = wordsOf(read(jobFor(scanOf(page)->turned(quarters, false))));
        EXPECT_NE(words.find("second volume is more"), words.npos) << words;
        EXPECT_NE(words.find(end), words.npos) << words;
    }
}

// Page analysis takes the few letters for ones that stand upright below each other.
TEST(ReadPage, OfAPageOnItsSideWordsAreReadThatSomebodyHasPaintedAround) {
    PageDraft draft({7400, 2800});
    draft.text({300, 300, 7100, 1300}, u"letters Lindqvist Margaret Castellane\nCastellane evening",
               {.points = 13});
    draft.text({300, 1500, 7100, 2500}, u"letters Lindqvist Margaret Castellane\nMargaret Castellane before",
               {.points = 13});
    const auto scan = scanOf(draft);
    // Given in the page's units, like the text boxes, and converted because painted hands out
    // pixels. It ends at 944, so it blanks part of the first box and leaves the second, from 1500
    // on, as it was.
    const RECT part = scan->inPixels({575, 446, 2075, 944});
    const auto cut = painted(*scan, [&](int x, int y, int grey) {
        return PtInRect(&part, {x, y}) ? 255 : grey;
    });
    const std::string words = wordsOf(read(jobFor(cut->turned(1, false))));
    EXPECT_NE(words.find("argaret Castellane|"), words.npos) << words;
}

// Draws two axes and seven bars with a number above and below each. The result must be the prose
// and one picture: the numbers may neither become text nor split the chart.
TEST(ReadPage, AChartIsOnePictureWithItsLabels) {
    PageDraft draft({9000, 8000});
    draft.text({600, 400, 8400, 1800}, prose, arial);
    draft.rule({1500, 2400, 1520, 6400});
    draft.rule({1500, 6380, 8000, 6400});
    for (int i = 0; i < 7; ++i) {
        // The remainder is taken before the sum, so the bars' tops go 3000, 3700, 4400, 5100,
        // 5800, 3600, 4300. They stay above the axis at 6400, and the labels beside them lie at
        // uneven heights.
        const int x = 1900 + 850 * i, y = 3000 + 700 * i % 2900;
        draft.rule({x, y, x + 350, 6400});
        draft.text({x - 50, y - 400, x + 700, y}, platform::format(u"%d", {91 - 7 * i}), arial);
        draft.text({x - 80, 6450, x + 700, 6800}, platform::format(u"%d", {1920 + i}),
                   {9, false, false, u"Arial"});
    }
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), platform::toUtf8(prose) + "|(picture)");
}

TEST(ReadPage, TheContentOfAZoneIsObeyed) {
    PageDraft draft({6000, 2000});
    draft.text({400, 400, 5600, 900}, u"The harbour", arial);
    draft.text({400, 1200, 5600, 1700}, u"1,047.25 118.50", arial);
    const auto scan = scanOf(draft);
    // Reads one line under the given restrictions. The zone is 700 high: from 300 it holds the
    // line at 400 to 900, from 1100 the one at 1200 to 1700. A content of 0 restricts nothing.
    const auto readAs = [&](int top, LONG content, LONG filling) {
        const auto drawn = std::make_shared<Zone>();
        drawn->id = 1;
        drawn->data = zone(HM::ZT_TEXT, RECT{200, top, 5800, top + 700});
        drawn->data.content = content;
        drawn->data.filling = filling;
        return wordsOf(read(ReadingJob(scan, {drawn}, false, 0)));
    };
    const auto hasSmall = [](const std::string& text) {
        return std::regex_search(text, std::regex("[a-z]"));
    };
    EXPECT_EQ(readAs(300, 0, HM::ZFILL_DEFAULT), "The harbour");
    // What letters become when their kind isn't allowed is left open; the test merely demands that
    // no small ones are left.
    EXPECT_FALSE(hasSmall(readAs(300, HM::ZFILTER_UPPERCASE, HM::ZFILL_DEFAULT)));
    EXPECT_FALSE(hasSmall(readAs(300, 0, HM::ZFILL_DOTDIGIT)));
    // Digits alone don't make up this line: its comma and points must come through as well under
    // the combined filter.
    EXPECT_EQ(readAs(1100, HM::ZFILTER_DIGIT | HM::ZFILTER_PLUS, HM::ZFILL_DEFAULT), "1,047.25 118.50");
    EXPECT_EQ(readAs(300, 0, HM::ZFILL_NOOCR), "(picture)");
}

// The two halves belong together: cleaning must whiten paper that a shadow has darkened, yet
// return the shades of a picture that has no paper in it unchanged.
TEST(ReadPage, CleaningEvensOutAShadowAndLeavesAPhotographAlone) {
    PageDraft draft({7000, 7000});
    draft.text({600, 600, 6400, 2500}, prose, arial);
    const auto shadow = shaded(scanOf(draft)->pixels(), [](int grey, double, double y) {
        // The light falls from 240 at y = 0 to 110 at y = 1, faster towards the foot. Dividing
        // blue by 280 also tints the paper: white becomes 240, 240, 218 at the top.
        const int light = int(240 - 130 * y * y);
        return RGB(grey * light / 255, grey * light / 255, grey * light / 280);
    });
    const Pixels clean = KernelCleanPicture(*shadow)->pixels();
    // Goes down the left margin, through the whole range of the shadow. The paper must be pure
    // white there, not just brighter.
    for (int y = 10; y < clean.height(); y += 10)
        ASSERT_EQ(clean.colourAt(30, y), RGB(255, 255, 255)) << y;

    const auto photograph = shaded(Pixels(*platform::Surface::create(800, 800, platform::PixelFormat::Rgb32)),
                                   [](int, double x, double y) {
                                       // Soft waves between 50 and 170, without edges or an even
                                       // ground. The three channels differ, so a change of hue
                                       // would show as well as one of brightness.
                                       const int light = int(110 + 60 * std::sin(9 * x) * std::cos(7 * y));
                                       return RGB(light, light * 3 / 4, light / 2);
                                   });
    const Pixels before = photograph->pixels(), after = KernelCleanPicture(*photograph)->pixels();
    for (int at = 0; at < 800; at += 40)
        ASSERT_EQ(after.colourAt(at, at), before.colourAt(at, at)) << at;
}

TEST(ReadPage, ASheetOnADarkDeskIsReadAndKeepsItsTextWhenCleaned) {
    PageDraft draft({7000, 3500});
    draft.text({600, 900, 6400, 3000}, prose, arial);
    const Pixels sheet = scanOf(draft)->pixels();
    // The desk is twice as wide and high as the sheet, which lies in its middle with half its own
    // size of desk on each side.
    const auto desk =
        platform::Surface::create(2 * sheet.width(), 2 * sheet.height(), platform::PixelFormat::Rgb32);
    for (int y = 0; y < desk->height; ++y)
        for (int x = 0; x < desk->width; ++x)
            desk->setPixel(x, y, RGB(70, 70, 70));
    const auto photograph = Picture::from(
        Pixels(*desk).inDepth(8).with(sheet, {sheet.width() / 2, sheet.height() / 2}), dpi, dpi);
    const auto clean = KernelCleanPicture(*photograph);
    // The cleaned picture is dereferenced below, so without one the test has to end here.
    ASSERT_TRUE(clean);
    for (const auto& picture : {photograph, clean})
        EXPECT_EQ(wordsOf(read(jobFor(picture))), platform::toUtf8(prose));
}

// Contrasts two ways of telling what is dark. The desk's shades run from 40 to 99, so a fixed
// limit of 70 takes about half its pixels and finds no desk. The limit must come from the
// picture's own shades for the desk to hold together.
TEST(ReadPage, ADeskWithAGrainIsFoundByItsShades) {
    constexpr SIZE size{800, 800};
    constexpr RECT sheet{300, 200, 500, 600};
    std::vector<uint8_t> rows;
    // A fixed seed gives the same grain on each run.
    std::minstd_rand random(1);
    // Pixels are listed row by row: the remainder of i is the column, the quotient the row. One
    // byte each makes a row as long as the picture is wide.
    for (int i = 0; i < size.cx * size.cy; ++i)
        rows.push_back(PtInRect(&sheet, {i % size.cx, i / size.cx}) ? 200 : uint8_t(40 + random() % 60));
    const Pixels grey = Pixels::fromRows(rows.data(), size, 8, size_t(size.cx));
    EXPECT_FALSE(reading::deskOn(reading::darkerThan(grey, 70), dpi)) << "as even light would leave it";
    const Pixels desk = reading::deskOn(reading::darkPartsOf(grey), dpi);
    ASSERT_TRUE(desk);
    // One point on the desk and one in the middle of the sheet: the result marks the desk and
    // leaves the sheet out.
    EXPECT_TRUE(desk.isInk(100, 400));
    EXPECT_FALSE(desk.isInk(400, 400));
}

TEST(ReadPage, TheGrainOfADeskIsNoSmallPrint) {
    constexpr int letterHeight = 28, side = 1600;
    // Lays out the wanted numbers of letters and specks on a white page and has its resolution
    // judged by their heights.
    const auto judgedWith = [](size_t letters, size_t specks) {
        std::vector<RECT> pieces;
        const auto add = [&](size_t count, int height) {
            for (size_t i = 0; i < count; ++i) {
                // Cells of 40 by 40, forty to a row, filled in the order of adding: piece 41 goes
                // to (40, 40). Heights up to 28 leave gaps, so pieces don't merge. The page has
                // room for 1600 of them.
                const int place = int(pieces.size()), left = place % 40 * 40, top = place / 40 * 40;
                pieces.push_back({left, top, left + height / 2, top + height});
            }
        };
        add(letters, letterHeight);
        add(specks, 6);
        // One bit per pixel, with zeros for white; side must stay a multiple of 8 for the rows to
        // come out even.
        const std::vector<uint8_t> white(side * side / 8);
        return reading::dpiByLetters(
            Pixels::fromRows(white.data(), {side, side}, 1, side / 8).blackened(pieces));
    };
    const std::optional<int> dpiOfPrint = judgedWith(100, 0);
    // Three specks to a letter must not change the judgement. With 45 to a letter the small pieces
    // are the print, and lower letters mean fewer dots to the inch.
    EXPECT_EQ(judgedWith(100, 300), dpiOfPrint);
    EXPECT_LT(judgedWith(20, 900), dpiOfPrint) << "a title above fine print";
}

TEST(ReadPage, AScanThatIsMarkedAsAScreensIsJudgedByItsLetters) {
    constexpr int screen = 96;
    PageDraft draft({14000, 7000});
    draft.text({600, 900, 13400, 6500}, prose, arial);
    // Draws the page at one resolution and then states another. Only the pixels are handed on, so
    // the height of the letters is what can reveal the mismatch.
    const auto judgedAfterDrawingWith = [&](int drawnDpi) {
        std::shared_ptr<Picture> picture;
        KernelComposePage(*draft.finish(), drawnDpi, picture);
        return reading::Cutout(*Picture::from(picture->pixels(), screen, screen)).dpi;
    };
    EXPECT_NEAR(judgedAfterDrawingWith(dpi), dpi, dpi / 4); // by letters of 12 points
    // Where the statement is true it must be kept exactly, not replaced by an estimate close to
    // it.
    EXPECT_EQ(judgedAfterDrawingWith(screen), screen);
}

// With a dot at each corner of a grid, below a height.
std::shared_ptr<Picture> dottedFrom(int top, const PageDraft& draft, int pitch, int width) {
    // Blackens a square of the given width in each cell of the given pitch. A pitch of 4 and a
    // width of 2 cover 4 of 16 pixels, 6 and 4 cover 16 of 36. All measures, top included, are in
    // pixels.
    return painted(*scanOf(draft), [=](int x, int y, int grey) {
        return y >= top && x % pitch < width && y % pitch < width ? 0 : grey;
    });
}

// So copiers and faxes print grey.
TEST(ReadPage, PrintIsReadOnPaperThatIsFullOfDots) {
    PageDraft draft;
    int top = 1400;
    drawLines(draft, 1400, top, paragraph);
    EXPECT_EQ(wordsOf(read(jobFor(dottedFrom(0, draft, 4, 2)))), wholeParagraph);
}

// As a magazine's, magnified.
TEST(ReadPage, PrintIsReadOnPaperThatIsFullOfCoarseDots) {
    PageDraft draft({11000, 8000});
    draft.text({1400, 1400, 10000, 3000}, u"Coarse screens", {48, true, false, u"Arial"});
    EXPECT_EQ(wordsOf(read(jobFor(dottedFrom(0, draft, 6, 4)))), "Coarse screens");
}

// Compares the same print with and without a dotted area further down. The dots begin at row 1500
// and the comparison ends at row 600, so a difference there would mean that the treatment of the
// dots had spread over the page.
TEST(ReadPage, PrintStaysSharpBesideAPictureThatIsFullOfDots) {
    constexpr int pictureTop = 1500, clearly = 40;
    constexpr RECT print{0, 0, 1600, 600};
    PageDraft draft;
    int top = 1400;
    drawLines(draft, 1400, top, paragraph);
    const Pixels sharp = reading::Cutout(*scanOf(draft)).grey,
                 beside = reading::Cutout(*dottedFrom(pictureTop, draft, 4, 2)).grey;
    int different = 0;
    for (int y = 0; y < print.bottom; ++y)
        for (int x = 0; x < print.right; ++x)
            different +=
                std::abs(GetRValue(sharp.colourAt(x, y)) - GetRValue(beside.colourAt(x, y))) > clearly;
    EXPECT_EQ(different, 0);
}

// Smoothing, which makes a tint of fine dots, would only blur the print beside them.
TEST(ReadPage, DottedLinesAndCoarseDotsLeaveThePrintSharp) {
    PageDraft draft({7000, 3500});
    draft.text({600, 300, 6400, 3000}, prose + u" " + prose, arial);
    const auto scan = scanOf(draft);
    struct {
        const char* name;
        int across, down, side; // of the dots, in pixels
    } const cases[] = {{"dotted lines", 4, 48, 2}, {"coarse dots", 14, 14, 3}};
    for (const auto& each : cases) {
        const auto dotted = painted(*scan, [&](int x, int y, int grey) {
            return x % each.across < each.side && y % each.down < each.side ? 0 : grey;
        });
        const Pixels ink = reading::Cutout(*dotted).ink, sharp = dotted->blackWhite()->pixels();
        // Equal amounts of ink, compared with plain conversion to black and white, show that the
        // cutout wasn't smoothed on the way.
        EXPECT_EQ(ink.countInk(ink.bounds()), sharp.countInk(sharp.bounds())) << each.name;
    }
}

TEST(ReadPage, ASkewedPageIsReadAndCanBeStraightened) {
    PageDraft draft({7000, 3500});
    draft.text({600, 900, 6400, 3000}, prose, arial);
    const auto skewed = Picture::from(scanOf(draft)->pixels().rotated(0.05), dpi, dpi);
    const NodeRef body = read(jobFor(skewed));
    ASSERT_EQ(wordsOf(body), platform::toUtf8(prose));
    // Although the page is read as if straight, the letters' places must refer to the skewed
    // picture. So each must have ink under it there, apart from spaces, which have none.
    for (const LLELetter& letter : body->children[0]->paragraphs[0]->letters)
        EXPECT_TRUE(letter.unit == u' ' ||
                    skewed->blackWhite()->pixels().countInk(skewed->inPixels(letter.place)) > 0);

    double turnedBy = 0;
    const auto clean = KernelCleanPicture(*skewed, {}, &turnedBy);
    // The angle reported is the correction, not the skew: a page turned by 0.05 is turned back by
    // -0.05. Cleaning and straighteningAngle share this sign, and a cleaned page needs no further
    // turn.
    EXPECT_NEAR(turnedBy, -0.05, 0.005);
    EXPECT_EQ(clean->width(), skewed->width());
    EXPECT_NEAR(reading::straighteningAngle(skewed->blackWhite()->pixels(), dpi), -0.05, 0.005);
    EXPECT_EQ(reading::straighteningAngle(clean->blackWhite()->pixels(), dpi), 0);
}

TEST(ReadPage, APageThatLiesUpsideDownIsReadTurnedWhereTheCallerTurnsIt) {
    PageDraft draft({7000, 3500});
    draft.text({600, 900, 6400, 3000}, prose, arial);
    const auto upright = scanOf(draft);
    ReadingJob job = jobFor(upright->turned(2, false));
    // Takes the job by reference, so each call reads it as changed in the meantime. In this test
    // it hides the helper of the same name.
    const auto read = [&] { return KernelReadPage(job, [](int) { return true; }); };
    const ReadingResult asItLies = read();
    // Without permission to turn, the page is not reported as upside down, but its reading is
    // marked as doubtful.
    EXPECT_FALSE(asItLies.isUpsideDown);
    EXPECT_TRUE(asItLies.isDoubtful);

    job.mayTurn = true;
    const ReadingResult turned = read();
    EXPECT_TRUE(turned.isUpsideDown);
    EXPECT_FALSE(turned.isDoubtful);
    EXPECT_EQ(wordsOf(turned.text->body), platform::toUtf8(prose));
    // Missing language data must still be reported when turning is allowed. The languages are put
    // back afterwards, as the next calls need them.
    const std::vector<std::string> languages = std::exchange(job.languages, {"none"});
    EXPECT_EQ(read().failure, ReadFailure::NoLanguageData);
    job.languages = languages;

    job.picture = upright;
    EXPECT_FALSE(read().isUpsideDown);
    // Same size, but no ink. Blank paper gives no reason for doubt, and the lack of text isn't
    // reported either.
    job.picture = Picture::from(upright->pixels().whitened(std::array{upright->pixels().bounds()}), dpi, dpi);
    EXPECT_FALSE(read().isDoubtful) << "a blank page";
    EXPECT_FALSE(read().hasNoText) << "as anybody can see";
}

TEST(ReadPage, ANoteOfAFewWordsIsTurnedToo) {
    const struct {
        std::u16string text;
        // NOON reads the same after half a turn, so nothing can tell which way up it lies. It must
        // be left as it is, and its words aren't compared.
        bool isTold = true;
    } notes[] = {{u"For Lindqvist"},
                 {u"Thornbury has the key"},
                 {u"THE BAKERY OPENS EARLY FOR EVERYBODY WHO WAITS THERE WITH US TODAY"},
                 {u"NOON", false}};
    for (const auto& [text, isTold] : notes) {
        SCOPED_TRACE(platform::toUtf8(text));
        PageDraft draft({7000, 3500});
        draft.text({600, 900, 6400, 3000}, text, arial);
        const auto upright = scanOf(draft);
        for (const bool isUpsideDown : {false, true}) {
            ReadingJob job = jobFor(isUpsideDown ? upright->turned(2, false) : upright);
            job.mayTurn = true;
            const ReadingResult read = KernelReadPage(job, [](int) { return true; });
            EXPECT_EQ(read.isUpsideDown, isUpsideDown && isTold);
            if (isTold)
                EXPECT_EQ(wordsOf(read.text->body), platform::toUtf8(text));
        }
    }
}

// Follows a page through camera, turning and straightening, and checks that each letter ends up
// where the known geometry puts it. Cases with two quarters are also handed in upside down.
TEST(ReadPage, APageThatWasPhotographedAskewIsReadStraightenedWhereTheCallerTakesThatPicture) {
    const std::u16string text = prose + u" " + prose;
    PageDraft draft({11300, 6600});
    draft.text({2760, 2300, 8560, 4600}, text, arial);
    TextRef drawn;
    const Pixels sheet = scanOf(draft, &drawn)->pixels();
    const struct {
        Camera camera;
        int quarters;
    } cases[] = {{{-0.5, 0}, 2}, {{0.25, 1e-4}, 0}, {{-0.2, -1e-4}, 2}};
    for (const auto& [camera, quarters] : cases) {
        SCOPED_TRACE(camera.radians);
        const auto photograph = Picture::from(camera.photographOf(sheet).inDepth(8), dpi, dpi);
        ReadingJob job = jobFor(photograph->turned(quarters, false));
        job.mayTurn = true;
        const ReadingResult read = KernelReadPage(job, [](int) { return true; });
        ASSERT_TRUE(read.straight.picture);
        EXPECT_EQ(read.isUpsideDown, quarters == 2);
        ASSERT_EQ(wordsOf(read.text->body), platform::toUtf8(text));

        const auto level = read.straight.picture->turned(quarters, false);
        const Pixels ink = level->blackWhite()->pixels();
        // Leads from the photograph to the page as it was read: first the turn with which it was
        // handed in, then the straightening, then the turn to upright. The same number of quarters
        // serves at both ends because 0 and 2 undo themselves.
        const Turn turn = Turn::quarters(quarters, false, photograph->sizeInTwips())
                              .followedBy(read.straight.turn)
                              .followedBy(Turn::quarters(quarters, false, level->sizeInTwips()));
        const auto &letters = read.text->body->children.at(0)->paragraphs.at(0)->letters,
                   &truth = drawn->body->children.at(0)->paragraphs.at(0)->letters;
        for (size_t i = 0; i < letters.size(); ++i) {
            if (letters[i].unit == u' ')
                continue;
            EXPECT_GT(ink.countInk(level->inPixels(letters[i].place)), 0);
            // Where the camera put the drawn letter, carried along by that chain. It must meet the
            // place found within 50 both ways.
            const RECT former = turn.of(camera.boundsOf(truth[i].place, *photograph));
            EXPECT_NEAR(centreOf(former).x, centreOf(letters[i].place).x, 50) << i;
            EXPECT_NEAR(centreOf(former).y, centreOf(letters[i].place).y, 50) << i;
        }
    }
    // Without mayTurn no straightened picture comes back, even for a page this far askew: places
    // would otherwise refer to a picture the caller doesn't expect.
    const Pixels askew = Camera{0.3, 0}.photographOf(sheet).inDepth(8);
    EXPECT_FALSE(
        KernelReadPage(jobFor(Picture::from(askew, dpi, dpi)), [](int) { return true; }).straight.picture);
}

// A few lines of it can be read turned, but not the whole.
TEST(ReadPage, WhatWasPhotographedUpsideDownAndAskewIsStraightenedToo) {
    std::u16string text;
    for (int i = 0; i < 3; ++i)
        text += u"Quercus ilex, Fagus sylvatica, Betula pendula, Tilia cordata, Salix alba, Populus tremula, "
                u"Acer campestre, Prunus avium, Sorbus aucuparia, Taxus baccata, Ulmus glabra, Alnus "
                u"glutinosa, Corylus avellana, Carpinus betulus. ";
    PageDraft draft({11300, 9600});
    draft.text({2260, 1500, 9060, 8300}, text, arial);
    const auto photograph =
        Picture::from(Camera{-0.1, 5e-4}.photographOf(scanOf(draft)->pixels()).inDepth(8), dpi, dpi);
    ReadingJob job = jobFor(photograph->turned(2, false));
    job.mayTurn = true;
    // Whether the page is turned and straightened is what counts here; the wording of the result
    // is left open.
    const ReadingResult read = KernelReadPage(job, [](int) { return true; });
    EXPECT_TRUE(read.isUpsideDown);
    EXPECT_TRUE(read.straight.picture);
}

TEST(ReadPage, APageWithAPictureAloneIsSaidToHaveNoText) {
    PageDraft draft({7000, 5500});
    draft.picture({600, 600, 6400, 3000});
    ReadingJob job = jobFor(scanOf(draft));
    // Reads the job as it stands at each call, so the zone added below and the new job both take
    // effect.
    const auto hasNoText = [&] { return KernelReadPage(job, [](int) { return true; }).hasNoText; };
    EXPECT_TRUE(hasNoText());
    job.zones.push_back({1, zone(HM::ZT_PICTURE, RECT{500, 500, 6500, 3100})});
    EXPECT_FALSE(hasNoText()) << "nobody looks for text there";
    draft.text({600, 3300, 6400, 5000}, u"7", arial);
    // A new job also drops the picture zone. Even a single digit below the picture is text enough.
    job = jobFor(scanOf(draft));
    EXPECT_FALSE(hasNoText());
}

TEST(ReadPage, ABlankFieldOfATemplateIsNoUnreadPrintUnlessTheSheetLiesUpsideDown) {
    PageDraft draft({7000, 4000});
    draft.text({600, 500, 6400, 2600}, prose, arial);
    const auto upright = scanOf(draft);
    // The prose ends at 2600, so this field from 3000 to 3400 is blank, and a blank result is
    // right.
    ReadingJob job = jobFor(upright, {zone(HM::ZT_TEXT, RECT{600, 3000, 6400, 3400})});
    const auto isDoubtful = [&] { return KernelReadPage(job, [](int) { return true; }).isDoubtful; };
    EXPECT_FALSE(isDoubtful());
    job.picture = upright->turned(2, false);
    // On the turned sheet the prose lies between 4000 - 2600 = 1400 and 4000 - 500 = 3500. This
    // field is blank too, so the doubt must come from the rest of the sheet.
    job.zones[0].data.shape = RECT{600, 200, 6400, 600};
    EXPECT_TRUE(isDoubtful());
    job.zones[0].data.type = HM::ZT_PICTURE;
    EXPECT_FALSE(isDoubtful()) << "nothing was to be read";
}

TEST(ReadPage, ADrawingOfItsOwnSlantDoesNotTurnThePage) {
    PageDraft draft({7000, 7000});
    draft.text({600, 600, 6400, 3000}, prose + u" " + prose, arial);
    const Pixels page = scanOf(draft)->pixels().inDepth(8);
    const int half = page.height() / 2;
    // Parallel lines over the full width, 3 pixels thick and an eighth of an inch apart: a strong
    // direction that competes with that of the text.
    std::vector<RECT> streets;
    for (int y = 0; y < half; y += dpi / 8)
        streets.push_back({0, y, page.width(), y + 3});
    const Pixels plan = page.whitened(std::array{page.bounds()}).part({0, 0, page.width(), half});
    // The plan is turned by itself before it is laid over the lower half, below the text. The
    // page's angle must remain the text's: 0 here, and -0.05 once the whole is turned.
    const Pixels whole = page.with(plan.blackened(streets).rotated(0.1), {0, half});
    EXPECT_EQ(reading::straighteningAngle(whole.blackWhite(), dpi), 0);
    EXPECT_NEAR(reading::straighteningAngle(whole.rotated(0.05).blackWhite(), dpi), -0.05, 0.005);
}

TEST(ReadPage, AScreenshotIsReadThoughItsFileStatesNoResolution) {
    PageDraft draft({9000, 3500});
    draft.text({600, 900, 8400, 3000}, prose, arial);
    const Pixels page = scanOf(draft)->pixels();
    // Scales the page to 96 dots to the inch and loads it from a file that states the given
    // resolution; zeros state none.
    const auto load = [&](SIZE stated) {
        const auto small = page.scaled({page.width() * 96 / dpi, page.height() * 96 / dpi});
        return loadPictures(small.toBmp(stated)).pictures.at(0);
    };
    EXPECT_FALSE(load({96, 96})->hasGuessedDpi());
    const auto picture = load({0, 0});
    EXPECT_TRUE(picture->hasGuessedDpi());
    // 9000 units are 6.25 inches, about 600 pixels at 96. At the assumed 300 they pass for 2
    // inches, and the words must be found all the same.
    EXPECT_EQ(picture->xDpi, 300) << "the page's size doesn't depend on what is on it";
    EXPECT_EQ(wordsOf(read(jobFor(picture))), platform::toUtf8(prose));
}

TEST(ReadPage, PrintOfFewPixelsIsReadAndItsLettersLieWhereTheyArePrinted) {
    constexpr int fewDots = 96, pixel = 1440 / fewDots;
    PageDraft draft({7000, 2500});
    draft.text({600, 600, 6400, 2300}, prose + u" " + prose, {9, false, false, u"Arial"});
    std::shared_ptr<Picture> picture;
    const TextRef drawn = KernelComposePage(*draft.finish(), fewDots, picture);
    // Drops the link to the drawn text, so that the words have to come from the ink.
    picture->drawnFrom = nullptr;
    const NodeRef body = read(jobFor(picture));
    ASSERT_EQ(wordsOf(body), wordsOf(drawn->body));
    const auto lettersOf = [](const NodeRef& page) {
        return page->children.at(0)->paragraphs.at(0)->letters;
    };
    const std::vector<LLELetter> found = lettersOf(body), printed = lettersOf(drawn->body);
    for (size_t i = 0; i < found.size(); ++i) {
        // A place lies inside another when what they share is as large as itself. The printed
        // place is widened by one pixel, 1440 / 96 = 15 units, as ink can't be located more
        // finely. Spaces are exempt.
        const RECT place = found[i].place, near = platform::grown(printed[i].place, pixel);
        EXPECT_TRUE(found[i].unit == u' ' ||
                    platform::areaOf(platform::common(place, near)) == platform::areaOf(place))
            << i;
    }
}

TEST(ReadPage, APictureWithFewDotsToTheInchIsRead) {
    constexpr int fewDots = 50;
    // The pixels stay as they were drawn and only the stated resolution changes, so the letters
    // pass for very large ones.
    const auto picture = Picture::from(scanOf(twoLines())->pixels(), fewDots, fewDots);
    EXPECT_EQ(wordsOf(read(jobFor(picture))), "The harbour in spring|Boats are painted");
}

TEST(ReadPage, TrainingHasTheLastWord) {
    ReadingJob job = jobFor(scanOf(twoLines()));
    // Writes the picture's depth over the first letter: '0' + 1 gives '1', which proves that the
    // picture is black and white. Both sentences change, so training gets the letters of each
    // separately, and its result isn't overwritten.
    job.applyTraining = [](Picture& blackWhite, std::vector<LLELetter>& letters) {
        letters.at(0).unit = char16_t(u'0' + blackWhite.depth());
    };
    EXPECT_EQ(wordsOf(read(job)), "1he harbour in spring|1oats are painted");
}

TEST(ReadPage, ReadsInTheLanguagesThatAreInstalled) {
    ReadingJob job = jobFor(scanOf(twoLines()));
    job.languages = {"none"};
    EXPECT_EQ(KernelReadPage(job, [](int) { return true; }).failure, ReadFailure::NoLanguageData);
    // A language without data is passed over as long as another one has some; alone it makes the
    // reading fail.
    job.languages = {"none", "eng"};
    EXPECT_EQ(wordsOf(read(job)), "The harbour in spring|Boats are painted");
}

TEST(ReadPage, CanBeStoppedMidway) {
    PageDraft draft({7000, 6000});
    draft.text({600, 600, 6400, 5500}, prose + u"\n" + prose + u"\n" + prose, arial);
    int calls = 0;
    // Agrees to the first call and refuses the second. The count of 2 shows that the refusal is
    // heeded at once and not asked for again.
    const ReadingResult result = KernelReadPage(jobFor(scanOf(draft)), [&](int) { return ++calls < 2; });
    EXPECT_EQ(result.failure, ReadFailure::Stopped);
    EXPECT_FALSE(result.text);
    EXPECT_EQ(calls, 2);
}

TEST(ReadPage, CanBeStoppedWhileAPageIsStraightened) {
    PageDraft draft({11300, 6600});
    draft.text({2760, 2300, 8560, 4600}, prose + u" " + prose, arial);
    const Pixels photograph = Camera{0.25, 1e-4}.photographOf(scanOf(draft)->pixels()).inDepth(8);
    ReadingJob job = jobFor(Picture::from(photograph, dpi, dpi));
    job.mayTurn = true;
    bool wasRead = false;
    int callsSince = 0;
    // Progress that falls back to 0 after having been above it marks the start of the second try.
    // wasRead must be updated first; a call with 0 leaves it unchanged, so the zeros of the first
    // try don't count.
    const auto stopsOnSecondTry = [&](int percent) {
        wasRead |= percent > 0;
        const bool isSecondTry = wasRead && percent == 0;
        callsSince += isSecondTry;
        return !isSecondTry;
    };
    // readPage throws the failure that KernelReadPage hands back in its result. A single refusal
    // must end the work, without another start from 0.
    EXPECT_THROW(reading::readPage(job, stopsOnSecondTry), ReadFailure);
    EXPECT_EQ(callsSince, 1);
}

} // namespace
