// Lists, their marks, and rows of dots.
#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/reading/cutouts/LeftOver.h"
#include "toolkit/kernel/reading/parts/Contents.h"
#include "toolkit/kernel/reading/parts/ListMarks.h"
#include "toolkit/kernel/reading/sides/CutNumbers.h"
#include "toolkit/kernel/reading/text/CutLists.h"

#include <regex>

namespace {

using namespace store;
using namespace scans;

TEST(ReadLists, BulletsMakeAListAndWideGapsTabs) {
    PageDraft draft({6000, 3000});
    // The bullets are drawn as letters but are missing from the expected words: they have to come
    // back as the bullet format of their paragraph, which is checked for the second item. The two
    // texts below stand side by side, so that their facing lines are joined by a tab, as in
    // "Paper", tab, "white".
    draft.text({400, 400, 5600, 1100}, u"• The first item\n• The other item", arial);
    draft.text({400, 1400, 2000, 2100}, u"Paper\nBinding", arial);
    draft.text({3000, 1400, 5600, 2100}, u"white\nblack", arial);
    const NodeRef box =
        read(jobFor(scanOf(draft), {zone(HM::ZT_TEXT, RECT{200, 200, 5800, 2800})}))->children.at(0);
    ASSERT_EQ(wordsOf(box), "The first item|The other item|Paper\twhite|Binding\tblack");
    EXPECT_EQ(box->paragraphs[1]->format.bullets.kind, LLE_LIST_BULLET);
    const auto column = [&](size_t row) { return box->paragraphs[row]->format.tabs.at(0).position; };
    // Tab stops count from the left edge of the zone, not of the page. The column is drawn at 3000
    // and the zone begins at 200, so the stop should lie near 2800, give or take 120 twips.
    EXPECT_NEAR(column(2), 3000 - 200, 120);
    EXPECT_EQ(column(3), column(2)) << "the ruler moves both";
}

TEST(ReadLists, AListKeepsNumbersThatStandApart) {
    constexpr PageDraft::Look times{12, false, false, u"Times New Roman"};
    // The empty pair draws nothing but still moves top on by 360. The first bullet therefore
    // stands 720 below the third number instead of 360, which sets the two lists apart.
    const std::pair<std::u16string, std::u16string> items[] = {{u"1.", u"Ropes and fenders for both sides"},
                                                               {u"2.", u"Papers of the boat"},
                                                               {u"3.", u"Lamps for the night watch"},
                                                               {u"", u""},
                                                               {u"•", u"Warm clothes"},
                                                               {u"•", u"Bread, cheese and tea"},
                                                               {u"•", u"A good book"}};
    PageDraft draft({11900, 8000});
    int top = 1000;
    for (const auto& [sign, item] : items) {
        draft.text({1400, top, 1800, top + 300}, sign, times);
        draft.text({1840, top, 10600, top + 300}, item, times);
        top += 360;
    }
    const std::string text = wordsOf(read(jobFor(scanOf(draft))));
    // A blank or a tab may follow a number, hence \s. The end of the pattern, a bar and then
    // "Warm", asks that the first bullet has left the words and that the blank row has made no
    // paragraph.
    const std::regex numbered("1.\\sRopes and .*\\|2.\\sPapers of the boat\\|3.\\sLamps for .*\\|Warm");
    EXPECT_TRUE(std::regex_search(text, numbered)) << text;
}

// A paragraph, three items and the paragraph again are read as a whole. The marks begin at 1400
// like the paragraphs, so the left margin alone does not tell where the list starts or ends. These
// marks, the dash too, stay in the words and are followed by a tab.
TEST(ReadLists, TheMarksOfAListStandBeforeItsItems) {
    const std::vector<std::u16string> series[] = {{u"-", u"-", u"-"},
                                                  {u"1.", u"2.", u"3."},
                                                  {u"b)", u"c)", u"d)"},
                                                  {u"4.1", u"4.2", u"4.3"},
                                                  {u"(1)", u"(2)", u"(3)"}};
    for (const auto& marks : series) {
        PageDraft draft({13000, 5000});
        int top = 400;
        std::string text = wholeParagraph;
        drawLines(draft, 1400, top, paragraph);
        for (const std::u16string& mark : marks) {
            // The mark has to be drawn before its item, while top still holds the item's first
            // line: nothing in this loop raises top, so that is left to drawLines.
            draft.text({1400, top, 1900, top + 300}, mark, arial);
            // Addresses are compared, not values. In the first series the three marks are all "-",
            // and comparing by value would make every item the long one. This works only while
            // mark is a reference into marks.
            if (&mark == &marks[1]) {
                drawLines(draft, 1900, top, paragraph);
                text += "|" + platform::toUtf8(mark) + "\t" + wholeParagraph;
            } else {
                drawLines(draft, 1900, top, {u"Warm clothes"});
                text += "|" + platform::toUtf8(mark) + "\tWarm clothes";
            }
        }
        drawLines(draft, 1400, top, paragraph);
        EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), text + "|" + wholeParagraph);
    }
}

