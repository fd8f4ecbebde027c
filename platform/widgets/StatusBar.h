// The line of panes at the bottom of a frame: class "msctls_statusbar32".
#pragma once

#include "platform/widgets/Notify.h"

inline constexpr LPCWSTR STATUSCLASSNAMEW = u"msctls_statusbar32", STATUSCLASSNAME = STATUSCLASSNAMEW;

inline constexpr DWORD SBARS_SIZEGRIP = 0x100, SBARS_TOOLTIPS = 0x800;

// wParam of SB_SETTEXT: the pane and how it is drawn. Pane 0xFF is the text of the simple mode.
inline constexpr WPARAM SBT_NOBORDERS = 0x100, SBT_POPOUT = 0x200, SBT_OWNERDRAW = 0x1000, SB_SIMPLEID = 0xFF;
inline constexpr UINT SB_SETTEXTA = 0x401, SB_SETPARTS = 0x404, SB_GETPARTS = 0x406, SB_GETBORDERS = 0x407,
                      SB_SETMINHEIGHT = 0x408, SB_SIMPLE = 0x409, SB_GETRECT = 0x40A, SB_SETTEXTW = 0x40B,
                      SB_GETTEXTLENGTHW = 0x40C, SB_GETTEXTW = 0x40D, SB_ISSIMPLE = 0x40E,
                      SB_SETTEXT = SB_SETTEXTW, SB_GETTEXT = SB_GETTEXTW,
                      SB_GETTEXTLENGTH = SB_GETTEXTLENGTHW;
