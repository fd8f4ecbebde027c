// Placing windows that open by themselves, always entirely within the screen's work area.
#pragma once

#include "platform/core/Types.h"

namespace platform {

POINT onScreen(POINT corner, SIZE size); // as near to the corner as it can be
POINT centredPlace(HWND over,
                   SIZE size); // over the middle of that window, or of the screen without a visible one
// Gives a dialog a client area of that size and centres it over its owner's top-level window.
void fitDialog(HWND dialog, SIZE client, HWND owner);
BOOL centreWindow(HWND window, HWND over); // null: over its owner; a child within its parent

} // namespace platform
