// The image viewer's frame as control and person see it: tool bars by group, their menus, tips and states,
// and how they come back where they were.
#include "controls/imageviewer/ImageFrame.h"

#include "controls/imageviewer/ImageView.h"
#include "platform/robot/Robot.h"
#include "platform/user/Resource.h"
#include "platform/user/System.h"
#include "tests/LoadedLibrary.h"

using namespace platform;

namespace {

// Tests a CImageFrame inside Control, a window that plays the host and writes down the prompts and
// tip requests it gets. Worker stands in as the active view, so commands end in a list and aren't
// carried out on an image. Bar positions and the list of visible floating bars pass through the
// application's profile: destroying one Control and making another within a test plays a restart.
// The fixture resets those entries before each test. Robot supplies mouse, time and popup windows,
// and its next() has to be called before the click that opens the window it waits for.
constexpr UINT separator = UINT(-1);
// Bar IDs follow the groups in order, so the bar of a group is firstBar + group -
// ID_IVC_GRP_FIRST.
constexpr UINT firstBar = 0xE880;

// The second field says whether the host allows the command. Tests that need a forbidden one write
// the pair out, as in {ID_IVC_PRINT, FALSE}.
CCommandItems items(std::initializer_list<UINT> ids) {
    CCommandItems result;
    for (const UINT id : ids)
        result.push_back({id, id != separator});
    return result;
}

// In place of the image view: it takes every command, and a tool that was chosen last is on.
class Worker : public CView {
public:
    // Commands in the order they came, repeats included.
    std::vector<UINT> run;
    UINT tool = ID_IVC_SELECT;
    // Commands that are shown as disabled on an update; one that arrives all the same is still
    // recorded.
    std::set<UINT> refused;

    void OnDraw(CDC*) override {}
    // CView deletes itself here, but this view is a member of Control and must not be freed that
    // way.
    void PostNcDestroy() override {}
    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) override {
        // FALSE lets the frame look for another handler, which its own commands, such as the group
        // buttons, need.
        if (id < ID_IVC_SPB || id > ID_IVC_REDO)
            return FALSE;
        if (code == CN_UPDATE_COMMAND_UI) {
            auto* item = static_cast<CCmdUI*>(extra);
            item->Enable(!refused.contains(id));
            item->SetCheck(id == tool);
        } else if (code == CN_COMMAND && !info) {
            // With info set, MFC only asks who would handle the command, so nothing is recorded,
            // though the answer is still TRUE.
            run.push_back(id);
            // This relies on the order of the IDs: those up to here stay on as the tool, while
            // later ones such as zooming are done once and leave the tool alone.
            if (id <= ID_IVC_ZONE_DRW_RIGHTVERTICALTEXT)
                tool = id;
        }
        return TRUE;
    }
};

// The control around the frame, with what the frame tells it.
class Control : public CWnd {
public:
    // Not deleted here: a CFrameWnd frees itself once its window is destroyed.
    CImageFrame* frame = nullptr;
    Worker worker;
    std::vector<std::u16string> prompts, tips;
    CString hostTip; // replaces the text of a tip

