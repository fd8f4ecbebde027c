// The looks of what was read: faces, sizes, widths, bold and italic print.
#include "tests/toolkit/kernel/Scans.h"

#include <cmath>
#include <functional>
#include <set>

namespace {

using namespace store;
using namespace scans;

TEST(ReadLooks, FacesAreToldApart) {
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
        // Letter 10 is the "m" of "familiar", well inside the line. The zone holds all four lines,
        // so they are paragraphs of one block, in the order of looks.
        const LLELetterFormat& format =
            LLEFormatOf(body->children.at(0)->paragraphs.at(i)->letters.at(10).format);
        EXPECT_EQ(format.font.name, looks[i].face) << i;
        EXPECT_EQ(format.character.style, looks[i].italic ? LLE_STYLE_ITALIC : 0) << i;
    }
}

// Draws a heading above a text of 11 points and asks for both looks: the heading must be bold just
// when it was drawn so, and the text must not be bold in either case. The first child has to be
// the heading and the second the text, so the two must also be read as separate blocks.
void expectHeadingKept(const PageDraft::Look& heading, const char16_t* textFace) {
    PageDraft draft({8000, 4000});
    draft.text({500, 400, 7500, 1200}, u"Opening hours", heading);
    draft.text({500, 1600, 7500, 3400}, prose, {11, false, false, textFace});
    const NodeRef body = read(jobFor(scanOf(draft)));
    EXPECT_EQ(lookOf(body->children.at(0)).style, heading.bold ? LLE_STYLE_BOLD : 0)
        << heading.points << ' ' << platform::toUtf8(heading.face) << '/' << platform::toUtf8(textFace);
    EXPECT_EQ(lookOf(body->children.at(1)).style, 0);
}

TEST(ReadLooks, HeadingsAreBoldOrNotInWhateverFaceAndSize) {
    const char16_t *const arial = u"Arial", *const times = u"Times New Roman";
    // With Times for both heading and text, the weight has to be told without any help from a
    // change of face, and at 12 points the heading is hardly larger than the text.
    for (const auto& [face, textFace] : {std::pair(arial, times), {times, arial}, {times, times}})
        for (const int points : {12, 14, 24})
            for (const bool bold : {false, true})
                expectHeadingKept({points, bold, false, face}, textFace);
}

TEST(ReadLooks, HeadingsAboveTypewrittenTextAreBoldOrNot) {
    for (const char16_t* const face : {u"Courier New", u"Arial"})
        for (const bool bold : {false, true})
            expectHeadingKept({14, bold, false, face}, u"Courier New");
}

// Collects the bold letters in reading order. Blanks and control characters are left out, so bold
// words run together, and only the paragraphs of the direct children are visited, not those of
// deeper nodes.
std::string boldLettersOf(const NodeRef& body) {
    std::string bold;
    for (const NodeRef& block : body->children)
        for (const ParagraphRef& paragraph : block->paragraphs)
            for (const LLELetter& letter : paragraph->letters)
                if (letter.unit > u' ' && LLEFormatOf(letter.format).character.style & LLE_STYLE_BOLD)
                    bold += platform::toUtf8({&letter.unit, 1});
    return bold;
}

TEST(ReadLooks, AShortWordIsBoldAmongBoldOnes) {
    PageDraft draft({13000, 4000});
    // Three pieces make up one line: they share the top, and their left edges are set by hand so
    // that one follows the other. The bold piece holds the single letter "a", which has little
    // print of its own to judge by. The prose below must add no bold letter, or the comparison
    // fails.
    draft.text({500, 400, 12500, 800}, u"Nobody who stays for", arial);
    draft.text({2900, 400, 12500, 800}, u"less than a week", {12, true, false, u"Arial"});
    draft.text({4800, 400, 12500, 800}, u"in the harbour pays for it.", arial);
    draft.text({500, 1000, 12500, 3400}, prose, arial);
    EXPECT_EQ(boldLettersOf(read(jobFor(scanOf(draft)))), "lessthanaweek");
}

// Of a face whose figures are as low as its small letters.
TEST(ReadLooks, OldStyleFiguresDoNotMakeALineSmaller) {
    PageDraft draft({8000, 2000});
    draft.text({500, 400, 7500, 1200}, u"Water tap", {22, false, false, u"Arial"});
    // The figures are 6 points smaller, that is 120 twips, and start 109 lower, which brings them
    // down to about the same baseline as the words. The expected 2200 is in hundredths of a point,
    // so the line keeps the 22 points of its letters.
    draft.text({2700, 509, 7500, 1200}, u"2012", {16, false, false, u"Arial"});
    EXPECT_NEAR(lookOf(read(jobFor(scanOf(draft)))->children.at(0)).size, 2200, 100);
}

TEST(ReadLooks, TheHeavierStrokesOfATypewriterAreNotBold) {
    PageDraft draft({8000, 4000});
    draft.text({500, 400, 7500, 3800}, prose + u" " + prose, {12, false, false, u"Courier New"});
    const std::shared_ptr<Picture> even = scanOf(draft);
    // Taken from the scan before painting, so that neighbours are looked up in the untouched page
    // and darkened pixels do not darken the next ones in turn.
    const Pixels page = even->pixels().inDepth(8);
    const auto typed = painted(*even, [&](int x, int y, int grey) {
        // Runs between 0 and 1 in slow waves, about 500 pixels long across the page and 157 down,
        // so that the same letter is printed lightly in one place and heavily in another.
        const double force = std::sin(x / 80.0 + y / 25.0) / 2 + 0.5;
        const int beside = std::min(GetRValue(page.colourAt(x - 1, y)), GetRValue(page.colourAt(x + 1, y)));
        // A pixel lighter than its darker neighbour moves towards it by the share given by force:
        // 255 beside 55 at a force of 0.5 becomes 155. Strokes thus grow sideways, while max keeps
        // pixels that are already darker as they are.
        return grey - int(force * std::max(0, grey - beside));
    });
    EXPECT_EQ(boldLettersOf(read(jobFor(typed))), "");
}

