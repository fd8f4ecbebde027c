// Selecting, moving and resizing fields.
#include "editor/layout/HLEFormEditor.h"

#include "editor/layout/RectangleDrag.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"
#include "frame/control/TraceScope.h"

namespace {

using Node = LLEFormNode;

constexpr LogChannel traceChannel = LogChannel::Editor;

bool IsElement(const Node* pNode) { return IsOfKind(pNode, {Node::CombElement, Node::FillTextLine}); }

Node* GetChildOnWayTo(Node* pNode, int nKindOfParent) {
    while (pNode->parent && pNode->parent->kind != nKindOfParent)
        pNode = pNode->parent;
    return pNode;
}

} // namespace

CHLEFormEditor::CHLEFormEditor(CHLEView* pView)
    : CHLEOverlayEditor(pView, pView->GetLLEDocument().GetFormManager(), MSG_SHOW_FORMTABORDERBAR),
      m_nTool(ID_TEC_FORMDRAW_SELECT) {
    RefreshTree();
}

CHLEFormEditor::~CHLEFormEditor() { m_pView->GetLLEDocument().ReleaseFormManager(); }

// ---- the selected fields ----

// The parts of a comb, and the text of a cell, have their place by what holds them.
void CHLEFormEditor::StyleItem(CSelectionItem& item, bool bFocus) const {
    enum { STYLE_NONE, STYLE_PLAIN, STYLE_FRAMED };
    const bool bElement = IsElement(item.m_pNode);
    const bool bCellText = item.m_pNode->kind == Node::Text && IsOfKind(item.m_pNode->parent, {Node::Cell});
    item.m_Border = {STYLE_NONE, 2, bElement ? RGB(0, 0, 0) : ::GetSysColor(COLOR_HIGHLIGHT),
                     RGB(255, 255, 255)};
    item.m_Handles = {bFocus ? STYLE_PLAIN : STYLE_FRAMED, bElement ? 5 : 6,
                      bElement ? RGB(64, 64, 64) : RGB(0, 0, 0), RGB(255, 255, 255)};
    item.m_ActiveHandles = bElement || bCellText ? 0 : 255;
}

void CHLEFormEditor::OnFocusItemChanged() {
    CRect bounds;
    m_pFocus->GetBoundRect(bounds);
    m_pManager->SelectObject(GetFocusNode());
    OnFocusShapeChanged();
    m_pView->ShowSelection(TRUE);
    if (::GetKeyState(VK_LBUTTON) >= 0) // the page must not move under a press
        m_pView->EnsureRectVisible(bounds);
}

void CHLEFormEditor::OnFocusShapeChanged() { m_pView->SetSeletedobjInImgView(GetBounds(GetFocusNode())); }

std::vector<CHLEOrderList::Entry> CHLEFormEditor::ListOrderEntries() {
    std::vector<CHLEOrderList::Entry> entries;
    for (const Node* pField : GetChildren(m_pOrderContainer))
        if (const LLEShape* pShape = m_pManager->GetShape(pField))
            entries.push_back({pField->id, *pShape});
    return entries;
}

// ---- moving and resizing ----

// A field is moved by its border; a line also by its inside. A graphic keeps its size.
bool CHLEFormEditor::CanGrab(const CSelectionItem& item, int nHandle) const {
    if (nHandle == 0)
        return IsLine(item.m_pNode);
    return item.m_pNode->kind != Node::Graphic || item.IsBodyHandle(nHandle);
}

CRect CHLEFormEditor::GetLimits(const Node* pNode) {
    const Node* pForm = FindAncestor(pNode->parent, {Node::Form});
    return pForm ? GetBounds(pForm) : CRect(m_pView->GetLLEDocument().GetPageRect());
}

