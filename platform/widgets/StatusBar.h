// The line of panes at the bottom of a frame: class "msctls_statusbar32".
#pragma once

#include "platform/widgets/Notify.h"

inline constexpr LPCWSTR STATUSCLASSNAMEW = u"msctls_statusbar32", STATUSCLASSNAME = STATUSCLASSNAMEW;

inline constexpr DWORD SBARS_SIZEGRIP = 0x100, SBARS_TOOLTIPS = 0x800;

// wParam of SB_SETTEXT: the pane and how it is drawn.
inline constexpr WPARAM SBT_NOBORDERS = 0x100, SBT_POPOUT = 0x200, SBT_OWNERDRAW = 0x1000;
inline constexpr UINT SB_SETPARTS = 0x404, SB_GETRECT = 0x40A, SB_SETTEXTW = 0x40B, SB_GETTEXTLENGTHW = 0x40C,
                      SB_GETTEXTW = 0x40D, SB_SETTEXT = SB_SETTEXTW, SB_GETTEXT = SB_GETTEXTW,
                      SB_GETTEXTLENGTH = SB_GETTEXTLENGTHW;
