// Messages: their numbers, the records passed with them, and sending, posting, retrieving and dispatching
// them.
#pragma once

#include "platform/core/Types.h"
#include "platform/user/Procedure.h"

struct tagMSG {
    HWND hwnd = nullptr;
    UINT message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    DWORD time = 0;
    POINT pt{0, 0};
};
using MSG = tagMSG;
using LPMSG = MSG*;

// ---- numbers --------------------------------------------------------------------------------------------

// Life, place and state of windows.
inline constexpr UINT WM_NULL = 0x0000, WM_CREATE = 0x0001, WM_DESTROY = 0x0002, WM_MOVE = 0x0003,
                      WM_SIZE = 0x0005, WM_ACTIVATE = 0x0006, WM_SETFOCUS = 0x0007, WM_KILLFOCUS = 0x0008,
                      WM_ENABLE = 0x000A, WM_SETREDRAW = 0x000B, WM_SETTEXT = 0x000C, WM_GETTEXT = 0x000D,
                      WM_GETTEXTLENGTH = 0x000E, WM_PAINT = 0x000F, WM_CLOSE = 0x0010, WM_QUIT = 0x0012,
                      WM_ERASEBKGND = 0x0014, WM_SYSCOLORCHANGE = 0x0015, WM_SHOWWINDOW = 0x0018,
                      WM_CTLCOLOR = 0x0019, WM_SETTINGCHANGE = 0x001A, WM_ACTIVATEAPP = 0x001C,
                      WM_CANCELMODE = 0x001F, WM_SETCURSOR = 0x0020, WM_MOUSEACTIVATE = 0x0021,
                      WM_GETMINMAXINFO = 0x0024, WM_NEXTDLGCTL = 0x0028, WM_DRAWITEM = 0x002B,
                      WM_MEASUREITEM = 0x002C, WM_DELETEITEM = 0x002D, WM_VKEYTOITEM = 0x002E,
                      WM_CHARTOITEM = 0x002F, WM_SETFONT = 0x0030, WM_GETFONT = 0x0031,
                      WM_COMPAREITEM = 0x0039, WM_WINDOWPOSCHANGING = 0x0046, WM_WINDOWPOSCHANGED = 0x0047,
                      WM_NOTIFY = 0x004E, WM_INPUTLANGCHANGE = 0x0051, WM_HELP = 0x0053,
                      WM_CONTEXTMENU = 0x007B, WM_STYLECHANGING = 0x007C, WM_STYLECHANGED = 0x007D,
                      WM_SETICON = 0x0080;
inline constexpr UINT WM_ENDSESSION = 0x0016; // with TRUE: nobody will answer any question now

// The frame around the client area.
inline constexpr UINT WM_NCCREATE = 0x0081, WM_NCDESTROY = 0x0082, WM_NCCALCSIZE = 0x0083,
                      WM_NCHITTEST = 0x0084, WM_NCPAINT = 0x0085, WM_NCACTIVATE = 0x0086,
                      WM_GETDLGCODE = 0x0087, WM_NCMOUSEMOVE = 0x00A0, WM_NCLBUTTONDOWN = 0x00A1,
                      WM_NCLBUTTONDBLCLK = 0x00A3, WM_NCRBUTTONDOWN = 0x00A4, WM_NCRBUTTONUP = 0x00A5,
                      WM_NCRBUTTONDBLCLK = 0x00A6, WM_NCMBUTTONDOWN = 0x00A7, WM_NCMBUTTONUP = 0x00A8,
                      WM_NCMBUTTONDBLCLK = 0x00A9;

// Keyboard.
inline constexpr UINT WM_KEYFIRST = 0x0100, WM_KEYDOWN = 0x0100, WM_KEYUP = 0x0101, WM_CHAR = 0x0102,
                      WM_DEADCHAR = 0x0103, WM_SYSKEYDOWN = 0x0104, WM_SYSKEYUP = 0x0105, WM_SYSCHAR = 0x0106,
                      WM_SYSDEADCHAR = 0x0107, WM_UNICHAR = 0x0109, WM_KEYLAST = 0x0109;

