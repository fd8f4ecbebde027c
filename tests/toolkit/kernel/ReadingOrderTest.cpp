// Texts, rows and notes that stand side by side, and what comes after what.
#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/kernel/reading/parts/RowLabels.h"

#include <regex>

namespace {

using namespace store;
using namespace scans;

// On the first page each year starts level with its own paragraph and is read before it, with a
// tab between. On the second the years stand close together as four lines, beside a text that runs
// on for six, so they belong to no part of it and are read first, as a column.
TEST(ReadingOrder, DatesStandBeforeTheirTextsUnlessTheTextRunsOnBesideThem) {
    const std::u16string labels[] = {u"2004", u"2008", u"2011", u"2015"};
    PageDraft rows({13000, 5000}), beside({13000, 5000});
    int top = 400;
    std::string text;
    for (const std::u16string& label : labels) {
        rows.text({1000, top, 2400, top + 300}, label, arial);
        drawLines(rows, 2600, top, paragraph);
        text += (text.empty() ? "" : "|") + platform::toUtf8(label) + "\t" + wholeParagraph;
    }
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(rows)))), text);

    // drawLines moves top on past what it has drawn, so it is set back before each column that
    // starts at the same height.
    top = 400;
    drawLines(beside, 1000, top, {std::begin(labels), std::end(labels)});
    top = 400;
    for (int i = 0; i < 3; ++i)
        drawLines(
            beside, 2600, top,
            {u"The second volume is more delicate than the first, for its paper has turned quite brown",
             u"at the edges, and many of the pages carry notes in pencil that nobody has read for years"});
    EXPECT_TRUE(wordsOf(read(jobFor(scanOf(beside)))).starts_with("2004|2008|2011|2015|The second"));
}

// This asks findRowLabels directly, as the box of a label matters here and not only its words: a
// comma reaches below the feet of the figures and is lost if the box ends there.
TEST(ReadingOrder, AmountsBeforeTheirTextsKeepTheWholeOfTheirCommas) {
    PageDraft draft({13000, 5000});
    int top = 400;
    for (const char16_t* const amount : {u"45,57", u"86,15", u"32,81", u"24,20"}) {
        draft.text({1000, top, 2400, top + 300}, amount, arial);
        drawLines(draft, 2600, top, paragraph);
        top += 300;
    }
    const reading::Cutout sheet(*scanOf(draft));
    const std::vector<reading::ListMark> labels = reading::findRowLabels(sheet);
    ASSERT_EQ(labels.size(), 4u);
    // The strip right under the box, a thirtieth of an inch high (10 pixels at 300 dpi), must hold
    // no ink. The tail of a comma that was cut off would show up in it. The check before this
    // makes sure that labels[3] exists.
    for (const auto& [left, above, right, bottom] : {labels[0].place, labels[3].place})
        EXPECT_EQ(sheet.ink.countInk({left, bottom, right, bottom + sheet.dpi / 30}), 0);
}

// Entries of one or two letters, far from their neighbours, could be read as columns of their own.
// A text zone round the list must not change the rows either.
TEST(ReadingOrder, AListWithoutLinesIsReadInRowsHoweverShortItsEntriesAre) {
    const std::vector<std::vector<std::u16string>> rows{{u"Trousers", u"M", u"7"}, {u"Jacket", u"XL", u"4"},
                                                        {u"Gloves", u"L", u"9"},   {u"Towel", u"M", u"3"},
                                                        {u"Curtain", u"XL", u"6"}, {u"Blanket", u"L", u"2"},
                                                        {u"Cushion", u"M", u"5"},  {u"Napkin", u"XL", u"8"}};
    std::string list;
    for (const auto& row : rows)
        list += (list.empty() ? "" : "|") + platform::toUtf8(row[0] + u"\t" + row[1] + u"\t" + row[2]);
    PageDraft draft({9000, 4200});
    drawList(draft, 500, rows, {500, 4000, 7500});
    const auto scan = scanOf(draft);
    for (const auto& zones :
         {std::vector<ZoneData>(), std::vector{zone(HM::ZT_TEXT, RECT{300, 300, 8800, 4000})}})
        EXPECT_EQ(wordsOf(read(jobFor(scan, zones))), list);
}

