/*
 * Checks how a page's ink is divided into rectangular parts, and which of them pass for text,
 * lists or boxes. The pages are drafts turned into scans, bars that Layout draws from a seed, or
 * stored pictures. Their ink goes to partsOf, and several tests then take the single pieces of ink
 * from blobsOf and ask in which parts each one lies. The seeds are fixed, so each run sees the
 * same pages.
 */
#include "toolkit/kernel/reading/sides/SideBySide.h"

#include "platform/core/Text.h"
#include "tests/Fixture.h"
#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/reading/ink/Cutout.h"
#include "toolkit/kernel/reading/sides/SheetLines.h"
#include "toolkit/store/PictureFile.h"

#include <random>

namespace {

using namespace scans;
using namespace reading;

// What lies in no part isn't read, and what lies in two is cut.
TEST(SideBySide, EachPieceOfInkLiesInOnePart) {
    constexpr PageDraft::Look large{44, true, false, u"Arial"};
    const std::u16string title = u"INVOICE";
    const std::pair<POINT, std::u16string> cases[] = {
        {{800, 300}, title},   // above the address and the data beside it
        {{6400, 1050}, title}, // level with the address, above the data
        {{800, 3500}, title},  // below both
        {{800, 3900}, u"–"},
    };
    for (const auto& [place, text] : cases) {
        PageDraft draft({12000, 6400});
        draft.text({place.x, place.y, 11900, place.y + 1100}, text, large);
        int top = 1500;
        drawLines(draft, 800, top,
                  {u"Weir Bakery", u"Mr Hal Pelham", u"Harbour Street 12 / Flat 3", u"Northfield 80224",
                   u"United Kingdom"});
        top = 2200; // half a line apart
        // The address has lines at 1500, 1780, 2060 and 2340, so 2200 falls midway between two of
        // them and the lines on the two sides are not level.
        drawLines(draft, 6400, top, {u"Customer 30204", u"Invoice 71105", u"Date 3 May 2027", u"Page 1"});
        const Cutout sheet(*scanOf(draft));
        const std::vector<Part> parts = partsOf(sheet.ink, sheet.dpi);
        // Asked first, because a single part around the whole page would meet the count below
        // without showing anything.
        EXPECT_GT(parts.size(), 1u) << place.y;
        for (const RECT& piece : blobsOf(sheet.ink))
            EXPECT_EQ(std::ranges::count_if(parts,
                                            [&](const Part& part) {
                                                // A piece lies whole in a part if the area they
                                                // share is the piece's own. One that is cut in two
                                                // matches neither half and counts 0, and one in two
                                                // overlapping parts counts 2.
                                                return areaOf(common(part.place, piece)) == areaOf(piece);
                                            }),
                      1)
                << place.x << " " << place.y << " at " << piece.left << " " << piece.top;
    }
}

// Then the largest pieces pass for a title that reaches to the end of its lines.
TEST(SideBySide, AScreenedPageIsPartedThoughItsLettersFallApart) {
    PageDraft draft({12000, 5000});
    int top = 400;
    for (int i = 0; i < 6; ++i)
        drawLines(draft, 400, top, paragraph);
    const Cutout sheet(
        *painted(*scanOf(draft), [](int x, int y, int grey) { return (x + y) % 4 == 3 ? grey : 255; }));
    EXPECT_FALSE(partsOf(sheet.ink, sheet.dpi).empty());
}

// Lines of letters with their dots and commas, drawn as bars.
class Layout {
public:
    // The seed alone decides what is drawn, so a page that fails can be drawn again from the seed
    // in the message.
    explicit Layout(unsigned seed) : random(seed), grey(size_t(width) * height, 255) {}

