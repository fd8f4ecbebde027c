/*
 * Lets the mouse move or resize a rectangle and draws it with its handles. The three public loops
 * differ in two functions they hand to Track: one turns the pointer's position into an offset, the
 * other turns the offset into a rectangle within m_rcBounds. Track handles the messages, shows a
 * provisional outline and stores the result in m_rect only when the drag is accepted. The bounds
 * must therefore be set before a loop starts.
 */
#include "controls/scanner/Tracker.h"

#include "controls/scanner/ScannerTrace.h"
#include "frame/control/Platform.h"
#include "platform/mfc/Wnd.h"
#include "platform/user/System.h"

#include <algorithm>

namespace {

constexpr DWORD startDelay = 110; // milliseconds; a shorter press is a click, not a drag
// The timer is set on the caller's window, so it would replace a timer with the same id there.
constexpr UINT_PTR delayTimer = 1;

// The upper limit is applied last and wins if the limits are crossed.
int Within(int value, int low, int high) { return std::min(std::max(value, low), high); }

// The pen must have width 1, as wider ones of this style are drawn solid. The null brush leaves
// the inside untouched, and RestoreDC takes the pen out of the context before it is destroyed.
void DrawDashed(CDC& dc, const CRect& rect, int nSysColor) {
    CPen pen(PS_DASH, 1, GetSysColor(nSysColor));
    const int nSaved = dc.SaveDC();
    dc.SelectObject(&pen);
    dc.SelectStockObject(NULL_BRUSH);
    dc.Rectangle(rect);
    dc.RestoreDC(nSaved);
}

CSize CalculateDragOffset(CPoint ptCurrent, CPoint ptStart) {
    const CSize sz = ptCurrent - ptStart;
    TRACE_MESSAGE(Detail, "Tracker.CalculateDragOffset: <sz.cx = ", sz.cx, "> <sz.cy = ", sz.cy, ">");
    return sz;
}

// Only the axis along which the pointer has moved further counts.
CSize CalculateMoveOffset(CPoint ptCurrent, CPoint ptStart) {
    const CSize moved = ptCurrent - ptStart;
    // An offset of (3, -7) becomes (0, -7); on a tie, as with (5, 5), the horizontal part is kept.
    const CSize sz = std::abs(moved.cx) < std::abs(moved.cy) ? CSize(0, moved.cy) : CSize(moved.cx, 0);
    TRACE_MESSAGE(Detail, "Tracker.CalculateMoveOffset: <sz.cx = ", sz.cx, "> <sz.cy = ", sz.cy, ">");
    return sz;
}

} // namespace

CTracker::CTracker() { TRACE_SCOPE("CTracker.CTracker"); }

CTracker::~CTracker() { TRACE_MESSAGE(Info, "CTracker.~CTracker Return ", 0); }

void CTracker::SetShapeRect(const CRect& rc) {
    TRACE_MESSAGE(Detail, "Tracker.SetShapeRect: Parameters: <rc.left = ", rc.left, "> <rc.top = ", rc.top,
                  "> <rc.right = ", rc.right, "> <rc.bottom = ", rc.bottom, ">");
    m_rect = rc;
}

// The order must match the enum Handle, because HitHandle uses its values as indices.
std::array<CRect, CTracker::NoHandle> CTracker::GetHandles() const {
    const int half = ground::onThisScreen(3);
    const auto at = [=](int x, int y) { return CRect(x - half, y - half, x + half, y + half); };
    const CRect& r = m_rect;
    const CPoint middle = r.CenterPoint();
    return {at(r.left, r.top),     at(middle.x, r.top),    at(r.right, r.top),   at(r.right, middle.y),
            at(r.right, r.bottom), at(middle.x, r.bottom), at(r.left, r.bottom), at(r.left, middle.y)};
}

CTracker::Handle CTracker::HitHandle(CPoint point) const {
    const auto handles = GetHandles();
    // Corners are tested first. On a small rectangle the handles overlap, and the corner, which
    // moves two edges, then wins over its neighbours.
    for (const Handle handle : {TopLeft, TopRight, BottomRight, BottomLeft, Top, Bottom, Right, Left})
        if (handles[handle].PtInRect(point))
            return handle;
    return NoHandle;
}

void CTracker::Draw(CDC& dc) const {
    DrawDashed(dc, m_rect, COLOR_BTNTEXT);
    for (const CRect& handle : GetHandles())
        dc.FillSolidRect(handle, GetSysColor(COLOR_BTNTEXT));
}

void CTracker::DrawTracked(HWND hWnd, const CRect& rcTracked) const {
    TRACE_MESSAGE(Detail, "Tracker.DrawTracked.");
    // The loop dispatches messages, and one of them may have destroyed the window.
    if (!IsWindow(hWnd))
        return;
    CClientDC dc(CWnd::FromHandle(hWnd));
    // With XOR, drawing the same dashed outline twice restores the pixels below it.
    dc.SetROP2(R2_XORPEN);
    dc.SetBkMode(TRANSPARENT);
    DrawDashed(dc, rcTracked, COLOR_BTNFACE);
    for (const CRect& handle : GetHandles())
        dc.FillSolidRect(handle, GetSysColor(COLOR_BTNFACE));
}

