// Shapes made of rectangles with a rectilinear outline: zones, frames, pictures. A value; copying through
// either type loses nothing. The rectangles are the primary data; Normalize and Update derive nodes and
// bounds from them.
#pragma once

#include "platform/core/Types.h"
#include "platform/gdi/Region.h"

#include <vector>

// Borrowed for one call inside the process.
struct _LS_SHAPE {
    RECT bound;
    LONG count;
    const RECT* rects;
};

struct LLEShapeNode {
    LONG x;
    LONG y;
};

class LLEShape {
public:
    LLEShape() = default;
    LLEShape(const RECT& rectangle); // as it is, also inverted or empty, with four nodes
    LLEShape(const _LS_SHAPE& record);
    LLEShape(const LLEShape&) = default;
    LLEShape& operator=(const LLEShape&) = default;
    LLEShape& operator=(const RECT& rectangle);
    virtual ~LLEShape() = default;

    RECT bound{0, 0, 0, 0};

    _LS_SHAPE GetRecord() const;
    virtual void Clear();
    void Normalize(); // disjoint bands, top to bottom, left to right
    void Update();    // nodes and bound from the rectangles
    // Writable; call Normalize and Update after writing.
    RECT* GetRectArray() { return rectangles.data(); }
    const RECT* GetRectArray() const { return rectangles.data(); }
    int GetRectCount() const { return int(rectangles.size()); }

    BOOL IsShapeEmpty() const;
    BOOL IsIrregular() const; // more than one rectangle
    BOOL PtInShape(POINT point) const;
    BOOL RectInShape(const RECT& rectangle) const;
    BOOL IsIntersect(const RECT& rectangle) const;
    BOOL IsIntersect(const LLEShape& other) const;
    BOOL ShapeInShape(const LLEShape& inner) const;

    // TRUE when area is left.
    BOOL Union(const RECT& rectangle);
    BOOL Union(const LLEShape& other);
    BOOL Subtract(const RECT& rectangle);
    BOOL Subtract(const LLEShape& other);
    void Offset(int dx, int dy);
    POINT GetTopLeft() const { return {bound.left, bound.top}; }
    HRGN GetRegion() const; // the caller deletes it

    static LLEShape ConvertFromTwips(const LLEShape& source, SIZE dpi, int percent);
    void ConvertToTwips(int dpiX, int dpiY, int percent);

protected:
    platform::Region region() const;
    void take(const platform::Region& region);

    std::vector<RECT> rectangles;
    std::vector<LLEShapeNode> nodes; // corners clockwise from the top left; edge i runs from node i to i + 1
};

class LLEPolyShape : public LLEShape {
public:
    using LLEShape::LLEShape;
    LLEPolyShape() = default;
    LLEPolyShape(const LLEShape& shape) : LLEShape(shape) {}
    using LLEShape::operator=;

    void SetShape(const LLEShape& shape) { LLEShape::operator=(shape); }
    int GetNodeCount() const { return int(nodes.size()); }
    const LLEShapeNode* GetNodeArray() const { return nodes.data(); }
    void InflateShape(int dx, int dy);
    void DeflateShape(int dx, int dy);
    // 0 top left, 1 top right, 2 bottom right, 3 bottom left; FALSE when empty.
    BOOL GetCornerPoint(int kind, POINT& point) const;
    // One interval in every band, neighbouring bands touch.
    BOOL IsPizzaBox() const;
    // Keeps the outline rectilinear: of the two edges that meet at the node the horizontal one moves by dy,
    // the vertical one by dx. Steps at most `snap` long beside a moved edge are drawn flat. 0, and no change,
    // when an edge would turn round, the area vanish or the outline cross itself.
    int MoveNode(int node, int dx, int dy, RECT* bounds, int snap);

private:
    void shrink(int dx, int dy);
};
