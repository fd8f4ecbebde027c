/*
 * Carries messages to window procedures by three routes. A send runs the procedure at once on the
 * window's own thread, or hands the work to that thread and waits. A post appends to the receiving
 * thread's queue, from which GetMessageW and PeekMessageW take entries that DispatchMessageW then
 * passes on. Sends and window dispatches meet in deliver, which must run on the window's thread.
 */
#include "platform/user/Message.h"

#include "platform/core/Lasting.h"
#include "platform/core/Text.h"
#include "platform/user/Input.h"
#include "platform/user/QueueTaking.h"
#include "platform/user/Timer.h"
#include "platform/user/Window.h"
#include "platform/user/WindowRecord.h"

#include <mutex>

namespace platform {

namespace {

// The message stays readable while it is handled.
class Handling {
public:
    // The entries form a stack: a procedure that sends another message adds a second entry, and
    // the destructor uncovers the outer one again, even when an exception leaves the procedure.
    // Time and point are copied, so retrieving further messages meanwhile doesn't change them.
    Handling(const Window& window, UINT message, WPARAM wParam, LPARAM lParam) : queue(currentQueue()) {
        queue.handling.push_back({window.handle, message, wParam, lParam, queue.lastTime, queue.lastPoint});
    }
    ~Handling() { queue.handling.pop_back(); }
    Handling(const Handling&) = delete;
    Handling& operator=(const Handling&) = delete;

private:
    Queue& queue;
};

// A procedure may well return 0, so `given` tells that reply from no reply at all.
struct Answer {
    LRESULT value = 0;
    bool given = false;
};

// Runs deliver on the window's thread. The lambda captures by value, so it shares ownership of
// both window and answer and can still run after this function has returned.
Answer sendAcross(const std::shared_ptr<Window>& window, UINT message, WPARAM wParam, LPARAM lParam,
                  Moment until, Serve serve) {
    const auto answer =
        std::make_shared<Answer>(); // not on this stack: the message may be served after a time-out
    const bool served = call(
        *window->thread,
        [=] {
            // The window can die between the sending and the serving. Then `given` stays false,
            // and SendMessageTimeoutW reports that like a time-out.
            if (window->alive)
                *answer = {deliver(*window, message, wParam, lParam), true};
        },
        until, serve);
    // After a time-out the other thread may still be writing to the shared answer, so an empty one
    // is returned without reading it.
    return served ? *answer : Answer();
}

// Fails only for an ended thread. The message gets the receiving queue's last point, not the
// poster's.
BOOL post(Thread& thread, MSG message) {
    Change change;
    if (thread.ended)
        return FALSE;
    Queue& queue = queueOf(thread);
    message.time = DWORD(seat().now());
    message.pt = queue.lastPoint;
    queue.posted.push_back(message);
    return TRUE;
}

} // namespace

// Calls the procedure on the current thread, so callers check isHome first or come here through
// call. A window that is no longer alive answers 0.
LRESULT deliver(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!window.alive)
        return 0;
    const Handling handling(window, message, wParam, lParam);
    return CallWindowProcW(window.procedure, window.handle, message, wParam, lParam);
}

} // namespace platform

using namespace platform;

LRESULT SendMessageW(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto window = findWindow(handle);
    if (!window) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return 0;
    }
    if (isHome(*window))
        return deliver(*window, message, wParam, lParam);
    // Without a time limit, 0 still comes back if the window dies before its thread gets to the
    // message.
    return sendAcross(window, message, wParam, lParam, never, Serve::Calls).value;
}

