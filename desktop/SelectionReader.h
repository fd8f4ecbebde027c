// Asks the program that owns a selection of the desktop, such as the clipboard, for its contents.
#pragma once

#include "desktop/SelectionWindow.h"

#include <functional>

namespace desktop {

class SelectionReader {
public:
    explicit SelectionReader(std::string selection = "CLIPBOARD") : selection(std::move(selection)) {}

    xcb_window_t Owner(); // 0: nobody
    std::vector<std::string> Types();
    Bytes Read(const std::string& type); // empty when the owner refuses, or doesn't answer in time
    xcb_timestamp_t Now();               // the server's time

private:
    using Event = std::unique_ptr<xcb_generic_event_t, decltype(&std::free)>;
    // Null when none comes in time.
    Event waitFor(const std::function<bool(const xcb_generic_event_t&)>& wanted);
    Event waitForProperty();
    struct Property {
        xcb_atom_t type = 0;
        Bytes data;
    };
    Property takeProperty(); // and deletes it, which tells the owner to go on

    const std::string selection;
    SelectionWindow own;
    std::mutex lock; // one question at a time
};

} // namespace desktop
