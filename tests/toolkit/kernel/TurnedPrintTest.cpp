// Papers that lie sideways or upside down beside others.
#include "toolkit/kernel/TurnedPrint.h"

#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/reading/ink/Ink.h"

#include <random>

namespace {

using namespace store;
using namespace scans;

constexpr RECT paper{1000, 3500, 5400, 4300}; // twips

std::vector<RECT> piecesOf(const Picture& picture) {
    std::vector<RECT> pieces;
    for (const RECT& piece : reading::blobsOf(picture.pixels().inDepth(1)))
        pieces.push_back(picture.inTwips(piece));
    return pieces;
}

// The unsure pieces are where a search has cause to look, while the pieces of the whole page let
// it take in neighbours that were read.
std::vector<TurnedPrint> turnedAmong(const Picture& picture, const std::vector<RECT>& unsure) {
    return KernelFindTurnedPrint(picture, unsure, piecesOf(picture), {"eng"}, [] { return true; });
}

std::shared_ptr<Picture> letter() {
    PageDraft draft({9000, 9000});
    draft.text({600, 600, 8400, 2600}, prose, arial);
    draft.text(paper, u"Thornbury has the key", arial);
    return scanOf(draft);
}

TEST(TurnedPrint, IsFoundWithAllOfItsLines) {
    const auto upright = letter();
    for (const int quarters : {1, 2, 3}) {
        SCOPED_TRACE(quarters);
        // The whole page is turned, prose included. What sets the paper apart is that only pieces
        // of it are passed on as unsure.
        const auto turned = upright->turned(quarters, false);
        const Turn turn = Turn::quarters(quarters, false, upright->sizeInTwips());
        // The name covers the first 1300 twips of the paper, where its first word begins.
        const RECT place = turn.of(paper), name = turn.of(RECT{1000, 3500, 2300, 4300});
        std::vector<RECT> unsure = piecesOf(*turned); // of its last words; all else was read
        std::erase_if(unsure, [&](const RECT& piece) {
            return !platform::overlap(piece, place) || platform::overlap(piece, name);
        });
        const std::vector<TurnedPrint> found = turnedAmong(*turned, unsure);
        ASSERT_EQ(found.size(), 1u);
        // The result is the turn that brings the print upright again, not the one that it has had:
        // after one quarter it is three.
        EXPECT_EQ(found[0].quarters, 4 - quarters);
        // The place may differ from the paper's by some twips but must touch the same pieces. That
        // brings back the first word, which was not unsure, and keeps the prose out.
        for (const RECT& piece : piecesOf(*turned))
            EXPECT_EQ(platform::overlap(piece, found[0].place), platform::overlap(piece, place));
    }
}

// Whatever else reading was unsure of.
TEST(TurnedPrint, IsNoneWhereNothingLiesTurned) {
    // The generator starts from its default seed, so the specks are the same in each run.
    std::minstd_rand dice;
    const auto upright = letter(), blank = scanOf(PageDraft({9000, 9000}));
    PageDraft noon({9000, 9000});
    // These letters look the same after half a turn, so being readable upside down is not enough
    // to count as turned.
    noon.text(paper, u"NOON NOON", arial);
    const std::pair<const char*, std::shared_ptr<Picture>> pages[] = {
        {"an upright page", upright},
        {"a word that is clear upside down, too", scanOf(noon)},
        {"a drawing", painted(*blank,
                              [](int x, int y, int grey) {
                                  // Rings around a point and slanting lines: the first ring is
                                  // black from a radius of 200 pixels to about 207, as the squares
                                  // run from 40000 to 43000.
                                  const int fromCentre = (x - 600) * (x - 600) + (y - 600) * (y - 600);
                                  const bool isOnLine = fromCentre % 40000 < 3000 || (x + y) % 90 < 3;
                                  // Blank strips 21 pixels wide, repeated every 200, cut the
                                  // drawing into many pieces instead of a few large ones.
                                  return isOnLine && x % 200 > 20 && y % 200 > 20 ? 0 : grey;
                              })},
        {"a scan full of specks",
         painted(*upright, [&](int, int, int grey) { return dice() % 50 == 0 ? 0 : grey; })},
    };
    for (const auto& [name, picture] : pages) {
        // Without pieces the search would have nothing to look at, and the next check would pass
        // for no reason.
        EXPECT_FALSE(piecesOf(*picture).empty()) << name;
        EXPECT_TRUE(turnedAmong(*picture, piecesOf(*picture)).empty()) << name;
    }
}

} // namespace