// Dialogs, commands, menus, scroll bars.
inline constexpr UINT WM_INITDIALOG = 0x0110, WM_COMMAND = 0x0111, WM_SYSCOMMAND = 0x0112, WM_TIMER = 0x0113,
                      WM_HSCROLL = 0x0114, WM_VSCROLL = 0x0115, WM_INITMENU = 0x0116,
                      WM_INITMENUPOPUP = 0x0117, WM_MENUSELECT = 0x011F, WM_MENUCHAR = 0x0120,
                      WM_ENTERIDLE = 0x0121, WM_UNINITMENUPOPUP = 0x0125, WM_CHANGEUISTATE = 0x0127,
                      WM_UPDATEUISTATE = 0x0128, WM_QUERYUISTATE = 0x0129, WM_CTLCOLORMSGBOX = 0x0132,
                      WM_CTLCOLOREDIT = 0x0133, WM_CTLCOLORLISTBOX = 0x0134, WM_CTLCOLORBTN = 0x0135,
                      WM_CTLCOLORDLG = 0x0136, WM_CTLCOLORSCROLLBAR = 0x0137, WM_CTLCOLORSTATIC = 0x0138;

// Mouse.
inline constexpr UINT WM_MOUSEFIRST = 0x0200, WM_MOUSEMOVE = 0x0200, WM_LBUTTONDOWN = 0x0201,
                      WM_LBUTTONUP = 0x0202, WM_LBUTTONDBLCLK = 0x0203, WM_RBUTTONDOWN = 0x0204,
                      WM_RBUTTONUP = 0x0205, WM_RBUTTONDBLCLK = 0x0206, WM_MBUTTONDOWN = 0x0207,
                      WM_MOUSEWHEEL = 0x020A, WM_MOUSELAST = 0x020A, WM_PARENTNOTIFY = 0x0210,
                      WM_ENTERMENULOOP = 0x0211, WM_EXITMENULOOP = 0x0212, WM_SIZING = 0x0214,
                      WM_CAPTURECHANGED = 0x0215, WM_MOVING = 0x0216, WM_ENTERSIZEMOVE = 0x0231,
                      WM_EXITSIZEMOVE = 0x0232, WM_MOUSELEAVE = 0x02A3;

constexpr bool isKeyMessage(UINT message) { return message >= WM_KEYFIRST && message <= WM_KEYLAST; }
constexpr bool isMouseMessage(UINT message) { return message >= WM_MOUSEFIRST && message <= WM_MOUSELAST; }

// Clipboard, printing into a context, look.
inline constexpr UINT WM_CUT = 0x0300, WM_COPY = 0x0301, WM_PASTE = 0x0302, WM_CLEAR = 0x0303,
                      WM_UNDO = 0x0304, WM_RENDERFORMAT = 0x0305, WM_RENDERALLFORMATS = 0x0306,
                      WM_DESTROYCLIPBOARD = 0x0307, WM_PRINT = 0x0317, WM_PRINTCLIENT = 0x0318,
                      WM_THEMECHANGED = 0x031A;

// Of the application framework, between its own windows.
inline constexpr UINT WM_SIZEPARENT = 0x0361, WM_SETMESSAGESTRING = 0x0362, WM_IDLEUPDATECMDUI = 0x0363,
                      WM_INITIALUPDATE = 0x0364, WM_COMMANDHELP = 0x0365, WM_HELPHITTEST = 0x0366,
                      WM_EXITHELPMODE = 0x0367, WM_RECALCPARENT = 0x0368, WM_KICKIDLE = 0x036A,
                      WM_FLOATSTATUS = 0x036D, WM_POPMESSAGESTRING = 0x0375, WM_FORWARDMSG = 0x037F;

// A notification that a parent reflects to the control that sent it: its number plus one of these.
inline constexpr UINT WM_REFLECT_BASE = 0xBC00; // by the framework's parents
inline constexpr UINT OCM__BASE = 0x2000;       // by those of the template library

