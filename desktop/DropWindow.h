// Finding the window of another program that takes what is dropped at some place of an X desktop.
#pragma once

#include "desktop/SelectionWindow.h"
#include "platform/core/Types.h"

#include <optional>

namespace desktop {

struct DropWindow {
    xcb_window_t window = 0;   // 0: nothing there takes drops
    xcb_window_t receiver = 0; // gets the messages to that window
    uint32_t version = 0;      // of the protocol
    POINT point{0, 0};         // on the desktop
};

// `point` lies in `own`, or beside it. Nothing where `own` can be seen.
std::optional<DropWindow> FindDropWindow(SelectionWindow& server, xcb_window_t own, POINT point);

} // namespace desktop