    explicit Control(const std::function<void(CImageFrame&)>& arrange = {}) {
        CreateEx(0, AfxRegisterWndClass(0), u"Host", WS_POPUP | WS_VISIBLE, CRect(100, 60, 700, 500), nullptr,
                 0);
        frame = new CImageFrame;
        frame->SetToolGroup(ID_IVC_GRP_MAIN, items({ID_IVC_SPB,
                                                    ID_IVC_SIB,
                                                    separator,
                                                    ID_IVC_SELECT,
                                                    ID_IVC_REORDER,
                                                    separator,
                                                    ID_IVC_ZONE_DRW_PROCESS,
                                                    ID_IVC_ZONE_DRW_IGNORE,
                                                    ID_IVC_GRP_DRW,
                                                    ID_IVC_GRP_TABLE,
                                                    separator,
                                                    ID_IVC_PREPROCESS,
                                                    ID_IVC_GRP_ROTATE,
                                                    ID_IVC_ZOOMIN,
                                                    ID_IVC_ZOOMOUT,
                                                    separator,
                                                    ID_IVC_PROCESS_CMDS,
                                                    ID_IVC_COLLECT_CMDS,
                                                    separator,
                                                    ID_IVC_TOGGLE_OVERVIEW}));
        frame->SetToolGroup(ID_IVC_GRP_DRW, items({ID_IVC_ZONE_DRW_TEXT, ID_IVC_ZONE_DRW_TABLE,
                                                   ID_IVC_ZONE_DRW_GRAPHICS, ID_IVC_ZONE_DRW_FORM}));
        frame->SetToolGroup(ID_IVC_GRP_TABLE,
                            items({ID_IVC_TABLE_INS_ROW, ID_IVC_TABLE_INS_COL, ID_IVC_TABLE_MOVELINE,
                                   ID_IVC_TABLE_DEL, ID_IVC_TABLE_SET}));
        frame->SetToolGroup(ID_IVC_GRP_ROTATE,
                            items({ID_IVC_ROTATE_LEFT, ID_IVC_ROTATE_RIGHT, ID_IVC_ROTATE_DOWN}));
        frame->SetToolGroup(ID_IVC_GRP_UNDOREDO, items({ID_IVC_UNDO, ID_IVC_REDO})); // lies in no other group
        // Runs after the default groups are set and before the window exists, so a test can
        // replace groups or switch the bars off as a host does before the first showing.
        if (arrange)
            arrange(*frame);
        CRect place;
        GetClientRect(place);
        EXPECT_TRUE(frame->Create(nullptr, nullptr, WS_CHILD, place, this));
        // Has to come before setMenu(), which makes this view the active one for a moment.
        view = frame->GetImageView();
        setMenu(ID_IVC_GRP_MAIN, items({ID_IVC_GRP_ZOOM, separator, ID_IVC_UNDO, ID_IVC_PRINT}));
        setMenu(ID_IVC_GRP_ZOOM, items({ID_IVC_ZOOM_50, ID_IVC_ZOOM_100, ID_IVC_FIT_WINDOW}));
        show();
    }
    // The window must go while this is still a Control. In the destructor of CWnd the worker would
    // be gone and OnDestroy no longer reached. A test may have destroyed the window already, hence
    // the question.
    ~Control() override {
        if (m_hWnd)
            DestroyWindow();
    }

    void show(int how = SW_SHOW) {
        frame->ShowWindow(how);
        update();
    }
    // MFC sends this message when its message loop is idle. Here it is sent by hand, so that
    // button states are up to date before a test looks at them.
    void update() { frame->SendMessage(WM_IDLEUPDATECMDUI, TRUE); }
    void setMenu(UINT group, const CCommandItems& commands) {
        frame->SetActiveView(view, FALSE); // which keeps them
        frame->SetMenuGroup(int(group), commands);
        // Back to the worker, or the commands that follow would go to the real image view and not
        // be recorded.
        frame->SetActiveView(&worker, FALSE);
    }
    // Not by the mouse, or the image view would become the active one again.
    void openMenu() {
        const POINT point = image();
        view->SendMessage(WM_CONTEXTMENU, WPARAM(view->m_hWnd),
                          MAKELPARAM(uint64_t(point.x), uint64_t(point.y)));
    }
    // The group has to lie between ID_IVC_GRP_FIRST and ID_IVC_GRP_LAST, as others have no bar to
    // return.
    CIVCToolBar& bar(UINT group) const {
        return *DYNAMIC_DOWNCAST(CIVCToolBar, frame->GetControlBar(firstBar + group - ID_IVC_GRP_FIRST));
    }
    Spot button(UINT group, UINT command) const { return Seen(bar(group)).button(int(command)); }
    Spot image() const { return Spot(view->m_hWnd); }
    // A point in the caption of the small frame around a bar. It is of use only while the bar
    // floats or is open as a popup; for a docked bar the parent frame is the image frame itself.
    Spot title(UINT group) const {
        CRect place;
        bar(group).GetParentFrame()->GetWindowRect(place);
        return POINT{place.left + 25, place.top + 8};
    }
    // Separators appear as 0.
    std::vector<int> commands(UINT group) const {
        std::vector<int> result;
        for (int item = 0; item < bar(group).GetCount(); ++item)
            result.push_back(int(bar(group).GetItemID(item)));
        return result;
    }

