// Connection points of an object: one base class for each interface that it calls, and the map that finds
// them.
//
//     class CPainter : …, public IConnectionPointContainerImpl<CPainter>,
//                      public IPropertyNotifySinkCP<CPainter> {
//         BEGIN_CONNECTION_POINT_MAP(CPainter)
//             CONNECTION_POINT_ENTRY(__uuidof(IPropertyNotifySink))
//         END_CONNECTION_POINT_MAP()
//     };
#pragma once

#include "platform/com/Connect.h"
#include "platform/com/Ole.h"

namespace platform {

// The functions of a connection point, for proxies to override. Listeners hold an inner object with its own
// COM identity, which lives as long as the outer one.
class ConnectionPoint {
public:
    ConnectionPoint() = default;
    // A copy's `face` would still refer to the original's point, so copying is forbidden.
    ConnectionPoint(const ConnectionPoint&) = delete;
    ConnectionPoint& operator=(const ConnectionPoint&) = delete;

    virtual HRESULT GetConnectionInterface(IID* id) = 0;
    virtual HRESULT GetConnectionPointContainer(IConnectionPointContainer** container);
    virtual HRESULT Advise(IUnknown* sink, DWORD* cookie) = 0;
    virtual HRESULT Unadvise(DWORD cookie) = 0;
    virtual HRESULT EnumConnections(IEnumConnections** connections) = 0;
    // No reference is added here. findConnectionPoint and listConnectionPoints add theirs before
    // they hand the point out.
    IConnectionPoint* GetConnectionPoint() { return &face; }

protected:
    // Protected and not virtual: a point is a part of its outer object and can't be deleted
    // through this class.
    ~ConnectionPoint() = default;
    // The outer object's IUnknown, which takes the reference counts and the queries for the
    // container.
    virtual IUnknown* object() = 0;

private:
    // What COM clients see of the point. Every connection function goes back to the virtual one of
    // the same name, so a proxy's override also takes effect for clients.
    struct Face final : IConnectionPoint {
        explicit Face(ConnectionPoint& point) : point(point) {}
        HRESULT QueryInterface(REFIID id, void** result) override;
        // The face has no count of its own. It is a member, so it must not outlive or be deleted
        // apart from the object around it.
        ULONG AddRef() override { return point.object()->AddRef(); }
        ULONG Release() override { return point.object()->Release(); }
        HRESULT GetConnectionInterface(IID* id) override { return point.GetConnectionInterface(id); }
        HRESULT GetConnectionPointContainer(IConnectionPointContainer** container) override {
            return point.GetConnectionPointContainer(container);
        }
        HRESULT Advise(IUnknown* sink, DWORD* cookie) override { return point.Advise(sink, cookie); }
        HRESULT Unadvise(DWORD cookie) override { return point.Unadvise(cookie); }
        HRESULT EnumConnections(IEnumConnections** connections) override {
            return point.EnumConnections(connections);
        }
        ConnectionPoint& point;
    };
    // Made while the outer object is still under construction. It only stores the reference, so no
    // virtual function is called too early.
    Face face{*this};
};

HRESULT adviseSink(CComDynamicUnkArray& sinks, REFIID id, IUnknown* sink, DWORD* cookie);
HRESULT listSinks(const CComDynamicUnkArray& sinks, IEnumConnections** connections);

// One row of a class's map. `find` gets the object as an untyped pointer, which must be the
// address of the map's own class and not of one of its bases, or the cast back would give a wrong
// address.
struct ConnectionRow {
    const IID* id;
    IConnectionPoint* (*find)(void* object);
};
HRESULT findConnectionPoint(void* object, const ConnectionRow* rows, REFIID id, IConnectionPoint** point);
HRESULT listConnectionPoints(void* object, const ConnectionRow* rows, IEnumConnectionPoints** points);

} // namespace platform

// A separate base class for each interface, so that an object with several points can be cast to
// the one wanted without ambiguity. The id's address selects the class, not its value: base class
// and map entry have to name the same id object, or the cast in the map doesn't compile.
template <const IID* piid>
class _ICPLocator : public platform::ConnectionPoint {};

// Keeps the sinks as pointers to the interface. Copy them (m_vec.copy()) before calling them.
template <class T, const IID* piid, class CDV = CComDynamicUnkArray>
class IConnectionPointImpl : public _ICPLocator<piid> {
public:
    HRESULT GetConnectionInterface(IID* id) override {
        if (!id)
            return E_POINTER;
        *id = *piid;
        return S_OK;
    }
    HRESULT Advise(IUnknown* sink, DWORD* cookie) override {
        return platform::adviseSink(m_vec, *piid, sink, cookie);
    }
    // The cookie is the one that Advise returned for this same point. Numbers of different points
    // may be equal.
    HRESULT Unadvise(DWORD cookie) override { return m_vec.Remove(cookie) ? S_OK : CONNECT_E_NOCONNECTION; }
    HRESULT EnumConnections(IEnumConnections** connections) override {
        return platform::listSinks(m_vec, connections);
    }

    // Open to proxies that call the sinks. It may contain null places, which have to be skipped as
    // listSinks does.
    CDV m_vec;

protected:
    // The cast requires that T derives from this class and names itself as the first argument.
    IUnknown* object() override { return static_cast<T*>(this)->GetUnknown(); }
};

// Has no function for firing. CFirePropNotifyEvent does that through the connection point itself.
template <class T, class CDV = CComDynamicUnkArray>
class IPropertyNotifySinkCP : public IConnectionPointImpl<T, &IID_IPropertyNotifySink, CDV> {};

class CFirePropNotifyEvent {
public:
    // Tells every listener of the object's property changes.
    static HRESULT FireOnChanged(IUnknown* object, DISPID property);
};

// The rows are built at the first call and then shared by all objects of the class. The map leaves
// the class in its public part, so private members after it need their own label.
#define BEGIN_CONNECTION_POINT_MAP(Class)                                                                    \
public:                                                                                                      \
    using _ConnectionMapClass = Class;                                                                       \
    static const platform::ConnectionRow* GetConnMap() {                                                     \
        static const platform::ConnectionRow rows[] = {
// The lambda captures nothing and so fits the plain function pointer in the row. It needs both
// casts: the first restores the class's address, and the second moves from there to the base for
// this id, which may lie at another address.
#define CONNECTION_POINT_ENTRY(id)                                                                           \
    {&id, [](void* object) -> IConnectionPoint* {                                                            \
         return static_cast<_ICPLocator<&id>*>(static_cast<_ConnectionMapClass*>(object))                    \
             ->GetConnectionPoint();                                                                         \
     }},
// The null row is what ends the loops over the map, since no length is passed along.
#define END_CONNECTION_POINT_MAP()                                                                           \
    { nullptr, nullptr }                                                                                     \
    }                                                                                                        \
    ;                                                                                                        \
    return rows;                                                                                             \
    }

// T must contain a connection point map. `this` is turned into T before it becomes an untyped
// pointer, as the rows expect.
template <class T>
class IConnectionPointContainerImpl : public IConnectionPointContainer {
public:
    HRESULT EnumConnectionPoints(IEnumConnectionPoints** points) override {
        return platform::listConnectionPoints(static_cast<T*>(this), T::GetConnMap(), points);
    }
    HRESULT FindConnectionPoint(REFIID id, IConnectionPoint** point) override {
        return platform::findConnectionPoint(static_cast<T*>(this), T::GetConnMap(), id, point);
    }
};
