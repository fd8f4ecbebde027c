// The shape tracker for one recognition zone of the image view. It draws a table with its cells and finds
// their lines under the pointer. It keeps a dragged shape on the page and off the other zones, and snaps it.
// Lines of a table are only tracked here; the page's zone editor changes them.
//
// Points are view pixels, those of the scaled image. Made for one use: SetViewParams, SetITrackedZone, then
// draw, ask or track.
#pragma once

#include "frame/tracking/HLEShapeTracker.h"
#include "toolkit/framework/Zones.h"

#include <vector>

class CQvZoneTracker : public CHLEShapeTracker {
public:
    // What HitTest finds besides the handles of the shape.
    enum : int { HIT_NOTHING = -1, HIT_INSIDE = 0, HIT_COLUMNLINE = -2, HIT_ROWLINE = -3 };
    static constexpr bool IsTableLine(int hit) { return hit == HIT_COLUMNLINE || hit == HIT_ROWLINE; }

    // What the pointer is about to do to a table.
    enum CursorMode {
        CURSOR_NONE,
        CURSOR_MOVELINE,
        CURSOR_DELETE,
        CURSOR_SET,
        CURSOR_ADDROW,
        CURSOR_ADDCOLUMN
    };

    // Which piece of a line is meant.
    enum LineMode {
        LINE_OF_CELLS = 1, // between the two cells at the point; a new line: through the cell there
        LINE_SEGMENT,      // as far as it runs without a gap; a new line: through the whole table
        LINE_WHOLE,
    };
    static LineMode GetLineMode(bool bControl, bool bShift) {
        return bControl ? LINE_OF_CELLS : bShift ? LINE_WHOLE : LINE_SEGMENT;
    }

    CQvZoneTracker();
    ~CQvZoneTracker() override;

    void SetViewParams(double zoom, SIZE imgDPI, SIZE pageSize); // a size of 0: without limits
    void SetGridSize(int size);                                  // what is dragged snaps to multiples of it
    void SetGlueDistance(int size); // and, when it is nearer than this, to the zone's former edges
    void SetIPageZones(HM::IP<HM::IUserZones> pageZones); // that the zone may not cover
    void SetITrackedZone(HM::IP<HM::IZone> pIZone);       // an empty handle changes nothing

    LineStyle& GetCellPen() { return m_cellPen; }
    LineStyle& GetTablePen() { return m_tablePen; }

    void Draw(CDC* pDC) override;
    int NodeCount() const; // handles, those of the edges included
    int HitTest(int x, int y);
    CPoint GetHandlePoint(int handle) const;        // the middle of a node's or an edge's
    BOOL SetCursor(int x, int y, CursorMode nMode); // FALSE: none goes with that place

    BOOL AdjustWindow(CScrollView* pView, POINT* lpPoint) override;
    BOOL OnChangeShape(LLEPolyShape* shape, BOOL bMove) override;
    BOOL SnapPoint(POINT* lpPoint) override;

    // A rectangle that begins at the client point of its top left corner. It comes back in view pixels.
    // There are neither limits nor snapping.
    BOOL TrackSelRect(CScrollView* pView, CRect& rect);

    // Work on the line at a point, or on a new one. TRUE: NewTableLine(params) tells what the zone editor
    // shall do. `bLineDir` is TRUE for lines between columns. Shift and Ctrl change the mode during the drag.
    BOOL TrackTableLine(CScrollView* pView, CPoint point, LineMode mode);
    BOOL TrackNewTableLine(CScrollView* pView, CPoint point, LineMode mode, BOOL bLineDir);
    BOOL DeleteTableLine(CPoint point, LineMode mode);
    void NewTableLine(HM::GridModParams* pParams) const;

private:
    struct Axis;
    static const Axis ROWS, COLUMNS; // what a line separates

    struct Extent { // of a row or column, in view pixels
        int begin, end;
    };
    struct LinePiece {
        const Axis* pAxis;
        int nLine;         // 0 for a new one
        int nFirst, nLast; // rows or columns that it runs through
    };
    enum LineResult { LINE_DROPPED, LINE_CANCELLED, LINE_OTHERMODE };
    class LineDrag;
    class SelectionDrag;

    // Both invert, so that drawing again erases.
    static void DrawRubberLine(CDC* pDC, int x1, int y1, int x2, int y2);
    static void DrawRubberLine(CDC* pDC, const RECT& rect);

    bool KeepOffZones(LLEPolyShape& shape) const; // false: the shape can't lie there
    LONG GetTrackedType() const;
    bool MayBeTable() const; // also when its type can't be read
    LLEPolyShape ScaleShape(HM::IP<HM::IShape> shape) const;

    HM::IP<HM::ITableZone> GetTable() const; // empty for other zones
    void LoadTable(const HM::IP<HM::ITableZone>& table);
    void ResetTableZoneData();
    bool DrawCells(CDC* pDC, const HM::IP<HM::ITableZone>& table) const;
    CPoint ToTable(const HM::IP<HM::ITableZone>& table, CPoint point) const; // twips from its corner
    int FindTableLine(CPoint point);                                         // results as for HitTest
    bool FindPiece(LPCSTR operation, CPoint point, LineMode mode, bool bEqualCells, LinePiece& piece);
    bool FindNewPiece(CPoint point, LineMode mode, LinePiece& piece) const;
    bool NewTableLine(CPoint point, BOOL dir, LineMode mode);
    bool CalcMoveLimit(const LinePiece& piece, int& min, int& max) const;
    LineResult TrackLine(CScrollView* pView, CPoint& point, const LinePiece& piece, int min, int max);

    LineStyle m_cellPen, m_tablePen;
    std::vector<Extent> m_pRowPos, m_pColPos;
    HM::GridModParams m_line{}; // what the last work on a line was about
    double m_dZoom = 1;
    CSize m_imgDPI{300, 300};
    int m_nGridSize = 0;
    int m_nGlueDistance = 0;
    CSize m_pageSize;
    HM::IP<HM::IUserZones> m_pPageZones;
    HM::IP<HM::IZone> m_pTrackedZone;
    CRect m_rcZone; // where it lies
    std::vector<int> m_listGlueX, m_listGlueY;
    struct {
        LONG nCellId = -1;
        int nLine = 0;
    } m_lastHit; // what FindTableLine has found
};