    CImageView* view = nullptr;

private:
    void OnDestroy() {
        frame->SetActiveView(view, FALSE); // the other one doesn't go with the frame
        CWnd::OnDestroy();
    }
    // A prompt without text is kept as an empty string, so that clearing the line shows in the
    // list too.
    LRESULT OnPrompt(WPARAM, LPARAM text) {
        prompts.push_back(text ? reinterpret_cast<LPCWSTR>(text) : u"");
        return 0;
    }
    // The frame has filled in its own text before the request arrives here, and that is what gets
    // recorded. The buffer has room for 80 characters with the closing zero, so a host's text is
    // cut at 79.
    BOOL OnTip(UINT, NMHDR* header, LRESULT*) {
        auto* request = reinterpret_cast<NMTTDISPINFOW*>(header);
        tips.push_back(request->szText);
        if (!hostTip.IsEmpty())
            lstrcpynW(request->szText, hostTip, 80);
        return TRUE;
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(Control, CWnd)
ON_WM_DESTROY()
ON_MESSAGE(WM_SETMESSAGESTRING, &Control::OnPrompt)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXTW, 0, 0xFFFF, &Control::OnTip)
END_MESSAGE_MAP()

class ImageFrame : public testing::Test {
protected:
    ImageFrame() { // as after the first start
        // The library's own application object, since its profile is the one the bars are stored
        // in. Without the reset a test would begin with the bars where an earlier one left them.
        CWinApp* application = library.state()->m_pCurrentWinApp;
        application->WriteProfileInt(u"Lumeric.IVC\\ToolBars", u"Bars", 0);
        application->WriteProfileBinary(u"Lumeric.IVC", u"UserVisible", nullptr, 0);
    }

    LoadedLibrary library;
    Robot robot;
};

} // namespace

TEST_F(ImageFrame, GroupsBecomeBarsThatLieInEachOther) {
    Control control;
    const std::vector<int> main = control.commands(ID_IVC_GRP_MAIN);
    ASSERT_EQ(main.size(), 20u);
    EXPECT_EQ(main[2], 0);
    EXPECT_EQ(main[8], ID_IVC_GRP_DRW);
    EXPECT_EQ(control.commands(ID_IVC_GRP_DRW).size(), 4u);
    EXPECT_TRUE(control.commands(ID_IVC_GRP_UNDOREDO).empty()) << "no other group leads there";
    EXPECT_FALSE(control.bar(ID_IVC_GRP_UNDOREDO).IsVisible());
    UINT id, style;
    int image;
    // Button 3 is ID_IVC_SELECT. Two commands and a separator precede it, so its picture has index
    // 2 and not 3.
    control.bar(ID_IVC_GRP_MAIN).GetButtonInfo(3, id, style, image);
    EXPECT_EQ(image, 2) << "separators have no picture";
    // The bar counts as docked in another tool bar, not at an edge of the frame.
    EXPECT_EQ(control.bar(ID_IVC_GRP_DRW).m_pDockContext->m_uMRUDockID, firstBar);
    Robot::save(*robot.picture(), "imageframe");

    // Unknown commands are left out, also a group that holds nothing else.
    control.frame->SetToolGroup(ID_IVC_GRP_DRW, items({1, 2, ID_IVC_PRINT_RANGE}));
    control.frame->SetToolGroup(ID_IVC_GRP_MAIN,
                                items({separator, ID_IVC_GRP_DRW, 99, ID_IVC_PRINT, ID_IVC_GRP_ROTATE}));
    // The drawing group was left without a known command, so its button disappears from the main
    // bar along with 99. The separator before it stays, as 0.
    EXPECT_EQ(control.commands(ID_IVC_GRP_MAIN), (std::vector<int>{0, ID_IVC_PRINT, ID_IVC_GRP_ROTATE}));
    control.frame->SetToolGroup(7, items({ID_IVC_PRINT})); // no group
    // The other groups are reached through the main one, so emptying it empties and hides every
    // bar.
    control.frame->SetToolGroup(ID_IVC_GRP_MAIN, {});
    for (UINT group = ID_IVC_GRP_FIRST; group <= ID_IVC_GRP_LAST; ++group) {
        EXPECT_TRUE(control.commands(group).empty());
        EXPECT_FALSE(control.bar(group).IsVisible());
    }
}

