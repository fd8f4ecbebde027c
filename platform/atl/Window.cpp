// Thin windows, reflection, and the routing of a message through a map. The object may be destroyed at any
// step.
#include "platform/atl/Window.h"
#include "platform/core/Modules.h"
#include "platform/user/ControlMessages.h"
#include "platform/user/ScreenPlace.h"
#include "platform/user/WindowProperties.h"

#include <cstdio>
#include <mutex>

RECT CWindow::rcDefault{CW_USEDEFAULT, CW_USEDEFAULT, 0, 0};

HWND CWindow::Create(LPCTSTR className, HWND parent, _U_RECT rectangle, LPCTSTR text, DWORD style,
                     DWORD exStyle, _U_MENUorID id, LPVOID parameter) {
    const RECT& place = rectangle.m_lpRect ? *rectangle.m_lpRect : rcDefault;
    // In the default rectangle the differences are CW_USEDEFAULT again.
    const int width = int(UINT(place.right) - UINT(place.left));
    const int height = int(UINT(place.bottom) - UINT(place.top));
    m_hWnd = CreateWindowExW(exStyle, className, text, style, place.left, place.top, width, height, parent,
                             id.m_hMenu, GetModuleHandleW(nullptr), parameter);
    return m_hWnd;
}

BOOL CWindow::DestroyWindow() {
    // A failed call keeps the handle, since the window still exists.
    if (!::DestroyWindow(m_hWnd))
        return FALSE;
    m_hWnd = nullptr;
    return TRUE;
}

int CWindow::GetWindowText(CString& text) const {
    text = platform::windowText(m_hWnd);
    return text.GetLength();
}

BOOL CWindow::change(int which, DWORD remove, DWORD add, UINT flags) {
    return platform::modifyStyle(m_hWnd, which, remove, add, flags);
}

// ---- reflection -------------------------------------------------------------------------------------------