TEST(ReadLists, ADateAtTheBeginningOfALineIsNoItem) {
    PageDraft draft({13000, 2000});
    int top = 400;
    // The second line begins with "12." as a numbered item would, but the sentence runs on from
    // the line above. Paragraphs are parted by a bar in wordsOf, so a text without one has stayed
    // a single paragraph.
    drawLines(draft, 1400, top,
              {u"The next meeting of the council will be held in the great hall of the old school on the",
               u"12. November at ten, and everybody who wants to speak is asked to write to the clerk",
               u"before the third of the month."});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))).find('|'), std::string::npos);
}

TEST(ReadLists, RowsOfDotsBecomeTabsWithLeaders) {
    PageDraft draft({6000, 2000});
    // In the first two lines the dots lead up to a page number and give way to a tab. The third
    // line has an ellipsis and single dots between figures, which must stay as they are.
    draft.text({400, 400, 5600, 1600},
               u"Introduction . . . . . . . . . . . . . . . . . . . . . . 12\n"
               u"The harbour in spring . . . . . . . . . . . . . . 34\n"
               u"Wait... it is number 1.2.3.4.5.6.7 in line",
               arial);
    const NodeRef body = read(jobFor(scanOf(draft)));
    ASSERT_EQ(wordsOf(body),
              "Introduction\t12|The harbour in spring\t34|Wait... it is number 1.2.3.4.5.6.7 in line");
    // The dots are gone from the words but not from the look: the tab stop carries them as its
    // leader.
    EXPECT_EQ(body->children.at(0)->paragraphs[0]->format.tabs.at(0).leader, LLE_LEADER_DOTS);
}

// So fine and close that they seem to be a line, and a little below the text.
TEST(ReadLists, FineDotsLeadToPageNumbers) {
    PageDraft draft({7000, 4000});
    constexpr int firstLine = 500, pitch = 350; // twips
    const std::pair<const char16_t*, const char16_t*> lines[] = {
        {u"Anchor", u"45"}, {u"Lantern", u"61"},  {u"Compass", u"76"}, {u"Rudder", u"84"},
        {u"Boat", u"100"},  {u"Harbour", u"102"}, {u"Storm", u"116"}};
    std::string all;
    int top = firstLine;
    for (const auto& [title, number] : lines) {
        draft.text({600, top, 2400, top + pitch}, title, arial);
        draft.text({6000, top, 6800, top + pitch}, number, arial);
        all += (all.empty() ? "" : "|") + platform::toUtf8(title) + "\t" + platform::toUtf8(number);
        top += pitch;
    }
    const auto plain = scanOf(draft);
    const auto scan = painted(*plain, [&](int x, int y, int grey) {
        // Counted from the top of the first line, so that dividing by the pitch gives the row of
        // the entry, 0 to 6.
        const int twips = y * 1440 / dpi - firstLine;
        // An entry gets a single row of pixels, 255 twips below its top. For the third one that is
        // 500 + 2 * 350 + 255 = 1455 twips, turned into pixels by the same integer division on
        // which the comparison with y relies.
        const bool isDotted = x > 260 && x < 815 && twips >= 0 && twips / pitch < 7 &&
                              y == (firstLine + twips / pitch * pitch + 255) * dpi / 1440;
        // Two pixels are dark and the third keeps its grey: 261 and 262 are painted, 263 is not.
        return isDotted && x % 3 < 2 ? 20 : grey;
    });
    // The search for contents is asked by itself first. If it passes and the words below are
    // wrong, the fault lies in what the reading makes of the find.
    EXPECT_EQ(reading::findContents(reading::Cutout(*scan)).size(), 1u);
    EXPECT_EQ(wordsOf(read(jobFor(scan))), all);
}

