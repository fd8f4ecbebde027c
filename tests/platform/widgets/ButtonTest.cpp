// Buttons and static controls.
#include "platform/widgets/Button.h"
#include "platform/core/Machine.h"
#include "platform/gdi/Surface.h"
#include "platform/widgets/Static.h"
#include "tests/platform/widgets/Panel.h"

#include <gtest/gtest.h>

namespace {

using Codes = Panel::Codes;

// Clicks, presses and draws buttons and static controls on a panel, and checks their state against
// what the parent is told. Several tests look from inside the parent's answer function, which runs
// in the middle of the control's own handling, so they show the order of state change and message
// and not only the final result. This helper asks for the check state by message: 0 clear, 1
// checked, 2 undetermined.
LRESULT check(Seen button) { return SendMessage(button, BM_GETCHECK, 0, 0); }

TEST(Button, ChangesItsStateBeforeItTells) {
    // The automatic styles step by themselves: three states go 1, 2, 0, and a radio button stays
    // at 1 when clicked again. BS_CHECKBOX reports the click but stays 0, since only the program
    // may change it.
    const struct {
        const char* name;
        DWORD style;
        std::vector<UINT> states; // after each click
    } cases[] = {
        {"push button", BS_PUSHBUTTON, {0, 0}},       {"check box", BS_AUTOCHECKBOX, {1, 0}},
        {"three states", BS_AUTO3STATE, {1, 2, 0}},   {"radio button", BS_AUTORADIOBUTTON, {1, 1}},
        {"left to the program", BS_CHECKBOX, {0, 0}},
    };
    for (const auto& each : cases) {
        Panel panel;
        const Seen button = panel.add(WC_BUTTON, u"&Button", each.style, {10, 10, 110, 33});
        std::vector<UINT> seen;
        // The state is read while the click is being reported. Reading it after the click would
        // not show whether the change came first.
        panel.answer = [&](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
            if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED)
                seen.push_back(UINT(check(button)));
            return {};
        };
        for (size_t i = 0; i < each.states.size(); ++i) {
            panel.robot.click(button);
            panel.robot.pass(1000); // no double click
        }
        EXPECT_EQ(seen, each.states) << each.name;
    }
}

TEST(Button, ItsMarkGrowsOnAFineScreen) {
    // The mark is 13 pixels at 96 and grows in proportion, rounded to whole pixels: 13 * 1.25 =
    // 16.25 gives 16, 13 * 1.5 = 19.5 gives 20, and 13 * 2 gives 26.
    for (const auto& [dpi, size] : {std::pair{96, 13}, {120, 16}, {144, 20}, {192, 26}})
        for (const DWORD style : {BS_CHECKBOX, BS_RADIOBUTTON}) {
            platform::changeMachine([dpi = dpi](platform::Machine& facts) { facts.dpi = dpi; });
            Panel panel;
            const Seen button = panel.add(WC_BUTTON, u"", style, {10, 10, 110, 50});
            panel.robot.idle();
            const auto picture = button.picture();
            int wide = 0;
            // Counts the pixels of the middle row that differ from the background, taken from the
            // upper right corner. The caption is empty so that no letters are counted.
            for (int x = 0; x < picture->width; ++x)
                wide += picture->pixel(x, picture->height / 2) != picture->pixel(picture->width - 1, 0);
            EXPECT_EQ(wide, size) << dpi;
        }
}

TEST(Button, AGroupBoxShowsNothingOfItsFormerCaption) {
    Panel panel;
    const Seen group = panel.add(WC_BUTTON, u"Short", BS_GROUPBOX, {10, 10, 210, 80});
    panel.robot.idle();
    const auto before = encodePng(*group.picture());
    // The long caption must really be painted before the short one replaces it, hence the idle in
    // each round. Any remains of it beside "Short" would make the final picture differ from the
    // first.
    for (const LPCWSTR caption : {u"A much longer caption", u"Short"}) {
        SetWindowTextW(group, caption);
        panel.robot.idle();
    }
    EXPECT_EQ(encodePng(*group.picture()), before);
}

