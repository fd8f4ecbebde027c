// What all painters of a page share: the device context with its scale, the colours, and plain fills.
#pragma once

#include "platform/gdi/Region.h"
#include "platform/gdi/Surface.h"
#include "toolkit/engine/layout/Scale.h"

#include <memory>

namespace engine {

// A memory context on a surface.
class SurfaceContext {
public:
    explicit SurfaceContext(std::shared_ptr<platform::Surface> surface);
    ~SurfaceContext();
    SurfaceContext(const SurfaceContext&) = delete;
    SurfaceContext& operator=(const SurfaceContext&) = delete;
    operator HDC() const { return context; }

private:
    const HDC context;
    const HGDIOBJ bitmap, former;
};

// Narrows the clip region of a context to a region in logical points, and restores the context's state.
class Clipped {
public:
    Clipped(HDC context, const platform::Region& region);
    ~Clipped();
    Clipped(const Clipped&) = delete;
    Clipped& operator=(const Clipped&) = delete;

private:
    const HDC context;
    const int saved;
};

// A system colour, or `automatic` for LLE_COLOUR_AUTO and LLE_COLOUR_NONE.
COLORREF resolved(COLORREF colour, COLORREF automatic);

// Rectangles are document pixels.
struct Canvas {
    HDC context;
    Scale scale;
    RECT clip;
    COLORREF ink, paper;

    COLORREF colour(COLORREF stored) const { return resolved(stored, ink); }
    COLORREF faint(int percentOfInk) const; // for what helps editing but is no part of the page
    void fill(const RECT& rect, COLORREF colour) const;
    void tint(const RECT& rect, COLORREF colour, int percent) const;
    void frame(const RECT& rect, COLORREF colour) const; // one pixel wide, inside
};

} // namespace engine
