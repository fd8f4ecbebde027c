// Pages of our own, read from their ink like any scan.
#include "toolkit/kernel/ReadPage.h"
#include "platform/core/Text.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/kernel/reading/CutNumbers.h"
#include "toolkit/kernel/reading/Figures.h"
#include "toolkit/kernel/reading/Ink.h"
#include "toolkit/kernel/reading/Signs.h"
#include "toolkit/store/PictureFile.h"
#include "toolkit/store/ZoneContent.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>
#include <random>
#include <regex>
#include <set>

namespace {

using namespace store;
using reading::centreOf;

constexpr int dpi = 200;
constexpr PageDraft::Look arial{12, false, false, u"Arial"};

const std::u16string prose =
    u"The second volume is more delicate than the first. Its paper has turned brown at the edges, and "
    u"some of the pages carry notes in pencil that nobody has read for many years.";

std::shared_ptr<Picture> scanOf(const PageDraft& draft, TextRef* drawn = nullptr) {
    std::shared_ptr<Picture> picture;
    const TextRef text = KernelComposePage(*draft.finish(), dpi, picture);
    if (drawn)
        *drawn = text;
    picture->drawnFrom = nullptr;
    return picture;
}

// With other greys.
std::shared_ptr<Picture> painted(const Picture& scan,
                                 const std::function<int(int x, int y, int grey)>& paint) {
    const Pixels page = scan.pixels().inDepth(8);
    const auto width = size_t(page.width());
    std::vector<uint8_t> rows(width * size_t(page.height()));
    page.toRows(rows.data(), width);
    for (size_t i = 0; i < rows.size(); ++i)
        rows[i] = uint8_t(std::max(0, paint(int(i % width), int(i / width), rows[i])));
    return Picture::from(Pixels::fromRows(rows.data(), {page.width(), page.height()}, 8, width), dpi, dpi);
}

ReadingJob jobFor(std::shared_ptr<Picture> picture, std::vector<ZoneData> zones = {},
                  bool background = false) {
    ReadingJob job(std::move(picture), {}, background, 0);
    for (const ZoneData& zone : zones)
        job.zones.push_back({LONG(job.zones.size() + 1), zone});
    return job;
}

ZoneData zone(LONG type, const LLEShape& shape) { return {.type = type, .shape = shape}; }

NodeRef read(const ReadingJob& job) {
    const ReadingResult result = KernelReadPage(job, [](int) { return true; });
    return result.text ? result.text->body : std::make_shared<TextNode>();
}

// Paragraphs and children, parted by '|'.
std::string wordsOf(const NodeRef& node) {
    std::string text = node->kind == LayoutKind::Picture ? "(picture)|" : "";
    for (const NodeRef& child : node->children)
        text += wordsOf(child) + "|";
    for (const ParagraphRef& paragraph : node->paragraphs) {
        for (const LLELetter& letter : paragraph->letters)
            text += platform::toUtf8({&letter.unit, 1});
        text += "|";
    }
    return text.substr(0, text.size() - 1);
}

std::string boldLettersOf(const NodeRef& body) {
    std::string bold;
    for (const NodeRef& block : body->children)
        for (const ParagraphRef& paragraph : block->paragraphs)
            for (const LLELetter& letter : paragraph->letters)
                if (letter.unit > u' ' && LLEFormatOf(letter.format).character.style & LLE_STYLE_BOLD)
                    bold += platform::toUtf8({&letter.unit, 1});
    return bold;
}

const LLECharFormat& lookOf(const NodeRef& node) {
    return LLEFormatOf(node->paragraphs.at(0)->letters.at(0).format).character;
}

PageDraft twoLines() {
    PageDraft draft({6000, 2400});
    draft.text({400, 400, 5600, 900}, u"The harbour in spring", arial);
    draft.text({400, 1400, 5600, 1900}, u"Boats are painted", arial);
    return draft;
}

TEST(ReadPage, LettersLieOnTheirInkAndAreCertain) {
    TextRef drawn;
    const NodeRef body = read(jobFor(scanOf(twoLines(), &drawn)));
    ASSERT_EQ(wordsOf(body), "The harbour in spring|Boats are painted");
    const auto &letters = body->children[0]->paragraphs[0]->letters,
               &truth = drawn->body->children[0]->paragraphs[0]->letters;
    for (size_t i = 0; i < letters.size(); ++i) {
        EXPECT_NEAR(centreOf(letters[i].place).x, centreOf(truth[i].place).x, 20) << i;
        EXPECT_LT(letters[i].doubt(), 64);
        EXPECT_EQ(letters[i].flags, i + 1 == letters.size() ? LETTER_LINEEND : 0);
    }
}

TEST(ReadPage, ATitleATableAndAPictureKeepTheirLooksAndPlaces) {
    PageDraft draft({8000, 9000});
    draft.text({500, 400, 7500, 1600}, u"Harbour", {44, true, false, u"Arial"});
    draft.text({500, 1900, 7500, 3400}, prose, arial);
    draft.table({600, 3700, 7000, 5200}, {{u"Item", u"Sum"}, {u"Paper", u"4"}, {u"Binding", u""}}, arial);
    draft.picture({600, 5700, 7000, 8500});
    const NodeRef body = read(jobFor(scanOf(draft)));
    ASSERT_EQ(wordsOf(body), "Harbour|" + platform::toUtf8(prose) + "|Item|Sum|Paper|4|Binding||(picture)");
    EXPECT_NEAR(lookOf(body->children[0]).size, 4400, 300);
    EXPECT_EQ(lookOf(body->children[0]).style, LLE_STYLE_BOLD);
    EXPECT_NEAR(lookOf(body->children[1]).size, 1200, 100);
    EXPECT_EQ(lookOf(body->children[1]).style, 0);
    const NodeRef cell = body->children[2]->children.at(3);
    EXPECT_EQ(cell->cell, (TextNode::Cell{1, 1}));
    EXPECT_NEAR(cell->shape.bound.left, 3800, 30);
    EXPECT_EQ(cell->border.Line(LLE_SIDE_TOP).style, LLE_LINE_SINGLE);
    const NodeRef paper = body->children[2]->children.at(2);
    EXPECT_EQ(paper->paragraphs.at(0)->format.left, 0); // its padding is no indent
}

TEST(ReadPage, FacesAreToldApart) {
    const PageDraft::Look looks[] = {{12, false, false, u"Times New Roman"},
                                     {12, false, true, u"Times New Roman"},
                                     {12, false, false, u"Arial"},
                                     {12, false, false, u"Courier New"}};
    PageDraft draft({6000, 4000});
    for (int top = 400; const PageDraft::Look& look : looks) {
        draft.text({400, top, 5600, top + 500}, u"Nothing familiar remained", look);
        top += 800;
    }
    const NodeRef body = read(jobFor(scanOf(draft), {zone(HM::ZT_TEXT, RECT{200, 200, 5800, 3800})}));
    for (size_t i = 0; i < std::size(looks); ++i) {
        const LLELetterFormat& format =
            LLEFormatOf(body->children.at(0)->paragraphs.at(i)->letters.at(10).format);
        EXPECT_EQ(format.font.name, looks[i].face) << i;
        EXPECT_EQ(format.character.style, looks[i].italic ? LLE_STYLE_ITALIC : 0) << i;
    }
}

void expectHeadingKept(const PageDraft::Look& heading, const char16_t* textFace) {
    PageDraft draft({8000, 4000});
    draft.text({500, 400, 7500, 1200}, u"Opening hours", heading);
    draft.text({500, 1600, 7500, 3400}, prose, {11, false, false, textFace});
    const NodeRef body = read(jobFor(scanOf(draft)));
    EXPECT_EQ(lookOf(body->children.at(0)).style, heading.bold ? LLE_STYLE_BOLD : 0)
        << heading.points << ' ' << platform::toUtf8(heading.face) << '/' << platform::toUtf8(textFace);
    EXPECT_EQ(lookOf(body->children.at(1)).style, 0);
}

TEST(ReadPage, HeadingsAreBoldOrNotInWhateverFaceAndSize) {
    const char16_t *const arial = u"Arial", *const times = u"Times New Roman";
    for (const auto& [face, textFace] : {std::pair(arial, times), {times, arial}, {times, times}})
        for (const int points : {12, 14, 24})
            for (const bool bold : {false, true})
                expectHeadingKept({points, bold, false, face}, textFace);
}

TEST(ReadPage, HeadingsAboveTypewrittenTextAreBoldOrNot) {
    for (const char16_t* const face : {u"Courier New", u"Arial"})
        for (const bool bold : {false, true})
            expectHeadingKept({14, bold, false, face}, u"Courier New");
}

TEST(ReadPage, AShortWordIsBoldAmongBoldOnes) {
    PageDraft draft({13000, 4000});
    draft.text({500, 400, 12500, 800}, u"Nobody who stays for", arial);
    draft.text({2900, 400, 12500, 800}, u"less than a week", {12, true, false, u"Arial"});
    draft.text({4800, 400, 12500, 800}, u"in the harbour pays for it.", arial);
    draft.text({500, 1000, 12500, 3400}, prose, arial);
    EXPECT_EQ(boldLettersOf(read(jobFor(scanOf(draft)))), "lessthanaweek");
}

TEST(ReadPage, TheHeavierStrokesOfATypewriterAreNotBold) {
    PageDraft draft({8000, 4000});
    draft.text({500, 400, 7500, 3800}, prose + u" " + prose, {12, false, false, u"Courier New"});
    const std::shared_ptr<Picture> even = scanOf(draft);
    const Pixels page = even->pixels().inDepth(8);
    const auto typed = painted(*even, [&](int x, int y, int grey) {
        const double force = std::sin(x / 80.0 + y / 25.0) / 2 + 0.5;
        const int beside = std::min(GetRValue(page.colourAt(x - 1, y)), GetRValue(page.colourAt(x + 1, y)));
        return grey - int(force * std::max(0, grey - beside));
    });
    EXPECT_EQ(boldLettersOf(read(jobFor(typed))), "");
}

TEST(ReadPage, LinesWithoutTallLettersHaveTheSizeOfTheOthers) {
    PageDraft draft({7000, 4000});
    draft.text({500, 400, 6500, 900}, u"Her brother has told us all about it.", arial);
    draft.text({500, 1300, 6500, 1800}, u"we saw our men now as we see a raven", arial);
    const NodeRef body = read(jobFor(scanOf(draft)));
    EXPECT_EQ(lookOf(body->children.at(0)).size, 1200);
    EXPECT_EQ(lookOf(body->children.at(1)).size, 1200);
}

TEST(ReadPage, LinesOfAnAddressKeepTheirDistances) {
    constexpr int pitch = 300;
    PageDraft draft({7000, 4000});
    for (int top = 400;
         const char16_t* const line : {u"Bramley Dental Practice", u"22 High Street", u"Bramley"}) {
        draft.text({500, top, 6500, top + pitch}, line);
        top += pitch;
    }
    const NodeRef body = read(jobFor(scanOf(draft)));
    ASSERT_EQ(wordsOf(body), "Bramley Dental Practice|22 High Street|Bramley");
    const auto& lines = body->children.at(0)->paragraphs;
    ASSERT_EQ(lines.size(), 3u);
    for (const size_t i : {0, 1})
        EXPECT_NEAR(lines[i]->format.after, pitch - 1.15 * lookOf(body->children[0]).size / 5, 10) << i;
}

TEST(ReadPage, LettersAreAsWideAsThePrint) {
    const struct {
        const char16_t* face;
        int scale, tolerance; // 1/10 %
    } cases[] = {{u"Times New Roman", 1000, 0}, {u"Arial", 1000, 0}, {u"Arial", 820, 30}};
    for (const auto& row : cases) {
        PageDraft draft({8000, 4000});
        draft.text({500, 400, 7500, 3400}, prose, {11, false, false, row.face});
        const Pixels page = scanOf(draft)->pixels();
        const Pixels narrowed = page.scaled({page.width() * row.scale / 1000, page.height()});
        const NodeRef body = read(jobFor(Picture::from(narrowed, dpi, dpi)));
        EXPECT_NEAR(lookOf(body->children.at(0)).scale, row.scale, row.tolerance)
            << platform::toUtf8(row.face) << ' ' << row.scale;
    }
}

TEST(ReadPage, ANoteInNarrowerPrintThanTheTextKeepsItsWidth) {
    PageDraft draft({8000, 5000});
    draft.text({500, 400, 7500, 3000}, prose, {11, false, false, u"DejaVu Sans"});
    draft.text({500, 3800, 3000, 4800}, u"Please leave the keys with the harbour master before noon.",
               {11, false, false, u"Arial"});
    const NodeRef body = read(jobFor(scanOf(draft)));
    ASSERT_EQ(body->children.size(), 2u);
    const LLECharFormat& note = lookOf(body->children[1]);
    EXPECT_NEAR(note.size * note.scale / 1000, 1100, 70); // it may have got the size of the text
}

TEST(ReadPage, BulletsMakeAListAndWideGapsTabs) {
    PageDraft draft({6000, 3000});
    draft.text({400, 400, 5600, 1100}, u"• The first item\n• The other item", arial);
    draft.text({400, 1400, 2000, 2100}, u"Paper\nBinding", arial);
    draft.text({3000, 1400, 5600, 2100}, u"white\nblack", arial);
    const NodeRef box =
        read(jobFor(scanOf(draft), {zone(HM::ZT_TEXT, RECT{200, 200, 5800, 2800})}))->children.at(0);
    ASSERT_EQ(wordsOf(box), "The first item|The other item|Paper\twhite|Binding\tblack");
    EXPECT_EQ(box->paragraphs[1]->format.bullets.kind, LLE_LIST_BULLET);
    EXPECT_NEAR(box->paragraphs[2]->format.tabs.at(0).position, 3000 - 200, 120);
}

TEST(ReadPage, AListKeepsNumbersThatStandApart) {
    constexpr PageDraft::Look times{12, false, false, u"Times New Roman"};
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
    const std::regex numbered("1.\\sRopes and .*\\|2.\\sPapers of the boat\\|3.\\sLamps for .*\\|Warm");
    EXPECT_TRUE(std::regex_search(text, numbered)) << text;
}

// Lines as they are printed, from the left.
void drawLines(PageDraft& draft, int left, int& top, const std::vector<std::u16string>& lines,
               int pitch = 280) {
    for (const std::u16string& line : lines) {
        draft.text({left, top, 12900, top + 300}, line, arial);
        top += pitch;
    }
}

const std::vector<std::u16string> paragraph{
    u"The second volume is more delicate than the first. Its paper has turned brown at the edges,",
    u"and some of the pages carry notes in pencil that nobody has read for many years."};
const std::string wholeParagraph = platform::toUtf8(paragraph[0] + u" " + paragraph[1]);

TEST(ReadPage, TheMarksOfAListStandBeforeItsItems) {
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
            draft.text({1400, top, 1900, top + 300}, mark, arial);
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

TEST(ReadPage, ADateAtTheBeginningOfALineIsNoItem) {
    PageDraft draft({13000, 2000});
    int top = 400;
    drawLines(draft, 1400, top,
              {u"The next meeting of the council will be held in the great hall of the old school on the",
               u"12. November at ten, and everybody who wants to speak is asked to write to the clerk",
               u"before the third of the month."});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))).find('|'), std::string::npos);
}

