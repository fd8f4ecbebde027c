// Window procedures. A procedure is a plain function or a token made by `bind`, which carries an object
// along; so it must only be called through CallWindowProc.
#pragma once

#include "platform/core/Types.h"

#include <functional>

using WNDPROC = LRESULT (*)(HWND, UINT, WPARAM, LPARAM);

LRESULT CallWindowProcW(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);
inline LRESULT CallWindowProc(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return CallWindowProcW(procedure, window, message, wParam, lParam);
}
LRESULT DefWindowProcW(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

namespace platform {

// `function` and `object` as in a callback of C; the token ends with `release`, after which calling it does
// nothing.
using BoundProcedure = LRESULT (*)(void* object, HWND, UINT, WPARAM, LPARAM);
WNDPROC bind(BoundProcedure function, void* object);
void release(WNDPROC token);

// A layer on a window's chain of procedures: each keeps the one below it and may handle, pass on or call the
// next. A layer that is removed while another is on top of it stays as a pass-through until the window is
// destroyed.
class ProcedureLayer {
public:
    ProcedureLayer() = default;
    ~ProcedureLayer() { leave(); }
    ProcedureLayer(const ProcedureLayer&) = delete;
    ProcedureLayer& operator=(const ProcedureLayer&) = delete;

    bool enter(HWND window, BoundProcedure function, void* object);
    void leave();
    LRESULT next(UINT message, WPARAM wParam, LPARAM lParam) const; // the procedure below
    bool onTop() const;                                             // no other procedure was put on top since
    HWND window() const { return on; }
    WNDPROC below() const { return former; }

private:
    HWND on = nullptr;
    WNDPROC token = nullptr;
    WNDPROC former = nullptr;
};

// Called in a catch-all around the handling of a message: says what it was that none else will see.
void reportException(UINT message);

} // namespace platform
