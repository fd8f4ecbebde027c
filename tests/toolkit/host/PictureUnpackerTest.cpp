// The pixels of full-size scans, which painting must not wait for.
#include "tests/toolkit/framework/EventLog.h"
#include "tests/toolkit/host/WorkflowRig.h"
#include "toolkit/framework/PageObjects.h"

namespace {

struct PictureUnpackerTest : testing::Test {
    WorkflowRig rig;
    platform::Robot robot;
    const CComPtr<EventLog> log = EventLog::on(rig.model->root);
    // Has to be declared after rig and log, because addScan uses both while the members are being
    // initialised.
    const store::PageRef page = addScan();
    BOOL complete = FALSE;

    store::PageRef addScan() { // black and white columns, which are grey from afar
        const auto scan = platform::Surface::create(2480, 3508, platform::PixelFormat::Rgb24);
        // Three bytes make a pixel, so i / 3 % 2 is 0 for even pixels and 1 for odd ones. A row
        // has 2480 of them, an even number, so each row begins with black and the colours line up
        // as columns.
        for (size_t i = 0; i < scan->size(); ++i)
            scan->memory()[i] = i / 3 % 2 ? 0xFF : 0;
        const store::PageRef added = rig.model->newPage(std::make_shared<store::Picture>(*scan, 300, 300));
        // Made before anything is painted, so that there is a coarse picture to fall back on.
        added->picture->thumbnail(store::smallestThumbnail);
        rig.model->insert(-1, {added});
        log->take();
        return added;
    }
    // Gives -1 when there is no picture, which fails both the check for grey and the one for
    // black.
    int paintedGrey() { // of the first pixel
        CComPtr<HM::IImage> image;
        CComPtr<HM::IDIB> picture;
        HM::pageObject(*rig.model, page)->GetImage(HM::IMG_PAGE, &image);
        const HM::RenderRequest request{{1000, 1000, 1010, 1010}, {0, 0, 10, 10}, 2, 0, 1.0, 0, nullptr};
        const void* bytes = nullptr;
        EXPECT_EQ(image->RenderSoFar(request, &picture, &complete), S_OK);
        return picture && SUCCEEDED(picture->GetBytes(&bytes)) ? *static_cast<const uint8_t*>(bytes) : -1;
    }
    bool isTold() {
        for (int i = 0; i < 200; ++i, robot.pass(50))
            if (log->take().find("PSChanged") != std::string::npos)
                return true;
        return false;
    }
};

} // namespace

TEST_F(PictureUnpackerTest, APageIsCoarseUntilItsPixelsAreThere) {
    // Columns of 0 and 255 average to about 127, which is what the thumbnail has. Once the change
    // is told, the same request must give the exact 0 of a black column.
    EXPECT_NEAR(paintedGrey(), 127, 20);
    EXPECT_FALSE(complete);
    EXPECT_TRUE(isTold());
    EXPECT_EQ(paintedGrey(), 0);
    EXPECT_TRUE(complete);

    rig.model->rotate(*page, HM::ROTATE_RIGHT);
    EXPECT_NEAR(paintedGrey(), 127, 20) << "the turned page has its thumbnail at once";
    EXPECT_FALSE(complete);
}
