// Dragging with the shape tracker. The kinds of drag differ in the shape that they make of the pointer's
// movement.
#include "frame/tracking/ShapeTrackerLoop.h"

#include "frame/control/Platform.h"
#include "frame/control/ResourceIds.h"

#include <functional>

// ---- what every loop does ----

CHLEShapeTracker::Loop::Loop(CHLEShapeTracker& tracker, CScrollView* view)
    : m_pTracker(&tracker), m_pView(view), m_hWnd(*view), m_dc(view), m_nSaved(m_dc.SaveDC()),
      m_nTimer(::SetTimer(nullptr, 0, 50, nullptr)) {
    tracker.m_pLoop = this;
    // Keeps idle processing from deleting MFC's temporary objects while messages are dispatched
    // from inside the caller's function.
    AfxLockTempMaps();
    view->OnPrepareDC(&m_dc);
}

CHLEShapeTracker::Loop::~Loop() {
    m_dc.RestoreDC(m_nSaved);
    ::KillTimer(nullptr, m_nTimer);
    AfxUnlockTempMaps(FALSE);
    if (m_pTracker)
        m_pTracker->m_pLoop = nullptr;
}

void CHLEShapeTracker::Loop::Run() {
    ShowFeedback(true);
    ground::track(m_hWnd, [this](const MSG& message) { return OnMessage(message); });
    ShowFeedback(false);
}

// Drawing is a toggle, and m_bShown tells its state. Whatever changes the working shape or the
// picture must lie between ShowFeedback(false) and ShowFeedback(true); otherwise the second
// drawing inverts other pixels than the first and leaves marks.
void CHLEShapeTracker::Loop::ShowFeedback(bool show) {
    if (show != m_bShown && IsAlive())
        DrawFeedback();
    m_bShown = show;
}

// False ends the loop.
bool CHLEShapeTracker::Loop::OnMessage(const MSG& message) {
    switch (message.message) {
    case WM_MOUSEMOVE:
        MoveTo({GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)});
        return true;
    case WM_TIMER:
        // The timer was set without a window, so its messages have none; other timers go on
        // through PassOn.
        if (message.hwnd || message.wParam != m_nTimer)
            break;
        // Repeats the movement as long as the last one scrolled. Once AdjustWindow returns FALSE,
        // at the limit or with the pointer back inside, the timer does nothing.
        if (m_bScrolled)
            FollowPointer();
        return true;
    case WM_KEYDOWN:
    case WM_KEYUP:
    case WM_SYSKEYDOWN:
    case WM_SYSKEYUP:
        return OnKey(message);
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case WM_LBUTTONDBLCLK:
        return OnButton(message);
    }
    return PassOn(message);
}

void CHLEShapeTracker::Loop::MoveTo(CPoint client) {
    ShowFeedback(false);
    m_bScrolled = false;
    OnMove(client);
    ShowFeedback(true);
}

void CHLEShapeTracker::Loop::FollowPointer() {
    CPoint pointer;
    ::GetCursorPos(&pointer);
    m_pView->ScreenToClient(&pointer);
    MoveTo(pointer);
}

// The message may scroll the view, as the wheel does: then other content lies under the resting pointer.
bool CHLEShapeTracker::Loop::PassOn(const MSG& message) {
    ShowFeedback(false);
    const CPoint former = m_pView->GetScrollPosition();
    ::DispatchMessage(&message);
    // The dispatched message may have destroyed the view, so m_pView must not be used before this
    // check.
    if (!IsAlive())
        return false;
    m_pView->OnPrepareDC(&m_dc);
    if (m_pView->GetScrollPosition() == former)
        ShowFeedback(true);
    else
        FollowPointer();
    return IsAlive();
}

CPoint CHLEShapeTracker::Loop::ScrollTowards(CPoint client) {
    m_bScrolled = m_pTracker->AdjustWindow(m_pView, &client);
    if (m_bScrolled)
        m_pView->OnPrepareDC(&m_dc);
    // AdjustWindow has made content coordinates of the point; without the scroll position it is a
    // client point again, now clamped to the view. From position 100, a point at -30 scrolls to 70
    // and comes back as 70, so 0 goes into DPtoLP.
    return ToLogical(client - CSize(m_pView->GetScrollPosition()));
}

CPoint CHLEShapeTracker::Loop::ToLogical(CPoint client) {
    m_dc.DPtoLP(&client);
    return client;
}

// ---- dragging shapes ----

