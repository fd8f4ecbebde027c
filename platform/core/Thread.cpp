/*
 * Runs threads, calls between them, events and mutexes over one process-wide recursive lock and a
 * counter of changes. Code that alters shared state holds a Change; when the outermost one ends,
 * the counter goes up and the seat wakes the threads resting in `wait`, which test their
 * conditions again. The handle functions turn a wait for objects into such a condition. A thread
 * gets its record on its first currentThread, or from CreateThread before it starts, and Ender
 * retires it when the thread exits. Time comes from the seat in use, so deadlines and GetTickCount
 * follow its clock.
 */
#include "platform/core/Thread.h"

#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/core/Text.h"

#include <atomic>
#include <chrono>
#include <exception>
#include <map>
#include <thread>

#include <unistd.h>

namespace platform {

namespace {

// A real clock, and nobody at the keyboard.
class RealSeat : public Seat {
public:
    Moment now() override {
        return Moment(
            std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now().time_since_epoch()).count());
    }
    void rest(std::unique_lock<std::recursive_mutex>& lock, Moment until) override {
        // `never` doesn't fit the signed count of std::chrono::milliseconds: it would become -1, a
        // deadline long past.
        if (until == never)
            changed.wait(lock);
        else
            changed.wait_until(lock, Clock::time_point(std::chrono::milliseconds(until)));
    }
    void wake() override { changed.notify_all(); }

private:
    using Clock = std::chrono::steady_clock;
    std::condition_variable_any changed;
};

struct Threads {
    std::recursive_mutex lock;
    int depth = 0;        // of Changes held by the thread that has the lock
    uint64_t changes = 1; // counted when the outermost Change ends
    std::vector<std::shared_ptr<Thread>> all;
    std::vector<std::shared_ptr<Thread>>
        late; // threads that called currentThread after their record had ended
    uint32_t lastId = 0;
    RealSeat realSeat;
    std::atomic<Seat*> seat = &realSeat;
};

Threads& threads() {
    static Threads& only = lasting<Threads>();
    return only;
}

// Neither variable has a destructor, so both can still be read after Ender has run, while the
// thread is exiting.
thread_local Thread* current = nullptr;
thread_local bool over = false;

std::shared_ptr<Thread> enrol() {
    auto thread = std::make_shared<Thread>();
    std::lock_guard guard(threads().lock);
    // Ids start at 1, because an owner of 0 marks a critical section as free.
    thread->id = ++threads().lastId;
    threads().all.push_back(thread);
    return thread;
}

// Ends a thread's record when the thread exits, after all its other thread-local objects. The first thread
// keeps its record, which static objects may still use.
struct Ender {
    std::shared_ptr<Thread> thread;
    std::function<void()> last; // called under the Change that ends it

    ~Ender() {
        if (!thread)
            return;
        current = nullptr;
        over = true;
        // Locals are destroyed in reverse order, so `change` releases the lock before the captures
        // of unrun calls are destroyed. Their destructors may run foreign code, which must not
        // happen under the lock.
        std::deque<std::function<void()>> dropped; // outlive the Change
        std::function<void()> done = std::move(last);
        const Change change;
        // Set under the same Change that empties `calls`: a sender in `call` either sees the flag
        // or has its call dropped here, and its wait ends because of the flag.
        thread->ended = true;
        dropped.swap(thread->calls);
        std::erase(threads().all, thread);
        if (done)
            done();
    }
};
thread_local Ender ender;

void become(const std::shared_ptr<Thread>& thread) {
    current = thread.get();
    // On Linux the two ids are equal only in the first thread of the process. Its Ender stays
    // empty and does nothing.
    if (!over && gettid() != getpid())
        ender.thread = thread;
}

} // namespace

Change::Change() {
    threads().lock.lock();
    ++threads().depth;
}

Change::~Change() {
    Threads& state = threads();
    // With two nested Changes the depth goes 1, 2, 1, 0, and only the last step counts and wakes.
    // Woken threads still need the lock, so they go on only after the unlock below.
    if (--state.depth == 0) {
        ++state.changes;
        state.seat.load()->wake();
    }
    state.lock.unlock();
}

