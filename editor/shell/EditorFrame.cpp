// Creating the frame's bars, and the messages that it passes on.
#include "editor/shell/EditorFrame.h"

#include "editor/dialogs/HLEFormatBar.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "editor/shell/EditorView.h"
#include "editor/shell/FrameResourceIds.h"
#include "editor/shell/UpdateCmdUIHelper.h"
#include "editor/view/rulers/HLERulerLeft.h"
#include "editor/view/rulers/HLERulerTop.h"
#include "platform/mfc/App.h"

// Builds the frame's own bars on top of those that CHLEFrame makes, and passes sizes, prompts,
// idle updates and language changes on to them and to the parent window. OnCreate runs the base
// first, then makes the verifier, character map, proof and custom bars in turn; the first failure
// returns -1, which cancels the window. The custom bars sit in an array whose index links a group
// id to a bar id, and the other parts of the class count on that link. Hiding the frame, also on
// its way to destruction, notes the floating bars so that they can come back.
IMPLEMENT_DYNCREATE(CEditorFrame, CHLEFrame)

BEGIN_MESSAGE_MAP(CEditorFrame, CHLEFrame)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SHOWWINDOW()
ON_WM_SIZE()
ON_COMMAND(ID_TEC_TOGGLE_CHARMAPBAR, &CEditorFrame::OnCharacterBar)
ON_UPDATE_COMMAND_UI(ID_TEC_TOGGLE_CHARMAPBAR, &CEditorFrame::OnUpdateControlBarMenu)
ON_COMMAND_RANGE(ID_TEC_CHARMAP_FIRST, ID_TEC_CHARMAP_LAST, &CEditorFrame::OnCharMapBarCommands)
ON_UPDATE_COMMAND_UI_RANGE(ID_TEC_CHARMAP_FIRST, ID_TEC_CHARMAP_LAST,
                           &CEditorFrame::OnUpdateCharMapBarCommands)
ON_COMMAND(ID_TEC_TOGGLE_PROOFBAR, &CEditorFrame::OnProofBar)
ON_UPDATE_COMMAND_UI(ID_TEC_TOGGLE_PROOFBAR, &CEditorFrame::OnUpdateControlBarMenu)
ON_COMMAND(ID_TEC_TOGGLE_CUSTOMBAR, &CEditorFrame::OnCustomToolbar)
ON_UPDATE_COMMAND_UI(ID_TEC_TOGGLE_CUSTOMBAR, &CEditorFrame::OnUpdateCustomToolbar)
ON_COMMAND_EX_RANGE(IDW_TEC_CUSTOMBAR_FIRST, IDW_TEC_CUSTOMBAR_LAST, &CEditorFrame::OnBarCheck)
ON_UPDATE_COMMAND_UI_RANGE(IDW_TEC_CUSTOMBAR_FIRST, IDW_TEC_CUSTOMBAR_LAST,
                           &CEditorFrame::OnUpdateControlBarMenu)
ON_COMMAND_EX_RANGE(ID_TEC_GRP_MAIN, ID_TEC_GRP_VIEW, &CEditorFrame::OnBar)
ON_UPDATE_COMMAND_UI_RANGE(ID_TEC_GRP_MAIN, ID_TEC_GRP_VIEW, &CEditorFrame::OnUpdateBar)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXTW, 0, 0xFFFF, &CEditorFrame::OnToolTipText)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXTA, 0, 0xFFFF, &CEditorFrame::OnToolTipText)
ON_MESSAGE(WM_SETMESSAGESTRING, &CEditorFrame::OnSetMessageString)
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CEditorFrame::OnIdleUpdateCmdUI)
END_MESSAGE_MAP()

CEditorFrame::~CEditorFrame() = default;

// Null when there is no view or when it is of another class, so callers test the result before
// using it.
CEditorView* CEditorFrame::GetEditorView() const { return DYNAMIC_DOWNCAST(CEditorView, GetView()); }

BOOL CEditorFrame::OnCreateClient(LPCREATESTRUCT pCreate, CCreateContext* pContext) {
    if (!CHLEFrame::OnCreateClient(pCreate, pContext))
        return FALSE;
    // Loaded once the base has made the client; OnUILangChanged adds the same table again after a
    // change of language.
    AddAccelTable(IDR_SHELL_ACCELERATORS);
    return TRUE;
}

