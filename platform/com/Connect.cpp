/*
 * Registers listeners at the connection point that a source offers for an interface, and stores
 * listeners in numbered slots. The two Atl functions look the point up on each call and keep no
 * state. The array is guarded by its mutex, and Add may reuse a slot that Remove has emptied, so
 * an old cookie can come to mean another sink.
 */
#include "platform/com/Connect.h"

#include <algorithm>

namespace {
HRESULT findPoint(IUnknown* source, const IID& iid, CComPtr<IConnectionPoint>& point) {
    const CComQIPtr<IConnectionPointContainer> container(source);
    return container ? container->FindConnectionPoint(iid, &point) : E_NOINTERFACE;
}
} // namespace

HRESULT AtlAdvise(IUnknown* source, IUnknown* sink, const IID& iid, DWORD* cookie) {
    CComPtr<IConnectionPoint> point;
    const HRESULT found = findPoint(source, iid, point);
    return FAILED(found) ? found : point->Advise(sink, cookie);
}
HRESULT AtlUnadvise(IUnknown* source, const IID& iid, DWORD cookie) {
    CComPtr<IConnectionPoint> point;
    const HRESULT found = findPoint(source, iid, point);
    return FAILED(found) ? found : point->Unadvise(cookie);
}

DWORD CComDynamicUnkArray::Add(IUnknown* sink) try {
    // The sink's AddRef runs here, before the lock is taken; the move into the slot calls nothing.
    CComPtr<IUnknown> added(sink);
    std::lock_guard guard(lock);
    auto free = std::find(slots.begin(), slots.end(), nullptr);
    if (free == slots.end()) {
        const size_t used = slots.size();
        slots.resize(used ? used * 2 : 4);
        // The old size is the index of the first new slot: with four taken, the array grows to
        // eight and the fifth sink gets index 4, cookie 5.
        free = slots.begin() + ptrdiff_t(used);
    }
    *free = std::move(added);
    return DWORD(free - slots.begin() + 1);
} catch (const std::bad_alloc&) {
    return 0;
}

BOOL CComDynamicUnkArray::Remove(DWORD cookie) {
    CComPtr<IUnknown> removed; // released outside the lock: its destructor may re-enter here
    std::lock_guard guard(lock);
    // An emptied slot counts as unknown, so removing a cookie twice gives FALSE unless the slot
    // was reused.
    if (cookie == 0 || cookie > slots.size() || !slots[cookie - 1])
        return FALSE;
    removed = std::move(slots[cookie - 1]);
    return TRUE;
}

CComPtr<IUnknown> CComDynamicUnkArray::GetAt(int index) const {
    std::lock_guard guard(lock);
    return index >= 0 && size_t(index) < slots.size() ? slots[size_t(index)] : nullptr;
}
int CComDynamicUnkArray::GetSize() const {
    std::lock_guard guard(lock);
    return int(slots.size());
}
std::vector<CComPtr<IUnknown>> CComDynamicUnkArray::copy() const {
    std::lock_guard guard(lock);
    return slots;
}
