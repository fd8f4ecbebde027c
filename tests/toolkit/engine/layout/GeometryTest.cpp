// Where letters and elements lie, what lies under a point, and the moves by lines.
#include "platform/core/Rectangles.h"
#include "platform/gdi/Printer.h"
#include "tests/toolkit/engine/layout/SamplePages.h"
#include "tests/toolkit/engine/layout/ShownPage.h"
#include "toolkit/engine/LLENodes.h"
#include "toolkit/engine/LLEUtils.h"
#include "toolkit/engine/editing/Session.h"
#include "toolkit/engine/layout/LetterStyle.h"

#include <gtest/gtest.h>

using namespace samples;

namespace {

constexpr DWORD allFormats[] = {plainFormat, formattedFormat, faithfulFormat};

POINT middleOf(const RECT& r) { return {(r.left + r.right) / 2, (r.top + r.bottom) / 2}; }

// As the view places the caret.
POINT caretPoint(ShownPage& page, const LLEObject& object) {
    const RECT r = page.rectOf(object);
    const bool after = object.side == LLE_AFTER;
    // The edge at which the caret stands follows the direction of the letters: text that runs
    // downwards goes on at the bottom of a letter, text that runs upwards at its top.
    switch (page.document.GetTextAttr(object)->shown) {
    case LLE_DIRECTION_DOWNWARDS:
        return {middleOf(r).x, after ? r.bottom : r.top};
    case LLE_DIRECTION_UPWARDS:
        return {middleOf(r).x, after ? r.top : r.bottom};
    default:
        return {after ? r.right : r.left, middleOf(r).y};
    }
}

// The first paragraph, with | between its lines.
std::u16string linesOf(ShownPage& page) {
    // Each line reaches up to the start of the next one, so the blank at which it breaks is
    // included; LastChar would stop before that blank. Only the last line, which has no next one,
    // ends at LastChar.
    std::u16string lines;
    LLEObject line = page.at(0);
    do {
        LLEObject end = line;
        if (!page.move().NextLine(end))
            page.move().LastChar(end);
        lines += lines.empty() ? u"" : u"|";
        lines +=
            page.document.GetPageText(page.positionOf(line), page.positionOf(end) - page.positionOf(line))
                .GetString();
    } while (page.move().NextLine(line));
    return lines;
}

// Lines are parted by |; each letter lies on the scan as if it were 95 twips wide.
store::Paragraph scanned(std::u16string_view text) {
    // A bar adds no letter: it marks the letter before it as the end of a line, so the text must
    // not begin with one. In "one two |three" the blank after two carries the mark, and the t of
    // three lies at 600, 860, which is 260 twips below the first line.
    store::Paragraph result = paragraph(u"");
    LONG left = 600, top = 600;
    for (const char16_t unit : text)
        if (unit == u'|') {
            result.letters.back().flags |= LETTER_LINEEND;
            left = 600;
            top += 260;
        } else {
            result.letters.push_back(
                {.place = {left, top, left + 95, top + 200}, .unit = unit, .format = result.emptyFormat});
            left += 95;
        }
    return result;
}

} // namespace

TEST(Geometry, EveryPositionIsReachedOnceAndFoundAtItsPoint) {
    for (const auto make : {letter, twoColumns, table, form})
        for (const DWORD format : allFormats)
            for (const int zoom : {100, 175}) {
                ShownPage page(make(), format);
                page.document.SetZoomFactor(zoom);
                const std::u16string text = page.document.GetPageText().GetString();
                LLEObject object;
                page.move().FirstObject(object);
                // Walks through the text by NextObject and clicks at the caret point of each
                // object, which must lead back to the same position. The walk includes the place
                // behind the last letter, where text[expected] reads the terminating zero of the
                // string.
                size_t expected = 0;
                do {
                    ASSERT_EQ(page.positionOf(object), int(expected));
                    // A click at the shared caret point lands behind the accent, one position
                    // further on.
                    const bool beforeAccent = text[expected] == u'\u0301'; // which has no width
                    ASSERT_EQ(page.positionOf(page.clickAt(caretPoint(page, object))),
                              int(expected + beforeAccent))
                        << "format " << format << ", zoom " << zoom << ", of " << text.size() << " letters";
                    // A surrogate pair takes two positions but is one object, so the walk must
                    // step over its second half.
                    expected += (text[expected] & 0xFC00) == 0xD800 ? 2 : 1;
                    page.move().NextObject(object);
                } while (expected <= text.size());
                // The last NextObject was called at the end of the text and must have stayed
                // there.
                EXPECT_EQ(page.positionOf(object), int(text.size()));
            }
}

TEST(Geometry, NoClickLandsInsideASurrogatePair) {
    ShownPage page(samples::page({box({600, 600, 8400, 8400}, {paragraph(u"a\U0001F600b")})}),
                   formattedFormat);
    // The pair takes positions 1 and 2, so 2 would lie between its halves. Each pixel from a
    // little before the pair to a little behind it is tried.
    const RECT pair = page.rectOf(page.at(1));
    for (int x = pair.left - 5; x < pair.right + 5; ++x)
        EXPECT_NE(page.positionOf(page.clickAt({x, pair.top + 2})), 2);
}

