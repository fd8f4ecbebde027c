/*
 * Finds the resolution for the program's windows. Under X11, the person's own setting comes first,
 * then the size that the server states for the screen; the result stays between 96 and 384. Other
 * video drivers, or a server that can't be reached, give 96.
 */
#include "desktop/Resolution.h"

#include <SDL.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <string>
#include <string_view>

namespace desktop {

namespace {

constexpr int usual = 96;

// What the person has chosen for all programs; 0: nothing.
int chosenResolution(xcb_connection_t* server, xcb_window_t root) {
    const std::unique_ptr<xcb_get_property_reply_t, decltype(&std::free)> reply(
        xcb_get_property_reply(
            server,
            xcb_get_property(server, 0, root, XCB_ATOM_RESOURCE_MANAGER, XCB_ATOM_STRING, 0, UINT32_MAX / 4),
            nullptr),
        std::free);
    if (!reply)
        return 0;
    const std::string settings(static_cast<const char*>(xcb_get_property_value(reply.get())),
                               size_t(xcb_get_property_value_length(reply.get())));
    constexpr std::string_view name = "Xft.dpi:";
    const size_t at = settings.find(name);
    // Text that isn't a number gives 0, like a missing setting, and lets the caller measure the
    // screen.
    return at == std::string::npos ? 0 : std::atoi(&settings[at + name.size()]);
}

} // namespace

int Resolution() {
    if (std::string_view(SDL_GetCurrentVideoDriver()) != "x11")
        return usual; // the desktop enlarges the window itself
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> server(xcb_connect(nullptr, nullptr),
                                                                              xcb_disconnect);
    // xcb_connect returns an object even on failure, so the error has to be asked for, and the
    // object is released either way.
    if (xcb_connection_has_error(server.get()))
        return usual;
    const xcb_screen_t& screen = *xcb_setup_roots_iterator(xcb_get_setup(server.get())).data;
    int resolution = chosenResolution(server.get(), screen.root);
    if (resolution <= 0 && screen.height_in_millimeters) { // the server's: 96 unless it was told otherwise
        constexpr double millimetersPerInch = 25.4;
        constexpr int step = usual / 8; // whole millimeters are not exact
        // For example, 1440 pixels on 336 millimeters give 108.9, which is rounded to 108, the
        // nearest multiple of 12.
        const double stated = screen.height_in_pixels * millimetersPerInch / screen.height_in_millimeters;
        resolution = int(stated / step + 0.5) * step;
    }
    return std::clamp(resolution, usual, usual * 4);
}

} // namespace desktop
