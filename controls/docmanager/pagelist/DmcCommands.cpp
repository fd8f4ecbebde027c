// Commands by number for the host. Undo and redo go to the document, all others to the list.
#include "controls/docmanager/pagelist/Dmc.h"

#include "frame/control/ControlCommands.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::DocumentManager;

// Pairs the host's command numbers with menu command ids. DMC_UNDO and DMC_REDO are left out on
// purpose of the lookup: having no row here is what sends them past the list to the document's
// undo manager.
constexpr CControlCommand commandRows[] = {
    {DMC_CLEAR, ID_DMC_CLEAR},
    {DMC_SELECTALL, ID_DMC_SELECTALL},
    {DMC_GOTOPAGE, ID_DMC_GOTOPAGE},
    {DMC_CUSTOMIZE, ID_DMC_CUSTOMIZE},
    {DMC_EDIT_UNSELECTALL, ID_DMC_UNSELECTALL},
    {DMC_EDIT_SELECT_BOOKMARK, ID_DMC_SELECTBOOKMARKED},
    {DMC_EDIT_SELECT_RECOGNIZED, ID_DMC_SELECTRECOGNIZED},
    {DMC_EDIT_SELECT_MODIFIED, ID_DMC_SELECTMODIFIED},
    {DMC_EDIT_SELECT_SAVED, ID_DMC_SELECTSAVED},
    {DMC_EDIT_SELECT_PROOFED, ID_DMC_SELECTPROOFED},
    {DMC_EDIT_SELECT_NOTE, ID_DMC_SELECTNOTED},
    {DMC_EDIT_SELECT_ODD, ID_DMC_SELECTODD},
    {DMC_EDIT_SELECT_EVEN, ID_DMC_SELECTEVEN},
    {DMC_EDIT_SELECT_INVERT, ID_DMC_SELECTINVERT},
    {DMC_EDIT_BOOKMARK_PLACE, ID_DMC_BOOKMARKPLACE},
    {DMC_EDIT_BOOKMARK_REMOVE, ID_DMC_BOOKMARKREMOVE},
    {DMC_EDIT_COPY, ID_DMC_COPY},
    {DMC_EDIT_PASTE, ID_DMC_PASTE},
};
constexpr CControlCommands commands(commandRows);
// Lookup results are compared with this value, 0xFFFFFFFF, to learn that a command has no row in
// the table.
constexpr UINT noCommand = UINT(-1);

UINT DmcCommandToId(LONG command) { return commands.GetMenuCommandID(command); }

// Empty while a workflow runs.
HM::IP<HM::IUndoManager> GetIdleUndoManager(const CComPtr<IHDocument> pDocument) {
    HM::IP<HM::IDocument> document;
    CComPtr<IWFHandler> workflow;
    // Starts as true so that a failed step, a missing workflow host or an IsRunning call that
    // writes nothing counts as busy. The undo manager is handed out once IsRunning has actually
    // written VARIANT_FALSE.
    VARIANT_BOOL running = VARIANT_TRUE;
    if (SUCCEEDED(GetFrameworkDocument(pDocument, document)) &&
        SUCCEEDED(pDocument->GetWorkflowHost(&workflow)) && workflow)
        workflow->IsRunning(&running);
    return running == VARIANT_FALSE ? UndoOf(document) : HM::IP<HM::IUndoManager>();
}

} // namespace

// ---- IDmc -------------------------------------------------------------------------------------------------

