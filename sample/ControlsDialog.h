// A dialog with every common control, filled with something to try.
#pragma once

#include "platform/core/Types.h"

void ShowControlsDialog(HWND owner); // until it is closed
