// The bar's commands for its host's menus.
#include "controls/workflow/bar/Wbc.h"

#include "frame/control/Platform.h"
#include "platform/user/Menu.h"

#include <algorithm>
#include <map>

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

namespace {

constexpr LONG anyStep = -1;

// The commands that are no entry of a box, with their menu texts.
struct FixedCommand {
    LONG command;
    UINT text;
    UINT GetStatusText() const { return text + 2; }
};
constexpr FixedCommand fixedCommands[] = {
    {WBC_CMD_START, IDS_WBC_CMD_START},
    {WBC_CMD_STOP, IDS_WBC_CMD_STOP},
    {WBC_CMD_SOURCE_START, IDS_WBC_CMD_SOURCE},
    {WBC_CMD_PROCESS_START, IDS_WBC_CMD_PROCESS},
    {WBC_CMD_TARGET_START, IDS_WBC_CMD_TARGET},
    {WBC_CMD_PAGEREADY, IDS_WBC_CMD_PAGEREADY},
    {WBC_CMD_DOCUMENTREADY, IDS_WBC_CMD_DOCUMENTREADY},
    {WBC_CMD_QUERYCLOSEDOC, IDS_WBC_CMD_CLOSEDOC},
    {WBC_CMD_QUERYCLOSEAPP, IDS_WBC_CMD_CLOSEAPP},
    {WBC_CMD_QUERYCLOSEMACHINE, IDS_WBC_CMD_CLOSEMACHINE},
    {WBC_CMD_ASSISTANT, IDS_WBC_CMD_ASSISTANT},
    {WBC_CMD_WFRESULT, IDS_WBC_CMD_RESULTS},
};

const FixedCommand* FindFixed(LONG command) {
    const auto found = std::ranges::find(fixedCommands, command, &FixedCommand::command);
    return found == std::end(fixedCommands) ? nullptr : found;
}

BSTR Allocate(const CString& text) { return text.IsEmpty() ? nullptr : SysAllocString(text); }

void AppendItem(HMENU hMenu, LONG command, const CString& text) {
    if (!text.IsEmpty())
        AppendMenu(hMenu, MF_STRING, UINT_PTR(command), text);
}

void AppendFixed(HMENU hMenu, std::initializer_list<LONG> commands) {
    for (const LONG command : commands)
        AppendItem(hMenu, command, LoadBarString(FindFixed(command)->text));
}

// Left out when it has no title or no items.
void AppendSubmenu(HMENU hMenu, UINT titleId, const std::function<void(HMENU)>& fill) {
    const CString title = LoadBarString(titleId);
    const HMENU hSubmenu = CreatePopupMenu();
    fill(hSubmenu);
    if (title.IsEmpty() || GetMenuItemCount(hSubmenu) <= 0 ||
        !AppendMenu(hMenu, MF_POPUP, reinterpret_cast<UINT_PTR>(hSubmenu), title))
        DestroyMenu(hSubmenu);
}

bool IsTemplate(ItemType type) {
    return type == ItemType::EmbeddedTemplate || type == ItemType::TemplateFile;
}

} // namespace

// ---- menus and texts ----

HRESULT CWbc::GetMenu(LONG CommandID, LONG_PTR* Menu) {
    TRACE_SCOPE("Wbc.GetMenu", "lCommandID = %i, phMenu = 0x%x", CommandID, Menu);
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    if (!m_hWnd)
        return trace.LogReturn(E_FAIL);
    if (!Menu) {
        TRACE_MESSAGE(Error, "Wbc.GetMenu: phMenu parameter is invalid!");
        return trace.LogReturn(E_POINTER);
    }
    if (CommandID < WBC_GRP_WORKFLOW || CommandID > WBC_GRP_OUTPUTTARGETS_EXEC)
        return trace.LogReturn(E_INVALIDARG);
    const HMENU hMenu = CreatePopupMenu();
    if (!hMenu)
        return trace.LogReturn(E_OUTOFMEMORY);
    AppendGroup(hMenu, CommandID);
    *Menu = reinterpret_cast<LONG_PTR>(hMenu);
    return trace.LogReturn(S_OK);
}