TEST(ReadPage, TheShortLinesOfALetterStayApartAndALongTitleWhole) {
    PageDraft draft({13000, 6000});
    draft.text({1400, 400, 11000, 800}, u"What the harbour book tells about", {18, true, false, u"Arial"});
    draft.text({1400, 850, 11000, 1250}, u"Winters on the northern pier", {18, true, false, u"Arial"});
    int top = 1800;
    drawLines(draft, 1400, top, {u"Repair of the pier", u"Dear Sir or Madam,"}, 560);
    drawLines(draft, 1400, top, paragraph);
    top += 560;
    drawLines(draft, 1400, top, {u"Anna Pell", u"Head of Accounts"});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))),
              "What the harbour book tells about Winters on the northern pier|Repair of the pier|"
              "Dear Sir or Madam,|" +
                  wholeParagraph + "|Anna Pell|Head of Accounts");
}

TEST(ReadPage, LinesThatEndAtTheRightMarginStayApart) {
    PageDraft draft({13000, 6000});
    draft.text({8600, 400, 11000, 700}, u"4 Harbour Road", arial);
    draft.text({8300, 700, 11000, 1000}, u"Easthaven EH7 3JD", arial);
    int top = 1800;
    drawLines(draft, 1400, top, paragraph);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), "4 Harbour Road|Easthaven EH7 3JD|" + wholeParagraph);
}

TEST(ReadPage, AFooterOfTwoLongLinesStaysTwo) {
    PageDraft draft({13000, 6000});
    int top = 800;
    drawLines(draft, 1400, top, paragraph);
    draft.text({3010, 4800, 11000, 5050}, u"Weir Bakery, 4 Harbour Road, Easthaven, telephone 01632 960418",
               {10, false, false, u"Arial"});
    draft.text({3450, 5050, 11000, 5300}, u"Managing directors of the firm: Anna Pell and Edwin Moor",
               {10, false, false, u"Arial"});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))),
              wholeParagraph + "|Weir Bakery, 4 Harbour Road, Easthaven, telephone 01632 960418|"
                               "Managing directors of the firm: Anna Pell and Edwin Moor");
}

TEST(ReadPage, TextWithWideLineSpacingIsNotCut) {
    PageDraft draft({13000, 9000});
    int top = 400;
    std::string text;
    for (int i = 0; i < 6; ++i, top += 250) {
        drawLines(draft, 1400, top, paragraph, 560);
        text += (i ? "|" : "") + wholeParagraph;
    }
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), text);
}

