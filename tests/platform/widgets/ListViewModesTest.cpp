// List views whose parent owns the rows, and those that show tiles.
#include "platform/core/Text.h"
#include "platform/widgets/Header.h"
#include "platform/widgets/ListView.h"
#include "tests/platform/widgets/Panel.h"

#include <gtest/gtest.h>

namespace {

// With LVS_OWNERDATA the list keeps no texts or images of its own; hear() supplies them when
// asked. The answer is set before the rows go in, so a notice about an insertion would already
// stand in heard.
struct OwnedList : Panel {
    explicit OwnedList(DWORD style = LVS_REPORT)
        : list(add(WC_LISTVIEW, u"", style | LVS_OWNERDATA, {10, 10, 210, 210})) {
        answer = [this](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
            if (message == WM_NOTIFY)
                hear(*reinterpret_cast<NMHDR*>(lParam));
            return {};
        };
        const LVCOLUMNW column{.mask = LVCF_WIDTH, .cx = 100};
        SendMessage(list, LVM_INSERTCOLUMNW, 0, LPARAM(&column));
        for (int row = 0; row < 8; ++row) {
            const LVITEMW item{.iItem = row};
            SendMessage(list, LVM_INSERTITEMW, 0, LPARAM(&item));
        }
    }
    void hear(NMHDR& header) {
        if (header.code == LVN_GETDISPINFOW) {
            LVITEMW& item = reinterpret_cast<NMLVDISPINFOW&>(header).item;
            const WCHAR name[] = {WCHAR('A' + item.iItem), 0};
            // The text goes into the asker's own buffer, cut to its cchTextMax, and just when the
            // mask wants it.
            if (item.mask & LVIF_TEXT)
                lstrcpynW(item.pszText, name, item.cchTextMax);
            item.iImage = 10 + item.iItem;
        } else if (header.code == LVN_ODSTATECHANGED) {
            const auto& range = reinterpret_cast<NMLVODSTATECHANGE&>(header);
            heard += sign(range.uNewState) + std::to_string(range.iFrom) + ".." + std::to_string(range.iTo);
        } else if (header.code == LVN_ITEMCHANGED) {
            const auto& change = reinterpret_cast<NMLISTVIEW&>(header);
            // Changes of the focus alone differ in other bits and are passed over. Row -1 stands
            // for the whole list.
            if ((change.uNewState ^ change.uOldState) & LVIS_SELECTED)
                heard += sign(change.uNewState) + (change.iItem < 0 ? "all" : std::to_string(change.iItem));
        } else if (header.code == HDN_ENDTRACKW || header.code == LVN_INSERTITEM ||
                   header.code == LVN_DELETEITEM) {
            heard += header.code == HDN_ENDTRACKW ? " width" : " row";
        }
    }
    static std::string sign(UINT state) { return state & LVIS_SELECTED ? " +" : " -"; }

    Seen list;
    std::string heard;
};

TEST(OwnerDataList, AsksForTextsAndImages) {
    OwnedList owned;
    LVITEMW item{.mask = LVIF_IMAGE, .iItem = 3};
    SendMessage(owned.list, LVM_GETITEMW, 0, LPARAM(&item));
    EXPECT_EQ(item.iImage, 13);
    EXPECT_EQ(owned.list.cell(2, 0), u"C");
}

TEST(OwnerDataList, TellsRangesAtOnceAndNothingOfRowsThatComeAndGo) {
    OwnedList owned;
    owned.robot.click(owned.list.row(1));
    owned.robot.click(owned.list.row(5), {VK_SHIFT});
    // Row 1 stays the anchor. The rows between come as one LVN_ODSTATECHANGED, while row 5, the
    // clicked one, comes as an LVN_ITEMCHANGED of its own.
    EXPECT_EQ(std::exchange(owned.heard, ""), " +1 +2..4 +5");
    SendMessage(owned.list, LVM_DELETEITEM, 1, 0);
    // Rows 2 to 5 move up by one and keep their selection.
    EXPECT_EQ(owned.list.selection(), (std::vector{1, 2, 3, 4}));
    const LVITEMW none{.stateMask = LVIS_SELECTED};
    SendMessage(owned.list, LVM_SETITEMSTATE, WPARAM(-1), LPARAM(&none));
    // Nothing is selected any more, so the second call adds no further "-all".
    SendMessage(owned.list, LVM_SETITEMSTATE, WPARAM(-1), LPARAM(&none));
    const POINT divider = owned.list.divider(0);
    owned.robot.drag({divider, POINT{divider.x + 30, divider.y}});
    SendMessage(owned.list, LVM_DELETEALLITEMS, 0, 0);
    EXPECT_EQ(owned.heard, " -all width");
}

TEST(TiledList, KeysAndClicksFollowTheGrid) {
    OwnedList owned(LVS_ICON | LVS_SINGLESEL);
    SendMessage(owned.list, LVM_SETCOLUMNWIDTH, 0, 60); // three in a line
    // The view is 200 wide, so the lines are 0 1 2, 3 4 5 and 6 7. An x of 70 falls into the
    // second place of the first line, row 1.
    owned.robot.click(owned.list.at(70, 5));
    // From 1 down to 4 and right to 5. Below 5 would be 8, which does not exist, so the last row,
    // 7, is taken; then up to 4 and left to 3. Each step tells the row that loses before the one
    // that wins.
    for (const UINT key : {VK_DOWN, VK_RIGHT, VK_DOWN, VK_UP, VK_LEFT})
        owned.robot.key(key);
    EXPECT_EQ(owned.heard, " +1 -1 +4 -4 +5 -5 +7 -7 +4 -4 +3");
}

} // namespace
