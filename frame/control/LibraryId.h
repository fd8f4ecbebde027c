// Identity and version of the library's type descriptions.
#pragma once

#include "frame/control/Platform.h"

inline constexpr GUID LIBID_LumericLib = ground::guidFromText("077500dc-157b-408f-b3ac-afa5b5462eb0");
inline constexpr WORD LUMERIC_TYPELIB_MAJOR = 6;
inline constexpr WORD LUMERIC_TYPELIB_MINOR = 0;
