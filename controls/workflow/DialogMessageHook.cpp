#include "controls/workflow/DialogMessageHook.h"

#include "platform/core/Thread.h"
#include "platform/dialogs/Dialog.h"
#include "platform/user/Hook.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"

#include <utility>

namespace {

constexpr UINT lastKeyMessage = 0x108;

} // namespace

HRESULT CDialogMessageHook::InstallHook(HWND hWnd) {
    if (!m_hHook)
        m_hHook = SetWindowsHookEx(WH_GETMESSAGE, HookProc, nullptr, GetCurrentThreadId());
    if (!m_hHook)
        return E_UNEXPECTED;
    m_windows.insert(hWnd);
    return S_OK;
}

HRESULT CDialogMessageHook::UninstallHook(HWND hWnd) {
    if (!m_windows.erase(hWnd))
        return E_INVALIDARG;
    if (!m_windows.empty() || UnhookWindowsHookEx(std::exchange(m_hHook, nullptr)))
        return S_OK;
    return HRESULT_FROM_WIN32(GetLastError());
}

// A key may hide its dialog, which then unregisters: hence the copies.
LRESULT CDialogMessageHook::HookProc(int nCode, WPARAM wParam, LPARAM lParam) {
    const HHOOK hook = m_hHook;
    MSG* const message = reinterpret_cast<MSG*>(lParam);
    if (nCode >= 0 && wParam == PM_REMOVE && message->message >= WM_KEYDOWN &&
        message->message <= lastKeyMessage)
        for (const HWND dialog : std::set(m_windows))
            if (IsWindow(dialog) && IsDialogMessageW(dialog, message)) {
                *message = {nullptr, WM_NULL, 0, 0, message->time, message->pt};
                break;
            }
    return CallNextHookEx(hook, nCode, wParam, lParam);
}
