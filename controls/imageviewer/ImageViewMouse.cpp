// Mouse and keyboard input, and the shape of the cursor.
//
// A press selects the zone under it. Only where that zone is the active one already, or none is there, the
// tool begins its work. Drawing, reshaping and dragging lines of a table end inside the press; for everything
// else the view captures the mouse, and the first move or the release decides.
#include "controls/imageviewer/ImageView.h"

#include "controls/imageviewer/ImgOleDataSource.h"
#include "controls/imageviewer/QvZoneTracker.h"
#include "controls/imageviewer/ZoneHandler.h"
#include "frame/control/ResourceIds.h"
#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"
#include "platform/user/Resource.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;
constexpr UINT HOVER_DELAY = 200;
constexpr int GRID = 5, GLUE = 5; // view pixels

// Indexed directly with m_nMode in OnSetCursor, so the drawing tools must be numbered from 0 to 9
// in this order. A new drawing tool needs an entry here.
constexpr UINT toolCursors[] = {
    IDC_IVC_DRAW_PROCESS, IDC_IVC_DRAW_IGNORE, IDC_IVC_DRAW_TEXT,     IDC_IVC_DRAW_TEXT,  IDC_IVC_DRAW_TEXT,
    IDC_IVC_DRAW_TEXT,    IDC_IVC_DRAW_TEXT,   IDC_IVC_DRAW_GRAPHICS, IDC_IVC_DRAW_TABLE, IDC_IVC_DRAW_FORM,
};

CQvZoneTracker::CursorMode GetTableCursor(int nTableTool) {
    switch (nTableTool) {
    case GRID_SET:
        return CQvZoneTracker::CURSOR_SET;
    case GRID_INSERTROW:
        return CQvZoneTracker::CURSOR_ADDROW;
    case GRID_INSERTCOLUMN:
        return CQvZoneTracker::CURSOR_ADDCOLUMN;
    case GRID_MOVE:
        return CQvZoneTracker::CURSOR_MOVELINE;
    default:
        // Covers GRID_DELETE and any value that has no case of its own.
        return CQvZoneTracker::CURSOR_DELETE;
    }
}

CQvZoneTracker::LineMode GetLineMode(UINT nFlags) {
    return CQvZoneTracker::GetLineMode(nFlags & MK_CONTROL, nFlags & MK_SHIFT);
}

// Returns TRUE, the answer by which WM_SETCURSOR ends, so that OnSetCursor can return the call
// directly. This overload takes one of the program's cursors, the next one a cursor of the system.
BOOL ShowPointer(UINT id) {
    ::SetCursor(CHLEShapeTracker::LoadTrackingCursor(id));
    return TRUE;
}
BOOL ShowPointer(LPCWSTR system) {
    ::SetCursor(::LoadCursor(nullptr, system));
    return TRUE;
}

// Gives the place of the pointer now, which may differ from that in the message being handled.
CPoint GetPointer(const CWnd& window) {
    CPoint pointer;
    ::GetCursorPos(&pointer);
    window.ScreenToClient(&pointer);
    return pointer;
}

} // namespace

// ---- choosing a tool --------------------------------------------------------------------------------------

void CImageView::OnDrw(UINT iCmd) {
    TRACE_MESSAGE(Detail, "ImageView.OnDrw: <iCmd = ", iCmd, ">");
    // An order in progress is finished before anything else, even if the new tool then turns out
    // to be unknown or not permitted.
    FinishZoneOrder();
    const CImageTool* tool = FindImageTool(iCmd);
    if (!tool || (tool->nMode == TOOL_REORDER && !GetSecurityLevel(ZONELEVEL)))
        return;
    m_nMode = tool->nMode;
    if (m_nMode != TOOL_REORDER)
        return;
    m_render.m_bReorderMode = TRUE;
    LONG state = 0;
    // A page gets PS_ORDERED only if its state could be read and lacks the flag, so choosing the
    // tool again doesn't set it twice.
    if (m_pPage && SUCCEEDED(m_pPage->GetState(&state)) && !(state & HM::PS_ORDERED))
        m_pPage->SetState(HM::PS_ORDERED, 0);
}

// ---- under the pointer ------------------------------------------------------------------------------------

