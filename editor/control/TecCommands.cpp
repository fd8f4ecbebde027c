// Commands by the host's numbers: running them, their states, and their texts and menus for the host's own.
#include "editor/control/Tec.h"
#include "editor/shell/EditorFrame.h"
#include "editor/shell/EditorView.h"
#include "editor/view/CommandIds.h"
#include "platform/user/Menu.h"

#include <algorithm>

// Translates between the numbers a host uses for commands and the editor's own command ids. One
// shared table serves both ways: running a command or asking for its state turns a number into an
// id for the frame, while the character map's menu has its ids turned back into numbers. Menus are
// built from fixed groups of numbers, and texts come from the table first, to be replaced by the
// frame's current text where that text varies. The bar toggles are dealt with before the table and
// the frame are consulted.
constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// The list is a file of COMMAND lines, expanded here into table entries. Only the name and the id
// are taken from each line; its number and help arguments are dropped, and the last field is -1
// throughout.
constexpr CControlCommand commands[] = {
#define COMMAND(name, number, id, help) {name, id, -1},
#include "editor/control/TecCommandList.h"
};

// These are properties, and so work without a window too.
constexpr struct CBarToggle {
    TECCOMMAND command;
    DISPID property;
} barToggles[] = {
    {TEC_CMD_TOGGLE_RULERBAR, DISPID_TEC_RULERVISIBLE},
    {TEC_CMD_TOGGLE_FORMATBAR, DISPID_TEC_FORMATTINGTOOLBARVISIBLE},
    {TEC_CMD_TOGGLE_FORMDRAWINGBAR, DISPID_TEC_FORMDRAWINGTOOLBARVISIBLE},
    {TEC_CMD_TOGGLE_FORMARRANGEBAR, DISPID_TEC_FORMARRANGEMENTTOOLBARVISIBLE},
    {TEC_CMD_TOGGLE_MARKTEXTBAR, DISPID_TEC_MARKTEXTTOOLBARVISIBLE},
};

// Kept apart from `commands` so that GetMessageString can tell by a lookup here whether a number
// belongs to an indicator, whose text must come from the frame.
constexpr CControlCommand indicators[] = {
    {TEC_CMD_INDICATOR_LINECOL, ID_TEC_INDICATOR_LINECOL, -1},
    {TEC_CMD_INDICATOR_OVR, ID_TEC_INDICATOR_OVR, -1},
    {TEC_CMD_INDICATOR_LANGUAGE, ID_TEC_INDICATOR_LANGUAGE, -1},
};

