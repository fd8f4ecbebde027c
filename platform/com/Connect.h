// Connection points: where an object's listeners register.
#pragma once

#include "platform/com/Unknown.h"

#include <mutex>
#include <vector>

inline constexpr HRESULT CONNECT_E_NOCONNECTION = HRESULT(0x80040200);
inline constexpr HRESULT CONNECT_E_ADVISELIMIT = HRESULT(0x80040201);
inline constexpr HRESULT CONNECT_E_CANNOTCONNECT = HRESULT(0x80040202);

struct CONNECTDATA {
    IUnknown* pUnk;
    DWORD dwCookie;
};

struct IConnectionPoint;

INTERFACE_ID(IEnumConnections, "b196b287-bab4-101a-b69c-00aa00341d07")
struct IEnumConnections : IUnknown {
    virtual HRESULT Next(ULONG count, CONNECTDATA* connections, ULONG* done) = 0;
};

INTERFACE_ID(IEnumConnectionPoints, "b196b285-bab4-101a-b69c-00aa00341d07")
struct IEnumConnectionPoints : IUnknown {
    virtual HRESULT Next(ULONG count, IConnectionPoint** points, ULONG* done) = 0;
};

INTERFACE_ID(IConnectionPointContainer, "b196b284-bab4-101a-b69c-00aa00341d07")
struct IConnectionPointContainer : IUnknown {
    virtual HRESULT EnumConnectionPoints(IEnumConnectionPoints** points) = 0;
    virtual HRESULT FindConnectionPoint(REFIID iid, IConnectionPoint** point) = 0;
};

INTERFACE_ID(IConnectionPoint, "b196b286-bab4-101a-b69c-00aa00341d07")
struct IConnectionPoint : IUnknown {
    virtual HRESULT GetConnectionInterface(IID* iid) = 0;
    virtual HRESULT GetConnectionPointContainer(IConnectionPointContainer** container) = 0;
    virtual HRESULT Advise(IUnknown* sink, DWORD* cookie) = 0;
    virtual HRESULT Unadvise(DWORD cookie) = 0;
    virtual HRESULT EnumConnections(IEnumConnections** connections) = 0;
};

// Finds the object's connection point for `iid` and registers there.
HRESULT AtlAdvise(IUnknown* source, IUnknown* sink, const IID& iid, DWORD* cookie);
HRESULT AtlUnadvise(IUnknown* source, const IID& iid, DWORD cookie);

// The sinks of a connection point: the first free slot is taken, four to begin with and doubled when full; a
// cookie is the slot's number from 1. Slots hold a reference each. Every function takes the lock itself. To
// call the sinks, take a copy and call them without any lock, since a sink may re-enter to add or remove
// sinks.
class CComDynamicUnkArray {
public:
    CComDynamicUnkArray() = default;
    CComDynamicUnkArray(const CComDynamicUnkArray&) = delete;
    CComDynamicUnkArray& operator=(const CComDynamicUnkArray&) = delete;

    DWORD Add(IUnknown* sink); // 0 without memory
    BOOL Remove(DWORD cookie);
    CComPtr<IUnknown> GetAt(int index) const;    // empty for a free slot and beyond the last
    int GetSize() const;                         // slots, free ones included
    std::vector<CComPtr<IUnknown>> copy() const; // slot by slot, free ones empty

private:
    std::vector<CComPtr<IUnknown>> slots;
    mutable std::mutex lock;
};
