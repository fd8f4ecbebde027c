/*
 * Keeps device contexts and drawing objects in two handle tables, and carries out the calls that
 * change or ask for a context's state. A call turns its handle into a shared pointer, works on the
 * DrawState behind it, and answers an unknown handle with its own failure value. Clips are held in
 * device points, so rectangles from callers pass through toDevice first and boxes go back through
 * toLogical. SaveDC and RestoreDC copy the whole DrawState, whose pointers share ownership of what
 * is selected. Targets lie outside that state and are derived again when a memory context gets
 * another bitmap.
 */
#include "platform/gdi/Context.h"

#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/Font.h"
#include "platform/gdi/Painter.h"
#include "platform/gdi/Stock.h"

#include <algorithm>
#include <utility>

using namespace platform;

namespace platform {

namespace {

HandleTable<Context>& contexts() {
    static auto& table = lasting<HandleTable<Context>>(contextHandles);
    return table;
}
HandleTable<DrawingObject>& objects() {
    static auto& table = lasting<HandleTable<DrawingObject>>(drawingHandles);
    return table;
}

// Keeps the inherited describe, so GetObject returns 0 for a region.
struct RegionObject : DrawingObject {
    Region region;
    DWORD type() const override { return OBJ_REGION; }
};

// Stands for "no limit" once a context without a clip needs a real region to combine with.
const RECT everything{-farthest, -farthest, farthest, farthest};

// A region equals the region of its own bounds only when it is a single rectangle; an L-shape has
// a bounding box that covers more than it does, and so is complex.
int complexity(const Region& region) {
    return region.empty() ? NULLREGION : region == Region(region.bounds()) ? SIMPLEREGION : COMPLEXREGION;
}

// A mode outside the five leaves the region as it was.
void combine(Region& region, const Region& other, int mode) {
    switch (mode) {
    case RGN_AND:
        region &= other;
        break;
    case RGN_OR:
        region |= other;
        break;
    case RGN_XOR:
        region ^= other;
        break;
    case RGN_DIFF:
        region -= other;
        break;
    case RGN_COPY:
        region = other;
        break;
    }
}

int changeClip(HDC handle, const Region& region, int mode) {
    const auto context = findContext(handle);
    if (!context)
        return ERROR_REGION;
    // An absent clip means unlimited. RGN_DIFF or RGN_AND need something to start from: excluding
    // a rectangle from `everything` leaves all but that rectangle, while an empty region would
    // stay empty.
    if (!context->state.clip)
        context->state.clip = Region(everything);
    combine(*context->state.clip, region, mode);
    RECT box;
    // The answer describes the clip together with the visible parts of the targets, not the clip
    // alone.
    return GetClipBox(handle, &box);
}

// Leaves the context with exactly one target, at offset 0, so device points are the bitmap's own
// points. The pointer is moved last because the lines before it still read the bitmap.
void drawOn(Context& context, std::shared_ptr<Bitmap> bitmap) {
    const RECT whole{0, 0, bitmap->surface->width, bitmap->surface->height};
    context.device = whole;
    context.targets = {{bitmap->surface, {0, 0}, Region(whole)}};
    context.state.bitmap = std::move(bitmap);
}

// The setter for any value of a context: returns the previous value.
template <class T>
T exchange(HDC handle, T DrawState::*member, T value, T failure) {
    const auto context = findContext(handle);
    return context ? std::exchange(context->state.*member, value) : failure;
}
template <class T>
T get(HDC handle, T DrawState::*member, T failure) {
    const auto context = findContext(handle);
    return context ? context->state.*member : failure;
}
BOOL exchangePoint(HDC handle, POINT DrawState::*member, POINT value, POINT* former) {
    const auto context = findContext(handle);
    if (!context)
        return FALSE;
    // The old value has to be taken before the assignment below; callers that don't want it pass
    // null.
    if (former)
        *former = context->state.*member;
    context->state.*member = {kept(value.x), kept(value.y)};
    return TRUE;
}
// For an unknown handle `value` stays untouched.
BOOL getPoint(HDC handle, POINT DrawState::*member, POINT* value) {
    const auto context = findContext(handle);
    if (context)
        *value = context->state.*member;
    return context != nullptr;
}
BOOL movePoint(HDC handle, POINT DrawState::*member, int dx, int dy, POINT* former) {
    POINT now{};
    // The sums are formed in 64 bits, so a large origin plus a large step can't overflow before
    // kept() sees the result. For an unknown handle the second call doesn't run, and `former`
    // keeps its content.
    return getPoint(handle, member, &now) &&
           exchangePoint(handle, member, {kept(int64_t(now.x) + dx), kept(int64_t(now.y) + dy)}, former);
}

} // namespace

HGDIOBJ addObject(std::shared_ptr<DrawingObject> object) {
    // The reference is taken before the pointer moves into the table and stays good, since the
    // object itself doesn't move. The object learns its own handle so that SelectObject can return
    // it as the former one.
    DrawingObject& added = *object;
    return added.handle = handleFrom<HGDIOBJ>(objects().add(std::move(object)));
}
std::shared_ptr<DrawingObject> findObject(HGDIOBJ handle) { return objects().find(handle); }

// Pen, brush and font have to be there from the start: SelectObject and GetCurrentObject read the
// handle of the present one without a null check. The bitmap stays null until drawOn sets it.
Context::Context() {
    state.pen = findObjectOf<Pen>(stockObject(BLACK_PEN));
    state.brush = findObjectOf<Brush>(stockObject(WHITE_BRUSH));
    state.font = findObjectOf<Font>(stockObject(SYSTEM_FONT));
}

// With the window origin at x = 10 and the viewport origin at x = 100, logical 15 becomes 15 - 10
// + 100 = 105; toLogical brings 105 back to 15. The 64-bit sum keeps intermediate results from
// overflowing.
POINT Context::toDevice(POINT point) const {
    return {kept(int64_t(point.x) - state.windowOrigin.x + state.viewportOrigin.x),
            kept(int64_t(point.y) - state.windowOrigin.y + state.viewportOrigin.y)};
}
POINT Context::toLogical(POINT point) const {
    return {kept(int64_t(point.x) + state.windowOrigin.x - state.viewportOrigin.x),
            kept(int64_t(point.y) + state.windowOrigin.y - state.viewportOrigin.y)};
}
RECT Context::toDevice(const RECT& rectangle) const {
    const POINT from = toDevice(POINT{rectangle.left, rectangle.top});
    const POINT to = toDevice(POINT{rectangle.right, rectangle.bottom});
    return {from.x, from.y, to.x, to.y};
}
Region Context::paintable(const Target& target) const {
    return state.clip ? target.visible & *state.clip : target.visible;
}

std::shared_ptr<Context> findContext(HDC handle) { return contexts().find(handle); }

HDC addContext(std::shared_ptr<Context> context) {
    Context& added = *context;
    return added.handle = handleFrom<HDC>(contexts().add(std::move(context)));
}
// The context has already left the table when `ended` runs, so the callback can't find it by its
// handle, but the local pointer keeps the object alive until the call is over.
void removeContext(HDC handle) {
    if (const auto context = contexts().remove(handle); context && context->ended)
        context->ended();
}

// The pointer is borrowed: the shared one ends with this function, so the region lives only as
// long as something else, normally the table, holds its object. Don't keep it past a DeleteObject.
Region* findRegion(HRGN region) {
    const auto object = findObjectOf<RegionObject>(region);
    return object ? &object->region : nullptr;
}

} // namespace platform

