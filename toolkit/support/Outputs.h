// Writing an operation's output parameter. A null pointer gives E_POINTER.
#pragma once

#include "platform/com/Values.h"

#include <string>
#include <type_traits>

namespace toolkit {

template <class T>
HRESULT give(T* output, std::type_identity_t<T> value) {
    if (!output)
        return E_POINTER;
    *output = value;
    return S_OK;
}

inline HRESULT giveText(BSTR* output, const std::u16string& text) {
    return output ? give(output, SysAllocString(text.c_str())) : E_POINTER;
}

} // namespace toolkit