TEST(ReadLists, ANumberStaysInTheLineOfItsHeading) {
    using reading::OpticalReader;
    // Builds a block of one line with one word. A letter counts 15 across, so "§1" at 100 ends at
    // 130 and leaves 50 before "Keys" at 180. The letters all get the box of the whole word.
    const auto block = [](LONG left, LONG top, const std::u16string& text) {
        const RECT box{left, top, left + 15 * LONG(text.size()), top + 30};
        reading::Word word{.box = box};
        for (const char16_t unit : text)
            word.letters.push_back({unit, 90, box});
        return OpticalReader::Block{OpticalReader::Block::Kind::Text, box, {{.words = {word}, .box = box}}};
    };
    // The numbers come first, as a column of their own. Joined, the blocks are "§1 Keys", "Prose"
    // and "§2 Rent": a number goes to the place of the heading at its height and the box then
    // reaches back to 100, while "Prose", with nothing beside it, keeps its one word.
    std::vector blocks{block(100, 100, u"§1"), block(100, 400, u"§2"), block(180, 100, u"Keys"),
                       block(180, 200, u"Prose"), block(180, 400, u"Rent")};
    reading::joinHeadings(blocks);
    ASSERT_EQ(blocks.size(), 3u);
    EXPECT_EQ(blocks[0].lines[0].words.size(), 2u);
    EXPECT_EQ(blocks[0].box.left, 100);
    EXPECT_EQ(blocks[1].lines[0].words.size(), 1u);
    EXPECT_EQ(blocks[2].lines[0].words[0].letters[1].unit, u'2');
    // At 15 a letter "2026." ends at 175, only 5 before "Keys". Standing at the same height and
    // close by is not enough to be joined.
    blocks = {block(100, 100, u"2026."), block(180, 100, u"Keys"), block(180, 200, u"Prose")};
    reading::joinHeadings(blocks); // the end of a text that stands beside another
    EXPECT_EQ(blocks.size(), 3u);
    // One block with two lines, at 100 and 140, faces a number at each of these heights. The
    // numbers must stay blocks of their own instead of being drawn into the text.
    OpticalReader::Block text = block(180, 100, u"Prose");
    text.lines.push_back(block(180, 140, u"goes on").lines[0]);
    blocks = {block(100, 100, u"1"), block(100, 140, u"2"), text};
    reading::joinHeadings(blocks); // numbered lines
    EXPECT_EQ(blocks.size(), 3u);
}

TEST(ReadLists, SmallBoldLettersAreNoBullets) {
    constexpr PageDraft::Look bold{8, true, false, u"Arial"}, plain{8, false, false, u"Arial"};
    PageDraft draft({9000, 3000});
    int top = 400;
    // None of the answers has a capital B, so the three that are counted can only be the bold ones
    // in front. One that was read as a bullet would be missing from the count.
    for (const char16_t* answer : {u"Loire and Seine", u"Rhine and Main", u"Thames and Severn"}) {
        draft.text({900, top, 1200, top + 300}, u"B", bold);
        draft.text({1300, top, 5000, top + 300}, answer, plain);
        top += 320;
    }
    const std::string words = wordsOf(read(jobFor(scanOf(draft))));
    EXPECT_EQ(std::ranges::count(words, 'B'), 3) << words;
}

TEST(ReadLists, SmallBulletsFarFromTheirTextAreBullets) {
    constexpr PageDraft::Look small{9, false, false, u"Arial"};
    PageDraft draft({12900, 3000});
    int top = 500;
    for (const char16_t* item : {u"seven acorns, some moss", u"one warm summer evening", u"no sorrow"}) {
        // The box of the bullet ends at 1100, 500 twips before the item, and begins 40 twips lower
        // than the item's box.
        draft.text({900, top + 40, 1100, top + 300}, u"•", small);
        draft.text({1600, top, 9000, top + 300}, item, arial);
        top += 300;
    }
    // The picture is held only until the end of this statement, while the marks are used after it,
    // so they must not depend on the picture.
    const std::vector<reading::ListMark> marks = reading::findListMarks(reading::Cutout(*scanOf(draft)));
    ASSERT_EQ(marks.size(), 3u);
    for (const reading::ListMark& mark : marks)
        EXPECT_EQ(mark.words.at(0).text(), u"•");
}

