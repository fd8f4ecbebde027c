// The list view: its rows alone, what it tells, columns, painting.
#include "platform/widgets/ListView.h"
#include "platform/widgets/Header.h"
#include "platform/widgets/ListRows.h"
#include "tests/platform/widgets/Panel.h"

#include <gtest/gtest.h>

namespace {

using Codes = Panel::Codes;
using platform::ListRows;
using platform::Selection;

// ---- the rows alone -------------------------------------------------------------------------------------

TEST(ListRows, TellWhoLosesBeforeWhoWins) {
    constexpr UINT both = LVIS_SELECTED | LVIS_FOCUSED;
    ListRows rows;
    for (int i = 0; i < 6; ++i)
        rows.insert(i, {});
    // What changesFor and changesTo return is put into the rows here, one change after another,
    // since each later list is worked out against the state left by the one before.
    const auto apply = [&](const std::vector<ListRows::Change>& changes) {
        std::vector<int> order;
        for (const ListRows::Change& change : changes) {
            rows.apply(change);
            order.push_back(change.row);
        }
        return order;
    };
    using Order = std::vector<int>;
    EXPECT_EQ(apply(rows.changesFor(4, both, both, true)), (Order{4}));
    EXPECT_EQ(apply(rows.changesFor(4, both, both, true)), (Order{})); // nothing new
    // With false at the end the row takes over alone: 4 loses selection and focus, then 1 wins
    // them. With true, as in the next line, 1 stays selected beside 2.
    EXPECT_EQ(apply(rows.changesFor(1, both, both, false)), (Order{4, 1}));
    EXPECT_EQ(apply(rows.changesFor(2, LVIS_SELECTED, LVIS_SELECTED, true)), (Order{2}));
    Selection wanted;
    wanted.click(0, false, false);
    // Now 1 and 2 are selected and 1 has the focus. Both lose, the focused one last, before 0
    // wins.
    EXPECT_EQ(apply(rows.changesTo(wanted)), (Order{2, 1, 0}));
    // -1 means every row; 0 is selected already and so is not in the list.
    EXPECT_EQ(apply(rows.changesFor(-1, LVIS_SELECTED, LVIS_SELECTED, true)), (Order{1, 2, 3, 4, 5}));
}

// ---- the control ----------------------------------------------------------------------------------------

struct View : Panel {
    // Row n gets the letter a + n and the data 100 + n. The data stays with its row when others
    // are inserted or deleted, so the tests can name rows by it. The notices from the set-up are
    // thrown away at the end.
    explicit View(DWORD style = 0, DWORD exStyle = 0, int count = 5)
        : view(add(WC_LISTVIEW, u"", LVS_REPORT | style | WS_TABSTOP, {10, 10, 260, 110})) {
        ask(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LPARAM(exStyle));
        addColumn(99, u"Name", 100); // beyond the end: the first one
        addColumn(99, u"State", 80);
        for (int row = 0; row < count; ++row)
            insert(row, std::u16string(u"row ") + char16_t(u'a' + row), row + 100);
        told();
    }
    LRESULT ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return SendMessage(view, message, wParam, lParam);
    }
    template <class T>
    LRESULT ask(UINT message, WPARAM wParam, T* record) {
        return ask(message, wParam, reinterpret_cast<LPARAM>(record));
    }
    LRESULT addColumn(int index, LPCWSTR title, int width) {
        LVCOLUMN column{};
        column.mask = LVCF_TEXT | LVCF_WIDTH;
        column.pszText = const_cast<LPWSTR>(title);
        column.cx = width;
        return ask(LVM_INSERTCOLUMNW, WPARAM(index), &column);
    }
    LRESULT insert(int row, std::u16string text, LPARAM data, UINT state = 0) {
        LVITEM item{};
        item.mask = LVIF_TEXT | LVIF_PARAM | LVIF_STATE;
        item.iItem = row;
        item.pszText = text.data();
        item.lParam = data;
        item.state = item.stateMask = state;
        return ask(LVM_INSERTITEMW, 0, &item);
    }
    void setState(int row, UINT state, UINT mask) {
        LVITEM item{};
        item.state = state;
        item.stateMask = mask;
        ask(LVM_SETITEMSTATE, WPARAM(row), &item);
    }
    // Item data of each row in the order in which its change was told.
    std::vector<LPARAM> watchChanges() { return std::exchange(changed, {}); }
    void watch() {
        answer = [this](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
            const auto* told = reinterpret_cast<const NMLISTVIEW*>(lParam);
            // lParam is such a record just for WM_NOTIFY, so the message is tested before the
            // pointer is read.
            if (message == WM_NOTIFY && told->hdr.code == LVN_ITEMCHANGED)
                changed.push_back(told->lParam);
            return {};
        };
    }
    Seen view;
    std::vector<LPARAM> changed;
};

