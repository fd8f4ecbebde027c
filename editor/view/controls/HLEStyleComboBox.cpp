#include "editor/view/controls/HLEStyleComboBox.h"

CRect CHLEStyleComboBox::GetItemScreenRect(int nIndex) const {
    COMBOBOXINFO info{sizeof info};
    CRect rect;
    if (GetComboBoxInfo(&info)) {
        ::SendMessageW(info.hwndList, LB_GETITEMRECT, WPARAM(nIndex), LPARAM(&rect));
        FromHandle(info.hwndList)->ClientToScreen(rect);
    }
    return rect;
}

void CHLEStyleComboBox::DrawItem(LPDRAWITEMSTRUCT pItem) {
    GetParent()->PostMessage(WM_HLE_STYLEITEMDRAWN, pItem->CtlID,
                             MAKELPARAM(pItem->itemID, pItem->itemState));
    DrawStyleItem(*pItem, GetItemStyle(int(pItem->itemID)), IsWindowEnabled());
}
