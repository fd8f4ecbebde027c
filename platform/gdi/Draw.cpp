/*
 * Draws lines, polygons, rectangles, region fills and focus frames on device contexts, and creates
 * the pens and brushes for them. A drawing call looks up its context, turns logical coordinates
 * into device ones, and works on the pixels through the Painter that paint() hands to a lambda.
 * Outlines go through Stroke, which takes its pixels from trace(); areas become a Region and go
 * through fillWith(), while polygon interiors are filled row by row. Pen, brush, mix mode, fill
 * mode and current position live in the context's state, so earlier calls on the same context
 * decide how later ones draw.
 */
#include "platform/gdi/Draw.h"

#include "platform/core/Handle.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Painter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <span>
#include <utility>

using namespace platform;

namespace {

// Rounds down for negative values too, where plain division would round towards zero: floorOf(-1,
// 4) is -1, not 0. The divisor must be positive.
int64_t floorOf(int64_t value, int64_t divisor) {
    return value >= 0 ? value / divisor : -((-value + divisor - 1) / divisor);
}

// Runs of pixels that are on and off by turns, as the system's one-pixel pens have them.
std::span<const int> gapsOf(UINT penStyle) {
    // Even places in each list are on, odd ones off; inGap() relies on this and on every list
    // having an even length.
    static constexpr int dash[] = {18, 6}, dot[] = {3, 3}, dashDot[] = {9, 6, 3, 6},
                         dashDotDot[] = {9, 3, 3, 3, 3, 3};
    switch (penStyle) {
    case PS_DASH:
        return dash;
    case PS_DOT:
        return dot;
    case PS_DASHDOT:
        return dashDot;
    case PS_DASHDOTDOT:
        return dashDotDot;
    // An empty list means an unbroken line. Callers must test for it before inGap(), which would
    // otherwise divide by zero.
    default:
        return {};
    }
}

// Reduces the step to one period and walks the runs until it falls inside one. With {18, 6}, step
// 20 leaves 2 after the first run, so it lies in run 1, a gap; step 24 wraps to 0 and is on again.
bool inGap(std::span<const int> runs, int64_t step) {
    int length = 0;
    for (int run : runs)
        length += run;
    int rest = int(step % length);
    size_t run = 0;
    while (rest >= runs[run])
        rest -= runs[run++];
    return run % 2 == 1;
}

// Calls `visit(span, step)` for the runs of pixels of a line without its last point, as far as they may lie
// within `bounds`. Halves go to the smaller coordinate whatever the direction, so a line drawn backwards has
// the same pixels.
template <class Visit>
void trace(POINT from, POINT to, const RECT& bounds, const Visit& visit) {
    // Widened to 64 bits before subtracting, as the distance between two int coordinates can
    // exceed an int.
    const int64_t dx = int64_t(to.x) - from.x, dy = int64_t(to.y) - from.y;
    // The line advances one pixel per step along its longer axis, so each step has exactly one
    // pixel and no holes appear.
    const bool flat = std::abs(dx) >= std::abs(dy);
    const int64_t steps = std::max(std::abs(dx), std::abs(dy));
    const int direction = (flat ? dx : dy) < 0 ? -1 : 1;
    const int start = flat ? from.x : from.y;
    const int low = flat ? bounds.left : bounds.top, high = (flat ? bounds.right : bounds.bottom) - 1;
    // Only the longer axis is clipped, by skipping steps instead of moving the end points, so the
    // slope and the step numbers stay those of the whole line. The other coordinate may still lie
    // outside the bounds, and the visitor has to cope with that.
    const int64_t first = std::max<int64_t>(0, direction > 0 ? int64_t(low) - start : int64_t(start) - high);
    // For a line of no length, steps is 0 and last is -1, so the loop never runs and across()
    // never divides by zero.
    const int64_t last = std::min(steps - 1, direction > 0 ? int64_t(high) - start : int64_t(start) - low);
    const auto across = [&](int64_t step) {
        // Adding steps - 1 instead of steps before dividing by 2 * steps sends exact halves down.
        // From (0,0) to (4,2), step 1 gives floor(7 / 8) = 0 and step 2 gives floor(11 / 8) = 1,
        // so the pixels are (0,0), (1,0), (2,1) and (3,1).
        return int((flat ? from.y : from.x) + floorOf(2 * (flat ? dy : dx) * step + steps - 1, 2 * steps));
    };
    for (int64_t step = first; step <= last;) {
        const int along = int(start + direction * step), side = across(step);
        if (!flat) {
            visit(Span{side, along, 1}, step++);
            continue;
        }
        const int64_t begin = step;
        // Collects the neighbouring pixels that share a row, so that a flat line is handed over in
        // runs instead of single pixels.
        while (++step <= last && across(step) == side) {
        }
        const int count = int(step - begin);
        // A span starts at its left end. Going leftwards that is the pixel reached last, so the
        // step passed along is always the one belonging to the span's first pixel.
        visit(Span{direction > 0 ? along : along - count + 1, side, count}, direction > 0 ? begin : step - 1);
    }
}

// One figure's outline on one surface.
class Stroke {
public:
    // Keeps references to the painter and to the state's pen, so it must not outlive either. Use a
    // new object for each figure, as the dash position is carried in it.
    Stroke(Painter& painter, const DrawState& state)
        : painter(painter), pen(*state.pen), combination(Combination::ofPen(state.rop2)),
          colour(painter.surface.encode(pen.colour)),
          gapColour(painter.surface.encode(state.backgroundColour)),
          gapsShow(state.backgroundMode == OPAQUE) {}

