// The windows that the host itself opens: messages, property pages, and a frame around a floating control.
#pragma once

#include "platform/atl/Host.h"
#include "platform/dialogs/MessageBox.h"

#include <string>

inline constexpr WCHAR programName[] = u"Lumeric";

int Tell(HWND owner, const std::u16string& text, UINT style = MB_OK | MB_ICONEXCLAMATION);
void ShowPropertyPages(HWND owner, LPCWSTR title, IUnknown* control);
// In the owner's lower right corner. The window ends with its owner or when it is closed, and the control
// with it.
HWND ShowFloatingControl(HWND owner, LPCWSTR title, LPCWSTR className, SIZE size);
HWND FloatingControlOf(HWND window); // the one that the window lies in; null outside of any
