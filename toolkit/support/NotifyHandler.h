// The hub through which controls pass requests for help to the application around them.
#pragma once

#include "platform/core/Types.h"

#include <mutex>
#include <optional>
#include <vector>

// What HTML Help calls its commands; `data` is a topic, or a table of control ids and topics ended by two
// zeros.
inline constexpr UINT HH_HELP_CONTEXT = 0x0F;
inline constexpr UINT HH_TP_HELP_CONTEXTMENU = 0x10;
inline constexpr UINT HH_TP_HELP_WM_HELP = 0x11;

// The type of a request, and the codes of the controls that make one.
inline constexpr int NOTIFY_HELP = 0;
inline constexpr int HELPCODE_EDITOR = 0x64, HELPCODE_IMAGEVIEWER = 0x65, HELPCODE_THUMBNAILS = 0x66,
                     HELPCODE_PAGELIST = 0x67;

struct HelpRequest {
    int type; // 0: help
    int code; // of the control
    HWND window;
    UINT command;
    DWORD_PTR data;
};

class CNotifyHandler {
public:
    using Handler = void (*)(int type, void* context, int code, HWND window, UINT command, DWORD_PTR data);

    static CNotifyHandler& GetInstance();
    // A handler may remove itself, or others, while it is called.
    void Add(Handler handler, void* context);
    void Remove(Handler handler);
    // Calls every handler before it returns; returns how many there were.
    int Notify(int type, int code, HWND window, UINT command, DWORD_PTR data);

    std::optional<HelpRequest> takeLast(); // the last request since the last call

private:
    struct Listener {
        Handler handler;
        void* context;
        bool operator==(const Listener&) const = default;
    };
    std::mutex lock;
    std::vector<Listener> listeners;
    std::optional<HelpRequest> last;
};
