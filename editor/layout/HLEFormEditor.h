// Edits the fields of the forms on the faithful page. A person draws, selects, moves, resizes and aligns
// them, edits their properties, and sets the order in which the Tab key reaches them.
#pragma once

#include "editor/layout/HLEOverlayEditor.h"

class CHLEFormPage;

class CHLEFormEditor : public CHLEOverlayEditor<LLEFormNode, LLEFormManager> {
public:
    explicit CHLEFormEditor(CHLEView* pView);
    ~CHLEFormEditor() override;

    BOOL OnLButtonDown(CPoint point); // TRUE when the press has drawn a field or held a selected one
    // TRUE when the click, or the rubber band that it began, has hit a field; that is then `pField`.
    BOOL TrackSelection(CPoint point, UINT nMessage, LLEFormNode*& pField);
    BOOL LetsPressThrough(const LLEFormNode* pField) const; // to the text that lies in it
    void CancelTool();                                      // the next press draws no field

    void Draw(CDC* pDC) override;
    BOOL OnSetCursor(CPoint point) override;
    void OnMouseLeave(); // after a drawing tool was over the view
    BOOL OnKey(UINT nKey, BOOL bShift, BOOL bControl) override;
    void ClearSelection() override;
    void UpdateSelectionShapes() override;

    // HLEFormCommands.cpp
    BOOL BuildContextMenu(CMenu* pMenu, CPoint point); // FALSE: no field there, nothing added
    BOOL IsCommandEnabled(UINT nID) const;
    BOOL IsCommandChecked(UINT nID) const;
    BOOL OnFormCommand(UINT nID);

private:
    using Node = LLEFormNode;
    using CFormItem = CHLEOrderList::Entry;

    Node* FetchTree() override;
    void StyleItem(CSelectionItem& item, bool bFocus) const override;
    bool IsLine(const Node* pNode) const override { return pNode->kind == Node::Line; }
    CRect GetLimits(const Node* pNode) override;
    CRect GetStoredLimits(const Node* pNode) const override;
    bool CanGrab(const CSelectionItem& item, int nHandle) const override;
    void OnFocusItemChanged() override;
    void OnFocusShapeChanged() override;
    std::vector<CFormItem> ListOrderEntries() override;

    BOOL RefreshFormTree() { return RefreshTree(); }
    BOOL HoldSelectedField(CPoint point);
    BOOL SelectAt(CPoint point, UINT nMessage);
    Node* FieldFromPoint(CPoint point, Node* pNode);
    Node* PickField(CPoint point, bool bOfActivePart);
    Node* DrillInto(Node* pPicked, CPoint point);
    void SelectPicked(Node* pPicked, CPoint point, UINT nMessage);
    BOOL IsOnForm(CPoint point);
    BOOL SelectByRubberBand(CPoint point);

    // HLEFormDrawing.cpp
    void ShowToolCursor(CPoint point);
    void DrawNewField(CPoint point);
    BOOL CreateField(int nKind, _LS_OBJID container, const CRect& limits, CRect rect); // limits in twips
    void FollowInImage(CPoint point);

    // HLEFormCommands.cpp
    BOOL CanRun(UINT nID) const;
    BOOL Run(UINT nID);
    BOOL OnDeleteKey();
    BOOL OnTabOrderCommand(UINT nID);
    void SetTabOrderMode(BOOL bOn);
    void ReloadTabOrder() { ReloadOrder(); }
    void SelectNextField(BOOL bBack);
    void SelectAgain(const std::vector<Node*>& nodes);                         // the last gets the focus
    BOOL GetSelectedObjectIDs(std::vector<_LS_OBJID>& ids, int& nFocus) const; // FALSE without a focus item
    BOOL ChangeSelected(UINT nID);
    BOOL EditAppearance();

    // HLEFormProperties.cpp. Each edits the current field; FALSE when nothing was changed.
    BOOL EditProperties();
    BOOL EditTextProperties();
    BOOL EditLineProperties();
    BOOL EditRectangleProperties();
    BOOL EditGraphicProperties();
    BOOL EditFillTextProperties();
    BOOL EditCombProperties();
    BOOL EditCheckBoxProperties();
    BOOL EditCircleTextProperties();
    BOOL EditTableProperties();
    BOOL EditDataFieldProperties();
    BOOL EditCombElementProperties();
    BOOL RunPropertySheet(UINT nCaptionID, std::initializer_list<CHLEFormPage*> firstPages = {});

    bool m_bFormPresent = false; // in any part of the page; without one nothing can be drawn
    UINT m_nTool;                // the command of the field that is being drawn, else that of the select tool
    CPoint m_ptFollowed{-1, -1}; // where the image viewer shows the pointer
    bool m_bDeleteKeyUsed = false; // its press has run the command already
};