HRESULT CDmc::ExecuteCommand(DMCCOMMAND Command) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (const UINT id = DmcCommandToId(Command); m_pDetailView && id != noCommand) {
        // The command is posted, not sent: it runs later from the message loop, and S_OK says
        // nothing about its outcome.
        m_pDetailView->PostMessage(WM_COMMAND, id);
        return S_OK;
    }
    // Reached for undo, redo and numbers without a row, and for a list command as well while there
    // is no view.
    if (!m_document.GetDocument()) {
        TRACE_MESSAGE(Error, "Dmc.ExecuteCommand: HDocument parameter is NULL!");
        return E_FAIL;
    }
    HM::IP<HM::IDocument> document;
    if (const HRESULT result = GetFrameworkDocument(m_document.GetDocument(), document); FAILED(result)) {
        TRACE_MESSAGE(Error, "Dmc.ExecuteCommand: function GetHMPtr failed! HRESULT = ", result);
        return result;
    }
    // Tested after the document, so an unknown number without a document gives E_FAIL and not
    // E_INVALIDARG.
    if (Command != DMC_UNDO && Command != DMC_REDO) {
        TRACE_MESSAGE(Error, "Dmc.ExecuteCommand: Command parameter is invalid!");
        return E_INVALIDARG;
    }
    const HM::IP<HM::IUndoManager> manager = UndoOf(document);
    if (!manager)
        return E_FAIL;
    return Command == DMC_UNDO ? manager->Undo() : manager->Redo();
}

// Both answers are preset to false, so an early S_OK means "unchecked and disabled". That is the
// reply without a view and, for commands outside the table, without an idle undo manager.
HRESULT CDmc::GetCommandState(DMCCOMMAND Command, VARIANT_BOOL* Checked, VARIANT_BOOL* Enabled) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (!Checked || !Enabled) {
        TRACE_MESSAGE(Error, "Dmc.GetCommandState: invalid parameter!");
        return E_POINTER;
    }
    *Checked = *Enabled = VARIANT_FALSE;
    if (!m_pDetailView)
        return S_OK;
    if (const UINT id = DmcCommandToId(Command); id != noCommand) {
        // The view itself is asked for the state, under the same id that ExecuteCommand would
        // post.
        const CMyCmdUI state(m_pDetailView, id);
        *Checked = state.m_bChecked;
        *Enabled = state.m_bEnabled;
        return S_OK;
    }
    const HM::IP<HM::IUndoManager> manager = GetIdleUndoManager(m_document.GetDocument());
    if (!manager)
        return S_OK;
    if (Command != DMC_UNDO && Command != DMC_REDO) {
        TRACE_MESSAGE(Error, "Dmc.GetCommandState: Command parameter is invalid!");
        return E_INVALIDARG;
    }
    // Stays FALSE if the query writes nothing. The conversion below is needed because BOOL's TRUE
    // is 1 while VARIANT_TRUE is -1. Checked keeps its false, as undo and redo have no check mark.
    BOOL bCan = FALSE;
    Command == DMC_UNDO ? manager->CanUndo(&bCan, 0) : manager->CanRedo(&bCan, 0);
    *Enabled = ToVariantBool(bCan);
    return S_OK;
}

// ---- ICmnVisualUIHelper -----------------------------------------------------------------------------------

HRESULT CDmc::GetMenu(LONG CommandID, LONG_PTR* Menu) { return commands.GetMenu(CommandID, Menu); }

HRESULT CDmc::GetMenuString(LONG CommandID, BSTR* MenuString) {
    if (!MenuString)
        return E_POINTER;
    // Detach passes the string to the caller, who has to free it; without it the CComBSTR would
    // free the text at the end of the block.
    if (CComBSTR text; SUCCEEDED(commands.GetMenuString(CommandID, &text)) && text) {
        *MenuString = text.Detach();
        TRACE_MESSAGE(Info, "Dmc.GetMenuString: <lCommandID = ", CommandID, "> <MenuString = ", *MenuString,
                      ">");
    }
    return S_OK;
}

HRESULT CDmc::GetMessageString(LONG CommandID, BSTR* MessageString) {
    if (!MessageString)
        return E_POINTER;
    // Ownership of the text moves to the caller here too.
    if (CComBSTR text; SUCCEEDED(commands.GetMessageString(CommandID, &text)) && text) {
        *MessageString = text.Detach();
        TRACE_MESSAGE(Info, "Dmc.GetMessageString: <lCommandID = ", CommandID,
                      "> <MessageString = ", *MessageString, ">");
    }
    return S_OK;
}