class CHLEShapeTracker::Drag : public Loop {
public:
    // Computes the working shape from the tracker's own for a movement from start to current. FALSE:
    // impossible, and the previous working shape stays. Steps up to `snap` long may be straightened.
    using Reshape = std::function<BOOL(LLEPolyShape& shape, CPoint start, CPoint current, int snap)>;

    Drag(CHLEShapeTracker& tracker, CScrollView* view, CPoint client, UINT cursor, Reshape reshape)
        : Loop(tracker, view), m_Shape(tracker.m_Shape), m_nCursor(cursor), m_Reshape(std::move(reshape)),
          m_Start(ToLogical(client)), m_Current(m_Start) {}

    BOOL Run();                     // TRUE when the user has accepted a shape with some area
    BOOL ReplaceShape(BOOL follow); // the tracker's own, by the accepted one

    LLEPolyShape m_Shape; // the working shape
    BOOL m_bBand = FALSE; // a new rectangle rather than a change

private:
    enum { snapOfMouse = 10, snapOfKeys = 0 };

    void DrawFeedback() override { m_pTracker->DrawTrackerShape(&m_dc, &m_Shape); }
    void OnMove(CPoint client) override;
    bool OnButton(const MSG& message) override;
    bool OnKey(const MSG& message) override;
    void Propose(int snap);
    void Follow(CPoint position);
    bool End(bool accepted) {
        m_bAccepted = accepted;
        return false;
    }

    const UINT m_nCursor;
    const Reshape m_Reshape;
    CImgViewFollower* m_pFollower = nullptr;
    CPoint m_Start, m_Current;
    CPoint m_Followed{-1, -1};
    bool m_bAccepted = false;
};

BOOL CHLEShapeTracker::Drag::Run() {
    ::SetCursor(LoadTrackingCursor(m_nCursor));
    Loop::Run();
    Follow({-1, -1});
    // A lost capture ends the loop without End, so m_bAccepted stays false and the drag counts as
    // cancelled.
    return IsAlive() && m_bAccepted && !m_Shape.IsShapeEmpty();
}

BOOL CHLEShapeTracker::Drag::ReplaceShape(BOOL follow) {
    // Null unless the view is a follower as well. TrackRubberBand calls Run directly and so has no
    // follower.
    m_pFollower = follow ? dynamic_cast<CImgViewFollower*>(m_pView) : nullptr;
    if (!Run())
        return FALSE;
    m_pTracker->SetShape(m_Shape);
    return TRUE;
}

bool CHLEShapeTracker::Drag::OnButton(const MSG& message) {
    // A release or double click accepts; a second press means that the drag goes on from there. A
    // rubber band ends with any of these button messages.
    if (message.message != WM_LBUTTONDOWN || m_bBand)
        return End(true);
    m_Current = ToLogical({GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)});
    Follow(m_Current); // the release has been missed
    return true;
}

bool CHLEShapeTracker::Drag::OnKey(const MSG& message) {
    if (message.message == WM_KEYUP || message.message == WM_SYSKEYUP)
        return PassOn(message);
    // Alt makes single steps; the arrow then arrives as WM_SYSKEYDOWN, which OnMessage sends here
    // too.
    const int step = ::GetKeyState(VK_MENU) < 0 ? 1 : 10;
    CSize way;
    switch (message.wParam) {
    case VK_RETURN:
        return End(true);
    case VK_ESCAPE:
        return End(false);
    case VK_LEFT:
        way = {-step, 0};
        break;
    case VK_RIGHT:
        way = {step, 0};
        break;
    case VK_UP:
        way = {0, -step};
        break;
    case VK_DOWN:
        way = {0, step};
        break;
    default: // the view's own keys have to wait
        return message.hwnd == m_hWnd ? IsAlive() : PassOn(message);
    }
    // Steps add up from the last position, but the pointer stays where it is, so the next mouse
    // movement replaces their sum.
    m_Current += way;
    // With Ctrl both corners of a rubber band move and it keeps its size: one step to the right
    // turns 10 to 50 into 20 to 60, without Ctrl into 10 to 60.
    if (!m_bBand)
        m_pTracker->SnapPoint(&m_Current);
    else if (::GetKeyState(VK_CONTROL) < 0)
        m_Start += way;
    ShowFeedback(false);
    Follow(m_Current);
    Propose(snapOfKeys);
    ShowFeedback(true);
    return true;
}

void CHLEShapeTracker::Drag::OnMove(CPoint client) {
    // Scrolling comes first, as it decides which logical point lies under the pointer; only then
    // can that point be snapped and the shape be computed from it.
    m_Current = ScrollTowards(client);
    m_pTracker->SnapPoint(&m_Current);
    Propose(snapOfMouse);
    if (m_pFollower)
        m_pFollower->SetSeletedobjInImgView(m_Shape.bound);
    Follow(m_Current);
}

