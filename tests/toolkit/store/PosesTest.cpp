/*
 * Checks how places on a page are carried along when the page is straightened, turned by quarters,
 * mirrored or shifted. Single points test the mapping, its reverse and its chaining; rectangles
 * test the two ways areas are carried, as a box around everything or as an upright place of
 * fitting size. The last test strings turns together in Poses and asks for the way from an earlier
 * pose to the current one.
 */
#include "toolkit/store/Poses.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

using namespace store;

namespace {

constexpr SIZE page{4000, 2000};
// Counted per twip from the middle of the page: 1000 twips to the right divide distances by 1 +
// 1000 * 1e-4 = 1.1, and 1000 to the left by 0.9.
constexpr double perspective = 1e-4;

void expectNear(Turn::Point place, Turn::Point wanted) {
    EXPECT_NEAR(place.x, wanted.x, 1e-6);
    EXPECT_NEAR(place.y, wanted.y, 1e-6);
}

TEST(Poses, ATurnTakesEachPlaceToWhereThePictureShowsItNow) {
    // Angles run clockwise with y pointing down: (3000, 1000), which is 1000 right of the middle,
    // comes to lie 1000 below it.
    const double right = std::numbers::pi / 2;
    const struct {
        const char* name;
        Turn turn;
        Turn::Point from, to;
    } cases[] = {
        {"none", {}, {300, 400}, {300, 400}},
        {"to the right", Turn::straightening(right, page), {3000, 1000}, {2000, 2000}},
        {"farther on the right",
         Turn::straightening(0, page, perspective),
         {3000, 1500},
         {2000 + 1000 / 1.1, 1000 + 500 / 1.1}},
        {"nearer on the left",
         Turn::straightening(0, page, perspective),
         {1000, 1500},
         {2000 - 1000 / 0.9, 1000 + 500 / 0.9}},
        {"turned, then seen so",
         Turn::straightening(right, page, perspective),
         {2500, 0},
         {2000 + 1000 / 1.1, 1000 + 500 / 1.1}},
        {"a quarter", Turn::quarters(1, false, page), {300, 400}, {1600, 300}},
        {"mirrored", Turn::quarters(3, true, page), {300, 400}, {400, 300}},
        {"a shift", Turn::shift(-20, 7), {300, 400}, {280, 407}},
    };
    for (const auto& [name, turn, from, to] : cases) {
        SCOPED_TRACE(name);
        expectNear(turn.of(from), to);
        expectNear(turn.reversed().of(to), from);
        // Chaining any two of the cases must equal applying them one after the other, the left one
        // first.
        for (const auto& next : cases)
            expectNear(turn.followedBy(next.turn).of(from), next.turn.of(to));
    }
    // The same for a picture of 144 dots an inch.
    expectNear(Turn::straightening(0.3, {400, 200}, 10 * perspective).inTwips(144).of(Turn::Point{100, 200}),
               Turn::straightening(0.3, page, perspective).of(Turn::Point{100, 200}));
}

TEST(Poses, InkThatStillHasToGoIsCoveredWhole) {
    const auto text = std::make_shared<PageText>();
    text->markedInk = {{500, 900, 3500, 1000}};
    // The box has to hold all turned corners. With the middle at (2000, 1000), the upper left
    // corner, at (-1500, -100) from it, gives the top, and the lower right, at (1500, 0), gives
    // the bottom.
    const RECT slanting = Turn::straightening(0.1, page).of(text)->markedInk[0];
    EXPECT_NEAR(slanting.top, 1000 - 1500 * std::sin(0.1) - 100 * std::cos(0.1), 2);
    EXPECT_NEAR(slanting.bottom, 1000 + 1500 * std::sin(0.1), 2);
}

TEST(Poses, PlacesStayUprightAndAreAsLargeAsTheirInk) {
    // A letter of 100 by 200. Slanting moves its middle but keeps that size, a quarter swaps the
    // sides, and perspective shrinks it to about 100 / 1.21 by 200 / 1.1.
    const RECT letter{2950, 900, 3050, 1100};
    const struct {
        Turn turn;
        RECT place;
    } cases[] = {
        {Turn::straightening(0.2, page), {2930, 1099, 3030, 1299}},
        {Turn::quarters(1, false, page), {900, 2950, 1100, 3050}},
        {Turn::straightening(0, page, perspective), {2867, 909, 2950, 1091}},
        {Turn::straightening(0, page, perspective).followedBy(Turn::quarters(1, false, page)),
         {909, 2867, 1091, 2950}},
    };
    for (const auto& [turn, wanted] : cases) {
        const RECT place = turn.of(letter);
        EXPECT_TRUE(EqualRect(&place, &wanted))
            << place.left << ' ' << place.top << ' ' << place.right << ' ' << place.bottom;
    }
}

// As a person goes to and fro between them.
TEST(Poses, AKeptPlaceIsFoundInEachLaterPose) {
    Poses poses;
    const int straight = poses.add(Turn::straightening(0.3, page, perspective));
    poses.goTo(straight);
    // A turn is added relative to the current pose, so this one follows the straightening only
    // because goTo came first.
    const int upright = poses.add(Turn::quarters(1, false, page));
    poses.goTo(upright);
    const Turn::Point first{300, 400}, onStraight = Turn::straightening(0.3, page, perspective).of(first);
    // A quarter to the right takes (x, y) to (height - y, x).
    expectNear(poses.since(0).of(first), {page.cy - onStraight.y, onStraight.x});
    expectNear(poses.since(straight).of(onStraight), {page.cy - onStraight.y, onStraight.x});
    poses.goTo(0);
    // Back in the first pose, the way from the straightened one is the reverse of its turn.
    expectNear(poses.since(straight).of(onStraight), first);
    EXPECT_TRUE(poses.since(0).isNone());
    EXPECT_TRUE(poses.since(7).isNone()) << "as of a piece from elsewhere";
}

} // namespace
