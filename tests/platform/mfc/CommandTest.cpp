// Every way on which a command or notification can come: the ones without a control ask for the command's
// state first, and each handler runs exactly once.
#include "tests/platform/mfc/Desk.h"

#include "platform/mfc/Controls.h"
#include "platform/mfc/Frame.h"
#include "platform/mfc/View.h"
#include "platform/robot/Robot.h"
#include "platform/user/Accelerator.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

enum { Allowed = 1001, Forbidden = 1002, Push = 2001 };

class Desk : public CWnd {
public:
    Desk() {
        CreateEx(0, nullptr, u"Desk", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 100, 400, 300, nullptr, nullptr);
    }
    Log log;

private:
    void OnRun(UINT id) { log.push_back("run " + std::to_string(id)); }
    void OnAllow(CCmdUI* item) {
        log.push_back("ask " + std::to_string(item->m_nID));
        // Only Forbidden is disabled. A command that asks first therefore logs "ask 1002" and no
        // run.
        item->Enable(item->m_nID != Forbidden);
    }
    void OnPush() { log.push_back("push"); }
    void OnNotified(NMHDR*, LRESULT* result) {
        log.push_back("notified");
        *result = 5;
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(Desk, CWnd)
ON_COMMAND_RANGE(Allowed, Forbidden, &Desk::OnRun)
ON_UPDATE_COMMAND_UI_RANGE(Allowed, Forbidden, &Desk::OnAllow)
ON_BN_CLICKED(Push, &Desk::OnPush)
ON_NOTIFY(NM_CLICK, Push, &Desk::OnNotified)
END_MESSAGE_MAP()

// Handles its own notifications; the second kind leaves them to the parent as well.
class Button : public CButton {
public:
    Log log;
    // Decides what the two handlers below return: TRUE ends the notification at the button, FALSE
    // lets the parent handle it as well.
    bool alsoParent = false;

private:
    BOOL OnClicked() {
        log.push_back("own click");
        return !alsoParent;
    }
    BOOL OnNotified(NMHDR*, LRESULT* result) {
        log.push_back("own notified");
        *result = 7;
        return !alsoParent;
    }
    // Runs only if the button receives its own click as an unreflected command, which a framework
    // parent doesn't send.
    void OnPlain() { log.push_back("plain"); }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(Button, CButton)
ON_CONTROL_REFLECT_EX(BN_CLICKED, &Button::OnClicked)
ON_NOTIFY_REFLECT_EX(NM_CLICK, &Button::OnNotified)
ON_BN_CLICKED(Push, &Button::OnPlain)
END_MESSAGE_MAP()

LRESULT notify(HWND parent, HWND control) {
    NMHDR header{control, UINT_PTR(GetDlgCtrlID(control)), NM_CLICK};
    // The call returns after the handlers have run, so the header may live on the stack.
    return SendMessageW(parent, WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
}

} // namespace

TEST(Commands, WithoutAControlTheStateDecides) {
    Robot robot;
    Desk desk;
    const ACCEL keys[] = {{FVIRTKEY, VK_F5, Allowed}, {FVIRTKEY, VK_F6, Forbidden}};
    const HACCEL table = CreateAcceleratorTableW(keys, 2);
    // Each key message is offered to the accelerator table first; true means that it was turned
    // into a command and goes no further.
    robot.translate = [&](MSG& message) { return TranslateAcceleratorW(desk, table, &message) != 0; };
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(MF_STRING, Allowed, u"Allowed");
    menu.AppendMenu(MF_STRING, Forbidden, u"Forbidden");

    const auto choose = [&](const char16_t* text) {
        // The click is queued beforehand, because TrackPopupMenu runs its own message loop until
        // the menu closes.
        robot.next(Robot::Menu, [&, text](Seen popup) { robot.click(popup.row(text)); });
        menu.TrackPopupMenu(0, 150, 150, &desk);
        // The menu posts its command instead of sending it, so the queue has to be emptied before
        // the log is read.
        robot.idle();
    };
    // The last way puts 9 into the upper half of wParam, where controls have their notification
    // code. With lParam 0 the message still has no control, so the state is asked all the same.
    const struct {
        const char* way;
        std::function<void()> allowed, forbidden;
    } ways[] = {
        {"menu", [&] { choose(u"Allowed"); }, [&] { choose(u"Forbidden"); }},
        {"accelerator", [&] { robot.key(VK_F5); }, [&] { robot.key(VK_F6); }},
        {"host", [&] { desk.SendMessage(WM_COMMAND, Allowed); },
         [&] { desk.SendMessage(WM_COMMAND, Forbidden); }},
        {"host, with a code", [&] { desk.SendMessage(WM_COMMAND, MAKEWPARAM(Allowed, 9)); },
         [&] { desk.SendMessage(WM_COMMAND, MAKEWPARAM(Forbidden, 9)); }},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.way);
        way.allowed();
        EXPECT_EQ(take(desk.log), (Log{"ask 1001", "run 1001"}));
        way.forbidden();
        // The state says no, and the handler isn't reached.
        EXPECT_EQ(take(desk.log), (Log{"ask 1002"}));
    }
    DestroyAcceleratorTable(table);
}

TEST(Commands, FromAControlNothingIsAsked) {
    Robot robot;
    Desk desk;
    CButton button;
    // The button deliberately bears the identifier of the disabled command: its click runs the
    // handler without a question.
    button.Create(u"Run", WS_CHILD | WS_VISIBLE, CRect(10, 10, 90, 35), &desk, Forbidden);
    robot.click(button.m_hWnd);
    EXPECT_EQ(take(desk.log), (Log{"run 1002"}));

    // The second parameter needs not be a window: hosts put pairs of numbers there.
    desk.SendMessage(WM_COMMAND, Forbidden, MAKELPARAM(3, 7));
    // MAKELPARAM(3, 7) is 0x70003: not zero, so the message counts as coming from a control,
    // although no such window need exist.
    EXPECT_EQ(take(desk.log), (Log{"run 1002"}));
}

TEST(Commands, AFrameworkParentReflectsOnce) {
    Robot robot;
    Desk desk;
    Button button;
    button.Create(u"Push", WS_CHILD | WS_VISIBLE, CRect(10, 10, 90, 35), &desk, Push);
    for (const bool alsoParent : {false, true}) {
        SCOPED_TRACE(alsoParent);
        button.alsoParent = alsoParent;
        button.log.clear();
        robot.click(button.m_hWnd);
        EXPECT_EQ(take(button.log), Log{"own click"});
        // The parent's handler runs only when the button's own handler returned FALSE.
        EXPECT_EQ(take(desk.log), alsoParent ? Log{"push"} : Log{});

        // Both handlers set a result. When the parent handles the notification too, its 5 replaces
        // the button's 7.
        EXPECT_EQ(notify(desk, button), alsoParent ? 5 : 7);
        EXPECT_EQ(take(button.log), Log{"own notified"});
        EXPECT_EQ(take(desk.log), alsoParent ? Log{"notified"} : Log{});
    }
    // A control without a brush of its own gets the system's.
    const CClientDC context(&button);
    EXPECT_NE(desk.SendMessage(WM_CTLCOLORSTATIC, WPARAM(context.m_hDC), LPARAM(button.m_hWnd)), 0);
}

// A parent of the other class library sends a plain copy as well as the reflected message.
TEST(Commands, AForeignParentReflectsOnce) {
    Robot robot;
    // Sends the control the message twice, first unchanged and then with WM_REFLECT_BASE added,
    // and returns the answer to the second. Messages without a control go to the default
    // procedure.
    const auto reflecting = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        HWND control = nullptr;
        if (message == WM_COMMAND)
            control = reinterpret_cast<HWND>(lParam);
        else if (message == WM_NOTIFY)
            control = reinterpret_cast<NMHDR*>(lParam)->hwndFrom;
        if (!control)
            return DefWindowProcW(window, message, wParam, lParam);
        SendMessageW(control, message, wParam, lParam);
        return SendMessageW(control, message + WM_REFLECT_BASE, wParam, lParam);
    };
    WNDCLASSW description{};
    description.lpfnWndProc = reflecting;
    description.lpszClassName = u"Reflecting";
    RegisterClassW(&description);
    const HWND parent = CreateWindowExW(0, u"Reflecting", nullptr, WS_POPUP | WS_VISIBLE, 100, 100, 300, 200,
                                        nullptr, nullptr, nullptr, nullptr);
    Button button;
    CWnd host;
    // Create wants a CWnd as parent, so the plain window is attached to one for the length of the
    // test.
    host.Attach(parent);
    button.Create(u"Push", WS_CHILD | WS_VISIBLE, CRect(10, 10, 90, 35), &host, Push);
    robot.click(button.m_hWnd);
    // The plain copy reaches the ordinary map entry and the reflected message the reflecting one.
    // If the button reflected the plain copy itself, "own click" would appear twice.
    EXPECT_EQ(take(button.log), (Log{"plain", "own click"}));
    EXPECT_EQ(notify(parent, button), 7);
    // The button has no ordinary entry for NM_CLICK, so the plain copy leaves no trace here.
    EXPECT_EQ(take(button.log), Log{"own notified"});
    // The object must let go of the window first, as it doesn't own it; the window is destroyed by
    // its handle.
    host.Detach();
    DestroyWindow(parent);
}

// ---- the way through a frame ------------------------------------------------------------------------------

namespace {

// The values count up from 3001, so ByBoth is 3003 in the logs below.
enum { ByView = 3001, ByFrame, ByBoth, ByNobody };

class Page : public CView {
    DECLARE_DYNCREATE(Page)
public:
    void OnDraw(CDC*) override {}
    // Shared by all pages and by the frame: the frame creates its view itself, and one log shows
    // which of the two took a command.
    inline static Log log;

private:
    void OnRun(UINT id) { log.push_back("view " + std::to_string(id)); }
    DECLARE_MESSAGE_MAP()
};
IMPLEMENT_DYNCREATE(Page, CView)
BEGIN_MESSAGE_MAP(Page, CView)
ON_COMMAND(ByView, &Page::OnRun)
ON_COMMAND(ByBoth, &Page::OnRun)
END_MESSAGE_MAP()

class Frame : public CFrameWnd {
    void OnRun(UINT id) { Page::log.push_back("frame " + std::to_string(id)); }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(Frame, CFrameWnd)
ON_COMMAND(ByFrame, &Frame::OnRun)
ON_COMMAND(ByBoth, &Frame::OnRun)
END_MESSAGE_MAP()

} // namespace

TEST(Commands, TheActiveViewComesBeforeTheFrame) {
    Robot robot;
    Frame* frame = new Frame; // ends with its window
    CCreateContext context;
    // Create makes the view from this class at run time, which is why Page needs the DYNCREATE
    // macros.
    context.m_pNewViewClass = RUNTIME_CLASS(Page);
    ASSERT_TRUE(frame->Create(nullptr, u"Frame", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(50, 50, 450, 350),
                              nullptr, nullptr, 0, &context));
    const auto run = [&](UINT id) {
        frame->SendMessage(WM_COMMAND, id);
        return take(Page::log);
    };
    EXPECT_EQ(run(ByBoth), Log{"frame 3003"}); // no view is active yet
    // The new view sits in the first pane and is found by that identifier. From here on commands
    // go to it before the frame.
    frame->SetActiveView(static_cast<CView*>(frame->GetDlgItem(AFX_IDW_PANE_FIRST)));
    EXPECT_EQ(run(ByView), Log{"view 3001"});
    EXPECT_EQ(run(ByFrame), Log{"frame 3002"});
    // A single entry shows that the command ends at the view, although the frame has a handler
    // too.
    EXPECT_EQ(run(ByBoth), Log{"view 3003"});

    // A menu greys what nobody takes, and only that.
    CMenu menu;
    menu.CreatePopupMenu();
    for (const UINT id : {ByView, ByFrame, ByNobody})
        menu.AppendMenu(MF_STRING, id, u"Item");
    // Opening a menu makes the frame ask for the state of each item. View and frame have no update
    // handlers here, so having a command handler is what keeps an item enabled.
    frame->SendMessage(WM_INITMENUPOPUP, WPARAM(menu.m_hMenu));
    EXPECT_FALSE(menu.GetMenuState(ByView, MF_BYCOMMAND) & MF_GRAYED);
    EXPECT_FALSE(menu.GetMenuState(ByFrame, MF_BYCOMMAND) & MF_GRAYED);
    EXPECT_TRUE(menu.GetMenuState(ByNobody, MF_BYCOMMAND) & MF_GRAYED);
    frame->DestroyWindow();
}
