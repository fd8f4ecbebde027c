// What a window does when its own procedures leave a message alone.
#include "platform/core/Machine.h"
#include "platform/gdi/Context.h"
#include "platform/gdi/Draw.h"
#include "platform/user/ControlMessages.h"
#include "platform/user/Input.h"
#include "platform/user/Menu.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/Painting.h"
#include "platform/user/Queue.h"
#include "platform/user/System.h"
#include "platform/user/Window.h"
#include "platform/user/WindowFrame.h"

using namespace platform;

namespace {

// Both halves are signed: left of or above the origin, coordinates are negative, and an x of -5
// must not turn into 65531.
POINT pointOf(LPARAM lParam) { return {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}; }

// Answers 0 at the top, where there is no parent. The shared pointer keeps the parent alive until
// the message is done, even if its procedure destroys the window.
LRESULT toParent(const Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    return window.parent ? deliver(*window.parent->shared_from_this(), message, wParam, lParam) : 0;
}

LRESULT copyText(const Window& window, WPARAM size, LPARAM target) {
    const auto text = reinterpret_cast<char16_t*>(target);
    if (!size || !text)
        return 0;
    // The size counts the closing zero: with room for 5, "Notepad" becomes "Note" and the result
    // is 4.
    const size_t length = window.text.copy(text, size - 1);
    text[length] = 0;
    return LRESULT(length);
}

// Works on WM_WINDOWPOSCHANGING, before the new size is taken over, by changing the caller's
// WINDOWPOS in place. The limits start with defaults, which the window's procedure may replace in
// WM_GETMINMAXINFO.
void limitSize(Window& window, WINDOWPOS& change) {
    if (!isTopLevel(window) || !(window.style & WS_THICKFRAME) || (change.flags & SWP_NOSIZE))
        return;
    const SIZE screen = machine().screen;
    const Insets insets = frameInsets(window.style, window.exStyle);
    MINMAXINFO limits{};
    limits.ptMaxSize = {screen.cx, screen.cy};
    limits.ptMinTrackSize = {GetSystemMetrics(SM_CXMINTRACK), insets.top + insets.bottom};
    limits.ptMaxTrackSize = {2 * screen.cx, 2 * screen.cy};
    deliver(window, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&limits));
    // The minimum is applied last and so wins over a smaller maximum: limits of 200 and 100 give
    // 200.
    change.cx = std::max(limits.ptMinTrackSize.x, std::min(limits.ptMaxTrackSize.x, change.cx));
    change.cy = std::max(limits.ptMinTrackSize.y, std::min(limits.ptMaxTrackSize.y, change.cy));
}

// This is how WM_WINDOWPOSCHANGED leads to the news of a move or a new size. A procedure that
// keeps that message to itself doesn't get here.
void tellPlace(Window& window, const WINDOWPOS& change) {
    if (!(change.flags & SWP_NOCLIENTMOVE))
        tellMoved(window);
    if (!(change.flags & SWP_NOCLIENTSIZE))
        tellSized(window);
}

LRESULT eraseBackground(const Window& window, HDC context) {
    const HBRUSH brush = window.windowClass->background;
    RECT area;
    // The 0 tells the sender of WM_ERASEBKGND that the background is still to be erased.
    if (!brush)
        return 0;
    GetClipBox(context, &area);
    FillRect(context, &area, brush);
    return 1;
}

LRESULT controlColours(UINT message, HDC context) {
    const bool isInput = message == WM_CTLCOLOREDIT || message == WM_CTLCOLORLISTBOX;
    const int colour = isInput                           ? COLOR_WINDOW
                       : message == WM_CTLCOLORSCROLLBAR ? COLOR_SCROLLBAR
                                                         : COLOR_BTNFACE;
    // The text background gets the same colour as the returned brush, so that text doesn't stand
    // out in a box of its own. The brush belongs to the system and must not be deleted.
    SetTextColor(context, GetSysColor(isInput ? COLOR_WINDOWTEXT : COLOR_BTNTEXT));
    SetBkColor(context, GetSysColor(colour));
    return reinterpret_cast<LRESULT>(GetSysColorBrush(colour));
}

