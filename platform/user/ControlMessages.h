// The messages that controls send to their parents: which return their result in the same way, and whether a
// parent has answered.
#pragma once

#include "platform/user/Message.h"

namespace platform {

constexpr bool asksForColours(UINT message) {
    return message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC;
}

// These return their result as the return value of a dialog's procedure, all others in DWLP_MSGRESULT.
constexpr bool answersDirectly(UINT message) {
    return asksForColours(message) || message == WM_INITDIALOG || message == WM_COMPAREITEM ||
           message == WM_VKEYTOITEM || message == WM_CHARTOITEM;
}

// For a control with a menu of its own: sends WM_CONTEXTMENU to the windows around it. False when none of
// them has answered.
bool parentsAnswerMenu(HWND window, LPARAM place);

} // namespace platform
