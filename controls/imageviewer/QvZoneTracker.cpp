// The outline of a zone: how it is drawn, what lies under the pointer, and where it may go.
#include "controls/imageviewer/QvZoneTracker.h"

#include "controls/imageviewer/PageZones.h"
#include "controls/imageviewer/ResourceIds.h"
#include "controls/imageviewer/ZoneHandler.h"
#include "frame/control/TraceScope.h"
#include "frame/tracking/ShapeTrackerLoop.h"
#include "platform/user/Resource.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// The first that is near enough counts, not the nearest.
int GlueTo(int value, const std::vector<int>& places, int distance) {
    // The comparison is strict, so a distance of 0 switches the gluing off. With the places 100
    // and 104 and a distance of 10, a value of 103 becomes 100, because 100 comes first in the
    // list.
    const auto place =
        std::ranges::find_if(places, [&](int one) { return std::abs(one - value) < distance; });
    return place == places.end() ? value : *place;
}

// Keeps the order in which places were added, and GlueTo relies on that order when several are
// within reach.
void AddOnce(std::vector<int>& places, int place) {
    if (std::ranges::find(places, place) == places.end())
        places.push_back(place);
}

template <class Draw>
void DrawDotted(CDC* pDC, Draw draw) {
    CPen dots(PS_DOT, 1, RGB(0, 0, 0));
    // RestoreDC takes the pen out of the context again before `dots` is destroyed; GDI can't
    // delete a pen that is still selected.
    const int saved = pDC->SaveDC();
    pDC->SelectObject(&dots);
    pDC->SelectStockObject(NULL_BRUSH);
    // In opaque mode GDI would draw the gaps between the dots as well.
    pDC->SetBkMode(TRANSPARENT);
    pDC->SetROP2(R2_NOT);
    draw();
    pDC->RestoreDC(saved);
}

} // namespace

CQvZoneTracker::CQvZoneTracker() { TRACE_SCOPE("CQvZoneTracker.CQvZoneTracker"); }

CQvZoneTracker::~CQvZoneTracker() {
    ResetTableZoneData();
    TRACE_MESSAGE(Info, "CQvZoneTracker.~CQvZoneTracker Return ", 0);
}

// ---- what it is about ----

void CQvZoneTracker::SetViewParams(double zoom, SIZE imgDPI, SIZE pageSize) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.SetViewParams: <zoom = ", CString(std::to_string(zoom).c_str()),
                  "> <imgDPI.cx = ", imgDPI.cx, "> <imgDPI.cy = ", imgDPI.cy,
                  "> <pageSize.cx = ", pageSize.cx, "> <pageSize.cy = ", pageSize.cy, ">");
    // SetITrackedZone scales the outline with these values when it is called, so they have to be
    // set before it. A later change leaves the loaded outline and grid as they are.
    m_dZoom = zoom;
    m_imgDPI = imgDPI;
    m_pageSize = pageSize;
}

void CQvZoneTracker::SetGridSize(int size) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.SetGridSize: <size = ", size, ">");
    m_nGridSize = size;
}

void CQvZoneTracker::SetGlueDistance(int size) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.SetGlueDistance: <size = ", size, ">");
    m_nGlueDistance = size;
}

void CQvZoneTracker::SetIPageZones(HM::IP<HM::IUserZones> pageZones) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.SetIPageZones.");
    m_pPageZones = std::move(pageZones);
}

// The handle comes by value, so FindPiece and TrackNewTableLine can pass m_pTrackedZone itself to
// read the same zone again.
void CQvZoneTracker::SetITrackedZone(HM::IP<HM::IZone> pIZone) {
    TRACE_SCOPE("QvZoneTracker.SetITrackedZone", "pIZone = 0x%x", pIZone.get());
    if (!pIZone)
        return;
    // LoadTable appends to the row and column lists, so they have to be empty before it runs.
    ResetTableZoneData();
    m_pTrackedZone = std::move(pIZone);
    HM::IP<HM::IShape> shape;
    if (const HRESULT result = m_pTrackedZone->GetShape(shape.Out()); FAILED(result))
        TRACE_MESSAGE(
            Error, "QvZoneTracker.SetITrackedZone: function HM::IZone::GetShape failed! HRESULT = ", result);
    SetShape(ScaleShape(shape));
    // The place at loading time. OnChangeShape widens its limits by it, and LoadTable fits the
    // ends of the grid to it.
    m_rcZone = m_Shape.bound;
    // Corners share coordinates: a rectangle with the nodes (10,20), (110,20), (110,70) and
    // (10,70) adds just 10 and 110 for x, 20 and 70 for y.
    for (int i = 0; i < m_Shape.GetNodeCount(); ++i) {
        AddOnce(m_listGlueX, m_Shape.GetNodeArray()[i].x);
        AddOnce(m_listGlueY, m_Shape.GetNodeArray()[i].y);
    }
    if (GetTrackedType() != HM::ZT_TABLE) {
        trace.LogReturn(S_OK);
        return;
    }
    const HM::IP<HM::ITableZone> table = GetTable();
    if (table)
        LoadTable(table);
    else
        TRACE_MESSAGE(Error, "QvZoneTracker.SetITrackedZone: HM::ITableZone object is empty!");
    trace.LogReturn(table ? S_OK : E_FAIL);
}

