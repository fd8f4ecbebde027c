/*
 * Checks how engine::sectionOf turns boxes at given places on a page into text that flows, with
 * margins, indents, spaces, tabs, headers, footers and pictures beside the text. line() and rule()
 * make elements as reading leaves them, read() puts them on a page, and wholeSectionsOf() gives
 * all pages to RunningLines before sectionOf uses it for each of them. The expected numbers are
 * twips worked out from those places, with indents and tabs counted from the left margin. One case
 * goes on through writeExport and looks at the rich text itself.
 */
#include "toolkit/engine/formats/Section.h"

#include "tests/toolkit/engine/formats/SampleTexts.h"
#include "toolkit/engine/formats/TextWriter.h"
#include "toolkit/engine/tree/Nodes.h"

namespace {

using namespace samples;

// The text runs from 1400 to 10506. Both margins are equal, so the middle of the text is also that
// of the paper, on which the centred cases rely.
constexpr int leftMargin = 1400, rightMargin = 1400, paper = 11906;
constexpr int size = 200; // twips

// As it was read: each letter half as wide as it is high, the last at the end of its line.
TextNode line(std::u16string_view text, int left, int baseline, int height = size) {
    // Font sizes count hundredths of a point, five to a twip: a height of 200 is 1000, or 10
    // points. Letters are then 100 wide and reach 140 up from the baseline, so "3 May" takes 500
    // by 140. The text needs at least one letter, since the last one is marked.
    Paragraph read = paragraph(text, {{}, {.size = height * 5}});
    for (size_t i = 0; i < read.letters.size(); ++i)
        read.letters[i].place = {left + LONG(i) * height / 2, baseline - height * 7 / 10,
                                 left + LONG(i + 1) * height / 2, baseline};
    read.letters.back().flags = LETTER_LINEEND;
    const RECT place{left, baseline - height * 7 / 10, left + LONG(text.size()) * height / 2, baseline};
    TextNode result = box({read}, place);
    result.zone = 1;
    return result;
}

TextNode rule(int left, int right, int y) {
    return {.kind = LayoutKind::RuleLine, .shape = RECT{left, y, right, y + 10}};
}

// Ids follow the order in which the elements are given, not their place on the page. The pictures
// of a section are looked up by the second number of the id.
TextRef read(std::vector<TextNode> elements) {
    for (size_t i = 0; i < elements.size(); ++i)
        elements[i].id = {1, LONG(i + 1)};
    const auto text = std::make_shared<PageText>(page(elements));
    text->margins = {leftMargin, 1400, rightMargin, 1400};
    return text;
}

// All pages are listed before the first section is made, because a line is told to be running by
// comparing pages.
std::vector<engine::Section> wholeSectionsOf(const std::vector<TextRef>& texts) {
    PageList pages;
    for (const TextRef& text : texts)
        pages.push_back(std::make_shared<Page>(Page{.text = text}));
    const engine::RunningLines running(pages);
    std::vector<engine::Section> sections;
    for (const TextRef& text : texts)
        sections.push_back(engine::sectionOf(*text, running));
    return sections;
}

std::vector<PageText> sectionsOf(const std::vector<TextRef>& texts) {
    std::vector<PageText> sections;
    for (const engine::Section& section : wholeSectionsOf(texts))
        sections.push_back(section.text);
    return sections;
}

// Each paragraph ends with a bar, so "a" and "b" give "a|b|"; a null part gives an empty text.
// Only paragraphs of direct children count: pictures add nothing, and neither do the cells of a
// table.
std::string textOf(const NodeRef& part) {
    std::u16string text;
    for (const NodeRef& element : part ? part->children : std::vector<NodeRef>())
        for (const ParagraphRef& paragraph : element->paragraphs) {
            for (const LLELetter& letter : paragraph->letters)
                text += letter.unit;
            text += u'|';
        }
    return platform::toUtf8(text);
}

// The index is the place in the finished body, which may differ from the order given to read().
// at() throws for a missing element, which fails the test instead of reading past the end.
const LLEParaFormat& formatOf(const PageText& text, size_t element) {
    return text.body->children.at(element)->paragraphs.at(0)->format;
}

TEST(Section, ABoxThatStandsAloneKeepsItsPlace) {
    // "3 May" is 500 wide and so ends exactly at the right margin; "INVOICE" is 700 wide and
    // starts 350 left of the middle. "right" ends at the margin too, but shares its baseline with
    // "left", and with a neighbour it does not count as flush right.
    const int right = paper - rightMargin;
    const PageText letter =
        sectionsOf({read({line(u"Recipient", leftMargin, 2000), line(u"3 May", right - 500, 3000),
                          line(u"INVOICE", paper / 2 - 350, 4000), line(u"Elsewhere", 6500, 5000),
                          line(u"Marie", 7000, 6000), line(u"69003 Lyon", 7000, 6240),
                          line(u"left", leftMargin, 8000), line(u"right", right - 500, 8000)})})[0];
    const struct {
        const char* name;
        int alignment, left;
    } expected[] = {{"at the margin", LLE_ALIGN_LEFT, 0},
                    {"flush right", LLE_ALIGN_RIGHT, 0},
                    {"in the middle", LLE_ALIGN_CENTRE, 0},
                    {"anywhere", LLE_ALIGN_LEFT, 6500 - leftMargin},
                    {"first line of an address", LLE_ALIGN_LEFT, 7000 - leftMargin},
                    {"second line of an address", LLE_ALIGN_LEFT, 7000 - leftMargin},
                    {"beside another", LLE_ALIGN_LEFT, 0},
                    {"beside the first", LLE_ALIGN_LEFT, 0}};
    for (size_t i = 0; i < std::size(expected); ++i) {
        EXPECT_EQ(formatOf(letter, i).alignment, expected[i].alignment) << expected[i].name;
        EXPECT_EQ(formatOf(letter, i).left, expected[i].left) << expected[i].name;
    }
}

TEST(Section, TheRoomToSignInStaysAndASpaceThatSomebodySetIsKept) {
    TextNode regards = line(u"Regards", leftMargin, 2000), name = line(u"Anna", leftMargin, 4000),
             last = line(u"Enclosures", leftMargin, 4600);
    const auto setSpace = [](TextNode& box, int space) {
        Paragraph changed = *box.paragraphs[0];
        changed.format.after = space;
        box.paragraphs = {std::make_shared<Paragraph>(changed)};
    };
    setSpace(regards, 360); // as reading does, for any large distance
    setSpace(name, 77);
    const PageText letter = sectionsOf({read({regards, name, last})})[0];
    // From Regards to Anna it is 2000 from baseline to baseline; less one line of 1.15 times 200,
    // that leaves 1770 in place of the 360. The 77 is not what reading sets, so it stays, although
    // the next line is 600 below.
    EXPECT_NEAR(formatOf(letter, 0).after, 2000 - 1.15 * size, 5);
    EXPECT_EQ(formatOf(letter, 1).after, 77);
}

TEST(Section, ABoxThatWasMovedDownThePageLeavesNoGapInTheTextAroundIt) {
    TextNode regards = line(u"Regards", leftMargin, 2000);
    const auto spaced = std::make_shared<Paragraph>(*regards.paragraphs[0]);
    spaced->format.after = 360; // as reading does, for any large distance
    regards.paragraphs = {spaced};
    // "moved" comes second in the order but lies 10000 below Regards. A space measured to it would
    // tear the text apart, so the 360 stays.
    const PageText letter = sectionsOf({read(
        {regards, line(u"moved", leftMargin, 12000), line(u"Anna", leftMargin, 3000),
         line(u"side", leftMargin, 5000), line(u"by side", 7000, 5000)})})[0]; // so that the order counts
    EXPECT_EQ(textOf(letter.body).substr(0, 14), "Regards|moved|");
    EXPECT_EQ(formatOf(letter, 0).after, 360);
}

TEST(Section, ExtraLineSpacingIsMovedFromBelowTheLettersToAboveThem) {
    const auto spaced = [](std::u16string_view text, int lineSpacing) {
        Paragraph result = paragraph(text, {{}, {.size = size * 5}});
        result.format.after = 300;
        result.format.lineSpacing = {LLE_SPACING_ATLEAST, lineSpacing};
        return result;
    };
    const int extra = 200, height = int(1.15 * size);
    const PageText essay = sectionsOf({read({box({spaced(u"Title", 0), spaced(u"Text", height + extra),
                                                  spaced(u"More text", height + extra), spaced(u"Note", 0)},
                                                 RECT{leftMargin, 2000, paper - rightMargin, 5000})})})[0];
    // A line is 230 high but spaced at 430, so 200 is extra, and each paragraph begins with 300
    // below it. Title gives up 200, since Text now brings that above itself; Text gains and loses
    // the same; More text gains 200, since Note brings none; Note keeps its 300.
    constexpr int expected[] = {300 - extra, 300, 300 + extra, 300};
    for (size_t i = 0; i < std::size(expected); ++i)
        EXPECT_NEAR(essay.body->children[0]->paragraphs[i]->format.after, expected[i], 5) << i;

    // No paragraph stands above this one to give up the space, so the top margin does, from 1400
    // to 1200.
    const PageText goesOn = sectionsOf({read(
        {box({spaced(u"Text", height + extra)}, RECT{leftMargin, 1400, paper - rightMargin, 5000})})})[0];
    EXPECT_NEAR(goesOn.margins.top, 1400 - extra, 5);
}

TEST(Section, RunningLinesBecomeHeadersAndFooters) {
    const auto pageOf = [](const std::u16string& header, const std::u16string& number,
                           int headerSize = size) {
        return read({line(header, leftMargin, 800, headerSize), line(u"Some text", leftMargin, 2500),
                     line(u"goes on", leftMargin, 2740), line(number, 5700, 16000)});
    };
    const auto sections = sectionsOf({pageOf(u"Report, page 1", u"- 1 -"),
                                      pageOf(u"Report, page 2", u"- 2 -"), pageOf(u"Only here", u"end"),
                                      pageOf(u"Part 1", u"8", 2 * size), pageOf(u"Part 2", u"9", 2 * size)});
    // "Only here" and "end" have no counterpart on another page and stay in the body. Part 1 and
    // Part 2 count on as well, but their letters are twice as high as the text; the 8 and 9 below
    // them still make footers.
    const struct {
        const char *header, *body, *footer;
    } expected[] = {{"Report, page 1|", "Some text|goes on|", "- 1 -|"},
                    {"Report, page 2|", "Some text|goes on|", "- 2 -|"},
                    {"", "Only here|Some text|goes on|end|", ""},
                    {"", "Part 1|Some text|goes on|", "8|"}, // titles
                    {"", "Part 2|Some text|goes on|", "9|"}};
    for (size_t i = 0; i < std::size(expected); ++i) {
        EXPECT_EQ(textOf(sections[i].header), expected[i].header) << i;
        EXPECT_EQ(textOf(sections[i].body), expected[i].body) << i;
        EXPECT_EQ(textOf(sections[i].footer), expected[i].footer) << i;
    }
    // The margin reaches down to the top of the first line of text, 2360. The footer "- 1 -" spans
    // 5700 to 6200, and its middle, 5950, is close enough to that of the paper, 5953, to count as
    // centred.
    EXPECT_EQ(sections[0].margins.top, 2500 - size * 7 / 10);
    EXPECT_EQ(sections[0].footer->children[0]->paragraphs[0]->format.alignment, LLE_ALIGN_CENTRE);
}

TEST(Section, SeveralRunningLinesAreToldFromTheTextBesideThem) {
    const auto at = [](int baseline, std::u16string_view text, int left = leftMargin) {
        return line(text, left, baseline);
    };
    const TextNode above = rule(leftMargin, 9000, 15500);
    TextNode letter = at(800, u"Letter of 9 May"); // read as one box with the text below
    // Each line is added as a paragraph and the shape grows to hold it, so the header and the
    // first line of text share one box that has to be split again.
    for (const TextNode& next : {at(1040, u"Page 2"), at(1280, u"The boat")}) {
        letter.paragraphs.push_back(next.paragraphs[0]);
        letter.shape =
            engine::boundOf({std::make_shared<TextNode>(letter), std::make_shared<TextNode>(next)});
    }
    // The first line still ends in a letter with LETTER_LINEEND, and the letters keep their
    // places, so the two lines can be told apart within the paragraph.
    const auto footer = [&](std::u16string_view number) { // read as one paragraph
        TextNode box = at(15700, u"Quay 4, Easthaven");
        Paragraph text = *box.paragraphs[0];
        std::ranges::copy(at(15940, number).paragraphs[0]->letters, std::back_inserter(text.letters));
        box.paragraphs = {std::make_shared<Paragraph>(text)};
        box.shape = RECT{leftMargin, 15560, 9000, 15940};
        return box;
    };
    // In the first case the number has its baseline at 15820, between those of the two lines, and
    // joins the upper one behind a tab; the rule becomes a paragraph with just a tab. In the last
    // two cases lines come back on the second page and yet stay in the body.
    const struct {
        const char* name;
        std::vector<TextNode> first, second;
        const char *header, *body, *footer; // of the second page
    } cases[] = {{"a number beside two lines, below a rule",
                  {above, at(15700, u"Harbour Office"), at(15940, u"Quay 4"), at(15820, u"1", 9000)},
                  {above, at(15700, u"Harbour Office"), at(15940, u"Quay 4"), at(15820, u"2", 9000)},
                  "",
                  "Text|",
                  "\t|Harbour Office\t2|Quay 4|"},
                 {"right above text",
                  {at(800, u"Letter of 9 May"), at(1040, u"Page 1"), at(1280, u"Dear Anna")},
                  {letter},
                  "Letter of 9 May|Page 2|",
                  "The boat|Text|",
                  ""},
                 {"right below a note",
                  {at(15700, u"Lund, p. 41"), at(15940, u"- 1 -")},
                  {at(15700, u"Map of the isle"), at(15940, u"- 2 -")},
                  "",
                  "Text|Map of the isle|",
                  "- 2 -|"},
                 {"two lines that were read as one paragraph",
                  {footer(u"- 1 -")},
                  {footer(u"- 2 -")},
                  "",
                  "Text|",
                  "Quay 4, Easthaven|- 2 -|"},
                 {"a heading that comes back",
                  {at(800, u"Boats"), at(1040, u"Dinghy")},
                  {at(800, u"Boats"), at(1040, u"Ferry")},
                  "",
                  "Boats|Ferry|Text|",
                  ""},
                 {"a form that comes back",
                  {at(800, u"Boat 1"), at(1040, u"Owner"), at(1500, u"Length"), at(2000, u"Berth")},
                  {at(800, u"Boat 2"), at(1040, u"Owner"), at(1500, u"Length"), at(2000, u"Berth")},
                  "",
                  "Boat 2|Owner|Length|Berth|Text|",
                  ""}};
    for (const auto& row : cases) {
        std::vector<TextNode> first = row.first, second = row.second;
        first.push_back(at(8000, u"Beginning"));
        second.push_back(at(8000, u"Text"));
        const PageText section = sectionsOf({read(first), read(second)})[1];
        EXPECT_EQ(textOf(section.header), row.header) << row.name;
        EXPECT_EQ(textOf(section.body), row.body) << row.name;
        EXPECT_EQ(textOf(section.footer), row.footer) << row.name;
    }
}

TEST(Section, PageNumbersThatCountOnAreFields) {
    const auto richTextFrom = [](int first) {
        PageList pages;
        for (const int number : {first, first + 1})
            pages.push_back(std::make_shared<Page>(
                Page{.text = read({line(u"Some text", leftMargin, 2500), line(u"goes on", leftMargin, 2740),
                                   line(u"Yearly report", 5700, 15760),
                                   line(platform::format(u"Page %d of 2", {number}), 5700, 16000)})}));
        std::string file;
        engine::writeExport(pages, engine::ExportFormat::RichText, u'~',
                            [&](std::string_view part) { return file += part, true; });
        EXPECT_EQ(outline(*engine::readRichText(bytesOf(file))), "Some text¶goes on¶Some text¶goes on¶");
        return file;
    };
    // With pages 1 and 2, "of 2" is the number of the last page and becomes a field. With 27 and
    // 28 it is not, so it stays plain text, and the count has to be told to start at 27.
    const std::string report = richTextFrom(1), chapter = richTextFrom(27);
    EXPECT_NE(report.find("{\\field{\\*\\fldinst PAGE}{\\fldrslt"), std::string::npos);
    EXPECT_NE(report.find("{\\field{\\*\\fldinst NUMPAGES}{\\fldrslt"), std::string::npos);
    EXPECT_EQ(report.find("\\pgnrestart"), std::string::npos);
    EXPECT_NE(chapter.find("\\pgnrestart\\pgnstarts27"), std::string::npos);
    EXPECT_EQ(chapter.find("NUMPAGES"), std::string::npos);
    // The first and the last match are the same only if the restart is written once; another would
    // set the number of the second page as well.
    EXPECT_EQ(chapter.find("\\pgnrestart"), chapter.rfind("\\pgnrestart")) << "the second page counts on";
}

TEST(Section, ASingleSheetMayBecomeTwo) {
    // There is no other page to compare with, so the words "Page 1 of 1" alone have to make this
    // line a footer.
    const engine::Section letter =
        wholeSectionsOf({read({line(u"Some text", leftMargin, 2500), line(u"Page 1 of 1", 5700, 16000)})})[0];
    EXPECT_EQ(textOf(letter.text.footer), "Page 1 of 1|");
    EXPECT_EQ(letter.count.printed, 1);
    EXPECT_EQ(letter.count.last, 1);
}

// A table was pasted, and all below it went down.
TEST(Section, APageThatHasGrownKeepsItsRunningLines) {
    const auto lower = [](TextNode element, int growth) {
        engine::moveBy(element, 0, growth);
        return element;
    };
    const auto pageOf = [&](std::u16string_view number, int growth) {
        TextNode figures = table(), last = lower(line(u"goes on", leftMargin, 14000), growth);
        engine::moveBy(figures, leftMargin, 13000 + growth / 2);
        // Added after the move, so the letters of the copy keep their places at 800, where the
        // header stands, while their box lies far below. The box decides, and the copy stays in
        // the body.
        last.paragraphs.push_back(line(u"Report", leftMargin, 800).paragraphs[0]); // copied
        return read({line(u"Report", leftMargin, 800), line(u"Some text", leftMargin, 2500), figures, last,
                     lower(line(number, 5700, 16000), growth)});
    };
    // With 5000 the page number lies at 21000, beyond the end of the paper at 16838, and is still
    // found. Its footer has to stand as high as that of the first page, so the growth is taken out
    // again.
    for (const int growth : {500, 5000}) {
        const auto sections = sectionsOf({pageOf(u"- 1 -", 0), pageOf(u"- 2 -", growth)});
        EXPECT_EQ(textOf(sections[1].header), "Report|");
        EXPECT_EQ(textOf(sections[1].body), "Some text|goes on|Report|");
        EXPECT_EQ(textOf(sections[1].footer), "- 2 -|");
        EXPECT_EQ(sections[1].footer->shape.bound.top, sections[0].footer->shape.bound.top);
    }
    // "end" is no page number, so all five elements stay in the body. The count includes the
    // table, which textOf() would not show.
    const PageText alone = sectionsOf({pageOf(u"end", 5000)})[0];
    EXPECT_EQ(alone.body->children.size(), 5u);
    EXPECT_EQ(textOf(alone.footer), "");
}

TEST(Section, ARunningLineThatSomebodyMovedStaysWhereItWasPut) {
    constexpr int header = 800, footer = 15700;
    // Only the running lines move here while the text stands still, so their shift is kept, unlike
    // the growth in the case before. A header moved by 5000 lies at 5800, between the two lines of
    // text, and becomes part of the body there.
    const struct {
        int headerBy, footerBy;
        const char *header, *body, *footer; // of the second page
    } cases[] = {{300, 500, "Report|", "Some text|goes on|", "- 2 -|"},
                 {-300, -500, "Report|", "Some text|goes on|", "- 2 -|"},
                 {5000, 0, "", "Some text|Report|goes on|", "- 2 -|"}};
    for (const auto& row : cases) {
        const auto pageOf = [&](std::u16string_view number, int headerBy, int footerBy) {
            TextNode first = line(u"Report", leftMargin, header), last = line(number, 5700, footer);
            engine::moveBy(first, 0, headerBy);
            engine::moveBy(last, 0, footerBy);
            return read(
                {first, line(u"Some text", leftMargin, 2500), line(u"goes on", leftMargin, 9000), last});
        };
        const auto sections =
            sectionsOf({pageOf(u"- 1 -", 0, 0), pageOf(u"- 2 -", row.headerBy, row.footerBy)});
        EXPECT_EQ(textOf(sections[0].header), "Report|") << row.headerBy;
        EXPECT_EQ(textOf(sections[1].header), row.header) << row.headerBy;
        EXPECT_EQ(textOf(sections[1].body), row.body) << row.headerBy;
        EXPECT_EQ(textOf(sections[1].footer), row.footer) << row.headerBy;
        EXPECT_EQ(sections[1].footer->shape.bound.top - sections[0].footer->shape.bound.top, row.footerBy);
        if (sections[1].header)
            EXPECT_EQ(sections[1].header->shape.bound.top - sections[0].header->shape.bound.top,
                      row.headerBy);
    }
}

TEST(Section, TextStaysInItsPlaceWhenTheHeaderAboveItIsGone) {
    const TextNode text = line(u"Some text", leftMargin, 2500), rest = line(u"goes on", leftMargin, 9000);
    // The header ends up at 6500, between the two lines of text. The top margin then reaches down
    // to the first of them, at 2360, just as on the page without a header.
    TextNode header = line(u"Report", leftMargin, 1500);
    engine::moveBy(header, 0, 5000);
    for (const TextRef& page : {read({text, rest}), read({header, text, rest})})
        EXPECT_EQ(sectionsOf({page})[0].margins.top, text.shape.bound.top);
}

TEST(Section, TextBelowAPastedTableBeginsRightBelowIt) {
    // The letters of typed have no places, as paragraph() leaves them. Those of rest stand at
    // 9000, and its source is larger than its shape, so for both boxes only the shape set in the
    // loop tells where they begin.
    TextNode figures = table(), typed = box({paragraph(u"typed"), paragraph(u"text")}),
             rest = line(u"the lower part of a box", leftMargin, 9000);
    engine::moveBy(figures, leftMargin, 3000);
    rest.source = RECT{leftMargin, 2000, paper - rightMargin, 12000}; // the whole box
    for (TextNode* below : {&typed, &rest}) {
        below->shape = RECT{leftMargin, 3900, paper - rightMargin, 7000};
        const PageText section = sectionsOf({read({figures, *below})})[0];
        // The table ends at 3800 and the box begins at 3900, a distance of 100. Measured to the
        // letters of rest, whose tops lie at 8860, it would be over 5000.
        EXPECT_LT(formatOf(section, 1).before, size) << textOf(section.body);
    }
}

// On a slanting scan, whose rules reach into the rows.
TEST(Section, TheLinesBetweenTheRowsOfABillLeaveItsSumsInTheirPlaces) {
    // The rule at 2390 runs through the foot of the Net row, whose baseline is 2400, and yet the
    // row keeps its tab and its indent of 1600. Only the rule below Total becomes a paragraph of
    // its own, the lone tab.
    const int right = 9000;
    const PageText bill = sectionsOf({read({line(u"Article", leftMargin, 2000), rule(leftMargin, right, 2010),
                                            line(u"Net\t688.00", 3000, 2400), rule(leftMargin, right, 2390),
                                            line(u"Total\t825.60", 3000, 2800), rule(leftMargin, right, 2860),
                                            line(u"Payable within three weeks", leftMargin, 3300)})})[0];
    EXPECT_EQ(textOf(bill.body), "Article|Net\t688.00|Total\t825.60|\t|Payable within three weeks|");
    EXPECT_EQ(formatOf(bill, 1).left, 3000 - leftMargin);
    EXPECT_EQ(formatOf(bill, 2).left, 3000 - leftMargin);
}

TEST(Section, LinesToWriteOnBecomeTabsAndUnderliningIsNone) {
    const PageText form =
        sectionsOf({read({line(u"Name:", leftMargin, 2000),
                          rule(2100, 6000, 2010),
                          line(u"born in", 6100, 2000),
                          rule(7000, 9000, 2010),
                          line(u"Important", leftMargin, 3000),
                          rule(leftMargin, 2300, 3020),
                          rule(leftMargin, 4000, 5000),
                          rule(6000, 9000, 5000),
                          line(u"Date", leftMargin, 5200),
                          line(u"Article", leftMargin, 7000),
                          line(u"Price", 7000, 7000),
                          rule(leftMargin, 9000, 7030),
                          rule(leftMargin, 4000, 9000),
                          line(u"Total\t9.50", 2000, 8000),
                          rule(2500, 5000, 7700),
                          rule(2500, 5000, 8100),
                          {.kind = LayoutKind::RuleLine, .shape = RECT{2500, 7700, 2510, 8100}},
                          {.kind = LayoutKind::RuleLine, .shape = RECT{4990, 7700, 5000, 8100}}})})[0];
    // Rules beside words on their line become tabs. The one under Important is just as wide as the
    // word, the one at 7030 runs beneath both Article and Price, and those around Total close into
    // a frame with two upright rules, so none of these gives a tab. The rule at 9000 is given
    // before Total but follows it here, since places decide the order.
    EXPECT_EQ(textOf(form.body), "Name: \t born in \t|Important|\t\t\t|Date|Article|Price|Total\t9.50|\t|");
    const auto tabs = [&](size_t element) {
        std::string text;
        for (const LLETab& tab : formatOf(form, element).tabs)
            text += std::to_string(tab.position) + (tab.leader == LLE_LEADER_LINE ? "_ " : " ");
        return text;
    };
    // Tabs stand at the right ends of the rules, less the margin: 6000 gives 4600 and 9000 gives
    // 7600. In the third set the 4600 has no line, as it only crosses the gap between the two
    // rules, from 4000 to 6000.
    EXPECT_EQ(tabs(0), "4600_ 7600_ ");
    EXPECT_EQ(tabs(1), "");
    EXPECT_EQ(tabs(2), "2600_ 4600 7600_ ");
}

TEST(Section, TextFlowsAroundAPictureAtTheMargin) {
    const int right = paper - rightMargin;
    const auto picture = [](LONG left, LONG top, LONG width, LONG height) {
        return TextNode{.kind = LayoutKind::Picture, .shape = RECT{left, top, left + width, top + height}};
    };
    // Ids count from 1.
    const engine::Section section = wholeSectionsOf(
        {read({line(u"Firm", 2300, 1800), line(u"Street", 2300, 2040), picture(leftMargin, 1400, 700, 700),
               line(u"Long text beside a photograph", leftMargin, 4000),
               picture(right - 3000, 3880, 3000, 1500), line(u"Below", leftMargin, 6000),
               picture(5000, 7000, 2000, 1000), line(u"one column", leftMargin, 10000),
               line(u"another column", 6000, 10000), picture(leftMargin, 9900, 300, 200),
               picture(leftMargin, 12000, 2000, 600), line(u"Caption", leftMargin, 12640)})})[0];
    // The logo is given after Firm and Street but has to come before them, as they flow around it.
    EXPECT_EQ(section.text.body->children[0]->kind, LayoutKind::Picture);
    // Only pictures with text flowing around them have a top. The one at 5000 touches neither
    // margin: it gets its indent of 3600 and no top.
    const struct {
        const char* name;
        LONG id;
        int left;
        bool isInText;
    } expected[] = {{"logo", 3, 0, true},
                    {"photograph", 5, right - 3000 - leftMargin, true},
                    {"alone in the middle", 7, 5000 - leftMargin, false}};
    for (const auto& row : expected) {
        const auto found = section.pictures.find(row.id);
        ASSERT_NE(found, section.pictures.end()) << row.name;
        EXPECT_EQ(found->second.left, row.left) << row.name;
        EXPECT_EQ(found->second.top.has_value(), row.isInText) << row.name;
    }
    EXPECT_EQ(section.pictures.at(3).top, 0);
    EXPECT_GT(formatOf(section.text, 1).before, 0); // the firm's name stands lower than the top of its logo
    EXPECT_FALSE(section.pictures.contains(10)) << "beside two columns";
    EXPECT_FALSE(section.pictures.contains(11)) << "reaches into the text below it";
}

TEST(Section, SignaturesSideBySideShareALine) {
    const auto signature = [](LONG left, LONG top) {
        return TextNode{.kind = LayoutKind::Picture, .shape = RECT{left, top, left + 2000, top + 500}};
    };
    // On a slanting scan the right one may be read first. Ids count from 1.
    const engine::Section section = wholeSectionsOf(
        {read({line(u"9 May", leftMargin, 8000), signature(6000, 8450), signature(leftMargin, 8500),
               signature(8200, 8400), line(u"Firm\tCustomer\tWitness", leftMargin, 9300)})})[0];
    // The tops differ by at most 100 and each picture is 500 high, so the three overlap and form
    // one line from left to right. Id 3 begins it, and its next holds the indents of the others,
    // 4600 and 6800.
    EXPECT_EQ(section.text.body->children[1]->id.second, 3);
    EXPECT_FALSE(section.pictures.at(3).continuesLine);
    EXPECT_TRUE(section.pictures.at(2).continuesLine);
    EXPECT_EQ(section.pictures.at(3).next, (std::vector{6000 - leftMargin, 8200 - leftMargin}));
}

TEST(Section, SignaturesStayBehindTheirDate) {
    const auto signature = [](LONG left) {
        return TextNode{.kind = LayoutKind::Picture, .shape = RECT{left, 7700, left + 1500, 8100}};
    };
    const engine::Section section = wholeSectionsOf({read(
        {line(u"A long line of text goes on as far as the margin, and so does the paper", leftMargin, 6000),
         line(u"9 May", leftMargin, 8000), line(u"Date\tFirm\tCustomer", leftMargin, 8400), signature(4000),
         signature(7000)})})[0];
    // Cuts off the long first line. The pictures reach from 7700 to 8100 and so across the line of
    // the date, whose letters go from 7860 to 8000; they add no paragraph between the date and the
    // names.
    EXPECT_EQ(textOf(section.text.body).substr(textOf(section.text.body).find('|')),
              "|9 May|Date\tFirm\tCustomer|");
    for (const auto& [id, left] : {std::pair(4, 4000), std::pair(5, 7000)}) {
        ASSERT_TRUE(section.pictures.contains(id));
        EXPECT_EQ(section.pictures.at(id).left, left - leftMargin);
        EXPECT_TRUE(section.pictures.at(id).top);
    }
}

TEST(Section, MarginsLeaveRoomForOtherPrograms) {
    const auto marginsWith = [](RECT margins) {
        PageText text = *read({line(u"Text", margins.left, 2000)});
        text.margins = margins;
        return sectionsOf({std::make_shared<PageText>(text)})[0].margins;
    };
    // The short page has 7000 free at the right and 9000 below, which come back as margins of 1400
    // and 1440. On the full page the right margin stays at 1300 and the bottom one shrinks from
    // 800 to 360, so text that another program sets a little taller still fits on the page.
    const RECT shortPage = marginsWith({1400, 1400, 7000, 9000}),
               fullPage = marginsWith({1400, 1400, 1300, 800});
    EXPECT_EQ(std::pair(shortPage.right, shortPage.bottom), std::pair(1400, 1440));
    EXPECT_EQ(std::pair(fullPage.right, fullPage.bottom), std::pair(1300, 360));
}

} // namespace
