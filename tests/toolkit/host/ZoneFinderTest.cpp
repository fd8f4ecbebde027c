// The zones that pages recommend, which the pointer must not wait for.
#include "tests/toolkit/framework/EventLog.h"
#include "tests/toolkit/host/WorkflowRig.h"
#include "toolkit/kernel/FindZones.h"

namespace {

struct ZoneFinderTest : testing::Test {
    WorkflowRig rig;
    platform::Robot robot;
    const CComPtr<EventLog> log = EventLog::on(rig.model->root);

    ZoneFinderTest() {
        for (const auto* text : {u"One", u"Two", u"Three"})
            rig.addPage(text);
        // Drops what adding the pages has logged, so a test sees only events that it caused
        // itself.
        log->take();
    }
    store::PageRef page(int index) const { return rig.model->data.at(index); }
    bool arePlaced(const store::PageRef& page) { // the page's own look, compared with one that waits
        // Gives the search in the background up to 400 passes. The comparison then takes the
        // number of zones and the bounds of the first, and a picture without expected zones counts
        // as a failure, so two empty lists can't pass.
        for (int i = 0; i < 400 && !page->zones->recommendedKnown; ++i)
            robot.pass(50);
        const auto expected = KernelFindZones(*page->picture);
        const auto& found = page->zones->recommended;
        return !expected.empty() && found.size() == expected.size() &&
               EqualRect(&found[0]->data.shape.bound, &expected[0].shape.bound);
    }
};

} // namespace

TEST_F(ZoneFinderTest, ThePageThatWasAskedForLastHasItsZonesAndTellsSo) {
    // Each answer is no, given at once. The pages are asked for in quick succession, and the last
    // one is the one that is waited for.
    for (const int index : {0, 1, 2})
        EXPECT_FALSE(rig.model->hasRecommendedZones(page(index)));
    EXPECT_EQ(log->take(), "") << "nobody waited";
    EXPECT_TRUE(arePlaced(page(2)));
    robot.pass(50);
    EXPECT_NE(log->take().find("PSChanged Index=2"), std::string::npos);
    EXPECT_TRUE(rig.model->hasRecommendedZones(page(2)));
    // Recommended zones are no edit of the user's, so they must not leave a step to undo.
    EXPECT_TRUE(page(2)->zones->undone.empty());
}

TEST_F(ZoneFinderTest, AFormerPictureSaysNothing) {
    EXPECT_FALSE(rig.model->hasRecommendedZones(page(0)));
    // The picture changes three times after the search was asked for. As the expected zones are
    // found in the present picture, a result from a former one would not match.
    for (const LONG turn : {HM::ROTATE_RIGHT, HM::ROTATE_RIGHT, HM::ROTATE_RIGHT})
        rig.model->rotate(*page(0), turn);
    EXPECT_TRUE(arePlaced(page(0)));

    // The test keeps its own reference, so the page can still be looked at after it was removed
    // and the model closed.
    const store::PageRef removed = page(1);
    EXPECT_FALSE(rig.model->hasRecommendedZones(removed));
    rig.model->remove({removed});
    // The index now means the page that was third, since the second has gone.
    EXPECT_FALSE(rig.model->hasRecommendedZones(page(1)));
    rig.model->close(); // and the end of all while a page is looked at
    robot.pass(1000);
    EXPECT_FALSE(removed->zones->recommendedKnown);
}