TEST(ReadPage, DatesStandBeforeTheirTextsUnlessTheTextRunsOnBesideThem) {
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

// Each column of the rows begins at its own place.
void drawList(PageDraft& draft, int top, const std::vector<std::vector<std::u16string>>& rows,
              const std::vector<int>& columns) {
    for (const auto& row : rows) {
        for (size_t i = 0; i < row.size(); ++i)
            draft.text({columns[i], top, 11800, top + 300}, row[i], arial);
        top += 400;
    }
}

TEST(ReadPage, AListWithoutLinesIsReadInRowsHoweverShortItsEntriesAre) {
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

TEST(ReadPage, RunningTextStaysInItsColumnBesideAListAndDirtIsNoText) {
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

TEST(ReadPage, TheHeadingsOfColumnsStayWithTheirTexts) {
    constexpr PageDraft::Look heading{14, true, false, u"Arial"};
    PageDraft draft({10000, 4400});
    draft.text({500, 400, 4700, 800}, u"Prices", heading);
    draft.text({500, 850, 4700, 3900}, prose, arial);
    draft.text({5300, 400, 9500, 800}, u"Rooms", heading);
    draft.text({5300, 850, 9500, 3900}, prose, arial);
    const std::string text = platform::toUtf8(prose);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), "Prices|" + text + "|Rooms|" + text);
}

TEST(ReadPage, TheLastLineOfAColumnIsNoRunningFoot) {
    PageDraft draft({10000, 9000});
    draft.text({500, 600, 4700, 3900}, prose, arial);
    draft.text({500, 4000, 4700, 4300}, u"Tickets at the harbour office", arial);
    draft.text({5300, 600, 9500, 3900}, prose, arial);
    const std::string text = platform::toUtf8(prose);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), text + "|Tickets at the harbour office|" + text);
}

TEST(ReadPage, AnAddressAndTheDataBesideItAreReadOneByOne) {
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
        address.insert(address.begin(), u"Weir Bakery");
    }
}

TEST(ReadPage, TextThatFlowsAroundABoxStaysWhole) {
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
    EXPECT_TRUE(
        std::regex_search(text, std::regex("for the first.time. Whoever .* salt or herring only has to turn "
                                           "the leaves. .* grammar school,.who needed")))
        << text;
}

TEST(ReadPage, ANoteBesideAnItemStandsBehindIt) {
    PageDraft draft({13000, 4600});
    std::string text;
    int top = 400;
    for (const char16_t* name : {u"Ida", u"Nell", u"Col"}) {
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

TEST(ReadPage, AnAmountStandsWithItsEntryHoweverManyLinesThisHas) {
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

TEST(ReadPage, PricesStandBehindTheirGoodsWhereTwoListsStandSideBySide) {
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

TEST(ReadPage, ASingleDigitAtTheFootIsThePagesNumber) {
    PageDraft draft({7000, 4000});
    draft.text({500, 400, 6500, 1700}, prose, arial);
    draft.text({3400, 3200, 3800, 3600}, u"4", arial);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), platform::toUtf8(prose) + "|4");
}

TEST(ReadPage, OfAnEmptySheetOnlyTheNumberIsRead) {
    for (const std::u16string number : {u"7", u"118", u""}) {
        PageDraft draft({7000, 9000});
        draft.text({3300, 8300, 4100, 8600}, number, arial);
        unsigned chance = 1;
        const auto scan = painted(*scanOf(draft), [&](int x, int y, int grey) {
            const bool isSpeck = x % 301 < 4 && y % 301 < 4 && x / 301 == y / 301; // else grain
            return isSpeck ? 60 : grey - int((chance = chance * 1103515245 + 12345) >> 16) % 24;
        });
        const NodeRef body = read(jobFor(scan));
        EXPECT_EQ(wordsOf(body), platform::toUtf8(number));
    }
}

TEST(ReadPage, TwoColumnsOfContentsStayTwo) {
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

// With white print on dark bars there.
std::shared_ptr<Picture> withBars(const Picture& scan, std::span<const RECT> bars) {
    return painted(scan, [&](int x, int y, int grey) {
        const bool isOnBar = std::ranges::any_of(bars, [&](const RECT& bar) {
            const RECT place = scan.inPixels(bar);
            return x >= place.left && x < place.right && y >= place.top && y < place.bottom;
        });
        return isOnBar ? 255 - grey * 3 / 4 : grey;
    });
}

TEST(ReadPage, WhiteHeadingsOnDarkBarsAreReadInTheirPlaces) {
    PageDraft draft({7000, 4800});
    const RECT bars[] = {{400, 400, 6600, 800}, {400, 2600, 6600, 3000}};
    draft.text({500, 460, 6500, 800}, u"The harbour in spring", arial);
    draft.text({400, 900, 6600, 2300}, prose, arial);
    draft.text({500, 2660, 6500, 3000}, u"Boats are painted", arial);
    draft.text({400, 3100, 6600, 4500}, prose, arial);
    EXPECT_EQ(wordsOf(read(jobFor(withBars(*scanOf(draft), bars)))),
              "The harbour in spring|" + platform::toUtf8(prose) + "|Boats are painted|" +
                  platform::toUtf8(prose));
}

TEST(ReadPage, ADarkHeadIsTheFirstRowOfItsTableAndADarkTitleIsNot) {
    PageDraft draft({7000, 4600});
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
    EXPECT_EQ(body->children.at(0)->children.size(), 9u);
}

// A scanner's grain isn't the shades of a photograph.
TEST(ReadPage, LightPrintInADarkColumnIsReadThroughItsGrainThoughItSlants) {
    PageDraft draft({7000, 7000});
    draft.text({300, 500, 2900, 800}, u"Ingrid Halvorsen", arial);
    draft.text({300, 1200, 2900, 1500}, u"halvorsen@post.example", {10, false, false, u"Arial"});
    draft.text({300, 1900, 2900, 2200}, u"29 January 1992", arial);
    draft.text({3400, 500, 6700, 6500}, prose, arial);
    const auto scan = scanOf(draft);
    for (const double slant : {0.0, 0.01}) {
        std::minstd_rand grain;
        const auto column = painted(*scan, [&](int x, int y, int grey) {
            return x < 430 + slant * y ? 20 + int(grain() % 100) + (255 - grey) / 2 : grey;
        });
        const std::string words = wordsOf(read(jobFor(column)));
        for (const char* line : {"Ingrid Halvorsen", "halvorsen@post.example", "29 January 1992"})
            EXPECT_NE(words.find(line), std::string::npos) << words;
        EXPECT_EQ(words.find("(picture)"), std::string::npos) << words;
    }
}

TEST(ReadPage, FinePrintIsReadOnAPageThatSlantsALittle) {
    PageDraft draft({7000, 3000});
    draft.text({600, 700, 6400, 2600}, prose + u" " + prose, {8, false, false, u"Times New Roman"});
    const auto slanting = Picture::from(scanOf(draft)->pixels().rotated(0.03), dpi, dpi);
    for (const auto& zones :
         {std::vector<ZoneData>(), std::vector{zone(HM::ZT_TEXT, RECT{100, 100, 6900, 2900})}})
        EXPECT_EQ(wordsOf(read(jobFor(slanting, zones))), platform::toUtf8(prose + u" " + prose));
}

TEST(ReadPage, AnAddressKeepsItsLines) {
    PageDraft draft({6000, 3000});
    draft.text({400, 400, 5600, 1300}, u"Messrs. Hartley & Bloom\n14 Quay Street\nWhitby", arial);
    draft.text({400, 1600, 5600, 2600}, prose, arial);
    const std::string text = wordsOf(read(jobFor(scanOf(draft))));
    EXPECT_TRUE(text.starts_with("Messrs. Hartley & Bloom|14 Quay Street|Whitby|The second volume")) << text;
}

TEST(ReadPage, LinesAcrossThePageStandBetweenTheTextAboveAndBelow) {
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
    EXPECT_GE(tops.size(), 6u);
    EXPECT_TRUE(std::ranges::is_sorted(tops));
}

TEST(ReadPage, RowsOfDotsBecomeTabsWithLeaders) {
    PageDraft draft({6000, 2000});
    draft.text({400, 400, 5600, 1600},
               u"Introduction . . . . . . . . . . . . . . . . . . . . . . 12\n"
               u"The harbour in spring . . . . . . . . . . . . . . 34\n"
               u"Wait... it is number 1.2.3.4.5.6.7 in line",
               arial);
    const NodeRef body = read(jobFor(scanOf(draft)));
    ASSERT_EQ(wordsOf(body),
              "Introduction\t12|The harbour in spring\t34|Wait... it is number 1.2.3.4.5.6.7 in line");
    EXPECT_EQ(body->children.at(0)->paragraphs[0]->format.tabs.at(0).leader, LLE_LEADER_DOTS);
}

TEST(ReadPage, AFormZoneBecomesAFormWithFields) {
    PageDraft draft({6000, 3000});
    draft.text({400, 400, 1400, 800}, u"Name:", arial);
    draft.rule({1400, 640, 5000, 660});
    draft.text({400, 1200, 1400, 1600}, u"Street:", arial);
    draft.text({3500, 1200, 5000, 1600}, u"Number:", arial);
    draft.rule({400, 2300, 5000, 2320});
    const NodeRef body = read(jobFor(scanOf(draft), {zone(HM::ZT_FORM, RECT{200, 200, 5800, 2800})}));
    ASSERT_EQ(body->children.size(), 1u);
    std::vector<FormKind> kinds{body->children[0]->field};
    for (const NodeRef& field : body->children[0]->children)
        kinds.push_back(field->field);
    using enum FormKind;
    ASSERT_EQ(kinds, (std::vector{Form, Text, FillText, Text, Text, Line}));
    EXPECT_EQ(body->children[0]->children[1]->formData.text, u"Name");
}

TEST(ReadPage, TheTextInAFormsTableStandsClearOfItsLines) {
    PageDraft draft({5000, 2400});
    draft.table({400, 400, 4400, 2000}, {{u"Item", u"Price"}, {u"Paper", u"Forty"}}, arial);
    const NodeRef body = read(jobFor(scanOf(draft), {zone(HM::ZT_FORM, RECT{200, 200, 4600, 2200})}));
    ASSERT_EQ(body->children.size(), 1u);
    const NodeRef table = body->children[0]->children.at(0);
    ASSERT_EQ(table->field, FormKind::Table);
    ASSERT_EQ(table->children.size(), 4u);
    for (const NodeRef& cell : table->children) {
        const RECT &room = cell->shape.bound, &text = cell->children.at(0)->shape.bound,
                   &first = table->children[size_t(2 * cell->cell.row)]->children[0]->shape.bound;
        EXPECT_EQ(text.left - room.left, store::cellPadding.cx);
        EXPECT_GE(text.top - room.top, store::cellPadding.cy);
        EXPECT_LT(std::abs(text.top - first.top), 15) << "a row is level";
    }
}

TEST(ReadPage, TheLargeTitleOfAFormIsNotTakenForLines) {
    PageDraft draft({6000, 1600});
    draft.text({400, 400, 5600, 1200}, u"Membership", {20, false, false, u"Arial"});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft), {zone(HM::ZT_FORM, RECT{200, 200, 5800, 1400})}))),
              "Membership");
}

