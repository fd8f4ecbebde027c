// The strip of the characters that were inserted last.
#pragma once

#include "editor/proofing/charmap/Pane.h"

class CCharMapBar::CRecentView : public CPane<CView> {
public:
    using CPane::CPane;

    // Also places its buttons. On return the rectangle is that of the separator, where the map may begin.
    void CalcLayout(CRect* pRect);
    void OnDraw(CDC* pDC) override;
    void InsertChar(WCHAR wChar);

    bool HasMoreBehind() const { return m_nFirst + m_nVisible < GetLength(); }
    void ScrollLeft();
    void ScrollRight();

    // The magnified cell, moved by keys.
    bool CanPopup() const { return GetLength() > 0 && IsWindowVisible(); }
    void Popup();
    void PopupLeft();
    void PopupRight();

protected:
    afx_msg void OnMouseMove(UINT nFlags, CPoint point);
    afx_msg LRESULT OnMouseWheel(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    static int GetLength() { return int(s_recentChars.size()); }
    BOOL HitTest(CPoint point); // makes the entry current

    int m_nVisible = 0; // cells
};
