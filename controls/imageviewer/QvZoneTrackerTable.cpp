// Lines of a table zone: where they are, which piece of one the user means, and dragging them.
#include "controls/imageviewer/QvZoneTracker.h"

#include "controls/imageviewer/ZoneHandler.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "frame/tracking/ShapeTrackerLoop.h"

#include <climits>

namespace {

// The queries to the framework, each with its name in the log.
template <class Object, class... Values>
struct CQuestion {
    // The method to call. Get and Ask supply the object and the arguments.
    HRESULT (Object::*ask)(Values...);
    LPCSTR name;
};
// The name is made from the same argument as the pointer, so the log can't name another function
// than the one called.
#define QUESTION(function)                                                                                   \
    { &function, #function }

} // namespace

// Rows and columns differ only in what the table is asked. `at` is where a point lies across the lines.
struct CQvZoneTracker::Axis {
    CQuestion<HM::ITableZone, LONG*> GetCount;
    CQuestion<HM::ITableZone, LONG, LONG*> GetExtent;
    CQuestion<HM::ITableZone, LONG, LONG*> GetIndex;
    // The answer is in the middle and the reach in twips comes last, so Ask, which appends the
    // answer's address, can't put this question.
    CQuestion<HM::ITableZone, LONG, LONG*, LONG> GetLineAt;
    // Takes x and y in this order for both axes, then fills in the first and last row or column
    // along the line, and the line's number.
    CQuestion<HM::ITableZone, LONG, LONG, LONG*, LONG*, LONG*> GetLineSpanAt;
    // The first and last row or column that a cell covers. They differ for a merged cell.
    CQuestion<HM::ICell, LONG*> GetLow;
    CQuestion<HM::ICell, LONG*> GetHigh;
    // These member pointers pick the coordinate: `point.*axis.at` is y for ROWS and x for COLUMNS.
    // The same goes for the resolution and the sides of a rectangle.
    LONG POINT::*at;
    LONG SIZE::*dpi;
    LONG RECT::*low;
    LONG RECT::*high;
    std::vector<Extent> CQvZoneTracker::*extents;

