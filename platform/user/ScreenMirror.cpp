// Pictures of the screen and of windows: the windows' surfaces in their order, then caret and drag image.
// These two are no part of any window's pixels, so nothing that is drawn or scrolled can damage them.
#include "platform/user/ScreenMirror.h"

#include "platform/core/Machine.h"
#include "platform/gdi/Context.h"
#include "platform/gdi/ImageList.h"
#include "platform/user/Drawing.h"
#include "platform/user/Paint.h"
#include "platform/user/Painting.h"
#include "platform/user/Queue.h"
#include "platform/user/System.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace platform {

namespace {

using Layer = ScreenMirror::Layer;

// Copies `part`, given in the source's coordinates, so that its corner lands on `to`. `room` is
// the target's area expressed in source coordinates: with part.left 10, to.x 30 and a target 100
// wide it spans -20 to 80, so columns 10 to 79 land on 30 to 99. The shift is taken before
// clipping, which may move the corner. Both surfaces must have 4 bytes a pixel.
void copy(const Surface& source, RECT part, Surface& target, POINT to) {
    const RECT known{0, 0, source.width, source.height},
        room{part.left - to.x, part.top - to.y, part.left - to.x + target.width,
             part.top - to.y + target.height};
    const POINT shift{to.x - part.left, to.y - part.top};
    if (!IntersectRect(&part, &part, &known) || !IntersectRect(&part, &part, &room))
        return;
    for (int y = part.top; y < part.bottom; ++y)
        memcpy(target.row(y + shift.y) + size_t(part.left + shift.x) * 4,
               source.row(y) + size_t(part.left) * 4, size_t(part.right - part.left) * 4);
}

std::vector<Layer> visibleLayers() {
    // Called for its effect: the desktop must have its surface and place before they are used as
    // the bottom layer.
    desktopSurface();
    std::vector<Layer> layers{{desktop().surface, desktop().place}};
    const auto& tops = desktop().children;
    // The children are kept with the topmost first, so walking them backwards yields the layers
    // from bottom to top, as compose and uncovered expect.
    for (auto top = tops.rbegin(); top != tops.rend(); ++top)
        if (isDrawn(**top) && (*top)->surface)
            layers.push_back({(*top)->surface, (*top)->place});
    return layers;
}

// What the top-level windows above that of `window` leave of the region.
Region uncovered(Region region, Window& window, const std::vector<Layer>& layers) {
    // Without layers, or if the window's top level is not among them, the search ends at end() and
    // the region comes back whole. caretRegion relies on this to ignore covering windows.
    const auto own = std::ranges::find(layers, topLevelOf(window).surface, &Layer::surface);
    for (auto above = own; above != layers.end(); ++above)
        if (above != own)
            region -= Region(above->place);
    return region;
}

// On the screen; empty while it blinks off. With `within` only a caret of that window counts, covered or not.
Region caretRegion(const Window* within, const std::vector<Layer>& layers = {}) {
    Region seen;
    // Each thread keeps a caret of its own, so all queues are asked and the result may hold
    // several bars.
    for (const auto& thread : allThreads()) {
        const CaretState caret = queueOf(*thread).caret;
        const auto window = findWindow(caret.window);
        if (!window || caret.hidden || (within && !isInside(window.get(), *within)))
            continue;
        const UINT blink = machine().caretBlinkTime;
        // The caret shows in even periods since `since` and is off in odd ones: with a blink time
        // of 500, 700 ms give 1 (off) and 1100 ms give 2 (on). A blink time of 0 keeps it on and
        // must be tested before the division.
        if (blink && (seat().now() - caret.since) / blink % 2)
            continue;
        const POINT origin = clientOrigin(*window);
        RECT bar{0, 0, caret.size.cx, caret.size.cy};
        OffsetRect(&bar, origin.x + caret.place.x, origin.y + caret.place.y);
        seen |= uncovered(Region(bar) & drawnRegion(*window, Area::Client, false), *window, layers);
    }
    return seen;
}

// Flips the 24 colour bits and leaves the top byte alone. A second call on the same pixels undoes
// the first, so a caret may be inverted only on pixels that were freshly copied.
void invert(Surface& picture, const Region& region) {
    for (const RECT& part : region.rectangles())
        for (int y = part.top; y < part.bottom; ++y)
            for (int x = part.left; x < part.right; ++x)
                picture.setPixel(x, y, picture.pixel(x, y) ^ 0x00FFFFFF);
}

// The image's position counts from the corner of its window's frame, or from the screen's corner
// without a window. With a frame at 100, a position of 40 and a hot spot of 8 the image begins at
// 132. An invisible image has an empty place, which lets update notice it appearing and vanishing.
RECT dragImagePlace() {
    const DragImage& image = dragImage();
    if (!image.visible)
        return {};
    const auto window = findWindow(image.window);
    const RECT frame = window ? windowRectangle(*window) : RECT{};
    int width = 0, height = 0;
    ImageList_GetIconSize(image.images, &width, &height);
    RECT place{0, 0, width, height};
    OffsetRect(&place, frame.left + image.position.x - image.hotSpot.x,
               frame.top + image.position.y - image.hotSpot.y);
    return place;
}

void compose(const std::shared_ptr<Surface>& picture, const Region& area, const std::vector<Layer>& layers,
             const Region& caret) {
    // `left` is what still has to be filled. Going from the top layer down and taking each layer's
    // place away afterwards, every pixel is copied at most once, from the topmost layer that
    // covers it.
    Region left = area;
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer) {
        for (RECT part : (left & Region(layer->place)).rectangles()) {
            // The corner on the screen is kept before the part is moved into the layer's own
            // coordinates, because copy needs both.
            const POINT corner{part.left, part.top};
            OffsetRect(&part, -layer->place.left, -layer->place.top);
            copy(*layer->surface, part, *picture, corner);
        }
        left -= Region(layer->place);
    }
    // Limited to `area`, whose pixels the loop has just renewed. Outside it the picture still
    // shows the caret inverted, and inverting again would wipe it out.
    invert(*picture, caret & area);
    // Drawn last, so the drag image lies over windows and caret. The temporary context exists only
    // because ImageList_Draw wants a device context.
    if (const RECT place = dragImagePlace(); area.touches(place)) {
        auto context = std::make_shared<Context>();
        context->device = {0, 0, picture->width, picture->height};
        context->targets.push_back({picture, {0, 0}, area});
        const HDC handle = addContext(std::move(context));
        ImageList_Draw(dragImage().images, dragImage().index, handle, place.left, place.top, ILD_TRANSPARENT);
        removeContext(handle);
    }
}

} // namespace