LONG CQvZoneTracker::GetTrackedType() const {
    LONG type = 0;
    if (m_pTrackedZone)
        m_pTrackedZone->GetType(&type);
    return type;
}

// Needs a tracked zone; HitTest and Draw check for one first. `type` is read only after the call
// has succeeded.
bool CQvZoneTracker::MayBeTable() const {
    LONG type;
    return FAILED(m_pTrackedZone->GetType(&type)) || type == HM::ZT_TABLE;
}

LLEPolyShape CQvZoneTracker::ScaleShape(HM::IP<HM::IShape> shape) const {
    LLEPolyShape scaled;
    ZoneHandler::ScaleShapeFromTwips(std::move(shape), m_imgDPI, m_dZoom, scaled);
    return scaled;
}

// ---- under the pointer ----

int CQvZoneTracker::NodeCount() const {
    const int nCount = GetHandleCount();
    TRACE_MESSAGE(Detail, "QvZoneTracker.NodeCount: <nCount = ", nCount, ">");
    return nCount;
}

int CQvZoneTracker::HitTest(int x, int y) {
    if (!m_pTrackedZone)
        return HIT_NOTHING;
    TRACE_MESSAGE(Detail, "QvZoneTracker.HitTest.");
    const int hit = CHLEShapeTracker::HitTest({x, y});
    LONG state = 0;
    m_pTrackedZone->GetState(&state);
    // Handles win over table lines, as only a hit inside the shape is looked at further. A locked
    // table gives HIT_INSIDE even on a line, so FindPiece finds nothing to move or delete there.
    return hit == HIT_INSIDE && MayBeTable() && !(state & HM::ZS_LOCKED) ? FindTableLine({x, y}) : hit;
}

// Handles count from 1, first the nodes and then the edges. With 4 nodes, handle 1 is node 0 and
// handle 5 is edge 5 - 4 - 1 = 0.
CPoint CQvZoneTracker::GetHandlePoint(int handle) const {
    if (IsEdgeHandle(handle)) {
        const EdgeHandle& edge = m_EdgeHandles[handle - m_Shape.GetNodeCount() - 1];
        return {edge.x, edge.y};
    }
    const LLEShapeNode& node = m_Shape.GetNodeArray()[handle - 1];
    return {node.x, node.y};
}

BOOL CQvZoneTracker::SetCursor(int x, int y, CursorMode nMode) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.SetCursor.");
    const int hit = HitTest(x, y);
    // Gives 0 away from a line, which makes the moving and deleting modes return FALSE below.
    const auto onLine = [&](UINT row, UINT column) {
        return hit == HIT_ROWLINE ? row : hit == HIT_COLUMNLINE ? column : 0;
    };
    UINT id = 0;
    BOOL hasLines = FALSE;
    switch (nMode) {
    case CURSOR_NONE:
        break;
    case CURSOR_MOVELINE:
        id = onLine(IDC_IVC_MOVE_ROWLINE, IDC_IVC_MOVE_COLUMNLINE);
        break;
    case CURSOR_DELETE:
        id = onLine(IDC_IVC_DELETE_ROWLINE, IDC_IVC_DELETE_COLUMNLINE);
        break;
    case CURSOR_SET:
        // For a zone that isn't a table the id stays 0. When HasLines fails, the table is treated
        // as one without lines.
        if (const auto table = GetTable())
            id = SUCCEEDED(table->HasLines(&hasLines)) && hasLines ? IDC_IVC_CLEAR_LINES : IDC_IVC_FIND_LINES;
        break;
    case CURSOR_ADDROW:
        id = hit == HIT_ROWLINE ? IDC_IVC_NO_ROWLINE : IDC_IVC_ADD_ROWLINE;
        break;
    case CURSOR_ADDCOLUMN:
        id = hit == HIT_COLUMNLINE ? IDC_IVC_NO_COLUMNLINE : IDC_IVC_ADD_COLUMNLINE;
        break;
    }
    HCURSOR cursor = id ? LoadTrackingCursor(id) : nullptr;
    if (!cursor) {
        // These modes show their own cursor or none; FALSE tells the caller that nothing was set.
        if (nMode == CURSOR_MOVELINE || nMode == CURSOR_DELETE || nMode == CURSOR_SET)
            return FALSE;
        // Handles and places outside go to the base class, the inside gets an arrow. Table lines
        // have to be excluded by name, since their negative values would pass the comparison with
        // NodeCount.
        if (hit != HIT_INSIDE && !IsTableLine(hit))
            return hit <= NodeCount() && CHLEShapeTracker::SetCursor({x, y});
        cursor = ::LoadCursor(nullptr, IDC_ARROW);
    }
    ::SetCursor(cursor);
    return TRUE;
}

