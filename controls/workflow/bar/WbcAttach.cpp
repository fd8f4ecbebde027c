// The engine, the document, and the workflow view that is made on the root of either.
#include "controls/workflow/bar/Wbc.h"

#include "controls/workflow/bar/FrameworkObjects.h"
#include "frame/control/UIResource.h"
#include "platform/user/System.h"

// Connects the bar to what the host attaches and builds the workflow view on it. Attach and
// AttachEngine first drop the former attachment, then gather the new objects in locals, store them
// and end in ShowAttached, which makes the view and fills the boxes. A document can also serve as
// the engine. Host calls can re-enter the bar, so the steps are separated by checks from
// WatchAttachment, and a call that finds itself overtaken returns E_ABORT and leaves the newer
// state alone. Detaching refills the boxes too, unless a document follows.
constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

// ---- document ----

HRESULT CWbc::Attach(IUnknown* Document) {
    TRACE_SCOPE("Wbc.Attach", "LPUNKNOWN = 0x%x", Document);
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    if (!m_hWnd)
        return trace.LogReturn(E_FAIL);
    // hold keeps the bar itself alive, since a host call below may release it.
    const CComPtr<IUnknown> hold(GetUnknown()), document(Document); // it may be the one that is released next
    OnDetach(Document != nullptr);
    if (!Document)
        return trace.LogReturn(S_OK);
    HRESULT result = S_OK;
    if (!m_spEngine) {
        result = AttachEngine(Document);
        if (result == E_ABORT) // the host has attached something else meanwhile
            return trace.LogReturn(result);
        // Set only now, because AttachEngine resets the flag through ReleaseEngine.
        m_bEngineBorrowed = SUCCEEDED(result);
    }
    // Taken after AttachEngine, whose own detach raises the count and would look like a
    // replacement.
    const auto isReplaced = WatchAttachment();
    if (SUCCEEDED(result))
        result = ConnectDocument(Document);
    if (SUCCEEDED(result) && !isReplaced())
        result = ShowAttached();
    // Asked before the failure below is handled: that OnDetach would take away what the host has
    // attached meanwhile.
    if (isReplaced())
        return trace.LogReturn(E_ABORT);
    if (FAILED(result))
        OnDetach(false);
    return trace.LogReturn(result);
}

HRESULT CWbc::ConnectDocument(IUnknown* pDocument) {
    const auto isReplaced = WatchAttachment();
    CComPtr<IHDocument> document;
    HM::IP<HM::IHollowmere> root;
    CComPtr<IWFHandler> handler;
    HRESULT result = pDocument->QueryInterface(&document);
    if (SUCCEEDED(result))
        result = document->GetHMPtr(root.Reset());
    if (SUCCEEDED(result))
        result = root.query();
    if (SUCCEEDED(result))
        result = document->GetWorkflowHost(&handler);
    if (isReplaced())
        return E_ABORT;
    if (FAILED(result))
        return result;
    m_spDocument = document;
    m_spRoot = root;
    m_spWFHandler = handler;
    // A failure here leaves the three members set; Attach then clears them through OnDetach.
    return RegisterEvents(m_events, m_spRoot.get());
}

// Without a view the boxes get their fixed items.
HRESULT CWbc::ShowAttached() {
    const auto isReplaced = WatchAttachment();
    DestroyView();
    const HRESULT result = CreateView();
    FillCombos();
    if (isReplaced()) // in the middle of filling: the boxes hold entries of both
        return ShowAttached();
    LoadControls();
    OnUpdateWFResult(false);
    EnableControls();
    // The result of CreateView alone. OnDetach ignores it, because a bar with nothing attached has
    // no root and E_FAIL is the normal outcome there.
    return result;
}

HRESULT CWbc::Detach() {
    TRACE_SCOPE("Wbc.Detach");
    return trace.LogReturn(HRESULT(SendMessage(WM_WBC_DETACH, FALSE))); // which any thread may do
}

LRESULT CWbc::OnDetach(bool documentFollows) {
    // Raised before anything is released, so that an operation under way notices the change even
    // when the host calls back during the releases.
    ++m_nAttachment;
    if (m_bEngineBorrowed)
        ReleaseEngine();
    OnUILanguageChange();
    // Has to be read before DestroyView, which puts the buttons back and clears m_wndView.
    const bool showedView = m_wndView && m_pager.GetChild().m_hWnd == m_wndView;
    DestroyView();
    m_spDocument.Release();
    m_spWFHandler.Release();
    UnRegisterEvents(m_events);
    m_spRoot.Release();
    OnUpdateWFResult(false);
    ClearCloseRequests();
    if (!documentFollows)
        ShowAttached();
    if (showedView && !documentFollows && !m_spView)
        AnnounceSize(); // no choice was restored, which would have done it
    return 0;
}

