// Accelerator tables: keys that stand for commands.
#pragma once

#include "platform/core/Types.h"
#include "platform/user/Queue.h"

inline constexpr BYTE FVIRTKEY = 0x01, FNOINVERT = 0x02, FSHIFT = 0x04, FCONTROL = 0x08, FALT = 0x10;

struct tagACCEL {
    BYTE fVirt;
    WORD key;
    WORD cmd;
};
using ACCEL = tagACCEL;
using LPACCEL = ACCEL*;

HACCEL LoadAcceleratorsW(HINSTANCE module, LPCWSTR name);
inline HACCEL LoadAccelerators(HINSTANCE module, LPCWSTR name) { return LoadAcceleratorsW(module, name); }
HACCEL CreateAcceleratorTableW(const ACCEL* keys, int count);
inline HACCEL CreateAcceleratorTable(const ACCEL* keys, int count) {
    return CreateAcceleratorTableW(keys, count);
}
// Without a buffer, returns how many keys the table has.
int CopyAcceleratorTableW(HACCEL table, ACCEL* keys, int size);
inline int CopyAcceleratorTable(HACCEL table, ACCEL* keys, int size) {
    return CopyAcceleratorTableW(table, keys, size);
}
BOOL DestroyAcceleratorTable(HACCEL table);

// Sends WM_COMMAND with 1 in the high word and no window. The key counts as handled even if the command was
// not.
int TranslateAcceleratorW(HWND window, HACCEL table, MSG* message);
