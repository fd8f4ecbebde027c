// The routing of a message through an object: its map; commands, after a query of their state; notifications,
// to the control's own handlers first.
#include "platform/mfc/Controls.h"
#include "platform/mfc/Dialog.h"
#include "platform/mfc/WindowBinding.h"
#include "platform/mfc/Wnd.h"
#include "platform/user/ControlMessages.h"

#include <cstdio>
#include <optional>

namespace {

// What this thread's objects are handling, innermost.
thread_local const MSG* currentMessage = nullptr;
// A dialog whose controls are being filled: their notifications meanwhile are not caused by the user.
thread_local HWND filledDialog = nullptr;

template <class T>
class Scope {
public:
    // The destructor puts the former value back even when an exception leaves the block, so scopes
    // for the same place can be nested.
    Scope(T& place, T value) : place(place), former(std::exchange(place, value)) {}
    ~Scope() { place = former; }

private:
    T& place;
    T former;
};

// The state of a command that belongs to no item.
class CommandState : public CCmdUI {
public:
    // Only this answer is kept, as there is no item to show a check or a text. enabled starts as
    // TRUE, so a command that no update handler speaks for can run.
    void Enable(BOOL enable) override {
        enabled = enable;
        m_bEnableChanged = TRUE;
    }
    void SetCheck(int) override {}
    void SetRadio(BOOL) override {}
    void SetText(LPCWSTR) override {}
    BOOL enabled = TRUE;
};

LRESULT& orOwn(LRESULT* result, LRESULT& own) { return result ? *result : own; }

} // namespace

// A derived class's map is searched before this one, so its row for the same message wins. It must
// call the CWnd handler if the control is still to get the reflected message.
BEGIN_MESSAGE_MAP(CWnd, CCmdTarget)
ON_WM_NCDESTROY()
ON_WM_CTLCOLOR()
ON_WM_HSCROLL()
ON_WM_VSCROLL()
ON_WM_DRAWITEM()
ON_WM_MEASUREITEM()
ON_WM_DELETEITEM()
ON_WM_COMPAREITEM()
END_MESSAGE_MAP()

LRESULT CWnd::procedure(void* object, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    CWnd* self = static_cast<CWnd*>(object);
    if (self->m_hWnd != window) // detached, but still on the chain
        return self->m_layer.next(message, wParam, lParam);
    MSG record;
    record.hwnd = window;
    record.message = message;
    record.wParam = wParam;
    record.lParam = lParam;
    record.time = DWORD(::GetMessageTime());
    record.pt = CPoint(LPARAM(::GetMessagePos()));
    // The cast makes both arguments give the same T; &record alone is a MSG*, and deduction would
    // fail. A message sent from inside a handler gets a record of its own, and the outer one
    // returns after it.
    const Scope scope(currentMessage, static_cast<const MSG*>(&record));
    std::optional<AFX_MAINTAIN_STATE2> state;
    if (AFX_MODULE_STATE* library = static_cast<const platform::WindowBinding&>(*self->m_life).library)
        state.emplace(library);
    const CLifeGuard guard(self);
    try {
        return self->WindowProc(message, wParam, lParam);
    } catch (CException* exception) {
        std::fprintf(stderr, "Message %04x ended with a %s\n", message,
                     exception->GetRuntimeClass()->m_lpszClassName);
        exception->Delete();
    }
    // Reached only after a CException, which has been reported and deleted; the default processing
    // is not run for the message then.
    return 0;
}

const MSG* CWnd::GetCurrentMessage() {
    static const MSG none;
    return currentMessage ? currentMessage : &none;
}

// Passes on the message as procedure recorded it, whatever the handler has done to its own
// arguments.
LRESULT CWnd::Default() {
    const MSG* message = GetCurrentMessage();
    return DefWindowProc(message->message, message->wParam, message->lParam);
}

LRESULT CWnd::DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    return m_layer.window() ? m_layer.next(message, wParam, lParam)
                            : ::DefWindowProcW(m_hWnd, message, wParam, lParam);
}

LRESULT CWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    LRESULT result = 0;
    if (!OnWndMsg(message, wParam, lParam, &result))
        result = DefWindowProc(message, wParam, lParam);
    return result;
}