// Prose and list begin at the same height, yet the rows of the list must not be joined to the
// lines of the prose. The four blots, each of two crossed rules, must add nothing after the last
// row.
TEST(ReadingOrder, RunningTextStaysInItsColumnBesideAListAndDirtIsNoText) {
    PageDraft draft({10000, 4400});
    draft.text({500, 500, 4700, 3900}, prose, arial);
    drawList(draft, 500, {{u"Trousers", u"7"}, {u"Jacket", u"4"}, {u"Gloves", u"9"}, {u"Towel", u"3"}},
             {5400, 8600});
    for (const POINT& dirt : {POINT{5600, 3000}, {6900, 3350}, {8200, 2800}, {9400, 3700}}) {
        draft.rule({dirt.x, dirt.y, dirt.x + 40, dirt.y + 110});
        draft.rule({dirt.x, dirt.y + 40, dirt.x + 90, dirt.y + 90});
    }
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))),
              platform::toUtf8(prose) + "|Trousers\t7|Jacket\t4|Gloves\t9|Towel\t3");
}

// The two headings are level with each other and could pass for one row above both columns; each
// has to come right before its own text.
TEST(ReadingOrder, TheHeadingsOfColumnsStayWithTheirTexts) {
    constexpr PageDraft::Look heading{14, true, false, u"Arial"};
    PageDraft draft({10000, 4400});
    draft.text({500, 400, 4700, 800}, u"Prices", heading);
    draft.text({500, 850, 4700, 3900}, prose, arial);
    draft.text({5300, 400, 9500, 800}, u"Rooms", heading);
    draft.text({5300, 850, 9500, 3900}, prose, arial);
    const std::string text = platform::toUtf8(prose);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), "Prices|" + text + "|Rooms|" + text);
}

// The line at 4000 is the lowest print on a page 9000 high and has nothing beside it, much like a
// foot. It still belongs to the left column and is read before the right one.
TEST(ReadingOrder, TheLastLineOfAColumnIsNoRunningFoot) {
    PageDraft draft({10000, 9000});
    draft.text({500, 600, 4700, 3900}, prose, arial);
    draft.text({500, 4000, 4700, 4300}, u"Tickets at the harbour office", arial);
    draft.text({5300, 600, 9500, 3900}, prose, arial);
    const std::string text = platform::toUtf8(prose);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), text + "|Tickets at the harbour office|" + text);
}

// The two blocks are not level: the data start 140 lower, so no line of theirs may be paired with
// one of the address at the start. With a pitch of 280 that distance stays the same down the
// block, with 320 it changes from line to line. The paragraph, below both, comes last.
TEST(ReadingOrder, AnAddressAndTheDataBesideItAreReadOneByOne) {
    const std::vector<std::u16string> data{u"Customer 30204", u"Invoice 71105", u"Date 3 May 2027",
                                           u"Telephone 01632 960 112"};
    std::vector<std::u16string> address{u"Mr Hal Pelham", u"Harbour Street 12 / Flat 3", u"Northfield 80224"};
    for (const int pitch : {320, 280}) {
        PageDraft draft({12000, 5000});
        int top = 400;
        drawLines(draft, 800, top, address);
        top = 540; // half a line apart
        drawLines(draft, 4700, top, data, pitch);
        top = 2400;
        drawLines(draft, 800, top, paragraph);
        std::string text;
        for (const auto& lines : {address, data})
            for (const std::u16string& line : lines)
                text += platform::toUtf8(line) + "|";
        EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), text + wholeParagraph);
        // The second pass has four lines in the address, as many as in the data. This has to come
        // after the expected text is put together, or that would name a line which was not drawn.
        address.insert(address.begin(), u"Weir Bakery");
    }
}

