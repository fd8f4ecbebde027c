// What the layout editor and the form editor share: a selection of nodes of the engine's tree, each with its
// tracker, one of them the focus; dragging such a tracker; and the mode in which a person puts nodes in
// order. An editor has no window. The view passes it input and lets it draw over the page. Points are in
// document coordinates.
//
// The page may close under a dialog or a drag. The view then detaches the editor, which the caller keeps
// alive; from then on it has no tree and does nothing.
#pragma once

#include "editor/layout/HLEOrderList.h"
#include "editor/layout/NodeWalks.h"
#include "frame/tracking/HLEShapeTracker.h"
#include "toolkit/engine/LLENodes.h"

#include <functional>
#include <memory>

class CHLEView;

template <class Node, class Manager>
class CHLEOverlayEditor {
public:
    class CSelectionItem : public CHLEShapeTracker {
    public:
        CSelectionItem(CHLEOverlayEditor& editor, Node* pNode) : m_editor(editor), m_pNode(pNode) {}
        BOOL OnChangeShape(LLEPolyShape* pShape, BOOL bMoving) override; // keeps it within the node's limits

        CHLEOverlayEditor& m_editor;
        Node* const m_pNode;
    };

    virtual ~CHLEOverlayEditor() = default;
    CHLEOverlayEditor(const CHLEOverlayEditor&) = delete;
    CHLEOverlayEditor& operator=(const CHLEOverlayEditor&) = delete;

    void Detach();
    BOOL IsOrdering() const { return m_pOrderContainer != nullptr; }
    virtual void ClearSelection();
    virtual void UpdateSelectionShapes();
    void KeepSelected(const std::vector<_LS_OBJID>& ids); // one of these, if it has the focus
    std::vector<Node*> GetSelectedNodes() const;

    virtual void Draw(CDC* pDC);
    virtual BOOL OnSetCursor(CPoint point);
    virtual BOOL OnKey(UINT nKey, BOOL bShift, BOOL bControl); // on its release

protected:
    struct Grip {
        CSelectionItem* pItem = nullptr;
        int nHandle = -1; // as CHLEShapeTracker::HitTest counts
    };

    CHLEOverlayEditor(CHLEView* pView, Manager* pManager, UINT nOrderBarMessage);

    // ---- what the two editors do differently ----
    virtual Node* FetchTree() = 0;
    virtual void StyleItem(CSelectionItem& item, bool bFocus) const = 0;
    virtual bool IsEnlarged(const Node* pNode) const { return true; } // its tracker lies around its shape
    virtual bool IsLine(const Node* pNode) const = 0;
    virtual CRect GetLimits(const Node* pNode) = 0;
    virtual CRect GetStoredLimits(const Node* pNode) const { return {}; } // in twips; all zero: none
    virtual CRect GetShownBounds(const Node* pNode) const;                // in twips
    virtual bool CanGrab(const CSelectionItem& item, int nHandle) const = 0;
    virtual bool MaySelect(const Node* pNode) const { return true; }
    virtual void OnFocusItemChanged() {}
    virtual void OnFocusShapeChanged() {}
    virtual std::vector<CHLEOrderList::Entry> ListOrderEntries() = 0;
    virtual void DrawBelowOrder(CDC& dc) {}

    // ---- the tree ----
    BOOL RefreshTree(); // a changed tree ends selection and order mode; FALSE without a tree
    bool IsActivePart(const Node* pPart) const; // the body, or else header and footer
    std::vector<Node*> GetPartChildren(bool bOfActiveParts = true) const;
    bool Contains(const Node* pNode, CPoint point);
    CRect GetBounds(const Node* pNode);
    Node* GetRightmost(const std::vector<Node*>& nodes); // by left edge; of equal ones the last
    void SwitchActivePart();

    // ---- the selection ----
    CSelectionItem* FindSelectionItem(const Node* pNode) const;
    CSelectionItem* SelectNode(Node* pNode); // it gets the focus; null when refused
    void SetFocusItem(CSelectionItem* pItem);
    void RemoveSelectionItem(CSelectionItem* pItem);
    void SelectOnly(CSelectionItem* pItem);
    BOOL ClickSelectedItem(CSelectionItem* pItem, UINT nMessage); // FALSE: a plain click, left to the caller
    Node* GetFocusNode() const { return m_pFocus ? m_pFocus->m_pNode : nullptr; }
    std::vector<_LS_OBJID> GetSelectedIds() const;

    // ---- dragging ----
    Grip FindGrip(CPoint point);
    // Follows the mouse until the button is released, then sends the new shape with `nCommand`.
    BOOL TrackGrip(const Grip& grip, CPoint point, int nCommand, BOOL bFollow);
    LLEShape ToTwips(const Node* pNode, LLEShape shape, bool bMoved);
    CRect GetEdgeOffsets(const Node* pNode, const LLEShape& shape); // from its present shape, in twips

    // ---- the order mode ----
    void SetOrderMode(Node* pContainer); // null ends it
    void RestartNumbering();
    void ReloadOrder();
    BOOL PlaceOrderItemAt(CPoint point, UINT nMessage);

    // ---- the view ----
    void InvalidateEditorRect(const RECT* pRect = nullptr); // null: all
    BOOL ShowResult(BOOL bDone); // repaints after a command of the engine, or says that it was refused
    // A dialog about the current node. TRUE after OK, if that node is still the current one.
    BOOL RunDialog(const std::function<INT_PTR()>& doModal);
    // Lets the person edit the current node's border in the dialog, and sends it with `nCommand`.
    template <class Dialog>
    BOOL EditBorderIn(Dialog& dialog, int nCommand) {
        return m_pManager->GetBorderAttr(m_pCurrent, dialog.m_border) &&
               RunDialog([&] { return dialog.DoModal(); }) && SendBorder(nCommand, dialog.m_border);
    }
    static void ShowCursor(HCURSOR hCursor);

    CHLEView* const m_pView;
    Manager* const m_pManager;
    Node* m_pTree = nullptr;
    Node* m_pCurrent = nullptr; // what the last click or menu was about
    std::vector<std::unique_ptr<CSelectionItem>> m_selection;
    CSelectionItem* m_pFocus = nullptr;
    Node* m_pOrderContainer = nullptr;
    CHLEOrderList m_order;
    bool m_bDetached = false;

private:
    BOOL AddToSelection(Node* pNode);
    void TakeShape(CSelectionItem& item);
    bool IsThinLine(const CSelectionItem& item);
    int GetHandleAt(const CSelectionItem& item, CPoint point);
    LLEShape GetDraggedShape(const CSelectionItem& item, const CRect& former, bool bMoved);
    void InvalidateItem(const CSelectionItem& item);
    BOOL SelectNeighbour(BOOL bBack);
    BOOL ToggleFocus();
    BOOL SendBorder(int nCommand, const LLEBorderAttr& border);

    const UINT m_nOrderBarMessage;
    LLEObject m_formerBegin, m_formerEnd; // the view's selection before the order mode
};

extern template class CHLEOverlayEditor<LLELayoutNode, LLELayoutManager>;
extern template class CHLEOverlayEditor<LLEFormNode, LLEFormManager>;
