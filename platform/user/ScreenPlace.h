// Where windows go that open by themselves: always as a whole into the part of the screen that is left to
// programs.
#pragma once

#include "platform/core/Types.h"

namespace platform {

POINT onScreen(POINT corner, SIZE size); // as near to the corner as it can be
POINT centredPlace(HWND over,
                   SIZE size); // over the middle of that window, or of the screen without a visible one
BOOL centreWindow(HWND window, HWND over); // null: over its owner; a child within its parent

} // namespace platform
