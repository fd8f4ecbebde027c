// How the view is tied to a document, and what each event of the document does to it.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/TileDrawer.h"
#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/control/EventParameters.h"
#include "frame/pages/DocumentPages.h"
#include "platform/mfc/App.h"
#include "toolkit/framework/Workflow.h"

#include <algorithm>
#include <string>

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

// Several views may show one document, so each has names of its own.
CStringA NameWithAddress(const char* prefix, const void* object) {
    return (prefix + std::to_string(reinterpret_cast<intptr_t>(object))).c_str();
}

void Report(const char* text, HRESULT result) {
    if (FAILED(result))
        TRACE_MESSAGE(Error, text, result);
}

} // namespace

const __event_info_class<CThumbnailView> CThumbnailView::m_eventTable[] = {
    {HM::ESN_DOCMAN, HM::EN_NEWDOC, nullptr, WM_TVC_NEWDOC},
    {HM::ESN_DOCMAN, HM::EN_BEGINLOAD, nullptr, WM_TVC_BEGINLOAD},
    {HM::ESN_DOCMAN, HM::EN_ENDLOAD, nullptr, WM_TVC_ENDLOAD},
    {HM::ESN_DOCMAN, HM::EN_ENDSAVE, nullptr, WM_TVC_ENDSAVE},
    {HM::ESN_DOCMAN, HM::EN_BEGINCLOSEDOC, nullptr, WM_TVC_BEGINCLOSEDOC},
    {HM::ESN_DOCMAN, HM::EN_ENDCLOSEDOC, nullptr, WM_TVC_ENDCLOSEDOC},
    {HM::ESN_DOCMAN, HM::EN_NEWPAGE, nullptr, WM_TVC_NEWPAGE},
    {HM::ESN_DOCMAN, HM::EN_REMOVEPAGE, nullptr, WM_TVC_REMOVEPAGE},
    {HM::ESN_DOCMAN, HM::EN_REMOVEPAGES, nullptr, WM_TVC_REMOVEPAGES},
    {HM::ESN_DOCMAN, HM::EN_MOVEPAGES, nullptr, WM_TVC_MOVEPAGES},
    {HM::ESN_DOCMAN, HM::EN_ACTPCHANGED, nullptr, WM_TVC_ACTPCHANGED},
    {HM::ESN_DOCMAN, HM::EN_PSCHANGED, nullptr, WM_TVC_PSCHANGED},
    {HM::ESN_DOCMAN, HM::EN_PIMAGECHANGED, nullptr, WM_TVC_PIMAGECHANGED},
    {HM::ESN_ACT_IMGPREPROC, HM::EN_IMGPREPROC, nullptr, WM_TVC_IMGPREPROC},
    {HM::ESN_DOCMAN, HM::EN_THUMBIMGCHANGED, nullptr, WM_TVC_THUMBIMGCHANGED},
    {HM::ESN_ACT_SAVEKWY, HM::EN_SAVEKWY_FILENAME, nullptr, WM_TVC_SAVEKWYFILENAME},
    {HM::ESN_WFPROC, HM::EN_WFPROCEND, nullptr, WM_TVC_WFPROCEND},
    {HM::ESN_WFSTEPHOST, HM::EN_WFS_OPE, nullptr, WM_TVC_WFSOPE},
    {HM::ESN_WFACTHOST, HM::EN_WFA_OPB, &CThumbnailView::OnWfaOpBegin},
    {HM::ESN_DMC, HM::EN_DMC_PAGESPASTED, &CThumbnailView::OnPagesPasted},
    {},
};

// ---- attaching --------------------------------------------------------------------------------------------