    // Through all points; the last one is left out unless it is the first.
    void lines(const POINT* points, int count) {
        if (pen.style == PS_NULL)
            return;
        if (pen.width > 1)
            return wideLines(points, count);
        // Each segment omits its last point and the next one starts there, so a joint is mixed
        // only once. With an inverting mix a second pass would undo the first.
        for (int i = 1; i < count; ++i)
            line(points[i - 1], points[i]);
    }

private:
    void line(POINT from, POINT to) {
        const std::span<const int> gaps = gapsOf(pen.style);
        // Steps count along the line but pixels are stored from left to right, so on a leftward
        // line the step falls as the pixel index rises. Steep lines have spans of one pixel, where
        // this makes no difference.
        const int towards = to.x < from.x ? -1 : 1;
        trace(from, to, painter.bounds(), [&](Span span, int64_t step) {
            painter.store(span, [&](uint32_t* pixels, int skip, int count) {
                for (int i = 0; i < count; ++i) {
                    // skip is added because the pixels handed over may begin further right than
                    // the span does; the dash pattern then stays in place when the left part is
                    // cut off.
                    const bool gap = !gaps.empty() && inGap(gaps, done + step + towards * (skip + i));
                    if (!gap || gapsShow)
                        pixels[i] = combination(gap ? gapColour : colour, 0, pixels[i]);
                }
            });
        });
        // Counts the whole segment, even the part outside the bounds, so clipping does not shift
        // the dashes of the next segment.
        done += std::max(std::abs(int64_t(to.x) - from.x), std::abs(int64_t(to.y) - from.y));
    }

    // All segments are joined before anything is stored, so that the mix touches each pixel once.
    void wideLines(const POINT* points, int count) {
        Region outline;
        // Only geometric pens keep their dashes when wide; a wide pen made by CreatePen is drawn
        // unbroken whatever its style.
        for (int i = 1; i < count; ++i)
            outline |= pen.geometric && !gapsOf(pen.style).empty() ? wideDashes(points[i - 1], points[i])
                                                                   : wideLine(points[i - 1], points[i]);
        fill(painter, outline, Ink(painter.surface, pen.colour), combination);
    }

