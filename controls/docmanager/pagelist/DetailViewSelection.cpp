// The selection is the pages'. Rows show it, and what the user does to the rows is passed on to the pages;
// the two can't chase each other, since each side is changed only where it differs.
#include "controls/docmanager/pagelist/DetailView.h"

#include "frame/control/ScopedValue.h"

constexpr LogChannel traceChannel = LogChannel::DocumentManager;

// ---- from the pages to the rows ---------------------------------------------------------------------------

void CDetailView::ShowPageSelection(int nIndex) {
    if (m_mapCollected.contains(nIndex)) // the press that changed the row is not applied yet
        return;
    const CSmrtPage page(m_pQvIDocument, nIndex);
    const UINT nState = page.IsSelected() ? LVIS_SELECTED : 0;
    if (!page.GetPage() || GetItemState(nIndex, LVIS_SELECTED) == nState)
        return;
    SetItemState(nIndex, nState, LVIS_SELECTED);
    if (nState) // by a paste, a drop, a command or another view
        FocusCurrentRow();
}

// So that the keyboard starts where the user is, and F2 edits the note of the selected page.
void CDetailView::FocusCurrentRow() {
    if (GetNextItem(-1, LVNI_FOCUSED | LVNI_SELECTED) >= 0)
        return;
    const int nSelected = GetNextItem(-1, LVNI_SELECTED);
    if (const int nItem = nSelected >= 0 ? nSelected : GetActivePageIndex(); IsPageRow(nItem)) {
        SetItemState(nItem, LVIS_FOCUSED, LVIS_FOCUSED);
        SetSelectionMark(nItem);
    }
}

int CDetailView::GetFirstSelectedPageIndex() const {
    TRACE_MESSAGE(Detail, "DetailView.GetFirstSelectedPageIndex.");
    TRACE_CHECK(!m_pQvIDocument.empty());
    int nFirst = -1;
    ForEachPage(m_pQvIDocument, [&](const HM::IP<HM::IPage>& page, int nIndex) {
        if (CSmrtPage(page).IsSelected())
            nFirst = nIndex;
        return nFirst < 0;
    });
    return nFirst;
}

// ---- from the rows to the pages ---------------------------------------------------------------------------

void CDetailView::OnItemchanged(NMHDR* pNMHDR, LRESULT* pResult) {
    TRACE_MESSAGE(Detail, "DetailView.OnItemchanged.");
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
    TRACE_MESSAGE(Detail, "DetailView.OnODStateChanged.");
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

bool CDetailView::SelectPage(int nIndex, bool bSelect) {
    const CSmrtPage page(m_pQvIDocument, nIndex);
    if (!page.GetPage())
        return false;
    if (bool(page.IsSelected()) != bSelect) {
        const CScopedValue changing(m_bInSelChange, true);
        bSelect ? page.GetPage()->Select() : page.GetPage()->Unselect();
    }
    return true;
}

// Selects before it deselects, so that listeners never see an empty selection in between.
void CDetailView::ApplyCollectedSelection() {
    const std::map<int, bool> collected = std::exchange(m_mapCollected, {});
    const HM::IP<HM::IDocument> document = m_pQvIDocument;
    for (const bool bSelect : {true, false})
        for (const auto& [nIndex, bWanted] : collected) {
            if (m_pQvIDocument.get() != document.get()) // a listener has attached another one
                return;
            if (bWanted == bSelect && !SelectPage(nIndex, bSelect)) {
                TRACE_MESSAGE(Error, "DetailView.OnLButtonDown: HM::IPage object is NULL!");
                return;
            }
        }
}

// When pages come or go during a press, the rows already show a selection that the pages will not get.
void CDetailView::DropCollectedSelection() {
    if (!std::exchange(m_mapCollected, {}).empty())
        m_bOutOfStep = true;
}

void CDetailView::SelectPagesLikeRows() {
    m_mapCollected.clear();
    for (int i = 0; i < GetPageRowCount(); ++i)
        SelectPage(i, GetItemState(i, LVIS_SELECTED));
}
