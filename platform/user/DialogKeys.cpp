// The keyboard of dialogs: moving the focus, the default button, Escape and mnemonics.
#include "platform/user/DialogState.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Mnemonic.h"
#include "platform/user/Window.h"
#include "platform/user/WindowProperties.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/Static.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

// By the control's own bits: before the dialog shows, nothing in it is visible to a person.
bool usable(HWND control) {
    return (GetWindowLongW(control, GWL_STYLE) & LONG(WS_VISIBLE | WS_DISABLED)) == LONG(WS_VISIBLE);
}
bool hasStyle(HWND control, DWORD style) { return (GetWindowLongW(control, GWL_STYLE) & LONG(style)) != 0; }

LRESULT codeOf(HWND control, const MSG* message = nullptr) {
    return SendMessageW(control, WM_GETDLGCODE, message ? message->wParam : 0,
                        reinterpret_cast<LPARAM>(message));
}

void collect(HWND parent, std::vector<HWND>& controls) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (!(GetWindowLongW(child, GWL_EXSTYLE) & LONG(WS_EX_CONTROLPARENT)))
            controls.push_back(child);
        else if (usable(child))
            collect(child, controls);
    }
}

// The focus may be on a part of a control, such as the field of a combo box.
ptrdiff_t positionOf(const std::vector<HWND>& controls, HWND window) {
    for (; window; window = GetAncestor(window, GA_PARENT)) {
        const auto found = std::find(controls.begin(), controls.end(), window);
        if (found != controls.end())
            return found - controls.begin();
    }
    return -1;
}

// The next one that suits, round in a circle and `start` last; -1 stands before the first.
template <class Suits>
HWND nextInCircle(const std::vector<HWND>& controls, ptrdiff_t start, bool backwards, Suits suits) {
    const auto count = ptrdiff_t(controls.size());
    if (start < 0 && !backwards)
        start = count - 1;
    else if (start < 0)
        start = 0;
    for (ptrdiff_t step = 1; step <= count; ++step) {
        const ptrdiff_t at = (start + (backwards ? count - step : step)) % count;
        if (suits(controls[size_t(at)]))
            return controls[size_t(at)];
    }
    return nullptr;
}

// Of the innermost dialog around the focus that has one; a dialog used as a control may leave that to the
// outer one.
HWND defaultButton(HWND dialog) {
    HWND inner = IsChild(dialog, GetFocus()) ? GetAncestor(GetFocus(), GA_PARENT) : dialog;
    while (true) {
        const LRESULT id = findDialogState(inner) ? SendMessageW(inner, DM_GETDEFID, 0, 0) : 0;
        if (HIWORD(uint64_t(id)) == DC_HASDEFID)
            return GetDlgItem(inner, int16_t(LOWORD(uint64_t(id))));
        if (inner == dialog || !inner)
            return nullptr;
        inner = GetAncestor(inner, GA_PARENT);
    }
}

bool isPushButton(HWND control) { return codeOf(control) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON); }

void command(HWND dialog, int id, HWND button) {
    if (!button || IsWindowEnabled(button))
        SendMessageW(dialog, WM_COMMAND, MAKEWPARAM(id, BN_CLICKED), reinterpret_cast<LPARAM>(button));
}

void pressDefault(HWND dialog) {
    const HWND focus = GetFocus();
    const HWND button = IsChild(dialog, focus) && isPushButton(focus) ? focus : defaultButton(dialog);
    if (button)
        command(GetAncestor(button, GA_PARENT), GetDlgCtrlID(button), button);
    else
        command(dialog, IDOK, GetDlgItem(dialog, IDOK));
}

void moveInGroup(HWND dialog, bool backwards) {
    const HWND next = GetNextDlgGroupItem(dialog, GetFocus(), backwards);
    if (!next || next == GetFocus())
        return;
    SetFocus(next);
    const bool chooses = IsWindow(next) && codeOf(next) & DLGC_RADIOBUTTON &&
                         (GetWindowLongW(next, GWL_STYLE) & LONG(BS_TYPEMASK)) == LONG(BS_AUTORADIOBUTTON);
    if (chooses)
        SendMessageW(next, BM_CLICK, 0, 0);
}

char16_t mnemonicOf(HWND control) {
    const LRESULT code = codeOf(control);
    if (!(code & (DLGC_BUTTON | DLGC_STATIC)) && !isPushButton(control))
        return 0;
    if (code & DLGC_STATIC && !(code & DLGC_BUTTON) && hasStyle(control, SS_NOPREFIX))
        return 0;
    return mnemonicIn(windowText(control));
}

bool useMnemonic(HWND dialog, char16_t character) {
    const std::vector<HWND> controls = dialogControls(dialog);
    const auto suits = [wanted = lower(character)](HWND control) {
        return usable(control) && mnemonicOf(control) == wanted;
    };
    const HWND found = nextInCircle(controls, positionOf(controls, GetFocus()), false, suits);
    if (!found)
        return false;
    const LRESULT code = codeOf(found);
    if (code & DLGC_STATIC) { // a label stands for what follows it
        focusControl(GetNextDlgTabItem(dialog, found, FALSE));
        return true;
    }
    const bool unique = std::count_if(controls.begin(), controls.end(), suits) == 1;
    SetFocus(found);
    if (unique && IsWindow(found))
        SendMessageW(found, BM_CLICK, 0, 0);
    return true;
}

