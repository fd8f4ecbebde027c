// The magnified character that pops up over a cell. It is what a click hits, and what inserts the character;
// it never becomes active, so the target keeps its focus.
#pragma once

#include "editor/proofing/charmap/SubClass.h"

class CCharMapBar::CCell : public CWnd {
public:
    explicit CCell(CCharMapBar& bar) : m_bar(bar) {}

    BOOL Create();
    bool FollowsMouse() const;
    void ShowOver(CPoint ptCell); // on the screen
    void SetCapture(WCHAR wChar, BOOL bHideOnClick, CWnd* pView);
    void Hide();
    void InsertCharacter();

protected:
    afx_msg void OnPaint();
    afx_msg void OnMouseMove(UINT nFlags, CPoint point);
    afx_msg void OnMouseLeave();
    afx_msg int OnMouseActivate(CWnd* pDesktopWnd, UINT nHitTest, UINT nMessage);
    afx_msg LRESULT OnMouseWheel(WPARAM wParam, LPARAM lParam);
    afx_msg void OnShowWindow(BOOL bShow, UINT nStatus);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    // Subclasses the focused window while the pointer is on the cell: wheel messages go to that window.
    class CFocus : public CSubClass {
    public:
        explicit CFocus(CCell& cell) : m_cell(cell) {}

    private:
        LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;
        LRESULT OnDestroy(WPARAM wParam, LPARAM lParam) override;

        CCell& m_cell;
    };

    CCharMapBar& m_bar;
    WCHAR m_chChar = 0;
    CWnd* m_pView = nullptr; // the view that showed the cell
    BOOL m_bHideOnClick = FALSE;
    CFocus m_focus{*this};
};
