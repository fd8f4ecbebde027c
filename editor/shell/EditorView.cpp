// The view as an object and a window: its life, its message map, keys, mouse, help and drops.
#include "editor/shell/EditorView.h"

#include "editor/proofing/dialog/DlgProof.h"
#include "editor/proofing/training/TrainingHandler.h"
#include "editor/shell/DocumentFile.h"
#include "editor/shell/EditorFrame.h"
#include "editor/view/CommandIds.h"
#include "frame/control/CmnVisual.h"
#include "platform/mfc/MessageRows.h"
#include "platform/mfc/Ole.h"
#include "toolkit/support/AppHelper.h"
#include "toolkit/support/NotifyHandler.h"
#include "toolkit/support/Skin.h"

// Runs the editor view as a window: it sets up and takes down the verifier and the training
// handler, and sorts keys, mouse, drops, drawing and help before CHLEView sees them. Because the
// host owns the message loop, keys are first offered to the frame's accelerators and mouse moves
// are fed to the tool tips by hand. OnCreate and OnDestroy enclose the life of the verifier, and
// the document is closed before the verifier goes. Changes that matter to command states are
// announced with a posted MSG_UPDATECMDUI, so the update runs after the current handler.
constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr DWORD TOPIC_EDITOR = 999;
constexpr LONG WFSTATE_HOLDING_PAGES = 8; // a run that is not busy, but counts as such for searching
// Help contexts by what lies under the pointer.
constexpr LRESULT HELP_BASE = 0x10000, HELP_NOPAGE = 9931, HELP_PLAINTEXT = 9932, HELP_FORMATTEDTEXT = 9933,
                  HELP_FACSIVIEW = 9934;

// The high bit of the state marks a pressed key and makes the short negative. The state is that at
// the time of the current message, not of the call.
bool IsKeyDown(int nKey) { return GetKeyState(nKey) < 0; }
bool IsShiftOrControlDown() { return IsKeyDown(VK_SHIFT) || IsKeyDown(VK_CONTROL); }

// Text that is dragged out of the image viewer beside the editor is that of the page itself.
bool IsFromOwnImageViewer(COleDataObject* pDataObject) {
    // Stays null for a null object and for a source without this interface, and then the drag is
    // treated as a foreign one.
    const CComQIPtr<IVisualDataObject> visual(pDataObject ? pDataObject->m_lpDataObject : nullptr);
    LONG nProcess = 0;
    // The interface alone is not enough, since a viewer in another process offers it too; the
    // process ids must match.
    return visual && SUCCEEDED(visual->GetCurrentProcessId(&nProcess)) &&
           DWORD(nProcess) == GetCurrentProcessId();
}

} // namespace

IMPLEMENT_DYNCREATE(CEditorView, CHLEView)

BEGIN_MESSAGE_MAP(CEditorView, CHLEView)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_TIMER()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_SIZE()
ON_WM_MOVE()
ON_WM_KEYDOWN()
ON_WM_SYSKEYDOWN()
ON_WM_KEYUP()
ON_WM_HELPINFO()
ON_WM_MOUSEMOVE()
ON_WM_MBUTTONDOWN()
ON_COMMAND(ID_TEC_FILE_OPEN, &CEditorView::OnFileOpen)
ON_UPDATE_COMMAND_UI(ID_TEC_FILE_OPEN, &CEditorView::OnUpdateFileOpen)
ON_COMMAND(ID_TEC_FILE_CLOSE, &CEditorView::OnFileClose)
ON_COMMAND(ID_TEC_FILE_SAVE, &CEditorView::OnFileSave)
ON_COMMAND(ID_TEC_FILE_SAVEAS, &CEditorView::OnFileSaveAs)
ON_UPDATE_COMMAND_UI_RANGE(ID_TEC_FILE_CLOSE, ID_TEC_FILE_SAVEAS, &CEditorView::OnUpdateOpenFile)
ON_COMMAND(ID_TEC_PRINT, &CEditorView::OnFilePrint)
ON_COMMAND(ID_TEC_PRINT_RANGE, &CEditorView::OnFilePrintRange)
ON_UPDATE_COMMAND_UI_RANGE(ID_TEC_PRINT, ID_TEC_PRINT_RANGE,
                           &CEditorView::EnableBy<&CEditorView::IsPrintingEnabled>)
