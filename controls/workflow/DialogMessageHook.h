// Gives modeless dialogs their keyboard (Tab, arrows, Enter, Escape) under a host's message loop, which knows
// nothing of them. For the thread of the user interface only.
#pragma once

#include "platform/core/Types.h"

#include <set>

class CDialogMessageHook {
public:
    static HRESULT InstallHook(HWND hWnd);
    static HRESULT UninstallHook(HWND hWnd); // E_INVALIDARG for a window that isn't registered

private:
    static LRESULT HookProc(int nCode, WPARAM wParam, LPARAM lParam);

    static inline HHOOK m_hHook = nullptr; // there as long as any window is registered
    static inline std::set<HWND> m_windows;
};
