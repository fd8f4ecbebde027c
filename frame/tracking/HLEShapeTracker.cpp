/*
 * Draws a shape's outline and handles, finds what lies under a point, picks the cursor for it and
 * scrolls a view towards the pointer. Nodes, edge handles and outline share one run of numbers, so
 * drawing, hit test and cursor choice must take them apart in the same way. SetShape stores the
 * shape and derives the list of edge handles, which the other methods index without checking. The
 * patterned brushes are shared by all trackers and get their colours from the device context.
 */
#include "frame/tracking/HLEShapeTracker.h"

#include "frame/control/ResourceIds.h"
#include "frame/text/PatternBrush.h"
#include "platform/mfc/App.h"
#include "platform/user/Resource.h"

namespace {

constexpr int shortestEdge = 16; // that gets a handle

// Made with the first tracker, for as long as the library is loaded.
struct Brushes {
    CBrush plain, hatched, chequered;
    CBrush across, down; // dashes of the outline that follows the pointer

    Brushes() {
        CreatePatternBrush(plain, 8, {0, 0, 0, 0, 0, 0, 0, 0});
        CreatePatternBrush(hatched, 8, {0xFF, 0xDD, 0xBB, 0x77, 0xFF, 0xDD, 0xBB, 0x77});
        CreatePatternBrush(chequered, 8, {0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55});
        CreatePatternBrush(across, 8, {0xF0});
        CreatePatternBrush(down, 1, {0x80, 0x80, 0x80, 0x80, 0, 0, 0, 0});
    }
};
Brushes& GetBrushes() {
    static Brushes brushes;
    return brushes;
}

// The same values in the same order as the STYLE_ constants of the header, because PatternOf and
// the drawing methods compare them with nStyle.
enum { NoStyle, PlainStyle, FramedStyle, HatchedStyle, ChequeredStyle };

// Null for no style, for an unknown one and for the framed style, which the callers have to handle
// themselves.
CBrush* PatternOf(int style) {
    switch (style) {
    case PlainStyle:
        return &GetBrushes().plain;
    case HatchedStyle:
        return &GetBrushes().hatched;
    case ChequeredStyle:
        return &GetBrushes().chequered;
    default:
        return nullptr;
    }
}

// The order counts: the origin applies to the brush selected next, once UnrealizeObject has made
// it forget the former one. The patterns repeat after at most 8 pixels, so 0 to 7 is enough; the
// mask also works for negative origins, for example -3 & 7 is 5.
void SelectPattern(CDC* dc, CBrush& pattern, CPoint origin) {
    pattern.UnrealizeObject();
    dc->SetBrushOrg(origin.x & 7, origin.y & 7);
    dc->SelectObject(&pattern);
}

// Along the edge from a to b. It leaves out the corner where the edge begins and includes the one where it
// ends, so that the bars of an outline meet without overlapping.
CRect BarAlong(CPoint a, CPoint b, int width) {
    // With width 3, an edge from (10, 10) to (50, 10) covers x 13 to 52 and the edge back covers x
    // 10 to 49. Two equal points give an empty rectangle.
    if (a.y == b.y)
        return a.x < b.x ? CRect(a.x + width, a.y, b.x + width, a.y + width)
                         : CRect(b.x, a.y, a.x, a.y + width);
    return a.y < b.y ? CRect(a.x, a.y + width, a.x + width, b.y + width) : CRect(a.x, b.y, a.x + width, a.y);
}

bool IsBetween(int value, int one, int other) {
    return value >= std::min(one, other) && value <= std::max(one, other);
}

enum Direction { Right, Left, Down, Up };

Direction DirectionOf(CPoint from, CPoint to) {
    if (to.y != from.y)
        return to.y > from.y ? Down : Up;
    return to.x > from.x ? Right : Left;
}

// By the edges that come in and go out, clockwise round the shape.
LPCWSTR CornerCursor(Direction in, Direction out) {
    // Rows and columns follow the order of Direction. At the top left corner of a rectangle the
    // edge comes in Up and goes out Right, so cursors[3][0] gives the falling diagonal.
    const LPCWSTR turnsBack = IDC_SIZEALL, rising = IDC_SIZENESW, falling = IDC_SIZENWSE;
    const LPCWSTR cursors[4][4] = {
        {rising, turnsBack, rising, falling},
        {turnsBack, rising, falling, rising},
        {rising, falling, rising, turnsBack},
        {falling, rising, turnsBack, rising},
    };
    return cursors[in][out];
}

} // namespace