TEST_F(ImageFrame, GroupsThatNameThemselvesEnd) {
    Control control([](CImageFrame& frame) {
        frame.SetToolGroup(ID_IVC_GRP_MAIN, items({ID_IVC_GRP_ZOOM, ID_IVC_GRP_MAIN, ID_IVC_PRINT}));
        frame.SetToolGroup(ID_IVC_GRP_ZOOM, items({ID_IVC_GRP_ZOOM, ID_IVC_ZOOMIN, ID_IVC_GRP_GOTO}));
        frame.SetToolGroup(ID_IVC_GRP_GOTO, items({ID_IVC_GOTO_NEXT_PAGE, ID_IVC_GRP_ZOOM, ID_IVC_GRP_MAIN}));
    });
    // A group that leads back to itself, directly or by way of others, is dropped at the point
    // where it would repeat. Main keeps zoom but not main, zoom keeps goto but not zoom, and goto
    // loses both groups that lead to it.
    EXPECT_EQ(control.commands(ID_IVC_GRP_MAIN), (std::vector<int>{ID_IVC_GRP_ZOOM, ID_IVC_PRINT}));
    EXPECT_EQ(control.commands(ID_IVC_GRP_ZOOM), (std::vector<int>{ID_IVC_ZOOMIN, ID_IVC_GRP_GOTO}));
    EXPECT_EQ(control.commands(ID_IVC_GRP_GOTO), std::vector<int>{ID_IVC_GOTO_NEXT_PAGE});

    // A popup in a popup: the command closes both.
    robot.next(Robot::Window, [&] {
        robot.next(Robot::Window,
                   [&] { robot.click(control.button(ID_IVC_GRP_GOTO, ID_IVC_GOTO_NEXT_PAGE)); });
        robot.click(control.button(ID_IVC_GRP_ZOOM, ID_IVC_GRP_GOTO));
    });
    // This click sets off the steps above from the outside in: the zoom popup opens, its action
    // clicks the goto button, and the action for that second popup chooses the command.
    robot.click(control.button(ID_IVC_GRP_MAIN, ID_IVC_GRP_ZOOM));
    EXPECT_EQ(control.worker.run, std::vector<UINT>{ID_IVC_GOTO_NEXT_PAGE});
    EXPECT_FALSE(control.bar(ID_IVC_GRP_ZOOM).IsWindowVisible());
}

TEST_F(ImageFrame, APersonWorksWithTheBars) {
    Control control;
    robot.next(Robot::Window, [&] {
        Robot::save(*robot.picture(), "imageframe-popup");
        robot.click(control.button(ID_IVC_GRP_DRW, ID_IVC_ZONE_DRW_TABLE));
    });
    robot.click(control.button(ID_IVC_GRP_MAIN, ID_IVC_GRP_DRW));
    robot.click(control.button(ID_IVC_GRP_MAIN, ID_IVC_ZOOMIN));
    // The click on the group's button only opens the popup and leaves no entry of its own.
    EXPECT_EQ(control.worker.run, (std::vector<UINT>{ID_IVC_ZONE_DRW_TABLE, ID_IVC_ZOOMIN}));

    // Dragging the popup by its title onto the image turns it into a floating bar that stays.
    robot.next(Robot::Window, [&] { robot.drag({control.title(ID_IVC_GRP_DRW), control.image()}); });
    robot.click(control.button(ID_IVC_GRP_MAIN, ID_IVC_GRP_DRW));
    ASSERT_TRUE(control.bar(ID_IVC_GRP_DRW).IsFloating());
    control.update();
    Robot::save(*robot.picture(), "imageframe-floating");

    // It goes and comes with the frame, and closing it only hides it.
    control.show(SW_HIDE);
    EXPECT_FALSE(control.bar(ID_IVC_GRP_DRW).IsWindowVisible());
    control.show();
    EXPECT_TRUE(control.bar(ID_IVC_GRP_DRW).IsWindowVisible());
    control.bar(ID_IVC_GRP_DRW).GetParentFrame()->SendMessage(WM_CLOSE);
    EXPECT_FALSE(control.bar(ID_IVC_GRP_DRW).IsVisible());
    // The group's command, which opened a popup before, brings back the floating bar once it was
    // closed.
    control.frame->SendMessage(WM_COMMAND, ID_IVC_GRP_DRW);
    EXPECT_TRUE(control.bar(ID_IVC_GRP_DRW).IsWindowVisible());
}

