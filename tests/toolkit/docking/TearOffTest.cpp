// Tool bars that open from buttons of others: as popups, torn off, and back in their place.
#include "platform/mfc/App.h"
#include "platform/robot/Robot.h"
#include "platform/user/System.h"
#include "toolkit/docking/TearOffFrame.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

constexpr UINT mainBar = 0xE880, drawBar = 0xE881;
enum { Select = 3101, Print, Text, Table, Picture, ZoomIn, ZoomOut }; // in the order of their pictures

class Frame : public CTearOffFrameWnd {
public:
    CTearOffToolBar main, draw, zoom;
    CWnd pane;
    std::vector<UINT> run;
    UINT drawing = 0; // the tool in use

    Frame() {
        CFrameWnd::Create(nullptr, u"Tools", WS_POPUP | WS_VISIBLE, CRect(100, 100, 600, 450));
        pane.Create(nullptr, nullptr, WS_VISIBLE | WS_BORDER, CRect(), this, AFX_IDW_PANE_FIRST);
        EnableDocking(CBRS_ALIGN_ANY);
        // The bars get consecutive identifiers, so draw has drawBar, by which the tests find its
        // button on the main bar.
        UINT id = mainBar;
        for (CTearOffToolBar* bar : {&main, &draw, &zoom}) {
            bar->CreateEx(this, TBSTYLE_FLAT, WS_VISIBLE | CBRS_ALIGN_TOP | CBRS_GRIPPER, CRect(), id++);
            bar->SetWindowText(bar == &draw ? u"Draw" : bar == &zoom ? u"Zoom" : u"Main");
            bar->EnableDocking(CBRS_ALIGN_ANY);
            DockControlBar(bar);
        }
        fill(draw, {Text, Table, Picture});
        fill(zoom, {ZoomIn, ZoomOut});
        fill(main, {Select, Print});
        // The positions count the buttons already there. Select and Print become Select, Draw,
        // Print, and then zoom goes to the end at 3. The main bar has to be filled before this.
        main.DockControlBar(&draw, 1);
        main.DockControlBar(&zoom, 3);
        update();
    }
    ~Frame() override { DestroyWindow(); }
    // CFrameWnd deletes itself here. These frames live on the stack or in a unique_ptr, so that
    // must not happen.
    void PostNcDestroy() override {}

    static void fill(CTearOffToolBar& bar, std::initializer_list<int> commands) {
        int image = 0;
        for (const int command : commands) {
            // Two resources for each command, in the order of the enum: Select has 10 and 11, Text
            // has 14 and 15, ZoomOut has 22 and 23.
            const int picture = 10 + 2 * (command - Select);
            EXPECT_TRUE(bar.AddBitmap(AfxGetResourceHandle(), MAKEINTRESOURCE(picture),
                                      MAKEINTRESOURCE(picture + 1)));
            TBBUTTON button{image++, command, TBSTATE_ENABLED, TBSTYLE_BUTTON, {}, 0, -1};
            bar.SendMessage(TB_ADDBUTTONSW, 1, reinterpret_cast<LPARAM>(&button));
        }
    }
    void update() {
        // MFC sends this when its message loop is idle. Sent by hand, it brings the checks up to
        // date at once, and the layout follows.
        for (CTearOffToolBar* bar : {&main, &draw, &zoom})
            bar->SendMessage(WM_IDLEUPDATECMDUI, TRUE);
        RecalcLayout();
    }
    // A point in the title of the floating frame, a little in from its corner, where a drag or
    // double click takes hold.
    Spot title(const CTearOffToolBar& bar) const {
        CRect place;
        bar.GetParentFrame()->GetWindowRect(place);
        return POINT{place.left + 25, place.top + 8};
    }
    Spot middle() const { return Spot(pane.m_hWnd); }

private:
    void OnRun(UINT id) {
        run.push_back(id);
        // Relies on the order of the enum: Text, Table and Picture are tools that stay on, while
        // the other commands leave the tool as it is.
        if (id >= Text && id <= Picture)
            drawing = id;
    }
    void OnUpdate(CCmdUI* item) { item->SetCheck(item->m_nID == drawing); }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(Frame, CTearOffFrameWnd)
ON_COMMAND_RANGE(Select, ZoomOut, &Frame::OnRun)
ON_UPDATE_COMMAND_UI_RANGE(Select, ZoomOut, &Frame::OnUpdate)
END_MESSAGE_MAP()

class TearOff : public testing::Test {
protected:
    TearOff() {
        // Has to come before a Frame is built, because filling the bars loads their pictures from
        // this library.
        AfxSetResourceHandle(LoadLibraryW(u"docking.res.dll"));
        application.SetRegistryKey(u"Tests");
    }
    Robot robot;
    CWinApp application;

