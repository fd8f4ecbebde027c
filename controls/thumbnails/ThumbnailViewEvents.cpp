// How the view is tied to a document, and what each event of the document does to it.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/TileDrawer.h"
#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/control/EventParameters.h"
#include "frame/pages/DocumentPages.h"
#include "platform/mfc/App.h"
#include "toolkit/framework/StepNames.h"

#include <algorithm>

namespace {

// Attaches the view to a document and keeps its tiles, focus and colours in step with that
// document's events. SetIHDocument lets go of the former document, registers for events and then
// builds the grid anew. From there the event table leads to the handlers, several of which first
// take the document out of the event. Where the number of pages may have changed, the tile count
// is updated before the focus, and the repaint comes last. Page indexes in events start at 0,
// while focus and viewing page count from 1 and use 0 for none.
constexpr LogChannel traceChannel = LogChannel::Thumbnails;

} // namespace

// An entry names a handler, a window message or both; those with a null handler rely on the
// message alone. The empty entry closes the table, so new events belong above it.
const __event_info_class<CThumbnailView> CThumbnailView::m_eventTable[] = {
    {HM::ESN_DOCMAN, HM::EN_NEWDOC, &CThumbnailView::OnNewDocument},
    {HM::ESN_DOCMAN, HM::EN_BEGINLOAD, &CThumbnailView::OnBeginLoadDocument},
    {HM::ESN_DOCMAN, HM::EN_ENDLOAD, &CThumbnailView::OnEndLoadDocument},
    {HM::ESN_DOCMAN, HM::EN_BEGINCLOSEDOC, &CThumbnailView::OnCloseDocument},
    {HM::ESN_DOCMAN, HM::EN_NEWPAGE, &CThumbnailView::OnNewPage},
    {HM::ESN_DOCMAN, HM::EN_REMOVEPAGE, &CThumbnailView::OnRemovePage},
    {HM::ESN_DOCMAN, HM::EN_REMOVEPAGES, &CThumbnailView::OnRemovePages},
    {HM::ESN_DOCMAN, HM::EN_MOVEPAGES, &CThumbnailView::OnMovePages},
    {HM::ESN_DOCMAN, HM::EN_ACTPCHANGED, &CThumbnailView::OnActPChanged},
    {HM::ESN_DOCMAN, HM::EN_PSCHANGED, &CThumbnailView::OnPStateChanged},
    {HM::ESN_DOCMAN, HM::EN_PIMAGECHANGED, &CThumbnailView::OnPImageChanged},
    {HM::ESN_ACT_IMGPREPROC, HM::EN_IMGPREPROC, &CThumbnailView::OnImgPreProc},
    {HM::ESN_DOCMAN, HM::EN_THUMBIMGCHANGED, &CThumbnailView::OnThumbImgChanged},
    {HM::ESN_DOCMAN, HM::EN_ENDSAVE, &CThumbnailView::OnEndSaveDocument},
    {HM::ESN_DOCMAN, HM::EN_ENDCLOSEDOC, nullptr, EventDelivery::Sent, WM_TVC_ENDCLOSEDOC},
    {HM::ESN_ACT_SAVEKWY, HM::EN_SAVEKWY_FILENAME, &CThumbnailView::OnSaveKWYFileName, EventDelivery::Sent,
     WM_TVC_SAVEKWYFILENAME},
    {HM::ESN_WFPROC, HM::EN_WFPROCEND, nullptr, EventDelivery::Sent, WM_TVC_WFPROCEND},
    {HM::ESN_WFSTEPHOST, HM::EN_WFS_OPE, nullptr, EventDelivery::Sent, WM_TVC_WFSOPE},
    {HM::ESN_DMC, HM::EN_DMC_PAGESPASTED, &CThumbnailView::OnPagesPasted, EventDelivery::Sent,
     WM_TVC_PAGESPASTED},
    {HM::ESN_WFACTHOST, HM::EN_WFA_OPB, &CThumbnailView::OnWfaOpBegin, EventDelivery::Direct},
    {},
};

// ---- attaching --------------------------------------------------------------------------------------------