void CWbc::AppendGroup(HMENU hMenu, LONG group) {
    const auto all = [](ItemType) { return true; };
    const auto separator = [&] { AppendMenu(hMenu, MF_SEPARATOR, 0, nullptr); };
    const auto buttonMenu = [&](LONG command, LONG entries) {
        AppendFixed(hMenu, {command});
        separator();
        AppendGroup(hMenu, entries);
    };
    switch (group) {
    case WBC_GRP_WORKFLOW:
        AppendFixed(hMenu, {IsRunFace(GetFace()) ? WBC_CMD_STOP : WBC_CMD_START});
        separator();
        AppendFixed(hMenu, {WBC_CMD_PAGEREADY, WBC_CMD_DOCUMENTREADY});
        AppendSubmenu(hMenu, IDS_WBC_CLOSE_MENU, [](HMENU hSubmenu) {
            AppendFixed(hSubmenu, {WBC_CMD_QUERYCLOSEDOC, WBC_CMD_QUERYCLOSEAPP, WBC_CMD_QUERYCLOSEMACHINE});
        });
        separator();
        return AppendGroup(hMenu, WBC_GRP_WORKFLOWS);
    case WBC_GRP_SOURCE:
        return buttonMenu(WBC_CMD_SOURCE_START, WBC_GRP_INPUTSOURCES);
    case WBC_GRP_PROCESS:
        return buttonMenu(WBC_CMD_PROCESS_START, WBC_GRP_ZONETYPES);
    case WBC_GRP_TARGET:
        return buttonMenu(WBC_CMD_TARGET_START, WBC_GRP_OUTPUTTARGETS);
    case WBC_GRP_WORKFLOWS:
        return AppendBoxItems(hMenu, IDC_WORKFLOWBOX, false, all);
    case WBC_GRP_INPUTSOURCES:
    case WBC_GRP_INPUTSOURCES_EXEC:
        return AppendBoxItems(hMenu, IDC_SOURCEBOX, group == WBC_GRP_INPUTSOURCES_EXEC, all);
    case WBC_GRP_OUTPUTTARGETS:
    case WBC_GRP_OUTPUTTARGETS_EXEC:
        return AppendBoxItems(hMenu, IDC_TARGETBOX, group == WBC_GRP_OUTPUTTARGETS_EXEC, all);
    case WBC_GRP_ZONETYPES:
        AppendBoxItems(hMenu, IDC_PROCESSBOX, false, std::not_fn(IsTemplate));
        return AppendSubmenu(hMenu, IDS_WBC_TEMPLATES_MENU,
                             [&](HMENU hSubmenu) { AppendGroup(hSubmenu, WBC_GRP_ZONETEMPLATES); });
    case WBC_GRP_ZONETEMPLATES:
        return AppendBoxItems(hMenu, IDC_PROCESSBOX, false, IsTemplate);
    }
}

void CWbc::AppendBoxItems(HMENU hMenu, UINT boxId, bool executing,
                          const std::function<bool(ItemType)>& isListed) {
    std::map<ItemType, int> counts;
    for (const int position : GetBox(boxId).GetPositions()) {
        const ItemType type = GetDescAt(position).type;
        const WBCSTOCKITEM* const stock = FindStockItem(type, executing);
        if (const int number = counts[type]++; stock && isListed(type) && number < stock->count)
            AppendItem(hMenu, stock->command + number, GetString(ItemText::MenuLabel, position));
    }
}

// Only for the commands that no group's menu needs to have.
HRESULT CWbc::GetMenuString(LONG CommandID, BSTR* MenuString) {
    TRACE_SCOPE("Wbc.GetMenuString", "lCommandID = %i, pstrMenuString = 0x%x", CommandID, MenuString);
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    if (!MenuString) {
        TRACE_MESSAGE(Error, "Wbc.GetMenuString: MenuString parameter is invalid!");
        return trace.LogReturn(E_POINTER);
    }
    if (CommandID == WBC_CMD_ASSISTANT || CommandID == WBC_CMD_WFRESULT)
        *MenuString = Allocate(LoadBarString(FindFixed(CommandID)->text));
    else if (CommandID == WBC_CMD_TARGET_CONVERT_EXEC)
        *MenuString = Allocate(LoadBarString(IDS_WBC_CONVERT));
    else
        return trace.LogReturn(E_FAIL);
    return trace.LogReturn(S_OK);
}

