// Regions do the set algebra. This file handles the outline: tracing it from rectangles, and moving its
// edges.
#include "toolkit/store/LLEShape.h"

#include "platform/gdi/Context.h"

#include <algorithm>

namespace {

bool sameNode(LLEShapeNode one, LLEShapeNode other) { return one.x == other.x && one.y == other.y; }

// Clockwise from the top left, the same order in which traceOutline gives its nodes.
std::vector<LLEShapeNode> cornersOf(const RECT& r) {
    return {{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}};
}

// The plane cut along every edge of the rectangles: each cell is wholly inside or outside.
struct Grid {
    std::vector<LONG> xs, ys;
    std::vector<uint8_t> filled;

    explicit Grid(const std::vector<RECT>& rectangles) {
        for (const RECT& r : rectangles) {
            xs.insert(xs.end(), {r.left, r.right});
            ys.insert(ys.end(), {r.top, r.bottom});
        }
        for (auto* lines : {&xs, &ys}) {
            std::sort(lines->begin(), lines->end());
            lines->erase(std::unique(lines->begin(), lines->end()), lines->end());
        }
        filled.resize(columns() * rows());
        // Each edge is itself a line, so the loops stop at r.right and r.bottom before they run
        // off the vectors.
        for (const RECT& r : rectangles)
            for (size_t y = lineAt(ys, r.top); ys[y] < r.bottom; ++y)
                for (size_t x = lineAt(xs, r.left); xs[x] < r.right; ++x)
                    filled[y * columns() + x] = 1;
    }

    size_t columns() const { return xs.size() - 1; }
    size_t rows() const { return ys.size() - 1; }
    static size_t lineAt(const std::vector<LONG>& lines, LONG value) {
        return size_t(std::lower_bound(lines.begin(), lines.end(), value) - lines.begin());
    }
    // Also asked for cells beyond the border.
    bool inside(int x, int y) const {
        return x >= 0 && y >= 0 && x < int(columns()) && y < int(rows()) &&
               filled[size_t(y) * columns() + size_t(x)];
    }
    // Counts each edge between a filled and an empty cell once, by comparing every cell with its
    // left and upper neighbour. The loops go one past the last cell to meet the right and lower
    // rim.
    int borderEdges() const {
        int count = 0;
        for (int y = 0; y <= int(rows()); ++y)
            for (int x = 0; x <= int(columns()); ++x)
                count += (inside(x, y) != inside(x - 1, y)) + (inside(x, y) != inside(x, y - 1));
        return count;
    }
};

// Walks the outline clockwise from the left end of the topmost edge, the inside on the right hand. Empty when
// there is more than one outline.
std::vector<LLEShapeNode> traceOutline(const Grid& grid) {
    // The top line is the top of some rectangle, so its row has a filled cell and the search ends.
    int startX = 0;
    while (!grid.inside(startX, 0))
        ++startX;

    static const int stepX[] = {1, 0, -1, 0}, stepY[] = {0, 1, 0, -1}; // east, south, west, north
    // The cells ahead of a grid point, by direction, on the left and on the right hand.
    static const int leftX[] = {0, 0, -1, -1}, leftY[] = {-1, 0, 0, -1};
    // Cell x, y lies south-east of grid point x, y. Heading east, the cell on the right hand is
    // therefore the one at the point, and on the left hand the one above it.
    static const int rightX[] = {0, -1, -1, 0}, rightY[] = {0, 0, -1, -1};

    std::vector<LLEShapeNode> nodes;
    int x = startX, y = 0, direction = 0, edges = 0;
    do {
        // Reached at the start and after each turn only, so a straight run over several cells adds
        // no nodes.
        nodes.push_back({grid.xs[size_t(x)], grid.ys[size_t(y)]});
        for (;;) {
            x += stepX[direction];
            y += stepY[direction];
            ++edges;
            const bool left = grid.inside(x + leftX[direction], y + leftY[direction]);
            const bool right = grid.inside(x + rightX[direction], y + rightY[direction]);
            // Filled on both hands is an inner corner and turns left. Empty on the right turns
            // right, even if the cell on the left is filled.
            if (right && !left)
                continue; // straight on
            // Cells that touch by a corner only are not joined.
            direction = right ? (direction + 3) % 4 : (direction + 1) % 4;
            break;
        }
    } while (x != startX || y != 0 || direction != 0);
    // A hole or a second part has border edges that this walk never met. For the two rectangles in
    // the Grid example the walk takes 8 edges, as many as are counted, and gives 6 nodes.
    if (edges != grid.borderEdges())
        nodes.clear();
    return nodes;
}

// Every second crossing of a band leaves the polygon.
std::vector<RECT> rectanglesInside(const std::vector<LLEShapeNode>& nodes) {
    // Bands run between neighbouring node heights, so an upright edge spans a band wholly or not
    // at all. For the nodes 0,0 10,0 10,10 20,10 20,20 0,20 the upper band is crossed at 0 and 10,
    // the lower at 0 and 20.
    std::vector<LONG> ys;
    for (const auto& node : nodes)
        ys.push_back(node.y);
    std::sort(ys.begin(), ys.end());
    ys.erase(std::unique(ys.begin(), ys.end()), ys.end());

    std::vector<RECT> result;
    for (size_t band = 0; band + 1 < ys.size(); ++band) {
        std::vector<LONG> crossings;
        for (size_t i = 0; i < nodes.size(); ++i) {
            const auto &from = nodes[i], &to = nodes[(i + 1) % nodes.size()];
            if (from.x == to.x && std::min(from.y, to.y) <= ys[band] &&
                std::max(from.y, to.y) >= ys[band + 1])
                crossings.push_back(from.x);
        }
        std::sort(crossings.begin(), crossings.end());
        for (size_t i = 0; i + 1 < crossings.size(); i += 2)
            result.push_back({crossings[i], ys[band], crossings[i + 1], ys[band + 1]});
    }
    return result;
}

// Without edges of no length and nodes in the middle of a line.
std::vector<LLEShapeNode> simplified(std::vector<LLEShapeNode> nodes) {
    for (size_t i = 0; i < nodes.size() && nodes.size() > 2;) {
        const auto &before = nodes[(i + nodes.size() - 1) % nodes.size()],
                   &after = nodes[(i + 1) % nodes.size()];
        const bool straight = (before.x == nodes[i].x && nodes[i].x == after.x) ||
                              (before.y == nodes[i].y && nodes[i].y == after.y);
        if (straight || sameNode(nodes[i], after)) {
            nodes.erase(nodes.begin() + ptrdiff_t(i));
            // Goes back one node, which has a new neighbour and may now be in the middle of a line
            // itself.
            i = i ? i - 1 : 0;
        } else {
            ++i;
        }
    }
    return nodes;
}

bool sameOutline(const std::vector<LLEShapeNode>& one, const std::vector<LLEShapeNode>& other) {
    // Both lists must run the same way round but may start at different nodes: traceOutline starts
    // at the top, while a moved outline keeps its old first node.
    if (one.size() != other.size() || one.empty())
        return false;
    for (size_t shift = 0; shift < one.size(); ++shift) {
        size_t i = 0;
        while (i < one.size() && sameNode(one[i], other[(i + shift) % one.size()]))
            ++i;
        if (i == one.size())
            return true;
    }
    return false;
}

// An outline whose edges are being moved: edge i runs from node i to the next.
struct MovingOutline {
    std::vector<LLEShapeNode> nodes;

