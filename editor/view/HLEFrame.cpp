/*
 * Puts the editor's view, tool bars, status bar and rulers together in one frame window and keeps
 * them in step with the view. Creation runs in a fixed order: the view first, then the bars and
 * rulers, which are handed the view. Four tool bars are made at once, and the others when they are
 * first shown. LoadButtons is the common way to refresh a bar after a change of style, colours,
 * language or text direction. Idle updates let the rulers and the format bar follow the view.
 */
#include "editor/view/HLEFrame.h"

#include "editor/dialogs/HLEFormatBar.h"
#include "editor/view/CommandIds.h"
#include "editor/view/FrameResourceIds.h"
#include "editor/view/HLEView.h"
#include "editor/view/controls/WindowClass.h"
#include "editor/view/rulers/HLERulerLeft.h"
#include "editor/view/rulers/HLERulerTop.h"
#include "frame/control/Platform.h"
#include "platform/user/Accelerator.h"
#include "platform/user/Resource.h"

namespace {

constexpr LPCTSTR CLASS_NAME = _T("HLEFrame");

// In the order of CHLEFrame::ToolBar.
constexpr struct {
    // nID names both the bar's window and its buttons. nPictures is the strip of small pictures;
    // LoadButtons takes the next id for the large ones.
    UINT nID, nPictures, nTitleID;
} TOOL_BARS[] = {
    {IDW_TEC_FORMATBAR, IDB_FORMATBAR, IDS_FORMATBAR},
    {IDW_TEC_FORMDRAWINGBAR, IDB_FORMDRAWINGBAR, IDS_FORMDRAWINGBAR},
    {IDW_TEC_FORMARRANGEBAR, IDB_FORMARRANGEBAR, IDS_FORMARRANGEBAR},
    {IDW_TEC_MARKTEXTBAR, IDB_MARKTEXTBAR, IDS_MARKTEXTBAR},
    {IDW_TEC_FORMTABORDERBAR, IDB_ORDERBAR, IDS_ORDERBAR},
    {IDW_TEC_LAYOUTREORDERBAR, IDB_ORDERBAR, IDS_ORDERBAR},
    {IDW_TEC_ZONEVALIDATIONBAR, IDB_ZONEVALIDATIONBAR, IDS_ZONEVALIDATIONBAR},
};

// Takes the text that an update handler gives a command.
class CTextRecorder : public CCmdUI {
public:
    // There is no menu or control behind this object, so changes of state go nowhere.
    void Enable(BOOL) override {}
    void SetCheck(int) override {}
    void SetText(LPCWSTR pszText) override { m_text = pszText; }
    CString m_text;
};

// Fields count from 0. One that isn't there comes back empty, and callers test for that.
CString GetField(const CString& text, int nField, WCHAR separator) {
    CString field;
    AfxExtractSubString(field, text, nField, separator);
    return field;
}

std::vector<ACCEL> GetKeys(HACCEL hTable) {
    // Called without a buffer, the function returns the number of entries, which sizes the vector
    // for the second call.
    std::vector<ACCEL> keys(size_t(::CopyAcceleratorTable(hTable, nullptr, 0)));
    ::CopyAcceleratorTable(hTable, keys.data(), int(keys.size()));
    return keys;
}

} // namespace

IMPLEMENT_DYNCREATE(CHLEFrame, CTearOffFrameWnd)

