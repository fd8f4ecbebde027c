// Connection points behind their templates: registering sinks, and the lists that clients walk through.
#include "platform/atl/Connection.h"
#include "platform/com/Listing.h"

namespace platform {
namespace {

// A sink and the number under which Advise stored it, which is its place in the array counted from
// 1.
struct Connection {
    CComPtr<IUnknown> sink;
    DWORD cookie;
};
// CopyTo adds a reference for the receiver, who has to release `pUnk`.
void writeConnection(const Connection& from, CONNECTDATA& to) {
    to.dwCookie = from.cookie;
    from.sink.CopyTo(&to.pUnk);
}
using ConnectionListing = Listing<IEnumConnections, Connection, CONNECTDATA, writeConnection>;

void writePoint(const CComPtr<IConnectionPoint>& from, IConnectionPoint*& to) { from.CopyTo(&to); }
using PointListing = Listing<IEnumConnectionPoints, CComPtr<IConnectionPoint>, IConnectionPoint*, writePoint>;

} // namespace

HRESULT ConnectionPoint::GetConnectionPointContainer(IConnectionPointContainer** container) {
    return container ? object()->QueryInterface(container) : E_POINTER;
}

// Other interfaces are refused, even those that the outer object has, because the point is a COM
// object with an identity of its own.
HRESULT ConnectionPoint::Face::QueryInterface(REFIID id, void** result) {
    if (!result)
        return E_POINTER;
    *result =
        id == IID_IUnknown || id == IID_IConnectionPoint ? static_cast<IConnectionPoint*>(this) : nullptr;
    if (!*result)
        return E_NOINTERFACE;
    // Counts on the outer object, so a client that holds nothing but the point still keeps the
    // whole object alive.
    AddRef();
    return S_OK;
}

HRESULT adviseSink(CComDynamicUnkArray& sinks, REFIID id, IUnknown* sink, DWORD* cookie) {
    // Cleared before the checks, so that a failed call doesn't leave an old number with the
    // caller.
    if (cookie)
        *cookie = 0;
    if (!sink || !cookie)
        return E_POINTER;
    CComPtr<IUnknown> found;
    const HRESULT asked = sink->QueryInterface(id, reinterpret_cast<void**>(&found));
    // COM has its own code for a sink that lacks the wanted interface. Other failures are passed
    // on as they are.
    if (FAILED(asked))
        return asked == E_NOINTERFACE ? CONNECT_E_CANNOTCONNECT : asked;
    *cookie = sinks.Add(found);
    return *cookie ? S_OK : CONNECT_E_ADVISELIMIT;
}

HRESULT listSinks(const CComDynamicUnkArray& sinks, IEnumConnections** connections) {
    if (!connections)
        return E_POINTER;
    return answer([&] {
        std::vector<Connection> items;
        DWORD cookie = 0;
        // Empty places are counted but not listed, so each cookie stays the one that Unadvise
        // expects. With the second of three sinks gone, the list holds the cookies 1 and 3.
        for (const auto& sink : sinks.copy()) {
            ++cookie;
            if (sink)
                items.push_back({sink, cookie});
        }
        *connections = make<ConnectionListing>(std::move(items)).Detach();
        return S_OK;
    });
}

HRESULT findConnectionPoint(void* object, const ConnectionRow* rows, REFIID id, IConnectionPoint** point) {
    if (!point)
        return E_POINTER;
    *point = nullptr;
    // The row with a null id ends the map. The reference added to the point found belongs to the
    // caller.
    for (; rows->id; ++rows)
        if (*rows->id == id) {
            *point = rows->find(object);
            (*point)->AddRef();
            return S_OK;
        }
    return CONNECT_E_NOCONNECTION;
}

HRESULT listConnectionPoints(void* object, const ConnectionRow* rows, IEnumConnectionPoints** points) {
    if (!points)
        return E_POINTER;
    return answer([&] {
        std::vector<CComPtr<IConnectionPoint>> items;
        for (; rows->id; ++rows)
            items.emplace_back(rows->find(object));
        *points = make<PointListing>(std::move(items)).Detach();
        return S_OK;
    });
}

} // namespace platform

// Reaches the listeners through the object's COM interfaces, so it needs no knowledge of its
// class. An object without connection points, or without this one, simply has nobody to tell,
// which counts as success.
HRESULT CFirePropNotifyEvent::FireOnChanged(IUnknown* object, DISPID property) {
    const CComQIPtr<IConnectionPointContainer> container(object);
    CComPtr<IConnectionPoint> point;
    CComPtr<IEnumConnections> connections;
    if (!container || FAILED(container->FindConnectionPoint(IID_IPropertyNotifySink, &point)) ||
        FAILED(point->EnumConnections(&connections)))
        return S_OK;
    CONNECTDATA connection;
    // Next hands over a reference with each sink. Attach takes it without adding another, and it
    // is released at the end of the pass. A list made by listSinks is a copy, so a listener may
    // connect or disconnect during the call.
    while (connections->Next(1, &connection, nullptr) == S_OK) {
        CComPtr<IUnknown> sink;
        sink.Attach(connection.pUnk);
        if (const CComQIPtr<IPropertyNotifySink> listener = sink)
            listener->OnChanged(property);
    }
    return S_OK;
}