// Always from the unchanged shape, so that what was refused leaves no trace.
void CHLEShapeTracker::Drag::Propose(int snap) {
    LLEPolyShape shape = m_pTracker->m_Shape;
    if (m_Reshape(shape, m_Start, m_Current, snap))
        m_Shape = shape;
}

void CHLEShapeTracker::Drag::Follow(CPoint position) {
    if (m_pFollower && IsAlive())
        m_Followed = m_pFollower->FollowPositionInImgView(m_Followed, position);
}

// ---- what can be dragged ----

CHLEShapeTracker::~CHLEShapeTracker() {
    // IsAlive becomes false, which stops further drawing and makes Run and ReplaceShape return
    // FALSE without touching the tracker.
    if (m_pLoop)
        m_pLoop->OnTrackerGone();
}

BOOL CHLEShapeTracker::TrackMove(CScrollView* view, int x, int y, BOOL follow) {
    // Refuses to start while a window of this thread has the mouse captured, as during another
    // drag.
    if (::GetCapture())
        return FALSE;
    const auto move = [this](LLEPolyShape& shape, CPoint start, CPoint current, int) {
        shape.Offset(current.x - start.x, current.y - start.y);
        return OnChangeShape(&shape, TRUE);
    };
    Drag drag(*this, view, {x, y}, IDC_TRACK_SHAPE, move);
    return drag.ReplaceShape(follow);
}

BOOL CHLEShapeTracker::TrackHandle(CScrollView* view, int handle, int x, int y, BOOL follow) {
    return IsNodeHandle(handle) && DragNode(view, handle - 1, TRUE, TRUE, x, y, follow);
}

// An edge only moves across its own direction, and takes both its nodes along.
BOOL CHLEShapeTracker::TrackEdge(CScrollView* view, int handle, int x, int y, BOOL follow) {
    if (!IsEdgeHandle(handle))
        return FALSE;
    const int node = m_EdgeHandles[handle - m_Shape.GetNodeCount() - 1].node;
    // A horizontal edge moves only up or down, a vertical one only across; its first node stands
    // for the edge in DragNode.
    const BOOL horizontal = NodeAt(node).y == NodeAt(node + 1).y;
    return DragNode(view, node, !horizontal, horizontal, x, y, follow);
}

BOOL CHLEShapeTracker::DragNode(CScrollView* view, int node, BOOL across, BOOL down, int x, int y,
                                BOOL follow) {
    if (::GetCapture())
        return FALSE;
    const auto move = [=, this](LLEPolyShape& shape, CPoint start, CPoint current, int snap) {
        // The locked direction gets 0, whatever the pointer does: with only `down` set, a movement
        // of (7, 20) becomes (0, 20).
        const CSize way(across ? current.x - start.x : 0, down ? current.y - start.y : 0);
        RECT bounds;
        return shape.MoveNode(node, way.cx, way.cy, &bounds, snap) && OnChangeShape(&shape, FALSE);
    };
    Drag drag(*this, view, {x, y}, IDC_TRACK_HANDLE, move);
    return drag.ReplaceShape(follow);
}

BOOL CHLEShapeTracker::TrackRubberBand(CScrollView* view, int x, int y, BOOL alternateCursor) {
    if (::GetCapture())
        return FALSE;
    const auto draw = [](LLEPolyShape& shape, CPoint start, CPoint current, int) {
        shape = CRect(start, current);
        shape.Normalize();
        shape.Update();
        return TRUE;
    };
    Drag drag(*this, view, {x, y}, alternateCursor ? IDC_TRACK_RECTANGLE : IDC_TRACK_ADD, draw);
    // Set before Run, because OnButton and OnKey ask for it. The cleared shape has no nodes, so no
    // feedback appears until the first movement.
    drag.m_bBand = TRUE;
    drag.m_Shape.Clear();
    // The tracker may have been destroyed, so no member may be used on this path.
    if (!drag.Run())
        return FALSE;
    // Works on a copy, so a refused union leaves m_Shape as it was; the result is TRUE all the
    // same, since a rectangle was drawn.
    LLEPolyShape united = m_Shape;
    if (united.Union(drag.m_Shape.bound) && OnChangeShape(&united, FALSE)) {
        united.Normalize();
        united.Update();
        SetShape(united);
    }
    return TRUE;
}