CImageView::CPressed CImageView::LookAt(CPoint point) {
    CPressed found;
    Zone zone = HitTest(point, &found.lState, &found.nHandle);
    // Recommended zones count as empty ground for presses, the menu and the cursor. Callers must
    // test zone and not nHandle, which keeps what HitTest has written. Where recommended zones
    // matter, the methods call HitTest themselves.
    if (!zone || (found.lState & ZS_RECOMMENDED)) {
        found.lState = 0;
        return found;
    }
    CQvZoneTracker tracker;
    SetUpTracker(tracker, zone);
    found.lType = GetZoneProperties(zone).lType;
    // A locked table reports no handle, so it can't be reshaped and shows no cursor for it.
    found.bOnHandle = !found.IsLockedTable() &&
                      (tracker.IsNodeHandle(found.nHandle) || tracker.IsEdgeHandle(found.nHandle));
    // Moved last, since the lines above still need the zone.
    found.zone = std::move(zone);
    return found;
}

void CImageView::SetUpTracker(CQvZoneTracker& tracker, const Zone& zone) const {
    tracker.SetViewParams(m_render.GetScaleRatio().fScale, m_render.GetImageDPI(),
                          m_render.GetScaledImageSize());
    tracker.m_Handles.nSize = m_render.GetHandleSize();
    tracker.SetITrackedZone(zone);
}

// Adds the page's other zones, the grid and the glue distance to the plain set-up, for changes
// that should snap. ReshapeZone and MoveZone use it; drawing sets a grid of its own.
void CImageView::SetUpReshaping(CQvZoneTracker& tracker, const Zone& zone) const {
    SetUpTracker(tracker, zone);
    tracker.SetIPageZones(GetUserZones(m_pPage));
    tracker.SetGridSize(GRID);
    tracker.SetGlueDistance(GLUE);
}

BOOL CImageView::IsMousePointUnderImgView() {
    CRect image(CPoint(), m_render.GetScaledImageSize());
    const BOOL bRet = ViewLPToDP(image).PtInRect(GetPointer(*this));
    TRACE_MESSAGE(Detail, "ImageView.IsMousePointUnderImgView: <bRet = ", bRet, ">");
    return bRet;
}

// ---- the press --------------------------------------------------------------------------------------------

void CImageView::OnLButtonDown(UINT nFlags, CPoint point) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (!m_pPage)
        return;
    TRACE_MESSAGE(Detail, "ImageView.OnLButtonDown.");
    // Later steps compare with this point: OnMouseMove to know whether the mouse has moved at all,
    // ReshapeZone to tell a click from a drag. A new press also drops a double click that still
    // waits for recommendations.
    m_ptLButtonDown = point;
    m_ptDblClick.reset();
    m_bDeselect = false;
    const CPressed pressed = LookAt(point);
    // A press that has made another zone active ends here; the tool begins only with a further
    // press on that zone.
    if (pressed.zone && !SelectPressed(pressed, nFlags & MK_SHIFT))
        return;
    WorkWithTool(pressed, nFlags, point);
    UpdateOverview(); // a drag may have scrolled
}

// Shift takes selected zones out of the selection. The active one waits for the release, since Shift is also
// held for moving it and for whole lines of a table.
bool CImageView::SelectPressed(const CPressed& pressed, bool bShift) {
    const Zone& zone = pressed.zone;
    // Copied before the selection changes, because the result compares the active zone before and
    // after.
    const Zone former = m_pActiveZone;
    m_bDeselect = bShift && zone.get() == former.get();
    if (!bShift)
        RemoveSelection();
    // With Shift, an unselected zone is added, a selected one that isn't active is removed, and
    // the active one is left for the release through m_bDeselect. Without Shift, the zone replaces
    // the whole selection.
    if (!bShift || !(pressed.lState & HM::ZS_SELECTED))
        AddZoneToSelection(zone);
    else if (!m_bDeselect)
        RemoveZoneFromSelection(zone);
    if (m_nMode == TOOL_REORDER) {
        // A zone pressed again goes to the end of the order: after A, B, C, a press on A gives B,
        // C, A.
        std::erase_if(m_vecZoneOrder, [&](const Zone& one) { return one.get() == zone.get(); });
        m_vecZoneOrder.push_back(zone);
        m_render.m_bReorderMode = TRUE; // the tool stays after an order has been finished
        InvalidateView();
    }
    return m_pPage && m_pActiveZone.get() == former.get();
}