// Two lines run across the full width, eight are shortened to make room for the box, and two are
// wide again. The sentences go on over both changes of width.
TEST(ReadingOrder, TextThatFlowsAroundABoxStaysWhole) {
    PageDraft draft({12000, 6000});
    int top = 400;
    drawLines(
        draft, 800, top,
        {u"The harbour office keeps a book in which every boat is entered on the day of its arrival. It",
         u"was begun when the quay had been finished and the light on the pier burned for the first"});
    drawLines(
        draft, 800, top,
        {u"time. Whoever wants to know which captains", u"brought timber, salt or herring only has to turn",
         u"the leaves. In winter the entries grow short, for",
         u"the ice kept most ships away, and some weeks", u"have no line at all. The last volume ends in the",
         u"summer with a note that the new register is", u"kept in the town hall. A copy was made for the",
         u"museum by two pupils of the grammar school,"});
    drawLines(draft, 800, top,
              {u"who needed three years and eleven pencils. They also drew a map of the old basin with its",
               u"cranes and sheds, which hangs beside the door."});
    top = 1220;
    drawLines(
        draft, 7000, top,
        {u"Opening hours", u"Monday to Thursday 9 to 5", u"Friday 9 to 1", u"Closed in the winter months"},
        300);
    for (const RECT& side : {RECT{6800, 1100, 10600, 1115}, RECT{6800, 2600, 10600, 2615},
                             RECT{6800, 1100, 6815, 2615}, RECT{10585, 1100, 10600, 2615}})
        draft.rule(side);
    const std::string text = wordsOf(read(jobFor(scanOf(draft))));
    EXPECT_NE(text.find("Opening hours|Monday to Thursday 9 to 5|Friday 9 to 1|Closed in the winter months"),
              std::string::npos)
        << text;
    // A dot in the pattern stands for one character, so a space or a bar may part the lines where
    // the width changes, but the words of the box cannot stand there. Elsewhere the pattern leaves
    // open where the box comes.
    EXPECT_TRUE(
        std::regex_search(text, std::regex("for the first.time. Whoever .* salt or herring only has to turn "
                                           "the leaves. .* grammar school,.who needed")))
        << text;
}

TEST(ReadingOrder, ANoteBesideAnItemStandsBehindIt) {
    PageDraft draft({13000, 4600});
    std::string text;
    int top = 400;
    for (const char16_t* name : {u"Ida", u"Nell", u"Col"}) {
        // The note runs on a copy of top, so that the next item is placed below the three lines of
        // this one and not below the note as well.
        int beside = top;
        drawLines(draft, 10300, beside, {u"Action: " + std::u16string(name), u"by 3 May 2027"});
        drawLines(draft, 800, top,
                  {u"The council has agreed to mend the footbridge before the schools open again, and",
                   u"to have the beech hedge cut back to the height of the garden wall. The treasurer is",
                   u"to explain the costs."});
        top += 200;
        text += "The council has agreed to mend the footbridge before the schools open again, and to have "
                "the beech "
                "hedge cut back to the height of the garden wall. The treasurer is to explain the "
                "costs.|Action: " +
                platform::toUtf8(name) + " by 3 May 2027|";
    }
    text.pop_back();
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), text);
}

