// The layout editor's commands, their states and their part of the context menu.
#include "editor/dialogs/HLEBordersAndShadingDlg.h"
#include "editor/dialogs/HLEFormatLineDlg.h"
#include "editor/dialogs/ResourceIds.h"
#include "editor/layout/HLELayoutEditor.h"
#include "editor/layout/ResourceIds.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"
#include "platform/mfc/App.h"

namespace {

using Node = LLELayoutNode;

// The commands that act on all selected elements.
constexpr struct SelectionCommand {
    UINT nID;
    LLE_COMMAND nCommand;
    std::optional<int> nArgument = {};    // before the ids
    std::optional<int> nCheckedKind = {}; // of the one selected element, or of the part that holds the first
} SELECTION_COMMANDS[] = {{ID_TEC_LAYOUT_CONVERT_TEXT, LLC_CONVERT, LLE_CONVERT_TEXT, Node::TextBox},
                          {ID_TEC_LAYOUT_CONVERT_PICTURE, LLC_CONVERT, LLE_CONVERT_PICTURE, Node::Picture},
                          {ID_TEC_LAYOUT_CONVERT_TABLE, LLC_CONVERT, LLE_CONVERT_TABLE, Node::Table},
                          {ID_TEC_LAYOUT_GROUP_FRAME, LLC_FRAME},
                          {ID_TEC_LAYOUT_GROUP_MCAREA, LLC_COLUMNS},
                          {ID_TEC_LAYOUT_UNGROUP, LLC_UNGROUP},
                          {ID_TEC_LAYOUT_DELETE, LLC_ERASE},
                          {ID_TEC_LAYOUT_MOVETO_HEADER, LLC_TOPART, LLE_PART_HEADER, Node::Header},
                          {ID_TEC_LAYOUT_MOVETO_FOOTER, LLC_TOPART, LLE_PART_FOOTER, Node::Footer},
                          {ID_TEC_LAYOUT_MOVETO_BODY, LLC_TOPART, LLE_PART_BODY, Node::Body}};

const SelectionCommand* FindSelectionCommand(UINT nID) {
    const SelectionCommand* pCommand = std::ranges::find(SELECTION_COMMANDS, nID, &SelectionCommand::nID);
    return pCommand == std::end(SELECTION_COMMANDS) ? nullptr : pCommand;
}

} // namespace

BOOL CHLELayoutEditor::IsCommandEnabled(UINT nID) const {
    // The range goes by the numbers of the IDs, so these commands must stay consecutive, and
    // ID_TEC_LAYOUT_TOGGLE_REORDER must lie outside it: otherwise its case below would never be
    // reached.
    const bool bOrderCommand = nID >= ID_TEC_LAYOUT_REORDER_RESTART && nID <= ID_TEC_LAYOUT_REORDER_CANCEL;
    // Numbering and the other commands shut each other out. While numbering, apply gives true and
    // delete false; at other times apply gives false here, and delete goes on to the checks below
    // if there is a tree.
    if (!m_pTree || IsOrdering() || bOrderCommand)
        return IsOrdering() && bOrderCommand;
    if (IsTypeSelected({Node::Unrecognised}))
        return nID == ID_TEC_LAYOUT_CONVERT_TEXT || nID == ID_TEC_LAYOUT_DELETE;

    // Each flag is true as soon as one selected element fits, so a text box selected together with
    // a frame sets both.
    const bool bSimple = IsTypeSelected({Node::TextBox, Node::Picture, Node::Table});
    const bool bComposed = IsTypeSelected({Node::Columns, Node::Frame, Node::Group});
    switch (nID) {
    case ID_TEC_LAYOUT_GROUP_FRAME:
    case ID_TEC_LAYOUT_GROUP_MCAREA:
        // One element under a header or footer is enough to refuse the grouping of all.
        return bSimple && std::ranges::none_of(GetSelectedNodes(), [](Node* pNode) {
                   return FindAncestor(pNode, {Node::Header, Node::Footer}) != nullptr;
               });
    case ID_TEC_LAYOUT_UNGROUP:
        return bComposed;
    case ID_TEC_LAYOUT_DELETE:
        return !m_selection.empty();
    case ID_TEC_LAYOUT_FORMAT_FRAMEDLG:
        return IsOfKind(m_pCurrent, {Node::Picture, Node::Table, Node::Columns, Node::Frame});
    case ID_TEC_LAYOUT_FORMAT_TEXTBOXDLG:
        return IsOfKind(m_pCurrent, {Node::TextBox});
    case ID_TEC_LAYOUT_FORMAT_RULELINEDLG:
        return IsOfKind(m_pCurrent, {Node::RuleLine});
    case ID_TEC_LAYOUT_TOGGLE_REORDER:
        return GetOrderContainer(m_pCurrent) != nullptr;
    default: // converting, and moving to another part
        // The lookup keeps out IDs that aren't in the table. A selection of rule lines alone sets
        // neither flag, so it can be neither converted nor moved.
        return FindSelectionCommand(nID) && (bSimple || bComposed);
    }
}

