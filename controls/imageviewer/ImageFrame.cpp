// Life, visibility of the tool bars, and what is remembered about them.
#include "controls/imageviewer/ImageFrame.h"

#include "controls/imageviewer/ImageView.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// Bar k has the id FIRST_BAR + k and serves the group ID_IVC_GRP_FIRST + k, so either id follows
// from the other: group index 2 belongs to bar 0xE882. The bar ids are also what the profile
// stores; with another FIRST_BAR, lists saved earlier would no longer find their bars.
constexpr UINT FIRST_BAR = 0xE880, LAST_BAR = FIRST_BAR + IMAGE_GROUP_COUNT - 1;

constexpr LPCWSTR settings = _T("Lumeric.IVC"), barState = _T("Lumeric.IVC\\ToolBars");
constexpr LPCWSTR visibleBars = _T("UserVisible");

} // namespace

IMPLEMENT_DYNCREATE(CImageFrame, CTearOffFrameWnd)

BEGIN_MESSAGE_MAP(CImageFrame, CTearOffFrameWnd)
ON_WM_INITMENUPOPUP()
ON_WM_CREATE()
ON_WM_KILLFOCUS()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_SHOWWINDOW()
ON_MESSAGE(WM_SETMESSAGESTRING, &CImageFrame::OnSetMessageString)
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CImageFrame::OnIdleUpdateCmdUI)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXTW, 0, 0xFFFF, &CImageFrame::OnToolTipText)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXTA, 0, 0xFFFF, &CImageFrame::OnToolTipText)
ON_COMMAND_EX_RANGE(FIRST_BAR, LAST_BAR, &CImageFrame::OnBarCheck)
ON_UPDATE_COMMAND_UI_RANGE(FIRST_BAR, LAST_BAR, &CImageFrame::OnUpdateControlBarMenu)
ON_WM_DESTROY()
ON_COMMAND_EX_RANGE(ID_IVC_GRP_FIRST, ID_IVC_GRP_LAST, &CImageFrame::OnBar)
ON_UPDATE_COMMAND_UI_RANGE(ID_IVC_GRP_FIRST, ID_IVC_GRP_LAST, &CImageFrame::OnUpdateBar)
ON_WM_INITMENU()
END_MESSAGE_MAP()

// Whoever sends the message, resources and settings are those of this library.
LRESULT CImageFrame::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    // Must come before the dispatch below: OnCmdMsg is called from within it and asks m_menuChoice
    // whether a state is wanted for a menu or for a tool bar.
    m_menuChoice.Watch(nMessage, wParam, lParam);
    return CTearOffFrameWnd::WindowProc(nMessage, wParam, lParam);
}

// ---- life -------------------------------------------------------------------------------------------------

CImageFrame::CImageFrame() {
    TRACE_SCOPE("CImageFrame.CImageFrame");
    for (UINT k = 0; k < m_aBars.size(); ++k)
        m_aBars[k].m_nGroupID = ID_IVC_GRP_FIRST + k;
    // Only commands with a picture get an entry. MakeTree admits a command to the tool bars by
    // this map, and SetBar relies on finding its picture here.
    for (const auto commands : {GetImageCommands(), GetHiddenImageCommands()})
        for (const CImageCommand& command : commands)
            if (command.nImage)
                m_mapButtons[command.nID] = {command.nImage, CString()};
}

CImageFrame::~CImageFrame() { TRACE_MESSAGE(Info, "CImageFrame.~CImageFrame Return ", 0); }

