// The OEM code page, which is 437. It lives on in the numbers that people type with Alt and the keypad.
#pragma once

#include "platform/core/Types.h"

BOOL OemToCharBuffW(LPCSTR text, LPWSTR result, DWORD count);
