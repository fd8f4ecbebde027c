// The outline of a zone: how it is drawn, what lies under the pointer, and where it may go.
#include "controls/imageviewer/ZoneTracker.h"

#include "controls/imageviewer/PageZones.h"
#include "controls/imageviewer/ResourceIds.h"
#include "controls/imageviewer/ZoneHandler.h"
#include "frame/control/TraceScope.h"
#include "platform/user/Resource.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// The first that is near enough counts, not the nearest.
int GlueTo(int value, const std::vector<int>& places, int distance) {
    // The distance itself is excluded: at a distance of 5, 100 sticks to 104 but not to 105. With
    // 96 and 101 listed in that order it goes to 96. A distance of 0 turns gluing off.
    const auto place =
        std::ranges::find_if(places, [&](int one) { return std::abs(one - value) < distance; });
    return place == places.end() ? value : *place;
}

// Places stay in the order in which they were added, and GlueTo prefers them in that order.
void AddOnce(std::vector<int>& places, int place) {
    if (std::ranges::find(places, place) == places.end())
        places.push_back(place);
}

} // namespace

CQvZoneTracker::CQvZoneTracker() { TRACE_MESSAGE(Detail, "CQvZoneTracker.CQvZoneTracker"); }

CQvZoneTracker::~CQvZoneTracker() { TRACE_MESSAGE(Info, "CQvZoneTracker.~CQvZoneTracker Return ", 0); }

// ---- what it is about ----

void CQvZoneTracker::SetViewParams(double zoom, SIZE imgDPI, SIZE pageSize) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.SetViewParams: <zoom = ", CString(std::to_string(zoom).c_str()),
                  "> <imgDPI.cx = ", imgDPI.cx, "> <imgDPI.cy = ", imgDPI.cy,
                  "> <pageSize.cx = ", pageSize.cx, "> <pageSize.cy = ", pageSize.cy, ">");
    // The values are only stored. An outline already loaded keeps its old scale until
    // SetITrackedZone runs again, so they have to be set before the zone.
    m_dZoom = zoom;
    m_imgDPI = imgDPI;
    m_pageSize = pageSize;
}

void CQvZoneTracker::SetGridSize(int size) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.SetGridSize: <size = ", size, ">");
    // A size of 0 turns the grid off in SnapPoint.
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

// Loads the zone's outline in pixels, the places to glue to and, for a table, its lines. A null
// zone is ignored, so the one tracked before stays.
void CQvZoneTracker::SetITrackedZone(HM::IP<HM::IZone> pIZone) {
    TRACE_SCOPE("QvZoneTracker.SetITrackedZone", "pIZone = 0x%x", pIZone.get());
    if (!pIZone)
        return;
    ResetTableZoneData();
    m_pTrackedZone = std::move(pIZone);
    HM::IP<HM::IShape> shape;
    // A failure is only traced: ScaleShape then gets no shape and the tracker goes on with a
    // default outline.
    if (const HRESULT result = m_pTrackedZone->GetShape(shape.Out()); FAILED(result))
        TRACE_MESSAGE(
            Error, "QvZoneTracker.SetITrackedZone: function HM::IZone::GetShape failed! HRESULT = ", result);
    SetShape(ScaleShape(shape));
    // The bounds as loaded are kept, because OnChangeShape widens its page limits by them.
    m_rcZone = m_Shape.bound;
    // The zone's own corners become places to glue to, so a dragged edge can find its old position
    // or line up with another corner. The four corners of a rectangle add just two values to each
    // list.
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

LLEPolyShape CQvZoneTracker::ScaleShape(HM::IP<HM::IShape> shape) const {
    LLEPolyShape scaled;
    ZoneHandler::ScaleShapeFromTwips(std::move(shape), m_imgDPI, m_dZoom, scaled);
    return scaled;
}

// ---- under the pointer ----

int CQvZoneTracker::HitTest(int x, int y) {
    if (!m_pTrackedZone)
        return HIT_NOTHING;
    TRACE_MESSAGE(Detail, "QvZoneTracker.HitTest.");
    const int hit = CHLEShapeTracker::HitTest({x, y});
    LONG state = 0;
    m_pTrackedZone->GetState(&state);
    // Only the inside of an unlocked table is searched for lines. In a locked one the hit stays
    // HIT_INSIDE, so SetCursor offers no work on its lines.
    return hit == HIT_INSIDE && GetTrackedType() == HM::ZT_TABLE && !(state & HM::ZS_LOCKED)
               ? FindTableLine({x, y})
               : hit;
}

CPoint CQvZoneTracker::GetHandlePoint(int handle) const {
    if (IsEdgeHandle(handle)) {
        // Handles count from 1: first the corners, then the edges. With four corners, handle 1 is
        // node 0 and handle 5 is edge handle 0. A handle of 0 would index before the arrays.
        const EdgeHandle& edge = m_EdgeHandles[handle - m_Shape.GetNodeCount() - 1];
        return {edge.x, edge.y};
    }
    const LLEShapeNode& node = m_Shape.GetNodeArray()[handle - 1];
    return {node.x, node.y};
}

BOOL CQvZoneTracker::SetCursor(int x, int y, CursorMode nMode) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.SetCursor.");
    const int hit = HitTest(x, y);
    // Gives 0 when the pointer is on neither kind of line; no cursor is then loaded and SetCursor
    // returns FALSE in the modes that use this.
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
        // This pointer depends on the table and not on where the pointer is: clearing if it has
        // lines, finding if it has none or the query fails.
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
        // Only CURSOR_NONE falls back on the usual pointers; in the other modes FALSE tells the
        // caller that no pointer was set.
        if (nMode != CURSOR_NONE)
            return FALSE;
        // Handles are left to the base class. The inside of the zone and the lines of a table get
        // the plain arrow.
        if (hit != HIT_INSIDE && !IsTableLine(hit))
            return hit <= GetHandleCount() && CHLEShapeTracker::SetCursor({x, y});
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
    // The order matters: page limits first, then the grid, then the glue places, which therefore
    // win over the grid.
    CPoint point = *lpPoint;
    // An empty page size means that there are no limits. On a page 800 wide, x is kept within 1 to
    // 799.
    if (m_pageSize != CSize()) {
        point.x = std::min(std::max<LONG>(point.x, 1), m_pageSize.cx - 1);
        point.y = std::min(std::max<LONG>(point.y, 1), m_pageSize.cy - 1);
    }
    // GetKeyState is negative while the key is down, so holding Ctrl turns off the grid and the
    // gluing but not the page limits.
    if (::GetKeyState(VK_CONTROL) >= 0) {
        if (m_nGridSize) {
            // Goes down to a grid line: with a grid of 8, 29 becomes 24. A glue place at 27 with a
            // distance of 5 then pulls it on to 27.
            point.x -= point.x % m_nGridSize;
            point.y -= point.y % m_nGridSize;
        }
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
        const LONG bottom = std::max<LONG>(m_pageSize.cy - 1, m_rcZone.bottom);
        // The bounds are copied before the first cut, since each subtraction may change them;
        // every strip is measured on the proposal as it came in.
        const RECT whole = shape->bound;
        // A top of -5 loses the strip from -5 to 1 and so begins at 1, the lowest value that
        // SnapPoint allows. A top of 0 is left alone.
        if (whole.top < 0)
            shape->Subtract(RECT{whole.left, whole.top, whole.right, 1});
        if (whole.left < 0)
            shape->Subtract(RECT{whole.left, whole.top, 1, whole.bottom});
        // On a page 1000 high the limit is 999, but a zone loaded with its bottom at 1000 raises
        // it to 1000 and is not trimmed there.
        if (whole.bottom > bottom)
            shape->Subtract(RECT{whole.left, bottom, whole.right, whole.bottom});
        if (whole.right > right)
            shape->Subtract(RECT{right, whole.top, whole.right, whole.bottom});
    }
    if (m_pPageZones && m_pTrackedZone && !KeepOffZones(*shape))
        return FALSE;
    // The form is judged only now, because cutting off page margins and other zones can turn a
    // rectangle into something irregular.
    shape->Normalize();
    shape->Update();
    // A table has to stay regular; other zones may also take an irregular form that passes
    // IsPizzaBox.
    return !shape->IsIrregular() || (GetTrackedType() != HM::ZT_TABLE && shape->IsPizzaBox());
}

