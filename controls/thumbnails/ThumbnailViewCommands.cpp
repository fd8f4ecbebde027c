// The view's commands, when each can be used, the context menu that offers them, and help.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/ResourceIds.h"
#include "frame/control/ControlCommands.h"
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

struct Command {
    UINT id;
    const char* name; // as the log has it
    DWORD mask = 0;   // page state that the command needs, or argument of the test
    CPageSelection::Predicate selects = nullptr;
};
constexpr Command commands[] = {
    {ID_TVC_SELECTALL, "SelectAll", HM::PS_SELECTED},
    {ID_TVC_CLEAR, "EditClear"},
    {ID_TVC_UNSELECTALL, "UnselectAll", HM::PS_SELECTED},
    {ID_TVC_SELECTBOOKMARKED, "SelectBookmarked", HM::PS_BOOKMARKED, &CPageSelection::ByMask},
    {ID_TVC_SELECTRECOGNIZED, "SelectRecognized", HM::PS_RECOGNISED, &CPageSelection::ByMask},
    {ID_TVC_SELECTMODIFIED, "SelectModified", HM::PS_MODIFIED, &CPageSelection::ByMask},
    {ID_TVC_SELECTSAVED, "SelectSaved", HM::PS_SAVED, &CPageSelection::ByMask},
    {ID_TVC_SELECTPROOFED, "SelectProofed", HM::PS_PROOFED, &CPageSelection::ByMask},
    {ID_TVC_SELECTNOTED, "SelectNoted", 0, &CPageSelection::ByNotedFlag},
    {ID_TVC_SELECTODD, "SelectOdd", CPageSelection::ODD_PAGES, &CPageSelection::ByParity},
    {ID_TVC_SELECTEVEN, "SelectEven", CPageSelection::EVEN_PAGES, &CPageSelection::ByParity},
    {ID_TVC_SELECTINVERT, "SelectInvert", 0, &CPageSelection::ByInversion},
    {ID_TVC_BOOKMARKPLACE, "BookmarkPlace", HM::PS_BOOKMARKED},
    {ID_TVC_BOOKMARKREMOVE, "BookmarkRemove", HM::PS_BOOKMARKED},
    {ID_TVC_COPY, "Copy", HM::PS_SELECTED},
    {ID_TVC_PASTE, "Paste"},
    {ID_TVC_GOTOPAGE, "GotoPage"},
    {ID_TVC_UNDO, "Undo"},
    {ID_TVC_REDO, "Redo"},
};
const Command& CommandOf(UINT id) { return commands[id - ID_TVC_SELECTALL]; }

} // namespace

// ---- what can be used now ---------------------------------------------------------------------------------

bool CThumbnailView::IsInputBlocked() const {
    return IsProofing() || IsWFActBusy(m_sCLSID_OtherUIA, m_sIID_OtherUIA);
}

bool CThumbnailView::IsEnableMenuItem(DWORD mask, UINT nID) {
    if (!PagesOf(m_pQvIDocument) || IsWFRunning())
        return false;
    const CPageSelection selection = Selection();
    const auto decide = [&] {
        switch (nID) {
        case ID_TVC_SELECTALL:
            return CountPages(m_pQvIDocument) > selection.CountByState(HM::PS_SELECTED);
        case ID_TVC_SELECTNOTED:
            return selection.AnyPage(mask, &CPageSelection::ByNotedFlag);
        case ID_TVC_SELECTODD:
        case ID_TVC_SELECTINVERT:
            return true;
        case ID_TVC_SELECTEVEN:
            return CountPages(m_pQvIDocument) > 1;
        case ID_TVC_BOOKMARKPLACE:
            return selection.AnySelectedPage(mask, false);
        case ID_TVC_BOOKMARKREMOVE:
            return selection.AnySelectedPage(mask, true);
        case ID_TVC_PASTE:
            return CanPastePages();
        default:
            return selection.CountByState(mask) > 0;
        }
    };
    const bool bEnable = decide();
    TRACE_MESSAGE(Detail, "ThumbnailView.IsEnableMenuItem: <bEnable = ", bEnable, ">");
    return bEnable;
}

// Named after its first use: this is the rule of Clear.
bool CThumbnailView::IsEnableSelectAll() {
    const bool bEnable = GetWFActState() != RUN_STOPPED && IsEnableMenuItem(HM::PS_SELECTED, 0);
    TRACE_MESSAGE(Detail, "ThumbnailView.IsEnableSelectAll: <bEnable = ", bEnable, ">");
    return bEnable;
}

