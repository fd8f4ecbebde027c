// Drawing of the pictures: a disc or a triangle with a sign on it, made of strokes with round ends.
#include "platform/dialogs/MessageIcon.h"

#include "platform/core/Machine.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Outline.h"
#include "platform/gdi/Surface.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

namespace platform {
namespace {

using Line = std::vector<Point>;

constexpr int usualSide = 32; // the grid of all points below

// Points and `width` are in units of the 32-unit grid and are scaled by `render`. A stroke whose
// two points are equal becomes a dot: the one in the information sign is 3.2 across.
struct Picture {
    UINT kind;
    COLORREF shape;
    COLORREF sign;
    std::vector<Line> strokes;
    float width;
};

const Picture pictures[] = {
    {MB_ICONINFORMATION,
     RGB(24, 110, 200),
     RGB(255, 255, 255),
     {{{16, 9.2f}, {16, 9.2f}}, {{16, 14.5f}, {16, 23}}},
     3.2f},
    {MB_ICONQUESTION,
     RGB(24, 110, 200),
     RGB(255, 255, 255),
     {{{12.2f, 11.8f},
       {12.7f, 10},
       {14.2f, 8.8f},
       {16, 8.4f},
       {18, 8.8f},
       {19.5f, 10.1f},
       {19.9f, 12},
       {19.2f, 13.8f},
       {17.2f, 15.4f},
       {16.2f, 16.8f},
       {16, 18.4f}},
      {{16, 23.2f}, {16, 23.2f}}},
     2.8f},
    {MB_ICONEXCLAMATION,
     RGB(250, 190, 30),
     RGB(50, 40, 10),
     {{{16, 12}, {16, 18.8f}}, {{16, 23.6f}, {16, 23.6f}}},
     3},
    {MB_ICONERROR, RGB(205, 45, 45), RGB(255, 255, 255), {{{11, 11}, {21, 21}}, {{21, 11}, {11, 21}}}, 3.2f},
};

// How far a point lies outside; negative inside.
float outsideDisc(Point p) { return std::hypot(p.x - 16, p.y - 16) - 15; }
// A point is inside when it lies on the same side of all three edges, which takes corners listed
// clockwise on the screen and the first repeated to close the line. Taking 2.5 off the distance
// grows the triangle by that much and rounds its corners: a point 2 outside an edge gives -0.5 and
// counts as inside.
float outsideTriangle(Point p) {
    static const Line edge = {{16, 4.5f}, {28.5f, 27}, {3.5f, 27}, {16, 4.5f}};
    bool inside = true;
    for (size_t i = 0; i + 1 < edge.size(); ++i) {
        const Point a = edge[i], b = edge[i + 1];
        inside = inside && (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x) >= 0;
    }
    const float distance = distanceTo(edge, p);
    return (inside ? -distance : distance) - 2.5f;
}

COLORREF blend(COLORREF ground, COLORREF ink, float outside) {
    // Each channel is mixed on its own: from 205 to 255 with a part of 0.5 gives 230.
    const float part = covered(outside);
    const auto channel = [part](int from, int to) {
        return int(std::lround(float(from) + float(to - from) * part));
    };
    return RGB(channel(GetRValue(ground), GetRValue(ink)), channel(GetGValue(ground), GetGValue(ink)),
               channel(GetBValue(ground), GetBValue(ink)));
}

// Without a background the edges keep their opacity in each pixel's fourth byte.
std::shared_ptr<Surface> render(UINT kind, int side, std::optional<COLORREF> ground) {
    // A kind without a picture gives null, which messageIcon passes on.
    const auto picture = std::ranges::find(pictures, kind, &Picture::kind);
    if (picture == std::end(pictures))
        return nullptr;
    const auto surface = Surface::create(side, side, PixelFormat::Rgb32);
    const float scale = float(side) / usualSide;
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            // Takes the pixel's centre back to the grid: at side 64 the scale is 2 and pixel 0
            // lies at 0.25.
            const Point p{(float(x) + 0.5f) / scale, (float(y) + 0.5f) / scale};
            // The distance is scaled back to pixels, so the edge is softened over as many pixels
            // at any size.
            const float outside = scale * (kind == MB_ICONEXCLAMATION ? outsideTriangle(p) : outsideDisc(p));
            // Without a background the shape is blended with itself, so its edge pixels keep the
            // full colour and fade by opacity alone.
            COLORREF colour = blend(ground.value_or(picture->shape), picture->shape, outside);
            for (const Line& stroke : picture->strokes)
                colour = blend(colour, picture->sign, scale * (distanceTo(stroke, p) - picture->width / 2));
            surface->setPixel(x, y, colour);
            // Comes after setPixel so that this opacity is the one that stays.
            if (!ground)
                surface->row(y)[x * 4 + 3] = uint8_t(std::lround(covered(outside) * 255));
        }
    }
    return surface;
}

// Holds the drawing at 32 pixels and at the size for this screen.
HICON sharedIcon(UINT kind) {
    return addIcon(std::make_shared<Icon>(Icon{.picture = render(kind, usualSide, {}),
                                               .larger = render(kind, messageIconSize(), {}),
                                               .shared = true}));
}

} // namespace

int messageIconSize() { return onThisScreen(usualSide); }

HBITMAP messageIcon(UINT kind, COLORREF ground) {
    const auto surface = render(kind, messageIconSize(), ground);
    return surface ? addBitmap(surface) : nullptr;
}

} // namespace platform

HICON LoadIconW(HINSTANCE module, LPCWSTR name) {
    if (module)
        return static_cast<HICON>(LoadImageW(module, name, IMAGE_ICON, 0, 0, LR_SHARED));
    using platform::sharedIcon;
    // All four are drawn at the first call without a module, and later calls give the same
    // handles.
    static const std::pair<LPCWSTR, HICON> icons[] = {{IDI_ERROR, sharedIcon(MB_ICONERROR)},
                                                      {IDI_QUESTION, sharedIcon(MB_ICONQUESTION)},
                                                      {IDI_EXCLAMATION, sharedIcon(MB_ICONEXCLAMATION)},
                                                      {IDI_INFORMATION, sharedIcon(MB_ICONINFORMATION)}};
    // Compares pointer values, not texts: the names are numbers made into pointers by
    // MAKEINTRESOURCE. Any other name gives null.
    const auto found = std::ranges::find(icons, name, &std::pair<LPCWSTR, HICON>::first);
    return found == std::end(icons) ? nullptr : found->second;
}