Thread& currentThread() {
    if (current)
        return *current;
    if (over) {
        // This record stays out of `all`: findThread doesn't return it and everyThreadRests
        // doesn't wait for it. As it is marked as ended, `call` from another thread returns false
        // at once.
        auto thread = std::make_shared<Thread>();
        thread->ended = true;
        std::lock_guard guard(threads().lock);
        threads().late.push_back(thread);
        return *(current = thread.get());
    }
    become(enrol());
    return *current;
}

// Null for an unknown id and for a thread that has ended. The result keeps the record alive but
// not the thread, so `ended` must still be checked under the lock.
std::shared_ptr<Thread> findThread(uint32_t id) {
    std::lock_guard guard(threads().lock);
    for (const auto& thread : threads().all)
        if (thread->id == id)
            return thread;
    return nullptr;
}

std::vector<std::shared_ptr<Thread>> allThreads() {
    std::lock_guard guard(threads().lock);
    return threads().all;
}

// The sum has 64 bits and can't wrap as a DWORD would: at 5000, a wait of 250 ends at 5250.
Moment after(DWORD milliseconds) { return milliseconds == INFINITE ? never : seat().now() + milliseconds; }

// Runs the first call that others have sent, without the lock.
static void serveNext(Thread& self, std::unique_lock<std::recursive_mutex>& lock) {
    // Taken off the queue before it runs, since the call may itself wait and serve the calls
    // behind it; left in place it would run twice.
    const auto next = std::move(self.calls.front());
    self.calls.pop_front();
    lock.unlock();
    next();
    lock.lock();
}

// Call it without holding a Change: `rest` gives up one level of the recursive lock, and a second
// level would keep all other threads out. `ready` is tested at least once, even when the deadline
// has passed, so a duration of 0 polls.
bool wait(const std::function<bool()>& ready, Moment until, Serve serve) {
    Thread& self = currentThread();
    Threads& state = threads();
    std::unique_lock lock(state.lock);
    for (;;) {
        if (serve == Serve::Calls && !self.calls.empty()) {
            serveNext(self, lock);
            continue;
        }
        // Noted before the test, and the lock is kept from here until the seat rests, so no change
        // can slip in between unnoticed.
        self.seen = state.changes;
        ++state.depth; // changes that `ready` makes for this thread need not wake the others
        const bool done = ready();
        --state.depth;
        // Loaded again in each round, as setSeat may have replaced it while this thread rested.
        Seat& seat = *state.seat.load();
        if (done || seat.now() >= until)
            return done;
        // Both fields are set under the lock before resting, because everyThreadRests and
        // earliestWait read them for every thread, this one included.
        self.until = until;
        self.resting = true;
        seat.rest(lock, until);
        self.resting = false;
    }
}

void serveCalls() {
    Thread& self = currentThread();
    std::unique_lock lock(threads().lock);
    // Also runs calls that arrive while earlier ones are running.
    while (!self.calls.empty())
        serveNext(self, lock);
}

bool call(Thread& thread, std::function<void()> function, Moment until, Serve serve) {
    if (&thread == &currentThread()) {
        function();
        return true;
    }
    struct Sent {
        std::function<void()> function;
        std::exception_ptr failure;
        bool done = false;
    };
    // Shared by both threads: after a time-out the caller returns, while the other thread may
    // still run the function and write its outcome.
    const auto sent = std::make_shared<Sent>();
    sent->function = std::move(function);
    const auto target = thread.shared_from_this();
    {
        // The check and the push share one Change, so the target can't end between them and leave
        // the call in a queue that nobody serves.
        Change change;
        if (target->ended)
            return false;
        target->calls.push_back([sent] {
            try {
                sent->function();
            } catch (...) {
                sent->failure = std::current_exception();
            }
            // Done before `done` is set, so a caller that sees the call finished can rely on the
            // captures being gone.
            sent->function = nullptr; // its captures are destroyed here, on the thread that ran it
            Change change;
            sent->done = true;
        });
    }
    // With Serve::Calls this thread runs what others send it meanwhile. If A calls B while B calls
    // A, each runs the other's function and both return.
    wait([&] { return sent->done || target->ended; }, until, serve);
    std::lock_guard guard(threads().lock);
    // Read again under the lock: a call that finished just after the deadline still counts as
    // done, so true is possible after a time-out.
    if (sent->done && sent->failure)
        std::rethrow_exception(sent->failure);
    return sent->done;
}

