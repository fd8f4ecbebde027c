// Lets an ATL window be the parent of MFC controls: it reflects their notifications back to them, as an MFC
// parent would. The window derives from this class and ends its message map with
//
//     CHAIN_MSG_MAP(CMfcMsgReflection)
#pragma once

#include "platform/core/Types.h"

class CMfcMsgReflection {
public:
    // Returns TRUE, with the child's result in `result`, for all messages that concern a child.
    static BOOL ProcessWindowMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result,
                                     DWORD = 0);
};
