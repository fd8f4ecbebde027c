// Tables with their rows, columns and cells.
#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <regex>

namespace {

using namespace store;
using namespace scans;

// The zone's grid overrules the printed lines. It parts the rows at 500 of 1000 and the columns at
// 2000 of 4000, the latter with {1, 1} in the second row only. So the first row is one cell, its
// words parted by a tab although a line is printed between them, and the second has two, parted by
// a bar.
TEST(ReadTables, ATableZoneIsReadByItsOwnGrid) {
    PageDraft draft({5000, 2000});
    const RECT place{400, 400, 4400, 1400};
    draft.table(place, {{u"Item", u"Sum"}, {u"Paper", u"40"}}, arial);
    ZoneData table = zone(HM::ZT_TABLE, place);
    table.grid = TableGrid(4000, 1000);
    table.grid.insert(TableGrid::Rows, 500, {0, 0});
    table.grid.insert(TableGrid::Columns, 2000, {1, 1});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft), {table}))), "Item\tSum|Paper|40");

    // One without lines is read by those that are printed.
    table.shape = RECT{200, 200, 4600, 1600};
    // The grid has to span the new shape: 4600 - 200 = 4400 by 1600 - 200 = 1400.
    table.grid = TableGrid(4400, 1400);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft), {table}))), "Item|Sum|Paper|40");
    table.shape = RECT{400, 1700, 4400, 1950}; // blank
    table.grid = TableGrid(4000, 250);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft), {table}))), "");
}

// Tall strokes, as in l, f and T, grow with the type and may come to look like lines between
// columns. The cells grow too: a point is 20 twips, so 40 * points is twice the size of the type,
// 1280 at 32 points.
TEST(ReadTables, LargePrintInATableKeepsItsTallStrokes) {
    for (const int points : {14, 24, 32}) {
        SCOPED_TRACE(points);
        const int width = 170 * points, height = 40 * points;
        const RECT place{400, 400, 400 + 2 * width, 400 + 3 * height};
        PageDraft draft({800 + 2 * width, 800 + 3 * height});
        draft.table(place, {{u"Thomas", u"Halifax"}, {u"Hilda", u"Tilbury"}, {u"Philip", u"Dublin"}},
                    {points, false, false, u"Arial"});
        const auto scan = scanOf(draft);
        ZoneData table = zone(HM::ZT_TABLE, place);
        table.grid = TableGrid(2 * width, 3 * height);
        for (const auto& zones : {std::vector<ZoneData>(), std::vector{table}})
            EXPECT_EQ(wordsOf(read(jobFor(scan, zones))), "Thomas|Halifax|Hilda|Tilbury|Philip|Dublin");
        // A text zone may part the words in other ways, so runs of bars, tabs and spaces become
        // one space; what counts is that no letter was lost to a line.
        EXPECT_EQ(std::regex_replace(wordsOf(read(jobFor(scan, {zone(HM::ZT_TEXT, place)}))),
                                     std::regex("[|\t ]+"), " "),
                  "Thomas Halifax Hilda Tilbury Philip Dublin");
    }
}

// The line at 900 parts only the headings from the rest, so the print has two rows. The four lines
// of text below it must still become four rows with their figures, whether the table is found
// without a zone or given as one with an empty grid.
TEST(ReadTables, ATableZoneKeepsRowsApartThatNoLineParts) {
    PageDraft draft({6000, 3200});
    const RECT place{400, 400, 5400, 2800};
    for (const int y : {400, 900, 2785})
        draft.rule({400, y, 5400, y + 15});
    for (const int x : {400, 2900, 5385})
        draft.rule({x, 400, x + 15, 2800});
    draft.text({500, 450, 2800, 850}, u"Item", arial);
    draft.text({3000, 450, 5300, 850}, u"Sum", arial);
    draft.text({500, 1000, 2800, 2700}, u"Paper\nBinding\nThread\nLeather", arial);
    draft.text({3000, 1000, 5300, 2700}, u"40\n57\n12\n93", arial);
    const auto scan = scanOf(draft);
    ZoneData table = zone(HM::ZT_TABLE, place);
    table.grid = TableGrid(5000, 2400);
    const std::string words = "Item|Sum|Paper|40|Binding|57|Thread|12|Leather|93";
    EXPECT_EQ(wordsOf(read(jobFor(scan))), words);
    EXPECT_EQ(wordsOf(read(jobFor(scan, {table}))), words);
}

