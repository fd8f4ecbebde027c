// Scroll bars: ranges and positions of a window's own two bars and of scroll-bar controls, and their look and
// handling, which both share.
#pragma once

#include "platform/core/Types.h"

inline constexpr int SB_HORZ = 0, SB_VERT = 1, SB_CTL = 2, SB_BOTH = 3;

// Low word of wParam of WM_HSCROLL and WM_VSCROLL; the high word is the position while the thumb moves.
// lParam is the control, 0 for a window's own bars.
inline constexpr int SB_LINEUP = 0, SB_LINELEFT = 0, SB_LINEDOWN = 1, SB_LINERIGHT = 1, SB_PAGEUP = 2,
                     SB_PAGELEFT = 2, SB_PAGEDOWN = 3, SB_PAGERIGHT = 3, SB_THUMBPOSITION = 4,
                     SB_THUMBTRACK = 5, SB_TOP = 6, SB_LEFT = 6, SB_BOTTOM = 7, SB_RIGHT = 7,
                     SB_ENDSCROLL = 8;

struct tagSCROLLINFO {
    UINT cbSize;
    UINT fMask;
    int nMin;
    int nMax;
    UINT nPage;
    int nPos;
    int nTrackPos;
};
using SCROLLINFO = tagSCROLLINFO;
using LPSCROLLINFO = SCROLLINFO*;
using LPCSCROLLINFO = const SCROLLINFO*;

inline constexpr UINT SIF_RANGE = 0x01, SIF_PAGE = 0x02, SIF_POS = 0x04, SIF_DISABLENOSCROLL = 0x08,
                      SIF_TRACKPOS = 0x10, SIF_ALL = SIF_RANGE | SIF_PAGE | SIF_POS | SIF_TRACKPOS;

inline constexpr UINT ESB_ENABLE_BOTH = 0;

// Positions are clamped to [minimum, maximum - page + 1]. A bar with nothing to scroll disappears, unless
// SIF_DISABLENOSCROLL asks to grey it; the client area changes inside the call.
int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw); // returns the position
BOOL GetScrollInfo(HWND window, int bar, SCROLLINFO* info);
int SetScrollPos(HWND window, int bar, int position, BOOL redraw); // returns the previous one
int GetScrollPos(HWND window, int bar);
BOOL SetScrollRange(HWND window, int bar, int minimum, int maximum, BOOL redraw);
BOOL GetScrollRange(HWND window, int bar, int* minimum, int* maximum);
BOOL ShowScrollBar(HWND window, int bar, BOOL show);

namespace platform {

struct ScrollState;

enum class ScrollPart { None, LineUp, PageUp, Thumb, PageDown, LineDown };

// A bar fills `bar`; parts and positions follow from its state alone.
RECT scrollPartRectangle(const ScrollState& state, const RECT& bar, bool vertical, ScrollPart part);
ScrollPart scrollPartAt(const ScrollState& state, const RECT& bar, bool vertical, POINT point);
void drawScrollBar(HDC context, const ScrollState& state, const RECT& bar, bool vertical);
// Follows the mouse from a press at `point` (on the screen) until it is released, and sends the scroll
// messages to the window, or to its parent when the bar is a control. The window may be gone afterwards.
void trackScrollBar(HWND window, int bar, POINT point);

} // namespace platform