    static bool popped(const CTearOffToolBar& bar) { return bar.IsFloating() && bar.IsWindowVisible(); }
};

} // namespace

TEST_F(TearOff, AButtonOpensItsBarAndTheChosenCommandRuns) {
    Frame frame;
    EXPECT_EQ(frame.main.GetCount(), 4);
    EXPECT_FALSE(frame.draw.IsWindowVisible());
    // IsVisible also counts a bar that is present as a button on another, while IsWindowVisible
    // asks for its own window.
    EXPECT_TRUE(frame.draw.IsVisible());

    // Queued before the click on the button, as the popup is dealt with while it is open. By the
    // time the click returns, the command has run and the popup is gone.
    robot.next(Robot::Window, [&] {
        EXPECT_TRUE(popped(frame.draw));
        EXPECT_EQ(Seen(*frame.draw.GetParentFrame()).text(), u"Draw");
        Robot::save(*robot.picture(), "tearoff-popup");
        robot.click(Seen(frame.draw).button(Table));
    });
    robot.click(Seen(frame.main).button(drawBar));
    EXPECT_EQ(frame.run, std::vector<UINT>{Table});
    EXPECT_FALSE(frame.draw.IsWindowVisible());

    // The button shows that one of its commands is on.
    frame.update();
    // Button 1 is draw and 3 is zoom. Table belongs to draw, so only the first is checked.
    EXPECT_TRUE(frame.main.GetButtonStyle(1) & TBBS_CHECKED);
    EXPECT_FALSE(frame.main.GetButtonStyle(3) & TBBS_CHECKED);
    Robot::save(*robot.picture(), "tearoff-chosen");
}

TEST_F(TearOff, APopupClosesWithoutACommand) {
    Frame frame;
    const Spot button = Seen(frame.main).button(drawBar);
    const std::function<void()> ways[] = {
        [&] { robot.key(VK_ESCAPE); },
        [&] { robot.click(frame.middle()); },
        [&] { robot.click(button); }, // a second time
        [&] { SendMessageW(*frame.draw.GetParentFrame(), WM_CLOSE, 0, 0); },
    };
    for (const auto& close : ways) {
        robot.next(Robot::Window, close);
        robot.click(button);
        // A second is longer than the usual double-click time of 500 ms, so the click of the next
        // round counts as a new one.
        robot.pass(1000);
        EXPECT_FALSE(frame.draw.IsFloating());
        EXPECT_TRUE(frame.draw.IsVisible()) << "its button is still there";
    }
    EXPECT_TRUE(frame.run.empty());

    // A press on another command of the main bar closes it and counts.
    robot.next(Robot::Window, [&] { robot.click(Seen(frame.main).button(Print)); });
    robot.click(button);
    EXPECT_EQ(frame.run, std::vector<UINT>{Print});
}

TEST_F(TearOff, TornOffItStaysUntilItIsBroughtBack) {
    Frame frame;
    const Spot button = Seen(frame.main).button(drawBar);
    // Dragging the popup by its title while it is open turns it into a floating bar.
    robot.next(Robot::Window, [&] { robot.drag({frame.title(frame.draw), frame.middle()}); });
    robot.click(button);
    ASSERT_TRUE(popped(frame.draw));
    Robot::save(*robot.picture(), "tearoff-floating");
    robot.click(Seen(frame.draw).button(Text));
    EXPECT_EQ(frame.run, std::vector<UINT>{Text});
    // Unlike a popup, the torn-off bar stays open after a command.
    EXPECT_TRUE(popped(frame.draw));

    robot.click(button); // now it hides and shows the bar where it is
    EXPECT_FALSE(frame.draw.IsVisible());
    robot.pass(1000);
    robot.click(button);
    EXPECT_TRUE(popped(frame.draw));

    // The drag goes by way of the middle of the pane and ends on the main bar, where the bar
    // becomes a button again.
    robot.drag({frame.title(frame.draw), frame.middle(), Spot(frame.main)}); // back onto the bar
    EXPECT_FALSE(frame.draw.IsFloating());
    EXPECT_FALSE(frame.draw.IsWindowVisible());

    robot.next(Robot::Window, [&] { robot.drag({frame.title(frame.draw), frame.middle()}); });
    robot.click(button);
    robot.pass(1000);
    // The other way back: a double click on the title, after a pause that keeps it apart from the
    // drag.
    robot.doubleClick(frame.title(frame.draw));
    EXPECT_FALSE(frame.draw.IsFloating());
}

