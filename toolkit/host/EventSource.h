// For an object that has one interface of events and is its own connection point.
#pragma once

#include "platform/atl/Connection.h"

// `Base` lists IConnectionPointContainer and IConnectionPoint among its interfaces.
template <class Events, class Base>
class EventSource : public Base {
public:
    // The cast comes before the pointer is passed on as void*. The function in rows() turns that
    // void* back into an IConnectionPoint*, so it must have been made from exactly that base;
    // `this` itself may have another address.
    HRESULT EnumConnectionPoints(IEnumConnectionPoints** points) override {
        return platform::listConnectionPoints(static_cast<IConnectionPoint*>(this), rows(), points);
    }
    HRESULT FindConnectionPoint(REFIID iid, IConnectionPoint** point) override {
        return platform::findConnectionPoint(static_cast<IConnectionPoint*>(this), rows(), iid, point);
    }

    HRESULT GetConnectionInterface(IID* iid) override {
        if (!iid)
            return E_POINTER;
        *iid = __uuidof(Events);
        return S_OK;
    }
    HRESULT GetConnectionPointContainer(IConnectionPointContainer** container) override {
        return this->QueryInterface(IID_IConnectionPointContainer, reinterpret_cast<void**>(container));
    }
    HRESULT Advise(IUnknown* sink, DWORD* cookie) override {
        return platform::adviseSink(sinks, __uuidof(Events), sink, cookie);
    }
    // A cookie that isn't in the array, such as one that was already removed, gives the standard
    // COM error for an unknown connection.
    HRESULT Unadvise(DWORD cookie) override { return sinks.Remove(cookie) ? S_OK : CONNECT_E_NOCONNECTION; }
    HRESULT EnumConnections(IEnumConnections** connections) override {
        return platform::listSinks(sinks, connections);
    }

protected:
    // Derived classes reach the sinks here when they fire an event.
    CComDynamicUnkArray sinks;

private:
    static const platform::ConnectionRow* rows() {
        // The table is passed without a count, so the empty second row marks its end.
        static const platform::ConnectionRow onlyItself[] = {
            {&__uuidof(Events), [](void* point) { return static_cast<IConnectionPoint*>(point); }}, {}};
        return onlyItself;
    }
};