TEST(Geometry, AClickBesideALineMeansTheLineAtThatHeightInItsColumn) {
    const std::u16string words(200, u'x');
    // The order of the boxes is the order of the text, not of their places: Head stands at the top
    // left but is the last text, so its end is the end of the page.
    ShownPage page(
        samples::page({box({600, 600, 1500, 900}, {paragraph(u"Left")}),
                       box({600, 950, 4300, 3000}, {paragraph(u"one " + words)}),
                       box({4600, 600, 8400, 4000}, {paragraph(u"two " + words)}),
                       box({7900, 200, 8400, 500}, {paragraph(u"3", {.alignment = LLE_ALIGN_RIGHT})}),
                       box({600, 200, 1600, 500}, {paragraph(u"Head")})}),
        faithfulFormat);
    const auto positionAt = [&](LONG x, LONG y) { // in twips
        return page.positionOf(page.clickAt({MulDiv(x, 96, 1440), MulDiv(y, 96, 1440)}));
    };
    // The break before "one" is the position behind the last letter of "Left".
    const int behindLeft = page.find(u"\none"), firstOfTwo = page.find(u"two"),
              behindHead = page.document.GetPageText().GetLength();
    // The box of "Left" ends at 1500 and the second column starts at 4600, so the midpoint is
    // 3050. At 3500 the second column is only 1100 twips away and "Left" 2000, yet the click
    // belongs to the left column, which reaches to 4300 through the wider box below.
    for (const LONG x : {1700, 2900, 3500, 4300}) // the other column is nearer from 3050 on
        EXPECT_EQ(positionAt(x, 850), behindLeft) << x;
    // 4500 lies outside the left column and only 100 twips from the right one, so here the nearer
    // one counts.
    EXPECT_EQ(positionAt(4500, 700), firstOfTwo);
    EXPECT_EQ(positionAt(4000, 350), behindHead);
    EXPECT_EQ(positionAt(7000, 350), page.find(u"3"));
    EXPECT_EQ(positionAt(3000, 3700), firstOfTwo - 1); // below the column's text
}

TEST(Geometry, LinesBreakAsFormatAndRoomSay) {
    // The width is that of the box in twips, and the lines are in the form that linesOf returns.
    // The scanned "common man " is 11 * 95 = 1045 twips long: a box of 1080 keeps the line as it
    // was read, while one of 920 gives up the scan's breaks and wraps the whole paragraph anew.
    const struct {
        const char* name;
        store::Paragraph text;
        int width;
        DWORD format;
        std::u16string lines;
    } cases[] = {
        {"between words", paragraph(u"one two three"), 900, faithfulFormat, u"one two |three"},
        {"after a hyphen", paragraph(u"well-known"), 700, faithfulFormat, u"well-|known"},
        {"at a soft hyphen", paragraph(u"a har\u00ADbour"), 700, faithfulFormat, u"a har\u00AD|bour"},
        {"not at a no-break space", paragraph(u"at 10\u00A0km"), 700, faithfulFormat, u"at |10\u00A0km"},
        {"inside a word that is too long", paragraph(u"nnnnnnnn"), 560, faithfulFormat, u"nnnnn|nnn"},
        {"as on the scan, though more would fit", scanned(u"one two |three a |four"), 2000, faithfulFormat,
         u"one two |three a |four"},
        {"as on the scan, condensed", scanned(u"common man |wins"), 1080, faithfulFormat,
         u"common man |wins"},
        {"anew when the scan's lines are far too long", scanned(u"common man |wins"), 920, faithfulFormat,
         u"common |man wins"},
        {"at the column in the formatted view", scanned(u"one two |three"), 900, formattedFormat,
         u"one two three"},
        {"as on the scan without word wrap", scanned(u"one two |three"), 900, LLE_PROPERTY_ONEFLOW,
         u"one two |three"},
        {"as on the scan in the plain view", scanned(u"one two |three"), 900, plainFormat, u"one two |three"},
    };
    for (const auto& [name, text, width, format, lines] : cases) {
        ShownPage page(samples::page({box({600, 600, 600 + width, 3000}, {text})}), format);
        EXPECT_EQ(linesOf(page), lines) << name;
        // Line breaks must not depend on how widths are rounded to pixels, so a small, uneven zoom
        // has to give the same lines.
        page.document.SetZoomFactor(37);
        EXPECT_EQ(linesOf(page), lines) << name << ", zoomed";
    }
}