BEGIN_MESSAGE_MAP(CHLEFrame, CTearOffFrameWnd)
ON_WM_INITMENUPOPUP()
ON_WM_CREATE()
ON_WM_SYSCOLORCHANGE()
ON_MESSAGE(WM_SETMESSAGESTRING, &CHLEFrame::OnSetMessageString)
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CHLEFrame::OnIdleUpdateCmdUI)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXTW, 0, 0xFFFF, &CHLEFrame::OnToolTipText)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXTA, 0, 0xFFFF, &CHLEFrame::OnToolTipText)
ON_COMMAND_EX(ID_TEC_TOGGLE_FORMATBAR, &CHLEFrame::OnBarCheck)
ON_COMMAND_EX(ID_TEC_TOGGLE_FORMDRAWINGBAR, &CHLEFrame::OnBarCheck)
ON_COMMAND_EX(ID_TEC_TOGGLE_FORMARRANGEBAR, &CHLEFrame::OnBarCheck)
ON_COMMAND_EX(ID_TEC_TOGGLE_MARKTEXTBAR, &CHLEFrame::OnBarCheck)
ON_COMMAND_EX(ID_TEC_TOGGLE_STATUSBAR, &CHLEFrame::OnBarCheck)
ON_COMMAND(ID_TEC_TOGGLE_RULERBAR, &CHLEFrame::OnToggleRulers)
ON_UPDATE_COMMAND_UI(ID_TEC_TOGGLE_FORMATBAR, &CHLEFrame::OnUpdateToggleBar)
ON_UPDATE_COMMAND_UI(ID_TEC_TOGGLE_FORMDRAWINGBAR, &CHLEFrame::OnUpdateToggleBar)
ON_UPDATE_COMMAND_UI(ID_TEC_TOGGLE_FORMARRANGEBAR, &CHLEFrame::OnUpdateToggleBar)
ON_UPDATE_COMMAND_UI(ID_TEC_TOGGLE_MARKTEXTBAR, &CHLEFrame::OnUpdateToggleBar)
ON_UPDATE_COMMAND_UI(ID_TEC_TOGGLE_STATUSBAR, &CHLEFrame::OnUpdateToggleBar)
ON_UPDATE_COMMAND_UI(ID_TEC_TOGGLE_RULERBAR, &CHLEFrame::OnUpdateToggleRulers)
ON_REGISTERED_MESSAGE(MSG_SHOW_LAYOUTREORDERBAR, &CHLEFrame::OnShowBarMessage)
ON_REGISTERED_MESSAGE(MSG_SHOW_FORMTABORDERBAR, &CHLEFrame::OnShowBarMessage)
ON_REGISTERED_MESSAGE(MSG_SHOW_ZONEVALIDATIONBAR, &CHLEFrame::OnShowBarMessage)
ON_REGISTERED_MESSAGE(MSG_ON_DESTROY_BAR, &CHLEFrame::OnDestroyBar)
END_MESSAGE_MAP()

// ---- creation ----

CHLEFrame::CHLEFrame() : m_nFormatBarFlow(LLE_DIRECTION_HORIZONTAL) {}
CHLEFrame::~CHLEFrame() = default;

// The frame keeps the window handle, not the object. Once the view's window is gone the lookup
// gives null, so callers test the result.
CHLEView* CHLEFrame::GetView() const { return static_cast<CHLEView*>(FromHandlePermanent(m_hView)); }
CHLEFormatBar* CHLEFrame::GetFormatBar() const {
    // The cast holds because CreateToolBar puts a CHLEFormatBar, and nothing else, into this slot.
    // Before that the result is null.
    return static_cast<CHLEFormatBar*>(m_toolBars[FORMAT_BAR].get());
}

BOOL CHLEFrame::PreCreateWindow(CREATESTRUCT& cs) {
    if (!CTearOffFrameWnd::PreCreateWindow(cs) || !RegisterEditorClass(CLASS_NAME, CS_DBLCLKS))
        return FALSE;
    // Removed after the base class has run, since that can set it.
    cs.dwExStyle &= ~WS_EX_CLIENTEDGE;
    cs.lpszClass = CLASS_NAME;
    return TRUE;
}

int CHLEFrame::OnCreate(LPCREATESTRUCT pCreate) {
    // The base class creates the client area, and with it the view, through OnCreateClient. The
    // bars below rely on GetView, so they must come after it.
    if (CTearOffFrameWnd::OnCreate(pCreate) == -1)
        return -1;
    // Docking has to be enabled in the frame before CreateToolBar docks the first bar.
    EnableDocking(CBRS_ALIGN_ANY);
    if (!OnCreateControlBars())
        return -1;
    GetFormatBar()->SendMessage(HLE_PRINTERCHANGED);
    GetView()->SendMessage(HLE_PRINTERCHANGED);
    return 0;
}