int CImageFrame::OnCreate(LPCREATESTRUCT pCreate) {
    TRACE_MESSAGE(Detail, "ImageFrame.OnCreate.");
    if (CTearOffFrameWnd::OnCreate(pCreate) == -1)
        return -1;
    // The bars are built as if they were enabled, and the host's choice is applied at the end. Had
    // FALSE stayed in the member, the later EnableToolbar(FALSE) would see no change and return
    // without hiding anything.
    const BOOL enabled = std::exchange(m_bToolbarEnabled, TRUE);

    constexpr DWORD common = WS_CHILD | WS_VISIBLE | CBRS_GRIPPER | CBRS_FLYBY | CBRS_TOOLTIPS;
    for (UINT k = 0; k < m_aBars.size(); ++k) {
        // The first bar, which holds the top level of the command tree, stands at the left; those
        // of the groups start at the top.
        const DWORD side = k == 0 ? CBRS_ALIGN_LEFT | CBRS_BORDER_RIGHT : CBRS_ALIGN_TOP | CBRS_BORDER_BOTTOM;
        if (!m_aBars[k].CreateEx(this, TBSTYLE_FLAT, common | side, CRect(0, 0, 0, 0), FIRST_BAR + k))
            return -1;
    }
    for (CIVCToolBar& bar : m_aBars)
        bar.EnableDocking(CBRS_ALIGN_ANY);
    EnableDocking(CBRS_ALIGN_ANY);
    // CFrameWnd::EnableDocking puts MFC's own frame class into this member, so the assignment has
    // to follow that call.
    m_pFloatingFrameClass = RUNTIME_CLASS(CIVCMiniDockFrameWnd);
    // With 0 as the dock bar, MFC takes the side from the alignment in the bar's style.
    for (CIVCToolBar& bar : m_aBars)
        DockControlBar(&bar, 0u);
    // Filled before the saved state is loaded, because SetBars shows and hides bars itself and
    // would alter what LoadBarState has restored.
    RebuildBars();

    LoadHiddenBars();
    LoadBarState(barState);
    EnableToolbar(enabled); // set before the bars existed
    // If the frame is already visible, the bars remembered by LoadHiddenBars appear now; otherwise
    // they wait for OnShowWindow.
    UpdateFloatingBars(GetStyle() & WS_VISIBLE);
    return 0;
}

// Runs inside the base class's OnCreate, before there are bars. The view gets the id of the first
// pane because the frame's layout gives that window the space the bars leave. FALSE makes the
// creation of the frame fail.
BOOL CImageFrame::OnCreateClient(LPCREATESTRUCT, CCreateContext*) {
    TRACE_MESSAGE(Detail, "ImageFrame.OnCreateClient.");
    CCreateContext context;
    context.m_pNewViewClass = RUNTIME_CLASS(CImageView);
    auto* view = static_cast<CImageView*>(CreateView(&context, AFX_IDW_PANE_FIRST));
    if (view)
        SetActiveView(view);
    return view != nullptr;
}

// Null while there is no active view, so callers test the result.
CImageView* CImageFrame::GetImageView() const { return DYNAMIC_DOWNCAST(CImageView, GetActiveView()); }

void CImageFrame::OnDestroy() {
    TRACE_MESSAGE(Detail, "ImageFrame.OnDestroy.");
    SaveBars();
    CTearOffFrameWnd::OnDestroy();
}

// Runs once, at the end, while all bars still have windows. Floating bars are owned by the host's window and
// are destroyed before the frame when the host closes; then the first of them calls this.
void CImageFrame::SaveBars() {
    // Set at the first call even if nothing is saved below. OnDestroy calls again after a floating
    // bar has done so, and by then the bars' state would no longer be the user's.
    if (std::exchange(m_bSaved, true))
        return;
    // Hiding a visible frame leads through OnShowWindow to CollectHiddenBars. If the frame is
    // hidden already, no message comes and the list from that earlier hiding is the one saved.
    ShowWindow(SW_HIDE); // collects the floating bars
    if (!std::all_of(m_aBars.begin(), m_aBars.end(), [](const CIVCToolBar& bar) { return bar.m_hWnd; }))
        return;
    SaveHiddenBars();
    // While tool bars are off, the profile already has the state that EnableToolbar wrote before
    // it hid them.
    if (m_bToolbarEnabled)
        SaveBarState(barState);
}

void CImageFrame::OnKillFocus(CWnd* pNewWnd) {
    TRACE_MESSAGE(Detail, "ImageFrame.OnKillFocus.");
    CTearOffFrameWnd::OnKillFocus(pNewWnd);
    ::DestroyCaret();
}

BOOL CImageFrame::OnEraseBkgnd(CDC*) { return TRUE; } // view and bars cover it

void CImageFrame::RecalcLayout(BOOL bNotify) {
    if (m_bRebuilding) // once, at the end
        return;
    TRACE_MESSAGE(Detail, "ImageFrame.RecalcLayout: <bNotify = ", bNotify, ">");
    CTearOffFrameWnd::RecalcLayout(bNotify);
    // OnEraseBkgnd paints nothing, so after bars have moved, everything is drawn anew, and at
    // once.
    Invalidate();
    UpdateWindow();
}

// ---- floating bars are hidden and shown with the frame ----------------------------------------------------