HDC CreateCompatibleDC(HDC like) {
    auto context = std::make_shared<Context>();
    context->memory = true;
    if (const auto model = findContext(like)) {
        // A memory context made for a printer thus reports the printer's figures. Without a model
        // the array stays zero, and GetDeviceCaps answers for the screen.
        std::copy(std::begin(model->capabilities), std::end(model->capabilities), context->capabilities);
    }
    // From here on a memory context has a bitmap at all times, which SelectObject relies on when
    // it reads the former one's handle.
    drawOn(*context, findObjectOf<Bitmap>(stockObject(stockBitmap)));
    return addContext(std::move(context));
}

BOOL DeleteDC(HDC handle) {
    // Asked before the removal, after which the handle is unknown in any case.
    const bool known = findContext(handle) != nullptr;
    removeContext(handle);
    return known;
}

int SaveDC(HDC handle) {
    const auto context = findContext(handle);
    if (!context)
        return 0;
    // The copy shares ownership of pen, brush, font and bitmap, so DeleteObject also refuses
    // objects that only a saved state still uses. The result is the level, 1 for the first save.
    context->saved.push_back(context->state);
    return int(context->saved.size());
}

BOOL RestoreDC(HDC handle, int saved) {
    const auto context = findContext(handle);
    if (!context)
        return FALSE;
    // Negative numbers count back from the latest save: with three saved, -1 is level 3 and -3 is
    // level 1. Positive ones are levels themselves, and 0 falls out at the check below.
    const int64_t level = saved < 0 ? int64_t(context->saved.size()) + saved + 1 : saved;
    if (level < 1 || level > int64_t(context->saved.size()))
        return FALSE;
    context->state = std::move(context->saved[size_t(level - 1)]);
    // Drops the restored level and all later ones: going back to level 2 of 3 leaves one.
    context->saved.resize(size_t(level - 1));
    // Targets and device rectangle aren't in DrawState, so they have to follow the bitmap that
    // came back.
    if (context->memory)
        drawOn(*context, context->state.bitmap);
    return TRUE;
}

