// Selecting and resizing elements, and what the layout editor draws.
#include "editor/layout/HLELayoutEditor.h"

#include "editor/view/HLEView.h"
#include "frame/control/Platform.h"
#include "frame/text/HLEMeasure.h"

#include <cmath>

namespace {

using Node = LLELayoutNode;
using Tracker = CHLEShapeTracker;

// By kind.
constexpr COLORREF COLORS[] = {RGB(0, 0, 0),     RGB(0, 0, 0),     RGB(0, 0, 0),       RGB(153, 81, 51),
                               RGB(81, 153, 81), RGB(81, 81, 153), RGB(148, 114, 182), RGB(80, 80, 80),
                               RGB(255, 128, 0), RGB(80, 80, 80),  RGB(128, 128, 128)};
constexpr int BORDER_WIDTH = 2, HANDLE_SIZE = 6; // on a screen of 96 dpi

// Its shape follows from what it holds.
bool HasFixedShape(const Node* pNode) { return IsOfKind(pNode, {Node::Columns, Node::Group}); }

// COLORS is indexed by kind and must follow its numbering. The cast turns a negative kind into a
// huge one, so a single comparison catches both ends; a kind outside the table is drawn in black.
CHLEShapeTracker::LineStyle BorderOf(const Node* pNode) {
    return {Tracker::STYLE_PLAIN, ground::onThisScreen(BORDER_WIDTH),
            size_t(pNode->kind) < std::size(COLORS) ? COLORS[pNode->kind] : 0, RGB(255, 255, 255)};
}

} // namespace

CHLELayoutEditor::CHLELayoutEditor(CHLEView* pView)
    : CHLEOverlayEditor(pView, pView->GetLLEDocument().GetLayoutManager(), MSG_SHOW_LAYOUTREORDERBAR) {
    RefreshTree();
}

// Gives back what the constructor obtained with GetLayoutManager, so the two calls must stay
// paired.
CHLELayoutEditor::~CHLELayoutEditor() { m_pView->GetLLEDocument().ReleaseLayoutManager(); }

// ---- selecting ----

bool CHLELayoutEditor::IsTypeSelected(std::initializer_list<int> kinds) const {
    // One fitting element is enough, and an empty selection gives false.
    return std::ranges::any_of(m_selection,
                               [&](const auto& pItem) { return IsOfKind(pItem->m_pNode, kinds); });
}

// What was not recognised is only ever selected alone.
bool CHLELayoutEditor::MaySelect(const Node* pNode) const {
    return m_selection.empty() ||
           (pNode->kind != Node::Unrecognised && !IsTypeSelected({Node::Unrecognised}));
}

// Goes down the tree but stops at the first listed kind that contains the point: over a text box
// within a frame, the result is the frame. A group isn't listed, so its members are searched
// instead.
Node* CHLELayoutEditor::NodeFromPoint(CPoint point, Node* pNode) {
    if (IsOfKind(pNode,
                 {Node::TextBox, Node::Picture, Node::Table, Node::Columns, Node::Frame, Node::RuleLine}) &&
        Contains(pNode, point))
        return pNode;
    // A child that misses adds a null, so GetRightmost must go on accepting nulls and an empty
    // list.
    std::vector<Node*> hits;
    for (Node* pChild : GetChildren(pNode))
        hits.push_back(NodeFromPoint(point, pChild));
    return GetRightmost(hits);
}

void CHLELayoutEditor::SetCurrentNode(CPoint point) {
    Node* pNode = NodeFromPoint(point, m_pTree);
    m_pCurrent = pNode ? pNode : GetFocusNode();
}

// A group covers much that isn't its own, so it yields to other elements unless it lies within one of them.
Node* CHLELayoutEditor::PickElement(CPoint point, bool bOfActivePart) {
    std::vector<Node*> hits = GetPartChildren(bOfActivePart);
    std::erase_if(hits, [&](const Node* pNode) { return !Contains(pNode, point); });
    // Runs over a copy, because the loop erases from hits.
    for (const Node* pGroup : std::vector(hits)) {
        const CRect group = GetBounds(pGroup);
        // PtInRect leaves out the right and bottom edges, so a group never counts as its own
        // holder: bounds from (0, 0) to (100, 50) don't contain (100, 50).
        const auto holdsGroup = [&](const Node* pOther) {
            return GetBounds(pOther).PtInRect(group.TopLeft()) &&
                   GetBounds(pOther).PtInRect(group.BottomRight());
        };
        // The size is read anew each time, so the last hit always stays. Of two overlapping groups
        // with nothing else at the point, the first is dropped and the second is picked.
        if (pGroup->kind == Node::Group && hits.size() > 1 && std::ranges::none_of(hits, holdsGroup))
            std::erase(hits, pGroup);
    }
    return GetRightmost(hits);
}