TEST_F(ImageFrame, TheBarsComeBackWhereTheyWere) {
    CRect floated;
    {
        Control control;
        robot.next(Robot::Window, [&] { robot.drag({control.title(ID_IVC_GRP_DRW), control.image()}); });
        robot.click(control.button(ID_IVC_GRP_MAIN, ID_IVC_GRP_DRW));
        // Read while the window still exists, to be compared with the place after the restart.
        control.bar(ID_IVC_GRP_DRW).GetParentFrame()->GetWindowRect(floated);
        control.frame->DockControlBar(&control.bar(ID_IVC_GRP_MAIN), AFX_IDW_DOCKBAR_TOP);
        control.bar(ID_IVC_GRP_ROTATE).ShowBar(FALSE);
    }
    {
        // The first Control is gone and has stored its bars; this one starts from what it left.
        Control control;
        ASSERT_TRUE(control.bar(ID_IVC_GRP_DRW).IsFloating());
        EXPECT_TRUE(control.bar(ID_IVC_GRP_DRW).IsWindowVisible());
        CRect place;
        control.bar(ID_IVC_GRP_DRW).GetParentFrame()->GetWindowRect(place);
        EXPECT_EQ(place, floated);
        EXPECT_EQ(control.bar(ID_IVC_GRP_MAIN).m_dwStyle & CBRS_ALIGN_ANY, CBRS_ALIGN_TOP);
        EXPECT_FALSE(control.bar(ID_IVC_GRP_ROTATE).IsVisible());

        // Changing the button size must neither dock a floating bar nor bring back a hidden one.
        control.frame->SetLargeButton(true);
        EXPECT_TRUE(control.bar(ID_IVC_GRP_DRW).IsFloating());
        EXPECT_FALSE(control.bar(ID_IVC_GRP_ROTATE).IsVisible());
        CRect button;
        control.bar(ID_IVC_GRP_MAIN).GetItemRect(0, button);
        EXPECT_EQ(button.Height(), 30);
        control.update();
        robot.idle();
        Robot::save(*robot.picture(), "imageframe-large");

        // Bars that the host takes away are no choice of the person.
        control.frame->EnableToolbar(FALSE);
        for (UINT group = ID_IVC_GRP_FIRST; group <= ID_IVC_GRP_LAST; ++group)
            EXPECT_FALSE(control.bar(group).IsVisible());
    }
    Control control([](CImageFrame& frame) { frame.EnableToolbar(FALSE); });
    EXPECT_FALSE(control.bar(ID_IVC_GRP_MAIN).IsVisible());
    EXPECT_FALSE(control.bar(ID_IVC_GRP_DRW).IsWindowVisible());
    // Switching the bars on shows each of these groups, even the rotate bar that was hidden in the
    // first run. The undo group stays away, because no other group leads to it and it has no
    // buttons.
    control.frame->EnableToolbar(TRUE);
    for (const UINT group : {ID_IVC_GRP_MAIN, ID_IVC_GRP_DRW, ID_IVC_GRP_ROTATE})
        EXPECT_TRUE(control.bar(group).IsVisible());
    EXPECT_FALSE(control.bar(ID_IVC_GRP_UNDOREDO).IsVisible());
}