void CImageView::WorkWithTool(const CPressed& pressed, UINT nFlags, CPoint point) {
    const bool bShift = nFlags & MK_SHIFT;
    const bool bOnGrid = pressed.IsTable() && m_nMode == TOOL_GRID;
    // Control pans only if there is something to scroll. On a table with the grid tool it doesn't
    // pan, because there it chooses the mode of the line.
    const bool bPan = (nFlags & MK_CONTROL) && CanPan() && !bOnGrid;
    // Handles go first, with any tool, unless Control asks for panning.
    if (pressed.bOnHandle && !bPan)
        return ReshapeZone(pressed);
    if (bOnGrid && !pressed.IsLockedTable())
        return WorkOnTable(pressed, nFlags, point);

    const bool bMove = bShift && pressed.zone && !pressed.IsLockedTable() && !bOnGrid;
    // Capturing leaves the decision to OnMouseMove and OnLButtonUp. It is for panning, for moving
    // with Shift, and without Shift for tables and for tools that don't draw. What remains with
    // Shift draws a selection rectangle; what remains without it draws a new zone.
    if (bPan || bMove || (!bShift && (pressed.IsTable() || !IsDrawingTool(m_nMode))))
        SetCapture();
    else if (bShift)
        SelectInRectangle(point);
    else
        DrawZone(point);
}

// As with every drag, nothing is changed if the page has gone meanwhile.
void CImageView::ReshapeZone(const CPressed& pressed) {
    if (!CanChangeZones())
        return;
    const HM::IP<HM::IPage> page = m_pPage;
    CQvZoneTracker tracker;
    SetUpReshaping(tracker, pressed.zone);
    // Starts from the middle of the handle, so that the outline snaps and not the pointer beside it.
    CPoint start = tracker.GetHandlePoint(pressed.nHandle);
    ViewLPToDP(start);
    // Corners and edges have separate ways of tracking. Both end inside the call and leave the new
    // outline in tracker.m_Shape.
    const BOOL accepted = tracker.IsNodeHandle(pressed.nHandle)
                              ? tracker.TrackHandle(this, pressed.nHandle, start.x, start.y, FALSE)
                              : tracker.TrackEdge(this, pressed.nHandle, start.x, start.y, FALSE);
    if (!accepted || m_pPage.get() != page.get())
        return;
    ChangeZoneShape(pressed.zone, tracker.m_Shape);
    // The flag is cleared in any case. If it was set and the pointer is back where it was pressed,
    // Shift was held for a click on the active zone, which leaves the selection now.
    if (std::exchange(m_bDeselect, false) && GetPointer(*this) == m_ptLButtonDown) // it was a click
        RemoveZoneFromSelection(pressed.zone);
}

void CImageView::WorkOnTable(const CPressed& pressed, UINT nFlags, CPoint point) {
    // On a table Shift selects the mode of the line, so the release must not take the zone out of
    // the selection.
    m_bDeselect = false;
    if (!CanChangeZones())
        return;
    const HM::IP<HM::IPage> page = m_pPage;
    const CQvZoneTracker::LineMode mode = GetLineMode(nFlags);
    const bool bMove = m_nTableTool == GRID_MOVE && CQvZoneTracker::IsTableLine(pressed.nHandle);
    const bool bNewRow = m_nTableTool == GRID_INSERTROW && pressed.nHandle != CQvZoneTracker::HIT_ROWLINE;
    const bool bNewColumn =
        m_nTableTool == GRID_INSERTCOLUMN && pressed.nHandle != CQvZoneTracker::HIT_COLUMNLINE;
    // Moving needs a line under the pointer; a new row or column needs a place that isn't on a
    // line of its own kind. With GRID_SET, GRID_DELETE or a press that doesn't fit the tool,
    // nothing is tracked here, and OnLButtonUp looks at the table again.
    if (!bMove && !bNewRow && !bNewColumn) {
        SetCapture(); // the release decides
        return;
    }
    ViewDPToLP(point);
    CQvZoneTracker tracker;
    SetUpTracker(tracker, pressed.zone);
    // The last argument chooses between a column and a row. A cancelled drag or another page ends
    // here, before the tracker is asked for its line.
    if (!(bMove ? tracker.TrackTableLine(this, point, mode)
                : tracker.TrackNewTableLine(this, point, mode, bNewColumn)) ||
        m_pPage.get() != page.get())
        return;
    HM::GridModParams line{};
    tracker.NewTableLine(&line);
    if (bMove)
        MoveTableLine(pressed.zone, &line);
    else
        NewTableLine(pressed.zone, &line);
}

