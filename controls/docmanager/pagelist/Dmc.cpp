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
    TakeChangedWidths(); // no cell may have been asked for since
    if (m_pDetailView)
        m_pDetailView->SetIHDocument(nullptr);
    m_document.Detach("Dmc.Int_Detach");
    return trace.LogReturn(S_OK);
}

LRESULT CDmc::OnDocumentCDChange(UINT uMsg, WPARAM event, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Dmc.OnDocumentCDChange.");
    if (CAttachedDocument::TakeLanguageChange(event))
        OnUILangChange();
    return 0;
}

void CDmc::OnUILangChange() {
    CVisualControl::OnUILangChange();
    if (m_pDetailView)
        m_pDetailView->ChangeUI();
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

LRESULT CDmc::OnCreate(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Dmc.OnCreate.");
    if (!CreateDetailView())
        return -1;
    if (m_document.GetDocument() && m_pDetailView) { // a property listener may have destroyed it
        OnUILangChange();                            // changes were not reported without a window
        m_pDetailView->SetIHDocument(m_document.GetDocument());
        m_document.SetWindow(m_hWnd, "Dmc.OnCreate");
    }
    return 0;
}

LRESULT CDmc::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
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

LRESULT CDmc::OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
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
LRESULT CDmc::OnPaint(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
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

// ---- notifications of the list ----------------------------------------------------------------------------

LRESULT CDmc::Forward(void (CDetailView::*handler)(NMHDR*, LRESULT*), NMHDR* pNMHDR, BOOL& bHandled) {
    LRESULT result = 0;
    bHandled = HasView();
    if (bHandled)
        (m_pDetailView->*handler)(pNMHDR, &result);
    return result;
}

LRESULT CDmc::OnCustomDraw(int idCtrl, NMHDR* pNMHDR, BOOL& bHandled) {
    if (m_pDetailView && m_pDetailView->GetItemCount() == 0)
        TakeChangedWidths(); // an empty list never asks for a cell
    return Forward(&CDetailView::OnCustomDraw, pNMHDR, bHandled);
}

LRESULT CDmc::OnColumnClick(int idCtrl, NMHDR* pNMHDR, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Dmc.OnColumnClick.");
    return Forward(&CDetailView::OnColumnClick, pNMHDR, bHandled);
}

LRESULT CDmc::OnGetDispInfo(int idCtrl, NMHDR* pNMHDR, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Dmc.OnGetDispInfo.");
    const LRESULT result = Forward(&CDetailView::OnGetDispInfo, pNMHDR, bHandled);
    TakeChangedWidths();
    return result;
}

// After the user has dragged a divider of the header.
void CDmc::TakeChangedWidths() {
    if (m_pDetailView && m_pDetailView->HasHeaderChanged())
        SetCurrentWidth();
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
