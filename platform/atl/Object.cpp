// Looking up an interface map.
#include "platform/atl/Object.h"

namespace platform {

HRESULT findInterface(void* object, const InterfaceRow* rows, REFIID id, void** result) {
    if (!result)
        return E_POINTER;
    *result = nullptr;
    if (!rows->id)
        return E_NOINTERFACE;
    if (id == IID_IUnknown) {
        IUnknown* identity = rows->find(object);
        identity->AddRef();
        *result = identity;
        return S_OK;
    }
    for (; rows->id; ++rows)
        if (*rows->id == id) {
            IUnknown* found = rows->find(object);
            found->AddRef();
            *result = found;
            return S_OK;
        }
    return E_NOINTERFACE;
}

} // namespace platform
