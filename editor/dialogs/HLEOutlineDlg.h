// Shows the open page as a tree of its elements and paragraphs, which can be put in another order by dragging
// or by cutting and pasting. Each move changes the page at once.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "toolkit/store/LLEText.h"

#include <functional>

struct LLEOutlineNode;

// Each item's data is a node of the engine's outline.
class CHLEOutlineTree : public CTreeCtrl {
public:
    // Moves the node in the document; false when that was refused.
    std::function<bool(LLEOutlineNode* pMoved, LLEOutlineNode* pTarget, bool bBefore)> m_moveNode;

    HTREEITEM AddNode(LLEOutlineNode* pNode, HTREEITEM hParent, HTREEITEM hAfter);
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* pInfo) const override;
    BOOL PreTranslateMessage(MSG* pMessage) override;

protected:
    void PreSubclassWindow() override;
    afx_msg void OnBeginDrag(NMHDR* pHeader, LRESULT* pResult);
    afx_msg void OnMouseMove(UINT nFlags, CPoint point);
    afx_msg void OnLButtonUp(UINT nFlags, CPoint point);
    afx_msg void OnCaptureChanged(CWnd* pNext);
    afx_msg void OnKeyDown(UINT nKey, UINT nRepeat, UINT nFlags);
    DECLARE_MESSAGE_MAP()

private:
    LLEOutlineNode* GetNode(HTREEITEM hItem) const;
    HTREEITEM GetElementAbove(HTREEITEM hItem) const;
    bool CanMove(HTREEITEM hMoved, HTREEITEM hTarget) const;
    void Move(HTREEITEM hMoved, HTREEITEM hTarget);
    HTREEITEM CopyBranch(HTREEITEM hItem, HTREEITEM hParent, HTREEITEM hAfter);
    void MarkCut(HTREEITEM hItem);
    void CreateDragImage(HTREEITEM hItem);
    void EndDrag();

    CImageList m_dragImage;
    HTREEITEM m_hDragged = nullptr; // null outside a drag
    HTREEITEM m_hTarget = nullptr, m_hCut = nullptr;
};

class CHLEOutlineDlg : public CHLEDialog {
public:
    explicit CHLEOutlineDlg(CHLEView* pView);
    ~CHLEOutlineDlg() override;

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void OnClose();
    afx_msg void OnSize(UINT nType, int cx, int cy);
    afx_msg void OnGetMinMaxInfo(MINMAXINFO* pInfo);
    DECLARE_MESSAGE_MAP()

private:
    void FillTree(CHLEView& view);
    void AddNodes(const LLEOutlineNode& parent, HTREEITEM hParent);
    void RestorePlace(CRect rect);
    bool MoveNode(LLEOutlineNode* pMoved, LLEOutlineNode* pTarget, bool bBefore);

    CImageList m_images;
    CHLEOutlineTree m_tree;
    CSize m_sizeClient; // that the controls are arranged for
    bool m_bHasOutline = false;
    _LS_OBJID m_page{0, 0}; // of the outline
};