void CImageView::SelectInRectangle(CPoint point) {
    const HM::IP<HM::IPage> page = m_pPage;
    // Begins as an empty rectangle at the press and is stretched by the tracker.
    CRect rect(point, CSize());
    if (!CQvZoneTracker().TrackSelRect(this, rect) || m_pPage.get() != page.get())
        return;
    const CSize dpi = m_render.GetImageDPI();
    ZoneHandler::ScaleRectToTwips(rect, dpi.cx, dpi.cy, m_render.GetScaleRatio().fScale);
    // The old selection goes only after the drag was accepted, so a cancelled one leaves it as it
    // was.
    RemoveSelection();
    ForEachZone(GetUserZones(page), [&](const Zone& zone) {
        HM::IP<HM::IShape> shape;
        BOOL inside = FALSE;
        // The rectangle was converted to twips for this comparison. A zone without a readable
        // shape is passed over, and the walk goes on.
        if (zone && SUCCEEDED(zone->GetShape(shape.Out())) &&
            SUCCEEDED(shape->IntersectsRect(rect, &inside)) && inside)
            AddZoneToSelection(zone);
        return true;
    });
}

void CImageView::DrawZone(CPoint point) {
    if (!m_bEnableCreate || !GetSecurityLevel(ZONELEVEL))
        return;
    const HM::IP<HM::IPage> page = m_pPage;
    CQvZoneTracker tracker;
    SetUpTracker(tracker);
    // Drawing follows the pointer freely, without the grid of 5 that reshaping uses.
    tracker.SetGridSize(1);
    // The count of rectangles is tested last, and must be before the first one is read below.
    if (!tracker.TrackRubberBand(this, point.x, point.y, TRUE) || m_pPage.get() != page.get() ||
        !tracker.m_Shape.GetRectCount()) // it was beside the page
        return;
    CRect rect = tracker.m_Shape.GetRectArray()[0];
    ChangeZoneShape(&rect, 0, TRUE); // the lines of a table are there to be moved
}

// ---- moves ------------------------------------------------------------------------------------------------

void CImageView::OnMouseMove(UINT nFlags, CPoint point) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (!m_pPage)
        return;
    TRACE_MESSAGE(Detail, "ImageView.OnMouseMove.");
    LONG state = 0;
    // HitTest is used instead of LookAt because HoverOver needs the recommended zones. While the
    // view holds the capture, it is told of no zone, so nothing is highlighted during a drag.
    const Zone zone = HitTest(point, &state);
    const bool bCapture = ::GetCapture() == m_hWnd;
    HoverOver(bCapture ? Zone() : zone, state);
    if (!bCapture)
        return;

    const bool bActive = zone && zone.get() == m_pActiveZone.get();
    // With the grid tool on the active table, the capture stays until the release, which does the
    // work.
    if (bActive && m_nMode == TOOL_GRID && GetZoneProperties(zone).lType == HM::ZT_TABLE) {
        if (m_nTableTool == GRID_DELETE) // the release decides; until then the cursor shows what it will do
            OnSetCursor(this, HTCLIENT, WM_MOUSEMOVE);
        return;
    }
    // Windows also sends moves without a change of place. Such a one must not turn a click into a
    // drag.
    if (point == m_ptLButtonDown)
        return;
    // Panning keeps the capture, so each further move comes here again.
    if (nFlags & MK_CONTROL)
        return Pan(point);
    // The capture ends before a move or an OLE drag begins, as each of these takes the mouse for
    // itself.
    ReleaseCapture();
    if (nFlags & MK_SHIFT) { // the first step may already have left a low zone
        const Zone pressed = HitTest(m_ptLButtonDown, &state);
        if (pressed && pressed.get() == m_pActiveZone.get() && !(state & HM::ZS_LOCKED) && CanChangeZones())
            MoveZone(pressed);
    } else if (m_nMode == TOOL_SELECT) { // the page's text goes to another program
        auto* source = new CImgOleDataSource(this);
        source->DoDragDrop(DROPEFFECT_COPY);
        // DoDragDrop returns when the drag is over. This then gives up the reference from
        // creation, with which the object goes unless somebody else still holds it.
        source->InternalRelease();
    }
}