    // Tells the axis by its address, so ROWS and COLUMNS have to be passed by reference or
    // pointer. A copy of COLUMNS would count as rows.
    bool IsColumns() const { return this == &COLUMNS; }
    const Axis& Other() const { return IsColumns() ? ROWS : COLUMNS; }
};

// The values follow the order of the members in Axis. GetLow and GetHigh have the same type, for
// example, so the compiler wouldn't notice if they were swapped.
constinit const CQvZoneTracker::Axis CQvZoneTracker::ROWS = {
    QUESTION(HM::ITableZone::GetRowCount),
    QUESTION(HM::ITableZone::GetRowHeight),
    QUESTION(HM::ITableZone::GetRowIndex),
    QUESTION(HM::ITableZone::GetRowLineAt),
    QUESTION(HM::ITableZone::GetRowLineSpanAt),
    QUESTION(HM::ICell::GetLowRow),
    QUESTION(HM::ICell::GetHighRow),
    &POINT::y,
    &SIZE::cy,
    &RECT::top,
    &RECT::bottom,
    &CQvZoneTracker::m_pRowPos,
};
constinit const CQvZoneTracker::Axis CQvZoneTracker::COLUMNS = {
    QUESTION(HM::ITableZone::GetColCount),
    QUESTION(HM::ITableZone::GetColWidth),
    QUESTION(HM::ITableZone::GetColIndex),
    QUESTION(HM::ITableZone::GetColLineAt),
    QUESTION(HM::ITableZone::GetColLineSpanAt),
    QUESTION(HM::ICell::GetLowCol),
    QUESTION(HM::ICell::GetHighCol),
    &POINT::x,
    &SIZE::cx,
    &RECT::left,
    &RECT::right,
    &CQvZoneTracker::m_pColPos,
};

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;
constexpr int LINE_REACH = 2; // pixels around a line that still belong to it, on a screen of 96 dpi

// The result is false in every case, so that a caller can log and give up in one return statement.
bool Failed(LPCSTR operation, LPCSTR function) {
    TRACE_MESSAGE(Error, operation, ": function ", function, " failed!");
    return false;
}

// An empty object counts as a failed query and is logged like one. The two packs let arguments
// convert to the parameter types instead of having to match them.
template <class Object, class... Parameters, class... Values>
bool Get(LPCSTR operation, const HM::IP<Object>& object, const CQuestion<Object, Parameters...>& question,
         Values... values) {
    return (object && SUCCEEDED((object.get()->*question.ask)(values...))) ||
           Failed(operation, question.name);
}

// A query that fails counts as 0.
template <class Object, class... Parameters, class... Values>
LONG Ask(const HM::IP<Object>& object, const CQuestion<Object, Parameters...>& question, Values... values) {
    // The address of the answer goes in as the last argument, so this suits just those questions
    // that answer in their last parameter.
    LONG answer = 0;
    return object && SUCCEEDED((object.get()->*question.ask)(values..., &answer)) ? answer : 0;
}

// Gives -1 for a missing cell as well as for an id that can't be read; callers test for that one
// value.
LONG GetCellId(const HM::IP<HM::ICell>& cell) {
    LONG id = -1;
    return cell && SUCCEEDED(cell->GetUniqueId(&id)) ? id : -1;
}

// The table must not be empty; the result may be.
HM::IP<HM::ICells> GetCells(const HM::IP<HM::ITableZone>& table) {
    HM::IP<HM::ICells> cells;
    table->GetCells(cells.Out());
    return cells;
}

// The column comes before the row, as in GetCellByPos.
HM::IP<HM::ICell> GetCell(const HM::IP<HM::ITableZone>& table, LONG column, LONG row) {
    HM::IP<HM::ICell> cell;
    if (const HM::IP<HM::ICells> cells = GetCells(table))
        cells->GetCellByPos(column, row, cell.Out());
    return cell;
}

// Returns the name of the function that failed, or null.
LPCSTR ReadBounds(const HM::IP<HM::ITableZone>& table, RECT& bounds) {
    // The bounds are in twips on the page. Returning a name instead of logging it lets each caller
    // decide whether the failure is worth a message.
    HM::IP<HM::IShape> shape;
    if (FAILED(table->GetShape(shape.Out())))
        return "HM::ITableZone::GetShape";
    return FAILED(shape->GetBoundRectangle(&bounds)) ? "HM::IShape::GetBoundRectangle" : nullptr;
}

// Hides a failure: without a shape the rectangle is all 0. FindTableLine and TrackNewTableLine
// therefore call ReadBounds themselves before they rely on positions.
RECT GetBounds(const HM::IP<HM::ITableZone>& table) {
    RECT bounds{};
    ReadBounds(table, bounds);
    return bounds;
}

// Calls `visit(cell)` until it returns false. Returns false then, and also when the cells can't be read.
template <class Visit>
bool ForEachCell(const HM::IP<HM::ICells>& cells, LPCSTR operation, Visit visit, LONG most = INT_MAX) {
    HM::IP<HM::ICellIterator> iterator;
    if (!cells || FAILED(cells->CreateIterator(iterator.Out(), 1)) || FAILED(iterator->First()))
        return Failed(operation, "HM::ICells::CreateIterator");
    // `most` is tested first, so the iterator isn't asked again once that number of cells has been
    // visited.
    for (BOOL done = FALSE; most > 0 && SUCCEEDED(iterator->IsDone(&done)) && !done; --most) {
        HM::IP<HM::ICell> cell;
        if (FAILED(iterator->CurrentItem(cell.Out())))
            return Failed(operation, "HM::ICellIterator::CurrentItem");
        if (!visit(cell))
            return false;
        // A failure to go on ends the walk quietly and still counts as success, unlike a cell that
        // can't be fetched.
        if (FAILED(iterator->Next()))
            break;
    }
    return true;
}

CQvZoneTracker::LineMode GetModeOfKeys() {
    const bool control = ::GetKeyState(VK_CONTROL) < 0, shift = ::GetKeyState(VK_SHIFT) < 0;
    // Both keys together mean the same as neither. GetLineMode alone would let Ctrl win and give
    // LINE_OF_CELLS.
    return control && shift ? CQvZoneTracker::LINE_SEGMENT : CQvZoneTracker::GetLineMode(control, shift);
}

} // namespace