BOOL CHLEFrame::OnCreateClient(LPCREATESTRUCT, CCreateContext* pContext) {
    if (!m_hAccelTable)
        AddAccelTable(IDR_EDITOR_ACCELERATORS);
    // A copy, so that the caller's context keeps its own view class.
    CCreateContext context = pContext ? *pContext : CCreateContext();
    if (!context.m_pNewViewClass)
        context.m_pNewViewClass = RUNTIME_CLASS(CHLEView);
    // The class in the context may be another one; a view that isn't a CHLEView makes the creation
    // fail.
    auto* pView = DYNAMIC_DOWNCAST(CHLEView, CreateView(&context));
    if (!pView)
        return FALSE;
    // Set before WM_INITIALUPDATE, so that GetView already works while the view handles it.
    m_hView = pView->m_hWnd;
    SetActiveView(pView);
    pView->SendMessage(WM_INITIALUPDATE);
    return TRUE;
}

// Stops at the first bar that fails, and OnCreate then gives up the whole frame. Status bar and
// rulers are created without WS_VISIBLE and stay hidden until they are asked for.
BOOL CHLEFrame::OnCreateControlBars() {
    for (const ToolBar which : {FORMAT_BAR, FORM_DRAWING_BAR, FORM_ARRANGE_BAR, MARK_TEXT_BAR})
        if (!CreateToolBar(which))
            return FALSE;

    constexpr UINT panes[] = {ID_SEPARATOR, ID_TEC_INDICATOR_LANGUAGE, ID_TEC_INDICATOR_LINECOL,
                              ID_TEC_INDICATOR_OVR};
    if (!m_wndStatusBar.Create(this, WS_CHILD | CBRS_BOTTOM, IDW_TEC_STATUSBAR))
        return FALSE;
    m_wndStatusBar.SetWindowText(_T("Editor Status Bar"));
    m_wndStatusBar.SetIndicators(panes, std::size(panes));
    SetMessageText(AFX_IDS_IDLEMESSAGE);

    const auto createRuler = [&](CHLERulerBar& ruler, DWORD dwAlignment, UINT nID, LPCTSTR pszTitle) {
        if (!ruler.Create(this, WS_CHILD | CBRS_TOOLTIPS | CBRS_FLYBY | dwAlignment, 0, nID))
            return false;
        ruler.SetWindowText(pszTitle);
        ruler.SetView(GetView());
        return true;
    };
    m_pTopRuler = std::make_unique<CHLERulerTop>();
    m_pLeftRuler = std::make_unique<CHLERulerLeft>();
    return createRuler(*m_pTopRuler, CBRS_ALIGN_TOP, IDW_TEC_TOPRULER, _T("Editor Top Ruler")) &&
           createRuler(*m_pLeftRuler, CBRS_ALIGN_LEFT, IDW_TEC_LEFTRULER, _T("Editor Left Ruler"));
}

// ---- tool bars ----

