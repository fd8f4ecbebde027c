/*
 * Paints the lines, shading and borders of elements. A line's description is first turned into a
 * pen with whole pixels; upright and level lines are then filled as rectangles, while slanting
 * lines and arcs are drawn as smooth strokes. Borders take one of three ways: an oval is a single
 * arc, an irregular area is painted edge by edge, and a rectangle side by side with its rounded
 * corners. Shading and rectangular borders work out their corners in the same way, so that the
 * ground ends where the arcs run.
 */
#include "toolkit/engine/layout/BorderPainter.h"

#include "platform/gdi/Context.h"
#include "platform/gdi/SmoothLine.h"
#include "toolkit/engine/LLEUtils.h"
#include "toolkit/engine/layout/Rectangles.h"

#include <cmath>
#include <numbers>
#include <vector>

using platform::Point;
using platform::Region;

namespace engine {

namespace {

// A line's measures in pixels.
struct Pen {
    // A visible line is at least 1 pixel wide and a double one at least 3, for two strands and the
    // gap. The thickness of a horizontal line is a height, hence the other scale.
    Pen(const Canvas& canvas, const LLELineDesc& line, bool horizontal = false)
        : isDouble(line.style == LLE_LINE_DOUBLE),
          width(line.style == LLE_LINE_NONE
                    ? 0
                    : std::max(horizontal ? canvas.scale.y(line.width) : canvas.scale.x(line.width),
                               isDouble ? 3 : 1)),
          strand(isDouble ? width / 3 : width), dash(line.style == LLE_LINE_DASHED   ? 4 * width
                                                     : line.style == LLE_LINE_DOTTED ? width
                                                                                     : 0),
          gap(line.style == LLE_LINE_DASHED ? 2 * width : width), colour(canvas.colour(line.colour)) {}

    // The order of these members matters: strand, dash and gap are computed from isDouble and
    // width, which must be set before them.
    const bool isDouble;
    const int width, strand;
    const int dash, gap; // no dash: unbroken
    const COLORREF colour;