TEST(ReadLists, FinePrintIsNoRowOfDots) {
    PageDraft draft({4000, 1600});
    draft.text({300, 300, 3800, 1500}, prose + u" " + prose, {5, false, false, u"Arial"});
    std::shared_ptr<Picture> picture;
    // Composed directly at 300 dpi instead of through scanOf. At that resolution 5 points are
    // about 21 pixels, so dots and strokes are tiny, and the comparison below fails if any of them
    // turn into a tab.
    KernelComposePage(*draft.finish(), 300, picture);
    // Cleared before the job is made, so that the picture no longer points to the page it was
    // composed from.
    picture->drawnFrom = nullptr;
    EXPECT_EQ(wordsOf(read(jobFor(picture))), platform::toUtf8(prose + u" " + prose));
}

TEST(ReadLists, AGradeIsNoRing) {
    constexpr PageDraft::Look serif{12, false, false, u"Times New Roman"};
    PageDraft draft({12900, 3000});
    int top = 500;
    for (const auto& [subject, remark] :
         {std::pair(u"MUSIC", u"SINGS IN THE CHOIR"), std::pair(u"ENGLISH", u"READS AT HOME")}) {
        draft.text({800, top, 4900, top + 300}, subject, serif);
        // A lone capital with a closed outline, standing between two columns, is easily taken for
        // a ring in front of the remark. Only the absence of a bullet is checked, not the rest of
        // the words.
        draft.text({5000, top, 5500, top + 300}, u"D", serif);
        draft.text({5700, top, 11800, top + 300}, remark, serif);
        top += 400;
    }
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))).find("•"), std::string::npos);
}

TEST(ReadLists, AmountsBesideWhatIsMeasuredKeepTheBlankBeforeTheirUnit) {
    PageDraft draft({12000, 5000});
    // Both gaps of a row have to be judged differently: the one inside "200 g" stays a blank, the
    // one before "sugar" becomes a tab. The last argument gives the left edges of the two columns.
    drawList(draft, 1000,
             {{u"200 g", u"sugar"},
              {u"3 tsp", u"flour"},
              {u"2 kg", u"oats"},
              {u"3 kg", u"milk"},
              {u"500 g", u"oats"},
              {u"2 tsp", u"butter"}},
             {1400, 2500});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))),
              "200 g\tsugar|3 tsp\tflour|2 kg\toats|3 kg\tmilk|500 g\toats|2 tsp\tbutter");
}

// Page analysis takes them for dirt.
TEST(ReadLists, AColumnThatHoldsOnlyDashesIsKept) {
    PageDraft draft({12900, 6000});
    std::vector<std::vector<std::u16string>> rows;
    std::string expected;
    for (const std::u16string subject :
         {u"Mathematics", u"English", u"History", u"Biology", u"Drawing", u"Music", u"French", u"Sport"}) {
        rows.push_back({subject, u"B", u"-"});
        // Built in the same loop as the rows, so that a subject added to the list is expected too.
        expected += (expected.empty() ? "" : "|") + platform::toUtf8(subject) + "\tB\t-";
    }
    drawList(draft, 1000, rows, {1400, 8600, 9800});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), expected);
}