Seat& seat() { return *threads().seat.load(); }
bool hasInput() { return &seat() != &threads().realSeat; }

Seat* setSeat(Seat* seat) {
    currentThread(); // registers the thread, or the clock could advance without waiting for it
    Threads& state = threads();
    std::lock_guard guard(state.lock);
    Seat* former = state.seat.load();
    state.seat = seat ? seat : &state.realSeat;
    // Makes every `seen` out of date, so the new seat can't find all threads at rest until each
    // has tested its condition again.
    ++state.changes;
    former->wake(); // threads that wait in the old seat move to the new one
    // Null stands for the default seat, so the result can be passed back to setSeat to restore the
    // former state.
    return former == &state.realSeat ? nullptr : former;
}

bool everyThreadRests() {
    const Threads& state = threads();
    // A thread with `seen` 7 while `changes` is 8 may still find work in change 8, so it doesn't
    // count as resting.
    for (const auto& thread : state.all)
        if (!thread->resting || thread->seen != state.changes)
            return false;
    return true;
}

Moment earliestWait() {
    Moment earliest = never;
    // Threads that aren't resting are skipped, as their `until` is left over from an earlier wait.
    // The result is `never` if no resting thread has a deadline.
    for (const auto& thread : threads().all)
        if (thread->resting && thread->until < earliest)
            earliest = thread->until;
    return earliest;
}

// ---- what can be waited for ----

namespace {

// Both operations are called under a Change.
struct Waitable {
    virtual ~Waitable() = default;
    // Changes nothing, so a wait for several objects can test them all before it takes any.
    virtual bool ready(const Thread& by) const = 0;
    virtual bool take(Thread& by) { return true; } // false: its previous owner ended without releasing it
};

struct Event : Waitable {
    bool manualReset = false;
    bool set = false;

    bool ready(const Thread&) const override { return set; }
    bool take(Thread&) override {
        // An event without manual reset is cleared by the first thread that takes it, so one
        // SetEvent lets one waiter through; a manual one stays set for all.
        set = set && manualReset;
        return true;
    }
};

struct Mutex : Waitable {
    std::weak_ptr<Thread> owner;
    int depth = 0;

    bool ready(const Thread& by) const override {
        // A held mutex is also free to take when its owner's record is gone or marked as ended, so
        // waiters don't hang on a thread that exited with it.
        const auto now = owner.lock();
        return depth == 0 || !now || now->ended || now.get() == &by;
    }
    bool take(Thread& by) override {
        const auto former = owner.lock();
        const bool again = depth > 0 && former.get() == &by;
        const bool abandoned = depth > 0 && !again;
        owner = by.weak_from_this();
        // An owner that takes it again goes from 1 to 2 and must release twice. One left at 3 by
        // an ended thread starts over at 1, and only this first taker is told, by false.
        depth = again ? depth + 1 : 1;
        return !abandoned;
    }
};

// Keeps the inherited `take`, which consumes nothing: once the thread has ended, every wait for it
// succeeds.
struct StartedThread : Waitable {
    bool ended = false;
    DWORD code = STILL_ACTIVE;

