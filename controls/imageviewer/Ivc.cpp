// The control's window with frame and view in it, and its document.
#include "controls/imageviewer/Ivc.h"

#include "controls/imageviewer/ImageFrame.h"
#include "controls/imageviewer/ImageView.h"
#include "platform/gdi/Font.h"
#include "platform/user/System.h"

// Runs an ActiveX control that shows an image frame with a view inside and connects the view to a
// document. OnCreate builds the frame and passes the stored properties on to it; OnDestroy
// detaches the document and clears m_pFrame and m_pView. Outside that span both are null, so
// methods that can be called at other times test them first. Int_Attach replaces the document and
// hands its root to the view, and Int_Detach takes both back. Calls into the document or the frame
// may lead to the host and back into this object, hence the extra references and repeated tests.
constexpr LogChannel traceChannel = LogChannel::ImageViewer;

CIvc::CIvc()
    : CVisualControl("EHN_Ivc", MSG_IVC_DOCUMENTCDCHANGE), m_clrBackground(GetSysColor(COLOR_BTNSHADOW)) {
    TRACE_SCOPE("CIvc.CIvc");
}

HRESULT CIvc::FinalConstruct() {
    TRACE_MESSAGE(Detail, "Ivc.FinalConstruct.");
    // ATL calls FinalConstruct after the constructor, and a failure returned from here makes the
    // creation of the object fail.
    const HRESULT result = MakeDefaultArrays();
    if (FAILED(result))
        TRACE_MESSAGE(Error, "Ivc.FinalConstruct: failed! HRESULT = ", result);
    return result;
}

CIvc::~CIvc() { TRACE_MESSAGE(Info, "CIvc.~CIvc Return ", 0); }

// ---- document ---------------------------------------------------------------------------------------------

// Either the framework's root itself, or a host document, through which there are workflows as well.
HRESULT CIvc::Int_Attach(IUnknown* Document) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.Int_Attach", "Document = 0x%x", Document);
    if (!Document) {
        TRACE_MESSAGE(Error, "Ivc.Int_Attach: invalid parameter!");
        return trace.LogReturn(E_INVALIDARG);
    }
    // These references keep the control and the new document alive to the end, even if a call
    // below makes the host let go of them.
    const CComPtr<IUnknown> hold(GetUnknown()), object(Document);
    // The old document goes before the new one is tried, so a failed attach leaves the control
    // without it. A null Document has been turned away earlier and changes nothing.
    Int_Detach();
    HRESULT result = m_document.AttachRoot(object);
    if (FAILED(result)) {
        result = AttachHostDocument(object);
        if (FAILED(result))
            return trace.LogReturn(result);
    }
    if (m_pView)
        m_pView->SetHollowmere(m_document.GetRoot());
    result = m_document.SetWindow(m_hWnd, "Ivc.Int_Attach");
    OnUILangChange();
    return trace.LogReturn(result);
}

// After a failure nothing is attached, except what the host has attached meanwhile.
HRESULT CIvc::AttachHostDocument(IUnknown* pObject) {
    const CComQIPtr<IHDocument> document(pObject);
    CComPtr<IWFHandler> workflow;
    CComPtr<IWFProcInfo> state;
    HRESULT result = m_document.Attach(pObject);
    // Each step runs only if the one before it succeeded, and result keeps the first failure.
    if (SUCCEEDED(result))
        result = document->GetWorkflowHost(&workflow);
    if (SUCCEEDED(result))
        result = workflow->GetProcInfo(&state);
    // Has to come before the test for failure: if the host has attached another document during
    // the calls above, Int_Detach would remove that one.
    if (m_document.GetDocument() != document.p)
        return E_ABORT;
    if (FAILED(result)) {
        Int_Detach();
        return result;
    }
    // Stored only once everything has succeeded, so the two are set together.
    m_pWFHost = workflow;
    m_pWFState = state;
    return result;
}

void CIvc::OnUILangChange() {
    CVisualControl::OnUILangChange();
    if (m_pFrame)
        m_pFrame->ReloadTexts();
}

HRESULT CIvc::Int_Detach() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.Int_Detach");
    // Detaching may make the host drop its last reference, while members are still used below.
    const CComPtr<IUnknown> hold(GetUnknown());
    const HRESULT result = m_document.Detach("Ivc.Int_Detach");
    // View and workflow are cleared whatever Detach returned; its result is only passed on.
    if (m_pView)
        m_pView->SetHollowmere({});
    m_pWFHost.Release();
    m_pWFState.Release();
    return trace.LogReturn(result);
}

// ---- frame and view ---------------------------------------------------------------------------------------

LRESULT CIvc::OnCreate(UINT, WPARAM, LPARAM, BOOL&) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "Ivc.OnCreate.");
    CRect place;
    GetWindowRect(place);
    // GetWindowRect gives screen coordinates, but a child is placed relative to its parent; the
    // size stays the same.
    place.MoveToXY(0, 0);
    m_pFrame = new CImageFrame;
    ApplyToolbars();
    // The frame has no window yet, so what SetUpBars calls on it must do without one.
    SetUpBars();
    if (!m_pFrame->Create(nullptr, nullptr, WS_CHILD, place, CWnd::FromHandle(m_hWnd))) {
        TRACE_MESSAGE(Error, "Ivc.OnCreate: can't create ImageFrame window!");
        m_pFrame = nullptr; // it has gone with its window
        // From WM_CREATE, -1 makes Windows destroy the control's window and the creation fail.
        return -1;
    }
    // The view is available only after the frame has been created, and SetUpView does nothing
    // without it.
    m_pView = m_pFrame->GetImageView();
    m_wndView.SubclassWindow(m_pView->m_hWnd);
    SetUpView();
    ApplyMenus();
    PutAllProperties();
    return 0;
}

