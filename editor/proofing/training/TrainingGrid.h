// Shows all learned shapes in lines of cells, sorted by their text. The person marks cells for deletion and
// changes their texts; the training data sees that only when the items are unloaded with `bApply`.
#pragma once

#include "editor/proofing/training/TrainingItem.h"
#include "platform/mfc/Wnd.h"

#include <vector>

inline constexpr UINT TGN_ITEMCHANGED = WM_USER + 1; // WM_NOTIFY code

// A cell's index is a point: x is its column within its line, y the line.
class CTrainingGrid : public CWnd {
public:
    CTrainingGrid();
    ~CTrainingGrid() override;

    using CWnd::Create;
    BOOL Create(CWnd* pParent, DWORD dwStyle, DWORD dwExStyle, const RECT& rect, UINT nID);
    BOOL LoadItems(); // FALSE when nothing has been learned
    void UnloadItems(BOOL bApply);

    int GetItemCount(int nLine) const;
    CTrainingItem* GetItemFromIndex(CPoint index);
    CPoint GetIndexFromItem(const CTrainingItem* pItem) const;
    CPoint GetSelection() const { return m_ptSel; }

private:
    struct Line {
        int nFirst, nEnd; // of m_arrItems
        int nHeight;      // with the gap below it
    };

    void Calculate();
    int GetLineCount() const { return int(m_arrLines.size()); }
    int GetFirstLineShowing(int nLine) const;
    int GetScrollOffset() const;
    void OnPrepareDC(CDC* pDC) const;
    BOOL HitTest(CPoint pt, CPoint* pIndex) const;
    void ScrollTo(int nLine);
    void EnsureVisible(int nLine);
    void SelectItem(CPoint index, BOOL bForce);
    void DrawSelection(CDC* pDC, BOOL bErase);
    void RefreshSelection(BOOL bErase = FALSE);
    CPoint GetNeighbour(CPoint index, UINT nKey) const;
    CTrainingItem* SelectAt(CPoint pt);
    BOOL EditItem(CTrainingItem* pItem, LPCWSTR pszInitial);
    void SendNotifyToParent(UINT nCode);

    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC* pDC);
    afx_msg void OnVScroll(UINT nSBCode, UINT nPos, CScrollBar* pScrollBar);
    afx_msg void OnLButtonDown(UINT nFlags, CPoint pt);
    afx_msg void OnLButtonDblClk(UINT nFlags, CPoint pt);
    afx_msg void OnKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags);
    afx_msg void OnSetFocus(CWnd* pOldWnd);
    afx_msg void OnKillFocus(CWnd* pNewWnd);
    afx_msg UINT OnGetDlgCode();
    DECLARE_MESSAGE_MAP()

    std::vector<CTrainingItem> m_arrItems;
    std::vector<Line> m_arrLines;
    int m_nFirstLine = 0; // the scroll position
    int m_nLastLine = 0;  // its maximum
    CPoint m_ptSel{-1, -1};
    bool m_bEditing = false;
};