int GetDeviceCaps(HDC handle, int index) {
    const auto context = findContext(handle);
    if (!context || index < 0 || index >= int(std::size(context->capabilities)))
        return 0;
    // A filled array is recognised by its resolution; when that is zero the answers come from the
    // machine's screen.
    if (context->capabilities[LOGPIXELSX])
        return context->capabilities[index];
    const Machine& facts = machine();
    switch (index) {
    case DRIVERVERSION:
        return 0x4000;
    case TECHNOLOGY:
        return DT_RASDISPLAY;
    case HORZRES:
        return facts.screen.cx;
    case VERTRES:
        return facts.screen.cy;
    case HORZSIZE:
        // Pixels to millimetres, at 25.4 to the inch and with whole numbers: 1920 pixels at 96 dpi
        // give 1920 * 254 / 960 = 508.
        return MulDiv(facts.screen.cx, 254, facts.dpi * 10);
    case VERTSIZE:
        return MulDiv(facts.screen.cy, 254, facts.dpi * 10);
    case BITSPIXEL:
        return facts.bitsPerPixel;
    case PLANES:
        return 1;
    case NUMCOLORS:
        return -1;
    case RASTERCAPS:
        return RC_BITBLT | RC_DI_BITMAP | RC_DIBTODEV | RC_STRETCHBLT | RC_STRETCHDIB;
    case LOGPIXELSX:
    case LOGPIXELSY:
        return facts.dpi;
    }
    return 0;
}

HWND WindowFromDC(HDC handle) {
    const auto context = findContext(handle);
    return context ? context->window : nullptr;
}

HGDIOBJ SelectObject(HDC handle, HGDIOBJ selected) {
    const auto context = findContext(handle);
    const auto object = findObject(selected);
    if (!context || !object)
        return nullptr;
    DrawState& state = context->state;
    HGDIOBJ former = nullptr;
    switch (object->type()) {
    case OBJ_PEN:
        // The temporary that std::exchange returns owns the former pen until the statement ends,
        // so its handle can be read even if nothing else holds it. The static casts rely on type()
        // matching the real class.
        former = std::exchange(state.pen, std::static_pointer_cast<Pen>(object))->handle;
        break;
    case OBJ_BRUSH:
        former = std::exchange(state.brush, std::static_pointer_cast<Brush>(object))->handle;
        break;
    case OBJ_FONT:
        former = std::exchange(state.font, std::static_pointer_cast<Font>(object))->handle;
        break;
    case OBJ_BITMAP:
        // Only memory contexts take a bitmap; for others the result is null and nothing changes.
        // The former handle is read first because drawOn replaces the pointer.
        if (context->memory) {
            former = state.bitmap->handle;
            drawOn(*context, std::static_pointer_cast<Bitmap>(object));
        }
        break;
    case OBJ_REGION:
        // For a region the result is the complexity code in the form of a handle, not a former
        // object. The clip takes a copy, so the region can be deleted right afterwards.
        former = handleFrom<HGDIOBJ>(uint32_t(SelectClipRgn(handle, static_cast<HRGN>(selected))));
        break;
    }
    return former;
}

