// Tool bars: how their buttons flow, and what the frame makes of them.
#include "platform/mfc/App.h"
#include "platform/mfc/Bars.h"
#include "platform/mfc/Tips.h"
#include "platform/mfc/View.h"
#include "platform/robot/Robot.h"
#include "tests/platform/mfc/Desk.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

// Drives a frame with a tool bar and a dialog bar through a simulated mouse, and checks button
// states, status texts, tips, docking and floating. Desk builds the frame and writes the commands
// it runs and the texts it is told to show into one log, which the tests read and empty with
// take(). Button states are refreshed by update(), so it has to follow a change of canSave. The
// ToolBars fixture sets the resource library first, because Desk loads its bars from it. One test
// needs no window and calls flowButtons directly.
enum { Open = 3101, Save, ZoomIn, ZoomOut, Rotate, Draw };

class Page : public CView {
    DECLARE_DYNCREATE(Page)
public:
    void OnDraw(CDC* context) override {
        CRect client;
        GetClientRect(client);
        context->FillSolidRect(client, RGB(120, 130, 140));
        client.DeflateRect(client.Width() / 5, 20);
        context->FillSolidRect(client, RGB(255, 255, 255));
        context->Draw3dRect(client, RGB(60, 60, 60), RGB(60, 60, 60));
    }
};
IMPLEMENT_DYNCREATE(Page, CView)

class Desk : public CFrameWnd {
public:
    CToolBar bar;
    CDialogBar search;
    Log log;
    bool canSave = false;

    Desk() {
        CCreateContext context;
        // The frame creates its view from this runtime class, which is why Page is declared for
        // dynamic creation.
        context.m_pNewViewClass = RUNTIME_CLASS(Page);
        CFrameWnd::Create(nullptr, u"Documents", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(60, 60, 620, 460),
                          nullptr, nullptr, 0, &context);
        // Docking needs the consent of both sides: the frame allows it here, each bar for itself
        // below.
        EnableDocking(CBRS_ALIGN_ANY);
        bar.CreateEx(this, TBSTYLE_FLAT,
                     WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP | CBRS_GRIPPER | CBRS_TOOLTIPS | CBRS_FLYBY |
                         CBRS_SIZE_DYNAMIC);
        // An ASSERT can't be used in a constructor, as it returns a value-less result from the
        // function.
        EXPECT_TRUE(bar.LoadToolBar(300));
        bar.EnableDocking(CBRS_ALIGN_ANY);
        DockControlBar(&bar);
        search.Create(this, 340, CBRS_ALIGN_TOP | CBRS_GRIPPER | CBRS_FLYBY, 0xE890);
        search.EnableDocking(CBRS_ALIGN_TOP | CBRS_ALIGN_BOTTOM);
        DockControlBar(&search);
        update();
    }
    // Destroys the window while the members and overrides of this class still exist.
    ~Desk() override { DestroyWindow(); }
    // A frame deletes itself here by default, but the tests keep theirs on the stack.
    void PostNcDestroy() override {}
    // TRUE disables the items whose command has no handler.
    void update() { SendMessageToDescendants(WM_IDLEUPDATECMDUI, TRUE); }

private:
    void OnRun(UINT id) { log.push_back("run " + std::to_string(id)); }
    void OnUpdateSave(CCmdUI* item) { item->Enable(canSave); }
    void OnUpdateZoom(CCmdUI* item) { item->SetCheck(1); }
    // Takes the place of showing the text: the message for the id is looked up and logged.
    LRESULT OnMessage(WPARAM id, LPARAM) {
        CString text;
        GetMessageString(UINT(id), text);
        log.push_back(toUtf8(text.view()));
        return 0;
    }
    DECLARE_MESSAGE_MAP()
};
// The range ends at Rotate, so Draw has no handler and its button is disabled. Save is within the
// range, but its update handler decides whether it can be pressed.
BEGIN_MESSAGE_MAP(Desk, CFrameWnd)
ON_COMMAND_RANGE(Open, Rotate, &Desk::OnRun)
ON_UPDATE_COMMAND_UI(Save, &Desk::OnUpdateSave)
ON_UPDATE_COMMAND_UI(ZoomIn, &Desk::OnUpdateZoom)
ON_MESSAGE(WM_SETMESSAGESTRING, &Desk::OnMessage)
END_MESSAGE_MAP()