HRESULT CWbc::GetMessageString(LONG CommandID, BSTR* MessageString) {
    TRACE_SCOPE("Wbc.GetMessageString", "lCommandID = %i, pstrMessageString = 0x%x", CommandID,
                MessageString);
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    if (!MessageString) {
        TRACE_MESSAGE(Error, "Wbc.GetMessageString: MessageString parameter is invalid!");
        return trace.LogReturn(E_POINTER);
    }
    const FixedCommand* const fixed = FindFixed(CommandID);
    *MessageString = Allocate(fixed ? LoadBarString(fixed->GetStatusText())
                                    : GetString(ItemText::Status, GetStockItem(CommandID)));
    return trace.LogReturn(S_OK);
}

HRESULT CWbc::GetHelp(LONG CommandID, VARIANT_BOOL Context, LONG* HelpID) {
    TRACE_SCOPE("Wbc.GetHelp", "lCommandID = %i, bContext = %i, plHelpID = 0x%x", CommandID, Context, HelpID);
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    if (!HelpID)
        TRACE_MESSAGE(Error, "Wbc.GetHelp: plHelpID parameter is invalid!");
    return trace.LogReturn(HelpID ? E_NOTIMPL : E_POINTER);
}

// ---- states ----

HRESULT CWbc::GetCommandState(LONG CommandID, VARIANT_BOOL* Enabled, VARIANT_BOOL* Checked) {
    TRACE_SCOPE("Wbc.GetCommandState", "lCommandID = %i, pbEnabled = 0x%x, pbChecked = 0x%x", CommandID,
                Enabled, Checked);
    if (!Enabled || !Checked) {
        TRACE_MESSAGE(Error, "Wbc.GetCommandState: invalid parameter!");
        return trace.LogReturn(E_POINTER);
    }
    *Enabled = IsOwnThread() && IsEnabled(CommandID) ? VARIANT_TRUE : VARIANT_FALSE;
    *Checked = IsOwnThread() && IsChecked(CommandID) ? VARIANT_TRUE : VARIANT_FALSE;
    return trace.LogReturn(S_OK);
}

bool CWbc::IsEnabled(LONG command) {
    if (!m_hWnd)
        return false;
    if (const WBCSTOCKITEM* const stock = FindStockItem(command))
        return IsItemCommandEnabled(*stock, command);
    const ItemType face = GetFace();
    const bool running = face == ItemType::RunningBuiltIn || face == ItemType::RunningFile;
    switch (command) {
    case WBC_CMD_START:
        return OffersSteps() || face == ItemType::WorkflowFile;
    case WBC_CMD_STOP:
        return running;
    case WBC_CMD_SOURCE_START:
        return OffersSteps();
    case WBC_CMD_PROCESS_START:
        return face == ItemType::ThreeSteps && !GetButton(IDC_PROCESSBUTTON).IsDisabled();
    case WBC_CMD_TARGET_START:
        return OffersSteps() && !GetButton(IDC_TARGETBUTTON).IsDisabled();
    case WBC_CMD_PAGEREADY:
    case WBC_CMD_DOCUMENTREADY:
        return running && CHandlerState(m_spWFHandler).WaitsForUser(anyStep);
    case WBC_CMD_QUERYCLOSEDOC:
    case WBC_CMD_QUERYCLOSEAPP:
    case WBC_CMD_QUERYCLOSEMACHINE:
        return m_eMode == WBC_MODE_123 && m_spDocument;
    case WBC_CMD_ASSISTANT:
        return m_spEngineRoot && (face == ItemType::ThreeSteps || face == ItemType::WorkflowFile ||
                                  CHandlerState(m_spWFHandler).kind == HM::WFKIND_FILE);
    case WBC_CMD_WFRESULT:
        return m_dlgResult.IsWindow();
    }
    return false;
}

bool CWbc::OffersSteps() const {
    return GetFace() == ItemType::ThreeSteps || (GetFace() == ItemType::TwoSteps && m_spDocument);
}