// The menu of the character sets comes from the character map.
const struct CMenuGroup {
    LONG group;
    // In the order of the menu, with TEC_SEPARATOR standing where a dividing line belongs.
    std::vector<LONG> items;
} menuGroups[] = {
    {TEC_GRP_VIEW, {TEC_CMD_VIEW_FACSIVIEW, TEC_CMD_VIEW_FORMATTEDTEXT, TEC_CMD_VIEW_PLAINTEXT}},
    {TEC_GRP_VERIFIERDYNAMIC_DISPLAYMODE,
     {TEC_CMD_VERIFIERDYNAMIC_DISPLAYMODE_LINE, TEC_CMD_VERIFIERDYNAMIC_DISPLAYMODE_3WORDS,
      TEC_CMD_VERIFIERDYNAMIC_DISPLAYMODE_WORD}},
    {TEC_GRP_VERIFIER_ZOOM,
     {TEC_CMD_VERIFIER_ZOOM_25, TEC_CMD_VERIFIER_ZOOM_50, TEC_CMD_VERIFIER_ZOOM_75, TEC_CMD_VERIFIER_ZOOM_100,
      TEC_CMD_VERIFIER_ZOOM_150, TEC_CMD_VERIFIER_ZOOM_200}},
    {TEC_GRP_ZOOM,
     {TEC_CMD_ZOOM_10, TEC_CMD_ZOOM_25, TEC_CMD_ZOOM_50, TEC_CMD_ZOOM_75, TEC_CMD_ZOOM_100, TEC_CMD_ZOOM_150,
      TEC_CMD_ZOOM_200, TEC_CMD_ZOOM_500, TEC_CMD_ZOOM_PAGEWIDTH, TEC_CMD_ZOOM_WHOLEPAGE}},
    {TEC_GRP_MMTUNIT,
     {TEC_CMD_MMTUNIT_INCHES, TEC_CMD_MMTUNIT_CENTIMETERS, TEC_CMD_MMTUNIT_POINTS, TEC_CMD_MMTUNIT_PICAS}},
    {TEC_GRP_PARAALIGN,
     {TEC_CMD_PARAALIGN_LEFT, TEC_CMD_PARAALIGN_CENTER, TEC_CMD_PARAALIGN_RIGHT, TEC_CMD_PARAALIGN_JUSTIFY}},
    {TEC_GRP_MARKTEXT,
     {TEC_CMD_MARKTEXT_HILITE, TEC_CMD_MARKTEXT_STRIKEOUT, TEC_CMD_MARKTEXT_MARKREDACT, TEC_SEPARATOR,
      TEC_CMD_MARKTEXT_REDACTDOCUMENT}},
    {TEC_GRP_EDITPICTURE, {TEC_CMD_EDITPICTURE, TEC_SEPARATOR, TEC_CMD_EDITPICTUREDLG}},
    {TEC_GRP_CELLALIGN, {TEC_CMD_CELLALIGN_TOP, TEC_CMD_CELLALIGN_MIDDLE, TEC_CMD_CELLALIGN_BOTTOM}},
    {TEC_GRP_FORMALIGN,
     {TEC_CMD_FORMALIGN_LEFT, TEC_CMD_FORMALIGN_RIGHT, TEC_CMD_FORMALIGN_CENTERHORZ, TEC_SEPARATOR,
      TEC_CMD_FORMALIGN_TOP, TEC_CMD_FORMALIGN_BOTTOM, TEC_CMD_FORMALIGN_CENTERVERT}},
    {TEC_GRP_FORMORDER, {TEC_CMD_FORMORDER_BRINGTOFRONT, TEC_CMD_FORMORDER_SENDTOBACK}},
    {TEC_GRP_FORMDRAW,
     {TEC_CMD_FORMDRAW_TEXT, TEC_CMD_FORMDRAW_LINE, TEC_CMD_FORMDRAW_RECTANGLE, TEC_CMD_FORMDRAW_GRAPHIC,
      TEC_CMD_FORMDRAW_FILLTEXT, TEC_CMD_FORMDRAW_COMB, TEC_CMD_FORMDRAW_CHECKBOX,
      TEC_CMD_FORMDRAW_CIRCLETEXT, TEC_CMD_FORMDRAW_TABLE}},
    {TEC_GRP_HLINK, {TEC_CMD_HLINK_EDITDLG, TEC_CMD_HLINK_OPEN, TEC_CMD_HLINK_REMOVE}},
    {TEC_GRP_LAYOUT_CONVERT,
     {TEC_CMD_LAYOUT_CONVERT_TEXT, TEC_CMD_LAYOUT_CONVERT_PICTURE, TEC_CMD_LAYOUT_CONVERT_TABLE}},
    {TEC_GRP_LAYOUT_GROUP, {TEC_CMD_LAYOUT_GROUP_FRAME, TEC_CMD_LAYOUT_GROUP_MCAREA}},
};

