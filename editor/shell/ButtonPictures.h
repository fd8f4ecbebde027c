// The commands that can be buttons of the custom tool bar.
#pragma once

#include "platform/core/Types.h"

// The bitmap of the small button; that of the large one has the next id. 0 for any other command.
UINT GetButtonPicture(UINT nCommandID);