// Up to 0x7FFF a window class's own, then an application's, from 0xC000 on registered by name.
inline constexpr UINT WM_USER = 0x0400, WM_APP = 0x8000;

// ---- records that messages carry ------------------------------------------------------------------------

struct tagNMHDR { // WM_NOTIFY
    HWND hwndFrom;
    UINT_PTR idFrom;
    UINT code;
};
using NMHDR = tagNMHDR;
using LPNMHDR = NMHDR*;

struct tagHELPINFO { // WM_HELP
    UINT cbSize;
    int iContextType; // HELPINFO_WINDOW or HELPINFO_MENUITEM
    int iCtrlId;
    HANDLE hItemHandle;
    DWORD_PTR dwContextId;
    POINT MousePos;
};
using HELPINFO = tagHELPINFO;
using LPHELPINFO = HELPINFO*;
inline constexpr int HELPINFO_WINDOW = 1, HELPINFO_MENUITEM = 2;

// WM_SYSCOMMAND: the low four bits of its wParam are the system's own.
inline constexpr WPARAM SC_SIZE = 0xF000, SC_MOVE = 0xF010, SC_MINIMIZE = 0xF020, SC_MAXIMIZE = 0xF030,
                        SC_CLOSE = 0xF060, SC_KEYMENU = 0xF100, SC_RESTORE = 0xF120, SC_CONTEXTHELP = 0xF180;

inline constexpr WPARAM ICON_SMALL = 0, ICON_BIG = 1;

// ---- sending, posting, taking ---------------------------------------------------------------------------

inline constexpr UINT SMTO_NORMAL = 0, SMTO_BLOCK = 1, SMTO_ABORTIFHUNG = 2;
inline constexpr UINT PM_NOREMOVE = 0, PM_REMOVE = 1, PM_NOYIELD = 2;

// On the calling thread the window procedure runs at once. Another thread serves the message when it waits,
// polls for messages or sends one itself; meanwhile the caller serves messages that are sent to it.
LRESULT SendMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
// 0 when the time is over or the window is gone. SMTO_BLOCK: meanwhile nothing sent to the caller is served.
LRESULT SendMessageTimeoutW(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT flags,
                            UINT milliseconds, DWORD_PTR* result);
BOOL PostMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
BOOL PostThreadMessageW(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam);
void PostQuitMessage(int code);
BOOL GetMessageW(MSG* message, HWND window, UINT first, UINT last); // FALSE for WM_QUIT
BOOL PeekMessageW(MSG* message, HWND window, UINT first, UINT last, UINT remove);
BOOL TranslateMessage(const MSG* message); // characters of a key are posted next
LRESULT DispatchMessageW(const MSG* message);
// The same name always gives the same number.
UINT RegisterWindowMessageW(LPCWSTR name);
// Of the message that was retrieved last.
DWORD GetMessagePos();
LONG GetMessageTime();

inline LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return SendMessageW(window, message, wParam, lParam);
}
inline LRESULT SendMessageTimeout(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT flags,
                                  UINT milliseconds, DWORD_PTR* result) {
    return SendMessageTimeoutW(window, message, wParam, lParam, flags, milliseconds, result);
}
inline BOOL PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return PostMessageW(window, message, wParam, lParam);
}
inline BOOL PostThreadMessage(DWORD thread, UINT message, WPARAM wParam, LPARAM lParam) {
    return PostThreadMessageW(thread, message, wParam, lParam);
}
inline BOOL GetMessage(MSG* message, HWND window, UINT first, UINT last) {
    return GetMessageW(message, window, first, last);
}
inline BOOL PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    return PeekMessageW(message, window, first, last, remove);
}
inline LRESULT DispatchMessage(const MSG* message) { return DispatchMessageW(message); }
inline UINT RegisterWindowMessage(LPCWSTR name) { return RegisterWindowMessageW(name); }