// Page analysis makes the last row a text of its own.
TEST(ReadLists, AmountsStayUnderTheirHeadingsInEveryRow) {
    // The amounts line up on the right, not on the left: 980.00 begins at 6926 and 38.20 at 7061,
    // 135 twips later for one figure less, while their heading begins at 6710. Equal left edges
    // therefore cannot decide which column an amount belongs to.
    const struct {
        int left;
        std::u16string entry;
    } rows[][5] = {
        {{1435, u"Date"},
         {2626, u"Description"},
         {6710, u"Paid out"},
         {8438, u"Paid in"},
         {9874, u"Balance"}},
        {{1435, u"01 Jul"}, {2626, u"Balance brought forward"}, {9864, u"1,204.17"}},
        {{1435, u"03 Jul"}, {2626, u"City Water, direct debit"}, {7061, u"38.20"}, {9864, u"1,165.97"}},
        {{1435, u"07 Jul"}, {2626, u"Salary, Kestrel Press"}, {8294, u"2,310.00"}, {9864, u"3,475.97"}},
        {{1435, u"09 Jul"}, {2626, u"Rent"}, {6926, u"980.00"}, {9864, u"2,495.97"}},
        {{1435, u"15 Jul"}, {2626, u"Grocer, card payment"}, {7061, u"64.35"}, {9864, u"2,431.62"}},
        {{1435, u"22 Jul"}, {2626, u"Refund, Halden Shoes"}, {8621, u"49.90"}, {9864, u"2,481.52"}}};
    PageDraft draft;
    int top = 3000;
    for (const auto& row : rows) {
        // Rows with fewer than five entries are filled up with zeros and empty strings by the
        // language. A left edge of 0 marks such a filler, so a real entry must not begin at 0.
        for (const auto& [left, entry] : row)
            if (left)
                draft.text({left, top, left + 3600, top + 300}, entry, arial);
        top += 480;
    }
    // The line runs between the headings, whose boxes end at 3300, and the first row at 3480.
    draft.rule({1300, 3400, 10900, 3420});
    const std::string text = wordsOf(read(jobFor(scanOf(draft))));
    // Three tabs lead from the description over the two empty columns to the balance. In the last
    // row two tabs pass over the first of them only, since the refund stands in the second.
    EXPECT_NE(text.find("Balance brought forward\t\t\t1,204.17"), std::string::npos) << text;
    EXPECT_NE(text.find("Refund, Halden Shoes\t\t49.90\t2,481.52"), std::string::npos) << text;
}

// Page analysis has made each row a text of its own.
TEST(ReadLists, TwoListsCloseTogetherKeepTheirOwnColumns) {
    constexpr LONG size = 200, letterWidth = 100;
    // Baselines are 400 apart within a list, but 550 between 2200 and 2750, where the second list
    // begins. That list has two columns, so "Lamp" and "12.50" are one tab apart, although the
    // list above has three more columns between the same edges.
    const struct {
        LONG baseline;
        std::vector<std::pair<LONG, std::u16string>> entries; // and where each begins
        std::string expected;
    } rows[] = {{1000,
                 {{900, u"Date"}, {2500, u"Text"}, {5000, u"Out"}, {7000, u"In"}, {9000, u"Left"}},
                 "Date\tText\tOut\tIn\tLeft"},
                {1400,
                 {{900, u"1/7"}, {2500, u"Rent"}, {5000, u"80.20"}, {9000, u"65.10"}},
                 "1/7\tRent\t80.20\t\t65.10"},
                {1800,
                 {{900, u"7/7"}, {2500, u"Refund"}, {7000, u"49.90"}, {9000, u"115.00"}},
                 "7/7\tRefund\t\t49.90\t115.00"},
                {2200, {{2500, u"Total"}, {9000, u"115.00"}}, "\tTotal\t\t\t115.00"},
                {2750, {{900, u"Lamp"}, {9000, u"12.50"}}, "Lamp\t12.50"},
                {3150, {{900, u"Vase"}, {9000, u"17.20"}}, "Vase\t17.20"}};
    std::vector<reading::Element> texts;
    for (const auto& [baseline, entries, expected] : rows) {
        // No scan stands behind these lines, so their baseline and size are given by hand and
        // marked as measured.
        reading::Line line{.isMeasured = true, .baseline = int(baseline), .size = size};
        for (const auto& [left, entry] : entries) {
            const RECT box{left, baseline - size, left + letterWidth * LONG(entry.size()), baseline};
            reading::Word& word = line.words.emplace_back(reading::Word{.box = box});
            for (const char16_t unit : entry)
                word.letters.push_back({unit, 95, box});
            // The first union is with an empty box, which must not count: taken as a point at 0,
            // it would pull the left edge away from the words.
            line.box = reading::united(line.box, box);
        }
        texts.push_back({.shape = line.box, .lines = {line}});
    }
    findTabsOfCutLists(texts);
    for (size_t i = 0; i < std::size(rows); ++i) {
        std::string text;
        const reading::Line& line = texts[i].lines[0];
        // A word after the first, or a first word after a tab, gets one tab and one more for each
        // empty column before it. "Total" begins with one tab, and its amount has two empty
        // columns before it, which makes three.
        for (const reading::Word& word : line.words)
            text +=
                std::string(&word != line.words.data() || word.afterTab ? 1 + word.emptyColumns.size() : 0,
                            '\t') +
                platform::toUtf8(word.text());
        EXPECT_EQ(text, rows[i].expected);
        // The words of the row with the total begin at 2500, yet its shape has to reach back to
        // 900 like the others, or its first tab would be measured from the wrong edge.
        EXPECT_EQ(texts[i].shape.bound.left, 900) << "the tabs count from there";
    }
}

