// Which lines make a paragraph and which stay apart.
#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/sides/CutText.h"

namespace {

using namespace store;
using namespace scans;

// The lines are drawn 300 twips apart in boxes that touch. After reading, that distance has to
// survive as the space after a paragraph: the pitch less the height of a line, taken as 1.15 times
// the letter size. A size is in hundredths of a point, so dividing by 5 gives twips: for 1200 the
// space is 300 - 1.15 * 240 = 24.
TEST(ReadParagraphs, LinesOfAnAddressKeepTheirDistances) {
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
    // The loop below indexes the lines, so a wrong count has to end the test here.
    ASSERT_EQ(lines.size(), 3u);
    // The third line is left out because no line follows to which it could keep a distance.
    for (const size_t i : {0, 1})
        EXPECT_NEAR(lines[i]->format.after, pitch - 1.15 * lookOf(body->children[0]).size / 5, 10) << i;
}

// Shortness alone must not decide. The two title lines lie in separate boxes and still become one
// paragraph, joined by a space, while the subject, the greeting, the name and the office stay
// apart.
TEST(ReadParagraphs, TheShortLinesOfALetterStayApartAndALongTitleWhole) {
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

// The two address lines begin at 8600 and 8300, so it is their ends that line up. Neither a common
// left edge nor a gap between the boxes, which touch at 700, can tell that they are separate
// lines.
TEST(ReadParagraphs, LinesThatEndAtTheRightMarginStayApart) {
    PageDraft draft({13000, 6000});
    draft.text({8600, 400, 11000, 700}, u"4 Harbour Road", arial);
    draft.text({8300, 700, 11000, 1000}, u"Easthaven EH7 3JD", arial);
    int top = 1800;
    drawLines(draft, 1400, top, paragraph);
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), "4 Harbour Road|Easthaven EH7 3JD|" + wholeParagraph);
}

// Both footer lines are long, equal in type and without a gap, since one box ends at 5050 where
// the next begins. Their left edges at 3010 and 3450 differ as those of centred lines do.
TEST(ReadParagraphs, AFooterOfTwoLongLinesStaysTwo) {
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

TEST(ReadParagraphs, TextWithWideLineSpacingIsNotCut) {
    PageDraft draft({13000, 9000});
    int top = 400;
    std::string text;
    // The distance between lines is wide within a paragraph, and 250 more follows after it. The
    // reader has to cut at the larger distances and not at the regular ones.
    for (int i = 0; i < 6; ++i, top += 250) {
        drawLines(draft, 1400, top, paragraph, 560);
        text += (i ? "|" : "") + wholeParagraph;
    }
    EXPECT_EQ(wordsOf(read(jobFor(scanOf(draft)))), text);
}

// Each line as an element of its own.
std::vector<reading::Element> elementsOf(const std::vector<std::u16string>& text) {
    std::vector<reading::Element> elements;
    int top = 1000;
    for (const std::u16string& words : text) {
        // A line starts with one empty word, so that words.back() is valid for the first letter.
        reading::Line line{.words = {{}}, .isMeasured = true, .baseline = top + 200, .size = 240};
        int left = 1000;
        for (const char16_t unit : words) {
            if (unit == u' ')
                line.words.emplace_back();
            else
                line.words.back().letters.push_back({unit, 90, {left, top, left + 100, top + 200}});
            // After a space the new word has no letters yet and gets an empty box; with a letter
            // the box grows to hold it.
            reading::Word& word = line.words.back();
            word.box = word.letters.empty() ? RECT{} : reading::united(word.box, word.letters.back().box);
            // A letter is 100 wide and is followed by a gap of 10, and a space advances by the
            // same 110. "three weeks." has 12 units, so its line ends at 1000 + 12 * 110 = 2320.
            left += 110;
        }
        line.box = {1000, top, left, top + 200};
        elements.push_back({.shape = line.box, .lines = {line}});
        // Lines are 200 high with 80 between them, so four lines have their tops at 1000, 1280,
        // 1560 and 1840.
        top += 280;
    }
    return elements;
}

// As page analysis does within frames, whose lines it counts among the texts.
TEST(ReadParagraphs, TheEndOfATextThatIsFoundFirstComesLast) {
    auto elements =
        elementsOf({paragraph[0], paragraph[1],
                    u"In the spring the library has replaced the old keyboard beside the window after",
                    u"three weeks."});
    // Now "three weeks." stands before the line that it ends, though its box still lies below.
    // Joining has to go by the places and not by the order of the elements.
    std::swap(elements[2], elements[3]);
    // The rule stands left of the text, at 900 to 920, and runs down beside all four lines. It is
    // put between the two swapped elements, so they aren't neighbours in the list either. It has
    // no lines and adds nothing to the text below.
    elements.insert(elements.begin() + 3, {store::LayoutKind::RuleLine, RECT{900, 900, 920, 2200}});
    joinCutText(elements, {});
    std::string text;
    for (const reading::Element& element : elements)
        for (const reading::Line& line : element.lines)
            text += platform::toUtf8(textOf(line)) + "|";
    EXPECT_TRUE(text.ends_with("beside the window after|three weeks.|")) << text;
}

// The address is one box with line breaks, followed by prose. Its lines must not flow together,
// and for the prose it is enough that it starts a paragraph of its own.
TEST(ReadParagraphs, AnAddressKeepsItsLines) {
    PageDraft draft({6000, 3000});
    draft.text({400, 400, 5600, 1300}, u"Messrs. Hartley & Bloom\n14 Quay Street\nWhitby", arial);
    draft.text({400, 1600, 5600, 2600}, prose, arial);
    const std::string text = wordsOf(read(jobFor(scanOf(draft))));
    EXPECT_TRUE(text.starts_with("Messrs. Hartley & Bloom|14 Quay Street|Whitby|The second volume")) << text;
}

TEST(ReadParagraphs, AWordDividedAtTheEndOfALineHasASoftHyphen) {
    PageDraft draft({5000, 2000});
    draft.text({400, 400, 4800, 1800}, u"The paper of the old vol-\nume is more delicate.", arial);
    const NodeRef body = read(jobFor(scanOf(draft)));
    // The printed hyphen becomes a soft one, and no space comes between the halves of the word.
    ASSERT_EQ(wordsOf(body), "The paper of the old vol\u00ADume is more delicate.");
    // Counted from 0, "The paper of the old vol" fills the places 0 to 23, so 24 is the hyphen. It
    // has to carry the mark of the line end as well.
    EXPECT_EQ(body->children[0]->paragraphs[0]->letters[24].flags, LETTER_HYPHEN | LETTER_LINEEND);
}

TEST(ReadParagraphs, ADropCapBelongsToItsWord) {
    // The second value is the left edge of the text behind the capital, further right for the wide
    // "M". "Although" and "A boat" have the same edge of 1420, so the gap can't tell whether a
    // space belongs there; the words have to.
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
        // The page is read once without zones and once with a single text zone around everything,
        // as the capital must find its word either way.
        for (const std::vector<ZoneData>& zones :
             {std::vector<ZoneData>(), {zone(HM::ZT_TEXT, RECT{600, 600, 8800, 2800})}}) {
            const std::string words = wordsOf(read(jobFor(scan, zones)));
            EXPECT_NE(words.find(expected), words.npos) << words;
        }
    }
}