ON_COMMAND(ID_TEC_EDITPICTUREDLG, &CEditorView::OnEditPictureWith)
ON_UPDATE_COMMAND_UI(ID_TEC_EDITPICTUREDLG, &CEditorView::OnUpdateEditPictureWith)
ON_COMMAND(ID_TEC_TRAINCHARDLG, &CEditorView::OnToolsTrainChar)
ON_UPDATE_COMMAND_UI(ID_TEC_TRAINCHARDLG, &CEditorView::OnUpdateToolsTrainChar)
ON_COMMAND(ID_TEC_EDITTRAININGDLG, &CEditorView::OnTrainingEditDlg)
ON_UPDATE_COMMAND_UI(ID_TEC_EDITTRAININGDLG, &CEditorView::EnableBy<&CEditorView::IsTrainingEditDlgEnabled>)
ON_COMMAND(ID_TEC_VERIFIER_CLOSE, &CEditorView::OnToolsVerifierClose)
ON_COMMAND(ID_TEC_TOGGLE_VERIFIER, &CEditorView::OnToolsVerifier)
ON_UPDATE_COMMAND_UI(ID_TEC_TOGGLE_VERIFIER, &CEditorView::OnUpdateToolsVerifier)
ON_COMMAND_RANGE(ID_TEC_VERIFIER_FIRST, ID_TEC_VERIFIER_LAST, &CEditorView::OnUpdateVerifier)
ON_UPDATE_COMMAND_UI_RANGE(ID_TEC_VERIFIER_FIRST, ID_TEC_VERIFIER_LAST,
                           &CEditorView::OnUpdatePopupVerifierCommands)
ON_COMMAND(ID_TEC_RECHECKPAGE, &CEditorView::OnRecheckPage)
ON_COMMAND(ID_TEC_NEXTSUSPECT, &CEditorView::OnNextSuspect)
ON_UPDATE_COMMAND_UI(ID_TEC_NEXTSUSPECT, &CEditorView::EnableBy<&CEditorView::IsProofFindNextEnabled>)
ON_COMMAND(ID_TEC_PROOFREADDLG, &CEditorView::OnProofreadText)
ON_UPDATE_COMMAND_UI(ID_TEC_PROOFREADDLG, &CEditorView::EnableBy<&CEditorView::IsProofreadTextEnabled>)
ON_COMMAND(ID_TEC_MARKTEXT_REDACTDOCUMENT, &CEditorView::OnRedactText)
ON_UPDATE_COMMAND_UI(ID_TEC_MARKTEXT_REDACTDOCUMENT,
                     &CEditorView::EnableBy<&CEditorView::IsRedactTextEnabled>)
ON_COMMAND(ID_TEC_TOGGLE_CUSTOMMENU, &CEditorView::OnCustomMenu)
ON_UPDATE_COMMAND_UI(ID_TEC_TOGGLE_CUSTOMMENU, &CEditorView::OnUpdateCustomMenu)
ON_MESSAGE(WM_HELPHITTEST, &CEditorView::OnHelpHitTest)
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CEditorView::OnIdleUpdateCmdUI)
ON_MESSAGE(WM_PROOFSTART, &CEditorView::OnProofStart)
ON_MESSAGE(WM_UNREADABLEFILE, &CEditorView::OnUnreadableFile)
ON_MESSAGE(WM_REPLACEPROOFINGSETTINGS, &CEditorView::OnReplaceProofingSettings)
ON_MESSAGE(WM_RESTOREPROOFINGSETTINGS, &CEditorView::OnRestoreProofingSettings)
ON_MESSAGE(WM_STATISTICSCHANGED, &CEditorView::OnStatisticsMessage)
ON_MESSAGE(WM_LATEUPDATECONTENT, &CEditorView::OnLateUpdateContent)
ON_MESSAGE(WM_PRINTCLIENT, &CEditorView::OnPrintClient)
END_MESSAGE_MAP()

// ---- life ----