// Only zones that the page recommends are shown in this way, while somebody selects.
void CImageView::HoverOver(const Zone& zone, LONG lState) {
    const bool bHover = m_nMode == TOOL_SELECT && (lState & ZS_RECOMMENDED) && GetSecurityLevel(ZONELEVEL);
    SetHoverZone(bHover ? zone : Zone());
}

// The page may know now what it recommends.
void CImageView::LookAgain() {
    if (m_ptDblClick && GetRecommendedZones(m_pPage)) {
        // The place was kept in logical coordinates, so it is still right if the view was scrolled
        // while waiting. It is cleared before the message is posted, and so used once.
        const CPoint point = ViewLPToDP(*m_ptDblClick);
        m_ptDblClick.reset();
        PostMessage(WM_LBUTTONDBLCLK, 0, MAKELPARAM(point.x, point.y)); // it may ask something
    }
    CPoint pointer;
    ::GetCursorPos(&pointer);
    // Nothing is highlighted during a drag or when another window lies under the pointer.
    if (::GetCapture() || ::WindowFromPoint(pointer) != m_hWnd)
        return;
    ScreenToClient(&pointer);
    LONG state = 0;
    const Zone zone = HitTest(pointer, &state);
    HoverOver(zone, state);
}

void CImageView::SetHoverZone(Zone zone) {
    // Returns the zone that was set before. For the same zone the function ends at once, so that
    // moves within a zone don't start the delay anew.
    const Zone former = m_render.SetRecommendedZone(zone);
    if (former.get() == zone.get())
        return;
    m_render.m_bShowRecommended = FALSE; // until the pointer has stopped
    if (former)
        KillTimer(HOVER_TIMER);
    if (zone)
        SetTimer(HOVER_TIMER, HOVER_DELAY, nullptr);
    InvalidateView();
}

bool CImageView::CanPan() const { return CanScroll(SB_HORZ) || CanScroll(SB_VERT); }

void CImageView::Pan(CPoint point) {
    const CPoint former = GetScrollPosition();
    // The image follows the pointer, so scrolling goes the other way. Pressed at x 100 and now at
    // 90, by is 10, and a scroll position of 50 becomes 60. The press point then moves along, so
    // the next step counts from here.
    const CSize by = m_ptLButtonDown - point;
    m_ptLButtonDown = point;
    for (const auto& [bar, position] : {std::pair(SB_HORZ, former.x + by.cx), {SB_VERT, former.y + by.cy}})
        SetScrollPos(bar, std::clamp<int>(position, 0, GetScrollEnd(bar)));
    // Taken from the position really reached, not from the wish. In the example it is -10; if
    // scrolling ended at 55 it would be -5, and at the end of the range it is 0 and nothing is
    // painted.
    const CSize moved = former - GetScrollPosition();
    if (moved == CSize())
        return;
    MovePixels(moved);
    // Paints at once, so that the uncovered strip doesn't wait for the end of the drag.
    UpdateWindow();
    UpdateOverview();
}

void CImageView::MoveZone(const Zone& zone) {
    // Shift was held for moving, so the zone stays selected.
    m_bDeselect = false;
    const HM::IP<HM::IPage> page = m_pPage;
    CQvZoneTracker tracker;
    SetUpReshaping(tracker, zone);
    CPoint start = m_ptLButtonDown;
    tracker.SnapPoint(&ViewDPToLP(start)); // as each step will, so that the first one isn't a jump
    ViewLPToDP(start);
    const BOOL accepted = tracker.TrackMove(this, start.x, start.y, FALSE);
    // Done even if the move was cancelled, because tracking may have scrolled the view.
    UpdateOverview();
    if (accepted && m_pPage.get() == page.get())
        ChangeZoneShape(zone, tracker.m_Shape);
}