// The separators are made spaces, as only the order counts. An amount beside the first line is
// read right after that line, one beside the last line at the end. Figures that may be dates come
// after the whole entry in both places, so isAtEnd tells where they are drawn and isReadAtEnd
// where they are expected.
TEST(ReadingOrder, AnAmountStandsWithItsEntryHoweverManyLinesThisHas) {
    const std::vector<std::vector<std::u16string>> entries{
        {u"Weir Bakery, bread and rolls for the", u"summer party of the sailing club and", u"its guests"},
        {u"Moor Cycles, a new chain and the repair", u"of both wheels of the postman's bicycle"},
        {u"Northfield Water, the first quarter of", u"the year and a deposit that is paid back", u"in June"},
        {u"Harbour Office, the berth for the small", u"boat until the end of October, with light",
         u"and water"},
        {u"Pell and Sons, twelve boards of oak and", u"a box of copper nails for the old pier"}};
    const std::vector<std::u16string> amounts{u"8.40", u"112.95", u"1,076.30", u"240.00", u"97.15"},
        alike{u"18.40", u"12.95", u"76.30", u"24.00", u"97.15"}; // may be dates, which no sentence takes in
    struct Case {
        const std::vector<std::u16string>& figures;
        bool isAtEnd, isReadAtEnd;
    };
    for (const auto& [figures, isAtEnd, isReadAtEnd] :
         {Case{amounts, false, false}, {amounts, true, true}, {alike, false, true}, {alike, true, true}}) {
        PageDraft draft({10000, 5000});
        std::u16string text;
        int top = 400;
        for (size_t i = 0; i < entries.size(); ++i) {
            const auto& lines = entries[i];
            int beside = top + (isAtEnd ? 280 * int(lines.size() - 1) : 0);
            // Allows 133 for a character so that the figures end near 7600 whatever their length:
            // 8.40 starts at 7600 - 532 = 7068 and 1,076.30 at 7600 - 1064 = 6536.
            drawLines(draft, 7600 - 133 * int(figures[i].size()), beside, {figures[i]});
            drawLines(draft, 800, top, lines);
            top += 60;
            std::vector<std::u16string> words = lines;
            words.insert(isReadAtEnd ? words.end() : words.begin() + 1, figures[i]);
            for (const std::u16string& word : words)
                text += (text.empty() ? u"" : u" ") + word;
        }
        EXPECT_EQ(std::regex_replace(wordsOf(read(jobFor(scanOf(draft)))), std::regex("[|\t]"), " "),
                  platform::toUtf8(text));
    }
}

// The lists start at 600 and 6400. With 133 for a character the first price runs from 4768 to
// about 5300, so it is nearer to the goods of the second list than to its own. Each row of the
// page is read as one line of four parts, with tabs between them.
TEST(ReadingOrder, PricesStandBehindTheirGoodsWhereTwoListsStandSideBySide) {
    const std::vector<std::vector<std::u16string>> rows{{u"Garden twine", u"3.10", u"Beeswax", u"4.75"},
                                                        {u"Copper nails", u"12.40", u"Linen tape", u"2.20"},
                                                        {u"Oak dowels", u"7.35", u"Wire brush", u"9.95"},
                                                        {u"Window putty", u"5.60", u"Brass hooks", u"6.15"},
                                                        {u"Lamp oil", u"18.25", u"Roofing tacks", u"3.80"},
                                                        {u"Felt pads", u"2.90", u"Chalk line", u"11.05"}};
    PageDraft draft({12400, 4200});
    int top = 500;
    std::string text;
    for (const auto& row : rows) {
        for (const int column : {0, 1}) {
            const int left = 600 + 5800 * column;
            const std::u16string &name = row[size_t(2 * column)], &price = row[size_t(2 * column + 1)];
            draft.text({left, top, left + 3000, top + 300}, name, arial);
            draft.text({left + 4700 - 133 * int(price.size()), top, left + 5500, top + 300}, price, arial);
            text += platform::toUtf8(name + u"\t" + price) + (column ? "|" : "\t");
        }
        top += 400;
    }
    text.pop_back();
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), text);
}

// Unlike the two price lists before, these columns are read one after the other. The dots between
// a title and its page become a tab, and the pages, 3 to 6 and 43 to 46, show which column a line
// came from.
TEST(ReadingOrder, TwoColumnsOfContentsStayTwo) {
    PageDraft draft({11900, 2600});
    const std::u16string dots = u" .............................. ";
    for (int i = 0; i < 4; ++i)
        for (int column = 0; column < 2; ++column) {
            const int top = 400 + 420 * i, left = 500 + 5600 * column;
            draft.text({left, top, left + 5000, top + 300},
                       (column ? u"The boats of the town" : u"Boats") + dots +
                           platform::format(u"%d", {3 + i + 40 * column}),
                       arial);
        }
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))),
              "Boats\t3|Boats\t4|Boats\t5|Boats\t6|The boats of the town\t43|The boats of the town\t44|"
              "The boats of the town\t45|The boats of the town\t46");
}

