// The list's commands, when each can be used, and the context menu that offers them.
#include "controls/docmanager/pagelist/DetailView.h"

#include "controls/docmanager/pagelist/DmcCustomDlg.h"
#include "controls/docmanager/pagelist/EditNoteDlg.h"
#include "controls/docmanager/pagelist/ResourceIds.h"
#include "frame/control/ControlCommands.h"
#include "platform/mfc/App.h"

namespace {

// Two questions are answered for each command of the list: whether it can be used now, and what
// happens when it is chosen. Menu and update handler share IsEnableCommand, which has its own
// rules for notes, columns and going to a page and leaves the rest to IsEnableMenuItem. That one
// looks at the document, the running workflow and the selection. The handlers then act on the
// pages or open a dialog.
constexpr LogChannel traceChannel = LogChannel::DocumentManager;

// From ID_DMC_UNSELECTALL to ID_DMC_PASTE.
PageCommand CommandOf(UINT nID) { return PageCommand(nID - ID_DMC_UNSELECTALL); }

const char* NameOf(UINT nID) { // as the log has it
    switch (nID) {
    case ID_DMC_EDITNOTE:
        return "DetailEditNote";
    case ID_DMC_CUSTOMIZE:
        return "CustomizeColumns";
    case ID_DMC_GOTOPAGE:
        return "GotoPage";
    case ID_DMC_CLEAR:
        return GetPageCommandName(PageCommand::Clear);
    case ID_DMC_SELECTALL:
        return GetPageCommandName(PageCommand::SelectAll);
    default:
        // CommandOf only subtracts, so this holds as long as the ids run in the order of
        // PageCommand: the id two above ID_DMC_UNSELECTALL becomes PageCommand(2).
        return GetPageCommandName(CommandOf(nID));
    }
}

} // namespace

// ---- what can be used now ---------------------------------------------------------------------------------

bool CDetailView::IsEnableMenuItem(PageCommand command) const {
    const bool bHasPages = CountPages(m_pQvIDocument) > 0;
    // Paste is the one command that makes sense in a document without pages.
    const bool bEnable = m_pQvIDocument && !IsWFRunning() && (bHasPages || command == PageCommand::Paste) &&
                         Selection().IsEnabled(command);
    TRACE_MESSAGE(Detail, "DetailView.IsEnableMenuItem: <bEnable = ", bEnable, ">");
    return bEnable;
}

bool CDetailView::IsEnableCommand(UINT nID) const {
    switch (nID) {
    case ID_DMC_EDITNOTE:
        // The dialog takes its page from the focus, so the focus must be on a page row and not on
        // the totals.
        return GetSelectedCount() == 1 && IsPageRow(GetFocusedItem());
    case ID_DMC_CLEAR:
        return GetWFActState() != RUN_STOPPED && IsEnableMenuItem(PageCommand::Clear);
    case ID_DMC_SELECTALL:
        return IsEnableMenuItem(PageCommand::SelectAll);
    case ID_DMC_GOTOPAGE:
        return CountPages(m_pQvIDocument) > 1 && !IsInputBlocked();
    case ID_DMC_CUSTOMIZE:
        return true;
    default:
        return IsEnableMenuItem(CommandOf(nID));
    }
}

void CDetailView::OnUpdateCommand(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "DetailView.OnUpdate", NameOf(pCmdUI->m_nID), ".");
    pCmdUI->Enable(IsEnableCommand(pCmdUI->m_nID));
}

// ---- commands ---------------------------------------------------------------------------------------------

void CDetailView::OnSelectAll() {
    TRACE_MESSAGE(Detail, "DetailView.OnSelectAll.");
    // The selection is made in the document's pages, not in the rows.
    if (const auto pages = PagesOf(m_pQvIDocument))
        pages->SelectAll();
}

void CDetailView::OnPageCommand(UINT nID) { Selection().Run(CommandOf(nID)); }

void CDetailView::OnEditClear() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "DetailView.OnEditClear.");
    // While a note is being edited, the command belongs to its text; otherwise deleting a
    // character would remove the selected pages.
    if (m_pEditNote->IsOpen())
        m_pEditNote->ClearSelectionOrCharacter();
    else
        ClearSelectedPages();
}

