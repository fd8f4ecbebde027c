/*
 * Draws the icons from coloured polygons. shapesOf gives the polygons of an icon, from back to
 * front, on a square of 32 units; renderIcon lays that square over the pixels of a surface, and
 * paintPixel works out the colour and opacity of each pixel from 16 sample points. sharedIcon
 * turns such pictures into icon handles and keeps them in a cache for the process, guarded by a
 * mutex. Drawing itself shares no state.
 */
#include "toolkit/framework/workflow/Icons.h"

#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/gdi/Bitmap.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>
#include <numbers>

namespace HM {
namespace {

constexpr float grid = 32; // shapes are given on a square of this size
constexpr int samples = 4; // in each direction of a pixel

constexpr COLORREF ink = RGB(74, 85, 104), grey = RGB(160, 170, 184), pale = RGB(222, 228, 236),
                   paper = RGB(255, 255, 255), blue = RGB(43, 116, 201), sky = RGB(176, 210, 245),
                   amber = RGB(222, 156, 40), yellow = RGB(252, 208, 96), green = RGB(46, 150, 80),
                   red = RGB(208, 56, 48), brown = RGB(176, 126, 72);

// In units of the grid, with y growing downwards.
struct Point {
    float x, y;
};

// A polygon in one colour. The edge from the last corner back to the first is implied, and there
// must be at least one corner, since contains starts from the last.
struct Shape {
    COLORREF colour;
    std::vector<Point> corners;