bool isArrow(WPARAM key) { return key >= VK_LEFT && key <= VK_DOWN; }

// True when the key has done its work in the dialog.
bool useKey(HWND dialog, const MSG& message) {
    const LRESULT code = codeOf(message.hwnd, &message);
    if (code & DLGC_WANTALLKEYS)
        return false;
    const WPARAM key = message.wParam;
    if (key == VK_TAB && !(code & DLGC_WANTTAB) && GetKeyState(VK_CONTROL) >= 0) {
        SendMessageW(dialog, WM_NEXTDLGCTL, GetKeyState(VK_SHIFT) < 0, 0);
        return true;
    }
    if (isArrow(key) && !(code & DLGC_WANTARROWS)) {
        moveInGroup(dialog, key == VK_LEFT || key == VK_UP);
        return true;
    }
    if (key == VK_RETURN) {
        pressDefault(dialog);
        return true;
    }
    if (key == VK_ESCAPE || key == VK_CANCEL) {
        command(dialog, IDCANCEL, GetDlgItem(dialog, IDCANCEL));
        return true;
    }
    return false;
}

bool useCharacter(HWND dialog, const MSG& message) {
    if (message.message == WM_SYSCHAR)
        return useMnemonic(dialog, char16_t(message.wParam));
    if (codeOf(message.hwnd, &message) & (DLGC_WANTCHARS | DLGC_WANTALLKEYS))
        return false;
    return message.wParam > u' ' && useMnemonic(dialog, char16_t(message.wParam));
}

} // namespace

std::vector<HWND> dialogControls(HWND dialog) {
    std::vector<HWND> controls;
    collect(dialog, controls);
    return controls;
}

void focusControl(HWND control) {
    if (!control)
        return;
    SetFocus(control);
    if (IsWindow(control) && codeOf(control) & DLGC_HASSETSEL)
        SendMessageW(control, EM_SETSEL, 0, -1);
}

void rememberFocus(HWND dialog, DialogState& state) {
    const HWND focus = GetFocus();
    if (IsChild(dialog, focus))
        state.focus = focus;
}

void restoreFocus(HWND dialog, DialogState& state) {
    if (IsChild(dialog, GetFocus()))
        return;
    HWND target = state.focus;
    if (!IsChild(dialog, target) || !usable(target))
        target = GetNextDlgTabItem(dialog, nullptr, FALSE);
    if (!target)
        return;
    if (std::exchange(state.selectFocused, false))
        focusControl(target);
    else
        SetFocus(target);
}

void showDefaultButton(HWND dialog) {
    HWND wanted = GetFocus();
    if (!IsChild(dialog, wanted) || !isPushButton(wanted))
        wanted = defaultButton(dialog);
    for (const HWND control : dialogControls(dialog)) {
        const LRESULT code = codeOf(control);
        if (control == wanted && code & DLGC_UNDEFPUSHBUTTON)
            SendMessageW(control, BM_SETSTYLE, BS_DEFPUSHBUTTON, TRUE);
        else if (control != wanted && code & DLGC_DEFPUSHBUTTON)
            SendMessageW(control, BM_SETSTYLE, BS_PUSHBUTTON, TRUE);
    }
}

} // namespace platform

using namespace platform;

HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous) {
    const std::vector<HWND> controls = dialogControls(dialog);
    return nextInCircle(controls, positionOf(controls, control), previous,
                        [](HWND candidate) { return usable(candidate) && hasStyle(candidate, WS_TABSTOP); });
}

HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous) {
    const std::vector<HWND> controls = dialogControls(dialog);
    const ptrdiff_t position = positionOf(controls, control);
    if (position < 0)
        return nullptr;
    // A group reaches from one WS_GROUP to the next, within one parent.
    const auto continues = [&](ptrdiff_t at) {
        return at > 0 && at < ptrdiff_t(controls.size()) && !hasStyle(controls[size_t(at)], WS_GROUP) &&
               GetAncestor(controls[size_t(at)], GA_PARENT) ==
                   GetAncestor(controls[size_t(at - 1)], GA_PARENT);
    };
    ptrdiff_t first = position, end = position + 1;
    while (continues(first))
        --first;
    while (continues(end))
        ++end;
    const std::vector<HWND> group(controls.begin() + first, controls.begin() + end);
    return nextInCircle(group, position - first, previous, [](HWND candidate) {
        return usable(candidate) && !(codeOf(candidate) & DLGC_STATIC);
    });
}

BOOL IsDialogMessageW(HWND dialog, MSG* message) {
    if (!message || !message->hwnd || (message->hwnd != dialog && !IsChild(dialog, message->hwnd)))
        return FALSE;

    if (const auto state = findDialogState(dialog)) {
        // The mouse moves the focus as well, so the buttons' look is brought up to date here and not by the
        // keys.
        if (state->shownFocus != GetFocus() || state->shownDefault != state->defaultId) {
            state->shownFocus = GetFocus();
            state->shownDefault = state->defaultId;
            showDefaultButton(dialog);
        }
        if (state->keys && state->keys(*message))
            return TRUE;
    }
    if (message->message == WM_KEYDOWN && useKey(dialog, *message))
        return TRUE;
    if ((message->message == WM_CHAR || message->message == WM_SYSCHAR) && useCharacter(dialog, *message))
        return TRUE;
    TranslateMessage(message);
    DispatchMessageW(message);
    return TRUE;
}