bool CThumbnailView::SetIHDocument(IHDocument* pDocument) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_SCOPE("ThumbnailView.SetIHDocument", "IDocument = 0x%x", pDocument);
    const CComPtr<IHDocument> former = std::exchange(m_pIHDocument, CComPtr<IHDocument>(pDocument));
    m_pQvIDocument.Release();
    m_pPageOnLBDown.Release();
    m_pTooltipPage.Release();
    ReleaseEventHandler("ThumbnailView.SetIHDocument");
    m_pIHM.Release();

    if (m_pIHDocument && SUCCEEDED(m_pIHDocument->GetHMPtr(m_pIHM.Reset())) && SUCCEEDED(m_pIHM.query()))
        RegisterWithFramework();

    CComPtr<IThumbnailSettings> settings;
    COLORREF background = 0;
    if (m_pIHDocument && SUCCEEDED(m_pIHDocument->GetThumbnailSettings(&settings, &background))) {
        LONG width = 0, height = 0;
        if (SUCCEEDED(settings->GetExtent(0, &width)) && SUCCEEDED(settings->GetExtent(1, &height)))
            SetThumbnailImgSize(width, height);
        m_pTileDrawer->SetTileItemColor(ciSurface, background);
    }
    if (m_hWnd)
        ResetGrid();
    if (m_pQvIDocument)
        UpdateTileCount();
    return trace.LogReturn(m_pIHDocument != nullptr);
}

// What fails is reported; the view then lives without it.
void CThumbnailView::RegisterWithFramework() {
    HM::IP<HM::IEventManager> manager;
    HRESULT result = m_pIHM->GetEventManager(manager.Reset());
    if (SUCCEEDED(result))
        result = manager.query();
    if (SUCCEEDED(result)) {
        result = manager->RegisterEventTemplate(HM::ESN_TVC, HM::EN_TVC_PAGESPASTED);
        Report("ThumbnailView.SetIHDocument: REGISTER_EVENT_TEMPLATE failed! HRESULT = ", result);
        result = manager->ActivateEventSource(HM::ESN_TVC, NameWithAddress("ESN_TVC_inst", this),
                                              m_pEventSource.Out());
    }
    Report("ThumbnailView.SetIHDocument: ACTIVATE_EVENT_SOURCE failed! HRESULT = ", result);

    const CComPtr<HM::_IEventHandler> handler =
        new __event_handler_class<CThumbnailView>(this, m_hWnd, m_eventTable);
    m_sHandlerName = EventBridge::Register(m_pIHM.get(), handler, NameWithAddress("EHN_ThumbnailView_", this),
                                           "ThumbnailView.SetIHDocument", traceChannel);
    GetFrameworkDocument(m_pIHDocument, m_pQvIDocument);
}

void CThumbnailView::ReleaseEventHandler(const char* scope) {
    if (m_pIHM)
        EventBridge::Release(m_pIHM.get(), std::exchange(m_sHandlerName, CStringA()), scope, traceChannel);
}

// ---- the document as a whole ------------------------------------------------------------------------------

// An event that names a document brings the one to show from now on.
void CThumbnailView::TakeDocument(const Event& event) {
    if (EventValue(event, HM::EPN_DOCUMENT))
        m_pQvIDocument = EventObject<HM::IDocument>(event, HM::EPN_DOCUMENT);
}

void CThumbnailView::ResetGrid() {
    TRACE_CHECK(m_pTLM->GetVirtualTileCount() == 0);
    m_pTLM->SetTileCount(0, 0);
    UpdateScrollBar();
    SetFocusToPage(0);
    m_nAnchorPageNumber = 0;
    Invalidate();
}

void CThumbnailView::UpdateTileCount() {
    m_pTLM->SetTileCount(CountPages(m_pQvIDocument), m_pTLM->GetVirtualTileCount());
    UpdateScrollBar();
}

LONG CThumbnailView::OnNewDocument(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnNewDocument.");
    TakeDocument(event);
    if (IsWindowVisible())
        ResetGrid();
    return S_OK;
}

LONG CThumbnailView::OnBeginLoadDocument(Event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnBeginLoadDocument.");
    if (IsWindowVisible())
        ResetGrid();
    return S_OK;
}

