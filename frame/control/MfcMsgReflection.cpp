#include "frame/control/MfcMsgReflection.h"

#include "platform/dialogs/Dialog.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/ListView.h"

namespace {

HWND ChildOf(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND sender = reinterpret_cast<HWND>(lParam);
    if (message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC)
        return sender;
    switch (message) {
    case WM_COMMAND: // without a sender from menus and accelerators
    case WM_VKEYTOITEM:
    case WM_CHARTOITEM:
    case WM_HSCROLL:
    case WM_VSCROLL:
        return sender;
    case WM_NOTIFY:
        return reinterpret_cast<const NMHDR*>(lParam)->hwndFrom;
    case WM_PARENTNOTIFY:
        return LOWORD(wParam) == WM_CREATE || LOWORD(wParam) == WM_DESTROY
                   ? sender
                   : GetDlgItem(window, HIWORD(wParam));
    // An id of 0 means a menu.
    case WM_DRAWITEM:
        return wParam ? reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)->hwndItem : nullptr;
    case WM_MEASUREITEM:
        return wParam ? GetDlgItem(window, int(reinterpret_cast<const MEASUREITEMSTRUCT*>(lParam)->CtlID))
                      : nullptr;
    case WM_COMPAREITEM:
        return wParam ? GetDlgItem(window, int(reinterpret_cast<const COMPAREITEMSTRUCT*>(lParam)->CtlID))
                      : nullptr;
    case WM_DELETEITEM:
        return wParam ? GetDlgItem(window, int(reinterpret_cast<const DELETEITEMSTRUCT*>(lParam)->CtlID))
                      : nullptr;
    default:
        return nullptr;
    }
}

// Some controls expect these unchanged, as a parent would receive them.
bool IsAlsoSentAsItIs(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND)
        return HIWORD(wParam) == CBN_SELENDOK;
    if (message != WM_NOTIFY)
        return false;
    const UINT code = reinterpret_cast<const NMHDR*>(lParam)->code;
    return code == LVN_ITEMCHANGED || code == LVN_BEGINDRAG || code == LVN_ODSTATECHANGED;
}

} // namespace

BOOL CMfcMsgReflection::ProcessWindowMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                             LRESULT& result, DWORD) {
    const HWND child = ChildOf(window, message, wParam, lParam);
    if (!child)
        return FALSE;
    if (IsAlsoSentAsItIs(message, wParam, lParam))
        SendMessage(child, message, wParam, lParam);
    result = SendMessage(child, WM_REFLECT_BASE + message, wParam, lParam);
    return TRUE;
}
