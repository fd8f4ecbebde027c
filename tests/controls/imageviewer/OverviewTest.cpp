// The overview window beside the image view, as a person uses it.
#include "tests/controls/imageviewer/ImageViewRig.h"

#include "controls/imageviewer/MiniImageFrame.h"
#include "platform/user/System.h"

namespace {

struct OverviewTest : ImageViewTest {
    // The only other window.
    HWND overview(const ViewFrame& frame) const {
        // Takes the first window that isn't the frame, so it is meaningful just as long as no
        // third window is open.
        for (const HWND window : robot.windows())
            if (window != frame.m_hWnd)
                return window;
        return nullptr;
    }
    // The factor is set in the renderer directly, so UpdateScaling has to follow for the view to
    // adopt it. The idle round lets the overview appear and paint before a test looks for it.
    void show(ViewFrame& frame, int factor) {
        frame.view->EnableOverview(TRUE);
        frame.view->m_render.SetScaleFactor(factor);
        frame.view->UpdateScaling();
        robot.idle();
    }
    // The red rectangle.
    static CRect marked(HWND window) {
        // Joins the one-pixel rectangles of the pure red pixels, so right and bottom lie one past
        // the last of them. Without any red the result stays empty; red in the page itself would
        // widen it.
        const Seen seen(window);
        CRect found;
        for (int y = 0; y < seen.size().cy; ++y)
            for (int x = 0; x < seen.size().cx; ++x)
                if (seen.pixel(x, y) == RGB(255, 0, 0))
                    found |= CRect(x, y, x + 1, y + 1);
        return found;
    }
};

TEST_F(OverviewTest, HasTheShapeOfThePage) {
    ViewFrame frame;
    show(frame, IVC_FIT_100);
    EXPECT_FALSE(overview(frame)); // there is no page yet
    // The longer side gets 100 pixels and the other follows in proportion, cut to a whole pixel:
    // 248 * 100 / 351 = 70.7 gives 70.
    const struct {
        SIZE page, client;
    } cases[] = {{{248, 351}, {70, 100}}, {{351, 248}, {100, 70}}, {{200, 200}, {100, 100}}};
    for (const auto& c : cases) {
        Pages one;
        one.add(c.page.cx, c.page.cy);
        frame.attach(one);
        const Seen window(overview(frame));
        EXPECT_TRUE(CSize(window.size()) == c.client) << window.size().cx << " x " << window.size().cy;
        frame.view->SetHollowmere({});
        EXPECT_FALSE(overview(frame));
    }
}

TEST_F(OverviewTest, StaysOnTheScreen) {
    const POINT corner{::GetSystemMetrics(SM_CXSCREEN), ::GetSystemMetrics(SM_CYSCREEN)};
    pages.add(200, 200);
    // The first frame ends at 600, 450, so the overview starts 20 pixels before that, at 580, 430.
    // The second ends in the corner of the screen, where the overview would stick out and is
    // pushed back by its own size.
    for (const CSize host : {CSize(500, 400), CSize(corner.x - 100, corner.y - 50)}) { // from (100, 50) on
        ViewFrame frame(host);
        frame.attach(pages);
        show(frame, IVC_FIT_100);
        const CRect place(Seen(overview(frame)).rectangle());
        EXPECT_EQ(place.left, std::min(100 + host.cx - 20, corner.x - place.Width()));
        EXPECT_EQ(place.top, std::min(50 + host.cy - 20, corner.y - place.Height()));
    }
}

TEST_F(OverviewTest, DraggingScrollsTheView) {
    pages.add(1000, 1000);
    ViewFrame frame({317, 317}); // 300 beside the bars
    frame.attach(pages);
    show(frame, IVC_FIT_100);
    const HWND window = overview(frame);
    ASSERT_TRUE(window);
    // One overview pixel stands for ten of the page. The page begins 5 pixels into the scroll
    // range, so at the start 295 of the 300 visible pixels show it, which gives 29.
    EXPECT_TRUE(marked(window) == CRect(0, 0, 29, 29)); // it begins in the margin

    const Seen seen(window);
    robot.move(seen.at(10, 10));
    EXPECT_EQ(robot.cursor(), int(uintptr_t(IDC_SIZEALL)));
    robot.drag({seen.at(10, 10), seen.at(20, 15), seen.at(40, 30)});
    // The pointer went 30 across and 20 down, which is 300 and 200 on the page. With the 5 pixels
    // of margin the view stands at 305, 205.
    EXPECT_TRUE(frame.view->GetScrollPosition() == CPoint(305, 205));
    EXPECT_TRUE(marked(window) == CRect(30, 20, 60, 50));

    // A step over the edge is dropped, in that direction alone.
    robot.press(seen.at(40, 30));
    // Across, 260 more overview pixels would leave the page, so x stays at 305. Down, the 10
    // pixels from 30 to 40 count and add 100.
    robot.move(seen.at(300, 40));
    robot.release();
    EXPECT_TRUE(frame.view->GetScrollPosition() == CPoint(305, 305));

    // Beside the rectangle nothing happens.
    robot.drag({seen.at(5, 5), seen.at(15, 15)});
    EXPECT_TRUE(frame.view->GetScrollPosition() == CPoint(305, 305));

    frame.view->SendMessage(WM_VSCROLL, SB_BOTTOM);
    robot.idle();
    EXPECT_EQ(marked(window).bottom, 100);
}

TEST_F(OverviewTest, ClosingItSwitchesItOff) {
    pages.add(300, 300);
    ViewFrame frame;
    frame.attach(pages);
    show(frame, IVC_FIT_100);
    EXPECT_EQ(frame.state(ID_IVC_TOGGLE_OVERVIEW).check, 1);
    ::SendMessage(overview(frame), WM_SYSCOMMAND, SC_CLOSE, 0);
    EXPECT_EQ(frame.state(ID_IVC_TOGGLE_OVERVIEW).check, 0);
    EXPECT_FALSE(overview(frame));

    frame.run(ID_IVC_TOGGLE_OVERVIEW);
    const HWND window = overview(frame);
    EXPECT_TRUE(window);
    // The handle was fetched before this, because the overview has to go together with its frame
    // and couldn't be looked up afterwards.
    frame.DestroyWindow();
    EXPECT_FALSE(::IsWindow(window));
}

TEST_F(OverviewTest, OpensWithItsTitleOnTheScreen) {
    pages.add(200, 200);
    // The first place gives 380, 280, which is 20 before its lower right corner. For the second,
    // 10 - 20 is negative, so the overview is held at 0, 0 where its title can be reached.
    for (const CRect& place : {CRect(0, 0, 400, 300), CRect(-500, -400, 10, 10)}) {
        ViewFrame frame({0, 0}); // hosts often get their place only later
        frame.MoveWindow(place);
        frame.attach(pages);
        show(frame, IVC_FIT_100);
        CRect window;
        GetWindowRect(overview(frame), window);
        EXPECT_EQ(window.TopLeft(), CPoint(std::max(place.right - 20, 0), std::max(place.bottom - 20, 0)));
    }
}

} // namespace
