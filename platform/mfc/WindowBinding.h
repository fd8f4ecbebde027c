// What a window's object keeps about its window. For this folder only.
#pragma once

#include "platform/mfc/App.h"
#include "platform/mfc/LifeGuard.h"

namespace platform {

struct WindowBinding : WindowLife {
    // The library that made the window; null for a host without an application object. Its messages mostly
    // come from the host's loop, and need that library's dialogs and settings.
    AFX_MODULE_STATE* const library = AfxGetApp() ? AfxGetModuleState() : nullptr;
};

} // namespace platform
