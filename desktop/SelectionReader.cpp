/*
 * Fetches the contents of a selection by asking its owner to write them into a property of a
 * window of its own. Read sends the question, waits for the answer and takes the property, once or
 * piece by piece; Types is a Read of the list of types, turned into names. Read and Now share one
 * property and one queue of events, so they hold the lock throughout.
 */
#include "desktop/SelectionReader.h"

#include <chrono>
#include <cstring>

#include <poll.h>

namespace desktop {

namespace {

constexpr std::chrono::seconds patience{2}; // with the other program, for each piece of data
constexpr char target[] = "LUMERIC_DATA";

uint8_t kindOf(const xcb_generic_event_t& event) { return event.response_type & 0x7F; }

template <class Wanted>
const Wanted& as(const xcb_generic_event_t& event) {
    return reinterpret_cast<const Wanted&>(event);
}

} // namespace

SelectionReader::Event
SelectionReader::waitFor(const std::function<bool(const xcb_generic_event_t&)>& wanted) {
    using namespace std::chrono;
    // The end is fixed once, so unwanted events don't prolong the wait: after 1500 ms of them,
    // poll gets at most 500.
    const auto end = steady_clock::now() + patience;
    xcb_flush(own.connection);
    while (!xcb_connection_has_error(own.connection)) {
        // XCB may already have read events from the socket, where poll would no longer see them,
        // so its queue is emptied first. Events that aren't wanted are dropped.
        while (Event event = Own(xcb_poll_for_event(own.connection)))
            if (wanted(*event))
                return event;
        const auto rest = duration_cast<milliseconds>(end - steady_clock::now()).count();
        pollfd incoming{xcb_get_file_descriptor(own.connection), POLLIN, 0};
        if (rest <= 0 || poll(&incoming, 1, int(rest)) <= 0)
            break;
    }
    return {nullptr, std::free};
}

SelectionReader::Event SelectionReader::waitForProperty() {
    return waitFor([&](const xcb_generic_event_t& event) {
        const auto& change = as<xcb_property_notify_event_t>(event);
        // Deleting the property raises the same kind of event, so only a new value counts.
        return kindOf(event) == XCB_PROPERTY_NOTIFY && change.atom == own.Atom(target) &&
               change.state == XCB_PROPERTY_NEW_VALUE;
    });
}

SelectionReader::Property SelectionReader::takeProperty() {
    // The length counts units of four bytes: 1073741823 of them are 4294967292 bytes, which still
    // fits into 32 bits. The server deletes the property only when it has been read to its end.
    constexpr uint32_t all = UINT32_MAX / 4;
    const auto reply = Own(xcb_get_property_reply(
        own.connection,
        xcb_get_property(own.connection, 1, own.window, own.Atom(target), XCB_GET_PROPERTY_TYPE_ANY, 0, all),
        nullptr));
    if (!reply)
        return {};
    const auto* const first = static_cast<const uint8_t*>(xcb_get_property_value(reply.get()));
    return {reply->type, Bytes(first, first + xcb_get_property_value_length(reply.get()))};
}

xcb_window_t SelectionReader::Owner() {
    const auto reply = Own(xcb_get_selection_owner_reply(
        own.connection, xcb_get_selection_owner(own.connection, own.Atom(selection)), nullptr));
    return reply ? reply->owner : 0;
}

xcb_timestamp_t SelectionReader::Now() {
    const std::lock_guard guard(lock);
    // Writing nothing is enough to raise an event, and that carries the server's time.
    xcb_change_property(own.connection, XCB_PROP_MODE_REPLACE, own.window, own.Atom(target), XCB_ATOM_STRING,
                        8, 0, nullptr);
    const Event change = waitForProperty();
    return change ? as<xcb_property_notify_event_t>(*change).time : XCB_CURRENT_TIME;
}

std::vector<std::string> SelectionReader::Types() {
    // Read takes the lock itself, and a std::mutex can't be taken twice, so this method doesn't
    // hold it.
    const Bytes atoms = Read("TARGETS");
    std::vector<std::string> names;
    // An incomplete atom at the end is ignored: 10 bytes give two names.
    for (size_t at = 0; at + sizeof(xcb_atom_t) <= atoms.size(); at += sizeof(xcb_atom_t)) {
        xcb_atom_t atom;
        std::memcpy(&atom, &atoms[at], sizeof atom);
        names.push_back(own.NameOf(atom));
    }
    return names;
}

Bytes SelectionReader::Read(const std::string& type) {
    const std::lock_guard guard(lock);
    // An answer to an earlier question that came too late may still lie there.
    xcb_delete_property(own.connection, own.window, own.Atom(target));
    xcb_convert_selection(own.connection, own.window, own.Atom(selection), own.Atom(type), own.Atom(target),
                          XCB_CURRENT_TIME);
    const Event answer = waitFor([&](const xcb_generic_event_t& event) { // not that of a question given up
        return kindOf(event) == XCB_SELECTION_NOTIFY &&
               as<xcb_selection_notify_event_t>(event).target == own.Atom(type);
    });
    if (!answer || !as<xcb_selection_notify_event_t>(*answer).property)
        return {};
    Property whole = takeProperty();
    // An INCR property holds a size instead of data, hence the clearing below. Having taken it has
    // already asked for the first piece.
    if (whole.type != own.Atom("INCR"))
        return whole.data;
    // Large data come piece by piece; an empty one is the last.
    for (whole.data.clear(); waitForProperty();) {
        const Property piece = takeProperty();
        if (piece.data.empty())
            return whole.data;
        whole.data.insert(whole.data.end(), piece.data.begin(), piece.data.end());
    }
    return {}; // cut short
}

} // namespace desktop