// Gives the items of an editor's menu the host's numbers.
void AdjustCharMapMenu(HMENU hMenu) {
    TRACE_MESSAGE(Detail, "Tec.AdjustCharMapMenu.");
    // Goes by position, because the ids are being changed on the way. For an invalid menu the
    // count is -1, and the loop does not run.
    for (int i = 0; i < GetMenuItemCount(hMenu); ++i) {
        MENUITEMINFOW item{};
        item.cbSize = sizeof item;
        item.fMask = MIIM_ID | MIIM_SUBMENU;
        if (!GetMenuItemInfoW(hMenu, UINT(i), TRUE, &item))
            continue;
        // An entry that opens a submenu keeps its own id; only the entries inside are renumbered.
        // Entries whose id is not in the table stay as they are.
        if (item.hSubMenu) {
            AdjustCharMapMenu(item.hSubMenu);
        } else if (const CControlCommand* const pCommand = CTec::m_commands.FindByID(item.wID)) {
            // Narrowed so that the write below changes the id and leaves the submenu field alone.
            item.fMask = MIIM_ID;
            item.wID = UINT(pCommand->number);
            SetMenuItemInfoW(hMenu, UINT(i), TRUE, &item);
        }
    }
}

} // namespace

const CControlCommands CTec::m_commands(commands);

// The callers here take ID_COMMAND_SEPARATOR as the answer for a number that stands for no
// command, so test for it before using the id.
UINT TecCommandToId(LONG lCommand) { return CTec::m_commands.GetMenuCommandID(lCommand); }

// ---- running and states ----

HRESULT CTec::ExecuteCommand(TECCOMMAND Command) {
    const CEditorCall call(*this);
    // Must come before the lookup and the test for a frame, or a toggle would answer S_FALSE while
    // there is no window.
    if (const auto* toggle = std::ranges::find(barToggles, Command, &CBarToggle::command);
        toggle != std::end(barToggles)) {
        // The starting value counts if Get does not fill it in: the toggle then shows the bar.
        // Otherwise VARIANT_TRUE (-1) is put back as VARIANT_FALSE, and 0 as VARIANT_TRUE.
        VARIANT_BOOL bVisible = VARIANT_FALSE;
        m_properties.Get(*this, toggle->property, &bVisible);
        return m_properties.Put(*this, toggle->property, ToVariantBool(bVisible != VARIANT_TRUE));
    }
    const UINT nID = TecCommandToId(Command);
    if (nID == ID_COMMAND_SEPARATOR)
        return E_INVALIDARG;
    // Tested after the number, so an unknown command is E_INVALIDARG even without a window.
    // S_FALSE passes SUCCEEDED, so a host has to compare with S_OK to learn that the command ran.
    if (!m_pFrame)
        return S_FALSE;
    // Sent, not posted: the command's handler has returned before the next line, and messages it
    // posted to the view are already in the queue for Deliver to pick out.
    m_pFrame->SendMessage(WM_COMMAND, nID);
    if (Command == TEC_CMD_MARKTEXT_REDACTDOCUMENT && m_pView) // a host may save next
        Deliver(m_pView->m_hWnd, MSG_EXECREDACTING);
    return S_OK;
}

HRESULT CTec::GetCommandState(TECCOMMAND Command, VARIANT_BOOL* Checked, VARIANT_BOOL* Enabled) {
    const CEditorCall call(*this);
    // Both results are required. Past this test both are set to VARIANT_FALSE first, so every
    // later failure leaves them defined.
    if (!Checked || !Enabled) {
        TRACE_MESSAGE(Error, "Tec.GetCommandState: invalid parameter!");
        return E_POINTER;
    }
    *Checked = *Enabled = VARIANT_FALSE;
    const UINT nID = TecCommandToId(Command);
    if (nID == ID_COMMAND_SEPARATOR)
        return E_INVALIDARG;
    if (!m_pFrame) {
        TRACE_MESSAGE(Error, "Tec.GetCommandState: Frame is NULL!");
        return S_FALSE;
    }
    const CMyCmdUI state(m_pFrame, nID);
    *Checked = state.m_bChecked;
    *Enabled = state.m_bEnabled;
    return S_OK;
}

// ---- menus and texts ----

// What the editor calls a command at the moment, without its shortcut. Empty: the usual text.
CString CTec::GetLiveText(UINT nID) const {
    // Takes the part before the tab: "&Undo\tCtrl+Z" gives "&Undo", with the ampersand still in
    // it. Without a frame the string stays empty and callers keep the text they have.
    CString strText;
    if (m_pFrame)
        AfxExtractSubString(strText, CMyCmdUI(m_pFrame, nID).m_strText, 0, u'\t');
    return strText;
}