    size_t next(size_t i) const { return (i + 1) % nodes.size(); }
    size_t before(size_t i) const { return (i + nodes.size() - 1) % nodes.size(); }
    bool horizontal(size_t edge) const { return nodes[edge].y == nodes[next(edge)].y; }
    LONG length(size_t edge) const {
        const auto &from = nodes[edge], &to = nodes[next(edge)];
        return (to.x - from.x) + (to.y - from.y); // signed: one of the two is 0
    }
    // The direction is passed in, because an upright edge that has shrunk to no length would be
    // taken for horizontal.
    void shift(size_t edge, bool isHorizontal, LONG distance) {
        for (size_t node : {edge, next(edge)})
            (isHorizontal ? nodes[node].y : nodes[node].x) += distance;
    }
    // A short step beside a moved edge is drawn flat: the edge goes on to the line where the step ends.
    void flattenSteps(size_t edge, bool isHorizontal, int snap) {
        // The neighbours stand across the edge, so their lengths are the distances to the next
        // lines. If the one before goes from 10 to 12 and the next from 12 to 40, the nearest is
        // -2, and a snap of 2 or more puts the edge back on 10.
        const LONG one = length(before(edge)), other = length(next(edge));
        const LONG towardsBefore = -one, towardsNext = other;
        const LONG nearest = std::abs(one) <= std::abs(other) ? towardsBefore : towardsNext;
        if (std::abs(nearest) <= snap)
            shift(edge, isHorizontal, nearest);
    }
};

int sign(LONG value) { return (value > 0) - (value < 0); }

// At 96 dpi and 50 per cent, 1440 twips become 96 and then 48 pixels, rounded at both steps.
// toTwips turns 48 back into 1440 in one step.
LONG fromTwips(LONG value, LONG dpi, int percent) { return MulDiv(MulDiv(value, dpi, 1440), percent, 100); }
LONG toTwips(LONG value, int dpi, int percent) { return MulDiv(value, 144000, percent * dpi); }

} // namespace

LLEShape::LLEShape(const RECT& rectangle) { *this = rectangle; }

