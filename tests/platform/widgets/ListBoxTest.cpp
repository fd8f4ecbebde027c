// List boxes: search and order, selection, owner draw.
#include "platform/widgets/ListBox.h"
#include "platform/widgets/ListItems.h"
#include "tests/platform/widgets/Panel.h"

#include <gtest/gtest.h>

namespace {

using Codes = Panel::Codes;
using platform::ListItems;

TEST(ListItems, FindAndSort) {
    ListItems items;
    // Capitals do not count in the order: by code units Pea would come before apricot. Where one
    // text begins another, the shorter goes first, so Pea stands before pear.
    for (const auto text : {u"pear", u"Apple", u"apricot", u"Pea"})
        items.insertSorted({text});
    std::vector<std::u16string> order;
    for (int row = 0; row < items.count(); ++row)
        order.push_back(items[row].text);
    EXPECT_EQ(order, (std::vector<std::u16string>{u"Apple", u"apricot", u"Pea", u"pear"}));

    using enum ListItems::Match;
    const struct {
        std::u16string text;
        // The row before the first one looked at. -1 starts at the top; 1 looks at rows 2 and 3
        // and then at 0, where it finds Apple.
        int after;
        ListItems::Match match;
        int row;
    } cases[] = {
        {u"ap", -1, Beginning, 0}, {u"AP", 0, Beginning, 1}, {u"ap", 1, Beginning, 0}, // goes round
        {u"pea", -1, Whole, 2},    {u"pear", -1, Whole, 3},  {u"x", -1, Beginning, -1},
    };
    for (const auto& each : cases)
        EXPECT_EQ(items.find(each.text, each.after, each.match), each.row);
}

// Ten rows, so a letter's place gives its row: a is 0 and i is 8. Without LBS_NOTIFY the parent
// would not hear of selections.
struct List : Panel {
    explicit List(DWORD style)
        : list(add(WC_LISTBOX, u"", style | LBS_NOTIFY | WS_VSCROLL, {10, 10, 110, 110})) {
        for (const auto text : {u"a", u"b", u"c", u"d", u"e", u"f", u"g", u"h", u"i", u"j"})
            SendMessage(list, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
    }
    Seen list;
};

TEST(ListBox, SelectsAsItsStyleSays) {
    const struct {
        const char* name;
        DWORD style;
        std::vector<int> rows; // after clicks on 1, with Shift on 3, with Control on 2
    } cases[] = {
        {"one", 0, {2}},
        {"several by clicks", LBS_MULTIPLESEL, {1, 2, 3}},
        {"several by keys", LBS_EXTENDEDSEL, {1, 3}},
    };
    // With a single selection the last click wins, whatever key is held. LBS_MULTIPLESEL flips the
    // clicked row and ignores the keys, so 1, 3 and 2 add up. LBS_EXTENDEDSEL takes 1 to 3 with
    // Shift, and Control then takes 2 out again.
    for (const auto& each : cases) {
        List list(each.style);
        list.robot.click(list.list.row(1));
        list.robot.click(list.list.row(3), {VK_SHIFT});
        list.robot.click(list.list.row(2), {VK_CONTROL});
        EXPECT_EQ(list.list.selection(), each.rows) << each.name;
        EXPECT_EQ(list.told(), (Codes{LBN_SETFOCUS, LBN_SELCHANGE, LBN_SELCHANGE, LBN_SELCHANGE}))
            << each.name;
    }
}

TEST(ListBox, TellsOnlyWhatAPersonDoes) {
    List list(0);
    SendMessage(list.list, LB_SETCURSEL, 4, 0);
    // -1 starts the search at the top, so b in row 1 replaces the row set before. The keys below
    // go on from there: down to 2, up to 1, then i jumps to 8.
    SendMessage(list.list, LB_SELECTSTRING, WPARAM(-1), reinterpret_cast<LPARAM>(u"b"));
    EXPECT_EQ(list.told(), Codes{});
    SetFocus(list.list);
    list.robot.key(VK_DOWN);
    list.robot.key(VK_UP);
    list.robot.type(u"i");
    EXPECT_EQ(list.told(), (Codes{LBN_SETFOCUS, LBN_SELCHANGE, LBN_SELCHANGE, LBN_SELCHANGE}));
    EXPECT_EQ(list.list.selected(), 8);
    // Row 8 is selected already, yet the double click tells LBN_SELCHANGE once more.
    list.robot.doubleClick(list.list.row(8));
    EXPECT_EQ(list.told(), (Codes{LBN_SELCHANGE, LBN_DBLCLK}));
}

TEST(ListBox, ScrollsToWhatIsSelected) {
    List list(0);
    EXPECT_TRUE(list.list.scroll(SB_VERT).shown);
    RECT place{};
    SendMessage(list.list, LB_GETITEMRECT, 0, reinterpret_cast<LPARAM>(&place));
    EXPECT_EQ(list.list.size().cy % place.bottom, 0); // no row is cut off
    SetFocus(list.list);
    list.robot.key(VK_END);
    const LRESULT top = SendMessage(list.list, LB_GETTOPINDEX, 0, 0);
    // The last row stands at the bottom: if 6 rows fit, the top one is 4. One notch of the wheel
    // then goes back three rows, but not above 0.
    EXPECT_EQ(top, 10 - list.list.size().cy / place.bottom);
    list.robot.wheel(list.list, 1);
    EXPECT_EQ(SendMessage(list.list, LB_GETTOPINDEX, 0, 0), std::max<LRESULT>(top - 3, 0));
}

TEST(ListBox, AsksItsOwnerForHeightOrderAndLook) {
    Panel panel;
    // These die before the panel does. Its destructor drops the answer before it destroys the
    // window, so WM_DELETEITEM for the rows left over does not reach the dead vectors.
    std::vector<UINT> drawn;
    std::vector<UINT_PTR> deleted;
    panel.answer = [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        if (message == WM_MEASUREITEM) {
            auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
            item.itemHeight = UINT(10 * item.itemData);
        } else if (message == WM_COMPAREITEM) {
            const auto& item = *reinterpret_cast<const COMPAREITEMSTRUCT*>(lParam);
            return item.itemData1 < item.itemData2 ? 1 : -1; // the greater one first
        } else if (message == WM_DRAWITEM) {
            drawn.push_back(UINT(reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)->itemData));
        } else if (message == WM_DELETEITEM) {
            deleted.push_back(reinterpret_cast<const DELETEITEMSTRUCT*>(lParam)->itemData);
        }
        return {};
    };
    // Without LBS_HASSTRINGS the number given to LB_ADDSTRING is the item's data itself, not a
    // pointer to text. The callback above works on it: 1, 3, 2 are sorted to 3, 2, 1, and row 1 is
    // 10 * 2 = 20 high.
    const Seen list = panel.add(WC_LISTBOX, u"", LBS_OWNERDRAWVARIABLE | LBS_SORT, {10, 10, 110, 110});
    for (const int data : {1, 3, 2})
        SendMessage(list, LB_ADDSTRING, 0, data);
    panel.robot.idle();
    EXPECT_EQ(drawn, (std::vector<UINT>{3, 2, 1}));
    EXPECT_EQ(SendMessage(list, LB_GETITEMHEIGHT, 1, 0), 20);
    SendMessage(list, LB_DELETESTRING, 0, 0);
    EXPECT_EQ(deleted, (std::vector<UINT_PTR>{3}));
}

} // namespace