// Neither the print nor the grid has lines, so only the places of the words tell rows and columns.
// The entry of two lines stays one cell, and a missing amount is an empty one: hence the two bars
// before Paint and the one at the end.
TEST(ReadTables, ATableZoneRoundAListHasItsRowsAndColumns) {
    PageDraft draft({7000, 2400});
    const std::u16string rows[][3] = {
        {u"Ropes", u"47.25", u""}, {u"Paint for both\nboats", u"", u"118.50"}, {u"Nets", u"26.40", u""}};
    int top = 400;
    for (const auto& row : rows) {
        for (int column = 0; column < 3; ++column)
            draft.text({500 + 2300 * column, top, 6900, top + 700}, row[column], arial);
        // The entry with two lines is the only one longer than five characters and gets more room;
        // the tops are 400, 850 and 1650.
        top += row[0].size() > 5 ? 800 : 450;
    }
    ZoneData table = zone(HM::ZT_TABLE, RECT{300, 300, 6800, 2200});
    table.grid = TableGrid(6500, 1900);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft), {table}))),
              "Ropes|47.25||Paint for both boats||118.50|Nets|26.40|");
}

// The test of the turned table picks Town by its index and counts on four rows of three cells.
const std::vector<std::vector<std::u16string>> delivery{{u"Item", u"Town", u"Sum"},
                                                        {u"Ropes", u"Halifax", u"47.25"},
                                                        {u"Paint", u"Dublin", u"9.80"},
                                                        {u"Nets", u"Whitby", u"118.50"}};
const std::string deliveryWords = "Item|Town|Sum|Ropes|Halifax|47.25|Paint|Dublin|9.80|Nets|Whitby|118.50";

// Draws no line between rows. The numbers in columns are left edges and must include both sides of
// the frame, the last being the right edge less the thickness of 15, such as 7585 for 7600;
// otherwise the frame stays open or a line juts out.
void drawFrame(PageDraft& draft, const RECT& place, const std::vector<int>& columns) {
    for (const int y : {int(place.top), int(place.bottom) - 15})
        draft.rule({place.left, y, place.right, y + 15});
    for (const int x : columns)
        draft.rule({x, place.top, x + 15, place.bottom});
}

TEST(ReadTables, AFrameWithColumnsHasRowsThoughNoLinePartsThem) {
    PageDraft draft({8000, 3000});
    drawFrame(draft, {400, 400, 7600, 2200}, {400, 3000, 5600, 7585});
    drawList(draft, 500, delivery, {500, 3100, 5700});
    const auto scan = scanOf(draft);
    const NodeRef body = read(jobFor(scan));
    ASSERT_EQ(body->children.size(), 1u);
    EXPECT_EQ(body->children[0]->kind, LayoutKind::Table);
    EXPECT_EQ(wordsOf(body), deliveryWords);
    // Where no tables are looked for it is text, and no drawing.
    const int sid = KernelCopySID(0);
    KernelSetProcessingMode(sid, PROCESSING_SINGLECOLUMN);
    const std::string text = wordsOf(read(ReadingJob(scan, {}, false, sid)));
    EXPECT_NE(text.find("118.50"), std::string::npos) << text;
    KernelFreeSID(sid);
}

TEST(ReadTables, HairlinesDotsAndDashesMakeATable) {
    PageDraft draft({8000, 3000});
    const std::vector<std::vector<std::u16string>> cells{
        {u"Goods", u"Shelf", u"Price"}, {u"Anchor", u"Left", u"118.50"}, {u"Lantern", u"Right", u"27.20"}};
    constexpr int left = 60, top = 60, width = 320, height = 80; // pixels; of each cell
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const int x = (left + column * width) * 1440 / dpi, y = (top + row * height) * 1440 / dpi;
            draft.text({x + 150, y + 150, x + 2200, y + 500}, cells[size_t(row)][size_t(column)], arial);
        }
    // Thickness, dash and gap are in pixels. With a dash of 1 and a gap of 0 the period is 1 and
    // the line unbroken; with 11 and 8 it shows 11 of every 19 pixels.
    const struct {
        const char* name;
        int thickness, dash, gap, grey;
    } borders[] = {
        {"a hairline, of which the black-and-white ink has next to nothing", 1, 1, 0, 215},
        {"dotted", 5, 5, 5, 60},
        {"dashed", 3, 11, 8, 60},
    };
    for (const auto& border : borders) {
        SCOPED_TRACE(border.name);
        const auto scan = painted(*scanOf(draft), [&](int x, int y, int grey) {
            const int right = x - left, down = y - top, period = border.dash + border.gap;
            // Left of the table or above it % gives negative remainders, which would pass for a
            // border: -5 % 320 is -5. At the far side the thickness is added so that the closing
            // line is drawn too, as 960 % 320 is 0 again.
            const bool isInside = right >= 0 && right < 3 * width + border.thickness && down >= 0 &&
                                  down < 3 * height + border.thickness;
            const bool isDrawn =
                isInside && ((right % width < border.thickness && down % period < border.dash) ||
                             (down % height < border.thickness && right % period < border.dash));
            return isDrawn ? border.grey : grey;
        });
        const NodeRef body = read(jobFor(scan));
        ASSERT_EQ(body->children.size(), 1u);
        EXPECT_EQ(body->children[0]->kind, LayoutKind::Table);
        EXPECT_EQ(wordsOf(body), "Goods|Shelf|Price|Anchor|Left|118.50|Lantern|Right|27.20");
    }
}