TEST(ReadPage, ASingleColumnIsReadAcrossThePageAndHasNoTables) {
    PageDraft draft({5000, 3500});
    draft.text({400, 300, 4600, 900}, u"The harbour in spring", arial);
    draft.table({400, 1400, 4400, 2600}, {{u"Item", u"Price"}, {u"Paper", u"Forty"}}, arial);
    const int sid = KernelCopySID(0);
    KernelSetProcessingMode(sid, PROCESSING_SINGLECOLUMN);
    const std::string words = wordsOf(read(ReadingJob(scanOf(draft), {}, false, sid)));
    KernelFreeSID(sid);
    EXPECT_TRUE(
        std::regex_match(words, std::regex("The harbour in spring\\|+Item\tPrice\\|+Paper\tForty\\|*")))
        << words;
}

TEST(ReadPage, APleadingLosesItsLineNumbersAndNoOtherNumbers) {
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
        return std::regex_replace(wordsOf(read(job)), std::regex("[^0-9]+"), " ");
    };
    EXPECT_NE(wordsOn(true, false), " 25 ");
    EXPECT_EQ(wordsOn(true, true), " 25 ");
    EXPECT_EQ(wordsOn(false, true), " 25 ");
}

TEST(ReadPage, AFormIsReadRowByRowAndTheCustomModeLooksForNothing) {
    PageDraft draft({8000, 5000});
    draft.text({400, 400, 3000, 1800}, u"Family name\nStreet\nHarbour", arial);
    draft.text({4500, 400, 7600, 1800}, u"Hollis\nQuay Street\nPortmarsh", arial);
    draft.rule({4500, 1500, 7600, 1515});
    const int sid = KernelCopySID(0);
    const auto wordsIn = [&](int mode) {
        KernelSetProcessingMode(sid, mode);
        return wordsOf(read(ReadingJob(scanOf(draft), {}, false, sid)));
    };
    const std::string rows = wordsIn(PROCESSING_FORM);
    EXPECT_TRUE(std::regex_match(
        rows, std::regex("Family name\\|Hollis\\|Street\\|Quay Street\\|Harbour\\|+Portmarsh\\|*")))
        << rows;

    draft.picture({400, 2200, 4000, 4600});
    EXPECT_NE(wordsIn(PROCESSING_AUTOMATIC).find("(picture)"), std::string::npos);
    EXPECT_EQ(wordsIn(PROCESSING_CUSTOM).find("(picture)"), std::string::npos);
    KernelFreeSID(sid);
}

// They are shown in another face than the scan's, which may be wider.
TEST(ReadPage, TheLabelsOfAFormHaveTheRoomUpToTheirNeighbours) {
    PageDraft draft({8000, 3000});
    draft.text({400, 400, 2000, 800}, u"Street", arial);
    draft.text({3000, 400, 5000, 800}, u"Telephone", arial);
    draft.text({400, 1400, 2000, 1800}, u"Town", arial);
    const int sid = KernelCopySID(0);
    KernelSetProcessingMode(sid, PROCESSING_FORM);
    const NodeRef form = read(ReadingJob(scanOf(draft), {}, false, sid))->children.at(0);
    ASSERT_EQ(form->children.size(), 3u);
    const RECT street = form->children[0]->shape.bound, telephone = form->children[1]->shape.bound;
    EXPECT_NEAR(street.right, telephone.left, 60);
    EXPECT_LE(street.right, telephone.left);
    EXPECT_NEAR(telephone.right, 8000, 2);
    EXPECT_NEAR(form->children[2]->shape.bound.right, 8000, 2);
    KernelFreeSID(sid);
}

TEST(ReadPage, AWordDividedAtTheEndOfALineHasASoftHyphen) {
    PageDraft draft({5000, 2000});
    draft.text({400, 400, 4800, 1800}, u"The paper of the old vol-\nume is more delicate.", arial);
    const NodeRef body = read(jobFor(scanOf(draft)));
    ASSERT_EQ(wordsOf(body), "The paper of the old vol\u00ADume is more delicate.");
    EXPECT_EQ(body->children[0]->paragraphs[0]->letters[24].flags, LETTER_HYPHEN | LETTER_LINEEND);
}

TEST(ReadPage, ZonesAreObeyed) {
    const RECT top{300, 300, 5700, 1000}, bottom{300, 1300, 5700, 2000};
    LLEShape notched = RECT{300, 300, 5700, 2000};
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
    const auto scan = scanOf(twoLines(), &drawn), known = scanOf(twoLines());
    known->drawnFrom = drawn;
    for (const auto& each : cases) {
        EXPECT_EQ(wordsOf(read(jobFor(scan, each.zones, each.background))), each.text) << each.name;
        if (!each.zones[0].shape.IsIrregular() && each.zones[0].shape.bound.top != 660) {
            EXPECT_EQ(wordsOf(read(jobFor(known, each.zones, each.background))), each.text) << each.name;
        }
    }
}

TEST(ReadPage, TheRoomAboveTheTextOfAZoneStaysBlank) {
    const auto scan = scanOf(twoLines());
    const auto topOfText = [&](const RECT& shape) {
        return read(jobFor(scan, {zone(HM::ZT_TEXT, shape)}))->children.at(0)->shape.bound.top;
    };
    const LONG close = topOfText({300, 1300, 5700, 2000});
    EXPECT_GE(close, 1300);
    EXPECT_NEAR(topOfText({300, 1000, 5700, 2000}), close, 15);
}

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
        EXPECT_NEAR(first.x, quarters == 1 ? 2400 - 610 : 610, 60);
        EXPECT_NEAR(first.y, quarters == 1 ? 550 : 6000 - 550, 60);
    }
}

TEST(ReadPage, APageOfMostlyVerticalTextIsReadInBothDirections) {
    PageDraft sideways({9000, 7000}), heading({7000, 1500});
    sideways.text({2600, 600, 8400, 6400}, prose + u" " + prose, arial);
    heading.text({600, 400, 6400, 1400}, u"The harbour in spring is full of boats that wait to be painted",
                 arial);
    const Pixels page = scanOf(sideways)->pixels().turned(1, false).with(scanOf(heading)->pixels(), {0, 0});
    const std::string words = wordsOf(read(jobFor(Picture::from(page, dpi, dpi))));
    EXPECT_NE(words.find("The harbour in spring"), words.npos) << words;
    EXPECT_NE(words.find("The second volume is more delicate"), words.npos) << words;
}

TEST(ReadPage, ATableZoneIsReadByItsOwnGrid) {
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
    table.grid = TableGrid(4400, 1400);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft), {table}))), "Item|Sum|Paper|40");
    table.shape = RECT{400, 1700, 4400, 1950}; // blank
    table.grid = TableGrid(4000, 250);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft), {table}))), "");
}

TEST(ReadPage, LargePrintInATableKeepsItsTallStrokes) {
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
        EXPECT_EQ(std::regex_replace(wordsOf(read(jobFor(scan, {zone(HM::ZT_TEXT, place)}))),
                                     std::regex("[|\t ]+"), " "),
                  "Thomas Halifax Hilda Tilbury Philip Dublin");
    }
}