LRESULT SendMessageTimeoutW(HWND handle, UINT message, WPARAM wParam, LPARAM lParam, UINT flags,
                            UINT milliseconds, DWORD_PTR* result) {
    const auto window = findWindow(handle);
    if (!window) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return 0;
    }
    // On the window's own thread the time limit has no effect: the procedure runs to its end and
    // its answer counts as given.
    const Answer answer = isHome(*window)
                              ? Answer{deliver(*window, message, wParam, lParam), true}
                              : sendAcross(window, message, wParam, lParam, seat().now() + milliseconds,
                                           flags & SMTO_BLOCK ? Serve::Nothing : Serve::Calls);
    // Written after a failure, too, and then with 0.
    if (result)
        *result = DWORD_PTR(answer.value);
    if (!answer.given)
        SetLastError(ERROR_TIMEOUT);
    // Tells whether there was an answer, not what it was: a procedure that returns 0 still makes
    // this 1.
    return answer.given;
}

BOOL PostMessageW(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    if (!handle)
        return post(currentThread(), {nullptr, message, wParam, lParam});
    const auto window = findWindow(handle);
    // An unknown window, one without a thread and one whose thread has ended all give the same
    // error.
    if (!window || !window->thread || !post(*window->thread, {handle, message, wParam, lParam})) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return FALSE;
    }
    return TRUE;
}

BOOL PostThreadMessageW(DWORD id, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto thread = findThread(id);
    return thread && post(*thread, {nullptr, message, wParam, lParam});
}

// Sets a flag on the calling thread's queue and posts nothing. A second call replaces the code of
// the first.
void PostQuitMessage(int code) {
    Change change;
    currentQueue().quit = true;
    currentQueue().quitCode = code;
}

BOOL GetMessageW(MSG* message, HWND window, UINT first, UINT last) {
    const MessageFilter filter{window, first, last};
    for (;;) {
        // Repeated on each round, so that work handed over by other threads is done before this
        // thread looks for a message or waits again.
        serveCalls();
        if (takeMessage(*message, filter, true))
            break;
        if (!seat().idling())
            waitForMessage(filter);
    }
    callHooks(*message, true);
    return message->message != WM_QUIT;
}

BOOL PeekMessageW(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    const MessageFilter filter{window, first, last};
    // Only this bit counts: PM_REMOVE | PM_NOYIELD is 3, and 3 & 1 removes the message.
    const bool removes = remove & PM_REMOVE;
    serveCalls();
    if (!takeMessage(*message, filter, removes)) {
        // A narrower filter can miss while other messages are queued, so only a poll that takes
        // everything reports a miss.
        if (filter.takesAll())
            seat().missed();
        return FALSE;
    }
    callHooks(*message, removes);
    return TRUE;
}

LRESULT DispatchMessageW(const MSG* message) {
    // The lParam of such a timer message is the address of a callback, which is called in place of
    // the window procedure.
    if (message->message == WM_TIMER && message->lParam) {
        reinterpret_cast<TIMERPROC>(message->lParam)(message->hwnd, WM_TIMER, message->wParam, message->time);
        return 0;
    }
    // A message for a window of another thread, or for none, is dropped with 0.
    const auto window = findWindow(message->hwnd);
    return window && isHome(*window) ? deliver(*window, message->message, message->wParam, message->lParam)
                                     : 0;
}

// A number is 0xC000 plus the name's index, so the third new name gets 0xC002. Names must never be
// removed or reordered, or numbers already given out would change their meaning.
UINT RegisterWindowMessageW(LPCWSTR name) {
    static std::mutex lock;
    static auto& names = lasting<std::vector<std::u16string>>();
    if (!name || !*name)
        return 0;
    std::lock_guard guard(lock);
    for (size_t i = 0; i < names.size(); ++i)
        if (sameText(names[i], name))
            return UINT(0xC000 + i);
    // The last index, 0x3FFF, gives 0xFFFF, the end of the range. Further new names get 0.
    if (names.size() >= 0x4000)
        return 0;
    names.push_back(name);
    return UINT(0xC000 + names.size() - 1);
}

DWORD GetMessagePos() {
    const POINT point = currentQueue().lastPoint;
    // Packs the low 16 bits of each coordinate, x in the lower half: (10, 20) gives 0x0014000A.
    return MAKELONG(uint64_t(point.x), uint64_t(point.y));
}
LONG GetMessageTime() { return LONG(currentQueue().lastTime); }
