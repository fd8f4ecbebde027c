#include "platform/user/Timer.h"

#include "platform/user/Queue.h"
#include "platform/user/WindowRecord.h"

using namespace platform;

namespace {

// Shorter periods would leave no time for anything else.
constexpr UINT shortest = 10;

Timer* find(Queue& queue, HWND window, UINT_PTR id) {
    for (Timer& timer : queue.timers)
        if (timer.window == window && timer.id == id)
            return &timer;
    return nullptr;
}

} // namespace

UINT_PTR SetTimer(HWND handle, UINT_PTR id, UINT milliseconds, TIMERPROC procedure) {
    const auto window = findWindow(handle);
    if (handle && (!window || !window->thread)) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return 0;
    }
    Change change;
    Queue& queue = window ? queueOf(*window->thread) : currentQueue();
    Timer* timer = find(queue, handle, id);
    if (!timer) {
        static UINT_PTR lastChosen = 0x7000;
        queue.timers.push_back({handle, handle ? id : ++lastChosen});
        timer = &queue.timers.back();
    }
    timer->period = std::max(milliseconds, shortest);
    timer->due = seat().now() + timer->period;
    timer->procedure = procedure;
    return timer->id ? timer->id : 1;
}

BOOL KillTimer(HWND handle, UINT_PTR id) {
    const auto window = findWindow(handle);
    if (handle && (!window || !window->thread))
        return FALSE;
    Change change;
    Queue& queue = window ? queueOf(*window->thread) : currentQueue();
    return std::erase_if(queue.timers,
                         [&](const Timer& timer) { return timer.window == handle && timer.id == id; }) > 0;
}
