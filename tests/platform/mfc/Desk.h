// A top-level window for tests, which notes what reaches it.
#pragma once

#include "platform/mfc/Wnd.h"

#include <string>
#include <vector>

using Log = std::vector<std::string>;

// The log is taken out, so that the next step starts with an empty one.
inline Log take(Log& log) { return std::exchange(log, {}); }