TEST(ReadLooks, LinesWithoutTallLettersHaveTheSizeOfTheOthers) {
    PageDraft draft({7000, 4000});
    draft.text({500, 400, 6500, 900}, u"Her brother has told us all about it.", arial);
    // This line has no capitals and no letters that rise above or hang below the small ones, so
    // its height alone would suggest a smaller size. Its face is that of the line above, and both
    // must give exactly 1200, which is 12 points.
    draft.text({500, 1300, 6500, 1800}, u"we saw our men now as we see a raven", arial);
    const NodeRef body = read(jobFor(scanOf(draft)));
    EXPECT_EQ(lookOf(body->children.at(0)).size, 1200);
    EXPECT_EQ(lookOf(body->children.at(1)).size, 1200);
}

TEST(ReadLooks, LettersAreAsWideAsThePrint) {
    const struct {
        const char16_t* face;
        int scale, tolerance; // 1/10 %
    } cases[] = {{u"Times New Roman", 1000, 0}, {u"Arial", 1000, 0}, {u"Arial", 820, 30}};
    for (const auto& row : cases) {
        PageDraft draft({8000, 4000});
        draft.text({500, 400, 7500, 3400}, prose, {11, false, false, row.face});
        const Pixels page = scanOf(draft)->pixels();
        // Only the width shrinks, to 82 % for a scale of 820, while the resolution stated below
        // stays the same. To the reader this is print of normal height with narrow letters, and
        // the scale it finds may be off by 3 %. The unscaled pages must give 1000 exactly.
        const Pixels narrowed = page.scaled({page.width() * row.scale / 1000, page.height()});
        const NodeRef body = read(jobFor(Picture::from(narrowed, dpi, dpi)));
        EXPECT_NEAR(lookOf(body->children.at(0)).scale, row.scale, row.tolerance)
            << platform::toUtf8(row.face) << ' ' << row.scale;
    }
}

TEST(ReadLooks, ANoteInNarrowerPrintThanTheTextKeepsItsWidth) {
    PageDraft draft({8000, 5000});
    draft.text({500, 400, 7500, 3000}, prose, {11, false, false, u"DejaVu Sans"});
    draft.text({500, 3800, 3000, 4800}, u"Please leave the keys with the harbour master before noon.",
               {11, false, false, u"Arial"});
    const NodeRef body = read(jobFor(scanOf(draft)));
    ASSERT_EQ(body->children.size(), 2u);
    const LLECharFormat& note = lookOf(body->children[1]);
    // Size and scale are judged by their product, the width of the print: 1100 at 1000 and 1000 at
    // 1100 both give 1100 and pass.
    EXPECT_NEAR(note.size * note.scale / 1000, 1100, 70); // it may have got the size of the text
}

TEST(ReadLooks, WhatSaysLittleTakesTheFaceAndSizeOfItsSurroundings) {
    // Gives the different pairs of face and size found on a page with prose and a table in one
    // look. Cells such as "7" or "No." say too little to be judged by themselves.
    const auto looksOn = [](const PageDraft::Look& look) {
        PageDraft draft({8000, 5000});
        draft.text({400, 400, 7600, 1900}, prose, look);
        draft.table({400, 2400, 7000, 4000}, {{u"Thread", u"1,047.25"}, {u"No.", u"7"}, {u"2", u"11"}}, look);
        std::set<std::pair<std::string, int>> looks;
        // A std::function, because the lambda has to call itself by name to go down through nested
        // nodes, such as those of a table.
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
        // One pair means that all the letters agree, the short cells included. It must be an
        // ASSERT: with an empty set the lines below would read through an invalid iterator.
        ASSERT_EQ(looks.size(), 1u) << platform::toUtf8(face);
        EXPECT_EQ(looks.begin()->first, platform::toUtf8(face));
        EXPECT_NEAR(looks.begin()->second, 1200, 100);
    }
}

TEST(ReadLooks, AHeadingKeepsItsOwnFace) {
    PageDraft draft({8000, 5000});
    draft.text({400, 400, 7600, 1100}, u"Report of the year", {25, true, false, u"Arial"});
    draft.text({400, 1400, 7600, 3400}, prose, {12, false, false, u"Times New Roman"});
    const NodeRef body = read(jobFor(scanOf(draft)));
    std::vector<std::string> faces;
    // One face is noted for each paragraph, that of its first letter. Comparing the whole vector
    // therefore also asks that there are just two paragraphs, the heading first.
    for (const NodeRef& block : body->children)
        for (const ParagraphRef& paragraph : block->paragraphs)
            faces.push_back(
                platform::toUtf8(LLEFormatOf(paragraph->letters.front().format).font.name.GetString()));
    EXPECT_EQ(faces, (std::vector<std::string>{"Arial", "Times New Roman"}));
}

} // namespace