TEST_F(ImageFrame, FloatingBarsWaitWhileTheHostWantsNone) {
    {
        Control control;
        control.bar(ID_IVC_GRP_DRW).FloatControlBar({200, 200}, CBRS_ALIGN_TOP);
        // Floating alone isn't relied on to make the bar visible, so it is shown explicitly.
        control.bar(ID_IVC_GRP_DRW).ShowBar(TRUE);
        ASSERT_TRUE(control.bar(ID_IVC_GRP_DRW).IsWindowVisible());
    }
    {
        Control control([](CImageFrame& frame) { frame.EnableToolbar(FALSE); });
        EXPECT_FALSE(control.bar(ID_IVC_GRP_DRW).IsWindowVisible());
        // Hiding and showing the frame brings floating bars back, but not while the host has
        // switched them off.
        control.show(SW_HIDE);
        control.show();
        EXPECT_FALSE(control.bar(ID_IVC_GRP_DRW).IsWindowVisible());
    }
    {
        Control control;
        // The run without tool bars has not overwritten the wish to see this one.
        EXPECT_TRUE(control.bar(ID_IVC_GRP_DRW).IsWindowVisible());
        control.frame->EnableToolbar(FALSE);
        control.show(SW_HIDE);
        control.frame->EnableToolbar(TRUE);
        // Switched on again while the frame is hidden, the bar has to wait for the frame.
        EXPECT_FALSE(control.bar(ID_IVC_GRP_DRW).IsWindowVisible()) << "without its frame";
    }
    // The last run ended with the bar off the screen because its frame was hidden. That doesn't
    // count as closing it, so it returns. The temporary Control lives until the whole expression
    // is evaluated.
    EXPECT_TRUE(Control().bar(ID_IVC_GRP_DRW).IsWindowVisible());
}

TEST_F(ImageFrame, TheListOfFloatingBarsIsReadWithCare) {
    BYTE stored[] = {0, 0, 0, 0, 0x82, 0xE8, 0, 0, 5, 0, 0, 0, 1, 2, 3}; // nothing, a bar, no bar, a rest
    CWinApp* application = library.state()->m_pCurrentWinApp;
    {
        Control control([](CImageFrame&) {});
        control.bar(ID_IVC_GRP_DRW).FloatControlBar({200, 200}, CBRS_ALIGN_TOP);
        control.frame->OnBarCheck(firstBar + 2);
    }
    // Only after the block above has ended, because a Control writes its own list when it is
    // destroyed and would replace this one.
    application->WriteProfileBinary(u"Lumeric.IVC", u"UserVisible", stored, sizeof stored);
    Control control;
    EXPECT_TRUE(control.bar(ID_IVC_GRP_DRW).IsWindowVisible());
    // Destroyed early to have the list written before it is read back; the destructor then finds
    // no window and does nothing more.
    control.DestroyWindow();

    BYTE* data = nullptr;
    UINT size = 0;
    ASSERT_TRUE(application->GetProfileBinary(u"Lumeric.IVC", u"UserVisible", &data, &size));
    // Only the entry of the bar that was found and shown is written again; the others are gone.
    EXPECT_EQ(std::vector<BYTE>(data, data + size), (std::vector<BYTE>{0x82, 0xE8, 0, 0}));
    // GetProfileBinary allocates the data with new[] and leaves it to the caller.
    delete[] data;
}

TEST_F(ImageFrame, MenusAndBarsHaveTheirOwnStates) {
    Control control;
    control.frame->SetToolGroup(ID_IVC_GRP_MAIN, {{ID_IVC_PRINT, FALSE}, {ID_IVC_ZOOMIN, TRUE}});
    control.worker.refused = {ID_IVC_UNDO};
    control.update();
    CIVCToolBar& bar = control.bar(ID_IVC_GRP_MAIN);
    // The worker would allow printing, but what the host set for the group decides.
    EXPECT_TRUE(bar.GetButtonStyle(0) & TBBS_DISABLED);
    EXPECT_FALSE(bar.GetButtonStyle(1) & TBBS_DISABLED);
    // A command that is disabled in the bar is stopped even when it is sent directly, without a
    // button.
    control.frame->SendMessage(WM_COMMAND, ID_IVC_PRINT); // as the host's program does
    EXPECT_TRUE(control.worker.run.empty());

    // In the menu the command can be chosen, and then it is carried out.
    robot.next(Robot::Menu, [&](Seen menu) {
        Robot::save(*robot.picture(), "imageframe-menu");
        // Four rows come from the menu group set in Control; the frame adds the last line and the
        // tool bars.
        EXPECT_EQ(menu.rows().size(), 6u); // zoom, line, undo, print, line, tool bars
        robot.click(menu.row(u"Print..."));
    });
    control.openMenu();
    // Lets the chosen command arrive before the list is checked.
    robot.idle();
    EXPECT_EQ(control.worker.run, std::vector<UINT>{ID_IVC_PRINT});
    // Being allowed in the menu counts only for a choice made there. The same command sent
    // directly is stopped again, so the list keeps its one entry.
    control.frame->SendMessage(WM_COMMAND, ID_IVC_PRINT);
    EXPECT_EQ(control.worker.run.size(), 1u);

    // The reverse, and back again.
    control.setMenu(ID_IVC_GRP_MAIN, {{ID_IVC_ZOOMIN, FALSE}});
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(MF_STRING, ID_IVC_ZOOMIN, u"In");
    menu.AppendMenu(MF_STRING, ID_IVC_PRINT, u"Print");
    // This is the message that makes a frame update a menu before it opens, so the states can be
    // read without showing one.
    control.frame->SendMessage(WM_INITMENUPOPUP, WPARAM(menu.m_hMenu));
    EXPECT_TRUE(menu.GetMenuState(ID_IVC_ZOOMIN, MF_BYCOMMAND) & MF_GRAYED);
    // Disabled in the bar but not in the menu group, so it isn't grey here; zooming in is the
    // other way round.
    EXPECT_FALSE(menu.GetMenuState(ID_IVC_PRINT, MF_BYCOMMAND) & MF_GRAYED);
    // Sent directly, so the bar's setting applies, and there the command is allowed.
    control.frame->SendMessage(WM_COMMAND, ID_IVC_ZOOMIN);
    EXPECT_EQ(control.worker.run.back(), UINT(ID_IVC_ZOOMIN));
}

