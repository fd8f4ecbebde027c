// Dragging and resizing bars. An outline shows where the bar will be; nothing moves before the button is
// released.
#include "platform/mfc/Bars.h"
#include "platform/user/Queue.h"
#include "platform/user/System.h"

namespace {

// Four thin windows. What they cover stays as it is, however long the drag takes.
class Outline {
public:
    // Both drags close the outline's scope before they move anything, so the four windows are gone
    // from the screen by then.
    ~Outline() {
        for (const HWND side : sides)
            if (side)
                ::DestroyWindow(side);
    }

    void show(const CRect& r, int width) {
        // Top and bottom span the whole width, left and right only fill the gap between them, so
        // no corner is covered twice. For a rectangle (0, 0, 100, 50) and width 3 the left strip
        // is (0, 3, 3, 47).
        const CRect places[4] = {{r.left, r.top, r.right, r.top + width},
                                 {r.left, r.bottom - width, r.right, r.bottom},
                                 {r.left, r.top + width, r.left + width, r.bottom - width},
                                 {r.right - width, r.top + width, r.right, r.bottom - width}};
        static const LPCWSTR className =
            AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW, nullptr, HBRUSH(COLOR_HIGHLIGHT + 1));
        for (int side = 0; side < 4; ++side) {
            const CRect& place = places[side];
            // Made at the first show, so a plain press without a drag creates no windows; later
            // calls only move them.
            if (!sides[side])
                sides[side] =
                    ::CreateWindowExW(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, className, nullptr,
                                      WS_POPUP, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
            ::SetWindowPos(sides[side], HWND_TOPMOST, place.left, place.top, place.Width(), place.Height(),
                           SWP_NOACTIVATE | SWP_SHOWWINDOW);
            ::UpdateWindow(sides[side]);
        }
    }

private:
    HWND sides[4] = {};
};

constexpr int dockedWidth = 1, floatingWidth = 3; // of the outline
constexpr int reach = 12;                         // how near a bar comes to an edge before it docks there
constexpr int slack = 3;                          // a press that moves less is no drag

bool released(const MSG& message) { return message.message == WM_LBUTTONUP; }
bool escaped(const MSG& message) {
    return message.message == WM_KEYDOWN && message.wParam == WPARAM(VK_ESCAPE);
}

// Where a bar of this size lies so that the pointer holds it at the same spot, or at its end where that is
// beyond.
CRect heldAt(CPoint point, CSize hold, CSize size) {
    // The pointer stays at least 4 pixels inside the far end: with a width of 100, a hold of 150
    // becomes 96. The inner max keeps the upper bound from falling below 0, which std::clamp does
    // not allow.
    hold.cx = std::clamp<LONG>(hold.cx, 0, std::max<LONG>(size.cx - 4, 0));
    hold.cy = std::clamp<LONG>(hold.cy, 0, std::max<LONG>(size.cy - 4, 0));
    return {point - hold, size};
}

} // namespace

CRect CDockContext::floatingRect(CPoint point, CSize hold) const {
    const CSize size = m_pBar->CalcDynamicLayout(0, LM_HORZ | LM_MRUWIDTH);
    // The layout gives the size of the bar alone; the caption and borders are added around it.
    // That pushes the top left corner below zero, so only the size of the result is used.
    CRect frame(CPoint(), size);
    ::AdjustWindowRectEx(frame, WS_POPUP | WS_CAPTION | WS_SYSMENU, FALSE, WS_EX_TOOLWINDOW);
    return heldAt(point, hold, frame.Size());
}

// Where the areas of two edges overlap, the one that comes first in the frame's list wins.
CDockBar* CDockContext::edgeAt(CPoint point) const {
    for (CControlBar* candidate : m_pDockSite->controlBars()) {
        const DWORD side = candidate->m_dwStyle & CBRS_ALIGN_ANY;
        if (!candidate->IsDockBar() || !(side & m_pBar->m_dwDockStyle))
            continue;
        CRect area;
        candidate->GetWindowRect(area);
        // Some way into the pane and out of the frame, so that an empty edge is found too.
        area.InflateRect(side & CBRS_ORIENT_VERT ? reach : 0, side & CBRS_ORIENT_HORZ ? reach : 0);
        // A top edge without height at y = 100 is thus found from y = 88 to 111, since PtInRect
        // leaves out the bottom line.
        if (area.PtInRect(point))
            return static_cast<CDockBar*>(candidate);
    }
    return nullptr;
}

CRect CDockContext::dockedRect(const CDockBar& edge, CPoint point, CSize hold) const {
    const bool horizontal = edge.m_dwStyle & CBRS_ORIENT_HORZ;
    const CSize size = m_pBar->CalcDynamicLayout(0, horizontal ? LM_HORZ | LM_HORZDOCK : LM_VERTDOCK);
    CRect place = heldAt(point, hold, size), area;
    edge.GetWindowRect(area);
    // Along the edge it stays within; across, its middle is where the pointer is.
    if (horizontal) {
        // The limit on the right is applied first and the one on the left last, so a bar longer
        // than the edge starts at its left. On an edge from 0 to 500, a bar 200 wide at 400 goes
        // to 300.
        place.MoveToX(std::max<LONG>(area.left, std::min<LONG>(place.left, area.right - place.Width())));
        place.MoveToY(point.y - place.Height() / 2);
    } else {
        place.MoveToY(std::max<LONG>(area.top, std::min<LONG>(place.top, area.bottom - place.Height())));
        place.MoveToX(point.x - place.Width() / 2);
    }
    return place;
}

