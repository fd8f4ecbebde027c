/*
 * Passes event sinks from one thread to another and checks where their calls arrive. A pointer is
 * put into a stream on its home thread and taken out elsewhere; calls through IDispatch then
 * travel back to the home thread. Custom interfaces are refused on other threads. Further tests
 * cover where the last reference is dropped and what happens once the home thread has ended. The
 * last one is about the array that hands out cookies for connected sinks.
 */
#include "platform/com/Marshal.h"
#include "platform/com/Connect.h"
#include "platform/com/TypeTable.h"
#include "tests/AnotherThread.h"

#include <gtest/gtest.h>

using namespace platform;

EVENTS_ID(_IWorkEvents, "a91e8a55-07ab-4e4d-9a08-7b2c5fd60e11")
struct _IWorkEvents : IDispatch {};
INTERFACE_ID(IWorkEvents, "a91e8a55-07ab-4e4d-9a08-7b2c5fd60e12")
struct IWorkEvents : IUnknown {
    virtual HRESULT Done() = 0;
};

namespace {

// Remembers the thread that made it, and its IDispatch methods check that they run there. It
// offers a dispatch interface and a custom one, since the two are treated differently across
// threads.
class Sink final : public Object<IDispatch, IWorkEvents> {
public:
    explicit Sink(DWORD* endedOn = nullptr) : endedOn(endedOn) {}
    // Writes down the thread that dropped the last reference, for a test that can't look at the
    // sink any more.
    ~Sink() override {
        if (endedOn)
            *endedOn = GetCurrentThreadId();
    }

    HRESULT GetTypeInfoCount(UINT* count) override {
        EXPECT_EQ(GetCurrentThreadId(), home);
        *count = 1;
        return S_OK;
    }
    HRESULT GetTypeInfo(UINT, LCID, ITypeInfo**) override {
        EXPECT_EQ(GetCurrentThreadId(), home);
        return TYPE_E_ELEMENTNOTFOUND;
    }
    HRESULT GetIDsOfNames(REFIID, LPOLESTR*, UINT, LCID, DISPID*) override { return E_NOTIMPL; }
    HRESULT Invoke(DISPID id, REFIID, LCID, WORD, DISPPARAMS* arguments, VARIANT* result, EXCEPINFO*,
                   UINT*) override {
        EXPECT_EQ(GetCurrentThreadId(), home);
        calls.push_back(id);
        // The argument is read only if a result is wanted, so a call without either is fine.
        // Doubling it, 21 to 42, shows that values travel both ways.
        if (result)
            *result = CComVariant(arguments->rgvarg[0].lVal * 2);
        return S_OK;
    }
    HRESULT Done() override { return S_OK; }

    std::vector<DISPID> calls;
    const DWORD home = GetCurrentThreadId();
    DWORD* const endedOn;

private:
    // The events interface has no methods of its own, so asking for it by its identifier gives the
    // IDispatch pointer.
    void* find(REFIID iid) override {
        return iid == DIID__IWorkEvents ? static_cast<IDispatch*>(this) : nullptr;
    }
};

} // namespace

TEST(Marshal, SinksAreCalledOnTheirOwnThread) {
    const auto sink = make<Sink>();
    IStream* stream = nullptr;
    ASSERT_EQ(AtlMarshalPtrInProc(sink->identity(), DIID__IWorkEvents, &stream), S_OK);

    CComPtr<IUnknown> here;
    EXPECT_EQ(AtlUnmarshalPtr(stream, DIID__IWorkEvents, &here), S_OK);
    // On the home thread the pointer comes out as it went in, with nothing in between.
    EXPECT_EQ(static_cast<void*>(here.p), static_cast<IDispatch*>(sink));

    // The home thread has to serve the calls while it waits here, or Invoke would never return.
    onAnotherThread([&] {
        for (DISPID id = 1; id <= 2; id++) { // any number of times from one stream
            CComPtr<IUnknown> object;
            ASSERT_EQ(AtlUnmarshalPtr(stream, DIID__IWorkEvents, &object), S_OK);
            CComVariant argument(21), result;
            DISPPARAMS arguments{&argument, nullptr, 1, 0};
            EXPECT_EQ(CComQIPtr<IDispatch>(object)->Invoke(id, IID_NULL, 0, DISPATCH_METHOD, &arguments,
                                                           &result, nullptr, nullptr),
                      S_OK);
            EXPECT_TRUE(result == CComVariant(42));
            UINT count = 0;
            EXPECT_EQ(CComQIPtr<IDispatch>(object)->GetTypeInfoCount(&count), S_OK);
            EXPECT_EQ(count, 1u);
            CComPtr<ITypeInfo> info;
            // An error from the sink must come through unchanged, just like the count above.
            EXPECT_EQ(CComQIPtr<IDispatch>(object)->GetTypeInfo(0, 0, &info), TYPE_E_ELEMENTNOTFOUND);
        }
        // Calls to any other interface would arrive on this thread.
        CComPtr<IUnknown> custom;
        EXPECT_EQ(AtlUnmarshalPtr(stream, __uuidof(IWorkEvents), &custom), E_NOINTERFACE);
    });
    EXPECT_EQ(sink->calls, (std::vector<DISPID>{1, 2}));
    AtlFreeMarshalStream(stream);
}

