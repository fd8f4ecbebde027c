// What the zone tracker finds and promises without a drag: limits, snapping, table lines and pointers.
#include "controls/imageviewer/QvZoneTracker.h"

#include "tests/controls/imageviewer/ImageViewRig.h"

namespace {

struct Snapping : ImageViewTest {
    // Checks on every call that the return value agrees with whether the point was changed.
    CPoint snap(CQvZoneTracker& tracker, CPoint point) {
        const CPoint before = point;
        const bool moved = tracker.SnapPoint(&point);
        EXPECT_EQ(moved, point != before);
        return point;
    }
};

} // namespace

TEST_F(Snapping, GoesDownToTheGridAndGluesToFormerEdges) {
    pages.add(600, 800);
    pages.draw({1440, 1440, 1483, 2880}); // 100 and 103 across, 100 and 200 down
    CQvZoneTracker tracker;
    EXPECT_EQ(snap(tracker, {13, -27}), CPoint(13, -27)); // as it comes
    tracker.SetViewParams(1, {100, 100}, {200, 100});
    EXPECT_EQ(snap(tracker, {0, 150}), CPoint(1, 99));
    tracker.SetGridSize(5);
    EXPECT_EQ(snap(tracker, {13, 27}), CPoint(10, 25));
    // Control switches off the grid, so 13 stays 13, but not the limit, which still turns 270 into
    // 99.
    robot.keyDown(VK_CONTROL);
    EXPECT_EQ(snap(tracker, {13, 270}), CPoint(13, 99));
    robot.keyUp(VK_CONTROL);

    tracker.SetGridSize(0);
    tracker.SetGlueDistance(5);
    tracker.SetITrackedZone(pages.zone(0));
    // An edge catches a point less than 5 away, and the first such edge wins, not the nearest. 104
    // goes to 100 although 103 is closer; 105 is too far from 100 and goes to 103; 95 and 108 are
    // exactly 5 away and stay.
    const struct { int from, to; } cases[] = {{104, 100}, {105, 103}, {108, 108}, {95, 95}, {96, 100}};
    for (const auto& given : cases)
        EXPECT_EQ(snap(tracker, {given.from, 50}).x, given.to) << given.from;
}