// Cuts the other zones out of `shape`, which may be partly cut already when the answer is false.
bool CQvZoneTracker::KeepOffZones(LLEPolyShape& shape) const {
    const LONG ownId = GetZoneId(m_pTrackedZone);
    bool possible = true;
    const auto refuse = [&](LPCSTR function) {
        TRACE_MESSAGE(Error, "QvZoneTracker.OnChangeShape : function ", function, " failed!");
        // The assignment both records the refusal for the final return and gives the callback its
        // false.
        return possible = false;
    };
    const bool walked = ForEachZone(m_pPageZones, [&](const HM::IP<HM::IZone>& zone) {
        if (!zone)
            return refuse("HM::IZoneIterator::CurrentItem");
        const LONG id = GetZoneId(zone);
        // -1 counts as an unreadable id. Without both ids the tracked zone could not be told from
        // the others and might be subtracted from itself.
        if (id == -1 || ownId == -1)
            return refuse(" HM::IZone::GetUniqueId");
        if (LONG state; FAILED(zone->GetState(&state)))
            return refuse(" HM::IZone::GetState");
        if (id == ownId)
            return true;
        HM::IP<HM::IShape> outline;
        if (FAILED(zone->GetShape(outline.Out())))
            return refuse(" HM::IZone::GetShape");
        // Scaled with the same zoom and resolution as the tracked outline, so that the two can be
        // compared in pixels.
        const LLEPolyShape other = ScaleShape(outline);
        if (shape.ShapeInShape(other))
            return possible = false; // it would have a hole
        // The cuts add up: each further zone is compared with what the earlier ones have left of
        // the shape.
        if (shape.IsIntersect(other))
            shape.Subtract(other);
        return true;
    });
    // ForEachZone's own result is taken to say whether the zones could be walked at all; whether
    // the outline fits is carried by `possible`.
    return walked ? possible : refuse("HM::IUserZones::CreateIterator");
}

BOOL CQvZoneTracker::TrackSelRect(CScrollView* pView, CRect& rect) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.TrackSelRect: <rect.top = ", rect.top, "> <rect.left = ", rect.left,
                  "> <rect.right = ", rect.right, "> <rect.bottom = ", rect.bottom, ">");
    // A separate tracker also leaves the outline of the tracked zone untouched while the user
    // draws.
    CHLEShapeTracker free; // neither limits nor snapping
    // Only the top left corner of `rect` is used, as the starting point. If tracking fails, `rect`
    // keeps its values.
    if (!free.TrackRubberBand(pView, rect.left, rect.top, TRUE))
        return FALSE;
    rect = free.m_Shape.bound;
    return TRUE;
}
