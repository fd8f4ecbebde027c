// Text that stands on its side.
#include "toolkit/kernel/reading/cutouts/Sideways.h"
#include "tests/toolkit/kernel/Scans.h"

namespace {

using namespace store;
using namespace scans;
using Kind = reading::OpticalReader::Block::Kind;

// The dots of a printer's letters may lie closer below each other than side by side.
TEST(Sideways, OnAnUprightPageNoTextIsTakenForOneOnItsSide) {
    PageDraft draft({9000, 7000});
    draft.text({600, 600, 8400, 2600}, prose + u" " + prose, arial);
    const auto scan = scanOf(draft);
    const RECT title = scan->inPixels({600, 3000, 1500, 3200});
    const auto receipt = painted(*scan, [&](int x, int y, int grey) {
        // The dots are 5 pixels square with gaps of 9 pixels side by side but only 3 below each
        // other, so by distance alone they join into columns rather than rows.
        const bool isDot = x % 14 < 5 && y % 8 < 5;
        return PtInRect(&title, {x, y}) && isDot ? 0 : grey;
    });
    const reading::Cutout upright(*receipt), turned(*receipt->turned(1, false));
    const auto kindOfTitle = [](const reading::Cutout& sheet, const RECT& place) {
        // The block in question stands behind one that is vertical already, and its kind is
        // changed in place. Its single line is 90 wide and 9 high, the shape of level text.
        std::vector<reading::OpticalReader::Block> blocks{{Kind::VerticalText, {0, 0, 9, 9}, {}},
                                                          {Kind::Text, place, {reading::Line{}}}};
        blocks[1].lines[0].box = {0, 0, 90, 9};
        reading::markSidewaysText(blocks, sheet);
        return blocks[1].kind;
    };
    EXPECT_EQ(kindOfTitle(upright, title), Kind::Text);
    const RECT words = scan->inPixels({600, 600, 8400, 2600});
    // A quarter turn takes the point (x, y) to (width - y, x), so the old bottom becomes the new
    // left. In twips, print from 600 to 2600 on a page 7000 high comes to lie from 4400 to 6400
    // across.
    const int width = turned.ink.width();
    EXPECT_EQ(kindOfTitle(turned, {width - words.bottom, words.left, width - words.top, words.right}),
              Kind::VerticalText);
}

// Upside down, "Susan" looks like "uesns".
TEST(Sideways, AFewWordsAreReadTheWayInWhichTheyAreClearer) {
    for (const char16_t* word : {u"Susan", u"Sandy", u"sound"}) {
        PageDraft draft({7000, 3500});
        draft.text({600, 900, 6400, 3000}, word, arial);
        // The two turns lay the word on opposite sides, so turning each page back the same way
        // would leave one of them upside down.
        for (const int quarters : {1, 3}) {
            const auto picture = scanOf(draft)->turned(quarters, false);
            EXPECT_EQ(wordsOf(read(jobFor(picture, {zone(HM::ZT_VERTICAL, RECT{0, 0, 3500, 7000})}))),
                      platform::toUtf8(word));
        }
    }
}

} // namespace
