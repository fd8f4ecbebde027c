// Threads, waiting and calls between threads. A thread stands still in one place only, `platform::wait`,
// which serves the calls that other threads send it; so two threads that wait for each other never block.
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
    bool resting = false;         // stands in `wait`, having found nothing to do...
    uint64_t seen = 0;            // ...when this was the number of the latest change
    Moment until = never;         // when its wait ends by itself
    std::shared_ptr<Queue> queue; // made when the thread first uses a window or message
};

// All state that one thread changes and another may wait for is touched only while a Change is held. Its end
// wakes whoever waits. Changes nest; never call out (window procedures, sinks) while holding one.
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
// Every thread that has asked for itself, in order of their coming.
std::vector<std::shared_ptr<Thread>> allThreads();

// The moment a wait of so long ends; INFINITE gives `never`.
Moment after(DWORD milliseconds);

// Waits until `ready` answers true or the moment comes; answers what `ready` said last. `ready` is asked
// under a Change and must be short. Serve::Nothing is for those who must not be re-entered: sleeping, locks.
bool wait(const std::function<bool()>& ready, Moment until = never, Serve serve = Serve::Calls);
// Runs what other threads have sent to this one, without waiting.
void serveCalls();
// Runs `function` on that thread and waits for its end; on the own thread it simply runs. False when the
// moment came first or the thread has ended. After a time-out the function still runs, once: it must own what
// it touches. What it throws reaches the caller, if that still waits.
bool call(Thread& thread, std::function<void()> function, Moment until = never, Serve serve = Serve::Calls);

// Where a person sits: the clock, and what happens when every thread has done all it can. A window on a real
// display is one seat, the robot another.
class Seat {
public:
    virtual ~Seat() = default;
    virtual Moment now() = 0;
    // Called with the lock of all Changes, by a thread that has nothing to do before `until`. Returns when
    // something may have changed; it may release the lock meanwhile.
    virtual void rest(std::unique_lock<std::recursive_mutex>& lock, Moment until) = 0;
    // After each Change: wake the resting threads.
    virtual void wake() = 0;
    // A look into the message queue found nothing and the caller did not wait.
    virtual void missed() {}
    // A message loop has nothing to do now and is about to wait. True: something was done, look again. Called
    // without any lock, so it may run whole loops of its own.
    virtual bool idling() { return false; }
};

// The seat in use; without any other, a real clock and no input.
Seat& seat();
// Null brings the default back. Answers the former one.
Seat* setSeat(Seat* seat);

// For seats that move their clock themselves: whether every thread rests and has looked again since the
// latest change, and the earliest moment any of them waits for. Both are called under the lock, from `rest`.
// The clock is moved under a Change, so everyone looks again before it moves on.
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

// Recursive. Taking it never serves calls of other threads.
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
LONG InterlockedExchange(volatile LONG* value, LONG replacement);
void* InterlockedExchangePointer(void* volatile* value, void* replacement);
LONG InterlockedCompareExchange(volatile LONG* value, LONG replacement, LONG expected);
