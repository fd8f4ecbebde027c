/*
 * Invalidation, repainting on demand, drawing contexts and scrolling, as windows ask for them.
 * InvalidateRect, ValidateRect and UpdateWindow all go through RedrawWindow, which turns the area
 * into screen points and has redraw apply the flags, at once or as a call queued for the window's
 * own thread. BeginPaint takes the invalid region out of the window and makes it the clip of a
 * context, which EndPaint removes. ScrollWindow moves pixels, invalid region and children together
 * and invalidates the rest.
 */
#include "platform/user/Paint.h"

#include "platform/core/Machine.h"
#include "platform/gdi/Context.h"
#include "platform/user/Message.h"
#include "platform/user/Painting.h"
#include "platform/user/Queue.h"
#include "platform/user/System.h"
#include "platform/user/Window.h"
#include "platform/user/WindowFrame.h"

#include <utility>

using namespace platform;

namespace {

// Turns client points into screen points: with the origin at (100, 50), {0, 0, 10, 10} becomes
// {100, 50, 110, 60}. A region that is found wins over the rectangle; with neither, the result is
// the whole window including its frame.
Region onScreen(const Window& window, const RECT* rectangle, HRGN region = nullptr) {
    const POINT origin = clientOrigin(window);
    if (const Region* given = region ? findRegion(region) : nullptr) {
        Region result = *given;
        result.move(origin.x, origin.y);
        return result;
    }
    if (!rectangle)
        return Region(windowRectangle(window));
    RECT result = *rectangle;
    OffsetRect(&result, origin.x, origin.y);
    return Region(result);
}

// Other threads don't wait for a repaint that they ask for.
void later(const std::shared_ptr<Window>& window, std::function<void()> work) {
    // Work for another thread joins that thread's calls, and is dropped if the thread has ended.
    if (isHome(*window)) {
        work();
        return;
    }
    Change change;
    if (!window->thread->ended)
        window->thread->calls.push_back(std::move(work));
}

// Parents that draw over their children have to come before them.
void paintParents(const Window& window) {
    // Collected from the inside out and painted in reverse, so the outermost comes first. The
    // first parent with WS_CLIPCHILDREN ends the walk, together with everything above it. Each
    // window is checked again before its message, as an earlier handler may have changed it.
    std::vector<std::shared_ptr<Window>> parents;
    for (const Window* at = window.parent; at && !(at->style & WS_CLIPCHILDREN); at = at->parent)
        parents.push_back(findWindow(at->handle));
    for (auto parent = parents.rbegin(); parent != parents.rend(); ++parent)
        if (*parent && (*parent)->alive && isDrawn(**parent) && !(*parent)->invalid.empty())
            deliver(**parent, WM_PAINT);
}

// The order of the steps decides between flags: validating comes after invalidating, RDW_NOERASE
// also cancels an erase requested in the same call, and painting sees the final state. The window
// may have died while the work was queued.
void redraw(const std::shared_ptr<Window>& window, const Region& area, UINT flags) {
    if (!window->alive)
        return;
    // RDW_NOCHILDREN wins where both child flags are set.
    const auto children = flags & RDW_NOCHILDREN    ? Invalidate::None
                          : flags & RDW_ALLCHILDREN ? Invalidate::All
                                                    : Invalidate::AsStylesSay;
    if (flags & RDW_INVALIDATE)
        invalidate(
            *window, area,
            {.erase = (flags & RDW_ERASE) != 0, .frame = (flags & RDW_FRAME) != 0, .children = children});
    if (flags & RDW_VALIDATE)
        validate(*window, area, children == Invalidate::All);
    if (flags & RDW_NOERASE)
        window->eraseWanted = false;
    if (flags & RDW_NOFRAME)
        window->frameInvalid = false;
    // RDW_ERASENOW counts only without RDW_UPDATENOW.
    if (flags & RDW_UPDATENOW) {
        if (isDrawn(*window))
            paintParents(*window);
        paintNow(window);
    } else if (flags & RDW_ERASENOW) {
        eraseNow(window);
    }
}

// The screen: a target for each window, as far as none above it covers it, and one for what lies behind them.
HDC openScreen() {
    auto context = std::make_shared<Context>();
    desktopSurface();
    Change change;
    const RECT screen = desktop().place;
    // What no window has claimed so far. The walk starts at the topmost window, so each gets only
    // what those before it left over.
    Region left(screen);
    context->device = screen;
    for (const auto& top : desktop().children) {
        if (!isDrawn(*top) || !top->surface)
            continue;
        const Region place(top->place);
        // The offset leads from screen points to the window's surface: for a window at (100, 50),
        // screen point (120, 60) is pixel (20, 10).
        context->targets.push_back({top->surface, {-top->place.left, -top->place.top}, left & place});
        left -= place;
    }
    context->targets.push_back({desktop().surface, {0, 0}, left});
    return addContext(std::move(context));
}

} // namespace

