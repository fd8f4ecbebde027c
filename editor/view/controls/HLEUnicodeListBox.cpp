/*
 * Shows texts that the control owns itself: the list box stores only a pointer to a CString as
 * each item's data. AddString makes the copy and hands over its address, and TextOf turns that
 * address back into the text for sorting, drawing and GetText. WindowProc frees a copy only after
 * the list box has dropped its item.
 */
#include "editor/view/controls/HLEUnicodeListBox.h"

#include "editor/view/controls/EditorFonts.h"
#include "editor/view/controls/ListItemLook.h"

namespace {
const CString& TextOf(UINT_PTR data) { return *reinterpret_cast<const CString*>(data); }
} // namespace

BEGIN_MESSAGE_MAP(CHLEUnicodeListBox, CListBox)
ON_WM_ERASEBKGND()
ON_WM_ENABLE()
END_MESSAGE_MAP()

int CHLEUnicodeListBox::AddString(LPCWSTR pszText) {
    m_texts.push_back(std::make_unique<CString>(pszText));
    return int(SendMessage(LB_ADDSTRING, 0, LPARAM(m_texts.back().get())));
}

LLEString CHLEUnicodeListBox::GetText(int nIndex) const {
    return nIndex >= 0 && nIndex < GetCount() ? TextOf(GetItemData(nIndex)) : CString();
}

LRESULT CHLEUnicodeListBox::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    // The pointer has to be fetched before the base class removes the item, since the index then
    // belongs to the next one.
    const void* pDeleted = nMessage == LB_DELETESTRING ? GetItemDataPtr(int(wParam)) : nullptr;
    const LRESULT result = CListBox::WindowProc(nMessage, wParam, lParam);
    if (nMessage == LB_RESETCONTENT)
        m_texts.clear();
    else if (pDeleted)
        std::erase_if(m_texts, [&](const auto& text) { return text.get() == pDeleted; });
    else if (nMessage == WM_SETFONT) // the list measures only once, before it has a font
        SetItemHeight(0, UINT(CalcItemHeight()));
    return result;
}

int CHLEUnicodeListBox::CalcItemHeight() const { return MeasureFont(GetFont()).tmHeight + 2; }

void CHLEUnicodeListBox::MeasureItem(LPMEASUREITEMSTRUCT pItem) {
    pItem->itemHeight = UINT(CalcItemHeight());
}

int CHLEUnicodeListBox::CompareItem(LPCOMPAREITEMSTRUCT pItems) {
    // Collate promises only a sign, while WM_COMPAREITEM expects exactly -1, 0 or 1.
    return std::clamp(TextOf(pItems->itemData1).Collate(TextOf(pItems->itemData2)), -1, 1);
}

void CHLEUnicodeListBox::DrawItem(LPDRAWITEMSTRUCT pItem) {
    const CListItemLook look(*pItem, IsWindowEnabled());
    // An empty list that gets the focus is drawn with itemID -1 and has no text to read.
    if (int(pItem->itemID) >= 0)
        look.dc.TextOut(pItem->rcItem.left + 2, pItem->rcItem.top + 1, TextOf(pItem->itemData));
}

// Only below the items, which cover the rest.
BOOL CHLEUnicodeListBox::OnEraseBkgnd(CDC* pDC) {
    CRect rect;
    GetClientRect(rect);
    // With 5 items, the third on top and a height of 16, the fill starts at (5 - 2) * 16 = 48.
    // When the items reach the bottom, min leaves an empty rectangle.
    rect.top = std::min(int(rect.bottom), (GetCount() - GetTopIndex()) * GetItemHeight(0));
    pDC->FillSolidRect(rect, ::GetSysColor(IsWindowEnabled() ? COLOR_WINDOW : COLOR_BTNFACE));
    return TRUE;
}

void CHLEUnicodeListBox::OnEnable(BOOL bEnable) {
    CListBox::OnEnable(bEnable);
    Invalidate();
}
