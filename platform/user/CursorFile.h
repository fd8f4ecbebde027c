// Cursors from files of their own.
#pragma once

#include "platform/core/Types.h"

// A .cur file, or an animated .ani, of which the first picture is shown. Null when it can't be read; the
// caller ends it with DestroyIcon.
HCURSOR LoadCursorFromFileW(LPCWSTR path);
inline HCURSOR LoadCursorFromFile(LPCWSTR path) { return LoadCursorFromFileW(path); }
