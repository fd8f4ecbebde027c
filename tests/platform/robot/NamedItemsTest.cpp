// Things inside controls are found by the name a person reads, and clicked where they are.
#include "platform/atl/Window.h"
#include "platform/robot/Robot.h"
#include "platform/user/Menu.h"
#include "platform/user/ScrollBar.h"
#include "platform/widgets/Header.h"
#include "platform/widgets/ListBox.h"
#include "platform/widgets/ListView.h"
#include "platform/widgets/Tab.h"
#include "platform/widgets/ToolBar.h"
#include "platform/widgets/ToolTips.h"
#include "platform/widgets/TreeView.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

using Texts = std::vector<std::u16string>;

// The fixture is itself the window that holds the control under test. SetUp opens it, make() puts
// a control into it, and the ids of commands that reach it are collected in `commands`.
class NamedItems : public testing::Test,
                   public CWindowImpl<NamedItems, CWindow, CWinTraits<WS_POPUP | WS_VISIBLE>> {
public:
    BEGIN_MSG_MAP(NamedItems)
    if (uMsg == WM_COMMAND)
        commands.push_back(int(LOWORD(wParam)));
    END_MSG_MAP()

    Robot robot;
    std::vector<int> commands;

    // The window exists from here to TearDown, which closes it before the robot, a member, is
    // destroyed.
    void SetUp() override {
        RECT place{20, 20, 420, 320};
        Create(nullptr, place);
    }
    void TearDown() override { DestroyWindow(); }

    // The sunken edge makes the client area smaller than the rectangle, so points must be worked
    // out from the control itself. The controls go down with their parent window.
    Seen make(LPCWSTR className, DWORD style) {
        RECT inside{10, 10, 310, 170};
        return CWindow().Create(className, m_hWnd, inside, nullptr,
                                WS_CHILD | WS_VISIBLE | WS_TABSTOP | style, WS_EX_CLIENTEDGE, 7u);
    }
};

// The Windows structures ask for a writable pointer even where the text is merely read, as in the
// insertions here.
LPWSTR text(LPCWSTR constant) { return const_cast<LPWSTR>(constant); }

} // namespace

