// Combo boxes: the order of what they tell, their size, their parts.
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/Edit.h"
#include "tests/platform/widgets/Panel.h"

#include <gtest/gtest.h>

namespace {

using Codes = Panel::Codes;

// Exercises combo boxes by mouse, keyboard and message, and checks the exact order of the codes
// they send along with selection, text and size. The fixture makes one box with four entries, red
// 0, green 1, blue 2 and grey 3, and nothing selected. It discards the codes from its own set-up,
// so a test's first told() holds only what the test caused. Reading told() empties the list, which
// lets a test check one step after another.
struct Combo : Panel {
    explicit Combo(DWORD style = CBS_DROPDOWNLIST)
        : combo(add(WC_COMBOBOX, u"", style | WS_TABSTOP | WS_VSCROLL, {10, 10, 130, 160})) {
        for (const auto text : {u"red", u"green", u"blue", u"grey"})
            ask(CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
        told();
    }
    LRESULT ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return SendMessage(combo, message, wParam, lParam);
    }
    // The list is a window apart from the box, so its handle has to be asked for.
    Seen list() {
        COMBOBOXINFO info{sizeof info};
        GetComboBoxInfo(combo, &info);
        return info.hwndList;
    }
    Seen combo;
};

TEST(ComboBox, TellsOfAChoiceInOrder) {
    // A choice is told as SELENDOK, CLOSEUP, SELCHANGE, and a withdrawn one as SELENDCANCEL,
    // CLOSEUP. A closed box skips DROPDOWN and CLOSEUP. -1 means that still nothing is selected.
    const struct {
        const char* name;
        void (*act)(Combo&);
        Codes told;
        LRESULT selected;
    } cases[] = {
        {"by mouse",
         [](Combo& c) { c.robot.choose(c.combo, u"green"); },
         {CBN_SETFOCUS, CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE},
         1},
        {"by arrow while closed",
         [](Combo& c) { SetFocus(c.combo), c.robot.key(VK_DOWN); },
         {CBN_SETFOCUS, CBN_SELENDOK, CBN_SELCHANGE},
         0},
        {"by arrows in the open list",
         [](Combo& c) {
             SetFocus(c.combo);
             // F4 opens the list, the first Down marks red and the second green, which Return
             // accepts as index 1.
             for (const UINT key : {VK_F4, VK_DOWN, VK_DOWN, VK_RETURN})
                 c.robot.key(key);
         },
         {CBN_SETFOCUS, CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE},
         1},
        {"by letters",
         [](Combo& c) { SetFocus(c.combo), c.robot.type(u"gre"); },
         {CBN_SETFOCUS, CBN_SELENDOK, CBN_SELCHANGE},
         1},
        {"by leaving the open list with the Tab key",
         [](Combo& c) {
             // Gives the Tab key somewhere to go. The new field reports to the same parent, so its
             // EN_SETFOCUS ends the list of codes.
             c.add(WC_EDIT, u"", WS_TABSTOP, {10, 200, 100, 220});
             SetFocus(c.combo);
             for (const UINT key : {VK_F4, VK_DOWN, VK_DOWN, VK_TAB})
                 c.robot.key(key);
         },
         {CBN_SETFOCUS, CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE, CBN_KILLFOCUS, EN_SETFOCUS},
         1},
        {"by letters and the Tab key",
         [](Combo& c) {
             c.add(WC_EDIT, u"", WS_TABSTOP, {10, 200, 100, 220});
             SetFocus(c.combo), c.robot.key(VK_F4), c.robot.type(u"gre"), c.robot.key(VK_TAB);
         },
         {CBN_SETFOCUS, CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE, CBN_KILLFOCUS, EN_SETFOCUS},
         1},
        {"the pointer only passes an entry",
         [](Combo& c) {
             c.add(WC_EDIT, u"", WS_TABSTOP, {10, 200, 100, 220});
             // Passing over an entry marks it without choosing it, so Tab cancels here, while
             // after arrows or letters it accepts.
             SetFocus(c.combo), c.robot.key(VK_F4), c.robot.move(c.list().row(u"blue")), c.robot.key(VK_TAB);
         },
         {CBN_SETFOCUS, CBN_DROPDOWN, CBN_SELENDCANCEL, CBN_CLOSEUP, CBN_KILLFOCUS, EN_SETFOCUS},
         -1},
        {"thought better of it",
         [](Combo& c) {
             SetFocus(c.combo);
             // Down has marked red, but Escape brings back the state before opening, which is no
             // selection.
             for (const UINT key : {VK_F4, VK_DOWN, VK_ESCAPE})
                 c.robot.key(key);
         },
         {CBN_SETFOCUS, CBN_DROPDOWN, CBN_SELENDCANCEL, CBN_CLOSEUP},
         -1},
        {"a click elsewhere",
         [](Combo& c) {
             // The first click opens the list; the second lands outside both box and list and
             // closes it without a choice.
             c.robot.click(c.combo), c.robot.click(platform::Spot(c.window, POINT{300, 250}));
         },
         {CBN_SETFOCUS, CBN_DROPDOWN, CBN_SELENDCANCEL, CBN_CLOSEUP},
         -1},
        {"by program", [](Combo& c) { c.ask(CB_SETCURSEL, 2); }, {}, 2},
    };
    for (const auto& each : cases) {
        // A new box for each case, so that no selection or focus is carried over.
        Combo combo;
        each.act(combo);
        EXPECT_EQ(combo.told(), each.told) << each.name;
        EXPECT_EQ(combo.ask(CB_GETCURSEL), each.selected) << each.name;
        EXPECT_FALSE(combo.list().visible()) << each.name;
    }
}

// Handlers of the choice open dialogs and read the new selection.
TEST(ComboBox, HasItsNewSelectionWhenItTells) {
    Combo combo;
    std::vector<std::pair<int, LRESULT>> seen;
    combo.answer = [&](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
        if (message == WM_COMMAND && HIWORD(wParam) == CBN_SELENDOK) {
            // SELENDOK comes before CLOSEUP, yet the list must already be hidden and the new index
            // in place: blue is 2, and 0 means not dropped.
            seen.emplace_back(int(combo.ask(CB_GETCURSEL)), combo.ask(CB_GETDROPPEDSTATE));
            // A dialog opened from this handler needs the mouse, so the box must have let go of it
            // by now.
            EXPECT_EQ(GetCapture(), nullptr);
        }
        return {};
    };
    combo.robot.choose(combo.combo, u"blue");
    EXPECT_EQ(seen, (std::vector<std::pair<int, LRESULT>>{{2, 0}}));
    EXPECT_EQ(combo.combo.text(), u"blue");
}

TEST(ComboBox, IsAsHighAsItsField) {
    Combo combo;
    const RECT closed = combo.combo.rectangle();
    // The closed box is its field plus 6 pixels of frame, which is why a field of 30 gives 36
    // further down.
    EXPECT_EQ(closed.bottom - closed.top, combo.ask(CB_GETITEMHEIGHT, WPARAM(-1)) + 6);
    // The extra 200 does not change the closed box. It becomes the room for the list and shows up
    // in the dropped rectangle.
    MoveWindow(combo.combo, 10, 10, 120, closed.bottom - closed.top + 200, TRUE);
    const RECT moved = combo.combo.rectangle();
    EXPECT_TRUE(EqualRect(&closed, &moved));
    RECT dropped{};
    combo.ask(CB_GETDROPPEDCONTROLRECT, 0, reinterpret_cast<LPARAM>(&dropped));
    EXPECT_EQ(dropped.bottom - dropped.top, closed.bottom - closed.top + 200);
    combo.ask(CB_SETITEMHEIGHT, WPARAM(-1), 30);
    EXPECT_EQ(combo.combo.size().cy, 36);
}

TEST(ComboBox, WithAFieldToTypeIn) {
    Combo combo(CBS_DROPDOWN);
    COMBOBOXINFO info{sizeof info};
    ASSERT_TRUE(GetComboBoxInfo(combo.combo, &info));
    EXPECT_EQ(Seen(info.hwndItem).className(), WC_EDIT);
    SetFocus(combo.combo);
    combo.robot.type(u"gr");
    // Each typed letter brings one pair of EDITUPDATE and EDITCHANGE.
    EXPECT_EQ(combo.told(),
              (Codes{CBN_SETFOCUS, CBN_EDITUPDATE, CBN_EDITCHANGE, CBN_EDITUPDATE, CBN_EDITCHANGE}));
    // Opening marks green, the first entry that begins with "gr", and Return then takes it over
    // into the field.
    combo.robot.key(VK_F4); // finds what was typed
    combo.robot.key(VK_RETURN);
    EXPECT_EQ(combo.combo.text(), u"green");
    EXPECT_EQ(combo.told(), (Codes{CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE}));
    combo.robot.key(VK_DOWN);
    EXPECT_EQ(combo.combo.text(), u"blue");
    SetFocus(combo.add(WC_EDIT, u"", 0, {10, 200, 100, 220}));
    // The first two codes stem from the Down key, which changed the closed box from green to blue.
    // The focus moves only after them.
    EXPECT_EQ(combo.told(), (Codes{CBN_SELENDOK, CBN_SELCHANGE, CBN_KILLFOCUS, EN_SETFOCUS}));
}

TEST(ComboBox, KeepsWhatIsTypedWhileTheListIsOpen) {
    // "pink" matches no entry. Typing it drops the earlier selection, and none of the three ways
    // of closing the list may put green back.
    for (const UINT key : {VK_RETURN, VK_ESCAPE, VK_TAB}) {
        Combo c(CBS_DROPDOWN);
        c.add(WC_EDIT, u"", WS_TABSTOP, {10, 200, 100, 220});
        c.ask(CB_SETCURSEL, 1);
        SetFocus(c.combo);
        c.robot.key(VK_F4);
        c.robot.type(u"pink");
        EXPECT_EQ(c.ask(CB_GETCURSEL), CB_ERR);
        c.robot.key(key);
        EXPECT_FALSE(c.list().visible());
        EXPECT_EQ(c.combo.text(), u"pink");
        EXPECT_EQ(c.ask(CB_GETCURSEL), CB_ERR);
    }
    // The list marks an entry that fits the typed beginning, but Tab does not take it over as
    // Return does: the field keeps "gr".
    Combo c(CBS_DROPDOWN);
    c.add(WC_EDIT, u"", WS_TABSTOP, {10, 200, 100, 220});
    SetFocus(c.combo);
    c.robot.type(u"gr");
    c.robot.key(VK_F4); // marks "green"
    c.robot.key(VK_TAB);
    EXPECT_EQ(c.combo.text(), u"gr");
}

TEST(ComboBox, AsksItsOwnerToDraw) {
    Combo combo(CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS);
    std::vector<DRAWITEMSTRUCT> drawn;
    combo.answer = [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        if (message == WM_DRAWITEM)
            drawn.push_back(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
        return {};
    };
    combo.ask(CB_SETITEMDATA, 1, 42);
    combo.ask(CB_SETCURSEL, 1);
    combo.robot.idle();
    ASSERT_FALSE(drawn.empty());
    // The last drawing is the closed field, marked as such and with no other state, and it carries
    // the data of the selected entry.
    EXPECT_EQ(drawn.back().itemState, ODS_COMBOBOXEDIT);
    EXPECT_EQ(drawn.back().itemData, 42u);
    drawn.clear();
    combo.robot.click(combo.combo);
    std::vector<UINT> rows; // of the list: in the combo's name, which owns it
    // Drawings of the field are left out, and only the first four rows are kept, since rows may be
    // drawn more than once.
    for (const DRAWITEMSTRUCT& item : drawn)
        if (!(item.itemState & ODS_COMBOBOXEDIT) && item.hwndItem == HWND(combo.combo) && rows.size() < 4)
            rows.push_back(item.itemID);
    EXPECT_EQ(rows, (std::vector<UINT>{0, 1, 2, 3}));
    combo.robot.key(VK_ESCAPE);
}

TEST(ComboBox, WithExtendedKeysDownOpensTheList) {
    Combo c;
    c.ask(CB_SETEXTENDEDUI, TRUE);
    c.ask(CB_SETCURSEL, 1);
    SetFocus(c.combo);
    // With the extended keys Down opens the closed list and leaves green selected; the next Down
    // moves on to blue.
    c.robot.key(VK_DOWN);
    EXPECT_TRUE(c.list().visible());
    EXPECT_EQ(c.combo.text(), u"green");
    c.robot.key(VK_DOWN);
    c.robot.key(VK_RETURN);
    EXPECT_FALSE(c.list().visible());
    EXPECT_EQ(c.combo.text(), u"blue");
}

TEST(ComboBox, ASimpleOneAlwaysShowsItsList) {
    Combo c(CBS_SIMPLE);
    // The list is part of the box here, so the full height counts: 160 - 10 = 150.
    EXPECT_EQ(c.combo.size().cy, 150);
    c.robot.click(c.list().row(u"green"));
    EXPECT_EQ(c.combo.text(), u"green");
    EXPECT_EQ(c.told().back(), CBN_SELCHANGE);
    c.robot.key(VK_DOWN);
    EXPECT_EQ(c.combo.text(), u"blue");
    // Typing replaces "blue" as a whole, and as no entry is called pink the selection is gone
    // while the list stays.
    c.robot.type(u"pink");
    EXPECT_EQ(c.combo.text(), u"pink");
    EXPECT_EQ(c.ask(CB_GETCURSEL), CB_ERR);
    EXPECT_TRUE(c.list().visible());
}

} // namespace
