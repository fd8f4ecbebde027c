// The message map rows for window messages: each unpacks the parameters into the handler's arguments.
#pragma once

#include "platform/mfc/Wnd.h"

namespace platform {

// How the two parameters of a message become a handler's arguments.
namespace arguments {
// For handlers without arguments. Whatever the message carries is dropped, such as the update
// region in the wParam of WM_NCPAINT.
struct None {
    // `call` is the wrapper that onMessage builds round the handler. Its result goes back
    // unchanged, so onMessage can tell a void handler from one that answers.
    static auto pass(auto call, const MessageCall&) { return call(); }
};
// Hands on both parameters untouched. ON_MESSAGE and ON_REGISTERED_MESSAGE use it, since their
// message numbers say nothing about the contents.
struct Raw {
    static auto pass(auto call, const MessageCall& m) { return call(m.wParam, m.lParam); }
};
template <class First>
struct One { // of wParam
    // The cast may narrow: BOOL keeps the low 32 bits, while UINT_PTR keeps the number of a timer
    // whole.
    static auto pass(auto call, const MessageCall& m) { return call(First(m.wParam)); }
};
template <class Second>
struct OneOfLong {
    // A pointer goes on as it is, so what the handler writes, for example into a MINMAXINFO, lands
    // in the sender's structure. With CPoint the same cast builds a point from the packed value.
    static auto pass(auto call, const MessageCall& m) { return call(Second(m.lParam)); }
};
template <class First, class Second>
struct Two {
    static auto pass(auto call, const MessageCall& m) { return call(First(m.wParam), Second(m.lParam)); }
};
struct Place { // WM_MOVE
    static auto pass(auto call, const MessageCall& m) {
        // These macros keep the sign, which LOWORD would lose: a low word of 0xFFF6 gives x = -10,
        // as can happen on a monitor left of the primary one.
        return call(GET_X_LPARAM(m.lParam), GET_Y_LPARAM(m.lParam));
    }
};
struct Extent { // WM_SIZE
    static auto pass(auto call, const MessageCall& m) {
        // Sizes are unsigned words: a width of 40000 stays 40000, where a cast to short would make
        // it negative.
        return call(UINT(m.wParam), int(LOWORD(m.lParam)), int(HIWORD(m.lParam)));
    }
};
struct Mouse {
    // For the client area messages wParam holds key flags and the point is in client coordinates.
    // For WM_NCLBUTTONDOWN and WM_NCLBUTTONDBLCLK they are a hit-test code and a point on the
    // screen.
    static auto pass(auto call, const MessageCall& m) { return call(UINT(m.wParam), CPoint(m.lParam)); }
};
struct Wheel {
    static auto pass(auto call, const MessageCall& m) {
        // The cast to short brings back the sign of the distance: wParam 0xFF880008 gives the
        // flags 8 and the distance -120. The point is in screen coordinates, unlike that of
        // WM_MOUSEMOVE.
        return call(UINT(LOWORD(m.wParam)), short(HIWORD(m.wParam)), CPoint(m.lParam));
    }
};
struct Key {
    static auto pass(auto call, const MessageCall& m) {
        // The low word is the repeat count and the high word holds the flags: lParam 0xC01E0001
        // gives 1 and 0xC01E. The first argument is a virtual key, but a character code for
        // WM_CHAR.
        return call(UINT(m.wParam), UINT(LOWORD(m.lParam)), UINT(HIWORD(m.lParam)));
    }
};
struct Window { // whose handle is wParam
    // For WM_SETFOCUS this is the window that loses the focus, for WM_KILLFOCUS the one that gets
    // it. The handle may be null.
    static auto pass(auto call, const MessageCall& m) { return call(CWnd::FromHandle(HWND(m.wParam))); }
};
struct WindowOfLong {
    static auto pass(auto call, const MessageCall& m) { return call(CWnd::FromHandle(HWND(m.lParam))); }
};
struct WindowAndWords { // WM_SETCURSOR, WM_MOUSEACTIVATE
    static auto pass(auto call, const MessageCall& m) {
        // The low word is the hit-test code, the high word the number of the mouse message that
        // led here.
        return call(CWnd::FromHandle(HWND(m.wParam)), UINT(LOWORD(m.lParam)), UINT(HIWORD(m.lParam)));
    }
};
struct WindowAndPoint {
    static auto pass(auto call, const MessageCall& m) {
        // The point is in screen coordinates. When the menu was asked for by keyboard, lParam is
        // -1 and names no real place.
        return call(CWnd::FromHandle(HWND(m.wParam)), CPoint(m.lParam));
    }
};
struct Activation {
    static auto pass(auto call, const MessageCall& m) {
        // The handler's order differs from the packing: both halves of wParam, the state and the
        // minimized flag, stand around the other window from lParam.
        return call(UINT(LOWORD(m.wParam)), CWnd::FromHandle(HWND(m.lParam)), BOOL(HIWORD(m.wParam)));
    }
};
struct Context {
    static auto pass(auto call, const MessageCall& m) { return call(CDC::FromHandle(HDC(m.wParam))); }
};
struct ControlColour { // the kind of control counts from WM_CTLCOLORMSGBOX
    static auto pass(auto call, const MessageCall& m) {
        // The handles fill both parameters, so the kind of control can only come from the message
        // number.
        return call(CDC::FromHandle(HDC(m.wParam)), CWnd::FromHandle(HWND(m.lParam)), m.id);
    }
};
struct Scroll {
    static auto pass(auto call, const MessageCall& m) {
        // The position has just 16 bits here; a handler with a longer range has to ask the scroll
        // bar for its position. lParam is zero for a window's own scroll bars.
        return call(UINT(LOWORD(m.wParam)), UINT(HIWORD(m.wParam)),
                    reinterpret_cast<CScrollBar*>(CWnd::FromHandle(HWND(m.lParam))));
    }
};
struct Menu {
    static auto pass(auto call, const MessageCall& m) { return call(CMenu::FromHandle(HMENU(m.wParam))); }
};
struct Popup {
    static auto pass(auto call, const MessageCall& m) {
        // The low word is the position of the item that opens the popup; the high word tells
        // whether it is the window menu.
        return call(CMenu::FromHandle(HMENU(m.wParam)), UINT(LOWORD(m.lParam)), BOOL(HIWORD(m.lParam)));
    }
};
struct MenuChoice {
    static auto pass(auto call, const MessageCall& m) {
        // The menu stays a bare handle. When a menu closes, the flags are 0xFFFF and the handle is
        // null.
        return call(UINT(LOWORD(m.wParam)), UINT(HIWORD(m.wParam)), HMENU(m.lParam));
    }
};
} // namespace arguments

template <class Value>
LRESULT asResult(Value value) {
    // Handlers may return handles, such as a brush, or numbers. The branch not taken is never
    // instantiated, which matters because reinterpret_cast from int to a 64-bit LRESULT doesn't
    // compile.
    if constexpr (std::is_pointer_v<Value>)
        return reinterpret_cast<LRESULT>(value);
    else
        return LRESULT(value);
}

// The unpacker, class and handler are all template arguments, so each combination becomes a plain
// function whose address fits in a row.
template <class Arguments, class T, auto member>
bool onMessage(CCmdTarget& target, MessageCall& call) {
    // Nothing is checked here: the target must really be a T, so a row belongs in the map of the
    // class that it names.
    T& object = static_cast<T&>(target);
    const auto run = [&](auto... arguments) { return (object.*member)(arguments...); };
    // A void handler leaves call.result as it was before the call.
    if constexpr (std::is_void_v<decltype(Arguments::pass(run, call))>)
        Arguments::pass(run, call);
    else
        call.result = asResult(Arguments::pass(run, call));
    // True whatever the handler returned: a FALSE from it travels in call.result alone.
    return true;
}

} // namespace platform

