// The library's type descriptions. Each control writes the tables of its own types and adds them to the list
// in TypeLibrary.cpp.
#pragma once

#include "platform/com/Unknown.h"

inline constexpr GUID LIBID_Lumeric = platform::guidFromText("077500dc-157b-408f-b3ac-afa5b5462eb0");
inline constexpr WORD LUMERIC_TYPELIB_MAJOR = 6;
inline constexpr WORD LUMERIC_TYPELIB_MINOR = 0;

void RegisterTypeLibrary(); // known to this process as long as the library is loaded
void ForgetTypeLibrary();
