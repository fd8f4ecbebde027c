// The control's document, its window and the view in it.
#include "controls/workflow/viewer/Wfvc.h"

#include "frame/control/EventParameters.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/Font.h"
#include "toolkit/framework/Ids.h"

constexpr LogChannel traceChannel = LogChannel::WorkflowViewer;

namespace {

constexpr LONG viewControlId = 0x2B11;
constexpr char EPN_NEWWFD[] = "newWFD";
constexpr LONG WFCHANGE_REPLACED = 17;

} // namespace

// The colours get their defaults here because a new control may paint, or be asked for a colour,
// without ever having been loaded from a stream.
CWfvc::CWfvc() : CVisualControl("EHN_WFVC", MSG_WFVC_DOCUMENTCDCHANGE) {
    TRACE_SCOPE("CWfvc.CWfvc");
    SetColorDefaults();
}

CWfvc::~CWfvc() { TRACE_MESSAGE(Info, "CWfvc.~CWfvc Return ", 0); }

// ---- document and view ----

HRESULT CWfvc::Int_Attach(IUnknown* Document) {
    TRACE_SCOPE("Wfvc.Int_Attach", "Document = 0x%x", Document);
    if (!Document) {
        TRACE_MESSAGE(Error, "Wfvc.Int_Attach: Document parameter is invalid!");
        return trace.LogReturn(E_INVALIDARG);
    }
    // Keeps the control alive if the calls below make the host drop its last reference to it.
    const CComPtr<IUnknown> hold(GetUnknown());
    // The new document is referenced before Int_Detach lets the old one go, so attaching the same
    // document again cannot destroy it in between. An object without IHDocument gives null here,
    // which SetIHDocument turns into E_FAIL; by then the former document is already detached.
    const CComQIPtr<IHDocument> document(Document);
    Int_Detach();
    if (const HRESULT result = SetIHDocument(document); FAILED(result)) {
        TRACE_MESSAGE(Error, "Wfvc.Int_Attach: function SetIHDocument failed! HRESULT = ", result);
        return trace.LogReturn(result);
    }
    if (const HRESULT result = CreateWFView(); FAILED(result)) // without a window, WM_CREATE tries again
        TRACE_MESSAGE(Error, "Wfvc.Int_Attach: function CreateWFView failed! HRESULT = ", result);
    OnUILangChange();
    return trace.LogReturn(S_OK);
}

// Callers see only S_OK or E_FAIL; the finer difference between an empty object and a failed call
// goes to the log alone.
HRESULT CWfvc::SetIHDocument(IHDocument* document) {
    if (!document)
        return E_FAIL;
    const HRESULT result = m_document.Attach(document);
    if (result == E_NOINTERFACE)
        TRACE_MESSAGE(Error, "Wfvc.SetIHDocument: HM::IHollowmere object is empty!");
    else if (FAILED(result))
        TRACE_MESSAGE(Error, "Wfvc.SetIHDocument: function IHDocument::GetHMPtr is failed!");
    return FAILED(result) ? E_FAIL : S_OK;
}

HRESULT CWfvc::Int_Detach() {
    TRACE_SCOPE("Wfvc.Int_Detach");
    // The view is moved out of the member before it is called, so code that runs during these
    // calls finds m_ipWFView empty. With no view this block is skipped, which lets Int_Attach and
    // OnDestroy call the method in any state.
    if (const HM::IP<HM::IWFView> view = std::move(m_ipWFView)) {
        view->RemoveWFDesc();
        view->DestroyViewWindow();
    }
    m_ipWFDesc.Release();
    m_hWndView = nullptr;
    // From here on OnPaint fills the window itself again.
    m_bViewCreated = false;
    m_events.Release("Wfvc.Int_Detach");
    m_document.Detach("Wfvc.Int_Detach");
    return trace.LogReturn(S_OK);
}