HGDIOBJ GetCurrentObject(HDC handle, UINT type) {
    const auto context = findContext(handle);
    if (!context)
        return nullptr;
    switch (type) {
    case OBJ_PEN:
        return context->state.pen->handle;
    case OBJ_BRUSH:
        return context->state.brush->handle;
    case OBJ_FONT:
        return context->state.font->handle;
    case OBJ_BITMAP:
        return context->state.bitmap ? context->state.bitmap->handle : nullptr;
    }
    return nullptr;
}

// The bitmap that new memory contexts start with is internal and isn't handed out here.
HGDIOBJ GetStockObject(int index) { return index == stockBitmap ? nullptr : stockObject(index); }

BOOL DeleteObject(HGDIOBJ handle) {
    const auto object = findObject(handle);
    if (!object)
        return FALSE;
    // Reports success and keeps the object, since contexts share the stock ones.
    if (object->stock)
        return TRUE;
    // Beside the table and this function, only contexts hold on to objects.
    if (object.use_count() > 2)
        return FALSE;
    objects().remove(handle);
    return TRUE;
}

int GetObjectW(HGDIOBJ handle, int size, void* description) {
    const auto object = findObject(handle);
    return object ? object->describe(size, description) : 0;
}

DWORD GetObjectType(HGDIOBJ handle) {
    if (const auto object = findObject(handle))
        return object->type();
    // Contexts live in a table of their own, so they are tried after the objects.
    const auto context = findContext(static_cast<HDC>(handle));
    return !context ? 0 : context->memory ? OBJ_MEMDC : OBJ_DC;
}

BOOL UnrealizeObject(HGDIOBJ object) { return findObject(object) != nullptr; }

COLORREF SetTextColor(HDC context, COLORREF colour) {
    return exchange(context, &DrawState::textColour, colour, CLR_INVALID);
}
COLORREF GetTextColor(HDC context) { return get(context, &DrawState::textColour, CLR_INVALID); }
COLORREF SetBkColor(HDC context, COLORREF colour) {
    return exchange(context, &DrawState::backgroundColour, colour, CLR_INVALID);
}
COLORREF GetBkColor(HDC context) { return get(context, &DrawState::backgroundColour, CLR_INVALID); }
int SetBkMode(HDC context, int mode) { return exchange(context, &DrawState::backgroundMode, mode, 0); }
int SetROP2(HDC context, int operation) { return exchange(context, &DrawState::rop2, operation, 0); }

// MM_TEXT is the only mode, so it is also the former one that a successful call returns; 0 means
// failure.
int SetMapMode(HDC context, int mode) { return findContext(context) && mode == MM_TEXT ? MM_TEXT : 0; }

BOOL SetViewportOrgEx(HDC context, int x, int y, POINT* former) {
    return exchangePoint(context, &DrawState::viewportOrigin, {x, y}, former);
}
BOOL GetViewportOrgEx(HDC context, POINT* origin) {
    return getPoint(context, &DrawState::viewportOrigin, origin);
}
BOOL OffsetViewportOrgEx(HDC context, int dx, int dy, POINT* former) {
    return movePoint(context, &DrawState::viewportOrigin, dx, dy, former);
}
BOOL SetWindowOrgEx(HDC context, int x, int y, POINT* former) {
    return exchangePoint(context, &DrawState::windowOrigin, {x, y}, former);
}
BOOL SetBrushOrgEx(HDC context, int x, int y, POINT* former) {
    return exchangePoint(context, &DrawState::brushOrigin, {x, y}, former);
}

BOOL LPtoDP(HDC handle, POINT* points, int count) {
    const auto context = findContext(handle);
    // A count of zero or less converts nothing, yet the call succeeds if the context is known.
    for (int i = 0; context && i < count; ++i)
        points[i] = context->toDevice(points[i]);
    return context != nullptr;
}
BOOL DPtoLP(HDC handle, POINT* points, int count) {
    const auto context = findContext(handle);
    for (int i = 0; context && i < count; ++i)
        points[i] = context->toLogical(points[i]);
    return context != nullptr;
}

