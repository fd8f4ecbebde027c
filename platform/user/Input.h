// Mouse and keyboard: focus, active window, capture, pointer, keys, cursors, the caret, and notice when the
// mouse leaves a window. All of it belongs to the calling thread.
#pragma once

#include "platform/core/Types.h"

// ---- codes ----------------------------------------------------------------------------------------------

inline constexpr WPARAM MK_LBUTTON = 0x0001, MK_RBUTTON = 0x0002, MK_SHIFT = 0x0004, MK_CONTROL = 0x0008,
                        MK_MBUTTON = 0x0010;
inline constexpr int WHEEL_DELTA = 120;

// Results of WM_NCHITTEST.
inline constexpr int HTERROR = -2, HTTRANSPARENT = -1, HTNOWHERE = 0, HTCLIENT = 1, HTCAPTION = 2,
                     HTSYSMENU = 3, HTGROWBOX = 4, HTSIZE = 4, HTMENU = 5, HTHSCROLL = 6, HTVSCROLL = 7,
                     HTMINBUTTON = 8, HTMAXBUTTON = 9, HTLEFT = 10, HTRIGHT = 11, HTTOP = 12, HTTOPLEFT = 13,
                     HTTOPRIGHT = 14, HTBOTTOM = 15, HTBOTTOMLEFT = 16, HTBOTTOMRIGHT = 17, HTBORDER = 18,
                     HTCLOSE = 20, HTHELP = 21;

inline constexpr int MA_ACTIVATE = 1, MA_ACTIVATEANDEAT = 2, MA_NOACTIVATE = 3, MA_NOACTIVATEANDEAT = 4;
inline constexpr int WA_INACTIVE = 0, WA_ACTIVE = 1, WA_CLICKACTIVE = 2;

// Virtual keys; letters and digits are their upper-case characters.
inline constexpr int VK_LBUTTON = 0x01, VK_RBUTTON = 0x02, VK_CANCEL = 0x03, VK_MBUTTON = 0x04,
                     VK_BACK = 0x08, VK_TAB = 0x09, VK_CLEAR = 0x0C, VK_RETURN = 0x0D, VK_SHIFT = 0x10,
                     VK_CONTROL = 0x11, VK_MENU = 0x12, VK_PAUSE = 0x13, VK_CAPITAL = 0x14, VK_ESCAPE = 0x1B,
                     VK_SPACE = 0x20, VK_PRIOR = 0x21, VK_NEXT = 0x22, VK_END = 0x23, VK_HOME = 0x24,
                     VK_LEFT = 0x25, VK_UP = 0x26, VK_RIGHT = 0x27, VK_DOWN = 0x28, VK_SNAPSHOT = 0x2C,
                     VK_INSERT = 0x2D, VK_DELETE = 0x2E, VK_LWIN = 0x5B, VK_RWIN = 0x5C, VK_APPS = 0x5D,
                     VK_NUMPAD0 = 0x60, VK_NUMPAD9 = 0x69, VK_MULTIPLY = 0x6A, VK_ADD = 0x6B,
                     VK_SUBTRACT = 0x6D, VK_DECIMAL = 0x6E, VK_DIVIDE = 0x6F, VK_F1 = 0x70, VK_F2 = 0x71,
                     VK_F3 = 0x72, VK_F4 = 0x73, VK_F5 = 0x74, VK_F6 = 0x75, VK_F7 = 0x76, VK_F8 = 0x77,
                     VK_F9 = 0x78, VK_F10 = 0x79, VK_F11 = 0x7A, VK_F12 = 0x7B, VK_NUMLOCK = 0x90,
                     VK_SCROLL = 0x91, VK_LSHIFT = 0xA0, VK_RSHIFT = 0xA1, VK_LCONTROL = 0xA2,
                     VK_RCONTROL = 0xA3, VK_LMENU = 0xA4, VK_RMENU = 0xA5, VK_OEM_1 = 0xBA,
                     VK_OEM_PLUS = 0xBB, VK_OEM_COMMA = 0xBC, VK_OEM_MINUS = 0xBD, VK_OEM_PERIOD = 0xBE,
                     VK_OEM_2 = 0xBF, VK_OEM_3 = 0xC0, VK_OEM_4 = 0xDB, VK_OEM_5 = 0xDC, VK_OEM_6 = 0xDD,
                     VK_OEM_7 = 0xDE;

// ---- focus, activation, capture -------------------------------------------------------------------------

HWND SetFocus(HWND window); // returns the previous one; activates its top-level window first
HWND GetFocus();
HWND SetActiveWindow(HWND window);
HWND GetActiveWindow();
HWND SetCapture(HWND window);
BOOL ReleaseCapture();
HWND GetCapture();

// ---- mouse ----------------------------------------------------------------------------------------------

BOOL GetCursorPos(POINT* point);
HWND WindowFromPoint(POINT point); // on the screen; asks WM_NCHITTEST of the caller's own windows
UINT GetDoubleClickTime();

inline constexpr DWORD TME_LEAVE = 0x2, TME_QUERY = 0x40000000, TME_CANCEL = 0x80000000;
struct tagTRACKMOUSEEVENT {
    DWORD cbSize;
    DWORD dwFlags;
    HWND hwndTrack;
    DWORD dwHoverTime;
};
using TRACKMOUSEEVENT = tagTRACKMOUSEEVENT;
using LPTRACKMOUSEEVENT = TRACKMOUSEEVENT*;
BOOL TrackMouseEvent(TRACKMOUSEEVENT* event);

// ---- keyboard -------------------------------------------------------------------------------------------

SHORT GetKeyState(int key); // as of the last input message taken; negative: down, lowest bit: toggled

// ---- cursors --------------------------------------------------------------------------------------------

inline const LPCWSTR IDC_ARROW = MAKEINTRESOURCE(32512), IDC_IBEAM = MAKEINTRESOURCE(32513),
                     IDC_WAIT = MAKEINTRESOURCE(32514), IDC_CROSS = MAKEINTRESOURCE(32515),
                     IDC_UPARROW = MAKEINTRESOURCE(32516), IDC_SIZENWSE = MAKEINTRESOURCE(32642),
                     IDC_SIZENESW = MAKEINTRESOURCE(32643), IDC_SIZEWE = MAKEINTRESOURCE(32644),
                     IDC_SIZENS = MAKEINTRESOURCE(32645), IDC_SIZEALL = MAKEINTRESOURCE(32646),
                     IDC_NO = MAKEINTRESOURCE(32648), IDC_HAND = MAKEINTRESOURCE(32649),
                     IDC_APPSTARTING = MAKEINTRESOURCE(32650), IDC_HELP = MAKEINTRESOURCE(32651);

// A cursor is an icon (platform/gdi/Bitmap.h) that knows its resource id; the system's own have no picture.
HCURSOR LoadCursorW(HINSTANCE module, LPCWSTR name); // no module: the system's own; same cursor, same handle
inline HCURSOR LoadCursor(HINSTANCE module, LPCWSTR name) { return LoadCursorW(module, name); }
HCURSOR SetCursor(HCURSOR cursor);
HCURSOR GetCursor();

// ---- caret ----------------------------------------------------------------------------------------------

BOOL CreateCaret(HWND window, HBITMAP bitmap, int width, int height);
BOOL DestroyCaret();
BOOL ShowCaret(HWND window); // counted: visible when it has been shown as often as hidden
BOOL HideCaret(HWND window);
BOOL SetCaretPos(int x, int y);
BOOL GetCaretPos(POINT* point);