// It gets such a press while it has the capture.
TEST(ListView, APressAboveItHitsNoCheckBox) {
    View view(0, LVS_EX_CHECKBOXES);
    // The selection is there to be lost: that it ends at -1 shows that the press did arrive and
    // counted as one beside the rows. Without the capture a point above the view would not reach
    // it.
    view.setState(1, LVIS_SELECTED, LVIS_SELECTED);
    const RECT place = view.view.rectangle();
    SetCapture(view.view);
    view.robot.click(POINT{place.left + 20, place.top - 5});
    EXPECT_EQ(view.view.selected(), -1);
    EXPECT_FALSE(view.view.ticked(u"row a"));
}

TEST(ListView, TellsOfRealChangesOnly) {
    constexpr UINT both = LVIS_SELECTED | LVIS_FOCUSED;
    View view(LVS_SINGLESEL);
    view.watch();
    using Data = std::vector<LPARAM>;
    view.setState(1, both, both);
    EXPECT_EQ(view.watchChanges(), (Data{101}));
    view.setState(1, both, both);
    EXPECT_EQ(view.watchChanges(), Data{});
    view.setState(3, both, both);
    EXPECT_EQ(view.watchChanges(), (Data{101, 103}));
    // The new row pushes the others down by one. 103 gives up its state before the new row, 7,
    // gets it, and the click on row 2 below then meets 101.
    view.insert(0, u"new", 7, both);
    EXPECT_EQ(view.watchChanges(), (Data{103, 7}));
    view.robot.click(view.view.row(2));
    EXPECT_EQ(view.watchChanges(), (Data{7, 101}));
    // 101 goes away together with its selection, and that is not told as a change.
    view.ask(LVM_DELETEITEM, 2);
    EXPECT_EQ(view.watchChanges(), Data{});
}

TEST(ListView, SelectsSeveralWithKeys) {
    View view;
    view.robot.click(view.view.row(1));
    view.robot.click(view.view.row(3), {VK_SHIFT});
    EXPECT_EQ(view.view.selection(), (std::vector{1, 2, 3}));
    view.robot.click(view.view.row(2), {VK_CONTROL});
    EXPECT_EQ(view.view.selection(), (std::vector{1, 3}));
    view.robot.click(view.view.row(3)); // of several selected: this one alone
    EXPECT_EQ(view.view.selection(), (std::vector{3}));
    view.robot.key(VK_UP, {VK_SHIFT});
    EXPECT_EQ(view.view.selection(), (std::vector{2, 3}));
    // All five rows begin with "row ", so the letters have to add up to one search; the last one
    // picks row 4.
    view.robot.type(u"row e");
    EXPECT_EQ(view.view.selection(), (std::vector{4}));
}

TEST(ListView, TogglesABoxAtThePressAndTellsTheClickAtItsEnd) {
    View view(0, LVS_EX_CHECKBOXES);
    SetFocus(view.view);
    // Takes out the notices of the focus, which would otherwise stand before those of the click.
    view.told();
    view.robot.click(view.view.box(u"row b"));
    EXPECT_EQ(view.told(), (Codes{int(LVN_ITEMCHANGING), int(LVN_ITEMCHANGED), int(NM_CLICK)}));
    EXPECT_TRUE(view.view.ticked(u"row b"));
    EXPECT_EQ(view.view.selection(), std::vector<int>{});
    view.robot.click(view.view.row(2));
    view.robot.key(VK_SPACE);
    EXPECT_TRUE(view.view.ticked(u"row c"));
    // State image 1 is the empty box and 2 the ticked one, so a box can also be cleared by a
    // message.
    view.setState(1, INDEXTOSTATEIMAGEMASK(1), LVIS_STATEIMAGEMASK);
    EXPECT_FALSE(view.view.ticked(u"row b"));
}