// Hidden, and docked at the top.
BOOL CHLEFrame::CreateToolBar(ToolBar which) {
    constexpr DWORD dwStyle = WS_CHILD | WS_CLIPCHILDREN | CBRS_GRIPPER | CBRS_TOP | CBRS_BORDER_3D |
                              CBRS_FLYBY | CBRS_SIZE_DYNAMIC;
    const bool bFormatBar = which == FORMAT_BAR;
    std::unique_ptr<CEditorToolBar> pNew(bFormatBar ? new CHLEFormatBar : new CEditorToolBar);
    if (!pNew->CreateEx(this, TBSTYLE_FLAT, dwStyle, CRect(), TOOL_BARS[which].nID))
        return FALSE;
    // Stored before the calls below, because LoadButtons and GetFormatBar look the bar up in
    // m_toolBars.
    CEditorToolBar& bar = *(m_toolBars[which] = std::move(pNew));
    // The owner receives MSG_ON_DESTROY_BAR, which OnDestroyBar handles.
    bar.SetOwner(this);
    if (bFormatBar)
        GetFormatBar()->SetView(GetView());
    SetBarTitle(bar, TOOL_BARS[which].nTitleID);
    LoadButtons(which);
    // The format bar docks only at the top or bottom, the others at any side.
    bar.EnableDocking(bFormatBar ? CBRS_ORIENT_HORZ : CBRS_ALIGN_ANY);
    DockControlBar(&bar, AFX_IDW_DOCKBAR_TOP);
    return TRUE;
}

// Does nothing for a bar that hasn't been created, so callers can go through all the slots.
void CHLEFrame::LoadButtons(ToolBar which) {
    CEditorToolBar* pBar = m_toolBars[which].get();
    if (!pBar || !pBar->m_hWnd)
        return;
    UINT nPictures = TOOL_BARS[which].nPictures;
    if (which == FORMAT_BAR) {
        // Remembered so that FollowTextFlow loads the buttons again only after the direction has
        // changed.
        m_nFormatBarFlow = GetFormatBar()->GetTextFlow();
        if (m_nFormatBarFlow == LLE_DIRECTION_DOWNWARDS)
            nPictures = IDB_FORMATBAR_DOWNWARDS;
        else if (m_nFormatBarFlow == LLE_DIRECTION_UPWARDS)
            nPictures = IDB_FORMATBAR_UPWARDS;
    }
    pBar->SetLargeButtons(m_toolBarStyle.bLargeButtons);
    pBar->LoadToolBar(AfxGetResourceHandle(), TOOL_BARS[which].nID, nPictures, nPictures + 1);
    pBar->SetBarStyle((pBar->GetBarStyle() & ~CBRS_TOOLTIPS) |
                      (m_toolBarStyle.bToolTips ? CBRS_TOOLTIPS : 0));
    if (which == FORMAT_BAR)
        GetFormatBar()->PlaceCombos();
    // During creation the bar isn't docked yet, and there is no layout to renew.
    if (pBar->m_pDockBar)
        pBar->GetDockingFrame()->RecalcLayout();
    pBar->PostMessage(WM_IDLEUPDATECMDUI, TRUE); // new buttons have no state yet
}

// The style may be m_toolBarStyle itself: OnSysColorChange passes it to have all pictures loaded
// anew. The module state makes the resources come from this module, also when the call comes from
// outside.
BOOL CHLEFrame::SetToolBarStyle(const HLEToolBarStyle* pStyle) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    m_toolBarStyle = *pStyle;
    for (int which = 0; which < TOOL_BAR_COUNT; ++which)
        LoadButtons(ToolBar(which));
    return TRUE;
}

void CHLEFrame::OnSysColorChange() {
    CTearOffFrameWnd::OnSysColorChange();
    SetToolBarStyle(&m_toolBarStyle);
}

void CHLEFrame::FollowTextFlow() {
    if (GetFormatBar() && GetFormatBar()->GetTextFlow() != m_nFormatBarFlow)
        LoadButtons(FORMAT_BAR);
}

std::vector<CControlBar*> CHLEFrame::GetPermanentToolBars() const {
    std::vector<CControlBar*> bars;
    // Relies on the order of ToolBar: the bars before FORM_TAB_ORDER_BAR are those that
    // OnCreateControlBars makes.
    for (int which = 0; which < FORM_TAB_ORDER_BAR; ++which)
        if (m_toolBars[which])
            bars.push_back(m_toolBars[which].get());
    return bars;
}

BOOL CHLEFrame::IsToolBarVisible(ToolBar which) const {
    return m_toolBars[which] && m_toolBars[which]->m_hWnd && m_toolBars[which]->IsVisible();
}