LONG CThumbnailView::OnEndLoadDocument(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnEndLoadDocument.");
    TakeDocument(event);
    if (!m_pQvIDocument)
        return E_FAIL;
    UpdateTileCount();
    const int nPages = m_pTLM->GetNormalTileCount();
    TRACE_CHECK(nPages > 0);
    if (m_nFocusedPageNumber == 0)
        SetFocusToPage(1);
    RedrawPagesFrom(0);
    return S_OK;
}

// A hidden view keeps its document until another one comes.
LONG CThumbnailView::OnCloseDocument(Event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnCloseDocument.");
    m_pTooltipPage.Release();
    m_pPageOnLBDown.Release();
    if (IsWindowVisible()) {
        ResetGrid();
        m_pQvIDocument.Release();
    }
    return S_OK;
}

LRESULT CThumbnailView::OnEndSaveDocument(WPARAM, LPARAM) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnEndSaveDocument.");
    return 0;
}

// ---- pages come, go and move ------------------------------------------------------------------------------

LONG CThumbnailView::OnNewPage(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnNewPage.");
    TakeDocument(event);
    if (!m_pQvIDocument)
        return S_OK;
    const int nIndex = EventLong(event, HM::EPN_INDEX, -1);
    UpdateTileCount();
    const int lMaxPageIndex = m_pTLM->GetNormalTileCount() - 1;
    TRACE_CHECK(lMaxPageIndex + 1 > 0);
    SetFocusToPage(m_nFocusedPageNumber ? m_nFocusedPageNumber : nIndex + 1);
    RedrawPagesFrom(std::max(nIndex, 0));
    return S_OK;
}

// For events that only a document with pages has reason to send.
int CThumbnailView::GetPageCount() const {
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
    const int nFocused = std::clamp(m_nFocusedPageNumber, std::min(1, nPages), nPages);
    if (nFocused != m_nFocusedPageNumber)
        SetFocusToPage(nFocused);
    Invalidate();
}

LONG CThumbnailView::OnRemovePage(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnRemovePage.");
    PagesTakenOutOrMoved(event);
    return S_OK;
}
LONG CThumbnailView::OnRemovePages(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnRemovePages.");
    PagesTakenOutOrMoved(event);
    return S_OK;
}
LONG CThumbnailView::OnMovePages(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnMovePages.");
    PagesTakenOutOrMoved(event);
    return S_OK;
}

// ---- one page changes -------------------------------------------------------------------------------------

LONG CThumbnailView::OnActPChanged(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnActPChanged.");
    const int lOldActPage = EventLong(event, HM::EPN_OLDINDEX, -1),
              lNewActPage = EventLong(event, HM::EPN_NEWINDEX, -1);
    const bool bForce = EventLong(event, HM::EPN_FORCEFLAG, 0) != 0;
    TakeDocument(event);
    if (!m_pQvIDocument)
        return S_OK;
    const int nPageCount = GetPageCount();
    TRACE_CHECK((lOldActPage >= -1) && (lOldActPage < nPageCount));
    TRACE_CHECK((lNewActPage >= 0) && (lNewActPage < nPageCount));
    if (!bForce) {
        TRACE_CHECK(lOldActPage != lNewActPage);
    } else if (lOldActPage != lNewActPage) { // the selection follows the active page
        SetPageSelectionStatus(PageRange(lNewActPage + 1, lNewActPage + 1), TRUE);
        SetPageSelectionStatus(PageRange(lOldActPage + 1, lOldActPage + 1), FALSE);
    }
    SetFocusToPage(lNewActPage + 1);
    Invalidate();
    return S_OK;
}

LONG CThumbnailView::OnPStateChanged(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnPStateChanged.");
    if (m_pQvIDocument && GetPageCount() > 0)
        RedrawPage(EventLong(event, HM::EPN_INDEX, -1));
    return S_OK;
}