void CDockContext::StartDrag(CPoint start) {
    // A floating bar is measured by its frame, because that is the window the user has hold of.
    CRect place;
    (m_pBar->IsFloating() ? static_cast<CWnd*>(m_pBar->GetParentFrame()) : m_pBar)->GetWindowRect(place);
    const CSize hold = start - place.TopLeft();
    Target target{};
    bool dragging = false, dropped = false;
    {
        Outline outline;
        platform::trackMouse(*m_pBar, [&](const MSG& message) {
            const CPoint point = message.pt;
            const CSize way = point - start;
            // Once set this stays set, so coming back to the start is still a drag and not a mere
            // press.
            dragging = dragging || std::abs(way.cx) > slack || std::abs(way.cy) > slack;
            if (dragging) {
                target = follow(point, hold);
                outline.show(target.place, target.docks ? dockedWidth : floatingWidth);
            }
            // Looked at after the target is worked out, so that the position of the release itself
            // counts. Escape leaves it false, and then nothing is moved below.
            dropped = released(message);
            return !dropped && !escaped(message);
        });
    }
    if (dragging && dropped)
        drop(target);
}

// Leaves the edge in m_edge, which drop reads. The two must come from the same call, or the
// rectangle would not belong to the edge.
CDockContext::Target CDockContext::follow(CPoint point, CSize hold) {
    // With Ctrl held down the bar floats even over an edge. GetKeyState is negative while the key
    // is down.
    m_edge = ::GetKeyState(VK_CONTROL) < 0 ? nullptr : edgeAt(point);
    if (m_edge)
        return {dockedRect(*m_edge, point, hold), true};
    return {floatingRect(point, hold), false};
}

// A floating bar takes only the corner of the last rectangle; a docked one takes all of it.
void CDockContext::drop(const Target& last) {
    if (m_edge)
        m_pDockSite->DockControlBar(m_pBar, m_edge, last.place);
    else
        m_pDockSite->FloatControlBar(m_pBar, last.place.TopLeft(), m_dwMRUFloatStyle);
}

void CDockContext::StartResize(int hit, CPoint start) {
    CFrameWnd* frame = m_pBar->GetParentFrame();
    CRect former, inside;
    frame->GetWindowRect(former);
    frame->GetClientRect(inside);
    // What the frame adds around its client area. The layout knows only the bar, so this is added
    // to each size it gives.
    const CSize border = former.Size() - inside.Size();
    const bool left = hit == HTLEFT || hit == HTTOPLEFT || hit == HTBOTTOMLEFT;
    const bool top = hit == HTTOP || hit == HTTOPLEFT || hit == HTTOPRIGHT;
    // Only the top and bottom borders set the height; the corners go by the width, like the sides.
    const bool byHeight = hit == HTTOP || hit == HTBOTTOM;
    const DWORD mode = LM_HORZ | (byHeight ? LM_LENGTHY : 0);
    CRect place = former;
    // Kept outside the tracking, because the last length is needed again to commit it.
    int length = 0;
    bool dropped = false;
    {
        Outline outline;
        platform::trackMouse(*frame, [&](const MSG& message) {
            const CSize way = CPoint(message.pt) - start;
            // Pulling the left or top border outwards makes the way negative, hence the change of
            // sign: an inside width of 200 with the left border moved by -30 gives 230.
            length = byHeight ? inside.Height() + (top ? -way.cy : way.cy)
                              : inside.Width() + (left ? -way.cx : way.cx);
            length = std::max(length, 1);
            const CSize size = m_pBar->CalcDynamicLayout(length, mode) + border;
            // The border opposite the pulled one stays where it is. With a right border at 500 and
            // a new width of 120, the left one goes to 380.
            place = CRect(CPoint(left ? former.right - size.cx : former.left,
                                 top ? former.bottom - size.cy : former.top),
                          size);
            outline.show(place, floatingWidth);
            dropped = released(message);
            return !dropped && !escaped(message);
        });
    }
    if (!dropped || place == former)
        return;
    // Until here the layouts were only asked for; LM_COMMIT makes the bar keep this one. It has to
    // come before the frame is laid out again.
    m_pBar->CalcDynamicLayout(length, mode | LM_COMMIT);
    frame->SetWindowPos(nullptr, place.left, place.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    frame->RecalcLayout();
}

void CDockContext::ToggleDocking() {
    if (!m_pBar->IsFloating()) {
        CRect place;
        m_pBar->GetWindowRect(place);
        // CW_USEDEFAULT means that no floating position is known yet; the bar then appears a
        // little right of and below its docked place.
        const bool known = m_ptMRUFloatPos.x != CW_USEDEFAULT;
        m_pDockSite->FloatControlBar(m_pBar, known ? m_ptMRUFloatPos : place.TopLeft() + CSize(24, 24),
                                     m_dwMRUFloatStyle);
        return;
    }
    auto* edge = DYNAMIC_DOWNCAST(CDockBar, m_pDockSite->GetControlBar(m_uMRUDockID));
    // Three attempts, from the most exact to the least: the place the edge still remembers, the
    // rectangle kept from the last docking, and whatever the edge offers.
    if (edge && edge->returnBar(m_pBar)) {
        m_pDockSite->RecalcLayout();
    } else if (edge && !m_rectMRUDockPos.IsRectEmpty()) {
        CRect place = m_rectMRUDockPos;
        // The rectangle is kept relative to the edge, while docking expects screen coordinates.
        edge->ClientToScreen(place);
        m_pDockSite->DockControlBar(m_pBar, edge, place);
    } else {
        // The edge may be null here, and the frame then looks for one that suits the style of the
        // bar.
        m_pDockSite->DockControlBar(m_pBar, edge);
    }
}
