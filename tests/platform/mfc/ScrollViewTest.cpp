// What a scrolling view makes of its sizes: steps, bars that take room from each other, positions that stay
// inside.
#include "platform/mfc/Controls.h"
#include "platform/mfc/View.h"
#include "platform/robot/Robot.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

// Gives a CScrollView different totals and checks the steps, the bars, the client area left over
// and the limits of the position. Sheet is such a view with a client area of a chosen size, set in
// a host window that it owns. Its OnDraw records the viewport origin, so a test can compare where
// the view says it is with where it really drew. In each test the robot is declared first and so
// outlives the windows.
constexpr int bar = 17; // width of a scroll bar

class Sheet : public CScrollView {
public:
    explicit Sheet(CSize client) {
        Create(nullptr, nullptr, WS_VISIBLE, CRect(CPoint(0, 0), client), &host, 1);
    }
    // The origin is the negated scroll position: at (100, 20) it is (-100, -20).
    void OnDraw(CDC* context) override { drawnAt = context->GetViewportOrg(); }
    // A view deletes itself here by default, which would be fatal for one on the stack.
    void PostNcDestroy() override {}

    bool shows(int which) const { return GetStyle() & (which == SB_HORZ ? WS_HSCROLL : WS_VSCROLL); }
    void scroll(UINT message, int code) { SendMessage(message, WPARAM(code)); }
    CPoint drawnAt{-1, -1};

private:
    struct Host : CWnd {
        Host() { CreateEx(0, nullptr, u"Host", WS_POPUP | WS_VISIBLE, 100, 100, 600, 500, nullptr, nullptr); }
    } host;
};

} // namespace

TEST(ScrollView, StepsFollowFromTheTotal) {
    Robot robot;
    Sheet view({300, 200});
    // A zero asks for a default: a page is a tenth of the total and a line a tenth of the page. In
    // the second case the given page of 50 makes a line of 5, while the height keeps its default
    // page of 2000 / 10 = 200. A total of 9 rounds down to steps of 0.
    const struct {
        SIZE total, page, line;
        CSize expectedPage, expectedLine;
    } cases[] = {
        {{1000, 2000}, {0, 0}, {0, 0}, {100, 200}, {10, 20}},
        {{1000, 2000}, {50, 0}, {0, 7}, {50, 200}, {5, 7}},
        {{9, 9}, {0, 0}, {0, 0}, {0, 0}, {0, 0}},
    };
    for (const auto& given : cases) {
        view.SetScrollSizes(MM_TEXT, given.total, given.page, given.line);
        int mode = 0;
        CSize total, page, line;
        view.GetDeviceScrollSizes(mode, total, page, line);
        EXPECT_EQ(total, CSize(given.total));
        EXPECT_EQ(page, given.expectedPage);
        EXPECT_EQ(line, given.expectedLine);
    }
}

TEST(ScrollView, BarsTakeRoomFromEachOther) {
    Robot robot;
    Sheet view({300, 200});
    // A bar appears when the total exceeds the room left, and it takes 17 from the other
    // direction. With 301 x 183 the horizontal bar leaves exactly 183 lines, so it stays alone.
    // With 300 x 201 the vertical bar leaves 283 columns, too few for 300, so the other one
    // follows.
    const struct {
        CSize total;
        bool horizontal, vertical;
    } cases[] = {
        {{300, 200}, false, false},      {{301, 200 - bar}, true, false},
        {{300 - bar, 201}, false, true}, {{301, 200}, true, true}, // the horizontal bar covers the last lines
        {{300, 201}, true, true},        {{0, 201}, false, true},
        {{300, 200}, false, false}, // and they go again
    };
    for (const auto& given : cases) {
        SCOPED_TRACE(testing::Message() << given.total.cx << " x " << given.total.cy);
        view.SetScrollSizes(MM_TEXT, given.total);
        EXPECT_EQ(view.shows(SB_HORZ), given.horizontal);
        EXPECT_EQ(view.shows(SB_VERT), given.vertical);
        CRect client;
        view.GetClientRect(client);
        EXPECT_EQ(client.Size(), CSize(300 - (given.vertical ? bar : 0), 200 - (given.horizontal ? bar : 0)));
    }
}

TEST(ScrollView, PositionsStayInside) {
    Robot robot;
    // Both bars will show, which leaves 300 x 200. The position can thus reach 1000 - 300 = 700
    // and 2000 - 200 = 1800.
    Sheet view({300 + bar, 200 + bar});
    view.SetScrollSizes(MM_TEXT, {1000, 2000});
    const auto position = [&] { return view.GetScrollPosition(); };

    view.scroll(WM_VSCROLL, SB_LINEDOWN);
    view.scroll(WM_HSCROLL, SB_PAGERIGHT);
    EXPECT_EQ(position(), CPoint(100, 20));
    EXPECT_EQ(view.drawnAt, CPoint(-100, -20));
    // A page is 200 and the position only 20, so it stops at 0.
    view.scroll(WM_VSCROLL, SB_PAGEUP);
    EXPECT_EQ(position(), CPoint(100, 0));
    view.scroll(WM_VSCROLL, SB_BOTTOM);
    EXPECT_EQ(position(), CPoint(100, 1800));
    view.ScrollToPosition({5000, -5});
    EXPECT_EQ(position(), CPoint(700, 0));
    // Already at the right end and at the top, so neither direction can move and the result is
    // false.
    EXPECT_FALSE(view.OnScrollBy({1, -1}));

    robot.wheel(view.m_hWnd, -1); // three lines
    EXPECT_EQ(position(), CPoint(700, 60));

    // A smaller total pulls the view back; without bars it is at the beginning.
    view.SetScrollSizes(MM_TEXT, {500, 2000});
    // The horizontal limit falls to 500 - 300 = 200, while 60 is still within the vertical one.
    EXPECT_EQ(position(), CPoint(200, 60));
    view.SetScrollSizes(MM_TEXT, {100, 100});
    EXPECT_EQ(position(), CPoint(0, 0));
}

TEST(ScrollView, SmallContentsMayLieInTheMiddle) {
    Robot robot;
    struct Centred : Sheet {
        Centred() : Sheet({300, 200}) { m_bCenter = TRUE; }
    } view;
    view.SetScrollSizes(MM_TEXT, {100, 50});
    // Forces a paint, since drawnAt changes only in OnDraw.
    view.RedrawWindow();
    // Half of the spare room on each side: (300 - 100) / 2 and (200 - 50) / 2.
    EXPECT_EQ(view.drawnAt, CPoint(100, 75));
}