    // With their round ends, dashes are three widths long and dots one; the gaps are one width.
    Region wideDashes(POINT from, POINT to) {
        const double dx = double(to.x) - from.x, dy = double(to.y) - from.y, length = std::hypot(dx, dy);
        // These are distances between disc centres; the round ends add half a width on each side.
        // At width 4 a dash runs 8 between centres and covers 12, and the period of 16 leaves a
        // gap of 4.
        const double dash = pen.style == PS_DOT ? 0 : 2.0 * pen.width, period = dash + 2.0 * pen.width;
        const auto at = [&](double distance) {
            // Clamping cuts dashes at both ends of the segment, and the length test avoids
            // dividing by zero when both points are equal.
            const double part = length > 0 ? std::clamp(distance / length, 0.0, 1.0) : 0;
            return POINT{from.x + LONG(std::lround(dx * part)), from.y + LONG(std::lround(dy * part))};
        };
        Region result;
        // Starts at or before the segment, where the pattern stood after the previous one. With 20
        // travelled and a period of 16 the first dash starts at -4.
        for (double start = -std::fmod(travelled, period); start < length; start += period)
            if (start + dash >= 0)
                result |= wideLine(at(start), at(start + dash));
        travelled += length;
        return result;
    }

    // A disc moved along the line covers one run of pixels a row.
    Region wideLine(POINT from, POINT to) const {
        RECT bounds = painter.bounds();
        // Widened by the pen so that positions just outside the surface, whose disc still reaches
        // into it, are traced too.
        InflateRect(&bounds, pen.width, pen.width);
        // before + after + 1 equals the width; with an even width the extra pixel goes to the left
        // and top.
        const int before = pen.width / 2, after = (pen.width - 1) / 2;
        // Left end and exclusive right end of each row. The reversed start values mark a row as
        // untouched, since first < second then fails.
        std::vector<std::pair<int, int>> rows(size_t(bounds.bottom - bounds.top), {INT32_MAX, INT32_MIN});
        const auto stamp = [&](Span span) {
            for (int dy = -before; dy <= after; ++dy) {
                const int y = span.y + dy;
                if (y < bounds.top || y >= bounds.bottom)
                    continue;
                const double centre = dy + (before - after) / 2.0, radius = pen.width / 2.0;
                // How many pixels the disc's rounding takes off each end of this row. At width 5
                // the outermost rows give int(2.5 - 1.5) = 1 and the others 0, so the rows are 3,
                // 5, 5, 5 and 3 pixels long.
                const int cut = int(radius - std::sqrt(std::max(0.0, radius * radius - centre * centre)));
                auto& row = rows[size_t(y - bounds.top)];
                row.first = std::min(row.first, span.x - before + cut);
                row.second = std::max(row.second, span.x + span.count + after - cut);
            }
        };
        trace(from, to, bounds, [&](Span span, int64_t) { stamp(span); });
        // trace() leaves out the end point, so its disc is added here. This is also what makes a
        // line of no length appear as a single disc.
        stamp({to.x, to.y, 1});
        Region result;
        for (size_t i = 0; i < rows.size(); ++i)
            if (rows[i].first < rows[i].second)
                result |=
                    Region(RECT{rows[i].first, bounds.top + int(i), rows[i].second, bounds.top + int(i) + 1});
        return result;
    }