// From the stored shape, so that an edge which has not moved stays exactly where it is.
LLEShape CHLEFormEditor::ToTwips(const Node* pNode, LLEShape shape, bool bMoved) {
    const LLEShape* pStored = m_pManager->GetOriginalShape(pNode);
    if (IsLine(pNode) || !pStored || (!bMoved && shape.IsIrregular()))
        return CHLEOverlayEditor::ToTwips(pNode, shape, bMoved);
    const CRect by = GetEdgeOffsets(pNode, shape), former = pStored->bound;
    CRect rect(former.left + by.left, former.top + by.top, former.right + by.right,
               former.bottom + by.bottom);
    const LLEShape* pForm = m_pManager->GetOriginalShape(FindAncestor(pNode->parent, {Node::Form}));
    const CRect limits = pForm ? CRect(pForm->bound) : rect;
    if (!bMoved)
        return rect & limits;
    shape = *pStored;
    shape.Offset(std::max(limits.left, std::min(rect.left, limits.right - former.Width())) - former.left,
                 std::max(limits.top, std::min(rect.top, limits.bottom - former.Height())) - former.top);
    return shape;
}

BOOL CHLEFormEditor::OnLButtonDown(CPoint point) {
    TRACE_SCOPE("HLEFormEditor.OnLButtonDown");
    if (!RefreshTree() || IsOrdering())
        return FALSE;
    if (m_nTool != ID_TEC_FORMDRAW_SELECT) {
        DrawNewField(point);
        return TRUE;
    }
    if (const Grip grip = FindGrip(point); grip.pItem)
        return TrackGrip(grip, point, LLC_RESHAPEFIELD, grip.nHandle != 0);
    return m_pFocus && m_pFocus->HitTest(point) > 0; // the handle of a graphic
}

// ---- selecting ----

// The deepest node at the point. Fill texts, combs and tables are found only through their children.
Node* CHLEFormEditor::FieldFromPoint(CPoint point, Node* pNode) {
    const bool bContainer = IsOfKind(pNode, {Node::Form, Node::Cell});
    const bool bLeaf = pNode->kind >= Node::Text && !bContainer &&
                       !IsOfKind(pNode, {Node::FillText, Node::Comb, Node::Table});
    if (bLeaf && Contains(pNode, point))
        return pNode;
    std::vector<Node*> hits;
    for (Node* pChild : GetChildren(pNode))
        hits.push_back(FieldFromPoint(point, pChild));
    if (Node* pHit = GetRightmost(hits))
        return pHit;
    return bContainer && Contains(pNode, point) ? pNode : nullptr;
}

Node* CHLEFormEditor::PickField(CPoint point, bool bOfActivePart) {
    std::vector<Node*> hits;
    for (const Node* pForm : GetPartChildren(bOfActivePart))
        if (const std::vector<Node*> fields = GetChildren(pForm); Contains(pForm, point))
            std::copy_if(fields.rbegin(), fields.rend(), std::back_inserter(hits),
                         [&](const Node* pField) { return Contains(pField, point); });
    return GetRightmost(hits);
}

BOOL CHLEFormEditor::IsOnForm(CPoint point) {
    return std::ranges::any_of(GetPartChildren(), [&](const Node* pForm) { return Contains(pForm, point); });
}

BOOL CHLEFormEditor::TrackSelection(CPoint point, UINT nMessage, LLEFormNode*& pField) {
    TRACE_SCOPE("HLEFormEditor.TrackSelection");
    pField = nullptr;
    if (!RefreshTree())
        return FALSE;
    if (IsOrdering())
        return PlaceOrderItemAt(point, nMessage);

    if (nMessage == WM_LBUTTONDBLCLK && PickField(point, false)) {
        SwitchActivePart();
        ClearSelection();
    }
    if (Node* pPicked = PickField(point, true)) {
        SelectPicked(FindSelectionItem(pPicked) ? pPicked : DrillInto(pPicked, point), point, nMessage);
        pField = m_pCurrent = GetFocusNode();
        return TRUE;
    }
    if (!m_selection.empty())
        m_pView->SetSeletedobjInImgView({});
    ClearSelection();
    m_pCurrent = nullptr;
    return nMessage == WM_LBUTTONDOWN && ::GetKeyState(VK_LBUTTON) < 0 && IsOnForm(point) &&
           SelectByRubberBand(point);
}