CEditorView::CEditorView()
    : CDocumentView({"EditorView", traceChannel}, m_eventTable, {MSG_ENTERMODAL, MSG_LEAVEMODAL}),
      m_arrCustomMenu(ID_TEC_GRP_FIRST, ID_TEC_GRP_LAST - ID_TEC_GRP_FIRST + 1),
      m_pTrainingHandler(std::make_unique<CTrainingHandler>()) {
    TRACE_SCOPE("CEditorView.CEditorView");
    m_pTrainingHandler->m_pView = this;
    // Clears this one flag and keeps the others. The settings are global, so this affects more
    // than the new view.
    LLEDebugSettings::GetDebugSettings().flags &= ~DWORD(LLE_DEBUG_RECORDING);
    // The callback receives the address of this view, so the registration must not outlast it; the
    // destructor takes it back.
    GetTrainingDataHandler()->NotifyAdd(0, &OnNewTrainingDataFile, reinterpret_cast<LPARAM>(this));
}

CEditorView::~CEditorView() {
    GetTrainingDataHandler()->NotifyRemove(0, &OnNewTrainingDataFile);
    TRACE_MESSAGE(Info, "CEditorView.~CEditorView Return ", 0);
}

int CEditorView::OnCreate(LPCREATESTRUCT pCreate) {
    TRACE_SCOPE("EditorView.OnCreate");
    // The verifier is made only if the base succeeded. -1 from either step makes the creation of
    // the window fail.
    return trace.LogReturn(CHLEView::OnCreate(pCreate) != -1 && m_verifier.CreateVerifier() ? 0 : -1);
}

void CEditorView::OnDestroy() {
    TRACE_SCOPE("EditorView.OnDestroy");
    // Image edits and workflow mode end while the document is still open. Then the document is
    // closed, and only after that do the verifier and the window's base go.
    EndImageEdits();
    LeaveWorkflowMode();
    if (m_document.IsOpened())
        DoClose(0);
    m_verifier.FinalDestroyVerifier();
    SetHollowmere({});
    CHLEView::OnDestroy();
}

// Null when there is no frame or when it is of another class.
CEditorFrame* CEditorView::GetEditorFrame() const { return dynamic_cast<CEditorFrame*>(m_pFrame); }

// ---- talking to the control ----

void CEditorView::PostUpdateCmdUI() {
    // Can be called before the window exists or after it is gone; then nothing is posted.
    if (m_hWnd)
        PostMessage(MSG_UPDATECMDUI);
}

int CEditorView::ShowEditorMessage(UINT nTextID, UINT nType, LPCWSTR pszDetail, HWND hOwner) {
    CString strText;
    // Puts pszDetail in place of %1 in the text of the resource.
    AfxFormatString1(strText, nTextID, pszDetail);
    return ShowModal(
        [&] { return ::MessageBoxW(hOwner ? hOwner : m_hWnd, strText, HLEGlobals().m_strCaption, nType); });
}

void CEditorView::ShowResult(UINT nTextID, UINT nType, LPCWSTR pszDetail, HWND hOwner) {
    Sleep(1); // lets the display hand over what it still has
    // Keys and clicks that were made before the box appeared would otherwise answer it unread.
    // Only these ranges are removed; paint and timer messages stay in the queue.
    constexpr std::pair<UINT, UINT> kinds[] = {
        {WM_KEYFIRST, WM_KEYLAST}, {WM_MOUSEFIRST, WM_MOUSELAST}, {WM_NCMOUSEMOVE, WM_NCMBUTTONDBLCLK}};
    // PeekMessage returns WM_QUIT whatever the filter says. Having removed it, the loop must post
    // it again with its exit code, or the application would not end; the box is then not shown.
    for (const auto& [nFirst, nLast] : kinds)
        for (MSG waiting; PeekMessageW(&waiting, nullptr, nFirst, nLast, PM_REMOVE);)
            if (waiting.message == WM_QUIT)
                return PostQuitMessage(int(waiting.wParam));
    ShowEditorMessage(nTextID, nType, pszDetail, hOwner);
}

BOOL CEditorView::IsFindReplaceEnabled() {
    const bool bWorkflowAtWork = m_wfHelper.IsBusy() || m_wfHelper.QueryState() == WFSTATE_HOLDING_PAGES;
    // While a workflow is at work, searching is allowed only in its proofing step; with no
    // workflow the base alone decides.
    return CHLEView::IsFindReplaceEnabled() && (!bWorkflowAtWork || m_wfHelper.IsStepActive(STEP_PROOFING));
}