// ---- the release, and the second press --------------------------------------------------------------------

void CImageView::OnLButtonUp(UINT nFlags, CPoint point) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (!m_pPage || ::GetCapture() != m_hWnd)
        return;
    TRACE_MESSAGE(Detail, "ImageView.OnLButtonUp.");
    ReleaseCapture();
    // Kept because changing the selection below can change the active zone.
    const Zone active = m_pActiveZone;
    if (std::exchange(m_bDeselect, false)) {
        RemoveZoneFromSelection(active);
    } else if (!(nFlags & MK_SHIFT) && (GetZoneProperties(active).lState & HM::ZS_SELECTED)) {
        // A release without Shift reduces the selection to the active zone, if that one is
        // selected.
        RemoveSelection();
        AddZoneToSelection(active);
    }

    if (m_nMode != TOOL_GRID || !m_pPage)
        return;
    // Looked up afresh, as the mouse may have moved since the press. The tool works only if the
    // pointer is on the active table, which must not be locked.
    const CPressed pressed = LookAt(point);
    if (!pressed.IsTable() || pressed.IsLockedTable() || pressed.zone.get() != m_pActiveZone.get() ||
        !CanChangeZones())
        return;
    // GRID_SET removes all lines of the table with a click; GRID_DELETE removes what the tracker
    // finds under the pointer, and does nothing where it finds no line.
    if (m_nTableTool == GRID_SET) {
        DeleteAllTableLine(pressed.zone);
    } else if (m_nTableTool == GRID_DELETE) {
        CQvZoneTracker tracker;
        SetUpTracker(tracker, pressed.zone);
        if (!tracker.DeleteTableLine(ViewDPToLP(point), GetLineMode(nFlags)))
            return;
        HM::GridModParams line{};
        tracker.NewTableLine(&line);
        DeleteTableLine(pressed.zone, &line);
    }
}

// Makes zones of what the page recommends there.
void CImageView::OnLButtonDblClk(UINT, CPoint point) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "ImageView.OnLButtonDblClk.");
    LONG state = 0, type = 0, count = 0;
    const Zone zone = HitTest(point, &state);
    m_ptDblClick.reset();
    // On empty ground, while the page has no recommendations yet, the place is remembered.
    // LookAgain repeats the double click there once they have come.
    if (!zone && m_pPage && !GetRecommendedZones(m_pPage))
        m_ptDblClick = ViewDPToLP(point);
    // Without a zone state is still 0, so from here on there is one, and it is a recommended one.
    if (!(state & ZS_RECOMMENDED))
        return;
    if (::GetCapture() == m_hWnd)
        ReleaseCapture();
    HM::IP<HM::IShape> shape;
    const RECT* rects = nullptr;
    if (!m_bEnableCreate || !GetSecurityLevel(ZONELEVEL) || FAILED(zone->GetType(&type)) ||
        FAILED(zone->GetShape(shape.Out())) || FAILED(shape->GetRectangles(&count, &rects)))
        return;
    SetHoverZone({});
    const std::vector<RECT> places(rects, rects + count); // the edits may end the recommendation
    // Each rectangle of the shape becomes a zone of its own, of the recommended type: a shape of
    // three rectangles gives three zones.
    for (const RECT& place : places)
        CreateZone(place, type, type == HM::ZT_TABLE);
    InvalidateView();
}

// ---- keys -------------------------------------------------------------------------------------------------

void CImageView::OnKeyDown(UINT nChar, UINT, UINT) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "ImageView.OnKeyDown.");
    // Tab switches between inserting rows and columns, also in the middle of other work with the
    // table. Comparing with the former tool shows whether the cursor has to change without a move
    // of the mouse.
    const int former = m_nTableTool;
    if (nChar == VK_TAB && former == GRID_INSERTROW)
        m_nTableTool = GRID_INSERTCOLUMN;
    else if (nChar == VK_TAB && former == GRID_INSERTCOLUMN)
        m_nTableTool = GRID_INSERTROW;
    else if (nChar == VK_ESCAPE && m_nMode == TOOL_REORDER)
        FinishZoneOrder();
    if (m_nTableTool != former)
        OnSetCursor(this, HTCLIENT, WM_MOUSEMOVE);
    // The key goes on to the default handling whether or not it was used here.
    Default();
}