    Painter& painter;
    const Pen& pen;
    const Combination combination;
    const uint32_t colour, gapColour;
    const bool gapsShow;
    int64_t done = 0;     // steps drawn so far: gaps run on from line to line
    double travelled = 0; // the same for a geometric pen, as a length
};

// Row by row. ALTERNATE: inside is what lies behind an odd number of edges. WINDING: behind a different
// number of rising and falling edges.
void fillPolygon(Painter& painter, const std::vector<POINT>& points, int mode, const Ink& ink,
                 const Combination& combination) {
    const RECT bounds = painter.bounds();
    // Needs at least one point; drawLines() guarantees two.
    const auto [top, bottom] = std::minmax_element(points.begin(), points.end(),
                                                   [](POINT one, POINT other) { return one.y < other.y; });
    std::vector<std::pair<int, int>> crossings; // x and direction
    for (int y = std::max(top->y, bounds.top); y < std::min(bottom->y, bounds.bottom); ++y) {
        crossings.clear();
        for (size_t i = 0; i < points.size(); ++i) {
            POINT from = points[i], to = points[(i + 1) % points.size()];
            const int direction = from.y > to.y ? -1 : 1;
            if (direction < 0)
                std::swap(from, to);
            // The upper end counts and the lower one does not, so a corner shared by two edges is
            // not counted twice on its row, and horizontal edges never count. Negating a floor of
            // the negated offset rounds up: from (0,0) to (3,2), row 1 crosses at 1.5 and gives 2.
            // As each run excludes its right end, polygons sharing an edge neither overlap nor
            // leave a gap.
            if (from.y <= y && y < to.y) // the first pixel not left of the edge
                crossings.emplace_back(
                    int(from.x - floorOf((int64_t(from.x) - to.x) * (y - from.y), to.y - from.y)), direction);
        }
        std::sort(crossings.begin(), crossings.end());
        int turns = 0;
        for (size_t i = 0; i + 1 < crossings.size(); ++i) {
            turns += crossings[i].second;
            // For two nested squares running the same way, a row through both has four crossings:
            // ALTERNATE fills the first and third stretch, WINDING all three.
            if (mode == WINDING ? turns != 0 : i % 2 == 0)
                fill(painter, RECT{crossings[i].first, y, crossings[i + 1].first, y + 1}, ink, combination);
        }
    }
}

// Draws an area of a context with a brush; nothing with a hollow one.
bool fillWith(const Context& context, const Region& area, const std::shared_ptr<Brush>& brush,
              const Combination& combination) {
    // An unknown brush is a failure, whereas a hollow one succeeds without drawing.
    if (!brush)
        return false;
    if (brush->style != BS_NULL)
        paint(context, [&](Painter& painter) {
            fill(painter, area, Ink(painter.surface, context.state, *brush), combination);
        });
    return true;
}

BOOL fillRegion(HDC handle, HRGN handleOfRegion, const std::shared_ptr<Brush>& brush,
                const Combination& combination) {
    const auto context = findContext(handle);
    const Region* region = findRegion(handleOfRegion);
    if (!context || !region)
        return FALSE;
    // A copy is moved to where the logical origin falls on the device, so the caller's region
    // keeps its own coordinates.
    Region area = *region;
    const POINT origin = context->toDevice(POINT{0, 0});
    area.move(origin.x, origin.y);
    return fillWith(*context, area, brush, combination);
}

BOOL drawLines(HDC handle, const POINT* points, int count, bool closed) {
    const auto context = findContext(handle);
    if (!context || count < 2)
        return FALSE;
    std::vector<POINT> device;
    for (int i = 0; i < count; ++i)
        device.push_back(context->toDevice(points[i]));
    paint(*context, [&](Painter& painter) {
        // The interior comes first so that the outline lies on top of it. Both use the context's
        // mix mode.
        if (closed && context->state.brush->style != BS_NULL)
            fillPolygon(painter, device, context->state.fillMode,
                        Ink(painter.surface, context->state, *context->state.brush),
                        Combination::ofPen(context->state.rop2));
        // Repeating the first point makes the stroke return to its start. It is taken off again
        // afterwards, so the lambda leaves the points as it found them.
        if (closed)
            device.push_back(device.front());
        Stroke(painter, context->state).lines(device.data(), int(device.size()));
        if (closed)
            device.pop_back();
    });
    return TRUE;
}

} // namespace

// The numbers 1 to 31 are not object handles but system colour indices plus one, so 6 stands for
// systemBrush(5).
std::shared_ptr<Brush> platform::findBrush(HBRUSH handle) {
    const uint32_t number = handleNumber(handle);
    return findObjectOf<Brush>(number >= 1 && number <= 31 ? systemBrush(int(number) - 1) : handle);
}

// The 31 brushes are created together on the first call and shared from then on. Each stores its
// colour's index, not a colour value; an index out of range gives null.
HBRUSH platform::systemBrush(int colour) {
    static const auto brushes = [] {
        std::array<HBRUSH, 31> all;
        for (int i = 0; i < int(all.size()); ++i) {
            auto brush = std::make_shared<Brush>();
            brush->systemColour = i;
            brush->stock = true;
            all[size_t(i)] = static_cast<HBRUSH>(addObject(std::move(brush)));
        }
        return all;
    }();
    return colour >= 0 && colour < int(brushes.size()) ? brushes[size_t(colour)] : nullptr;
}