bool CThumbnailView::SetIHDocument(IHDocument* pDocument) {
    // Calls come from outside the module, and MFC has to look up its state and resources in this
    // one.
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_SCOPE("ThumbnailView.SetIHDocument", "IDocument = 0x%x", pDocument);
    const CLifeGuard guard(this);
    // The local references keep both documents alive until the method returns, even if a nested
    // call replaces m_pIHDocument or the caller lets go of its pointer.
    const CComPtr<IHDocument> document(pDocument), former = std::exchange(m_pIHDocument, document);
    m_pQvIDocument.Release();
    m_pPageOnLBDown.Release();
    m_pFocusedPage.Release();
    m_pTooltipPage.Release();
    // The former registration ends before the host is called, so events meant for the former
    // document no longer reach a view that is being set up for another.
    ReleaseEventHandler("ThumbnailView.SetIHDocument");

    // Each call to the host may attach another document, or end the window.
    const auto isReplaced = [&, window = m_hWnd] {
        // True means that a nested call has already set the view up for another document, or that
        // the window is a different one or gone. This call must then stop without touching the
        // view, or it would overwrite the newer state.
        return m_pIHDocument.p != document.p || m_hWnd != window;
    };
    const HRESULT rooted = TakeRootOfHost();
    if (isReplaced())
        return trace.LogReturn(false);
    if (SUCCEEDED(rooted)) { // later failures are logged, and the view continues
        ActivateEventSource(HM::ESN_TVC, "ESN_TVC_inst%d", {HM::EN_TVC_PAGESPASTED},
                            "ThumbnailView.SetIHDocument");
        RegisterEventHandler("EHN_ThumbnailView_%d", "ThumbnailView.SetIHDocument");
        TakeDocumentOfRoot();
    }

    CComPtr<IThumbnailSettings> settings;
    COLORREF background = 0;
    // Without a document, or when it has no settings to give, the present tile size and surface
    // colour stay.
    if (document && SUCCEEDED(document->GetThumbnailSettings(&settings, &background))) {
        LONG width = 0, height = 0;
        const bool sized =
            SUCCEEDED(settings->GetExtent(0, &width)) && SUCCEEDED(settings->GetExtent(1, &height));
        // The extents were fetched through calls to the host, so they are applied only after
        // checking that they still belong to the attached document.
        if (isReplaced())
            return trace.LogReturn(false);
        if (sized)
            SetThumbnailImgSize(width, height);
        m_pTileDrawer->SetTileItemColor(ciSurface, background);
    }
    if (isReplaced())
        return trace.LogReturn(false);
    // Runs without a document too, so that detaching empties the view.
    if (m_hWnd)
        ResetGrid();
    if (m_pQvIDocument)
        UpdateTileCount();
    // Comes after the tile count, because ResetGrid has put the focus to 0 and the viewing page
    // needs its tile first.
    if (const int nViewingPage = GetViewingPageNum_imp(); nViewingPage > 0)
        StartFocusAt(nViewingPage);
    // FALSE for a null document even though detaching worked; TRUE does not tell whether the
    // events could be registered.
    return trace.LogReturn(document != nullptr);
}

// ---- the document as a whole ------------------------------------------------------------------------------

void CThumbnailView::ResetGrid() {
    TRACE_CHECK(m_pTLM->GetVirtualTileCount() == 0);
    m_pTLM->SetTileCount(0, 0);
    UpdateScrollBar();
    StartFocusAt(0);
    Invalidate();
}

// The normal tiles are counted afresh from the document, while the virtual ones keep their number.
// Columns and scroll bar follow, since both depend on how many tiles there are.
void CThumbnailView::UpdateTileCount() {
    m_pTLM->SetTileCount(CountPages(m_pQvIDocument), m_pTLM->GetVirtualTileCount());
    UpdateMultiColumn();
    UpdateScrollBar();
}

void CThumbnailView::OnNewDocument(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnNewDocument.");
    // A hidden view takes the document as well, though it leaves its grid alone.
    TakeDocument(event);
    if (IsWindowVisible())
        ResetGrid();
}

void CThumbnailView::OnBeginLoadDocument(const Event&) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnBeginLoadDocument.");
    if (IsWindowVisible())
        ResetGrid();
}

void CThumbnailView::OnEndLoadDocument(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnEndLoadDocument.");
    TakeDocument(event);
    if (!m_pQvIDocument)
        return;
    UpdateTileCount();
    TRACE_CHECK_AS("nPages > 0", m_pTLM->GetNormalTileCount() > 0);
    // ResetGrid left the focus at 0 when loading began. A focus that was set since then is kept.
    if (m_nFocusedPageNumber == 0)
        StartFocusAt(1);
    RedrawPagesFrom(0);
}