TEST_F(TearOff, HidingABarHidesItsButton) {
    Frame frame;
    const int wide = Seen(frame.main).size().cx;
    frame.draw.ShowBar(FALSE);
    EXPECT_FALSE(frame.draw.IsVisible());
    EXPECT_LT(Seen(frame.main).size().cx, wide);
    frame.main.ShowBar(FALSE);
    EXPECT_FALSE(frame.zoom.IsVisible());
    // While the main bar is hidden there is nowhere to show the button, so draw can't be shown
    // either.
    EXPECT_FALSE(frame.draw.CanShowBar());
    frame.main.ShowBar(TRUE);
    EXPECT_TRUE(frame.zoom.IsVisible());
    // The main bar's return shows zoom, which was hidden only along with it. Draw had been hidden
    // by itself and stays so until ShowBar.
    EXPECT_FALSE(frame.draw.IsVisible());
    frame.draw.ShowBar(TRUE);
    EXPECT_EQ(Seen(frame.main).size().cx, wide);

    frame.draw.UndockControlBar();
    // Of the four buttons three remain; an undocked bar has no button and isn't shown.
    EXPECT_EQ(frame.main.GetCount(), 3);
    EXPECT_FALSE(frame.draw.IsVisible());
}

// Three frames follow one another under one name. The first saves draw floating, the second checks
// that and saves it docked again, and the third starts from the opposite of what it loads.
TEST_F(TearOff, ASavedStateBringsEachBackToItsPlace) {
    const LPCWSTR name = u"Tools\\Bars";
    CRect floated;
    {
        Frame frame;
        frame.draw.FloatControlBar({300, 250}, CBRS_ALIGN_TOP);
        frame.draw.ShowBar(TRUE);
        frame.draw.GetParentFrame()->GetWindowRect(floated);
        frame.zoom.ShowBar(FALSE);
        frame.DockControlBar(&frame.main, AFX_IDW_DOCKBAR_LEFT);
        frame.SaveBarState(name);
    }
    {
        Frame frame;
        frame.LoadBarState(name);
        ASSERT_TRUE(popped(frame.draw));
        CRect place;
        frame.draw.GetParentFrame()->GetWindowRect(place);
        EXPECT_EQ(place, floated);
        EXPECT_FALSE(frame.zoom.IsVisible());
        // Zoom was saved as hidden, but its main bar is visible, so it may be shown again.
        EXPECT_TRUE(frame.zoom.CanShowBar());
        EXPECT_EQ(frame.main.m_dwStyle & CBRS_ALIGN_ANY, CBRS_ALIGN_LEFT);

        frame.main.DockControlBar(&frame.draw, CRect());
        frame.SaveBarState(name);
    }
    Frame frame;
    // Floated first, so that loading has to bring the bar back and can't pass by doing nothing.
    frame.draw.FloatControlBar({10, 10}, CBRS_ALIGN_TOP);
    frame.LoadBarState(name);
    EXPECT_FALSE(frame.draw.IsFloating());
    EXPECT_TRUE(frame.draw.IsVisible());
}

TEST_F(TearOff, TheButtonMayGoWhileItsPopupIsOpen) {
    Frame frame;
    // Takes the button away and puts it back in first place while the click that opened the popup
    // is still being handled.
    robot.next(Robot::Window, [&] {
        frame.draw.UndockControlBar();
        frame.main.DockControlBar(&frame.draw, 0);
    });
    robot.click(Seen(frame.main).button(drawBar));
    EXPECT_FALSE(frame.draw.IsFloating());
    EXPECT_TRUE(frame.draw.IsVisible());
}

TEST_F(TearOff, TheFrameMayEndWhileAPopupIsOpen) {
    // On the heap, so that the frame can be destroyed from within its own popup. After the click
    // nothing may touch it but the check for null.
    auto frame = std::make_unique<Frame>();
    robot.next(Robot::Window, [&] { frame.reset(); });
    robot.click(Seen(frame->main).button(drawBar));
    EXPECT_EQ(frame, nullptr);
}

TEST_F(TearOff, LargeButtonsHaveLargePictures) {
    Frame frame;
    // The old pictures and buttons go first, since fill numbers its pictures from 0 and the new
    // ones have another size.
    frame.draw.DeleteBitmaps();
    // Deletes the first button until the message returns 0, which means that none is left.
    while (frame.draw.SendMessage(TB_DELETEBUTTON, 0))
        ;
    frame.draw.SetLargeButtons(TRUE);
    Frame::fill(frame.draw, {Text, Table});
    CRect place;
    frame.draw.GetItemRect(0, place);
    // The width is that of the picture and 7 more: 24 + 7 = 31.
    EXPECT_EQ(place.Size(), CSize(31, 30));
    int width = 0, height = 0;
    ImageList_GetIconSize(frame.draw.GetPictures(), &width, &height);
    EXPECT_EQ(width, 24);
}
