// The control's window and the list in it, its document, and the events that it passes on to the host.
#include "controls/docmanager/pagelist/Dmc.h"

#include "frame/control/Placeholder.h"

constexpr LogChannel traceChannel = LogChannel::DocumentManager;

CDmc::CDmc()
    : CVisualControl("EHN_Dmc", MSG_DMC_DOCUMENTCDCHANGE), m_clrBackColor(GetSysColor(COLOR_WINDOW)),
      m_clrTextColor(GetSysColor(COLOR_WINDOWTEXT)) {
    TRACE_SCOPE("CDmc.CDmc");
    for (LONG id = DMLV_CSTATUS; id <= _DMListViewColumnCount; ++id) {
        const CDetailColumn& column = GetDetailColumn(id);
        m_bShowColumn[column.nPlace] = TRUE;
        m_nColumnWidth[column.nPlace] = column.nDefaultWidth;
        m_nColumnOrder[column.nPlace] = id;
    }
}

CDmc::~CDmc() { TRACE_MESSAGE(Info, "CDmc.~CDmc Return ", 0); }

// ---- document ---------------------------------------------------------------------------------------------

HRESULT CDmc::Int_Attach(IUnknown* Document) {
    TRACE_SCOPE("Dmc.Int_Attach", "Document = 0x%x", Document);
    if (!Document) {
        TRACE_MESSAGE(Error, "Dmc.Int_Attach: Document parameter is NULL!");
        return trace.LogReturn(E_INVALIDARG);
    }
    // A wrong object leaves the former document attached.
    if (CAttachedDocument trial("EHN_Dmc", 0, traceChannel); FAILED(trial.Attach(Document))) {
        TRACE_MESSAGE(Error, "Dmc.Int_Attach: invalid parameter!");
        return trace.LogReturn(E_INVALIDARG);
    }
    const CComPtr<IUnknown> hold(GetUnknown()), document(Document);
    Int_Detach();
    m_document.Attach(document);
    OnUILangChange(); // first, so that the rows are made only once
    const bool bBound = !m_pDetailView || m_pDetailView->SetIHDocument(m_document.GetDocument());
    const HRESULT result = m_document.SetWindow(m_hWnd, "Dmc.Int_Attach");
    return trace.LogReturn(bBound ? result : E_FAIL);
}

HRESULT CDmc::Int_Detach() {
    TRACE_SCOPE("Dmc.Int_Detach");
    const CComPtr<IUnknown> hold(GetUnknown());
    if (m_pDetailView)
        m_pDetailView->SetIHDocument(nullptr);
    m_document.Detach("Dmc.Int_Detach");
    return trace.LogReturn(S_OK);
}

LRESULT CDmc::OnDocumentCDChange(UINT, WPARAM event, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Dmc.OnDocumentCDChange.");
    if (CAttachedDocument::TakeLanguageChange(event)) {
        OnUILangChange();
        if (m_pDetailView)
            m_pDetailView->RebuildAll();
    }
    return 0;
}

// ---- window and list --------------------------------------------------------------------------------------

BOOL CDmc::CreateDetailView() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "Dmc.CreateDetailView.");
    RECT client;
    GetClientRect(&client);
    auto* const pView = new CDetailView;
    if (!pView->Create(WS_CHILD | WS_VISIBLE | LVS_REPORT, client, CWnd::FromHandle(m_hWnd), IDC_DMC_LIST))
        return FALSE; // it has deleted itself
    m_pDetailView = pView;
    m_wndDetailView.SubclassWindow(pView->m_hWnd);
    pView->SetFireEventInterface(this);
    pView->SetDMCInterface(this);
    ApplyProperties();
    return TRUE;
}