void CImageView::OnKeyUp(UINT nChar, UINT, UINT) {
    TRACE_MESSAGE(Detail, "ImageView.OnKeyUp.");
    if (nChar == VK_DELETE && ::GetCapture() != m_hWnd) { // not what is being dragged
        // Takes the way of the menu's command. The cursor is set anew afterwards, since the zone
        // under the pointer may be gone.
        SendMessage(WM_COMMAND, ID_IVC_ZONE_REMOVE);
        OnSetCursor(this, HTCLIENT, WM_MOUSEMOVE);
    }
    Default();
}

// ---- the pointer ------------------------------------------------------------------------------------------

// Without a window, the message carries the progress of laying out the page, in per cent.
BOOL CImageView::OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT message) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "ImageView.OnSetCursor.");
    const auto showDefault = [&] { return CScrollView::OnSetCursor(pWnd, nHitTest, message); };
    if (!m_pPage || nHitTest != HTCLIENT)
        return showDefault();
    if (!GetSecurityLevel(ZONELEVEL))
        return ShowPointer(IDC_WAIT);
    // Each cursor stands for 20 per cent: 0 to 20 give the first, 21 to 40 the second, 81 to 100
    // the fifth. Raising 0 to 1 keeps the unsigned subtraction from wrapping, and min stops at the
    // last cursor.
    if (!pWnd)
        return ShowPointer(
            std::min<UINT>(IDC_IVC_PROGRESS_FIRST + (std::max(message, 1u) - 1) / 20, IDC_IVC_PROGRESS_LAST));

    CPoint point = GetPointer(*this);
    const CPressed under = LookAt(point);
    // A negative key state means that the key is down. These conditions follow those in
    // WorkWithTool and must be changed together with them, or the cursor would promise something
    // other than what the press does.
    const bool bPan = ::GetKeyState(VK_CONTROL) < 0 && CanPan();
    const bool bOnHandle = under.bOnHandle && !bPan;
    const bool bOnGrid = under.IsTable() && m_nMode == TOOL_GRID;
    const bool bTableEditing = bOnGrid && !bOnHandle && !under.IsLockedTable();
    const bool bMove =
        ::GetKeyState(VK_SHIFT) < 0 && !bPan && !bOnHandle && !under.IsLockedTable() && !bOnGrid;
    if (bPan && !bTableEditing)
        return ShowPointer(IDC_IVC_PAN);

    if (under.zone && under.zone.get() == m_pActiveZone.get()) {
        CQvZoneTracker tracker;
        SetUpTracker(tracker, under.zone);
        ViewDPToLP(point);
        if (bOnHandle && m_bEnableChange)
            return tracker.SetCursor(point.x, point.y, CQvZoneTracker::CURSOR_NONE);
        // The cursor for moving appears once the zone has been pressed; before that, Shift leaves
        // the default one.
        if (bMove)
            return m_bEnableChange && ::GetCapture() == m_hWnd ? ShowPointer(IDC_TRACK_SHAPE) : showDefault();
        if (bTableEditing && m_bEnableChange) {
            if (m_nTableTool == GRID_DELETE && under.nHandle >= 0)
                return ShowPointer(IDC_IVC_NO_LINE);
            // If the tracker has no cursor for this place, the default one is shown.
            return tracker.SetCursor(point.x, point.y, GetTableCursor(m_nTableTool)) || showDefault();
        }
    } else if (bMove) {
        // Shift beside the zones begins a selection rectangle, which the cross announces; over a
        // zone that isn't active the press would just change the selection.
        return under.zone ? showDefault() : ShowPointer(IDC_CROSS);
    }

    if (under.IsTable() || !IsDrawingTool(m_nMode))
        return showDefault();
    const bool bOutside = m_nMode == TOOL_IGNORE && !IsMousePointUnderImgView();
    // Only drawing tools get this far, as the test above returns for the others; that keeps the
    // index inside toolCursors.
    return ShowPointer(bOutside ? IDC_IVC_OUTSIDE : toolCursors[m_nMode]);
}