BOOL CHLELayoutEditor::OnButtonDown(CPoint point, UINT nMessage) {
    if (!RefreshTree())
        return FALSE;
    if (IsOrdering()) {
        PlaceOrderItemAt(point, nMessage);
        return TRUE;
    }

    // A double click on an element outside the active part switches parts. This has to happen
    // before the pick below, which then finds the element in the part that has just become active.
    if (nMessage == WM_LBUTTONDBLCLK && PickElement(point, false)) {
        SwitchActivePart();
        ClearSelection();
    }
    Node* pPicked = PickElement(point, true);
    if (!pPicked && FindGrip(point).pItem) // a click on a handle keeps the element selected
        return TRUE;
    if (!pPicked) {
        ClearSelection();
        m_pCurrent = nullptr;
        return FALSE;
    }
    const bool bWord = nMessage == WM_LBUTTONDBLCLK; // that is meant, also with Ctrl
    if (CSelectionItem* pItem = FindSelectionItem(pPicked)) {
        // A double click never asks ClickSelectedItem; it always reduces the selection to this
        // element.
        if (bWord || !ClickSelectedItem(pItem, nMessage))
            SelectOnly(pItem);
    } else {
        // GetKeyState is negative while a key is down. With neither Shift nor Ctrl the new element
        // replaces the selection, otherwise it joins it.
        if (::GetKeyState(VK_SHIFT) >= 0 && ::GetKeyState(VK_CONTROL) >= 0)
            ClearSelection();
        SelectNode(pPicked);
    }
    SetCurrentNode(point);
    // With Ctrl, elements are selected and no text; a menu is then about all of them.
    const bool bRight = nMessage == WM_RBUTTONDOWN || nMessage == WM_RBUTTONUP;
    const bool bElements =
        bRight ? m_pView->GetSelected() == HLE_SELECTED_ELEMENTS : !bWord && ::GetKeyState(VK_CONTROL) < 0;
    // If the clicked element is the only one selected and has the focus, the view's selection is
    // left as it is, even with Ctrl.
    if (!bElements || !m_pFocus || (m_selection.size() == 1 && GetFocusNode() == pPicked))
        return FALSE;
    SelectFocusInView();
    return TRUE;
}

// As a whole, so that the keys mean it and not the text in which the caret was.
void CHLELayoutEditor::SelectFocusInView() {
    // There must be a focus, as the node is used without a test; OnButtonDown and OnKey both check
    // m_pFocus first. Passing the same element as start and end is what selects it as a whole.
    const Node* pNode = GetFocusNode();
    const bool bPicture = IsOfKind(pNode, {Node::Picture, Node::Unrecognised});
    const LLEObject element{bPicture ? LLE_OBJECT_PICTURE : LLE_OBJECT_FIELD, 0, 0, pNode->id.second};
    m_pView->SetSelection(element, element, FALSE, GetSelectedIds());
}

void CHLELayoutEditor::SelectElements(const std::vector<_LS_OBJID>& ids) {
    const auto isNamed = [&](const Node* pNode) { return std::ranges::count(ids, pNode->id) > 0; };
    // Nothing is done if the same elements are selected already, in whatever order, so the focus
    // stays where it is.
    if (!RefreshTree() ||
        (m_selection.size() == ids.size() && std::ranges::all_of(GetSelectedNodes(), isNamed)))
        return;
    ClearSelection();
    for (Node* pNode : GetPartChildren())
        if (isNamed(pNode))
            SelectNode(pNode);
    // The focus goes to the element in which the view's selection begins.
    SetFocusItem(FindSelectionItem(FindNode(m_pView->GetSelection()->GetBeginPos(FALSE))));
}

BOOL CHLELayoutEditor::OnKey(UINT nKey, BOOL bShift, BOOL bControl) {
    // The base class goes first, as the view must be given the focus and selection that the key
    // leaves behind.
    const BOOL bUsed = CHLEOverlayEditor::OnKey(nKey, bShift, bControl);
    if (bUsed && m_pFocus && !IsOrdering())
        SelectFocusInView();
    return bUsed;
}

