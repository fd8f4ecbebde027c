// Combo boxes with images and with texts that the parent supplies.
#include "platform/widgets/ComboBoxEx.h"
#include "platform/core/Text.h"
#include "platform/gdi/ImageList.h"
#include "tests/platform/gdi/Canvas.h"
#include "tests/platform/widgets/Panel.h"

#include <gtest/gtest.h>

// Fills an extended combo box by its item messages and checks that it works as one control
// although it wraps an ordinary combo box. Texts are fetched from the parent by notification, a
// choice is reported in the outer window's name, and images are drawn from a list that the test
// owns. The box is therefore destroyed before its image list in both tests.
TEST(ComboBoxEx, AsksForTextsAndTellsOfChoicesAsItself) {
    Panel panel;
    const Seen box = panel.add(WC_COMBOBOXEX, u"", CBS_DROPDOWNLIST, {10, 10, 160, 210});
    const LPCWSTR names[] = {u"Scan", u"Load", u"Camera"};
    HWND sender = nullptr;
    panel.answer = [&](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
        if (message == WM_NOTIFY) {
            // The item's data serves as the index into the names, and the text goes straight into
            // the buffer that the control supplies, cut to its length.
            const COMBOBOXEXITEMW& item = reinterpret_cast<NMCOMBOBOXEXW*>(lParam)->ceItem;
            lstrcpynW(item.pszText, names[item.lParam], item.cchTextMax);
        }
        if (message == WM_COMMAND && HIWORD(wParam) == CBN_SELCHANGE)
            sender = reinterpret_cast<HWND>(lParam);
        return {};
    };
    const HIMAGELIST images = ImageList_Create(26, 20, ILC_COLOR32, 0, 1);
    SendMessage(box, CBEM_SETIMAGELIST, 0, LPARAM(images));
    // -1 as the item index appends, so the rows are Camera, Scan, Load. Deleting row 1 takes out
    // Scan.
    for (const LPARAM data : {2, 0, 1}) {
        const COMBOBOXEXITEMW item{
            .mask = CBEIF_TEXT | CBEIF_LPARAM, .iItem = -1, .pszText = LPSTR_TEXTCALLBACKW, .lParam = data};
        SendMessage(box, CBEM_INSERTITEMW, 0, LPARAM(&item));
    }
    SendMessage(box, CBEM_DELETEITEM, 1, 0);
    EXPECT_EQ(box.rows(), (std::vector<std::u16string>{u"Camera", u"Load"}));
    EXPECT_EQ(GetWindow(box, GW_CHILD), HWND(SendMessage(box, CBEM_GETCOMBOCONTROL, 0, 0)));
    // The 300 asked for counts for the dropped list; the closed box stays 26 high.
    MoveWindow(box, 10, 10, 180, 300, TRUE);
    EXPECT_EQ(box.size().cy, 26);

    panel.robot.choose(box, u"Load");
    EXPECT_EQ(sender, HWND(box));
    EXPECT_EQ(box.text(), u"Load");
    // Load has moved up to row 1 and still carries its own data, which is also 1.
    EXPECT_EQ(SendMessage(box, CB_GETITEMDATA, 1, 0), 1);
    DestroyWindow(box);
    ImageList_Destroy(images);
}

TEST(ComboBoxEx, ADisabledPictureIsGrey) {
    Panel panel;
    const Seen box = panel.add(WC_COMBOBOXEX, u"", CBS_DROPDOWNLIST, {10, 10, 160, 210});
    Canvas red(20, 20);
    for (int i = 0; i < 20 * 20; ++i)
        red.surface->setPixel(i % 20, i / 20, RGB(200, 0, 0));
    const HIMAGELIST images = ImageList_Create(20, 20, ILC_COLOR24 | ILC_MASK, 0, 1);
    // The masking colour, white, does not occur in the red picture, so all of it stays opaque.
    ImageList_AddMasked(images, red.bitmap, RGB(255, 255, 255));
    SendMessage(box, CBEM_SETIMAGELIST, 0, LPARAM(images));
    const COMBOBOXEXITEMW item{.mask = CBEIF_IMAGE, .iItem = -1, .iImage = 0};
    SendMessage(box, CBEM_INSERTITEMW, 0, LPARAM(&item));
    SendMessage(box, CB_SETCURSEL, 0, 0);
    panel.robot.idle();
    EXPECT_EQ(box.pixel(12, 12), RGB(200, 0, 0));
    EnableWindow(box, FALSE);
    panel.robot.idle();
    const COLORREF grey = box.pixel(12, 12);
    // Equal parts of red, green and blue make a grey; its exact shade is left open.
    EXPECT_TRUE(GetRValue(grey) == GetGValue(grey) && GetGValue(grey) == GetBValue(grey));
    DestroyWindow(box);
    ImageList_Destroy(images);
}
