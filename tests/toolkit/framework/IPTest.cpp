// The handle of framework interfaces: it asks for its type late and once, and keeps count of its references.
#include "toolkit/framework/IP.h"

#include <gtest/gtest.h>

INTERFACE_ID(IProbe, "5a0f3b3e-2f0d-4c55-9d0c-6a8f7e1b2c44")
struct IProbe : IUnknown {};

namespace {

// Lives on the stack and is not deleted at a count of 0, so a test can read the counts after the
// handles are gone.
struct Probe final : IProbe {
    int references = 0;
    int asked = 0;
    HRESULT refusal = S_OK;

    HRESULT QueryInterface(REFIID iid, void** object) override {
        ++asked;
        *object = refusal == S_OK && iid == __uuidof(IProbe) ? this : nullptr;
        if (!*object)
            return refusal;
        AddRef();
        return S_OK;
    }
    ULONG AddRef() override { return ULONG(++references); }
    ULONG Release() override { return ULONG(--references); }

    // As an operation of the framework hands it out.
    void handTo(IUnknown** place) {
        // The reference is counted for the receiver, which has to release it.
        AddRef();
        *place = this;
    }
};

} // namespace

TEST(IP, AsksForItsTypeOnce) {
    Probe probe;
    {
        HM::IP<IProbe> handle;
        EXPECT_EQ(handle.query(), E_FAIL);
        probe.handTo(handle.Reset());
        // Until query() succeeds the object is only pending, and the handle counts as empty.
        EXPECT_FALSE(handle);
        EXPECT_EQ(handle.query(), S_OK);
        EXPECT_EQ(handle.query(), S_OK);
        EXPECT_EQ(handle.get(), &probe);
        // The typed reference takes the place of the pending one, so the count stays 1. The second
        // query() finds the type already known and does not ask again.
        EXPECT_EQ(probe.references, 1);
        EXPECT_EQ(probe.asked, 1);
        handle.Reset();
        EXPECT_EQ(probe.references, 0);
    }
    EXPECT_EQ(probe.references, 0);
}

TEST(IP, ARefusalLeavesTheObjectPending) {
    Probe probe;
    probe.refusal = E_NOINTERFACE;
    {
        HM::IP<IProbe> handle;
        probe.handTo(handle.Reset());
        EXPECT_EQ(handle.query(), E_NOINTERFACE);
        EXPECT_EQ(handle.query(), E_NOINTERFACE);
        // A refusal neither drops nor doubles the reference. The object stays pending, so a later
        // query() can still succeed.
        EXPECT_EQ(probe.references, 1);
        probe.refusal = S_OK;
        EXPECT_EQ(handle.query(), S_OK);
    }
    EXPECT_EQ(probe.references, 0);
}

TEST(IP, CopiesCountForThemselves) {
    Probe probe, other;
    {
        HM::IP<IProbe> handle;
        probe.handTo(handle.Reset());
        // Copying a pending handle adds a reference, and each handle then asks for its type on its
        // own.
        HM::IP<IProbe> copy = handle;
        EXPECT_EQ(copy.query(), S_OK);
        EXPECT_FALSE(handle); // still pending
        EXPECT_EQ(probe.references, 2);
        const HM::IP<IProbe>& itself = copy;
        // Assigning a handle to itself must leave the count at 2 and the object in place.
        copy = itself;
        EXPECT_EQ(copy.get(), &probe);
        EXPECT_EQ(probe.references, 2);
        handle = &other; // lets go of the pending object too
        EXPECT_EQ(probe.references, 1);
        EXPECT_EQ(handle.get(), &other);
    }
    EXPECT_EQ(probe.references, 0);
    EXPECT_EQ(other.references, 0);
}
