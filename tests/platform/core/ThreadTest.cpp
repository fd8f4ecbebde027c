/*
 * Checks threads that run calls for each other while they wait, and the events, mutexes and
 * critical sections they wait for. Most tests install PatientClock, whose time moves only when
 * every thread rests, so timeouts come in a fixed order and tick counts can be compared exactly.
 * Worker runs a function on a thread of its own, and Server is a worker that does nothing but wait
 * and serve. The clock is declared first in a test so that it outlives the workers, whose
 * destructors wait for their threads.
 */
#include "platform/core/Thread.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <stdexcept>
#include <thread>

using namespace platform;

namespace {

// A clock that stands still until every thread rests, and then moves on to the first moment that any waits
// for.
class PatientClock : public Seat {
public:
    // The clock is the seat for as long as it lives, so only one can be in use at a time.
    PatientClock() { setSeat(this); }
    ~PatientClock() override { setSeat(nullptr); }

    Moment now() override { return time; }
    // The last thread to come to rest moves the clock and returns at once; the others sleep until
    // something changes. If nobody waits for a certain moment, there is nothing to move to, and
    // this thread sleeps too.
    void rest(std::unique_lock<std::recursive_mutex>& lock, Moment) override {
        if (everyThreadRests() && earliestWait() != never) {
            const Change change;
            // The earliest wait may already lie in the past, and the clock must not run backwards.
            time = std::max(time.load(), earliestWait());
        } else {
            changed.wait(lock);
        }
    }
    void wake() override { changed.notify_all(); }

private:
    // Tick counts in the tests start here: 5060 means 60 ms after the start.
    std::atomic<Moment> time = 5000;
    // The plain std::condition_variable accepts only a lock on std::mutex, and this one is
    // recursive.
    std::condition_variable_any changed;
};

// Runs `body` on a thread of its own; the destructor waits for its end.
class Worker {
public:
    explicit Worker(std::function<void()> body) : body(std::move(body)) {
        handle = CreateThread(nullptr, 0, &Worker::start, this, 0, nullptr);
        // Returns only when the new thread has entered itself in thread, so callers can use that
        // member right away.
        wait([this] { return thread != nullptr; });
    }
    ~Worker() {
        join();
        CloseHandle(handle);
    }
    // May be called more than once, because the handle of an ended thread stays signalled. The
    // destructor relies on that.
    void join() { EXPECT_EQ(WaitForSingleObject(handle, INFINITE), WAIT_OBJECT_0); }

    const std::function<void()> body;
    std::shared_ptr<Thread> thread;
    HANDLE handle = nullptr;

private:
    static DWORD start(void* self) {
        auto& worker = *static_cast<Worker*>(self);
        {
            // The inner block ends the change before body runs.
            const Change change;
            worker.thread = currentThread().shared_from_this();
        }
        worker.body();
        // The exit code that a test below reads back.
        return 7;
    }
};

// A thread that serves calls until it is told to end.
class Server {
public:
    // The change ends with this body. Only then is worker destroyed, which waits for the thread
    // that has just been told to end.
    ~Server() {
        const Change change;
        done = true;
    }

private:
    // The order of the members matters: done must exist before the worker reads it and until the
    // worker has ended, and thread refers to what worker has set up.
    bool done = false;
    Worker worker{[this] { wait([this] { return done; }); }};

public:
    Thread& thread = *worker.thread;
};

} // namespace

TEST(Threads, CallsNestBothWays) {
    PatientClock clock;
    Server server;
    Thread& self = currentThread();
    std::vector<std::pair<int, DWORD>> order;
    const std::function<void(int)> step = [&](int depth) {
        order.emplace_back(depth, GetCurrentThreadId());
        if (depth < 6) {
            // Even depths run here and call the server, odd ones run there and call back. Each
            // side is still waiting for its own call and serves the next one meanwhile, so depths
            // 0 to 6 give seven entries.
            EXPECT_TRUE(call(depth % 2 ? self : server.thread, [&] { step(depth + 1); }));
        }
    };
    step(0);
    ASSERT_EQ(order.size(), 7u);
    for (int depth = 0; depth < 7; ++depth)
        EXPECT_EQ(order[size_t(depth)], std::pair(depth, depth % 2 ? server.thread.id : self.id));
}

