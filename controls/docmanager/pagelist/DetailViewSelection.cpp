// The selection is the pages'. Rows show it, and what the user does to the rows is passed on to the pages;
// the two can't chase each other, since each side is changed only where it differs.
#include "controls/docmanager/pagelist/DetailView.h"

#include "frame/control/ScopedValue.h"

// ---- from the pages to the rows ---------------------------------------------------------------------------

void CDetailView::ShowPageSelection(int nIndex) {
    if (m_mapCollected.contains(nIndex)) // the row is ahead of its page
        return;
    const CSmrtPage page(m_pQvIDocument, nIndex);
    const UINT nState = page.IsSelected() ? LVIS_SELECTED : 0;
    if (page.GetPage() && GetItemState(nIndex, LVIS_SELECTED) != nState)
        SetItemState(nIndex, nState, LVIS_SELECTED);
}

// So that the keyboard starts where the user is.
void CDetailView::FocusActivePage() {
    if (const int nActive = GetActivePageIndex(); IsPageRow(nActive)) {
        SetItemState(nActive, LVIS_FOCUSED, LVIS_FOCUSED);
        SetSelectionMark(nActive);
    }
}

int CDetailView::GetFirstSelectedPageIndex() const {
    CDWordArray selected;
    Selection().GetPageIndexesBySelectionStatus(TRUE, selected);
    return selected.IsEmpty() ? -1 : int(selected[0]);
}

// ---- from the rows to the pages ---------------------------------------------------------------------------

void CDetailView::OnItemchanged(NMHDR* pNMHDR, LRESULT* pResult) {
    *pResult = 0;
    const NMLISTVIEW& change = *reinterpret_cast<const NMLISTVIEW*>(pNMHDR);
    if (!(change.uChanged & LVIF_STATE))
        return;
    if (change.iItem != -1)
        return RowSelectionChanged(change.iItem, change.uOldState, change.uNewState);
    SetItemState(GetTotalItemIndex(), 0, LVIS_SELECTED);
    SelectPagesLikeRows();
}

void CDetailView::OnODStateChanged(NMHDR* pNMHDR, LRESULT* pResult) {
    *pResult = 0;
    const NMLVODSTATECHANGE& change = *reinterpret_cast<const NMLVODSTATECHANGE*>(pNMHDR);
    for (int nItem = change.iFrom; nItem <= change.iTo; ++nItem)
        RowSelectionChanged(nItem, change.uOldState, change.uNewState);
}

void CDetailView::RowSelectionChanged(int nItem, UINT uOldState, UINT uNewState) {
    if (!((uOldState ^ uNewState) & LVIS_SELECTED))
        return;
    const bool bSelect = uNewState & LVIS_SELECTED;
    if (bSelect && nItem > 0 && nItem == GetTotalItemIndex()) { // the selection never rests on the totals
        SetItemState(nItem, 0, LVIS_SELECTED);
        SetItemState(nItem - 1, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    } else if (IsPageRow(nItem) && m_bCollectMode) {
        m_mapCollected[nItem] = bSelect;
    } else if (IsPageRow(nItem)) {
        SelectPage(nItem, bSelect);
    }
}

void CDetailView::SelectPage(int nIndex, bool bSelect) {
    const CSmrtPage page(m_pQvIDocument, nIndex);
    if (!page.GetPage() || bool(page.IsSelected()) == bSelect)
        return;
    const CScopedValue changing(m_bInSelChange, true);
    if (bSelect)
        page.GetPage()->Select();
    else
        page.GetPage()->Unselect();
}

void CDetailView::SelectPagesLikeRows() {
    m_mapCollected.clear();
    for (int i = 0; i < GetPageRowCount(); ++i)
        SelectPage(i, GetItemState(i, LVIS_SELECTED));
}