// ---- keys and mouse ----

// The host's message loop knows nothing of the frame's accelerators.
bool CEditorView::OfferKeyToFrame() {
    // Works on a copy, as PreTranslateMessage takes a pointer that it may write through. True
    // means that the key is used up.
    MSG message = *GetCurrentMessage();
    return m_pFrame && m_pFrame->PreTranslateMessage(&message);
}

void CEditorView::OnKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags) {
    // Accelerators come first, so a key that the frame takes never reaches the checks below.
    if (OfferKeyToFrame())
        return;
    // With Shift or Ctrl held, F8, F9 and Insert get no special treatment and go to the base.
    if (!IsShiftOrControlDown()) {
        // F8 shows the verifier while it is held down; OnKeyUp hides it again. F9 runs the toggle
        // command instead.
        if (nChar == VK_F8)
            return m_verifier.ShowOrHideVerifier(TRUE);
        if (nChar == VK_F9)
            return OnToolsVerifier();
        // No return here: the base still has to handle Insert, and the posted update runs after it
        // has done so.
        if (nChar == VK_INSERT)
            PostUpdateCmdUI();
    }
    CHLEView::OnKeyDown(nChar, nRepCnt, nFlags);
}

void CEditorView::OnKeyUp(UINT nChar, UINT nRepCnt, UINT nFlags) {
    // Only a verifier that was opened on request closes with the key; one that was switched on for
    // good stays, and the base gets the key.
    if (nChar == VK_F8 && m_verifier.IsOnRequest())
        m_verifier.ShowOrHideVerifier(FALSE);
    else
        CHLEView::OnKeyUp(nChar, nRepCnt, nFlags);
}

void CEditorView::OnSysKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags) {
    if (!OfferKeyToFrame())
        CHLEView::OnSysKeyDown(nChar, nRepCnt, nFlags);
}

// Screen readers and magnifiers find the caret only when it moves.
void CEditorView::OnSetFocus(CWnd* pFormer) {
    CHLEView::OnSetFocus(pFormer);
    m_verifier.OnSetFocus();
    // HideCaret fails when this window doesn't own the caret, and then there is nothing to move.
    if (!m_hWnd || !::HideCaret(m_hWnd))
        return;
    const CPoint caret = GetCaretPos();
    // One pixel to the right and back, for instance from 120 to 121 and to 120 again, is enough to
    // report a move. The caret is hidden meanwhile, so nothing flickers. Hiding is counted by the
    // system, so the call at the end must match the one above.
    SetCaretPos(caret + CSize(1, 0));
    SetCaretPos(caret);
    ::ShowCaret(m_hWnd);
}

// The host's message loop doesn't feed the tool tips either.
void CEditorView::OnMouseMove(UINT nFlags, CPoint point) {
    // The tool tip filter expects a message as it comes from the queue, with pt in screen
    // coordinates, whereas the handler gets a client point.
    MSG message = *GetCurrentMessage();
    message.pt = point;
    ClientToScreen(&message.pt);
    FilterToolTipMessage(&message);
    Default();
}

LRESULT CEditorView::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_MOUSEWHEEL)
        return CHLEView::WindowProc(message, wParam, lParam);
    // Each wheel message scrolls by one line, whatever its size. The upper word is signed: 120
    // gives SB_LINEUP, while 0xFF88 is -120 and gives SB_LINEDOWN. lParam names the scroll bar
    // control, or is null as it is for a window's own scroll bar.
    PostMessage(
        WM_VSCROLL, short(HIWORD(wParam)) < 0 ? SB_LINEDOWN : SB_LINEUP,
        reinterpret_cast<LPARAM>(GetScrollBarCtrl(SB_VERT) ? GetScrollBarCtrl(SB_VERT)->m_hWnd : nullptr));
    return 0;
}

BOOL CEditorView::OnScrollBy(CSize sizeScroll, BOOL bDoScroll) {
    PostUpdateCmdUI();
    return CHLEView::OnScrollBy(sizeScroll, bDoScroll);
}

DROPEFFECT CEditorView::OnDragEnter(COleDataObject* pDataObject, DWORD dwKeyState, CPoint point) {
    // DROPEFFECT_NONE shows the forbidden pointer and keeps the page's own text from being dropped
    // into it a second time.
    return IsFromOwnImageViewer(pDataObject) ? DROPEFFECT_NONE
                                             : CHLEView::OnDragEnter(pDataObject, dwKeyState, point);
}