CHLEShapeTracker::CHLEShapeTracker() {
    m_Shape.Clear();
    GetBrushes(); // a lack of memory shows here, not while painting
}

void CHLEShapeTracker::SetShape(const LLEPolyShape& shape) {
    m_Shape.SetShape(shape);
    RebuildEdgeHandles();
}

// The remainder makes the node after the last one the first. The index must not be negative, so
// callers ask for the node before as node + count - 1, and the shape must have nodes.
CPoint CHLEShapeTracker::NodeAt(int node) const {
    const LLEShapeNode& found = m_Shape.GetNodeArray()[node % m_Shape.GetNodeCount()];
    return {found.x, found.y};
}

// Short edges are left out, so the place in the list doesn't tell the edge; each entry keeps its
// node. If edges 1 and 3 of a rectangle are only 10 long, handles 5 and 6 belong to edges 0 and 2.
void CHLEShapeTracker::RebuildEdgeHandles() {
    m_EdgeHandles.RemoveAll();
    for (int i = 0; i < m_Shape.GetNodeCount(); ++i) {
        const CPoint from = NodeAt(i);
        const CSize way = NodeAt(i + 1) - from;
        if (way.cy != 0) {
            if (std::abs(way.cy) >= shortestEdge)
                m_EdgeHandles.Add({from.x, from.y + way.cy / 2, i});
        } else if (std::abs(way.cx) >= shortestEdge) {
            m_EdgeHandles.Add({from.x + way.cx / 2, from.y, i});
        }
    }
}

RECT* CHLEShapeTracker::GetBoundRect(RECT* bounds) const {
    const int around = std::max(m_Border.nWidth, m_Handles.nSize);
    *bounds = m_Shape.bound;
    InflateRect(bounds, around, around);
    return bounds;
}

// ---- drawing ----

void CHLEShapeTracker::Draw(CDC* dc) {
    if (m_Shape.GetNodeCount() == 0)
        return;
    DrawOutline(dc);
    DrawHandles(dc);
}

void CHLEShapeTracker::DrawOutline(CDC* dc) const {
    const bool framed = m_Border.nStyle == FramedStyle;
    CBrush* pattern = PatternOf(framed ? PlainStyle : m_Border.nStyle);
    if (!pattern)
        return;
    CPen frame(PS_SOLID, 0, m_Border.clrLine);
    // RestoreDC at the end puts the former pen and brush back before the local pen is destroyed.
    const int saved = dc->SaveDC();
    dc->SelectObject(&frame);
    SelectPattern(dc, *pattern, dc->GetViewportOrg()); // it scrolls with the contents
    // The plain brush paints in the text colour. A framed bar is therefore filled with clrBack,
    // while the pen draws its border in clrLine.
    dc->SetTextColor(framed ? m_Border.clrBack : m_Border.clrLine);
    dc->SetBkColor(m_Border.clrBack);
    dc->SetBkMode(OPAQUE);

    // Centres the bar on the edge: with a width of 3 it begins 1 pixel before the node and ends 1
    // after it.
    const int half = (m_Border.nWidth - 1) / 2;
    const CSize toCorner(-half, -half);
    for (int i = 0; i < m_Shape.GetNodeCount(); ++i) {
        const CRect bar = BarAlong(NodeAt(i) + toCorner, NodeAt(i + 1) + toCorner, m_Border.nWidth);
        if (bar.IsRectEmpty())
            continue;
        if (framed)
            dc->Rectangle(bar);
        else
            dc->PatBlt(bar.left, bar.top, bar.Width(), bar.Height(), PATCOPY);
    }
    dc->RestoreDC(saved);
}

