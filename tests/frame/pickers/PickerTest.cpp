// Colours, patterns and corners are picked from lists and from a grid, by mouse and keyboard.
#include "frame/control/MfcMsgReflection.h"
#include "frame/pickers/HLEColorComboBox.h"
#include "frame/pickers/HLEColorGrid.h"
#include "frame/pickers/HLECornerComboBox.h"
#include "frame/pickers/HLEPatternComboBox.h"
#include "frame/text/HLEColors.h"
#include "platform/atl/Window.h"
#include "platform/mfc/Dialog.h"
#include "platform/user/System.h"
#include "tests/frame/Inside.h"

#include <set>

using namespace platform;

namespace {

// Holds one control of each kind and counts the notifications that reach a parent dialog. The
// grid's colour is copied inside the handler, which proves that m_clrSelected is already set when
// the notification arrives and not just afterwards.
struct PickerDialog : CDialog {
    CHLEColorComboBox colour;
    CHLEPatternComboBox pattern;
    CHLECornerComboBox corner;
    CHLEColorGrid grid;
    int choices = 0, cells = 0;
    COLORREF notifiedColour = 0;

    void DoDataExchange(CDataExchange* exchange) override {
        DDX_Control(exchange, 101, colour);
        DDX_Control(exchange, 102, pattern);
        DDX_Control(exchange, 103, corner);
        DDX_Control(exchange, 104, grid);
    }
    void OnChoice() { ++choices; }
    void OnCell() {
        ++cells;
        notifiedColour = grid.m_clrSelected;
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(PickerDialog, CDialog)
ON_CBN_SELENDOK(101, &PickerDialog::OnChoice)
ON_CONTROL(CHLEColorGrid::SelectionChanged, 104, &PickerDialog::OnCell)
END_MESSAGE_MAP()

class Pickers : public InsideLibrary {
protected:
    Pickers() {
        // The controls are attached while the dialog opens, so the lists can be filled only after
        // that.
        open(dialog, 100);
        dialog.colour.Fill(TRUE, TRUE);
        dialog.pattern.Fill();
        dialog.corner.Fill();
    }
    COLORREF picked() { return COLORREF(GetComboSelItemData(dialog.colour)); }
    Seen field() { return Seen(dialog.colour); }

    PickerDialog dialog;
};

} // namespace

TEST_F(Pickers, EachEntryShowsWhatItStandsFor) {
    ASSERT_GT(dialog.colour.GetCount(), 1);
    for (int item = 0; item < dialog.colour.GetCount(); ++item) {
        dialog.colour.SetCurSel(item);
        robot.idle();
        robot.idle();
        // An automatic entry stores a marker and not a colour, so it is resolved before it is
        // compared with the painted field.
        EXPECT_EQ(field().pixel(12, 10), ResolveAutoColor(picked())) << item;
    }
    // The high bit marks the rest as the index of a system colour, which has to be looked up for
    // painting.
    dialog.colour.SetColor(0x80000000 | COLOR_HIGHLIGHT);
    robot.idle();
    EXPECT_EQ(field().pixel(12, 10), GetSysColor(COLOR_HIGHLIGHT));
    for (CComboBox* combo :
         {static_cast<CComboBox*>(&dialog.pattern), static_cast<CComboBox*>(&dialog.corner)}) {
        ASSERT_GT(combo->GetCount(), 1);
        // Holds the pixels of the swatches seen so far. An insertion that fails means that two
        // entries look alike and a user could not tell them apart.
        std::set<std::vector<COLORREF>> swatches;
        for (int item = 0; item < combo->GetCount(); ++item) {
            combo->SetCurSel(item);
            robot.idle();
            robot.idle();
            std::vector<COLORREF> swatch;
            // Reads a square of 12 by 12 pixels row by row from (4, 4): i = 13 is the pixel at (5,
            // 5).
            for (int i = 0; i < 12 * 12; ++i)
                swatch.push_back(Seen(*combo).pixel(4 + i % 12, 4 + i / 12));
            EXPECT_TRUE(swatches.insert(swatch).second) << item << " looks like another one";
        }
    }
    Robot::save(*Seen(dialog).picture(), "pickers");
}

TEST_F(Pickers, ColourListIsFilledAsItsOwnerWants) {
    const struct {
        BOOL text, automatic;
        int count;
        COLORREF first;
    } cases[] = {{TRUE, TRUE, 58, HLE_AUTO_TEXT},
                 {FALSE, TRUE, 58, HLE_AUTO_BACKGROUND},
                 {FALSE, FALSE, 57, RGB(255, 255, 255)}};
    // Filling again replaces the former entries, or the count would grow from round to round. The
    // automatic entry comes first and makes the difference between 58 and 57.
    for (const auto& c : cases) {
        dialog.colour.Fill(c.text, c.automatic);
        EXPECT_EQ(dialog.colour.GetCount(), c.count);
        EXPECT_EQ(COLORREF(dialog.colour.GetItemData(0)), c.first);
        EXPECT_EQ(dialog.colour.GetCurSel(), -1);
        EXPECT_EQ(GetComboSelItemData(dialog.colour), -1);
    }
    EXPECT_EQ(field().rows().back(), u"Other Color...");

    // The indexes from here on belong to the last case, which has no automatic entry: 57 entries,
    // with the one for other colours at 56.
    EXPECT_EQ(dialog.colour.SetColor(RGB(255, 0, 0)), 35);
    EXPECT_EQ(dialog.colour.SetColor(RGB(86, 52, 18)), 56); // no name: the last entry takes it
    EXPECT_EQ(picked(), RGB(86, 52, 18));
    EXPECT_EQ(SelectComboItemByData(dialog.colour, int(RGB(0, 0, 255))), 33);
    // Data that no entry has leaves the selection where it was.
    SelectComboItemByData(dialog.colour, 12345);
    EXPECT_EQ(dialog.colour.GetCurSel(), 33);
}

TEST_F(Pickers, ColourIsPickedByMouseKeyboardAndDialog) {
    robot.choose(field(), u"Red");
    EXPECT_EQ(picked(), RGB(255, 0, 0));
    EXPECT_EQ(std::exchange(dialog.choices, 0), 1);
    // An arrow key in the closed list selects the next entry and counts as a choice just like a
    // click.
    robot.key(VK_DOWN);
    EXPECT_EQ(picked(), RGB(255, 153, 0));
    EXPECT_EQ(std::exchange(dialog.choices, 0), 1);

    // The steps for the colour dialog are queued first, since choosing the last entry opens it and
    // does not return before it is closed.
    const auto custom = [&](auto lines) {
        robot.next(Robot::Colour, lines);
        robot.choose(field(), u"Other Color...");
    };
    custom([&](Seen colours) { // nothing happened
        EXPECT_EQ(colours.item(706).text(), u"0");
        robot.key(VK_ESCAPE);
    });
    EXPECT_EQ(picked(), RGB(255, 153, 0));
    EXPECT_EQ(dialog.choices, 0);

    custom([&](Seen colours) {
        // The double click selects the old number so that typing replaces it. This is the green
        // field, and with red and blue left at 0 the result is RGB(0, 200, 0).
        robot.doubleClick(colours.item(707));
        robot.type(u"200");
        robot.key(VK_RETURN);
    });
    EXPECT_EQ(picked(), RGB(0, 200, 0));
    EXPECT_EQ(dialog.choices, 1);
    custom([&](Seen colours) { // begins with the colour chosen last
        EXPECT_EQ(colours.item(707).text(), u"200");
        robot.key(VK_ESCAPE);
    });
    EXPECT_EQ(picked(), RGB(0, 200, 0));
}

TEST_F(Pickers, GridHasTheColourWhenItNotifies) {
    for (const COLORREF colour : {g_HLENamedColors[32].color, RGB(1, 2, 3)}) { // the second has no cell
        dialog.grid.SelectColor(colour);
        // Compares the copy made during the notification, not the grid's present state.
        EXPECT_EQ(dialog.notifiedColour, colour);
    }
}

TEST_F(Pickers, GridFollowsMouseAndArrows) {
    const CHLEColorGrid& grid = dialog.grid;
    const Seen window(dialog.grid);
    // Cells are 18 pixels wide and high, with 8 in a row below the one for automatic. Row 5
    // therefore begins with cell 33, which is named colour 32 because cell 0 is the automatic one.
    robot.click(window.at(5, 18 * 5 + 5)); // fifth row of colours
    EXPECT_EQ(grid.m_clrSelected, g_HLENamedColors[32].color);
    EXPECT_TRUE(window.focused());
    Robot::save(*window.picture(), "colour-grid");
    robot.drag({window.at(5, 95), window.at(23, 95), window.at(41, 95)});
    EXPECT_EQ(grid.m_nSelected, 35);
    // The click on 33 notifies once, the press on the same cell not at all, and the cells 34 and
    // 35 once each.
    EXPECT_EQ(std::exchange(dialog.cells, 0), 3);

    // Left and right go round between 0 and 56. Down adds 8, as from 3 to 11, but from 52 there is
    // no cell 60 and nothing moves. Up from the first row of colours leads to 0, and down from
    // there to 1. Without a selection the left key starts at 0.
    const struct {
        int from;
        UINT key;
        int to;
    } moves[] = {{0, VK_LEFT, 56}, {56, VK_RIGHT, 0}, {0, VK_UP, 0},   {0, VK_DOWN, 1},  {3, VK_UP, 0},
                 {3, VK_DOWN, 11}, {52, VK_DOWN, 52}, {9, VK_LEFT, 8}, {-1, VK_LEFT, 0}, {20, VK_HOME, 20}};
    for (const auto& move : moves) {
        dialog.grid.Select(move.from);
        // Select may notify as well, so the count starts again before the key is pressed.
        dialog.cells = 0;
        robot.key(move.key);
        EXPECT_EQ(grid.m_nSelected, move.to) << move.from << " key " << move.key;
        // A key that changes the cell notifies exactly once, and a key that does not is silent.
        EXPECT_EQ(dialog.cells, move.from != move.to);
    }

    dialog.cells = 0;
    dialog.grid.SelectColor(RGB(1, 2, 3)); // has no cell
    EXPECT_EQ(grid.m_nSelected, -1);
    EXPECT_EQ(grid.m_clrSelected, RGB(1, 2, 3));
    EXPECT_EQ(dialog.cells, 1);
    // Neither colour has a cell, so the selection stays at -1 and no second notification comes.
    dialog.grid.SelectColor(RGB(4, 5, 6));
    EXPECT_EQ(dialog.cells, 1);
    dialog.grid.SelectColor(HLE_AUTO_BACKGROUND);
    EXPECT_EQ(grid.m_nSelected, 0);
}

// ---- parents of the other class library ----

namespace {

// Counts what comes back to the control itself and then lets the base class do the work. Both
// calls depend on the parent, because Windows sends a combo box's commands and drawing requests
// there.
struct CountingCombo : CHLEColorComboBox {
    int choices = 0, drawings = 0;
    BOOL OnSelEndOk() override { return ++choices, CHLEColorComboBox::OnSelEndOk(); }
    void DrawItem(LPDRAWITEMSTRUCT item) override { ++drawings, CHLEColorComboBox::DrawItem(item); }
};

// Sends the notifications back to the control through CMfcMsgReflection, chained into an ATL
// message map.
struct FrameworkReflection : CWindowImpl<FrameworkReflection>, CMfcMsgReflection {
    BEGIN_MSG_MAP(FrameworkReflection)
    CHAIN_MSG_MAP(CMfcMsgReflection)
    END_MSG_MAP()
};
// Sends them back with ATL's own reflection, which turns them into messages with other numbers, so
// the control has to understand both ways.
struct HostReflection : CWindowImpl<HostReflection> {
    BEGIN_MSG_MAP(HostReflection)
    REFLECT_NOTIFICATIONS()
    END_MSG_MAP()
};

template <class Parent>
void tryUnder(Robot& robot) {
    Parent parent;
    RECT place{300, 100, 600, 300};
    parent.Create(nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
    CountingCombo combo;
    // The list is owner drawn, so without reflection the parent would get the drawing requests and
    // the entries would stay blank.
    combo.Create(WS_CHILD | WS_VISIBLE | CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS,
                 CRect(10, 10, 200, 150), CWnd::FromHandle(parent), 7);
    combo.Fill(TRUE, TRUE);
    robot.choose(Seen(combo), u"Gold");
    EXPECT_EQ(GetComboSelItemData(combo), int(RGB(255, 204, 0)));
    // A choice handled both as a reflected message and as an ordinary one would give 2.
    EXPECT_EQ(combo.choices, 1);
    EXPECT_GT(combo.drawings, 0);
    // The child goes first, and both windows are gone before their C++ objects leave the scope.
    combo.DestroyWindow();
    parent.DestroyWindow();
}

} // namespace

TEST_F(InsideLibrary, EachChoiceIsHeardOnceUnderEitherParent) {
    tryUnder<FrameworkReflection>(robot);
    tryUnder<HostReflection>(robot);
}