TEST(ListView, StartsADragOfAllThatIsSelected) {
    View view;
    view.robot.click(view.view.row(1));
    view.robot.click(view.view.row(2), {VK_SHIFT});
    view.told();
    // A press on one of several selected rows must not single it out while a drag may still
    // follow; else row 2 would be lost and a change told before LVN_BEGINDRAG.
    view.robot.drag({view.view.row(1), view.view.row(4)});
    EXPECT_EQ(view.told(), (Codes{int(LVN_BEGINDRAG)}));
    EXPECT_EQ(view.view.selection(), (std::vector{1, 2}));
}

TEST(ListView, EditsALabel) {
    const struct {
        const char* name;
        UINT key;
        LRESULT accepted;
        std::u16string text;
    } cases[] = {
        {"accepted", VK_RETURN, TRUE, u"other"},
        {"refused by the parent", VK_RETURN, FALSE, u"row a"},
        {"given up", VK_ESCAPE, TRUE, u"row a"},
    };
    for (const auto& each : cases) {
        View view(LVS_EDITLABELS);
        std::vector<std::u16string> ends;
        view.answer = [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
            const auto* told = reinterpret_cast<const NMLVDISPINFO*>(lParam);
            if (message != WM_NOTIFY || told->hdr.code != LVN_ENDLABELEDIT)
                return {};
            ends.push_back(told->item.pszText ? told->item.pszText : u"-");
            return each.accepted;
        };
        view.robot.click(view.view.row(0));
        // The pause keeps the two clicks from counting as a double click. After the second one the
        // view waits before it opens the field, so time has to pass again.
        view.robot.pass(1000);
        view.robot.click(view.view.row(0)); // a second, slow click
        view.robot.pass(1000);
        // Without a field the letters below would go to the view and search its rows.
        ASSERT_TRUE(view.ask(LVM_GETEDITCONTROL)) << each.name;
        view.robot.type(u"other");
        view.robot.key(each.key);
        // The parent hears the new text even when it refuses it; the row then keeps its old one.
        // After Escape the TRUE in the table has no effect.
        EXPECT_EQ(view.view.rows()[0], each.text) << each.name;
        EXPECT_EQ(ends, std::vector<std::u16string>{each.key == VK_ESCAPE ? u"-" : u"other"}) << each.name;
        EXPECT_TRUE(view.view.focused()) << each.name;
    }
}

TEST(ListView, HasColumnsThatAreDragged) {
    View view;
    const Seen header = reinterpret_cast<HWND>(view.ask(LVM_GETHEADER));
    EXPECT_EQ(GetDlgCtrlID(header), 0);
    UINT last = 0;
    view.answer = [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        // The header is a child of the view, yet its notices reach the panel, with the header
        // itself as the sender.
        if (message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->hwndFrom == HWND(header))
            last = reinterpret_cast<const NMHDR*>(lParam)->code;
        return {};
    };
    // The first column ends at 100; pulled by 30 it becomes 130 wide, so 150 in the click below
    // lies in the second column.
    view.robot.drag({header.at(100, 8), header.at(130, 8)});
    EXPECT_EQ(last, HDN_ENDTRACKW);
    EXPECT_EQ(view.ask(LVM_GETCOLUMNWIDTH, 0), 130);
    view.told();
    view.robot.click(header.at(150, 8));
    EXPECT_EQ(view.told(), (Codes{int(HDN_ITEMCLICKW), int(LVN_COLUMNCLICK)}));

    int order[] = {1, 0};
    view.ask(LVM_SETCOLUMNORDERARRAY, 2, order);
    // For this message left goes in as the part wanted and top as the column, here 1. Its place
    // starts at 0 because the new order shows it first.
    RECT place{LVIR_BOUNDS, 1, 0, 0};
    view.ask(LVM_GETSUBITEMRECT, 0, &place);
    EXPECT_EQ(place.left, 0);
}