LLEShape::LLEShape(const _LS_SHAPE& record) : rectangles(record.rects, record.rects + record.count) {
    Normalize();
    Update();
}

// Keeps the rectangle as given, even empty or with swapped sides; region() sorts that out when the
// area is asked for.
LLEShape& LLEShape::operator=(const RECT& rectangle) {
    rectangles = {rectangle};
    nodes = cornersOf(rectangle);
    bound = rectangle;
    return *this;
}

// The record points into this shape's own rectangles, so it is good only until the shape changes
// or goes.
_LS_SHAPE LLEShape::GetRecord() const { return {bound, GetRectCount(), rectangles.data()}; }

void LLEShape::Clear() {
    rectangles.clear();
    nodes.clear();
    bound = {0, 0, 0, 0};
}

platform::Region LLEShape::region() const {
    platform::Region all;
    for (RECT r : rectangles) {
        if (r.left > r.right)
            std::swap(r.left, r.right);
        if (r.top > r.bottom)
            std::swap(r.top, r.bottom);
        if (r.left < r.right && r.top < r.bottom)
            all |= platform::Region(r);
    }
    return all;
}

void LLEShape::take(const platform::Region& region) {
    rectangles = region.rectangles();
    Update();
}

void LLEShape::Normalize() { rectangles = region().rectangles(); }

// Derives bound and nodes from the rectangles, so it must run after a change that doesn't adjust
// them too. A single rectangle, a shape with a hole and one in several parts all get the four
// corners of the bound.
void LLEShape::Update() {
    bound = {0, 0, 0, 0};
    nodes.clear();
    const platform::Region all = region();
    const auto bands = all.rectangles();
    if (bands.empty())
        return;
    bound = all.bounds();
    if (bands.size() > 1)
        nodes = traceOutline(Grid(bands));
    if (nodes.empty())
        nodes = cornersOf(bound);
}

BOOL LLEShape::IsShapeEmpty() const { return region().empty(); }
BOOL LLEShape::IsIrregular() const { return rectangles.size() > 1; }
BOOL LLEShape::PtInShape(POINT point) const { return region().contains(point); }
BOOL LLEShape::RectInShape(const RECT& rectangle) const {
    // An empty rectangle would leave nothing after the subtraction either, so it is ruled out
    // first.
    return !IsRectEmpty(&rectangle) && (platform::Region(rectangle) - region()).empty();
}
BOOL LLEShape::IsIntersect(const RECT& rectangle) const { return IsIntersect(LLEShape(rectangle)); }
BOOL LLEShape::IsIntersect(const LLEShape& other) const { return !(region() & other.region()).empty(); }
BOOL LLEShape::ShapeInShape(const LLEShape& inner) const {
    return !inner.IsShapeEmpty() && (inner.region() - region()).empty();
}

BOOL LLEShape::Union(const RECT& rectangle) { return Union(LLEShape(rectangle)); }
BOOL LLEShape::Union(const LLEShape& other) {
    // Both regions are built before anything is stored, so other may be this same shape.
    take(region() | other.region());
    return !rectangles.empty();
}
BOOL LLEShape::Subtract(const RECT& rectangle) { return Subtract(LLEShape(rectangle)); }
BOOL LLEShape::Subtract(const LLEShape& other) {
    take(region() - other.region());
    return !rectangles.empty();
}

void LLEShape::Offset(int dx, int dy) {
    for (RECT& r : rectangles)
        OffsetRect(&r, dx, dy);
    Normalize();
    Update();
}

HRGN LLEShape::GetRegion() const {
    const HRGN handle = CreateRectRgn(0, 0, 0, 0);
    *platform::findRegion(handle) = region();
    return handle;
}

LLEShape LLEShape::ConvertFromTwips(const LLEShape& source, SIZE dpi, int percent) {
    LLEShape result = source;
    for (RECT& r : result.rectangles)
        r = {fromTwips(r.left, dpi.cx, percent), fromTwips(r.top, dpi.cy, percent),
             fromTwips(r.right, dpi.cx, percent), fromTwips(r.bottom, dpi.cy, percent)};
    // Scaling down can leave rectangles without area, which Normalize drops. Neighbours share
    // their edge values and round alike, so no gap opens between them.
    result.Normalize();
    result.Update();
    return result;
}

void LLEShape::ConvertToTwips(int dpiX, int dpiY, int percent) {
    const auto convert = [&](RECT& r) {
        r = {toTwips(r.left, dpiX, percent), toTwips(r.top, dpiY, percent), toTwips(r.right, dpiX, percent),
             toTwips(r.bottom, dpiY, percent)};
    };
    std::for_each(rectangles.begin(), rectangles.end(), convert);
    // Bound and nodes are converted rather than derived again. Equal coordinates give equal
    // results, so the nodes stay on the edges of the rectangles.
    convert(bound);
    for (auto& node : nodes)
        node = {toTwips(node.x, dpiX, percent), toTwips(node.y, dpiY, percent)};
}

