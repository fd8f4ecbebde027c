/*
 * Fires framework events from this or another thread and checks how they reach a window. A table
 * gives each event its way: posted, sent, sent with a time limit, or as a direct call of a member.
 * The fixture creates the window, registers a handler with that table and releases both in the
 * reverse order. The listener notes message, index and thread of what arrives, which shows both
 * the way taken and the thread it ended on.
 */
#include "frame/control/EventBridge.h"

#include "platform/atl/Window.h"
#include "platform/robot/Robot.h"
#include "tests/AnotherThread.h"
#include "toolkit/framework/Objects.h"

#include <gtest/gtest.h>

using platform::Robot;

namespace {

constexpr UINT posted = WM_APP + 200, sent = WM_APP + 201, timed = WM_APP + 202;

LONG IndexOf(HM::_IEvent* event) {
    CComPtr<HM::IDSVar> value;
    // Stays -1 when the event has no such parameter.
    LONG index = -1;
    if (SUCCEEDED(event->GetEventParam("Index", &value)))
        value->GetLong(&index);
    return index;
}

// Writes down what reaches it, and on which thread.
class Listener : public CWindowImpl<Listener, CWindow, CWinTraits<WS_POPUP>> {
public:
    BEGIN_MSG_MAP(Listener)
    MESSAGE_HANDLER(posted, OnHeld)
    MESSAGE_HANDLER(timed, OnHeld)
    MESSAGE_HANDLER(sent, OnSent)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    END_MSG_MAP()

    void OnDirect(const CFrameworkEvent& event) {
        // No window message is involved, so 0 stands in its place. The entry is written on the
        // firing thread; the tests read it after that thread's work is done.
        heard.push_back({0, IndexOf(event.get()), GetCurrentThreadId()});
    }

    struct Heard {
        UINT message;
        LONG index;
        DWORD thread;
    };
    std::vector<Heard> heard;
    LPARAM text = 0; // of the last message
    DWORD delay = 0;

    static const __event_info_class<Listener> table[];

private:
    LRESULT OnHeld(UINT message, WPARAM event, LPARAM lParam, BOOL&) {
        // Sleeps before the event is read, so a sender with a time limit can give up first.
        Sleep(delay);
        text = lParam;
        // A poster does not wait and a timed sender may have left, so the message carries a held
        // event, which the receiver has to take over. Messages in OnSent differ in that their
        // sender is still waiting.
        heard.push_back({message, IndexOf(EventBridge::TakeHeldEvent(event).get()), GetCurrentThreadId()});
        return 0;
    }
    LRESULT OnSent(UINT message, WPARAM event, LPARAM lParam, BOOL&) {
        text = lParam;
        heard.push_back({message, IndexOf(EventBridge::SentEvent(event).get()), GetCurrentThreadId()});
        return 0;
    }
    LRESULT OnDestroy(UINT, WPARAM, LPARAM, BOOL&) {
        // Events still in the queue are held and would leak with the window. The range from posted
        // to timed covers all three messages.
        EventBridge::DropPostedEvents(m_hWnd, posted, timed);
        return 0;
    }
};

// TextComesAlongOnlyWhileItsOwnerWaits picks rows by number, so their order matters. A row that
// names no delivery is sent; 100 is the time limit in milliseconds; the empty row ends the table.
const __event_info_class<Listener> Listener::table[] = {
    {"DocMan", "NewPage", nullptr, EventDelivery::Posted},
    {"DocMan", "PSChanged", nullptr},
    {"DocMan", "PFProgress", nullptr, EventDelivery::Sent, timed, 100},
    {"DocMan", "NewDoc", &Listener::OnDirect, EventDelivery::Direct},
    {},
};

struct Fixture {
    Robot robot;
    CComPtr<HM::IHollowmere> root = HM::makeRoot();
    Listener window;
    CStringA name;