// ---- the grid ----

HM::IP<HM::ITableZone> CQvZoneTracker::GetTable() const {
    // Asks the zone for its table interface. The result is empty without a zone, or when the zone
    // doesn't offer that interface.
    const CComQIPtr<HM::ITableZone> table = m_pTrackedZone.get();
    return table.p;
}

// Empty lists mean that there is no grid to work with; DrawCells then skips the cells and
// TrackNewTableLine refuses.
void CQvZoneTracker::ResetTableZoneData() {
    TRACE_MESSAGE(Detail, "QvZoneTracker.ResetTableZoneData.");
    m_pRowPos.clear();
    m_pColPos.clear();
}

void CQvZoneTracker::LoadTable(const HM::IP<HM::ITableZone>& table) {
    const LONG colCount = Ask(table, COLUMNS.GetCount), rowCount = Ask(table, ROWS.GetCount);
    TRACE_CHECK(colCount != 0 && rowCount != 0);
    // Either both lists get filled or both stay empty. TrackNewTableLine relies on this when it
    // tests just m_pRowPos and then takes front() and back() of either list.
    if (colCount <= 0 || rowCount <= 0) {
        TRACE_MESSAGE(Error, "QvZoneTracker.SetITrackedZone: TableZone is invalid!");
        return;
    }
    const RECT bounds = GetBounds(table);
    for (const Axis* axis : {&ROWS, &COLUMNS}) {
        std::vector<Extent>& extents = this->*axis->extents;
        const LONG count = axis->IsColumns() ? colCount : rowCount;
        const auto scaled = [&](LONG twips) {
            return ZoneHandler::ToPixels(twips, m_imgDPI.*axis->dpi, m_dZoom);
        };
        LONG position = bounds.*axis->low;
        for (LONG i = 0; i < count; ++i) {
            // Adds up in twips and scales the sum, so rounding errors don't accumulate and one
            // column ends exactly where the next begins. At 96 dpi and zoom 1 a pixel is 15 twips:
            // three columns of 100 twips from 0 end at 300 / 15 = 20, while widths converted
            // singly would add up to 18 or 21.
            const LONG begin = position;
            // A size that can't be read counts as 0, which gives an entry that begins and ends at
            // the same place but keeps the later indexes right.
            position += Ask(table, axis->GetExtent, i);
            extents.push_back({scaled(begin), scaled(position)});
        }
        // The grid meets the outline, which is rounded in another way.
        extents.front().begin = m_rcZone.*axis->low;
        // Rectangle leaves out its right and bottom edges. With the outline's right side at 200
        // the end is 201, and the border is drawn at 200.
        extents.back().end = m_rcZone.*axis->high + 1;
    }
}

// Converts first and subtracts then, as the bounds are in twips. A point left of or above the
// table gives negative values.
CPoint CQvZoneTracker::ToTable(const HM::IP<HM::ITableZone>& table, CPoint point) const {
    const RECT bounds = GetBounds(table);
    return {ZoneHandler::ToTwips(point.x, m_imgDPI.cx, m_dZoom) - bounds.left,
            ZoneHandler::ToTwips(point.y, m_imgDPI.cy, m_dZoom) - bounds.top};
}

// The cells come first, so that the base class draws over them. When a zone may be a table but its
// cells can't be drawn, the base class isn't called either.
void CQvZoneTracker::Draw(CDC* pDC) {
    if (!m_pTrackedZone)
        return;
    if (MayBeTable()) {
        const HM::IP<HM::ITableZone> table = GetTable();
        if (!table) {
            TRACE_MESSAGE(Error, "QvZoneTracker.Draw: HM::ITableZone object is empty!");
            return;
        }
        CPen pen(PS_SOLID, m_cellPen.nWidth, m_cellPen.clrLine);
        const int saved = pDC->SaveDC();
        pDC->SelectObject(&pen);
        pDC->SelectStockObject(NULL_BRUSH);
        const bool drawn = DrawCells(pDC, table);
        // Before the pen is destroyed, and before the base class draws with the context.
        pDC->RestoreDC(saved);
        if (!drawn)
            return;
    }
    CHLEShapeTracker::Draw(pDC);
}

