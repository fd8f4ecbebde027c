// Windows: classes, creating and destroying them, their styles, texts, relatives and places.
#pragma once

#include "platform/core/Types.h"
#include "platform/user/Procedure.h"

#include <functional>

// ---- styles ---------------------------------------------------------------------------------------------

inline constexpr DWORD WS_OVERLAPPED = 0x00000000, WS_POPUP = 0x80000000, WS_CHILD = 0x40000000,
                       WS_MINIMIZE = 0x20000000, WS_VISIBLE = 0x10000000, WS_DISABLED = 0x08000000,
                       WS_CLIPSIBLINGS = 0x04000000, WS_CLIPCHILDREN = 0x02000000, WS_MAXIMIZE = 0x01000000,
                       WS_BORDER = 0x00800000, WS_DLGFRAME = 0x00400000, WS_CAPTION = WS_BORDER | WS_DLGFRAME,
                       WS_VSCROLL = 0x00200000, WS_HSCROLL = 0x00100000, WS_SYSMENU = 0x00080000,
                       WS_THICKFRAME = 0x00040000, WS_SIZEBOX = WS_THICKFRAME, WS_GROUP = 0x00020000,
                       WS_TABSTOP = 0x00010000, WS_MINIMIZEBOX = 0x00020000, WS_MAXIMIZEBOX = 0x00010000,
                       WS_OVERLAPPEDWINDOW =
                           WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX,
                       WS_POPUPWINDOW = WS_POPUP | WS_BORDER | WS_SYSMENU, WS_CHILDWINDOW = WS_CHILD;

// Some of these bits have the same values as WS_ bits, so the two sets must stay in their own
// arguments: WS_EX_CONTROLPARENT equals WS_TABSTOP, and WS_EX_NOACTIVATE equals WS_DISABLED.
inline constexpr DWORD WS_EX_DLGMODALFRAME = 0x00000001, WS_EX_NOPARENTNOTIFY = 0x00000004,
                       WS_EX_TOPMOST = 0x00000008, WS_EX_ACCEPTFILES = 0x00000010,
                       WS_EX_TRANSPARENT = 0x00000020, WS_EX_TOOLWINDOW = 0x00000080,
                       WS_EX_WINDOWEDGE = 0x00000100, WS_EX_CLIENTEDGE = 0x00000200,
                       WS_EX_CONTEXTHELP = 0x00000400, WS_EX_RIGHT = 0x00001000,
                       WS_EX_RTLREADING = 0x00002000, WS_EX_LEFTSCROLLBAR = 0x00004000,
                       WS_EX_CONTROLPARENT = 0x00010000, WS_EX_STATICEDGE = 0x00020000,
                       WS_EX_APPWINDOW = 0x00040000, WS_EX_NOACTIVATE = 0x08000000,
                       WS_EX_OVERLAPPEDWINDOW = WS_EX_WINDOWEDGE | WS_EX_CLIENTEDGE;

inline constexpr UINT CS_VREDRAW = 0x0001, CS_HREDRAW = 0x0002, CS_DBLCLKS = 0x0008, CS_SAVEBITS = 0x0800,
                      CS_BYTEALIGNWINDOW = 0x2000, CS_GLOBALCLASS = 0x4000, CS_DROPSHADOW = 0x20000;

// ---- classes --------------------------------------------------------------------------------------------

struct tagWNDCLASSW {
    // CS_ bits, not the WS_ bits that each window gets at its creation.
    UINT style;
    WNDPROC lpfnWndProc;
    int cbClsExtra;
    // RegisterClassW turns a negative count into 0. The bytes are reached through GetWindowLongPtr
    // and SetWindowLongPtr with indices from 0 on.
    int cbWndExtra;
    HINSTANCE hInstance;
    HICON hIcon;
    HCURSOR hCursor;
    // The added one keeps the system colour with index 0 apart from a null brush.
    HBRUSH hbrBackground; // or COLOR_x + 1
    LPCWSTR lpszMenuName;
    // Needed, as is lpfnWndProc: with either of them null RegisterClassW fails with
    // ERROR_INVALID_PARAMETER.
    LPCWSTR lpszClassName;
};
using WNDCLASSW = tagWNDCLASSW;
using WNDCLASS = WNDCLASSW;

