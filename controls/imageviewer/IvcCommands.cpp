// Commands by number for the host, and what the host is told while the view works.
#include "controls/imageviewer/ImageFrame.h"
#include "controls/imageviewer/Ivc.h"
#include "frame/control/ControlCommands.h"
#include "frame/control/Platform.h"

// Translates between the command numbers that a host uses and the command IDs of the frame. The
// IIvc methods look the number up in the table of image commands, then ask the frame for the state
// or send it the command; the LONG overloads end in the same two methods, while menus and texts
// come from m_commands. OnNeedText goes the other way, from a tool's ID to the host's number, so
// that the host can change a tip. State, execution and help need the frame, and without one they
// give a neutral answer instead of a failure.
constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// The list is included with GROUP and COMMAND defined here, so each of its entries becomes a row
// of number, command ID and help topic. A topic of 0 becomes -1, the same value that GetHelp gives
// when there is no help. Picture and help text are dropped.
static constexpr CControlCommand commandRows[] = {
#define GROUP(name, number, help)                   {number, ID_IVC_GRP_##name, -1},
#define COMMAND(name, number, picture, topic, help) {number, ID_IVC_##name, topic ? topic : -1},
#include "controls/imageviewer/ImageCommandList.h"
};
// constinit has the compiler reject the table if it cannot be built at compile time. It is
// therefore ready before any constructor that runs at start-up could use it.
constinit const CControlCommands CIvc::m_commands(commandRows);

// ---- IIvc -------------------------------------------------------------------------------------------------

HRESULT CIvc::GetCommandState(IVCTOOLBARBUTTON Command, VARIANT_BOOL* Checked, VARIANT_BOOL* Enabled) {
    // Makes this module's MFC state current until the method returns. The host calls from its own
    // module, and MFC would otherwise look for resources and windows there.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (!Checked || !Enabled) {
        TRACE_MESSAGE(Error, "Ivc.GetCommandState: invalid parameter!");
        return E_POINTER;
    }
    *Checked = *Enabled = VARIANT_FALSE;
    const CImageCommand* command = FindImageCommand(Command);
    if (!command) {
        TRACE_MESSAGE(Error, "Ivc.GetCommandState: invalid parameter!");
        return E_INVALIDARG;
    }
    // S_FALSE is a success code, so a host that tests only with FAILED sees a command that is
    // neither checked nor enabled, which is right while there is no window.
    if (!m_pFrame) {
        TRACE_MESSAGE(Error, "Ivc.GetCommandState: Frame is NULL!");
        return S_FALSE;
    }
    // The constructor already puts the question to the frame, so the state can be read from the
    // object straight away.
    const CMyCmdUI state(m_pFrame, command->nID);
    *Checked = state.m_bChecked;
    *Enabled = state.m_bEnabled;
    return S_OK;
}

HRESULT CIvc::ExecuteCommand(IVCTOOLBARBUTTON Command) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    const CImageCommand* command = FindImageCommand(Command);
    if (!command) {
        TRACE_MESSAGE(Error, "Ivc.ExecuteCommand: invalid parameter!");
        return E_INVALIDARG;
    }
    if (!m_pFrame) {
        TRACE_MESSAGE(Error, "Ivc.ExecuteCommand: Frame is NULL!");
        return S_FALSE;
    }
    // SendMessage returns only when the command has been carried out, including any dialog it
    // opens. The window may be gone by then, so nothing after this may rely on m_pFrame. S_OK says
    // that the command was delivered, not that it succeeded.
    m_pFrame->SendMessage(WM_COMMAND, command->nID);
    return S_OK;
}

// ---- ICmnVisualUIHelper -----------------------------------------------------------------------------------