// A command whose entry is missing is disabled: it would run whatever else the button shows.
bool CWbc::IsItemCommandEnabled(const WBCSTOCKITEM& stock, LONG command) {
    if (GetFace() == ItemType::WorkflowFile)
        return stock.box == IDC_WORKFLOWBOX;
    const bool runsTarget = stock.executes && stock.box == IDC_TARGETBOX;
    return GetStockItem(command) && (runsTarget ? IsEnabled(WBC_CMD_TARGET_START) : OffersSteps());
}

bool CWbc::IsChecked(LONG command) {
    if (const int position = GetStockItem(command))
        return GetBox(FindStockItem(command)->box).GetSelected() == position;
    if (command >= WBC_CMD_QUERYCLOSEDOC && command <= WBC_CMD_QUERYCLOSEMACHINE)
        return GetCloseRequest(command);
    return command == WBC_CMD_WFRESULT && m_dlgResult.IsWindowVisible();
}

bool& CWbc::GetCloseRequest(LONG command) {
    return command == WBC_CMD_QUERYCLOSEDOC   ? m_bQueryCloseDoc
           : command == WBC_CMD_QUERYCLOSEAPP ? m_bQueryCloseApp
                                              : m_bQueryCloseMachine;
}

// ---- executing ----

HRESULT CWbc::ExecuteCommand(LONG CommandID) {
    TRACE_SCOPE("Wbc.ExecuteCommand", "lCommandID = %i", CommandID);
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    if (!IsEnabled(CommandID))
        return trace.LogReturn(S_OK);
    const CComPtr<IUnknown> hold(GetUnknown());
    switch (CommandID) {
    case WBC_CMD_START:
    case WBC_CMD_STOP:
        ExecuteStartStop();
        break;
    case WBC_CMD_SOURCE_START:
    case WBC_CMD_PROCESS_START:
    case WBC_CMD_TARGET_START:
        PressButton(IDC_SOURCEBUTTON + UINT(CommandID - WBC_CMD_SOURCE_START));
        break;
    case WBC_CMD_CREATEWORKFLOW:
        CreateWorkflow();
        break;
    case WBC_CMD_IMPORTWORKFLOW:
        ImportWorkflow(true);
        break;
    case WBC_CMD_PAGEREADY:
    case WBC_CMD_DOCUMENTREADY:
        SignalWaitingStep(CommandID == WBC_CMD_PAGEREADY ? HM::UTRES_PAGEDONE : HM::UTRES_DOCUMENTDONE);
        break;
    case WBC_CMD_QUERYCLOSEDOC:
    case WBC_CMD_QUERYCLOSEAPP:
    case WBC_CMD_QUERYCLOSEMACHINE:
        GetCloseRequest(CommandID) = !GetCloseRequest(CommandID);
        break;
    case WBC_CMD_ASSISTANT:
        OpenAssistant();
        break;
    case WBC_CMD_WFRESULT:
        m_dlgResult.ShowWindow(m_dlgResult.IsWindowVisible() ? SW_HIDE : SW_SHOW);
        OnUpdateWFResult(false);
        break;
    default:
        ExecuteItemCommand(*FindStockItem(CommandID), CommandID);
    }
    return trace.LogReturn(S_OK);
}

void CWbc::ExecuteItemCommand(const WBCSTOCKITEM& stock, LONG command) {
    if (SelectPosition(GetStockItem(command), stock.box, asUser) && stock.executes)
        PressButton(stock.box - boxIdOffset);
}

void CWbc::SignalWaitingStep(LONG result) {
    const CHandlerState handler(m_spWFHandler);
    for (LONG step = 0, count = LONG(handler.GetSteps().size()); step < count; ++step)
        if (handler.WaitsForUser(step)) {
            CallHandler(&IWFHandler::SignalStep, step, result);
            return;
        }
}

// A workflow that is running can only be looked at.
void CWbc::OpenAssistant() {
    constexpr LONG readOnly = HM::EDIT_DENY_STEPCHANGE | HM::EDIT_DENY_SETTINGCHANGE;
    if (GetFace() == ItemType::ThreeSteps)
        CreateWorkflow(true);
    else
        ModifyWorkflow(GetSelectedDesc(m_boxWorkflow).key,
                       GetFace() == ItemType::WorkflowFile ? HM::EDIT_DENY_NONE : readOnly, 0);
}
