#include "platform/user/TabOrder.h"

#include "platform/user/Message.h"
#include "platform/user/Window.h"
#include "platform/user/WindowProperties.h"

#include <algorithm>

namespace platform {

bool usable(HWND control) {
    return (GetWindowLongW(control, GWL_STYLE) & LONG(WS_VISIBLE | WS_DISABLED)) == LONG(WS_VISIBLE);
}
bool hasStyle(HWND control, DWORD style) { return (GetWindowLongW(control, GWL_STYLE) & LONG(style)) != 0; }

LRESULT codeOf(HWND control, const MSG* message) {
    return SendMessageW(control, WM_GETDLGCODE, message ? message->wParam : 0,
                        reinterpret_cast<LPARAM>(message));
}

static void collect(HWND parent, std::vector<HWND>& controls) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (!(GetWindowLongW(child, GWL_EXSTYLE) & LONG(WS_EX_CONTROLPARENT)))
            controls.push_back(child);
        else if (usable(child))
            collect(child, controls);
    }
}

std::vector<HWND> dialogControls(HWND dialog) {
    std::vector<HWND> controls;
    collect(dialog, controls);
    return controls;
}

ptrdiff_t positionOf(const std::vector<HWND>& controls, HWND window) {
    for (; window; window = GetAncestor(window, GA_PARENT)) {
        const auto found = std::find(controls.begin(), controls.end(), window);
        if (found != controls.end())
            return found - controls.begin();
    }
    return -1;
}

} // namespace platform

using namespace platform;

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous) {
    const std::vector<HWND> controls = dialogControls(dialog);
    return nextInCircle(controls, positionOf(controls, control), previous,
                        [](HWND candidate) { return usable(candidate) && hasStyle(candidate, WS_TABSTOP); });
}

HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous) {
    const std::vector<HWND> controls = dialogControls(dialog);
    const ptrdiff_t position = positionOf(controls, control);
    if (position < 0)
        return nullptr;
    // A group reaches from one WS_GROUP to the next, within one parent.
    const auto continues = [&](ptrdiff_t at) {
        return at > 0 && at < ptrdiff_t(controls.size()) && !hasStyle(controls[size_t(at)], WS_GROUP) &&
               GetAncestor(controls[size_t(at)], GA_PARENT) ==
                   GetAncestor(controls[size_t(at - 1)], GA_PARENT);
    };
    ptrdiff_t first = position, end = position + 1;
    while (continues(first))
        --first;
    while (continues(end))
        ++end;
    const std::vector<HWND> group(controls.begin() + first, controls.begin() + end);
    return nextInCircle(group, position - first, previous, [](HWND candidate) {
        return usable(candidate) && !(codeOf(candidate) & DLGC_STATIC);
    });
}
