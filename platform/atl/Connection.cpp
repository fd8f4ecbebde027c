#include "platform/atl/Connection.h"

namespace platform {
namespace {

// A list handed out as it was when somebody asked.
template <class Interface, class Item> class Listing : public Object<Interface> {
  public:
    explicit Listing(std::vector<Item> items, size_t next = 0) : items(std::move(items)), next(next) {}

    HRESULT Skip(ULONG count) override {
        const size_t left = items.size() - next;
        next += std::min<size_t>(count, left);
        return count <= left ? S_OK : S_FALSE;
    }
    HRESULT Reset() override {
        next = 0;
        return S_OK;
    }

  protected:
    template <class Target> HRESULT take(ULONG count, Target* target, ULONG* done, void (*write)(Item&, Target&)) {
        if (!target || (!done && count != 1))
            return E_POINTER;
        ULONG taken = 0;
        for (; taken < count && next < items.size(); ++taken)
            write(items[next++], target[taken]);
        if (done)
            *done = taken;
        return taken == count ? S_OK : S_FALSE;
    }

    std::vector<Item> items;
    size_t next;
};

struct Connection {
    CComPtr<IUnknown> sink;
    DWORD cookie;
};

class ConnectionListing final : public Listing<IEnumConnections, Connection> {
  public:
    using Listing::Listing;
    HRESULT Next(ULONG count, CONNECTDATA* connections, ULONG* done) override {
        return take<CONNECTDATA>(count, connections, done, [](Connection& from, CONNECTDATA& to) {
            to.dwCookie = from.cookie;
            from.sink.CopyTo(&to.pUnk);
        });
    }
    HRESULT Clone(IEnumConnections** copy) override {
        return copy ? (*copy = make<ConnectionListing>(items, next).Detach(), S_OK) : E_POINTER;
    }
};

class PointListing final : public Listing<IEnumConnectionPoints, CComPtr<IConnectionPoint>> {
  public:
    using Listing::Listing;
    HRESULT Next(ULONG count, IConnectionPoint** points, ULONG* done) override {
        return take<IConnectionPoint*>(count, points, done,
                                       [](CComPtr<IConnectionPoint>& from, IConnectionPoint*& to) { from.CopyTo(&to); });
    }
    HRESULT Clone(IEnumConnectionPoints** copy) override {
        return copy ? (*copy = make<PointListing>(items, next).Detach(), S_OK) : E_POINTER;
    }
};

} // namespace

HRESULT ConnectionPoint::GetConnectionPointContainer(IConnectionPointContainer** container) {
    return container ? object()->QueryInterface(container) : E_POINTER;
}

HRESULT ConnectionPoint::Face::QueryInterface(REFIID id, void** result) {
    if (!result)
        return E_POINTER;
    *result = id == IID_IUnknown || id == IID_IConnectionPoint ? static_cast<IConnectionPoint*>(this) : nullptr;
    if (!*result)
        return E_NOINTERFACE;
    AddRef();
    return S_OK;
}

HRESULT adviseSink(CComDynamicUnkArray& sinks, REFIID id, IUnknown* sink, DWORD* cookie) {
    if (cookie)
        *cookie = 0;
    if (!sink || !cookie)
        return E_POINTER;
    CComPtr<IUnknown> found;
    const HRESULT asked = sink->QueryInterface(id, reinterpret_cast<void**>(&found));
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

HRESULT CFirePropNotifyEvent::FireOnChanged(IUnknown* object, DISPID property) {
    const CComQIPtr<IConnectionPointContainer> container(object);
    CComPtr<IConnectionPoint> point;
    CComPtr<IEnumConnections> connections;
    if (!container || FAILED(container->FindConnectionPoint(IID_IPropertyNotifySink, &point)) ||
        FAILED(point->EnumConnections(&connections)))
        return S_OK;
    CONNECTDATA connection;
    while (connections->Next(1, &connection, nullptr) == S_OK) {
        CComPtr<IUnknown> sink;
        sink.Attach(connection.pUnk);
        if (const CComQIPtr<IPropertyNotifySink> listener = sink)
            listener->OnChanged(property);
    }
    return S_OK;
}
