#include "platform/com/Marshal.h"

#include "platform/com/TypeTable.h"
#include "platform/core/Thread.h"

#include <memory>
#include <mutex>

using namespace platform;

namespace {

// An object that belongs to one thread: it is called and released only there.
class Guest {
public:
    Guest(IUnknown* object, const IID& iid, bool takesCalls)
        : object(object), iid(iid), takesCalls(takesCalls), home(currentThread().shared_from_this()) {
        object->AddRef();
    }
    ~Guest() {
        IUnknown* const last = object;
        if (!atHome([last] { last->Release(); }))
            last->Release(); // its thread is gone, so nobody else uses it
    }
    Guest(const Guest&) = delete;
    Guest& operator=(const Guest&) = delete;

    bool isHere() const { return home.get() == &currentThread(); }
    // False when the thread has ended.
    bool atHome(std::function<void()> function) const { return call(*home, std::move(function)); }

    IUnknown* const object; // as `iid`
    const IID iid;
    const bool takesCalls; // calls to `iid` are calls to IDispatch::Invoke

private:
    const std::shared_ptr<Thread> home;
};

// The proxy of a guest on other threads.
class Remote final : public Object<IDispatch> {
public:
    explicit Remote(std::shared_ptr<const Guest> guest) : guest(std::move(guest)) {}

    HRESULT GetTypeInfoCount(UINT* count) override {
        return forward([&](IDispatch* object) { return object->GetTypeInfoCount(count); });
    }
    HRESULT GetTypeInfo(UINT index, LCID locale, ITypeInfo** info) override { // any thread may use the result
        return forward([&](IDispatch* object) { return object->GetTypeInfo(index, locale, info); });
    }
    HRESULT GetIDsOfNames(REFIID reserved, LPOLESTR* names, UINT count, LCID locale, DISPID* ids) override {
        return forward(
            [&](IDispatch* object) { return object->GetIDsOfNames(reserved, names, count, locale, ids); });
    }
    HRESULT Invoke(DISPID id, REFIID reserved, LCID locale, WORD flags, DISPPARAMS* arguments,
                   VARIANT* result, EXCEPINFO* exception, UINT* wrongArgument) override {
        return forward([&](IDispatch* object) {
            return object->Invoke(id, reserved, locale, flags, arguments, result, exception, wrongArgument);
        });
    }

private:
    void* find(REFIID iid) override { return iid == guest->iid ? static_cast<IDispatch*>(this) : nullptr; }

    template <class Function>
    HRESULT forward(Function function) {
        return answer([&] {
            HRESULT result = RPC_E_DISCONNECTED;
            const bool done = guest->atHome([&] {
                const CComQIPtr<IDispatch> object(guest->object);
                result = object ? function(object) : E_NOINTERFACE;
            });
            return done ? result : RPC_E_DISCONNECTED;
        });
    }

    const std::shared_ptr<const Guest> guest;
};

// Identifies the streams that were made here.
INTERFACE_ID(ICarrier, "8d5f0a34-5f3b-4c39-9a50-5d2a8a2f6c11")
struct ICarrier : IUnknown {
    virtual std::shared_ptr<const Guest> guest() = 0;
    virtual void drop() = 0;
};

// Holds a guest instead of bytes.
class Carrier final : public Object<IStream, ICarrier> {
public:
    explicit Carrier(std::shared_ptr<const Guest> guest) : carried(std::move(guest)) {}

    std::shared_ptr<const Guest> guest() override {
        std::lock_guard guard(lock);
        return carried;
    }
    void drop() override {
        std::shared_ptr<const Guest> dropped; // destroyed outside the lock
        std::lock_guard guard(lock);
        dropped.swap(carried);
    }

    HRESULT Read(void*, ULONG, ULONG* done) override {
        if (done)
            *done = 0;
        return S_OK;
    }
    HRESULT Write(const void*, ULONG, ULONG*) override { return STG_E_ACCESSDENIED; }
    HRESULT Seek(LARGE_INTEGER, DWORD, ULARGE_INTEGER* position) override {
        if (position)
            position->QuadPart = 0;
        return S_OK;
    }
    HRESULT Commit(DWORD) override { return S_OK; }

private:
    std::mutex lock;
    std::shared_ptr<const Guest> carried;
};

// Whether all calls to `object`, obtained as `iid`, go through Invoke.
bool isEventInterface(IUnknown* object, const IID& iid) {
    if (iid == IID_IDispatch)
        return true;
    if (const Type* const type = findType(iid))
        return type->kind == Type::Kind::Events;
    const CComQIPtr<IDispatch> dispatch(object);
    return static_cast<void*>(dispatch.p) == static_cast<void*>(object);
}

} // namespace

HRESULT AtlMarshalPtrInProc(IUnknown* object, const IID& iid, IStream** stream) {
    if (!stream)
        return E_POINTER;
    *stream = nullptr;
    if (!object)
        return E_POINTER;
    return answer([&] {
        CComPtr<IUnknown> wanted;
        const HRESULT found = object->QueryInterface(iid, reinterpret_cast<void**>(&wanted));
        if (FAILED(found))
            return found;
        *stream =
            make<Carrier>(std::make_shared<const Guest>(wanted, iid, isEventInterface(wanted, iid))).Detach();
        return S_OK;
    });
}

HRESULT AtlUnmarshalPtr(IStream* stream, const IID& iid, IUnknown** object) {
    if (!object)
        return E_POINTER;
    *object = nullptr;
    if (!stream)
        return E_POINTER;
    return answer([&]() -> HRESULT {
        const CComQIPtr<ICarrier> carrier(stream);
        const std::shared_ptr<const Guest> guest = carrier ? carrier->guest() : nullptr;
        if (!guest)
            return E_INVALIDARG;
        void** const result = reinterpret_cast<void**>(object);
        if (guest->isHere())
            return guest->object->QueryInterface(iid, result);
        return guest->takesCalls ? make<Remote>(guest)->QueryInterface(iid, result) : E_NOINTERFACE;
    });
}

HRESULT AtlFreeMarshalStream(IStream* stream) {
    if (!stream)
        return S_OK;
    if (const CComQIPtr<ICarrier> carrier(stream); carrier)
        carrier->drop();
    stream->Release();
    return S_OK;
}