class ToolBars : public testing::Test {
protected:
    // The handle is global to the module, so the destructor takes it back for the tests of other
    // fixtures.
    ToolBars() { AfxSetResourceHandle(LoadLibraryW(u"desk.res.dll")); }
    ~ToolBars() override { AfxSetResourceHandle(nullptr); }
    Robot robot;
};

} // namespace

TEST_F(ToolBars, ButtonsBreakWhereTheyMust) {
    // A width each, and whether it is a separator. Together they need 20 + 20 + 6 + 20 + 20 = 86.
    const std::vector<ButtonFlow::Button> buttons = {
        {20, false}, {20, false}, {6, true}, {20, false}, {20, false}};
    // A mark means that the line ends with that item. At 85 the row no longer fits and breaks at
    // the separator, whose 6 become the gap between two lines: 10 + 6 + 10 = 26. At 0 each button
    // still gets a line of its own, so the height is four lines and the gap, 46.
    const struct {
        int limit;
        CSize size;
        std::vector<bool> breaks;
    } cases[] = {
        {86, {86, 10}, {false, false, false, false, false}},
        {85, {40, 26}, {false, false, true, false, false}}, // the separator is the gap
        {50, {40, 26}, {false, false, true, false, false}},
        {0, {20, 46}, {true, false, true, true, false}},
    };
    for (const auto& given : cases) {
        SCOPED_TRACE(given.limit);
        const ButtonFlow flow = flowButtons(buttons, given.limit, 10);
        EXPECT_EQ(flow.size, given.size);
        EXPECT_EQ(flow.breaks, given.breaks);
    }
}

TEST_F(ToolBars, ShowTheStateOfTheirCommands) {
    Desk desk;
    const auto style = [&](UINT id) { return desk.bar.GetButtonStyle(desk.bar.CommandToIndex(id)); };
    EXPECT_FALSE(style(Open) & TBBS_DISABLED);
    EXPECT_TRUE(style(Save) & TBBS_DISABLED);
    EXPECT_TRUE(style(Draw) & TBBS_DISABLED); // nobody takes it
    EXPECT_TRUE(style(ZoomIn) & TBBS_CHECKED);
    EXPECT_FALSE(IsWindowEnabled(::GetDlgItem(desk.search, Save))); // the same command in a dialog bar

    const Seen bar(desk.bar);
    robot.click(bar.button(Save));
    robot.click(bar.button(Open));
    // Moving to the buttons also logs their status texts; only the commands matter here. The click
    // on the disabled Save must have left none.
    std::erase_if(desk.log, [](const std::string& line) { return !line.starts_with("run"); });
    EXPECT_EQ(take(desk.log), Log{"run 3101"});
    desk.canSave = true;
    desk.update();
    robot.click(::GetDlgItem(desk.search, Save));
    // Only the last entry is compared, because the move to the button may log a text before it.
    EXPECT_EQ(take(desk.log).back(), "run 3102");
    Robot::save(*robot.picture(), "toolbar");
}

TEST_F(ToolBars, TellWhatTheirButtonsDo) {
    Desk desk;
    const Seen bar(desk.bar);
    robot.move(bar.button(Open));
    robot.move(bar.button(Open));
    EXPECT_EQ(take(desk.log), Log{"Opens a document"}); // once a button, not once a move
    robot.pass(1500);
    EXPECT_EQ(robot.tip(), u"Open");
    Robot::save(*robot.picture(), "toolbar-tip");
    robot.move(bar.button(Save));
    robot.move(Spot(desk.m_hWnd, POINT{300, 300}));
    // Going from one button to the next replaces the text without an empty one in between; only
    // leaving the bar clears it.
    EXPECT_EQ(take(desk.log), (Log{"Saves the document", ""}));
    EXPECT_EQ(robot.tip(), u"");
}

// The mouse's messages go to the control, and the host's loop shows them to nobody else.
TEST_F(ToolBars, TellWhatTheirControlsDoInAnyMessageLoop) {
    Desk desk;
    desk.canSave = true;
    desk.update();
    // Answers false for every message, so nothing may depend on the loop to handle one first.
    robot.translate = [](MSG&) { return false; };
    robot.move(::GetDlgItem(desk.search, Save));
    EXPECT_EQ(take(desk.log), Log{"Saves the document"});
    robot.move(Spot(desk.m_hWnd, POINT{300, 300}));
    // Once the pointer is outside, the button gets no more moves, so leaving is given time to be
    // noticed.
    robot.pass(500);
    EXPECT_EQ(take(desk.log), Log{""});
}

