// How far a piece of work has come: class "msctls_progress32".
#pragma once

#include "platform/widgets/Notify.h"

inline constexpr LPCWSTR PROGRESS_CLASSW = u"msctls_progress32", PROGRESS_CLASS = PROGRESS_CLASSW;

inline constexpr DWORD PBS_SMOOTH = 1, PBS_VERTICAL = 4;

struct PBRANGE {
    int iLow;
    int iHigh;
};
// Positions stay within the range, 0 to 100 at first. SETPOS, DELTAPOS, SETSTEP and STEPIT answer the former
// value.
inline constexpr UINT PBM_SETRANGE = 0x401, PBM_SETPOS = 0x402, PBM_DELTAPOS = 0x403, PBM_SETSTEP = 0x404,
                      PBM_STEPIT = 0x405, PBM_SETRANGE32 = 0x406, PBM_GETRANGE = 0x407, PBM_GETPOS = 0x408,
                      PBM_SETBARCOLOR = 0x409, PBM_SETBKCOLOR = 0x2001;
