// Hooks: functions that see every message before the loop that retrieves it.
#pragma once

#include "platform/user/Message.h"

#include <functional>

using HOOKPROC = LRESULT (*)(int code, WPARAM wParam, LPARAM lParam);

inline constexpr int WH_GETMESSAGE = 3;
inline constexpr int HC_ACTION = 0;

// WH_GETMESSAGE: wParam is PM_REMOVE or PM_NOREMOVE, lParam the MSG, which may be changed. The newest hook
// comes first. Thread 0 means every thread. A hook may be removed while it runs.
HHOOK SetWindowsHookExW(int kind, HOOKPROC procedure, HINSTANCE module, DWORD thread);
BOOL UnhookWindowsHookEx(HHOOK hook);
LRESULT CallNextHookEx(HHOOK hook, int code, WPARAM wParam, LPARAM lParam);

// What the program's own loop does with a message before it dispatches it, such as looking for a shortcut.
// Any other loop in which a person goes on working asks it, too: TRUE when it has dealt with the message.
inline constexpr int MSGF_USER = 4096;
BOOL CallMsgFilterW(MSG* message, int code);
namespace platform {
void setMessageFilter(const std::function<bool(MSG&)>* filter); // of this thread; null: none
} // namespace platform

inline BOOL CallMsgFilter(MSG* message, int code) { return CallMsgFilterW(message, code); }
inline HHOOK SetWindowsHookEx(int kind, HOOKPROC procedure, HINSTANCE module, DWORD thread) {
    return SetWindowsHookExW(kind, procedure, module, thread);
}
