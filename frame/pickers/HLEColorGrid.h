// Picks a colour from a grid: automatic across the first row, then the named colours, eight to a row. The
// owner puts it on a placeholder of its dialog, is notified of each new selection by a command and reads
// `m_clrSelected`.
#pragma once

#include "platform/mfc/Wnd.h"

class CHLEColorGrid : public CWnd {
public:
    struct CItem {
        COLORREF m_clr; // or an automatic value
        UINT m_nNameID;
        int m_nSpan; // in columns
        CRect m_rect;
    };
    static constexpr UINT SelectionChanged = 0x401; // the command's notification code

    CHLEColorGrid();

    void Select(int index); // -1: none
    void SelectColor(COLORREF color);
    int HitTest(CPoint point) const;

    CArray<CItem> m_arrItems;
    int m_nSelected = 0;
    COLORREF m_clrSelected; // maybe one that has no cell

protected:
    afx_msg void OnPaint();
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnKeyDown(UINT key, UINT repeats, UINT flags);
    afx_msg UINT OnGetDlgCode();
    DECLARE_MESSAGE_MAP()

private:
    void LayOut();
    void DrawCell(CDC& dc, const CItem& item);
    void DrawSelectedCell(CDC& dc, const CItem& item);
    void SelectAt(CPoint point);

    int m_nColumns = 8;
    int m_cxCell = 17, m_cyCell = 17; // on a screen of 96 dpi
};
