// Bars along the edges of a frame: where they lie, how a person moves them, and how they come back.
#include "platform/mfc/Bars.h"
#include "platform/mfc/App.h"
#include "platform/robot/Robot.h"
#include "platform/user/System.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

// A box of fixed length and height with a gripper.
class Box : public CControlBar {
public:
    Box(int length, int height, COLORREF colour) : length(length), height(height), colour(colour) {}

    BOOL Create(CWnd* parent, UINT id, DWORD style) {
        // Only the bar's own style bits are kept; the window style is fixed in the call below.
        m_dwStyle = style & CBRS_ALL;
        return CWnd::Create(nullptr, u"Box", WS_VISIBLE, CRect(), parent, id);
    }
    // The length runs along the edge, so an upright bar swaps both numbers. With a gripper of 7, a
    // bar of 150 by 24 takes 157 by 24 lying and 24 by 157 standing.
    CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override {
        CSize size = withBorders(horizontal ? CSize(length, height) : CSize(height, length), horizontal);
        // A length beyond any edge asks for all the room there is. This is how the fixed bar,
        // whose length is 0, comes to span the full 600.
        if (stretch)
            (horizontal ? size.cx : size.cy) = 32767;
        return size;
    }
    void OnUpdateCmdUI(CFrameWnd*, BOOL) override { ++updates; }

    // In the frame's client area.
    CRect place() const {
        CRect r;
        GetWindowRect(r);
        // The result refers to the frame even when the bar's parent is another window, such as
        // that of a floating bar.
        m_pDockSite->ScreenToClient(r);
        return r;
    }
    int updates = 0;

private:
    void OnPaint() {
        CPaintDC context(this);
        CRect client;
        GetClientRect(client);
        client.DeflateRect(2, 2);
        context.FillSolidRect(client, colour);
    }
    const int length, height;
    const COLORREF colour;
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(Box, CControlBar)
ON_WM_PAINT()
END_MESSAGE_MAP()

class Frame : public CFrameWnd {
public:
    // This bar is never enabled for docking and keeps the bottom edge in all tests.
    Box fixed{0, 20, RGB(200, 200, 200)};
    Box red{200, 24, RGB(200, 60, 60)}, green{150, 24, RGB(60, 160, 60)}, blue{100, 24, RGB(60, 60, 200)};
    CWnd pane;

    explicit Frame(CSize size = {600, 400}) {
        CFrameWnd::Create(nullptr, u"Bars", WS_POPUP | WS_VISIBLE, CRect(CPoint(100, 100), size));
        // The identifier marks the pane as the window that gets whatever room the bars leave.
        pane.Create(nullptr, nullptr, WS_VISIBLE | WS_BORDER, CRect(), this, AFX_IDW_PANE_FIRST);
        fixed.Create(this, 0xE890, CBRS_ALIGN_BOTTOM);
        // The frame must offer its edges before a bar can be docked to them.
        EnableDocking(CBRS_ALIGN_ANY);
        // Counting up gives red 0xE880, green 0xE881 and blue 0xE882; a test below sends green's
        // number as a command.
        UINT id = 0xE880;
        for (Box* bar : {&red, &green, &blue}) {
            bar->Create(this, id++, CBRS_ALIGN_TOP | CBRS_GRIPPER);
            bar->EnableDocking(CBRS_ALIGN_ANY);
            DockControlBar(bar);
        }
    }
    // The base class would delete the object here, but these frames live on the stack or in a
    // block.
    void PostNcDestroy() override {}
    CRect middle() const {
        CRect r;
        pane.GetWindowRect(r);
        ScreenToClient(r);
        return r;
    }
    Spot gripper(const Box& bar) const {
        CRect r = bar.place();
        ClientToScreen(r);
        // Three pixels from the corner lies within the gripper. A bar that is dragged out keeps
        // this offset to the mouse.
        return POINT{r.left + 3, r.top + 3};
    }
    Spot inside(int x, int y) const { return Spot(m_hWnd, POINT{x, y}); }
};

// What the gripper adds to the length of a bar: red is 200 long and ends at 207.
constexpr int gripper = 7;

} // namespace

