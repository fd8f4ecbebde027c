// The keyboard of dialogs: moving the focus, the default button, Escape and mnemonics.
#include "platform/dialogs/DialogState.h"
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

// Of the innermost dialog around the focus that has one; a dialog used as a control may leave that to the
// outer one.
HWND defaultButton(HWND dialog) {
    // The search begins at the focused control's parent and climbs towards the dialog, so the
    // innermost dialog that names a default button wins. With the focus elsewhere only the dialog
    // itself is asked.
    HWND inner = IsChild(dialog, GetFocus()) ? GetAncestor(GetFocus(), GA_PARENT) : dialog;
    while (true) {
        // A window without dialog state counts as 0, which lacks the DC_HASDEFID mark, so plain
        // containers are passed over.
        const LRESULT id = findDialogState(inner) ? SendMessageW(inner, DM_GETDEFID, 0, 0) : 0;
        // The low word is read as signed, so 0xFFFF becomes the id -1.
        if (HIWORD(uint64_t(id)) == DC_HASDEFID)
            return GetDlgItem(inner, int16_t(LOWORD(uint64_t(id))));
        if (inner == dialog || !inner)
            return nullptr;
        inner = GetAncestor(inner, GA_PARENT);
    }
}

bool isPushButton(HWND control) { return codeOf(control) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON); }

// Without a button the command is sent all the same, so Escape works in a dialog that has no
// Cancel button. A disabled button swallows it.
void command(HWND dialog, int id, HWND button) {
    if (!button || IsWindowEnabled(button))
        SendMessageW(dialog, WM_COMMAND, MAKEWPARAM(id, BN_CLICKED), reinterpret_cast<LPARAM>(button));
}

// A focused push button goes before the default id. The command is sent to the button's own
// parent, which may be an inner dialog; only when no default is found does the outer one get IDOK.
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
    // SetFocus runs the program's handlers, which may destroy the window, hence IsWindow. The
    // button types are numbers and not single bits, so they are compared under BS_TYPEMASK.
    const bool chooses = IsWindow(next) && codeOf(next) & DLGC_RADIOBUTTON &&
                         (GetWindowLongW(next, GWL_STYLE) & LONG(BS_TYPEMASK)) == LONG(BS_AUTORADIOBUTTON);
    if (chooses)
        SendMessageW(next, BM_CLICK, 0, 0);
}

char16_t mnemonicOf(HWND control) {
    const LRESULT code = codeOf(control);
    if (!(code & (DLGC_BUTTON | DLGC_STATIC)) && !isPushButton(control))
        return 0;
    // Style bits have a meaning per window class, so SS_NOPREFIX is tested only on controls that
    // aren't buttons as well.
    if (code & DLGC_STATIC && !(code & DLGC_BUTTON) && hasStyle(control, SS_NOPREFIX))
        return 0;
    return mnemonicIn(windowText(control));
}

bool useMnemonic(HWND dialog, char16_t character) {
    const std::vector<HWND> controls = dialogControls(dialog);
    // Hidden or disabled controls must not catch a letter, so usable is part of the test. The same
    // test later counts the rivals.
    const auto suits = [wanted = lower(character)](HWND control) {
        return usable(control) && mnemonicOf(control) == wanted;
    };
    const HWND found = nextInCircle(controls, positionOf(controls, GetFocus()), false, suits);
    if (!found)
        return false;
    const LRESULT code = codeOf(found);
    // This comes before the count of rivals: a label is never clicked, it only passes the focus
    // on.
    if (code & DLGC_STATIC) { // a label's mnemonic goes to the control after it
        focusControl(GetNextDlgTabItem(dialog, found, FALSE));
        return true;
    }
    // When several controls share the letter, the found one gets the focus but no click, so that
    // pressing the letter again can go on to the next.
    const bool unique = std::count_if(controls.begin(), controls.end(), suits) == 1;
    if (unique &&
        code & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON)) { // the user goes on typing where they were
        SendMessageW(GetParent(found), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(found), BN_CLICKED),
                     reinterpret_cast<LPARAM>(found));
        return true;
    }
    SetFocus(found);
    if (unique && IsWindow(found))
        SendMessageW(found, BM_CLICK, 0, 0);
    return true;
}

// Relies on left, up, right and down having consecutive key codes.
bool isArrow(WPARAM key) { return key >= VK_LEFT && key <= VK_DOWN; }