void CHLEFrame::ShowToolBar(ToolBar which, BOOL bShow) {
    // Hiding a bar that was never made ends here too, as it counts as not visible. So a bar is
    // created below only when it is to be shown.
    if (!m_hWnd || bool(bShow) == bool(IsToolBarVisible(which)))
        return;
    if (!m_toolBars[which]) {
        // The one notified may destroy this frame during the call. Without the guard, the lines
        // below would then touch members of a dead object.
        const CLifeGuard guard(this);
        if (!CreateToolBar(which))
            return;
        HLENotify(m_hView, HLENotifyWindowShown, m_toolBars[which]->m_hWnd);
        if (!guard.IsAlive())
            return;
    }
    CEditorToolBar* pBar = m_toolBars[which].get();
    if (bShow && (which == FORM_TAB_ORDER_BAR || which == LAYOUT_REORDER_BAR))
        DockControlBar(pBar, AFX_IDW_DOCKBAR_TOP); // in a row of its own, next to the page
    ShowControlBar(pBar, bShow, FALSE);
}

LRESULT CHLEFrame::OnShowBarMessage(WPARAM bShow, LPARAM) {
    // Three registered messages share this handler, and only the current message tells which bar
    // is meant.
    const UINT nMessage = GetCurrentMessage()->message;
    if (nMessage == MSG_SHOW_LAYOUTREORDERBAR)
        ShowLayoutReorderBar(bShow != 0);
    else if (nMessage == MSG_SHOW_FORMTABORDERBAR)
        ShowFormTabOrderBar(bShow != 0);
    else
        ShowZoneValidationBar(bShow != 0);
    return 0;
}

// The pointer is only compared, never followed. Just the bars made on demand are reported, to
// match the notification that ShowToolBar sends when it creates one.
LRESULT CHLEFrame::OnDestroyBar(WPARAM pBar, LPARAM) {
    for (int which = FORM_TAB_ORDER_BAR; which < TOOL_BAR_COUNT; ++which)
        if (m_toolBars[which] && WPARAM(m_toolBars[which].get()) == pBar)
            HLENotify(m_hView, HLENotifyWindowHidden, m_toolBars[which]->m_hWnd);
    return 0;
}

void CHLEFrame::OnUpdateToggleBar(CCmdUI* pCmdUI) {
    const CHLEView* pView = GetView();
    // The format bar can't be switched while the view tracks an overlay. Without a view, and for
    // the other bars, the command stays enabled.
    pCmdUI->Enable(pCmdUI->m_nID != ID_TEC_TOGGLE_FORMATBAR || !pView || !pView->IsOverlayTracking());
    OnUpdateControlBarMenu(pCmdUI);
}

// ---- status bar and rulers ----

BOOL CHLEFrame::IsStatusBarVisible() const { return m_wndStatusBar.m_hWnd && m_wndStatusBar.IsVisible(); }

void CHLEFrame::ShowStatusBar(BOOL bShow) {
    // Does nothing before the status bar exists, or when it is already in the wanted state.
    if (m_wndStatusBar.m_hWnd && bool(bShow) != bool(IsStatusBarVisible()))
        ShowControlBar(&m_wndStatusBar, bShow, FALSE);
}

void CHLEFrame::ShowRulers(BOOL bShow) {
    // The wish is kept even when no ruler can be shown now, and the menu's check mark follows it,
    // not what is visible.
    m_bRulersOn = bShow;
    CHLEView* pView = GetView();
    if (!pView || !m_pLeftRuler || !m_pLeftRuler->m_hWnd)
        return;
    const bool bWanted = bShow && !pView->GetLLEDocument().IsPageDestroyed();
    // Plain text has no rulers, HLE_VIEW_FACSIVIEW has both, and other formats have the top one
    // alone. A destroyed page hides both.
    const bool bTop = bWanted && pView->GetViewFormat() != HLE_VIEW_PLAINTEXT;
    const bool bLeft = bWanted && pView->GetViewFormat() == HLE_VIEW_FACSIVIEW;
    // Without a change the frame is spared a new layout.
    if (bTop == bool(m_pTopRuler->IsVisible()) && bLeft == bool(m_pLeftRuler->IsVisible()))
        return;
    // Both changes are only noted here, so that the one RecalcLayout below carries them out
    // together.
    m_pTopRuler->DelayShow(bTop);
    m_pLeftRuler->DelayShow(bLeft);
    RecalcLayout();
    UpdateRulers(); // the view has moved after them
}