// Needs both a document and a window, which may come in either order, so Int_Attach and OnCreate
// both call it. Whichever comes first ends in E_FAIL below, and the second one builds the view.
HRESULT CWfvc::CreateWFView() {
    TRACE_SCOPE("Wfvc.CreateWFView");
    if (m_ipWFView && m_bViewCreated)
        return trace.LogReturn(S_OK);
    const HM::IP<HM::IHollowmere> root = m_document.GetRoot();
    if (!root || !m_hWnd) {
        TRACE_MESSAGE(Error, "Wfvc.CreateWFView: IHDocument object is NULL!");
        return trace.LogReturn(E_FAIL);
    }
    HM::IP<HM::IDLMManager> factory;
    if (const HRESULT result = root->GetDLMManager(factory.Out()); FAILED(result) || !factory) {
        TRACE_MESSAGE(
            Error, "Wfvc.CreateWFView: function HM::IHollowmere::GetDLMManager failed! HRESULT = ", result);
        return trace.LogReturn(E_FAIL);
    }
    const HRESULT made =
        factory->CreateInstance(HM::CLSID_WFView, HM::IID_WFView, reinterpret_cast<void**>(m_ipWFView.Out()));
    if (FAILED(made) || !m_ipWFView) {
        TRACE_MESSAGE(Error,
                      "Wfvc.CreateWFView: CreateInstance(CLSID_WFView, IID_WFView) failed! HRESULT = ", made);
        return trace.LogReturn(E_FAIL);
    }
    // A second reference: it keeps the view alive through the calls below and lets the later
    // comparison show whether m_ipWFView was changed meanwhile.
    const HM::IP<HM::IWFView> view = m_ipWFView;
    if (FAILED(Checked("Wfvc.CreateWFView", "Initialize", view->Initialize(root, root))))
        return trace.LogReturn(E_FAIL);

    RECT client;
    GetClientRect(&client);
    if (SUCCEEDED(view->CreateViewWindow(m_hWnd, client, WS_CHILD | WS_VISIBLE, viewControlId))) {
        // CreateViewWindow hands back no window handle, so the view's window is taken as the first
        // child in Z order. A further child window placed above it would be picked up instead.
        m_hWndView = ::GetWindow(m_hWnd, GW_CHILD);
        view->PostCreate(1, 0);
        ::SetWindowPos(m_hWndView, nullptr, client.left, client.top, client.right, client.bottom,
                       SWP_NOZORDER | SWP_SHOWWINDOW);
        m_bViewCreated = true;
    }
    // UpdateColors can run code of the host, which may release the control or detach its document.
    const CComPtr<IUnknown> hold(GetUnknown());
    UpdateColors();
    if (m_ipWFView.get() != view.get()) // a listener to the properties has detached the control
        return trace.LogReturn(S_OK);
    // Events are registered before the description is fetched, so a workflow that begins in
    // between is still noticed. The name is made with this control's pointer, which sets several
    // viewers apart.
    m_events.Register(root.get(), this, m_hWnd, EventBridge::NameFor("EHN_WFVC%d", this),
                      "Wfvc.CreateWFView");
    UpdateWFDesc();
    // Set last, so the OnFire methods are not called for the first insertion.
    view->SetEventSink(this);
    return trace.LogReturn(S_OK);
}

// As long as the view shows the former description, clicks need it.
HRESULT CWfvc::UpdateWFDesc() {
    TRACE_SCOPE("Wfvc.UpdateWFDesc");
    const HM::IP<HM::IWFView> view = m_ipWFView;
    if (!m_document.GetRoot() || !view)
        return trace.LogReturn(E_FAIL);
    HM::IP<HM::IPropertyStore> properties;
    HM::IP<HM::IWFDescription> description;
    HRESULT result = m_document.GetRoot()->GetPropertyStore(properties.Out());
    if (SUCCEEDED(result))
        result = properties->GetObject(HM::PROP_WORKFLOW, description.Reset());
    if (FAILED(result))
        return trace.LogReturn(result);
    // query() comes before anything is removed, so if it fails the view keeps its former workflow
    // and m_ipWFDesc still matches it.
    if (FAILED(result = description.query())) {
        TRACE_MESSAGE(Error,
                      "Wfvc.UpdateWFDesc: function HM::IWFDescription::query failed! HRESULT = ", result);
        return trace.LogReturn(result);
    }
    if (FAILED(result = Checked("Wfvc.UpdateWFDesc", "RemoveWFDesc", view->RemoveWFDesc())))
        return trace.LogReturn(result);
    // Replaced only once the old description is out of the view, but before the insertion, so
    // calls the view makes while inserting already find the new one.
    m_ipWFDesc = description;
    return trace.LogReturn(
        Checked("Wfvc.UpdateWFDesc", "InsertWFDesc", view->InsertWFDesc(description, HM::WFV_DATASET)));
}

HRESULT CWfvc::UpdateCtrl() {
    TRACE_SCOPE("Wfvc.UpdateCtrl");
    if (m_hWnd) {
        Invalidate(TRUE);
        // Sends WM_PAINT at once; Invalidate alone would leave the repaint until the message queue
        // is empty.
        UpdateWindow();
    }
    if (m_ipWFView)
        m_ipWFView->Refresh();
    return trace.LogReturn(S_OK);
}

// ---- events of the framework ----

void CWfvc::ShowDescriptionOf(WPARAM event, const char* parameter) {
    const auto description = EventObject<HM::IWFDescription>(EventBridge::EventBeingSent(event), parameter);
    // An event without a description, or one that comes while there is no view, changes nothing.
    // Unlike UpdateWFDesc, this inserts without calling RemoveWFDesc first.
    if (const HM::IP<HM::IWFView> view = m_ipWFView; view && description) {
        m_ipWFDesc = description;
        view->InsertWFDesc(description, HM::WFV_DATASET);
    }
}

