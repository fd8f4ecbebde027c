// The control object, and its window with frame and view in it.
#include "editor/control/Tec.h"

#include "editor/control/EditorServices.h"
#include "editor/shell/EditorFrame.h"
#include "editor/shell/EditorView.h"
#include "editor/shell/UpdateCmdUIHelper.h"
#include "editor/view/CommandIds.h"
#include "platform/gdi/Font.h"

constexpr LogChannel traceChannel = LogChannel::Editor;
constexpr WCHAR settingsSection[] = u"Lumeric.TEC";

// ---- the object ----

CTec::CTec()
    : CVisualControl("EHN_Tec", MSG_TEC_DOCUMENTCDCHANGE),
      m_custom(m_commands, ID_TEC_GRP_FIRST, ID_TEC_GRP_LAST - ID_TEC_GRP_FIRST + 1, logChannel) {
    TRACE_SCOPE("CTec.CTec");
}

HRESULT CTec::FinalConstruct() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    const HRESULT result = AcquireEditorServices();
    return FAILED(result) ? result : m_custom.MakeArrays();
}

// The window goes first: its view still works with the engine.
void CTec::FinalRelease() {
    CVisualControl::FinalRelease();
    ReleaseEditorServices();
}

CTec::~CTec() { TRACE_MESSAGE(Info, "CTec.~CTec Return ", 0); }

CTec::CEditorCall::CEditorCall(CTec& control)
    : m_state(AfxGetStaticModuleState()), m_pControl(control.GetMessageOwner()), m_guard(control.m_pView) {}

// A form that is being designed, or a printed one. Otherwise frame and view paint themselves.
HRESULT CTec::OnDraw(ATL_DRAWINFO& di) {
    if (m_pView)
        return S_OK;
    const RECT& place = *di.prcBounds;
    const CString text = u"ATL 7.0 : Tec";
    SetTextAlign(di.hdcDraw, TA_CENTER | TA_BASELINE);
    TextOut(di.hdcDraw, place.left + (place.right - place.left) / 2,
            place.top + (place.bottom - place.top) / 2, text, text.GetLength());
    return S_OK;
}

// ---- the window ----

bool CTec::CreateEditor() {
    CRect place;
    GetWindowRect(place);
    place.MoveToXY(0, 0);
    CCreateContext context;
    context.m_pNewViewClass = RUNTIME_CLASS(CEditorView);
    auto* const pFrame = new CEditorFrame;
    if (!pFrame->CWnd::Create(nullptr, nullptr, WS_CHILD, place, CWnd::FromHandle(m_hWnd), 0, &context))
        return false; // the frame has gone with its window
    m_pFrame = pFrame;
    m_pView = pFrame->GetEditorView();
    m_pFrame->GetProofBar().SetControl(this);
    m_pFrame->m_beforeBarsEnd = [this] { CloseEditor(); };
    m_wndView.SubclassWindow(m_pView->m_hWnd);
    return true;
}

// Without an editor the control goes on with the values that it keeps.
LRESULT CTec::OnCreate(UINT, WPARAM, LPARAM, BOOL&) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "Tec.OnCreate.");
    if (!CreateEditor())
        return 0;
    ApplyCustomCommands();
    HLESetCallback(HLEGetCallbackMap(), OnEditorNotify, 0);
    m_pFrame->LoadBarState(settingsSection);
    m_pView->m_nSettingsMask = m_pView->m_nEditorSettingsMask = HLE_SETTINGS_ALL;
    m_pView->LoadSettings(settingsSection);
    m_pFrame->RegisterBars(&CUpdateCmdUIHelper::GetInstance());

    // The editor's settings win over what was put or loaded before, with one exception.
    const VARIANT_BOOL bDoneDialog = m_bEnableProofReadDoneDialog;
    m_properties.RefreshAll(*this);
    put_EnableProofReadDoneDialog(bDoneDialog);

    ChangeAppNameForMessageBoxes();
    if (m_document.GetRoot()) // the host has attached before there was a window
        AttachView();
    CUpdateCmdUIHelper::GetInstance().DoUpdate();
    return 0;
}

LRESULT CTec::OnDestroy(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Tec.OnDestroy.");
    CloseEditor();
    return 0;
}

// Before its windows end, or the first of its floating bars.
void CTec::CloseEditor() {
    const CEditorCall call(
        *this); // a host that hears of the detaching may destroy the editor's windows at once
    Int_Detach();
    if (!m_pView)
        return;
    ForgetFoundWord();
    m_wndView.UnsubclassWindow();
    if (m_pView->m_hWnd) {
        m_pView->SaveSettings(settingsSection);
        m_pFrame->SaveBarState(settingsSection);
    }
    m_pFrame->UnRegisterBars(&CUpdateCmdUIHelper::GetInstance());
    m_pFrame->GetProofBar().SetControl(nullptr);
    m_pFrame->m_beforeBarsEnd = nullptr;
    m_pFrame = nullptr;
    m_pView = nullptr;
}

LRESULT CTec::OnShowWindow(UINT, WPARAM wParam, LPARAM, BOOL& bHandled) {
    bHandled = FALSE;
    if (m_pFrame && m_pFrame->m_hWnd)
        m_pFrame->ShowWindow(wParam ? SW_SHOW : SW_HIDE);
    return 0;
}

LRESULT CTec::OnSize(UINT, WPARAM, LPARAM lParam, BOOL&) {
    if (m_pFrame)
        m_pFrame->MoveWindow(0, 0, LOWORD(lParam), HIWORD(lParam));
    return 0;
}

LRESULT CTec::OnSetFocus(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Tec.OnSetFocus.");
    const LRESULT result = CComControlBase::OnSetFocus(uMsg, wParam, lParam, bHandled);
    bHandled = TRUE; // the site has heard of it
    if (m_bInPlaceActive && m_pFrame && !IsChild(::GetFocus()))
        m_pFrame->SetFocus();
    return result;
}

// The host's message loop knows nothing of the proof bar's keys.
BOOL CTec::PreTranslateAccelerator(MSG* pMsg, HRESULT&) {
    if (!m_pFrame || !m_pFrame->GetProofBar().IsOwnKey(*pMsg))
        return FALSE;
    const CEditorCall call(*this);
    return m_pFrame->GetProofBar().PreTranslateMessage(pMsg);
}

HRESULT CTec::UpdateCtrl() {
    TRACE_SCOPE("Tec.UpdateCtrl");
    if (m_pFrame)
        m_pFrame->Invalidate(FALSE);
    return trace.LogReturn(S_OK);
}

// ---- what all methods need ----

bool CTec::HasOpenPage() const { return m_pView && m_pView->GetLLEDocument().IsPageOpened(); }

HRESULT CTec::SendViewCommand(const char* scope, UINT nID) {
    TRACE_SCOPE(scope);
    const CEditorCall call(*this);
    if (m_pView)
        m_pView->SendMessage(WM_COMMAND, nID);
    return trace.LogReturn(S_OK);
}

void CTec::PostUpdateCmdUI() {
    if (m_pView)
        m_pView->PostMessage(MSG_UPDATECMDUI);
}

// Of a burst of requests only the last one is worked on.
LRESULT CTec::OnUpdateCmdUI(UINT, WPARAM, LPARAM, BOOL&) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    MSG later;
    if (!m_pView || !PeekMessageW(&later, m_pView->m_hWnd, MSG_UPDATECMDUI, MSG_UPDATECMDUI, PM_NOREMOVE))
        CUpdateCmdUIHelper::GetInstance().DoUpdate();
    return 0;
}
