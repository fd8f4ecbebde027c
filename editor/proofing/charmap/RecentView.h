// The strip of the characters that were inserted last.
#pragma once

#include "editor/proofing/charmap/Pane.h"

#include <set>

class CCharMapBar::CRecentView : public CPane<CView> {
public:
    explicit CRecentView(CCharMapBar& bar) : CPane(bar) { s_strips.insert(this); }
    ~CRecentView() override { s_strips.erase(this); }

    // Also places its buttons. On return the rectangle is that of the separator, where the map may begin.
    void CalcLayout(CRect* pRect);
    void OnDraw(CDC* pDC) override;
    void InsertChar(WCHAR wChar);
    static void RewindAll(); // when the characters are replaced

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
    static void InvalidateAll();
    BOOL HitTest(CPoint point); // makes the entry current

    static inline std::set<CRecentView*> s_strips; // of all bars: they show the same characters
    int m_nVisible = 0;                            // cells
};