    void fillWithAnything() {
        constexpr void (Layout::*sections[])() = {&Layout::addresses, &Layout::title, &Layout::notes,
                                                  &Layout::list,      &Layout::box,   &Layout::dash};
        // Each section draws from `top` and moves it on by its own height. The 800 left free at
        // the foot hold the tallest one, four notes of five lines: 4 * (5 * 34 + 20) = 760. This
        // matters because fill() doesn't check where it writes.
        for (top = 60; top < height - 800; top += 20 + any(50)) {
            const auto add = sections[any(std::size(sections))];
            (this->*add)();
        }
    }
    // Justified, in paragraphs.
    void fillWithTwoColumns() {
        for (const int from : {left, left + 700})
            for (int y = 200 + any(pitch); y < height - 1000; y += pitch / 2)
                for (int rest = 1 + any(4); rest > 0; --rest, y += pitch)
                    line(from, from + (rest > 1 ? 660 : 160 + any(500)), y, 14, rest > 1);
    }
    // Justified, with few words to a line, between which stands as much white as between the columns.
    void fillWithNarrowColumns() {
        // Gives five columns, from 120 to 1240, each 240 wide with 40 pixels of white before the
        // next.
        for (int from = left; from < right; from += 280)
            for (int y = 200 + any(pitch); y < 1300; y += pitch)
                justifiedLine(from, from + 240, y);
    }
    // Of running text, beside the upper part of two texts. Returns its place.
    RECT fillWithColumnAboveTexts() {
        lines(left, 400, 1000, 24, 100);
        // Begins 25 pixels below its neighbour, which is less than a line, so that the rows of the
        // two texts are not level. Both go on far below the end of the column to their right.
        lines(480, 860, 1000 + pitch * 3 / 4, 24, 100);
        for (int y = 200; y < 1300; y += pitch)
            line(940, right, y, 14, true);
        // Leaves a little room around the ink: the highest dot may begin at 200 - 4 - 5 = 191, and
        // the last line, at 1288, ends at 1302.
        return {940, 190, right, 1310};
    }
    // The list below parts the page. Returns where the lines begin.
    int fillWithTitleBesideLines() {
        line(left, 500, 200, 70);
        lines(1000, right, 180, 3);
        // The loop has no step of its own, since list() moves `top` below the rows it has drawn.
        for (top = 500; top < 1000;)
            list();
        return 1000;
    }
    Pixels ink() const { return Pixels::fromRows(grey.data(), {width, height}, 8, width).inDepth(1); }

private:
    static constexpr int width = 1600, height = 2600, left = 120, right = 1480, pitch = 34;

    int any(size_t count) { return int(random() % count); }
    // Right and bottom are exclusive. Nothing is clipped, so callers must keep to the sheet.
    void fill(const RECT& place) {
        for (LONG y = place.top; y < place.bottom; ++y)
            std::fill_n(grey.begin() + y * width + place.left, widthOf(place), uint8_t(0));
    }
    void line(int from, int to, int y, int size = 14, bool isFull = false) {
        int x = from;
        // After five letters in six comes a narrow gap, and after the sixth a blank between words:
        // 3 or 14 pixels at size 14, where letters are 7 to 13 wide. One letter in three is tall.
        // The condition leaves room for the widest letter, so none crosses `to`.
        for (; x + size < to; x += any(6) ? size / 4 : size) {
            const int letter = size / 2 + any(size_t(size) / 2), rise = any(3) ? 0 : size / 3;
            fill({x, y - rise, x + letter, y + size});
            if (any(8) == 0)
                fill({x + 1, y - rise - 5, x + 4, y - rise - 2});
            x += letter;
        }
        if (isFull)
            fill({x, y, to, y + size});
    }
    void justifiedLine(int from, int to, int y) {
        constexpr int letter = 10, blank = 8;
        const auto anyWord = [&] { return letter * (2 + any(9)); };
        std::vector<int> words;
        int room = to - from;
        // Takes words of 20 to 100 pixels until one no longer fits. Each also uses up a blank,
        // even the last, so `room` may end as low as -8.
        for (int word = anyWord(); word <= room; word = anyWord()) {
            words.push_back(word);
            room -= word + blank;
        }
        const bool endsParagraph = any(6) == 0;
        // Adding the blank counted after the last word gives the white that is left, which is
        // shared out among the gaps. Words of 80 and 60 in a width of 240 leave 84 + 8 = 92, so
        // the one gap grows from 8 to 100 and the line ends at 240 again. A single word has no
        // gap, and the test for it also avoids a division by zero.
        const int wider = endsParagraph || words.size() < 2 ? 0 : (room + blank) / int(words.size() - 1);
        for (int x = from; const int word : words) {
            // Moves x itself to the end of the word. Each bar is 2 pixels narrower than its step,
            // which keeps the letters apart.
            for (const int end = x + word; x < end; x += letter)
                fill({x, y - (any(3) ? 0 : 5), x + letter - 2, y + 14});
            x += blank + wider;
        }
    }
    void lines(int from, int to, int y, int count, int shorter = 300) {
        // Each line ends up to `shorter` - 1 pixels before `to`. `shorter` must not be 0, as any()
        // divides by it.
        for (int i = 0; i < count; ++i)
            line(from, to - any(size_t(shorter)), y + i * pitch);
    }