TEST(Bars, EachTakesItsEdgeInOrder) {
    Robot robot;
    Frame frame;
    EXPECT_EQ(frame.fixed.place(), CRect(0, 380, 600, 400));
    EXPECT_EQ(frame.red.place(), CRect(0, 0, 200 + gripper, 24));
    EXPECT_EQ(frame.green.place(), CRect(0, 24, 150 + gripper, 48));
    EXPECT_EQ(frame.blue.place(), CRect(0, 48, 100 + gripper, 72));
    EXPECT_EQ(frame.middle(), CRect(0, 72, 600, 380));

    frame.DockControlBar(&frame.green, AFX_IDW_DOCKBAR_LEFT);
    // The top edge goes first: with green gone it has two rows of 24, so the left edge begins at
    // 48.
    EXPECT_EQ(frame.green.place(), CRect(0, 48, 24, 48 + 150 + gripper));
    EXPECT_EQ(frame.middle(), CRect(24, 48, 600, 380));

    frame.ShowControlBar(&frame.green, FALSE, TRUE); // takes place with the next layout
    EXPECT_EQ(frame.middle().left, 24);
    // The bar already counts as hidden although its room is still taken; the idle message then
    // does the layout.
    EXPECT_FALSE(frame.green.IsVisible());
    frame.SendMessage(WM_IDLEUPDATECMDUI);
    EXPECT_EQ(frame.middle().left, 0);
}

TEST(Bars, ARowBreaksAndJoinsAgain) {
    Robot robot;
    Frame frame;
    for (Box* bar : {&frame.green, &frame.blue}) { // into the row of the red one
        // The corner chooses row and offset. Height 0 is red's row, 250 lies behind red's end at
        // 207, and 420 behind green's end at 250 + 157 = 407.
        CRect place(CPoint(bar == &frame.green ? 250 : 420, 0), CSize(10, 10));
        frame.ClientToScreen(place);
        frame.DockControlBar(bar, AFX_IDW_DOCKBAR_TOP, place);
    }
    EXPECT_EQ(frame.green.place().TopLeft(), CPoint(250, 0));
    EXPECT_EQ(frame.blue.place().TopLeft(), CPoint(420, 0));
    EXPECT_EQ(frame.middle().top, 24);

    frame.SetWindowPos(nullptr, 0, 0, 480, 400, SWP_NOMOVE); // they move together …
    // Blue is 107 long and moves to 373, which pushes green to 216. That is still behind red's end
    // at 207, so one row is enough.
    EXPECT_EQ(frame.blue.place().right, 480);
    EXPECT_EQ(frame.green.place().right, frame.blue.place().left);
    frame.SetWindowPos(nullptr, 0, 0, 400, 400, SWP_NOMOVE); // … then the last one gives way
    // The three bars need 207 + 157 + 107 = 471, more than 400, so blue goes to a second row.
    EXPECT_EQ(frame.blue.place().top, 24);
    frame.SetWindowPos(nullptr, 0, 0, 600, 400, SWP_NOMOVE);
    // The bar remembers the offset it was given, not the one it was squeezed to, and returns there
    // once there is room.
    EXPECT_EQ(frame.blue.place().TopLeft(), CPoint(420, 0));
}

TEST(Bars, APersonDragsThem) {
    Robot robot;
    Frame frame;
    // Out into the middle: it floats, with its corner where it was held.
    robot.drag({frame.gripper(frame.green), frame.inside(300, 200)});
    ASSERT_TRUE(frame.green.IsFloating());
    EXPECT_EQ(frame.middle().top, 48);
    // The handle is kept, since the frame around the bar is gone once the bar docks again.
    const HWND floating = *frame.green.GetParentFrame();
    CRect place;
    ::GetWindowRect(floating, place);
    // The frame's corner is at 100, the mouse lets go at 300 and 200 within it, and the bar was
    // held 3 pixels from its own corner.
    EXPECT_EQ(place.TopLeft(), CPoint(100 + 300 - 3, 100 + 200 - 3));
    EXPECT_EQ(frame.green.GetParentFrame()->GetOwner(), &frame.green);
    Robot::save(*robot.picture(), "bars-floating");

    // By the caption to the right edge, where it stands upright.
    robot.drag({POINT{place.left + 40, place.top + 8}, frame.inside(597, 200)});
    EXPECT_FALSE(frame.green.IsFloating());
    EXPECT_FALSE(IsWindow(floating));
    EXPECT_EQ(frame.green.place().right, 600);
    EXPECT_EQ(frame.green.place().Size(), CSize(24, 150 + gripper));
    Robot::save(*robot.picture(), "bars-right");

    // Escape and mere clicks change nothing; Ctrl keeps it from docking.
    const CRect before = frame.red.place();
    robot.click(frame.gripper(frame.red));
    robot.pass(1000); // or the next press would make it a double click
    // Queued before the press, because the moves and Escape belong to the time in which the drag
    // holds the mouse.
    robot.next(Robot::Capture, [&] {
        robot.move(frame.inside(300, 300));
        Robot::save(*robot.picture(), "bars-outline");
        robot.key(VK_ESCAPE);
    });
    robot.press(frame.gripper(frame.red));
    robot.release();
    EXPECT_EQ(frame.red.place(), before);
    // The target lies within the top row, where the bar would dock if Ctrl were not held.
    robot.drag({frame.gripper(frame.red), frame.inside(300, 20)}, {VK_CONTROL});
    EXPECT_TRUE(frame.red.IsFloating());
}

