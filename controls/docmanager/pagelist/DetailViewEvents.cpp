// How the list is tied to a document, and what each event of the document does to its rows.
#include "controls/docmanager/pagelist/DetailView.h"

#include "frame/control/EventParameters.h"
#include "platform/mfc/App.h"

#include <algorithm>

// Ties the list to one document of the host and turns that document's events into changes of rows.
// SetIHDocument lets go of the old document, BindDocument finds the new one and registers for
// events, and the table leads each event to its handler. Handlers for added, removed or moved
// pages touch only the rows concerned while rows and pages agree, and otherwise fall back to
// MatchRowsToPages. m_bOutOfStep remembers a mismatch that was seen in between, until the rows are
// matched or cleared.
constexpr LogChannel traceChannel = LogChannel::DocumentManager;

// The empty entry closes the table, so new events go above it. The handler with direct delivery
// switches the module state itself, which the others don't.
const __event_info_class<CDetailView> CDetailView::m_eventTable[] = {
    {HM::ESN_DOCMAN, HM::EN_NEWDOC, &CDetailView::OnNewDocument},
    {HM::ESN_DOCMAN, HM::EN_BEGINLOAD, &CDetailView::OnBeginLoadDocument},
    {HM::ESN_DOCMAN, HM::EN_ENDLOAD, &CDetailView::OnEndLoadDocument},
    {HM::ESN_DOCMAN, HM::EN_BEGINCLOSEDOC, &CDetailView::OnCloseDocument},
    {HM::ESN_DOCMAN, HM::EN_NEWPAGE, &CDetailView::OnNewPage},
    {HM::ESN_DOCMAN, HM::EN_REMOVEPAGE, &CDetailView::OnRemovePage},
    {HM::ESN_DOCMAN, HM::EN_REMOVEPAGES, &CDetailView::OnRemovePages},
    {HM::ESN_DOCMAN, HM::EN_MOVEPAGES, &CDetailView::OnMovePages},
    {HM::ESN_DOCMAN, HM::EN_ACTPCHANGED, &CDetailView::OnActPChanged},
    {HM::ESN_DOCMAN, HM::EN_PSCHANGED, &CDetailView::OnPStateChanged},
    {HM::ESN_DOCMAN, HM::EN_PIMAGECHANGED, &CDetailView::OnPImageChanged},
    {HM::ESN_ACT_IMGPREPROC, HM::EN_IMGPREPROC, &CDetailView::OnImgPreProc},
    {HM::ESN_DOCMAN, HM::EN_PSTATISTICSCHANGED, &CDetailView::OnPStatisticsChanged},
    {HM::ESN_TVC, HM::EN_TVC_PAGESPASTED, &CDetailView::OnPagesPasted, EventDelivery::Direct},
    {HM::ESN_DOCMAN, HM::EN_BEGINSAVE, &CDetailView::OnBeginSaveDocument},
    {},
};

// ---- attaching --------------------------------------------------------------------------------------------

bool CDetailView::SetIHDocument(IHDocument* pDocument) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("DetailView.SetIHDocument", "IDocument = 0x%x", pDocument);
    const CLifeGuard guard(this);
    // Holds a reference for the whole call, and serves below to tell whether m_pIHDocument is
    // still the document asked for.
    const CComPtr<IHDocument> wanted(pDocument);
    m_pEditNote->Close();
    // Closing the editor can run other code, after which the window may be gone.
    if (!m_hWnd)
        return trace.LogReturn(false);
    // Events stop before the pointers are released, so that no handler puts the old document back
    // in between.
    ReleaseEventHandler("DetailView.SetIDocument");
    m_pQvIDocument.Release();
    m_pHollowmere.Release();
    m_pQvPageOnLBDown.Release();
    m_mapCollected.clear();
    m_clipboard.Forget();
    m_pIHDocument = wanted;
    // No document is a valid wish: the list is merely detached, and that counts as success.
    const bool bBound = !wanted || BindDocument();
    // If binding led to another call of SetIHDocument, the document differs by now and the rows
    // are left to that call. After a binding that failed for want of a document, RebuildAll
    // empties the list.
    if (m_hWnd && m_pIHDocument == wanted)
        RebuildAll();
    return trace.LogReturn(bBound);
}

bool CDetailView::BindDocument() {
    const CComPtr<IHDocument> document = m_pIHDocument;
    const auto fail = [](const char* reason) {
        TRACE_MESSAGE(Error, "DetailView.SetIDocument: ", reason);
        return false;
    };
    if (FAILED(TakeRootOfHost()))
        return fail("function HM::IHollowmere::query failed!");
    if (!GetWFHandler())
        return fail("IWFHandler object is NULL!");
    if (!GetWFProcInfo())
        return fail("IWFProcInfo object is NULL!");
    // The queries above can run code of the host. If it closed the window or attached another
    // document, registering now would tie the list to the wrong one.
    if (!m_hWnd || m_pIHDocument != document)
        return fail("the host has attached another document!");
    // Registered before the document is taken, so that changes made from then on arrive as events.
    RegisterEventHandler("EHN_DetailView_%d", "DetailView.SetIDocument");
    if (FAILED(TakeDocumentOfRoot()))
        return fail("function HM::IDocument::query failed!");
    ActivateEventSource(HM::ESN_DMC, "ESN_DMC_inst%d", {HM::EN_DMC_PAGESPASTED}, "DetailView.SetIDocument");
    return true;
}

