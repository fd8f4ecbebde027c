#include "editor/view/controls/HLEStyleListBox.h"

#include "editor/view/controls/HLELocalComboBox.h"

BOOL CHLEStyleListBox::AddAndSelect(CStyleDesc style) {
    const int nIndex = AddStyle(std::move(style));
    if (nIndex >= 0)
        SetCurSel(nIndex);
    return nIndex >= 0;
}

void CHLEStyleListBox::Replace(int nIndex, CStyleDesc style) {
    CStyleDesc* pFormer = GetItemStyle(nIndex);
    if (!pFormer)
        return;
    if (pFormer->GetName().CompareNoCase(style.GetName()) == 0) { // it keeps its place in the order
        *pFormer = std::move(style);
        Invalidate();
    } else {
        DeleteString(UINT(nIndex));
        m_styles.remove_if([&](const CStyleDesc& one) { return &one == pFormer; });
        nIndex = InsertStyle(std::move(style));
    }
    SetCurSel(nIndex);
}

void CHLEStyleListBox::DrawItem(LPDRAWITEMSTRUCT pItem) {
    DrawStyleItem(*pItem, GetItemStyle(int(pItem->itemID)), true);
}

void CHLEStyleListBox::MeasureItem(LPMEASUREITEMSTRUCT pItem) {
    pItem->itemHeight = UINT(CHLELocalComboBox::CalcItemHeight(*this));
}

int CHLEStyleListBox::CompareItem(LPCOMPAREITEMSTRUCT pItems) {
    return CHLELocalComboBox::CompareItemTexts(*this, *pItems);
}