// Returns true when the dialog has handled the key.
bool useKey(HWND dialog, const MSG& message) {
    // The message goes along so that the control can answer for this very key.
    const LRESULT code = codeOf(message.hwnd, &message);
    if (code & DLGC_WANTALLKEYS)
        return false;
    const WPARAM key = message.wParam;
    // GetKeyState is negative while a key is down. Ctrl+Tab is therefore left to others, and Shift
    // turns the direction round.
    if (key == VK_TAB && !(code & DLGC_WANTTAB) && GetKeyState(VK_CONTROL) >= 0) {
        SendMessageW(dialog, WM_NEXTDLGCTL, GetKeyState(VK_SHIFT) < 0, 0);
        return true;
    }
    // The arrow counts as handled even if the group has nowhere to move to.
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
    // Without Alt, a letter is a mnemonic only if the focused control doesn't take characters: on
    // a check box it is one, in a text field it is text.
    if (codeOf(message.hwnd, &message) & (DLGC_WANTCHARS | DLGC_WANTALLKEYS))
        return false;
    // Blanks and control characters are left to the control, as a blank presses a button.
    return message.wParam > u' ' && useMnemonic(dialog, char16_t(message.wParam));
}

} // namespace

void separateMnemonics(HWND dialog) {
    const auto isShown = [dialog](HWND control) {
        // The walk stops at the first hidden ancestor. It reads the style bits, because the dialog
        // itself may still be hidden.
        while (control != dialog && hasStyle(control, WS_VISIBLE))
            control = GetParent(control);
        return control == dialog; // which may not be on the screen yet
    };
    std::vector<HWND> labels = dialogControls(dialog);
    std::erase_if(labels, [&](HWND control) { return !mnemonicOf(control) || !isShown(control); });
    // Controls inside a page move ahead of the dialog's own, as the order decides who keeps a
    // letter. The partition is stable to preserve the order within both groups.
    std::stable_partition(labels.begin(), labels.end(),
                          [dialog](HWND control) { return GetParent(control) != dialog; });

    std::vector<std::u16string> texts;
    for (const HWND label : labels)
        texts.push_back(windowText(label));
    makeMnemonicsDistinct(texts);
    // Unchanged labels aren't set again, which spares them a needless message and repaint.
    for (size_t i = 0; i < labels.size(); ++i)
        if (texts[i] != windowText(labels[i]))
            SetWindowTextW(labels[i], texts[i].c_str());
}

void focusControl(HWND control) {
    if (!control)
        return;
    SetFocus(control);
    // Setting the focus may have destroyed the control. The selection from 0 to -1 is the whole
    // text.
    if (IsWindow(control) && codeOf(control) & DLGC_HASSETSEL)
        SendMessageW(control, EM_SETSEL, 0, -1);
}

void rememberFocus(HWND dialog, DialogState& state) {
    const HWND focus = GetFocus();
    // If the focus is outside the dialog, the control remembered earlier stays.
    if (IsChild(dialog, focus))
        state.focus = focus;
}

void restoreFocus(HWND dialog, DialogState& state) {
    if (IsChild(dialog, GetFocus()))
        return;
    HWND target = state.focus;
    // The remembered control may have been destroyed, hidden or disabled since; then the first tab
    // stop takes its place.
    if (!IsChild(dialog, target) || !usable(target))
        target = GetNextDlgTabItem(dialog, nullptr, FALSE);
    if (!target)
        return;
    // The flag is cleared as it is read, so the text is selected once and later activations keep
    // the user's selection.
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
        // The dialog code tells how a button looks now, so only buttons whose look is wrong get a
        // message.
        const LRESULT code = codeOf(control);
        if (control == wanted && code & DLGC_UNDEFPUSHBUTTON)
            SendMessageW(control, BM_SETSTYLE, BS_DEFPUSHBUTTON, TRUE);
        else if (control != wanted && code & DLGC_DEFPUSHBUTTON)
            SendMessageW(control, BM_SETSTYLE, BS_PUSHBUTTON, TRUE);
    }
}

} // namespace platform

using namespace platform;

BOOL IsDialogMessageW(HWND dialog, MSG* message) {
    if (!message || !message->hwnd || (message->hwnd != dialog && !IsChild(dialog, message->hwnd)))
        return FALSE;

    // Holding the shared pointer keeps the state alive if a handler destroys the dialog meanwhile.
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
    // A key that isn't handled here goes on to TranslateMessage, and the character made from it
    // comes back later as a message for useCharacter.
    if (message->message == WM_KEYDOWN && useKey(dialog, *message))
        return TRUE;
    if ((message->message == WM_CHAR || message->message == WM_SYSCHAR) && useCharacter(dialog, *message))
        return TRUE;
    // TRUE also means that the message has been dispatched, so the caller's loop must not dispatch
    // it again.
    TranslateMessage(message);
    DispatchMessageW(message);
    return TRUE;
}