TEST(Geometry, AHeadingRunsOnIntoTheRoomBesideIt) {
    for (const int alignment : {LLE_ALIGN_LEFT, LLE_ALIGN_CENTRE}) {
        // The final bar marks the heading as a complete line of the scan. Its box is only 900
        // twips wide, but the room beside it is free up to the box at 6000.
        store::Paragraph heading = scanned(u"A heading|");
        heading.format.alignment = alignment;
        ShownPage page(samples::page({box({3000, 600, 3900, 900}, {heading}),
                                      box({600, 1500, 4400, 3000}, {paragraph(u"text")}),
                                      box({4600, 1500, 8400, 3000}, {paragraph(u"column")}),
                                      box({6000, 600, 8400, 900}, {paragraph(u"beside")})}),
                       faithfulFormat);
        const RECT first = page.rectOf(page.at(0));
        // Position 9 is the end of "A heading", so the text that follows is added to it.
        page.select(9, 9);
        page.document.DoCommand(LLC_TEXT, u" that was longer", -1);
        EXPECT_EQ(linesOf(page), u"A heading that was longer");
        // A centred heading grows to both sides and its left edge moves out; one that is aligned
        // to the left keeps that edge.
        EXPECT_EQ(page.rectOf(page.at(0)).left < first.left, alignment == LLE_ALIGN_CENTRE);
        page.document.DoCommand(LLC_TEXT, u" than the room that is left beside it", -1);
        // Once the room is used up the heading may wrap, but not as early as its own narrow box
        // would demand, and it must stay clear of the text beside it.
        EXPECT_GT(linesOf(page).find(u'|'), 20u);
        EXPECT_LT(page.rectOf(page.at(12)).right, page.rectOf(u"beside").left);
        const LONG top = page.rectOf(u"text").top;
        // Adds enough lines for the heading to reach the columns below. It stands above the left
        // column alone, yet the right one has to move by the same amount so that their tops stay
        // level.
        for (int line = 0; line < 8; ++line)
            page.document.DoCommand(LLC_TEXT, u" and goes on and on through line after line", -1);
        EXPECT_GT(page.rectOf(u"text").top, top);
        EXPECT_EQ(page.rectOf(u"column").top, page.rectOf(u"text").top) << "both columns make room";
    }
}

TEST(Geometry, WhatReplacesAHeadingRunsOnAndStandsWhereThatStood) {
    for (const int alignment : {LLE_ALIGN_LEFT, LLE_ALIGN_CENTRE, LLE_ALIGN_RIGHT})
        for (const bool deletesFirst : {false, true})
            for (const int size : {0, 2800, 1800}) {
                // The combinations matter because typing over a selection and typing into a
                // paragraph that was emptied first are different paths to the same result. Size 0
                // leaves the letters as they come; the two others set a size after typing.
                ShownPage page(
                    samples::page({readLine(u"Contoso", {3000, 1200}, 2400, {.alignment = alignment}),
                                   readLine(u"2 Kingdom Street", {3400, 1500}, 1000)}),
                    faithfulFormat);
                // Gives the one measure that must survive the replacement: the left edge, the
                // right edge or the middle, depending on the alignment. The other edges move
                // because the new name has another length.
                const auto edges = [&] {
                    LLEObject end = page.at(0);
                    page.move().LastChar(end);
                    const LONG left = page.rectOf(page.at(0)).left, right = page.rectOf(end).right;
                    return alignment == LLE_ALIGN_LEFT    ? left
                           : alignment == LLE_ALIGN_RIGHT ? right
                                                          : (left + right) / 2;
                };
                // Taken before the edit, since the later checks compare with the places of the
                // original heading.
                const LONG top = page.rectOf(page.at(0)).top, below = page.rectOf(u"2").top, edge = edges();
                page.select(0, 7);
                if (deletesFirst)
                    page.document.DoCommand(LLC_DELETE);
                const std::u16string name = u"Fabrikam Ltd";
                for (const char16_t unit : name)
                    page.document.DoCommand(LLC_TYPE, int(unit), 0);
                if (size) {
                    const LLECharFormat format{.mask = LLE_CHAR_SIZE, .size = size};
                    page.select(0, int(name.size()));
                    page.document.DoCommand(LLC_CHARFORMAT, &format);
                }
                EXPECT_EQ(linesOf(page), name) << alignment << " " << deletesFirst << " " << size;
                EXPECT_NEAR(edges(), edge, 2) << alignment << " " << deletesFirst << " " << size;
                // Letters of another size have another top even when the line stays where it was,
                // so the top is compared only for an unchanged size.
                if (!size)
                    EXPECT_NEAR(page.rectOf(page.at(0)).top, top, 1);
                EXPECT_EQ(page.rectOf(u"2").top, below);
            }
}

TEST(Geometry, AFirstLineThatIsTypedAnewMovesNoOther) {
    store::TextNode address = readLine(u"2 Kingdom Street", {920, 2545}, 2500);
    const store::TextNode city = readLine(u"Paddington", {920, 3145}, 2500);
    // Both lines become paragraphs of one element, and its box has to be the union of the two.
    // This way the place of the second line depends on how the first one is laid out.
    address.paragraphs.push_back(city.paragraphs.front());
    address.shape = platform::united(address.shape.bound, city.shape.bound);
    ShownPage page(samples::page({address}), faithfulFormat);
    const LONG top = page.rectOf(u"Paddington").top;
    // "2 Kingdom Street" has 16 letters, so the whole first line is replaced but not the break
    // behind it.
    page.select(0, 16);
    page.document.DoCommand(LLC_TEXT, u"One Long Road", -1);
    EXPECT_NEAR(page.rectOf(u"Paddington").top, top, 1);
}

