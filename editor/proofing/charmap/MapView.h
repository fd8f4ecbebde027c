// The characters of the selected sets: one line between buttons, or a grid where there is room.
#pragma once

#include "editor/proofing/charmap/Pane.h"

class CCharMapBar::CMapView : public CPane<CScrollView> {
public:
    using CPane::CPane;

    void CalcLayout(const CRect* pRect); // with its buttons or its scroll bar
    void OnDraw(CDC* pDC) override;
    CScrollBar* GetScrollBarCtrl(int nBar) const override;

    // Scrolling of the strip; the grid has a scroll bar instead.
    bool HasMoreBehind() const { return m_nFirst + GetVisibleCount() < GetCharacterCount(); }
    void ScrollLeft();
    void ScrollRight();
    void ScrollFastLeft();
    void ScrollFastRight();

    // The magnified cell, moved by keys.
    void Popup();
    void PopupLeft();
    void PopupRight();
    void PopupUp();
    void PopupDown();
    void PopupHome();
    void PopupEnd();

protected:
    afx_msg void OnMouseMove(UINT nFlags, CPoint point);
    afx_msg LRESULT OnMouseWheel(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    WCHAR GetCharacter(int nIndex) const; // 0 past the end
    int GetCharacterCount() const;
    int GetVisibleCount() const { return m_bar.IsHorz() ? m_nCols : m_nRows; }
    void LayOutGrid(const CRect& rect);
    void LayOutStrip(const CRect& rect);
    void ScrollGrid(UINT nCode);
    void PopupInRow(int nIndex, UINT nScrollCode);

    BOOL HitTest(CPoint point);             // makes the character current
    CPoint GetCellOrigin(int nIndex) const; // on the screen
    bool IsInSight(int nIndex) const;
    void Magnify();

    int m_nRows = 0, m_nCols = 0;
    BOOL m_bGrid = FALSE;
};
