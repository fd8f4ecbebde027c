// The view's commands, when each can be used, the context menu that offers them, and help.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/ResourceIds.h"
#include "frame/control/ControlCommands.h"
#include "frame/control/HostCall.h"
#include "frame/pages/DocumentPages.h"
#include "frame/pages/PageTransfer.h"
#include "platform/mfc/App.h"
#include "toolkit/host/WorkflowHandler.h"
#include "toolkit/support/NotifyHandler.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

constexpr LRESULT helpContext = 485;
constexpr int helpTopic = 1300;

// From ID_TVC_UNSELECTALL to ID_TVC_PASTE.
PageCommand CommandOf(UINT nID) { return PageCommand(nID - ID_TVC_UNSELECTALL); }

// As the log has it.
const char* NameOf(UINT nID) {
    switch (nID) {
    case ID_TVC_SELECTALL:
        return GetPageCommandName(PageCommand::SelectAll);
    case ID_TVC_CLEAR:
        return GetPageCommandName(PageCommand::Clear);
    case ID_TVC_GOTOPAGE:
        return "GotoPage";
    case ID_TVC_UNDO:
        return "Undo";
    case ID_TVC_REDO:
        return "Redo";
    default:
        // The page commands must stand in the same order as their ids: ID_TVC_UNSELECTALL gives
        // command 0, the id after it 1. Ids that do not belong to that run need a case of their
        // own above.
        return GetPageCommandName(CommandOf(nID));
    }
}

} // namespace

// ---- what can be used now ---------------------------------------------------------------------------------

bool CThumbnailView::IsEnableMenuItem(PageCommand command) {
    // The tests run from left to right, so the selection is asked only when there are pages and no
    // workflow is running.
    const bool bEnable = PagesOf(m_pQvIDocument) && !IsWFRunning() && Selection().IsEnabled(command);
    TRACE_MESSAGE(Detail, "ThumbnailView.IsEnableMenuItem: <bEnable = ", bEnable, ">");
    return bEnable;
}

// Named after its first use: this is the rule of Clear.
bool CThumbnailView::IsEnableSelectAll() {
    const bool bEnable = GetWFActState() != RUN_STOPPED && IsEnableMenuItem(PageCommand::Clear);
    TRACE_MESSAGE(Detail, "ThumbnailView.IsEnableSelectAll: <bEnable = ", bEnable, ">");
    return bEnable;
}

bool CThumbnailView::IsEnableGotoPage() {
    // With a single page there is nowhere else to go.
    return CountPages(m_pQvIDocument) > 1 && !IsWFRunning() && !IsProofing();
}

bool CThumbnailView::IsEnableUndo() {
    // Stays FALSE without an undo manager, while a workflow runs, or if CanUndo fails without
    // writing an answer. IsEnableRedo works the same way.
    BOOL can = FALSE;
    if (const auto manager = UndoOf(m_pQvIDocument); manager && !IsWFRunning())
        manager->CanUndo(&can, 0);
    return can;
}

bool CThumbnailView::IsEnableRedo() {
    BOOL can = FALSE;
    if (const auto manager = UndoOf(m_pQvIDocument); manager && !IsWFRunning())
        manager->CanRedo(&can, 0);
    return can;
}

void CThumbnailView::OnUpdateCommand(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnUpdate", NameOf(pCmdUI->m_nID), ".");
    switch (pCmdUI->m_nID) {
    case ID_TVC_SELECTALL:
        return pCmdUI->Enable(IsEnableMenuItem(PageCommand::SelectAll));
    case ID_TVC_CLEAR:
        return pCmdUI->Enable(IsEnableSelectAll());
    case ID_TVC_GOTOPAGE:
        return pCmdUI->Enable(IsEnableGotoPage());
    case ID_TVC_UNDO:
        return pCmdUI->Enable(IsEnableUndo());
    case ID_TVC_REDO:
        return pCmdUI->Enable(IsEnableRedo());
    default:
        // The message map sends every id from ID_TVC_SELECTALL to ID_TVC_REDO here, so an id added
        // between them must either join the run that CommandOf converts or get a case above.
        pCmdUI->Enable(IsEnableMenuItem(CommandOf(pCmdUI->m_nID)));
    }
}