LONG CThumbnailView::OnPImageChanged(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnPImageChanged.");
    TakeDocument(event);
    if (m_pQvIDocument && GetPageCount() > 0)
        RedrawPage(EventLong(event, HM::EPN_INDEX, -1));
    return S_OK;
}

LONG CThumbnailView::OnImgPreProc(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnImgPreProc.");
    const auto page = EventObject<HM::IPage>(event, HM::EPN_PROCESSEDPAGE);
    if (m_pQvIDocument && page)
        RedrawPage(CSmrtPage(page).GetIndex());
    return S_OK;
}

LONG CThumbnailView::OnThumbImgChanged(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnThumbImgChanged.");
    const LONG lWidth = EventLong(event, HM::EPN_THUMBIMGWIDTH, 0);
    const LONG lHeight = EventLong(event, HM::EPN_THUMBIMGHEIGHT, 0);
    TRACE_CHECK(lWidth > 0);
    TRACE_CHECK(lHeight > 0);
    if (!EventValue(event, HM::EPN_DOCUMENT) || !m_pIHDocument || lWidth <= 0 || lHeight <= 0)
        return S_OK;
    const int nPageCount = CountPages(m_pQvIDocument);
    TRACE_CHECK(nPageCount > 0);
    SetThumbnailImgSize(lWidth, lHeight);
    m_pTileDrawer->SetTileItemColor(ciSurface, COLORREF(EventLong(event, HM::EPN_THUMBIMGBGCOLOR, 0)));
    UpdateScrollBar();
    Invalidate();
    return S_OK;
}

// ---- workflow and other views -----------------------------------------------------------------------------

LONG CThumbnailView::OnSaveKWYFileName(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnSaveKWYFileName.");
    const auto value = EventValue(event, HM::EP_SAVEKWY_FILENAME);
    const WCHAR* text = nullptr;
    if (value)
        value->GetWide(&text);
    return LONG(SendMessage(WM_TVC_SAVEDFILENAME, reinterpret_cast<WPARAM>(text)));
}

LRESULT CThumbnailView::OnSetWindowHandle(WPARAM wParam, LPARAM) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnSetWindowHandle.");
    m_hWndActionTarget = HWND(wParam);
    return 0;
}

LONG CThumbnailView::OnWfaOpBegin(Event event, const char*) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnWfaOpBegin.");
    if (!IsWindow(m_hWndActionTarget))
        return S_OK;
    HM::IP<HM::IPropertyStore> properties;
    HM::IP<HM::IWFDescription> workflow;
    HM::IP<HM::IWFActivity> activity;
    HM::IP<HM::IHMParams> parameters;
    if (FAILED(m_pIHM->GetPropertyStore(properties.Out())) ||
        FAILED(properties->GetObject(HM::PROP_WORKFLOW, workflow.Reset())) || FAILED(workflow.query()) ||
        FAILED(workflow->GetActivity(EventLong(event, HM::EPN_ACTINDEX, -1), activity.Reset())) ||
        FAILED(activity.query()) || FAILED(activity->GetParams(parameters.Out())))
        return S_OK;
    BYTE manual = FALSE;
    for (const char* name : {"atmMANZONE", "aipMANUAL"})
        if (!manual)
            parameters->GetBool(name, &manual);
    // Of marking words by a dictionary it counts that it is set up at all.
    BYTE any = FALSE;
    if (manual || parameters->GetBool("aprMarkNDictW", &any) == S_OK)
        SendMessageW(m_hWndActionTarget, WM_TVC_WFAOPBEGIN, 0, 0);
    return S_OK;
}

// Only the window's own thread knows what this library has on the clipboard.
LONG CThumbnailView::OnPagesPasted(Event, const char*) {
    SendMessageW(m_hWnd, WM_TVC_PAGESPASTED, 0, 0);
    return FALSE;
}
LRESULT CThumbnailView::OnPagesPastedElsewhere(WPARAM, LPARAM) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ThumbnailView.OnPagesPasted.");
    COleDataSource::FlushClipboard();
    return 0;
}
