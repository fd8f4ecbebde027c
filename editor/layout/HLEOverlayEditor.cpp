/*
 * Keeps a selection of tree nodes on top of the page, lets a person drag them, and sends the
 * result to the view as a command. Items and m_pCurrent point straight into the manager's tree, so
 * RefreshTree drops them before it fetches a changed one, and entry points such as OnKey and Draw
 * call it first. A drag runs from FindGrip through TrackGrip, with OnChangeShape limiting it, to
 * GetDraggedShape and ToTwips, and ends in ShowResult. While a container is set for ordering,
 * clicks and keys go to m_order instead of the selection.
 */
#include "editor/layout/HLEOverlayEditor.h"

#include "editor/layout/ResourceIds.h"
#include "editor/view/HLEFrame.h"
#include "editor/view/HLEView.h"
#include "frame/control/Platform.h"
#include "frame/text/HLEMeasure.h"
#include "platform/dialogs/MessageBox.h"

namespace {

// A tracker's border lies outside its element: the shape is enlarged by this, and shifted up and left by half
// of it.
int GetEnlargement() { return ground::onThisScreen(2); }
// No drag makes an element smaller than this (pixels at 96 dpi), so that it can be grabbed again.
constexpr int SMALLEST = 10;

} // namespace

template <class Node, class Manager>
CHLEOverlayEditor<Node, Manager>::CHLEOverlayEditor(CHLEView* pView, Manager* pManager, UINT nOrderBarMessage)
    : m_pView(pView), m_pManager(pManager), m_nOrderBarMessage(nOrderBarMessage) {}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::Detach() {
    // Set before the rest, so that nothing called from here can fetch the tree again or add to the
    // selection.
    m_bDetached = true;
    SetOrderMode(nullptr);
    ClearSelection();
    m_pTree = m_pCurrent = nullptr;
}

// ---- the tree ----

template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::RefreshTree() {
    // The selection goes while its nodes still exist, and the order mode ends because its
    // container belongs to the former tree. After a TRUE result, node pointers that a caller took
    // earlier may be stale.
    if (!m_bDetached && (!m_pTree || m_pManager->IsModified())) {
        ClearSelection();
        m_pCurrent = nullptr;
        m_pTree = FetchTree();
        SetOrderMode(nullptr);
    }
    return m_pTree != nullptr;
}