TEST(ReadParagraphs, ADropCapLeavesItsLineTheSizeOfTheOthers) {
    PageDraft draft({9000, 3000});
    draft.text({800, 822, 1400, 1900}, u"P", {.points = 44});
    draft.text({1360, 900, 8600, 1656},
               u"ettigrew went down to the quay before sunrise, when the tide was low\n"
               u"and no boat could leave. He met the pilot there, and both of them\n"
               u"waited for the wind, which had turned. Nobody wanted to stay.");
    draft.text({800, 1656, 8600, 2500}, u"So they went home. The soup was warm, and nobody asked anything.");
    const auto scan = scanOf(draft);
    const NodeRef body = read(jobFor(scan));
    // The capital has 44 points, a size of 4400, which must not spread to the line that it begins.
    // Looking at each "w" leaves out the capital itself and still meets letters in every line.
    for (const NodeRef& box : body->children)
        for (const ParagraphRef& paragraph : box->paragraphs)
            for (const LLELetter& letter : paragraph->letters)
                if (letter.unit == u'w')
                    EXPECT_LE(LLEFormatOf(letter.format).character.size, 1400);
}

TEST(ReadParagraphs, TheShortLinesBesideADropCapAreOneParagraph) {
    PageDraft draft({9000, 4000});
    draft.text({800, 822, 1400, 1900}, u"P", {.points = 44});
    int top = 900;
    // These lines are short because the capital takes their room, so their ends are no ends of
    // paragraphs. The next lines return to the left edge of 800, which is no new beginning either.
    drawLines(draft, 1360, top, {u"ettigrew went to the", u"quay before the tide", u"was low and no boat"});
    drawLines(draft, 800, top,
              {u"could leave the harbour. He met the pilot", u"there and both of them waited for the wind"});
    const std::string words = wordsOf(read(jobFor(scanOf(draft))));
    EXPECT_TRUE(words.starts_with("Pettigrew went to the quay before the tide was low and no boat could"))
        << words;
}

// The zone holds the title and the text together, and their boxes touch at 800, so the change from
// 16 points has to part them. Within the text a sentence ends exactly at a line end, after
// "town.", and the paragraph must go on there.
TEST(ReadParagraphs, ParagraphsFollowSizesAndSentences) {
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

} // namespace