void CImageFrame::OnShowWindow(BOOL bShow, UINT nStatus) {
    TRACE_MESSAGE(Detail, "ImageFrame.OnShowWindow: <bShow = ", bShow, "> <nStatus = ", nStatus, ">");
    UpdateFloatingBars(bShow);
    CTearOffFrameWnd::OnShowWindow(bShow, nStatus);
}

// They stay hidden while the host has turned tool bars off.
void CImageFrame::UpdateFloatingBars(BOOL bFrameVisible) {
    if (m_bToolbarEnabled)
        bFrameVisible ? ShowHiddenBars() : CollectHiddenBars();
}

void CImageFrame::CollectHiddenBars() {
    TRACE_MESSAGE(Detail, "ImageFrame.CollectHiddenBars.");
    // A floating bar sits in a window of its own and would stay on the screen without the frame.
    // Docked bars are children and vanish with it, so they are neither listed nor hidden.
    for (CIVCToolBar& bar : m_aBars)
        if (bar.m_hWnd && bar.IsFloating() && bar.IsVisible()) {
            const UINT id = UINT(bar.GetDlgCtrlID());
            // The id may be there already, for example from LoadHiddenBars, which fills the list
            // before OnCreate collects.
            if (std::ranges::find(m_arrHiddenBars, id) == m_arrHiddenBars.end())
                m_arrHiddenBars.push_back(id);
            ShowControlBar(&bar, FALSE, FALSE);
        }
}

void CImageFrame::ShowHiddenBars() {
    TRACE_MESSAGE(Detail, "ImageFrame.ShowHiddenBars.");
    // The list is emptied before the first bar is shown, so ids collected from then on start a new
    // one. An id without a bar, as an old profile may hold, is dropped.
    for (const UINT id : std::exchange(m_arrHiddenBars, {})) {
        CControlBar* bar = GetControlBar(id);
        if (auto* toolBar = DYNAMIC_DOWNCAST(CIVCToolBar, bar))
            toolBar->ShowBar(TRUE);
        else if (bar)
            ShowControlBar(bar, TRUE, FALSE);
    }
}

void CImageFrame::LoadHiddenBars() {
    BYTE* data = nullptr;
    UINT size = 0;
    if (!AfxGetApp() || !AfxGetApp()->GetProfileBinary(settings, visibleBars, &data, &size))
        return;
    // GetProfileBinary allocates the block with new[] and leaves it to the caller to free.
    const std::unique_ptr<BYTE[]> owner(data);
    ground::ByteReader reader(std::as_bytes(std::span(data, size)));
    // Four bytes make one id, as SaveHiddenBars writes them: 12 bytes give three. An incomplete
    // rest is ignored, and so is an id of 0.
    for (UINT count = size / 4; count-- > 0;)
        if (const auto id = reader.number<uint32_t>())
            m_arrHiddenBars.push_back(id);
}

void CImageFrame::SaveHiddenBars() {
    if (!AfxGetApp())
        return;
    ground::ByteWriter writer;
    for (const UINT id : m_arrHiddenBars)
        writer.number(uint32_t(id));
    // An empty list is written as well, so that it replaces the ids of an earlier session.
    AfxGetApp()->WriteProfileBinary(settings, visibleBars, reinterpret_cast<BYTE*>(writer.bytes.data()),
                                    UINT(writer.bytes.size()));
}

// ---- showing and hiding bars ------------------------------------------------------------------------------

void CImageFrame::EnableToolbar(BOOL bEnable) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageFrame.EnableToolbar: <bEnable = ", bEnable, ">");
    // Before the window exists the wish is only noted; OnCreate carries it out.
    if (std::exchange(m_bToolbarEnabled, bEnable) == bEnable || !m_hWnd)
        return;
    if (!bEnable) {
        SaveBarState(barState); // bars that the host hides are not saved as the user's choice
        for (CIVCToolBar& bar : m_aBars)
            if (bar.GetStyle() & WS_VISIBLE)
                bar.ShowBar(FALSE);
        return;
    }
    // A bar can be shown only after the one that holds it; each pass gets one level further.
    bool shown = true;
    // If bar 0 holds bar 2 and that one holds bar 1, the first pass shows 0 and 2, the second
    // shows 1, and the third finds nothing and ends the loop. The limit on passes ends it even if
    // a bar doesn't count as visible after ShowBar.
    for (size_t pass = 0; shown && pass < m_aBars.size(); ++pass) {
        shown = false;
        for (CIVCToolBar& bar : m_aBars)
            if (!bar.IsVisible() && bar.CanShowBar()) {
                bar.ShowBar(TRUE);
                shown = true;
            }
    }
    UpdateFloatingBars(GetStyle() & WS_VISIBLE);
}