bool CQvZoneTracker::DrawCells(CDC* pDC, const HM::IP<HM::ITableZone>& table) const {
    constexpr LPCSTR operation = "QvZoneTracker.Draw";
    const HM::IP<HM::ICells> cells = GetCells(table);
    if (!cells)
        return Failed(operation, "HM::IZone::GetShape");
    LONG count;
    if (FAILED(cells->Count(&count)))
        return Failed(operation, "HM::ICells::Count");
    // A merged cell becomes one rectangle. With columns at 0 to 50, 50 to 90 and 90 to 120, a cell
    // over columns 1 and 2 runs from 50 to 120. Returning false for an unreadable cell ends the
    // whole drawing.
    const auto draw = [&](const HM::IP<HM::ICell>& cell) {
        LONG left, right, top, bottom;
        if (!Get(operation, cell, COLUMNS.GetLow, &left) || !Get(operation, cell, COLUMNS.GetHigh, &right) ||
            !Get(operation, cell, ROWS.GetLow, &top) || !Get(operation, cell, ROWS.GetHigh, &bottom))
            return false;
        // The grid dates from the last SetITrackedZone, while the cells are read now. A cell
        // beyond the loaded grid is skipped instead of indexing past the lists.
        if (top >= 0 && bottom < LONG(m_pRowPos.size()) && left >= 0 && right < LONG(m_pColPos.size()))
            pDC->Rectangle(m_pColPos[size_t(left)].begin, m_pRowPos[size_t(top)].begin,
                           m_pColPos[size_t(right)].end, m_pRowPos[size_t(bottom)].end);
        return true;
    };
    return ForEachCell(cells, operation, draw, count);
}

// ---- which line is meant ----

int CQvZoneTracker::FindTableLine(CPoint point) {
    // Cleared first, so that after an early return neither the line nor the cell of a former hit
    // is used.
    m_lastHit = {};
    const HM::IP<HM::ITableZone> table = GetTable();
    if (!table) {
        TRACE_MESSAGE(Error, "QvZoneTracker.HitTest: HM::IZone object is empty!");
        return HIT_NOTHING;
    }
    if (RECT bounds; ReadBounds(table, bounds))
        return HIT_NOTHING;
    // One twip further in, as in FindPiece and FindNewPiece, so that all three ask the table about
    // the same spot for the same pixel.
    const CPoint at = ToTable(table, point) + CSize(1, 1);
    const HM::IP<HM::ICells> cells = GetCells(table);
    if (!cells)
        return HIT_INSIDE;
    HM::IP<HM::ICell> cell;
    cells->GetCellByPos(Ask(table, COLUMNS.GetIndex, at.x), Ask(table, ROWS.GetIndex, at.y), cell.Out());
    if (!cell) {
        TRACE_MESSAGE(Error, "QvZoneTracker.HitTest: HM::ICell object is empty!");
        return HIT_NOTHING;
    }
    // Kept even when no line is near: NewTableLine looks up the pressed cell by this id after the
    // drag.
    m_lastHit.nCellId = GetCellId(cell);
    if (m_lastHit.nCellId == -1)
        return HIT_INSIDE;
    // The reach is in screen pixels and becomes twips further down with the zoom, so a line is
    // equally easy to hit at any zoom.
    const int reach = ground::onThisScreen(LINE_REACH);
    // Lines that a merged cell covers aren't there.
    const auto isOnLine = [&](const Axis& axis) {
        LONG line = 0;
        (table.get()->*axis.GetLineAt.ask)(at.*axis.at, &line,
                                           ZoneHandler::ToTwips(reach, m_imgDPI.*axis.dpi, m_dZoom));
        if (line <= 0 || line >= Ask(table, axis.GetCount) ||
            (Ask(cell, axis.GetLow) != line && Ask(cell, axis.GetHigh) != line - 1))
            return false;
        m_lastHit.nLine = line;
        return true;
    };
    // Where two lines cross, the one between columns wins.
    return isOnLine(COLUMNS) ? HIT_COLUMNLINE : isOnLine(ROWS) ? HIT_ROWLINE : HIT_INSIDE;
}

