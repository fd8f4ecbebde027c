// The rows: making, removing and refreshing them, and giving the list control their cells. A row whose number
// has changed is only marked, and read again when it is shown.
#include "controls/docmanager/pagelist/DetailView.h"

#include "frame/control/Platform.h"
#include "platform/mfc/App.h"

// Keeps two sequences in step: m_arrItems, with one entry for each page and a virtual one for the
// totals at the end, and the rows of the list control. CreateItem and DeleteItem change both, and
// MatchRowsToPages brings both in line with the document. The control stores no texts but asks
// OnGetDispInfo for them, which first reads an entry again if it is marked dirty. State icons are
// painted over the finished cells.
constexpr LogChannel traceChannel = LogChannel::DocumentManager;

// ---- making and removing ----------------------------------------------------------------------------------

void CDetailView::CreateItem(int nIndex, LONG lItemFlag) {
    TRACE_MESSAGE(Detail, "DetailView.CreateItem: <nIndex = ", nIndex, "> <lItemFlag = ", lItemFlag, ">");
    // The first page brings the totals with it: the call below adds them at index 1, and as the
    // array isn't empty by then, it goes no deeper.
    const bool bFirst = m_arrItems.empty();
    auto pItem = std::make_unique<tagITEMINFO>();
    pItem->nPage = nIndex + 1;
    pItem->lItemFlag = lItemFlag;
    if (!pItem->IsVirtual())
        pItem->page = CSmrtPage(m_pQvIDocument, nIndex).GetPage();
    // The entry comes before the row, so that whatever the control asks about the new row finds
    // its data.
    m_arrItems.insert(m_arrItems.begin() + nIndex, std::move(pItem));
    InsertItem(nIndex, LPSTR_TEXTCALLBACKW, I_IMAGECALLBACK);
    if (bFirst)
        CreateItem(1, DV_ITEM_FLAG_VIRTUAL | DV_ITEM_FLAG_TOTAL);
    // With three pages the totals get number 4. Page rows behind the new one keep their old
    // numbers until the caller runs RenumberFrom.
    m_arrItems.back()->nPage = int(m_arrItems.size());
}

void CDetailView::DeleteItem(int nIndex) {
    TRACE_MESSAGE(Detail, "DetailView.DeleteItem: <nIndex = ", nIndex, ">");
    // The totals don't stay without a page, so the last page takes everything with it.
    if (GetPageRowCount() == 1)
        return DeleteAllItems();
    m_arrItems.erase(m_arrItems.begin() + nIndex);
    CListCtrl::DeleteItem(nIndex);
    m_arrItems.back()->nPage = int(m_arrItems.size());
}

void CDetailView::DeleteAllItems() {
    TRACE_MESSAGE(Detail, "DetailView.DeleteAllItems.");
    m_pTitleTip->Hide();
    m_arrItems.clear();
    // Without rows there is nothing left that could be out of step.
    m_bOutOfStep = false;
    CListCtrl::DeleteAllItems();
}

void CDetailView::RebuildAll() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    const CLifeGuard guard(this);
    m_pEditNote->Close();
    if (!m_hWnd)
        return;
    if (!m_pQvIDocument) {
        DeleteAllItems();
        TRACE_MESSAGE(Error, "DetailView.RebuildAll: HM::IDocument object is empty!");
        TRACE_MESSAGE(Info, "DetailView.RebuildAll Return ", 0);
        return;
    }
    // Columns come first; matching then marks every row, so the cells are read again for them.
    createColumns();
    MatchRowsToPages();
    TRACE_MESSAGE(Info, "DetailView.RebuildAll Return ", 1);
}

// Titles and cells load their texts whenever they are made.
void CDetailView::ChangeUI() {
    TRACE_MESSAGE(Detail, "DetailView.ChangeUI.");
    RebuildAll();
}

void CDetailView::RenumberFrom(int nIndex) {
    if (nIndex < GetPageRowCount())
        m_pTitleTip->Hide(); // its row shows another page now
    for (int i = nIndex; i < GetPageRowCount(); ++i) {
        m_arrItems[i]->nPage = i + 1;
        m_arrItems[i]->bDirty = true;
    }
    // Only rows in sight are redrawn. With row 10 on top, 20 rows to a page and 100 pages, a
    // change from row 3 on redraws 10 to 30; the last one may be cut off at the lower edge, which
    // GetCountPerPage doesn't count.
    const int nTop = GetTopIndex();
    RedrawItems(std::max(nIndex, nTop), std::min(GetTotalItemIndex(), nTop + GetCountPerPage()));
}

