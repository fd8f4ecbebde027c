// Timers. A timer is identified by a window and a number, whoever sets it; at most one of its messages is
// pending.
#pragma once

#include "platform/core/Types.h"

using TIMERPROC = void (*)(HWND window, UINT message, UINT_PTR id, DWORD time);

// Setting a running timer restarts it. Without a window the system chooses the number. 0 is a valid number.
UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure);
BOOL KillTimer(HWND window, UINT_PTR id);