// The parents come first; then the class of the window under the pointer decides.
LRESULT showCursor(const Window& window, WPARAM wParam, LPARAM lParam) {
    // A parent that leaves the message alone comes through here too and asks its own parent first.
    // Any answer but 0 ends the matter, and the cursor set there stays.
    if (toParent(window, WM_SETCURSOR, wParam, lParam))
        return TRUE;
    LPCWSTR name = IDC_ARROW;
    // The low word is a signed hit code, since some codes are negative; the high word isn't needed
    // here.
    switch (int16_t(LOWORD(uint64_t(lParam)))) {
    case HTCLIENT: {
        // The window under the pointer is in wParam and need not be this one: a parent that
        // answers by default sets the cursor of the child's class, not its own.
        const auto under = findWindow(reinterpret_cast<HWND>(wParam));
        const HCURSOR cursor = under ? under->windowClass->cursor : nullptr;
        if (cursor)
            SetCursor(cursor);
        return cursor != nullptr;
    }
    case HTLEFT:
    case HTRIGHT:
        name = IDC_SIZEWE;
        break;
    case HTTOP:
    case HTBOTTOM:
        name = IDC_SIZENS;
        break;
    case HTTOPLEFT:
    case HTBOTTOMRIGHT:
    case HTSIZE:
        name = IDC_SIZENWSE;
        break;
    case HTTOPRIGHT:
    case HTBOTTOMLEFT:
        name = IDC_SIZENESW;
        break;
    }
    SetCursor(LoadCursorW(nullptr, name));
    return TRUE;
}

// The default answer is itself never 0, so below a parent that uses it the style of this window
// has no say. It counts at the top, or when the parent has answered 0.
LRESULT answerActivation(const Window& window, WPARAM wParam, LPARAM lParam) {
    if (const LRESULT answer = toParent(window, WM_MOUSEACTIVATE, wParam, lParam))
        return answer;
    return window.exStyle & WS_EX_NOACTIVATE ? MA_NOACTIVATE : MA_ACTIVATE;
}

// The message goes to the window itself first and climbs from there through the default handling.
// The structure names the item, so that a parent further up still knows what was meant.
void askForHelp(Window& window) {
    HELPINFO help{sizeof(HELPINFO), HELPINFO_WINDOW, GetDlgCtrlID(window.handle), window.handle, 0, {0, 0}};
    GetCursorPos(&help.MousePos);
    deliver(window, WM_HELP, 0, reinterpret_cast<LPARAM>(&help));
}

void askForMenu(Window& window, LPARAM place) {
    deliver(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window.handle), place);
}

// The item of a dialog, or of a page in it, at that place. It may be disabled; labels and frames don't count.
HWND itemAt(HWND dialog, POINT onScreen) {
    const LPARAM place = MAKELPARAM(uint64_t(onScreen.x), uint64_t(onScreen.y));
    // Siblings come from the top of the stacking order down, so the first hit is the one that is
    // seen.
    for (HWND item = GetWindow(dialog, GW_CHILD); item; item = GetWindow(item, GW_HWNDNEXT)) {
        RECT bounds{};
        GetWindowRect(item, &bounds);
        if (!IsWindowVisible(item) || !PtInRect(&bounds, onScreen) ||
            SendMessageW(item, WM_NCHITTEST, 0, place) == HTTRANSPARENT)
            continue;
        // A page is searched in turn. Where none of its items is hit, the call returns the page
        // itself, just as the outer one returns the dialog.
        return GetWindowLongW(item, GWL_EXSTYLE) & WS_EX_CONTROLPARENT ? itemAt(item, onScreen) : item;
    }
    return dialog;
}

// The next click doesn't work the item that it hits, but asks for help on it. Escape and the right button end
// this.
void askWithNextClick(const Window& window) {
    const HWND dialog = window.handle;
    HWND item = nullptr;
    const auto showCursor = [] { SetCursor(LoadCursorW(nullptr, IDC_HELP)); };
    showCursor();
    // The callback returns true to go on and false to end. The release of the click that started
    // this comes while item is still null and is passed over; the next press sets item, which is
    // never null then, and its release ends the tracking.
    trackMouse(dialog, [&](const MSG& message) {
        POINT point{GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)};
        switch (message.message) {
        case WM_MOUSEMOVE:
            showCursor();
            return true;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            ClientToScreen(dialog, &point);
            item = itemAt(dialog, point);
            return true;
        case WM_LBUTTONUP: // of the click on the title bar's button at first
            return item == nullptr;
        case WM_KEYDOWN:
            return message.wParam != WPARAM(VK_ESCAPE);
        case WM_RBUTTONUP:
            return false;
        }
        return true;
    });
    // Help is asked for only once tracking has ended, so what WM_HELP opens isn't caught up in it.
    if (const auto asked = findWindow(item))
        askForHelp(*asked);
}