// Who has come down into a comb or table stays at that depth with the next click.
Node* CHLEFormEditor::DrillInto(Node* pPicked, CPoint point) {
    Node* pDeepest = FieldFromPoint(point, pPicked);
    if (!pDeepest || pDeepest == pPicked)
        return pPicked;
    if (FindSelectionItem(pDeepest))
        return pDeepest;
    if (FindSelectionItem(pDeepest->parent))
        return pDeepest->parent;
    if (!m_pCurrent || m_pCurrent == pDeepest)
        return pPicked;
    if (m_pCurrent->parent == pDeepest->parent)
        return pDeepest;
    const bool bInCellsOfOneTable =
        FindAncestor(m_pCurrent->parent, {Node::Cell}) && FindAncestor(pDeepest->parent, {Node::Cell}) &&
        FindAncestor(m_pCurrent, {Node::Table}) == FindAncestor(pDeepest, {Node::Table});
    return bInCellsOfOneTable ? GetChildOnWayTo(pDeepest, Node::Cell) : pPicked;
}

void CHLEFormEditor::SelectPicked(Node* pPicked, CPoint point, UINT nMessage) {
    CSelectionItem* pItem = FindSelectionItem(pPicked);
    if (!pItem) {
        const bool bAdds = ::GetKeyState(VK_SHIFT) < 0 || ::GetKeyState(VK_CONTROL) < 0;
        if (!bAdds || (m_pFocus && GetFocusNode()->parent != pPicked->parent)) // only siblings go together
            ClearSelection();
        SelectNode(pPicked);
    } else if (!ClickSelectedItem(pItem, nMessage)) {
        // Each plain click goes one level deeper, and from the deepest back to the field.
        Node* pNext = FieldFromPoint(point, pPicked);
        if (!pNext)
            pNext = pPicked;
        else if (pNext == pPicked)
            pNext = GetChildOnWayTo(pPicked, Node::Form);
        else if (pNext->kind == Node::Cell || (pNext->parent != pPicked && pNext->parent->kind != Node::Cell))
            pNext = pNext->parent;
        SelectOnly(SelectNode(pNext));
    }
}

BOOL CHLEFormEditor::LetsPressThrough(const LLEFormNode* pField) const {
    return pField && m_selection.size() == 1 &&
           (IsOfKind(pField, {Node::Text, Node::Cell}) || !FindAncestor(pField, {Node::Cell}));
}

// The fields within the band, all of one form. What lies in a table comes with the table.
BOOL CHLEFormEditor::SelectByRubberBand(CPoint point) {
    const std::optional<CRect> band = CRectangleDrag{point}.Run(*m_pView);
    if (!band || band->IsRectEmpty() || !RefreshTree())
        return !band;
    const auto isWithin = [&](const Node* pNode) {
        const CRect bounds = GetBounds(pNode);
        return !bounds.IsRectEmpty() && (bounds & *band) == bounds;
    };
    std::vector<Node*> taken;
    for (Node* pForm : GetPartChildren()) {
        for (Node* pNode : GetDescendants(pForm)) {
            const Node* pTable = FindAncestor(pNode->parent, {Node::Table});
            if (pNode->kind <= Node::Data && isWithin(pNode) && !(pTable && isWithin(pTable)))
                taken.push_back(pNode);
        }
        if (taken.empty() && isWithin(pForm))
            taken.push_back(pForm);
        if (!taken.empty())
            break;
    }
    for (Node* pNode : taken)
        SelectNode(pNode);
    m_pCurrent = GetFocusNode();
    return !taken.empty();
}