// For pages in any new order, and for new columns. Unlike making the rows anew, it leaves the list scrolled
// as it is.
void CDetailView::MatchRowsToPages() {
    const int nPages = CountPages(m_pQvIDocument);
    // It doesn't matter which rows go or come, so the cheap place at the end is used; the loop
    // below gives each row its page anew.
    while (GetPageRowCount() > nPages)
        DeleteItem(GetPageRowCount() - 1);
    while (GetPageRowCount() < nPages)
        CreateItem(GetPageRowCount(), 0);
    m_bOutOfStep = false;
    RenumberFrom(0);
    // Equal counts say nothing about the order, so every row is assigned again. The texts wait
    // until the row is shown, as RenumberFrom has marked it.
    for (int i = 0; i < nPages; ++i) {
        m_arrItems[i]->page = CSmrtPage(m_pQvIDocument, i).GetPage();
        ShowPageSelection(i);
    }
    UpdateTotalItem();
    FocusCurrentRow();
    Invalidate(FALSE);
}

// The rows between the two places keep their states.
void CDetailView::MoveRow(int nFrom, int nTo) {
    // After the deletion, nTo is the place in the final order. For a move from 2 to 5, rows 3 to 5
    // become 2 to 4, the new row goes in at 5, and numbers are set from 2 on.
    DeleteItem(nFrom);
    CreateItem(nTo, 0);
    ShowPageSelection(nTo);
    RenumberFrom(std::min(nFrom, nTo));
    FocusCurrentRow();
}

// ---- refreshing -------------------------------------------------------------------------------------------

void CDetailView::UpdateItem(tagITEMINFO* pItem) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("DetailView.UpdateItem", "pItem = 0x%x", pItem);
    if (pItem->IsVirtual())
        TRACE_CHECK(pItem->lItemFlag & DV_ITEM_FLAG_TOTAL);
    else
        TRACE_CHECK_AS("(pItem->nPage > 0) && (pItem->nPage <= nPages)",
                       (pItem->nPage > 0) && (pItem->nPage <= CountPages(m_pQvIDocument)));
    // Becomes false as well when the page can't be read; it is only logged, and the row stays in
    // the list.
    bool bDone = bool(m_pQvIDocument);
    if (!bDone)
        TRACE_MESSAGE(Error, "DetailView.UpdateItem: HM::IDocument parameter is NULL!");
    else if (pItem->IsVirtual())
        pItem->ReadTotals(*m_pQvIDocument.get());
    else
        bDone = pItem->ReadPage(CSmrtPage(m_pQvIDocument, pItem->nPage - 1),
                                GetActivePageIndex() + 1 == pItem->nPage);
    TRACE_MESSAGE(Info, "DetailView.UpdateItem Return ", int(bDone));
}

void CDetailView::UpdateItem(int nIndex) {
    TRACE_MESSAGE(Detail, "DetailView.UpdateItem: <nIndex = ", nIndex, ">");
    TRACE_CHECK_AS("(nIndex >= 0) && (nIndex < nPages)",
                   (nIndex >= 0) && (nIndex < CountPages(m_pQvIDocument)));
    tagITEMINFO* const pItem = m_arrItems.at(size_t(nIndex)).get();
    TRACE_CHECK(!(pItem->lItemFlag & DV_ITEM_FLAG_VIRTUAL));
    // The other overload finds the page by nPage, so the number must be right before this call.
    // CreateItem sets it for a new row, which is why OnNewPage can update before it renumbers.
    TRACE_CHECK(nIndex == pItem->nPage - 1);
    UpdateItem(pItem);
    ShowPageSelection(nIndex);
}

void CDetailView::UpdateTotalItem() {
    TRACE_MESSAGE(Detail, "DetailView.UpdateTotalItem.");
    // No pages, no totals row, and back() needs an entry.
    if (m_arrItems.empty())
        return;
    const int nIndex = GetTotalItemIndex();
    TRACE_MESSAGE(Detail, "DetailView.GetTotalItemIndex: <TotalIdx = ", nIndex, ">");
    tagITEMINFO* const pItem = m_arrItems.back().get();
    TRACE_CHECK(pItem->lItemFlag & DV_ITEM_FLAG_VIRTUAL);
    UpdateItem(pItem);
    RedrawItems(nIndex, nIndex);
}

// ---- cells ------------------------------------------------------------------------------------------------