    bool ready(const Thread&) const override { return ended; }
};

struct Waitables {
    HandleTable<Waitable> table{kernelHandles};
    // Weak, so a name alone doesn't keep its object alive. An expired entry is filled again by
    // addNamed.
    std::map<std::u16string, std::weak_ptr<Waitable>> names; // under a Change
};
Waitables& waitables() {
    static Waitables& only = lasting<Waitables>();
    return only;
}

// A handle to another kind of object fails like an unknown one: SetEvent on a mutex gives
// ERROR_INVALID_HANDLE.
template <class T>
std::shared_ptr<T> findWaitable(HANDLE handle) {
    auto object = std::dynamic_pointer_cast<T>(waitables().table.find(handle));
    if (!object)
        SetLastError(ERROR_INVALID_HANDLE);
    return object;
}

HANDLE addWaitable(std::shared_ptr<Waitable> object) {
    return handleFrom<HANDLE>(waitables().table.add(std::move(object)));
}

// A name that is known already gives another handle to the same object.
template <class T>
HANDLE addNamed(std::shared_ptr<T> object, LPCWSTR name) {
    SetLastError(ERROR_SUCCESS);
    if (!name || !*name)
        return addWaitable(std::move(object));
    // Held over lookup and entry, or two threads could each create an object under the same name.
    Change change;
    auto& known = waitables().names[name];
    if (const auto former = known.lock()) {
        const auto same = std::dynamic_pointer_cast<T>(former);
        SetLastError(same ? ERROR_ALREADY_EXISTS : ERROR_INVALID_HANDLE);
        // The new object is dropped along with its initial state: an existing event keeps its own
        // `set` and `manualReset`.
        return same ? addWaitable(same) : nullptr;
    }
    known = object;
    return addWaitable(std::move(object));
}

} // namespace
} // namespace platform

using namespace platform;

HANDLE CreateThread(void*, size_t, LPTHREAD_START_ROUTINE start, void* argument, DWORD, DWORD* id) {
    const auto started = std::make_shared<StartedThread>();
    const auto thread = enrol(); // at once, or the clock could advance before the thread runs
    if (id)
        *id = thread->id;
    try {
        std::thread([started, thread, start, argument] {
            become(thread);
            const DWORD code = start(argument);
            // Left to Ender, so waiters see the end only after the thread's other thread-local
            // objects are destroyed, in the same Change that retires its record.
            ender.last = [started, code] {
                started->code = code;
                started->ended = true;
            };
        }).detach();
    } catch (const std::system_error&) {
        // Without this the record of a thread that never ran would stay in `all`, and
        // everyThreadRests could never return true again.
        const Change change;
        thread->ended = true;
        std::erase(threads().all, thread);
        return nullptr;
    }
    return addWaitable(started);
}

BOOL GetExitCodeThread(HANDLE thread, DWORD* code) {
    const auto started = findWaitable<StartedThread>(thread);
    if (!started || !code)
        return FALSE;
    Change change;
    *code = started->code;
    return TRUE;
}

DWORD GetCurrentThreadId() { return currentThread().id; }
DWORD GetCurrentProcessId() { return DWORD(getpid()); }

HANDLE CreateEventW(void*, BOOL manualReset, BOOL set, LPCWSTR name) {
    const auto event = std::make_shared<Event>();
    event->manualReset = manualReset;
    event->set = set;
    return addNamed(event, name);
}

static BOOL changeEvent(HANDLE handle, bool set) {
    const auto event = findWaitable<Event>(handle);
    if (!event)
        return FALSE;
    Change change;
    event->set = set;
    return TRUE;
}
BOOL SetEvent(HANDLE event) { return changeEvent(event, true); }
BOOL ResetEvent(HANDLE event) { return changeEvent(event, false); }

HANDLE CreateMutexW(void*, BOOL owned, LPCWSTR name) {
    const auto mutex = std::make_shared<Mutex>();
    // Needs no Change, since no other thread can reach the object yet. If the name already exists,
    // this object is dropped and the caller owns nothing.
    if (owned)
        mutex->take(currentThread());
    return addNamed(mutex, name);
}

BOOL ReleaseMutex(HANDLE handle) {
    const auto mutex = findWaitable<Mutex>(handle);
    if (!mutex)
        return FALSE;
    Change change;
    if (mutex->depth == 0 || mutex->owner.lock().get() != &currentThread()) {
        SetLastError(ERROR_NOT_OWNER);
        return FALSE;
    }
    // At 0 the owner stays recorded; `ready` and `take` go by the depth.
    --mutex->depth;
    return TRUE;
}