// All WM_CTLCOLOR messages run one kind of row, which is given the kind of control.
static UINT rowFor(UINT message, platform::MessageCall& call) {
    if (!platform::asksForColours(message))
        return message;
    // The numbers are consecutive: WM_CTLCOLORSTATIC, 0x0138, less WM_CTLCOLORMSGBOX, 0x0132,
    // gives 6, which is CTLCOLOR_STATIC.
    call.id = message - WM_CTLCOLORMSGBOX;
    return WM_CTLCOLOR;
}

BOOL CWnd::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    // A message in this range is meant for the control itself. The base is taken off here, and
    // OnChildNotify adds it again to find the row.
    if (message >= WM_REFLECT_BASE && message < WM_REFLECT_BASE + WM_USER)
        return OnChildNotify(message - WM_REFLECT_BASE, wParam, lParam, result);
    if (message == WM_COMMAND) {
        if (!OnCommand(wParam, lParam))
            return FALSE;
        *result = 1;
        return TRUE;
    }
    if (message == WM_NOTIFY)
        return lParam && OnNotify(wParam, lParam, result);

    platform::MessageCall call{.wParam = wParam, .lParam = lParam};
    if (!runRow(rowFor(message, call), message, call))
        return FALSE;
    *result = call.result;
    return TRUE;
}

// `registered` is the number that rows with a variable are compared with.
BOOL CWnd::runRow(UINT message, UINT registered, platform::MessageCall& call) {
    // The walk goes from the object's own class towards its bases, and the first fitting row
    // decides. If its handler returns FALSE, the rows of the bases are not tried.
    for (const AFX_MSGMAP* map = GetMessageMap(); map;
         map = map->pfnGetBaseMap ? map->pfnGetBaseMap() : nullptr)
        for (const AFX_MSGMAP_ENTRY& row : map->entries)
            if (row.registered ? *row.registered == registered : row.nMessage == message)
                return row.handler(*this, call);
    return FALSE;
}

// ---- commands and notifications ---------------------------------------------------------------------------

BOOL CWnd::OnCommand(WPARAM wParam, LPARAM lParam) {
    const UINT id = LOWORD(wParam);
    const HWND control = reinterpret_cast<HWND>(lParam);
    if (control) {
        LRESULT result = 0;
        // While the dialog is being filled, the notification is swallowed as handled. Otherwise
        // the control is asked first, and only what it declines goes on to OnCmdMsg.
        if (filledDialog == m_hWnd || reflect(control, WM_COMMAND, wParam, lParam, &result))
            return TRUE;
        return OnCmdMsg(id, HIWORD(wParam), nullptr, nullptr);
    }
    if (id == 0)
        return FALSE;
    // An accelerator can send a command whose menu item is disabled, so the state is asked first.
    // For a disabled command the result is TRUE: it is neither run nor given to the default
    // processing.
    CommandState state;
    state.m_nID = id;
    OnCmdMsg(id, CN_UPDATE_COMMAND_UI, &state, nullptr);
    return !state.enabled || OnCmdMsg(id, CN_COMMAND, nullptr, nullptr);
}

BOOL CWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
    NMHDR* notification = reinterpret_cast<NMHDR*>(lParam);
    if (filledDialog == m_hWnd || reflect(notification->hwndFrom, WM_NOTIFY, wParam, lParam, result))
        return TRUE;
    AFX_NOTIFY notify{result, notification};
    // Controls inside controls have no number of their own in wParam.
    const UINT id = UINT(notification->hwndFrom ? ::GetDlgCtrlID(notification->hwndFrom) : int(wParam));
    // The code fills the low word and WM_NOTIFY the high one: NM_CLICK, -2, becomes 0x004EFFFE.
    // The codes of WM_COMMAND have 0 in the high word, so the two cannot be confused.
    return OnCmdMsg(id, int(MAKELONG(notification->code, WM_NOTIFY)), &notify, nullptr);
}

// The child is called directly and not through procedure, so the parent's message stays the
// current one; Default in the child's handler passes on that message too.
BOOL CWnd::ReflectLastMsg(HWND control, LRESULT* result) {
    const MSG* message = GetCurrentMessage();
    return reflect(control, message->message, message->wParam, message->lParam, result);
}