void CDetailView::OnGetDispInfo(NMHDR* pNMHDR, LRESULT* pResult) {
    *pResult = 0;
    LVITEM& request = reinterpret_cast<NMLVDISPINFO*>(pNMHDR)->item;
    const CDetailColumn* const pColumn = GetDMLVColumn(request.iSubItem);
    // The cast turns a negative index into a huge one, so one comparison covers both ends. While
    // rows are being deleted, the array can be shorter than the control.
    if (!pColumn || size_t(request.iItem) >= m_arrItems.size())
        return;
    tagITEMINFO* const pItem = m_arrItems[size_t(request.iItem)].get();
    // The mark is cleared before reading, so a request that comes in meanwhile doesn't start the
    // reading again.
    if (std::exchange(pItem->bDirty, false))
        UpdateItem(pItem);
    if (request.mask & LVIF_IMAGE) {
        request.iImage = pItem->nImage;
        TRACE_MESSAGE(Detail, "DetailView.OnGetDispInfo: IMAGE <iImage = ", request.iImage, ">");
    }
    if (request.mask & LVIF_TEXT) {
        const LPCWSTR text = pColumn->cell.text ? (pItem->*pColumn->cell.text).GetString() : u"";
        // The buffer is the control's own; longer texts are cut to its size, including the final
        // zero.
        lstrcpynW(request.pszText, text, request.cchTextMax);
        TRACE_MESSAGE(Detail, "DetailView.OnGetDispInfo: TEXT <Text = ", text, ">");
    }
}

void CDetailView::OnCustomDraw(NMHDR* pNMHDR, LRESULT* pResult) {
    const NMLVCUSTOMDRAW& draw = *reinterpret_cast<const NMLVCUSTOMDRAW*>(pNMHDR);
    switch (draw.nmcd.dwDrawStage) {
    // Each stage has to ask for the next: without these flags the control would report neither
    // rows nor cells, and no icon would be drawn.
    case CDDS_PREPAINT:
        *pResult = CDRF_NOTIFYITEMDRAW | CDRF_NOTIFYPOSTPAINT;
        break;
    case CDDS_ITEMPREPAINT:
        *pResult = CDRF_NOTIFYSUBITEMDRAW | CDRF_NOTIFYPOSTPAINT;
        break;
    case CDDS_ITEMPREPAINT | CDDS_SUBITEM:
        *pResult = CDRF_NOTIFYPOSTPAINT;
        break;
    case CDDS_ITEMPOSTPAINT | CDDS_SUBITEM:
        // Drawn after the cell, or the control would paint over it.
        DrawStateIcon(draw);
        [[fallthrough]];
    default:
        *pResult = CDRF_DODEFAULT;
    }
}

void CDetailView::DrawStateIcon(const NMLVCUSTOMDRAW& draw) {
    const int nItem = int(draw.nmcd.dwItemSpec);
    const CDetailColumn* const pColumn = GetDMLVColumn(draw.iSubItem);
    // A column shows its icon when the page has at least one of the column's state bits. The
    // totals have no page state.
    if (!pColumn || !IsPageRow(nItem) || !(m_arrItems[nItem]->lPageState & pColumn->cell.lState))
        return;
    CRect cell;
    GetSubItemRect(nItem, draw.iSubItem, LVIR_BOUNDS, cell);
    // Of a status image only the right half is drawn.
    const int nWidth = ground::onThisScreen(STATUSIMAGE_WIDTH);
    // If the width comes to 32 pixels, a bookmark is drawn from 0 and another image from 16, at
    // most 16 wide.
    const int nLeft = pColumn->cell.image == IMAGE_BOOKMARK ? 0 : nWidth / 2;
    IMAGELISTDRAWPARAMS image{.cbSize = sizeof image,
                              .himl = *m_pImageList,
                              .i = pColumn->cell.image,
                              .hdcDst = draw.nmcd.hdc,
                              .x = cell.left,
                              .y = cell.top,
                              .cx = std::min(nWidth - nLeft, cell.Width()),
                              .cy = ground::onThisScreen(STATUSIMAGE_HEIGHT),
                              .xBitmap = nLeft,
                              .rgbBk = CLR_NONE,
                              .rgbFg = CLR_NONE,
                              .fStyle = ILD_TRANSPARENT | ILD_DPISCALE};
    // A column that was dragged shut leaves no width to draw in.
    if (image.cx > 0)
        ImageList_DrawIndirect(&image);
}