// Uses the line that HitTest finds, so that the user gets the one that the cursor indicates.
bool CQvZoneTracker::FindPiece(LPCSTR operation, CPoint point, LineMode mode, bool bEqualCells,
                               LinePiece& piece) {
    // Loads the grid anew before the hit test, since the line's number is used as an index into it
    // below.
    SetITrackedZone(m_pTrackedZone); // others may have changed the table
    const int hit = HitTest(point.x, point.y);
    const HM::IP<HM::ITableZone> table = GetTable();
    // For a hit on no line this picks ROWS, but `line` then stays -1 and the method fails before
    // the axis matters.
    const Axis& axis = hit == HIT_COLUMNLINE ? COLUMNS : ROWS;
    const Axis& along = axis.Other();
    LONG first = 0, last = 0, line = -1;
    if (IsTableLine(hit) && m_lastHit.nLine < int((this->*axis.extents).size())) {
        // Moves the point from somewhere within reach onto the line itself, so that the table is
        // asked about the line and not about the cell beside it.
        point.*axis.at = (this->*axis.extents)[size_t(m_lastHit.nLine)].begin;
        const CPoint at = ToTable(table, point) + CSize(1, 1);
        // The span that comes back is already the answer for LINE_SEGMENT; the other two modes
        // replace it below.
        if (FAILED((table.get()->*axis.GetLineSpanAt.ask)(at.x, at.y, &first, &last, &line)))
            line = -1;
    }
    if (line == -1) {
        TRACE_MESSAGE(Error, operation, ": line position is invalid!");
        return false;
    }
    if (mode == LINE_WHOLE) {
        first = 0;
        last = Ask(table, along.GetCount) - 1;
    } else if (mode == LINE_OF_CELLS) {
        // The row or column in which the user pressed, counted along the line. It selects the two
        // cells that the line separates there.
        const LONG index = Ask(table, along.GetIndex, LONG(ToTable(table, point).*along.at + 1));
        const auto cellAt = [&](LONG across) {
            return axis.IsColumns() ? GetCell(table, across, index) : GetCell(table, index, across);
        };
        const HM::IP<HM::ICell> before = cellAt(line - 1), after = cellAt(line);
        if (GetCellId(before) == -1 || GetCellId(after) == -1)
            return Failed(operation, "HM::ICell::GetUniqueId");
        // The piece is the stretch that both cells share, from the greater low to the smaller
        // high. If one covers rows 1 to 3 and the other just row 2, it is row 2.
        const auto [lowest, low] = std::minmax({Ask(before, along.GetLow), Ask(after, along.GetLow)});
        const auto [high, highest] = std::minmax({Ask(before, along.GetHigh), Ask(after, along.GetHigh)});
        // TrackTableLine asks for cells of equal extent, so it refuses the example above.
        // DeleteTableLine doesn't, and gets the shared stretch.
        if (bEqualCells && (lowest != low || high != highest))
            return false;
        first = low;
        last = high;
    }
    piece = {&axis, int(line), int(first), int(last)};
    return true;
}

bool CQvZoneTracker::FindNewPiece(CPoint point, LineMode mode, LinePiece& piece) const {
    const Axis& along = piece.pAxis->Other();
    // The whole table, which is the final answer for LINE_SEGMENT and LINE_WHOLE alike.
    piece.nFirst = 0;
    piece.nLast = int((this->*along.extents).size()) - 1;
    // Without a grid nLast is -1, and there is nothing to run through.
    if (mode != LINE_OF_CELLS)
        return piece.nLast >= 0;
    constexpr LPCSTR operation = "QvZoneTracker.TrackNewTableLine";
    const HM::IP<HM::ITableZone> table = GetTable();
    const CPoint at = ToTable(table, point) + CSize(1, 1);
    LONG column, row;
    // Uses Get and not Ask, as a failed query would otherwise pass for row or column 0 and select
    // a wrong cell.
    if (!Get(operation, table, COLUMNS.GetIndex, at.x, &column) ||
        !Get(operation, table, ROWS.GetIndex, at.y, &row))
        return false;
    const HM::IP<HM::ICell> cell = GetCell(table, column, row);
    if (!cell)
        return Failed(operation, "HM::ICells::GetCellByPos");
    if (GetCellId(cell) == -1)
        return Failed(operation, "HM::ICell::GetUniqueId");
    // The new line runs through the pressed cell, over all the rows or columns that it covers.
    return Get(operation, cell, along.GetHigh, &piece.nLast) &&
           Get(operation, cell, along.GetLow, &piece.nFirst);
}