// Makes the desktop's surface on first use and again when the screen's size has changed; a new one
// holds only the background colour.
Surface& desktopSurface() {
    Window& root = desktop();
    const SIZE size = machine().screen;
    if (!root.surface || root.surface->width != size.cx || root.surface->height != size.cy) {
        root.place = root.client = {0, 0, size.cx, size.cy};
        root.surface = Surface::create(size.cx, size.cy, PixelFormat::Rgb32);
        const COLORREF colour = GetSysColor(COLOR_BACKGROUND);
        for (int x = 0; x < size.cx; ++x)
            root.surface->setPixel(x, 0, colour);
        // Only the first row is set pixel by pixel; the others are copies of it.
        for (int y = 1; y < size.cy; ++y)
            memcpy(root.surface->row(y), root.surface->row(0), root.surface->stride());
    }
    return *root.surface;
}

std::shared_ptr<Surface> screenPicture() {
    Change change;
    const std::vector<Layer> layers = visibleLayers();
    const RECT screen = desktop().place;
    auto picture = Surface::create(screen.right, screen.bottom, PixelFormat::Rgb32);
    // Passing the layers leaves out the parts of a caret that lie under other top-level windows.
    compose(picture, Region(screen), layers, caretRegion(nullptr, layers));
    return picture;
}

std::shared_ptr<Surface> windowPicture(HWND handle) {
    const auto window = findWindow(handle);
    if (!window)
        return nullptr;
    if (window.get() == &desktop())
        return screenPicture();
    const RECT place = windowRectangle(*window);
    const Window& top = topLevelOf(*window);
    auto picture = Surface::create(width(place), height(place), PixelFormat::Rgb32);
    // The pixels come from the top-level window's surface, not from the screen, so other top-level
    // windows over this one don't appear in the picture. Nor does the drag image.
    if (picture && top.surface) {
        RECT part = place;
        OffsetRect(&part, -top.place.left, -top.place.top);
        copy(*top.surface, part, *picture, {0, 0});
        // No layers are passed, so the caret is shown even where another window covers it. It
        // comes in screen coordinates and has to be moved to the picture's.
        Region caret = caretRegion(window.get());
        caret.move(-place.left, -place.top);
        invert(*picture, caret);
    }
    return picture;
}

Region ScreenMirror::update() {
    Change change;
    // The layers are compared slot by slot with those of the last update. Raising a window changes
    // every slot between its old and its new one, and the old and new places in these slots are
    // composed anew. On the first call there are no former layers, so all count as changed.
    const std::vector<Layer> former = std::exchange(layers, visibleLayers());
    const RECT screen = desktop().place;
    Region changed;
    for (size_t i = 0; i < std::max(former.size(), layers.size()); ++i) {
        const Layer before = i < former.size() ? former[i] : Layer{},
                    now = i < layers.size() ? layers[i] : Layer{};
        if (before.surface != now.surface || !EqualRect(&before.place, &now.place))
            changed |= Region(before.place) | Region(now.place);
    }
    for (const Layer& layer : layers) {
        // `touched` is in the surface's own coordinates and is emptied as it is read, so the next
        // update sees only later drawing.
        RECT touched = std::exchange(layer.surface->touched, {});
        OffsetRect(&touched, layer.place.left, layer.place.top);
        changed |= Region(touched);
    }
    Region blinked = std::exchange(caret, caretRegion(nullptr, layers));
    // The symmetric difference of old and new caret: only what appeared or vanished counts, and a
    // caret that stays as it was adds nothing.
    changed |= blinked ^= caret;
    if (const RECT before = std::exchange(dragged, dragImagePlace()); !EqualRect(&before, &dragged))
        changed |= Region(before) | Region(dragged);

    if (!pixels || pixels->width != screen.right || pixels->height != screen.bottom)
        pixels = Surface::create(screen.right, screen.bottom,
                                 PixelFormat::Rgb32); // the desktop's layer is new too
    // Windows may reach beyond the screen's edge; the region returned names only pixels that the
    // picture has.
    changed &= Region(screen);
    compose(pixels, changed, layers, caret);
    return changed;
}

// Looks at the calling thread's caret only. The result is the next multiple of the blink time
// after `since`: with since 1000, blink 500 and now 1700 it is 1700 + 500 - 200 = 2000.
Moment ScreenMirror::nextBlink() const {
    const CaretState& state = currentQueue().caret;
    const Moment now = seat().now(), blink = machine().caretBlinkTime;
    return state.window && !state.hidden && blink ? now + blink - (now - state.since) % blink : never;
}

} // namespace platform
