// Threads, waiting and calls between threads. A thread blocks in one place only, `platform::wait`, which
// serves the calls that other threads send it; so two threads that wait for each other never deadlock.
#pragma once

#include "platform/core/Types.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace platform {

using Moment = uint64_t; // milliseconds on the clock of the seat
inline constexpr Moment never = UINT64_MAX;

struct Queue; // messages, timers, focus and the like: platform/user/Queue.h

struct Thread : std::enable_shared_from_this<Thread> {
    uint32_t id = 0;
    std::deque<std::function<void()>> calls; // sent by other threads, not yet run
    bool ended = false;
    bool resting = false;         // blocked in `wait`, having found nothing to do...
    uint64_t seen = 0;            // ...when this was the number of the latest change
    Moment until = never;         // when its wait times out
    std::shared_ptr<Queue> queue; // made when the thread first uses a window or message
};

// The lock on shared state. All state that one thread changes and another may wait for is accessed only while
// a Change is held. Releasing it wakes the waiting threads. Changes nest; never call out (window procedures,
// sinks) while holding one.
class Change {
public:
    Change();
    ~Change();
    Change(const Change&) = delete;
    Change& operator=(const Change&) = delete;
};

enum class Serve { Calls, Nothing };

Thread& currentThread();
std::shared_ptr<Thread> findThread(uint32_t id);
// Every thread that has called currentThread, in the order of their first call.
std::vector<std::shared_ptr<Thread>> allThreads();

// The deadline for a wait of this duration; INFINITE gives `never`.
Moment after(DWORD milliseconds);

// Waits until `ready` returns true or the deadline passes, and returns the last result of `ready`. `ready` is
// called under a Change and must be short. Serve::Nothing is for callers that must not be re-entered:
// sleeping, locks.
bool wait(const std::function<bool()>& ready, Moment until = never, Serve serve = Serve::Calls);
// Runs what other threads have sent to this one, without waiting.
void serveCalls();
// Runs `function` on that thread and waits for it; on the calling thread it simply runs. Returns false when
// the deadline passed first or the thread has ended. After a time-out the function still runs, once, so it
// must own what it uses. Its exceptions reach the caller, if that is still waiting.
bool call(Thread& thread, std::function<void()> function, Moment until = never, Serve serve = Serve::Calls);

// The source of time and input: the clock, and what happens when every thread is idle. A window on a real
// display is one seat, the robot another.
class Seat {
public:
    virtual ~Seat() = default;
    virtual Moment now() = 0;
    // Called with the Change lock held, by a thread that has nothing to do before `until`. Returns when
    // something may have changed; it may release the lock meanwhile.
    virtual void rest(std::unique_lock<std::recursive_mutex>& lock, Moment until) = 0;
    // Called after each Change, to wake the blocked threads.
    virtual void wake() = 0;
    // Called when a thread polled its message queue, found nothing and did not wait.
    virtual void missed() {}
    // Called when a message loop is idle and about to wait. Returns true if it did something, so that the
    // loop looks again. No lock is held, so it may run loops of its own.
    virtual bool idling() { return false; }
};

// The seat in use; without any other, a real clock and no input.
Seat& seat();
bool hasInput(); // false while there is only the default seat: nobody will ever answer a question
// Null restores the default. Returns the previous seat.
Seat* setSeat(Seat* seat);

// For seats that advance their clock themselves: whether every thread is blocked and has checked its
// condition since the latest change, and the earliest deadline of any of them. Both are called under the
// lock, from `rest`. The clock is advanced under a Change, so every thread checks again before it advances
// further.
bool everyThreadRests();
Moment earliestWait();

} // namespace platform

// ---- the public side ----

using LPTHREAD_START_ROUTINE = DWORD (*)(LPVOID);

inline constexpr DWORD WAIT_OBJECT_0 = 0;
inline constexpr DWORD WAIT_ABANDONED_0 = 0x80;
inline constexpr DWORD WAIT_TIMEOUT = 258;
inline constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;
inline constexpr DWORD STILL_ACTIVE = 259;

HANDLE CreateThread(void* security, size_t stack, LPTHREAD_START_ROUTINE start, void* argument, DWORD flags,
                    DWORD* id);
BOOL GetExitCodeThread(HANDLE thread, DWORD* code);
DWORD GetCurrentThreadId();
DWORD GetCurrentProcessId();
HANDLE CreateEventW(void* security, BOOL manualReset, BOOL set, LPCWSTR name);
BOOL SetEvent(HANDLE event);
BOOL ResetEvent(HANDLE event);
// A named mutex is known in this process only.
HANDLE CreateMutexW(void* security, BOOL owned, LPCWSTR name);
BOOL ReleaseMutex(HANDLE mutex);
BOOL CloseHandle(HANDLE handle);
DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds);
DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds);
void Sleep(DWORD milliseconds);
DWORD GetTickCount();

// Recursive. Entering it never serves calls of other threads.
struct CRITICAL_SECTION {
    uint32_t owner = 0;
    uint32_t depth = 0;
    uint32_t waiting = 0;
};
void InitializeCriticalSection(CRITICAL_SECTION* section);
void DeleteCriticalSection(CRITICAL_SECTION* section);
void EnterCriticalSection(CRITICAL_SECTION* section);
BOOL TryEnterCriticalSection(CRITICAL_SECTION* section);
void LeaveCriticalSection(CRITICAL_SECTION* section);

LONG InterlockedIncrement(volatile LONG* value);
LONG InterlockedDecrement(volatile LONG* value);
