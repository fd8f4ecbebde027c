// Which of the messages that a control sends to its parent return their result in the same way.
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

} // namespace platform