// ---- moving and resizing ----

bool CHLELayoutEditor::CanGrab(const CSelectionItem& item, int nHandle) const {
    // Columns and groups can't be grabbed at all. Other elements can by their handles, but by
    // their body only if they are lines.
    return !HasFixedShape(item.m_pNode) && (!item.IsBodyHandle(nHandle) || IsLine(item.m_pNode));
}

CRect CHLELayoutEditor::GetLimits(const Node*) { return m_pView->GetLLEDocument().GetPageRect(); }

// Within a group, all is pushed down together.
CRect CHLELayoutEditor::GetShownBounds(const Node* pNode) const {
    // Leans on the numbering of the kinds: Footer and those below it take the manager's bounds.
    // The node needs a parent, so the root must not be passed.
    return pNode->parent->kind <= Node::Footer ? CRect(m_pManager->GetShownBounds(pNode))
                                               : CHLEOverlayEditor::GetShownBounds(pNode);
}

BOOL CHLELayoutEditor::TrackShape(CPoint point) {
    return RefreshTree() && TrackGrip(FindGrip(point), point, LLC_RESHAPE, FALSE);
}

Node* CHLELayoutEditor::FindNode(const LLEObject& element) const {
    const std::vector<Node*> nodes = GetDescendants(m_pTree);
    // Only the second half of the id is compared, the same half that SelectFocusInView hands to
    // the view. All descendants are searched, so nested elements are found too.
    const auto node =
        std::ranges::find(nodes, element.node, [](const Node* pNode) { return pNode->id.second; });
    return node == nodes.end() ? nullptr : *node;
}

LLEPolyShape CHLELayoutEditor::GetMovedShape(Node* pNode, CSize by) {
    const LLEShape* pShape = m_pManager->GetShape(pNode);
    LLEPolyShape shape = pShape ? *pShape : LLEShape();
    shape.Offset(by.cx, by.cy);
    // A temporary item, which isn't part of the selection, may still adjust the shifted copy.
    // GetMovedBounds and MoveElement both come through here, so the bounds foretold match the
    // move. A node without a shape starts from an empty one.
    CSelectionItem(*this, pNode).OnChangeShape(&shape, TRUE);
    return shape;
}

CRect CHLELayoutEditor::GetMovedBounds(const LLEObject& element, CSize by) {
    Node* pNode = RefreshTree() ? FindNode(element) : nullptr;
    return pNode ? CRect(GetMovedShape(pNode, by).bound) : CRect();
}

BOOL CHLELayoutEditor::MoveElement(const LLEObject& element, CSize by) {
    Node* pNode = RefreshTree() ? FindNode(element) : nullptr;
    if (!pNode)
        return FALSE;
    const LLEShape shape = ToTwips(pNode, GetMovedShape(pNode, by), true);
    return m_pView->DoCommand(LLC_RESHAPE, pNode->id, &shape);
}

// ---- the reading order ----

Node* CHLELayoutEditor::GetOrderContainer(Node* pNode) const {
    if (!pNode) {
        const std::vector<Node*> parts = GetChildren(m_pTree);
        const auto body = std::ranges::find(parts, Node::Body, &Node::kind);
        return body != parts.end() && IsActivePart(*body) ? *body : nullptr;
    }
    // Climbs from the node itself to the nearest part or frame with a count above 1. From a frame
    // with a count of 1 in a body with 5, this leads to the body; if nothing fits, the result is
    // null and reordering is disabled.
    while (pNode &&
           !(IsOfKind(pNode, {Node::Body, Node::Header, Node::Footer, Node::Frame}) && pNode->count > 1))
        pNode = pNode->parent;
    return pNode;
}

auto CHLELayoutEditor::ListOrderEntries() -> std::vector<CLayoutItem> {
    std::vector<CLayoutItem> entries;
    // Lines and nodes without a shape get no entry and so can't be numbered.
    for (const Node* pChild : GetChildren(m_pOrderContainer))
        if (const LLEShape* pShape = IsLine(pChild) ? nullptr : m_pManager->GetShape(pChild))
            entries.push_back({pChild->id, *pShape, pChild->kind == Node::Group});
    return entries;
}

// ---- drawing ----

