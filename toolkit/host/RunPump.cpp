/*
 * Runs a callback from the message queue by way of an invisible window of its own. A request
 * becomes a posted message or, once the callback has used up its share of time, a timer; both end
 * in the window procedure, which clears the request, calls back and adds up the time spent.
 * Requests from other threads are posted first, so that the pump's fields are touched on its own
 * thread.
 */
#include "toolkit/host/RunPump.h"

#include "platform/core/Thread.h"
#include "platform/user/Message.h"
#include "platform/user/Timer.h"
#include "platform/user/Window.h"

#include <utility>

namespace {

constexpr WCHAR className[] = u"WorkflowRun";
constexpr UINT callMessage = WM_APP, requestMessage = WM_APP + 1;
constexpr UINT_PTR pauseTimer = 1;
constexpr DWORD longestSpurt = 40; // milliseconds
constexpr UINT moment = 100;

} // namespace

RunPump::RunPump(std::function<void()> callback) : callback(std::move(callback)) {
    [[maybe_unused]] static const ATOM registered = [] {
        WNDCLASSW description{};
        description.lpfnWndProc = procedure;
        description.lpszClassName = className;
        return RegisterClassW(&description);
    }();
    window = CreateWindowExW(0, className, u"", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
    SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
}

RunPump::~RunPump() { DestroyWindow(window); }

// Posted messages go before input and painting, so a steady stream of them would freeze the program. A timer
// comes only when both have had their turn.
void RunPump::request() {
    if (std::exchange(requested, true))
        return;
    // With calls of 15 ms each, three add up to 45, so the next request goes by the timer, which
    // sets the sum back to 0.
    if (busyTime < longestSpurt)
        PostMessageW(window, callMessage, 0, 0);
    else
        SetTimer(window, pauseTimer, 0, nullptr);
}

void RunPump::requestLater() {
    // Until the timer comes, `request` finds this set and adds no earlier call.
    requested = true;
    SetTimer(window, pauseTimer, moment, nullptr);
}

std::function<void()> RunPump::requestFromAnyThread() const {
    return [target = window] { PostMessageW(target, requestMessage, 0, 0); };
}

LRESULT RunPump::procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // Messages during the window's creation end here, before the pointer to the pump is stored.
    if (message != callMessage && message != requestMessage && message != WM_TIMER)
        return DefWindowProcW(window, message, wParam, lParam);
    RunPump& pump = *reinterpret_cast<RunPump*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    if (message == requestMessage) {
        pump.request();
        return 0;
    }
    if (message == WM_TIMER) {
        KillTimer(window, pauseTimer);
        pump.busyTime = 0;
    }
    // Cleared before the call, so that the callback can ask for the next one.
    pump.requested = false;
    // A copy, since the callback may destroy the pump and its member with it.
    const auto callback = pump.callback;
    const DWORD start = GetTickCount();
    const LONG messageTime = GetMessageTime();
    callback();
    // After a dialog in the callback, input and painting have had their turn.
    if (IsWindow(window) && GetMessageTime() == messageTime)
        pump.busyTime += GetTickCount() - start;
    return 0;
}
