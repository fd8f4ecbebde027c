// The classes that the library hands out and registers, in this order. A new class needs a row here.
#pragma once

#include "platform/atl/Module.h"

extern const _ATL_OBJMAP_ENTRY g_ObjectMap[];