// Two groups are whole menus, whatever the host has arranged.
HRESULT CIvc::GetMenu(LONG CommandID, LONG_PTR* Menu) {
    static constexpr LONG zoom[] = {IVC_CMD_ZOOM_25,  IVC_CMD_ZOOM_50,  IVC_CMD_ZOOM_75,   IVC_CMD_ZOOM_100,
                                    IVC_CMD_FIT_HORZ, IVC_CMD_FIT_VERT, IVC_CMD_FIT_WINDOW};
    // Holds the flips too, which the default rotate groups in IvcCustomize.cpp do not have.
    static constexpr LONG rotate[] = {
        IVC_CMD_ROTATE_LEFT,      IVC_CMD_ROTATE_RIGHT,      IVC_CMD_ROTATE_DOWN,     IVC_CMD_FLIP,
        IVC_CMD_ROTATE_LEFT_FLIP, IVC_CMD_ROTATE_RIGHT_FLIP, IVC_CMD_ROTATE_DOWN_FLIP};
    TRACE_MESSAGE(Info, "Ivc.GetMenu: <lCommandID =", CommandID, ">");
    return CommandID == IVC_GRP_ZOOM     ? m_commands.GetMenu(zoom, Menu)
           : CommandID == IVC_GRP_ROTATE ? m_commands.GetMenu(rotate, Menu)
                                         : m_commands.GetMenu(CommandID, Menu);
}

// Undo and redo say what they would do.
HRESULT CIvc::GetMenuString(LONG CommandID, BSTR* MenuString) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    const HRESULT result = m_commands.GetMenuString(CommandID, MenuString);
    // A success without a text is passed on as it is; there would be nothing to replace or to log.
    if (FAILED(result) || !*MenuString)
        return result;
    if (m_pFrame && (CommandID == IVC_CMD_UNDO || CommandID == IVC_CMD_REDO)) {
        const CMyCmdUI state(m_pFrame, m_commands.GetMenuCommandID(CommandID));
        // Frees the old string and puts a new one in its place, so the caller still owns exactly
        // one string. An empty text from the frame leaves the general one standing.
        if (!state.m_strText.IsEmpty())
            SysReAllocString(MenuString, state.m_strText);
    }
    TRACE_MESSAGE(Info, "Ivc.GetMenuString: <lCommandID =", CommandID,
                  "> <MenuString =", LPCWSTR(*MenuString), ">");
    return result;
}

HRESULT CIvc::GetMessageString(LONG CommandID, BSTR* MessageString) {
    const HRESULT result = m_commands.GetMessageString(CommandID, MessageString);
    if (SUCCEEDED(result) && *MessageString)
        TRACE_MESSAGE(Info, "Ivc.GetMessageString: <lCommandID =", CommandID,
                      "> <MessageString =", LPCWSTR(*MessageString), ">");
    return result;
}

// The two interfaces name the states in opposite order.
HRESULT CIvc::GetCommandState(LONG CommandID, VARIANT_BOOL* Enabled, VARIANT_BOOL* Checked) {
    // The cast picks the IIvc overload. Without it the LONG version would call itself without end.
    return GetCommandState(IVCTOOLBARBUTTON(CommandID), Checked, Enabled);
}

HRESULT CIvc::ExecuteCommand(LONG CommandID) { return ExecuteCommand(IVCTOOLBARBUTTON(CommandID)); }

HRESULT CIvc::GetHelp(LONG CommandID, VARIANT_BOOL Context, LONG* HelpID) {
    if (!HelpID)
        return E_POINTER;
    *HelpID = -1;
    // The answer stays -1, still with S_OK, when help for a context is asked for or when there is
    // no frame.
    if (Context == VARIANT_FALSE && m_pFrame) {
        *HelpID = m_pFrame->GetHelpID(int(m_commands.GetMenuCommandID(CommandID)));
        TRACE_MESSAGE(Info, "Ivc.GetHelp: <lCommandID =", CommandID, "> <lHelpID =", *HelpID, ">");
    }
    return S_OK;
}

// ---- from frame and view to the host ----------------------------------------------------------------------

// The host may have another text for a button's tip, or want none.
LRESULT CIvc::OnNeedText(int, NMHDR* pRequest, BOOL&) {
    TRACE_MESSAGE(Detail, "Ivc.OnNeedText.");
    const CString usual = ground::toolText(pRequest);
    const CImageCommand* command = FindImageCommandByID(ground::toolCommand(pRequest));
    // A tool without a text of its own or without a row in the command table is left alone, and
    // the host is not asked.
    if (usual.IsEmpty() || !command)
        return 0;
    // The host gets the address of this string and may free it and put another there; CComBSTR
    // frees whatever it holds in the end. If the host leaves null, the CString made from it is
    // empty, and so is the tip.
    CComBSTR text(usual);
    Fire_SetToolTip(command->nButton, &text.m_str);
    ground::answerToolText(pRequest, CString(text.m_str));
    return 0;
}