// A hidden view keeps its document until another one comes.
void CThumbnailView::OnCloseDocument(const Event&) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnCloseDocument.");
    // These two pages are released even by a hidden view, which otherwise keeps what it has.
    m_pTooltipPage.Release();
    m_pPageOnLBDown.Release();
    if (IsWindowVisible()) {
        ResetGrid();
        m_pQvIDocument.Release();
    }
}

void CThumbnailView::OnEndSaveDocument(const Event&) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnEndSaveDocument.");
}

// ---- pages come, go and move ------------------------------------------------------------------------------

void CThumbnailView::OnNewPage(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnNewPage.");
    TakeDocument(event);
    if (!m_pQvIDocument)
        return;
    // An event without an index gives -1: an unset focus then stays at 0, and everything is
    // redrawn from the first page.
    const int nIndex = EventLong(event, HM::EPN_INDEX, -1);
    UpdateTileCount();
    TRACE_CHECK_AS("lMaxPageIndex + 1 > 0", m_pTLM->GetNormalTileCount() > 0);
    // A page inserted before the focused one shifts its number, so the number is brought up to
    // date before it is used: with page 3 focused, a new page at index 0 makes it page 4.
    FollowFocusedPage();
    if (m_nFocusedPageNumber)
        SetFocusToPage(m_nFocusedPageNumber);
    else
        StartFocusAt(nIndex + 1);
    // Pages in front of the new one keep their places and need no repaint.
    RedrawPagesFrom(std::max(nIndex, 0));
}

// For events that only make sense for a document with pages.
int CThumbnailView::GetPageCount() const {
    // The check only reports; the count is returned even when it is 0, so callers still have to
    // test it.
    const int nPageCount = CountPages(m_pQvIDocument);
    TRACE_CHECK(nPageCount > 0);
    return nPageCount;
}

void CThumbnailView::PagesTakenOutOrMoved(const Event& event) {
    TakeDocument(event);
    if (!m_pQvIDocument)
        return;
    UpdateTileCount();
    const int nPages = GetPageCount();
    TRACE_CHECK(nPages > 0);
    FollowFocusedPage();
    // If the focused page has gone, its number may lie beyond the end: focus 7 with 5 pages left
    // becomes 5. An unset focus becomes 1, and with no pages left both limits are 0, so the focus
    // is 0.
    const int nFocused = std::clamp(m_nFocusedPageNumber, std::min(1, nPages), nPages);
    if (nFocused != m_nFocusedPageNumber)
        StartFocusAt(nFocused);
    m_nAnchorPageNumber = nFocused; // its former number stands for another page now
    Invalidate();
}

void CThumbnailView::OnRemovePage(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnRemovePage.");
    PagesTakenOutOrMoved(event);
}
void CThumbnailView::OnRemovePages(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnRemovePages.");
    PagesTakenOutOrMoved(event);
}
void CThumbnailView::OnMovePages(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnMovePages.");
    PagesTakenOutOrMoved(event);
}

// ---- one page changes -------------------------------------------------------------------------------------

void CThumbnailView::OnActPChanged(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnActPChanged.");
    const int lOldActPage = EventLong(event, HM::EPN_OLDINDEX, -1),
              lNewActPage = EventLong(event, HM::EPN_NEWINDEX, -1);
    // An event without the flag counts as not forced, and the selection is then left to whoever
    // changed the active page.
    const bool bForce = EventLong(event, HM::EPN_FORCEFLAG, 0) != 0;
    TakeDocument(event);
    if (!m_pQvIDocument)
        return;
    const int nPageCount = GetPageCount();
    TRACE_CHECK((lOldActPage >= -1) && (lOldActPage < nPageCount));
    TRACE_CHECK((lNewActPage >= 0) && (lNewActPage < nPageCount));
    if (!bForce) {
        TRACE_CHECK(lOldActPage != lNewActPage);
    } else if (lOldActPage != lNewActPage) { // the selection follows the active page
        // The new page is selected before the old one is deselected, so the selection is not empty
        // in between.
        SetPageSelectionStatus(PageRange(lNewActPage + 1, lNewActPage + 1), TRUE);
        SetPageSelectionStatus(PageRange(lOldActPage + 1, lOldActPage + 1), FALSE);
    }
    if (lOldActPage < 0) // the first one of a document, or in place of one that has gone
        StartFocusAt(lNewActPage + 1);
    else
        SetFocusToPage(lNewActPage + 1);
    Invalidate();
}

