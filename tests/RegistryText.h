// What stands in the registry, as tests compare it.
#pragma once

#include "platform/core/Registry.h"
#include "platform/core/Text.h"

// The value `name` of a key, the default one without a name; "(none)" where there is none.
inline CString registryText(HKEY root, const CString& path, LPCWSTR name = nullptr) {
    CRegKey key;
    WCHAR value[300];
    ULONG length = 300;
    const bool found = key.Open(root, path, KEY_READ) == ERROR_SUCCESS &&
                       key.QueryStringValue(name, value, &length) == ERROR_SUCCESS;
    return found ? value : u"(none)";
}