// ---- the document as a whole ------------------------------------------------------------------------------

void CDetailView::OnNewDocument(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnNewDocument.");
    // The rows stay as they are; they follow with the events about pages or at the end of loading.
    TakeDocument(event);
}

void CDetailView::OnBeginLoadDocument(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnBeginLoadDocument.");
}

void CDetailView::OnEndLoadDocument(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnEndLoadDocument.");
    TakeDocument(event);
    m_pEditNote->Close();
    TRACE_CHECK_AS("nPages > 0", CountPages(m_pQvIDocument) > 0);
    // All rows are made anew here, since none of the old ones should pass its state or the scroll
    // position on to the loaded document.
    DeleteAllItems();
    MatchRowsToPages();
}

void CDetailView::OnCloseDocument(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnCloseDocument.");
    // First of all, while the document is still attached and can take the text being typed.
    m_pEditNote->Close();
    DeleteAllItems();
    m_pQvPageOnLBDown.Release();
    m_pQvIDocument.Release();
    m_clipboard.MarkStale();
}

// The note that is being typed goes into the file.
void CDetailView::OnBeginSaveDocument(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnBeginSaveDocument.");
    m_pEditNote->Close();
}

void CDetailView::OnPagesPasted(const Event& event) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "DetailView.OnPagesPasted.");
    m_clipboard.MarkStale();
    m_clipboard.FlushIfStale(); // only the list's own pages: what the thumbnails copied can be pasted again
}

// ---- pages come, go and move ------------------------------------------------------------------------------

// Another listener, called before the list, may have changed the pages again. Whenever an event doesn't
// explain the difference between rows and pages, all rows are matched to the pages instead.

void CDetailView::OnNewPage(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnNewPage.");
    TakeDocument(event);
    const int nIndex = EventLong(event, HM::EPN_INDEX, -1);
    // A page that comes at or before the edited row pushes that row down: with the editor on row
    // 4, a new page at 4 closes it and one at 5 doesn't.
    if (nIndex <= m_pEditNote->GetItem())
        m_pEditNote->Close();
    m_clipboard.MarkStale();
    DropCollectedSelection();
    const int nRows = GetPageRowCount();
    // Exactly one page more than rows is expected, and an index equal to nRows appends. With 3
    // rows, index 3 and 4 pages the row is added; with 5 pages something else has changed too, and
    // all rows are matched.
    if (m_bOutOfStep || nIndex < 0 || nIndex > nRows || CountPages(m_pQvIDocument) != nRows + 1)
        return MatchRowsToPages();
    CreateItem(nIndex, 0);
    UpdateItem(nIndex);
    // The new row has its number already; only those behind it have moved.
    RenumberFrom(nIndex + 1);
    UpdateTotalItem();
}

void CDetailView::OnRemovePage(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnRemovePage.");
    TakeDocument(event);
    // A missing index becomes -1, which deletes no row; the counts then differ and all rows are
    // matched.
    RemoveRows({EventLong(event, HM::EPN_INDEX, -1)});
}

void CDetailView::OnRemovePages(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnRemovePages.");
    TakeDocument(event);
    std::vector<int> indexes;
    LONG nCount = 0;
    const auto vector = EventObject<HM::IDSC_Vector>(event, HM::EPN_INDEXVECTOR);
    if (vector)
        vector->GetCount(&nCount);
    HM::IP<HM::IDSVar> entry;
    // An entry that can't be read is skipped. The row it leaves behind shows up in RemoveRows as a
    // difference in count.
    for (LONG i = 0, nIndex = -1; i < nCount; ++i)
        if (SUCCEEDED(vector->GetItem(i, entry.Out(), 0)) && SUCCEEDED(entry->GetLong(&nIndex)))
            indexes.push_back(nIndex);
    RemoveRows(std::move(indexes));
}

// The indexes are those from before the removal, in any order.
void CDetailView::RemoveRows(std::vector<int> indexes) {
    m_pEditNote->Close();
    DropCollectedSelection();
    // Highest first, so that a deletion doesn't shift the rows still to go. For 1 and 3, row 3
    // goes before row 1; the other way round, the former row 4 would be deleted instead of 3. An
    // index given twice can take a row too many, which the count below notices.
    std::ranges::sort(indexes, std::greater());
    for (const int nIndex : indexes)
        if (IsPageRow(nIndex))
            DeleteItem(nIndex);
    if (m_bOutOfStep || GetPageRowCount() != CountPages(m_pQvIDocument))
        return MatchRowsToPages();
    RenumberFrom(0);
    UpdateTotalItem();
    // When the last pages go, the focus can land on the totals, which are no page to work with.
    if (GetFocusedItem() >= GetPageRowCount()) // on the totals
        FocusCurrentRow();
}