// The frames around floating bars keep copies of their titles.
void CImageFrame::ReloadTexts() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    for (const CIVCToolBar& bar : m_aBars)
        if (bar.m_hWnd && bar.IsFloating())
            bar.GetParentFrame()->SetWindowText(GetCommandTitle(bar.m_nGroupID));
    if (CImageView* view = GetImageView())
        view->ReloadTexts();
}

BOOL CImageFrame::OnBar(UINT nID) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageFrame.OnBar: <nID = ", nID, ">");
    if (const int group = GetImageGroupIndex(nID); group >= 0)
        OnBarCheck(FIRST_BAR + UINT(group));
    return TRUE;
}

void CImageFrame::OnUpdateBar(CCmdUI* pCmdUI) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageFrame.OnUpdateBar.");
    if (const int group = GetImageGroupIndex(pCmdUI->m_nID); group >= 0) {
        // OnUpdateControlBarMenu finds the bar by this id. The state still reaches the right item,
        // since CCmdUI addresses items by their index.
        pCmdUI->m_nID = FIRST_BAR + UINT(group);
        OnUpdateControlBarMenu(pCmdUI);
    }
}

BOOL CImageFrame::OnBarCheck(UINT nID) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageFrame.OnBarCheck: <nID = ", nID, ">");
    auto* bar = DYNAMIC_DOWNCAST(CTearOffToolBar, GetControlBar(nID));
    // Bars of other classes are left to the base class.
    if (!bar)
        return CTearOffFrameWnd::OnBarCheck(nID);
    // An empty bar can only be hidden, never shown. HideUnusedBar depends on this when it uses the
    // toggle to hide.
    bar->ShowBar(bar->GetCount() > 0 && !bar->IsVisible());
    return TRUE;
}

void CImageFrame::OnUpdateControlBarMenu(CCmdUI* pCmdUI) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageFrame.OnUpdateControlBarMenu.");
    if (const auto* bar = DYNAMIC_DOWNCAST(CTearOffToolBar, GetControlBar(pCmdUI->m_nID))) {
        pCmdUI->SetCheck(bar->IsVisible());
        pCmdUI->Enable(bar->GetCount() > 0 && bar->CanShowBar());
    } else {
        CTearOffFrameWnd::OnUpdateControlBarMenu(pCmdUI);
    }
}

// Every menu that the frame owns ends with the list of its tool bars.
void CImageFrame::OnInitMenu(CMenu* pMenu) {
    TRACE_MESSAGE(Detail, "ImageFrame.OnInitMenu.");
    if (m_bToolbarEnabled) {
        CMenu bars;
        bars.CreatePopupMenu();
        // The items carry the group's command, not the bar's id, so a choice arrives in OnBar and
        // the check mark is set by OnUpdateBar. Bars without buttons are not offered.
        for (const CIVCToolBar& bar : m_aBars)
            if (bar.m_hWnd && bar.GetCount() > 0)
                bars.AppendMenu(MF_STRING, bar.m_nGroupID, GetCommandText(bar.m_nGroupID, 1));
        if (pMenu->GetMenuItemCount() > 0)
            pMenu->AppendMenu(MF_SEPARATOR);
        // Detach hands the popup over to pMenu, which destroys it along with itself. Otherwise the
        // destructor of bars would destroy it at the end of this block.
        pMenu->AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(bars.Detach()),
                          GetCommandText(IDS_IVC_TOOLBARS, 1));
    }
    CTearOffFrameWnd::OnInitMenu(pMenu);
}

// Context menus are put together at run time, and updating their items may change texts.
void CImageFrame::OnInitMenuPopup(CMenu* pMenu, UINT nIndex, BOOL bSystemMenu) {
    CTearOffFrameWnd::OnInitMenuPopup(pMenu, nIndex, bSystemMenu);
    // Comes after the base class, which updates the items and may thereby change the texts that
    // are compared here.
    ground::makeMnemonicsDistinct(pMenu->m_hMenu);
}