bool CThumbnailView::IsEnableGotoPage() {
    return CountPages(m_pQvIDocument) > 1 && !IsWFRunning() && !IsProofing();
}

bool CThumbnailView::IsEnableUndo() {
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
    const Command& command = CommandOf(pCmdUI->m_nID);
    TRACE_MESSAGE(Detail, "ThumbnailView.OnUpdate", command.name, ".");
    switch (command.id) {
    case ID_TVC_CLEAR:
        return pCmdUI->Enable(IsEnableSelectAll());
    case ID_TVC_GOTOPAGE:
        return pCmdUI->Enable(IsEnableGotoPage());
    case ID_TVC_UNDO:
        return pCmdUI->Enable(IsEnableUndo());
    case ID_TVC_REDO:
        return pCmdUI->Enable(IsEnableRedo());
    default:
        pCmdUI->Enable(IsEnableMenuItem(command.mask, command.id));
    }
}

// ---- selecting --------------------------------------------------------------------------------------------

void CThumbnailView::OnSelectAll() {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnSelectAll.");
    CComPtr<IPages> pages;
    if (m_pIHDocument && SUCCEEDED(m_pIHDocument->GetPages(&pages)))
        pages->SelectAll();
}

void CThumbnailView::OnUnselectAll() {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnUnselectAll.");
    Selection().UnselectAll();
}

void CThumbnailView::OnSelectPages(UINT nID) {
    const Command& command = CommandOf(nID);
    TRACE_MESSAGE(Detail, "ThumbnailView.On", command.name, ".");
    const CPageSelection selection = Selection();
    if (nID != ID_TVC_SELECTINVERT)
        OnUnselectAll();
    selection.SelectPages(command.mask, command.selects);
}

// ---- editing ----------------------------------------------------------------------------------------------

void CThumbnailView::OnEditClear() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ThumbnailView.OnEditClear.");
    const HM::IP<HM::IDocument> document = m_pQvIDocument;
    if (!document)
        return;
    const int answer =
        ShowMessage(IDS_TVC_CLEARPROMPT, GetApplicationName(), MB_YESNOCANCEL | MB_ICONQUESTION);
    // The question was about this document: meanwhile the host may have attached another one.
    if (answer == IDYES && m_hWnd && m_pQvIDocument.get() == document.get())
        PagesOf(document)->Remove(TRUE, -1);
}

void CThumbnailView::OnBookmark(UINT nID) {
    TRACE_MESSAGE(Detail, "ThumbnailView.On", CommandOf(nID).name, ".");
    Selection().SetBookmarks(nID == ID_TVC_BOOKMARKPLACE);
}

void CThumbnailView::OnCopy() {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnCopy.");
    DoCopyOrCut(RUN_SELECTED, TRUE);
}

void CThumbnailView::OnPaste() {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnPaste.");
    if (m_pQvIDocument)
        DoPaste(GetViewingPageNum_imp() - 1);
}

void CThumbnailView::OnUndo() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ThumbnailView.OnUndo.");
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
    if (GetViewingPageNum_imp() <= 0 || m_bLButtonDown || IsProofing() || IsWFRunning())
        return;
    if (point == CPoint(-1, -1)) { // from the keyboard
        point = CPoint(10, 10);
        ClientToScreen(&point);
    }
    CMenu menu;
    if (!menu.LoadMenu(IDR_TVC_CONTEXTMENU))
        return;
    CMenu* const pPopup = menu.GetSubMenu(0);
    UpdateMenu(this, pPopup);
    pPopup->TrackPopupMenu(TPM_LEFTALIGN | TPM_RIGHTBUTTON, point.x, point.y, this);
}

void CThumbnailView::OnMenuSelect(UINT nItemID, UINT nFlags, HMENU) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    CString text, status;
    if (!(nFlags & MF_POPUP)) // there it is a position
        text.LoadString(nItemID);
    AfxExtractSubString(status, text, 0);
    if (CWnd* const pParent = GetParent())
        pParent->SendMessage(WM_SETMESSAGESTRING, 0, reinterpret_cast<LPARAM>(LPCWSTR(status)));
}

LRESULT CThumbnailView::OnHelpHitTest(WPARAM, LPARAM) { return helpContext; }

BOOL CThumbnailView::OnHelpInfo(HELPINFO*) {
    if (GetKeyState(VK_F1) < 0 && GetKeyState(VK_SHIFT) >= 0)
        CNotifyHandler::GetInstance().Notify(NOTIFY_HELP, HELPCODE_THUMBNAILS, m_hWnd, HH_HELP_CONTEXT,
                                             helpTopic);
    return TRUE;
}