TEST_F(ToolBars, APressHidesTheTipInAnyMessageLoop) {
    Desk desk;
    robot.translate = [](MSG&) { return false; };
    robot.move(Seen(desk.bar).button(Open));
    robot.pass(1500);
    ASSERT_EQ(robot.tip(), u"Open");
    robot.click(Seen(desk.bar).button(Open));
    // As long as it took to bring up the tip before, yet it must not return while the pointer
    // rests.
    robot.pass(1500);
    EXPECT_EQ(robot.tip(), u"");
}

TEST_F(ToolBars, EachTellsItAnew) {
    // The first frame is destroyed with the pointer on its button. If that button were still
    // remembered, the second round would log nothing.
    for (int i = 0; i < 2; ++i) {
        Desk desk; // ends under the pointer
        robot.move(Seen(desk.bar).button(Open));
        EXPECT_EQ(take(desk.log), Log{"Opens a document"}) << i;
    }
}

TEST_F(ToolBars, ADockedBarShowsAllItsButtonsOnAShortEdge) {
    Robot robot;
    Desk desk;
    // Counts the buttons that aren't wholly inside the client area: one cut by the edge differs
    // from its intersection with it.
    const auto outside = [&] {
        CRect client, button;
        desk.bar.GetClientRect(client);
        int count = 0;
        for (int item = 0; item < desk.bar.GetCount(); ++item) {
            desk.bar.GetItemRect(item, button);
            count += (client & button) != button;
        }
        return count;
    };
    for (const UINT edge : {AFX_IDW_DOCKBAR_TOP, AFX_IDW_DOCKBAR_LEFT}) {
        desk.DockControlBar(&desk.bar, edge);
        // Width and height shrink together, so the same sizes shorten the top edge and the left
        // one. The second 560 checks that the bar also recovers from being short.
        for (const int size : {560, 150, 560}) {
            desk.SetWindowPos(nullptr, 0, 0, size, size, SWP_NOMOVE);
            EXPECT_EQ(outside(), 0) << edge << ' ' << size;
        }
    }
}

TEST_F(ToolBars, StandUprightAndFloat) {
    Desk desk;
    const auto size = [&] {
        CRect place;
        desk.bar.GetWindowRect(place);
        return place.Size();
    };
    // The distance from the last button's corner to the client area's corner; zero means that the
    // bar ends exactly with its buttons.
    const auto lastButton = [&] {
        CRect place, client;
        desk.bar.GetItemRect(desk.bar.GetCount() - 1, place);
        desk.bar.GetClientRect(client);
        return CSize(client.Size() - CSize(place.BottomRight()));
    };
    EXPECT_EQ(lastButton(), CSize(0, 0));
    desk.DockControlBar(&desk.bar, AFX_IDW_DOCKBAR_LEFT);
    EXPECT_GT(size().cy, size().cx);
    EXPECT_EQ(lastButton(), CSize(0, 0));
    robot.idle();
    Robot::save(*robot.picture(), "toolbar-left");

    // Floating it can be made narrow, which breaks it into lines.
    desk.FloatControlBar(&desk.bar, {250, 200});
    CRect frame;
    // While it floats, the bar's parent frame is the small frame around it, not the desk.
    desk.bar.GetParentFrame()->GetWindowRect(frame);
    const CSize wide = size();
    // Pulls the right border to 70 from the left one.
    robot.drag(
        {POINT{frame.right - 1, frame.CenterPoint().y}, POINT{frame.left + 70, frame.CenterPoint().y}});
    EXPECT_LT(size().cx, wide.cx / 2);
    EXPECT_GT(size().cy, wide.cy * 2);
    // Dragging the small frame must not take the activation from the main window.
    EXPECT_EQ(GetActiveWindow(), desk.m_hWnd);
    Robot::save(*robot.picture(), "toolbar-floating");
    const CSize narrow = size();
    // Docks the bar and floats it again; the narrow shape has to survive that.
    desk.bar.m_pDockContext->ToggleDocking();
    desk.bar.m_pDockContext->ToggleDocking();
    EXPECT_EQ(size(), narrow);
}