template <class Node, class Manager>
bool CHLEOverlayEditor<Node, Manager>::IsActivePart(const Node* pPart) const {
    // The body is active while the header/footer property is off; with the property on, the parts
    // of other kinds are.
    return (pPart->kind != Node::Body) == bool(m_pView->HasProperty(LLE_PROPERTY_HEADERFOOTER));
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::SwitchActivePart() {
    m_pView->SetHeaderFooterVisible(!m_pView->HasProperty(LLE_PROPERTY_HEADERFOOTER));
}

template <class Node, class Manager>
std::vector<Node*> CHLEOverlayEditor<Node, Manager>::GetPartChildren(bool bOfActiveParts) const {
    std::vector<Node*> children;
    for (const Node* pPart : GetChildren(m_pTree))
        if (IsActivePart(pPart) == bOfActiveParts)
            std::ranges::copy(GetChildren(pPart), std::back_inserter(children));
    return children;
}

template <class Node, class Manager>
bool CHLEOverlayEditor<Node, Manager>::Contains(const Node* pNode, CPoint point) {
    const LLEShape* pShape = m_pManager->GetShape(pNode);
    return pShape && pShape->PtInShape(point);
}

template <class Node, class Manager>
CRect CHLEOverlayEditor<Node, Manager>::GetBounds(const Node* pNode) {
    const LLEShape* pShape = m_pManager->GetShape(pNode);
    return pShape ? CRect(pShape->bound) : CRect();
}

template <class Node, class Manager>
Node* CHLEOverlayEditor<Node, Manager>::GetRightmost(const std::vector<Node*>& nodes) {
    Node* pBest = nullptr;
    // Compares left edges, not right ones. On a tie the later node wins: with left edges at 10, 40
    // and 40 the third is returned. Null entries are skipped.
    for (Node* pNode : nodes)
        if (pNode && (!pBest || GetBounds(pNode).left >= GetBounds(pBest).left))
            pBest = pNode;
    return pBest;
}

// ---- the selection ----

template <class Node, class Manager>
auto CHLEOverlayEditor<Node, Manager>::FindSelectionItem(const Node* pNode) const -> CSelectionItem* {
    const auto item = std::ranges::find(m_selection, pNode, &CSelectionItem::m_pNode);
    return item == m_selection.end() ? nullptr : item->get();
}

template <class Node, class Manager>
auto CHLEOverlayEditor<Node, Manager>::SelectNode(Node* pNode) -> CSelectionItem* {
    // Returns null when the node may not be selected. A node that is selected already gets the
    // focus without a second item.
    if (!FindSelectionItem(pNode) && !AddToSelection(pNode))
        return nullptr;
    SetFocusItem(FindSelectionItem(pNode));
    return FindSelectionItem(pNode); // a host that hears of the new focus may close the page
}

template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::AddToSelection(Node* pNode) {
    // Doesn't look for an existing item of the same node; SelectNode does that before it calls.
    if (m_bDetached || !MaySelect(pNode))
        return FALSE;
    TakeShape(*m_selection.emplace_back(std::make_unique<CSelectionItem>(*this, pNode)));
    return TRUE;
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::TakeShape(CSelectionItem& item) {
    const LLEShape* pShape = m_pManager->GetShape(item.m_pNode);
    // A node without a shape leaves the item with the shape it had.
    if (!pShape)
        return;
    LLEPolyShape shape = *pShape;
    if (IsEnlarged(item.m_pNode)) {
        const int nBy = GetEnlargement();
        shape.InflateShape(nBy, nBy);
        // Division truncates towards zero, so -nBy / 2 is exactly undone by the nBy / 2 in
        // GetDraggedShape, for odd values too: -1 and 1 for 3.
        shape.Offset(-nBy / 2, -nBy / 2);
    }
    item.SetShape(shape);
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::SetFocusItem(CSelectionItem* pItem) {
    if (pItem == m_pFocus)
        return;
    // The former focus item is restyled first, then the new one. The former one is still used
    // here, so whoever destroys it must clear m_pFocus beforehand. Both the area before and the
    // area after styling are repainted, as the style may change the bounds.
    for (CSelectionItem* pChanged : {std::exchange(m_pFocus, pItem), pItem})
        if (pChanged) {
            InvalidateItem(*pChanged);
            StyleItem(*pChanged, pChanged == pItem);
            InvalidateItem(*pChanged);
        }
    // Comes last, because the call may lead to the page being closed and the item destroyed.
    // Losing the focus without a successor isn't reported.
    if (pItem)
        OnFocusItemChanged();
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::RemoveSelectionItem(CSelectionItem* pItem) {
    const bool bHadFocus = pItem == m_pFocus;
    InvalidateItem(*pItem);
    const auto next =
        m_selection.erase(std::ranges::find(m_selection, pItem, &std::unique_ptr<CSelectionItem>::get));
    if (!bHadFocus)
        return;
    // The item is destroyed by now, and SetFocusItem would otherwise restyle it. The focus passes
    // to the item that followed, or to the last one: of A, B and C, removing B gives it to C, and
    // removing C gives it to B.
    m_pFocus = nullptr;
    if (!m_selection.empty())
        SetFocusItem(next == m_selection.end() ? m_selection.back().get() : next->get());
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::SelectOnly(CSelectionItem* pKept) {
    // pKept is null or an item of the selection. Any other focus item is about to be destroyed, so
    // it loses the focus without being restyled.
    if (m_pFocus != pKept)
        m_pFocus = nullptr;
    for (const auto& pItem : m_selection)
        if (pItem.get() != pKept)
            InvalidateItem(*pItem);
    std::erase_if(m_selection, [&](const auto& pItem) { return pItem.get() != pKept; });
    SetFocusItem(pKept);
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::ClearSelection() {
    SelectOnly(nullptr);
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::KeepSelected(const std::vector<_LS_OBJID>& ids) {
    // RefreshTree may itself have emptied the selection; then there is no focus and nothing is
    // left to keep.
    if (m_selection.empty() || !RefreshTree())
        return;
    // Of several selected items only the one with the focus can survive, and only if its id is in
    // the list.
    if (m_pFocus && std::ranges::count(ids, GetFocusNode()->id))
        SelectOnly(m_pFocus);
    else
        ClearSelection();
}

template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::ClickSelectedItem(CSelectionItem* pItem, UINT nMessage) {
    // The right button gives the focus whatever keys are down, so Ctrl with it doesn't deselect. A
    // plain left click returns FALSE and is left to the caller.
    const bool bRight = nMessage == WM_RBUTTONDOWN || nMessage == WM_RBUTTONUP;
    if (!bRight && ::GetKeyState(VK_CONTROL) < 0)
        RemoveSelectionItem(pItem);
    else if (bRight || ::GetKeyState(VK_SHIFT) < 0)
        SetFocusItem(pItem);
    else
        return FALSE;
    return TRUE;
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::UpdateSelectionShapes() {
    bool bFocusMoved = false;
    for (const auto& pItem : m_selection) {
        CRect former, now;
        pItem->GetBoundRect(former);
        TakeShape(*pItem);
        // An item that has stayed where it was needs no repainting. For the others the union
        // covers both the old and the new place.
        if (former.EqualRect(pItem->GetBoundRect(now)))
            continue;
        InvalidateEditorRect(former | now);
        bFocusMoved |= pItem.get() == m_pFocus;
    }
    // The order list holds copies of the shapes, so they are renewed by id; sequence and numbers
    // stay as they are.
    for (const Node* pNode : GetChildren(m_pOrderContainer))
        if (const LLEShape* pShape = m_pManager->GetShape(pNode))
            m_order.SetShape(pNode->id, *pShape);
    // Reported after the loops, when all items and order entries have their new shapes.
    if (bFocusMoved)
        OnFocusShapeChanged();
}

template <class Node, class Manager>
std::vector<Node*> CHLEOverlayEditor<Node, Manager>::GetSelectedNodes() const {
    std::vector<Node*> nodes;
    for (const auto& pItem : m_selection)
        nodes.push_back(pItem->m_pNode);
    return nodes;
}

template <class Node, class Manager>
std::vector<_LS_OBJID> CHLEOverlayEditor<Node, Manager>::GetSelectedIds() const {
    std::vector<_LS_OBJID> ids;
    for (const Node* pNode : GetSelectedNodes())
        ids.push_back(pNode->id);
    return ids;
}

// ---- keys ----

template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::OnKey(UINT nKey, BOOL bShift, BOOL bControl) {
    // RefreshTree has to run before IsOrdering is asked, since a changed tree ends the order mode.
    if (!bControl || (nKey != VK_TAB && nKey != VK_SPACE) || !RefreshTree())
        return FALSE;
    if (!IsOrdering())
        return nKey == VK_TAB ? SelectNeighbour(bShift) : ToggleFocus();

    // Space gives the entry under the cursor its place, Tab moves the cursor. The key counts as
    // handled even if the cursor has stayed.
    if (nKey == VK_SPACE)
        m_order.PlaceAtCursor();
    else if (const CHLEOrderList::Entry* pEntry = m_order.MoveCursor(bShift))
        m_pView->EnsureRectVisible(pEntry->shape.bound);
    InvalidateEditorRect();
    return TRUE;
}

// The focus item goes on to the neighbour; the other items stay.
template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::SelectNeighbour(BOOL bBack) {
    const std::vector<Node*> nodes = GetPartChildren();
    if (nodes.empty())
        return FALSE;
    const Node* pFormer = GetFocusNode();
    // Without a focus the search starts from the last item, which is where ToggleFocus puts the
    // one that gave up the focus.
    const Node* pFrom = pFormer || m_selection.empty() ? pFormer : m_selection.back()->m_pNode;
    const size_t nFrom = size_t(std::ranges::find(nodes, pFrom) - nodes.begin());
    // A start that isn't among the active parts' children leads to the first node in either
    // direction. Otherwise the step wraps: back from 0 of 4 nodes is (0 + 3) % 4, the last one.
    Node* pNext = nodes[nFrom == nodes.size() ? 0 : (nFrom + (bBack ? nodes.size() - 1 : 1)) % nodes.size()];
    if (pNext == pFormer)
        return FALSE;

    // Clearing m_pFocus first keeps RemoveSelectionItem from handing the focus to another selected
    // item.
    if (CSelectionItem* pItem = std::exchange(m_pFocus, nullptr))
        RemoveSelectionItem(pItem);
    if (const CSelectionItem* pItem = SelectNode(pNext)) {
        m_pCurrent = pNext;
        CRect bounds;
        m_pView->EnsureRectVisible(pItem->GetBoundRect(bounds));
    }
    return TRUE;
}

// An item that gives up the focus stays selected when Ctrl+Tab goes on.
template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::ToggleFocus() {
    if (m_selection.empty())
        return FALSE;
    // Puts the focus item last and keeps the order of the others. With B focused, A, B, C becomes
    // A, C, B without a focus; the next toggle gives it back to B, and Ctrl+Tab goes on from B.
    // Without a focus nothing is moved.
    std::stable_partition(m_selection.begin(), m_selection.end(),
                          [&](const auto& pItem) { return pItem.get() != m_pFocus; });
    SetFocusItem(m_pFocus ? nullptr : m_selection.back().get());
    return TRUE;
}

// ---- dragging ----

template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::CSelectionItem::OnChangeShape(LLEPolyShape* pShape, BOOL bMoving) {
    CRect range = m_editor.GetLimits(m_pNode);
    // The last positions allowed for the right and bottom edges are one less than the limits;
    // GetDraggedShape counts on this.
    range.DeflateRect(0, 0, 1, 1);
    const auto within = [](int nValue, int nMin, int nMax) { return std::max(nMin, std::min(nValue, nMax)); };
    const CRect bounds = pShape->bound;
    if (bMoving) {
        // The size stays and the shape is pushed back into the range. With limits from 0 to 600, a
        // shape 100 wide dragged to 550 is set to 499. If it is larger than the range, its left or
        // top edge is the one that stays inside.
        pShape->Offset(within(bounds.left, range.left, range.right - bounds.Width()) - bounds.left,
                       within(bounds.top, range.top, range.bottom - bounds.Height()) - bounds.top);
        return TRUE;
    }
    const CRect former = m_Shape.bound;
    // An edge that isn't dragged stays, even where the enlargement takes it beyond the range.
    const auto held = [&](int nEdge, int nFormer, int nMin, int nMax) {
        return nEdge == nFormer ? nEdge : within(nEdge, nMin, nMax);
    };
    CRect cut(held(bounds.left, former.left, range.left, range.right),
              held(bounds.top, former.top, range.top, range.bottom),
              held(bounds.right, former.right, range.left, range.right),
              held(bounds.bottom, former.bottom, range.top, range.bottom));
    const int nSmallest = ground::onThisScreen(SMALLEST);
    // With a smallest size of 10, the left edge of 100..200 dragged to 195 stops at 190, so edges
    // can't cross. An element of 100..106 is below that size already: its edges may move outwards
    // but not inwards.
    cut.SetRect(std::min(cut.left, std::max(former.left, former.right - nSmallest)),
                std::min(cut.top, std::max(former.top, former.bottom - nSmallest)),
                std::max(cut.right, std::min(former.right, former.left + nSmallest)),
                std::max(cut.bottom, std::min(former.bottom, former.top + nSmallest)));
    if (m_editor.IsThinLine(*this)) {
        // Keeps the thickness, so that a resize changes just the length: an upright line holds its
        // left and right edges, a level one its top and bottom.
        if (former.Width() < former.Height())
            cut.SetRect(former.left, cut.top, former.right, cut.bottom);
        else
            cut.SetRect(cut.left, former.top, cut.right, former.bottom);
    }
    // Assigned only when something was cut, because assigning a rectangle would replace the nodes
    // of an irregular shape.
    if (cut != bounds)
        *pShape = cut;
    return TRUE;
}

// A thin line has its middle handles on itself: they move it. Those at its ends make it longer or shorter.
template <class Node, class Manager>
bool CHLEOverlayEditor<Node, Manager>::IsThinLine(const CSelectionItem& item) {
    const CRect line = GetBounds(item.m_pNode);
    return IsLine(item.m_pNode) && std::min(line.Width(), line.Height()) < item.m_Handles.nSize;
}

template <class Node, class Manager>
int CHLEOverlayEditor<Node, Manager>::GetHandleAt(const CSelectionItem& item, CPoint point) {
    const int nHandle = item.HitTest(point);
    // Swaps the edge handle of a thin line for a number that TrackGrip is to take as the body, so
    // that it moves the line instead of resizing it.
    return item.IsEdgeHandle(nHandle) && IsThinLine(item) ? item.GetHandleCount() + 1 : nHandle;
}

template <class Node, class Manager>
auto CHLEOverlayEditor<Node, Manager>::FindGrip(CPoint point) -> Grip {
    if (!m_pFocus || IsOrdering())
        return {};
    // The focus item comes first and so wins where items overlap. It is listed again by the loop,
    // which changes nothing.
    std::vector<CSelectionItem*> items{m_pFocus};
    for (const auto& pItem : m_selection)
        items.push_back(pItem.get());
    for (CSelectionItem* pItem : items)
        if (const int nHandle = GetHandleAt(*pItem, point); nHandle >= 0 && CanGrab(*pItem, nHandle))
            return {pItem, nHandle};
    return {};
}

template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::OnSetCursor(CPoint point) {
    if (IsOrdering()) {
        ShowCursor(m_order.HasEntryAt(point) ? HLEGlobals().m_hPickCursor
                                             : HLEGlobals().m_hPickNothingCursor);
        return TRUE;
    }
    const Grip grip = FindGrip(point);
    return grip.pItem && grip.pItem->SetHandleCursor(grip.nHandle);
}

template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::TrackGrip(const Grip& grip, CPoint point, int nCommand, BOOL bFollow) {
    if (!grip.pItem)
        return FALSE;
    CSelectionItem& item = *grip.pItem;
    const bool bMoves = item.IsBodyHandle(grip.nHandle);
    // A copy, because tracking changes the item's own shape.
    const LLEShape former = item.m_Shape;
    m_pView->DocToClient(&point);
    const BOOL bAccepted = bMoves ? item.TrackMove(m_pView, point.x, point.y, bFollow)
                           : item.IsNodeHandle(grip.nHandle)
                               ? item.TrackHandle(m_pView, grip.nHandle, point.x, point.y, bFollow)
                               : item.TrackEdge(m_pView, grip.nHandle, point.x, point.y, bFollow);
    // After a refused drag the item isn't touched again. TRUE is returned only if the editor was
    // detached meanwhile, so that the caller stops handling the press.
    if (!bAccepted) // the item may be gone
        return m_bDetached;
    // Each shape lying within the other means that nothing has changed; FALSE lets the caller
    // treat the press as a click.
    if (former.ShapeInShape(item.m_Shape) && item.m_Shape.ShapeInShape(former)) // a mere click
        return FALSE;
    // Worked out before the command is sent, since the refresh in ShowResult may destroy the item
    // and its node.
    const LLEShape shape = ToTwips(item.m_pNode, GetDraggedShape(item, former.bound, bMoves), bMoves);
    ShowResult(m_pView->DoCommand(nCommand, item.m_pNode->id, &shape));
    return TRUE;
}

// Without the enlargement. An edge that has stopped at a limit is meant to lie on it.
template <class Node, class Manager>
LLEShape CHLEOverlayEditor<Node, Manager>::GetDraggedShape(const CSelectionItem& item, const CRect& former,
                                                           bool bMoved) {
    LLEPolyShape shape = item.m_Shape;
    if (!IsEnlarged(item.m_pNode))
        return shape;
    const int nBy = GetEnlargement();
    shape.Offset(nBy / 2, nBy / 2);
    shape.DeflateShape(nBy, nBy);

    const CRect dragged = item.m_Shape.bound, limits = GetLimits(item.m_pNode), bounds = shape.bound;
    // An edge counts as stopped only if this drag has brought it to the limit; one that lay there
    // before is left alone. With a right limit of 600 the tracker stops at 599, and the element's
    // edge is then set to 600.
    const auto hasStopped = [&](LONG CRect::*pEdge, LONG nLimit) {
        return dragged.*pEdge == nLimit && dragged.*pEdge != former.*pEdge;
    };
    const CRect onLimits(hasStopped(&CRect::left, limits.left) ? limits.left : bounds.left,
                         hasStopped(&CRect::top, limits.top) ? limits.top : bounds.top,
                         hasStopped(&CRect::right, limits.right - 1) ? limits.right : bounds.right,
                         hasStopped(&CRect::bottom, limits.bottom - 1) ? limits.bottom : bounds.bottom);
    // A move shifts the whole shape, so its size stays; if both opposite edges have stopped, the
    // left or top one decides. After a resize the rectangle is replaced, but an irregular shape is
    // kept as dragged.
    if (bMoved)
        shape.Offset(
            onLimits.left != bounds.left ? onLimits.left - bounds.left : onLimits.right - bounds.right,
            onLimits.top != bounds.top ? onLimits.top - bounds.top : onLimits.bottom - bounds.bottom);
    else if (!shape.IsIrregular())
        shape = onLimits;
    return shape;
}

template <class Node, class Manager>
CRect CHLEOverlayEditor<Node, Manager>::GetShownBounds(const Node* pNode) const {
    // The node must have an original shape; ToTwips makes sure of it before it calls.
    return m_pManager->GetOriginalShape(pNode)->bound;
}

// From the stored shape, so that an edge which has not moved stays exactly where it is; but up and down from
// where the element is shown. For a line the engine wants to know how far each edge has moved.
template <class Node, class Manager>
LLEShape CHLEOverlayEditor<Node, Manager>::ToTwips(const Node* pNode, LLEShape shape, bool bMoved) {
    const CRect by = GetEdgeOffsets(pNode, shape);
    if (IsLine(pNode))
        return by;
    const LLEShape* pStored = m_pManager->GetOriginalShape(pNode);
    // There is no stored rectangle to adjust, or single nodes may have moved, so the dragged shape
    // is converted as a whole.
    if (!pStored || (!bMoved && shape.IsIrregular())) {
        shape.ConvertToTwips(m_pView->m_dpi.cx, m_pView->m_dpi.cy, m_pView->GetZoomFactor());
        return shape;
    }
    const CRect stored = pStored->bound, shown = GetShownBounds(pNode);
    CRect former = stored;
    // Say the element is stored at 1000..2000 but shown at 1200..2600. Dragging the bottom by 100
    // gives 1000..2500: the stored top and the shown height of 1400. Dragging the top by -50 gives
    // 1150..2600. If neither edge moves, 1000..2000 stays.
    if (by.top != 0)
        former.top = shown.top;
    if (by.top != 0 || by.bottom != 0)
        former.bottom = former.top + shown.Height();
    const CRect rect(former.left + by.left, former.top + by.top, former.right + by.right,
                     former.bottom + by.bottom);
    // Null limits mean that there are none. Using rect itself then leaves the result as it is: a
    // resize is cut by its own rectangle, and a move ends at rect's left and top.
    const CRect limits = GetStoredLimits(pNode).IsRectNull() ? rect : GetStoredLimits(pNode);
    if (!bMoved)
        return rect & limits;
    // A move shifts the stored shape, so its size and nodes come through without rounding. If it
    // is larger than the limits, the left and top limits win.
    shape = *pStored;
    shape.Offset(std::max(limits.left, std::min(rect.left, limits.right - stored.Width())) - stored.left,
                 std::max(limits.top, std::min(rect.top, limits.bottom - stored.Height())) - stored.top);
    return shape;
}

template <class Node, class Manager>
CRect CHLEOverlayEditor<Node, Manager>::GetEdgeOffsets(const Node* pNode, const LLEShape& shape) {
    // Compares the bounds without the enlargement, so the shape passed in must have lost it too.
    // At 96 dpi without zoom, 4 pixels become 60 twips; an edge that hasn't moved gives 0, which
    // ToTwips tests for.
    const CRect from = GetBounds(pNode), to = shape.bound;
    CRect offsets(to.left - from.left, to.top - from.top, to.right - from.right, to.bottom - from.bottom);
    ScalePixelRectToTwips(offsets, m_pView->m_dpi.cx, m_pView->m_dpi.cy, m_pView->GetZoomFactor());
    return offsets;
}

// ---- the order mode ----

// Text cannot be edited meanwhile, so the view's selection is put aside.
template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::SetOrderMode(Node* pContainer) {
    const bool bWasOrdering = IsOrdering();
    if (std::exchange(m_pOrderContainer, pContainer) == pContainer)
        return;
    ReloadOrder();
    // Going from one container to another only reloads the list; the steps below are for entering
    // or leaving the mode.
    if (bWasOrdering == bool(IsOrdering()))
        return;
    // Posted, so the frame deals with it after this change is complete.
    if (CHLEFrame* pFrame = m_pView->GetFrame())
        pFrame->PostMessage(m_nOrderBarMessage, WPARAM(IsOrdering()));

    LLESelection& selection = *m_pView->GetSelection();
    if (IsOrdering()) {
        selection.GetRange(m_formerBegin, m_formerEnd);
        selection.SetRangeNone();
    } else {
        selection.SetRange(m_formerBegin, m_formerEnd);
    }
    m_pView->UpdateSelectionContext();
    m_pView->ShowSelection(TRUE);
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::ReloadOrder() {
    // Numbers all entries afresh in the listed order; picks that haven't been applied, the marked
    // place and the cursor are lost.
    m_order.Fill(ListOrderEntries());
    InvalidateEditorRect();
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::RestartNumbering() {
    m_order.RestartNumbering();
    InvalidateEditorRect();
}

template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::PlaceOrderItemAt(CPoint point, UINT nMessage) {
    // The right button is tested first, so it neither places an entry nor clears the marked place
    // as a missed pick would.
    if (nMessage == WM_RBUTTONDOWN || nMessage == WM_RBUTTONUP || !m_order.PlaceAt(point))
        return FALSE;
    InvalidateEditorRect();
    return TRUE;
}

// ---- the view ----

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::Draw(CDC* pDC) {
    if (!RefreshTree())
        return;
    // The trackers of selected items aren't drawn in the order mode.
    if (IsOrdering()) {
        DrawBelowOrder(*pDC);
        m_order.Draw(*pDC);
        return;
    }
    for (const auto& pItem : m_selection)
        pItem->Draw(pDC);
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::InvalidateItem(const CSelectionItem& item) {
    CRect bounds;
    InvalidateEditorRect(item.GetBoundRect(bounds));
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::InvalidateEditorRect(const RECT* pRect) {
    if (!m_pView->m_hWnd)
        return;
    // Null stands for the whole view. A given rectangle is in document coordinates and is
    // converted below.
    if (!pRect)
        return m_pView->Invalidate(FALSE);
    CRect rect = *pRect;
    m_pView->DocToClient(&rect);
    m_pView->InvalidateRect(rect, FALSE);
}

template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::ShowResult(BOOL bDone) {
    // The command may have led to the page being closed; then neither the tree nor the view is
    // touched.
    if (m_bDetached)
        return bDone;
    RefreshTree();
    m_pView->RefreshAfterChange();
    if (!bDone)
        m_pView->ShowModal([] { return HLEMessageBoxID(IDS_OVERLAY_REFUSED, MB_ICONEXCLAMATION, UINT(-1)); });
    return bDone;
}

template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::RunDialog(const std::function<INT_PTR()>& doModal) {
    // Needs a current node. The id is taken beforehand because the tree may be replaced while the
    // dialog is open; its input counts only if the current node is still the same element.
    const _LS_OBJID id = m_pCurrent->id;
    return m_pView->ShowModal(doModal) == IDOK && m_pCurrent && m_pCurrent->id == id;
}

template <class Node, class Manager>
BOOL CHLEOverlayEditor<Node, Manager>::SendBorder(int nCommand, const LLEBorderAttr& border) {
    return ShowResult(m_pView->DoCommand(nCommand, m_pCurrent->id, &border));
}

template <class Node, class Manager>
void CHLEOverlayEditor<Node, Manager>::ShowCursor(HCURSOR hCursor) {
    if (::GetCursor() != hCursor)
        ::SetCursor(hCursor);
}

// The member definitions are in this source file, so other sources can link only to the node and
// manager pairs instantiated here. A further pair needs its own line.
template class CHLEOverlayEditor<LLELayoutNode, LLELayoutManager>;
template class CHLEOverlayEditor<LLEFormNode, LLEFormManager>;
