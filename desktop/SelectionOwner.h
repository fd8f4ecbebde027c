// Gives other programs what lies on the platform's clipboard or is dragged to them, in the moment in which
// they ask for it. They may ask at any time, so a thread waits for them.
#pragma once

#include "desktop/SelectionWindow.h"
#include "platform/core/Thread.h"

#include <functional>
#include <list>
#include <thread>

namespace desktop {

class SelectionOwner {
public:
    using Render = std::function<Bytes(const std::string& type)>;
    using Hear = std::function<void(const xcb_client_message_event_t&)>;

    // `render`, and `hear` for what other programs send to the window, are called on the thread that makes
    // this object. While that is busy, the others wait for `patience` milliseconds.
    SelectionOwner(std::string selection, DWORD patience, Render render, Hear hear = {});
    ~SelectionOwner();

    void Offer(std::vector<std::string> types, xcb_timestamp_t time); // takes the selection over
    SelectionWindow& Window() { return own; }

private:
    // Data too large for one property go piece by piece: the next one when the last has been taken.
    struct Transfer {
        xcb_window_t receiver;
        xcb_atom_t property, type;
        Bytes data;
        size_t sent = 0;
    };

    void serve();
    void answer(const xcb_selection_request_event_t& request);
    bool write(xcb_window_t receiver, xcb_atom_t property, xcb_atom_t target);
    void put(xcb_window_t receiver, xcb_atom_t property, xcb_atom_t type, uint8_t bits, const void* data,
             size_t count);
    void sendNext(xcb_window_t receiver, xcb_atom_t property);

    const std::string selection;
    const DWORD patience;
    const Render render;
    const Hear hear;
    const std::shared_ptr<platform::Thread> renderer;
    SelectionWindow own;
    std::mutex lock;
    std::vector<std::string> offered; // under the lock, like the time
    xcb_timestamp_t since = 0;
    std::list<Transfer> transfers;
    bool ended = false; // changed under a Change
    std::thread thread;
};

} // namespace desktop
