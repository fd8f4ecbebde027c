// Identity and version of the library's type descriptions.
#pragma once

#include "platform/com/Unknown.h"

inline constexpr GUID LIBID_Lumeric = platform::guidFromText("077500dc-157b-408f-b3ac-afa5b5462eb0");
inline constexpr WORD LUMERIC_TYPELIB_MAJOR = 6;
inline constexpr WORD LUMERIC_TYPELIB_MINOR = 0;