CRect CHLEShapeTracker::HandleAt(int handle) const {
    CPoint middle;
    if (IsNodeHandle(handle)) {
        middle = NodeAt(handle - 1);
    } else {
        const EdgeHandle& edge = m_EdgeHandles[handle - m_Shape.GetNodeCount() - 1];
        middle = {edge.x, edge.y};
    }
    const int half = (m_Handles.nSize - 1) / 2;
    return CRect(middle - CSize(half, half), CSize(m_Handles.nSize, m_Handles.nSize));
}

BOOL CHLEShapeTracker::IsActive(int handle) const {
    if (m_Shape.GetNodeCount() != 4)
        return TRUE;
    // The bit of an edge comes from its node, not from its place in the list: if edge 1 is too
    // short for a handle, handle 6 may belong to edge 2, and then bit 6 decides.
    const int bit = IsNodeHandle(handle) ? handle - 1 : 4 + m_EdgeHandles[handle - 5].node;
    return (m_ActiveHandles >> bit) & 1;
}

void CHLEShapeTracker::DrawHandles(CDC* dc) const {
    if (m_Handles.nStyle == NoStyle)
        return;
    CPen frame(PS_SOLID, 0, m_Handles.clrLine);
    CBrush fill(m_Handles.clrFill);
    CBrush* pattern = PatternOf(m_Handles.nStyle);
    const int saved = dc->SaveDC();
    dc->SelectObject(&frame);
    dc->SetTextColor(m_Handles.clrLine);
    dc->SetBkColor(m_Handles.clrFill);
    dc->SetBkMode(OPAQUE);
    for (int handle = 1; handle <= GetHandleCount(); ++handle) {
        const CRect square = HandleAt(handle);
        if (m_Handles.nStyle == FramedStyle || !IsActive(handle)) {
            dc->SelectObject(&fill);
            dc->Rectangle(square);
        } else if (pattern) {
            SelectPattern(dc, *pattern, dc->GetViewportOrg());
            dc->PatBlt(square.left, square.top, square.Width(), square.Height(), PATCOPY);
        }
    }
    dc->RestoreDC(saved);
}

void CHLEShapeTracker::DrawTrackerShape(CDC* dc, const LLEPolyShape* shape) {
    const int count = shape->GetNodeCount();
    if (count == 0)
        return;
    const CWnd* window = dc->GetWindow();
    const CPoint scrolled =
        window ? CPoint(window->GetScrollPos(SB_HORZ), window->GetScrollPos(SB_VERT)) : CPoint();
    const int saved = dc->SaveDC();
    dc->SetTextColor(RGB(255, 255, 255)); // inverts
    dc->SetBkColor(RGB(0, 0, 0));         // leaves as it is
    const LLEShapeNode* nodes = shape->GetNodeArray();
    for (int i = 0; i < count; ++i) {
        const CPoint from(nodes[i].x, nodes[i].y);
        const CPoint to(nodes[(i + 1) % count].x, nodes[(i + 1) % count].y);
        const bool vertical = from.y != to.y;
        SelectPattern(dc, vertical ? GetBrushes().down : GetBrushes().across, -scrolled);
        // PATINVERT combines brush and screen by exclusive or, so the same call with the same
        // shape and scroll position restores the pixels.
        dc->PatBlt(std::min(from.x, to.x), std::min(from.y, to.y), vertical ? 1 : std::abs(to.x - from.x),
                   vertical ? std::abs(to.y - from.y) : 1, PATINVERT);
    }
    dc->RestoreDC(saved);
}

// ---- what lies under the pointer ----