void LLEPolyShape::InflateShape(int dx, int dy) {
    platform::Region grown;
    // The grown pieces overlap, which the union absorbs. With dx 5, a gap 8 wide closes.
    for (RECT r : region().rectangles()) {
        InflateRect(&r, std::max(0, dx), std::max(0, dy));
        grown |= platform::Region(r);
    }
    take(grown);
    if (dx < 0 || dy < 0)
        shrink(std::max(0, -dx), std::max(0, -dy));
}

void LLEPolyShape::DeflateShape(int dx, int dy) { InflateShape(-dx, -dy); }

// What is outside grows into the shape.
void LLEPolyShape::shrink(int dx, int dy) {
    if (IsShapeEmpty())
        return;
    RECT around = bound;
    // Shrinking each band alone would open seams between them, so the surroundings grow instead. A
    // shape from 0 to 100 with dx 5 has surroundings from -6 to 106; the strip from -6 to 0 grows
    // to 5, the other back to 95, and 5 to 95 remains. A shape 10 wide vanishes.
    InflateRect(&around, dx + 1, dy + 1);
    platform::Region left = region();
    for (RECT r : (platform::Region(around) - region()).rectangles()) {
        InflateRect(&r, dx, dy);
        left -= platform::Region(r);
    }
    take(left);
}

BOOL LLEPolyShape::GetCornerPoint(int kind, POINT& point) const {
    const auto bands = region().rectangles();
    if (bands.empty())
        return FALSE;
    // Relies on rectangles ordered from top to bottom, then from left to right. The top right
    // corner belongs to the last one of the top band, the bottom left to the first of the lowest.
    const RECT& first = bands.front();
    const RECT& last = bands.back();
    const auto endOfTop =
        std::find_if(bands.begin(), bands.end(), [&](const RECT& r) { return r.top != first.top; });
    const auto beginOfLowest =
        std::find_if(bands.begin(), bands.end(), [&](const RECT& r) { return r.top == last.top; });
    // Corners count clockwise from the top left; another kind leaves point untouched.
    switch (kind) {
    case 0:
        point = {first.left, first.top};
        return TRUE;
    case 1:
        point = {std::prev(endOfTop)->right, first.top};
        return TRUE;
    case 2:
        point = {last.right, last.bottom};
        return TRUE;
    case 3:
        point = {beginOfLowest->left, last.bottom};
        return TRUE;
    }
    return FALSE;
}

BOOL LLEPolyShape::IsPizzaBox() const {
    const auto bands = region().rectangles();
    // Two rectangles in one band share their top and fail the first test. One from 0 to 10 above
    // one from 10 to 20 meets it in a point only and fails too.
    for (size_t i = 1; i < bands.size(); ++i) {
        const RECT &above = bands[i - 1], &below = bands[i];
        if (below.top != above.bottom || below.left >= above.right || above.left >= below.right)
            return FALSE;
    }
    return !bands.empty();
}

// Returns 1 when the node was moved, or 0 with shape and bounds left as they were.
int LLEPolyShape::MoveNode(int node, int dx, int dy, RECT* bounds, int snap) {
    if (node < 0 || node >= GetNodeCount())
        return 0;
    const MovingOutline old{nodes};
    MovingOutline moved = old;
    // Both edges that meet in the node move, each across its own direction. Moving node 2 of
    // 0,0,100,50 by 10 and 5 lowers the bottom edge by 5 and shifts the right one by 10, which
    // gives 0,0,110,55.
    for (size_t edge : {size_t(node), old.before(size_t(node))}) {
        const bool horizontal = old.horizontal(edge);
        const int distance = horizontal ? dy : dx;
        if (distance == 0)
            continue;
        moved.shift(edge, horizontal, distance);
        // A rectangle has no steps: the neighbours of its edges are whole sides, and snapping
        // along one would flatten it.
        if (nodes.size() > 4)
            moved.flattenSteps(edge, horizontal, snap);
    }
    // An edge that has shrunk to nothing passes here, and simplified drops it below.
    for (size_t edge = 0; edge < nodes.size(); ++edge)
        if (sign(moved.length(edge)) == -sign(old.length(edge)))
            return 0; // turned round
    LLEPolyShape result;
    result.rectangles = rectanglesInside(moved.nodes);
    result.Normalize();
    result.Update();
    // An outline that crosses itself encloses another area than its nodes describe.
    if (result.IsShapeEmpty() || !sameOutline(simplified(moved.nodes), result.nodes))
        return 0;
    *this = result;
    if (bounds)
        *bounds = bound;
    return 1;
}
