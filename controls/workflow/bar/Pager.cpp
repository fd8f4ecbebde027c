/*
 * Slides a child window sideways inside the pager and shows an arrow at each end that has more to
 * see. Every change of position goes through Scroll, which limits the offset and then updates both
 * arrows. Pressing an arrow starts a timer, and each tick scrolls one step while that arrow holds
 * the mouse capture. The timer ends on release, when the arrow is hidden, or when a tick finds the
 * capture gone.
 */
#include "controls/workflow/bar/Pager.h"

#include "frame/control/TraceScope.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

namespace {
constexpr UINT_PTR repeatTimer = 666;
constexpr UINT repeatTime = 100; // milliseconds
constexpr int stepWidth = 10;
} // namespace

LRESULT CPager::OnCreate(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    RECT place{0, 0, GetBarArrowWidth(), 0};
    const bool made = m_hookLeft.SubclassWindow(
                          m_btnLeft.Create(m_hWnd, place, nullptr, WS_CHILD, 0, UINT(IDC_LEFTARROW))) &&
                      m_hookRight.SubclassWindow(
                          m_btnRight.Create(m_hWnd, place, nullptr, WS_CHILD, 0, UINT(IDC_RIGHTARROW)));
    // With -1 the creation of the pager itself fails.
    return made ? 0 : -1;
}

LRESULT CPager::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    KillTimer(repeatTimer);
    m_wndChild = nullptr;
    return 0;
}

void CPager::SetChild(HWND hWnd) {
    TRACE_MESSAGE(Detail, "CWbc::CPager.SetChild: <hWnd = ", LONG(LONG_PTR(hWnd)), ">");
    m_wndChild.ShowWindow(SW_HIDE);
    // Hiding the arrows also ends a scroll that is still held, before the new child comes in.
    ShowArrow(m_btnLeft, false, 0, 0);
    ShowArrow(m_btnRight, false, 0, 0);
    m_wndChild = hWnd;
    if (!hWnd)
        return;
    m_wndChild.SetParent(m_hWnd);
    // At the bottom of the order the child lies beneath the arrows, which cover its ends.
    m_wndChild.SetWindowPos(HWND_BOTTOM, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
    Arrange();
}

LRESULT CPager::OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    Arrange();
    return 0;
}

void CPager::Scroll(int distance) {
    if (!m_wndChild)
        return;
    CRect client;
    GetClientRect(&client);
    const CRect child = GetRectInParent(m_wndChild);
    // With a client width of 200 and a child of 500 the offset runs from -300 to 0. A child of 150
    // gives 0 for both limits, so it stays at the left and neither arrow shows.
    const int leftmost = std::min(0, client.Width() - child.Width());
    const int left = std::clamp<int>(child.left + distance, leftmost, 0);
    m_wndChild.SetWindowPos(nullptr, left, 0, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    ShowArrow(m_btnLeft, left < 0, 0, client.Height());
    ShowArrow(m_btnRight, left > leftmost, client.Width() - GetBarArrowWidth(), client.Height());
}

void CPager::ShowArrow(CBarButton& arrow, bool shown, int left, int height) {
    // At the end of the way the held arrow vanishes under the pointer, so its capture and the
    // timer must go with it.
    if (!shown && arrow && GetCapture() == arrow) {
        KillTimer(repeatTimer);
        ReleaseCapture();
    }
    arrow.SetWindowPos(HWND_TOP, left, 0, GetBarArrowWidth(), height,
                       SWP_NOACTIVATE | (shown ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
}

// A quick second click scrolls like the first.
LRESULT CPager::OnLButtonDown(HWND hArrow, WPARAM keys, LPARAM point) {
    (hArrow == m_btnLeft ? m_hookLeft : m_hookRight).DefWindowProc(WM_LBUTTONDOWN, keys, point);
    // The button's own handling has just run. Only if it took the capture does the scroll begin,
    // with one step at once and the others by timer.
    if (GetCapture() == hArrow) {
        SetTimer(repeatTimer, repeatTime);
        ScrollStep();
    }
    return 0;
}

LRESULT CPager::OnLButtonUp(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    KillTimer(repeatTimer);
    // The button still has to see the release itself.
    bHandled = FALSE;
    return 0;
}

LRESULT CPager::OnTimer(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    ScrollStep();
    return 0;
}

void CPager::ScrollStep() {
    const CWindow held = GetCapture();
    if (held.m_hWnd != m_btnLeft && held.m_hWnd != m_btnRight) {
        KillTimer(repeatTimer);
        return;
    }
    CPoint pointer;
    CRect arrow;
    GetCursorPos(&pointer);
    held.GetWindowRect(&arrow);
    // Off the arrow the scroll pauses, but the timer runs on, so it resumes when the pointer
    // returns. The left arrow moves the child to the right.
    if (arrow.PtInRect(pointer))
        Scroll(held.m_hWnd == m_btnLeft ? stepWidth : -stepWidth);
}

// The bar knows the pager, not its arrows.
LRESULT CPager::OnArrowDraw(int idCtrl, NMHDR* pHeader, BOOL& bHandled) {
    NMCUSTOMDRAW request = *reinterpret_cast<NMCUSTOMDRAW*>(pHeader);
    request.hdr.idFrom = UINT_PTR(GetDlgCtrlID());
    return SendMessage(WM_NOTIFY, request.hdr.idFrom, reinterpret_cast<LPARAM>(&request));
}