TEST(Threads, WaitingThreadsServeEachOther) {
    PatientClock clock;
    Thread& self = currentThread();
    // Both call each other at the same time, many times over.
    int served = 0;
    // A plain int is enough, since the calls that count it all run on this one thread.
    int servedHere = 0;
    Worker worker([&] {
        for (int i = 0; i < 500; ++i)
            EXPECT_TRUE(call(self, [&] { ++servedHere; }));
    });
    for (int i = 0; i < 500; ++i)
        if (!call(*worker.thread, [&] { ++served; }))
            break; // it has ended
    worker.join();
    // The loop above may stop early, but the worker's calls are all served, either while this
    // thread waits for an answer or during join.
    EXPECT_EQ(servedHere, 500);
    EXPECT_FALSE(call(*worker.thread, [] { ADD_FAILURE(); }));
}

TEST(Threads, CallThatTimedOutStillRunsOnce) {
    PatientClock clock;
    // Shared, because a call that timed out stays in the queue and may run after its caller has
    // moved on.
    const auto runs = std::make_shared<std::atomic<int>>(0);
    HANDLE const wakeUp = CreateEventW(nullptr, FALSE, FALSE, nullptr);
    {
        Server server;
        // The server itself stands still without serving for a while.
        const auto slow = [] { Sleep(1000); };
        // The server starts slow at 5000 and sleeps until 6000. This call gives up at 5010 and the
        // next one at 5060, before the server has looked at it.
        EXPECT_FALSE(call(server.thread, slow, after(10)));
        EXPECT_FALSE(call(
            server.thread, [runs] { ++*runs; }, after(50)));
        EXPECT_EQ(*runs, 0);
        EXPECT_EQ(GetTickCount(), 5060u);
        // Waits without a limit. At 6000 the server takes the forgotten call first and then this
        // one.
        EXPECT_TRUE(call(server.thread, [wakeUp] { SetEvent(wakeUp); }));
        EXPECT_EQ(*runs, 1); // in order, before the last call
        EXPECT_EQ(GetTickCount(), 6000u);
    }
    EXPECT_EQ(*runs, 1);
    EXPECT_EQ(WaitForSingleObject(wakeUp, 0), WAIT_OBJECT_0);
    CloseHandle(wakeUp);
}

TEST(Threads, ExceptionsReachTheCaller) {
    Server server;
    // The exception is thrown on the server's thread, carried over and thrown again here, without
    // ending the server.
    EXPECT_THROW(call(server.thread, [] { throw std::runtime_error("there"); }), std::runtime_error);
    EXPECT_TRUE(call(server.thread, [] {})); // it still serves
}

TEST(Threads, ClockMovesOnlyWhenAllRest) {
    PatientClock clock;
    std::vector<std::pair<char, DWORD>> events; // the clock keeps the threads apart
    const auto note = [&](char who) { events.emplace_back(who, GetTickCount() - 5000); };
    std::atomic<bool> busy = true;
    Worker early([&] { Sleep(300), note('e'); });
    Worker late([&] { Sleep(100), note('l'), Sleep(400), note('l'); });
    // Never rests while busy is set, so the clock must stand still although real time passes.
    Worker calculating([&] {
        const DWORD before = GetTickCount();
        while (busy)
            std::this_thread::yield();
        EXPECT_EQ(GetTickCount(), before);
    });
    // This pause is in real time, and join holds the test's thread without putting it to rest, so
    // no sleeper can wake early.
    std::thread([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        busy = false;
    }).join();
    // The clock has not moved yet, so this ends at 200, between the first note of late at 100 and
    // that of early at 300. late sleeps 400 more and ends at 500.
    Sleep(200), note('m');
    early.join(), late.join();
    EXPECT_EQ(events, (std::vector<std::pair<char, DWORD>>{{'l', 100}, {'m', 200}, {'e', 300}, {'l', 500}}));
}

