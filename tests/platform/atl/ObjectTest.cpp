// How objects begin and end.
#include "platform/atl/Object.h"

#include <gtest/gtest.h>

// Follows an object from its creation to its destruction and compares the order of the stages.
// CPair appends each stage to the global steps, and its FinalConstruct returns the global
// constructed, by which a test can make the creation fail. Tests share both globals, so one that
// compares the steps clears them first, and the one that sets a failure puts S_OK back.
INTERFACE_ID(IOne, "5a4d7c10-9e21-4f37-b0c4-1e6f8a2b3c01")
struct IOne : IUnknown {};
INTERFACE_ID(ITwo, "5a4d7c10-9e21-4f37-b0c4-1e6f8a2b3c02")
struct ITwo : IUnknown {};

namespace {

std::vector<std::string> steps;
HRESULT constructed = S_OK;

class CPair : public CComObjectRootEx<CComMultiThreadModel>,
              public CComCoClass<CPair>,
              public IOne,
              public ITwo {
public:
    BEGIN_COM_MAP(CPair)
    COM_INTERFACE_ENTRY(ITwo)
    COM_INTERFACE_ENTRY(IOne)
    END_COM_MAP()

    CPair() { steps.push_back("made"); }
    ~CPair() { steps.push_back("ended"); }
    // A reference taken and dropped in here could bring the count back to zero before the creator
    // has taken its own. The object must survive that.
    HRESULT FinalConstruct() {
        steps.push_back("constructed");
        const CComPtr<IUnknown> passing(GetUnknown()); // must not end it
        return constructed;
    }
    // The count has already run out here, so the passing reference must not start a second ending;
    // the tests expect "released" just once.
    void FinalRelease() {
        steps.push_back("released");
        const CComPtr<IUnknown> passing(GetUnknown());
    }
};

} // namespace

TEST(Object, LivesFromFinalConstructToFinalRelease) {
    steps.clear();
    CComPtr<IOne> one;
    ASSERT_EQ(CPair::CreateInstance(&one), S_OK);
    CComPtr<ITwo> two;
    ASSERT_EQ(one.QueryInterface(&two), S_OK);
    CComPtr<IUnknown> identity;
    ASSERT_EQ(one.QueryInterface(&identity), S_OK);
    // Identity follows the interface map and not the base classes: ITwo is the first entry of the
    // map, although IOne is the first base.
    EXPECT_EQ(identity.p, static_cast<IUnknown*>(two.p)); // the first of the map
    // Starts as something other than null, so that the check shows the failed call clearing it.
    void* none = &steps;
    EXPECT_EQ(one->QueryInterface(IID_IClassFactory, &none), E_NOINTERFACE);
    EXPECT_EQ(none, nullptr);
    one.Release();
    two.Release();
    EXPECT_EQ(steps, (std::vector<std::string>{"made", "constructed"}));
    // The last of three references. Until here nothing may be added to the log.
    identity.Release();
    EXPECT_EQ(steps, (std::vector<std::string>{"made", "constructed", "released", "ended"}));
}

TEST(Object, ThatRefusesToLiveIsEndedAtOnce) {
    steps.clear();
    constructed = E_ACCESSDENIED;
    CComPtr<IOne> one;
    EXPECT_EQ(CPair::CreateInstance(&one), E_ACCESSDENIED);
    constructed = S_OK;
    // The caller gets no pointer, yet the object passes through FinalRelease and its destructor
    // like any other.
    EXPECT_FALSE(one);
    EXPECT_EQ(steps, (std::vector<std::string>{"made", "constructed", "released", "ended"}));
}

TEST(Object, ComesFromItsFactory) {
    CComPtr<IClassFactory> factory;
    // The factory is told what to make by a function pointer, handed over as a plain pointer in
    // the place of an outer object.
    ASSERT_EQ(CPair::_ClassFactoryCreatorClass::CreateInstance(
                  reinterpret_cast<void*>(&CPair::_CreatorClass::CreateInstance), IID_IClassFactory,
                  reinterpret_cast<void**>(&factory)),
              S_OK);
    CComPtr<ITwo> two;
    EXPECT_EQ(factory->CreateInstance(nullptr, __uuidof(ITwo), reinterpret_cast<void**>(&two)), S_OK);
    EXPECT_TRUE(two);
    void* part = nullptr;
    // A first argument other than null asks for the new object to become part of that one, which
    // this class refuses.
    EXPECT_EQ(factory->CreateInstance(two, __uuidof(ITwo), &part), CLASS_E_NOAGGREGATION);
}
