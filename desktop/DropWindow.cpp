/*
 * Walks down the X window tree under a point until it meets a window that announces XDND, and
 * finds out which window gets the messages for it. The desktop's root window is asked last. Each
 * step waits for the X server's reply, and a step without one counts as nothing found.
 */
#include "desktop/DropWindow.h"

#include <algorithm>

namespace desktop {

namespace {

constexpr uint32_t oldest = 3, newest = 5; // versions of the protocol that are still in use

uint32_t propertyOf(SelectionWindow& server, xcb_window_t window, const char* name) {
    const auto reply = Own(xcb_get_property_reply(
        server.connection,
        xcb_get_property(server.connection, 0, window, server.Atom(name), XCB_GET_PROPERTY_TYPE_ANY, 0, 1),
        nullptr));
    // A missing property, one of another format and a stored 0 all give 0, which callers take as
    // "none".
    return reply && reply->format == 32 && reply->value_len
               ? *static_cast<const uint32_t*>(xcb_get_property_value(reply.get()))
               : 0;
}

// Another window may stand in for this one, and says so itself, too: it could be the number of one that has
// gone.
DropWindow takerOf(SelectionWindow& server, xcb_window_t window) {
    const xcb_window_t proxy = propertyOf(server, window, "XdndProxy");
    const xcb_window_t receiver = proxy && propertyOf(server, proxy, "XdndProxy") == proxy ? proxy : window;
    const uint32_t version = propertyOf(server, receiver, "XdndAware");
    // A window that announces 2 is passed over; one that announces 6 is spoken to in version 5.
    return version < oldest ? DropWindow() : DropWindow{window, receiver, std::min(version, newest)};
}

} // namespace

std::optional<DropWindow> FindDropWindow(SelectionWindow& server, xcb_window_t own, POINT point) {
    if (xcb_connection_has_error(server.connection))
        return {};
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(server.connection)).data->root;
    const auto placeIn = [&](xcb_window_t window, xcb_window_t from, POINT at) {
        return Own(xcb_translate_coordinates_reply(
            server.connection,
            xcb_translate_coordinates(server.connection, from, window, int16_t(at.x), int16_t(at.y)),
            nullptr));
    };
    auto place = placeIn(root, own, point);
    if (!place)
        return {};
    const POINT onDesktop{place->dst_x, place->dst_y};
    DropWindow found;
    // From a window manager's frame inwards.
    while (place && place->child && !found.window) {
        const xcb_window_t inner = place->child;
        if (inner == own)
            return {};
        found = takerOf(server, inner);
        place = placeIn(inner, root, onDesktop);
    }
    if (!found.window)
        found = takerOf(server, root);
    // `window` may still be 0 here. DragOut then makes a target that refuses the drop, whereas the
    // empty result above gives it no target at all.
    found.point = onDesktop;
    return found;
}

} // namespace desktop
