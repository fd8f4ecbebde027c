// The context menu: the editing view's own items, training, and the items that the host has arranged.
#include "editor/shell/EditorView.h"

#include "editor/proofing/training/TrainingHandler.h"
#include "editor/shell/EditorViewIds.h"

// Builds the context menu in OnTrackPopupMenu from up to three sources: the menu handed in, the
// training items, and the groups stored earlier by SetCustomMenuGroup. MakeCustomMenuTree turns
// those groups into nested popups, with texts from the commands' string resources.
constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// From the command's string, where the tool tip serves unless there is a text for menus. Empty: no command.
CString MenuTextOf(UINT nID) {
    // Parts are separated by line breaks and counted from 0. "a\nb\nc\nd" gives "d", while "a\nb"
    // has no part 3 and gives "b".
    constexpr int toolTip = 1, menuText = 3;
    CString strCommand, strText;
    strCommand.LoadString(nID);
    if (!AfxExtractSubString(strText, strCommand, menuText) || strText.IsEmpty())
        AfxExtractSubString(strText, strCommand, toolTip);
    return strText;
}

void MakeCustomMenuTree(CMenu& menu, const CCommandTree& tree) {
    for (const auto& [nID, children] : tree) {
        if (children.empty()) {
            menu.AppendMenu(nID == ID_COMMAND_SEPARATOR ? MF_SEPARATOR : MF_STRING, nID, MenuTextOf(nID));
            continue;
        }
        CMenu group;
        group.CreatePopupMenu();
        MakeCustomMenuTree(group, children);
        // Detached, because the parent menu now owns the popup. Otherwise the destructor of
        // `group` would destroy it.
        menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(group.Detach()), MenuTextOf(nID));
    }
}

} // namespace

BOOL CEditorView::SetCustomMenuGroup(int iGroup, const CCommandItems& items) {
    TRACE_MESSAGE(Info, "EditorView.SetCustomMenuGroup: <iGroup = ", iGroup, ">");
    return m_arrCustomMenu.SetGroup(UINT(iGroup), items);
}

void CEditorView::OnUpdateCustomMenu(CCmdUI* pCmdUI) {
    pCmdUI->Enable(TRUE);
    pCmdUI->SetCheck(m_bCustomMenu != FALSE);
}

BOOL CEditorView::OnTrackPopupMenu(CMenu* pMenu, UINT nFlags, int x, int y, CWnd* pWnd, LPCRECT lpRect) {
    CMenu own;
    // Training items are added only to the default menu, never to this empty one.
    if (!m_bDefaultMenu || !pMenu) {
        own.CreatePopupMenu();
        pMenu = &own;
    } else if (m_pTrainingHandler->IsTrainingEnabled(m_pQvIDocument)) {
        HLEAppendMenuResource(pMenu, IDR_TRAINING_MENU, TRUE);
    }
    if (m_bCustomMenu)
        MakeCustomMenuTree(*pMenu,
                           m_arrCustomMenu.MakeTree([](UINT nID) { return !MenuTextOf(nID).IsEmpty(); }));
    // A menu without items isn't shown, and the result is FALSE.
    return pMenu->GetMenuItemCount() > 0 && CHLEView::OnTrackPopupMenu(pMenu, nFlags, x, y, pWnd, lpRect);
}
