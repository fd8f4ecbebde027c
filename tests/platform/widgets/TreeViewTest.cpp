// The tree view: its items alone, what it tells, how it is used.
#include "platform/widgets/TreeView.h"
#include "platform/widgets/TreeItems.h"
#include "tests/platform/widgets/Panel.h"

#include <gtest/gtest.h>

#include <set>

namespace {

using Codes = Panel::Codes;

TEST(TreeItems, InsertWhereToldAndNeverReuseAHandle) {
    platform::TreeItems items;
    // The reference is used again after more items have been inserted, so insert() must not move
    // the items that exist.
    platform::TreeItem& parent = items.insert(items.root(), TVI_LAST, u"parent");
    const HTREEITEM middle = items.insert(parent, TVI_LAST, u"m").handle;
    items.insert(parent, TVI_FIRST, u"first");
    items.insert(parent, middle, u"after m");
    // Sorting finds the place by text: "n" comes after all three that are there, although these
    // are not in order themselves.
    items.insert(parent, TVI_SORT, u"n");
    std::vector<std::u16string> order;
    for (const auto& child : parent.children)
        order.push_back(child->text);
    EXPECT_EQ(order, (std::vector<std::u16string>{u"first", u"m", u"after m", u"n"}));

    // Each item is removed before the next is inserted, so a handle that was made from a freed
    // place could come back. The set refuses a duplicate, and `second` is then false.
    std::set<HTREEITEM> handles;
    for (int i = 0; i < 3; ++i) {
        platform::TreeItem& item = items.insert(items.root(), TVI_LAST, u"");
        EXPECT_TRUE(handles.insert(item.handle).second);
        items.remove(item);
    }
    // Removing an item takes its children along, so the handle of "m" no longer finds anything.
    // The root is still there but isn't counted.
    items.remove(parent);
    EXPECT_EQ(items.find(middle), nullptr);
    EXPECT_EQ(items.count(), 0);
}

// A panel with one tree: "one" with the children "one.a" and "one.b", then "two". Nothing is
// selected or expanded by the tests' own doing when a test begins.
struct Tree : Panel {
    explicit Tree(DWORD style = 0)
        : tree(add(WC_TREEVIEW, u"", style | TVS_HASBUTTONS | TVS_LINESATROOT | WS_TABSTOP,
                   {10, 10, 210, 160})) {
        one = insert(TVI_ROOT, u"one");
        insert(one, u"one.a");
        insert(one, u"one.b");
        two = insert(TVI_ROOT, u"two");
        // told() hands over the codes since its last call, so this drops whatever the building of
        // the tree has caused.
        told();
    }
    LRESULT ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return SendMessage(tree, message, wParam, lParam);
    }
    HTREEITEM insert(HTREEITEM parent, const char16_t* text) {
        TVINSERTSTRUCT what{};
        what.hParent = parent;
        what.hInsertAfter = TVI_LAST;
        what.item.mask = TVIF_TEXT;
        // The structure has no const text, since it also serves for reading items; inserting only
        // reads it.
        what.item.pszText = const_cast<LPWSTR>(text);
        return reinterpret_cast<HTREEITEM>(ask(TVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&what)));
    }
    HTREEITEM selected() { return reinterpret_cast<HTREEITEM>(ask(TVM_GETNEXTITEM, TVGN_CARET)); }
    Seen tree;
    // Filled in the constructor's body, because insert() needs the finished window.
    HTREEITEM one, two;
};

// A selection is told before and after it happens, and selecting the same item again tells
// nothing. When the selected item is deleted, the owner hears of the deletion and then of the new
// selection, but isn't asked first.
TEST(TreeView, TellsOfEverySelection) {
    const Codes change{int(TVN_SELCHANGINGW), int(TVN_SELCHANGEDW)};
    Tree tree;
    tree.ask(TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(tree.two));
    EXPECT_EQ(tree.told(), change);
    tree.ask(TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(tree.two));
    EXPECT_EQ(tree.told(), Codes{});
    tree.ask(TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(tree.two));
    EXPECT_EQ(tree.told(), (Codes{int(TVN_DELETEITEMW), int(TVN_SELCHANGEDW)}));
    EXPECT_EQ(tree.selected(), tree.one);

    tree.answer = [](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        // Only for WM_NOTIFY is lParam a pointer to NMHDR, so the message has to be tested first.
        if (message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->code == TVN_SELCHANGINGW)
            return TRUE; // stay
        return {};
    };
    // Item 0 asks for no selection at all; the TRUE from above must keep "one" selected.
    tree.ask(TVM_SELECTITEM, TVGN_CARET, 0);
    EXPECT_EQ(tree.selected(), tree.one);
}

// The listener notes the state of the box during each click: still empty at the first, still
// ticked at the second. The box toggles afterwards whether the listener answers FALSE or TRUE.
TEST(TreeView, TogglesABoxAfterTheClickIsTold) {
    for (const LRESULT answered : {FALSE, TRUE}) {
        Tree tree(TVS_CHECKBOXES);
        std::vector<bool> before;
        tree.answer = [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
            if (message != WM_NOTIFY || reinterpret_cast<const NMHDR*>(lParam)->code != NM_CLICK)
                return {};
            before.push_back(tree.tree.ticked(u"two"));
            return answered;
        };
        tree.robot.click(tree.tree.box(u"two"));
        EXPECT_TRUE(tree.tree.ticked(u"two"));
        tree.robot.click(tree.tree.box(u"two")); // soon after: no double click on boxes
        EXPECT_FALSE(tree.tree.ticked(u"two"));
        EXPECT_EQ(before, (std::vector{false, true}));
    }
}

TEST(TreeView, IsWalkedByKeyboardAndOpenedByMouse) {
    Tree tree;
    const auto shown = [&] {
        // The handle goes in wParam and the mask of wanted state bits in lParam.
        return tree.ask(TVM_GETITEMSTATE, reinterpret_cast<WPARAM>(tree.one), TVIS_EXPANDED) != 0;
    };
    tree.robot.click(tree.tree.expander(u"one"));
    EXPECT_TRUE(shown());
    tree.robot.click(tree.tree.row(u"one.b"));
    tree.robot.key(VK_LEFT); // to its parent
    EXPECT_EQ(tree.selected(), tree.one);
    // The same key now closes the item, since the selection stands on an open parent. The key down
    // then passes over the hidden children and reaches "two".
    tree.robot.key(VK_LEFT);
    EXPECT_FALSE(shown());
    tree.robot.key(VK_DOWN);
    EXPECT_EQ(tree.selected(), tree.two);
    tree.robot.doubleClick(tree.tree.row(u"one"));
    EXPECT_TRUE(shown());

    tree.robot.click(tree.tree.row(u"one.a"));
    tree.robot.click(tree.tree.expander(u"one")); // closes over the selection
    EXPECT_EQ(tree.selected(), tree.one);
}

} // namespace