TEST_F(ImageFrame, TheMenuShowsAndHidesToolBars) {
    Control control;
    const auto choose = [&](LPCWSTR name) {
        robot.next(Robot::Menu, [&](Seen menu) {
            robot.click(menu.row(u"Toolbars"));
            // The submenu has just opened and is the frontmost window. Its rows are checked at
            // each choice, so hidden bars must stay listed, and the undo group must stay out even
            // after it is given a command below.
            Seen bars = robot.windows().front();
            EXPECT_EQ(bars.rows(), (std::vector<std::u16string>{u"Image Tools", u"Draw Zones", u"Rotate",
                                                                u"Table Lines"}));
            Robot::save(*robot.picture(), "imageframe-bars");
            robot.click(bars.row(name));
        });
        control.openMenu();
        robot.idle();
    };
    choose(u"Rotate");
    control.frame->SetToolGroup(ID_IVC_GRP_UNDOREDO, {{ID_IVC_UNDO, FALSE}}); // makes all buttons anew
    EXPECT_FALSE(control.bar(ID_IVC_GRP_ROTATE).IsVisible());
    choose(u"Rotate");
    EXPECT_TRUE(control.bar(ID_IVC_GRP_ROTATE).IsVisible());
    choose(u"Image Tools");
    EXPECT_FALSE(control.bar(ID_IVC_GRP_MAIN).IsVisible());
    // The rotate bar is reached through the main one. While that is hidden it can't be shown, and
    // it returns together with it.
    EXPECT_FALSE(control.bar(ID_IVC_GRP_ROTATE).CanShowBar());
    choose(u"Image Tools");
    EXPECT_TRUE(control.bar(ID_IVC_GRP_ROTATE).IsVisible());
}

TEST_F(ImageFrame, TipsAndPromptsReachTheHost) {
    Control control;
    const auto tipOf = [&](UINT command) {
        control.tips.clear();
        // Leaving the bar for three seconds lets the old tip go, so that each call sees a tip that
        // was asked for anew.
        robot.move(control.image());
        robot.pass(3000);
        robot.move(control.button(ID_IVC_GRP_MAIN, command));
        robot.pass(1000);
        return robot.tip();
    };
    EXPECT_EQ(tipOf(ID_IVC_SELECT), u"Select Zones");
    // One showing asks the host once, with the standard text already in place.
    EXPECT_EQ(control.tips, std::vector<std::u16string>{u"Select Zones"});
    EXPECT_EQ(control.prompts.back(), u"Selects, moves and reshapes zones");
    EXPECT_EQ(tipOf(ID_IVC_GRP_DRW), u"Draw Zones");
    control.hostTip = u"From the host";
    EXPECT_EQ(tipOf(ID_IVC_ZOOMIN), u"From the host");

    // The host's own tips don't come to it; what is too long is cut.
    control.frame->SetTooltips({{ID_IVC_ZOOMIN, u"Closer"},
                                {ID_IVC_ZOOMIN, u"Nearer"},
                                {ID_IVC_GRP_DRW, u"No command"},
                                {ID_IVC_SELECT, CString(u'x', 200)}});
    // Of two texts for the same command the later one counts.
    EXPECT_EQ(tipOf(ID_IVC_ZOOMIN), u"Nearer");
    // The host was not asked, so its list stays empty and hostTip, which is still set, has no
    // effect.
    EXPECT_TRUE(control.tips.empty());
    // From 200 characters 79 remain, as the buffer of 80 also holds the closing zero.
    EXPECT_EQ(tipOf(ID_IVC_SELECT), std::u16string(79, u'x'));
    // An empty list takes back all texts of the host, and the standard ones show again once
    // hostTip is empty too.
    control.frame->SetTooltips({});
    control.hostTip.Empty();
    EXPECT_EQ(tipOf(ID_IVC_ZOOMIN), u"Zoom In");
}