// Changing the bars repaints the view, and the host may destroy the window when it is notified of that.
void CIvc::SetUpBars() {
    const CLifeGuard guard(m_pFrame);
    if (m_pFrame)
        m_pFrame->EnableToolbar(m_bToolbarVisible == VARIANT_TRUE);
    ApplyTooltips();
    // Tested again because the calls before may have led to OnDestroy, which clears m_pFrame.
    if (m_pFrame)
        m_pFrame->SetLargeButton(m_bLargeToolbarButtons == VARIANT_TRUE);
}

void CIvc::SetUpView() {
    if (!m_pView)
        return;
    // VARIANT_TRUE is -1; any other value, 1 included, counts as off.
    m_pView->m_bMenuVisible = m_bMenuVisible == VARIANT_TRUE;
    m_pView->m_bPrintDialog = m_bEnablePrintDialog == VARIANT_TRUE;
    m_pView->m_render.m_bCustomDraw = m_bEnableCustomDrawing == VARIANT_TRUE;
    m_pView->EnableProgress(m_bProgressIndicationVisible == VARIANT_TRUE);
    m_pView->EnableOverview(m_bOverviewVisible == VARIANT_TRUE);
}

LRESULT CIvc::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL&) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "Ivc.OnDestroy.");
    // Must come before m_pView is cleared, so that the view gives up its root. WM_DESTROY reaches
    // a window before its children, so the view's window still exists here.
    Int_Detach();
    m_pFrame = nullptr;
    m_pView = nullptr;
    return DefWindowProc(uMsg, wParam, lParam);
}

void CIvc::SizeFrame(int width, int height) {
    if (m_pFrame)
        m_pFrame->SetWindowPos(nullptr, 0, 0, width, height, SWP_NOZORDER | SWP_NOACTIVATE);
}

LRESULT CIvc::OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL&) {
    TRACE_MESSAGE(Detail, "Ivc.OnSize.");
    const LRESULT result = DefWindowProc(uMsg, wParam, lParam);
    RECT client;
    GetClientRect(&client);
    // A client rectangle starts at 0, 0, so right and bottom are its width and height.
    SizeFrame(client.right, client.bottom);
    return result;
}

HRESULT CIvc::SetObjectRects(const RECT* position, const RECT* clip) {
    TRACE_MESSAGE(Detail, "Ivc.SetObjectRects.");
    // The rectangle is in the container's coordinates, so only its size matters to the frame: left
    // 50 and right 450 give a width of 400.
    if (SUCCEEDED(CComControlBase::SetObjectRects(position, clip)))
        SizeFrame(position->right - position->left, position->bottom - position->top);
    return S_OK;
}

LRESULT CIvc::OnShowWindow(UINT, WPARAM wParam, LPARAM, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Ivc.OnShowWindow.");
    // Leaves the message to default handling as well.
    bHandled = FALSE;
    if (m_pFrame && m_pFrame->m_hWnd)
        m_pFrame->ShowWindow(wParam ? SW_SHOW : SW_HIDE);
    return 0;
}

LRESULT CIvc::OnSetFocus(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Ivc.OnSetFocus.");
    const LRESULT result = CComControlBase::OnSetFocus(uMsg, wParam, lParam, bHandled);
    bHandled = TRUE; // the site has been notified
    // If a window inside already has the focus, it keeps it; passing it to the frame would take it
    // away from there.
    if (m_bInPlaceActive && m_pFrame && !IsChild(::GetFocus()))
        m_pFrame->SetFocus();
    return result;
}

BOOL CIvc::PreTranslateAccelerator(MSG* pMsg, HRESULT&) {
    constexpr WPARAM undo = 'Z', redo = 'Y';
    // GetKeyState is negative while the key is down. FALSE leaves the key to the usual handling.
    if (!m_pView || pMsg->message != WM_KEYDOWN || (pMsg->wParam != undo && pMsg->wParam != redo) ||
        ::GetKeyState(VK_CONTROL) >= 0)
        return FALSE;
    // Sent, not posted: the command has been carried out before TRUE reports the key as used.
    m_pView->SendMessage(WM_COMMAND, pMsg->wParam == undo ? ID_IVC_UNDO : ID_IVC_REDO);
    return TRUE;
}

// A form that is being designed, or a printed one. Otherwise frame and view paint themselves.
HRESULT CIvc::OnDraw(ATL_DRAWINFO& di) {
    if (m_pFrame)
        return S_OK;
    const RECT& place = *di.prcBounds;
    const CString text = u"ATL 7.0 : Ivc";
    // The device context belongs to the caller, so clipping and text alignment are put back at the
    // end.
    const int saved = SaveDC(di.hdcDraw);
    IntersectClipRect(di.hdcDraw, place.left, place.top, place.right, place.bottom);
    Rectangle(di.hdcDraw, place.left, place.top, place.right, place.bottom);
    SetTextAlign(di.hdcDraw, TA_CENTER | TA_BASELINE);
    // With this alignment the point is the middle of the baseline: a place of 200 x 100 at 0, 0
    // has its text centred on x = 100, standing on y = 50.
    TextOut(di.hdcDraw, (place.left + place.right) / 2, (place.top + place.bottom) / 2, text,
            text.GetLength());
    RestoreDC(di.hdcDraw, saved);
    return S_OK;
}