// Returns 0 on failure, with the reason in the last error. A second class of the same name is
// refused within one module but accepted for another one.
ATOM RegisterClassW(const WNDCLASSW* description);
// Names are compared ignoring case; an atom cast to a pointer is accepted as a name.
BOOL GetClassInfoW(HINSTANCE instance, LPCWSTR name, WNDCLASSW* description);
int GetClassNameW(HWND window, LPWSTR name, int size);

// ---- life -----------------------------------------------------------------------------------------------

struct tagCREATESTRUCTW { // WM_NCCREATE, WM_CREATE
    LPVOID lpCreateParams;
    HINSTANCE hInstance;
    HMENU hMenu;
    HWND hwndParent;
    // The members run in the reverse order of CreateWindowExW's arguments, so height comes before
    // width and y before x. Read and fill them by name, since a swapped pair compiles without
    // complaint.
    int cy;
    int cx;
    int y;
    int x;
    // Signed, unlike the style argument: WS_POPUP is the sign bit, so a popup's style is negative
    // here. Convert to DWORD before comparing or shifting.
    LONG style;
    LPCWSTR lpszName;
    LPCWSTR lpszClass;
    DWORD dwExStyle;
};
using CREATESTRUCTW = tagCREATESTRUCTW;
using CREATESTRUCT = CREATESTRUCTW;
using LPCREATESTRUCT = CREATESTRUCT*;

// Must be recognised before any arithmetic is done with the coordinate, as negating it or taking 1
// from it overflows an int.
inline constexpr int CW_USEDEFAULT = INT32_MIN;

// For a child window menuOrId carries the control's number cast to a handle, for other windows a
// menu. The last argument reaches the window procedure as lpCreateParams.
HWND CreateWindowExW(DWORD exStyle, LPCWSTR className, LPCWSTR text, DWORD style, int x, int y, int width,
                     int height, HWND parent, HMENU menuOrId, HINSTANCE instance, LPVOID parameter);
BOOL DestroyWindow(HWND window); // only by the thread that made it
BOOL IsWindow(HWND window);

namespace platform {
// Called once, by this thread's next CreateWindow, when the handle exists and no message has been sent: so
// that an object can subclass the window. An empty function withdraws it.
void atNextCreation(std::function<void(HWND)> hook);
} // namespace platform

// ---- what a window knows --------------------------------------------------------------------------------

inline constexpr int GWL_STYLE = -16, GWL_EXSTYLE = -20, GWL_ID = -12, GWLP_WNDPROC = -4, GWLP_HINSTANCE = -6,
                     GWLP_HWNDPARENT = -8, GWLP_ID = -12, GWLP_USERDATA = -21;

struct tagSTYLESTRUCT { // WM_STYLECHANGING (writable), WM_STYLECHANGED
    DWORD styleOld;
    // A handler of WM_STYLECHANGING changes this member to alter the style about to be set;
    // styleOld is there for comparison.
    DWORD styleNew;
};
using STYLESTRUCT = tagSTYLESTRUCT;

// Indices from 0 on name the window's extra bytes.
LONG_PTR GetWindowLongPtrW(HWND window, int index);
// The previous value can itself be 0, so a result of 0 alone does not prove a failure. Code that
// replaces GWLP_WNDPROC has to keep the result, because the new procedure passes on to it what it
// does not handle.
LONG_PTR SetWindowLongPtrW(HWND window, int index, LONG_PTR value); // returns the previous one
// LONG has 32 bits. In a 64-bit process a pointer, such as the procedure or the user data, comes
// through whole only with the Ptr forms.
LONG GetWindowLongW(HWND window, int index);
LONG SetWindowLongW(HWND window, int index, LONG value);

// The size counts characters including the closing null, so a buffer of 5 takes at most 4
// characters of text.
int GetWindowTextW(HWND window, LPWSTR text, int size);
// Without the closing null: a buffer for the whole text needs one character more.
int GetWindowTextLengthW(HWND window);
BOOL SetWindowTextW(HWND window, LPCWSTR text);
int GetDlgCtrlID(HWND window);
DWORD GetWindowThreadProcessId(HWND window, DWORD* process);

// A window with WS_VISIBLE set inside a hidden parent therefore counts as not visible. To learn
// about its own bit alone, read GWL_STYLE.
BOOL IsWindowVisible(HWND window); // with all its ancestors
BOOL IsWindowEnabled(HWND window);
BOOL EnableWindow(HWND window, BOOL enable); // returns whether it was disabled