    void addresses() {
        lines(left, 600, top, 5);
        // Shifted down by less than a line, so its rows are level with the address only by chance.
        // The lowest ends at most 33 + 5 * 34 + 14 = 217 below `top`, within the 272 that the
        // section takes.
        lines(900 + any(200), right, top + any(pitch), 3 + any(4));
        top += 8 * pitch;
    }
    void title() {
        // The 40 pixels above are for what rises over the line: at size 89 a tall letter takes 29
        // and its dot 5 more.
        line(left + any(500), right - any(300), top + 40, 60 + any(30));
        top += 150;
    }
    void notes() {
        for (int item = 0; item < 4; ++item) {
            const int count = 2 + any(4);
            // A note of one or two lines begins level with a text of two to five, with a strip of
            // at least 70 pixels between them.
            lines(left, 330, top, 1 + any(2), 60);
            lines(400, right, top, count, 40);
            top += count * pitch + 20;
        }
    }
    void list() {
        for (const int end = top + (5 + any(6)) * pitch; top < end; top += pitch) {
            line(left, 700 - any(300), top);
            // The entries at the right are 60 to 119 pixels wide and end near one edge, while the
            // names before them end anywhere from 401 to 700. The white between them therefore
            // differs from row to row.
            line(right - 60 - any(60), right, top);
        }
    }
    void box() {
        lines(left, right, top, 3, 20);
        lines(left, 900, top + 3 * pitch, 7, 20);
        // No frame is drawn. The block is held in by the text to its left and by the full lines
        // above and below it, and its lines stand 10 pixels higher than the rows beside them.
        lines(1000, right - 60, top + 4 * pitch - 10, 5, 60);
        lines(left, right, top + 10 * pitch, 3, 20);
        top += 13 * pitch;
    }
    void dash() {
        fill({left, top, left + 14, top + 2});
        top += pitch;
    }

