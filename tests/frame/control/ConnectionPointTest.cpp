// Sinks of events and callbacks: how they connect, from which threads they hear, and how they leave.
#include "controls/auxiliary/VisualHelp.h"
#include "platform/com/Marshal.h"
#include "tests/AnotherThread.h"

#include <gtest/gtest.h>

#include <functional>

using namespace platform;

EVENTS_ID(_ISignalEvents, "c13f65a8-b45a-4e43-a2c7-9ba6a2f2a001")
struct _ISignalEvents : IDispatch {};

namespace {

// Offers two connection points on one object: events that are marshalled to the thread of their
// sink, and the callbacks of the visual helper.
class Signal : public CComObjectRootEx<CComSingleThreadModel>,
               public IConnectionPointContainerImpl<Signal>,
               public CMarshalledConnectionPoint<Signal, &DIID__ISignalEvents>,
               public CProxyICmnVisualUIHelperCallback<Signal> {
public:
    BEGIN_COM_MAP(Signal)
    COM_INTERFACE_ENTRY(IConnectionPointContainer)
    END_COM_MAP()
    BEGIN_CONNECTION_POINT_MAP(Signal)
    CONNECTION_POINT_ENTRY(DIID__ISignalEvents)
    CONNECTION_POINT_ENTRY(IID_ICmnVisualUIHelperCallback)
    END_CONNECTION_POINT_MAP()

    void fire(DISPID id) {
        DISPPARAMS none{};
        Fire(id, &none, nullptr);
    }
};

struct Source {
    Source() {
        CComObject<Signal>* object = nullptr;
        CComObject<Signal>::CreateInstance(&object);
        // CreateInstance hands out an object with a reference count of zero; this assignment takes
        // the first reference.
        signal = object;
    }
    // Answers a null pointer when the object has no such point.
    CComPtr<IConnectionPoint> point(REFIID iid) const {
        CComPtr<IConnectionPoint> result;
        signal->FindConnectionPoint(iid, &result);
        return result;
    }
    CComPtr<CComObject<Signal>> signal;
};

class Listener final : public Object<IDispatch> {
public:
    explicit Listener(std::function<void(DISPID)> hear) : hear(std::move(hear)) {}
    HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(UINT, LCID, ITypeInfo**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(REFIID, LPOLESTR*, UINT, LCID, DISPID*) override { return E_NOTIMPL; }
    HRESULT Invoke(DISPID id, REFIID, LCID, WORD, DISPPARAMS*, VARIANT*, EXCEPINFO*, UINT*) override {
        hear(id);
        // The failure is deliberate: the tests expect the sinks after this one to hear the event
        // all the same.
        return E_FAIL; // nobody looks at it
    }

private:
    // Knows the event interface and not the helper's callback, so a point for the latter has to
    // refuse it.
    void* find(REFIID iid) override {
        return iid == DIID__ISignalEvents ? static_cast<IDispatch*>(this) : nullptr;
    }
    const std::function<void(DISPID)> hear;
};

class Helper final : public Object<ICmnVisualUIHelperCallback> {
public:
    explicit Helper(VARIANT_BOOL cancel, const char16_t* tip = nullptr) : cancel(cancel), tip(tip) {}
    HRESULT SetMessageString(BSTR text) override {
        heard.push_back(text);
        return E_FAIL;
    }
    HRESULT SetHelp(VARIANT_BOOL, LONG) override { return S_OK; }
    // The text goes in and out: a sink with an own tip frees the string it was given and puts a
    // new one in its place. Without a tip it leaves the string as it came.
    HRESULT SetToolTip(LONG, BSTR* text) override {
        if (tip) {
            SysFreeString(*text);
            *text = SysAllocString(tip);
        }
        return S_OK;
    }
    // Overwrites whatever an earlier sink answered, so among several sinks the last one called
    // decides.
    HRESULT EnterModal(VARIANT_BOOL* flag) override {
        *flag = cancel;
        return S_OK;
    }
    HRESULT LeaveModal() override {
        onLeave();
        return S_OK;
    }

