// The form editor's commands, their states and their context menu.
#include "editor/dialogs/HLEBordersAndShadingDlg.h"
#include "editor/dialogs/HLEFormatLineDlg.h"
#include "editor/dialogs/ResourceIds.h"
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/ResourceIds.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"
#include "editor/view/ViewResourceIds.h"
#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"

namespace {

using Node = LLEFormNode;

constexpr LogChannel traceChannel = LogChannel::Editor;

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
    if (IsOrdering() || IsTabOrder(nID))
        return IsOrdering() ? IsTabOrder(nID) : nID == ID_TEC_FORM_TOGGLE_TABORDER;
    if (IsTool(nID))
        return !GetPartChildren(true).empty() || !GetPartChildren(false).empty();
    const Node* pHolder = m_pFocus ? GetFocusNode()->parent : nullptr;
    if (IsAlignment(nID) || IsStacking(nID))
        return IsOfKind(pHolder, {Node::Form}) && (IsStacking(nID) || m_selection.size() > 1);

    const bool bField = m_pCurrent && m_pCurrent->kind > Node::Form;
    switch (nID) {
    case ID_TEC_FORM_APPEARANCEDLG:
        return bField;
    case ID_TEC_FORM_PROPSDLG:
        return bField && m_pCurrent->kind != Node::Cell && m_pCurrent->parent->kind != Node::FillText;
    case ID_TEC_FORM_DELETE:
        return IsOfKind(pHolder, {Node::Form, Node::Cell});
    default:
        return nID == ID_TEC_FORM_NEXTFIELD || nID == ID_TEC_FORM_PREVFIELD;
    }
}

BOOL CHLEFormEditor::IsCommandChecked(UINT nID) const {
    return nID == ID_TEC_FORM_TOGGLE_TABORDER ? IsOrdering() : nID == m_nTool;
}

BOOL CHLEFormEditor::DoesDeleteKeyApply() const {
    const int nSelection = m_pView->GetSelection()->GetType();
    return IsCommandEnabled(ID_TEC_FORM_DELETE) &&
           (!m_pView->GetLLEDocument().IsCommandEnabled(LLC_TYPE) || nSelection == LLE_SELECTION_CELLS);
}

BOOL CHLEFormEditor::OnDeleteKey() {
    return std::exchange(m_bDeleteKeyUsed, false) ||
           (DoesDeleteKeyApply() && (OnFormCommand(ID_TEC_FORM_DELETE), TRUE));
}

BOOL CHLEFormEditor::BuildContextMenu(CMenu* pMenu, CPoint point) {
    TRACE_SCOPE("HLEFormEditor.BuildContextMenu");
    if (!RefreshTree())
        return FALSE;
    m_pCurrent = m_pFocus ? GetFocusNode() : FieldFromPoint(point, m_pTree);
    if (!m_pCurrent)
        return FALSE;
    const bool bInText = m_pCurrent->kind == Node::Text &&
                         m_pView->GetSelection()->GetType() & (LLE_SELECTION_TEXT | LLE_SELECTION_CARET);
    if (bInText)
        HLEAppendMenuResource(pMenu, IDR_HLE_MENU_GENERAL, FALSE);
    HLEAppendMenuResource(pMenu, IDR_HLE_MENU_CLIPBOARD, bInText);
    HLEAppendMenuResource(pMenu, IDR_HLE_MENU_SELECTALL, FALSE);
    if (m_pCurrent->kind == Node::Graphic)
        HLEAppendMenuResource(pMenu, IDR_HLE_MENU_PICTURE, TRUE);
    if (bInText)
        HLEAppendMenuResource(pMenu, IDR_HLE_MENU_SELECTION, TRUE);
    if (bInText && m_pView->GetLLEDocument().IsCommandEnabled(LLC_LINK))
        HLEAppendMenuResource(
            pMenu, m_pView->GetSelectionContext().link ? IDR_HLE_MENU_LINK : IDR_HLE_MENU_LINK_INSERT, TRUE);
    HLEAppendMenuResource(pMenu, IDR_FORM_MENU_FIELD, TRUE);
    return TRUE;
}

// ---- running them ----

BOOL CHLEFormEditor::OnFormCommand(UINT nID) {
    TRACE_SCOPE("HLEFormEditor.OnFormCommand");
    const CReplaceErrorHandler silence(m_pView);
    CancelTool();
    if (!RefreshTree())
        return FALSE;
    if (IsTool(nID)) {
        m_pView->TakeFocus();
        m_nTool = nID;
        return nID != ID_TEC_FORMDRAW_SELECT;
    }
    if (IsTabOrder(nID))
        return OnTabOrderCommand(nID);
    if (nID == ID_TEC_FORM_NEXTFIELD || nID == ID_TEC_FORM_PREVFIELD)
        return SelectNextField(nID == ID_TEC_FORM_PREVFIELD);
    if (nID == ID_TEC_FORM_APPEARANCEDLG)
        return EditAppearance();

    // These may change the tree, which drops the selection.
    const std::vector<_LS_OBJID> ids = GetSelectedIDs();
    const std::optional<_LS_OBJID> current = m_pCurrent ? std::optional(m_pCurrent->id) : std::nullopt;
    const BOOL bDone = nID == ID_TEC_FORM_PROPSDLG ? EditProperties() : ShowResult(ChangeSelected(nID));
    if (bDone)
        SelectAgain(ids, current);
    return bDone;
}