TEST(Button, IsPressedByMouseKeyboardAndMessage) {
    Panel panel;
    const Seen button = panel.add(WC_BUTTON, u"Button", BS_PUSHBUTTON | WS_TABSTOP, {10, 10, 110, 33});
    panel.robot.press(button);
    EXPECT_TRUE(SendMessage(button, BM_GETSTATE, 0, 0) & BST_PUSHED);
    // Leaving with the mouse button still down lifts the push button, and letting go outside
    // reports no click.
    panel.robot.move(panel.window); // away, and released there
    EXPECT_FALSE(SendMessage(button, BM_GETSTATE, 0, 0) & BST_PUSHED);
    panel.robot.release();
    EXPECT_EQ(panel.told(), Codes{});

    panel.robot.key(VK_SPACE);
    EXPECT_EQ(panel.told(), Codes{BN_CLICKED});
    SendMessage(button, BM_CLICK, 0, 0);
    EXPECT_EQ(panel.told(), Codes{BN_CLICKED});
    // A disabled button ignores the mouse, so the parent hears nothing.
    EnableWindow(button, FALSE);
    panel.robot.click(button);
    EXPECT_EQ(panel.told(), Codes{});
}

TEST(Button, OneOfAGroupIsChecked) {
    Panel panel;
    const DWORD radio = BS_AUTORADIOBUTTON;
    const Seen one = panel.add(WC_BUTTON, u"One", radio | WS_GROUP | WS_TABSTOP, {10, 10, 110, 30});
    const Seen two = panel.add(WC_BUTTON, u"Two", radio, {10, 30, 110, 50});
    // WS_GROUP starts a new group here. Clicking "Two" therefore clears "One" but leaves this
    // button checked.
    const Seen other = panel.add(WC_BUTTON, u"Other group", radio | WS_GROUP, {10, 50, 110, 70});
    SendMessage(other, BM_SETCHECK, BST_CHECKED, 0);
    panel.robot.click(one);
    panel.robot.click(two);
    EXPECT_FALSE(one.checked());
    EXPECT_TRUE(two.checked());
    EXPECT_TRUE(other.checked());
    // The focus is on "Two" after the click, so the arrow goes back to "One", checks it and takes
    // the focus along.
    panel.robot.key(VK_UP); // checks what it reaches
    EXPECT_TRUE(one.checked());
    EXPECT_TRUE(one.focused());
    // BM_SETCHECK touches just the button it is sent to; clearing the others belongs to the click.
    SendMessage(two, BM_SETCHECK, BST_CHECKED, 0); // a program may check two
    EXPECT_TRUE(one.checked());
}

TEST(Button, IsDrawnByItsOwner) {
    Panel panel;
    DRAWITEMSTRUCT drawn{};
    panel.answer = [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        // The record is copied, because the pointer is good only during the message. A later
        // drawing overwrites it, so the checks see the latest state.
        if (message == WM_DRAWITEM)
            drawn = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
        return {};
    };
    const Seen button = panel.add(WC_BUTTON, u"Button", BS_OWNERDRAW, {10, 10, 110, 33});
    panel.robot.press(button);
    EXPECT_EQ(drawn.CtlType, ODT_BUTTON);
    EXPECT_EQ(drawn.hwndItem, HWND(button));
    EXPECT_EQ(drawn.itemState, ODS_SELECTED | ODS_FOCUS);
    // The rectangle is in the button's own coordinates, so its right edge is 110 - 10 = 100.
    EXPECT_EQ(drawn.rcItem.right, 100);
    panel.robot.release();
    EXPECT_EQ(drawn.itemState, ODS_FOCUS);
}

TEST(Button, MayEndItsWindowWhenClicked) {
    Panel panel;
    const Seen button = panel.add(WC_BUTTON, u"Close", BS_AUTOCHECKBOX, {10, 10, 110, 33});
    // The window disappears while its click is still being handled, so the control must not rely
    // on it once the parent returns.
    panel.answer = [&](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
        if (message == WM_COMMAND)
            DestroyWindow(button);
        return {};
    };
    panel.robot.click(button);
    EXPECT_FALSE(button.exists());
}

TEST(Static, TakesTheMouseOnlyWhenAsked) {
    Panel panel;
    const Seen quiet = panel.add(WC_STATIC, u"Quiet", SS_LEFT, {10, 10, 110, 30});
    const Seen telling = panel.add(WC_STATIC, u"Telling", SS_NOTIFY, {10, 40, 110, 60});
    panel.robot.click(quiet);
    EXPECT_EQ(panel.told(), Codes{});
    // The first press of a double click counts as a plain click, so both codes arrive in this
    // order.
    panel.robot.doubleClick(telling);
    EXPECT_EQ(panel.told(), (Codes{STN_CLICKED, STN_DBLCLK}));
}

} // namespace