TEST(ReadPage, ATableZoneKeepsRowsApartThatNoLineParts) {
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

TEST(ReadPage, ATableZoneRoundAListHasItsRowsAndColumns) {
    PageDraft draft({7000, 2400});
    const std::u16string rows[][3] = {
        {u"Ropes", u"47.25", u""}, {u"Paint for both\nboats", u"", u"118.50"}, {u"Nets", u"26.40", u""}};
    int top = 400;
    for (const auto& row : rows) {
        for (int column = 0; column < 3; ++column)
            draft.text({500 + 2300 * column, top, 6900, top + 700}, row[column], arial);
        top += row[0].size() > 5 ? 800 : 450;
    }
    ZoneData table = zone(HM::ZT_TABLE, RECT{300, 300, 6800, 2200});
    table.grid = TableGrid(6500, 1900);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft), {table}))),
              "Ropes|47.25||Paint for both boats||118.50|Nets|26.40|");
}

const std::vector<std::vector<std::u16string>> delivery{{u"Item", u"Town", u"Sum"},
                                                        {u"Ropes", u"Halifax", u"47.25"},
                                                        {u"Paint", u"Dublin", u"9.80"},
                                                        {u"Nets", u"Whitby", u"118.50"}};
const std::string deliveryWords = "Item|Town|Sum|Ropes|Halifax|47.25|Paint|Dublin|9.80|Nets|Whitby|118.50";

void drawFrame(PageDraft& draft, const RECT& place, const std::vector<int>& columns) {
    for (const int y : {int(place.top), int(place.bottom) - 15})
        draft.rule({place.left, y, place.right, y + 15});
    for (const int x : columns)
        draft.rule({x, place.top, x + 15, place.bottom});
}

TEST(ReadPage, AFrameWithColumnsHasRowsThoughNoLinePartsThem) {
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

TEST(ReadPage, HairlinesDotsAndDashesMakeATable) {
    PageDraft draft({8000, 3000});
    const std::vector<std::vector<std::u16string>> cells{
        {u"Goods", u"Shelf", u"Price"}, {u"Anchor", u"Left", u"118.50"}, {u"Lantern", u"Right", u"27.20"}};
    constexpr int left = 60, top = 60, width = 320, height = 80; // pixels; of each cell
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const int x = (left + column * width) * 1440 / dpi, y = (top + row * height) * 1440 / dpi;
            draft.text({x + 150, y + 150, x + 2200, y + 500}, cells[size_t(row)][size_t(column)], arial);
        }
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

TEST(ReadPage, RunningTextInFramedColumnsStaysText) {
    PageDraft draft({9000, 4200});
    drawFrame(draft, {400, 400, 8600, 3700}, {400, 4500, 8585});
    draft.text({550, 500, 4400, 3600}, prose, arial);
    draft.text({4650, 500, 8500, 3600}, prose, arial);
    // The rules have no words.
    const std::string text =
        std::regex_replace(wordsOf(read(jobFor(scanOf(draft)))), std::regex("\\|+"), "|");
    EXPECT_EQ(text, platform::toUtf8(u"|" + prose + u"|" + prose + u"|"));
}

TEST(ReadPage, ATableOnItsSideIsReadTheWayItStands) {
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

TEST(ReadPage, AHeadingThatStandsOnEndIsReadInItsCell) {
    PageDraft table({5000, 4000}), heading({1500, 400});
    drawFrame(table, {400, 400, 4000, 2200}, {400, 3000, 3985});
    drawFrame(table, {400, 2200, 4000, 2800}, {400, 3000, 3985});
    table.text({500, 2350, 2900, 2700}, u"Whitby", arial);
    table.text({3300, 2350, 3900, 2700}, u"12", arial);
    heading.text({50, 50, 1450, 350}, u"Swimming", arial);
    const Pixels turned = scanOf(heading)->pixels().turned(3, false);
    const Pixels page = scanOf(table)->pixels().with(turned, {3250 * dpi / 1440, 550 * dpi / 1440});
    const NodeRef body = read(jobFor(Picture::from(page, dpi, dpi)));
    ASSERT_EQ(wordsOf(body), "|Swimming|Whitby|12");
    EXPECT_EQ(body->children[0]->children[1]->direction, LLE_DIRECTION_UPWARDS);
}

TEST(ReadPage, AListWithoutLinesIsATableInTheLayoutsForTables) {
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
    EXPECT_EQ(wordsIn(PROCESSING_SPREADSHEET), title + "||" + rows)
        << "a row with a wide cell and two others";
    // Elsewhere a column that a row skips has its tab.
    const std::string text = wordsIn(PROCESSING_SINGLECOLUMN);
    EXPECT_NE(text.find("Salary\t\t980.00|\tHarbour\t26.40"), std::string::npos) << text;
}

TEST(ReadPage, NumbersThatPageAnalysisCutAreReadAgain) {
    using reading::OpticalReader;
    const auto block = [](const RECT& box, const std::u16string& text) {
        reading::Word word{.box = box};
        for (const char16_t unit : text)
            word.letters.push_back({unit, 90, box});
        return OpticalReader::Block{OpticalReader::Block::Kind::Text, box, {{.words = {word}, .box = box}}};
    };
    const OpticalReader::Block number = block({100, 100, 140, 130}, u"12"),
                               cents = block({155, 100, 200, 130}, u".85"),
                               column = block({300, 100, 340, 130}, u"7"),
                               word = block({155, 100, 200, 130}, u"kg");
    std::vector blocks{cents, column, number};
    reading::joinCutNumbers(blocks);
    ASSERT_EQ(blocks.size(), 2u);
    EXPECT_TRUE(blocks[1].isIncomplete);
    EXPECT_EQ(blocks[1].box.right, 200);
    blocks = {word, column, number};
    reading::joinCutNumbers(blocks);
    EXPECT_EQ(blocks.size(), 3u);
}

TEST(ReadPage, ANumberStaysInTheLineOfItsHeading) {
    using reading::OpticalReader;
    const auto block = [](LONG left, LONG top, const std::u16string& text) {
        const RECT box{left, top, left + 15 * LONG(text.size()), top + 30};
        reading::Word word{.box = box};
        for (const char16_t unit : text)
            word.letters.push_back({unit, 90, box});
        return OpticalReader::Block{OpticalReader::Block::Kind::Text, box, {{.words = {word}, .box = box}}};
    };
    std::vector blocks{block(100, 100, u"§1"), block(100, 400, u"§2"), block(180, 100, u"Keys"),
                       block(180, 200, u"Prose"), block(180, 400, u"Rent")};
    reading::joinHeadings(blocks);
    ASSERT_EQ(blocks.size(), 3u);
    EXPECT_EQ(blocks[0].lines[0].words.size(), 2u);
    EXPECT_EQ(blocks[0].box.left, 100);
    EXPECT_EQ(blocks[1].lines[0].words.size(), 1u);
    EXPECT_EQ(blocks[2].lines[0].words[0].letters[1].unit, u'2');
    blocks = {block(100, 100, u"2026."), block(180, 100, u"Keys"), block(180, 200, u"Prose")};
    reading::joinHeadings(blocks); // the end of a text that stands beside another
    EXPECT_EQ(blocks.size(), 3u);
    OpticalReader::Block text = block(180, 100, u"Prose");
    text.lines.push_back(block(180, 140, u"goes on").lines[0]);
    blocks = {block(100, 100, u"1"), block(100, 140, u"2"), text};
    reading::joinHeadings(blocks); // numbered lines
    EXPECT_EQ(blocks.size(), 3u);
}

// A frame with something in it or nothing.
void drawBox(PageDraft& draft, LONG x, LONG y, bool ticked) {
    constexpr int side = 220, line = 15;
    for (const int offset : {0, side - line}) {
        draft.rule({x, y + offset, x + side, y + offset + line});
        draft.rule({x + offset, y, x + offset + line, y + side});
    }
    if (ticked) {
        draft.rule({x + 60, y + 100, x + 160, y + 120});
        draft.rule({x + 100, y + 60, x + 120, y + 160});
    }
}

TEST(ReadPage, BoxesAreSignsAndFieldsWhetherTickedOrNot) {
    PageDraft draft({6000, 2600});
    int top = 400;
    for (const auto& [words, ticked] :
         {std::pair(u"Sailing boat", false), std::pair(u"Motor boat", true), std::pair(u"Barge", false)}) {
        drawBox(draft, 500, top + 80, ticked);
        draft.text({800, top, 5400, top + 400}, words, arial);
        top += 450;
    }
    const RECT place{300, 300, 5700, 2300};
    const auto scan = scanOf(draft);
    EXPECT_EQ(wordsOf(read(jobFor(scan, {zone(HM::ZT_TEXT, place)}))), "☐ Sailing boat|☒ Motor boat|☐ Barge");
    const NodeRef form = read(jobFor(scan, {zone(HM::ZT_FORM, place)}))->children.at(0);
    std::string fields;
    for (const NodeRef& field : form->children)
        fields += field->field == FormKind::CheckBox ? field->inputLine.value ? "x" : "o" : "t";
    EXPECT_EQ(fields, "otxtot");
}

TEST(ReadPage, ABoldLetterOnAScreenIsNoBox) {
    constexpr int screen = 96;
    for (const int points : {11, 13}) {
        PageDraft draft({8000, 1600});
        draft.text({500, 500, 7500, 1100}, u"Meeting on Thursday at noon", {points, true, false, u"Arial"});
        std::shared_ptr<Picture> picture;
        KernelComposePage(*draft.finish(), screen, picture);
        picture->drawnFrom = nullptr;
        EXPECT_EQ(wordsOf(read(jobFor(picture))), "Meeting on Thursday at noon") << points;
    }
}

TEST(ReadPage, ASolidSquareIsATickedBoxWhereOthersAreAsLarge) {
    const auto wordsWith = [](int side) {
        PageDraft draft({6000, 2000});
        drawBox(draft, 500, 480, false);
        draft.text({800, 400, 5400, 800}, u"Sailing boat", arial);
        draft.rule({500, 930, 500 + side, 930 + side});
        draft.text({800, 850, 5400, 1250}, u"Motor boat", arial);
        return wordsOf(read(jobFor(scanOf(draft), {zone(HM::ZT_TEXT, RECT{300, 300, 5700, 1700})})));
    };
    EXPECT_EQ(wordsWith(220), "☐ Sailing boat|☒ Motor boat");
    EXPECT_EQ(wordsWith(130).find("☒"), std::string::npos) << "a bullet";
}

TEST(ReadPage, ALineToFillInBelongsToItsLabelHoweverFarAndSlanted) {
    PageDraft draft({9000, 4000});
    const char16_t* const labels[] = {u"Name", u"Telephone number", u"Town"};
    for (int i = 0; i < 3; ++i) {
        draft.text({500, 600 + 800 * i, 4000, 900 + 800 * i}, labels[i], arial);
        draft.rule({4000, 850 + 800 * i, 8400, 870 + 800 * i});
    }
    const int sid = KernelCopySID(0);
    KernelSetProcessingMode(sid, PROCESSING_FORM);
    for (const double slant : {0.0, 0.02, -0.02}) {
        SCOPED_TRACE(slant);
        const auto scan = Picture::from(scanOf(draft)->pixels().rotated(slant), dpi, dpi);
        const NodeRef form = read(ReadingJob(scan, {}, false, sid))->children.at(0);
        std::vector<std::u16string> fields;
        for (const NodeRef& field : form->children)
            if (field->field == FormKind::FillText)
                fields.push_back(field->formData.text.GetString());
        EXPECT_EQ(fields, std::vector<std::u16string>(std::begin(labels), std::end(labels))) << wordsOf(form);
    }
    KernelFreeSID(sid);
}

TEST(ReadPage, ATickMayStickOutOfItsBox) {
    PageDraft draft({6000, 3600});
    const char16_t* const words[] = {u"Apple", u"Plum", u"Cherry", u"Grape"};
    for (int i = 0; i < 4; ++i) {
        const int top = 500 + 700 * i, side = 180 + 50 * i;
        for (const int offset : {0, side - 12}) {
            draft.rule({600, top + offset, 600 + side, top + offset + 12});
            draft.rule({600 + offset, top, 612 + offset, top + side});
        }
        for (int step = 0; i > 0 && step < side; step += 4) // from the middle of the box
            draft.rule({600 + side / 2 + step, top + side * 3 / 4 - step, 630 + side / 2 + step,
                        top + side * 3 / 4 - step + 20});
        draft.text({1200, top + side / 2 - 150, 5000, top + side / 2 + 150}, words[i], arial);
    }
    const std::regex marked("☐.Apple\\|☒.Plum\\|☒.Cherry\\|☒.Grape");
    const auto scan = scanOf(draft);
    for (const int resolution : {150, 200}) {
        const SIZE size{scan->width() * resolution / dpi, scan->height() * resolution / dpi};
        const std::string text =
            wordsOf(read(jobFor(Picture::from(scan->pixels().scaled(size), resolution, resolution))));
        EXPECT_TRUE(std::regex_search(text, marked)) << resolution << text;
    }
}

TEST(ReadPage, AFormZoneKeepsItsOuterLines) {
    PageDraft draft({6000, 3000});
    for (const int y : {400, 2500})
        draft.rule({400, y, 5600, y + 15});
    draft.text({600, 1000, 3000, 1400}, u"Family name", arial);
    const NodeRef form =
        read(jobFor(scanOf(draft), {zone(HM::ZT_FORM, RECT{300, 300, 5700, 2620})}))->children.at(0);
    EXPECT_EQ(
        std::ranges::count(form->children, FormKind::Line, [](const auto& node) { return node->field; }), 2);
}

TEST(ReadPage, AChartIsOnePictureWithItsLabels) {
    PageDraft draft({9000, 8000});
    draft.text({600, 400, 8400, 1800}, prose, arial);
    draft.rule({1500, 2400, 1520, 6400});
    draft.rule({1500, 6380, 8000, 6400});
    for (int i = 0; i < 7; ++i) {
        const int x = 1900 + 850 * i, y = 3000 + 700 * i % 2900;
        draft.rule({x, y, x + 350, 6400});
        draft.text({x - 50, y - 400, x + 700, y}, platform::format(u"%d", {91 - 7 * i}), arial);
        draft.text({x - 80, 6450, x + 700, 6800}, platform::format(u"%d", {1920 + i}),
                   {9, false, false, u"Arial"});
    }
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), platform::toUtf8(prose) + "|(picture)");
}