TEST_F(ImageFrame, HelpBelongsToCommands) {
    Control control;
    // A command without a topic gives -1, as do 0 and -1, which are no commands.
    for (const auto& [id, topic] : {std::pair(ID_IVC_UNDO, 484),
                                    {ID_IVC_REDO, 483},
                                    {ID_IVC_IMAGE, 439},
                                    {ID_IVC_SPB, 440},
                                    {ID_IVC_ZONE_DRW_HORIZONTALTEXT, -1},
                                    {0, -1},
                                    {-1, -1}})
        EXPECT_EQ(control.frame->GetHelpID(id), topic) << id;
    const CIVCToolBar& bar = control.bar(ID_IVC_GRP_MAIN);
    CRect place;
    bar.GetItemRect(0, place);
    const auto helpAt = [&](CPoint point) {
        return bar.SendMessage(WM_HELPHITTEST, 0, MAKELPARAM(uint64_t(point.x), uint64_t(point.y)));
    };
    // The first button is ID_IVC_SPB, so the bar gives the same topic as the frame does in the
    // table above.
    EXPECT_EQ(helpAt(place.CenterPoint()), 440);
    // Five pixels above the bar there is no button. The negative coordinate travels in 16 bits and
    // has to be read back with its sign.
    EXPECT_EQ(helpAt({place.left, -5}), -1);
}

TEST_F(ImageFrame, EveryCommandHasTextsAndPicturesInBothLanguages) {
    for (const LPCWSTR file : {u"LmResEng.dll", u"LmResGer.dll"}) {
        const HMODULE module = LoadLibraryW(file);
        CMenu menu;
        menu.Attach(LoadMenuW(module, MAKEINTRESOURCE(IDR_IVC_CONTEXTMENU)));
        for (const CImageCommand& command : GetImageCommands()) {
            if (command.nID == separator)
                continue;
            CString text;
            ASSERT_TRUE(text.LoadString(module, command.nID)) << command.nID;
            // The string holds the prompt, a line break and then the tip. A position above 0 means
            // that there is a break and that the prompt before it isn't empty.
            EXPECT_GT(text.Find(u"\n"), 0) << command.nID;
            // The main group is the context menu itself and so has no row in it. For the others a
            // length of 0 means that the row or its text is missing.
            if (command.nID != ID_IVC_GRP_MAIN)
                EXPECT_TRUE(menu.GetMenuString(command.nID, text, MF_BYCOMMAND)) << command.nID;
            // Commands with nImage 0 have no picture. For the others the large picture has the
            // next resource number: with nImage 300, 300 would be 16 pixels wide and 301 would be
            // 24.
            for (UINT large = 0; command.nImage && large < 2; ++large) {
                const HBITMAP picture = LoadBitmapW(module, MAKEINTRESOURCE(int(command.nImage + large)));
                // Starts as zeros, so a bitmap that couldn't be loaded shows up as width 0 and
                // fails the check.
                BITMAP size{};
                GetObjectW(picture, sizeof size, &size);
                EXPECT_EQ(size.bmWidth, large ? 24 : 16) << command.nID;
                DeleteObject(picture);
            }
        }
        menu.DestroyMenu();
        FreeLibrary(module);
    }
}
