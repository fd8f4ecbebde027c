// Selecting, moving and resizing fields.
#include "editor/layout/HLEFormEditor.h"

#include "editor/layout/LLEFormNodeIterator.h"
#include "editor/layout/RectangleDrag.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"

namespace {

using Node = LLEFormNode;
using Tracker = CHLEShapeTracker;

constexpr LogChannel traceChannel = LogChannel::Editor;

bool IsElement(const Node* pNode) { return IsOfKind(pNode, {Node::CombElement, Node::FillTextLine}); }

// Climbs until the parent is of the given kind. If there is no such parent, the topmost node comes
// back, so the result is never null.
Node* GetChildOnWayTo(Node* pNode, int nKindOfParent) {
    while (pNode->parent && pNode->parent->kind != nKindOfParent)
        pNode = pNode->parent;
    return pNode;
}

} // namespace

CHLEFormEditor::CHLEFormEditor(CHLEView* pView)
    : CHLEOverlayEditor(pView, pView->GetLLEDocument().GetFormManager(), MSG_SHOW_FORMTABORDERBAR),
      m_nTool(ID_TEC_FORMDRAW_SELECT) {
    TRACE_SCOPE("CHLEFormEditor.CHLEFormEditor");
    RefreshFormTree();
    trace.LogReturn(0);
}

// Pairs with the GetFormManager call in the constructor.
CHLEFormEditor::~CHLEFormEditor() {
    m_pView->GetLLEDocument().ReleaseFormManager();
    TRACE_MESSAGE(Info, "CHLEFormEditor.~CHLEFormEditor Return ", 0);
}

Node* CHLEFormEditor::FetchTree() {
    Node* pTree = m_pManager->GetFormTree();
    // Renewed with each fetch, so that the flag belongs to the tree that is returned. The search
    // stops at the first form.
    m_bFormPresent = LLEFormNodeIterator(pTree, {Node::Form}).Next() != nullptr;
    return pTree;
}

// ---- what the view passes on ----

void CHLEFormEditor::Draw(CDC* pDC) {
    TRACE_SCOPE("HLEFormEditor.Draw");
    CHLEOverlayEditor::Draw(pDC);
    trace.LogReturn(0);
}

BOOL CHLEFormEditor::OnSetCursor(CPoint point) {
    TRACE_SCOPE("HLEFormEditor.OnSetCursor");
    if (m_nTool == ID_TEC_FORMDRAW_SELECT)
        return trace.LogReturn(CHLEOverlayEditor::OnSetCursor(point));
    ShowToolCursor(point);
    return trace.LogReturn(TRUE);
}

BOOL CHLEFormEditor::OnKey(UINT nKey, BOOL bShift, BOOL bControl) {
    TRACE_SCOPE("HLEFormEditor.OnKey");
    return trace.LogReturn(nKey == VK_DELETE ? OnDeleteKey()
                                             : CHLEOverlayEditor::OnKey(nKey, bShift, bControl));
}

BOOL CHLEFormEditor::OnLButtonDown(CPoint point) {
    TRACE_SCOPE("HLEFormEditor.OnLButtonDown");
    // The tree is refreshed before anything looks at nodes. While the tab order is being set, a
    // press neither draws nor holds a field.
    if (!RefreshFormTree() || IsOrdering())
        return trace.LogReturn(FALSE);
    if (m_nTool == ID_TEC_FORMDRAW_SELECT)
        return trace.LogReturn(HoldSelectedField(point));
    // Runs the whole drag before it returns. The press counts as used even when no field comes of
    // it.
    DrawNewField(point);
    return trace.LogReturn(TRUE);
}

BOOL CHLEFormEditor::TrackSelection(CPoint point, UINT nMessage, LLEFormNode*& pField) {
    TRACE_SCOPE("HLEFormEditor.TrackSelection");
    const BOOL bTaken =
        RefreshFormTree() && (IsOrdering() ? PlaceOrderItemAt(point, nMessage) : SelectAt(point, nMessage));
    // A click that places an item of the tab order is taken too, but it hands out no field.
    pField = bTaken && !IsOrdering() ? m_pCurrent : nullptr;
    return trace.LogReturn(bTaken);
}

