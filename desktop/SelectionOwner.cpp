/*
 * Answers other X programs' requests for a selection, on a thread that waits for their events.
 * Offer stores the types and takes the selection; serve then passes each request to answer, which
 * has write put the data into a property of the asker's window and reports the outcome. The data
 * come from render on the thread that built the object, while the serving thread waits. Larger
 * data stay in transfers, which the serving thread alone touches, and sendNext continues them when
 * a property is deleted.
 */
#include "desktop/SelectionOwner.h"

#include <algorithm>
#include <memory>

namespace desktop {

static constexpr size_t pieceSize = 256 * 1024; // well below what every server takes at once

// The thread is the last member, so everything that serve uses has been built before it starts.
SelectionOwner::SelectionOwner(std::string selection, DWORD patience, Render render, Hear hear)
    : selection(std::move(selection)), patience(patience), render(std::move(render)), hear(std::move(hear)),
      renderer(platform::currentThread().shared_from_this()), thread([this] { serve(); }) {}

// The thread may be waiting for data from this one. When X has gone, it ends without a word.
SelectionOwner::~SelectionOwner() {
    // A message of type 0 to the own window makes serve leave its loop, where it may be waiting
    // for an event.
    own.Send(own.window, {.window = own.window});
    const auto hasEnded = [this] { return ended || xcb_connection_has_error(own.connection); };
    // When the connection fails, ended stays false and no Change wakes this wait, so the condition
    // is checked again after each time-out.
    while (!platform::wait(hasEnded, platform::after(100))) {
    }
    thread.join();
}

void SelectionOwner::Offer(std::vector<std::string> types, xcb_timestamp_t time) {
    {
        // The list is in place before the server names the new owner, so the first request already
        // finds it.
        const std::lock_guard guard(lock);
        offered = std::move(types);
        since = time;
    }
    xcb_set_selection_owner(own.connection, own.window, own.Atom(selection), time);
    Own(xcb_get_selection_owner_reply( // when it has come, everybody knows the new owner
        own.connection, xcb_get_selection_owner(own.connection, own.Atom(selection)), nullptr));
}

void SelectionOwner::serve() {
    while (const auto event = Own(xcb_wait_for_event(own.connection))) {
        // The top bit only marks events sent by a program: a client message arrives as 161, and
        // 161 & 0x7F is 33, XCB_CLIENT_MESSAGE.
        const int kind = event->response_type & 0x7F;
        if (kind == XCB_CLIENT_MESSAGE) {
            const auto& message = reinterpret_cast<const xcb_client_message_event_t&>(*event);
            if (!message.type) // from the destructor
                break;
            if (hear)
                platform::call(
                    *renderer, [hear = hear, message] { hear(message); }, platform::after(patience));
        } else if (kind == XCB_SELECTION_REQUEST) {
            answer(reinterpret_cast<const xcb_selection_request_event_t&>(*event));
        } else if (kind == XCB_PROPERTY_NOTIFY) {
            const auto& change = reinterpret_cast<const xcb_property_notify_event_t&>(*event);
            if (change.state == XCB_PROPERTY_DELETE)
                sendNext(change.window, change.atom);
        } else if (kind == XCB_DESTROY_NOTIFY) {
            const auto& gone = reinterpret_cast<const xcb_destroy_notify_event_t&>(*event);
            // A destroyed window deletes no more properties, so the rest of its data would stay
            // here unsent.
            transfers.remove_if([&](const Transfer& each) { return each.receiver == gone.window; });
        }
        // XCB buffers requests, so without this an answer could lie here while the thread waits
        // for the next event.
        xcb_flush(own.connection);
    }
    if (xcb_connection_has_error(own.connection)) // a Change would wake the display, which has gone
        return;
    const platform::Change change;
    ended = true;
}

void SelectionOwner::answer(const xcb_selection_request_event_t& request) {
    const xcb_atom_t property = request.property ? request.property : request.target; // of old programs
    xcb_selection_notify_event_t notice{};
    notice.response_type = XCB_SELECTION_NOTIFY;
    notice.time = request.time;
    notice.requestor = request.requestor;
    notice.selection = request.selection;
    notice.target = request.target;
    if (write(request.requestor, property, request.target))
        notice.property = property;
    xcb_send_event(own.connection, 0, request.requestor, XCB_EVENT_MASK_NO_EVENT,
                   reinterpret_cast<char*>(&notice));
}

bool SelectionOwner::write(xcb_window_t receiver, xcb_atom_t property, xcb_atom_t target) {
    // Copies let the lock go before render is waited for: its thread may be in Offer, which needs
    // the lock.
    std::unique_lock guard(lock);
    const std::vector<std::string> types = offered;
    const xcb_timestamp_t time = since;
    guard.unlock();
    if (target == own.Atom("TIMESTAMP"))
        return put(receiver, property, XCB_ATOM_INTEGER, 32, &time, 1), true;
    if (target == own.Atom("TARGETS")) {
        std::vector<xcb_atom_t> atoms{own.Atom("TARGETS"), own.Atom("TIMESTAMP")};
        for (const std::string& type : types)
            atoms.push_back(own.Atom(type));
        return put(receiver, property, XCB_ATOM_ATOM, 32, atoms.data(), atoms.size()), true;
    }
    const auto type =
        std::ranges::find(types, target, [&](const std::string& name) { return own.Atom(name); });
    if (type == types.end())
        return false;
    const auto data = std::make_shared<Bytes>(); // the renderer's own once the wait is given up
    const bool isRendered = platform::call(
        *renderer, [render = render, data, type = *type] { *data = render(type); },
        platform::after(patience));
    if (!isRendered || data->empty())
        return false;
    if (data->size() <= pieceSize)
        return put(receiver, property, target, 8, data->data(), data->size()), true;
    // This must precede the INCR property. The asker's deletion of that property calls for the
    // first piece, and the server reports it only to clients that have selected the event.
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    xcb_change_window_attributes(own.connection, receiver, XCB_CW_EVENT_MASK, &events);
    const auto size = uint32_t(data->size());
    transfers.push_back({receiver, property, target, std::move(*data)});
    return put(receiver, property, own.Atom("INCR"), 32, &size, 1), true;
}

void SelectionOwner::put(xcb_window_t receiver, xcb_atom_t property, xcb_atom_t type, uint8_t bits,
                         const void* data, size_t count) {
    xcb_change_property(own.connection, XCB_PROP_MODE_REPLACE, receiver, property, type, bits,
                        uint32_t(count), data);
}

void SelectionOwner::sendNext(xcb_window_t receiver, xcb_atom_t property) {
    // The deletion of another property, or of the last, empty piece, finds no transfer and is
    // ignored.
    const auto transfer = std::ranges::find_if(transfers, [&](const Transfer& each) {
        return each.receiver == receiver && each.property == property;
    });
    if (transfer == transfers.end())
        return;
    // 600000 bytes go as 262144, 262144 and 75712; the fourth call has 0 left and writes the empty
    // piece.
    const size_t size = std::min(pieceSize, transfer->data.size() - transfer->sent);
    put(receiver, property, transfer->type, 8, transfer->data.data() + transfer->sent, size);
    transfer->sent += size;
    if (size == 0) // which says that all has been sent
        transfers.erase(transfer);
}

} // namespace desktop