LRESULT CWfvc::OnWFBegin(UINT uMsg, WPARAM event, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wfvc.OnWFBegin.");
    ShowDescriptionOf(event, HM::EPN_WFD);
    return 0;
}

LRESULT CWfvc::OnNewInstWF(UINT uMsg, WPARAM event, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wfvc.OnNewInstWF.");
    ShowDescriptionOf(event, EPN_NEWWFD);
    return 0;
}

LRESULT CWfvc::OnWFChanged(UINT uMsg, WPARAM event, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wfvc.OnWFChanged.");
    // Here the description comes from the document's property store and not from the event, which
    // only tells the kind of change. For other kinds the view keeps what it has.
    if (EventLong(EventBridge::EventBeingSent(event), HM::EPN_WFCHANGETYPE, -1) == WFCHANGE_REPLACED)
        UpdateWFDesc();
    return 0;
}

// ---- window ----

LRESULT CWfvc::OnCreate(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wfvc.OnCreate.");
    // The result is not passed on, because a control without a document must still get its window,
    // and -1 returned from WM_CREATE would destroy it.
    CreateWFView();
    return 0;
}

LRESULT CWfvc::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wfvc.OnDestroy.");
    // WM_DESTROY reaches a parent before its children are destroyed, so the view's window still
    // exists when the view is told to destroy it. The document goes too: a window created later
    // stays without a view until the next Attach.
    Int_Detach();
    return DefWindowProc(uMsg, wParam, lParam);
}

// A client rectangle starts at 0,0, so its right and bottom serve as width and height: (0, 0, 400,
// 300) makes the view 400 wide and 300 high. IsWindow covers both a null handle and a window
// already destroyed.
void CWfvc::FitViewIntoWindow() {
    RECT client;
    if (::IsWindow(m_hWndView) && GetClientRect(&client))
        ::SetWindowPos(m_hWndView, nullptr, client.left, client.top, client.right, client.bottom,
                       SWP_NOZORDER);
}

LRESULT CWfvc::OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wfvc.OnSize.");
    DefWindowProc(uMsg, wParam, lParam);
    FitViewIntoWindow();
    return 0;
}

LRESULT CWfvc::OnShowWindow(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, uMsg == WM_ACTIVATE ? "Wfvc.OnActivateWindow." : "Wfvc.OnShowWindow.");
    DefWindowProc(uMsg, wParam, lParam);
    // For WM_SHOWWINDOW this means the window is being shown. OnActivateWindow also comes through
    // here: WA_INACTIVE is 0, so deactivating a window that is not minimised resizes nothing.
    if (wParam)
        FitViewIntoWindow();
    return 0;
}

LRESULT CWfvc::OnActivateWindow(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    return OnShowWindow(uMsg, wParam, lParam, bHandled);
}

LRESULT CWfvc::OnSetFocus(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wfvc.OnSetFocus.");
    DefWindowProc(uMsg, wParam, lParam);
    if (::IsWindow(m_hWndView))
        ::SetFocus(m_hWndView);
    return 0;
}

// Also handles WM_THEMECHANGED.
LRESULT CWfvc::OnSysColorChange(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wfvc.OnSysColorChange.");
    UpdateColors();
    return DefWindowProc(uMsg, wParam, lParam);
}

LRESULT CWfvc::OnPaint(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wfvc.OnPaint.");
    if (m_bViewCreated)
        return DefWindowProc(uMsg, wParam, lParam);
    PAINTSTRUCT paint;
    // OnEraseBackground paints nothing, so without a view this is the only fill the window gets.
    // The pointer is used untested, so the background colour must keep its entry in the colour
    // table.
    const HBRUSH brush = CreateSolidBrush(FindColor(DISPID_WFVC_VIEWBKCLR)->GetColor());
    if (const HDC context = BeginPaint(&paint))
        FillRect(context, &paint.rcPaint, brush);
    EndPaint(&paint);
    DeleteObject(brush);
    return 0;
}

HRESULT CWfvc::OnDraw(ATL_DRAWINFO& di) {
    // With no window there is no view to draw, so a text stands in for it. The text is centred on
    // the middle of the bounds: from left 100 to right 300, x is 100 + 200 / 2 = 200.
    if (!m_hWnd && di.hdcDraw) { // a form that is being designed, or a printed one
        const RECT& place = *di.prcBounds;
        const CString text = u"WorkFlow Viewer Control";
        const UINT former = SetTextAlign(di.hdcDraw, TA_CENTER | TA_BASELINE);
        TextOut(di.hdcDraw, place.left + (place.right - place.left) / 2,
                place.top + (place.bottom - place.top) / 2, text, text.GetLength());
        // The device context belongs to the caller, so its alignment is put back.
        SetTextAlign(di.hdcDraw, former);
    }
    return S_OK;
}
