// The form editor's commands, their states and their context menu.
#include "editor/dialogs/HLEBordersAndShadingDlg.h"
#include "editor/dialogs/HLEFormatLineDlg.h"
#include "editor/dialogs/ResourceIds.h"
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLELayoutEditor.h"
#include "editor/layout/LLEFormNodeIterator.h"
#include "editor/layout/ResourceIds.h"
#include "editor/layout/SaveFormNode.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"
#include "editor/view/ViewResourceIds.h"
#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"

namespace {

using Node = LLEFormNode;

constexpr LogChannel traceChannel = LogChannel::Editor;

// The groups below take in whatever lies between their first and last id, so the ids of a group
// must stay together. For aligning and stacking the order counts too, since ChangeSelected passes
// on the offset from the first.
bool IsAmong(UINT nID, UINT nFirst, UINT nLast) { return nID >= nFirst && nID <= nLast; }
bool IsTool(UINT nID) { return IsAmong(nID, ID_TEC_FORMDRAW_SELECT, ID_TEC_FORMDRAW_DATAFIELD); }
bool IsAlignment(UINT nID) { return IsAmong(nID, ID_TEC_FORMALIGN_LEFT, ID_TEC_FORMALIGN_CENTERVERT); }
bool IsStacking(UINT nID) { return IsAmong(nID, ID_TEC_FORMORDER_BRINGTOFRONT, ID_TEC_FORMORDER_SENDTOBACK); }
bool IsTabOrder(UINT nID) { return IsAmong(nID, ID_TEC_FORM_TOGGLE_TABORDER, ID_TEC_FORM_TABORDER_CANCEL); }

// By kind, from text on. A line has a dialog of its own.
constexpr UINT APPEARANCE_CAPTIONS[] = {IDS_APPEARANCE_TEXT,        0,
                                        IDS_APPEARANCE_RECTANGLE,   IDS_APPEARANCE_GRAPHIC,
                                        IDS_APPEARANCE_FILLTEXT,    IDS_APPEARANCE_COMB,
                                        IDS_APPEARANCE_CHECKBOX,    IDS_APPEARANCE_CIRCLETEXT,
                                        IDS_APPEARANCE_TABLE,       IDS_APPEARANCE_DATA,
                                        IDS_BORDERS_CAPTION,        IDS_APPEARANCE_COMBELEMENT,
                                        IDS_APPEARANCE_FILLTEXTLINE};

} // namespace

// ---- states ----

BOOL CHLEFormEditor::IsCommandEnabled(UINT nID) const {
    TRACE_SCOPE("HLEFormEditor.IsCommandEnabled");
    return trace.LogReturn(CanRun(nID));
}

// Decides for the menu states and for the Delete key alike. It looks at two nodes that can differ:
// the one with the focus, for commands on the selection, and m_pCurrent, for the two dialogs.
BOOL CHLEFormEditor::CanRun(UINT nID) const {
    // While the tab order is edited, only its own commands run. At other times the one that starts
    // it is the only one of them that is enabled.
    if (IsOrdering() || IsTabOrder(nID))
        return IsOrdering() ? IsTabOrder(nID) : nID == ID_TEC_FORM_TOGGLE_TABORDER;
    if (IsTool(nID))
        return m_pTree && m_bFormPresent;
    const Node* pHolder = m_pFocus ? GetFocusNode()->parent : nullptr;
    // Both need fields that lie directly in the form. Stacking works with a single one, but
    // aligning needs at least two.
    if (IsAlignment(nID) || IsStacking(nID))
        return IsOfKind(pHolder, {Node::Form}) && (IsStacking(nID) || m_selection.size() > 1);

    // Kinds are compared by their order: whatever comes after Node::Form counts as a field.
    const bool bField = m_pCurrent && m_pCurrent->kind > Node::Form;
    switch (nID) {
    case ID_TEC_FORM_APPEARANCEDLG:
        return bField;
    case ID_TEC_FORM_PROPSDLG:
        return bField && m_pCurrent->kind != Node::Cell && m_pCurrent->parent->kind != Node::FillText;
    case ID_TEC_FORM_DELETE:
        return IsOfKind(pHolder, {Node::Form, Node::Cell});
    default:
        // Stepping from field to field needs no selection, since SelectNextField can start at the
        // root. An id that is not known here is disabled.
        return nID == ID_TEC_FORM_NEXTFIELD || nID == ID_TEC_FORM_PREVFIELD;
    }
}

BOOL CHLEFormEditor::IsCommandChecked(UINT nID) const {
    TRACE_SCOPE("HLEFormEditor.IsCommandChecked");
    return trace.LogReturn(nID == ID_TEC_FORM_TOGGLE_TABORDER ? IsOrdering() : nID == m_nTool);
}

// Returns TRUE when the key has been dealt with. A deletion that runs while Delete is held down
// leaves m_bDeleteKeyUsed set; the next call uses the flag up and deletes nothing.
BOOL CHLEFormEditor::OnDeleteKey() {
    if (std::exchange(m_bDeleteKeyUsed, false))
        return TRUE;
    if (m_pView->GetSelected() != HLE_SELECTED_FIELDS || !CanRun(ID_TEC_FORM_DELETE))
        return FALSE;
    OnFormCommand(ID_TEC_FORM_DELETE);
    return TRUE;
}