// The rules are nodes of the body like the texts, and each must come in the order of its height,
// not before or after all the text.
TEST(ReadingOrder, LinesAcrossThePageStandBetweenTheTextAboveAndBelow) {
    PageDraft draft({9000, 6000});
    draft.text({600, 500, 8000, 1400}, u"Bramley Dental Practice\n22 High Street\nBramley", arial);
    draft.rule({600, 2000, 8000, 2020});
    const char16_t* const rows[] = {u"Copy paper", u"Ballpoint pens", u"Hanging files", u"Staples"};
    for (int i = 0; i < 4; ++i) {
        draft.text({600, 2150 + 300 * i, 4000, 2400 + 300 * i}, rows[i], arial);
        draft.text({7200, 2150 + 300 * i, 8000, 2400 + 300 * i}, u"761.11", arial);
    }
    draft.rule({5800, 3500, 8000, 3520});
    draft.text({5900, 3600, 7000, 3850}, u"Total", arial);
    draft.text({7100, 3600, 8000, 3850}, u"929.62", arial);
    draft.rule({5800, 3950, 8000, 3970});
    const NodeRef body = read(jobFor(scanOf(draft)));
    std::vector<LONG> tops;
    for (const NodeRef& node : body->children)
        tops.push_back(node->shape.bound.top);
    // Three texts and three rules make six. Without this check a body with one node or none would
    // count as sorted.
    EXPECT_GE(tops.size(), 6u);
    EXPECT_TRUE(std::ranges::is_sorted(tops));
}

TEST(ReadingOrder, ASingleColumnIsReadAcrossThePageAndHasNoTables) {
    PageDraft draft({5000, 3500});
    draft.text({400, 300, 4600, 900}, u"The harbour in spring", arial);
    draft.table({400, 1400, 4400, 2600}, {{u"Item", u"Price"}, {u"Paper", u"Forty"}}, arial);
    const int sid = KernelCopySID(0);
    KernelSetProcessingMode(sid, PROCESSING_SINGLECOLUMN);
    const std::string words = wordsOf(read(ReadingJob(scanOf(draft), {}, false, sid)));
    KernelFreeSID(sid);
    // The number of bars is left open, since lines of the table may leave entries without words;
    // the tab within each row is not.
    EXPECT_TRUE(
        std::regex_match(words, std::regex("The harbour in spring\\|+Item\tPrice\\|+Paper\tForty\\|*")))
        << words;
}

// The numbers 8 to 14 stand in the margin, one before each line, while the fourth line itself
// begins with 25. The flow is set to rows in every case, so the results differ only by the margin
// and by lineNumbers.
TEST(ReadingOrder, APleadingLosesItsLineNumbersAndNoOtherNumbers) {
    const auto wordsOn = [](bool numbered, bool pleading) {
        PageDraft draft({7000, 4400});
        for (int line = 0; line < 7; ++line) {
            const int top = 400 + 480 * line;
            if (numbered)
                draft.text({600, top, 1000, top + 400}, platform::format(u"%d", {line + 8}), arial);
            draft.text({1400, top, 6800, top + 400}, line == 3 ? u"25 boats were sold" : u"The court finds",
                       arial);
        }
        ReadingJob job = jobFor(scanOf(draft));
        job.expected = {.flow = ReadingJob::Expected::Rows, .lineNumbers = pleading};
        // Keeps the digits alone, with one space for whatever stands between them. As the page
        // begins and ends with words, a lone 25 gives a space on both sides.
        return std::regex_replace(wordsOf(read(job)), std::regex("[^0-9]+"), " ");
    };
    // Shows that the margin numbers are read when nobody asks for their removal; otherwise the
    // next check would prove nothing. The last one makes sure that 25 is not taken for a line
    // number where the margin is empty.
    EXPECT_NE(wordsOn(true, false), " 25 ");
    EXPECT_EQ(wordsOn(true, true), " 25 ");
    EXPECT_EQ(wordsOn(false, true), " 25 ");
}

} // namespace