TEST(Bars, ADoubleClickSendsThemBackToTheirPlace) {
    Robot robot;
    Frame frame;
    const CRect before = frame.green.place();
    robot.doubleClick(frame.gripper(frame.green));
    ASSERT_TRUE(frame.green.IsFloating());
    // Green's row closes, and blue moves up from 48 to 24.
    EXPECT_EQ(frame.blue.place().top, 24);

    CRect place;
    frame.green.GetParentFrame()->GetWindowRect(place);
    // This point lies in the caption of the floating frame, which answers a double click by
    // docking the bar again.
    robot.doubleClick(POINT{place.left + 40, place.top + 8});
    EXPECT_FALSE(frame.green.IsFloating());
    EXPECT_EQ(frame.green.place(), before); // between the others, in a row of its own
}

TEST(Bars, ClosingAFloatingFrameHidesItsBar) {
    Robot robot;
    Frame frame;
    frame.FloatControlBar(&frame.green, {300, 250});
    const HWND floating = *frame.green.GetParentFrame();
    EXPECT_TRUE(IsWindowVisible(floating));
    SendMessageW(floating, WM_CLOSE, 0, 0);
    // Closing only hides the floating window. It has to survive, so that the bar can be shown
    // again in the same place.
    EXPECT_TRUE(IsWindow(floating));
    EXPECT_FALSE(IsWindowVisible(floating));
    EXPECT_FALSE(frame.green.IsVisible());

    frame.SendMessage(WM_COMMAND, 0xE881); // the bar's own command shows it
    EXPECT_TRUE(IsWindowVisible(floating));
    frame.green.SendMessage(WM_IDLEUPDATECMDUI, TRUE);
    EXPECT_EQ(frame.green.updates, 1);
    frame.DestroyWindow();
    // Floating windows end together with the frame their bars belong to.
    EXPECT_FALSE(IsWindow(floating));
}

TEST(Bars, ASavedStateBringsThemBack) {
    Robot robot;
    CWinApp application;
    // Without a registry key the profile has no place, and nothing could be saved.
    application.SetRegistryKey(u"Tests");
    std::vector<CRect> saved;
    CRect floated;
    {
        Frame frame;
        frame.FloatControlBar(&frame.blue, {333, 222});
        frame.blue.GetParentFrame()->GetWindowRect(floated);
        frame.DockControlBar(&frame.green, AFX_IDW_DOCKBAR_LEFT);
        frame.ShowControlBar(&frame.red, FALSE, FALSE);
        CDockState state;
        frame.GetDockState(state);
        state.SaveState(u"Frame\\ToolBars");
        // Taken before the first frame ends. The second frame starts with the default layout, so
        // matching these places shows that the stored state was applied.
        saved = {frame.green.place(), frame.middle()};
    }
    Frame frame;
    const auto load = [&] {
        CDockState state;
        state.LoadState(u"Frame\\ToolBars");
        frame.SetDockState(state);
    };
    load();
    EXPECT_EQ(frame.green.place(), saved[0]);
    EXPECT_EQ(frame.middle(), saved[1]);
    EXPECT_FALSE(frame.red.IsVisible());
    ASSERT_TRUE(frame.blue.IsFloating());
    CRect place;
    frame.blue.GetParentFrame()->GetWindowRect(place);
    EXPECT_EQ(place, floated);

    frame.blue.m_pDockContext->ToggleDocking(); // its old place came along
    frame.ShowControlBar(&frame.red, TRUE, FALSE);
    // Blue floated when it was saved, yet returns to a row of its own. With red visible again that
    // row starts at 24, as green now stands at the left edge.
    EXPECT_EQ(frame.blue.place(), CRect(0, 24, 100 + gripper, 48));

    // A damaged state leaves every bar within reach.
    application.WriteProfileInt(u"Frame\\ToolBars\\Bar1", u"FloatX", 70000);
    application.WriteProfileInt(u"Frame\\ToolBars\\Bar1", u"Floating", TRUE);
    application.WriteProfileInt(u"Frame\\ToolBars\\Bar2", u"Row", -5);
    application.WriteProfileInt(u"Frame\\ToolBars\\Bar2", u"DockBarID", 99);
    // These entries are out of range on purpose: an unknown edge, a negative row, a position far
    // off the screen and a negative number of bars.
    application.WriteProfileInt(u"Frame\\ToolBars", u"Bars", -1);
    load();
    for (Box* bar : {&frame.red, &frame.green, &frame.blue}) {
        CRect where;
        bar->GetWindowRect(where);
        // An overlap with the screen is enough: a person must still be able to get hold of the
        // bar.
        EXPECT_TRUE(
            (where & CRect(0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN))).Width() > 0);
    }
}
