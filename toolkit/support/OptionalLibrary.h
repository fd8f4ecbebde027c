// Libraries that may be missing, since they alone link what no host has to have.
#pragma once

#include "platform/core/Modules.h"

namespace toolkit {

// Loads the library that lies beside the ground. Null without it, or without what it links.
FARPROC entryOf(LPCWSTR library, const char* function);

} // namespace toolkit
