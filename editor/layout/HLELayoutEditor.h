// Edits the elements of the faithful page: text boxes, pictures, tables, frames and rule lines. A person
// selects, resizes, converts and groups them, and gives them another reading order.
#pragma once

#include "editor/layout/HLEOverlayEditor.h"

class CHLELayoutEditor : public CHLEOverlayEditor<LLELayoutNode, LLELayoutManager> {
public:
    explicit CHLELayoutEditor(CHLEView* pView);
    ~CHLELayoutEditor() override;

    BOOL TrackShape(CPoint point);                  // TRUE when the press has resized or moved an element
    BOOL OnButtonDown(CPoint point, UINT nMessage); // FALSE when the press is also for the text
    CRect GetMovedBounds(const LLEObject& element, CSize by); // it stays on the page
    BOOL MoveElement(const LLEObject& element, CSize by);
    void SelectElements(const std::vector<_LS_OBJID>& ids);
    void Draw(CDC* pDC) override;
    BOOL OnKey(UINT nKey, BOOL bShift, BOOL bControl) override;

    // HLELayoutCommands.cpp
    void BuildContextMenu(CMenu* pMenu, CPoint point);
    BOOL IsCommandEnabled(UINT nID) const;
    BOOL IsCommandChecked(UINT nID) const;
    BOOL OnLayoutCommand(UINT nID);

private:
    using Node = LLELayoutNode;
    using CLayoutItem = CHLEOrderList::Entry;

    Node* FetchTree() override { return m_pManager->GetLayoutTree(); }
    void StyleItem(CSelectionItem& item, bool bFocus) const override;
    bool IsEnlarged(const Node* pNode) const override { return pNode->kind != Node::Picture; }
    bool IsLine(const Node* pNode) const override { return pNode->kind == Node::RuleLine; }
    CRect GetLimits(const Node* pNode) override;
    CRect GetShownBounds(const Node* pNode) const override;
    bool CanGrab(const CSelectionItem& item, int nHandle) const override;
    bool MaySelect(const Node* pNode) const override;
    std::vector<CLayoutItem> ListOrderEntries() override;
    void DrawBelowOrder(CDC& dc) override;

    bool IsTypeSelected(std::initializer_list<int> kinds) const;
    Node* NodeFromPoint(CPoint point, Node* pNode);
    Node* PickElement(CPoint point, bool bOfActivePart);
    void SetCurrentNode(CPoint point);
    void SelectFocusInView();
    Node* FindNode(const LLEObject& element) const;
    LLEPolyShape GetMovedShape(Node* pNode, CSize by);
    Node* GetOrderContainer(Node* pNode) const;
    void SetReorderMode(Node* pContainer) { SetOrderMode(pContainer); } // null ends it
    void DrawReadingOrder(CDC& dc);
    void DrawOrderArrow(CDC& dc, CPoint from, CPoint to) const;

    BOOL ChangeSelected(UINT nID);
    BOOL ApplyOrder();
    BOOL EditBorders(BOOL bRuleLine);
};
