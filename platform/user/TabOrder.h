// The order in which the keyboard reaches the children of a window, and what each child wants of the
// keyboard.
#pragma once

#include "platform/user/Queue.h"

#include <vector>

// What a control answers to WM_GETDLGCODE: the keys it wants for itself, and what it is.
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
// By the control's own bits: before the dialog shows, nothing in it is visible to a person.
bool usable(HWND control);
bool hasStyle(HWND control, DWORD style);
LRESULT codeOf(HWND control, const MSG* message = nullptr); // its answer to WM_GETDLGCODE

// The next one that suits, round in a circle and `start` last; -1 stands before the first.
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
