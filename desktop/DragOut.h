// Lets what is dragged out of the program's window be dropped on those of other programs, on an X desktop.
// The data are a selection, as those of the clipboard are; messages tell the other window where the pointer
// is (the XDND protocol, version 5). Other programs get copies only.
#pragma once

#include "desktop/DropWindow.h"
#include "desktop/SelectionOwner.h"
#include "platform/com/DragDrop.h"

#include <map>

struct SDL_Window;

namespace desktop {

class DragOut {
public:
    explicit DragOut(SDL_Window* window);
    ~DragOut();

private:
    class Target; // another program's window

    CComPtr<IDropTarget> targetAt(POINT point);
    void offer(IDataObject* dragged);
    Bytes render(const std::string& type);
    void hear(const xcb_client_message_event_t& message);
    bool waitFor(const std::function<bool()>& ready);

    const xcb_window_t window;
    CComPtr<IDataObject> data; // until the other program has taken them, or something else is dragged
    std::vector<std::string> types;
    std::map<std::string, Bytes> rendered;
    xcb_timestamp_t since = 0;
    CComPtr<Target> target;      // the latest one
    platform::Moment latest = 0; // when something was said
    bool wasSlow = false;        // to give the target its data while the pointer was there
    SelectionOwner owner;
};

} // namespace desktop