    Fixture() {
        RECT place{0, 0, 10, 10};
        // The window comes before the handler, which is given its handle.
        window.Create(nullptr, place);
        name = Register("EHN_Test");
    }
    ~Fixture() {
        // First the handler goes, so that no event is directed at a window being destroyed. A test
        // may already have destroyed the window, hence the check.
        EventBridge::Release(root, name, "Test.End", LogChannel::Module);
        if (window.m_hWnd)
            window.DestroyWindow();
    }
    CStringA Register(const char* wanted) {
        CComPtr<HM::_IEventHandler> handler =
            new __event_handler_class<Listener>(&window, window.m_hWnd, Listener::table);
        // The name given back can differ from the wanted one, and Release needs the one given
        // back.
        return EventBridge::Register(root, handler, wanted, "Test.Begin", LogChannel::Module);
    }
    // On a thread of its own; answers how long it took.
    platform::Moment FireElsewhere(const char* event, LONG index) {
        const platform::Moment start = robot.time();
        onAnotherThread([&] { HM::fire(root, "DocMan", event, {{"Index", index}}); });
        return robot.time() - start;
    }
};

TEST(EventBridge, EventsReachTheWindowOnItsOwnThread) {
    Fixture f;
    f.FireElsewhere("PSChanged", 3);
    f.FireElsewhere("NewPage", 4);
    // The sent event was handled before its thread could go on; the posted one comes with the next
    // run of the message loop.
    EXPECT_EQ(f.window.heard.size(), 1u); // the posted one waits
    f.robot.idle();
    ASSERT_EQ(f.window.heard.size(), 2u);
    EXPECT_EQ(f.window.heard[0].message, sent);
    EXPECT_EQ(f.window.heard[0].index, 3);
    EXPECT_EQ(f.window.heard[1].message, posted);
    EXPECT_EQ(f.window.heard[1].index, 4);
    for (const auto& heard : f.window.heard)
        EXPECT_EQ(heard.thread, GetCurrentThreadId());
}

TEST(EventBridge, MemberIsCalledAtOnceOnTheThreadOfTheEvent) {
    Fixture f;
    f.FireElsewhere("NewDoc", 1);
    ASSERT_EQ(f.window.heard.size(), 1u);
    EXPECT_NE(f.window.heard[0].thread, GetCurrentThreadId());
}

// The leak check sees whether each held event ends.
TEST(EventBridge, PostedEventsEndWithTheWindow) {
    Fixture f;
    f.FireElsewhere("NewPage", 1);
    // The first event is still queued and must be dropped here. The two fired afterwards find no
    // window and must not be kept either.
    f.window.DestroyWindow();
    f.FireElsewhere("NewPage", 2);
    f.FireElsewhere("PFProgress", 3);
    f.robot.idle();
    EXPECT_TRUE(f.window.heard.empty());
}

TEST(EventBridge, TheHostsQuitSurvivesTheEndOfTheWindow) {
    Fixture f;
    f.FireElsewhere("NewPage", 1);
    // Quitting comes before the window ends, because PeekMessage delivers WM_QUIT whatever range
    // it is asked for. Clearing the queue can thus pick it up and has to put it back with its exit
    // code.
    PostQuitMessage(7);
    f.window.DestroyWindow();
    MSG message{};
    ASSERT_TRUE(PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE));
    EXPECT_EQ(message.message, WM_QUIT);
    EXPECT_EQ(message.wParam, 7u);
}

TEST(EventBridge, TimedSendGivesUpButTheWindowStillReadsTheEvent) {
    Fixture f;
    f.window.delay = 500;
    // The window sleeps 500 ms, so the sender leaves at its limit of 100, before the event has
    // been read.
    EXPECT_GE(f.FireElsewhere("PFProgress", 9), 100u);
    f.robot.pass(1000);
    ASSERT_EQ(f.window.heard.size(), 1u);
    EXPECT_EQ(f.window.heard[0].index, 9);
}

TEST(EventBridge, TextComesAlongOnlyWhileItsOwnerWaits) {
    Fixture f;
    const CComPtr<HM::_IEventHandler> handler =
        new __event_handler_class<Listener>(&f.window, f.window.m_hWnd, Listener::table);
    // The listener's table has no EndLoad, so this supplies an event without the window hearing of
    // it.
    const CComPtr<HM::_IEvent> event = HM::fire(f.root, "DocMan", "EndLoad", {});
    const char* const text = "a text";
    // Row 1 is sent, and the caller's text outlasts the call, so the pointer comes along. Rows 0
    // and 2 may arrive after the caller has gone on, so they carry 0.
    for (const auto& [row, expected] : {std::pair(1, reinterpret_cast<LPARAM>(text)), {0, 0}, {2, 0}}) {
        // A value that none of the rows delivers, so a message that did not arrive shows up as
        // well.
        f.window.text = -1;
        EXPECT_EQ(handler->Invoke(event.p, text, &Listener::table[row]), S_OK);
        f.robot.idle();
        EXPECT_EQ(f.window.text, expected) << row;
    }
}

TEST(EventBridge, TwoOwnersOfOneNameDoNotDisturbEachOther) {
    Fixture f;
    const CStringA other = f.Register("EHN_Test");
    EXPECT_NE(other, f.name);
    HM::fire(f.root, "DocMan", "PSChanged", {{"Index", 1}});
    // Both handlers serve the same window, so one event is heard twice. After the second is
    // released, the next event adds one entry, which makes three.
    EXPECT_EQ(f.window.heard.size(), 2u);
    EventBridge::Release(f.root, other, "Test.End", LogChannel::Module);
    HM::fire(f.root, "DocMan", "PSChanged", {{"Index", 2}});
    EXPECT_EQ(f.window.heard.size(), 3u);
}

} // namespace
