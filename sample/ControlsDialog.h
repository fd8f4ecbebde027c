// A dialog with every common control, filled with something to try.
#pragma once

#include "platform/core/Types.h"

// Shown, not modal; the program's loop serves it.
HWND CreateControlsDialog();
