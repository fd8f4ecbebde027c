/*
 * Works out which part of a window can be seen, records what has to be painted and sends the
 * messages for it. drawnRegion is the base: contexts are clipped to it and invalidate marks
 * nothing outside it. invalidate also raises the queue's paintWanted, without which nextToPaint
 * doesn't search; paintNow and eraseNow walk down the windows directly instead. Pixels live in one
 * surface for each top-level window, which its children share; fitSurface sizes it and movePixels
 * shifts parts of it.
 */
#include "platform/user/Painting.h"

#include "platform/core/Machine.h"
#include "platform/gdi/Context.h"
#include "platform/user/InputState.h"
#include "platform/user/Window.h"

#include <cstring>

namespace platform {

namespace {

bool isShownChild(const Window& window) { return window.style & WS_VISIBLE; }

bool needsPaint(const Window& window) { return window.frameInvalid || !window.invalid.empty(); }

// Depth first: a window before its children, and the lowest child first, as the lists start with
// the topmost. A hidden window, or one with redrawing off, hides its whole subtree; one that the
// filter refuses is still searched for children.
std::shared_ptr<Window> nextToPaint(const std::shared_ptr<Window>& window, const MessageFilter& filter) {
    if (!(window->style & WS_VISIBLE) || window->redrawOff)
        return nullptr;
    if (needsPaint(*window) && filter.takes(window->handle))
        return window;
    for (auto child = window->children.rbegin(); child != window->children.rend(); ++child)
        if (auto found = nextToPaint(*child, filter))
            return found;
    return nullptr;
}

template <class Function>
void forChildrenFromBelow(const Window& window, Function function) {
    // A copy, because the handlers that `function` runs may create, destroy or reorder children.
    const auto children = window.children;
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if ((*child)->alive)
            function(*child);
}

void eraseBackground(Window& window) {
    // The region stays invalid, since erasing doesn't replace WM_PAINT.
    Region area = window.invalid;
    const HDC context = openContext(window, Area::Client, &area);
    // An answer of 0 keeps the request, so BeginPaint will send the message again.
    window.eraseWanted = deliver(window, WM_ERASEBKGND, reinterpret_cast<WPARAM>(context)) == 0;
    removeContext(context);
}

} // namespace

bool isDrawn(const Window& window) {
    // Every ancestor has to be visible with redrawing on, but being minimized counts only for the
    // outermost window.
    for (const Window* at = &window; at; at = at->parent)
        if (!(at->style & WS_VISIBLE) || at->redrawOff || (!at->parent && (at->style & WS_MINIMIZE)))
            return false;
    return true;
}

Region drawnRegion(const Window& window, Area area, bool lessChildren) {
    if (!isDrawn(window))
        return {};
    Region drawn(area == Area::Client ? clientRectangle(window) : windowRectangle(window));
    if (lessChildren) // they cover nothing of the window's frame and scroll bars
        for (const auto& child : window.children)
            if (isShownChild(*child))
                drawn -= Region(windowRectangle(*child)) & Region(clientRectangle(window));
    // On each level the siblings above are taken out, then the rest is cut to the parent's client
    // area. The loop stops at the top-level window, so other top-level windows take nothing away:
    // each has its own surface.
    for (const Window* at = &window; at->parent; at = at->parent) {
        if (at->style & WS_CLIPSIBLINGS) {
            for (const auto& above : at->parent->children) {
                // Siblings above come earlier in the list, so the window itself marks the end of
                // them.
                if (above.get() == at)
                    break;
                if (isShownChild(*above))
                    drawn -= Region(windowRectangle(*above));
            }
        }
        drawn &= Region(clientRectangle(*at->parent));
    }
    return drawn;
}

HDC openContext(Window& window, Area area, const Region* within) {
    const RECT place = area == Area::Client ? clientRectangle(window) : windowRectangle(window);
    const Window& top = topLevelOf(window);
    // The offset leads from context points to the surface: a client area at (110, 80) in a
    // top-level window at (100, 50) gets (10, 30).
    Target target{top.surface,
                  {place.left - top.place.left, place.top - top.place.top},
                  drawnRegion(window, area, window.style & WS_CLIPCHILDREN)};
    // From screen points to the context's own, in which `within` is given as well.
    target.visible.move(-place.left, -place.top);
    if (within)
        target.visible &= *within;
    auto context = std::make_shared<Context>();
    context->window = window.handle;
    context->device = {0, 0, place.right - place.left, place.bottom - place.top};
    // Without a surface the caller still gets a context, but one with no target.
    if (target.surface)
        context->targets.push_back(std::move(target));
    return addContext(std::move(context));
}

void invalidate(Window& window, const Region& area, Invalidate how) {
    if (area.empty() || !isDrawn(window))
        return;
    const bool clips = window.style & WS_CLIPCHILDREN;
    const POINT origin = clientOrigin(window);
    // Where the window clips its children, their places are not marked as its own.
    Region inner = area & drawnRegion(window, Area::Client, clips);
    if (!inner.empty()) {
        inner.move(-origin.x, -origin.y);
        window.invalid |= inner;
        window.eraseWanted |= how.erase;
    }
    // The frame is marked only if the area touches the window and also reaches beyond its client
    // area.
    if (how.frame && !(area - Region(clientRectangle(window))).empty() &&
        area.touches(windowRectangle(window)))
        window.frameInvalid = true;
    queueOf(*window.thread).paintWanted = true;

    if (how.children == Invalidate::None || (clips && how.children != Invalidate::All))
        return;
    // `how` is a copy, so this changes only what the descendants get.
    how.frame = true;
    how.children = Invalidate::All; // what draws over a child also draws over that child's children
    for (const auto& child : window.children)
        if (area.touches(windowRectangle(*child)))
            invalidate(*child, area, how);
}

void validate(Window& window, const Region& area, bool children) {
    const POINT origin = clientOrigin(window);
    Region inner = area;
    inner.move(-origin.x, -origin.y);
    // The mark on the frame is not affected.
    window.invalid -= inner;
    if (window.invalid.empty())
        window.eraseWanted = false;
    if (children)
        for (const auto& child : window.children)
            validate(*child, area, true);
}

// The parent's own frame is left alone, but children under the area get theirs marked, even if the
// parent clips them.
void uncover(Window& parent, const Region& area) {
    invalidate(parent, area, {.erase = true, .frame = false, .children = Invalidate::All});
}

void paintFrameNow(Window& window) {
    if (window.frameInvalid) {
        // Cleared first, so that a mark set by the handler isn't lost.
        window.frameInvalid = false;
        deliver(window, WM_NCPAINT, 1);
    }
}

void eraseNow(const std::shared_ptr<Window>& window) {
    if (!window->alive || !isDrawn(*window))
        return;
    paintFrameNow(*window);
    // Checked again, because the frame's handler may have destroyed the window or validated it.
    if (window->alive && window->eraseWanted && !window->invalid.empty())
        eraseBackground(*window);
    forChildrenFromBelow(*window, eraseNow);
}

void paintNow(const std::shared_ptr<Window>& window) {
    if (!window->alive || !isDrawn(*window))
        return;
    paintFrameNow(*window);
    // Sent once, whether or not the handler validates; what stays invalid is found by nextToPaint
    // later.
    if (window->alive && !window->invalid.empty())
        deliver(*window, WM_PAINT);
    forChildrenFromBelow(*window, paintNow);
}

std::shared_ptr<Window> nextToPaint(HWND filterWindow) {
    Change change;
    Queue& queue = currentQueue();
    if (!queue.paintWanted)
        return nullptr;
    const MessageFilter filter{filterWindow};
    const auto& tops = desktop().children;
    for (auto top = tops.rbegin(); top != tops.rend(); ++top)
        if (isHome(**top) && !((*top)->style & WS_MINIMIZE))
            if (auto found = nextToPaint(*top, filter))
                return found;
    // Only a search without a filter proves that nothing is left; a filtered one says nothing
    // about the other windows.
    if (!filterWindow)
        queue.paintWanted = false;
    return nullptr;
}

// A window that is no longer top-level gives up its surface, as it draws into that of its
// top-level window.
void fitSurface(Window& window) {
    if (!isTopLevel(window)) {
        window.surface = nullptr;
        return;
    }
    const int width = window.place.right - window.place.left, height = window.place.bottom - window.place.top;
    const auto former = window.surface;
    if (former && former->width == width && former->height == height)
        return;
    window.surface = Surface::create(width, height, PixelFormat::Rgb32);
    if (!window.surface)
        return;
    // New area starts white, then the common top left part is copied: from 300 x 200 to 400 x 150,
    // that is 150 rows of 300 pixels with 4 bytes each.
    memset(window.surface->memory(), 0xFF, window.surface->size());
    for (int y = 0; former && y < std::min(height, former->height); ++y)
        memcpy(window.surface->row(y), former->row(y), size_t(std::min(width, former->width)) * 4);
}

void movePixels(Window& window, const Region& target, int dx, int dy) {
    const Window& top = topLevelOf(window);
    if (!top.surface)
        return;
    Surface& surface = *top.surface;
    // Nothing outside the surface can move, nor come from there.
    const RECT whole{0, 0, surface.width, surface.height};
    // `reachable` holds the places whose source lies within the surface: for a width of 200 and dx
    // = 30 it spans 30 to 230, so only 30 to 200 can be filled.
    Region inside(whole), reachable(whole);
    reachable.move(dx, dy);
    Region moved = target;
    moved.move(-top.place.left, -top.place.top);
    moved &= inside;
    moved &= reachable;
    const RECT reach = moved.bounds();
    UnionRect(&surface.touched, &surface.touched, &reach);
    // In an order in which no pixel is overwritten before it was read.
    auto parts = moved.rectangles();
    // Moving down starts with the lowest parts, moving right with the rightmost.
    std::sort(parts.begin(), parts.end(), [&](const RECT& one, const RECT& other) {
        if (one.top != other.top)
            return dy > 0 ? one.top > other.top : one.top < other.top;
        return dx > 0 ? one.left > other.left : one.left < other.left;
    });
    for (const RECT& part : parts) {
        const int rows = part.bottom - part.top;
        for (int i = 0; i < rows; ++i) {
            // Within a part the same holds for rows: with dy = 5, row 10 reads row 5 and so must
            // come before row 5 is overwritten. memmove copes with overlap inside one row.
            const int y = dy > 0 ? part.bottom - 1 - i : part.top + i;
            memmove(surface.row(y) + size_t(part.left) * 4, surface.row(y - dy) + size_t(part.left - dx) * 4,
                    size_t(part.right - part.left) * 4);
        }
    }
}

} // namespace platform