// In a narrow column the blanks of a justified text are as wide as the gaps between entries.
TEST(ReadLists, OnlyColumnsOfEntriesBecomeOneList) {
    using reading::OpticalReader;
    using Words = std::vector<std::pair<LONG, LONG>>; // of a line: where each begins and ends
    // In wideBlanks the gaps are 35 to 50 wide, but the edges of the middle words wander from line
    // to line, as in justified text. In rows the middle words all end at 215 and in figures the
    // numbers all end at 640, which makes them columns.
    const std::vector<Words> wideBlanks{{{100, 130}, {170, 230}, {270, 340}},
                                        {{100, 160}, {210, 250}, {300, 340}},
                                        {{100, 180}, {215, 260}, {295, 340}},
                                        {{100, 140}, {180, 260}, {300, 340}}},
        text{{{400, 480}, {492, 560}, {572, 640}},
             {{400, 440}, {455, 550}, {565, 640}},
             {{400, 500}, {508, 590}, {598, 640}},
             {{400, 460}, {470, 530}, {540, 640}}},
        entries{{{100, 160}, {300, 340}},
                {{100, 210}, {300, 340}},
                {{100, 140}, {300, 340}},
                {{100, 190}, {300, 340}}},
        rows{{{100, 130}, {200, 215}, {300, 340}},
             {{100, 130}, {205, 215}, {310, 340}},
             {{100, 130}, {190, 215}, {290, 340}},
             {{100, 130}, {200, 215}, {305, 340}}},
        figures{{{600, 640}}, {{590, 640}}, {{600, 640}}, {{610, 640}}};
    // Lines are 20 high and follow each other every 34, from 100 on, so the lines of a left and a
    // right block face each other. The words have boxes but no letters: what is decided cannot
    // rest on what they say.
    const auto blockOf = [](const std::vector<Words>& lines) {
        OpticalReader::Block block{OpticalReader::Block::Kind::Text, {}};
        for (LONG top = 100; const Words& words : lines) {
            reading::Line line;
            for (const auto& [left, right] : words) {
                line.words.push_back({{}, 95, {left, top, right, top + 20}});
                line.box = reading::united(line.box, line.words.back().box);
            }
            block.box = reading::united(block.box, line.box);
            block.lines.push_back(std::move(line));
            top += 34;
        }
        return block;
    };
    // An empty white sheet, large enough for all the boxes, so that no print on it can add to the
    // blocks.
    const std::vector<uint8_t> white(800 * 400, 255);
    const reading::Cutout sheet(*Picture::from(Pixels::fromRows(white.data(), {800, 400}, 8, 800), dpi, dpi));
    const struct {
        const char* what;
        const std::vector<Words>&left, &right;
        size_t blocks;
    } cases[] = {{"two columns of text", wideBlanks, text, 2},
                 {"names and figures", entries, figures, 1},
                 {"figures below each other", rows, figures, 1}};
    for (const auto& [what, left, right, expected] : cases) {
        // Made anew for each case, because the call changes the vector: one block left means that
        // the right one was taken into the left, two that they stayed apart.
        std::vector<OpticalReader::Block> blocks{blockOf(left), blockOf(right)};
        takeInLeftOver(blocks, sheet, true);
        EXPECT_EQ(blocks.size(), expected) << what;
    }
}

} // namespace