int CWbc::GetSettingsId() const {
    LONG id = BarSettings::defaults;
    CallHost(m_spDocument, &IHDocument::GetSettingsId, &id);
    return id;
}

LONG CWbc::GetPageCount() const {
    CComPtr<IPages> pages;
    LONG count = 0;
    if (SUCCEEDED(CallHost(m_spDocument, &IHDocument::GetPages, &pages)))
        pages->get_Count(&count);
    return count;
}

// ---- engine ----

HRESULT CWbc::AttachEngine(IUnknown* Engine) {
    TRACE_SCOPE("Wbc.AttachEngine", "LPUNKNOWN = 0x%x", Engine);
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    if (!m_hWnd)
        return trace.LogReturn(E_FAIL);
    const CComPtr<IUnknown> hold(GetUnknown());
    // Queried before OnDetachEngine, so these references keep an engine alive that is attached a
    // second time.
    const CComQIPtr<IEngine> engine(Engine);
    const CComQIPtr<IRootAccess> access(Engine);
    OnDetachEngine();
    const auto isReplaced = WatchAttachment();
    HM::IP<HM::IHollowmere> root;
    if (!engine || !access || FAILED(access->GetRoot(root.Reset())) || FAILED(root.query()))
        return trace.LogReturn(E_FAIL);
    if (isReplaced())
        return trace.LogReturn(E_ABORT);
    m_spEngineRoot = root;
    m_spEngine = engine.p;
    OnUILanguageChange();
    // ReleaseEngine has emptied these lists, so they are asked for again before ShowAttached fills
    // the boxes. The attachment may be replaced on the way, hence the check before going on.
    EnsureLinkCache();
    EnsureResourceCache();
    const HRESULT result = isReplaced() ? E_ABORT : ShowAttached();
    if (isReplaced())
        return trace.LogReturn(E_ABORT);
    if (FAILED(result))
        OnDetachEngine();
    return trace.LogReturn(result);
}

HRESULT CWbc::DetachEngine() {
    TRACE_SCOPE("Wbc.DetachEngine");
    return trace.LogReturn(HRESULT(SendMessage(WM_WBC_DETACHENGINE)));
}

LRESULT CWbc::OnDetachEngine() {
    // Goes first and resets m_bEngineBorrowed, so OnDetach doesn't release the engine a second
    // time and its ShowAttached finds no engine root.
    ReleaseEngine();
    return OnDetach(false);
}

// The next engine has its own links, and may read the host's files differently.
void CWbc::ReleaseEngine() {
    m_bEngineBorrowed = false;
    m_lstInputLinks.clear();
    m_lstOutputLinks.clear();
    m_lstWorkflows.clear();
    m_lstTemplates.clear();
    m_spEngineRoot.Release();
    m_spEngine.Release();
}