HRESULT CTec::GetMenu(LONG CommandID, LONG_PTR* Menu) {
    if (!Menu)
        return E_POINTER;
    TRACE_MESSAGE(Detail, "Tec.GetMenu: <lCommandID = ", CommandID, ">");
    const CEditorCall call(*this);
    *Menu = 0;
    if (CommandID == TEC_GRP_CHARMAP_CHARSET) {
        if (!m_pFrame)
            return E_FAIL;
        // The handle the frame returns is itself renumbered and handed to the host, not a copy
        // made here.
        const HMENU hMenu = m_pFrame->GetCharMapMenu();
        AdjustCharMapMenu(hMenu);
        *Menu = reinterpret_cast<LONG_PTR>(hMenu);
        return S_OK;
    }
    // A number that is no group listed above goes to the table's own GetMenu, which decides what
    // to answer.
    const auto* group = std::ranges::find(menuGroups, CommandID, &CMenuGroup::group);
    if (group == std::end(menuGroups))
        return m_commands.GetMenu(CommandID, Menu);
    const HRESULT result = m_commands.GetMenu(group->items, Menu);
    // ModifyMenuW looks the item up by its id, since MF_BYPOSITION is not given. It replaces the
    // whole item, so the same number is passed again as the new id.
    if (SUCCEEDED(result) && CommandID == TEC_GRP_EDITPICTURE)
        if (const CString strText = GetLiveText(ID_TEC_EDITPICTURE); !strText.IsEmpty()) // names the program
            ModifyMenuW(reinterpret_cast<HMENU>(*Menu), TEC_CMD_EDITPICTURE, MF_STRING, TEC_CMD_EDITPICTURE,
                        strText);
    return result;
}

HRESULT CTec::GetMenuString(LONG CommandID, BSTR* MenuString) {
    const CEditorCall call(*this);
    const HRESULT result = m_commands.GetMenuString(CommandID, MenuString);
    // A success without a string is also returned as it is, so the lines below can count on a
    // string.
    if (FAILED(result) || !*MenuString)
        return result;
    // SysReAllocString frees the table's string and puts the new one in its place, so the caller
    // still has exactly one to free.
    if (CommandID == TEC_CMD_UNDO || CommandID == TEC_CMD_REDO)
        if (const CString strText = GetLiveText(TecCommandToId(CommandID)); !strText.IsEmpty())
            SysReAllocString(MenuString, strText);
    TRACE_MESSAGE(Detail, "Tec.GetMenuString: <lCommandID = ", CommandID, "> <MenuString = ", *MenuString,
                  ">");
    return S_OK;
}

HRESULT CTec::GetMessageString(LONG CommandID, BSTR* MessageString) {
    const CEditorCall call(*this);
    if (const HRESULT result = m_commands.GetMessageString(CommandID, MessageString); FAILED(result))
        return result;
    CString strText(*MessageString);
    // Only the table's text loses its ampersands, as in "&Bold" to "Bold"; an indicator's text
    // replaces it afterwards and is passed on unchanged.
    strText.Remove(u'&');
    const UINT nIndicator = CControlCommands(indicators).GetMenuCommandID(CommandID);
    const bool bIndicator = m_pFrame && nIndicator != ID_COMMAND_SEPARATOR;
    if (bIndicator)
        strText = CMyCmdUI(m_pFrame, nIndicator).m_strText;
    // A null answer from the table stays null unless an indicator supplies a text; otherwise it
    // would turn into an empty string.
    if (bIndicator || *MessageString)
        SysReAllocString(MessageString, strText);
    TRACE_MESSAGE(Detail, "Tec.GetMessageString: <lCommandID = ", CommandID, "> <MessageString = ", strText,
                  ">");
    return S_OK;
}

HRESULT CTec::GetHelp(LONG, VARIANT_BOOL, LONG* HelpID) {
    if (HelpID)
        *HelpID = -1;
    return E_NOTIMPL;
}