TEST(ReadPage, WhatSaysLittleTakesTheFaceAndSizeOfItsSurroundings) {
    const auto looksOn = [](const PageDraft::Look& look) {
        PageDraft draft({8000, 5000});
        draft.text({400, 400, 7600, 1900}, prose, look);
        draft.table({400, 2400, 7000, 4000}, {{u"Thread", u"1,047.25"}, {u"No.", u"7"}, {u"2", u"11"}}, look);
        std::set<std::pair<std::string, int>> looks;
        const std::function<void(const NodeRef&)> collect = [&](const NodeRef& node) {
            std::ranges::for_each(node->children, collect);
            for (const ParagraphRef& paragraph : node->paragraphs)
                for (const LLELetter& letter : paragraph->letters) {
                    const LLELetterFormat& format = LLEFormatOf(letter.format);
                    looks.emplace(platform::toUtf8(format.font.name.GetString()), format.character.size);
                }
        };
        collect(read(jobFor(scanOf(draft))));
        return looks;
    };
    for (const char16_t* face : {u"Arial", u"Courier New", u"Times New Roman"}) {
        const auto looks = looksOn({12, false, false, face});
        ASSERT_EQ(looks.size(), 1u) << platform::toUtf8(face);
        EXPECT_EQ(looks.begin()->first, platform::toUtf8(face));
        EXPECT_NEAR(looks.begin()->second, 1200, 100);
    }
}

TEST(ReadPage, ADropCapBelongsToItsWord) {
    for (const auto& [capital, end, behind, expected] :
         {std::tuple(u"P", 1420, u"ettigrew", "Pettigrew went"),
          {u"O", 1420, u"ver", "Over went"},
          {u"S", 1420, u"ome", "Some went"},
          {u"M", 1640, u"any", "Many went"}, // may be taken for a signature
          {u"A", 1420, u"lthough", "Although went"},
          {u"A", 1420, u"boat", "A boat went"}}) {
        PageDraft draft({9000, 3000});
        draft.text({800, 822, 1700, 1900}, capital, {.points = 44});
        draft.text({end, 900, 8600, 1656},
                   behind +
                       std::u16string(u" went down to the quay before sunrise, when the tide was low\n") +
                       u"and no boat could leave. He met the pilot there, and both of them");
        draft.text({800, 1656, 8600, 2500},
                   u"So they went home. The soup was warm, and nobody asked anything.");
        const auto scan = scanOf(draft);
        for (const std::vector<ZoneData>& zones :
             {std::vector<ZoneData>(), {zone(HM::ZT_TEXT, RECT{600, 600, 8800, 2800})}}) {
            const std::string words = wordsOf(read(jobFor(scan, zones)));
            EXPECT_NE(words.find(expected), words.npos) << words;
        }
    }
}

TEST(ReadPage, ADropCapLeavesItsLineTheSizeOfTheOthers) {
    PageDraft draft({9000, 3000});
    draft.text({800, 822, 1400, 1900}, u"P", {.points = 44});
    draft.text({1360, 900, 8600, 1656},
               u"ettigrew went down to the quay before sunrise, when the tide was low\n"
               u"and no boat could leave. He met the pilot there, and both of them\n"
               u"waited for the wind, which had turned. Nobody wanted to stay.");
    draft.text({800, 1656, 8600, 2500}, u"So they went home. The soup was warm, and nobody asked anything.");
    const auto scan = scanOf(draft);
    const NodeRef body = read(jobFor(scan));
    for (const NodeRef& box : body->children)
        for (const ParagraphRef& paragraph : box->paragraphs)
            for (const LLELetter& letter : paragraph->letters)
                if (letter.unit == u'w')
                    EXPECT_LE(LLEFormatOf(letter.format).character.size, 1400);
}

TEST(ReadPage, TheShortLinesBesideADropCapAreOneParagraph) {
    PageDraft draft({9000, 4000});
    draft.text({800, 822, 1400, 1900}, u"P", {.points = 44});
    int top = 900;
    drawLines(draft, 1360, top, {u"ettigrew went to the", u"quay before the tide", u"was low and no boat"});
    drawLines(draft, 800, top,
              {u"could leave the harbour. He met the pilot", u"there and both of them waited for the wind"});
    const std::string words = wordsOf(read(jobFor(scanOf(draft))));
    EXPECT_TRUE(words.starts_with("Pettigrew went to the quay before the tide was low and no boat could"))
        << words;
}

