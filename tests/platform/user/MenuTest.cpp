// Menus as data and on the screen, accelerators, and the order in which the owner hears of them.
#include "platform/user/Menu.h"
#include "platform/core/Modules.h"
#include "platform/dialogs/Dialog.h"
#include "platform/robot/Robot.h"
#include "platform/user/Accelerator.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

// Global, because a plain window procedure can't reach the fixture. The constructor empties it for
// each test.
std::vector<std::pair<UINT, UINT>> heard; // message and what it names

// Keeps all of wParam for WM_COMMAND, so the mark of an accelerator in its high word survives, but
// only the item for WM_MENUSELECT. The popup messages are noted without their menu, as only their
// order matters.
LRESULT listen(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_COMMAND:
        heard.emplace_back(message, UINT(wParam));
        EXPECT_EQ(lParam, 0);
        return 0;
    case WM_MENUSELECT:
        heard.emplace_back(message, LOWORD(wParam));
        return 0;
    case WM_INITMENU:
    case WM_INITMENUPOPUP:
    case WM_UNINITMENUPOPUP:
        heard.emplace_back(message, 0);
        return 0;
    default:
        return DefWindowProcW(window, message, wParam, lParam);
    }
}

class Menus : public testing::Test {
protected:
    Menus() {
        heard.clear();
        owner = CreateWindowExW(0, WC_DIALOG, u"Sample", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 200, 150, 640, 480,
                                nullptr, nullptr, nullptr, nullptr);
        // Swapped in after creation, so heard starts without anything that creation sends.
        SetWindowLongPtrW(owner, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(listen));
        popup = GetSubMenu(menu, 0);
    }
    ~Menus() override {
        DestroyWindow(owner);
        // The menu was never attached to the window, so DestroyWindow doesn't take it along.
        DestroyMenu(menu);
    }
    // Doesn't return before the menu is closed, so a test has to line up its actions with
    // robot.next first. With TPM_RETURNCMD the result is the chosen id, or 0 for none; otherwise
    // it tells of success.
    BOOL track(UINT flags = 0) { return TrackPopupMenu(popup, flags, 300, 250, 0, owner, nullptr); }
    std::vector<UINT> commands() const {
        std::vector<UINT> result;
        for (const auto& [message, id] : heard)
            if (message == WM_COMMAND)
                result.push_back(id);
        return result;
    }

    Robot robot;
    // The order of these members counts: the menu is loaded from the module, and the constructor
    // takes popup out of the menu.
    const HMODULE module = LoadLibraryW(u"menus.res.dll");
    const HMENU menu = LoadMenuW(module, MAKEINTRESOURCE(200));
    HWND owner = nullptr;
    HMENU popup = nullptr;
};

} // namespace

TEST_F(Menus, TheChoiceIsPostedAfterEverythingElse) {
    robot.next(Robot::Menu, [&](Seen shown) { robot.click(shown.row(u"Thumbnails")); });
    EXPECT_TRUE(track());
    // The command is still in the queue here and is delivered by idle below, so destroying the
    // menu in between must not lose it.
    EXPECT_TRUE(commands().empty());
    DestroyMenu(menu); // as most callers do
    robot.idle();
    EXPECT_EQ(commands(), (std::vector<UINT>{203}));
    EXPECT_EQ(heard.front().first, WM_INITMENU);
    EXPECT_EQ(heard[1].first, WM_INITMENUPOPUP);
    // The final WM_MENUSELECT, which names nothing, comes right before the posted WM_COMMAND.
    EXPECT_EQ(heard[heard.size() - 2], std::pair(WM_MENUSELECT, 0u));
}

TEST_F(Menus, KeysWalkThroughItemsAndSubmenus) {
    // Up from nowhere starts at the last item, so two steps up reach Zoom, and Right enters it
    // with its first item selected. Escape closes one level at a time, hence two of them after Z.
    const struct {
        std::vector<UINT> keys;
        BOOL chosen;
    } cases[] = {
        {{VK_DOWN, VK_RETURN}, 201},
        {{VK_UP, VK_RETURN}, 207},
        {{VK_DOWN, VK_DOWN, VK_DOWN, VK_RETURN}, 203}, // past the separator
        {{'Z', 'W'}, 206},
        {{VK_UP, VK_UP, VK_RIGHT, VK_DOWN, VK_RETURN}, 206},
        {{'Z', VK_LEFT, VK_DOWN, VK_RETURN}, 207},
        {{'Z', VK_ESCAPE, VK_ESCAPE}, 0},
        {{VK_DOWN, VK_DOWN, VK_RETURN, VK_ESCAPE}, 0}, // disabled: stays open
        {{'D'}, 207},
    };
    for (const auto& each : cases) {
        robot.next(Robot::Menu, [&] {
            for (const UINT key : each.keys)
                robot.key(key);
        });
        EXPECT_EQ(track(TPM_RETURNCMD), each.chosen) << each.keys.size() << " " << each.keys[0];
    }
    robot.idle();
    // With TPM_RETURNCMD the choice is only returned, never sent as a command as well.
    EXPECT_TRUE(commands().empty());
}