BOOL CHLELayoutEditor::IsCommandChecked(UINT nID) const {
    const SelectionCommand* pCommand = FindSelectionCommand(nID);
    // IsCommandEnabled also guards the front() below: the commands with a checked kind are enabled
    // only when something is selected.
    if (!pCommand || !pCommand->nCheckedKind || !IsCommandEnabled(nID))
        return FALSE;
    Node* pFirst = m_selection.front()->m_pNode;
    // Two text boxes in the header check the move to the header, for which the first one answers,
    // but not the conversion to text, which needs a single element.
    return pCommand->nCommand == LLC_TOPART
               ? FindAncestor(pFirst, {*pCommand->nCheckedKind}) != nullptr
               : m_selection.size() == 1 && pFirst->kind == pCommand->nCheckedKind;
}

void CHLELayoutEditor::BuildContextMenu(CMenu* pMenu, CPoint point) {
    if (!RefreshTree())
        return;
    if (Node* pNode = m_selection.empty() ? PickElement(point, true) : nullptr)
        SelectNode(pNode); // as a right click does before; the menu key alone doesn't
    // Must come before the offers, as the states of the format and reorder commands are read from
    // m_pCurrent.
    SetCurrentNode(point);
    BOOL bSeparator = TRUE;
    // The exchange runs only when an entry is really added, so the flag stays TRUE over disabled
    // commands and goes to the first entry of a section. If only ungroup and delete are enabled,
    // ungroup gets TRUE and delete FALSE.
    const auto offer = [&](UINT nID, UINT nMenuID) {
        if (IsCommandEnabled(nID))
            HLEAppendMenuResource(pMenu, nMenuID, std::exchange(bSeparator, FALSE));
    };
    // One ID answers for all the conversions, since they are enabled alike. With something
    // unrecognised only the one to text is, hence a menu of its own.
    offer(ID_TEC_LAYOUT_CONVERT_TEXT,
          IsTypeSelected({Node::Unrecognised}) ? IDR_LAYOUT_MENU_CONVERT_TEXT : IDR_LAYOUT_MENU_CONVERT);
    offer(ID_TEC_LAYOUT_GROUP_FRAME, IDR_LAYOUT_MENU_GROUP);
    offer(ID_TEC_LAYOUT_UNGROUP, IDR_LAYOUT_MENU_UNGROUP);
    offer(ID_TEC_LAYOUT_MOVETO_BODY, IDR_LAYOUT_MENU_MOVETO);
    offer(ID_TEC_LAYOUT_DELETE, IDR_LAYOUT_MENU_DELETE);
    bSeparator = TRUE;
    offer(ID_TEC_LAYOUT_FORMAT_FRAMEDLG, IDR_LAYOUT_MENU_FRAME);
    offer(ID_TEC_LAYOUT_FORMAT_TEXTBOXDLG, IDR_LAYOUT_MENU_TEXTBOX);
    offer(ID_TEC_LAYOUT_FORMAT_RULELINEDLG, IDR_LAYOUT_MENU_RULELINE);
    bSeparator = TRUE;
    offer(ID_TEC_LAYOUT_TOGGLE_REORDER, IDR_LAYOUT_MENU_REORDER);
}

