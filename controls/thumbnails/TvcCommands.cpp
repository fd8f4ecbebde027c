// Commands by number for the host, and what the host is told while the view works.
#include "controls/thumbnails/ResourceIds.h"
#include "controls/thumbnails/ThumbnailView.h"
#include "controls/thumbnails/Tvc.h"
#include "frame/control/ControlCommands.h"

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

static constexpr CControlCommand commandRows[] = {
    {TVC_UNDO, ID_TVC_UNDO, 486},         {TVC_REDO, ID_TVC_REDO, 487},
    {TVC_CLEAR, ID_TVC_CLEAR, 488},       {TVC_SELECTALL, ID_TVC_SELECTALL, 489},
    {TVC_GOTOPAGE, ID_TVC_GOTOPAGE, 490}, {TVC_COPY, ID_TVC_COPY, 491},
    {TVC_PASTE, ID_TVC_PASTE, 492},
};
static constexpr CControlCommands commands(commandRows);

// ---- ITvc -------------------------------------------------------------------------------------------------

HRESULT CTvc::GetCommandState(TVCCOMMAND Command, VARIANT_BOOL* Checked, VARIANT_BOOL* Enabled) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Tvc.GetCommandState", "Command = %i", int(Command));
    if (!Checked || !Enabled) {
        TRACE_MESSAGE(Error, "Tvc.GetCommandState: invalid parameter!");
        return trace.LogReturn(E_POINTER);
    }
    *Checked = *Enabled = VARIANT_FALSE;
    if (m_pView) {
        const CLifeGuard guard(m_pView);
        const CMyCmdUI state(m_pView, commands.GetMenuCommandID(Command));
        *Checked = state.m_bChecked;
        *Enabled = state.m_bEnabled;
    }
    return trace.LogReturn(S_OK);
}

HRESULT CTvc::ExecuteCommand(TVCCOMMAND Command) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Tvc.ExecuteCommand", "Command = %i", int(Command));
    const UINT id = commands.GetMenuCommandID(Command);
    if (const HWND view = GetViewWindow(); view && id != UINT(-1))
        ::SendMessage(view, WM_COMMAND, id, 0);
    return trace.LogReturn(S_OK);
}

// ---- ICmnVisualUIHelper -----------------------------------------------------------------------------------

HRESULT CTvc::GetMenu(LONG CommandID, LONG_PTR* Menu) {
    TRACE_SCOPE("Tvc.GetMenu", "CommandID = %i", CommandID);
    return trace.LogReturn(commands.GetMenu(CommandID, Menu));
}

HRESULT CTvc::GetMenuString(LONG CommandID, BSTR* MenuString) {
    TRACE_SCOPE("Tvc.GetMenuString", "CommandID = %i", CommandID);
    return trace.LogReturn(commands.GetMenuString(CommandID, MenuString));
}

HRESULT CTvc::GetMessageString(LONG CommandID, BSTR* MessageString) {
    TRACE_SCOPE("Tvc.GetMessageString", "CommandID = %i", CommandID);
    return trace.LogReturn(commands.GetMessageString(CommandID, MessageString));
}

// The two interfaces name the states in opposite order.
HRESULT CTvc::GetCommandState(LONG CommandID, VARIANT_BOOL* Enabled, VARIANT_BOOL* Checked) {
    return GetCommandState(TVCCOMMAND(CommandID), Checked, Enabled);
}

HRESULT CTvc::ExecuteCommand(LONG CommandID) { return ExecuteCommand(TVCCOMMAND(CommandID)); }

HRESULT CTvc::GetHelp(LONG CommandID, VARIANT_BOOL Context, LONG* HelpID) {
    if (!HelpID)
        return E_POINTER;
    *HelpID = Context == VARIANT_FALSE ? commands.GetHelpID(CommandID) : -1;
    TRACE_MESSAGE(Info, "Tvc.GetHelp: <lCommandID = ", CommandID, "> <lHelpID = ", *HelpID, ">");
    return S_OK;
}
