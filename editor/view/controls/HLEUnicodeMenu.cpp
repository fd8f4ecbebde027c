/*
 * Draws menu items in fonts of their own by making them owner-drawn. AddItem keeps the text and
 * font in a CItem and gives the menu its address as item data. MeasureItem and DrawItem find the
 * CItem again by that address and ignore items they don't know.
 */
#include "editor/view/controls/HLEUnicodeMenu.h"

#include "editor/view/controls/EditorFonts.h"
#include "platform/mfc/Wnd.h"
#include "toolkit/support/PixelUtils.h"

namespace {
constexpr int TEXT_MARGIN = 3; // above and below
}

BOOL CHLEUnicodeMenu::AddItem(UINT nID, LPCWSTR pszText, const LOGFONT* pFont, int nPointSize) {
    // A list, unlike a vector, keeps its elements in place when it grows, so the addresses held by
    // the menu stay valid.
    CItem& item = m_items.emplace_back();
    item.nID = nID;
    item.text = pszText;
    LOGFONT font = pFont ? *pFont : GetSystemFonts().lfMenuFont;
    font.lfPitchAndFamily = VARIABLE_PITCH | FF_SWISS;
    CreateDialogUnicodeFont(item.font, font, nPointSize);
    return AppendMenu(MF_OWNERDRAW, nID, reinterpret_cast<LPCWSTR>(&item));
}

CHLEUnicodeMenu::CItem* CHLEUnicodeMenu::FindItem(ULONG_PTR data) {
    // Compares addresses and never follows `data`, which for a foreign item need not be a pointer.
    const auto item = std::ranges::find(m_items, data, [](const CItem& one) { return ULONG_PTR(&one); });
    return item != m_items.end() ? &*item : nullptr;
}

void CHLEUnicodeMenu::MeasureItem(LPMEASUREITEMSTRUCT pMeasure) {
    CItem* pItem = FindItem(pMeasure->itemData);
    if (!pItem)
        return;
    CClientDC dc(nullptr);
    const CSaveClipRgn saved(&dc);
    dc.SelectObject(&pItem->font);
    const CSize size = dc.GetTextExtent(pItem->text);
    pMeasure->itemWidth = UINT(size.cx);
    // The margin counts twice here and once in DrawItem: a text 16 pixels high makes an item of 22
    // and starts 3 below its top.
    pMeasure->itemHeight = UINT(size.cy + 2 * TEXT_MARGIN);
}

void CHLEUnicodeMenu::DrawItem(LPDRAWITEMSTRUCT pDraw) {
    CItem* pItem = FindItem(pDraw->itemData);
    if (!pItem)
        return;
    CDC& dc = *CDC::FromHandle(pDraw->hDC);
    const CSaveClipRgn saved(&dc);
    const bool bSelected = pDraw->itemState & ODS_SELECTED;
    dc.FillSolidRect(&pDraw->rcItem, ::GetSysColor(bSelected ? COLOR_HIGHLIGHT : COLOR_MENU));
    dc.SetTextColor(::GetSysColor(bSelected ? COLOR_HIGHLIGHTTEXT : COLOR_MENUTEXT));
    dc.SetBkMode(TRANSPARENT);
    dc.SelectObject(&pItem->font);
    dc.TextOut(pDraw->rcItem.left + ::GetSystemMetrics(SM_CXMENUCHECK), pDraw->rcItem.top + TEXT_MARGIN,
               pItem->text);
}

BOOL CHLEUnicodeMenu::DestroyMenu() {
    m_items.clear();
    return CMenu::DestroyMenu();
}
