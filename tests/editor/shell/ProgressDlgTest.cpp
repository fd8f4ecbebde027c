/*
 * Checks that the progress dialog merely records a cancel and lets waiting messages run when its
 * bar moves.
 */
#include "editor/shell/ProgressDlg.h"

#include "tests/frame/Inside.h"

using ProgressDialog = InsideLibrary;

TEST_F(ProgressDialog, OnlyNotesThatItWasCancelledIfThatIsAllowed) {
    // Escape becomes a cancel only if IsDialogMessage sees the key.
    robot.translate = [](MSG& message) { return IsDialogMessage(GetActiveWindow(), &message) != 0; };
    for (const BOOL allowed : {FALSE, TRUE}) {
        CProgressDlg dialog(nullptr);
        ASSERT_TRUE(dialog.Create(allowed, nullptr));
        EXPECT_EQ(dialog.GetDlgItem(IDCANCEL)->IsWindowVisible(), allowed);
        robot.key(VK_ESCAPE);
        EXPECT_EQ(dialog.m_bCancelled, allowed);
        EXPECT_TRUE(dialog.IsWindowVisible());
    }
}

TEST_F(ProgressDialog, LetsMessagesRunWhenTheBarMoves) {
    CProgressDlg dialog(nullptr);
    dialog.SetProgress(5); // has no window yet
    ASSERT_TRUE(dialog.Create(FALSE, nullptr));
    const auto isWaiting = [](UINT message) {
        MSG waiting;
        // Peeking leaves the message in the queue.
        return PeekMessageW(&waiting, nullptr, message, message, PM_NOREMOVE) != FALSE;
    };
    // The second round sets 40 again, so the bar stands still and the message keeps waiting.
    for (const bool moves : {true, false}) {
        dialog.PostMessage(WM_APP);
        dialog.SetProgressText(u"Working");
        EXPECT_TRUE(isWaiting(WM_APP));
        dialog.SetProgress(40);
        EXPECT_EQ(isWaiting(WM_APP), !moves);
    }
    dialog.DestroyWindow();
    // As before Create(), there is no window to update.
    dialog.SetProgress(60);
}
