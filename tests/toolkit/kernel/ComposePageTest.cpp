/*
 * Composes a page of running text and a table, then checks that the tree of text and the picture
 * drawn from it agree. forEachLetter walks the tree, and each letter's place in twips is converted
 * to pixels at 200 dpi to look for ink there.
 */
#include "toolkit/kernel/ComposePage.h"
#include "platform/robot/Robot.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

namespace {

// Visits every letter of the tree.
template <class Visit>
void forEachLetter(const store::TextNode& node, const Visit& visit) {
    // Letters below come before those of the node's own paragraphs, so the order need not be that
    // of reading.
    for (const auto& child : node.children)
        forEachLetter(*child, visit);
    for (const auto& paragraph : node.paragraphs)
        for (const auto& letter : paragraph->letters)
            visit(letter);
}

TEST(ComposePage, LettersLieOnTheirInk) {
    PageDraft draft({8000, 6000});
    draft.text({500, 500, 5000, 5000},
               u"The lines of this text break at the width of its place.\nA second paragraph.");
    draft.table({500, 3500, 7500, 5000}, {{u"a", u"b"}, {u"c", u"d"}}, {12, true});
    std::shared_ptr<store::Picture> picture;
    const auto text = KernelComposePage(*draft.finish(), 200, picture);
    EXPECT_EQ(picture->drawnFrom, text);
    // 8000 twips at 200 dpi make 1111 pixels.
    EXPECT_EQ(picture->width(), MulDiv(8000, 200, 1440));

    int letters = 0, lineEnds = 0;
    forEachLetter(*text->body, [&](const LLELetter& letter) {
        ++letters;
        lineEnds += (letter.flags & LETTER_LINEEND) != 0;
        // A blank has no ink to find, but is counted above and may end a line.
        if (letter.unit == u' ')
            return;
        int dark = 0;
        const auto pixel = [](LONG twips) { return MulDiv(twips, 200, 1440); };
        for (int y = pixel(letter.place.top); y < pixel(letter.place.bottom); ++y)
            for (int x = pixel(letter.place.left); x < pixel(letter.place.right); ++x)
                dark += GetRValue(picture->pixels().colourAt(x, y)) < 128;
        EXPECT_GT(dark, 0) << char(letter.unit);
    });
    // 55 and 19 signs in the paragraphs, blanks included and the line break left out, and one in
    // each of four cells.
    EXPECT_EQ(letters, 55 + 19 + 4);
    // The first paragraph must break at least once; where it does depends on the font, hence no
    // exact number.
    EXPECT_GE(lineEnds, 2 + 1 + 4);
    platform::Robot::save(*picture->pixels().surface(picture->pixels().bounds()), "composed");
}

} // namespace
