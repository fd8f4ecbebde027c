// How far a piece of work has come: class "msctls_progress32".
#pragma once

#include "platform/widgets/Notify.h"

inline constexpr LPCWSTR PROGRESS_CLASSW = u"msctls_progress32", PROGRESS_CLASS = PROGRESS_CLASSW;

inline constexpr DWORD PBS_SMOOTH = 1, PBS_VERTICAL = 4;

// Positions are clamped to the range, initially 0 to 100. PBM_SETPOS returns the previous position.
inline constexpr UINT PBM_SETRANGE = 0x401, PBM_SETPOS = 0x402, PBM_SETRANGE32 = 0x406, PBM_GETPOS = 0x408;