HDC BeginPaint(HWND handle, PAINTSTRUCT* paint) {
    const auto window = findWindow(handle);
    if (!window || !paint)
        return nullptr;
    *paint = {};
    // The frame's handler may destroy the window, so it is checked again afterwards.
    paintFrameNow(*window);
    if (!window->alive)
        return nullptr;
    // Taken out before any drawing, so that what becomes invalid from here on is kept for the next
    // WM_PAINT.
    const Region area = std::exchange(window->invalid, {});
    ++window->paints;
    if (!area.empty() && !(window->style & WS_CLIPCHILDREN)) { // it draws over its children
        const POINT origin = clientOrigin(*window);
        Region covered = area;
        // Invalid regions are in client points, the children's rectangles in screen points.
        covered.move(origin.x, origin.y);
        for (const auto& child : window->children)
            if (covered.touches(windowRectangle(*child)))
                invalidate(*child, covered, {.erase = true, .frame = true, .children = Invalidate::All});
    }
    const HDC context = openContext(*window, Area::Client, &area);
    if (window->eraseWanted) {
        // Cleared before the message, so that a new request made by the handler survives.
        window->eraseWanted = false;
        // An answer of 0 means that the handler did not erase, which leaves the job to the caller.
        // With an empty area no message is sent and fErase is false.
        paint->fErase =
            !area.empty() && deliver(*window, WM_ERASEBKGND, reinterpret_cast<WPARAM>(context)) == 0;
    }
    paint->hdc = context;
    paint->rcPaint = area.bounds();
    return context;
}

// Ends just the context; the region has been valid since BeginPaint.
BOOL EndPaint(HWND, const PAINTSTRUCT* paint) {
    if (!paint || !paint->hdc)
        return FALSE;
    removeContext(paint->hdc);
    return TRUE;
}

HDC GetDC(HWND handle) {
    const auto window = findWindow(handle);
    if (!handle || window.get() == &desktop())
        return openScreen();
    return window ? openContext(*window, Area::Client) : nullptr;
}

HDC GetWindowDC(HWND handle) {
    const auto window = findWindow(handle);
    if (!handle || window.get() == &desktop())
        return openScreen();
    return window ? openContext(*window, Area::Whole) : nullptr;
}

int ReleaseDC(HWND, HDC context) {
    if (!findContext(context))
        return 0;
    removeContext(context);
    return 1;
}

// Without `erase`, a request to erase from an earlier call stays in force.
BOOL InvalidateRect(HWND handle, const RECT* rectangle, BOOL erase) {
    return RedrawWindow(handle, rectangle, nullptr, RDW_INVALIDATE | (erase ? RDW_ERASE : 0));
}
BOOL ValidateRect(HWND handle, const RECT* rectangle) {
    return RedrawWindow(handle, rectangle, nullptr, RDW_VALIDATE | RDW_NOCHILDREN);
}

BOOL UpdateWindow(HWND handle) { return RedrawWindow(handle, nullptr, nullptr, RDW_UPDATENOW); }

BOOL RedrawWindow(HWND handle, const RECT* rectangle, HRGN region, UINT flags) {
    if (!handle) {
        // Each window is redrawn over its full place; rectangle and region are not looked at.
        for (const auto& top : topLevelWindows())
            later(top, [=] { redraw(top, Region(top->place), flags | RDW_ALLCHILDREN); });
        return TRUE;
    }
    const auto window = findWindow(handle);
    if (!window)
        return FALSE;
    // Computed before the work is queued, since the caller's rectangle and region need not outlive
    // this call.
    const Region area = onScreen(*window, rectangle, region);
    later(window, [=] { redraw(window, area, flags); });
    return TRUE;
}

BOOL ScrollWindow(HWND handle, int dx, int dy, const RECT* rectangle, const RECT* clip) {
    const auto window = findWindow(handle);
    if (!window)
        return FALSE;
    const bool withChildren = !rectangle;
    // Children are left out only if they stay where they are and the window clips them; otherwise
    // their pixels move too.
    Region room = drawnRegion(*window, Area::Client, !withChildren && (window->style & WS_CLIPCHILDREN));
    if (clip)
        room &= onScreen(*window, clip);
    const Region scrolled = rectangle ? room & onScreen(*window, rectangle) : room;
    // With a client area 100 high and dy = -20, the target is rows 0 to 80, and rows 80 to 100
    // become invalid below.
    Region target = scrolled;
    target.move(dx, dy);
    target &= room;
    movePixels(*window, target, dx, dy);

    // What was to be painted moves along, and so do the children.
    const POINT origin = clientOrigin(*window);
    // Has to be computed before validate clears the target.
    Region waiting = window->invalid;
    waiting.move(origin.x, origin.y);
    waiting &= scrolled;
    waiting.move(dx, dy);
    validate(*window, target, false);
    // A copy, so that the loops don't depend on the window's own list.
    const auto children = withChildren ? window->children : std::vector<std::shared_ptr<Window>>();
    for (const auto& child : children)
        OffsetRect(&child->place, dx, dy);
    invalidate(*window, (scrolled - target) | (waiting & room), {.erase = true, .children = Invalidate::All});
    // Told last, when places and invalid regions are already up to date.
    for (const auto& child : children)
        tellMoved(*child);
    return TRUE;
}
