// A window that shows part of a larger drawing. It scrolls by its bars and the mouse wheel; the derived class
// draws in content coordinates.
#pragma once

#include "platform/mfc/Wnd.h"

class CTVScrlWnd : public CWnd {
public:
    CTVScrlWnd();
    ~CTVScrlWnd() override;

    void SetScrollSize(int cx, int cy,
                       BOOL bRedraw); // also resets the line and page steps to fractions of the size
    void SetScrollSize(SIZE size, BOOL bRedraw) { SetScrollSize(size.cx, size.cy, bRedraw); }
    void GetScrollSize(CSize& size) const;
    // A coordinate beyond the end becomes 0.
    void SetScrollOffset(int x, int y, BOOL bRedraw);
    void SetScrollOffset(POINT pt, BOOL bRedraw) { SetScrollOffset(pt.x, pt.y, bRedraw); }
    void GetScrollOffset(CPoint& pt) const;
    void SetScrollLine(int cx, int cy);
    void SetScrollLine(SIZE size) { SetScrollLine(size.cx, size.cy); }
    void SetScrollPage(int cx, int cy);
    void SetScrollPage(SIZE size) { SetScrollPage(size.cx, size.cy); }

    // Of this window's own bars.
    int SetScrollPos(int nBar, int nPos, BOOL bRedraw);
    int GetScrollPos(int nBar) const;
    BOOL GetScrollRange(int nBar, int* lpMinPos, int* lpMaxPos) const;
    int SetScrollInfo(int nBar, SCROLLINFO* lpScrollInfo, BOOL bRedraw);
    BOOL GetScrollInfo(int nBar, SCROLLINFO* lpScrollInfo) const;

protected:
    DECLARE_MESSAGE_MAP()

    virtual BOOL OnEraseBackground(CDC* pDC) = 0;
    virtual void OnDraw(CDC* pDC) = 0;

    afx_msg int OnCreate(LPCREATESTRUCT create);
    afx_msg void OnSysColorChange();
    afx_msg void OnHScroll(UINT nSBCode, UINT nPos, CScrollBar* pScrollBar);
    afx_msg void OnVScroll(UINT nSBCode, UINT nPos, CScrollBar* pScrollBar);
    afx_msg BOOL OnMouseWheel(UINT nFlags, short zDelta, CPoint pt);
    afx_msg void OnSize(UINT nType, int cx, int cy);
    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC* pDC);
    afx_msg LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);

private:
    static int CalcLineOrPage(int nVal, int nSize, int nDiv);
    void DoScroll(int nBar, UINT nSBCode, LONG* pPos, int nSize, int nPage, int nLine, BOOL bUpdate);

    CPoint m_ptOffset;
    CSize m_szScroll;
    CSize m_szLine;
    CSize m_szPage;
    CSize m_szClient;
    int m_nWheelDelta = 0;
    UINT m_nWheelScrollLines = 3;
};
