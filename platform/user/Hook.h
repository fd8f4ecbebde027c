// Hooks: functions that see every message before the loop that retrieves it.
#pragma once

#include "platform/core/Types.h"

using HOOKPROC = LRESULT (*)(int code, WPARAM wParam, LPARAM lParam);

inline constexpr int WH_GETMESSAGE = 3;
inline constexpr int HC_ACTION = 0;

// WH_GETMESSAGE: wParam is PM_REMOVE or PM_NOREMOVE, lParam the MSG, which may be changed. The newest hook
// comes first. Thread 0 means every thread. A hook may be removed while it runs.
HHOOK SetWindowsHookExW(int kind, HOOKPROC procedure, HINSTANCE module, DWORD thread);
BOOL UnhookWindowsHookEx(HHOOK hook);
LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM wParam, LPARAM lParam);

inline HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE module, DWORD thread) {
    return SetWindowsHookExW(kind, procedure, module, thread);
}