    int before() const { return width / 2; } // pixels on either side of the coordinate it is centred on
    // Takes the odd pixel: a width of 5 is 2 before and 3 after.
    int after() const { return width - width / 2; }
};

// From `start` to `end` along the line; each strand of a double line may be shortened, to meet its neighbour.
void paintStraight(const Canvas& canvas, const Pen& pen, bool horizontal, int across, int start, int end,
                   int firstStrandInset = 0, int secondStrandInset = 0) {
    const auto strand = [&](int side, int inset) {
        const int from = start + inset, to = end - inset;
        // An unbroken line is one period as long as the line itself. It is at least 1, so that an
        // empty line neither divides by zero nor keeps the loop from moving on.
        const int period = pen.dash ? pen.dash + pen.gap : std::max(to - from, 1);
        const int clipStart = horizontal ? canvas.clip.left : canvas.clip.top,
                  clipEnd = horizontal ? canvas.clip.right : canvas.clip.bottom;
        // Skips whole periods before the clip, so that long lines cost little and the dashes stay
        // where they are whatever part is painted. With a period of 12 from 0 and a clip that
        // starts at 100, painting begins at 96.
        for (int at = from + std::max(clipStart - from, 0) / period * period; at < std::min(to, clipEnd);
             at += period) {
            const int stop = pen.dash ? std::min(at + pen.dash, to) : to;
            canvas.fill(horizontal ? RECT{at, side, stop, side + pen.strand}
                                   : RECT{side, at, side + pen.strand, stop},
                        pen.colour);
        }
    };
    // A double line of 7 pixels has strands of 2, at -3 to -1 and at 2 to 4 from its coordinate.
    // An unbroken or dashed single line is all one strand and takes no inset.
    if (pen.width > 0)
        strand(across - pen.before(), pen.isDouble ? firstStrandInset : 0);
    if (pen.isDouble)
        strand(across + pen.after() - pen.strand, secondStrandInset);
}

// `at(part, offset)` is the point of a curve at 0 ≤ part ≤ 1, moved sideways by an offset.
template <class At>
void paintCurve(const Canvas& canvas, const Pen& pen, float length, const At& at) {
    constexpr float stepLength = 3;
    const auto piece = [&](float from, float to, float offset) {
        std::vector<Point> corners;
        // At least two steps, and otherwise a corner about every 3 pixels, so that the curve looks
        // round.
        const int steps = 2 + int((to - from) / stepLength);
        for (int step = 0; step <= steps; ++step)
            corners.push_back(at((from + (to - from) * float(step) / float(steps)) / length, offset));
        platform::drawSmoothLine(canvas.context, corners, float(pen.strand), pen.colour);
    };
    // The length is a divisor in `piece`, and corners that aren't rounded come here with a length
    // of 0.
    if (pen.width == 0 || length <= 0)
        return;
    if (pen.isDouble) {
        // The offset leads to the middle of a strand, not to its edge: 2.5 pixels either way for a
        // width of 7 with strands of 2.
        piece(0, length, float(pen.width - pen.strand) / 2);
        piece(0, length, -float(pen.width - pen.strand) / 2);
    } else if (!pen.dash) {
        piece(0, length, 0);
    } else { // round ends add a width to each dash
        // With a width of 2 and a dash of 8, the stroke runs from 2 to 8 and looks 8 long with its
        // ends. For a dotted line dash and width are equal, so the pieces have no length and the
        // ends alone make the dots.
        for (float from = float(pen.width); from < length; from += float(pen.dash + pen.gap))
            piece(from, std::min(from + float(pen.dash - pen.width), length), 0);
    }
}

// Clockwise on the screen, in eighths of a turn from the rightmost point of the ellipse in `box`.
void paintArc(const Canvas& canvas, const Pen& pen, const RECT& box, int firstEighth, int eighths) {
    constexpr float eighth = std::numbers::pi_v<float> / 4;
    // Half a pixel for odd widths and 0 for even ones, as paintStraight puts the odd pixel after
    // the coordinate; without it arcs and straight sides would not meet exactly.
    const float middle = float(pen.after() - pen.before()) / 2;
    const float radiusX = float(widthOf(box)) / 2, radiusY = float(heightOf(box)) / 2;
    // The angle times the mean of the radii is exact for a circle and near enough for an ellipse,
    // as the length sets just the steps and dashes.
    paintCurve(canvas, pen, float(eighths) * eighth * (radiusX + radiusY) / 2, [&](float part, float offset) {
        const float angle = (float(firstEighth) + part * float(eighths)) * eighth;
        return Point{float(box.left) + radiusX + middle + (radiusX + offset) * std::cos(angle),
                     float(box.top) + radiusY + middle + (radiusY + offset) * std::sin(angle)};
    });
}

// The squares in which the corners of a rectangle are rounded.
struct Corners {
    Corners(const Canvas& canvas, const Bordered& element)
        : rect(element.area.bounds()), rounded(element.border.roundedCorners),
          size(std::clamp(canvas.scale.x(element.border.radius), 0,
                          std::min(widthOf(rect), heightOf(rect)) / 2)) {}

    int radius(int corner) const { return rounded & corner ? size : 0; }
    // Lies in the given corner of the rectangle. With the radius as its side it is the piece to be
    // rounded, with twice the radius it is the box of the whole circle.
    RECT square(int corner, int side) const {
        const int left =
            corner & (LLE_CORNER_TOPLEFT | LLE_CORNER_BOTTOMLEFT) ? rect.left : rect.right - side;
        const int top = corner & (LLE_CORNER_TOPLEFT | LLE_CORNER_TOPRIGHT) ? rect.top : rect.bottom - side;
        return {left, top, left + side, top + side};
    }