void CThumbnailView::OnPStateChanged(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnPStateChanged.");
    // The document is not taken from this event; the one already held is used.
    if (m_pQvIDocument && GetPageCount() > 0)
        RedrawPage(EventLong(event, HM::EPN_INDEX, -1));
}

void CThumbnailView::OnPImageChanged(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnPImageChanged.");
    TakeDocument(event);
    if (m_pQvIDocument && GetPageCount() > 0)
        RedrawPage(EventLong(event, HM::EPN_INDEX, -1));
}

void CThumbnailView::OnImgPreProc(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnImgPreProc.");
    const auto page = EventObject<HM::IPage>(event, HM::EPN_PROCESSEDPAGE);
    // This event carries the page itself, so its index has to be asked from the page.
    if (m_pQvIDocument && page)
        RedrawPage(CSmrtPage(page).GetIndex());
}

void CThumbnailView::OnThumbImgChanged(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnThumbImgChanged.");
    const LONG lWidth = EventLong(event, HM::EPN_THUMBIMGWIDTH, 0);
    const LONG lHeight = EventLong(event, HM::EPN_THUMBIMGHEIGHT, 0);
    TRACE_CHECK(lWidth > 0);
    TRACE_CHECK(lHeight > 0);
    // Missing extents read as 0 and end here, before they could become the tile size.
    if (!EventValue(event, HM::EPN_DOCUMENT) || !m_pIHDocument || lWidth <= 0 || lHeight <= 0)
        return;
    // Serves the check alone; size and colour are applied to a view without pages too.
    const int nPageCount = CountPages(m_pQvIDocument);
    TRACE_CHECK(nPageCount > 0);
    SetThumbnailImgSize(lWidth, lHeight);
    m_pTileDrawer->SetTileItemColor(ciSurface, COLORREF(EventLong(event, HM::EPN_THUMBIMGBGCOLOR, 0)));
    UpdateScrollBar();
    Invalidate();
}

// ---- workflow and other views -----------------------------------------------------------------------------

void CThumbnailView::OnSaveKWYFileName(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnSaveKWYFileName.");
    const auto value = EventValue(event, HM::EP_SAVEKWY_FILENAME);
    const WCHAR* text = nullptr;
    if (value)
        value->GetWide(&text);
    // The text stays null if the event has no file name. SendMessage returns after the message has
    // been handled, while the value is still held here; a receiver that needs the text longer
    // should copy it.
    SendMessage(WM_TVC_SAVEDFILENAME, reinterpret_cast<WPARAM>(text));
}

LRESULT CThumbnailView::OnSetWindowHandle(WPARAM wParam, LPARAM) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnSetWindowHandle.");
    // OnWfaOpBegin sends its message to this window; a null handle turns that off, since IsWindow
    // then fails.
    m_hWndActionTarget = HWND(wParam);
    return 0;
}

void CThumbnailView::OnWfaOpBegin(const Event& event) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnWfaOpBegin.");
    // The handle was stored earlier, and its window may have been destroyed since.
    if (!IsWindow(m_hWndActionTarget))
        return;
    const HM::IP<HM::IWFActivity> activity = GetRunningActivity(event);
    HM::IP<HM::IHMParams> parameters;
    if (!activity || FAILED(activity->GetParams(parameters.Out())))
        return;
    BYTE manual = FALSE;
    // Either parameter is enough, so the second is not read once the first is set.
    for (const char* name : {HM::AP_MANUALZONING, HM::AP_PREPROCESSMANUAL})
        if (!manual)
            parameters->GetBool(name, &manual);
    // For marking words by a dictionary, it only matters whether one is set.
    BYTE any = FALSE;
    if (manual || parameters->GetBool(HM::AP_MARKNONDICTWORDS, &any) == S_OK)
        SendMessageW(m_hWndActionTarget, WM_TVC_WFAOPBEGIN, 0, 0);
}

void CThumbnailView::OnPagesPasted(const Event&) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ThumbnailView.OnPagesPasted.");
    // Flushing leaves the data on the clipboard but lets go of the object that supplied it, as
    // DoPaste does after pasting cut pages.
    COleDataSource::FlushClipboard();
}