LRESULT CDmc::OnCreate(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Dmc.OnCreate.");
    if (!CreateDetailView())
        return -1;
    if (m_document.GetDocument() && m_pDetailView) { // a listener to the properties may have ended it again
        OnUILangChange();                            // nobody heard of changes while there was no window
        m_pDetailView->SetIHDocument(m_document.GetDocument());
        m_document.SetWindow(m_hWnd, "Dmc.OnCreate");
    }
    return 0;
}

LRESULT CDmc::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL&) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "Dmc.OnDestroy.");
    m_document.SetWindow(nullptr, "Dmc.OnDestroy");
    if (CDetailView* const pView = std::exchange(m_pDetailView, nullptr)) {
        pView->SetFireEventInterface(nullptr);
        pView->SetDMCInterface(nullptr);
        m_wndDetailView.UnsubclassWindow();
        pView->DestroyWindow();
    }
    return DefWindowProc(uMsg, wParam, lParam);
}

LRESULT CDmc::OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL&) {
    TRACE_MESSAGE(Detail, "Dmc.OnSize.");
    DefWindowProc(uMsg, wParam, lParam);
    if (RECT client; m_pDetailView && GetClientRect(&client))
        m_pDetailView->MoveWindow(&client);
    return 0;
}

LRESULT CDmc::OnSetFocus(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    CComControlBase::OnSetFocus(uMsg, wParam, lParam, bHandled);
    if (m_bInPlaceActive && m_pDetailView)
        m_pDetailView->SetFocus();
    bHandled = TRUE;
    return 0;
}

// The list covers the whole window.
LRESULT CDmc::OnPaint(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL&) {
    if (m_pDetailView)
        return DefWindowProc(uMsg, wParam, lParam);
    PaintEmptyWindow(m_hWnd, COLOR_WINDOW);
    return 0;
}

HRESULT CDmc::OnDraw(ATL_DRAWINFO& di) {
    if (!m_hWnd && di.hdcDraw)
        DrawPlaceholder(di, u"Document Manager Control");
    return S_OK;
}

HRESULT CDmc::UpdateCtrl() {
    TRACE_SCOPE("Dmc.UpdateCtrl");
    if (!m_pDetailView) {
        TRACE_MESSAGE(Error, "Dmc.UpdateCtrl: DetailView parameter is NULL!");
        return trace.LogReturn(E_FAIL);
    }
    m_pDetailView->Invalidate();
    return trace.LogReturn(S_OK);
}

// These two come for every cell that is painted, so they take the short way to the list.
LRESULT CDmc::OnCustomDraw(int, NMHDR* pNMHDR, BOOL& bHandled) {
    LRESULT result = 0;
    if ((bHandled = HasView()))
        m_pDetailView->OnCustomDraw(pNMHDR, &result);
    return result;
}

LRESULT CDmc::OnGetDispInfo(int, NMHDR* pNMHDR, BOOL& bHandled) {
    LRESULT result = 0;
    if ((bHandled = HasView())) {
        m_pDetailView->OnGetDispInfo(pNMHDR, &result);
        SetCurrentWidth();
    }
    return result;
}

// ---- events -----------------------------------------------------------------------------------------------

void CDmc::DropDone() {
    TRACE_MESSAGE(Detail, "Dmc.DropDone.");
    Fire_OnDropDone();
}

bool CDmc::QueryDragEnabled(bool bPageMove) {
    TRACE_MESSAGE(Detail, "Dmc.QueryDragEnabled: <PageMove = ", bPageMove, ">");
    return Fire_OnQueryDragEnabled(bPageMove);
}

bool CDmc::QueryDropEnabled(IUnknown* pSrcDocument, bool bPageMove, LONG nPageCount, LONG nDropIndex) {
    TRACE_MESSAGE(Detail, "Dmc.QueryDropEnabled: <PageMove = ", bPageMove, "> <PageCount = ", nPageCount,
                  "> <DropIndex = ", nDropIndex, ">");
    return Fire_OnQueryDropEnabled(pSrcDocument, bPageMove, nPageCount, nDropIndex);
}
