// A connection point whose sinks can be called from any thread: each is stored marshalled, and is
// unmarshalled for the thread that fires.
#pragma once

#include "frame/control/Sinks.h"
#include "platform/com/TypeTable.h"

#include <vector>

// Sinks may be added and removed while an event is fired; a removed sink is not called any more.
HRESULT AdviseMarshalled(CComDynamicUnkArray& sinks, REFIID iid, IUnknown* sink, DWORD* cookie);
HRESULT UnadviseMarshalled(CComDynamicUnkArray& sinks, DWORD cookie);
void FireMarshalled(const CComDynamicUnkArray& sinks, REFIID iid, DISPID id, DISPPARAMS* parameters,
                    VARIANT* result);

template <class T, const IID* piid>
class CMarshalledConnectionPoint : public IConnectionPointImpl<T, piid> {
public:
    ~CMarshalledConnectionPoint() { FreeStreams(); }

    HRESULT Advise(IUnknown* sink, DWORD* cookie) override {
        return AdviseMarshalled(this->m_vec, *piid, sink, cookie);
    }
    HRESULT Unadvise(DWORD cookie) override { return UnadviseMarshalled(this->m_vec, cookie); }

    // Calls the sinks in the order of their cookies and ignores their results.
    virtual void Fire(DISPID id, DISPPARAMS* parameters, VARIANT* result) {
        FireMarshalled(this->m_vec, *piid, id, parameters, result);
    }
    void Fire(DISPID id, std::initializer_list<CComVariant> arguments) { // in the order of their declaration
        std::vector<CComVariant> reversed(std::rbegin(arguments), std::rend(arguments));
        DISPPARAMS parameters{reversed.data(), nullptr, UINT(reversed.size()), 0};
        Fire(id, &parameters, nullptr);
    }

private:
    void FreeStreams() {
        for (int i = 0; i < this->m_vec.GetSize(); ++i)
            UnadviseMarshalled(this->m_vec, DWORD(i + 1));
    }
};

// For callback interfaces that are no dispatch interfaces.
template <class T, class Interface, const IID* piid = &__uuidof(Interface)>
using CMarshalledConnectionPoint2 = CMarshalledConnectionPoint<T, piid>;