void CWbc::OnUILanguageChange() {
    TRACE_MESSAGE(Detail, "Wbc.OnUILanguageChange.");
    const LONG language = FollowUILanguage(m_spEngineRoot.get());
    if (std::exchange(m_nUILangID, language) == language)
        return;
    m_dlgResult.UpdateLanguage();
    if (m_hWnd) // the boxes take their texts anew when they paint
        RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

CString CWbc::GetApplicationName() const {
    // Stays null without properties, and CString turns null into an empty string.
    const WCHAR* name = nullptr;
    if (const auto properties = GetProperties(m_spEngineRoot.get()))
        properties->GetString(HM::PROP_APPNAME, &name);
    return name;
}

// ---- view ----

HRESULT CWbc::CreateView() {
    TRACE_SCOPE("Wbc.CreateView");
    HM::IHollowmere* const pRoot = GetViewRoot();
    if (!pRoot) {
        TRACE_MESSAGE(Error, "Wbc.CreateView: HM::_IHollowmere object is NULL!");
        return trace.LogReturn(E_FAIL);
    }
    // Kept in a local until the steps have succeeded; after a failure m_spView stays null and the
    // bar goes on with its buttons.
    HM::IP<HM::IWFView> view;
    HRESULT result = CreateOnRoot(pRoot, HM::CLSID_WFView, view);
    if (SUCCEEDED(result))
        result = view->Initialize(pRoot, pRoot);
    if (SUCCEEDED(result))
        result = view->SetProcessObjectEventsMode(FALSE);
    if (SUCCEEDED(result))
        result = SetViewMode(*view.get());
    // Created without WS_VISIBLE, so the window doesn't cover the buttons yet. The id is what
    // GetDlgItem finds it by.
    if (SUCCEEDED(result))
        result = view->CreateViewWindow(m_hWnd, {}, WS_CHILD | WS_CLIPSIBLINGS, IDC_WORKFLOWVIEW);
    if (SUCCEEDED(result) && !(m_wndView = GetDlgItem(IDC_WORKFLOWVIEW)))
        result = E_FAIL;
    if (FAILED(result)) {
        TRACE_MESSAGE(Error, "Wbc.CreateView: failed! HRESULT = ", result);
        return trace.LogReturn(result);
    }
    view->SetViewBKClr(GetSysColor(COLOR_BTNFACE)); // it shows between the stations, as between the buttons
    view->SetStationPipeClr(GetSysColor(COLOR_WINDOW));
    m_spView = view;
    return trace.LogReturn(result);
}

void CWbc::DestroyView() {
    TRACE_MESSAGE(Detail, "Wbc.DestroyView.");
    ShowButtons();
    m_wndView = nullptr;
    // Moved out first, so that code reached during the destruction finds no m_spView to call.
    if (const HM::IP<HM::IWFView> view = std::move(m_spView)) {
        view->RemoveWFDesc();
        view->DestroyViewWindow();
    }
}

HRESULT CWbc::UpdateView(HM::IHollowmere* pRoot) {
    TRACE_SCOPE("Wbc.UpdateView");
    if (!pRoot || !m_spView) {
        TRACE_MESSAGE(Error, "Wbc.UpdateView: HM::_IHollowmere or HM::_IWFView object is NULL!");
        return trace.LogReturn(E_FAIL);
    }
    HM::IP<HM::IWFDescription> description;
    // Fetched before the removal: if pRoot has no workflow to give, the view keeps the one it
    // shows.
    HRESULT result = GetRootWorkflow(pRoot, description);
    if (SUCCEEDED(result))
        result = m_spView->RemoveWFDesc();
    if (SUCCEEDED(result))
        result = m_spView->InsertWFDesc(description, HM::WFV_DATASET);
    if (FAILED(result))
        TRACE_MESSAGE(Error, "Wbc.UpdateView: failed! HRESULT = ", result);
    return trace.LogReturn(result);
}

HRESULT CWbc::SetViewMode(HM::IWFView& view) const {
    return view.SetViewerMode(HM::WFV_RESERVED, HM::WFV_RESERVED,
                              IsCompact() ? HM::WFVMODE_ROW_COMPACT : HM::WFVMODE_ROW, HM::WFV_RESERVED);
}

void CWbc::SetViewSize() {
    TRACE_MESSAGE(Detail, "Wbc.SetViewSize.");
    if (!m_spView)
        return;
    // The stations take the sizes of button and box, so the view matches the buttons it replaces.
    // Its window is as high as the stretch from the button's top to the box's bottom: 4 and 90
    // give 86. In compact form a station's box gets height 0.
    const CRect button = GetRectInParent(m_btnWorkflow), box = GetRectInParent(m_boxWorkflow);
    const auto sizeStations = [&] {
        m_spView->SetStationSize(button.Size(), {box.Width(), IsCompact() ? 0 : box.Height()},
                                 IsCompact() ? HM::WFVSIZE_COMPACT : HM::WFVSIZE_WITHBOX);
        SetViewMode(*m_spView.get());
    };
    // The width asked for next depends on the station sizes, so they are set before it.
    sizeStations();
    LONG width = 0;
    m_spView->GetWorkflowWidth(&width);
    m_wndView.SetWindowPos(nullptr, 0, 0, width, box.bottom - button.top,
                           SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    sizeStations(); // a view may fit its stations to its new window
}

LONG CWbc::GetViewStepCount() {
    // Stays 0 when there is no view to ask.
    LONG count = 0;
    if (!m_spView)
        return count;
    m_spView->GetStationCount(&count);
    TRACE_MESSAGE(Detail, "Wbc.GetViewStepCount: <lCount = ", count, ">");
    return count;
}