void CHLEFormEditor::SelectAgain(const std::vector<_LS_OBJID>& ids, std::optional<_LS_OBJID> current) {
    const auto select = [&](_LS_OBJID id) {
        const std::vector<Node*> nodes = GetDescendants(m_pTree);
        if (const auto node = std::ranges::find(nodes, id, &Node::id); node != nodes.end())
            SelectNode(*node);
    };
    ClearSelection();
    std::ranges::for_each(ids, select);
    if (current)
        select(*current);
    m_pCurrent = GetFocusNode();
}

BOOL CHLEFormEditor::ChangeSelected(UINT nID) {
    const CWaitCursor wait;
    const std::vector<_LS_OBJID> ids = GetSelectedIDs();
    const int nCount = int(ids.size());
    if (!m_pFocus)
        return FALSE;
    if (IsAlignment(nID)) {
        const int nFocus = int(std::ranges::find(ids, GetFocusNode()->id) - ids.begin());
        return m_pView->DoCommand(LLC_ALIGNFIELDS, int(nID - ID_TEC_FORMALIGN_LEFT), ids.data(), nCount,
                                  nFocus);
    }
    if (IsStacking(nID))
        return m_pView->DoCommand(LLC_FIELDORDER, int(nID - ID_TEC_FORMORDER_BRINGTOFRONT), ids.data(),
                                  nCount);
    if (nID != ID_TEC_FORM_DELETE)
        return FALSE;
    m_bDeleteKeyUsed = ::GetKeyState(VK_DELETE) < 0;
    m_pView->SetSeletedobjInImgView({});
    return m_pView->DoCommand(LLC_ERASEFIELDS, ids.data(), nCount);
}

BOOL CHLEFormEditor::SelectNextField(BOOL bBack) {
    std::vector<Node*> nodes = GetDescendants(m_pTree);
    if (bBack)
        std::ranges::reverse(nodes);
    const auto from = m_pFocus ? std::ranges::find(nodes, GetFocusNode()) + 1 : nodes.begin();
    const auto next = std::find_if(from, nodes.end(), [](const Node* pNode) {
        return (pNode->kind >= Node::Text && pNode->kind <= Node::Data) || pNode->kind == Node::CombElement;
    });
    if (next != nodes.end())
        SelectAgain({}, (*next)->id);
    return TRUE;
}

BOOL CHLEFormEditor::OnTabOrderCommand(UINT nID) {
    if (!IsOrdering()) {
        if (nID == ID_TEC_FORM_TOGGLE_TABORDER)
            SetOrderMode(GetTabOrderTree());
    } else if (nID == ID_TEC_FORM_TABORDER_RESTART) {
        RestartNumbering();
    } else if (nID == ID_TEC_FORM_TABORDER_RELOAD) {
        ReloadOrder();
    } else {
        const std::vector<_LS_OBJID> ids = m_order.GetIDs();
        SetOrderMode(nullptr);
        if (nID == ID_TEC_FORM_TABORDER_APPLY && !ids.empty())
            return ShowResult(m_pView->DoCommand(LLC_TABORDER, ids.data(), int(ids.size())));
    }
    return TRUE;
}

BOOL CHLEFormEditor::EditAppearance() {
    LLEBorderAttr border;
    if (!m_pCurrent || m_pCurrent->kind < Node::Text || !m_pManager->GetBorderAttr(m_pCurrent, border))
        return FALSE;
    const auto edit = [&](auto& dialog) {
        dialog.m_border = border;
        return RunDialog([&] { return dialog.DoModal(); }) &&
               ShowResult(m_pView->DoCommand(LLC_FIELDBORDER, m_pCurrent->id, &dialog.m_border));
    };
    const int nKind = m_pCurrent->kind;
    if (nKind == Node::Line) {
        CHLEFormatLineDlg dialog(m_pView);
        return edit(dialog);
    }

    const bool bCellText = nKind == Node::Text && m_pCurrent->parent->kind == Node::Cell;
    const DWORD dwOptions =
        bCellText || nKind == Node::Table || nKind == Node::Cell ? HLE_OPTIONS_DISABLED : HLE_OPTIONS_SHOWN;
    CHLEBordersAndShadingDlg sheet(APPEARANCE_CAPTIONS[nKind - Node::Text], m_pView);
    CHLEBordersPage borders(dwOptions);
    CHLEShadingPage shading(dwOptions);
    CHLEShadowPage shadow;
    if (nKind != Node::CircleText)
        sheet.AddPage(&borders);
    if (nKind != Node::Graphic)
        sheet.AddPage(&shading);
    if (!bCellText && !IsOfKind(m_pCurrent, {Node::CircleText, Node::CombElement, Node::FillTextLine}))
        sheet.AddPage(&shadow);
    return edit(sheet);
}
