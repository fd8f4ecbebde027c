/*
 * Tests the scrolling window by sending it the messages of scroll bars, wheel and printing. Sheet
 * draws bands whose colour gives their position, so a test can compare the offset the window
 * reports with what is on the screen. Offsets run from 0 to the content size less the client size,
 * here 1000 - 300 = 700, and most checks follow from that limit.
 */
#include "controls/thumbnails/Scrlwnd.h"
#include "platform/core/Machine.h"
#include "platform/robot/Robot.h"
#include "tests/LoadedLibrary.h"

using platform::Robot;
using platform::Seen;

namespace {

// 1000 x 1000 pixels behind a window of 300 x 300; every pixel tells where it is.
struct Sheet : CTVScrlWnd {
    // The window is 17 pixels larger than the 300 x 300 it shows, which leaves room for the two
    // scroll bars.
    Sheet() {
        CreateEx(0, AfxRegisterWndClass(0), u"", WS_POPUP | WS_VISIBLE, CRect(0, 0, 317, 317), nullptr, 0);
        SetScrollSize(1000, 1000, TRUE);
    }
    // Nothing is erased, because OnDraw covers the sheet completely.
    BOOL OnEraseBackground(CDC*) override { return TRUE; }
    // Bands are 5 pixels high and have y / 5 as their red value. That is at most 199 for 1000
    // rows, so it fits into one byte.
    void OnDraw(CDC* dc) override {
        for (int y = 0; y < 1000; y += 5)
            dc->FillSolidRect(0, y, 1000, 5, RGB(y / 5, 0, 0));
    }
    CPoint offset() const {
        CPoint point;
        GetScrollOffset(point);
        return point;
    }
    // Turns the red value back into the first row of its band: offset 695 is drawn with red 139,
    // and 139 * 5 is 695.
    int shownAt(int y) const { return GetRValue(Seen(m_hWnd).pixel(10, y)) * 5; }
};

struct Scrolling : testing::Test {
    Robot robot;
    LoadedLibrary library;
};

TEST_F(Scrolling, ByCode) {
    // A line is 10 pixels and a page 100. Near the ends the step is cut short: 650 + 100 stops at
    // 700, and 60 - 100 at 0.
    const struct {
        int code, from, to;
    } cases[] = {
        {SB_LINEDOWN, 0, 10},  {SB_LINEDOWN, 695, 700}, {SB_LINEUP, 25, 15},    {SB_LINEUP, 5, 0},
        {SB_PAGEDOWN, 0, 100}, {SB_PAGEDOWN, 650, 700}, {SB_PAGEUP, 250, 150},  {SB_PAGEUP, 60, 0},
        {SB_BOTTOM, 0, 700},   {SB_TOP, 300, 0},        {SB_ENDSCROLL, 35, 35},
    };
    Sheet sheet;
    for (const auto& c : cases)
        for (const UINT message : {WM_VSCROLL, WM_HSCROLL}) {
            sheet.SetScrollOffset(c.from, c.from, TRUE);
            sheet.SendMessage(message, WPARAM(c.code));
            // Only the axis of the message may move; the other keeps `from`.
            const CPoint expected(message == WM_HSCROLL ? c.to : c.from,
                                  message == WM_VSCROLL ? c.to : c.from);
            EXPECT_TRUE(sheet.offset() == expected) << c.code << " from " << c.from;
            // Lets the window repaint, as the pixel is read from the screen.
            robot.idle();
            EXPECT_EQ(sheet.shownAt(0), expected.y / 5 * 5);
        }
    sheet.SetScrollOffset(0, 0, TRUE);
    sheet.SetScrollSize(200, 200, TRUE); // all is in sight
    sheet.SendMessage(WM_VSCROLL, SB_BOTTOM);
    EXPECT_TRUE(sheet.offset() == CPoint(0, 0));
}

TEST_F(Scrolling, ByWheel) {
    // One notch is 120, and a negative turn scrolls down: three lines of 10 make 30. Half a notch
    // is 1.5 lines and moves two whole ones, 20. No lines means no movement, and UINT(-1), the
    // system's value for page scrolling, moves a page of 100.
    const struct {
        UINT lines;
        std::vector<int> turns;
        int to;
    } cases[] = {{3, {-120}, 30}, {3, {-60}, 20}, {3, {-60, -60}, 50},    {3, {-240, 120}, 30},
                 {1, {-120}, 10}, {0, {-120}, 0}, {UINT(-1), {-120}, 100}};
    for (const auto& c : cases) {
        platform::changeMachine([&](platform::Machine& machine) { machine.wheelLines = c.lines; });
        // A new window for each case starts at offset 0, without anything left of earlier turns.
        Sheet sheet;
        for (const int turn : c.turns)
            sheet.SendMessage(WM_MOUSEWHEEL, MAKEWPARAM(0, WORD(turn)));
        EXPECT_EQ(sheet.offset().y, c.to) << c.lines;
    }
    // The height fits, so the wheel moves sideways. The step is 100 because the setting of the
    // last case, a page for each notch, is still in force.
    Sheet wide;
    wide.SetScrollSize(1000, 200, TRUE);
    wide.SendMessage(WM_MOUSEWHEEL, MAKEWPARAM(0, WORD(-120)));
    EXPECT_TRUE(wide.offset() == CPoint(100, 0));
}

TEST_F(Scrolling, SizesAndSteps) {
    Sheet sheet;
    sheet.SetScrollLine(7, 7);
    sheet.SetScrollPage(2000, 2000); // no more than there is
    sheet.SendMessage(WM_VSCROLL, SB_LINEDOWN);
    EXPECT_EQ(sheet.offset().y, 7);
    // The page of 2000 is cut down, and from 7 the window arrives at the end, 700.
    sheet.SendMessage(WM_VSCROLL, SB_PAGEDOWN);
    EXPECT_EQ(sheet.offset().y, 700);

    // The client is now 400 high, so the largest offset shrinks to 1000 - 400 = 600, and the bar
    // has to follow.
    sheet.SetWindowPos(nullptr, 0, 0, 317, 417, SWP_NOZORDER); // no space behind the end
    EXPECT_EQ(sheet.offset().y, 600);
    EXPECT_EQ(Seen(sheet).scroll(SB_VERT).position, 600);
    // One more than the limit of 600 is not cut down to it but leads to 0.
    sheet.SetScrollOffset(0, 601, TRUE);
    EXPECT_EQ(sheet.offset().y, 0);

    sheet.SetScrollOffset(500, 500, TRUE);
    // The new height fits into the client. The horizontal offset returns to 0 too, although 500
    // would still be within its range.
    sheet.SetScrollSize(1000, 400, TRUE);
    EXPECT_TRUE(sheet.offset() == CPoint(0, 0));
}

TEST_F(Scrolling, ABarTakesRoomFromTheOther) {
    Sheet sheet;
    sheet.SetWindowPos(nullptr, 0, 0, 1100, 1100, SWP_NOZORDER);
    sheet.SetScrollSize(1000, 1000, TRUE); // both bars go
    // Both bars come back at once, and each takes 17 pixels from the other's direction. The pages
    // must be computed from the reduced 300, or the bars could not reach the true end.
    sheet.SetWindowPos(nullptr, 0, 0, 317, 317, SWP_NOZORDER);
    CRect client;
    sheet.GetClientRect(client);
    EXPECT_TRUE(client == CRect(0, 0, 300, 300));
    EXPECT_EQ(Seen(sheet).scroll(SB_HORZ).page, 300);
    EXPECT_EQ(Seen(sheet).scroll(SB_VERT).page, 300);
    sheet.SendMessage(WM_VSCROLL, SB_BOTTOM);
    EXPECT_EQ(Seen(sheet).scroll(SB_VERT).position, sheet.offset().y);
}

TEST_F(Scrolling, PrintsWhatItShows) {
    Sheet sheet;
    sheet.SetScrollOffset(0, 250, TRUE);
    CDC paper;
    CBitmap bitmap;
    paper.CreateCompatibleDC(nullptr);
    bitmap.CreateBitmap(50, 50, 1, 32, nullptr);
    paper.SelectObject(&bitmap);
    // The origin moves the output down by 20. Row 20 of the bitmap therefore shows row 250 of the
    // sheet, whose red is 250 / 5 = 50, and the caller's origin must be unchanged afterwards.
    paper.SetViewportOrg(0, 20);
    sheet.SendMessage(WM_PRINTCLIENT, reinterpret_cast<WPARAM>(paper.GetSafeHdc()));
    EXPECT_TRUE(paper.GetViewportOrg() == CPoint(0, 20));
    EXPECT_EQ(platform::surfaceOf(bitmap)->pixel(0, 20), RGB(50, 0, 0));
}

} // namespace