    const RECT rect;
    const int rounded, size;
};

Region ellipseIn(const RECT& box) {
    const HRGN handle = CreateEllipticRgn(box.left, box.top, box.right, box.bottom);
    // The region has to be taken over before its handle is deleted.
    Region region = *platform::findRegion(handle);
    DeleteObject(handle);
    return region;
}

Region outlineOf(const Canvas& canvas, const Bordered& element) {
    // An oval goes by the bounds alone, whatever the area looks like.
    if (element.oval)
        return ellipseIn(element.area.bounds());
    const Corners corners(canvas, element);
    Region area = element.area;
    for (const int corner :
         {LLE_CORNER_TOPLEFT, LLE_CORNER_TOPRIGHT, LLE_CORNER_BOTTOMLEFT, LLE_CORNER_BOTTOMRIGHT})
        if (const int radius = corners.radius(corner))
            area -= Region(corners.square(corner, radius)) - ellipseIn(corners.square(corner, 2 * radius));
    return area;
}

// Every edge of an irregular shape takes the line of the side that it faces.
void paintEdges(const Canvas& canvas, const Bordered& element) {
    // In the order of the side numbers: left, top, right, bottom.
    constexpr POINT inwards[LLE_SIDE_COUNT] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    for (int side = 0; side < LLE_SIDE_COUNT; ++side) {
        Region inner = element.area;
        // Moving the area one pixel inwards and taking that from the area leaves strips one pixel
        // wide along the edges that face this side. An area from 0 to 100 moved to the right
        // leaves 0 to 1, its left edge.
        inner.move(inwards[side].x, inwards[side].y);
        for (const RECT& edge : (element.area - inner).rectangles()) {
            // For the right and bottom sides the line belongs on the far edge of the strip, which
            // is the true border of the area.
            const POINT first{side == LLE_SIDE_RIGHT ? edge.right : edge.left,
                              side == LLE_SIDE_BOTTOM ? edge.bottom : edge.top};
            paintLine(canvas, first,
                      inwards[side].x ? POINT{first.x, edge.bottom} : POINT{edge.right, first.y},
                      element.border.Line(side));
        }
    }
}

} // namespace

void paintLine(const Canvas& canvas, POINT from, POINT to, const LLELineDesc& line) {
    const bool horizontal = from.y == to.y;
    const Pen pen(canvas, line, horizontal);
    // paintStraight needs its start before its end, while the points may come in either order.
    const RECT span = ordered({from.x, from.y, to.x, to.y});
    if (horizontal)
        return paintStraight(canvas, pen, true, span.top, span.left, span.right);
    if (from.x == to.x)
        return paintStraight(canvas, pen, false, span.left, span.top, span.bottom);
    const float dx = float(to.x - from.x), dy = float(to.y - from.y), length = std::hypot(dx, dy);
    // The offset goes at right angles to the line. The length can't be 0 here, because equal
    // points count as horizontal and have returned above.
    paintCurve(canvas, pen, length, [&](float part, float offset) {
        return Point{float(from.x) + part * dx - offset * dy / length,
                     float(from.y) + part * dy + offset * dx / length};
    });
}

void paintShading(const Canvas& canvas, const Bordered& element) {
    const LLEBorderAttr& border = element.border;
    const bool shaded = border.fill != LLE_COLOUR_NONE || border.pattern.number > LLE_PATTERN_NONE;
    if (!shaded && !border.shadowCorner)
        return;
    const Region area = outlineOf(canvas, element);
    if (border.shadowCorner) {
        // At least one pixel, so that a shadow doesn't vanish when the page is shown small.
        const int dx = std::max(canvas.scale.x(border.shadowDistance), 1),
                  dy = std::max(canvas.scale.y(border.shadowDistance), 1);
        Region shadow = area;
        shadow.move(border.shadowCorner & (LLE_CORNER_TOPLEFT | LLE_CORNER_BOTTOMLEFT) ? -dx : dx,
                    border.shadowCorner & (LLE_CORNER_TOPLEFT | LLE_CORNER_TOPRIGHT) ? -dy : dy);
        // The shadow is kept out of the area itself, or it would show through an element that has
        // no ground of its own.
        const Clipped clipped(canvas.context, shadow - area);
        canvas.fill(shadow.bounds(), canvas.faint(45));
    }
    if (!shaded)
        return;
    const Clipped clipped(canvas.context, area);
    const COLORREF ground = resolved(border.fill, canvas.paper);
    if (border.pattern.number <= LLE_PATTERN_NONE)
        return canvas.fill(area.bounds(), ground);
    POINT origin{0, 0}; // of the page, so that the pattern scrolls with it
    // Brush origins are set in device coordinates, so the page's origin must be converted first.
    LPtoDP(canvas.context, &origin, 1);
    SetBrushOrgEx(canvas.context, origin.x, origin.y, nullptr);
    LLEUtils::FillRect(canvas.context, area.bounds(), ground,
                       {border.pattern.number, canvas.colour(border.pattern.colour)});
}

void paintBorder(const Canvas& canvas, const Bordered& element) {
    const LLEBorderAttr& border = element.border;
    if (border.lines.empty())
        return;
    // The line of side 0 serves for the whole turn of eight eighths.
    if (element.oval)
        return paintArc(canvas, Pen(canvas, border.Line(0)), element.area.bounds(), 0, 8);
    if (element.area != Region(element.area.bounds()))
        return paintEdges(canvas, element);

    // Two sides share a rounded corner, each painting an eighth of the turn with its own line. The
    // left side has eighth 4 at the top left, from the leftmost point upwards, and the top has
    // eighth 5, from there to the topmost point.
    static constexpr struct {
        int side, firstSide, lastSide; // and its neighbours at the left or top, and at the other end
        int firstCorner, lastCorner;
        int firstEighth, lastEighth; // its halves of rounded corners
    } sides[] = {
        {LLE_SIDE_LEFT, LLE_SIDE_TOP, LLE_SIDE_BOTTOM, LLE_CORNER_TOPLEFT, LLE_CORNER_BOTTOMLEFT, 4, 3},
        {LLE_SIDE_RIGHT, LLE_SIDE_TOP, LLE_SIDE_BOTTOM, LLE_CORNER_TOPRIGHT, LLE_CORNER_BOTTOMRIGHT, 7, 0},
        {LLE_SIDE_TOP, LLE_SIDE_LEFT, LLE_SIDE_RIGHT, LLE_CORNER_TOPLEFT, LLE_CORNER_TOPRIGHT, 5, 6},
        {LLE_SIDE_BOTTOM, LLE_SIDE_LEFT, LLE_SIDE_RIGHT, LLE_CORNER_BOTTOMLEFT, LLE_CORNER_BOTTOMRIGHT, 2,
         1}};
    const Corners corners(canvas, element);
    const RECT& r = corners.rect;
    const int edges[LLE_SIDE_COUNT] = {r.left, r.top, r.right, r.bottom};
    for (const auto& own : sides) {
        const bool horizontal = own.side == LLE_SIDE_TOP || own.side == LLE_SIDE_BOTTOM;
        const Pen pen(canvas, border.Line(own.side), horizontal),
            first(canvas, border.Line(own.firstSide), !horizontal),
            last(canvas, border.Line(own.lastSide), !horizontal);
        const int firstRadius = corners.radius(own.firstCorner), lastRadius = corners.radius(own.lastCorner);
        // How far the inner strand stands back so that it ends at the inner strands of its
        // neighbours. With neighbours of 6 pixels and strands of 2 this is 4: the side starts at
        // -3, its inner strand at 1, just where the neighbour's inner strand begins.
        const int inset =
            first.isDouble && last.isDouble && !firstRadius && !lastRadius ? first.width - first.strand : 0;
        // The first strand is the one nearer the left or top, so it is the inner one on the right
        // and bottom sides.
        const bool firstIsInner = own.side == LLE_SIDE_RIGHT || own.side == LLE_SIDE_BOTTOM;
        // At a square corner the side runs on to the outer edge of its neighbour, so that no notch
        // is left; at a rounded one it stops where the arc begins.
        paintStraight(canvas, pen, horizontal, edges[own.side],
                      edges[own.firstSide] + (firstRadius ? firstRadius : -first.before()),
                      edges[own.lastSide] + (lastRadius ? -lastRadius : last.after()),
                      firstIsInner ? inset : 0, firstIsInner ? 0 : inset);
        // Without rounding the square has no size, and paintCurve paints nothing.
        paintArc(canvas, pen, corners.square(own.firstCorner, 2 * firstRadius), own.firstEighth, 1);
        paintArc(canvas, pen, corners.square(own.lastCorner, 2 * lastRadius), own.lastEighth, 1);
    }
}

} // namespace engine
