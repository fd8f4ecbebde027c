// A scroll bar that stands by itself: class "ScrollBar". Its range and position are set with the functions of
// platform/user/ScrollBar.h and SB_CTL.
#pragma once

#include "platform/user/ScrollBar.h"
#include "platform/widgets/Notify.h"

inline constexpr LPCWSTR WC_SCROLLBARW = u"ScrollBar", WC_SCROLLBAR = WC_SCROLLBARW;

inline constexpr DWORD SBS_HORZ = 0, SBS_VERT = 1, SBS_TOPALIGN = 2, SBS_LEFTALIGN = 2, SBS_BOTTOMALIGN = 4,
                       SBS_RIGHTALIGN = 4, SBS_SIZEBOX = 8, SBS_SIZEGRIP = 0x10;
