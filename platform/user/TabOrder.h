// The tab order of a window's children, and which keys each child handles itself.
#pragma once

#include "platform/user/Queue.h"

#include <vector>

// What a control returns for WM_GETDLGCODE: the keys it wants for itself, and what it is.
inline constexpr LRESULT DLGC_WANTARROWS = 0x0001, DLGC_WANTTAB = 0x0002, DLGC_WANTALLKEYS = 0x0004,
                         DLGC_WANTMESSAGE = 0x0004, DLGC_HASSETSEL = 0x0008, DLGC_DEFPUSHBUTTON = 0x0010,
                         DLGC_UNDEFPUSHBUTTON = 0x0020, DLGC_RADIOBUTTON = 0x0040, DLGC_WANTCHARS = 0x0080,
                         DLGC_STATIC = 0x0100, DLGC_BUTTON = 0x2000;

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous);
HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous);

namespace platform {

// Direct controls and those of visible dialogs inside, in the order of the Tab key.
std::vector<HWND> dialogControls(HWND dialog);
// The focus may be on a part of a control, such as the field of a combo box. -1 for a window outside.
ptrdiff_t positionOf(const std::vector<HWND>& controls, HWND window);
// Judged by the control's own style bits, since nothing is visible before the dialog is shown.
bool usable(HWND control);
bool hasStyle(HWND control, DWORD style);
LRESULT codeOf(HWND control, const MSG* message = nullptr); // its result for WM_GETDLGCODE

// The next control that `suits` accepts, wrapping around and trying `start` last; -1 is before the first.
template <class Suits>
HWND nextInCircle(const std::vector<HWND>& controls, ptrdiff_t start, bool backwards, Suits suits) {
    const auto count = ptrdiff_t(controls.size());
    if (start < 0 && !backwards)
        start = count - 1;
    else if (start < 0)
        start = 0;
    for (ptrdiff_t step = 1; step <= count; ++step) {
        const ptrdiff_t at = (start + (backwards ? count - step : step)) % count;
        if (suits(controls[size_t(at)]))
            return controls[size_t(at)];
    }
    return nullptr;
}

} // namespace platform