// ---- relatives ------------------------------------------------------------------------------------------

inline constexpr UINT GW_HWNDFIRST = 0, GW_HWNDLAST = 1, GW_HWNDNEXT = 2, GW_HWNDPREV = 3, GW_OWNER = 4,
                      GW_CHILD = 5;
// GA_ROOT climbs through parents only, while GA_ROOTOWNER goes on through owners as well, from a
// dialog to the main window that owns it.
inline constexpr UINT GA_PARENT = 1, GA_ROOT = 2, GA_ROOTOWNER = 3;

using WNDENUMPROC = BOOL (*)(HWND, LPARAM);

// Since the result may be an owner, code that needs the true parent asks GetAncestor for
// GA_PARENT.
HWND GetParent(HWND window); // of a popup: its owner
HWND SetParent(HWND window, HWND parent);
HWND GetAncestor(HWND window, UINT which);
HWND GetWindow(HWND window, UINT which);
HWND GetTopWindow(HWND window);
HWND GetDesktopWindow();
BOOL IsChild(HWND parent, HWND window);                                    // any depth
// The function returns FALSE to end the enumeration early.
BOOL EnumChildWindows(HWND parent, WNDENUMPROC function, LPARAM argument); // all depths

// ---- place ----------------------------------------------------------------------------------------------

inline constexpr UINT SWP_NOSIZE = 0x0001, SWP_NOMOVE = 0x0002, SWP_NOZORDER = 0x0004, SWP_NOREDRAW = 0x0008,
                      SWP_NOACTIVATE = 0x0010, SWP_FRAMECHANGED = 0x0020, SWP_DRAWFRAME = 0x0020,
                      SWP_SHOWWINDOW = 0x0040, SWP_HIDEWINDOW = 0x0080, SWP_NOCOPYBITS = 0x0100,
                      SWP_NOOWNERZORDER = 0x0200, SWP_NOREPOSITION = 0x0200, SWP_NOSENDCHANGING = 0x0400,
                      SWP_NOCLIENTSIZE = 0x0800,
                      SWP_NOCLIENTMOVE = 0x1000; // the last two are only set by the system

// Marks for the after argument of SetWindowPos, not handles of real windows. HWND_TOP and
// HWND_DESKTOP are both null, so the argument's place decides which one is meant. They are const
// and not constexpr because a reinterpret_cast is not allowed in a constant expression.
inline const HWND HWND_TOP = nullptr, HWND_BOTTOM = reinterpret_cast<HWND>(1),
                  HWND_TOPMOST = reinterpret_cast<HWND>(intptr_t(-1)),
                  HWND_NOTOPMOST = reinterpret_cast<HWND>(intptr_t(-2)), HWND_DESKTOP = nullptr;

// Commands to be compared whole, not bits to be combined: SW_SHOWMAXIMIZED is 3, which would also
// be SW_SHOWNORMAL together with SW_SHOWMINIMIZED.
inline constexpr int SW_HIDE = 0, SW_SHOWNORMAL = 1, SW_NORMAL = 1, SW_SHOWMINIMIZED = 2,
                     SW_SHOWMAXIMIZED = 3, SW_MAXIMIZE = 3, SW_SHOWNOACTIVATE = 4, SW_SHOW = 5,
                     SW_MINIMIZE = 6, SW_SHOWMINNOACTIVE = 7, SW_SHOWNA = 8, SW_RESTORE = 9,
                     SW_SHOWDEFAULT = 10;

inline constexpr WPARAM SIZE_RESTORED = 0, SIZE_MINIMIZED = 1, SIZE_MAXIMIZED = 2; // WM_SIZE

inline constexpr DWORD AW_HOR_POSITIVE = 0x1, AW_HOR_NEGATIVE = 0x2, AW_VER_POSITIVE = 0x4,
                       AW_VER_NEGATIVE = 0x8, AW_CENTER = 0x10, AW_HIDE = 0x10000, AW_ACTIVATE = 0x20000,
                       AW_SLIDE = 0x40000, AW_BLEND = 0x80000;