TEST(ReadPage, SmallBoldLettersAreNoBullets) {
    constexpr PageDraft::Look bold{8, true, false, u"Arial"}, plain{8, false, false, u"Arial"};
    PageDraft draft({9000, 3000});
    int top = 400;
    for (const char16_t* answer : {u"Loire and Seine", u"Rhine and Main", u"Thames and Severn"}) {
        draft.text({900, top, 1200, top + 300}, u"B", bold);
        draft.text({1300, top, 5000, top + 300}, answer, plain);
        top += 320;
    }
    const std::string words = wordsOf(read(jobFor(scanOf(draft))));
    EXPECT_EQ(std::ranges::count(words, 'B'), 3) << words;
}

TEST(ReadPage, AHeadingKeepsItsOwnFace) {
    PageDraft draft({8000, 5000});
    draft.text({400, 400, 7600, 1100}, u"Report of the year", {25, true, false, u"Arial"});
    draft.text({400, 1400, 7600, 3400}, prose, {12, false, false, u"Times New Roman"});
    const NodeRef body = read(jobFor(scanOf(draft)));
    std::vector<std::string> faces;
    for (const NodeRef& block : body->children)
        for (const ParagraphRef& paragraph : block->paragraphs)
            faces.push_back(
                platform::toUtf8(LLEFormatOf(paragraph->letters.front().format).font.name.GetString()));
    EXPECT_EQ(faces, (std::vector<std::string>{"Arial", "Times New Roman"}));
}

TEST(ReadPage, ParagraphsFollowSizesAndSentences) {
    PageDraft draft({7000, 2600});
    draft.text({400, 400, 6600, 800}, u"The harbour in spring", {16, false, false, u"Arial"});
    draft.text(
        {400, 800, 6600, 2200},
        u"The boats that wait to be painted\nlie on the quay beside the office of the town.\nNobody has "
        u"counted them.",
        arial);
    EXPECT_EQ(
        wordsOf(read(jobFor(scanOf(draft), {zone(HM::ZT_TEXT, RECT{300, 300, 6700, 2400})}))),
        "The harbour in spring|The boats that wait to be painted lie on the quay beside the office of the "
        "town. Nobody has counted them.");
}

TEST(ReadPage, TheContentOfAZoneIsObeyed) {
    PageDraft draft({6000, 2000});
    draft.text({400, 400, 5600, 900}, u"The harbour", arial);
    draft.text({400, 1200, 5600, 1700}, u"1,047.25 118.50", arial);
    const auto scan = scanOf(draft);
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
    EXPECT_FALSE(hasSmall(readAs(300, HM::ZFILTER_UPPERCASE, HM::ZFILL_DEFAULT)));
    EXPECT_FALSE(hasSmall(readAs(300, 0, HM::ZFILL_DOTDIGIT)));
    EXPECT_EQ(readAs(1100, HM::ZFILTER_DIGIT | HM::ZFILTER_PLUS, HM::ZFILL_DEFAULT), "1,047.25 118.50");
    EXPECT_EQ(readAs(300, 0, HM::ZFILL_NOOCR), "(picture)");
}

TEST(ReadPage, FinePrintIsNoRowOfDots) {
    PageDraft draft({4000, 1600});
    draft.text({300, 300, 3800, 1500}, prose + u" " + prose, {5, false, false, u"Arial"});
    std::shared_ptr<Picture> picture;
    KernelComposePage(*draft.finish(), 300, picture);
    picture->drawnFrom = nullptr;
    EXPECT_EQ(wordsOf(read(jobFor(picture))), platform::toUtf8(prose + u" " + prose));
}

// What `shade` makes of a grey, at a place given by its share of the width and height.
std::shared_ptr<Picture> shaded(const Pixels& pixels,
                                const std::function<COLORREF(int, double, double)>& shade) {
    const auto surface =
        platform::Surface::create(pixels.width(), pixels.height(), platform::PixelFormat::Rgb32);
    for (int y = 0; y < pixels.height(); ++y)
        for (int x = 0; x < pixels.width(); ++x)
            surface->setPixel(x, y,
                              shade(GetRValue(pixels.colourAt(x, y)), double(x) / pixels.width(),
                                    double(y) / pixels.height()));
    return Picture::from(Pixels(*surface), dpi, dpi);
}

TEST(ReadPage, WhitePrintOnAColouredPageIsReadAndKeptWhenCleaned) {
    PageDraft title({6000, 4000}), page({7000, 3500});
    title.text({600, 900, 5800, 2500}, u"Menu", {40, false, false, u"Arial"});
    page.text({600, 900, 6400, 3000}, prose, arial);
    for (const auto& [draft, text, size] :
         {std::tuple(title, std::string("Menu"), 4000), std::tuple(page, platform::toUtf8(prose), 1200)}) {
        const auto picture = shaded(scanOf(draft)->pixels(), [](int grey, double, double) {
            return RGB(255 - grey * 220 / 255, 255 - grey * 200 / 255, 255 - grey * 130 / 255);
        });
        const auto clean = KernelCleanPicture(*picture);
        ASSERT_TRUE(clean);
        for (const auto& each : {picture, clean}) {
            const NodeRef body = read(jobFor(each));
            ASSERT_EQ(wordsOf(body), text);
            EXPECT_NEAR(lookOf(body->children[0]).size, size, size / 10);
        }
    }
}

TEST(ReadPage, CleaningEvensOutAShadowAndLeavesAPhotographAlone) {
    PageDraft draft({7000, 7000});
    draft.text({600, 600, 6400, 2500}, prose, arial);
    const auto shadow = shaded(scanOf(draft)->pixels(), [](int grey, double, double y) {
        const int light = int(240 - 130 * y * y);
        return RGB(grey * light / 255, grey * light / 255, grey * light / 280);
    });
    const Pixels clean = KernelCleanPicture(*shadow)->pixels();
    for (int y = 10; y < clean.height(); y += 10)
        ASSERT_EQ(clean.colourAt(30, y), RGB(255, 255, 255)) << y;

    const auto photograph = shaded(Pixels(*platform::Surface::create(800, 800, platform::PixelFormat::Rgb32)),
                                   [](int, double x, double y) {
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
    const auto desk =
        platform::Surface::create(2 * sheet.width(), 2 * sheet.height(), platform::PixelFormat::Rgb32);
    for (int y = 0; y < desk->height; ++y)
        for (int x = 0; x < desk->width; ++x)
            desk->setPixel(x, y, RGB(70, 70, 70));
    const auto photograph = Picture::from(
        Pixels(*desk).inDepth(8).with(sheet, {sheet.width() / 2, sheet.height() / 2}), dpi, dpi);
    const auto clean = KernelCleanPicture(*photograph);
    ASSERT_TRUE(clean);
    for (const auto& picture : {photograph, clean})
        EXPECT_EQ(wordsOf(read(jobFor(picture))), platform::toUtf8(prose));
}

TEST(ReadPage, ASkewedPageIsReadAndCanBeStraightened) {
    PageDraft draft({7000, 3500});
    draft.text({600, 900, 6400, 3000}, prose, arial);
    const auto skewed = Picture::from(scanOf(draft)->pixels().rotated(0.05), dpi, dpi);
    const NodeRef body = read(jobFor(skewed));
    ASSERT_EQ(wordsOf(body), platform::toUtf8(prose));
    for (const LLELetter& letter : body->children[0]->paragraphs[0]->letters)
        EXPECT_TRUE(letter.unit == u' ' ||
                    skewed->blackWhite()->pixels().countInk(skewed->inPixels(letter.place)) > 0);

    double turnedBy = 0;
    const auto clean = KernelCleanPicture(*skewed, {}, &turnedBy);
    EXPECT_NEAR(turnedBy, -0.05, 0.005);
    EXPECT_EQ(clean->width(), skewed->width());
    EXPECT_NEAR(reading::straighteningAngle(skewed->blackWhite()->pixels(), dpi), -0.05, 0.005);
    EXPECT_EQ(reading::straighteningAngle(clean->blackWhite()->pixels(), dpi), 0);
}

TEST(ReadPage, SignsAreToldApartByTheirShapes) {
    constexpr PageDraft::Look large{16, false, false, u"Arial"};
    PageDraft draft({11000, 5000});
    draft.text({400, 400, 10600, 1000}, u"If I can, I shall mix them – not 50% – on pages 12–15.", large);
    draft.text({400, 2000, 10600, 2600}, u"Home | News | Sport: well-known, 5 × 4 large, in % of sales",
               large);
    draft.text({400, 3600, 10600, 4400}, u"Take 1½ pints and 5% more", {24, false, false, u"Arial"});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))),
              "If I can, I shall mix them – not 50% – on pages 12–15.|"
              "Home | News | Sport: well-known, 5 × 4 large, in % of sales|"
              "Take 1½ pints and 5% more");
}

