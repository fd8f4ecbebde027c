// The lines that are found when somebody draws a table zone around a list or a table.
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/FindZones.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

namespace {

using store::TableGrid;
using enum TableGrid::Direction;

constexpr int dpi = 150;
constexpr PageDraft::Look arial{10, false, false, u"Arial"};
constexpr int lineHeight = 240;
// Left edges in twips, indexed by a cell's place in its row without a check, so a row must not
// have more than four cells.
const std::vector<int> columns{400, 1500, 4600, 5900};
const RECT around{300, 300, 7200, 3900};

// Wrapped text has its lines parted by '\n'.
std::shared_ptr<store::Picture> scanOf(const std::vector<std::vector<std::u16string>>& rows, double slant = 0,
                                       const PageDraft::Look& look = arial) {
    PageDraft draft({7500, 4200});
    int top = 400;
    for (const auto& row : rows) {
        // The cell with the most lines sets the height of its row. Lines within a cell are 240
        // twips apart, but a new row starts 120 further down, so one-line rows begin at 400, 760,
        // 1120 and so on. This wider step is what parts rows from wrapped lines.
        LONG lines = 1;
        for (size_t i = 0; i < row.size(); ++i) {
            lines = std::max(lines, LONG(1 + std::ranges::count(row[i], u'\n')));
            // Each box reaches to 7400 whatever its column, so a long text runs on across the
            // columns to its right instead of being wrapped at the next one.
            draft.text({columns[i], top, 7400, top + lines * lineHeight}, row[i], look);
        }
        top += int(lines) * lineHeight + 120;
    }
    std::shared_ptr<store::Picture> picture;
    KernelComposePage(*draft.finish(), dpi, picture);
    return store::Picture::from(picture->pixels().rotated(slant), dpi, dpi);
}

// The grid is taken by value because the search writes into it, so the caller's grid stays as it
// was and can be compared with the result.
TableGrid linesIn(store::Picture& picture, const RECT& zone, TableGrid grid) {
    KernelFindTableLines(picture, zone, grid);
    return grid;
}
TableGrid linesIn(store::Picture& picture, const RECT& zone) {
    // The blank grid has the size of the zone, and its positions count from the zone's corner, not
    // from the page's.
    return linesIn(picture, zone, {int(zone.right - zone.left), int(zone.bottom - zone.top)});
}

// Below the head each row leaves one of the two amounts empty, so the last two columns show only
// when several rows are looked at together.
const std::vector<std::vector<std::u16string>> statement{
    {u"Date", u"Text", u"Debit", u"Credit"}, {u"2 May", u"Ropes and fenders", u"118.50", u""},
    {u"3 May", u"Tea", u"", u"9.80"},        {u"7 May", u"Paint for two boats", u"47.25", u""},
    {u"8 May", u"Nets", u"", u"1,047.25"},   {u"9 May", u"Lamp oil", u"26.40", u""}};

TEST(TableZone, TheGapsOfAListAreItsLines) {
    auto withoutDates = statement, wrapped = statement, withHeading = statement, tallHead = statement;
    withoutDates[2][0] = withoutDates[4][0] = u"";
    // The second line of a wrapped text has nothing beside it in the other columns and must not
    // become a row of its own.
    wrapped[1][1] = u"Ropes and fenders for\nboth of the boats";
    wrapped[3][1] = u"Paint for two boats, the\nlarger one in white";
    // This row has a single cell whose text runs on over the places of its neighbours. The lines
    // between columns must still be found from the other rows.
    withHeading[3] = {u"What was bought for the boats in the harbour of the town"};
    // Here all four cells have a second line, so empty neighbours give no hint, and only the
    // closer spacing keeps the head in one row.
    tallHead[0] = {u"Day of\npayment", u"What was\nbought", u"Amount\npaid", u"Amount\nreceived"};
    const struct {
        const char* name;
        std::shared_ptr<store::Picture> picture;
        size_t cells;
    } cases[] = {{"as it is", scanOf(statement), 24},
                 {"slanting", scanOf(statement, 0.025), 24},
                 {"with days that are not repeated", scanOf(withoutDates), 24},
                 {"with wrapped text", scanOf(wrapped), 24},
                 {"with a head of two lines", scanOf(tallHead), 24},
                 {"with a heading that runs through two columns", scanOf(withHeading), 22}};
    for (const auto& [name, picture, cells] : cases) {
        const TableGrid grid = linesIn(*picture, around);
        EXPECT_EQ(grid.count(Rows), 6) << name;
        EXPECT_EQ(grid.count(Columns), 4) << name;
        // Six rows of four make 24 cells. Under the long heading some of them are merged, which
        // takes two away and leaves 22, while the counts of rows and columns stay the same.
        EXPECT_EQ(grid.cells().size(), cells) << name;
    }
    // Four lines of running text in one cell have neither a wider gap between them nor a gap that
    // goes down through them, so the zone must stay undivided.
    const auto prose =
        scanOf({{u"Whoever wants to know which captains brought salt or\nherring only has to turn "
                 u"the leaves of the book. In\nwinter the entries grow short, for the ice kept\n"
                 u"most of the ships away."}});
    EXPECT_FALSE(linesIn(*prose, around).hasInnerLines());
}

TEST(TableZone, LinesThatSomebodyDrewStayAndTheOthersAreAdded) {
    const auto picture = scanOf(statement);
    const TableGrid blank(around.right - around.left, around.bottom - around.top);
    TableGrid drawn = blank;
    // On the page these lie at 1300 and 4500, left of the second and third columns. The line
    // before the fourth is left out on purpose: since columns were drawn, it must not be added.
    for (const int line : {1000, 4200})
        drawn.insert(Columns, line, {0, 0});
    const TableGrid withRows = linesIn(*picture, around, drawn);
    EXPECT_EQ(withRows.lines(Columns), drawn.lines(Columns));
    EXPECT_EQ(withRows.count(Rows), 6);

    drawn = blank;
    // The line lies at 660 on the page, between the first row, which ends at 640, and the second,
    // which starts at 760. The other rows stay undivided.
    drawn.insert(Rows, 360, {0, 0});
    const TableGrid withColumns = linesIn(*picture, around, drawn);
    EXPECT_EQ(withColumns.lines(Rows), drawn.lines(Rows));
    EXPECT_EQ(withColumns.count(Columns), 4);
    // With lines in both directions there is nothing left to add, so a second search must change
    // nothing.
    EXPECT_EQ(linesIn(*picture, around, withColumns), withColumns);
}

TEST(TableZone, ACaptionThatTheZoneCutsLeavesTheHeaderAlone) {
    PageDraft draft({6000, 2400});
    draft.text({500, 360, 5400, 600}, u"gypsy jeeps going up", arial);
    const RECT frame{400, 600, 5400, 1500};
    draft.table(frame,
                {{u"Item", u"Colour", u"Price"}, {u"Paper", u"white", u"40"}, {u"Ink", u"black", u"57"}},
                arial);
    std::shared_ptr<store::Picture> picture;
    KernelComposePage(*draft.finish(), 300, picture);
    // The zone's upper edge moves in nine steps from the middle of the caption down to the frame,
    // so that it cuts the letters at different heights, with their descenders the last to go.
    for (int top = 480; top <= 600; top += 15) {
        const TableGrid grid = linesIn(*picture, {300, top, 5500, 1600});
        // A point 150 twips below the frame's upper edge, counted from the zone: 270 when the zone
        // starts at 480, and 150 when it starts at 600.
        const int header = frame.top + 150 - top;
        EXPECT_EQ(std::ranges::count_if(grid.cells(),
                                        [&](const TableGrid::Cell& cell) {
                                            // The last row of a cell is included in it, so its
                                            // lower edge is the position after that. Whatever
                                            // becomes of the caption's remains, three cells must
                                            // cover the header's height.
                                            return grid.position(Rows, cell.rows.first) <= header &&
                                                   grid.position(Rows, cell.rows.last + 1) > header;
                                        }),
                  3)
            << top;
    }
}

} // namespace