TEST(Marshal, CustomInterfacesStayOnTheirThread) {
    const auto sink = make<Sink>();
    IStream* stream = nullptr;
    // Putting a custom interface into the stream succeeds, because its own thread may still take
    // it out. The refusal comes only when another thread tries.
    ASSERT_EQ(AtlMarshalPtrInProc(sink->identity(), __uuidof(IWorkEvents), &stream), S_OK);
    onAnotherThread([&] {
        CComPtr<IUnknown> object;
        EXPECT_EQ(AtlUnmarshalPtr(stream, __uuidof(IWorkEvents), &object), E_NOINTERFACE);
    });
    AtlFreeMarshalStream(stream);

    CComPtr<IUnknown> object;
    // The sink doesn't have this interface at all, so it fails before anything is put into a
    // stream.
    EXPECT_EQ(AtlMarshalPtrInProc(sink->identity(), __uuidof(IConnectionPoint), &stream), E_NOINTERFACE);
    EXPECT_EQ(AtlUnmarshalPtr(makeStream(), DIID__IWorkEvents, &object), E_INVALIDARG); // bytes are no object
}

TEST(Marshal, LastReferenceGoesAtHome) {
    DWORD endedOn = 0;
    IStream* stream = nullptr;
    // The sink's only pointer here ends with this statement; from then on the stream alone keeps
    // the sink alive.
    ASSERT_EQ(AtlMarshalPtrInProc(make<Sink>(&endedOn)->identity(), DIID__IWorkEvents, &stream), S_OK);
    onAnotherThread([&] {
        CComPtr<IUnknown> object;
        EXPECT_EQ(AtlUnmarshalPtr(stream, DIID__IWorkEvents, &object), S_OK);
        // The object was taken out before, so freeing the stream must not end the sink: endedOn is
        // still 0. The last reference goes when object leaves this block, and the sink must still
        // end at home.
        AtlFreeMarshalStream(stream);
        EXPECT_EQ(endedOn, 0u);
    });
    EXPECT_EQ(endedOn, GetCurrentThreadId());
}

TEST(Marshal, EndedThreadsAreDisconnected) {
    IStream* stream = nullptr;
    onAnotherThread([&] { // the sink's home this time
        const auto sink = make<Sink>();
        ASSERT_EQ(AtlMarshalPtrInProc(sink->identity(), DIID__IWorkEvents, &stream), S_OK);
    });
    CComPtr<IUnknown> object;
    // Taking the pointer out still works although its home thread is gone. Only the call finds
    // nobody to run it, and it has to fail instead of waiting for ever.
    ASSERT_EQ(AtlUnmarshalPtr(stream, DIID__IWorkEvents, &object), S_OK);
    DISPPARAMS none{};
    EXPECT_EQ(CComQIPtr<IDispatch>(object)->Invoke(1, IID_NULL, 0, DISPATCH_METHOD, &none, nullptr, nullptr,
                                                   nullptr),
              RPC_E_DISCONNECTED);
    AtlFreeMarshalStream(stream);
}

// A cookie is the number of its slot counted from 1, so 0 is never valid. Removing 2 frees that
// slot, and the next sink gets the same cookie again.
TEST(Connections, TakeTheFirstFreeSlot) {
    CComDynamicUnkArray sinks;
    const auto sink = make<Sink>();
    for (DWORD cookie = 1; cookie <= 3; cookie++)
        EXPECT_EQ(sinks.Add(sink->identity()), cookie);
    EXPECT_TRUE(sinks.Remove(2));
    EXPECT_FALSE(sinks.Remove(2));
    EXPECT_FALSE(sinks.Remove(0));
    EXPECT_FALSE(sinks.Remove(9));
    EXPECT_EQ(sinks.Add(sink->identity()), 2u);
    // The size counts slots, not sinks: three are in use here. The fourth sink fills the array,
    // and the fifth makes it grow to 8.
    EXPECT_EQ(sinks.GetSize(), 4);
    EXPECT_EQ(sinks.Add(sink->identity()), 4u);
    EXPECT_EQ(sinks.Add(sink->identity()), 5u);
    EXPECT_EQ(sinks.GetSize(), 8);
}