// `ThisClass` must name the map's class where the row is expanded. The comma at the end lets rows
// follow each other without separators.
#define PLATFORM_ROW(message, how, member)                                                                   \
    {message, 0, 0, 0, &platform::onMessage<platform::arguments::how, ThisClass, member>},
// Takes the bare function name, so the class must have, or inherit, a handler of exactly that
// name.
#define PLATFORM_WM_ROW(message, how, function) PLATFORM_ROW(message, how, &ThisClass::function)

// `member` is a complete pointer to member, such as &CMyWnd::OnMyMessage, as this goes past
// PLATFORM_WM_ROW. The handler takes WPARAM and LPARAM.
#define ON_MESSAGE(message, member) PLATFORM_ROW(message, Raw, member)
// `variable` holds the number that RegisterWindowMessage gave.
#define ON_REGISTERED_MESSAGE(variable, member)                                                              \
    {0xC000, 0, 0, 0, &platform::onMessage<platform::arguments::Raw, ThisClass, member>, &variable},

// The handler's int becomes the result of the message; -1 makes the creation of the window fail.
#define ON_WM_CREATE()        PLATFORM_WM_ROW(WM_CREATE, OneOfLong<LPCREATESTRUCT>, OnCreate)
#define ON_WM_DESTROY()       PLATFORM_WM_ROW(WM_DESTROY, None, OnDestroy)
#define ON_WM_NCDESTROY()     PLATFORM_WM_ROW(WM_NCDESTROY, None, OnNcDestroy)
#define ON_WM_CLOSE()         PLATFORM_WM_ROW(WM_CLOSE, None, OnClose)
#define ON_WM_MOVE()          PLATFORM_WM_ROW(WM_MOVE, Place, OnMove)
#define ON_WM_SIZE()          PLATFORM_WM_ROW(WM_SIZE, Extent, OnSize)
#define ON_WM_ACTIVATE()      PLATFORM_WM_ROW(WM_ACTIVATE, Activation, OnActivate)
#define ON_WM_ENABLE()        PLATFORM_WM_ROW(WM_ENABLE, One<BOOL>, OnEnable)
// PLATFORM_ROW2 is defined further down, which is enough because a macro is expanded where the row
// is used.
#define ON_WM_SHOWWINDOW()    PLATFORM_ROW2(WM_SHOWWINDOW, BOOL, UINT, OnShowWindow)
#define ON_WM_GETMINMAXINFO() PLATFORM_WM_ROW(WM_GETMINMAXINFO, OneOfLong<MINMAXINFO*>, OnGetMinMaxInfo)
#define ON_WM_WINDOWPOSCHANGED()                                                                             \
    PLATFORM_WM_ROW(WM_WINDOWPOSCHANGED, OneOfLong<WINDOWPOS*>, OnWindowPosChanged)
