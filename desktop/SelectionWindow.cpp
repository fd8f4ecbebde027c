/*
 * Holds a connection to the X server with a window that is never mapped, and the calls on it that
 * the reader and the owner of a selection share. Atom keeps what it has learnt, since each new
 * name costs a round trip to the server.
 */
#include "desktop/SelectionWindow.h"

#include <cstdlib>

namespace desktop {

SelectionWindow::SelectionWindow()
    : connection(xcb_connect(nullptr, nullptr)), window(xcb_generate_id(connection)) {
    // Even a failed xcb_connect returns an object that must be disconnected, but it has no screens
    // to read.
    if (xcb_connection_has_error(connection))
        return;
    const xcb_screen_t* const screen = xcb_setup_roots_iterator(xcb_get_setup(connection)).data;
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_create_window(connection, XCB_COPY_FROM_PARENT, window, screen->root, -1, -1, 1, 1, 0,
                      XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
}

SelectionWindow::~SelectionWindow() { xcb_disconnect(connection); }

xcb_atom_t SelectionWindow::Atom(const std::string& name) {
    const std::lock_guard guard(lock);
    // A new name starts as 0 and stays so when the server doesn't answer, so the next call asks
    // again.
    xcb_atom_t& atom = atoms[name];
    if (!atom)
        if (const auto reply = Own(xcb_intern_atom_reply(
                connection, xcb_intern_atom(connection, 0, uint16_t(name.size()), name.c_str()), nullptr)))
            atom = reply->atom;
    return atom;
}

std::string SelectionWindow::NameOf(xcb_atom_t atom) const {
    // The name has no terminating zero, so its length is needed.
    const auto reply = Own(xcb_get_atom_name_reply(connection, xcb_get_atom_name(connection, atom), nullptr));
    return reply ? std::string(xcb_get_atom_name_name(reply.get()),
                               size_t(xcb_get_atom_name_name_length(reply.get())))
                 : "";
}

void SelectionWindow::Send(xcb_window_t receiver, xcb_client_message_event_t message) const {
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 32;
    // With an empty event mask the message goes to the client that created the receiving window.
    xcb_send_event(connection, 0, receiver, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char*>(&message));
    xcb_flush(connection);
}

} // namespace desktop