// A threshold for the whole page, ours or the library's, parts such ground from the paper, not print from
// both.
TEST(ReadTables, RowsOnTintedStripesAreRead) {
    PageDraft draft({8000, 6000});
    std::string all;
    int top = 600;
    for (const char16_t* const row : {u"Anchor Friday", u"Lantern Monday", u"Compass Sunday",
                                      u"Rudder Tuesday", u"Window Thursday", u"Curtain Saturday"}) {
        draft.text({700, top + 100, 7000, top + 500}, row, arial);
        all += (all.empty() ? "" : "|") + platform::toUtf8(row);
        top += 500;
    }
    for (const int tint : {140, 200}) {
        SCOPED_TRACE(tint);
        // On a stripe white becomes the tint and black becomes 30: with 140, 255 gives 30 + 110.
        // Elsewhere grey is raised to at least 30, so the print is equally dark on both grounds.
        const auto scan = painted(*scanOf(draft), [&](int x, int y, int grey) {
            // Division rounds towards zero, so a point at 300, above the first stripe, also gives
            // row 0. The condition below therefore asks for at least 600 as well.
            const int row = (y * 1440 / dpi - 600) / 500;
            const bool isTinted = x > 90 && x < 1000 && y * 1440 / dpi >= 600 && row < 6 && row % 2 == 0;
            return isTinted ? 30 + grey * (tint - 30) / 255 : std::max(grey, 30);
        });
        std::string words = wordsOf(read(jobFor(scan)));
        std::ranges::replace(words, '\t', ' ');
        EXPECT_EQ(words, all);
    }
}

// An en dash, a hyphen and an em dash have no letters beside them to be measured against, yet each
// must come back as the same character. The last bar is for the empty cell.
TEST(ReadTables, ADashThatStandsAloneInACellIsRead) {
    PageDraft draft({7000, 2400});
    draft.table({600, 600, 6600, 1800},
                {{u"Travel", u"–", u"64.20"}, {u"Copies", u"36", u"-"}, {u"Court fee", u"—", u""}}, arial);
    const std::string text = wordsOf(read(jobFor(scanOf(draft))));
    EXPECT_EQ(text, "Travel|–|64.20|Copies|36|-|Court fee|—|");
}

TEST(ReadTables, ADashOfFinePrintIsReadOnASlantingPage) {
    PageDraft draft({7000, 2400});
    draft.table({600, 600, 6600, 1800},
                {{u"Travel", u"–", u"64.20"}, {u"Copies", u"36", u"-"}, {u"Court fee", u"—", u""}},
                {8, false, false, u"Arial"});
    for (const double slant : {0.0, 0.006}) {
        const auto scan = Picture::from(scanOf(draft)->pixels().rotated(slant), dpi, dpi);
        EXPECT_EQ(wordsOf(read(jobFor(scan))), "Travel|–|64.20|Copies|36|-|Court fee|—|") << slant;
    }
}

// No line parts rows here either, but the columns hold sentences that run on. Had they been cut
// into rows, bars would stand within the prose.
TEST(ReadTables, RunningTextInFramedColumnsStaysText) {
    PageDraft draft({9000, 4200});
    drawFrame(draft, {400, 400, 8600, 3700}, {400, 4500, 8585});
    draft.text({550, 500, 4400, 3600}, prose, arial);
    draft.text({4650, 500, 8500, 3600}, prose, arial);
    // The rules have no words.
    const std::string text =
        std::regex_replace(wordsOf(read(jobFor(scanOf(draft)))), std::regex("\\|+"), "|");
    EXPECT_EQ(text, platform::toUtf8(u"|" + prose + u"|" + prose + u"|"));
}