    // Does nothing by default, because calling an empty std::function would throw.
    std::function<void()> onLeave = [] {};
    const VARIANT_BOOL cancel;
    const char16_t* const tip;
    std::vector<std::u16string> heard;
};

} // namespace

TEST(MarshalledConnectionPoint, HandsOutCookiesFromTheFirstFreeSlot) {
    const Source source;
    const auto point = source.point(DIID__ISignalEvents);
    const auto sink = make<Listener>([](DISPID) {});
    DWORD cookie = 0;
    // Cookies count from 1, which leaves 0 free to mean no connection.
    for (DWORD expected = 1; expected <= 5; ++expected) {
        EXPECT_EQ(point->Advise(sink, &cookie), S_OK);
        EXPECT_EQ(cookie, expected);
    }
    EXPECT_EQ(point->Unadvise(2), S_OK);
    // 0 is no cookie, 2 has just been given back and 9 was not handed out.
    for (const DWORD wrong : {0u, 2u, 9u})
        EXPECT_EQ(point->Unadvise(wrong), CONNECT_E_NOCONNECTION) << wrong;
    EXPECT_EQ(point->Advise(sink, &cookie), S_OK);
    // The new sink moves into the freed slot 2 instead of being added as number 6.
    EXPECT_EQ(cookie, 2u);

    // Helper lacks the event interface. A failed Advise also sets the cookie to 0, so a caller
    // cannot mistake an old value for a connection.
    EXPECT_EQ(point->Advise(make<Helper>(VARIANT_FALSE), &cookie), CONNECT_E_CANNOTCONNECT);
    EXPECT_EQ(cookie, 0u);
    cookie = 7;
    EXPECT_EQ(point->Advise(nullptr, &cookie), E_POINTER);
    EXPECT_EQ(cookie, 0u);
    EXPECT_EQ(point->Advise(sink, nullptr), E_POINTER);
}

TEST(MarshalledConnectionPoint, EverySinkHearsOnItsOwnThread) {
    const Source source;
    const auto point = source.point(DIID__ISignalEvents);
    const DWORD home = GetCurrentThreadId();
    std::vector<std::pair<int, DISPID>> heard;
    DWORD cookies[3];
    for (int i = 0; i < 3; ++i)
        point->Advise(make<Listener>([&, i](DISPID id) {
                          EXPECT_EQ(GetCurrentThreadId(), home);
                          heard.push_back({i, id});
                          // S_OK is 0, so the combined value is S_OK when both calls succeeded.
                          // The sinks disconnect while the event is still on its way round.
                          if (id == 2 && i == 0) // one leaves, and takes the next along
                              EXPECT_EQ(point->Unadvise(cookies[0]) | point->Unadvise(cookies[1]), S_OK);
                      }),
                      &cookies[i]);
    source.signal->fire(1);
    // These two events start on a different thread, yet the check in each sink still expects the
    // home thread.
    onAnotherThread([&] {
        source.signal->fire(2);
        source.signal->fire(3);
    });
    // Event 1 reaches all three. During event 2 sink 0 removes itself and sink 1, so sink 1 misses
    // it although it was connected when the firing began. Event 3 finds sink 2 alone.
    EXPECT_EQ(heard, (std::vector<std::pair<int, DISPID>>{{0, 1}, {1, 1}, {2, 1}, {0, 2}, {2, 2}, {2, 3}}));
}

TEST(UIHelperCallback, SinksShareOneAnswer) {
    const Source source;
    const auto point = source.point(IID_ICmnVisualUIHelperCallback);
    VARIANT_BOOL cancel = VARIANT_FALSE;
    BSTR tip = SysAllocString(u"Own");
    // With nobody connected, both values must come back as they went in.
    source.signal->Fire_EnterModal(&cancel);
    source.signal->Fire_SetToolTip(1, &tip);
    EXPECT_EQ(cancel, VARIANT_FALSE);
    EXPECT_EQ(tip, std::u16string(u"Own"));

    const auto first = make<Helper>(VARIANT_TRUE, u"Host's"), second = make<Helper>(VARIANT_FALSE);
    DWORD cookie;
    ASSERT_EQ(point->Advise(first, &cookie), S_OK);
    source.signal->Fire_EnterModal(&cancel);
    EXPECT_EQ(cancel, VARIANT_TRUE);
    ASSERT_EQ(point->Advise(second, &cookie), S_OK);
    source.signal->Fire_EnterModal(&cancel);
    // The second sink answers after the first and replaces its VARIANT_TRUE.
    EXPECT_EQ(cancel, VARIANT_FALSE);
    source.signal->Fire_SetToolTip(1, &tip);
    // The second sink has no tip, so the first one's text survives it.
    EXPECT_EQ(tip, std::u16string(u"Host's"));
    source.signal->Fire_SetMessageString(tip);
    // The first sink returned E_FAIL for this message, and the second hears it nevertheless.
    EXPECT_EQ(second->heard, std::vector<std::u16string>{u"Host's"});
    // The string belongs to the caller throughout, even after a sink has exchanged it.
    SysFreeString(tip);
}

TEST(UIHelperCallback, WhoeverHasLeftIsNotCalled) {
    const Source source;
    const auto point = source.point(IID_ICmnVisualUIHelperCallback);
    DWORD cookies[3];
    std::string heard;
    for (int i = 0; i < 3; ++i) {
        // This reference ends with each pass of the loop, after which the connection keeps the
        // sink alive. Sink 0 gives that up from within its own callback, so the caller must hold
        // it until the call returns.
        const auto sink = make<Helper>(VARIANT_FALSE);
        sink->onLeave = [&, i] {
            heard += std::to_string(i);
            if (i == 0) // leaves, and takes the next along
                EXPECT_EQ(point->Unadvise(cookies[0]) | point->Unadvise(cookies[1]), S_OK);
        };
        ASSERT_EQ(point->Advise(sink, &cookies[i]), S_OK);
    }
    source.signal->Fire_LeaveModal();
    // Sink 1 was removed before its turn came, and sink 2 is still called.
    EXPECT_EQ(heard, "02");
}

TEST(VisualHelp, TakesCallbacksButNeverCallsThem) {
    CComPtr<IVisualHelp> help;
    ASSERT_EQ(CVisualHelp::CreateInstance(&help), S_OK);
    const CComQIPtr<IConnectionPointContainer> container(help);
    CComPtr<IConnectionPoint> point;
    ASSERT_EQ(container->FindConnectionPoint(IID_ICmnVisualUIHelperCallback, &point), S_OK);
    const auto sink = make<Helper>(VARIANT_TRUE);
    DWORD cookie = 0;
    // The same sink may connect twice; each connection has its own cookie and ends separately.
    for (const DWORD expected : {1u, 2u}) {
        EXPECT_EQ(point->Advise(sink, &cookie), S_OK);
        EXPECT_EQ(cookie, expected);
    }
    EXPECT_EQ(point->Unadvise(1), S_OK);
    EXPECT_EQ(point->Unadvise(1), CONNECT_E_NOCONNECTION);
    // A refused sink leaves the cookie at 0, as with the marshalled point.
    EXPECT_EQ(point->Advise(make<Listener>([](DISPID) {}), &cookie), CONNECT_E_CANNOTCONNECT);
    EXPECT_EQ(cookie, 0u);
    EXPECT_TRUE(sink->heard.empty());
}
