// The smart pointer for interfaces of the document framework. Many operations return a plain IUnknown; the
// pointer queries it for T only when T is first needed.
#pragma once

#include "platform/com/Unknown.h"

#include <utility>

namespace HM {

template <class T>
class IP {
public:
    IP() = default;
    IP(T* object) : typed(object) { addReferences(); }
    // Resolves at once; an object that lacks the interface stays pending.
    template <std::same_as<IUnknown> Unknown>
    requires(!std::same_as<T, IUnknown>) explicit IP(Unknown* object) {
        CComPtr<IUnknown>(object).CopyTo(Reset());
        query();
    }
    IP(const IP& other) : typed(other.typed), pending(other.pending) { addReferences(); }
    IP(IP&& other)
    noexcept : typed(std::exchange(other.typed, nullptr)), pending(std::exchange(other.pending, nullptr)) {}
    ~IP() { Release(); }
    IP& operator=(IP other) noexcept {
        std::swap(typed, other.typed);
        std::swap(pending, other.pending);
        return *this;
    }

    // Both pointers are cleared before a reference is released, since the object's destructor may re-enter
    // here.
    void Release() {
        T* const formerTyped = std::exchange(typed, nullptr);
        IUnknown* const formerPending = std::exchange(pending, nullptr);
        if (formerTyped)
            formerTyped->Release();
        if (formerPending)
            formerPending->Release();
    }
    // For an output parameter of an operation that returns a plain IUnknown.
    IUnknown** Reset() {
        Release();
        return &pending;
    }
    // For an output parameter of type T.
    T** Out() {
        Release();
        return &typed;
    }

    // Returns S_OK once T is resolved. A failure keeps the pending object, so that a later call asks again.
    HRESULT query() {
        if (typed)
            return S_OK;
        if (!pending)
            return E_FAIL;
        T* found = nullptr;
        const HRESULT result = pending->QueryInterface(__uuidof(T), reinterpret_cast<void**>(&found));
        if (FAILED(result))
            return result;
        typed = found;
        std::exchange(pending, nullptr)->Release();
        return result;
    }

    // Only after `query`, or after a typed pointer was written.
    T* operator->() const { return typed; }
    T* get() const { return typed; }
    explicit operator bool() const { return typed != nullptr; }
    bool empty() const { return !typed && !pending; }

private:
    void addReferences() {
        if (typed)
            typed->AddRef();
        if (pending)
            pending->AddRef();
    }

    T* typed = nullptr;
    IUnknown* pending = nullptr;
};

} // namespace HM