void CHLELayoutEditor::StyleItem(CSelectionItem& item, bool bFocus) const {
    item.m_Border = BorderOf(item.m_pNode);
    item.m_Handles = {bFocus ? Tracker::STYLE_PLAIN : Tracker::STYLE_FRAMED,
                      ground::onThisScreen(HANDLE_SIZE), RGB(0, 0, 0), RGB(255, 255, 255)};
    // CanGrab refuses these elements, so the focus shows no handles that couldn't be dragged.
    if (bFocus && HasFixedShape(item.m_pNode))
        item.m_Handles = {.nStyle = Tracker::STYLE_NONE, .nSize = 0};
}

// While the contents of a frame are put in order, the rest of the page is dimmed.
void CHLELayoutEditor::DrawBelowOrder(CDC& dc) {
    const LLEShape* pShape =
        m_pOrderContainer->kind == Node::Frame ? m_pManager->GetShape(m_pOrderContainer) : nullptr;
    if (!pShape)
        return;
    LLEShape outside = m_pView->GetLLEDocument().GetDocumentRect();
    outside.Subtract(*pShape);
    // PATINVERT combines this colour with the page by exclusive or: white goes from 255 to 239 and
    // black from 0 to 16, so the contents stay readable.
    CBrush dimming(RGB(16, 16, 16));
    CBrush* pFormer = dc.SelectObject(&dimming);
    for (const CRect rect : std::span(outside.GetRectArray(), size_t(outside.GetRectCount())))
        dc.PatBlt(rect.left, rect.top, rect.Width(), rect.Height(), PATINVERT);
    // The brush must be out of the device context before it is destroyed at the end of the method.
    dc.SelectObject(pFormer);

    CHLEShapeTracker border;
    border.m_Border = BorderOf(m_pOrderContainer);
    border.m_Handles.nStyle = Tracker::STYLE_NONE;
    border.SetShape(*pShape);
    border.Draw(&dc);
}

void CHLELayoutEditor::Draw(CDC* pDC) {
    CHLEOverlayEditor::Draw(pDC);
    if (m_pView->m_bShowReadingOrder && !IsOrdering())
        DrawReadingOrder(*pDC);
}

void CHLELayoutEditor::DrawReadingOrder(CDC& dc) {
    CBrush grey(RGB(192, 192, 192));
    // Restoring brings back brush, pen and fill mode together, and frees the grey brush before its
    // destructor runs.
    const int nSaved = dc.SaveDC();
    dc.SelectObject(&grey);
    dc.SelectStockObject(NULL_PEN);
    ::SetPolyFillMode(dc, WINDING);
    const Node* pFormer = nullptr;
    for (const Node* pNode : GetPartChildren()) {
        // Skipped nodes don't become the former one, so an arrow passes over them: a text box, a
        // line and a picture give one arrow from the text box to the picture.
        if (IsLine(pNode) || !m_pManager->GetShape(pNode))
            continue;
        // Only neighbours with the same parent are joined; where the parent changes, the chain
        // breaks and starts again.
        if (pFormer && pFormer->parent == pNode->parent)
            DrawOrderArrow(dc, GetBounds(pFormer).CenterPoint(), GetBounds(pNode).CenterPoint());
        pFormer = pNode;
    }
    dc.RestoreDC(nSaved);
}

void CHLELayoutEditor::DrawOrderArrow(CDC& dc, CPoint from, CPoint to) const {
    // In twips from the tip, for an arrow that points to the right. Its shaft narrows to a point at the
    // start.
    constexpr POINT HEAD[] = {{-162, 54}, {-162, 162}, {0, 0}, {-162, -162}, {-162, -54}};
    // Pixels count downwards but the angle is reckoned upwards, so y is reversed here and again
    // when the corner is added to the tip. Straight down gives -90 degrees, which turns the corner
    // (-162, 54) to about (54, 162): above the tip, as it should be.
    const double angle = std::atan2(from.y - to.y, to.x - from.x), cosine = std::cos(angle),
                 sine = std::sin(angle);
    std::vector<POINT> outline{from};
    for (const POINT& corner : HEAD) {
        POINT turned{LONG(corner.x * cosine - corner.y * sine), LONG(corner.x * sine + corner.y * cosine)};
        // Turned in twips and only then scaled, so the head grows with the zoom. At 96 dpi and
        // full size its length of 162 twips is 162 * 96 / 1440 = 10.8 pixels.
        ScaleTwipsToPixels(&turned, m_pView->m_dpi.cx, m_pView->m_dpi.cy, m_pView->GetZoomFactor(), 1);
        outline.push_back({to.x + turned.x, to.y - turned.y});
    }
    dc.Polygon(outline.data(), int(outline.size()));
}
