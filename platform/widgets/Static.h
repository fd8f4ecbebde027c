// Texts, frames, pictures and placeholders: class "Static".
#pragma once

#include "platform/widgets/Notify.h"

// Names the window class and the numbers that such a window and its parent exchange: styles,
// messages to it and notification codes from it.
inline constexpr LPCWSTR WC_STATICW = u"Static", WC_STATIC = WC_STATICW;

// The low five bits hold one kind, to be compared behind SS_TYPEMASK: SS_ICON, 3, isn't SS_CENTER
// with SS_RIGHT. The ellipsis styles share two bits in the same way, and SS_WORDELLIPSIS sets
// both.
inline constexpr DWORD SS_LEFT = 0, SS_CENTER = 1, SS_RIGHT = 2, SS_ICON = 3, SS_BLACKRECT = 4,
                       SS_GRAYRECT = 5, SS_WHITERECT = 6, SS_BLACKFRAME = 7, SS_GRAYFRAME = 8,
                       SS_WHITEFRAME = 9, SS_SIMPLE = 0xB, SS_LEFTNOWORDWRAP = 0xC, SS_OWNERDRAW = 0xD,
                       SS_BITMAP = 0xE, SS_ETCHEDHORZ = 0x10, SS_ETCHEDVERT = 0x11, SS_ETCHEDFRAME = 0x12,
                       SS_TYPEMASK = 0x1F, SS_NOPREFIX = 0x80, SS_NOTIFY = 0x100, SS_CENTERIMAGE = 0x200,
                       SS_REALSIZEIMAGE = 0x800, SS_SUNKEN = 0x1000, SS_ENDELLIPSIS = 0x4000,
                       SS_PATHELLIPSIS = 0x8000, SS_WORDELLIPSIS = 0xC000, SS_ELLIPSISMASK = 0xC000;

inline constexpr UINT STM_SETICON = 0x170, STM_SETIMAGE = 0x172;
inline constexpr UINT STN_CLICKED = 0, STN_DBLCLK = 1, STN_ENABLE = 2, STN_DISABLE = 3;
