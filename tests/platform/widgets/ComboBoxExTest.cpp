// Combo boxes with images and with texts that the parent supplies.
#include "platform/widgets/ComboBoxEx.h"
#include "platform/core/Text.h"
#include "platform/gdi/ImageList.h"
#include "tests/platform/widgets/Panel.h"

#include <gtest/gtest.h>

TEST(ComboBoxEx, AsksForTextsAndTellsOfChoicesAsItself) {
    Panel panel;
    const Seen box = panel.add(WC_COMBOBOXEX, u"", CBS_DROPDOWNLIST, {10, 10, 160, 210});
    const LPCWSTR names[] = {u"Scan", u"Load", u"Camera"};
    HWND sender = nullptr;
    panel.answer = [&](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
        if (message == WM_NOTIFY) {
            const COMBOBOXEXITEMW& item = reinterpret_cast<NMCOMBOBOXEXW*>(lParam)->ceItem;
            lstrcpynW(item.pszText, names[item.lParam], item.cchTextMax);
        }
        if (message == WM_COMMAND && HIWORD(wParam) == CBN_SELCHANGE)
            sender = reinterpret_cast<HWND>(lParam);
        return {};
    };
    const HIMAGELIST images = ImageList_Create(26, 20, ILC_COLOR32, 0, 1);
    SendMessage(box, CBEM_SETIMAGELIST, 0, LPARAM(images));
    for (const LPARAM data : {2, 0, 1}) {
        const COMBOBOXEXITEMW item{
            .mask = CBEIF_TEXT | CBEIF_LPARAM, .iItem = -1, .pszText = LPSTR_TEXTCALLBACKW, .lParam = data};
        SendMessage(box, CBEM_INSERTITEMW, 0, LPARAM(&item));
    }
    SendMessage(box, CBEM_DELETEITEM, 1, 0);
    EXPECT_EQ(box.rows(), (std::vector<std::u16string>{u"Camera", u"Load"}));
    EXPECT_EQ(GetWindow(box, GW_CHILD), HWND(SendMessage(box, CBEM_GETCOMBOCONTROL, 0, 0)));
    MoveWindow(box, 10, 10, 180, 300, TRUE);
    EXPECT_EQ(box.size().cy, 26);

    panel.robot.choose(box, u"Load");
    EXPECT_EQ(sender, HWND(box));
    EXPECT_EQ(box.text(), u"Load");
    EXPECT_EQ(SendMessage(box, CB_GETITEMDATA, 1, 0), 1);
    DestroyWindow(box);
    ImageList_Destroy(images);
}