HPEN CreatePen(int style, int width, COLORREF colour) {
    auto pen = std::make_shared<Pen>();
    pen->style = UINT(style);
    // A width of 0 becomes 1 and a negative one loses its sign, so the drawing code can count on
    // at least one pixel.
    pen->width = std::max(1, std::abs(width));
    pen->colour = colour;
    return static_cast<HPEN>(addObject(std::move(pen)));
}

HPEN ExtCreatePen(DWORD style, DWORD width, const LOGBRUSH* brush, DWORD dashCount, const DWORD*) {
    const bool geometric = style & PS_GEOMETRIC;
    // Refuses what the stroke code cannot draw: brushes that are not solid, custom dash lists, and
    // cosmetic pens of a width other than 1.
    if (!brush || brush->lbStyle != BS_SOLID || dashCount != 0 || (!geometric && width != 1))
        return nullptr;
    const HPEN pen = CreatePen(int(style & PS_STYLE_MASK), int(width), brush->lbColor);
    findObjectOf<Pen>(pen)->geometric = geometric;
    return pen;
}

HBRUSH CreateSolidBrush(COLORREF colour) {
    auto brush = std::make_shared<Brush>();
    brush->colour = colour;
    return static_cast<HBRUSH>(addObject(std::move(brush)));
}

HBRUSH CreatePatternBrush(HBITMAP pattern) {
    const auto surface = surfaceOf(pattern);
    if (!surface)
        return nullptr;
    auto brush = std::make_shared<Brush>();
    brush->style = BS_PATTERN;
    brush->pattern = converted(*surface, surface->format); // the bitmap may change or go
    brush->pattern->usesContextColours = surface->usesContextColours;
    return static_cast<HBRUSH>(addObject(std::move(brush)));
}

int FillRect(HDC handle, const RECT* rectangle, HBRUSH brush) {
    const auto context = findContext(handle);
    return context &&
           fillWith(*context, Region(context->toDevice(*rectangle)), findBrush(brush), Combination(PATCOPY));
}

// The one-pixel ring just inside the rectangle: the rectangle minus itself shrunk by one on every
// side.
static Region outlineOf(const RECT& outer) {
    RECT inner = outer;
    InflateRect(&inner, -1, -1);
    return Region(outer) - Region(inner);
}

int FrameRect(HDC handle, const RECT* rectangle, HBRUSH brush) {
    const auto context = findContext(handle);
    if (!context)
        return FALSE;
    return fillWith(*context, outlineOf(context->toDevice(*rectangle)), findBrush(brush),
                    Combination(PATCOPY));
}

BOOL PatBlt(HDC handle, int x, int y, int width, int height, DWORD operation) {
    const auto context = findContext(handle);
    const Combination combination(operation);
    // Operations that need a source bitmap are refused, since there is none here.
    return context && !combination.usesSource() &&
           fillWith(*context, Region(context->toDevice(rectangleAt(x, y, width, height))),
                    context->state.brush, combination);
}

BOOL FillRgn(HDC context, HRGN region, HBRUSH brush) {
    return fillRegion(context, region, findBrush(brush), Combination(PATCOPY));
}

