// A window of the template library that holds controls of the application framework gives them back what they
// tell it, in the form that they expect from a parent of their own kind. The window derives from this class
// and ends its message map with
//
//     CHAIN_MSG_MAP(CMfcMsgReflection)
#pragma once

#include "platform/core/Types.h"

class CMfcMsgReflection {
public:
    // Answers TRUE, with the child's answer in `result`, for all messages that concern a child.
    static BOOL ProcessWindowMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result,
                                     DWORD = 0);
};
