// Message boxes: a real dialog with an icon, a text and up to three buttons.
#pragma once

#include "platform/core/Types.h"
#include "platform/dialogs/Dialog.h"

inline constexpr UINT MB_OK = 0x00, MB_OKCANCEL = 0x01, MB_ABORTRETRYIGNORE = 0x02, MB_YESNOCANCEL = 0x03,
                      MB_YESNO = 0x04, MB_RETRYCANCEL = 0x05, MB_TYPEMASK = 0x0F;
inline constexpr UINT MB_ICONHAND = 0x10, MB_ICONQUESTION = 0x20, MB_ICONEXCLAMATION = 0x30,
                      MB_ICONASTERISK = 0x40, MB_ICONERROR = MB_ICONHAND, MB_ICONSTOP = MB_ICONHAND,
                      MB_ICONWARNING = MB_ICONEXCLAMATION, MB_ICONINFORMATION = MB_ICONASTERISK,
                      MB_ICONMASK = 0xF0;
inline constexpr UINT MB_DEFBUTTON1 = 0x000, MB_DEFBUTTON2 = 0x100, MB_DEFBUTTON3 = 0x200, MB_DEFMASK = 0xF00;

// Returns the button's id. Its controls: 20 the icon, 0xFFFF the text, IDOK … the buttons.
int MessageBoxW(HWND owner, LPCWSTR text, LPCWSTR caption, UINT type);
inline int MessageBox(HWND owner, LPCWSTR text, LPCWSTR caption, UINT type) {
    return MessageBoxW(owner, text, caption, type);
}

inline const LPCWSTR IDI_ERROR = MAKEINTRESOURCE(32513), IDI_QUESTION = MAKEINTRESOURCE(32514),
                     IDI_EXCLAMATION = MAKEINTRESOURCE(32515), IDI_INFORMATION = MAKEINTRESOURCE(32516);
// Without a module: the pictures of message boxes. The icons are shared and never destroyed.
HICON LoadIconW(HINSTANCE module, LPCWSTR name);
inline HICON LoadIcon(HINSTANCE module, LPCWSTR name) { return LoadIconW(module, name); }