// OLE asks again on each move and goes by the latest answer, so the refusal has to be repeated
// here.
DROPEFFECT CEditorView::OnDragOver(COleDataObject* pDataObject, DWORD dwKeyState, CPoint point) {
    return IsFromOwnImageViewer(pDataObject) ? DROPEFFECT_NONE
                                             : CHLEView::OnDragOver(pDataObject, dwKeyState, point);
}

BOOL CEditorView::OnDrop(COleDataObject* pDataObject, DROPEFFECT dropEffect, CPoint point) {
    return !IsFromOwnImageViewer(pDataObject) && CHLEView::OnDrop(pDataObject, dropEffect, point);
}

// ---- drawing ----

BOOL CEditorView::DrawBackground(CDC* pDC, const CRect& rect) {
    constexpr UINT attached = 0, detached = 1; // items of the skin
    CRect client;
    GetClientRect(client);
    // The skin is drawn over the whole client area and not just over rect. The device context
    // works in document units, hence the conversion.
    ClientToDoc(client);
    return CSkinnedTEC::m_manifest.Draw(pDC->m_hDC, client, m_pQvIDocument ? attached : detached, 0, nullptr);
}

LRESULT CEditorView::OnPrintClient(WPARAM hDC, LPARAM) {
    CDC* const pDC = hDC ? CDC::FromHandle(reinterpret_cast<HDC>(hDC)) : nullptr;
    if (!pDC)
        return 0;
    // Kept because the device context belongs to the caller, who must get it back with the origin
    // that it had.
    const CPoint origin = pDC->GetViewportOrg();
    if (!m_document.IsPageDestroyed()) {
        CRect page;
        GetPageRect(page);
        // Moves the drawing so that the part scrolled into view lands where the caller wants it.
        // With an origin of (10, 10), a page at (20, 0) and a scroll position of (0, 300), the new
        // origin is (30, -290).
        pDC->SetViewportOrg(origin + (page.TopLeft() - GetScrollPosition()));
    }
    OnDraw(pDC);
    pDC->SetViewportOrg(origin);
    return 0;
}

// ---- help ----

void CEditorView::OnHelpMsg(HWND hWnd, UINT nCommand, DWORD_PTR dwData) {
    TRACE_MESSAGE(Info, "EditorView.OnHelpMsg.");
    // The view opens no help itself; the request goes out as a notification with the window,
    // command and topic.
    CNotifyHandler::GetInstance().Notify(NOTIFY_HELP, HELPCODE_EDITOR, hWnd, nCommand, dwData);
}

BOOL CEditorView::IsHelpAvailable() { return CAppHelper::m_this.m_bWhatsThisMode; }

BOOL CEditorView::OnHelpInfo(HELPINFO* pInfo) {
    // WM_HELP can have other causes than F1, so the key itself is checked. Shift+F1 is left out,
    // and TRUE marks the message as handled in either case.
    if (IsKeyDown(VK_F1) && !IsKeyDown(VK_SHIFT))
        OnHelpMsg(m_hWnd, HH_HELP_CONTEXT, TOPIC_EDITOR);
    return TRUE;
}

LRESULT CEditorView::OnHelpHitTest(WPARAM, LPARAM point) {
    // Must come first, since the format and the document's rectangle mean something only for a
    // page that is ready.
    if (!IsPageReady())
        return HELP_BASE + HELP_NOPAGE;
    if (GetViewFormat() != HLE_VIEW_FACSIVIEW)
        return HELP_BASE + (GetViewFormat() == HLE_VIEW_PLAINTEXT ? HELP_PLAINTEXT : HELP_FORMATTEDTEXT);
    // Takes x from the low and y from the high word of the message, both signed and in client
    // coordinates, so they are converted before the comparison with the document's rectangle.
    CPoint place(point);
    ClientToDoc(&place);
    // A point beside the page counts as no page: 0x10000 + 9931 gives 75467, while a point on it
    // gives 75470.
    return HELP_BASE + (CRect(m_document.GetDocumentRect()).PtInRect(place) ? HELP_FACSIVIEW : HELP_NOPAGE);
}
