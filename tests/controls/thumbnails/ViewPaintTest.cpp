// What the view shows of its pages, where it scrolls, and what it says about a page.
#include "tests/controls/thumbnails/ThumbnailRig.h"

#include "frame/control/TraceScope.h"
#include "platform/user/System.h"
#include "toolkit/support/Calls.h"

#include <algorithm>

namespace {

struct ViewPaint : testing::Test {
    Robot robot;
    LoadedLibrary library;
    Frame frame;

    Seen view() const { return Seen(*frame.view); }
    // How many pages are drawn by what is waiting to be painted.
    int drawn() {
        // The first call throws away what was noted earlier; the second returns only the calls
        // made while idle handled the waiting paint.
        toolkit::takeJournal();
        robot.idle();
        const auto calls = toolkit::takeJournal();
        return int(std::count(calls.begin(), calls.end(), "HM::IImage::Render"));
    }
    // The first page hangs above a point of the view, and goes back.
    void drag(Frame& shown, POINT over, const std::function<void()>& meanwhile) {
        const Seen seen(*shown.view);
        // The steps are handed over before the button goes down, because the drag runs its own
        // loop and the robot can act inside it only through them. Escape cancels the drop, so the
        // page order is the same afterwards.
        robot.next(Robot::Drag, [&] {
            robot.move(seen.at(over.x, over.y));
            meanwhile();
            robot.key(VK_ESCAPE);
        });
        robot.press(seen.at(40, 40));
        // Six pixels sideways with the button down are enough to turn the press into a drag.
        robot.move(seen.at(46, 40));
        robot.release();
    }
};

TEST_F(ViewPaint, OnlyPagesInSightAreDrawn) {
    Pages pages(std::string(200, 'P'));
    frame.view->SetIHDocument(pages.host);
    robot.idle();
    frame.view->Invalidate();
    EXPECT_EQ(drawn(), 12); // the fourth row shows ten pixels
    frame.view->SendMessage(WM_VSCROLL, SB_BOTTOM);
    frame.view->Invalidate();
    // 200 pages fill 67 rows, the last with two pages. The bottom position is 67 * 120 - 370 =
    // 7670, where row 63 still shows its last ten pixels: 3 + 3 + 3 + 2 pages.
    EXPECT_EQ(drawn(), 11);
    pages.model().setState(pages[199], HM::PS_BOOKMARKED);
    EXPECT_EQ(drawn(), 1);
    // The first page is scrolled out of sight, so its change must not cause any drawing.
    pages.model().setState(pages[0], HM::PS_BOOKMARKED);
    EXPECT_EQ(drawn(), 0);
    toolkit::forgetCalls();
}

// Where the marker's lines are while pages hang above the view.
TEST_F(ViewPaint, DropMarker) {
    const struct {
        int width;
        POINT pointer;
        std::string lines; // the middle of each tile edge
    } cases[] = {
        {330, {110, 60}, "99,60 100,60 "},  // between two pages of a row
        {330, {10, 60}, "0,60 "},           // in front of all
        {330, {10, 180}, "299,60 "},        // between two rows
        {330, {190, 300}, "199,300 "},      // behind all
        {130, {50, 130}, "50,119 50,120 "}, // one column
    };
    for (const auto& c : cases) {
        Frame shown(400, c.width);
        // The marker is found by one exact colour, which a picture blended over it would change.
        shown.alphaBlend = VARIANT_FALSE;
        Pages pages("ABCDEFGH");
        shown.view->SetIHDocument(pages.host);
        robot.idle();
        // Only the middle column and middle row of each tile are searched, so a vertical line is
        // met once per row of tiles and a horizontal one once per column. The search goes down the
        // picture line by line, which gives the order of the text: 50,119 comes before 50,120.
        const auto lines = [&] {
            const auto picture = Seen(*shown.view).picture();
            std::string found;
            for (int y = 0; y < picture->height; ++y)
                for (int x = 0; x < picture->width; ++x)
                    if ((x % 100 == 50 || y % 120 == 60) && picture->pixel(x, y) == GetSysColor(COLOR_INFOBK))
                        found += std::to_string(x) + "," + std::to_string(y) + " ";
            return found;
        };
        std::string during, again;
        drag(shown, c.pointer, [&] {
            during = lines();
            // Leaving the view must take the marker away, and coming back to the same point must
            // draw the same lines again.
            robot.move(POINT{390, 10}); // beside the view
            EXPECT_EQ(lines(), "");
            robot.move(Seen(*shown.view).at(c.pointer.x, c.pointer.y));
            again = lines();
        });
        EXPECT_EQ(during, c.lines);
        EXPECT_EQ(again, c.lines);
        EXPECT_EQ(lines(), "");
        // The pages are declared after the frame and end before it, so the view is detached while
        // they still exist.
        shown.view->SetIHDocument(nullptr);
    }
}

// The picture of the dragged page reaches beyond the end of a row, and leaves nothing there.
TEST_F(ViewPaint, DropMarkerBesideARow) {
    Frame shown(400);
    Pages pages("ABCDEFGH");
    shown.view->SetIHDocument(pages.host);
    robot.idle();
    // Three tiles end at 300, so this point lies to the right of the row, where no page is ever
    // drawn.
    const COLORREF ground = Seen(*shown.view).pixel(310, 60);
    drag(shown, {290, 60}, [&] {
        EXPECT_NE(Seen(*shown.view).pixel(310, 60), ground);
        // The picture moves away from the strip beside the row. Repainting tiles alone would leave
        // its remains at 310.
        robot.move(Seen(*shown.view).at(110, 60));
        EXPECT_EQ(Seen(*shown.view).pixel(310, 60), ground);
    });
    shown.view->SetIHDocument(nullptr);
}

TEST_F(ViewPaint, KeepsItsPlaceWhenPagesGo) {
    Pages pages(std::string(30, 'P'));
    frame.view->SetIHDocument(pages.host);
    frame.view->SendMessage(WM_VSCROLL, SB_BOTTOM);
    robot.click(frame.tile(1));
    // Thirty pages make ten rows, 1200 high, of which 370 are in sight: the lowest position is
    // 830. The click must not shift it.
    EXPECT_EQ(view().scroll(SB_VERT).position, 10 * 120 - 370);
    pages.model().remove({pages.model().data.at(29), pages.model().data.at(28), pages.model().data.at(27)});
    // Nine rows are left, so the position is drawn back just to the new end, 1080 - 370 = 710, and
    // not to the top.
    EXPECT_EQ(view().scroll(SB_VERT).position, 9 * 120 - 370);
}

TEST_F(ViewPaint, ABarOnlyWhereItIsNeeded) {
    // Three rows of 120 fit and a fourth does not. At width 310 three columns fit only without a
    // bar: nine pages then need three rows and no bar, while ten need a fourth row, and the bar
    // they bring leaves room for two columns. Width 60 is narrower than one tile, hence the
    // horizontal bar.
    const struct {
        int width, pages;
        bool vertical, horizontal;
        int columns;
    } cases[] = {
        {330, 9, false, false, 3}, {330, 10, true, false, 3},
        {310, 9, false, false, 3}, // with a bar there would be two columns
        {310, 10, true, false, 2}, {60, 2, false, true, 1},
    };
    for (const auto& c : cases) {
        Frame shown(400, c.width);
        Pages pages(std::string(size_t(c.pages), 'P'));
        shown.view->SetIHDocument(pages.host);
        robot.idle();
        EXPECT_EQ(Seen(*shown.view).scroll(SB_VERT).shown, c.vertical) << c.width << ' ' << c.pages;
        EXPECT_EQ(Seen(*shown.view).scroll(SB_HORZ).shown, c.horizontal) << c.width << ' ' << c.pages;
        robot.click(Seen(*shown.view).at(50, 50));
        robot.key(VK_DOWN);
        // Down from the first page lands one row below, on the page whose index equals the number
        // of columns.
        EXPECT_TRUE(pages[c.columns].state & HM::PS_SELECTED) << c.width << ' ' << c.pages;
        shown.view->SetIHDocument(nullptr);
    }
}

TEST_F(ViewPaint, TheBarGoesWithThePageThatNeededIt) {
    Frame shown(400, 310);
    Pages pages("ABCDEFGHIJ");
    shown.view->SetIHDocument(pages.host);
    const auto hasBar = [&] { return Seen(*shown.view).scroll(SB_VERT).shown; };
    EXPECT_TRUE(hasBar());
    // Nine pages fit in three columns without a bar. Counted with the two columns that the bar
    // leaves, they would need five rows and the bar would stay, so the layout has to be worked out
    // without it first.
    pages.model().remove({pages.model().data.at(9)});
    EXPECT_FALSE(hasBar());
    pages.model().undo();
    EXPECT_TRUE(hasBar());
    shown.view->SetIHDocument(nullptr);
}

TEST_F(ViewPaint, ADocumentClosedBehindAHiddenViewLeavesNoBar) {
    Pages pages(std::string(20, 'P'));
    frame.view->SetIHDocument(pages.host);
    // The document closes while the window is hidden, so the stale bar has to be gone once the
    // window is shown again.
    frame.ShowWindow(SW_HIDE);
    pages.model().close();
    frame.ShowWindow(SW_SHOW);
    robot.idle();
    EXPECT_FALSE(view().scroll(SB_VERT).shown);
}

TEST_F(ViewPaint, NoColumnLiesUnderTheBar) {
    Pages pages("ABCD");
    frame.view->ModifyStyleEx(0, WS_EX_CLIENTEDGE, SWP_FRAMECHANGED);
    frame.view->SetIHDocument(pages.host);
    // A client edge of two pixels a side leaves 300 by 239. Three columns would fit, but four
    // pages then need two rows, 240 high, one pixel too many. The bar this brings leaves two
    // columns, so Down from A gives C; with three columns it would give D.
    frame.view->SetWindowPos(nullptr, 0, 0, 304, 243, SWP_NOZORDER); // the border takes the room of a third
    robot.click(frame.tile(0));
    robot.key(VK_DOWN);
    EXPECT_EQ(pages.selected(), "C");
}

TEST_F(ViewPaint, TellsAboutAPage) {
    // At 100 dpi, 850 by 1100 pixels are the 8.5 by 11 inches expected in the text below.
    const auto surface = platform::Surface::create(850, 1100, platform::PixelFormat::Rgb32);
    Pages pages("");
    for (const char16_t* file : {u"one.png", u"two.png"}) {
        const auto page = pages.model().newPage(std::make_shared<store::Picture>(*surface, 100, 100));
        page->sourceFile = file;
        pages.model().insert(-1, {page});
    }
    frame.view->SetIHDocument(pages.host);
    frame.view->m_nMeasurementUnits = UT_INCHES;
    frame.view->SetFocus();
    toolkit::keepLog(int(LogChannel::Module));
    // Returns the tip texts traced since the last call and empties the log, so each check sees
    // only its own stretch of time.
    const auto told = [&] {
        std::string text;
        for (const auto& line : toolkit::takeLog(int(LogChannel::Module)))
            if (line.text.find("ShowText( ") != std::string::npos)
                text += line.text;
        return text;
    };
    told();

    robot.move(frame.tile(0));
    // 400 is still too early for the tip; with the 700 that follow, 1100 have passed and it has
    // been shown.
    robot.pass(400);
    EXPECT_EQ(told(), "");
    robot.pass(700);
    EXPECT_NE(
        told().find(" File: \n \"one.png\" \n Width: 8.5\" (850 pixels) \n Height: 11\" (1100 pixels) \n "
                    "Resolution: 100x100 dpi "),
        std::string::npos);
    robot.pass(10000);
    // The pointer moves within the same page, so no second tip comes, however long it rests.
    robot.move(frame.tile(0, 60)); // once a page
    robot.pass(2000);
    EXPECT_EQ(told(), "");
    robot.move(frame.tile(1));
    robot.pass(1100);
    EXPECT_NE(told().find("two.png"), std::string::npos);

    robot.pass(10000);
    frame.view->m_bEnableToolTips = FALSE;
    // Coming from the other page would bring a new tip, as it did a moment ago; the property alone
    // holds it back.
    robot.move(frame.tile(0));
    robot.pass(2000);
    EXPECT_EQ(told(), "");
    toolkit::keepLog(int(LogChannel::Module), false);
}

} // namespace