BOOL Rectangle(HDC handle, int left, int top, int right, int bottom) {
    const auto context = findContext(handle);
    if (!context)
        return FALSE;
    const RECT given = context->toDevice(
        RECT{std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)});
    const DrawState& state = context->state;
    const Pen& pen = *state.pen;
    // Only one-pixel pens show dashes here; wider ones get a solid border.
    const bool gaps = pen.width == 1 && !gapsOf(pen.style).empty();
    RECT outer = given;
    if (pen.style == PS_NULL) {
        --outer.right;
        --outer.bottom;
    } else if (pen.style != PS_INSIDEFRAME) { // astride the one-pixel outline
        // Places the border around the outline's pixels. For a rectangle from 10 to 20 and a width
        // of 4, before is 2 and after is 1, so outer runs from 8 to 21 and inner from 12 to 17.
        const int before = pen.width / 2, after = (pen.width - 1) / 2;
        outer = {given.left - before, given.top - before, given.right + after, given.bottom + after};
    }
    RECT inner = outer;
    if (pen.style != PS_NULL)
        InflateRect(&inner, -pen.width, -pen.width);
    // The interior stops where the border begins, so the mix mode is applied to no pixel twice.
    fillWith(*context, Region(inner), state.brush, Combination::ofPen(state.rop2));
    if (IsRectEmpty(&given) || pen.style == PS_NULL)
        return TRUE;
    paint(*context, [&](Painter& painter) {
        if (gaps) {
            // Right and bottom are exclusive, so the last column and row lie one less. The path
            // ends where it began, which closes it and lets the dashes run on around the corners.
            const LONG x = given.right - 1, y = given.bottom - 1;
            const POINT corners[] = {
                {given.left, given.top}, {x, given.top}, {x, y}, {given.left, y}, {given.left, given.top}};
            Stroke(painter, state).lines(corners, 5);
        } else {
            fill(painter, Region(outer) - Region(inner), Ink(painter.surface, pen.colour),
                 Combination::ofPen(state.rop2));
        }
    });
    return TRUE;
}

int SetPolyFillMode(HDC handle, int mode) {
    // Returns the former mode, or 0 for an unknown context. The value is stored unchecked, and
    // fillPolygon() treats anything but WINDING as ALTERNATE.
    const auto context = findContext(handle);
    return context ? std::exchange(context->state.fillMode, mode) : 0;
}

BOOL Polygon(HDC context, const POINT* points, int count) { return drawLines(context, points, count, true); }
BOOL Polyline(HDC context, const POINT* points, int count) {
    return drawLines(context, points, count, false);
}

BOOL MoveToEx(HDC handle, int x, int y, POINT* former) {
    const auto context = findContext(handle);
    if (!context)
        return FALSE;
    if (former)
        *former = context->state.position;
    // Kept in logical coordinates; the conversion happens only when a line is drawn.
    context->state.position = {x, y};
    return TRUE;
}
BOOL GetCurrentPositionEx(HDC handle, POINT* position) {
    const auto context = findContext(handle);
    if (context)
        *position = context->state.position;
    return context != nullptr;
}

BOOL LineTo(HDC handle, int x, int y) {
    const auto context = findContext(handle);
    if (!context)
        return FALSE;
    // Takes the old position before it is overwritten. The end pixel is left out, so a following
    // LineTo starts on it without mixing it twice; each call begins its dash pattern anew.
    const POINT points[] = {context->state.position, {x, y}};
    context->state.position = {x, y};
    return Polyline(handle, points, 2);
}

BOOL DrawFocusRect(HDC handle, const RECT* rectangle) {
    const auto context = findContext(handle);
    if (!context)
        return FALSE;
    // Inverts every other pixel of the ring, so a second call with the same rectangle restores
    // what was there.
    const Region outline = outlineOf(context->toDevice(*rectangle));
    paint(*context, [&](Painter& painter) {
        const uint32_t white = painter.surface.encode(RGB(255, 255, 255));
        const RECT bounds = painter.bounds();
        for (RECT side : outline.rectangles())
            for (int y = std::max(side.top, bounds.top); y < std::min(side.bottom, bounds.bottom); ++y)
                painter.store({side.left, y, side.right - side.left},
                              [&](uint32_t* pixels, int skip, int count) {
                                  // Picks the pixels whose x + y is even, whatever part of the
                                  // side was cut off. With a first pixel at x = 3 on row 4 the sum
                                  // is odd, so it starts at x = 4. Tying the pattern to
                                  // coordinates keeps it the same when the frame is drawn again
                                  // with different clipping.
                                  for (int i = (side.left + skip + y) & 1; i < count; i += 2)
                                      pixels[i] ^= white;
                              });
    });
    return TRUE;
}
