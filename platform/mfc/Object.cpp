/*
 * Defines the class descriptions of the root and the exceptions, the walk along their base
 * pointers, and the functions that throw. Each throwing function uses one static object per
 * exception type.
 */
#include "platform/mfc/Object.h"

CRuntimeClass CObject::classCObject{"CObject", int(sizeof(CObject)), 0xFFFF, nullptr, nullptr};

BOOL CRuntimeClass::IsDerivedFrom(const CRuntimeClass* base) const {
    // Compares addresses, not names. A class counts as derived from itself, and a null `base`
    // gives FALSE.
    for (const CRuntimeClass* at = this; at; at = at->m_pBaseClass)
        if (at == base)
            return TRUE;
    return FALSE;
}

IMPLEMENT_DYNAMIC(CException, CObject)
IMPLEMENT_DYNAMIC(CInvalidArgException, CException)
IMPLEMENT_DYNAMIC(CMemoryException, CException)
IMPLEMENT_DYNAMIC(CNotSupportedException, CException)
IMPLEMENT_DYNAMIC(CResourceException, CException)
IMPLEMENT_DYNAMIC(CUserException, CException)

BOOL CException::GetErrorMessage(LPWSTR text, UINT size, UINT* helpContext) const {
    if (helpContext)
        *helpContext = 0;
    // Callers get an empty string even though there is no message.
    if (text && size)
        *text = 0;
    return FALSE;
}

namespace {

template <class Exception>
[[noreturn]] void throwShared() {
    // FALSE keeps Delete from freeing this static object.
    static Exception exception(FALSE);
    throw &exception;
}

} // namespace

void AfxThrowInvalidArgException() { throwShared<CInvalidArgException>(); }
void AfxThrowNotSupportedException() { throwShared<CNotSupportedException>(); }
void AfxThrowResourceException() { throwShared<CResourceException>(); }
void AfxThrowUserException() { throwShared<CUserException>(); }
