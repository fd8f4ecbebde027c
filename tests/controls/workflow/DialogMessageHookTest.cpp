/*
 * Checks that a registered dialog has its Tab key handled, that registering it twice still takes
 * only one removal, and that removing it again is refused.
 */
#include "controls/workflow/DialogMessageHook.h"

#include "platform/dialogs/Dialog.h"
#include "platform/robot/Robot.h"
#include "platform/user/Input.h"
#include "platform/user/Window.h"

#include <gtest/gtest.h>

TEST(DialogMessageHook, GivesADialogItsKeysWhileItIsRegistered) {
    platform::Robot robot;
    platform::DialogTemplate layout{.style = WS_POPUP | WS_VISIBLE, .width = 100, .height = 60};
    for (const uint32_t id : {10, 11})
        layout.items.push_back(
            {.id = id, .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP, .className = u"Button"});
    const HWND dialog = platform::createDialog(layout, nullptr, nullptr, nullptr, 0);
    SetFocus(GetDlgItem(dialog, 10));

    EXPECT_EQ(CDialogMessageHook::InstallHook(dialog), S_OK);
    EXPECT_EQ(CDialogMessageHook::InstallHook(dialog), S_OK);
    robot.key(VK_TAB);
    EXPECT_EQ(GetDlgCtrlID(GetFocus()), 11);
    EXPECT_EQ(CDialogMessageHook::UninstallHook(dialog), S_OK);
    // The focus stays on 11. Were the dialog still registered, Tab would go round to 10, the only
    // other stop.
    robot.key(VK_TAB);
    EXPECT_EQ(GetDlgCtrlID(GetFocus()), 11);
    EXPECT_EQ(CDialogMessageHook::UninstallHook(dialog), E_INVALIDARG);
    DestroyWindow(dialog);
}
