// The view as a window: how it scrolls, what its timer does, and that it paints no more than it must.
#include "tests/controls/imageviewer/ImageViewRig.h"

#include "platform/user/System.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/NotifyHandler.h"

namespace {

using ImageViewPaintTest = ImageViewTest;

// The image has a margin of 5 pixels on each side, so 400 x 300 needs 410 x 310. At 410 x 300 the
// height is short, the vertical bar then takes width, and the horizontal one becomes necessary
// too; at 440 x 200 the spare 30 pixels of width are enough for the bar.
TEST_F(ImageViewPaintTest, BarsWhereTheImageIsLarger) {
    pages.add(400, 300);
    const struct {
        SIZE client;
        int factor;
        bool horizontal, vertical;
    } cases[] = {
        {{500, 400}, IVC_FIT_100, false, false},       {{410, 310}, IVC_FIT_100, false, false},
        {{410, 300}, IVC_FIT_100, true, true}, // one bar takes the other's room
        {{440, 200}, IVC_FIT_100, false, true},        {{200, 200}, IVC_FIT_100, true, true},
        {{100, 300}, IVC_FIT_VERT, true, false},       {{300, 100}, IVC_FIT_HORZ, false, true},
        {{200, 100}, IVC_FIT_IN_WINDOW, false, false},
    };
    for (const auto& c : cases) {
        ViewFrame frame(c.client);
        frame.view->m_render.SetScaleFactor(c.factor);
        frame.attach(pages);
        robot.idle();
        const Seen seen(*frame.view);
        EXPECT_EQ(seen.scroll(SB_HORZ).shown, c.horizontal) << c.client.cx << " x " << c.client.cy;
        EXPECT_EQ(seen.scroll(SB_VERT).shown, c.vertical) << c.client.cx << " x " << c.client.cy;
        if (!c.vertical)
            continue;
        frame.view->SendMessage(WM_VSCROLL, SB_BOTTOM); // the margin can be seen too
        CRect client;
        frame.view->GetClientRect(client);
        // The lower end of the image plus its margin has to meet the lower edge of the window
        // exactly: no row may be out of reach, and none too many.
        CPoint corner(0, frame.view->m_render.GetScaledImageSize().cy + 5);
        EXPECT_EQ(frame.view->ViewLPToDP(corner).y, client.bottom);
    }
}

// Scrolling may move the pixels already shown and paint just the strip that is new. The test
// compares such a picture with one painted as a whole, so a handle or outline cut off at the edge
// of the strip shows up as a difference.
TEST_F(ImageViewPaintTest, ZonesComeIntoSightWithTheirHandles) {
    pages.add(400, 300);
    for (int i = 0; i < 6; ++i)
        pages.draw({720 + i * 800, 720 + i * 600, 1400 + i * 800, 1200 + i * 600});
    pages.zone(0)->ModifyState(HM::ZS_SELECTED, 0);
    ViewFrame frame({150, 120});
    frame.view->m_render.SetScaleFactor(IVC_FIT_100);
    frame.attach(pages);
    robot.idle();
    const Seen view(*frame.view);
    // Returns the first pixel that differs as "x,y", or an empty string. The first picture has to
    // be taken before Invalidate, which would repair what is being looked for.
    const auto differs = [&] {
        robot.idle();
        const auto shown = view.picture();
        frame.view->Invalidate();
        robot.idle();
        const auto whole = view.picture();
        for (int y = 0; y < whole->height; ++y)
            for (int x = 0; x < whole->width; ++x)
                if (shown->pixel(x, y) != whole->pixel(x, y))
                    return std::to_string(x) + "," + std::to_string(y);
        return std::string();
    };
    for (int i = 0; i < 20; ++i) {
        frame.view->OnScrollBy({7, 5});
        EXPECT_EQ(differs(), "") << i;
    }
    // The way back uncovers strips at the opposite edges, left and top.
    for (int i = 0; i < 20; ++i) {
        frame.view->OnScrollBy({-7, -5});
        EXPECT_EQ(differs(), "") << i;
    }
    for (int i = 0; i < 60; ++i) { // the strip that comes into sight holds only the outline
        frame.view->OnScrollBy({1, 1});
        EXPECT_EQ(differs(), "") << i;
    }
    // Growing from 150 x 120 uncovers an area without scrolling, which must be filled just as
    // completely.
    frame.SetWindowPos(nullptr, 0, 0, 190, 160, SWP_NOMOVE | SWP_NOZORDER);
    frame.view->SetWindowPos(nullptr, 0, 0, 190, 160, SWP_NOMOVE | SWP_NOZORDER);
    EXPECT_EQ(differs(), "");
}

TEST_F(ImageViewPaintTest, ScalesTheImageOnlyWhenItMust) {
    pages.add(400, 300);
    pages.draw({720, 720, 2160, 2160});
    ViewFrame frame;
    frame.attach(pages);
    robot.idle();
    // Drops the calls made by the first painting, so that counting starts at 0.
    toolkit::takeJournal();
    // Counts the renderings since the last count, as taking the journal empties it. Painting has
    // to be finished first, or its calls would fall into the next count.
    const auto scaled = [&] {
        robot.idle();
        const auto calls = toolkit::takeJournal();
        return std::count(calls.begin(), calls.end(), "HM::IImage::Render");
    };
    // A selection changes what is drawn over the image, not the image, so the scaled copy must
    // serve again. A new factor and a turned page each cost exactly one rendering.
    pages.zone(0)->ModifyState(HM::ZS_SELECTED, 0);
    frame.view->InvalidateView();
    EXPECT_EQ(scaled(), 0);
    frame.view->m_render.SetScaleFactor(IVC_FIT_100);
    frame.view->UpdateScaling();
    frame.view->InvalidateView();
    EXPECT_EQ(scaled(), 1);
    pages.model().rotate(pages[0], 90);
    EXPECT_EQ(scaled(), 1);
    toolkit::forgetCalls();
}

TEST_F(ImageViewPaintTest, AScanIsCoarseUntilItsPixelsAreThere) {
    const auto scan = platform::Surface::create(2480, 3508, platform::PixelFormat::Rgb32);
    // Four bytes make a pixel, so bytes 0 to 3 are black, 4 to 7 white and so on. As 2480 is even,
    // rows start with the same colour and the pixels line up as columns.
    for (size_t i = 0; i < scan->size(); ++i)
        scan->memory()[i] = i / 4 % 2 ? 0xFF : 0; // columns that are grey from afar
    HM::DocumentModel& model = pages.model();
    int asked = 0;
    model.onPixelsWanted = [&](const store::PageRef&, int) { ++asked; };
    ViewFrame frame;
    frame.view->m_render.SetScaleFactor(IVC_FIT_100);
    const Seen view(*frame.view);
    // Compares two neighbours in a row: 255 apart when the real columns are shown, almost equal
    // when they come from a reduced picture that blends them.
    const auto contrast = [&] {
        robot.idle();
        return std::abs(GetRValue(view.pixel(200, 300)) - GetRValue(view.pixel(201, 300)));
    };
    // Two ways in which the view learns that the pixels are there: the document reports the page,
    // or a chance repaint finds them. The second invalidates just a corner of 9 x 9, far from the
    // pixels compared, so the view itself has to see to the rest.
    const std::function<void(store::Page&)> unpacked[] = {
        [&](store::Page& page) { model.stateChanged(page, page.state); },
        [&](store::Page&) { frame.view->InvalidateRect(CRect(0, 0, 9, 9), FALSE); }, // before anybody is told
    };
    for (const auto& goOn : unpacked) {
        // Each round needs a new page, because the former one is unpacked by now.
        const store::PageRef page = model.newPage(std::make_shared<store::Picture>(*scan, 300, 300));
        page->picture->thumbnail(store::smallestThumbnail);
        model.insert(-1, {page});
        model.goTo(page->index, true);
        frame.attach(pages);
        EXPECT_LT(contrast(), 9);
        // Takes the count and sets it back to 0, so that the second round has to ask for itself.
        EXPECT_GT(std::exchange(asked, 0), 0);
        page->picture->unpack(0);
        goOn(*page);
        EXPECT_EQ(contrast(), 255);
    }
}

TEST_F(ImageViewPaintTest, AnImageThatCannotBeRenderedShowsAsBlankPaper) {
    pages.add(300, 300);
    // Set before the page is attached, so that the very first painting meets the failure.
    toolkit::failCall("HM::IImage::Render", E_FAIL);
    ViewFrame frame({400, 400});
    frame.attach(pages);
    robot.idle();
    EXPECT_EQ(Seen(*frame.view).pixel(200, 200), RGB(255, 255, 255));
    // Ends the arranged failure, which would otherwise reach into the tests that follow.
    toolkit::forgetCalls();
}

TEST_F(ImageViewPaintTest, RecommendedZoneShowsUnderAPointerThatRests) {
    pages.add(300, 300);
    pages.draw({720, 720, 2160, 2160}); // stands in for one
    ViewFrame frame({400, 400});
    frame.view->m_render.SetScaleFactor(IVC_FIT_100);
    frame.attach(pages);
    const auto recommended = pages.zone(0);
    // Tells whether the zone was shown once the pointer had rested. 250 ms let the timer of 200 ms
    // run out. SetRecommendedZone({}) returns the former zone and clears it, so each call leaves
    // nothing behind for the next.
    const auto rest = [&](Spot pointer) {
        robot.move(pointer);
        frame.view->m_render.SetRecommendedZone(recommended);
        frame.view->SetTimer(7, 200, nullptr);
        robot.pass(250);
        return frame.view->m_render.SetRecommendedZone({}).get() == recommended.get() &&
               frame.view->m_render.m_bShowRecommended;
    };
    EXPECT_TRUE(rest(Seen(*frame.view).at(100, 100)));
    EXPECT_FALSE(rest(POINT{5, 5}));

    frame.view->m_render.SetRecommendedZone(recommended);
    // Attaching anew, even to the same pages, must drop the zone, so the call below has nothing to
    // return.
    frame.attach(pages);
    EXPECT_FALSE(frame.view->m_render.SetRecommendedZone({})) << "it goes with its page";
}

TEST_F(ImageViewPaintTest, HelpGoesToTheHost) {
    ViewFrame frame;
    // Removes a request left by an earlier test, which could be taken for one of this test.
    CNotifyHandler::GetInstance().takeLast();
    EXPECT_EQ(frame.view->SendMessage(WM_HELPHITTEST), 438);
    frame.view->SetFocus();
    HELPINFO info{};
    // The message is answered as handled, yet no request goes out; that is left to the F1 key, so
    // one key press can't ask twice.
    EXPECT_TRUE(frame.view->SendMessage(WM_HELP, 0, LPARAM(&info)));
    EXPECT_FALSE(CNotifyHandler::GetInstance().takeLast());
    robot.key(VK_F1);
    const auto request = CNotifyHandler::GetInstance().takeLast();
    // ASSERT and not EXPECT, since the next line reads through the result.
    ASSERT_TRUE(request);
    EXPECT_EQ(request->data, 1200u);
}

} // namespace
