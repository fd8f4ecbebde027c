// The thumbnails of full-size scans, which views must not wait for.
#include "tests/toolkit/framework/EventLog.h"
#include "tests/toolkit/host/WorkflowRig.h"

TEST(Thumbnails, APageIsDrawnAgainOnceItsThumbnailIsThere) {
    WorkflowRig rig;
    platform::Robot robot;
    // At 300 dpi this is a whole A4 page, 2480 / 300 being about 8.27 inches.
    const auto scan = platform::Surface::create(2480, 3508, platform::PixelFormat::Rgb24);
    const store::PageRef page = rig.model->newPage(std::make_shared<store::Picture>(*scan, 300, 300));
    rig.model->insert(-1, {page});
    const CComPtr<EventLog> log = EventLog::on(rig.model->root);

    EXPECT_FALSE(rig.model->hasThumbnail(page));
    // Waits for 200 passes at most and stops as soon as the thumbnail is there.
    for (int i = 0; i < 200 && !rig.model->hasThumbnail(page); ++i)
        robot.pass(50);
    // One more pass, so that an event which follows the thumbnail has arrived before the log is
    // taken.
    robot.pass(50);
    EXPECT_TRUE(rig.model->hasThumbnail(page));
    EXPECT_NE(log->take().find("PSChanged"), std::string::npos);
}