void CDetailView::OnMovePages(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnMovePages.");
    TakeDocument(event);
    m_pEditNote->Close();
    m_clipboard.MarkStale();
    m_mapCollected.clear();
    // A thousand dropped pages come one by one, and matching all rows to each would take seconds.
    const int nFrom = EventLong(event, HM::EPN_OLDINDEX, -1), nTo = EventLong(event, HM::EPN_NEWINDEX, -1);
    // A move leaves the count as it is, so any difference means that other pages came or went as
    // well.
    if (m_bOutOfStep || !IsPageRow(nFrom) || !IsPageRow(nTo) ||
        GetPageRowCount() != CountPages(m_pQvIDocument))
        return MatchRowsToPages();
    // When a host moves another page as soon as it hears of a move, the later move is told to the list first.
    if (m_arrItems[nFrom]->page.get() != CSmrtPage(m_pQvIDocument, nTo).GetPage().get())
        return MatchRowsToPages();
    // Reached only if the page that row nFrom still holds is the one at nTo in the document, so
    // this event alone explains the change.
    MoveRow(nFrom, nTo);
}

// ---- one page changes -------------------------------------------------------------------------------------

// False also while the event about pages that came or went is still on its way to the list.
bool CDetailView::CanFollowPage(int nIndex) {
    // The flag outlives this call: by the next event the counts may agree again by chance while
    // the rows still show the wrong pages.
    if (GetPageRowCount() != CountPages(m_pQvIDocument)) {
        m_bOutOfStep = true;
        return false;
    }
    if (!IsPageRow(nIndex))
        TRACE_MESSAGE(Error, "DetailView.RefreshPage: no row for the page! <nIndex = ", nIndex, ">");
    return IsPageRow(nIndex);
}

void CDetailView::RefreshPage(int nIndex) {
    if (!CanFollowPage(nIndex))
        return;
    // Read at once instead of being marked, because the selection of the page is carried over too.
    UpdateItem(nIndex);
    RedrawItems(nIndex, nIndex);
}

// The new active page becomes the only selected one; the pages follow the rows.
void CDetailView::OnActPChanged(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnActPChanged.");
    TakeDocument(event);
    const int lOldActPage = EventLong(event, HM::EPN_OLDINDEX, -1),
              lNewActPage = EventLong(event, HM::EPN_NEWINDEX, -1);
    const int nPages = CountPages(m_pQvIDocument);
    TRACE_CHECK((lOldActPage >= -1) && (lOldActPage < nPages));
    TRACE_CHECK((lNewActPage >= 0) && (lNewActPage < nPages));
    // The old row is read again because it no longer is the active one. An index of -1 means there
    // was none, and one beyond the end belongs to a page that is gone.
    if (lOldActPage >= 0 && lOldActPage < nPages)
        RefreshPage(lOldActPage);
    if (!CanFollowPage(lNewActPage))
        return;
    m_pEditNote->Close();
    // Each change of state notifies other code, which may destroy the window, so m_hWnd is tested
    // in every round.
    for (int nItem = -1; m_hWnd && (nItem = GetNextItem(nItem, LVNI_SELECTED)) >= 0;)
        if (nItem != lNewActPage)
            SetItemState(nItem, 0, LVIS_SELECTED);
    SetItemState(lNewActPage, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    // The mark is where a selection with Shift starts; without this it would still extend from the
    // old row.
    SetSelectionMark(lNewActPage);
    ScrollToPage(lNewActPage);
    RefreshPage(lNewActPage);
}

void CDetailView::ScrollToPage(int nNewActivePage) {
    TRACE_MESSAGE(Detail, "DetailView.ScrollToPage. <nNewActivePage = ", nNewActivePage, ">");
    // TRUE accepts a row that is partly in sight, so the list doesn't jump for it.
    EnsureVisible(nNewActivePage, TRUE);
}

void CDetailView::OnPStateChanged(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnPStateChanged.");
    RefreshPage(EventLong(event, HM::EPN_INDEX, -1));
}

void CDetailView::OnPImageChanged(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnPImageChanged.");
    TakeDocument(event);
    RefreshPage(EventLong(event, HM::EPN_INDEX, -1));
}

void CDetailView::OnImgPreProc(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnImgPreProc.");
    // This event names the page itself, so its index has to be looked up; without a page nothing
    // is refreshed.
    if (const auto page = EventObject<HM::IPage>(event, HM::EPN_PROCESSEDPAGE))
        RefreshPage(CSmrtPage(page).GetIndex());
}

void CDetailView::OnPStatisticsChanged(const Event& event) {
    TRACE_MESSAGE(Detail, "DetailView.OnPStatisticsChanged.");
    // An event without an index counts as one about the totals only. The totals are read again in
    // both cases.
    if (const int nIndex = EventLong(event, HM::EPN_INDEX, HM::STAT_ONLYTOTALS);
        nIndex != HM::STAT_ONLYTOTALS)
        RefreshPage(nIndex);
    UpdateTotalItem();
}
