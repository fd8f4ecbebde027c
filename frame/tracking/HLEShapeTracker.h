// A selected shape on a scrolling view. The tracker draws its outline and the handles to grab it by, says
// what lies under the pointer, and lets the user move the shape, drag a corner or an edge of it, or add a
// rectangle. All points are logical ones of the view's prepared device context, except where "client" is
// said.
//
// A view that shows shapes derives from it and customises the dragging through the virtual functions.
#pragma once

#include "platform/mfc/View.h"
#include "platform/user/System.h"
#include "toolkit/store/LLEShape.h"

// A text view that can show in the image of its page what is being dragged. (-1, -1) is no position.
class CImgViewFollower {
public:
    // Its result is passed as `last` in the next call.
    virtual CPoint FollowPositionInImgView(const CPoint& last, const CPoint& position) { return {-1, -1}; }
    virtual void SetSeletedobjInImgView(CRect object) {}

protected:
    ~CImgViewFollower() = default;
};

class CHLEShapeTracker : public CObject {
public:
    enum { STYLE_NONE, STYLE_PLAIN, STYLE_FRAMED, STYLE_HATCHED, STYLE_CHEQUERED }; // of lines and handles
    static constexpr int HIT_INSIDE = 0;
    static constexpr BYTE ALL_HANDLES = 255;

    // Sizes are pixels.
    struct LineStyle {
        int nStyle = STYLE_PLAIN;
        int nWidth = 1;
        COLORREF clrLine = ::GetSysColor(COLOR_WINDOWTEXT);
        COLORREF clrBack = ::GetSysColor(COLOR_WINDOW);
    };
    struct HandleStyle {
        int nStyle = STYLE_PLAIN;
        int nSize = 3;
        COLORREF clrLine = ::GetSysColor(COLOR_WINDOWTEXT);
        COLORREF clrFill = ::GetSysColor(COLOR_WINDOW);
    };
    struct EdgeHandle { // in the middle of an edge that is long enough
        int x;
        int y;
        int node; // where the edge begins
    };

    CHLEShapeTracker();
    ~CHLEShapeTracker() override;

    LLEPolyShape m_Shape; // call RebuildEdgeHandles after changing it other than by SetShape
    LineStyle m_Border;
    HandleStyle m_Handles;
    // Of a shape with four nodes: bit i for node i, bit 4 + i for the edge after it. Handles whose bit is
    // clear are hollow and can't be grabbed; unless all are active, neither can the outline.
    BYTE m_ActiveHandles = ALL_HANDLES;
    CArray<EdgeHandle> m_EdgeHandles;

    void SetShape(const LLEPolyShape& shape);
    void RebuildEdgeHandles();
    RECT* GetBoundRect(RECT* bounds) const; // all that is drawn

    virtual void Draw(CDC* dc);
    // Draws the outline that follows the pointer, or erases it.
    virtual void DrawTrackerShape(CDC* dc, const LLEPolyShape* shape);

    // Numbers of what can be grabbed: 0 the inside, then the nodes, the edge handles and last the outline.
    int HitTest(POINT point) const; // -1: nothing
    int GetHandleCount() const { return m_Shape.GetNodeCount() + int(m_EdgeHandles.GetSize()); }
    BOOL IsNodeHandle(int handle) const { return handle >= 1 && handle <= m_Shape.GetNodeCount(); }
    BOOL IsEdgeHandle(int handle) const {
        return handle > m_Shape.GetNodeCount() && handle <= GetHandleCount();
    }
    BOOL IsBodyHandle(int handle) const { return handle == HIT_INSIDE || handle == GetHandleCount() + 1; }
    BOOL SetCursor(POINT point) const; // FALSE: nothing there, or no such cursor
    BOOL SetHandleCursor(int handle) const;
    static HCURSOR LoadTrackingCursor(UINT id); // of the language module

    // Modal loops, to be called when the button goes down at the client point (x, y). Mouse and arrow keys
    // drag, the button's release and Enter accept, Escape and a lost capture cancel. TRUE when the shape was
    // replaced; TrackRubberBand: when the user has drawn a rectangle. With `follow` the view is told of
    // each position if it is a CImgViewFollower. FALSE may also mean that the view or this tracker has gone.
    BOOL TrackMove(CScrollView* view, int x, int y, BOOL follow);
    BOOL TrackHandle(CScrollView* view, int handle, int x, int y, BOOL follow);
    BOOL TrackEdge(CScrollView* view, int handle, int x, int y, BOOL follow);
    BOOL TrackRubberBand(CScrollView* view, int x, int y, BOOL alternateCursor);

    // Scrolls towards a client point outside the view, and converts the point to content coordinates. Returns
    // TRUE when the view has scrolled.
    virtual BOOL AdjustWindow(CScrollView* view, POINT* point);
    // May refuse or adjust the proposed shape. `moving`: the shape is moved as a whole.
    virtual BOOL OnChangeShape(LLEPolyShape* shape, BOOL moving) { return TRUE; }
    virtual BOOL SnapPoint(POINT* point) { return FALSE; }

protected:
    class Loop; // frame/tracking/ShapeTrackerLoop.h, for dragging other things than shapes

private:
    class Drag;
    Loop* m_pLoop = nullptr; // that runs

    CPoint NodeAt(int node) const; // wraps around after the last node
    CRect HandleAt(int handle) const;
    BOOL IsActive(int handle) const;
    void DrawOutline(CDC* dc) const;
    void DrawHandles(CDC* dc) const;
    BOOL DragNode(CScrollView* view, int node, BOOL across, BOOL down, int x, int y, BOOL follow);
};
