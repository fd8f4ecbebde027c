// Settings of the application that hosts the controls.
#pragma once

#include "platform/core/Types.h"

class CAppHelper {
public:
    // 0: context help is asked for through CNotifyHandler; else dialogs enter the system's What's-this mode.
    BOOL m_bWhatsThisMode = FALSE;

    static CAppHelper m_this;
};
