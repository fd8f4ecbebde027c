// How pieces of ink are found by their places, on pages that are full of them.
#include "toolkit/kernel/reading/ink/Groups.h"
#include "toolkit/kernel/reading/ink/Ink.h"

#include <gtest/gtest.h>

#include <random>

namespace {

using namespace reading;

// Of all sizes, many of them across each other.
std::vector<RECT> pieces() {
    // The fixed seed gives the same pieces in each run, so a failure can be repeated.
    std::minstd_rand random(7);
    std::vector<RECT> all;
    for (int i = 0; i < 400; ++i) {
        // Every fortieth piece, ten in all, may be up to 900 long, the others up to 20. The added
        // 1 keeps a piece from being empty.
        const int longest = i % 40 == 0 ? 900 : 20, left = int(random() % 2000), top = int(random() % 3000);
        all.push_back({left, top, left + 1 + int(random()) % longest, top + 1 + int(random()) % longest});
    }
    return all;
}

TEST(Pieces, AMapAsksOnceAboutEachPieceInAnArea) {
    const std::vector<RECT> all = pieces();
    const PieceMap map(all);
    // A single pixel, more than the whole page, a tall strip, an empty area, and one to the right
    // of all pieces, which end before 2900.
    for (const RECT& area : {RECT{0, 0, 1, 1}, RECT{-500, -500, 5000, 5000}, RECT{700, 800, 760, 1900},
                             RECT{300, 300, 300, 300}, RECT{9000, 0, 9100, 50}}) {
        std::vector<RECT> found;
        map.eachIn(area, [&](const RECT& piece) { found.push_back(piece); });
        // A piece that was reported twice would make the number too large, so the count also shows
        // that each comes once.
        EXPECT_EQ(std::ssize(found), std::ranges::count_if(all, [&](const RECT& piece) {
                      return platform::overlap(piece, area);
                  }));
    }
}

TEST(Pieces, AGroupHoldsAllThatHangTogetherThroughOthers) {
    const std::vector<RECT> all = pieces();
    // Gives the same distance whichever piece comes first, so it does not matter which of the two
    // is grown.
    const auto reach = [](const RECT& one, const RECT& other) {
        return std::max(longerSideOf(one), longerSideOf(other)) / 2;
    };
    // The expected groups are found the slow way, by comparing each member with every piece.
    std::vector<RECT> expected;
    std::vector<bool> isTaken(all.size());
    for (size_t first = 0; first < all.size(); ++first) {
        std::vector<size_t> members;
        const auto take = [&](size_t i) { isTaken[i] = true, members.push_back(i); };
        if (!isTaken[first])
            take(first);
        RECT bounds{};
        // The list grows while it is gone through, so pieces that hang on only through others are
        // reached too.
        for (size_t i = 0; i < members.size(); ++i) {
            const RECT& member = all[members[i]];
            bounds = united(bounds, member);
            for (size_t other = 0; other < all.size(); ++other)
                if (!isTaken[other] &&
                    platform::overlap(grown(member, reach(member, all[other])), all[other]))
                    take(other);
        }
        if (!members.empty())
            expected.push_back(bounds);
    }
    const std::vector<RECT> groups = groupsOf(all, reach);
    ASSERT_EQ(groups.size(), expected.size());
    // The order counts as well: groups come in the order of their first pieces.
    for (size_t i = 0; i < groups.size(); ++i)
        EXPECT_TRUE(EqualRect(&groups[i], &expected[i])) << i;
}

// The frame around it is as near as its soft edges.
TEST(Pieces, AMaskHasNothingOfWhatLiesAroundAPiece) {
    // The frame is 2 pixels thick and ends at 12, and the piece begins at 14. The mask reaches one
    // pixel beyond the piece, to 13, and so stops just short of the frame.
    const RECT frame{10, 10, 60, 60}, piece{14, 14, 30, 20};
    std::vector<uint8_t> rows(10 * 80);
    const Pixels ink = Pixels::fromRows(rows.data(), {80, 80}, 1, 10)
                           .blackened({{frame}})
                           .whitened({{grown(frame, -2)}})
                           .blackened({{piece}});
    const Pixels mask = blobsWith(ink, {{piece}});
    EXPECT_EQ(mask.width(), ink.width());
    // The piece with its margin is 18 x 8, so 144 pixels. The same count for the whole mask and
    // for this area means that there is no ink elsewhere.
    EXPECT_EQ(mask.countInk(mask.bounds()), areaOf(grown(piece, 1)));
    EXPECT_EQ(mask.countInk(grown(piece, 1)), areaOf(grown(piece, 1)));
    EXPECT_EQ(blobsWith(ink, {}).countInk(ink.bounds()), 0);
}

} // namespace