void CHLEFrame::UpdateRulers() {
    // The left ruler is made after the top one, so if it is there, both are.
    if (!m_pLeftRuler)
        return;
    m_pTopRuler->UpdateLayout();
    m_pLeftRuler->UpdateLayout();
}

void CHLEFrame::OnToggleRulers() { ShowRulers(!m_bRulersOn); }

void CHLEFrame::OnUpdateToggleRulers(CCmdUI* pCmdUI) {
    // In plain text the command is disabled, but its check mark still shows the wish.
    pCmdUI->Enable(GetView() && GetView()->GetViewFormat() != HLE_VIEW_PLAINTEXT);
    pCmdUI->SetCheck(m_bRulersOn ? 1 : 0);
}

LRESULT CHLEFrame::OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam) {
    // Idle time is where changes in the view are caught up with, so nothing has to report each of
    // them. Both calls come before the base class updates the bars.
    UpdateRulers();
    FollowTextFlow();
    return CTearOffFrameWnd::OnIdleUpdateCmdUI(wParam, lParam);
}

// ---- texts and keys ----

LRESULT CHLEFrame::OnSetMessageString(WPARAM nID, LPARAM pszText) {
    const CWinThread* pThread = AfxGetThread();
    // When the editor is part of another program's window, that main window gets the text too. The
    // comparison with `this` keeps the frame from sending the message to itself without end.
    if (pThread && pThread->m_pMainWnd && pThread->m_pMainWnd != this)
        pThread->m_pMainWnd->SendMessage(WM_SETMESSAGESTRING, nID, pszText);
    return CTearOffFrameWnd::OnSetMessageString(nID, pszText);
}

// "Undo Typing\tCtrl+Z", as the view labels the command; empty for other commands and without a step.
CString CHLEFrame::GetUndoLabel(UINT nID) const {
    CHLEView* pView = GetView();
    if (!pView || (nID != ID_TEC_UNDO && nID != ID_TEC_REDO))
        return {};
    const LLEDocument& document = pView->GetLLEDocument();
    CTextRecorder recorder;
    recorder.m_nID = nID;
    // Without a step to undo or redo the view isn't asked, and the label stays empty. Otherwise
    // its update handler sets the text, which the recorder keeps.
    if ((nID == ID_TEC_UNDO ? document.GetUndoLevels() : document.GetRedoLevels()) > 0)
        recorder.DoUpdate(pView, FALSE);
    return recorder.m_text;
}

// Undo and redo take their tip from the view, other commands from their string resource. A
// resource has up to three fields divided by line breaks: the status text, the tip and the key.
// For "Undo Typing\tCtrl+Z" the result is "Undo Typing (Ctrl+Z)", or "Undo Typing" when shortcut
// keys are switched off.
BOOL CHLEFrame::OnToolTipText(UINT, NMHDR* pHeader, LRESULT* pResult) {
    const UINT nID = ground::toolCommand(pHeader);
    CString tip, key;
    if (const CString label = GetUndoLabel(nID); !label.IsEmpty()) {
        tip = GetField(label, 0, u'\t');
        if (const CString keys = GetField(label, 1, u'\t'); !keys.IsEmpty())
            key = u"(" + keys + u")";
    } else if (CString all; nID && all.LoadString(nID)) {
        // Without a second field, the first one has to serve as the tip.
        tip = GetField(all, GetField(all, 1, u'\n').IsEmpty() ? 0 : 1, u'\n');
        key = GetField(all, 2, u'\n');
    }
    // A tip leaves out the marks of a menu text: the dots and what follows them, and the & before
    // a letter.
    if (const int nDots = tip.Find(_T("...")); nDots >= 0)
        tip = tip.Left(nDots);
    tip.Remove(u'&');
    if (m_toolBarStyle.bShortcutKeys && !key.IsEmpty())
        tip += u" " + key;
    if (!tip.IsEmpty())
        ShowToolTip(pHeader, tip, pResult);
    // Also for an empty tip, so that no other handler is tried.
    return TRUE;
}