BOOL CHLELayoutEditor::OnLayoutCommand(UINT nID) {
    const CReplaceErrorHandler silence(m_pView);
    RefreshTree();
    switch (nID) {
    case ID_TEC_LAYOUT_TOGGLE_REORDER:
        SetReorderMode(GetOrderContainer(m_pCurrent));
        return TRUE;
    case ID_TEC_LAYOUT_REORDER_RESTART:
        RestartNumbering();
        return TRUE;
    case ID_TEC_LAYOUT_REORDER_RELOAD:
        ReloadOrder();
        return TRUE;
    case ID_TEC_LAYOUT_REORDER_APPLY:
        // Outside numbering there is nothing to apply, which counts as success; ApplyOrder itself
        // reads m_pOrderContainer without a test.
        return !IsOrdering() || ApplyOrder();
    case ID_TEC_LAYOUT_REORDER_CANCEL:
        SetReorderMode(nullptr);
        return TRUE;
    case ID_TEC_LAYOUT_FORMAT_FRAMEDLG:
    case ID_TEC_LAYOUT_FORMAT_TEXTBOXDLG:
    case ID_TEC_LAYOUT_FORMAT_RULELINEDLG:
        return EditBorders(nID == ID_TEC_LAYOUT_FORMAT_RULELINEDLG);
    default:
        return ShowResult(ChangeSelected(nID));
    }
}

BOOL CHLELayoutEditor::ChangeSelected(UINT nID) {
    const CWaitCursor wait;
    const SelectionCommand* pCommand = FindSelectionCommand(nID);
    const std::vector<_LS_OBJID> ids = GetSelectedIds();
    if (!pCommand || ids.empty())
        return FALSE;
    // The argument has to precede the ids. Three elements made into a table send
    // LLE_CONVERT_TABLE, the ids and 3; ungrouping them sends just the ids and 3.
    return pCommand->nArgument
               ? m_pView->DoCommand(pCommand->nCommand, *pCommand->nArgument, ids.data(), int(ids.size()))
               : m_pView->DoCommand(pCommand->nCommand, ids.data(), int(ids.size()));
}

// The selection comes back first, so that it moves with its text.
BOOL CHLELayoutEditor::ApplyOrder() {
    // The container and the ids are copied out while the mode that they belong to still lasts. An
    // empty order then ends the mode without a command and counts as success.
    const _LS_OBJID container = m_pOrderContainer->id;
    const std::vector<_LS_OBJID> ids = m_order.GetIDs();
    SetReorderMode(nullptr);
    return ids.empty() || ShowResult(m_pView->DoCommand(LLC_REORDER, container, ids.data(), int(ids.size())));
}

BOOL CHLELayoutEditor::EditBorders(BOOL bRuleLine) {
    if (!m_pCurrent)
        return FALSE;
    if (bRuleLine) {
        CHLEFormatLineDlg dialog(m_pView);
        return EditBorderIn(dialog, LLC_ELEMENTBORDER);
    }
    CHLEBordersAndShadingDlg sheet(IDS_BORDERS_CAPTION, m_pView);
    // The sheet gets the addresses of these pages, so they must live until EditBorderIn has
    // returned.
    CHLEBordersPage borders;
    CHLEShadingPage shading;
    sheet.AddPage(&borders);
    sheet.AddPage(&shading);
    return EditBorderIn(sheet, LLC_ELEMENTBORDER);
}