// A place of -1 marks a menu asked for by key, without a pointer position. Alt+F4 arrives as
// WM_SYSKEYDOWN and goes to the top-level window, so it closes the whole window even when a child
// has the focus.
void pressKey(Window& window, UINT message, WPARAM key) {
    if (key == WPARAM(VK_F1))
        askForHelp(window);
    else if (key == WPARAM(VK_F10) && GetKeyState(VK_SHIFT) < 0)
        askForMenu(window, -1);
    else if (key == WPARAM(VK_F4) && message == WM_SYSKEYDOWN)
        PostMessageW(topLevelOf(window).handle, WM_SYSCOMMAND, SC_CLOSE, 0);
}

void showSystemMenu(Window& window, POINT onScreen) {
    // With TPM_RETURNCMD the choice comes back as the result instead of as a message, and 0 means
    // that nothing was chosen. The place is passed on because moving and sizing start from it.
    const BOOL chosen = TrackPopupMenu(GetSystemMenu(window.handle, FALSE), TPM_RETURNCMD, onScreen.x,
                                       onScreen.y, 0, window.handle, nullptr);
    if (chosen)
        PostMessageW(window.handle, WM_SYSCOMMAND, WPARAM(chosen),
                     MAKELPARAM(uint64_t(onScreen.x), uint64_t(onScreen.y)));
}

void runSystemCommand(Window& window, WPARAM wParam, LPARAM lParam) {
    // The low four bits aren't part of the command; for SC_SIZE they tell the edge.
    switch (wParam & 0xFFF0) {
    case SC_CLOSE:
        deliver(window, WM_CLOSE);
        break;
    case SC_MOVE:
        dragFrame(window, HTCAPTION, pointOf(lParam));
        break;
    case SC_SIZE:
        // The edges are numbered from 1 in the order of the hit codes from HTLEFT, which is 10:
        // 0xF008 gives 8 + 10 - 1 = 17, HTBOTTOMRIGHT.
        dragFrame(window, int(wParam & 0xF) + HTLEFT - 1, pointOf(lParam));
        break;
    case SC_MINIMIZE:
        ShowWindow(window.handle, SW_MINIMIZE);
        break;
    case SC_MAXIMIZE:
        ShowWindow(window.handle, SW_SHOWMAXIMIZED);
        break;
    case SC_RESTORE:
        ShowWindow(window.handle, SW_RESTORE);
        break;
    case SC_CONTEXTHELP:
        askWithNextClick(window);
        break;
    }
}

// Whether the last WM_CONTEXTMENU has come up to a top-level window, and nobody has answered it.
thread_local bool menuIsLeft = false;

// Turning drawing off only sets the flag. Turning it on again makes the thread's queue look for
// painting and redraws the frame, but invalidates nothing: a caller that has changed the content
// does that itself.
void switchRedraw(Window& window, bool on) {
    window.redrawOff = !on;
    if (!on)
        return;
    queueOf(*window.thread).paintWanted = true;
    if (isDrawn(window))
        drawFrame(window); // scroll bars may have come or gone meanwhile
}

void handToChildren(const Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    // The loop runs over a copy, as a child's procedure may create or destroy siblings and so
    // change the list.
    const auto children = window.children;
    for (const auto& child : children)
        deliver(*child, message, wParam, lParam);
}

} // namespace

// The result of WM_CONTEXTMENU can't tell whether it was answered, so a flag does. It is cleared
// first, and DefWindowProcW sets it when the message reaches a window without a parent; a
// procedure that answers on the way stops the climb before that.
bool platform::parentsAnswerMenu(HWND window, LPARAM place) {
    menuIsLeft = false;
    SendMessageW(GetParent(window), WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window), place);
    return !menuIsLeft;
}

