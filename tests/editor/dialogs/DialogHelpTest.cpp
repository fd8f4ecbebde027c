/*
 * Checks which help topics a dialog and a property sheet request from the view that owns them.
 * HelpedView stands at the receiving end and turns help messages into topic numbers, which pile up
 * in `topics` while two dialogs run one after the other. The list is compared once, at the end, so
 * the order of the requests matters.
 */
#include "editor/dialogs/HLEBordersAndShadingDlg.h"
#include "editor/dialogs/HLETabsDlg.h"
#include "tests/editor/dialogs/DialogRig.h"
#include "toolkit/support/NotifyHandler.h"

namespace {

// Notes the topic that each request leads to.
struct HelpedView : CHLEView {
    // The view is a local variable of the test, so nothing may delete it when its window goes.
    void PostNcDestroy() override {}
    BOOL IsHelpAvailable() override { return FALSE; }
    void OnHelpMsg(HWND window, UINT command, DWORD_PTR data) override {
        if (command == HH_HELP_CONTEXT)
            return topics.push_back(DWORD(data));
        // Here the data is an array of pairs, a control's id and then its topic, and a zero id
        // ends it.
        for (auto* pair = reinterpret_cast<const DWORD*>(data); pair[0]; pair += 2)
            if (int(pair[0]) == ::GetDlgCtrlID(window))
                topics.push_back(pair[1]);
    }
    std::vector<DWORD> topics;
};

TEST_F(DialogTest, HelpGoesToTheViewWithTheTopicOfDialogPageOrControl) {
    open(u"|");
    HelpedView helped;
    ASSERT_TRUE(helped.Create(nullptr, nullptr, WS_CHILD, CRect(0, 0, 10, 10), frame, 1));

    robot.next(Robot::Dialog, [&](Seen dialog) {
        robot.key(VK_F1);
        robot.rightClick(dialog.item(IDC_TABS_RIGHT));
        click(dialog, IDCANCEL);
    });
    CHLETabsDlg(&helped, nullptr).DoModal();

    CHLEBordersAndShadingDlg sheet(IDS_BORDERS_CAPTION, &helped);
    CHLEShadingPage shading;
    CHLEShadowPage shadow;
    sheet.AddPage(&shading);
    sheet.AddPage(&shadow);
    robot.next(Robot::Dialog, [&](Seen window) {
        robot.rightClick(window.item(IDOK));
        turnTo(window, 1);
        SendMessage(window, WM_SYSCOMMAND, SC_CONTEXTHELP, 0);
        click(window, IDCANCEL);
    });
    sheet.DoModal();
    EXPECT_EQ(helped.topics, (std::vector<DWORD>{9140, 9144, 9198, 9210}));
    helped.DestroyWindow();
}

} // namespace