// ---- selecting --------------------------------------------------------------------------------------------

void CThumbnailView::OnSelectAll() {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnSelectAll.");
    CComPtr<IPages> pages;
    // Nothing is repainted here: the document changes the selection and the view follows its
    // events. If the pages cannot be had, the command does nothing.
    if (SUCCEEDED(CallHost(m_pIHDocument, &IHDocument::GetPages, &pages)))
        pages->SelectAll();
}

// For a menu command MFC first asks OnUpdateCommand and drops the command if it is disabled, so
// the check is not repeated here.
void CThumbnailView::OnPageCommand(UINT nID) { Selection().Run(CommandOf(nID)); }

// ---- editing ----------------------------------------------------------------------------------------------

void CThumbnailView::OnEditClear() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ThumbnailView.OnEditClear.");
    ClearSelectedPages();
}

void CThumbnailView::OnCopy() {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnCopy.");
    DoCopyOrCut(RUN_SELECTED, TRUE);
}

void CThumbnailView::OnPaste() {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnPaste.");
    // DoPaste takes an index, not a number: viewing page 3 gives 2, and 0 for no viewing page
    // gives -1.
    if (m_pQvIDocument)
        DoPaste(GetViewingPageNum_imp() - 1);
}

void CThumbnailView::OnUndo() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ThumbnailView.OnUndo.");
    // The workflow is tested again because one may have started since the command was last
    // enabled.
    if (const auto manager = UndoOf(m_pQvIDocument); manager && !IsWFRunning())
        manager->Undo();
}

void CThumbnailView::OnRedo() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ThumbnailView.OnRedo.");
    if (const auto manager = UndoOf(m_pQvIDocument); manager && !IsWFRunning())
        manager->Redo();
}

// ---- menu and help ----------------------------------------------------------------------------------------

void CThumbnailView::OnContextMenu(CWnd*, CPoint point) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ThumbnailView.OnContextMenu.");
    // A held left button may still become a drag or a delayed selection, which a menu would
    // interrupt.
    if (GetViewingPageNum_imp() <= 0 || m_bLButtonDown || IsProofing() || IsWFRunning())
        return;
    if (point == CPoint(-1, -1)) { // from the keyboard
        // The menu needs screen coordinates: with the client area's corner at 300, 200 it opens at
        // 310, 210.
        point = CPoint(10, 10);
        ClientToScreen(&point);
    }
    CMenu menu;
    if (!menu.LoadMenu(IDR_TVC_CONTEXTMENU))
        return;
    CMenu* const pPopup = menu.GetSubMenu(0);
    // MFC updates menu items by itself only for frame windows, and this menu belongs to a child
    // window, so it is done by hand before the popup shows.
    UpdateMenu(this, pPopup);
    pPopup->TrackPopupMenu(TPM_LEFTALIGN | TPM_RIGHTBUTTON, point.x, point.y, this);
}

void CThumbnailView::OnMenuSelect(UINT nItemID, UINT nFlags, HMENU) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    CString text, status;
    if (!(nFlags & MF_POPUP)) // there it is a position
        text.LoadString(nItemID);
    // A command's string may hold a status text and a tip, parted by a line feed; "Copy
    // pages\nCopy" gives "Copy pages". When the menu closes, the flags are 0xFFFF and include
    // MF_POPUP, so the text stays empty and the status line is cleared.
    AfxExtractSubString(status, text, 0);
    if (CWnd* const pParent = GetParent())
        pParent->SendMessage(WM_SETMESSAGESTRING, 0, reinterpret_cast<LPARAM>(LPCWSTR(status)));
}

LRESULT CThumbnailView::OnHelpHitTest(WPARAM, LPARAM) { return helpContext; }

BOOL CThumbnailView::OnHelpInfo(HELPINFO*) {
    // GetKeyState is negative while a key is down, so help opens for F1 without Shift. A help
    // request that comes any other way opens nothing, yet TRUE still marks it as handled.
    if (GetKeyState(VK_F1) < 0 && GetKeyState(VK_SHIFT) >= 0)
        CNotifyHandler::GetInstance().Notify(NOTIFY_HELP, HELPCODE_THUMBNAILS, m_hWnd, HH_HELP_CONTEXT,
                                             helpTopic);
    return TRUE;
}
