/*
 * Checks how a root delivers events to its handlers, using EventLog as the handler and HM::fire as
 * the sender. A test registers a log, fires by source and event name, and compares the text that
 * take() gives back. The harder cases change the handlers during a delivery: from inside the call,
 * by ending the root, or from a second thread. Lifetimes are checked too, for events under a hold
 * and for texts read from a value.
 */
#include "platform/core/Thread.h"
#include "tests/toolkit/framework/EventLog.h"

#include <gtest/gtest.h>

namespace {

HM::IP<HM::IEventManager> managerOf(HM::IHollowmere* root) {
    HM::IP<HM::IEventManager> manager;
    root->GetEventManager(manager.Reset());
    manager.query();
    return manager;
}

TEST(Events, AnsweredThroughTheirParameters) {
    const auto root = HM::makeRoot();
    const auto log = EventLog::on(root);
    const auto event = HM::fire(root, "ESN_ACT_PROOF", "EN_PROOF_QUERYEDITOR", {{"EPN_PROOF_EDITORHWND", 0}});
    ASSERT_TRUE(event);
    CComPtr<HM::IDSVar> value;
    EXPECT_EQ(event->GetEventParam("EPN_PROOF_EDITORHWND", &value), S_OK);
    EXPECT_EQ(event->GetEventParam("absent", &value), E_FAIL);
    // The log does not list this parameter among its numbers, so the line is the bare name.
    EXPECT_EQ(log->take(), "EN_PROOF_QUERYEDITOR");
    EXPECT_FALSE(HM::fire(root, "DocMan", "Unheard"));
}

TEST(Events, HandlerReleasedInsideItsOwnCallIsNotCalledAgain) {
    const auto root = HM::makeRoot();
    const auto log = EventLog::on(root), later = EventLog::on(root, "later");
    // Both handlers go during the first delivery. The one registered second must not get even that
    // event, and the second firing reaches neither. A further release then fails, as the name is
    // gone.
    log->during = [&](const std::string&) {
        EXPECT_EQ(managerOf(root)->ReleaseEventHandler("log"), S_OK);
        EXPECT_EQ(managerOf(root)->ReleaseEventHandler("later"), S_OK);
    };
    HM::fire(root, "DocMan", "NewDoc");
    HM::fire(root, "DocMan", "NewDoc");
    EXPECT_EQ(log->take(), "NewDoc");
    EXPECT_EQ(later->take(), "");
    EXPECT_EQ(managerOf(root)->ReleaseEventHandler("log"), E_FAIL);
}

TEST(Events, HeldEventOutlivesItsReferencesAndEndsOnce) {
    const auto root = HM::makeRoot();
    // Detach leaves the reference to the test. After Hold and Release only the hold keeps the
    // event alive, and ReleaseHold ends it, so the pointer must not be used after that.
    HM::_IEvent* held = HM::fire(root, "DocMan", "NewPage", {{"Index", 7}}).Detach();
    held->Hold();
    held->Release();
    CComPtr<HM::IDSVar> value;
    LONG index = 0;
    held->GetEventParam("Index", &value);
    value->GetLong(&index);
    EXPECT_EQ(index, 7);
    EXPECT_EQ(held->ReleaseHold(), S_OK);
}

TEST(Events, AReadTextHoldsUntilItsValueIsWritten) {
    const auto value = HM::makeValue(std::u16string(u"a text too long for any short string"));
    const char *first = nullptr, *second = nullptr;
    EXPECT_EQ(value->GetString(&first), S_OK);
    EXPECT_EQ(value->GetString(&second), S_OK);
    // The same address twice shows that the second read did not replace the text the first caller
    // still points to.
    EXPECT_EQ(first, second);
    EXPECT_EQ(value->GetString(nullptr), E_POINTER);
}

// Sources that somebody still holds keep the list of handlers, not the handlers themselves.
TEST(Events, TerminatingARootLetsGoOfItsHandlers) {
    const auto root = HM::makeRoot();
    CComPtr<HM::IEventSource> source;
    managerOf(root)->ActivateEventSource("DocMan", "mine", &source);
    const auto log = EventLog::on(root);
    root->Terminate();
    // Release returns what remains after this extra pair, so 1 means that only the test's own
    // pointer is left.
    log->AddRef();
    EXPECT_EQ(log->Release(), 1u);
    CComPtr<HM::_IEvent> event;
    EXPECT_EQ(source->CreateEvent("NewDoc", &event), S_OK);
    EXPECT_EQ(source->FireEvent(event, 0), S_OK);
    EXPECT_EQ(log->take(), "");
}

// Releasing waits for a delivery on another thread, and serves that thread's calls meanwhile.
TEST(Events, ReleaseWaitsForADeliveryThatNeedsThisThread) {
    const auto root = HM::makeRoot();
    const auto log = EventLog::on(root);
    platform::Thread& own = platform::currentThread();
    const HANDLE inside = CreateEventW(nullptr, TRUE, FALSE, nullptr);
    bool served = false;
    // The worker signals from within the delivery and then needs this thread. ReleaseEventHandler
    // below must therefore run the call while it waits, or the two threads would wait for each
    // other forever.
    log->during = [&](const std::string&) {
        SetEvent(inside);
        platform::call(own, [&] { served = true; });
    };
    const HANDLE worker = CreateThread(
        nullptr, 0,
        [](void* root) -> DWORD {
            HM::fire(static_cast<HM::IHollowmere*>(root), "DocMan", "NewDoc");
            return 0;
        },
        root.p, 0, nullptr);
    WaitForSingleObject(inside, INFINITE);
    EXPECT_EQ(managerOf(root)->ReleaseEventHandler("log"), S_OK);
    EXPECT_TRUE(served);
    // The worker has to end before the event handle is closed and the captured locals go.
    WaitForSingleObject(worker, INFINITE);
    CloseHandle(worker);
    CloseHandle(inside);
}

} // namespace