// A reflected notification is for the control's ordinary rows and is not reflected again.
BOOL CWnd::reflect(HWND control, UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    CWnd* child = control == m_hWnd ? nullptr : FromHandlePermanent(control);
    return child && child->OnChildNotify(message, wParam, lParam, result);
}

BOOL CWnd::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    LRESULT own = 0;
    LRESULT& answer = orOwn(result, own);
    // The qualified call goes past overrides of OnCmdMsg, so that a reflected code does not wander
    // to the other objects to which a derived class routes its commands.
    if (message == WM_COMMAND)
        return CCmdTarget::OnCmdMsg(0, int(MAKELONG(HIWORD(wParam), WM_REFLECT_BASE + WM_COMMAND)), nullptr,
                                    nullptr);
    if (message == WM_NOTIFY) {
        NMHDR* notification = reinterpret_cast<NMHDR*>(lParam);
        AFX_NOTIFY notify{&answer, notification};
        return CCmdTarget::OnCmdMsg(0, int(MAKELONG(notification->code, WM_REFLECT_BASE + WM_NOTIFY)),
                                    &notify, nullptr);
    }
    platform::MessageCall call{.wParam = wParam, .lParam = lParam};
    if (!runRow(WM_REFLECT_BASE + rowFor(message, call), 0, call))
        return FALSE;
    answer = call.result;
    return TRUE;
}

HBRUSH CWnd::OnCtlColor(CDC*, CWnd* control, UINT) {
    LRESULT brush = 0;
    if (control && ReflectLastMsg(control->m_hWnd, &brush))
        return reinterpret_cast<HBRUSH>(brush);
    return reinterpret_cast<HBRUSH>(Default());
}

void CWnd::OnHScroll(UINT, UINT, CScrollBar* bar) {
    if (!bar || !ReflectLastMsg(bar->m_hWnd))
        Default();
}
void CWnd::OnVScroll(UINT, UINT, CScrollBar* bar) {
    if (!bar || !ReflectLastMsg(bar->m_hWnd))
        Default();
}

void CWnd::OnDrawItem(int, LPDRAWITEMSTRUCT item) {
    // For a menu, hwndItem holds the menu's handle, which is why such an item is never reflected
    // to a window.
    if (CMenu* menu = CMenu::FromHandlePermanent(reinterpret_cast<HMENU>(item->hwndItem)))
        menu->DrawItem(item);
    else if (item->CtlType == ODT_MENU || !ReflectLastMsg(item->hwndItem))
        Default();
}
void CWnd::OnMeasureItem(int, LPMEASUREITEMSTRUCT item) {
    if (CMenu* menu = item->CtlType == ODT_MENU ? CMenu::FromItem(*item) : nullptr)
        return menu->MeasureItem(item);
    // MEASUREITEMSTRUCT carries no window handle, so the control is looked up by its number.
    const CWnd* control = item->CtlType == ODT_MENU ? nullptr : GetDescendantWindow(int(item->CtlID), TRUE);
    if (!control || !ReflectLastMsg(control->m_hWnd))
        Default();
}
void CWnd::OnDeleteItem(int, LPDELETEITEMSTRUCT item) {
    if (!ReflectLastMsg(item->hwndItem))
        Default();
}
int CWnd::OnCompareItem(int, LPCOMPAREITEMSTRUCT item) {
    LRESULT order = 0;
    return int(ReflectLastMsg(item->hwndItem, &order) ? order : Default());
}

// ---- data exchange ----------------------------------------------------------------------------------------

BOOL CWnd::UpdateData(BOOL saveAndValidate) {
    // The mark covers both directions of the exchange and is taken back on every way out.
    // Exceptions other than CUserException pass on to the caller.
    const Scope scope(filledDialog, m_hWnd);
    CDataExchange exchange(this, saveAndValidate);
    try {
        DoDataExchange(&exchange);
        return TRUE;
    } catch (CUserException* exception) { // a value is invalid, and the user has been told
        exception->Delete();
        return FALSE;
    }
}
