// Libraries and programs that may be missing, since they alone link what no host has to have.
#pragma once

#include "platform/core/Modules.h"

namespace toolkit {

// The whole path of a file that lies beside the ground, whether there is one or not.
std::u16string besideGround(LPCWSTR file);
// Loads the library that lies beside the ground. Null without it, or without what it links.
FARPROC entryOf(LPCWSTR library, const char* function);

} // namespace toolkit