BOOL CHLEFormEditor::BuildContextMenu(CMenu* pMenu, CPoint point) {
    TRACE_SCOPE("HLEFormEditor.BuildContextMenu");
    if (!RefreshFormTree() || m_pView->GetSelected() == HLE_SELECTED_ELEMENTS)
        return trace.LogReturn(FALSE);
    // The focused field wins over the one under the mouse. The choice is kept in m_pCurrent,
    // because CanRun and EditAppearance go by it when a command of this menu is enabled or run.
    m_pCurrent = m_pFocus ? GetFocusNode() : FieldFromPoint(point, m_pTree);
    if (!m_pCurrent)
        return trace.LogReturn(FALSE);
    const bool bInText = m_pCurrent->kind == Node::Text && m_pView->GetSelected() == HLE_SELECTED_TEXT;
    if (bInText)
        HLEAppendMenuResource(pMenu, IDR_HLE_MENU_GENERAL, FALSE);
    HLEAppendMenuResource(pMenu, IDR_HLE_MENU_CLIPBOARD, bInText);
    HLEAppendMenuResource(pMenu, IDR_HLE_MENU_SELECTALL, FALSE);
    if (m_pCurrent->kind == Node::Graphic)
        HLEAppendMenuResource(pMenu, IDR_HLE_MENU_PICTURE, TRUE);
    if (bInText)
        HLEAppendMenuResource(pMenu, IDR_HLE_MENU_SELECTION, TRUE);
    // The document decides whether links are possible at all; the context then decides between the
    // menu for an existing link and the one that inserts a link.
    if (bInText && m_pView->GetLLEDocument().IsCommandEnabled(LLC_LINK))
        HLEAppendMenuResource(
            pMenu, m_pView->GetSelectionContext().link ? IDR_HLE_MENU_LINK : IDR_HLE_MENU_LINK_INSERT, TRUE);
    HLEAppendMenuResource(pMenu, IDR_FORM_MENU_FIELD, TRUE);
    return trace.LogReturn(TRUE);
}

// ---- running them ----

BOOL CHLEFormEditor::OnFormCommand(UINT nID) {
    TRACE_SCOPE("HLEFormEditor.OnFormCommand");
    const CReplaceErrorHandler silence(m_pView);
    // Each command ends the tool in use, even one that picks another tool, which Run then sets.
    // The tree is refreshed before Run, because Run works with pointers to its nodes.
    CancelTool();
    return trace.LogReturn(RefreshFormTree() && Run(nID));
}

// Tools, tab order, stepping and appearance are dealt with first and return on their own. The
// other commands go through the saving and restoring of the selection below.
BOOL CHLEFormEditor::Run(UINT nID) {
    if (IsTool(nID)) {
        m_pView->TakeFocus();
        m_nTool = nID;
        // Going back to the select tool returns FALSE, picking one that draws returns TRUE.
        return nID != ID_TEC_FORMDRAW_SELECT;
    }
    if (IsTabOrder(nID))
        return OnTabOrderCommand(nID);
    if (nID == ID_TEC_FORM_NEXTFIELD || nID == ID_TEC_FORM_PREVFIELD) {
        SelectNextField(nID == ID_TEC_FORM_PREVFIELD);
        return TRUE;
    }
    if (nID == ID_TEC_FORM_APPEARANCEDLG)
        return EditAppearance();

    // These may change the tree, which drops the selection.
    std::vector<Node*> selected = GetSelectedNodes();
    // The current node goes in last, so it is also the last one to be selected again.
    selected.push_back(m_pCurrent);
    // Has to be made before the command runs: afterwards the nodes are looked up anew, as the old
    // pointers may no longer fit the tree.
    const CSaveFormNode saved(*m_pManager, selected);
    const BOOL bDone = nID == ID_TEC_FORM_PROPSDLG ? EditProperties() : ShowResult(ChangeSelected(nID));
    if (bDone)
        SelectAgain(saved.LookupNodes());
    return bDone;
}

// Clears the layout editor's selection as well as its own, so only the given nodes end up
// selected. m_pCurrent is read last, when the focus has settled on one of them.
void CHLEFormEditor::SelectAgain(const std::vector<Node*>& nodes) {
    if (CHLELayoutEditor* pLayoutEditor = m_pView->GetLayoutEditor())
        pLayoutEditor->ClearSelection();
    ClearSelection();
    for (Node* pNode : nodes)
        SelectNode(pNode);
    m_pCurrent = GetFocusNode();
}

BOOL CHLEFormEditor::GetSelectedObjectIDs(std::vector<_LS_OBJID>& ids, int& nFocus) const {
    if (!m_pFocus)
        return FALSE;
    ids = GetSelectedIds();
    // The position of the focused field within ids, not its id: with ids 12, 15, 20 and the focus
    // on 15 it is 1.
    nFocus = int(std::ranges::find(ids, GetFocusNode()->id) - ids.begin());
    return TRUE;
}