struct tagWINDOWPOS { // WM_WINDOWPOSCHANGING (writable), WM_WINDOWPOSCHANGED
    HWND hwnd;
    HWND hwndInsertAfter;
    int x;
    int y;
    int cx;
    int cy;
    // Says which other members count: with SWP_NOMOVE x and y mean nothing, with SWP_NOSIZE cx and
    // cy, with SWP_NOZORDER hwndInsertAfter. A handler that wants to change one of them clears its
    // bit too.
    UINT flags;
};
using WINDOWPOS = tagWINDOWPOS;
using LPWINDOWPOS = WINDOWPOS*;

struct tagNCCALCSIZE_PARAMS { // WM_NCCALCSIZE: rgrc[0] is the window rectangle on entry, the client rectangle
                              // on return
    RECT rgrc[3];
    // Null when calculateClient is called without a change of position; wParam is then FALSE, so
    // test it before reading through this pointer.
    WINDOWPOS* lppos;
};
using NCCALCSIZE_PARAMS = tagNCCALCSIZE_PARAMS;

struct tagMINMAXINFO { // WM_GETMINMAXINFO
    POINT ptReserved;
    // A size held in a point, x being the width and y the height, as in the two track sizes below.
    // Only ptMaxPosition is a place.
    POINT ptMaxSize;
    POINT ptMaxPosition;
    POINT ptMinTrackSize;
    POINT ptMaxTrackSize;
};
using MINMAXINFO = tagMINMAXINFO;
using LPMINMAXINFO = MINMAXINFO*;

// Without SWP_NOZORDER a null after is HWND_TOP and raises the window, so a caller that only moves
// or sizes passes that flag, as dragFrame does.
BOOL SetWindowPos(HWND window, HWND after, int x, int y, int width, int height, UINT flags);
BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint);
// The result tells of the state before the call, so FALSE is no sign of failure.
BOOL ShowWindow(HWND window, int command); // returns whether it was visible
BOOL BringWindowToTop(HWND window);
BOOL AnimateWindow(HWND window, DWORD milliseconds, DWORD flags); // shows or hides at once

// Right and bottom lie just outside: a window from 10 to 110 is 100 wide.
BOOL GetWindowRect(HWND window, RECT* rectangle); // on the screen
// With the corner at 0, 0, right and bottom are the width and the height.
BOOL GetClientRect(HWND window, RECT* rectangle); // its corner is 0, 0
BOOL ClientToScreen(HWND window, POINT* point);
BOOL ScreenToClient(HWND window, POINT* point);
// A RECT can be mapped as two points, with a count of 2.
int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count); // null: the screen
BOOL AdjustWindowRectEx(RECT* rectangle, DWORD style, BOOL menu, DWORD exStyle);

// ---- plain names ----------------------------------------------------------------------------------------

inline ATOM RegisterClass(const WNDCLASS* description) { return RegisterClassW(description); }
inline BOOL GetClassInfo(HINSTANCE instance, LPCWSTR name, WNDCLASS* description) {
    return GetClassInfoW(instance, name, description);
}
inline HWND CreateWindowEx(DWORD exStyle, LPCWSTR className, LPCWSTR text, DWORD style, int x, int y,
                           int width, int height, HWND parent, HMENU menuOrId, HINSTANCE instance,
                           LPVOID parameter) {
    return CreateWindowExW(exStyle, className, text, style, x, y, width, height, parent, menuOrId, instance,
                           parameter);
}
// Passes 0 as the extended style; a window that needs WS_EX_ bits from the start is made with
// CreateWindowEx.
inline HWND CreateWindow(LPCWSTR className, LPCWSTR text, DWORD style, int x, int y, int width, int height,
                         HWND parent, HMENU menuOrId, HINSTANCE instance, LPVOID parameter) {
    return CreateWindowExW(0, className, text, style, x, y, width, height, parent, menuOrId, instance,
                           parameter);
}
inline LONG_PTR GetWindowLongPtr(HWND window, int index) { return GetWindowLongPtrW(window, index); }
inline LONG_PTR SetWindowLongPtr(HWND window, int index, LONG_PTR value) {
    return SetWindowLongPtrW(window, index, value);
}
inline LONG GetWindowLong(HWND window, int index) { return GetWindowLongW(window, index); }
inline LONG SetWindowLong(HWND window, int index, LONG value) { return SetWindowLongW(window, index, value); }
inline BOOL SetWindowText(HWND window, LPCWSTR text) { return SetWindowTextW(window, text); }
