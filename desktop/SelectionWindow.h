// An invisible window on the X server through which data go from program to program, on a connection of its
// own. XCB is used for it because a request that comes too late is an event there, while Xlib would end the
// program.
#pragma once

#include "desktop/ClipboardTypes.h"

#include <xcb/xcb.h>

#include <map>
#include <mutex>

namespace desktop {

class SelectionWindow {
public:
    SelectionWindow();
    ~SelectionWindow();
    SelectionWindow(const SelectionWindow&) = delete;
    SelectionWindow& operator=(const SelectionWindow&) = delete;

    xcb_atom_t Atom(const std::string& name);
    std::string NameOf(xcb_atom_t atom) const;
    void Send(xcb_window_t receiver, xcb_client_message_event_t message) const;

    xcb_connection_t* const connection; // never null, but without a server nothing comes of the calls
    const xcb_window_t window;

private:
    std::mutex lock;
    std::map<std::string, xcb_atom_t> atoms;
};

template <class Reply>
std::unique_ptr<Reply, decltype(&std::free)> Own(Reply* reply) {
    return {reply, std::free};
}

} // namespace desktop