// ---- where it may go ----

BOOL CQvZoneTracker::AdjustWindow(CScrollView* pView, POINT* lpPoint) {
    const BOOL scrolled = CHLEShapeTracker::AdjustWindow(pView, lpPoint);
    TRACE_MESSAGE(Detail, "QvZoneTracker.AdjustWindow: <lpPoint->x = ", lpPoint->x,
                  "> <lpPoint->y = ", lpPoint->y, ">");
    return scrolled;
}

BOOL CQvZoneTracker::SnapPoint(POINT* lpPoint) {
    CPoint point = *lpPoint;
    // These limits hold even while Ctrl is down; that key suspends just the grid and the gluing.
    if (m_pageSize != CSize()) {
        point.x = std::min(std::max<LONG>(point.x, 1), m_pageSize.cx - 1);
        point.y = std::min(std::max<LONG>(point.y, 1), m_pageSize.cy - 1);
    }
    // GetKeyState is negative while the key is down.
    if (::GetKeyState(VK_CONTROL) >= 0) {
        if (m_nGridSize) {
            // Rounds down to the grid: with a size of 8, 23 becomes 23 - 7 = 16.
            point.x -= point.x % m_nGridSize;
            point.y -= point.y % m_nGridSize;
        }
        // Gluing follows the grid, so that a former edge off the grid can still be reached. With a
        // grid of 10, an edge at 23 and a distance of 5, the value 27 first becomes 20 and then
        // 23.
        point.x = GlueTo(point.x, m_listGlueX, m_nGlueDistance);
        point.y = GlueTo(point.y, m_listGlueY, m_nGlueDistance);
    }
    const BOOL changed = point != *lpPoint;
    *lpPoint = point;
    return changed;
}

// A proposal that is refused leaves the outline at the last place where it could be.
BOOL CQvZoneTracker::OnChangeShape(LLEPolyShape* shape, BOOL) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.OnChangeShape.");
    if (m_pageSize != CSize()) {
        // An edge that lies on the page's own has to stay there when another one is dragged.
        const LONG right = std::max<LONG>(m_pageSize.cx - 1, m_rcZone.right);
        // On a page 1000 high, a zone whose bottom was at 1003 gets 1003 as its limit, not 999.
        const LONG bottom = std::max<LONG>(m_pageSize.cy - 1, m_rcZone.bottom);
        // A copy, so the four strips below are measured on the proposal as it came, whatever
        // Subtract does to the shape.
        const RECT whole = shape->bound;
        // A shape that reaches above 0 is cut back to 1, the smallest value that SnapPoint's page
        // limits allow. One that begins at 0 stays as it is.
        if (whole.top < 0)
            shape->Subtract(RECT{whole.left, whole.top, whole.right, 1});
        if (whole.left < 0)
            shape->Subtract(RECT{whole.left, whole.top, 1, whole.bottom});
        if (whole.bottom > bottom)
            shape->Subtract(RECT{whole.left, bottom, whole.right, whole.bottom});
        if (whole.right > right)
            shape->Subtract(RECT{right, whole.top, whole.right, whole.bottom});
    }
    if (m_pPageZones && m_pTrackedZone && !KeepOffZones(*shape))
        return FALSE;
    // Cutting may have changed the nodes, so the shape is put in order before its form is judged.
    shape->Normalize();
    shape->Update();
    // A table has to stay regular. Other zones may also take an irregular shape that IsPizzaBox
    // accepts.
    return !shape->IsIrregular() || (GetTrackedType() != HM::ZT_TABLE && shape->IsPizzaBox());
}

