// A slider: class "msctls_trackbar32". What the user does comes to the parent as WM_HSCROLL or WM_VSCROLL
// with the codes of scroll bars; positions set by message are silent.
#pragma once

#include "platform/widgets/Notify.h"

inline constexpr LPCWSTR TRACKBAR_CLASSW = u"msctls_trackbar32", TRACKBAR_CLASS = TRACKBAR_CLASSW;

inline constexpr DWORD TBS_AUTOTICKS = 1, TBS_VERT = 2, TBS_HORZ = 0, TBS_TOP = 4, TBS_BOTTOM = 0,
                       TBS_LEFT = 4, TBS_RIGHT = 0, TBS_BOTH = 8, TBS_NOTICKS = 0x10,
                       TBS_ENABLESELRANGE = 0x20, TBS_FIXEDLENGTH = 0x40, TBS_NOTHUMB = 0x80;

inline constexpr UINT TBM_GETPOS = 0x400, TBM_GETRANGEMIN = 0x401, TBM_GETRANGEMAX = 0x402,
                      TBM_SETPOS = 0x405, TBM_SETRANGE = 0x406, TBM_SETRANGEMIN = 0x407,
                      TBM_SETRANGEMAX = 0x408, TBM_SETTICFREQ = 0x414;
inline constexpr int TB_LINEUP = 0, TB_LINEDOWN = 1, TB_PAGEUP = 2, TB_PAGEDOWN = 3, TB_THUMBPOSITION = 4,
                     TB_THUMBTRACK = 5, TB_TOP = 6, TB_BOTTOM = 7, TB_ENDTRACK = 8;