TEST(Geometry, WhatReplacesAParagraphBreaksAtItsBox) {
    // Both boxes are 1520 twips wide but get their text in different ways: one has three lines
    // with places on the scan, the other a single line without them. The new text must break in
    // the same way in both.
    store::TextNode read = box({600, 580, 2120, 1340}, {scanned(u"One more dance |some more names |end")}),
                    drawn = box({600, 580, 2120, 820}, {paragraph(u"One more")});
    read.zone = -1;
    for (const store::TextNode& node : {read, drawn}) {
        ShownPage page(samples::page({node, box({600, 4000, 8400, 4300}, {paragraph(u"Below")})}),
                       faithfulFormat);
        // The selection stops before the break that parts the paragraph from "Below", so the two
        // are not joined.
        page.select(0, page.find(u"\nBelow"));
        page.document.DoCommand(LLC_TEXT, u"One more dance with all these names", -1);
        EXPECT_EQ(linesOf(page), u"One more dance |with all these |names");
    }
}

TEST(Geometry, AScannedParagraphFlowsAnewAfterALargeDeletion) {
    ShownPage page(
        samples::page({box({600, 600, 3000, 3000}, {scanned(u"one two three four five |six seven")})}),
        faithfulFormat);
    // Positions 4 to 18 are "two three four ", 15 of the 24 letters in the first line. With so
    // little left, the break of the scan after "five " is dropped and the second line moves up.
    page.select(4, 19);
    ASSERT_TRUE(page.document.DoCommand(LLC_DELETE));
    EXPECT_EQ(linesOf(page), u"one five six seven");
}

TEST(Geometry, WhatIsLeftOfAJustifiedLineIsNotStretched) {
    // The expected text is only the start of the paragraph. A bar at its end means that the break
    // of the scan is kept; without one, words of the second line have moved up.
    const struct {
        int alignment;
        LLERange deleted;
        std::u16string firstLine;
    } cases[] = {{LLE_ALIGN_JUSTIFIED, {0, 0}, u"one two three four five |"},
                 {LLE_ALIGN_JUSTIFIED, {22, 23}, u"one two three four fiv |"},
                 {LLE_ALIGN_JUSTIFIED, {18, 23}, u"one two three four six "},
                 {LLE_ALIGN_JUSTIFIED, {0, 8}, u"three four five six "},
                 {LLE_ALIGN_JUSTIFIED, {8, 14}, u"one two four five six "},
                 {LLE_ALIGN_LEFT, {18, 23}, u"one two three four |"}};
    // "five" takes positions 19 to 22. Deleting only its e at 22 leaves the line nearly full, and
    // its break stays. Deleting " five" from 18 on would leave a justified line to be stretched
    // too far, so "six" moves up; the same deletion in a line aligned to the left keeps the break.
    for (const auto& [alignment, deleted, firstLine] : cases) {
        store::Paragraph text = scanned(u"one two three four five |six seven eight nine it |is the end");
        text.format.alignment = alignment;
        // The box is exactly as wide as the 23 letters of the first line without its last blank.
        ShownPage page(samples::page({box({600, 600, 600 + 23 * 95, 3000}, {text})}), faithfulFormat);
        page.select(deleted.start, deleted.end);
        page.document.DoCommand(LLC_DELETE);
        EXPECT_TRUE(linesOf(page).starts_with(firstLine)) << platform::toUtf8(linesOf(page));
    }
}

TEST(Geometry, AWideGapOfTheScanStaysInTheFaithfulFormat) {
    store::Paragraph header = scanned(u"Title 7");
    // The blank between the word and the 7 is stretched up to 6000, as a header with a page number
    // at the far side is read.
    header.letters[5].place.right = header.letters[6].place.left = 6000;
    header.letters[6].place.right = 6100;
    const store::TextRef text = samples::page({box({600, 600, 8400, 900}, {header})});
    // The faithful view puts the 7 at its place on the scan, 6000 / 15 = 400 pixels. The formatted
    // view sets an ordinary blank, which leaves the 7 before pixel 100.
    EXPECT_EQ(ShownPage(text, faithfulFormat).rectOf(u"7").left, 6000 / 15);
    EXPECT_LT(ShownPage(text, formattedFormat).rectOf(u"7").left, 1500 / 15);
}

TEST(Geometry, TheGapsOfAJustifiedLineAreEven) {
    store::Paragraph text = scanned(u"one two three |four");
    for (size_t i = 8; i < 14; ++i) // a gap of 500 twips
        OffsetRect(&text.letters[i].place, 405, 0);
    // The blank has to fill the gap: it starts at 600 + 7 * 95 = 1265 and the moved word at 1360 +
    // 405 = 1765, which makes 500 twips.
    text.letters[7].place.right = text.letters[8].place.left;
    text.format.alignment = LLE_ALIGN_JUSTIFIED;
    ShownPage page(samples::page({box({600, 600, 3000, 1200}, {text})}), faithfulFormat);
    // Measures from the last letter of the word before, two positions back, so exactly one blank
    // must stand between the words.
    const auto gapBefore = [&](LPCWSTR word) {
        return page.rectOf(word).left - page.rectOf(page.at(page.find(word) - 2)).right;
    };
    EXPECT_NEAR(gapBefore(u"two"), gapBefore(u"three"), 1);
}

