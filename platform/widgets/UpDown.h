// A pair of small arrows that counts, mostly beside a text field, its buddy: class "msctls_updown32".
#pragma once

#include "platform/widgets/Notify.h"

inline constexpr LPCWSTR UPDOWN_CLASSW = u"msctls_updown32", UPDOWN_CLASS = UPDOWN_CLASSW;

inline constexpr DWORD UDS_WRAP = 1, UDS_SETBUDDYINT = 2, UDS_ALIGNRIGHT = 4, UDS_ALIGNLEFT = 8,
                       UDS_AUTOBUDDY = 0x10, UDS_ARROWKEYS = 0x20, UDS_HORZ = 0x40, UDS_NOTHOUSANDS = 0x80,
                       UDS_HOTTRACK = 0x100;

inline constexpr UINT UDM_SETRANGE = 0x465, UDM_SETPOS = 0x467, UDM_GETPOS = 0x468, UDM_GETBUDDY = 0x46A,
                      UDM_SETRANGE32 = 0x46F;

struct NMUPDOWN {
    NMHDR hdr;
    int iPos;
    int iDelta; // may be changed
};
using LPNMUPDOWN = NMUPDOWN*;
using NM_UPDOWN = NMUPDOWN;
// Sent before a step by the user; any result but 0 refuses it.
inline constexpr UINT UDN_FIRST = UINT(-721), UDN_DELTAPOS = UDN_FIRST - 1;