TEST_F(Menus, AnUnderlinedLetterComesBeforeAFirstLetter) {
    // The new item comes first and begins with D but underlines nothing, so 207 must still win.
    InsertMenuW(popup, 0, MF_BYPOSITION, 300, u"Darken");
    robot.next(Robot::Menu, [&] { robot.key('D'); });
    EXPECT_EQ(track(TPM_RETURNCMD), 207);
}

TEST_F(Menus, TheMouseOpensSubmenusWhereItRests) {
    robot.next(Robot::Menu, [&](Seen shown) {
        robot.move(shown.row(u"Zoom"));
        // Resting on the item for this long opens the submenu without a click; only then does its
        // item have a place on the screen.
        robot.pass(500);
        RECT place;
        ASSERT_TRUE(GetMenuItemRect(nullptr, GetSubMenu(popup, 4), 1, &place));
        robot.move(POINT{place.left + 20, place.top + 5});
        robot.click(POINT{place.left + 20, place.top + 5});
    });
    EXPECT_EQ(track(TPM_RETURNCMD), 206);
    // A click outside the menu closes it without a choice.
    robot.next(Robot::Menu, [&] { robot.click(POINT{20, 20}); });
    EXPECT_EQ(track(TPM_RETURNCMD), 0);
    EXPECT_EQ(GetCapture(), nullptr);
}

TEST_F(Menus, ItemsAreFoundByIdInSubmenus) {
    // The result is the state before the call, not the new one.
    EXPECT_EQ(CheckMenuItem(menu, 205, MF_CHECKED), MF_UNCHECKED);
    EXPECT_EQ(GetMenuState(menu, 205, MF_BYCOMMAND) & MF_CHECKED, MF_CHECKED);
    EXPECT_EQ(EnableMenuItem(popup, 204, MF_GRAYED), BOOL(MF_ENABLED)); // a popup item with an id of its own
    EXPECT_TRUE(GetMenuState(popup, 4, MF_BYPOSITION) & MF_GRAYED);
    // An item that opens a submenu reports -1 here, although 204 finds it by id.
    EXPECT_EQ(GetMenuItemID(popup, 4), UINT(-1));
    EXPECT_EQ(GetMenuState(menu, 999, MF_BYCOMMAND), UINT(-1));
    WCHAR text[40];
    EXPECT_EQ(GetMenuStringW(popup, 0, text, 40, MF_BYPOSITION), 12);
    EXPECT_EQ(std::u16string(text), u"&Open\tCtrl+O");

    // Goes in before item 207 and takes over its position 5.
    EXPECT_TRUE(InsertMenuW(popup, 207, MF_BYCOMMAND, 208, u"&New"));
    EXPECT_EQ(GetMenuItemID(popup, 5), 208u);
    const HMENU zoom = GetSubMenu(popup, 4);
    // RemoveMenu only detaches the submenu, so it can be appended again. DeleteMenu further down
    // destroys it along with its item, now at position 6. The count goes 7, 6, 7, 6.
    EXPECT_TRUE(RemoveMenu(popup, 4, MF_BYPOSITION));
    EXPECT_TRUE(IsMenu(zoom));
    EXPECT_TRUE(AppendMenuW(popup, MF_POPUP, reinterpret_cast<UINT_PTR>(zoom), u"Zoom"));
    EXPECT_TRUE(DeleteMenu(popup, 6, MF_BYPOSITION));
    EXPECT_FALSE(IsMenu(zoom));
    EXPECT_EQ(GetMenuItemCount(popup), 6);
    EXPECT_EQ(GetMenuItemCount(zoom), -1);
}

TEST_F(Menus, AcceleratorsSendTheirCommand) {
    const HACCEL keys = LoadAcceleratorsW(module, MAKEINTRESOURCE(300));
    // Sees each message before it is dispatched; true means that it has become a command and goes
    // no further.
    robot.translate = [&](MSG& message) { return TranslateAcceleratorW(owner, keys, &message) != 0; };
    SetFocus(owner);
    robot.key('O', {VK_CONTROL});
    robot.key('O');
    robot.key('O', {VK_CONTROL, VK_SHIFT});
    robot.key(VK_DELETE);
    robot.type(u"z");
    // Five strokes give three commands. The 1 in the high word marks an accelerator, so 201
    // arrives as 65737.
    EXPECT_EQ(commands(), (std::vector<UINT>{201 | 1 << 16, 207 | 1 << 16, 203 | 1 << 16}));
    EXPECT_EQ(CopyAcceleratorTableW(keys, nullptr, 0), 3);
    EXPECT_TRUE(DestroyAcceleratorTable(keys));
    EXPECT_FALSE(DestroyAcceleratorTable(keys));
}