BOOL CHLEFormEditor::ChangeSelected(UINT nID) {
    const CWaitCursor wait;
    std::vector<_LS_OBJID> ids;
    int nFocus = 0;
    if (!GetSelectedObjectIDs(ids, nFocus))
        return FALSE;
    // The engine gets the offset of the command in its group, so ID_TEC_FORMALIGN_LEFT sends 0 and
    // the id after it 1. Only aligning also passes the index of the focused field.
    const int nCount = int(ids.size());
    if (IsAlignment(nID))
        return m_pView->DoCommand(LLC_ALIGNFIELDS, int(nID - ID_TEC_FORMALIGN_LEFT), ids.data(), nCount,
                                  nFocus);
    if (IsStacking(nID))
        return m_pView->DoCommand(LLC_FIELDORDER, int(nID - ID_TEC_FORMORDER_BRINGTOFRONT), ids.data(),
                                  nCount);
    if (nID != ID_TEC_FORM_DELETE)
        return FALSE;
    // GetKeyState is negative while the key is down, which tells a deletion by key from one chosen
    // in a menu. OnDeleteKey reads the flag.
    m_bDeleteKeyUsed = ::GetKeyState(VK_DELETE) < 0;
    m_pView->SetSeletedobjInImgView({});
    return m_pView->DoCommand(LLC_ERASEFIELDS, ids.data(), nCount);
}

void CHLEFormEditor::SelectNextField(BOOL bBack) {
    // Starts at the focused field, or at the root if there is none. Cells and FillTextLine nodes
    // are not among the kinds, so stepping passes over them. At either end the iterator gives null
    // and the selection stays.
    LLEFormNodeIterator fields(m_pFocus ? GetFocusNode() : m_pTree,
                               {Node::Text, Node::Line, Node::Rectangle, Node::Graphic, Node::FillText,
                                Node::Comb, Node::CheckBox, Node::CircleText, Node::Table, Node::Data,
                                Node::CombElement});
    if (Node* pField = bBack ? fields.Prev() : fields.Next())
        SelectAgain({pField});
}

// There is no tab order while header and footer are edited.
void CHLEFormEditor::SetTabOrderMode(BOOL bOn) {
    // A null tree turns the mode off.
    SetOrderMode(bOn ? m_pManager->GetTabOrderTree() : nullptr);
}

BOOL CHLEFormEditor::OnTabOrderCommand(UINT nID) {
    if (!IsOrdering()) {
        SetTabOrderMode(nID == ID_TEC_FORM_TOGGLE_TABORDER);
    } else if (nID == ID_TEC_FORM_TABORDER_RESTART) {
        RestartNumbering();
    } else if (nID == ID_TEC_FORM_TABORDER_RELOAD) {
        ReloadTabOrder();
    } else {
        // The order is copied out while the mode is still on and applied after it has ended.
        // Commands other than apply, such as cancel or a second toggle, drop it, and an empty
        // order is not sent.
        const std::vector<_LS_OBJID> ids = m_order.GetIDs();
        SetTabOrderMode(FALSE);
        if (nID == ID_TEC_FORM_TABORDER_APPLY && !ids.empty())
            return ShowResult(m_pView->DoCommand(LLC_TABORDER, ids.data(), int(ids.size())));
    }
    return TRUE;
}

BOOL CHLEFormEditor::EditAppearance() {
    if (!m_pCurrent || m_pCurrent->kind < Node::Text)
        return FALSE;
    const int nKind = m_pCurrent->kind;
    // A line returns here, before its 0 in APPEARANCE_CAPTIONS could be used as a caption.
    if (nKind == Node::Line) {
        CHLEFormatLineDlg dialog(m_pView);
        return EditBorderIn(dialog, LLC_FIELDBORDER);
    }

    const bool bCellText = nKind == Node::Text && m_pCurrent->parent->kind == Node::Cell;
    const DWORD dwOptions =
        bCellText || nKind == Node::Table || nKind == Node::Cell ? HLE_OPTIONS_DISABLED : HLE_OPTIONS_SHOWN;
    CHLEBordersAndShadingDlg sheet(APPEARANCE_CAPTIONS[nKind - Node::Text], m_pView);
    // The sheet keeps only pointers to its pages, so all three have to live until EditBorderIn
    // returns.
    CHLEBordersPage borders(dwOptions);
    CHLEShadingPage shading(dwOptions);
    CHLEShadowPage shadow;
    // The kind decides on the pages: a CircleText gets shading alone, a graphic borders and
    // shadow, text in a cell borders and shading.
    if (nKind != Node::CircleText)
        sheet.AddPage(&borders);
    if (nKind != Node::Graphic)
        sheet.AddPage(&shading);
    if (!bCellText && !IsOfKind(m_pCurrent, {Node::CircleText, Node::CombElement, Node::FillTextLine}))
        sheet.AddPage(&shadow);
    return EditBorderIn(sheet, LLC_FIELDBORDER);
}