// The horizontal bar takes its edge before the upright ruler, which may be hidden: its buttons keep their
// place.
BOOL CEditorFrame::OnCreateControlBars() {
    if (!CHLEFrame::OnCreateControlBars() || !m_wndHorzBar.Create(this) || !m_wndVertBar.Create(this))
        return FALSE;
    // Changes only the Z order, putting the bar right behind the status bar. MFC hands out the
    // frame's edges in the Z order of its children, so the status bar takes its strip first and
    // the scroll bar lies inside it.
    m_wndHorzBar.SetWindowPos(&m_wndStatusBar, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    return TRUE;
}

int CEditorFrame::OnCreate(LPCREATESTRUCT pCreate) {
    if (CHLEFrame::OnCreate(pCreate) == -1)
        return -1;
    // MFC makes the window around a torn-off bar from this class. The frame's EnableDocking sets
    // MFC's own class here, so the assignment has to come after any such call.
    m_pFloatingFrameClass = RUNTIME_CLASS(CEditorMiniDockFrameWnd);

    if (!m_wndVerifierBar.Create(this, IDD_VERIFIERBAR, CBRS_GRIPPER | CBRS_TOP | CBRS_SIZE_DYNAMIC,
                                 IDW_TEC_VERIFIERBAR))
        return -1;
    m_wndVerifierBar.ShowWindow(SW_HIDE);
    // May dock at the top only and, unlike the character map, is not handed to DockControlBar
    // here.
    m_wndVerifierBar.EnableDocking(CBRS_ALIGN_TOP);

    if (!m_wndCharMapBar.Create(this, IDW_TEC_CHARMAPBAR,
                                WS_CHILD | CBRS_GRIPPER | CBRS_TOP | CBRS_BORDER_3D | CBRS_FLYBY |
                                    CBRS_SIZE_DYNAMIC,
                                IDW_TEC_CHARMAPBAR))
        return -1;
    m_wndCharMapBar.m_bPlainBackground = FALSE;
    m_wndCharMapBar.EnableDocking(CBRS_ALIGN_ANY);
    DockControlBar(&m_wndCharMapBar, AFX_IDW_DOCKBAR_TOP);

    if (!m_wndProofBar.Create(this, IDW_TEC_PROOFBAR, CBRS_BOTTOM, IDW_TEC_PROOFBAR))
        return -1;
    m_wndProofBar.ShowWindow(SW_HIDE);

    if (!CreateCustomBars())
        return -1;
    // The list of hidden bars is normally worked off by OnShowWindow; this serves a frame that is
    // already visible at this point.
    if (IsWindowVisible())
        ShowHiddenBars();
    return 0;
}

// Hidden and empty.
BOOL CEditorFrame::CreateCustomBars() {
    constexpr DWORD dwStyle = WS_CHILD | CBRS_GRIPPER | CBRS_TOP | CBRS_FLYBY | CBRS_TOOLTIPS;
    // The index ties three things together: for nGroup 2 the bar gets the group id
    // ID_TEC_GRP_FIRST + 2 and the window id IDW_TEC_CUSTOMBAR_FIRST + 2. BarOfGroup and SetBar
    // convert by the same offset, so both id ranges must stay gapless and in the same order.
    for (UINT nGroup = 0; nGroup < GROUP_COUNT; ++nGroup) {
        CTECToolbar& bar = m_customBars[nGroup];
        bar.m_nGroupID = ID_TEC_GRP_FIRST + nGroup;
        if (!bar.CreateEx(this, TBSTYLE_FLAT, dwStyle, CRect(), IDW_TEC_CUSTOMBAR_FIRST + nGroup))
            return FALSE;
        SetBarTitle(bar, bar.GetButtonID());
        bar.EnableDocking(CBRS_ALIGN_ANY);
        DockControlBar(&bar);
    }
    return TRUE;
}

void CEditorFrame::OnDestroy() {
    // Hiding a visible frame sends WM_SHOWWINDOW at once, so CollectHiddenBars can note and hide
    // the floating bars while their windows still exist.
    ShowWindow(SW_HIDE);
    CHLEFrame::OnDestroy();
}

void CEditorFrame::OnSize(UINT nType, int cx, int cy) {
    // The width must be set before the base runs, because MFC lays out the bars in OnSize and
    // would otherwise use the old width.
    m_wndVerifierBar.SetWidth(cx);
    CHLEFrame::OnSize(nType, cx, cy);
}

CScrollBar* CEditorFrame::GetScrollBarCtrl(int nBar) const {
    // Any other value, SB_BOTH included, gives null.
    return nBar == SB_HORZ   ? m_wndHorzBar.GetScrollBar()
           : nBar == SB_VERT ? m_wndVertBar.GetScrollBar()
                             : nullptr;
}

// Keys that are typed into a bar's text field, such as Ctrl+V, belong to that field and not to the page.
BOOL CEditorFrame::PreTranslateMessage(MSG* pMsg) {
    const bool bKey = pMsg->message >= WM_KEYFIRST && pMsg->message <= WM_KEYLAST;
    // Edit controls answer WM_GETDLGCODE with DLGC_HASSETSEL. FALSE lets the key go on to the
    // field without a look at the accelerators. The view is left out of the test, so its keys
    // always reach the accelerators; other messages never cause the extra SendMessage.
    if (bKey && pMsg->hwnd != m_hView && (::SendMessageW(pMsg->hwnd, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL))
        return FALSE;
    return CHLEFrame::PreTranslateMessage(pMsg);
}

LRESULT CEditorFrame::OnSetMessageString(WPARAM nID, LPARAM pszText) {
    CHLEFrame::OnSetMessageString(nID, pszText);
    // An id of 0 means that the text came in pszText; such a text stays in the frame's own status
    // bar and is not passed on.
    if (const CWnd* pControl = GetParent(); pControl && nID != 0) {
        CString prompt;
        GetMessageString(UINT(nID), prompt);
        // With wParam 0 the receiver takes lParam as the text. SendMessage returns only after the
        // parent is done, so the local string lives long enough; posting it would leave a dangling
        // pointer.
        pControl->SendMessage(WM_SETMESSAGESTRING, 0, LPARAM(prompt.GetString()));
    }
    return 0;
}

LRESULT CEditorFrame::OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam) {
    UpdateRulers();
    FollowTextFlow();
    // A torn-off bar is a child of its floating window and no longer of the frame, so the custom
    // bars are addressed directly.
    for (const CTECToolbar& bar : m_customBars)
        if (bar.m_hWnd)
            bar.SendMessage(WM_IDLEUPDATECMDUI, wParam, lParam);
    return 0;
}

std::vector<HWND> CEditorFrame::GetUpdatedWindows() {
    // Both rulers are dereferenced, so they must exist before bars are registered or unregistered.
    std::vector<HWND> windows{m_hWnd,       m_hView,      *GetLeftRuler(), *GetTopRuler(),
                              m_wndHorzBar, m_wndVertBar, m_wndStatusBar};
    for (const CControlBar* pBar : GetFloatableBars())
        windows.push_back(*pBar);
    return windows;
}

void CEditorFrame::RegisterBars(CUpdateCmdUIHelper* pHelper) {
    for (const HWND hWnd : GetUpdatedWindows())
        pHelper->Register(hWnd);
}

void CEditorFrame::UnRegisterBars(CUpdateCmdUIHelper* pHelper) {
    for (const HWND hWnd : GetUpdatedWindows())
        pHelper->UnRegister(hWnd);
}

void CEditorFrame::OnUILangChanged() {
    CHLEFrame::OnUILangChanged();
    AddAccelTable(IDR_SHELL_ACCELERATORS);
    SetBarTitle(m_wndVerifierBar, IDS_VERIFIERBAR_TITLE);
    SetBarTitle(m_wndCharMapBar, IDS_CHARMAPBAR_TITLE);
    m_wndProofBar.ReloadTexts();
    for (CTECToolbar& bar : m_customBars)
        SetBarTitle(bar, bar.GetButtonID());
    // The language may change while the frame has no editor view.
    if (CEditorView* pView = GetEditorView())
        pView->ReloadProofDlgTexts();
}

// Puts the command that shows and hides the bar on top of the bar's own menu.
HMENU CEditorFrame::GetCharMapMenu() {
    // The text is loaded on each call and so follows the current language. A null menu is returned
    // as it is.
    const HMENU hMenu = m_wndCharMapBar.GetCharMapMenu();
    CString text;
    text.LoadString(IDS_CHARMAPBAR_TOGGLE);
    if (hMenu)
        ::InsertMenuW(hMenu, 0, MF_BYPOSITION | MF_STRING, ID_TEC_TOGGLE_CHARMAPBAR, text);
    return hMenu;
}