// Across the turned page, 3000 wide, the table lies from 600 to 2600 after one quarter and from
// 400 to 2400 after three; the zone from 300 to 2700 takes in both.
TEST(ReadTables, ATableOnItsSideIsReadTheWayItStands) {
    PageDraft draft({8000, 3000});
    draft.table({400, 400, 7600, 2400}, delivery, arial);
    const auto scan = scanOf(draft);
    const std::pair<int, int> turns[] = {{1, LLE_DIRECTION_DOWNWARDS}, {3, LLE_DIRECTION_UPWARDS}};
    for (const auto& [quarters, direction] : turns) {
        const auto turned = scan->turned(quarters, false);
        ZoneData drawn = zone(HM::ZT_TABLE, RECT{300, 300, 2700, 7700});
        drawn.grid = TableGrid(2400, 7400);
        for (const auto& zones : {std::vector<ZoneData>(), std::vector{drawn}}) {
            const NodeRef table = read(jobFor(turned, zones))->children.at(0);
            ASSERT_EQ(table->children.size(), 12u);
            // The first row is a column of the page.
            const NodeRef town = table->children[quarters == 1 ? 7 : 4];
            EXPECT_EQ(wordsOf(town), "Town");
            EXPECT_EQ(town->direction, direction);
        }
    }
}

TEST(ReadTables, AHeadingThatStandsOnEndIsReadInItsCell) {
    PageDraft table({5000, 4000}), heading({1500, 400});
    drawFrame(table, {400, 400, 4000, 2200}, {400, 3000, 3985});
    drawFrame(table, {400, 2200, 4000, 2800}, {400, 3000, 3985});
    table.text({500, 2350, 2900, 2700}, u"Whitby", arial);
    table.text({3300, 2350, 3900, 2700}, u"12", arial);
    heading.text({50, 50, 1450, 350}, u"Swimming", arial);
    const Pixels turned = scanOf(heading)->pixels().turned(3, false);
    // Pasting takes pixels. In twips the turned heading is 400 by 1500 and covers 3250 to 3650 by
    // 550 to 2050, clear of the lines round its cell.
    const Pixels page = scanOf(table)->pixels().with(turned, {3250 * dpi / 1440, 550 * dpi / 1440});
    const NodeRef body = read(jobFor(Picture::from(page, dpi, dpi)));
    ASSERT_EQ(wordsOf(body), "|Swimming|Whitby|12");
    EXPECT_EQ(body->children[0]->children[1]->direction, LLE_DIRECTION_UPWARDS);
}

TEST(ReadTables, AListWithoutLinesIsATableInTheLayoutsForTables) {
    PageDraft draft({9000, 5000});
    draft.text({500, 500, 8800, 900}, u"Payments in the month of November", arial);
    drawList(draft, 1500,
             {{u"Date", u"Payee", u"Out", u"In"},
              {u"3 Nov", u"Bakery", u"47.25", u""},
              {u"5 Nov", u"Salary", u"", u"980.00"},
              {u"", u"Harbour", u"26.40", u""},
              {u"12 Nov", u"Refund", u"", u"118.50"}},
             {500, 2200, 5200, 7400});
    const auto scan = scanOf(draft);
    const auto wordsIn = [&](int mode) {
        const int sid = KernelCopySID(0);
        KernelSetProcessingMode(sid, mode);
        const std::string words = wordsOf(read(ReadingJob(scan, {}, false, sid)));
        KernelFreeSID(sid);
        return words;
    };
    const std::string title = "Payments in the month of November|",
                      rows = "Date|Payee|Out|In|3 Nov|Bakery|47.25||5 Nov|Salary||980.00||Harbour|26.40||"
                             "12 Nov|Refund||118.50";
    EXPECT_EQ(wordsIn(PROCESSING_TABLE), title + rows);
    // The title covers two of the four columns, so two empty cells follow it before Date.
    EXPECT_EQ(wordsIn(PROCESSING_SPREADSHEET), title + "||" + rows)
        << "a row with a wide cell and two others";
    // Elsewhere a column that a row skips has its tab.
    const std::string text = wordsIn(PROCESSING_SINGLECOLUMN);
    // Salary has nothing under Out, hence two tabs before its amount; the row of Harbour has no
    // date, hence the tab in front.
    EXPECT_NE(text.find("Salary\t\t980.00|\tHarbour\t26.40"), std::string::npos) << text;
}

} // namespace