namespace platform {
namespace {

// The child that a message to its parent is about; null for all other messages.
HWND childOf(HWND parent, UINT message, WPARAM wParam, LPARAM lParam) {
    if (asksForColours(message))
        return reinterpret_cast<HWND>(lParam);
    switch (message) {
    case WM_COMMAND:
    case WM_VKEYTOITEM:
    case WM_CHARTOITEM:
    case WM_HSCROLL:
    case WM_VSCROLL:
        // Null for commands from menus and accelerators and for the window's own scroll bars, so
        // those aren't reflected.
        return reinterpret_cast<HWND>(lParam);
    case WM_NOTIFY:
        return reinterpret_cast<NMHDR*>(lParam)->hwndFrom;
    case WM_DRAWITEM:
    case WM_MEASUREITEM:
    case WM_DELETEITEM:
    case WM_COMPAREITEM:
        // `wParam` is the control's id here. An id without a matching child gives null as well.
        return wParam ? GetDlgItem(parent, int(wParam)) : nullptr; // 0: a menu
    default:
        return nullptr;
    }
}

} // namespace

LRESULT reflect(HWND parent, UINT message, WPARAM wParam, LPARAM lParam, BOOL& handled) {
    const HWND child = childOf(parent, message, wParam, lParam);
    // Says that a child was found and asked, not that it did anything with the message.
    // WM_COMMAND, 0x0111, reaches the child as 0x2111.
    handled = child != nullptr;
    return child ? SendMessageW(child, message + OCM__BASE, wParam, lParam) : 0;
}

BOOL defaultReflection(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) {
    // Reflected messages fill the WM_USER numbers from OCM__BASE on; others are left to the
    // caller.
    if (message < OCM__BASE || message >= OCM__BASE + WM_USER)
        return FALSE;
    // The base is taken off again, so the system gives its default answer to the original message,
    // such as the brush for a colour request.
    result = DefWindowProcW(window, message - OCM__BASE, wParam, lParam);
    return TRUE;
}

// ---- routing through a map --------------------------------------------------------------------------------

MapLayer::~MapLayer() {
    // The flag is a local variable of the innermost `run` still on the stack, which learns from it
    // that this object is gone.
    if (aliveFlag)
        *aliveFlag = false;
    if (dialogToken)
        release(dialogToken);
}

bool MapLayer::enter(HWND window) {
    // A layer serves one window at a time; it must have left the first before it can enter
    // another.
    if (handle || !layer.enter(window, windowProcedure, this))
        return false;
    handle = window;
    destroyed = false;
    return true;
}

bool MapLayer::leave() {
    if (!handle || !layer.onTop())
        return false;
    layer.leave();
    handle = nullptr;
    return true;
}

LRESULT MapLayer::next(UINT message, WPARAM wParam, LPARAM lParam) {
    // A dialog's layer never entered a window through `enter`, so there is no procedure below it
    // to call.
    return layer.window() ? layer.next(message, wParam, lParam)
                          : DefWindowProcW(handle, message, wParam, lParam);
}

WNDPROC MapLayer::asDialogProcedure() {
    // Bound once and handed out again until `finish` or the destructor releases it.
    if (!dialogToken)
        dialogToken = bind(dialogProcedure, this);
    return dialogToken;
}

void MapLayer::finish(HWND window) {
    destroyed = false;
    layer.leave();
    if (dialogToken)
        release(std::exchange(dialogToken, nullptr));
    handle = nullptr;
    // The callback may destroy this object or put it to use again. So the state is reset before, a
    // copy is called, and nothing here is touched afterwards.
    if (const auto last = ended)
        last(window);
}

LRESULT MapLayer::run(MapLayer* layer, const MSG& message, bool& handled, Otherwise otherwise) {
    // Holds the map's owner, if it names one, for the whole call, so a handler that drops the last
    // other reference doesn't destroy it midway.
    const CComPtr<IUnknown> owner = layer->map->GetMessageOwner();
    // Read before the handler runs, because the layer may no longer exist when the message is
    // passed on.
    const WNDPROC below = layer->below();
    const MSG* const outer = std::exchange(layer->current, &message);
    bool alive = true;
    // Calls nest when a handler sends another message. If the inner handler deletes the object,
    // the destructor clears the inner flag, the inner `run` clears the outer one, and both return
    // without touching the layer.
    bool* const outerFlag = std::exchange(layer->aliveFlag, &alive);

    LRESULT result = 0;
    try {
        handled = layer->map->ProcessWindowMessage(message.hwnd, message.message, message.wParam,
                                                   message.lParam, result, layer->mapId);
    } catch (...) {
        // An exception must not pass through the system code that called the procedure. The
        // message counts as handled, with result 0.
        reportException(message.message);
        handled = true;
        result = 0;
    }
    if (!handled)
        result = otherwise(below, message);

    if (!alive) {
        if (outerFlag)
            *outerFlag = false;
        return result;
    }
    layer->current = outer;
    layer->aliveFlag = outerFlag;
    // WM_NCDESTROY is the last message a window gets, so the layer can let go of it.
    if (message.message == WM_NCDESTROY)
        layer->destroyed = true;
    // Waits for the outermost call. If a WM_COMMAND handler destroys its window, WM_NCDESTROY
    // arrives nested and only sets `destroyed`; `finish` runs when the WM_COMMAND call ends.
    if (layer->destroyed && !outer)
        layer->finish(message.hwnd);
    return result;
}

LRESULT MapLayer::windowProcedure(void* self, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    bool handled = false;
    return run(static_cast<MapLayer*>(self), {window, message, wParam, lParam}, handled,
               [](WNDPROC below, const MSG& rest) {
                   return CallWindowProcW(below, rest.hwnd, rest.message, rest.wParam, rest.lParam);
               });
}

// A dialog procedure returns whether it handled the message. The result is passed separately, except for a
// few messages.
LRESULT MapLayer::dialogProcedure(void* self, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* layer = static_cast<MapLayer*>(self);
    // The first messages arrive before the function creating the dialog has returned its handle,
    // so it is taken from them.
    if (!layer->handle)
        layer->handle = window;
    bool handled = false;
    // Nothing is passed on here: returning FALSE makes the system's dialog handling do its default
    // work.
    const LRESULT result = run(layer, {window, message, wParam, lParam}, handled,
                               [](WNDPROC, const MSG&) { return LRESULT(0); });
    if (!handled)
        return FALSE;
    if (answersDirectly(message))
        return result;
    // Uses only `window`, since the layer may have been destroyed during `run`.
    SetWindowLongPtrW(window, DWLP_MSGRESULT, result);
    return TRUE;
}

static HMODULE moduleOfDialog(int templateId) {
    HMODULE module = nullptr;
    // A template id has a meaning only within its module, so the dialog must be created with the
    // module in which the template was found.
    findCurrentResource(ResourceType::Dialog, uint32_t(templateId), &module);
    return module;
}

HWND createDialogFrom(int templateId, HWND parent, DLGPROC procedure, LPARAM parameter) {
    return CreateDialogParamW(moduleOfDialog(templateId), MAKEINTRESOURCE(templateId), parent, procedure,
                              parameter);
}

INT_PTR runDialogFrom(int templateId, HWND parent, DLGPROC procedure, LPARAM parameter) {
    return DialogBoxParamW(moduleOfDialog(templateId), MAKEINTRESOURCE(templateId), parent, procedure,
                           parameter);
}

} // namespace platform

// ---- window classes ---------------------------------------------------------------------------------------

LPCWSTR CWndClassInfo::Register() {
    // One lock for the whole program, as it also guards the counter that the unnamed classes
    // share.
    static std::mutex lock;
    std::lock_guard guard(lock);
    if (!registered.empty())
        return registered.c_str();

    static int made = 0;
    // Unnamed classes become ATL:1, ATL:2 and so on.
    const std::u16string own = name ? name : u"ATL:" + platform::fromUtf8(std::to_string(++made));
    WNDCLASSW description{};
    // A class found under this name is used with the style and background it already has.
    if (!GetClassInfoW(nullptr, own.c_str(), &description)) { // there when the library is loaded again
        description.style = style;
        // The class does default handling only; a map gets a window's messages once
        // MapLayer::enter has put its procedure on that window.
        description.lpfnWndProc = DefWindowProcW;
        description.hCursor = LoadCursorW(nullptr, IDC_ARROW);
        // Windows takes a system colour as its index plus one, because 0 means no brush:
        // COLOR_WINDOW, 5, is passed as 6.
        description.hbrBackground = reinterpret_cast<HBRUSH>(uintptr_t(background + 1));
        description.lpszClassName = own.c_str();
        if (!RegisterClassW(&description))
            return nullptr;
    }
    // Set only on success, so a later call tries again after a failure.
    registered = own;
    return registered.c_str();
}