TEST(Threads, EventsAndMutexesAreTakenAsPromised) {
    PatientClock clock;
    HANDLE const automatic = CreateEventW(nullptr, FALSE, TRUE, nullptr);
    HANDLE const manual = CreateEventW(nullptr, TRUE, FALSE, nullptr);
    const HANDLE both[] = {automatic, manual};

    EXPECT_EQ(WaitForMultipleObjects(2, both, TRUE, 10), WAIT_TIMEOUT); // and takes neither
    // Takes the automatic event and resets it, as the next line shows. It can do so only because
    // the failed wait for both left it signalled.
    EXPECT_EQ(WaitForMultipleObjects(2, both, FALSE, 0), WAIT_OBJECT_0);
    EXPECT_EQ(WaitForSingleObject(automatic, 0), WAIT_TIMEOUT);
    SetEvent(automatic), SetEvent(manual);
    EXPECT_EQ(WaitForMultipleObjects(2, both, TRUE, 0), WAIT_OBJECT_0);
    // The wait for both reset the automatic event but not the manual one, so the second handle
    // answers.
    EXPECT_EQ(WaitForMultipleObjects(2, both, FALSE, 0), WAIT_OBJECT_0 + 1);
    ResetEvent(manual);
    EXPECT_EQ(WaitForSingleObject(manual, 0), WAIT_TIMEOUT);

    HANDLE const mutex = CreateMutexW(nullptr, TRUE, u"one");
    // Opens the mutex that exists and ignores the wish to own it. The wait below takes it a second
    // time, so two releases are needed.
    HANDLE const again = CreateMutexW(nullptr, TRUE, u"one");
    EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
    EXPECT_EQ(WaitForSingleObject(again, 0), WAIT_OBJECT_0);
    {
        Worker worker([&] {
            EXPECT_EQ(WaitForSingleObject(mutex, 20), WAIT_TIMEOUT);
            EXPECT_FALSE(ReleaseMutex(mutex));
            EXPECT_EQ(WaitForSingleObject(mutex, INFINITE), WAIT_OBJECT_0); // and never gives it back
        });
        // The worker gives up at 20. At 30 the first release still leaves the mutex owned here,
        // and only the second, at 60, lets the worker have it.
        Sleep(30);
        EXPECT_TRUE(ReleaseMutex(mutex));
        Sleep(30);
        EXPECT_TRUE(ReleaseMutex(mutex));
        EXPECT_FALSE(ReleaseMutex(mutex));
        DWORD code = 0;
        worker.join();
        EXPECT_TRUE(GetExitCodeThread(worker.handle, &code));
        EXPECT_EQ(code, 7u);
        wait([&] { return worker.thread->ended; });
    }
    // The worker ended while it owned the mutex, so this wait gets it, but is told that it was
    // abandoned.
    EXPECT_EQ(WaitForSingleObject(mutex, 0), WAIT_ABANDONED_0);
    for (HANDLE handle : {automatic, manual, mutex, again})
        EXPECT_TRUE(CloseHandle(handle));
    // mutex and again were two handles to one object and each was closed once; a closed handle is
    // refused from then on.
    EXPECT_FALSE(CloseHandle(mutex));
    EXPECT_EQ(WaitForSingleObject(mutex, 0), WAIT_FAILED);
}

TEST(Threads, CriticalSectionIsRecursiveAndServesNobody) {
    PatientClock clock;
    Thread& self = currentThread();
    CRITICAL_SECTION section;
    InitializeCriticalSection(&section);
    int count = 0;
    bool called = false;
    {
        std::vector<std::unique_ptr<Worker>> workers;
        for (int i = 0; i < 4; ++i)
            workers.push_back(std::make_unique<Worker>([&] {
                for (int j = 0; j < 2000; ++j) {
                    EnterCriticalSection(&section), EnterCriticalSection(&section);
                    // Only the section protects this plain int. Each worker enters twice and
                    // leaves twice, and four workers with 2000 rounds make 8000 if no step is
                    // lost.
                    ++count;
                    LeaveCriticalSection(&section), LeaveCriticalSection(&section);
                }
            }));
    }
    EXPECT_EQ(count, 8000);

    // The holder has the section from 5000 and calls this thread at 5010. A thread waiting for a
    // section serves nobody, so the call gives up at 5110, and only then is the section free.
    Worker holder([&] {
        EnterCriticalSection(&section);
        Sleep(10); // by now the first thread waits for the section
        EXPECT_FALSE(call(
            self, [&] { called = true; }, after(100)));
        EXPECT_FALSE(called);
        LeaveCriticalSection(&section);
    });
    Sleep(5);
    EXPECT_FALSE(TryEnterCriticalSection(&section));
    EnterCriticalSection(&section);
    EXPECT_FALSE(called);
    EXPECT_EQ(GetTickCount(), 5110u);
    LeaveCriticalSection(&section);
    // The call that timed out is still in the queue and runs now.
    serveCalls();
    EXPECT_TRUE(called);
}

TEST(Threads, StartedElsewhereTheyAreKnownWhileTheyLive) {
    // Makes this thread known first, so that it is already in the count.
    currentThread();
    const size_t before = allThreads().size();
    std::thread([&] {
        // Asking for its id is enough to make a thread known that was not started by CreateThread.
        EXPECT_NE(GetCurrentThreadId(), 0u);
        EXPECT_EQ(allThreads().size(), before + 1);
    }).join();
    EXPECT_EQ(allThreads().size(), before);
}