    std::minstd_rand random;
    std::vector<uint8_t> grey;
    // Where the next section begins. The sections share it, and each must leave it below its own
    // ink, or the next would draw over it.
    int top = 0;
};

// What lies in a box is read there, whatever it lies in besides.
bool liesInOnePart(const RECT& piece, const std::vector<Part>& parts) {
    int whole = 0, cut = 0;
    for (const Part& part : parts) {
        const int64_t shared = areaOf(common(part.place, piece));
        // A box decides as soon as the piece touches it: lying wholly inside is enough and being
        // cut by its edge is a failure, whatever was counted for earlier parts.
        if (part.kind == Part::Kind::Box && shared > 0)
            return shared == areaOf(piece);
        whole += shared == areaOf(piece);
        cut += shared > 0 && shared < areaOf(piece);
    }
    // Both counts are needed: a piece may lie whole in one part while another part still cuts
    // through it.
    return whole == 1 && cut == 0;
}

TEST(SideBySide, NothingIsCutOrLostOnAnyPage) {
    size_t parted = 0;
    for (unsigned seed = 1; seed <= 30; ++seed) {
        Layout layout(seed);
        layout.fillWithAnything();
        const Pixels ink = layout.ink();
        const std::vector<Part> parts = partsOf(ink, dpi);
        parted += parts.size() > 1;
        for (const RECT& piece : blobsOf(ink))
            ASSERT_TRUE(liesInOnePart(piece, parts)) << seed << " at " << piece.left << " " << piece.top;
    }
    // Pages left in one part pass the loop above without effort, so more than 20 of the 30 must
    // really have been divided.
    EXPECT_GT(parted, 20u);
}

// The short lines in one of them leave white strips beside the one between the columns.
TEST(SideBySide, ColumnsOfRunningTextAreLeftToPageAnalysis) {
    for (unsigned seed = 1; seed <= 50; ++seed) {
        Layout layout(seed);
        layout.fillWithTwoColumns();
        // One part means that the page was left whole, although the white between the columns runs
        // down all of it.
        EXPECT_EQ(partsOf(layout.ink(), dpi).size(), 1u) << seed;
    }
}

// Wide blanks cut their lines, which then seem to be the entries of a list.
TEST(SideBySide, NarrowJustifiedColumnsAreNoList) {
    for (unsigned seed = 1; seed <= 5; ++seed) {
        Layout layout(seed);
        layout.fillWithNarrowColumns();
        for (const Part& part : partsOf(layout.ink(), dpi))
            EXPECT_EQ(part.kind, Part::Kind::Text) << seed;
    }
}

TEST(SideBySide, AColumnIsNotCutWhereOtherTextsBegin) {
    for (unsigned seed = 1; seed <= 10; ++seed) {
        Layout layout(seed);
        const RECT column = layout.fillWithColumnAboveTexts();
        const std::vector<Part> parts = partsOf(layout.ink(), dpi);
        EXPECT_GT(parts.size(), 1u) << seed;
        // Counts the parts that touch the column at all. If only one does, no cut runs through it,
        // neither across nor down.
        EXPECT_EQ(std::ranges::count_if(
                      parts, [&](const Part& part) { return areaOf(common(part.place, column)) > 0; }),
                  1)
            << seed;
    }
}

TEST(SideBySide, ATitleIsReadApartFromTheSmallLinesBesideIt) {
    Layout layout(1);
    const int lines = layout.fillWithTitleBesideLines();
    const std::vector<Part> parts = partsOf(layout.ink(), dpi);
    ASSERT_GT(parts.size(), 2u);
    // The first part must be the title and end before the small lines. The second begins exactly
    // where it ends, so no strip between them goes unread.
    EXPECT_LE(parts[0].place.right, lines);
    EXPECT_EQ(parts[1].place.left, parts[0].place.right);
}

Cutout sheetOf(const PageDraft& draft) { return Cutout(*scanOf(draft)); }

void expectOneList(const PageDraft& draft, const char* what) {
    const Cutout sheet = sheetOf(draft);
    const std::vector<Part> parts = partsOf(sheet.ink, sheet.dpi);
    EXPECT_TRUE(std::ranges::any_of(parts, [](const Part& part) {
        return part.kind == Part::Kind::List || part.kind == Part::Kind::Entries;
    })) << what;
    // Only the left edge is used. The lists begin at 800, so 900 lies inside their first column,
    // and each piece is asked to share a part with that column. A list cut between its columns
    // fails here.
    const LONG names = sheet.fromPage(RECT{900, 0, 1000, 100}).left;
    for (const RECT& piece : blobsOf(sheet.ink))
        EXPECT_TRUE(areInOnePart(parts, piece, names)) << what << ": " << piece.left << " " << piece.top;
}

// In a typewriter face they are as wide as the strip beside a note.
TEST(SideBySide, BlanksBelowEachOtherPartNoText) {
    PageDraft draft({12000, 4000});
    int top = 800;
    for (const std::u16string line :
         {u"Ruth Kaiser has replaced the brush in June. We still need 22 pieces (No. 22), or",
          u"more of them, at 571.72 each. Our neighbour has painted the small water",
          u"tap. At ten past five one customer has given the heavy door handle back. Ilsa",
          u"Richter has complained about the small toolbox on Sunday."}) {
        draft.text({900, top, 11900, top + 300}, line, {10, true, false, u"Courier New"});
        top += 240;
    }
    const Cutout sheet(*scanOf(draft));
    EXPECT_EQ(partsOf(sheet.ink, sheet.dpi).size(), 1u);
}

TEST(SideBySide, RowsStayRows) {
    struct List {
        const char* what;
        std::vector<int> columns;
        std::vector<std::vector<std::u16string>> rows;
    };
    const List lists[] = {
        {"the upper ring of a percent sign is as tall as a small letter, but stands on nothing",
         {800, 5200, 8600},
         {{u"Income tax", u"14.1 %", u"412.10"},
          {u"Pension", u"9.3 %", u"271.80"},
          {u"Insurance", u"7.3 %", u"213.35"},
          {u"Union", u"1.2 %", u"35.07"},
          {u"Church", u"0.9 %", u"26.30"},
          {u"Savings", u"5.6 %", u"163.66"}}},
        {"stars end above the line",
         {800, 4200, 5000, 8600},
         {{u"Thyroid", u"0.8 *", u"units", u"0.4–4.0"},
          {u"Iron", u"182 *", u"grams", u"60–160"},
          {u"Glucose", u"5.9 *", u"grams", u"70–99"},
          {u"Sodium", u"170 *", u"moles", u"135–145"},
          {u"Calcium", u"3.1 *", u"moles", u"2.1–2.6"},
          {u"Protein", u"5.5 *", u"grams", u"0.0–5.0"}}},
        {"numbers that nothing else has told from the text",
         {800, 1700},
         {{u"4)", u"Cushion and spare fire alarm"},
          {u"8)", u"Miles Fletcher is looking for the notebook"},
          {u"9)", u"The caretaker has ordered a toolbox"},
          {u"11)", u"Helen Osborne"},
          {u"15)", u"The manager will replace the steel bracket"},
          {u"19)", u"Drill bit"}}},
        {"long entries that end where the next has no room are no paragraph",
         {800, 3200},
         {{u"2017–2020", u"Marlowe Garden Centre and Plumbing, Whitby"},
          {u"2014–2017", u"Vance and Underwood Joinery, Stirling"},
          {u"2011–2014", u"Underwood Cycles and Lighting, Norwich"},
          {u"2008–2011", u"Whitlock Dental Practice, Hexham upon Tyne"},
          {u"2005–2008", u"Dover Printers and Sons, Lincoln and York"}}},
    };
    // `what` names the trait that sets a list apart and goes into the message, so a failure tells
    // which one broke.
    for (const auto& [what, columns, rows] : lists) {
        PageDraft draft({12000, 6400});
        drawList(draft, 1500, rows, columns);
        expectOneList(draft, what);
    }
}

// As in faces with small figures, where 3, 4, 5, 7 and 9 do.
TEST(SideBySide, NumbersThatHangBelowTheLineBelongToTheirRow) {
    const std::u16string names[] = {u"Picture frame", u"Vase",     u"Oil filter", u"Mirror", u"Glass jar",
                                    u"Kettle",        u"Umbrella", u"Toolbox",    u"Radio"};
    PageDraft draft({12000, 6400});
    int top = 1500;
    for (char16_t number = u'1'; const std::u16string& name : names) {
        // Looks at the number before the ++ in the next statement moves it on. The nine names use
        // up exactly the figures 1 to 9.
        const int below = std::u16string_view(u"34579").find(number) == std::u16string_view::npos ? 0 : 60;
        draft.text({800, top + below, 1200, top + below + 300}, {number++}, arial);
        draft.text({1500, top, 6000, top + 300}, name, arial);
        draft.text({8600, top, 11800, top + 300}, u"61.08", arial);
        top += 320;
    }
    expectOneList(draft, "hanging");
}

// The head of an invoice, whose rows below are level with each other.
TEST(SideBySide, ATitleBesideTheSenderIsReadApartOnAnyPage) {
    PageDraft draft({12000, 9000});
    draft.text({8000, 750, 11900, 1700}, u"Invoice", {30, false, false, u"Arial"});
    int top = 700;
    drawLines(draft, 800, top, {u"Weir Bakery Ltd", u"28 Harbour Street", u"Northfield 80224"});
    top = 2200;
    drawLines(draft, 800, top, {u"Mr Hal Pelham", u"7 Mill Lane", u"Southend 20114"});
    top = 2200;
    drawLines(draft, 8000, top, {u"Number: 69311", u"Date: 8 August 2027"});
    const Cutout sheet = sheetOf(draft);
    const std::vector<Part> parts = partsOf(sheet.ink, sheet.dpi);
    // The sender comes first, the title to its right second, and all that stands below third. The
    // last stays one part, since both of its blocks begin at 2200 and their rows are level.
    ASSERT_EQ(parts.size(), 3u);
    EXPECT_EQ(parts[0].place.right, parts[1].place.left);
    EXPECT_EQ(parts[0].place.bottom, parts[2].place.top);
}

// The gap is as narrow as one may be, and the page slants a little.
TEST(SideBySide, AListWhoseColumnsLeanStaysWhole) {
    constexpr int rows = 12, pitch = 34, letter = 14, gap = 3 * letter / 2;
    std::vector<RECT> ink;
    const auto word = [&](int left, int row, int letters) {
        // The whole division moves a row to the right only from row 8 on, by one pixel. The result
        // takes that shift off again, so that the next word, which adds it itself, isn't moved
        // twice.
        for (int x = left + row / 8, y = 100 + pitch * row; letters-- > 0; x += 10)
            ink.push_back({x, y, x + 8, y + letter});
        return ink.back().right - row / 8;
    };
    for (int row = 0; row < rows; ++row)
        word(word(100, row, 5) + gap, row, 12 + 4 * (row % 3));
    // At one bit a pixel, the 800 pixels of a row take 100 bytes.
    const std::vector<uint8_t> white(size_t(100) * 600);
    const std::vector<Part> parts =
        partsOf(Pixels::fromRows(white.data(), {800, 600}, 1, 100).blackened(ink), dpi);
    EXPECT_TRUE(std::ranges::any_of(parts, [&](const Part& part) {
        // The list must reach from the first row, at 100, to the foot of the last, at 100 + 11 *
        // 34 + 14 = 488. A list broken off half way doesn't count.
        return part.kind == Part::Kind::List && part.place.top <= 100 &&
               part.place.bottom >= ink.back().bottom;
    }));
}

// Its blanks are as wide as the white between columns.
TEST(SideBySide, ATitleAboveTwoListsIsNotCut) {
    for (const int size : {24, 34}) {
        PageDraft draft({12000, 9000});
        draft.text({3100, 400, 11900, 1500}, u"Lists of prices", {size, false, false, u"Arial"});
        // Scanned before the lists are added, so that its pieces are the letters of the title
        // alone. Their places hold for the full sheet too, as the draft is the same.
        const Cutout title = sheetOf(draft);
        for (const int left : {800, 6000})
            for (int i = 0; i < 12; ++i) {
                // The two lists have different distances between rows, so their rows soon stop
                // being level and no row runs across both.
                const int top = 1700 + i * (left == 800 ? 290 : 370);
                draft.text({left, top, left + 2400, top + 300}, i % 2 ? u"Bicycle bell" : u"Lamp", arial);
                draft.text({left + 2600, top, left + 3600, top + 300}, u"58.50", arial);
            }
        const Cutout sheet = sheetOf(draft);
        const std::vector<Part> parts = partsOf(sheet.ink, sheet.dpi);
        EXPECT_GT(parts.size(), 2u) << size;
        const std::vector<RECT> letters = blobsOf(title.ink);
        for (const RECT& letter : letters)
            EXPECT_TRUE(areInOnePart(parts, letter, letters[0].left)) << size << " at " << letter.left;
    }
}

// Some of its lines are level with rows by chance.
TEST(SideBySide, AListTakesInNoTextBesideIt) {
    PageDraft draft({12000, 9000});
    int top = 1200;
    drawLines(draft, 600, top,
              {u"Peter Jarvis", u"Bridge Street 132", u"Durham", u"0967 248 652", u"Born in 1984", u"Skills",
               u"Power cable", u"Notebook", u"Paper roll", u"Toolbox", u"Cushion", u"Lamp"});
    const std::vector<std::vector<std::u16string>> rows{{u"2020–2023", u"Lincoln Bakery, York"},
                                                        {u"2017–2020", u"Marlowe Garden Centre, Whitby"},
                                                        {u"2014–2017", u"Crane Plumbing, Lincoln"},
                                                        {u"2011–2014", u"Vance Joinery, Truro"},
                                                        {u"2008–2011", u"Dover Printers, Ilkley"}};
    // The rows are 520 apart and the lines at the left 280. They meet now and then: both have one
    // at 3160.
    for (top = 1600; const auto& row : rows) {
        draft.text({4200, top, 5800, top + 300}, row[0], arial);
        draft.text({6200, top, 11800, top + 300}, row[1], arial);
        top += 520;
    }
    const Cutout sheet = sheetOf(draft);
    const LONG between = sheet.fromPage(RECT{3900, 0, 4000, 100}).left;
    const std::vector<Part> parts = partsOf(sheet.ink, sheet.dpi);
    ASSERT_GT(parts.size(), 1u);
    // A part may reach over the middle of the gap by half an inch, which is sheet.dpi / 2 pixels,
    // but none may hold ink from both sides.
    for (const Part& part : parts)
        EXPECT_TRUE(part.place.right <= between + sheet.dpi / 2 || part.place.left >= between - sheet.dpi / 2)
            << part.place.left << " to " << part.place.right;
}

// Their rows don't share lines, so that reading across would mix them. The title stands in the gap between.
TEST(SideBySide, PriceListsBesideEachOtherAreReadOneByOne) {
    PageDraft draft({12000, 8000});
    draft.text({4700, 400, 11000, 1200}, u"Price list", {26, true, false, u"Arial"});
    const struct {
        int left, top, pitch, entries;
    } lists[] = {{700, 1500, 420, 14}, {4700, 1420, 490, 9}, {8700, 1560, 370, 13}};
    // Each list has its own start and its own distance between entries, so hardly any of their
    // lines are level.
    for (const auto& [left, top, pitch, entries] : lists)
        for (int i = 0; i < entries; ++i) {
            const int line = top + i * pitch;
            draft.text({left, line, left + 1800, line + 300}, i % 3 ? u"Ladder" : u"Light bulb", arial);
            draft.text({left + 2000, line, left + 2900, line + 300}, i % 2 ? u"12.50" : u"47.93", arial);
        }
    const Cutout sheet = sheetOf(draft);
    const std::vector<Part> parts = partsOf(sheet.ink, sheet.dpi);
    // The title and the three lists, which must follow in order from left to right.
    ASSERT_EQ(parts.size(), 4u);
    for (size_t i = 0; i < 3; ++i) {
        EXPECT_EQ(parts[i + 1].kind, Part::Kind::List);
        EXPECT_TRUE(
            isIn(sheet.fromPage(RECT{lists[i].left, 4000, lists[i].left + 2900, 4300}), parts[i + 1].place));
    }
}

Pixels inkOfFixture(const std::string& name) {
    return store::loadPicture(platform::fromUtf8(fixturePath("toolkit/kernel/pictures/" + name)))
        ->blackWhite()
        ->pixels();
}

// In capitals, half as high again as those of the text.
TEST(SideBySide, ASmallTitleBesideTheSenderIsReadApart) {
    const std::vector<Part> parts = partsOf(inkOfFixture("invoice-head.png"), 300);
    const RECT title{1777, 323, 2171, 369};
    EXPECT_TRUE(liesInOnePart(title, parts));
    // 360 is a place across the picture, in its own pixels, where the address stands. Lying whole
    // in a part isn't enough, since the title and the address could be in the same one.
    EXPECT_FALSE(areInOnePart(parts, title, 360)) << "with the sender's address";
}

// As the notes beside a text do, entries of two lists begin on one line now and then.
TEST(SideBySide, AListIsNotCutWhereOthersHaveLevelEntries) {
    const Pixels ink = inkOfFixture("price-lists.png");
    const std::vector<Part> parts = partsOf(ink, 300);
    EXPECT_GT(parts.size(), 2u);
    for (const RECT& piece : blobsOf(ink))
        ASSERT_TRUE(liesInOnePart(piece, parts)) << piece.left << " " << piece.top;
}

// The white below it is no place to part a page.
TEST(SideBySide, AnAccentStaysWithItsLetter) {
    PageDraft draft({12000, 6400});
    // A line of running text above the list gives the page a reason to be divided just over the
    // first row, where the accent stands.
    draft.text({800, 700, 11900, 1000}, paragraph[0], arial);
    drawList(draft, 1500,
             {{u"Étienne Perrin", u"77.33"},
              {u"Lucie Moreau", u"10.15"},
              {u"Marcel Roux", u"60.20"},
              {u"Aline Huet", u"19.40"},
              {u"Victor Joly", u"23.75"},
              {u"Margot Noir", u"81.06"}},
             {800, 8600});
    const Cutout sheet = sheetOf(draft);
    const std::vector<Part> parts = partsOf(sheet.ink, sheet.dpi);
    ASSERT_GT(parts.size(), 1u);
    // Begins 50 above the row, so that it takes in the accent over the first letter as well as the
    // letter.
    const RECT name = sheet.fromPage(RECT{800, 1450, 1000, 1800});
    const auto list = std::ranges::find(parts, Part::Kind::List, &Part::kind);
    ASSERT_NE(list, parts.end());
    for (const RECT& piece : blobsOf(sheet.ink))
        if (areaOf(common(piece, name)) > 0)
            EXPECT_GE(piece.top, list->place.top);
}

} // namespace