TEST(ReadPage, OnlyWhatIsCountedHasRomanNumerals) {
    const std::pair<std::vector<std::u16string>, std::u16string> cases[] = {
        {{u"Part", u"Il"}, u"II"},        {{u"Part", u"Ill:"}, u"III:"}, {{u"Kapitel", u"Vlll."}, u"VIII."},
        {{u"mentally", u"Ill"}, u"Ill"},  {{u"part.", u"Ill"}, u"Ill"},  {{u"Jong", u"Il"}, u"Il"},
        {{u"Ill", u"people"}, u"people"}, {{u"part", u"ill"}, u"ill"}};
    for (const auto& [words, last] : cases) {
        reading::Line line;
        for (const std::u16string& text : words)
            for (reading::Word& word = line.words.emplace_back(); const char16_t unit : text)
                word.letters.push_back({unit, 90, {}});
        std::vector<reading::Element> elements{{.lines = {line}}};
        reading::settleSigns(elements, [](const std::u16string&) { return true; });
        std::u16string text;
        for (const reading::Letter& letter : elements[0].lines[0].words[1].letters)
            text += letter.unit;
        EXPECT_EQ(text, last);
    }
}

TEST(ReadPage, IAmStaysTwoWordsAndNamesStayOne) {
    PageDraft draft({11000, 2000});
    draft.text({400, 400, 10600, 1000}, u"As you know, I am sure that Liam, Ian and Siam are names.", arial);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))),
              "As you know, I am sure that Liam, Ian and Siam are names.");
}

// German data know no "§", and any data may misread a number.
TEST(ReadPage, DoubtfulNumbersAndSectionsAreReadASecondTime) {
    PageDraft draft({8000, 2400});
    draft.text({400, 400, 7600, 900}, u"17,31 § 7 83 1,581.48 1,276.12 1, 276.12 1,618.29");
    TextRef drawn;
    const reading::Cutout cutout(*scanOf(draft, &drawn));
    const auto& letters = drawn->body->children[0]->paragraphs[0]->letters;
    const auto misread = [&](size_t first, size_t count, std::u16string_view text, float confidence) {
        const RECT box =
            cutout.fromPage(reading::united(letters[first].place, letters[first + count - 1].place));
        reading::Word word{.confidence = confidence, .box = box};
        for (const char16_t unit : text)
            word.letters.push_back({unit, confidence, box});
        return word;
    };
    reading::Line line{.words = {misread(0, 5, u"1431", 40), misread(6, 3, u"87", 97),
                                 misread(10, 2, u"83", 97), misread(13, 8, u"1,581.48", 40),
                                 misread(22, 2, u"1,", 40), misread(24, 6, u"276.12", 90),
                                 misread(31, 2, u"1,", 90), misread(34, 6, u"276.12", 90),
                                 misread(41, 8, u"1.,.618.29", 58)}};
    std::vector<reading::OpticalReader::Block> blocks{{.box = cutout.frame, .lines = {line}}};
    reading::OpticalReader reader({"eng"});
    reading::readFiguresAgain(blocks, cutout, reader);
    std::u16string text;
    for (const reading::Word& word : blocks[0].lines[0].words) {
        for (const reading::Letter& letter : word.letters)
            text += letter.unit;
        text += u' ';
    }
    EXPECT_EQ(text, u"17,31 § 7 83 1,581.48 1,276.12 1, 276.12 1,618.29 ");
}

TEST(ReadPage, TheFiguresOfNotesAreRaisedAndOtherRaisedSignsStay) {
    PageDraft draft({11000, 3000});
    draft.text({400, 400, 10600, 900}, u"It rained until the early hours of the morning.", arial);
    draft.text({400, 1600, 10600, 2100}, u"All the guests’ beds were taken at 18°, and Acme® paid.", arial);
    TextRef drawn;
    scanOf(draft, &drawn);
    const auto& first = drawn->body->children[0]->paragraphs[0]->letters;
    const LONG top = first.front().place.top - 80, left = first.back().place.right - 45;
    draft.text({left, top, left + 400, top + 300}, u"3", {8, false, false, u"Arial"});

    const NodeRef body = read(jobFor(scanOf(draft)));
    EXPECT_EQ(wordsOf(body), "It rained until the early hours of the morning.3|"
                             "All the guests’ beds were taken at 18°, and Acme® paid.");
    for (const LLELetter& letter : body->children.at(0)->paragraphs.at(0)->letters)
        EXPECT_EQ(LLEFormatOf(letter.format).character.position == LLE_POSITION_SUPERSCRIPT,
                  letter.unit == u'3');
}

TEST(ReadPage, TheHookOfAnFIsNoDotOfTheNextLetter) {
    PageDraft draft({11000, 2000});
    draft.text({400, 400, 10600, 1000}, u"Nous préférons la fédération, Noël.",
               {14, false, true, u"Times New Roman"});
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), "Nous préférons la fédération, Noël.");
}

TEST(ReadPage, APageThatLiesUpsideDownIsReadTurnedWhereTheCallerTurnsIt) {
    PageDraft draft({7000, 3500});
    draft.text({600, 900, 6400, 3000}, prose, arial);
    const auto upright = scanOf(draft);
    ReadingJob job = jobFor(upright->turned(2, false));
    const auto read = [&] { return KernelReadPage(job, [](int) { return true; }); };
    const ReadingResult asItLies = read();
    EXPECT_FALSE(asItLies.isUpsideDown);
    EXPECT_TRUE(asItLies.isDoubtful);

    job.mayTurn = true;
    const ReadingResult turned = read();
    EXPECT_TRUE(turned.isUpsideDown);
    EXPECT_FALSE(turned.isDoubtful);
    EXPECT_EQ(wordsOf(turned.text->body), platform::toUtf8(prose));

    job.picture = upright;
    EXPECT_FALSE(read().isUpsideDown);
    job.picture = Picture::from(upright->pixels().whitened(std::array{upright->pixels().bounds()}), dpi, dpi);
    EXPECT_FALSE(read().isDoubtful) << "a blank page";
}

TEST(ReadPage, ABlankFieldOfATemplateIsNoUnreadPrintUnlessTheSheetLiesUpsideDown) {
    PageDraft draft({7000, 4000});
    draft.text({600, 500, 6400, 2600}, prose, arial);
    const auto upright = scanOf(draft);
    ReadingJob job = jobFor(upright, {zone(HM::ZT_TEXT, RECT{600, 3000, 6400, 3400})});
    const auto isDoubtful = [&] { return KernelReadPage(job, [](int) { return true; }).isDoubtful; };
    EXPECT_FALSE(isDoubtful());
    job.picture = upright->turned(2, false);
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
    std::vector<RECT> streets;
    for (int y = 0; y < half; y += dpi / 8)
        streets.push_back({0, y, page.width(), y + 3});
    const Pixels plan = page.whitened(std::array{page.bounds()}).part({0, 0, page.width(), half});
    const Pixels whole = page.with(plan.blackened(streets).rotated(0.1), {0, half});
    EXPECT_EQ(reading::straighteningAngle(whole.blackWhite(), dpi), 0);
    EXPECT_NEAR(reading::straighteningAngle(whole.rotated(0.05).blackWhite(), dpi), -0.05, 0.005);
}

TEST(ReadPage, AScreenshotIsReadThoughItsFileStatesNoResolution) {
    PageDraft draft({9000, 3500});
    draft.text({600, 900, 8400, 3000}, prose, arial);
    const Pixels page = scanOf(draft)->pixels();
    const auto load = [&](SIZE stated) {
        const auto small = page.scaled({page.width() * 96 / dpi, page.height() * 96 / dpi});
        return loadPictures(small.toBmp(stated)).pictures.at(0);
    };
    EXPECT_FALSE(load({96, 96})->hasGuessedDpi());
    const auto picture = load({0, 0});
    EXPECT_TRUE(picture->hasGuessedDpi());
    EXPECT_EQ(picture->xDpi, 300) << "the page's size doesn't depend on what is on it";
    EXPECT_EQ(wordsOf(read(jobFor(picture))), platform::toUtf8(prose));
}

TEST(ReadPage, TrainingHasTheLastWord) {
    ReadingJob job = jobFor(scanOf(twoLines()));
    job.applyTraining = [](Picture& blackWhite, std::vector<LLELetter>& letters) {
        letters.at(0).unit = char16_t(u'0' + blackWhite.depth());
    };
    EXPECT_EQ(wordsOf(read(job)), "1he harbour in spring|1oats are painted");
}

TEST(ReadPage, ReadsInTheLanguagesThatAreInstalled) {
    ReadingJob job = jobFor(scanOf(twoLines()));
    job.languages = {"none"};
    EXPECT_EQ(KernelReadPage(job, [](int) { return true; }).failure, ReadFailure::NoLanguageData);
    job.languages = {"none", "eng"};
    EXPECT_EQ(wordsOf(read(job)), "The harbour in spring|Boats are painted");
}

TEST(ReadPage, CanBeStoppedMidway) {
    PageDraft draft({7000, 6000});
    draft.text({600, 600, 6400, 5500}, prose + u"\n" + prose + u"\n" + prose, arial);
    int calls = 0;
    const ReadingResult result = KernelReadPage(jobFor(scanOf(draft)), [&](int) { return ++calls < 2; });
    EXPECT_EQ(result.failure, ReadFailure::Stopped);
    EXPECT_FALSE(result.text);
    EXPECT_EQ(calls, 2);
}

} // namespace
