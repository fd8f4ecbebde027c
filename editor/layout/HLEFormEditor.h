// Edits the fields of the forms on the faithful page. A person draws, selects, moves, resizes and aligns
// them, edits their properties, and sets the order in which the Tab key reaches them.
#pragma once

#include "editor/layout/HLEOverlayEditor.h"

class CHLEFormEditor : public CHLEOverlayEditor<LLEFormNode, LLEFormManager> {
public:
    explicit CHLEFormEditor(CHLEView* pView);
    ~CHLEFormEditor() override;

    BOOL OnLButtonDown(CPoint point); // TRUE when the press has drawn a field or held a selected one
    // TRUE when the click has hit a field, which is then `pField`, or was the start of a rubber band.
    BOOL TrackSelection(CPoint point, UINT nMessage, LLEFormNode*& pField);
    BOOL LetsPressThrough(const LLEFormNode* pField) const; // to the text that lies in it
    void CancelTool();                                      // the next press draws no field

    // HLEFormCommands.cpp
    BOOL BuildContextMenu(CMenu* pMenu, CPoint point); // FALSE: no field there, nothing added
    BOOL IsCommandEnabled(UINT nID) const;
    BOOL IsCommandChecked(UINT nID) const;
    BOOL DoesDeleteKeyApply() const; // to the selected fields, not to text
    BOOL OnFormCommand(UINT nID);

private:
    using Node = LLEFormNode;

    Node* FetchTree() override { return m_pManager->GetFormTree(); }
    void StyleItem(CSelectionItem& item, bool bFocus) const override;
    bool IsLine(const Node* pNode) const override { return pNode->kind == Node::Line; }
    CRect GetLimits(const Node* pNode) override;
    bool CanGrab(const CSelectionItem& item, int nHandle) const override;
    void OnFocusItemChanged() override;
    void OnFocusShapeChanged() override;
    std::vector<CHLEOrderList::Entry> ListOrderEntries() override;
    BOOL OnToolCursor(CPoint point) override;
    BOOL OnDeleteKey() override;
    LLEShape ToTwips(const Node* pNode, LLEShape shape, bool bMoved) override;

    Node* FieldFromPoint(CPoint point, Node* pNode);
    Node* PickField(CPoint point, bool bOfActivePart);
    Node* DrillInto(Node* pPicked, CPoint point);
    void SelectPicked(Node* pPicked, CPoint point, UINT nMessage);
    BOOL IsOnForm(CPoint point);
    BOOL SelectByRubberBand(CPoint point);

    // HLEFormDrawing.cpp
    void DrawNewField(CPoint point);
    BOOL CreateField(int nKind, _LS_OBJID container, CRect rect);
    void FollowInImage(CPoint point);

    Node* GetTabOrderTree() { return m_pManager->GetTabOrderTree(); }
    BOOL OnTabOrderCommand(UINT nID);
    BOOL SelectNextField(BOOL bBack);
    BOOL ChangeSelected(UINT nID);
    BOOL EditAppearance();
    BOOL EditProperties(); // HLEFormProperties.cpp
    BOOL EditCombElementProperties();
    void SelectAgain(const std::vector<_LS_OBJID>& ids, std::optional<_LS_OBJID> current);

    UINT m_nTool;                // the command of the field that is being drawn, else that of the select tool
    CPoint m_ptFollowed{-1, -1}; // where the image viewer shows the pointer
    bool m_bDeleteKeyUsed = false; // its press has run the command already
};