    bool contains(Point point) const {
        // Counts the edges that a ray from the point to the right crosses; an odd number means
        // inside. For the box from (8, 10) to (16, 12) and the point (10, 11), only the right edge
        // counts.
        bool inside = false;
        Point from = corners.back();
        for (const Point to : corners) {
            // Comparing both ends with the same strict test counts a corner shared by two edges
            // once. It also skips level edges, which would otherwise divide by zero below.
            if ((from.y > point.y) != (to.y > point.y) &&
                point.x < from.x + (point.y - from.y) * (to.x - from.x) / (to.y - from.y))
                inside = !inside;
            from = to;
        }
        return inside;
    }
};
using Shapes = std::vector<Shape>; // from back to front

Shapes operator+(Shapes back, const Shapes& front) {
    back.insert(back.end(), front.begin(), front.end());
    return back;
}

Shape box(COLORREF colour, float left, float top, float right, float bottom) {
    return {colour, {{left, top}, {right, top}, {right, bottom}, {left, bottom}}};
}

// A polygon of 32 sides is close enough to a circle: with a radius of 16, the sides lie less than
// 0.08 units inside it.
Shape disc(COLORREF colour, float x, float y, float radius) {
    constexpr int sides = 32;
    Shape shape{colour, {}};
    for (int i = 0; i < sides; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * float(i) / sides;
        shape.corners.push_back({x + radius * std::cos(angle), y + radius * std::sin(angle)});
    }
    return shape;
}

// A rectangle around the segment, with flat ends at the two points, which must differ because
// their distance is a divisor.
Shape line(COLORREF colour, Point from, Point to, float width) {
    const float scale = width / 2 / std::hypot(to.x - from.x, to.y - from.y);
    // The offset at right angles to the line, half its width long. From (9, 23) to (23, 9) with
    // width 3 it is about (1.06, 1.06), added for one long side and subtracted for the other.
    const float dx = (from.y - to.y) * scale, dy = (to.x - from.x) * scale;
    return {colour,
            {{from.x + dx, from.y + dy},
             {to.x + dx, to.y + dy},
             {to.x - dx, to.y - dy},
             {from.x - dx, from.y - dy}}};
}

// The pieces that several icons share come first; each case then stacks them with its own shapes.
// Order matters, as later shapes hide earlier ones.
Shapes shapesOf(Icon icon) {
    // The paper lies 1.5 units inside the ink, which leaves the ink visible as an outline. The
    // pale triangle is the folded corner.
    const Shapes sheet{
        {ink, {{4, 2}, {20, 2}, {28, 10}, {28, 30}, {4, 30}}},
        {paper, {{5.5f, 3.5f}, {18, 3.5f}, {18, 12}, {26.5f, 12}, {26.5f, 28.5f}, {5.5f, 28.5f}}},
        {pale, {{19.5f, 3.7f}, {26.3f, 10.5f}, {19.5f, 10.5f}}}};
    const Shapes text{box(grey, 8, 10, 16, 12), box(grey, 8, 14, 24, 16), box(grey, 8, 18, 24, 20),
                      box(grey, 8, 22, 20, 24)};
    const Shapes landscape{box(sky, 8, 14, 24, 26),
                           {green, {{8, 26}, {14, 18}, {18, 23}, {20, 21}, {24, 26}}}};
    // The folder comes in two parts so that a case can put something between them; the front hides
    // its lower end.
    const Shapes folderBack{{amber, {{2, 6}, {12, 6}, {14, 8}, {28, 8}, {28, 28}, {2, 28}}}};
    const Shapes folderFront{{yellow, {{6, 16}, {32, 16}, {28, 28}, {2, 28}}}};
    switch (icon) {
    case Icon::Folder:
        return folderBack + Shapes{box(paper, 6, 10, 26, 24)} + folderFront;
    case Icon::OpenDocument:
        return folderBack +
               Shapes{box(blue, 8, 2, 24, 22), box(paper, 9.5f, 3.5f, 22.5f, 22), box(blue, 12, 6, 20, 8),
                      box(blue, 12, 10, 20, 12)} +
               folderFront;
    case Icon::Camera:
        return {{ink, {{2, 10}, {10, 10}, {12, 6}, {20, 6}, {22, 10}, {30, 10}, {30, 28}, {2, 28}}},
                disc(paper, 16, 18.5f, 7),
                disc(blue, 16, 18.5f, 5),
                box(yellow, 24, 12, 28, 14)};
    case Icon::Scanner:
        return {line(grey, {3, 5}, {29, 17}, 3.5f), box(ink, 2, 18, 30, 28), box(sky, 4, 18, 28, 20),
                box(paper, 6, 23, 18, 25), disc(green, 25, 24, 2)};
    case Icon::Enhance:
        return sheet + landscape +
               Shapes{{amber,
                       {{23, 0},
                        {25.5f, 6.5f},
                        {32, 9},
                        {25.5f, 11.5f},
                        {23, 18},
                        {20.5f, 11.5f},
                        {14, 9},
                        {20.5f, 6.5f}}}};
    // The frames are made like the outline of the sheet, by a smaller box on top of a larger one.
    case Icon::Zones:
        return sheet + Shapes{box(red, 8, 6, 16, 14), box(paper, 9.5f, 7.5f, 14.5f, 12.5f),
                              box(blue, 8, 16, 24, 26), box(sky, 9.5f, 17.5f, 22.5f, 24.5f)};
    // A letter A: the two legs are one polygon, the crossbar a box.
    case Icon::Recognise:
        return sheet +
               Shapes{{blue, {{8, 26}, {14.2f, 9}, {17.8f, 9}, {24, 26}, {20.4f, 26}, {16, 13}, {11.6f, 26}}},
                      box(blue, 12, 19.5f, 20, 22.2f)};
    case Icon::Proofread:
        return sheet + text + Shapes{{green, {{12, 23}, {15, 20}, {19, 24}, {29, 12}, {32, 15}, {19, 31}}}};
    // The yellow stripe goes below the text, so that the grey lines show on it, and the black bar
    // above it, where it covers the last line.
    case Icon::Marker:
        return sheet + Shapes{box(yellow, 7, 12, 25, 18)} + text + Shapes{box(RGB(0, 0, 0), 8, 21, 20, 26)};
    case Icon::Export:
        return sheet + text +
               Shapes{{blue, {{14, 20}, {23, 20}, {23, 15}, {32, 23}, {23, 31}, {23, 26}, {14, 26}}}};
    case Icon::Disk:
        return {{blue, {{4, 4}, {24, 4}, {28, 8}, {28, 28}, {4, 28}}},
                box(pale, 10, 4, 22, 12),
                box(blue, 18, 6, 20, 10),
                box(paper, 8, 16, 24, 28),
                box(grey, 10, 20, 22, 22),
                box(grey, 10, 24, 22, 26)};
    case Icon::Clipboard:
        return {box(brown, 4, 4, 28, 30),  box(paper, 8, 8, 24, 28),  box(ink, 10, 2, 22, 10),
                box(grey, 10, 14, 22, 16), box(grey, 10, 18, 22, 20), box(grey, 10, 22, 18, 24)};
    case Icon::Missing:
        return {disc(grey, 16, 16, 12), disc(pale, 16, 16, 9), line(grey, {9, 23}, {23, 9}, 3)};
    case Icon::Page:
        return sheet + text;
    case Icon::PictureFile:
        return sheet + landscape;
    // The white disc is 2 units larger than the green one and leaves a rim, which sets the icon
    // off from what it is drawn on.
    case Icon::Done:
        return {disc(paper, 16, 16, 16),
                disc(green, 16, 16, 14),
                {paper, {{7, 17}, {10, 14}, {14, 18}, {22, 9}, {25, 12}, {14, 24}}}};
    case Icon::Warning:
        return {{amber, {{16, 0}, {32, 30}, {0, 30}}},
                {yellow, {{16, 5}, {28, 27.5f}, {4, 27.5f}}},
                box(ink, 14, 11, 18, 20),
                box(ink, 14, 22, 18, 26)};
    case Icon::Error:
        return {disc(paper, 16, 16, 16), disc(red, 16, 16, 14), line(paper, {10, 10}, {22, 22}, 4),
                line(paper, {10, 22}, {22, 10}, 4)};
    }
    // A value outside the enumeration has no shapes and gives a fully transparent picture.
    return {};
}

// The average of the topmost shapes at the sample points of a pixel. `step` is their distance.
void paintPixel(const Shapes& shapes, Point corner, float step, uint8_t* pixel) {
    // The colour is averaged over the covered samples alone, so edges don't darken, and the
    // opacity is stored apart from it. With 8 of 16 samples in red (208, 56, 48), the pixel gets
    // that same red and the opacity 255 * 8 / 16 = 127. The bytes are written as blue, green, red,
    // opacity.
    int blueSum = 0, greenSum = 0, redSum = 0, covered = 0;
    for (int i = 0; i < samples * samples; ++i) {
        // Samples lie at the centres of a 4 by 4 division of the pixel, at 0.5, 1.5, 2.5 and 3.5
        // steps from its corner.
        const Point point{corner.x + (float(i % samples) + 0.5f) * step,
                          corner.y + (float(i / samples) + 0.5f) * step};
        // Searching from the end of the list finds the topmost shape, the one that is seen.
        const auto top = std::find_if(shapes.rbegin(), shapes.rend(),
                                      [&](const Shape& shape) { return shape.contains(point); });
        if (top == shapes.rend())
            continue;
        blueSum += GetBValue(top->colour);
        greenSum += GetGValue(top->colour);
        redSum += GetRValue(top->colour);
        ++covered;
    }
    for (const int sum : {blueSum, greenSum, redSum})
        *pixel++ = uint8_t(sum / std::max(covered, 1));
    *pixel = uint8_t(255 * covered / (samples * samples));
}

} // namespace

std::shared_ptr<platform::Surface> renderIcon(Icon icon, SIZE size) {
    const Shapes shapes = shapesOf(icon);
    // The shorter side decides the scale. For 26 by 20, the picture is 20 pixels wide with 3 free
    // columns on either side, and a pixel is 32 / 20 = 1.6 units.
    const int side = std::min(size.cx, size.cy), left = (size.cx - side) / 2, top = (size.cy - side) / 2;
    const float unit = grid / float(side);
    const auto picture = platform::Surface::create(size.cx, size.cy, platform::PixelFormat::Rgb32);
    // The margins are painted as well. They fall outside the grid, where no shape reaches, and so
    // become transparent; the initial contents of the surface don't matter.
    for (int y = 0; y < size.cy; ++y)
        for (int x = 0; x < size.cx; ++x)
            paintPixel(shapes, {float(x - left) * unit, float(y - top) * unit}, unit / samples,
                       picture->row(y) + 4 * x);
    return picture;
}

HICON sharedIcon(Icon icon, int size) {
    static std::mutex lock;
    static auto& cache = platform::lasting<std::map<std::pair<Icon, int>, HICON>>();
    // Held while drawing too, so that two threads asking for the same new icon don't both make it.
    const std::lock_guard guard(lock);
    // A missing entry is created as null and filled in below. If no handle comes back, it stays
    // null and the next call tries again.
    HICON& handle = cache[{icon, size}];
    if (!handle) {
        // The size for this screen is asked for once, when the entry is made. A second picture is
        // drawn only if that size is larger, so that it needn't be stretched from the small one.
        const int grown = platform::onThisScreen(size);
        handle = platform::addIcon(std::make_shared<platform::Icon>(
            platform::Icon{.picture = renderIcon(icon, {size, size}),
                           .larger = grown > size ? renderIcon(icon, {grown, grown}) : nullptr,
                           .shared = true}));
    }
    return handle;
}

} // namespace HM