void CHLEFrame::ShowToolTip(NMHDR* pHeader, const CString& text, LRESULT* pResult) {
    // The tip window is then raised above the others, without being moved or activated.
    ground::answerToolText(pHeader, text);
    *pResult = 0;
    ::SetWindowPos(pHeader->hwndFrom, HWND_TOP, 0, 0, 0, 0,
                   SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_NOOWNERZORDER);
}

// Adds the keys of a resource to those already in use. If the resource can't be loaded, the
// present table stays as it is.
BOOL CHLEFrame::AddAccelTable(UINT nResourceID) {
    const HACCEL hLoaded = ::LoadAccelerators(AfxGetResourceHandle(), MAKEINTRESOURCE(int(nResourceID)));
    if (!hLoaded)
        return FALSE;
    std::vector<ACCEL> keys = m_hAccelTable ? GetKeys(m_hAccelTable) : std::vector<ACCEL>();
    std::ranges::copy(GetKeys(hLoaded), std::back_inserter(keys));
    ::DestroyAcceleratorTable(hLoaded);
    const HACCEL hMerged = ::CreateAcceleratorTable(keys.data(), int(keys.size()));
    if (!hMerged)
        AfxThrowResourceException();
    // The former table is given up only after the merged one exists; if the creation fails, the
    // exception leaves the former one in use.
    if (const HACCEL hFormer = std::exchange(m_hAccelTable, hMerged))
        ::DestroyAcceleratorTable(hFormer);
    return TRUE;
}

void CHLEFrame::SetBarTitle(CControlBar& bar, UINT nTitleID) {
    CString all;
    all.LoadString(nTitleID);
    const CString title = GetField(all, all.Find(u'\n') < 0 ? 0 : 1, u'\n'); // of a command, its tip
    bar.SetWindowText(title);
    // A floating bar sits in a small frame of its own, and the caption the user sees belongs to
    // that frame.
    if (bar.IsFloating())
        bar.GetParentFrame()->SetWindowText(title);
}

void CHLEFrame::OnUILangChanged() {
    LoadButtons(FORMAT_BAR);
    // The old table has to go first, since AddAccelTable would add the new language's keys to it.
    if (m_hAccelTable)
        ::DestroyAcceleratorTable(std::exchange(m_hAccelTable, nullptr));
    AddAccelTable(IDR_EDITOR_ACCELERATORS);
    for (int which = 0; which < TOOL_BAR_COUNT; ++which)
        if (m_toolBars[which])
            SetBarTitle(*m_toolBars[which], TOOL_BARS[which].nTitleID);
    SetMessageText(AFX_IDS_IDLEMESSAGE);
    if (CHLEView* pView = GetView()) {
        pView->LoadEngineStrings();
        pView->Invalidate(FALSE); // plain text shows a word in place of each picture
    }
}

// Context menus are put together at run time, and updating their items may change texts.
void CHLEFrame::OnInitMenuPopup(CMenu* pMenu, UINT nIndex, BOOL bSystemMenu) {
    // The base class updates the items first, so the mnemonics are made distinct in the texts that
    // will be shown.
    CTearOffFrameWnd::OnInitMenuPopup(pMenu, nIndex, bSystemMenu);
    ground::makeMnemonicsDistinct(pMenu->m_hMenu);
}