int CHLEShapeTracker::HitTest(POINT point) const {
    const int count = m_Shape.GetNodeCount();
    if (count == 0)
        return -1;
    // The order decides where things overlap: nodes win over edge handles, these over the outline,
    // and the inside comes last.
    for (int handle = 1; handle <= GetHandleCount(); ++handle) {
        // With size 3 and a node at (20, 20) the square covers 19 to 21 and the reach 19 to 23.
        CRect reach = HandleAt(handle);
        // A little more than what is drawn, on the two sides where there is room for the tip of the pointer.
        reach.InflateRect(0, 0, (m_Handles.nSize - 1) / 2 + 1, (m_Handles.nSize - 1) / 2 + 1);
        if (IsActive(handle) && reach.PtInRect(point))
            return handle;
    }
    // The outline's number, one past the last handle, is one that IsBodyHandle accepts, so it gets
    // the same cursor as the inside.
    if (m_ActiveHandles == ALL_HANDLES) {
        const int reach = (m_Handles.nSize - 1) / 2;
        for (int i = 0; i < count; ++i) {
            const CPoint from = NodeAt(i), to = NodeAt(i + 1);
            if (from.y == to.y ? std::abs(from.y - point.y) <= reach && IsBetween(point.x, from.x, to.x)
                               : std::abs(from.x - point.x) <= reach && IsBetween(point.y, from.y, to.y))
                return GetHandleCount() + 1;
        }
    }
    RECT bounds;
    return PtInRect(GetBoundRect(&bounds), point) && m_Shape.PtInShape(point) ? 0 : -1;
}

// The system caches it.
HCURSOR CHLEShapeTracker::LoadTrackingCursor(UINT id) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    const LPCWSTR name = MAKEINTRESOURCE(id);
    return ::LoadCursor(AfxFindResourceHandle(name, RT_GROUP_CURSOR), name);
}

BOOL CHLEShapeTracker::SetCursor(POINT point) const { return SetHandleCursor(HitTest(point)); }

BOOL CHLEShapeTracker::SetHandleCursor(int handle) const {
    if (handle < 0)
        return FALSE;
    HCURSOR cursor;
    if (IsBodyHandle(handle)) {
        cursor = LoadTrackingCursor(IDC_TRACK_SHAPE);
    } else if (IsNodeHandle(handle)) {
        const int node = handle - 1;
        const CPoint before = NodeAt(node + m_Shape.GetNodeCount() - 1), here = NodeAt(node);
        cursor = ::LoadCursor(nullptr,
                              CornerCursor(DirectionOf(before, here), DirectionOf(here, NodeAt(node + 1))));
    } else {
        const int node = m_EdgeHandles[handle - m_Shape.GetNodeCount() - 1].node;
        cursor = ::LoadCursor(nullptr, NodeAt(node).y == NodeAt(node + 1).y ? IDC_SIZENS : IDC_SIZEWE);
    }
    if (cursor)
        ::SetCursor(cursor);
    return cursor != nullptr;
}

// ---- scrolling towards the pointer ----

namespace {

// For one direction: returns the scroll position for a point outside the view, and clamps the point to the
// border.
int ScrollTowards(LONG& at, int extent, int position, int total) {
    // With position 100, extent 200 and total 1000, a point at -30 gives target 70 and becomes 0;
    // one at 230 gives 130 and becomes 199.
    int target = position;
    if (at < 0) {
        target = position + at;
        at = 0;
    } else if (at >= extent) {
        target = std::min(total - extent, int(position + at - extent));
        at = extent - 1;
    }
    // Contents smaller than the view make total - extent negative; the position then becomes 0.
    return std::max(target, 0);
}

} // namespace

BOOL CHLEShapeTracker::AdjustWindow(CScrollView* view, POINT* point) {
    CRect client;
    view->GetClientRect(client);
    const CSize total = view->GetTotalSize();
    const CPoint former = view->GetScrollPosition();
    view->SetScrollPos(SB_HORZ, ScrollTowards(point->x, client.right, former.x, total.cx));
    view->SetScrollPos(SB_VERT, ScrollTowards(point->y, client.bottom, former.y, total.cy));
    const CPoint accepted = view->GetScrollPosition(); // the bars have their own limits
    if (accepted != former) {
        // Moves the picture against the scrolling and paints the uncovered strip at once, so that
        // feedback drawn next by inversion lands on finished pixels.
        view->ScrollWindow(former.x - accepted.x, former.y - accepted.y);
        view->UpdateWindow();
    }
    point->x += accepted.x;
    point->y += accepted.y;
    return accepted != former;
}
