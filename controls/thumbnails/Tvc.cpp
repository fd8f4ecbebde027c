// The control's window and the view in it, its document, and the events that it passes on to the host.
#include "controls/thumbnails/Tvc.h"

#include "controls/thumbnails/ThumbnailView.h"
#include "frame/control/Placeholder.h"
#include "frame/control/ScopedValue.h"
#include "platform/core/Machine.h"
#include "platform/gdi/Font.h"
#include "platform/user/System.h"

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

CTvc::CTvc()
    : CVisualControl("EHN_Tvc", MSG_TVC_DOCUMENTCDCHANGE), m_clrBackground(GetSysColor(COLOR_BTNSHADOW)) {
    TRACE_SCOPE("CTvc.CTvc");
}

CTvc::~CTvc() { TRACE_MESSAGE(Info, "CTvc.~CTvc Return ", 0); }

// ---- document ---------------------------------------------------------------------------------------------

HRESULT CTvc::Int_Attach(IUnknown* Document) {
    TRACE_SCOPE("Tvc.Int_Attach", "LPUNKNOWN = 0x%x", Document);
    if (!Document) {
        TRACE_MESSAGE(Error, "Tvc.Int_Attach: Document parameter is NULL!");
        return trace.LogReturn(E_INVALIDARG);
    }
    const CComPtr<IUnknown> hold(GetUnknown()), document(Document);
    Int_Detach();
    HRESULT result = m_document.Attach(document);
    if (!m_document.GetDocument() && result != E_ABORT) {
        TRACE_MESSAGE(Error, "Tvc.Int_Attach: invalid parameter!");
        return trace.LogReturn(E_INVALIDARG);
    }
    if (FAILED(result))
        return trace.LogReturn(result);
    if (m_pView)
        m_pView->SetIHDocument(m_document.GetDocument());
    result = m_document.SetWindow(m_hWnd, "Tvc.Int_Attach");
    OnUILangChange();
    return trace.LogReturn(result);
}

HRESULT CTvc::Int_Detach() {
    TRACE_SCOPE("Tvc.Int_Detach");
    const CComPtr<IUnknown> hold(GetUnknown());
    if (m_pView)
        m_pView->SetIHDocument(nullptr);
    m_document.Detach("Tvc.Int_Detach");
    return trace.LogReturn(S_OK);
}

// ---- window and view --------------------------------------------------------------------------------------

BOOL CTvc::CreateThumbnailView() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    m_pView = new CThumbnailView(this);
    m_pView->m_pFireEvents = this;
    RECT client;
    GetClientRect(&client);
    if (!m_pView->Create(nullptr, u"Tvc.Window", WS_CHILD | WS_VISIBLE, client, CWnd::FromHandle(m_hWnd),
                         0)) {
        m_pView = nullptr; // it has deleted itself
        return FALSE;
    }
    m_properties.PutAllAgain(*this);
    return TRUE;
}

HWND CTvc::GetViewWindow() const { return m_pView ? m_pView->m_hWnd : nullptr; }

LRESULT CTvc::OnCreate(UINT, WPARAM, LPARAM, BOOL&) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "Tvc.OnCreate.");
    if (!CreateThumbnailView())
        return -1;
    IHDocument* const document = m_document.GetDocument();
    if (document && m_pView) { // a property listener may have destroyed it again
        m_pView->SetIHDocument(document);
        m_document.SetWindow(m_hWnd, "Tvc.OnCreate");
        OnUILangChange(); // changes were not reported while there was no window
    }
    return 0;
}

LRESULT CTvc::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL&) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "Tvc.OnDestroy.");
    m_document.SetWindow(nullptr, "Tvc.OnDestroy");
    if (const auto view = std::exchange(m_pView, nullptr)) {
        view->m_pFireEvents = nullptr;
        view->DestroyWindow();
    }
    return DefWindowProc(uMsg, wParam, lParam);
}

void CTvc::FitViewIntoWindow() {
    RECT client;
    GetClientRect(&client);
    if (const HWND view = GetViewWindow())
        ::SetWindowPos(view, nullptr, client.left, client.top, client.right, client.bottom, SWP_NOZORDER);
}

LRESULT CTvc::OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL&) {
    TRACE_MESSAGE(Detail, "Tvc.OnSize.");
    DefWindowProc(uMsg, wParam, lParam);
    FitViewIntoWindow();
    return 0;
}

LRESULT CTvc::OnWindowPosChanged(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL&) {
    TRACE_MESSAGE(Detail, "Tvc.OnWindowPosChanged.");
    const bool sized = !(reinterpret_cast<const WINDOWPOS*>(lParam)->flags & SWP_NOSIZE);
    const LRESULT result = DefWindowProc(uMsg, wParam, lParam);
    if (sized)
        FitViewIntoWindow();
    return result;
}

// The view covers the whole window.
LRESULT CTvc::OnPaint(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL&) {
    if (m_pView)
        return DefWindowProc(uMsg, wParam, lParam);
    PaintEmptyWindow(m_hWnd, COLOR_BTNSHADOW);
    return 0;
}

HRESULT CTvc::OnDraw(ATL_DRAWINFO& di) {
    if (!m_hWnd)
        DrawPlaceholder(di, u"Thumbnail Control");
    return S_OK;
}

// Keys, focus, wheel and menu messages go to the view, whichever of the two windows receives them. What the
// view doesn't handle comes back to its parent, and is passed on to the container.
LRESULT CTvc::ForwardToView(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    const HWND view = GetViewWindow();
    if (!view)
        return 1;
    if (m_nForwarded == uMsg) {
        bHandled = FALSE;
        return 0;
    }
    const CScopedValue forwarding(m_nForwarded, uMsg);
    return ::SendMessage(view, uMsg, wParam, lParam);
}

// ---- events -----------------------------------------------------------------------------------------------

void CTvc::DropDone() {
    TRACE_MESSAGE(Detail, "Tvc.DropDone.");
    Fire_OnDropDone();
}

bool CTvc::QueryDragEnabled(bool PageMove) {
    TRACE_MESSAGE(Detail, "Tvc.QueryDragEnabled: <PageMove = ", PageMove, ">");
    return Fire_OnQueryDragEnabled(PageMove);
}

bool CTvc::QueryDropEnabled(IUnknown* SrcDocument, bool PageMove, int PageCount, int DropIndex) {
    TRACE_MESSAGE(Detail, "Tvc.QueryDropEnabled: <PageMove = ", PageMove, "> <PageCount = ", PageCount,
                  "> <DropIndex = ", DropIndex, ">");
    return Fire_OnQueryDropEnabled(SrcDocument, PageMove, PageCount, DropIndex);
}