// Messages not listed here are answered with 0, as is an unknown handle. Many cases send further
// messages to the same window, so its procedure can be entered again before this returns.
LRESULT DefWindowProcW(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto found = findWindow(handle);
    if (!found)
        return 0;
    Window& window = *found;
    switch (message) {
    case WM_NCCREATE:
        // FALSE would make the creation of the window fail.
        return TRUE;
    case WM_NCCALCSIZE:
        insetClient(window, *reinterpret_cast<RECT*>(lParam)); // also the first member of NCCALCSIZE_PARAMS
        return 0;
    case WM_WINDOWPOSCHANGING:
        limitSize(window, *reinterpret_cast<WINDOWPOS*>(lParam));
        return 0;
    case WM_WINDOWPOSCHANGED:
        tellPlace(window, *reinterpret_cast<WINDOWPOS*>(lParam));
        return 0;
    case WM_CLOSE:
        // A procedure that wants to ask before closing must keep WM_CLOSE from getting here.
        DestroyWindow(handle);
        return 0;

    case WM_GETTEXT:
        return copyText(window, wParam, lParam);
    case WM_GETTEXTLENGTH:
        return LRESULT(window.text.size());
    case WM_SETTEXT:
        window.text = lParam ? reinterpret_cast<const char16_t*>(lParam) : u"";
        // WS_CAPTION consists of two bits, one of them WS_BORDER. Without the comparison, a window
        // with just a border would count as one with a title.
        if ((window.style & WS_CAPTION) == WS_CAPTION)
            RedrawWindow(handle, nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME | RDW_NOCHILDREN);
        return TRUE;
    case WM_SETFONT:
        // Only the handle is kept, and the font stays the caller's to delete. It must last as long
        // as the window uses it.
        window.font = reinterpret_cast<HFONT>(wParam);
        if (lParam)
            InvalidateRect(handle, nullptr, TRUE);
        return 0;
    case WM_GETFONT:
        return reinterpret_cast<LRESULT>(window.font);

    case WM_PAINT: {
        PAINTSTRUCT paint;
        // The pair is needed though nothing is drawn between: BeginPaint marks the area as
        // painted, and without it WM_PAINT would come again without end.
        if (BeginPaint(handle, &paint))
            EndPaint(handle, &paint);
        return 0;
    }
    case WM_ERASEBKGND:
        return eraseBackground(window, reinterpret_cast<HDC>(wParam));
    case WM_NCPAINT:
        drawFrame(window);
        return 0;
    case WM_NCACTIVATE:
        // The state is kept even while the window isn't drawn, so that a later drawing of the
        // frame finds it.
        window.frameActive = wParam != 0;
        if (isDrawn(window))
            drawFrame(window);
        return TRUE;
    case WM_SETREDRAW:
        switchRedraw(window, wParam != 0);
        return 0;
    case WM_SYSCOLORCHANGE:
    case WM_THEMECHANGED:
        handToChildren(window, message, wParam, lParam);
        return 0;

    case WM_ACTIVATE:
        if (LOWORD(wParam) != WA_INACTIVE && !(window.style & WS_MINIMIZE))
            SetFocus(handle);
        return 0;
    case WM_CANCELMODE:
        if (GetCapture() == handle)
            ReleaseCapture();
        return 0;
    case WM_NCHITTEST:
        return hitFrame(window, pointOf(lParam));
    case WM_SETCURSOR:
        return showCursor(window, wParam, lParam);
    case WM_MOUSEACTIVATE:
        return answerActivation(window, wParam, lParam);
    case WM_CONTEXTMENU:
        // Set anew at each window on the way up, so the last one reached decides.
        menuIsLeft = !window.parent;
        [[fallthrough]];
    case WM_MOUSEWHEEL:
    case WM_HELP:
        return toParent(window, message, wParam, lParam);
    case WM_NCLBUTTONDOWN:
    case WM_NCLBUTTONDBLCLK:
        pressFrame(window, int(wParam), pointOf(lParam));
        return 0;
    case WM_RBUTTONUP: {
        POINT point = pointOf(lParam);
        // WM_RBUTTONUP has client coordinates but WM_CONTEXTMENU takes screen ones. The messages
        // of the frame have screen coordinates already and are passed on as they are.
        ClientToScreen(handle, &point);
        askForMenu(window, MAKELPARAM(uint64_t(point.x), uint64_t(point.y)));
        return 0;
    }
    case WM_NCRBUTTONUP:
        if (wParam == WPARAM(HTCAPTION) && (window.style & WS_SYSMENU))
            showSystemMenu(window, pointOf(lParam));
        else
            askForMenu(window, lParam);
        return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        pressKey(window, message, wParam);
        return 0;
    case WM_KEYUP:
        if (wParam == WPARAM(VK_APPS))
            askForMenu(window, -1);
        return 0;
    case WM_SYSCOMMAND:
        runSystemCommand(window, wParam, lParam);
        return 0;
    }
    // The colour messages are a range rather than single cases, so they are tested after the
    // switch.
    return asksForColours(message) ? controlColours(message, reinterpret_cast<HDC>(wParam)) : 0;
}