int GetClipBox(HDC handle, RECT* box) {
    const auto context = findContext(handle);
    if (!context)
        return ERROR_REGION;
    Region drawable;
    // A context may draw into several surfaces, so the box is that of all their paintable parts
    // together.
    for (const Target& target : context->targets)
        drawable |= context->paintable(target);
    const RECT bounds = drawable.bounds();
    const POINT from = context->toLogical(POINT{bounds.left, bounds.top});
    // An empty region yields a zero box below instead of one shifted by the origins.
    const POINT to = context->toLogical(POINT{bounds.right, bounds.bottom});
    *box = drawable.empty() ? RECT{0, 0, 0, 0} : RECT{from.x, from.y, to.x, to.y};
    return complexity(drawable);
}

int SelectClipRgn(HDC context, HRGN region) { return ExtSelectClipRgn(context, region, RGN_COPY); }

int ExtSelectClipRgn(HDC handle, HRGN handleOfRegion, int mode) {
    // The region is taken as device points, without the conversion that the rectangle functions
    // do.
    if (const Region* region = findRegion(handleOfRegion))
        return changeClip(handle, *region, mode);
    const auto context = findContext(handle);
    // A null region is accepted only with RGN_COPY, where it removes the clip. Other modes have
    // nothing to combine, and a handle that isn't null but names no region is an error.
    if (!context || handleOfRegion || mode != RGN_COPY)
        return ERROR_REGION;
    context->state.clip.reset();
    RECT box;
    return GetClipBox(handle, &box);
}

int IntersectClipRect(HDC handle, int left, int top, int right, int bottom) {
    const auto context = findContext(handle);
    // The rectangle comes in logical points and the clip is kept in device points.
    return context ? changeClip(handle, Region(context->toDevice(RECT{left, top, right, bottom})), RGN_AND)
                   : ERROR_REGION;
}
int ExcludeClipRect(HDC handle, int left, int top, int right, int bottom) {
    const auto context = findContext(handle);
    return context ? changeClip(handle, Region(context->toDevice(RECT{left, top, right, bottom})), RGN_DIFF)
                   : ERROR_REGION;
}

BOOL RectVisible(HDC handle, const RECT* rectangle) {
    const auto context = findContext(handle);
    return context &&
           std::any_of(context->targets.begin(), context->targets.end(), [&](const Target& target) {
               return context->paintable(target).touches(context->toDevice(*rectangle));
           });
}
BOOL PtVisible(HDC context, int x, int y) {
    // Right and bottom are exclusive, so this covers one pixel.
    const RECT pixel{x, y, x + 1, y + 1};
    return RectVisible(context, &pixel);
}

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    auto object = std::make_shared<RegionObject>();
    // Corners may come in any order; Region gets them sorted.
    object->region = Region(
        RECT{std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)});
    return static_cast<HRGN>(addObject(std::move(object)));
}
HRGN CreateRectRgnIndirect(const RECT* rectangle) {
    return CreateRectRgn(rectangle->left, rectangle->top, rectangle->right, rectangle->bottom);
}

int CombineRgn(HRGN result, HRGN one, HRGN other, int mode) {
    Region* const target = findRegion(result);
    const Region* const first = findRegion(one);
    // RGN_COPY ignores `other`, which may then be null.
    const Region* const second = mode == RGN_COPY ? first : findRegion(other);
    if (!target || !first || !second)
        return ERROR_REGION;
    // Worked out in a copy because `result` may be the same region as `one` or `other`.
    Region combined = *first;
    combine(combined, *second, mode);
    *target = std::move(combined);
    return complexity(*target);
}

int OffsetRgn(HRGN handle, int dx, int dy) {
    Region* region = findRegion(handle);
    if (!region)
        return ERROR_REGION;
    region->move(dx, dy);
    return complexity(*region);
}

int GetRgnBox(HRGN handle, RECT* box) {
    const Region* region = findRegion(handle);
    if (!region)
        return ERROR_REGION;
    *box = region->bounds();
    return complexity(*region);
}

BOOL PtInRegion(HRGN handle, int x, int y) {
    const Region* region = findRegion(handle);
    return region && region->contains({x, y});
}