BOOL CloseHandle(HANDLE handle) {
    if (waitables().table.remove(handle))
        return TRUE;
    SetLastError(ERROR_INVALID_HANDLE);
    return FALSE;
}

DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds) {
    return WaitForMultipleObjects(1, &handle, FALSE, milliseconds);
}

DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds) {
    // Holds the objects for the whole wait, even if another thread closes their handles.
    std::vector<std::shared_ptr<Waitable>> objects;
    for (DWORD i = 0; i < count; ++i) {
        objects.push_back(findWaitable<Waitable>(handles[i]));
        if (!objects.back())
            return WAIT_FAILED;
    }
    Thread& self = currentThread();
    DWORD result = WAIT_TIMEOUT;
    wait(
        [&] {
            // Stops at the first object that decides the matter: one not ready when all are
            // wanted, otherwise one that is ready. If only the second of three is ready, a wait
            // for any stops at 1 and returns WAIT_OBJECT_0 + 1.
            DWORD ready = 0;
            while (ready < count && objects[ready]->ready(self) == bool(all))
                ++ready;
            if (all ? ready < count : ready == count)
                return false;
            bool sound = true;
            const DWORD first = all ? 0 : ready;
            // `take` stands left of `&&` so that every object is taken even after an abandoned
            // one. A wait for any that gets an abandoned mutex at index 2 returns 0x82.
            for (DWORD i = first; i < (all ? count : ready + 1); ++i)
                sound = objects[i]->take(self) && sound;
            result = (sound ? WAIT_OBJECT_0 : WAIT_ABANDONED_0) + first;
            return true;
        },
        after(milliseconds));
    return result;
}

void Sleep(DWORD milliseconds) {
    wait([] { return false; }, after(milliseconds), Serve::Nothing);
}

// Cut to 32 bits, so it wraps after about 49.7 days; unsigned differences stay right across one
// wrap.
DWORD GetTickCount() { return DWORD(seat().now()); }

void InitializeCriticalSection(CRITICAL_SECTION* section) { *section = {}; }
void DeleteCriticalSection(CRITICAL_SECTION* section) { *section = {}; }

BOOL TryEnterCriticalSection(CRITICAL_SECTION* section) {
    const uint32_t self = currentThread().id;
    const std::atomic_ref owner(section->owner);
    uint32_t nobody = 0;
    // The relaxed load suffices, as only this thread stores its own id there. `depth` needs no
    // atomic access because only the owner changes it.
    if (owner.load(std::memory_order_relaxed) != self && !owner.compare_exchange_strong(nobody, self))
        return FALSE;
    ++section->depth;
    return TRUE;
}

void EnterCriticalSection(CRITICAL_SECTION* section) {
    if (TryEnterCriticalSection(section))
        return;
    // Counted before checking again, so that either the release is seen here or the releasing thread sees
    // this one waiting.
    const std::atomic_ref waiting(section->waiting);
    ++waiting;
    wait([&] { return TryEnterCriticalSection(section) != FALSE; }, never, Serve::Nothing);
    --waiting;
}

void LeaveCriticalSection(CRITICAL_SECTION* section) {
    // The depth reaches 0 before the owner is cleared, since from then on another thread may enter
    // and count it itself.
    if (section->depth == 0 || --section->depth > 0)
        return;
    std::atomic_ref(section->owner).store(0);
    if (std::atomic_ref(section->waiting).load() > 0) {
        // Its end alone does the work: it counts a change and wakes the waiters, which try again.
        // Without waiters the global lock isn't touched.
        const Change wakesThem;
    }
}

LONG InterlockedIncrement(volatile LONG* value) { return __atomic_add_fetch(value, 1, __ATOMIC_SEQ_CST); }
LONG InterlockedDecrement(volatile LONG* value) { return __atomic_sub_fetch(value, 1, __ATOMIC_SEQ_CST); }
