/*
 * Shows suggestions with a number before each, although the number is in no item's label.
 * AddSuggestion stores a padded label, by which the list measures, and the caller's pointer as
 * item data. OnCustomDraw gets that pointer back through GetSuggestion and draws number and text
 * itself.
 */
#include "editor/shell/SuggestionListCtrl.h"

#include "editor/view/controls/ListItemLook.h"
#include "frame/control/TraceScope.h"
#include "toolkit/support/PixelUtils.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::Editor;

CString Numbered(int nItem, LPCWSTR pszText) {
    CString text;
    text.Format(_T("%d) %s"), nItem + 1, pszText);
    return text;
}

} // namespace

void DrawTextAndAdvance(CDC* pDC, RECT* pRect, LPCWSTR pszText) {
    const CString text(pszText);
    if (text.IsEmpty())
        return;
    pDC->TextOut(pRect->left, pRect->top, text);
    pRect->right = pRect->left + pDC->GetTextExtent(text).cx;
}

BEGIN_MESSAGE_MAP(CSuggestionListCtrl, CListCtrl)
ON_NOTIFY_REFLECT(NM_CUSTOMDRAW, &CSuggestionListCtrl::OnCustomDraw)
END_MESSAGE_MAP()

int CSuggestionListCtrl::AddSuggestion(LPCWSTR pszText) {
    if (!pszText) {
        TRACE_CHECK(FALSE);
        return -1;
    }
    // The list measures an item by its label, so blanks make room for the number.
    const int nItem = GetItemCount();
    CString label(pszText);
    // Rounded up to whole blanks: if the number adds 18 pixels and a blank has 4, (18 + 3) / 4
    // gives 5 blanks. The check of nBlank keeps the division from failing on a width of 0.
    const int nMissing = GetStringWidth(Numbered(nItem, pszText)) - GetStringWidth(label);
    if (const int nBlank = GetStringWidth(u" "); !label.IsEmpty() && nMissing > 0 && nBlank > 0)
        label += CString(u' ', (nMissing + nBlank - 1) / nBlank);

    LVITEM item{};
    item.mask = LVIF_TEXT | LVIF_PARAM | LVIF_STATE;
    item.iItem = nItem;
    item.pszText = const_cast<LPWSTR>(label.GetString());
    // The caller's pointer, not the padded label, so GetSuggestion returns the text without the
    // blanks.
    item.lParam = LPARAM(pszText);
    return InsertItem(&item);
}

LPCWSTR CSuggestionListCtrl::GetSuggestion(int nItem) const {
    return nItem >= 0 && nItem < GetItemCount() ? reinterpret_cast<LPCWSTR>(GetItemData(nItem)) : nullptr;
}

LPCWSTR CSuggestionListCtrl::GetCurrSuggestion() const {
    // Without a selection GetNextItem gives -1, which GetSuggestion turns into null.
    return GetSuggestion(GetNextItem(-1, LVNI_SELECTED));
}

void CSuggestionListCtrl::OnCustomDraw(NMHDR* pHeader, LRESULT* pResult) {
    auto& draw = *reinterpret_cast<NMLVCUSTOMDRAW*>(pHeader);
    *pResult = draw.nmcd.dwDrawStage == CDDS_PREPAINT ? CDRF_NOTIFYITEMDRAW : CDRF_DODEFAULT;
    // The answer to the first stage asks for a call per item; only those calls draw.
    if (draw.nmcd.dwDrawStage != CDDS_ITEMPREPAINT)
        return;

    const int nItem = int(draw.nmcd.dwItemSpec);
    const UINT nState = GetItemState(nItem, LVIS_FOCUSED | LVIS_SELECTED);
    const bool bSelected = nState & LVIS_SELECTED, bFocus = (nState & LVIS_FOCUSED) && ::GetFocus() == m_hWnd;
    DRAWITEMSTRUCT item{};
    item.hDC = draw.nmcd.hdc;
    item.itemState = (bSelected ? ODS_SELECTED : 0) | (bFocus ? ODS_FOCUS : 0);
    GetItemRect(nItem, &item.rcItem, LVIR_BOUNDS);
    // A selected item keeps its enabled look even when the list is disabled.
    const CListItemLook look(item, bSelected || IsWindowEnabled());
    draw.clrText = look.dc.GetTextColor();
    draw.clrTextBk = look.dc.GetBkColor();
    if (const LPCWSTR pszText = GetSuggestion(nItem)) {
        item.rcItem.left += 2;
        DrawTextAndAdvance(&look.dc, &item.rcItem, Numbered(nItem, pszText));
    }
    *pResult = CDRF_SKIPDEFAULT;
}