TEST(ListView, LetsItsParentTakePartInPainting) {
    View view(0, LVS_EX_FULLROWSELECT, 2);
    std::vector<std::pair<DWORD, int>> stages;
    view.answer = [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        if (message != WM_NOTIFY || reinterpret_cast<const NMHDR*>(lParam)->code != NM_CUSTOMDRAW)
            return {};
        auto& draw = *reinterpret_cast<NMLVCUSTOMDRAW*>(lParam);
        // CDDS_ITEMPREPAINT contains the CDDS_ITEM bit and CDDS_PREPAINT does not; the latter
        // concerns the whole view, so -1 is noted instead of a row.
        stages.emplace_back(draw.nmcd.dwDrawStage,
                            draw.nmcd.dwDrawStage & CDDS_ITEM ? int(draw.nmcd.dwItemSpec) : -1);
        switch (draw.nmcd.dwDrawStage) {
        case CDDS_PREPAINT:
            // Without this answer the stages for the rows would not come.
            return CDRF_NOTIFYITEMDRAW;
        case CDDS_ITEMPREPAINT:
            draw.clrTextBk = RGB(1, 2, 3);
            // Row 0, with data 100, is skipped and so gets no later stage. For row 1 CDRF_NEWFONT
            // makes the view take the changed record, and CDRF_NOTIFYPOSTPAINT asks for the last
            // stage.
            return draw.nmcd.lItemlParam == 100 ? CDRF_SKIPDEFAULT : CDRF_NEWFONT | CDRF_NOTIFYPOSTPAINT;
        }
        return CDRF_DODEFAULT;
    };
    InvalidateRect(view.view, nullptr, TRUE);
    UpdateWindow(view.view);
    EXPECT_EQ(
        stages,
        (std::vector<std::pair<DWORD, int>>{
            {CDDS_PREPAINT, -1}, {CDDS_ITEMPREPAINT, 0}, {CDDS_ITEMPREPAINT, 1}, {CDDS_ITEMPOSTPAINT, 1}}));
    RECT row{LVIR_BOUNDS, 0, 0, 0};
    view.ask(LVM_GETITEMRECT, 1, &row);
    EXPECT_EQ(view.view.pixel(row.right - 3, row.top + 3), RGB(1, 2, 3));
    // Three pixels above row 1 lies row 0. Its colour was set as well, but the row was not
    // painted.
    EXPECT_EQ(view.view.pixel(row.right - 3, row.top - 3), GetSysColor(COLOR_WINDOW));
}

TEST(ListView, SetsExtendedStylesByMask) {
    View view(0, LVS_EX_CHECKBOXES);
    // The mask in wParam confines the change to its own bits, so the check boxes stay.
    view.ask(LVM_SETEXTENDEDLISTVIEWSTYLE, LVS_EX_FULLROWSELECT, LVS_EX_FULLROWSELECT);
    EXPECT_EQ(view.ask(LVM_GETEXTENDEDLISTVIEWSTYLE), LRESULT(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT));
    view.ask(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_GRIDLINES); // all of them
    EXPECT_EQ(view.ask(LVM_GETEXTENDEDLISTVIEWSTYLE), LRESULT(LVS_EX_GRIDLINES));
}

TEST(ListView, ShortensPathsOnlyInAColumnOfFiles) {
    View panel(0, 0, 0);
    panel.insert(0, u"/scans/of/the/harbour/one.png", 0);
    const auto fitted = [&] {
        // LVSCW_AUTOSIZE fits the column to its longest text, so the width tells how much of the
        // path the view means to show.
        panel.ask(LVM_SETCOLUMNWIDTH, 0, LVSCW_AUTOSIZE);
        return panel.ask(LVM_GETCOLUMNWIDTH);
    };
    const LRESULT whole = fitted();
    LVCOLUMN column{};
    column.mask = LVCF_FMT;
    column.fmt = LVCFMT_LEFT | platform::columnOfFiles;
    panel.ask(LVM_SETCOLUMNW, 0, &column);
    EXPECT_LT(fitted(), whole / 2);
}

} // namespace