void CDetailView::OnGotoPage() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("DetailView.OnGotoPage");
    const int newPage = AskForPage();
    // The answer counts from zero and is negative when there is no page to go to. For the fifth
    // page it is 4: the list gets 4, and GotoPage gets 5 and subtracts the one again.
    if (newPage >= 0) {
        const int nTotal = CountPages(m_pQvIDocument);
        TRACE_CHECK(nTotal > 0);
        TRACE_CHECK((0 <= newPage) && (newPage < nTotal));
        PostMessage(WM_SETVIEWINGPAGE, WPARAM(newPage));
        GotoPage(newPage + 1);
    }
    TRACE_MESSAGE(Info, "DetailView.OnGotoPage Return ", int(newPage >= 0));
}

void CDetailView::OnDetailEditNote() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "DetailView.OnDetailEditNote.");
    // Closed before the note is read, so that the dialog starts with what was typed in the row.
    m_pEditNote->Close();
    const HM::IP<HM::IPage> page = CSmrtPage(m_pQvIDocument, GetFocusedItem()).GetPage();
    if (!page)
        return;
    CEditNoteDlg dialog(this);
    // Without the old text there is no dialog, or OK would replace a note that nobody has seen.
    if (FAILED(GetPageNote(*page.get(), dialog.m_strNote))) {
        TRACE_MESSAGE(Error, "DetailView.OnDetailEditNote: function HM::IPage::GetNote failed!");
        return;
    }
    // Used on OK and also handed to the dialog. It refers to locals of this function, so it must
    // not be called after the function returns.
    const auto save = [&] { return SUCCEEDED(page->SetNote(dialog.m_strNote)); };
    dialog.m_fnSessionEnds = save;
    ShowModal([&] { return dialog.DoModal() == IDOK && save(); });
}

void CDetailView::OnCustomizeColumns() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "DetailView.OnCustomizeColumns.");
    CDmcCustomDlg dialog(m_pDmc, this);
    // The window can be destroyed while the dialog is open, hence the test before it gets the
    // focus.
    if (ShowModal([&] { return dialog.DoModal(); }) && m_hWnd)
        SetFocus();
}

void CDetailView::OnCopy() {
    TRACE_MESSAGE(Detail, "DetailView.OnCopy.");
    // TRUE copies; Ctrl+X in OnKeyDown passes FALSE to cut.
    DoCopyOrCut(RUN_SELECTED, TRUE);
}

void CDetailView::OnPaste() {
    TRACE_MESSAGE(Detail, "DetailView.OnPaste.");
    const int nFirst = GetFirstSelectedPageIndex();
    // With the third and fifth page selected, DoPaste gets 2; with nothing selected it gets the
    // index of the active page.
    DoPaste(nFirst >= 0 ? nFirst : GetActivePageIndex());
}

// ---- menu -------------------------------------------------------------------------------------------------

void CDetailView::OnContextMenu(CWnd* pWnd, CPoint point) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "DetailView.OnContextMenu.");
    CMenu menu;
    if (!m_pQvIDocument || !menu.LoadMenu(IDR_DMC_CONTEXTMENU))
        return;
    if (point == CPoint(-1, -1)) { // from the keyboard: below the current row
        CRect row, client;
        // Without a focused and selected row the rectangle is empty, and its bottom of 0 puts the
        // menu at the upper edge of the list.
        if (!GetItemRect(GetNextItem(-1, LVNI_FOCUSED | LVNI_SELECTED), &row, LVIR_BOUNDS))
            row.SetRectEmpty();
        GetClientRect(&client);
        // A row that is scrolled out of sight can't carry the menu, which then opens near the
        // upper left corner.
        point =
            row.bottom < client.top || row.bottom > client.bottom ? CPoint(5, 15) : CPoint(-1, row.bottom);
        ClientToScreen(&point);
    }
    CMenu* const pPopup = menu.GetSubMenu(0);
    UpdateMenu(this, pPopup);
    pPopup->TrackPopupMenu(TPM_LEFTALIGN | TPM_RIGHTBUTTON, point.x, point.y, this);
}
