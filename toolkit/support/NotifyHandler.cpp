#include "toolkit/support/NotifyHandler.h"

#include "platform/core/Lasting.h"

#include <algorithm>
#include <utility>

CNotifyHandler& CNotifyHandler::GetInstance() {
    static CNotifyHandler& instance = platform::lasting<CNotifyHandler>();
    return instance;
}

void CNotifyHandler::Add(Handler handler, void* context) {
    std::lock_guard guard(lock);
    listeners.push_back({handler, context});
}

void CNotifyHandler::Remove(Handler handler) {
    std::lock_guard guard(lock);
    std::erase_if(listeners, [&](const Listener& listener) { return listener.handler == handler; });
}

int CNotifyHandler::Notify(int type, int code, HWND window, UINT command, DWORD_PTR data) {
    std::unique_lock guard(lock);
    last = HelpRequest{type, code, window, command, data};
    int called = 0;
    for (const Listener& listener : std::vector(listeners)) {
        if (std::ranges::find(listeners, listener) == listeners.end())
            continue;
        guard.unlock();
        listener.handler(type, listener.context, code, window, command, data);
        guard.lock();
        ++called;
    }
    return called;
}

std::optional<HelpRequest> CNotifyHandler::takeLast() {
    std::lock_guard guard(lock);
    return std::exchange(last, {});
}