// It can't pass the far edge of a cell that ends or begins at it.
bool CQvZoneTracker::CalcMoveLimit(const LinePiece& piece, int& min, int& max) const {
    const Axis& axis = *piece.pAxis;
    const Axis& along = axis.Other();
    TRACE_MESSAGE(Detail, "QvZoneTracker.CalcMoveLimit: Input values <bLineDir = ", BOOL(axis.IsColumns()),
                  "> <linePos = ", piece.nLine, "> <start = ", piece.nFirst, "> <end = ", piece.nLast, ">");
    // Start values that no usable result has: when one side of the line has no cell, the check
    // after the walk still sees -1 or INT_MAX and fails.
    LONG lowest = -1, highest = INT_MAX;
    ForEachCell(GetCells(GetTable()), "QvZoneTracker.CalcMoveLimit", [&](const HM::IP<HM::ICell>& cell) {
        // Only cells that lie wholly within the piece limit the line; one that sticks out at
        // either end is passed over.
        if (Ask(cell, along.GetLow) < piece.nFirst || Ask(cell, along.GetHigh) > piece.nLast)
            return true;
        const LONG low = Ask(cell, axis.GetLow), high = Ask(cell, axis.GetHigh);
        if (high == piece.nLine - 1)
            lowest = std::max(lowest, low);
        if (low == piece.nLine)
            highest = std::min(highest, high);
        return true;
    });
    // The second test also catches a table that has grown since the grid was loaded.
    if (lowest == -1 || highest >= LONG((this->*axis.extents).size())) {
        TRACE_MESSAGE(Error, "QvZoneTracker.CalcMoveLimit: GetCount returned NULL!");
        return false;
    }
    min = (this->*axis.extents)[size_t(lowest)].begin;
    max = (this->*axis.extents)[size_t(highest)].end;
    TRACE_MESSAGE(Detail, "QvZoneTracker.CalcMoveLimit: Output values <min = ", lowest, "> <max = ", highest,
                  ">");
    return true;
}

// ---- dragging a line ----

class CQvZoneTracker::LineDrag : public Loop {
public:
    // `at` is in view pixels already, unlike the client points that OnMove gets. The ends of the
    // piece have to be valid indexes into the grid of the other axis.
    LineDrag(CQvZoneTracker& tracker, CScrollView* pView, CPoint at, const LinePiece& piece, int min, int max)
        : Loop(tracker, pView), m_at(at), m_axis(*piece.pAxis), m_nMin(min), m_nMax(max) {
        const auto& extents = tracker.*m_axis.Other().extents;
        m_nFrom = extents[size_t(piece.nFirst)].begin;
        m_nTo = extents[size_t(piece.nLast)].end;
    }

    CPoint m_at;
    // Holds unless a button or key says otherwise, so a loop that ends for another reason counts
    // as cancelled.
    LineResult m_result = LINE_CANCELLED;

private:
    void DrawFeedback() override {
        CPoint from = m_at, to = m_at;
        from.*m_axis.Other().at = m_nFrom;
        to.*m_axis.Other().at = m_nTo;
        DrawRubberLine(&m_dc, from.x, from.y, to.x, to.y);
    }
    void OnMove(CPoint client) override {
        const LONG CPoint::*across = m_axis.at;
        m_at = ToLogical(client);
        // The view scrolls only while the line can follow the pointer; beyond the limits it stays
        // where it is.
        if (m_at.*across > m_nMin && m_at.*across < m_nMax)
            m_at = ScrollTowards(client);
        // Clamped last, since scrolling may have moved the point past a limit. The other
        // coordinate doesn't matter, because DrawFeedback replaces it with the ends of the piece.
        m_at.*m_axis.at = std::clamp<LONG>(m_at.*across, m_nMin, m_nMax);
    }
    bool End(LineResult result) {
        m_result = result;
        return false;
    }
    bool OnButton(const MSG&) override { return End(LINE_DROPPED); }
    bool OnKey(const MSG& message) override {
        // The bit of lParam that Windows sets when the key was down already. Without this test a
        // held Shift or Ctrl would restart the drag with each repeated message.
        constexpr LPARAM REPEATED = 1 << 30;
        switch (message.wParam) {
        case VK_RETURN:
            return End(LINE_DROPPED);
        case VK_ESCAPE:
            return End(LINE_CANCELLED);
        case VK_SHIFT:
        case VK_CONTROL:
            // Pressing and releasing both end this loop; the caller reads the keys and starts
            // another one with the piece for the new mode.
            if (message.message == WM_KEYUP || !(message.lParam & REPEATED))
                return End(LINE_OTHERMODE);
        }
        return true;
    }