TEST_F(NamedItems, OfAListView) {
    const Seen list = make(WC_LISTVIEWW, LVS_REPORT);
    ::SendMessage(list, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
    // The width doubles as the mark of the column: 120 goes to index 0, 80 to index 1.
    for (const auto& [name, width] : {std::pair(u"Page", 120), std::pair(u"Words", 80)}) {
        LVCOLUMNW column{.mask = LVCF_TEXT | LVCF_WIDTH, .cx = width, .pszText = text(name)};
        ::SendMessage(list, LVM_INSERTCOLUMNW, WPARAM(width == 80), LPARAM(&column));
    }
    for (int row = 0; row < 30; ++row) {
        const std::u16string name = u"Page " + fromUtf8(std::to_string(row + 1));
        LVITEMW item{.mask = LVIF_TEXT, .iItem = row, .pszText = text(name.c_str())};
        ::SendMessage(list, LVM_INSERTITEMW, 0, LPARAM(&item));
        // Inserting a row fills its first column; the second needs a call of its own.
        item = {.mask = LVIF_TEXT, .iItem = row, .iSubItem = 1, .pszText = text(u"12")};
        ::SendMessage(list, LVM_SETITEMW, 0, LPARAM(&item));
    }
    EXPECT_EQ(list.rows().size(), 30u);
    EXPECT_EQ(list.cell(4, 1), u"12");

    // Names are matched whole: "Page 2" is row 1, though "Page 20" starts the same way. The
    // control key adds row 3 to the selection.
    robot.click(list.row(u"Page 2"));
    robot.click(list.row(u"Page 4"), {VK_CONTROL});
    EXPECT_EQ(list.selection(), (std::vector<int>{1, 3}));
    // A click without keys drops the earlier selection and starts at row 24; Shift extends it to
    // 26. That second click falls on another column, which selects because of
    // LVS_EX_FULLROWSELECT.
    robot.click(list.row(u"Page 25")); // out of sight until now
    robot.click(list.cellAt(26, 1), {VK_SHIFT});
    EXPECT_EQ(list.selection(), (std::vector<int>{24, 25, 26}));
    EXPECT_GT(list.scroll(SB_VERT).position, 0);

    robot.click(list.box(u"Page 3"));
    EXPECT_TRUE(list.ticked(u"Page 3"));
    EXPECT_FALSE(list.ticked(u"Page 4"));

    // The line to the right of column 0. Pulling it 30 pixels takes the width from 120 to 150.
    const POINT edge = list.divider(0);
    robot.drag({edge, POINT{edge.x + 30, edge.y}});
    EXPECT_EQ(::SendMessage(list, LVM_GETCOLUMNWIDTH, 0, 0), 150);
}

TEST_F(NamedItems, OfATree) {
    const Seen tree = make(WC_TREEVIEWW, TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_CHECKBOXES);
    // Returns the new item's handle in a form that serves as the parent of a further call.
    const auto add = [&](LPARAM parent, LPCWSTR name) {
        TVINSERTSTRUCTW item{};
        item.hParent = reinterpret_cast<HTREEITEM>(parent);
        item.hInsertAfter = TVI_LAST;
        item.item.mask = TVIF_TEXT;
        item.item.pszText = text(name);
        return ::SendMessage(tree, TVM_INSERTITEMW, 0, LPARAM(&item));
    };
    const LPARAM bars = add(LPARAM(TVI_ROOT), u"Tool bars");
    add(bars, u"Standard");
    add(LPARAM(TVI_ROOT), u"Menus");
    // The child is listed right after its parent although the branch is still closed. The click on
    // the expander below opens it, and `selected` counts in this same order, so "Standard" is 1.
    EXPECT_EQ(tree.rows(), (Texts{u"Tool bars", u"Standard", u"Menus"}));

    robot.click(tree.expander(u"Tool bars"));
    robot.click(tree.row(u"Standard"));
    EXPECT_EQ(tree.selected(), 1);
    robot.click(tree.box(u"Standard"));
    EXPECT_TRUE(tree.ticked(u"Standard"));
    EXPECT_FALSE(tree.ticked(u"Menus"));
}

TEST_F(NamedItems, OfTabsAndListBoxes) {
    const Seen tabs = make(WC_TABCONTROLW, 0);
    // Index 9 lies beyond the end, so each tab is put after the last one.
    for (const LPCWSTR name : {u"General", u"Colours"}) {
        TCITEMW item{};
        item.mask = TCIF_TEXT;
        item.pszText = text(name);
        ::SendMessage(tabs, TCM_INSERTITEMW, 9, LPARAM(&item));
    }
    robot.click(tabs.row(u"Colours"));
    EXPECT_EQ(tabs.selected(), 1);
    ::DestroyWindow(tabs);

    const Seen list = make(WC_LISTBOXW, LBS_NOTIFY | WS_VSCROLL);
    for (int i = 0; i < 40; ++i)
        ::SendMessage(list, LB_ADDSTRING, 0, LPARAM(fromUtf8("Entry " + std::to_string(i)).c_str()));
    // 40 entries do not fit into the box, so the list has to be scrolled before this one can be
    // clicked.
    robot.click(list.row(u"Entry 35"));
    EXPECT_EQ(list.selected(), 35);
}

TEST_F(NamedItems, ATipAppearsWhereThePointerRests) {
    const CWindow tips =
        CWindow().Create(TOOLTIPS_CLASSW, m_hWnd, nullptr, nullptr, WS_POPUP | TTS_ALWAYSTIP);
    // TTF_SUBCLASS lets the tip watch the mouse messages of the window by itself. The rectangle is
    // in the window's client coordinates: 10, 10 lies outside it and shows nothing after two
    // seconds, 60, 60 inside.
    TTTOOLINFOW tool{.cbSize = sizeof tool, .uFlags = TTF_SUBCLASS, .hwnd = m_hWnd};
    tool.rect = {50, 50, 100, 100};
    tool.lpszText = text(u"Page 3");
    tips.SendMessage(TTM_ADDTOOLW, 0, LPARAM(&tool));
    robot.move(Seen(m_hWnd).at(10, 10));
    robot.pass(2000);
    EXPECT_EQ(robot.tip(), u"");
    robot.move(Seen(m_hWnd).at(60, 60));
    robot.pass(2000);
    EXPECT_EQ(robot.tip(), u"Page 3");
}

TEST_F(NamedItems, OfAToolBarAndAMenu) {
    const Seen bar = make(TOOLBARCLASSNAMEW, 0);
    ::SendMessage(bar, TB_BUTTONSTRUCTSIZE, sizeof(TBBUTTON), 0);
    // Cleared, since just the command and the state are set below. The tool bar must be told the
    // size of this structure before buttons are added.
    TBBUTTON buttons[3]{};
    for (int i = 0; i < 3; ++i) {
        buttons[i].idCommand = 100 + i;
        buttons[i].fsState = TBSTATE_ENABLED;
    }
    ::SendMessage(bar, TB_ADDBUTTONSW, 3, LPARAM(buttons));
    // Buttons have no text here, so they are found by their command.
    robot.click(bar.button(101));
    EXPECT_EQ(commands, std::vector<int>{101});

    const HMENU menu = CreatePopupMenu(), more = CreatePopupMenu();
    AppendMenu(menu, MF_STRING, 201, u"&Copy\tCtrl+C");
    AppendMenu(more, MF_STRING, 202, u"&Everything");
    // The submenu now belongs to `menu`, and the DestroyMenu at the end takes both.
    AppendMenu(menu, MF_POPUP, UINT_PTR(more), u"&Select");
    // Prepared first because TrackPopupMenu blocks until a choice is made. The names come without
    // the & and without the shortcut after the tab.
    robot.next(Robot::Menu, [&](Seen open) {
        EXPECT_EQ(open.rows(), (Texts{u"Copy", u"Select"}));
        robot.click(open.row(u"Select"));
        // The submenu has just opened on top, so it is the first window in the list.
        robot.click(robot.windows().front().row(u"Everything"));
    });
    // TPM_RETURNCMD makes the call return the chosen command instead of sending it to the window.
    EXPECT_EQ(TrackPopupMenu(menu, TPM_RETURNCMD, 200, 200, 0, m_hWnd, nullptr), 202);
    DestroyMenu(menu);
}