#define ON_WM_PAINT()           PLATFORM_WM_ROW(WM_PAINT, None, OnPaint)
#define ON_WM_ERASEBKGND()      PLATFORM_WM_ROW(WM_ERASEBKGND, Context, OnEraseBkgnd)
#define ON_WM_SYSCOLORCHANGE()  PLATFORM_WM_ROW(WM_SYSCOLORCHANGE, None, OnSysColorChange)
#define ON_WM_CTLCOLOR()        PLATFORM_WM_ROW(WM_CTLCOLOR, ControlColour, OnCtlColor)
#define ON_WM_SETFOCUS()        PLATFORM_WM_ROW(WM_SETFOCUS, Window, OnSetFocus)
#define ON_WM_KILLFOCUS()       PLATFORM_WM_ROW(WM_KILLFOCUS, Window, OnKillFocus)
#define ON_WM_CAPTURECHANGED()  PLATFORM_WM_ROW(WM_CAPTURECHANGED, WindowOfLong, OnCaptureChanged)
#define ON_WM_SETCURSOR()       PLATFORM_WM_ROW(WM_SETCURSOR, WindowAndWords, OnSetCursor)
#define ON_WM_MOUSEACTIVATE()   PLATFORM_WM_ROW(WM_MOUSEACTIVATE, WindowAndWords, OnMouseActivate)
#define ON_WM_MOUSEMOVE()       PLATFORM_WM_ROW(WM_MOUSEMOVE, Mouse, OnMouseMove)
#define ON_WM_MOUSELEAVE()      PLATFORM_WM_ROW(WM_MOUSELEAVE, None, OnMouseLeave)
#define ON_WM_MOUSEWHEEL()      PLATFORM_WM_ROW(WM_MOUSEWHEEL, Wheel, OnMouseWheel)
#define ON_WM_LBUTTONDOWN()     PLATFORM_WM_ROW(WM_LBUTTONDOWN, Mouse, OnLButtonDown)
#define ON_WM_LBUTTONUP()       PLATFORM_WM_ROW(WM_LBUTTONUP, Mouse, OnLButtonUp)
#define ON_WM_LBUTTONDBLCLK()   PLATFORM_WM_ROW(WM_LBUTTONDBLCLK, Mouse, OnLButtonDblClk)
#define ON_WM_RBUTTONDOWN()     PLATFORM_WM_ROW(WM_RBUTTONDOWN, Mouse, OnRButtonDown)
#define ON_WM_RBUTTONUP()       PLATFORM_WM_ROW(WM_RBUTTONUP, Mouse, OnRButtonUp)
#define ON_WM_MBUTTONDOWN()     PLATFORM_WM_ROW(WM_MBUTTONDOWN, Mouse, OnMButtonDown)
#define ON_WM_NCHITTEST()       PLATFORM_WM_ROW(WM_NCHITTEST, OneOfLong<CPoint>, OnNcHitTest)
// When the first argument is FALSE, lParam points to a single RECT, so the handler may use only
// rgrc[0], which lies at the same address.
#define ON_WM_NCCALCSIZE()      PLATFORM_ROW2(WM_NCCALCSIZE, BOOL, NCCALCSIZE_PARAMS*, OnNcCalcSize)
#define ON_WM_NCPAINT()         PLATFORM_WM_ROW(WM_NCPAINT, None, OnNcPaint)
#define ON_WM_NCACTIVATE()      PLATFORM_WM_ROW(WM_NCACTIVATE, One<BOOL>, OnNcActivate)
#define ON_WM_NCLBUTTONDOWN()   PLATFORM_WM_ROW(WM_NCLBUTTONDOWN, Mouse, OnNcLButtonDown)
#define ON_WM_NCLBUTTONDBLCLK() PLATFORM_WM_ROW(WM_NCLBUTTONDBLCLK, Mouse, OnNcLButtonDblClk)
#define ON_WM_KEYDOWN()         PLATFORM_WM_ROW(WM_KEYDOWN, Key, OnKeyDown)
#define ON_WM_KEYUP()           PLATFORM_WM_ROW(WM_KEYUP, Key, OnKeyUp)
#define ON_WM_CHAR()            PLATFORM_WM_ROW(WM_CHAR, Key, OnChar)
#define ON_WM_SYSKEYDOWN()      PLATFORM_WM_ROW(WM_SYSKEYDOWN, Key, OnSysKeyDown)
#define ON_WM_GETDLGCODE()      PLATFORM_WM_ROW(WM_GETDLGCODE, None, OnGetDlgCode)
// The system uses the low four bits of the command itself, so handlers must mask it with 0xFFF0
// before comparing.
#define ON_WM_SYSCOMMAND()      PLATFORM_ROW2(WM_SYSCOMMAND, UINT, LPARAM, OnSysCommand)
#define ON_WM_TIMER()           PLATFORM_WM_ROW(WM_TIMER, One<UINT_PTR>, OnTimer)
#define ON_WM_HSCROLL()         PLATFORM_WM_ROW(WM_HSCROLL, Scroll, OnHScroll)
#define ON_WM_VSCROLL()         PLATFORM_WM_ROW(WM_VSCROLL, Scroll, OnVScroll)
#define ON_WM_CONTEXTMENU()     PLATFORM_WM_ROW(WM_CONTEXTMENU, WindowAndPoint, OnContextMenu)
#define ON_WM_HELPINFO()        PLATFORM_WM_ROW(WM_HELP, OneOfLong<HELPINFO*>, OnHelpInfo)
#define ON_WM_INITMENU()        PLATFORM_WM_ROW(WM_INITMENU, Menu, OnInitMenu)
#define ON_WM_INITMENUPOPUP()   PLATFORM_WM_ROW(WM_INITMENUPOPUP, Popup, OnInitMenuPopup)
#define ON_WM_MENUSELECT()      PLATFORM_WM_ROW(WM_MENUSELECT, MenuChoice, OnMenuSelect)
#define ON_WM_DRAWITEM()        PLATFORM_ROW2(WM_DRAWITEM, int, LPDRAWITEMSTRUCT, OnDrawItem)
#define ON_WM_MEASUREITEM()     PLATFORM_ROW2(WM_MEASUREITEM, int, LPMEASUREITEMSTRUCT, OnMeasureItem)
#define ON_WM_DELETEITEM()      PLATFORM_ROW2(WM_DELETEITEM, int, LPDELETEITEMSTRUCT, OnDeleteItem)
#define ON_WM_COMPAREITEM()     PLATFORM_ROW2(WM_COMPAREITEM, int, LPCOMPAREITEMSTRUCT, OnCompareItem)
// A template with two arguments can't pass through the macros above.
#define PLATFORM_ROW2(message, first, second, function)                                                      \
    {message, 0, 0, 0,                                                                                       \
     &platform::onMessage<platform::arguments::Two<first, second>, ThisClass, &ThisClass::function>},
