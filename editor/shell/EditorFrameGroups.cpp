// From the host's groups and tips to buttons, and to the state of commands.
#include "editor/shell/EditorFrame.h"

#include "editor/shell/ButtonPictures.h"
#include "editor/shell/EditorView.h"
#include "frame/control/Platform.h"
#include "frame/control/ScopedValue.h"
#include "frame/customise/CommandBars.h"
#include "platform/mfc/App.h"

// Turns the host's groups and tips into buttons on the custom bars, and answers for the commands
// that those groups disable. A changed tool group leads through RefreshCustomToolbar to MakeTree,
// which picks the usable ids, and SetBars, which empties and refills all custom bars. OnCmdMsg
// later asks the stored groups whether a command is disabled, with separate groups for menus and
// bars. The style returned here is one static object shared by all editors, while each frame
// builds its bars from its own m_toolBarStyle.
HLEToolBarStyle& GetEditorToolBarStyle() {
    static HLEToolBarStyle style;
    return style;
}

void CEditorFrame::SetToolGroup(int nGroup, const CCommandItems& items) {
    if (m_toolGroups.SetGroup(UINT(nGroup), items))
        RefreshCustomToolbar();
}

void CEditorFrame::SetMenuGroup(int nGroup, const CCommandItems& items) {
    // The view goes first and may refuse; the frame's copy changes only with the view's, so the
    // two agree on what is disabled.
    if (CEditorView* pView = GetEditorView(); pView && pView->SetCustomMenuGroup(nGroup, items))
        m_menuGroups.SetGroup(UINT(nGroup), items);
}

void CEditorFrame::SetTooltips(const CCommandTips& tips) {
    m_tooltips.clear();
    // The new tips replace the old ones altogether. Ids without a button picture are left out, and
    // of two tips for one id the later wins.
    for (const CCommandTip& tip : tips)
        if (GetButtonPicture(tip.nID))
            m_tooltips[tip.nID] = tip.strText;
}

BOOL CEditorFrame::SetToolbarState(const HLEToolBarStyle* pStyle) {
    SetToolBarStyle(pStyle);
    RefreshCustomToolbar();
    // pStyle must not be null.
    GetEditorToolBarStyle() = *pStyle;
    return TRUE;
}

// ---- building the custom tool bar ----

void CEditorFrame::EnableCustomToolbarRefreshing(BOOL bEnable) {
    // Switching off lets the host change several groups without a rebuild after each one; the call
    // below then does nothing. Switching on rebuilds once with all that has changed.
    m_bRefreshCustomBars = bEnable;
    RefreshCustomToolbar();
}

void CEditorFrame::RefreshCustomToolbar() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    if (m_bRefreshCustomBars && m_hWnd)
        SetBars(MakeTree());
}

CCommandTree CEditorFrame::MakeTree() const {
    // Lets in the ids of groups, which can become drop-downs, and commands that have a picture to
    // show.
    return m_toolGroups.MakeTree(
        [this](UINT nID) { return m_toolGroups.IsGroup(nID) || GetButtonPicture(nID); });
}

void CEditorFrame::SetBars(const CCommandTree& tree) {
    CTECToolbar& main = m_customBars[0];
    const BOOL bVisible = main.IsVisible();
    // All bars are emptied before any is filled, since filling the main bar can also put buttons
    // into the bars of nested groups.
    for (CTECToolbar& bar : m_customBars)
        ResetBar(&bar);
    main.ShowBar(FALSE);
    SetBar(tree, &main);
    for (CTECToolbar& bar : m_customBars)
        HideUnusedBar(&bar);
    main.ShowBar(bVisible);
    // Posted, so the new buttons get their state after the current call is over; TRUE disables
    // buttons whose command has no handler.
    PostMessage(WM_IDLEUPDATECMDUI, TRUE);
}

void CEditorFrame::SetBar(const CCommandTree& nodes, CTECToolbar* pBar) {
    const auto barOf = [this](UINT nGroupID) -> CTearOffToolBar& {
        // Group ID_TEC_GRP_FIRST + 3 is found at m_customBars[3].
        return m_customBars[nGroupID - ID_TEC_GRP_FIRST];
    };
    FillCommandBar(*pBar, nodes, {barOf, GetButtonPicture});
}

void CEditorFrame::ResetBar(CTearOffToolBar* pBar) {
    EmptyCommandBar(*pBar);
    pBar->SetLargeButtons(m_toolBarStyle.bLargeButtons);
    // Only the tool tip bit changes; the docking and border bits stay.
    pBar->SetBarStyle((pBar->GetBarStyle() & ~CBRS_TOOLTIPS) |
                      (m_toolBarStyle.bToolTips ? CBRS_TOOLTIPS : 0));
}

void CEditorFrame::HideUnusedBar(CTearOffToolBar* pBar) {
    // For an empty, visible bar OnBarCheck comes to ShowBar(FALSE).
    if (pBar->GetCount() == 0 && pBar->IsVisible())
        OnBarCheck(UINT(pBar->GetDlgCtrlID()));
}

// ---- commands and tips ----

LRESULT CEditorFrame::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    // Must see the message before the base does, because the base calls OnCmdMsg from within, and
    // that asks m_menuChoice whether a menu is meant.
    m_menuChoice.Watch(nMessage, wParam, lParam);
    return CHLEFrame::WindowProc(nMessage, wParam, lParam);
}

// The view routes what it does not take back to its frame, so a command can come here twice.
BOOL CEditorFrame::OnCmdMsg(UINT nID, int nCode, void* pExtra, AFX_CMDHANDLERINFO* pHandlerInfo) {
    // On the second arrival the checks below have been made, so the command goes straight to the
    // base; otherwise view and frame would pass it back and forth.
    if (m_nRoutedID == nID)
        return CHLEFrame::OnCmdMsg(nID, nCode, pExtra, pHandlerInfo);
    if (nCode == CN_UPDATE_COMMAND_UI && pExtra) {
        CCmdUI& item = *static_cast<CCmdUI*>(pExtra);
        // A command can be disabled in the menu and still enabled on a bar. TRUE ends the routing,
        // so no later handler can enable the item again.
        if ((m_menuChoice.IsAboutMenu(item) ? m_menuGroups : m_toolGroups).IsDisabled(nID)) {
            item.Enable(FALSE);
            return TRUE;
        }
    } else if (nCode == CN_COMMAND && !pExtra && !pHandlerInfo && m_hView) {
        ::PostMessageW(m_hView, MSG_UPDATECMDUI, 0, 0);
    }
    // Locals are destroyed in reverse order, so the guard outlasts the scoped value, which refers
    // to a member of this frame.
    const CLifeGuard guard(this);
    const CScopedValue routing(m_nRoutedID, nID);
    return CHLEFrame::OnCmdMsg(nID, nCode, pExtra, pHandlerInfo);
}

BOOL CEditorFrame::OnToolTipText(UINT, NMHDR* pHeader, LRESULT* pResult) {
    const UINT nID = ground::toolCommand(pHeader);
    // An empty tip counts as none, and the default text is used.
    if (const auto tip = m_tooltips.find(nID); tip != m_tooltips.end() && !tip->second.IsEmpty()) {
        ShowToolTip(pHeader, tip->second, pResult);
        return TRUE;
    }
    CHLEFrame::OnToolTipText(nID, pHeader, pResult);
    if (const CWnd* pControl = GetParent()) // the host may have another text
        pControl->SendMessage(WM_NOTIFY, nID, LPARAM(pHeader));
    return TRUE;
}