// Limits each moved edge to the bounds by itself and leaves the others exactly as they are. With
// the left edge at 10, an offset of -30 and bounds from 0, the edge ends at 0.
CRect CTracker::WithEdgesMoved(CSize offset, bool bLeft, bool bTop, bool bRight, bool bBottom) const {
    const auto x = [&](int edge) { return Within(edge + offset.cx, m_rcBounds.left, m_rcBounds.right); };
    const auto y = [&](int edge) { return Within(edge + offset.cy, m_rcBounds.top, m_rcBounds.bottom); };
    return {bLeft ? x(m_rect.left) : m_rect.left, bTop ? y(m_rect.top) : m_rect.top,
            bRight ? x(m_rect.right) : m_rect.right, bBottom ? y(m_rect.bottom) : m_rect.bottom};
}

bool CTracker::TrackBorder(HWND hWnd, CPoint ptStart, Border nBorder) {
    TRACE_SCOPE("Tracker.TrackBorder", "hWnd = 0x%x, ptStart.x = %i, ptStart.y = %i, nBorder = %i", hWnd,
                ptStart.x, ptStart.y, int(nBorder));
    return trace.LogReturn(
        Track("Tracker.TrackBorder", hWnd, ptStart, CalculateMoveOffset, [&](CSize offset) {
            // Since the smaller part of the offset is zero here, moving mainly along a border puts
            // it back at its starting place.
            return WithEdgesMoved(offset, nBorder == LeftBorder, nBorder == TopBorder, nBorder == RightBorder,
                                  nBorder == BottomBorder);
        }));
}

bool CTracker::TrackNode(HWND hWnd, CPoint ptStart, Handle nNode) {
    TRACE_SCOPE("Tracker.TrackNode", "hWnd = 0x%x, ptStart.x = %i, ptStart.y = %i, nNode = %i", hWnd,
                ptStart.x, ptStart.y, nNode / 2);
    // Expects a corner. The two flags pick the edges that meet there, and their opposites stay
    // put: TopRight moves the top and right edges. Any handle that is not a corner would be taken
    // for BottomRight.
    const bool bLeft = nNode == TopLeft || nNode == BottomLeft, bTop = nNode == TopLeft || nNode == TopRight;
    return trace.LogReturn(Track("Tracker.TrackNode", hWnd, ptStart, CalculateDragOffset, [&](CSize offset) {
        return WithEdgesMoved(offset, bLeft, bTop, !bLeft, !bTop);
    }));
}

bool CTracker::DragMove(HWND hWnd, CPoint ptStart) {
    TRACE_SCOPE("Tracker.DragMove", "hWnd = 0x%x, ptStart.x = %i, ptStart.y = %i", hWnd, ptStart.x,
                ptStart.y);
    return trace.LogReturn(Track("Tracker.DragMove", hWnd, ptStart, CalculateDragOffset, [&](CSize offset) {
        // Limits the offset and not the edges, so the size is kept. A rectangle from 10 to 60
        // within 0 to 100 may move by -10 to 40; an offset of 70 becomes 40 and gives 50 to 100.
        return m_rect +
               CSize(Within(offset.cx, m_rcBounds.left - m_rect.left, m_rcBounds.right - m_rect.right),
                     Within(offset.cy, m_rcBounds.top - m_rect.top, m_rcBounds.bottom - m_rect.bottom));
    }));
}

bool CTracker::Track(const char* name, HWND hWnd, CPoint ptStart, Offset calculate,
                     const std::function<CRect(CSize)>& follow) {
    // A window of this thread already has the mouse, so another drag may be under way.
    if (GetCapture()) {
        TRACE_MESSAGE(Error, name, ": invalid parameter!");
        return false;
    }
    // Unsigned subtraction keeps the elapsed time right even when the tick count wraps round to
    // zero.
    const DWORD dwStart = GetTickCount();
    CRect rcTracked = m_rect;
    bool bDrawn = false, bCancelled = false;
    // Draws or erases in turn, so calls must stay paired around each change of rcTracked. Before
    // the delay is over it does nothing, though the rectangle already follows the pointer.
    const auto toggle = [&] {
        if (bDrawn)
            DrawTracked(hWnd, rcTracked);
    };
    // The timer makes the outline appear even while the pointer rests.
    SetTimer(hWnd, delayTimer, startDelay + 1, nullptr);
    ground::track(hWnd, [&](MSG& message) {
        if (!bDrawn && GetTickCount() - dwStart > startDelay) {
            bDrawn = true;
            toggle();
        }
        switch (message.message) {
        case WM_KEYDOWN:
            // Escape drops the drag; Return ends it like a release of the button.
            bCancelled = message.wParam == VK_ESCAPE;
            return !bCancelled && message.wParam != VK_RETURN;
        case WM_MOUSEMOVE:
            // Erases the outline at its old place, which must happen before rcTracked changes.
            toggle();
            // The offset is measured from the start and applied to the unchanged m_rect, so limits
            // and rounding do not add up from move to move.
            rcTracked = follow(calculate(CPoint(message.lParam), ptStart));
            // Pending painting is done while the outline is off the screen; otherwise the next XOR
            // would leave traces.
            UpdateWindow(hWnd);
            toggle();
            return true;
        case WM_LBUTTONUP:
            return false;
        default:
            TranslateMessage(&message);
            DispatchMessage(&message);
            return true;
        }
    });
    KillTimer(hWnd, delayTimer);
    toggle();
    // A press too short for the outline to appear counts as a click, and m_rect keeps its old
    // value.
    if (bCancelled || !bDrawn) {
        TRACE_MESSAGE(Error, name, ": failed!");
        return false;
    }
    SetShapeRect(rcTracked);
    return true;
}