TEST(Geometry, TextStandsWhereItWasRead) {
    constexpr int foot = 800, pitch = 400; // of the first line, as `scanned` draws it
    store::Paragraph spaced = scanned(u"One |two");
    // Moves the second line from the 260 twips that `scanned` uses to a pitch of 400; letters 0 to
    // 3 are "One " and stay.
    for (size_t i = 4; i < spaced.letters.size(); ++i)
        OffsetRect(&spaced.letters[i].place, 0, pitch - 260);
    spaced.format.lineSpacing = {LLE_SPACING_ATLEAST, pitch};
    ShownPage page(samples::page({box({600, 590, 3000, foot + pitch + 20}, {spaced}),
                                  box({600, 1290, 3000, 1500}, {paragraph(u"Below")})}),
                   faithfulFormat);
    const engine::LetterStyle& style = engine::LetterStyle::of(spaced.emptyFormat);
    // The letters stand on the foot of the first line at 800, so their top is that foot minus the
    // ascent. The larger line spacing must not push the first line down.
    EXPECT_NEAR(page.rectOf(u"One").top, (foot - style.ascent) / 15, 1);
    EXPECT_EQ(page.rectOf(u"Below").top, 1290 / 15) << "space below the last line moves nothing";
}

TEST(Geometry, RedactedLinesStayWhereTheyStood) {
    // The same word is redacted with both quotation marks, with none and with the closing one
    // only; the last case is a whole line of a paragraph including its final blank. Each changes a
    // different part of a line, and none may change its height.
    for (const LPCWSTR secret : {u"“Illinois”", u"Illinois", u"Illinois”", u"some more names "}) {
        ShownPage page(
            samples::page({box({600, 580, 2120, 1340}, {scanned(u"One more dance |some more names |end")}),
                           readLine(u"“Illinois”", {600, 2400}, 6800),
                           readLine(u"Below it", {620, 2620}, 900)}),
            faithfulFormat);
        const int length = page.document.GetPageText().GetLength(), start = page.find(secret);
        // The tops of all positions are taken first and compared one by one afterwards, which also
        // covers the text above and below the redacted words.
        std::vector<LONG> tops;
        for (int position = 0; position < length; ++position)
            tops.push_back(page.rectOf(page.at(position)).top);
        page.select(start, start + int(std::u16string_view(secret).size()));
        ASSERT_TRUE(page.document.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
        for (int position = 0; position < length; ++position)
            EXPECT_NEAR(page.rectOf(page.at(position)).top, tops[size_t(position)], 1)
                << platform::toUtf8(secret) << " " << position;
    }
}

TEST(Geometry, TextThatOutgrowsItsBoxMovesWhatItWouldCover) {
    ShownPage page(samples::page({box({600, 600, 4000, 900}, {paragraph(u"Growing")}),
                                  box({600, 1000, 4000, 1300}, {paragraph(u"Below")}),
                                  box({4500, 1000, 8400, 1300}, {paragraph(u"Aside")}),
                                  box({600, 1400, 8400, 1700}, {paragraph(u"Wide")}),
                                  box({600, 6000, 4000, 6300}, {paragraph(u"Far")})}),
                   faithfulFormat);
    // In the order Below, Aside, Wide, Far, which the indexes further down rely on.
    const auto tops = [&] {
        std::vector<int> all;
        for (const LPCWSTR text : {u"Below", u"Aside", u"Wide", u"Far"})
            all.push_back(page.rectOf(text).top);
        return all;
    };
    const std::vector<int> former = tops();
    // This node is used again after the edits below, so they must keep the body node of the layout
    // tree.
    const LLELayoutNode* const body = page.document.GetLayoutManager()->GetLayoutTree()->First();

    page.select(7, 7);
    ASSERT_TRUE(page.document.DoCommand(LLC_TEXT, u"\ntwo\nthree\nlast", -1));
    const int shift = tops()[0] - former[0];
    // "Below" keeps the distance of 1000 - 900 = 100 twips from the element above it, now counted
    // from the end of the grown text.
    EXPECT_NEAR(tops()[0], page.rectOf(u"last").bottom + 100 / 15, 1) << "the gap is kept";
    // "Aside" starts at 4500, to the right of the grown box, and is not covered. "Wide" lies under
    // "Below" and is pushed on by it, while "Far" has enough free room above it to stay.
    EXPECT_EQ(tops()[1], former[1]);
    EXPECT_NEAR(tops()[2], former[2] + shift, 4);
    EXPECT_EQ(tops()[3], former[3]);
    // The shape reported for the element has grown with its text, and a click must find the text
    // at its new place.
    EXPECT_EQ(page.document.GetLayoutManager()->GetShape(body->First())->bound.bottom,
              page.rectOf(u"last").bottom);
    EXPECT_EQ(page.positionOf(page.clickAt(caretPoint(page, page.at(page.find(u"elow"))))),
              page.find(u"elow"));

    // Storing the shape as it is shown, as a drag of a handle does, changes nothing.
    const LLEShape shown = RECT{600, 600, 4000, page.rectOf(u"last").bottom * 15};
    ASSERT_TRUE(page.document.DoCommand(LLC_RESHAPE, body->First()->id, &shown));
    EXPECT_NEAR(tops()[0], former[0] + shift, 1);

    // One step takes back the reshaping, the other the text.
    page.document.DoCommand(LLC_UNDO);
    page.document.DoCommand(LLC_UNDO);
    EXPECT_EQ(tops(), former);
}

TEST(Geometry, TabsIndentsAndJustifiedLinesMeetTheirEdges) {
    ShownPage page(letter(), faithfulFormat);
    // Turns a distance from the left edge of the text, which lies at 600 twips, into a pixel of
    // the page.
    const auto pixels = [](int twips) { return (600 + twips) / 15; };
    const auto endOfLine = [&](LPCWSTR text) {
        LLEObject end = page.at(page.find(text));
        page.move().LastChar(end);
        return page.rectOf(end);
    };
    EXPECT_NEAR(endOfLine(u"Arrivals").right, pixels(7800), 1);
    EXPECT_NEAR(endOfLine(u"12 March").right, pixels(7800), 1);
    // The left edge of the tab behind the word is the right edge of the word, so this is the
    // middle of a word centred at 2500.
    EXPECT_NEAR((page.rectOf(u"sack").left + page.rectOf(u"\t1,204").left) / 2, pixels(2500), 1);
    // Numbers with two and with three decimals must have their points at the same place.
    EXPECT_NEAR(page.rectOf(u".50").left, pixels(5000), 1);
    EXPECT_NEAR(page.rectOf(u".125").left, pixels(5000), 1);
    EXPECT_NEAR(page.rectOf(u"The harbour").left, pixels(400), 1);
    EXPECT_NEAR(endOfLine(u"The harbour").right, pixels(7800), 1);
    // The last line of a justified paragraph is not stretched and ends before the right edge.
    EXPECT_LT(endOfLine(u"Justified.").right, pixels(7700));
    EXPECT_EQ(page.rectOf(u"First").left, pixels(780));
}

TEST(Geometry, UpAndDownKeepTheColumnAndPassThroughTheRowsOfATable) {
    for (const DWORD format : {formattedFormat, faithfulFormat}) {
        ShownPage page(table(), format);
        // Two pixels inside the P, so that the column clearly belongs to that cell. The same value
        // is passed to each move, which keeps the column even where a line is too short for it.
        const int column = page.rectOf(u"Price").left + 2;
        LLEObject object = page.at(0);
        EXPECT_TRUE(page.move().AboveObject(object, column));
        EXPECT_EQ(page.positionOf(object), 0);
        // One stop for each line on the way down. In "sold out" the stop is behind its 8 letters.
        const int stops[] = {page.find(u"Price"), page.find(u"96"), page.find(u"15"),
                             page.find(u"sold out") + 8, page.find(u"Below") + 15};
        for (const int stop : stops) {
            ASSERT_TRUE(page.move().BelowObject(object, column));
            EXPECT_EQ(page.positionOf(object), stop);
        }
        LLEObject end = page.at(int(page.document.GetPageText().GetLength()));
        EXPECT_EQ(object == end, bool(page.move().BelowObject(object, column))) << "only at the very end";
        // At the very end the move stays possible in the sense of its result: it answers true.
        EXPECT_TRUE(page.move().BelowObject(end, column));
        ASSERT_TRUE(page.move().AboveObject(object, page.rectOf(u"Tar").left));
        EXPECT_EQ(page.positionOf(object), page.find(u"Tar"));
    }
}

TEST(Geometry, TheEndOfAWrappedLineStaysOnThatLine) {
    ShownPage page(longPage(1000), formattedFormat);
    LLEObject end = page.at(3), next = end;
    page.move().LastChar(end);
    page.move().NextLine(next);
    // The end of a wrapped line and the start of the next are different positions, with the blank
    // between them.
    EXPECT_EQ(page.positionOf(end), page.positionOf(next) - 1) << "before the blank at which the line breaks";
    EXPECT_EQ(page.rectOf(end).bottom, page.rectOf(next).top);
    // Going back to the first letter from there must lead to the start of the first line, not of
    // the second.
    page.move().FirstChar(end);
    EXPECT_EQ(page.positionOf(end), 0);

    page.select(page.positionOf(next) + 4, page.positionOf(next) + 4);
    // Line and column both count from 0, so this is the second line, behind its fourth letter.
    EXPECT_EQ(page.selection().GetContext().caret->line, 1);
    EXPECT_EQ(page.selection().GetContext().caret->column, 4);
}

TEST(Geometry, APointNamesAllThatLiesUnderIt) {
    ShownPage cells(table(), faithfulFormat), text(letter(), faithfulFormat),
        columns(twoColumns(), faithfulFormat), fields(form(), faithfulFormat);
    const auto at = [](int x, int y) { return POINT{x / 15, y / 15}; };
    const struct {
        ShownPage& page;
        POINT point;
        // An exact query names only what lies under the point itself. Otherwise near things are
        // found too: at 3000, 1350 in an empty part of a cell the exact answer is the cell alone,
        // the other one adds the letter and says that the point is past the end of its line.
        BOOL exact;
        // The full set of kinds is compared, so an additional kind is as wrong as a missing one.
        int kinds;
    } cases[] = {
        {cells, middleOf(cells.rectOf(u"Goods")), TRUE, LLE_OBJECT_CELL | LLE_OBJECT_LETTER},
        {cells, at(3000, 1350), FALSE, LLE_OBJECT_CELL | LLE_OBJECT_LETTER | LLE_OBJECT_PASTLINEEND},
        {cells, at(3000, 1350), TRUE, LLE_OBJECT_CELL},
        {cells, at(4500, 1350), TRUE, LLE_OBJECT_CELL | LLE_OBJECT_COLUMNBORDER},
        {cells, at(1500, 1520), TRUE, LLE_OBJECT_CELL}, // inside a merged cell
        {cells, at(3000, 1600), TRUE, LLE_OBJECT_CELL | LLE_OBJECT_ROWBORDER},
        {cells, at(4560, 1350), FALSE, LLE_OBJECT_CELL | LLE_OBJECT_CELLEDGE},
        {cells, at(820, 1350), FALSE, LLE_OBJECT_ROWEDGE},
        {cells, at(5000, 1130), FALSE, LLE_OBJECT_COLUMNEDGE},
        {text, middleOf(text.rectOf(u"link")), TRUE, LLE_OBJECT_LETTER | LLE_OBJECT_LINK},
        {text, middleOf(text.rectOf(u"odern")), TRUE, LLE_OBJECT_LETTER | LLE_OBJECT_SUSPECTWORD},
        {text, at(100, 100), TRUE, 0},
        {text, at(100, 100), FALSE, LLE_OBJECT_LETTER},
        {columns, at(7500, 2000), FALSE, LLE_OBJECT_PICTURE},
        {columns, at(3000, 1170), FALSE, LLE_OBJECT_FIELD},
        {fields, at(2500, 2550), FALSE, LLE_OBJECT_FIELD},
        {fields, at(6700, 5250), TRUE, LLE_OBJECT_FIELD}, // on the slanted line
        {fields, at(5600, 4900), TRUE, 0},                // beside it
        {fields, middleOf(fields.rectOf(u"Date")), FALSE, LLE_OBJECT_FIELD | LLE_OBJECT_LETTER},
    };
    for (const auto& one : cases)
        EXPECT_EQ(one.page.document.ObjectFromPoint(one.point, one.exact).DetermineTypes(), one.kinds)
            << &one - cases;
    EXPECT_EQ(cells.document.ObjectFromPoint(at(4500, 1350), FALSE).GetNextObject(LLE_OBJECTS_BORDERS)->side,
              2);
}

TEST(Geometry, TheRulersSeeATableAsItIsShown) {
    for (const DWORD format : {formattedFormat, faithfulFormat}) {
        ShownPage page(table(), format);
        page.select(page.find(u"Rope"), page.find(u"Rope"));
        const LLEContext context = page.selection().GetContext();
        // These must be the heights as shown, including what the text adds, or the sum below would
        // miss the border.
        const std::vector<int>& heights = context.table->rowHeights;
        EXPECT_GT(heights[1], 400); // grown with its text
        // The border below the second row: the top of the frame, the table's offset in it and the
        // first two heights, all in twips. Borders count from 0 at the top of the table, so this
        // one has index 2.
        const int top = context.frame->rect.top + context.table->top + heights[0] + heights[1];
        LLEObjectList list = page.document.ObjectFromPoint({page.rectOf(u"Rope").left + 100, top / 15}, TRUE);
        const LLEObject* border = list.GetNextObject(LLE_OBJECT_ROWBORDER);
        ASSERT_TRUE(border);
        EXPECT_EQ(border->index, 2);
    }
}

TEST(Geometry, ATableMadeOfTextKeepsItsWordsWhole) {
    ShownPage page(samples::page({box({600, 600, 4800, 1800},
                                      {paragraph(u"Telecommunications\t5\tno", {.left = 100}),
                                       paragraph(u"26.04.2010\t27.09.2010", {.left = 2500, .right = 400})})}),
                   faithfulFormat);
    // The same id is used for all three conversions, so the element has to keep it when it changes
    // between text and table.
    const _LS_OBJID id = page.document.session().tree().text().body->children[0]->id;
    // A word is whole if its first and last letters have the same top, that is, stand on one line.
    const auto expectWhole = [&](LPCWSTR word) {
        const int start = page.find(word), last = start + lstrlenW(word) - 1;
        EXPECT_EQ(page.rectOf(page.at(start)).top, page.rectOf(page.at(last)).top) << platform::toUtf8(word);
    };
    ASSERT_TRUE(page.document.DoCommand(LLC_CONVERT, LLE_CONVERT_TABLE, &id, 1));
    for (const LPCWSTR word : {u"Telecommunications", u"26.04.2010", u"27.09.2010"})
        expectWhole(word);
    const int edge = page.rectOf(u"27.09.2010").left;
    // The second paragraph is indented by 2500 twips, but only its first cell may take that over.
    // The second cells of both rows therefore start at the same edge.
    EXPECT_EQ(page.rectOf(u"5\tno").left, edge) << "the indent is the first cell's";
    ASSERT_TRUE(page.document.DoCommand(LLC_CONVERT, LLE_CONVERT_TEXT, &id, 1));
    ASSERT_TRUE(page.document.DoCommand(LLC_CONVERT, LLE_CONVERT_TABLE, &id, 1));
    // Turning the table into text and back must give the same columns.
    EXPECT_EQ(page.rectOf(u"27.09.2010").left, edge);
}

// There it would be cut off.
TEST(Geometry, ADropCapStandsInTheMarginOnlyWhereThatIsShown) {
    const store::TextRef text = samples::page({box(
        {2000, 1000, 8000, 3000},
        {paragraph(u"First of all", {.dropCap = {LLE_DROPCAP_INMARGIN, 2, 40, 1}}), paragraph(u"Next")})});
    for (const DWORD format : {formattedFormat, faithfulFormat}) {
        ShownPage page(text, format);
        // In the faithful view the cap stands to the left of the text edge. In the formatted view
        // it takes its room inside the text, so the letter after it is pushed to the right of that
        // edge.
        EXPECT_EQ(page.rectOf(page.at(0)).left < page.rectOf(u"Next").left, format == faithfulFormat);
        EXPECT_EQ(page.rectOf(page.at(1)).left > page.rectOf(u"Next").left, format == formattedFormat);
    }
}

TEST(Geometry, LinesHangIntoTheMarginOnlyWhereThatIsShown) {
    const store::TextRef text = samples::page({box(
        {3000, 1000, 8000, 3000}, {paragraph(u"All out", {.left = -900}),
                                   paragraph(u"One\tafter it", {.firstLine = -900}), paragraph(u"Next")})});
    for (const DWORD format : {formattedFormat, faithfulFormat}) {
        ShownPage page(text, format);
        // 900 twips are 60 pixels. The formatted view pulls the hanging lines in to the edge, and
        // "after" then starts 60 pixels inside it; in the faithful view the tab leads exactly to
        // the edge.
        const int edge = page.rectOf(u"Next").left, out = format == faithfulFormat ? -60 : 0; // 900 twips
        EXPECT_EQ(page.rectOf(u"All").left, edge + out);
        EXPECT_EQ(page.rectOf(u"One").left, edge + out);
        EXPECT_EQ(page.rectOf(u"after").left, edge + out + 60);
    }
}

TEST(Geometry, HeightsAreEstimatedUntilTheUpdate) {
    ShownPage page(longPage(50000), formattedFormat), finished(longPage(50000), formattedFormat);
    finished.document.UpdateDocument();
    const int exact = finished.document.GetDocumentRect().bottom;
    // Asking for the top of the page must not lay out all 50000 letters: the update is still due
    // afterwards, and the total height is an estimate within a quarter of the exact one.
    page.picture({0, 0, 600, 400});
    EXPECT_TRUE(page.document.IsUpdateDocumentRequired());
    EXPECT_NEAR(page.document.GetDocumentRect().bottom, exact, exact / 4);
    // A place is never estimated: asking for a letter in the middle gives the same top as in the
    // page that is laid out completely.
    EXPECT_EQ(page.rectOf(page.at(25000)).top, finished.rectOf(finished.at(25000)).top);
    page.document.UpdateDocument();
    EXPECT_FALSE(page.document.IsUpdateDocumentRequired());
    EXPECT_EQ(page.document.GetDocumentRect().bottom, exact);
}

TEST(Utils, NumbersOfLists) {
    // Letters go on with two after z, so 27 is AA. Roman numbers are built from the largest part
    // down, 1994 as m, cm, xc and iv; 4000 is too large for them and is written in digits. A
    // bullet has no number and drops the text before and after as well.
    const std::tuple<int, int, const char16_t*> cases[] = {{LLE_LIST_DECIMAL, 12, u"(12)"},
                                                           {LLE_LIST_SMALLROMAN, 1994, u"(mcmxciv)"},
                                                           {LLE_LIST_CAPITALROMAN, 4, u"(IV)"},
                                                           {LLE_LIST_SMALLLETTERS, 26, u"(z)"},
                                                           {LLE_LIST_CAPITALLETTERS, 27, u"(AA)"},
                                                           {LLE_LIST_SMALLROMAN, 4000, u"(4000)"},
                                                           {LLE_LIST_BULLET, 1, u""}};
    for (const auto& [kind, number, text] : cases)
        EXPECT_EQ(std::u16string(LLEUtils::GetNumberingString(
                                     {.kind = kind, .before = u"(", .after = u")", .start = number})
                                     .GetString()),
                  text);
}

TEST(Utils, TurningBackAndForth) {
    // Downwards turns a point x, y into -y, x and upwards into y, -x. The edges are then sorted
    // again: with top 2 and bottom 4, downwards gives left -4 and right -2, so left stays smaller
    // than right.
    const std::pair<int, RECT> cases[] = {{LLE_DIRECTION_DOWNWARDS, {-4, 1, -2, 3}},
                                          {LLE_DIRECTION_UPWARDS, {2, -3, 4, -1}},
                                          {LLE_DIRECTION_HORIZONTAL, {1, 2, 3, 4}}};
    for (const auto& [direction, original] : cases) {
        const RECT horizontal{1, 2, 3, 4};
        RECT rect = horizontal;
        LLEUtils::HORIZONTALtoORIGINAL(direction, rect);
        EXPECT_TRUE(EqualRect(&rect, &original));
        // Applied to the result of the first turn, so the second has to undo it exactly.
        LLEUtils::ORIGINALtoHORIZONTAL(direction, rect);
        EXPECT_TRUE(EqualRect(&rect, &horizontal));
    }
}