    const Axis& m_axis;
    int m_nFrom, m_nTo; // along the line
    const int m_nMin, m_nMax;
};

CQvZoneTracker::LineResult CQvZoneTracker::TrackLine(CScrollView* pView, CPoint& point,
                                                     const LinePiece& piece, int min, int max) {
    if (::GetCapture())
        return LINE_CANCELLED;
    TRACE_MESSAGE(Detail, "QvZoneTracker.TrackLine.");
    LineDrag drag(*this, pView, point, piece, min, max);
    drag.Run();
    // `point` changes only on a drop. After a cancelled drag it is still the starting point, which
    // both callers rely on.
    if (drag.m_result == LINE_DROPPED)
        point = drag.m_at;
    return drag.m_result;
}

BOOL CQvZoneTracker::TrackTableLine(CScrollView* pView, CPoint point, LineMode mode) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.TrackTableLine: <pView = ", pView, "> <point.x = ", point.x,
                  "> <point.y = ", point.y, "> <mode = ", mode, ">");
    const HM::IP<HM::ITableZone> table =
        GetTable(); // during the drag the zone may become one of another kind
    LinePiece piece;
    CPoint at;
    // Each change of Shift or Ctrl looks for the piece again from the point of the press, not from
    // where the line was dragged to.
    for (LineResult result = LINE_OTHERMODE; result == LINE_OTHERMODE; mode = GetModeOfKeys()) {
        int min, max;
        if (!FindPiece("QvZoneTracker.TrackTableLine", point, mode, true, piece) ||
            !CalcMoveLimit(piece, min, max))
            return FALSE;
        at = point;
        result = TrackLine(pView, at, piece, min, max);
    }
    const Axis& axis = *piece.pAxis;
    // This also covers a cancelled drag: `at` is then still equal to `point`, the difference is 0
    // and nothing is to be done.
    if (std::abs(at.*axis.at - point.*axis.at) <= 1)
        return FALSE;
    const LONG position = ToTable(table, at).*axis.at;
    // The limit may lie slightly outside the table after conversion to twips, so a negative
    // position becomes 0.
    m_line = {axis.IsColumns(), std::max<LONG>(position, 0), piece.nLine, piece.nFirst, piece.nLast};
    return TRUE;
}

// A cancelled drag still makes the line, where it began.
BOOL CQvZoneTracker::TrackNewTableLine(CScrollView* pView, CPoint point, LineMode mode, BOOL bLineDir) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.TrackNewTableLine: <pView = ", pView, "> <point.x = ", point.x,
                  "> <point.y = ", point.y, "> <mode = ", mode, "> <bLineDir = ", bLineDir, ">");
    const HM::IP<HM::ITableZone> table = GetTable();
    if (!table) {
        TRACE_MESSAGE(Error, "QvZoneTracker.TrackNewTableLine: HM::ITableZone object is failed!");
        return FALSE;
    }
    constexpr LPCSTR operation = "QvZoneTracker.TrackNewTableLine";
    if (RECT bounds; const LPCSTR function = ReadBounds(table, bounds))
        return Failed(operation, function);
    // Tests only whether both counts can be read; their values aren't used.
    if (LONG count;
        !Get(operation, table, ROWS.GetCount, &count) || !Get(operation, table, COLUMNS.GetCount, &count))
        return FALSE;
    const Axis& axis = bLineDir ? COLUMNS : ROWS;
    LinePiece piece{&axis, 0, 0, 0};
    CPoint at;
    for (;; mode = GetModeOfKeys()) {
        SetITrackedZone(m_pTrackedZone); // others may have changed the table
        // An empty row list means empty column lists too, so front() and back() below have an
        // element.
        if (m_pRowPos.empty() || !FindNewPiece(point, mode, piece))
            return FALSE;
        // The press may have been on the outline, just beside the cells.
        FindTableLine({std::max(m_rcZone.left, std::min(point.x, m_rcZone.right - 1)),
                       std::max(m_rcZone.top, std::min(point.y, m_rcZone.bottom - 1))});
        // FindTableLine was called for the cell id that it leaves in m_lastHit, which NewTableLine
        // needs; its result doesn't matter here.
        at = point;
        const std::vector<Extent>& extents = this->*axis.extents;
        // A new line may go anywhere across the table, as it has no neighboring cells to respect.
        // Leaving by the break skips the loop's update, so `mode` is still that of the last drag.
        if (TrackLine(pView, at, piece, extents.front().begin, extents.back().end) != LINE_OTHERMODE)
            break;
    }
    return NewTableLine(at, axis.IsColumns(), mode);
}

