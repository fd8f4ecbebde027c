// The faces of buttons, check boxes, arrows and the like: flat, in the system's colours, with smooth edges.
#include "platform/core/Machine.h"
#include "platform/gdi/Outline.h"
#include "platform/gdi/Painter.h"

namespace platform {

// Works channel by channel in whole numbers: 0 percent gives `one`, 100 gives `other`. A channel
// going from 200 to 100 at 28 percent becomes 200 - 2800 / 100 = 172.
COLORREF mixed(COLORREF one, COLORREF other, int percentOfOther) {
    const auto channel = [&](int a, int b) { return a + (b - a) * percentOfOther / 100; };
    return RGB(channel(GetRValue(one), GetRValue(other)), channel(GetGValue(one), GetGValue(other)),
               channel(GetBValue(one), GetBValue(other)));
}

namespace {

// A shape is a function that tells how far a point lies outside of it; a pixel at the edge is covered in
// part.
template <class Distance>
void fillShape(const Context& context, const RECT& area, COLORREF colour, Distance distance) {
    // A negative width would turn into a huge size for the buffer below, so empty boxes end here.
    // An empty height needs no test, as the loop over the rows then does not run.
    const int width = area.right - area.left;
    if (width <= 0)
        return;
    // One row of opacities, written anew in full for each line of pixels.
    std::vector<uint8_t> opacity(static_cast<size_t>(width));
    paint(context, [&](Painter& painter) {
        const RECT seen = painter.bounds();
        // Rows outside of the painter's bounds are skipped, but columns are not: each row goes to
        // the painter in its full width.
        for (int y = std::max(area.top, seen.top); y < std::min(area.bottom, seen.bottom); ++y) {
            for (int x = 0; x < width; ++x) {
                // Measured at the middle of the pixel, hence the halves. `distance` must answer in
                // device pixels, negative inside the shape, or the soft edge gets the wrong width.
                const float outside = distance(Point{float(area.left + x) + 0.5f, float(y) + 0.5f});
                opacity[size_t(x)] = uint8_t(covered(outside) * 255 + 0.5f);
            }
            painter.cover({area.left, y, width}, opacity.data(), colour);
        }
    });
}

void fillRounded(const Context& context, const RECT& box, float radius, COLORREF colour) {
    const Point middle{float(box.left + box.right) / 2, float(box.top + box.bottom) / 2};
    const Point half{float(box.right - box.left) / 2 - radius, float(box.bottom - box.top) / 2 - radius};
    fillShape(context, box, colour, [=](Point p) {
        const float dx = std::abs(p.x - middle.x) - half.x, dy = std::abs(p.y - middle.y) - half.y;
        return std::hypot(std::max(dx, 0.0f), std::max(dy, 0.0f)) + std::min(std::max(dx, dy), 0.0f) - radius;
    });
}

RECT shrunk(RECT box, int by) {
    InflateRect(&box, -by, -by);
    return box;
}

// The frame is a full shape with the inside painted over it, which leaves a ring one pixel wide,
// so the order matters. The inner radius is smaller by the same pixel to keep both curves around
// one centre. A box two pixels wide shows the frame colour alone, since nothing is left inside.
void fillFramed(const Context& context, const RECT& box, float radius, COLORREF frame, COLORREF inside) {
    fillRounded(context, box, radius, frame);
    fillRounded(context, shrunk(box, 1), std::max(radius - 1, 0.0f), inside);
}

// How many pixels stand for one of a screen of 96 dpi, in a sign of that size, which must fit into the box.
float pixelIn(const RECT& box, float width, float height) {
    // The scale is that of the screen unless the box has less room: at 144 dpi a sign 13 wide gets
    // 1.5 in a large box, but 16 / 13 = 1.23 in one of 16 pixels. It never falls below 1; in a box
    // smaller than the sign, fillShape cuts off what sticks out.
    const float room = std::min(float(box.right - box.left) / width, float(box.bottom - box.top) / height);
    return std::max(std::min(float(machine().dpi) / 96, room), 1.0f);
}

// Strokes from point to point, given relative to the middle of the box.
void stroke(const Context& context, const RECT& box, std::initializer_list<Point> points, float width,
            COLORREF colour) {
    // The size of the sign, taken as symmetrical about the middle and including the thickness of
    // the line. The tick reaches 3.2 to the side with a width of 1.7, so it counts as 2 * 3.2 +
    // 1.7 = 8.1 wide. Strokes that form one sign need the same reach to be sure of the same scale
    // and middle.
    Point reach{width, width};
    for (const Point point : points)
        reach = {std::max(reach.x, std::abs(point.x) * 2 + width),
                 std::max(reach.y, std::abs(point.y) * 2 + width)};
    const float pixel = pixelIn(box, reach.x, reach.y);
    const auto middleOf = [=](int from, int to) { // of a pixel, so that upright lines are sharp
        // With a scale of 1, a box from 0 to 16 has its middle at 8.5, and one from 0 to 15 at
        // 7.5. With 1.5, a box from 0 to 20 gives floor(6.67) * 1.5 = 9, plus 0.75.
        return float(from) + std::round(std::floor(float(to - from) / pixel / 2) * pixel) + pixel / 2;
    };
    const Point middle{middleOf(box.left, box.right), middleOf(box.top, box.bottom)};
    fillShape(context, box, colour, [&](Point p) {
        // The distance is taken in the units of the points and then scaled back to device pixels,
        // which is what fillShape expects; the edge thus stays equally soft at every scale.
        const Point unscaled{(p.x - middle.x) / pixel, (p.y - middle.y) / pixel};
        return (distanceTo(points, unscaled) - width / 2) * pixel;
    });
}

void drawTick(const Context& context, const RECT& box, COLORREF colour) {
    stroke(context, box, {{-3, 0}, {-1, 2.2f}, {3.2f, -2.4f}}, 1.7f, colour);
}

enum class Direction { Up, Down, Left, Right };

void drawArrow(const Context& context, const RECT& box, Direction direction, COLORREF colour) {
    switch (direction) {
    case Direction::Up:
        return stroke(context, box, {{-3, 1.5f}, {0, -1.5f}, {3, 1.5f}}, 1.5f, colour);
    case Direction::Down:
        return stroke(context, box, {{-3, -1.5f}, {0, 1.5f}, {3, -1.5f}}, 1.5f, colour);
    case Direction::Left:
        return stroke(context, box, {{1.5f, -3}, {-1.5f, 0}, {1.5f, 3}}, 1.5f, colour);
    case Direction::Right:
        return stroke(context, box, {{-1.5f, -3}, {1.5f, 0}, {-1.5f, 3}}, 1.5f, colour);
    }
}

// The colours are read when an object is made. Each drawing makes its own, so changed system
// colours show at the next drawing.
struct Colours {
    COLORREF face = systemColour(COLOR_3DFACE);
    COLORREF shadow = systemColour(COLOR_3DSHADOW);
    COLORREF accent = systemColour(COLOR_HIGHLIGHT);
    COLORREF text = systemColour(COLOR_BTNTEXT);
    COLORREF grey = systemColour(COLOR_GRAYTEXT);
    COLORREF window = systemColour(COLOR_WINDOW);
    COLORREF light = systemColour(COLOR_3DHIGHLIGHT);
};

// Pushed wins over hot where both are set.
COLORREF tinted(COLORREF ground, UINT state, const Colours& colours) {
    if (state & DFCS_PUSHED)
        return mixed(ground, colours.accent, 28);
    return state & DFCS_HOT ? mixed(ground, colours.accent, 12) : ground;
}

void drawPushButton(const Context& context, const RECT& box, UINT state) {
    const Colours colours;
    const bool active = state & (DFCS_PUSHED | DFCS_HOT | DFCS_CHECKED);
    // Tested first, so that an inactive button shows neither hot, pushed nor default. A flat one
    // keeps a frame only if it is checked, as the frame is then its only sign of that.
    if (state & DFCS_INACTIVE) {
        if (!(state & DFCS_FLAT) || state & DFCS_CHECKED)
            fillFramed(context, box, 3, mixed(colours.face, colours.shadow, 45), colours.face);
        return;
    }
    // A flat button leaves the ground untouched until it is pointed at, pushed or checked.
    if (state & DFCS_FLAT && !active)
        return;
    COLORREF inside = mixed(colours.face, colours.light, 70);
    // Mixed in before `tinted` adds its share, so a checked button still changes when it is
    // pointed at or pushed.
    if (state & DFCS_CHECKED)
        inside = mixed(inside, colours.accent, 18);
    // The accent frame tells what is on from what is only pointed at.
    const bool marked = state & (DFCS_CHECKED | defaultButton);
    fillFramed(context, box, 3, marked ? colours.accent : colours.shadow, tinted(inside, state, colours));
}

// In the middle of the box.
void drawMark(const Context& context, const RECT& box, UINT state) {
    const Colours colours;
    constexpr int usualSize = 13;
    const float pixel = pixelIn(box, usualSize, usualSize);
    // At a scale of 1.5 the mark is 19.5, rounded to 20 pixels. The insets below are taken from
    // this rounded size rather than from the scale, so that they stay whole and equal on all
    // sides.
    const int size = int(std::lround(usualSize * pixel));
    const int left = (box.left + box.right - size) / 2, top = (box.top + box.bottom - size) / 2;
    const RECT mark{left, top, left + size, top + size};
    const bool radio = state & DFCS_BUTTONRADIO, checked = state & DFCS_CHECKED,
               third = state & DFCS_BUTTON3STATE;
    const bool inactive = state & DFCS_INACTIVE;
    // Half the size makes a circle of the square.
    const float radius = radio ? float(size) / 2 : 2.5f * pixel;

    const COLORREF strong = inactive ? mixed(colours.face, colours.shadow, 60) : colours.accent;
    // The third state skips this branch even when checked and gets a framed box with a small
    // square instead.
    if (checked && !third) {
        const COLORREF filled = state & DFCS_PUSHED ? mixed(strong, colours.text, 25) : strong;
        fillRounded(context, mark, radius, filled);
        const COLORREF sign = inactive ? colours.face : systemColour(COLOR_HIGHLIGHTTEXT);
        // For 13 pixels the inset is 4, which leaves a dot of 5 with radius 6.5 - 4 = 2.5; for 20
        // it is 80 / 13 = 6, leaving 8 with radius 4. The dot is a circle in both.
        const int inset = size * 4 / usualSize;
        if (radio)
            fillRounded(context, shrunk(mark, inset), float(size) / 2 - float(inset), sign);
        else
            drawTick(context, mark, sign);
        return;
    }
    const COLORREF frame =
        inactive ? mixed(colours.face, colours.shadow, 45) : mixed(colours.shadow, colours.text, 25);
    fillFramed(context, mark, radius, frame,
               inactive ? colours.face : tinted(colours.window, state, colours));
    // Only the third state gets here checked. A mark of 13 pixels is inset by 3, which leaves a
    // square of 7.
    if (checked)
        fillRounded(context, shrunk(mark, size * 3 / usualSize), pixel, strong);
}

void drawScrollPart(const Context& context, const RECT& box, UINT state) {
    const Colours colours;
    const COLORREF ink = state & DFCS_INACTIVE ? mixed(colours.face, colours.shadow, 70) : colours.text;
    const UINT part = state & 0xF;
    if (part & DFCS_SCROLLSIZEGRIP) {
        const int size = onThisScreen(2);
        for (int row = 0; row < 3; ++row)
            for (int dot = 0; dot <= row; ++dot) {
                // The dots form a triangle in the lower right corner: one in the top row, three in
                // the bottom row. With a size of 2 they are 4 pixels apart, and the last column
                // and row end 2 pixels before the box does.
                const int x = box.right - 2 * size * (dot + 1), y = box.bottom - 2 * size * (3 - row);
                fillRounded(context, {x, y, x + size, y + size}, 0, colours.shadow);
            }
        return;
    }
    // An inactive part ignores hot and pushed and falls through to the plain ground, which flat
    // and transparent parts leave out to keep what is already there.
    if (state & (DFCS_HOT | DFCS_PUSHED) && !(state & DFCS_INACTIVE))
        fillRounded(context, box, 0, tinted(colours.face, state, colours));
    else if (!(state & (DFCS_FLAT | DFCS_TRANSPARENT)))
        fillRounded(context, box, 0, colours.face);
    // Indexed by the two low bits of the state, so the order must stay that of the scroll
    // constants.
    static constexpr Direction directions[] = {Direction::Up, Direction::Down, Direction::Left,
                                               Direction::Right};
    drawArrow(context, box, part == DFCS_SCROLLCOMBOBOX ? Direction::Down : directions[part & 3], ink);
}

void drawMenuMark(const Context& context, const RECT& box, UINT state) {
    // The ink comes from the context, so the caller sets the text colour to suit the item's
    // ground, which is not painted here.
    const COLORREF ink = context.state.textColour;
    switch (state & 0xF) {
    case DFCS_MENUARROW:
        return drawArrow(context, box, Direction::Right, ink);
    case DFCS_MENUARROWRIGHT:
        return drawArrow(context, box, Direction::Left, ink);
    case DFCS_MENUCHECK:
        return drawTick(context, box, ink);
    case DFCS_MENUBULLET: {
        const int x = (box.left + box.right) / 2, y = (box.top + box.bottom) / 2, radius = onThisScreen(3);
        return fillRounded(context, {x - radius, y - radius, x + radius, y + radius}, float(radius), ink);
    }
    }
}

void drawCaptionButton(const Context& context, const RECT& box, UINT state) {
    const Colours colours;
    const COLORREF ink = state & DFCS_INACTIVE ? colours.grey : context.state.textColour;
    // The ground has to come before the sign. It is mixed from the ink itself, and even when
    // pushed goes halfway to the accent, so that the sign stands out from it.
    if (state & (DFCS_HOT | DFCS_PUSHED))
        fillRounded(context, box, 2, mixed(ink, colours.accent, state & DFCS_PUSHED ? 50 : 75));
    switch (state & 0xF) {
    case DFCS_CAPTIONCLOSE:
        stroke(context, box, {{-3.5f, -3.5f}, {3.5f, 3.5f}}, 1.3f, ink);
        return stroke(context, box, {{-3.5f, 3.5f}, {3.5f, -3.5f}}, 1.3f, ink);
    case DFCS_CAPTIONMIN:
        return stroke(context, box, {{-4, 3}, {4, 3}}, 1, ink);
    case DFCS_CAPTIONMAX:
        return stroke(context, box, {{-4, -4}, {4, -4}, {4, 4}, {-4, 4}, {-4, -4}}, 1, ink);
    case DFCS_CAPTIONRESTORE:
        // The window behind is an open line that leaves out what the front one hides. Both strokes
        // reach 4 units from the middle with a width of 1, so they get the same scale and fit
        // together.
        stroke(context, box, {{-2, -2}, {-2, -4}, {4, -4}, {4, 2}, {2, 2}}, 1, ink);
        return stroke(context, box, {{-4, -2}, {2, -2}, {2, 4}, {-4, 4}, {-4, -2}}, 1, ink);
    case DFCS_CAPTIONHELP:
        stroke(context, box, {{-2, -2.5f}, {-1, -4}, {1, -4}, {2, -2.5f}, {2, -1.5f}, {0, 0}, {0, 1.5f}},
               1.3f, ink);
        // Both ends are the same point, which leaves just the dot of the question mark.
        return stroke(context, box, {{0, 4}, {0, 4}}, 1.6f, ink);
    }
}

} // namespace
} // namespace platform

BOOL DrawFrameControl(HDC handle, RECT* rectangle, UINT kind, UINT state) {
    using namespace platform;
    const auto context = findContext(handle);
    if (!context || !rectangle)
        return FALSE;
    // The drawing functions work in device pixels. The caller's rectangle stays in logical units,
    // and the adjustment at the end is made in those.
    const RECT box = context->toDevice(*rectangle);
    switch (kind) {
    case DFC_BUTTON:
        if (state & DFCS_BUTTONPUSH)
            drawPushButton(*context, box, state);
        else
            drawMark(*context, box, state);
        break;
    case DFC_SCROLL:
        drawScrollPart(*context, box, state);
        break;
    case DFC_MENU:
        drawMenuMark(*context, box, state);
        break;
    case DFC_CAPTION:
        drawCaptionButton(*context, box, state);
        break;
    default:
        // An unknown kind leaves the caller's rectangle as it was, even with DFCS_ADJUSTRECT.
        return FALSE;
    }
    if (state & DFCS_ADJUSTRECT)
        InflateRect(rectangle, -2, -2);
    return TRUE;
}