// Cuts the other zones out of the shape one after another, so each is compared with what the
// earlier ones have left. A refusal halfway leaves the cuts made so far in `shape`.
bool CQvZoneTracker::KeepOffZones(LLEPolyShape& shape) const {
    const LONG ownId = GetZoneId(m_pTrackedZone);
    // Carries the verdict out of the walk, because ForEachZone also returns true when the visitor
    // has stopped it.
    bool possible = true;
    const auto refuse = [&](LPCSTR function) {
        TRACE_MESSAGE(Error, "QvZoneTracker.OnChangeShape : function ", function, " failed!");
        return possible = false;
    };
    const bool walked = ForEachZone(m_pPageZones, [&](const HM::IP<HM::IZone>& zone) {
        if (!zone)
            return refuse("HM::IZoneIterator::CurrentItem");
        const LONG id = GetZoneId(zone);
        // Without both ids the zone can't be told from its neighbors, and its own stored outline
        // might be cut out of it.
        if (id == -1 || ownId == -1)
            return refuse(" HM::IZone::GetUniqueId");
        if (LONG state; FAILED(zone->GetState(&state)))
            return refuse(" HM::IZone::GetState");
        if (id == ownId)
            return true;
        HM::IP<HM::IShape> outline;
        if (FAILED(zone->GetShape(outline.Out())))
            return refuse(" HM::IZone::GetShape");
        // Scaled with the same resolution and zoom as the dragged shape, so both are in view
        // pixels.
        const LLEPolyShape other = ScaleShape(outline);
        if (shape.ShapeInShape(other))
            return possible = false; // it would have a hole
        if (shape.IsIntersect(other))
            shape.Subtract(other);
        return true;
    });
    return walked ? possible : refuse("HM::IUserZones::CreateIterator");
}

// ---- the selection rectangle, and what shows it and a dragged line ----

void CQvZoneTracker::DrawRubberLine(CDC* pDC, int x1, int y1, int x2, int y2) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.DrawRubberLine: <x1 = ", x1, "> <y1 = ", y1, "> <x2 = ", x2,
                  "> <y2 = ", y2, ">");
    DrawDotted(pDC, [&] {
        pDC->MoveTo(x1, y1);
        pDC->LineTo(x2, y2);
    });
}

void CQvZoneTracker::DrawRubberLine(CDC* pDC, const RECT& rect) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.DrawRubberLine: <rect.left = ", rect.left,
                  "> <rect.top = ", rect.top, "> <rect.rigtht = ", rect.right,
                  "> <rect.bottom = ", rect.bottom, ">");
    DrawDotted(pDC, [&] { pDC->Rectangle(&rect); });
}

class CQvZoneTracker::SelectionDrag : public Loop {
public:
    SelectionDrag(CQvZoneTracker& tracker, CScrollView* pView, CPoint client)
        : Loop(tracker, pView), m_anchor(ToLogical(client)), m_rect(m_anchor, m_anchor) {}

    // Empty unless the user has accepted it.
    CRect Track() {
        Run();
        // Acceptance alone isn't enough: after the loop IsAlive has to agree as well, else the
        // result is empty.
        return IsAlive() && m_bAccepted ? m_rect : CRect();
    }

private:
    void DrawFeedback() override { DrawRubberLine(&m_dc, m_rect); }
    void OnMove(CPoint client) override {
        m_rect = CRect(m_anchor, ScrollTowards(client));
        // Dragging up or left puts the corners in the wrong order, and TrackSelRect would take
        // that for an empty rectangle. From (50,50) to (20,30) this gives left 20, top 30, right
        // 50, bottom 50.
        m_rect.NormalizeRect();
    }
    bool OnButton(const MSG&) override {
        m_bAccepted = true;
        return false;
    }
    // Releases are passed on, so letting go of a key pressed before the drag decides nothing.
    // Return accepts, Escape gives up, and other keys let the drag go on.
    bool OnKey(const MSG& message) override {
        if (message.message == WM_KEYUP || message.message == WM_SYSKEYUP)
            return PassOn(message);
        m_bAccepted = message.wParam == VK_RETURN;
        return !m_bAccepted && message.wParam != VK_ESCAPE;
    }

    // Has to be declared before m_rect: members are initialized in the order of declaration, and
    // m_rect starts from this point.
    const CPoint m_anchor;
    CRect m_rect;
    bool m_bAccepted = false;
};

BOOL CQvZoneTracker::TrackSelRect(CScrollView* pView, CRect& rect) {
    // Someone else holds the mouse, so no second drag begins.
    if (::GetCapture())
        return FALSE;
    TRACE_MESSAGE(Detail, "QvZoneTracker.TrackSelRect: <rect.top = ", rect.top, "> <rect.left = ", rect.left,
                  "> <rect.right = ", rect.right, "> <rect.bottom = ", rect.bottom, ">");
    const CRect drawn = SelectionDrag(*this, pView, rect.TopLeft()).Track();
    // A click without movement, or one along a straight line, has no area. `rect` then keeps the
    // caller's values.
    if (drawn.IsRectEmpty())
        return FALSE;
    rect = drawn;
    return TRUE;
}
