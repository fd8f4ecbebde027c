// Shows one child window. When that is too wide, arrows appear at the ends, and scroll it while they are
// held.
#pragma once

#include "controls/workflow/bar/BarButton.h"

// Hosts one child window and scrolls it under two arrow buttons. The pager's own messages go
// through the main part of the message map, and those of the arrows, caught by the two hooks,
// through the alternate part. SetChild and Arrange both end in Scroll, as does a change of the
// pager's size, so position and arrows are worked out in one place.
class CPager : public CWindowImpl<CPager> {
public:
    CWindow GetChild() const { return m_wndChild; }
    void SetChild(HWND hWnd);     // hides the former one
    void Arrange() { Scroll(0); } // after the child's size has changed

    DECLARE_WND_CLASS(u"Pager")

    BEGIN_MSG_MAP(CPager)
    MESSAGE_HANDLER(WM_CREATE, OnCreate)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    MESSAGE_HANDLER(WM_SIZE, OnSize)
    MESSAGE_HANDLER(WM_TIMER, OnTimer)
    ATL_MAP_ROW(uMsg == WM_ERASEBKGND, TRUE)
    ALT_MSG_MAP(arrowMap)
    ATL_MAP_ROW(uMsg == WM_LBUTTONDOWN || uMsg == WM_LBUTTONDBLCLK, OnLButtonDown(hWnd, wParam, lParam))
    MESSAGE_HANDLER(WM_LBUTTONUP, OnLButtonUp)
    NOTIFY_CODE_HANDLER(NM_CUSTOMDRAW, OnArrowDraw)
    END_MSG_MAP()

private:
    // Both hooks share this part of the map; the handlers tell the arrows apart by their window.
    static constexpr DWORD arrowMap = 1;

    LRESULT OnCreate(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnTimer(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnLButtonDown(HWND hArrow, WPARAM keys, LPARAM point);
    LRESULT OnLButtonUp(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnArrowDraw(int idCtrl, NMHDR* pHeader, BOOL& bHandled);

    void ScrollStep();
    // A positive distance moves the child to the right; 0 only brings it back within its limits.
    void Scroll(int distance);
    void ShowArrow(CBarButton& arrow, bool shown, int left, int height);

    CBarButton m_btnLeft{CBarButton::arrowButton | CBarButton::arrowLeft};
    CBarButton m_btnRight{CBarButton::arrowButton | CBarButton::arrowRight};
    CContainedWindow m_hookLeft{this, arrowMap}, m_hookRight{this, arrowMap};
    // Null until SetChild gives one, and again after the pager is destroyed; Scroll then does
    // nothing.
    CWindow m_wndChild;
};
