// Short texts that appear beside what the pointer hovers over: class "tooltips_class32".
#pragma once

#include "platform/widgets/Notify.h"

// Declares the interface of the tooltip window: its styles, tool flags, messages, notifications
// and records. A program registers tools with TTTOOLINFOW; the window may ask for a text through
// NMTTDISPINFOW or its 8-bit counterpart, which the receiver fills in place.
inline constexpr LPCWSTR TOOLTIPS_CLASSW = u"tooltips_class32", TOOLTIPS_CLASS = TOOLTIPS_CLASSW;

inline constexpr DWORD TTS_ALWAYSTIP = 1, TTS_NOPREFIX = 2, TTS_BALLOON = 0x40;
inline constexpr UINT TTF_IDISHWND = 1, TTF_CENTERTIP = 2, TTF_SUBCLASS = 0x10, TTF_TRACK = 0x20,
                      TTF_ABSOLUTE = 0x80, TTF_TRANSPARENT = 0x100, TTF_DI_SETITEM = 0x8000,
                      TTF_ALWAYSTIP = 0x40000000;

inline constexpr UINT TTM_ACTIVATE = 0x401, TTM_RELAYEVENT = 0x407, TTM_GETTOOLCOUNT = 0x40D,
                      TTM_TRACKACTIVATE = 0x411, TTM_TRACKPOSITION = 0x412, TTM_SETTIPBKCOLOR = 0x413,
                      TTM_SETTIPTEXTCOLOR = 0x414, TTM_SETMAXTIPWIDTH = 0x418, TTM_ADDTOOLW = 0x432,
                      TTM_DELTOOLW = 0x433, TTM_GETTOOLINFOW = 0x435, TTM_SETTOOLINFOW = 0x436,
                      TTM_UPDATETIPTEXTW = 0x439, TTM_ENUMTOOLSW = 0x43A;

// `cbSize` says how much of it the caller knows; older callers lack the last member.
struct TTTOOLINFOW {
    UINT cbSize;
    UINT uFlags;
    HWND hwnd;
    UINT_PTR uId;
    // In client coordinates of `hwnd`; it has no effect with TTF_IDISHWND, where the window's own
    // rectangle counts.
    RECT rect;
    HINSTANCE hinst;
    // A string, a resource number in `hinst`, or LPSTR_TEXTCALLBACKW to have the program asked
    // each time.
    LPWSTR lpszText;
    LPARAM lParam;
};
using TOOLINFOW = TTTOOLINFOW;
using TOOLINFO = TTTOOLINFOW;

struct NMTTDISPINFOA {
    NMHDR hdr;
    LPSTR lpszText;
    char szText[80];
    HINSTANCE hinst;
    // The receiver adds TTF_DI_SETITEM here to have its answer kept.
    UINT uFlags;
    LPARAM lParam;
};
struct NMTTDISPINFOW {
    NMHDR hdr;
    LPWSTR lpszText;
    WCHAR szText[80];
    HINSTANCE hinst;
    UINT uFlags;
    LPARAM lParam;
};
using TOOLTIPTEXTA = NMTTDISPINFOA;
using TOOLTIPTEXTW = NMTTDISPINFOW;
using NMTTDISPINFO = NMTTDISPINFOW;

// Negative codes in an unsigned type, counted downwards: TTN_GETDISPINFOW is UINT(-530).
inline constexpr UINT TTN_FIRST = UINT(-520), TTN_GETDISPINFOA = TTN_FIRST, TTN_SHOW = TTN_FIRST - 1,
                      TTN_POP = TTN_FIRST - 2, TTN_GETDISPINFOW = TTN_FIRST - 10,
                      TTN_NEEDTEXTA = TTN_GETDISPINFOA, TTN_NEEDTEXTW = TTN_GETDISPINFOW;