void CHLEFormEditor::ClearSelection() {
    TRACE_SCOPE("HLEFormEditor.ClearSelection");
    // Read before the base class clears the selection, since afterwards it could no longer be told
    // whether the image viewer has a mark to remove.
    const bool bMarkedInImage = m_pFocus;
    CHLEOverlayEditor::ClearSelection();
    if (bMarkedInImage)
        m_pView->SetSeletedobjInImgView({});
    trace.LogReturn(0);
}

void CHLEFormEditor::UpdateSelectionShapes() {
    TRACE_SCOPE("HLEFormEditor.UpdateSelectionShapes");
    CHLEOverlayEditor::UpdateSelectionShapes();
    trace.LogReturn(0);
}

// ---- the selected fields ----

// The parts of a comb, and the text of a cell, have their place by what holds them.
void CHLEFormEditor::StyleItem(CSelectionItem& item, bool bFocus) const {
    const bool bElement = IsElement(item.m_pNode);
    const bool bCellText = item.m_pNode->kind == Node::Text && IsOfKind(item.m_pNode->parent, {Node::Cell});
    item.m_Border = {Tracker::STYLE_NONE, ground::onThisScreen(2),
                     bElement ? RGB(0, 0, 0) : ::GetSysColor(COLOR_HIGHLIGHT), RGB(255, 255, 255)};
    item.m_Handles = {bFocus ? Tracker::STYLE_PLAIN : Tracker::STYLE_FRAMED,
                      ground::onThisScreen(bElement ? 5 : 6), bElement ? RGB(64, 64, 64) : RGB(0, 0, 0),
                      RGB(255, 255, 255)};
    // Without active handles these items still show their selection but cannot be resized by
    // themselves.
    item.m_ActiveHandles = bElement || bCellText ? 0 : Tracker::ALL_HANDLES;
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

// A child for which the manager has no shape gets no entry, so it has no place in the list that
// the person orders.
auto CHLEFormEditor::ListOrderEntries() -> std::vector<CFormItem> {
    std::vector<CFormItem> entries;
    for (const Node* pField : GetChildren(m_pOrderContainer))
        if (const LLEShape* pShape = m_pManager->GetShape(pField))
            entries.push_back({pField->id, *pShape});
    return entries;
}

// ---- moving and resizing ----

// A field is moved by its border; a line also by its inside. A graphic keeps its size.
bool CHLEFormEditor::CanGrab(const CSelectionItem& item, int nHandle) const {
    if (nHandle == Tracker::HIT_INSIDE)
        return IsLine(item.m_pNode);
    // A graphic can be held only by the handles of its body, which move it; the handles that would
    // change its size are turned down.
    return item.m_pNode->kind != Node::Graphic || item.IsBodyHandle(nHandle);
}

// The limits in view coordinates: the form around the node, or the whole page for a node that lies
// in no form.
CRect CHLEFormEditor::GetLimits(const Node* pNode) {
    const Node* pForm = FindAncestor(pNode->parent, {Node::Form});
    return pForm ? GetBounds(pForm) : CRect(m_pView->GetLLEDocument().GetPageRect());
}

// The same limits as the engine stores them. Where no form shape is found the result is an empty
// rectangle, not the page as in GetLimits.
CRect CHLEFormEditor::GetStoredLimits(const Node* pNode) const {
    const LLEShape* pForm = m_pManager->GetOriginalShape(FindAncestor(pNode->parent, {Node::Form}));
    return pForm ? CRect(pForm->bound) : CRect();
}

BOOL CHLEFormEditor::HoldSelectedField(CPoint point) {
    if (const Grip grip = FindGrip(point); grip.pItem)
        return TrackGrip(grip, point, LLC_RESHAPEFIELD, grip.nHandle != Tracker::HIT_INSIDE);
    // A handle that cannot be grabbed still uses up the press, so that nothing else is begun with
    // it.
    return m_pFocus && m_pFocus->HitTest(point) > Tracker::HIT_INSIDE; // the handle of a graphic
}

// ---- selecting ----

// The deepest node at the point. Fill texts, combs and tables are found only through their children.
Node* CHLEFormEditor::FieldFromPoint(CPoint point, Node* pNode) {
    const bool bContainer = IsOfKind(pNode, {Node::Form, Node::Cell});
    // Relies on the numbering of the kinds: what comes before Text only groups other nodes and is
    // no hit itself.
    const bool bLeaf = pNode->kind >= Node::Text && !bContainer &&
                       !IsOfKind(pNode, {Node::FillText, Node::Comb, Node::Table});
    if (bLeaf && Contains(pNode, point))
        return pNode;
    // All children are asked, even if the point lies outside their parent. A child without a hit
    // adds a null, so GetRightmost has to cope with nulls. The container itself answers only when
    // no child does.
    std::vector<Node*> hits;
    for (Node* pChild : GetChildren(pNode))
        hits.push_back(FieldFromPoint(point, pChild));
    if (Node* pHit = GetRightmost(hits))
        return pHit;
    return bContainer && Contains(pNode, point) ? pNode : nullptr;
}

// Gives only direct children of a form, so a table or comb comes back whole. DrillInto and
// SelectPicked are what lead further down.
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

BOOL CHLEFormEditor::SelectAt(CPoint point, UINT nMessage) {
    // A double click on a field of the other part makes that part active first. The old selection
    // goes with the part that was left, and the search below then finds the field as one of the
    // active part.
    if (nMessage == WM_LBUTTONDBLCLK && PickField(point, false)) {
        SwitchActivePart();
        ClearSelection();
    }
    if (Node* pPicked = PickField(point, true)) {
        // A field that is selected already is passed on as it is, so that SelectPicked can go a
        // level deeper from it.
        SelectPicked(FindSelectionItem(pPicked) ? pPicked : DrillInto(pPicked, point), point, nMessage);
        m_pCurrent = GetFocusNode();
        return TRUE;
    }
    // A grip may reach beyond its field; a click there must not clear the selection.
    if (FindGrip(point).pItem)
        return TRUE;
    ClearSelection();
    m_pCurrent = nullptr;
    // A rubber band begins only with a single press whose button is still down, and only over a
    // form.
    return nMessage == WM_LBUTTONDOWN && ::GetKeyState(VK_LBUTTON) < 0 && IsOnForm(point) &&
           SelectByRubberBand(point);
}

// Once an element of a comb or a field in a table is selected, the next click selects at that depth.
Node* CHLEFormEditor::DrillInto(Node* pPicked, CPoint point) {
    // The order of the checks matters. A selected node at the point, or its selected parent, wins.
    // Next comes a sibling of the current node: with the second element of a comb current, a click
    // on the fifth gives the fifth. Without a current node the field is taken whole.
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
    // Between cells of one table the choice stops at what lies directly in the cell, so a comb
    // there is selected before its elements.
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
        // Take a comb in a table cell. With the table selected, the element found has the comb as
        // parent, so the comb is next. A click on the comb then gives the element, and a click on
        // the element leads back to the table. An empty cell gives way to its parent.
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
    // With several fields selected no press goes through. Texts and cells let it through anywhere,
    // other kinds only outside a cell.
    return pField && m_selection.size() == 1 &&
           (IsOfKind(pField, {Node::Text, Node::Cell}) || !FindAncestor(pField, {Node::Cell}));
}

// The fields within the band, all of one form. What lies in a table comes with the table.
BOOL CHLEFormEditor::SelectByRubberBand(CPoint point) {
    const std::optional<CRect> band = CRectangleDrag{point}.Run(*m_pView);
    // A drag that gave no rectangle at all still counts as taken. An empty band, as from a mere
    // click, does not.
    if (!band || band->IsRectEmpty() || !RefreshFormTree())
        return !band;
    const auto isWithin = [&](const Node* pNode) {
        const CRect bounds = GetBounds(pNode);
        // A node is within the band only if the band covers all of it; one that is merely touched
        // is left out.
        return !bounds.IsRectEmpty() && (bounds & *band) == bounds;
    };
    std::vector<Node*> taken;
    for (Node* pForm : GetPartChildren()) {
        for (Node* pNode : GetDescendants(pForm)) {
            const Node* pTable = FindAncestor(pNode->parent, {Node::Table});
            if (pNode->kind <= Node::Data && isWithin(pNode) && !(pTable && isWithin(pTable)))
                taken.push_back(pNode);
        }
        // The form itself is taken only when the band covers it and none of its fields was taken.
        if (taken.empty() && isWithin(pForm))
            taken.push_back(pForm);
        if (!taken.empty())
            break;
    }
    SelectAgain(taken);
    return !taken.empty();
}
