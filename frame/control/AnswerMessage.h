// A handler for message maps that always returns the same result: MESSAGE_HANDLER(WM_ERASEBKGND,
// AnswerMessage<1>).
#pragma once

#include "platform/core/Types.h"

template <LRESULT result>
LRESULT AnswerMessage(UINT, WPARAM, LPARAM, BOOL&) {
    return result;
}
