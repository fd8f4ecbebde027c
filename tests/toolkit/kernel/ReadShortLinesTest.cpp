// The short lines of letters, bills and CVs, and what stands by itself at the edges of their pages.
#include "tests/Fixture.h"
#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/store/PictureFile.h"

namespace {

using namespace store;
using namespace scans;
using Texts = std::vector<std::u16string>;

// Looks only at the direct children of the body, in their order. A block without paragraphs adds
// nothing, so the index of a paragraph here need not be that of its block.
std::vector<ParagraphRef> paragraphsOf(const NodeRef& body) {
    std::vector<ParagraphRef> paragraphs;
    for (const NodeRef& block : body->children)
        paragraphs.insert(paragraphs.end(), block->paragraphs.begin(), block->paragraphs.end());
    return paragraphs;
}

// Gives one string for each paragraph, an empty one where a paragraph has no letters, so the size
// of the result is also the number of paragraphs.
Texts textsOf(const NodeRef& body) {
    Texts texts;
    for (const ParagraphRef& paragraph : paragraphsOf(body)) {
        texts.emplace_back();
        for (const LLELetter& letter : paragraph->letters)
            texts.back() += letter.unit;
    }
    return texts;
}

void drawAt(PageDraft& draft, int left, int top, const Texts& lines) { drawLines(draft, left, top, lines); }

TEST(ReadShortLines, StayApartThoughNoTextShowsHowWideTheColumnIs) {
    const Texts blocks[] = {
        {u"Payable within two weeks without deduction.", u"Thank you for your order."},
        {u"Quay Street 14, Northfield", u"Telephone 01584 555 0142", u"info@harbour.example"},
        {u"Open from Monday to Friday until 6 p.m.", u"Saturday until 1 p.m.",
         u"closed on Sundays and holidays"},
        {u"Dear Anna and Edwin Moor,", u"thank you for the two boats that we have received on Monday."}};
    // Each block gets a page to itself, so its own longest line is the best hint at a width. Even
    // the line that begins with a small letter after "Moor," must come back as a paragraph of its
    // own.
    for (const Texts& block : blocks) {
        PageDraft draft({12000, 4000});
        drawAt(draft, 1400, 1000, block);
        EXPECT_EQ(textsOf(read(jobFor(scanOf(draft)))), block);
    }
}

TEST(ReadShortLines, ALineThatBeginsWithItsLabelStaysApartAtTheRightMargin) {
    const Texts data{u"Your order of 2 March 2025", u"Date: 14 March"};
    PageDraft draft({12000, 4000});
    drawAt(draft, 1400, 800, {u"Harbour Office"});
    // Both lines begin at 7600 and the second is the shorter one, so it could pass for the end of
    // the paragraph above.
    drawAt(draft, 7600, 1600, data);
    const Texts found = textsOf(read(jobFor(scanOf(draft))));
    ASSERT_EQ(found.size(), 3u);
    EXPECT_EQ(Texts(found.begin() + 1, found.end()), data);
}

TEST(ReadShortLines, AnIndentedParagraphThatGoesOnOnTheNextPageIsNotFlushRight) {
    // Letters of one width make the edges easy to work out. The first line has 36 letters and
    // begins 4 * 132 = 528 further right, the others have 40, so all four end near 3000 + 40 * 132
    // = 8280. A straight right edge with an uneven left one could pass for flush right.
    constexpr int letterWidth = 132;
    const PageDraft::Look mono{.face = u"Liberation Mono"};
    const Texts lines{u"I am glad to say that we got it from", u"him on the second of March, and now send",
                      u"the papers that were asked for with this",
                      u"second post, so that the plans can still"};
    PageDraft draft({12000, 5000});
    drawAt(draft, 1000, 800, {u"Harbour Office"});
    for (int i = 0, top = 2000; i < 4; ++i, top += 250)
        draft.text({3000 + (i ? 0 : 4 * letterWidth), top, 11000, top + 250}, lines[size_t(i)], mono);
    // The zones fix the two blocks, so that the heading is paragraph 0 and the four lines are
    // paragraph 1.
    const std::vector<ParagraphRef> paragraphs =
        paragraphsOf(read(jobFor(scanOf(draft), {zone(HM::ZT_TEXT, RECT{900, 700, 4000, 1200}),
                                                 zone(HM::ZT_TEXT, RECT{2900, 1900, 8400, 3100})})));
    ASSERT_EQ(paragraphs.size(), 2u);
    EXPECT_EQ(paragraphs[1]->format.alignment, LLE_ALIGN_JUSTIFIED);
    EXPECT_NEAR(paragraphs[1]->format.firstLine, 4 * letterWidth, 60);
}

TEST(ReadShortLines, TheSecondLineOfAnEntryBeginsBelowItsText) {
    PageDraft draft({12000, 5000});
    for (int i = 0; i < 3; ++i) {
        const std::u16string years[] = {u"2009 – 2013", u"2014 – 2018", u"2019 – 2024"};
        drawAt(draft, 1400, 800 + 800 * i, {years[i]});
        // The years stand at 1400 and both lines of text at 3400, so the second line has nothing
        // to its left.
        drawAt(draft, 3400, 800 + 800 * i, {u"Clerk, Whitby Foods", u"Bookkeeping and monthly reports"});
    }
    const std::vector<ParagraphRef> paragraphs = paragraphsOf(read(jobFor(scanOf(draft))));
    ASSERT_EQ(paragraphs.size(), 6u);
    // Each entry gives two paragraphs, and the odd ones, 1, 3 and 5, are the second lines.
    for (size_t i = 1; i < 6; i += 2)
        EXPECT_EQ(paragraphs[i]->format.alignment, LLE_ALIGN_LEFT) << i;
}

TEST(ReadShortLines, ItemsOfTwoListsSideBySideKeepTheirMarks) {
    PageDraft draft({12000, 5000});
    const Texts left{u"Tent and ropes", u"Sleeping bag", u"Lantern", u"Cooker"},
        right{u"Raincoat", u"Walking boots", u"Woollen hat", u"Towels"};
    for (int i = 0; i < 4; ++i)
        for (const auto& [x, items] : {std::pair(1400, &left), std::pair(6000, &right)}) {
            draft.text({x, 800 + 400 * i, x + 300, 1100 + 400 * i}, u"•", arial);
            draft.text({x + 350, 800 + 400 * i, x + 4000, 1100 + 400 * i}, (*items)[size_t(i)], arial);
        }
    const Texts found = textsOf(read(jobFor(scanOf(draft))));
    // Rows are read across both lists, so there are four paragraphs and not eight. Each must end
    // with the mark and text of its right item; what the left item became is not compared.
    ASSERT_EQ(found.size(), 4u);
    for (size_t i = 0; i < 4; ++i)
        EXPECT_TRUE(found[i].ends_with(u"• " + right[i])) << platform::toUtf8(found[i]);
}

TEST(ReadShortLines, APageNumberKeepsItsDashes) {
    for (const std::u16string number : {u"- 2 -", u"- 16 -", u"-7-", u"- 128 -"}) {
        PageDraft draft({12000, 5000});
        drawAt(draft, 1400, 800, paragraph);
        draft.text({5700, 4000, 7000, 4300}, number, {10, false, false, u"Arial"});
        // The number is drawn far below the text, so it is the last paragraph. Its blanks count
        // too: "-7-" must not gain any.
        EXPECT_EQ(textsOf(read(jobFor(scanOf(draft)))).back(), number);
    }
}

TEST(ReadShortLines, APageNumberWithDashesStaysInTheRunningHead) {
    PageDraft draft({12000, 5000});
    draft.text({1400, 400, 5000, 700}, u"Harbour Office", {10, false, false, u"Arial"});
    draft.text({10000, 400, 11000, 700}, u"- 2 -", {10, false, false, u"Arial"});
    drawAt(draft, 1400, 1400, paragraph);
    // Both pieces stand at the same height, so they form one paragraph, with a tab for the wide
    // gap between them.
    EXPECT_EQ(textsOf(read(jobFor(scanOf(draft)))).front(), u"Harbour Office\t- 2 -");
}

// Page analysis leaves so wide a margin around these that they pass for bars.
TEST(ReadShortLines, LinesToSignOnAreFoundOnASlantedPageWithLittleText) {
    const NodeRef body = read(
        jobFor(loadPicture(platform::fromUtf8(fixturePath("toolkit/kernel/pictures/signing-lines.png")))));
    EXPECT_EQ(std::ranges::count(body->children, LayoutKind::RuleLine, &TextNode::kind), 2);
}

} // namespace
