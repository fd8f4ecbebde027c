// From keys to characters: the keyboard's state, its layout and the character set that goes with it.
#pragma once

#include "platform/core/Types.h"

using HKL = struct HKL__*; // its low word is the language

// `Machine::keyboardLayout`. After a change the window with the focus gets WM_INPUTLANGCHANGE with the
// character set and the layout.
HKL GetKeyboardLayout(DWORD thread);
BOOL GetKeyboardState(BYTE* keys); // 256 of them, as GetKeyState sees them: 0x80 down, 0x01 toggled

inline constexpr UINT MAPVK_VK_TO_VSC = 0, MAPVK_VSC_TO_VK = 1, MAPVK_VK_TO_CHAR = 2;
UINT MapVirtualKeyW(UINT code, UINT how); // 0 where there is no such key
inline UINT MapVirtualKey(UINT code, UINT how) { return MapVirtualKeyW(code, how); }

// Returns how many characters the key writes: 0 or 1.
int ToUnicode(UINT key, UINT scanCode, const BYTE* keys, LPWSTR text, int size, UINT flags);

struct CHARSETINFO {
    UINT ciCharset;
    UINT ciACP;
};
inline constexpr DWORD TCI_SRCCHARSET = 1, TCI_SRCCODEPAGE = 2;
// `source` is the number itself, cast to a pointer.
BOOL TranslateCharsetInfo(DWORD* source, CHARSETINFO* info, DWORD kind);
