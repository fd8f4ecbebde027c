/*
 * Draws the entries of a combo box as a swatch followed by a name. The item data set by AddItem
 * comes back in DrawItem and goes to DrawSwatch of the derived class; GetGround, GetSwatch and
 * GetItemName can be overridden to change the rest. The free functions read and set the selection
 * by the same item data.
 */
#include "frame/pickers/SwatchComboBox.h"

#include "platform/user/System.h"

// AddString returns the place the entry got, so the value lands on the right entry in a sorted
// list too.
void CHLESwatchComboBox::AddItem(const CString& name, DWORD value) { SetItemData(AddString(name), value); }
void CHLESwatchComboBox::AddItem(UINT nameId, DWORD value) {
    CString name;
    name.LoadString(nameId);
    AddItem(name, value);
}

void CHLESwatchComboBox::DrawItem(LPDRAWITEMSTRUCT item) {
    CDC& dc = *CDC::FromHandle(item->hDC);
    const int saved = dc.SaveDC();
    const bool selected = item->itemState & ODS_SELECTED;
    const CRect area(item->rcItem);
    dc.FillSolidRect(area, GetGround(selected));
    if (item->itemState & ODS_FOCUS)
        dc.DrawFocusRect(area);
    // An empty combo box is drawn with the item -1, which gets its ground and focus but no swatch
    // or name.
    if (int(item->itemID) != -1) {
        CRect swatch(area);
        swatch.DeflateRect(1, 1);
        swatch.right = swatch.left + swatch.Height();
        swatch = GetSwatch(swatch);
        DrawSwatch(dc, swatch, DWORD(item->itemData));
        dc.SetTextColor(GetSysColor(selected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
        dc.SetBkMode(TRANSPARENT);
        CRect label(swatch.right + 3, area.top + 1, area.right, area.bottom);
        dc.DrawText(GetItemName(int(item->itemID), item->itemState & ODS_COMBOBOXEDIT), label,
                    DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
    dc.RestoreDC(saved);
}

void CHLESwatchComboBox::MeasureItem(LPMEASUREITEMSTRUCT item) {
    CClientDC dc(this);
    // A fresh DC holds the system font; the row height must follow the control's own.
    CFont* const former = dc.SelectObject(GetFont());
    TEXTMETRIC metrics{};
    dc.GetTextMetrics(&metrics);
    dc.SelectObject(former);
    item->itemHeight = UINT(metrics.tmHeight + 3);
}

CString CHLESwatchComboBox::GetItemName(int item, bool) const {
    CString name;
    GetLBText(item, name);
    return name;
}

COLORREF CHLESwatchComboBox::GetGround(bool selected) const {
    return GetSysColor(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW);
}

int GetComboSelItemData(const CComboBox& combo) {
    const int item = combo.GetCurSel();
    return item < 0 ? -1 : int(combo.GetItemData(item));
}

int SelectComboItemByData(CComboBox& combo, int value) {
    for (int item = 0; item < combo.GetCount(); ++item)
        if (int(combo.GetItemData(item)) == value)
            return combo.SetCurSel(item);
    return -1;
}