// Asks again for the cell that was pressed: others may have changed the table during the drag.
bool CQvZoneTracker::NewTableLine(CPoint point, BOOL dir, LineMode mode) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.NewTableLine: <point.x = ", point.x, "> <point.y = ", point.y,
                  "> <dir = ", dir, "> <mode = ", mode, ">");
    const HM::IP<HM::ITableZone> table = GetTable();
    if (!table)
        return false;
    const HM::IP<HM::ICells> cells = GetCells(table);
    HM::IP<HM::ICell> cell;
    // Anything but S_OK is refused, so a success code such as S_FALSE doesn't pass for a found
    // cell.
    if (const HRESULT result = cells ? cells->GetItemByKey(m_lastHit.nCellId, cell.Out()) : E_POINTER;
        result != S_OK) {
        TRACE_MESSAGE(
            Error,
            "QvZoneTracker.NewTableLine: function HM::ICells::GetItemByKey failed! HRESULT = ", result);
        return false;
    }
    const Axis& axis = dir ? COLUMNS : ROWS;
    const Axis& along = axis.Other();
    // Works out the range from the table as it is now. In LINE_OF_CELLS a pressed cell over rows 1
    // to 2 gives 1 and 2 for a line between columns; the other modes give 0 to 4 in a table of 5
    // rows.
    const LONG first = mode == LINE_OF_CELLS ? Ask(cell, along.GetLow) : 0;
    const LONG last = mode == LINE_OF_CELLS ? Ask(cell, along.GetHigh) : Ask(table, along.GetCount) - 1;
    // The 0 in the third place marks a new line, where moving and deleting give the number of an
    // existing one.
    m_line = {axis.IsColumns(), LONG(ToTable(table, point).*axis.at), 0, first, last};
    return true;
}

BOOL CQvZoneTracker::DeleteTableLine(CPoint point, LineMode mode) {
    TRACE_MESSAGE(Detail, "QvZoneTracker.DeleteTableLine: <point.x = ", point.x, "> <point.y = ", point.y,
                  "> <mode = ", mode, ">");
    if (!GetTable()) {
        Failed("QvZoneTracker.DeleteTableLine", "HM::ITableZone::query");
        return FALSE;
    }
    LinePiece piece;
    // Cells of unequal extent are allowed here: just the stretch that both share is deleted.
    if (!FindPiece("QvZoneTracker.DeleteTableLine", point, mode, false, piece))
        return FALSE;
    // The position is 0 because the line's number and range already say what to delete.
    m_line = {piece.pAxis->IsColumns(), 0, piece.nLine, piece.nFirst, piece.nLast};
    return TRUE;
}

// Meaningful only after one of the three line methods has returned TRUE; after FALSE it gives what
// an earlier success has left, or zeros.
void CQvZoneTracker::NewTableLine(HM::GridModParams* pParams) const {
    *pParams = m_line;
    TRACE_MESSAGE(Detail, "QvZoneTracker.NewTableLine: <ResBegin = ", m_line.begin,
                  "> <ResEnd = ", m_line.end, "> <ResPos = ", m_line.pos, "> <ResDir = ", m_line.dir,
                  "> <ResGrid = ", m_line.grid, ">");
}
