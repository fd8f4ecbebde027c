/*
 * Wraps GDI state for the painters and fills areas. SurfaceContext and Clipped take what they need
 * in the constructor and give it back in the destructor, so each must live as long as the drawing
 * that relies on it. Canvas draws through a context it does not own and skips what lies outside
 * its clip.
 */
#include "toolkit/engine/layout/Canvas.h"

#include "platform/gdi/Copy.h"
#include "platform/gdi/Font.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/store/LLEFormats.h"

using namespace platform;

namespace engine {

SurfaceContext::SurfaceContext(std::shared_ptr<Surface> surface)
    : context(CreateCompatibleDC(nullptr)), bitmap(addBitmap(std::move(surface))),
      former(SelectObject(context, bitmap)) {}

SurfaceContext::~SurfaceContext() {
    // GDI does not delete a bitmap that is still selected into a context, so the former one goes
    // back first.
    SelectObject(context, former);
    DeleteObject(bitmap);
    DeleteDC(context);
}

Clipped::Clipped(HDC target, const Region& region) : context(target), saved(SaveDC(target)) {
    POINT origin{0, 0};
    // Clip regions are in device units: the converted logical origin tells how far to shift.
    LPtoDP(context, &origin, 1);
    const HRGN handle = CreateRectRgn(0, 0, 0, 0);
    *findRegion(handle) = region;
    OffsetRgn(handle, origin.x, origin.y);
    ExtSelectClipRgn(context, handle, RGN_AND);
    DeleteObject(handle);
}

Clipped::~Clipped() { RestoreDC(context, saved); }

COLORREF resolved(COLORREF colour, COLORREF automatic) {
    if (colour == LLE_COLOUR_AUTO || colour == LLE_COLOUR_NONE)
        return automatic;
    // A top byte of 0x80 marks a system colour by its index: 0x80000005 asks for number 5.
    return colour >> 24 == 0x80 ? systemColour(int(colour & 0xFF)) : colour & 0xFFFFFF;
}

COLORREF Canvas::faint(int percentOfInk) const { return mixed(paper, ink, percentOfInk); }

void Canvas::fill(const RECT& rect, COLORREF colour) const {
    if (!meet(rect, clip))
        return;
    SetBkColor(context, colour);
    ExtTextOutW(context, 0, 0, ETO_OPAQUE, &rect, nullptr, 0, nullptr);
}

void Canvas::tint(const RECT& rect, COLORREF colour, int percent) const {
    RECT part;
    if (!IntersectRect(&part, &rect, &clip))
        return;
    const auto pixel = Surface::create(1, 1, PixelFormat::Rgb32);
    pixel->setPixel(0, 0, colour);
    // 50 percent give an alpha of 127; the one pixel is stretched over the whole part.
    AlphaBlend(context, part.left, part.top, widthOf(part), heightOf(part), SurfaceContext(pixel), 0, 0, 1, 1,
               {AC_SRC_OVER, 0, BYTE(percent * 255 / 100), 0});
}

void Canvas::frame(const RECT& rect, COLORREF colour) const {
    for (const RECT& side : (Region(rect) - Region(grown(rect, -1))).rectangles())
        fill(side, colour);
}

} // namespace engine
