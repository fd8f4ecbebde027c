#include "frame/control/EventBridge.h"

#include <mutex>
#include <set>

namespace EventBridge {
namespace {

// Handler names in use. A release names no handler, so the framework can't tell two owners of one name apart.
struct NamesInUse {
    std::mutex lock;
    std::set<std::pair<HM::IHollowmere*, CStringA>> names;
};
NamesInUse& namesInUse() {
    static NamesInUse instance;
    return instance;
}

CStringA TakeName(HM::IHollowmere* root, const char* name) {
    std::lock_guard guard(namesInUse().lock);
    CStringA free = name;
    for (int number = 2; !namesInUse().names.insert({root, free}).second; ++number)
        free.Format("%s_%d", name, number);
    return free;
}
void GiveNameBack(HM::IHollowmere* root, const CStringA& name) {
    std::lock_guard guard(namesInUse().lock);
    namesInUse().names.erase({root, name});
}

// The events that are being delivered to a window. Any other value in a message is not an event.
std::mutex g_deliveryLock;
std::multiset<WPARAM> g_sentEvents; // whose senders are waiting
std::multiset<WPARAM> g_heldEvents;

void Hold(HM::_IEvent* event) {
    event->Hold();
    const std::lock_guard lock(g_deliveryLock);
    g_heldEvents.insert(reinterpret_cast<WPARAM>(event));
}

HRESULT GetEventManager(HM::IHollowmere* root, HM::IP<HM::IEventManager>& manager) {
    const HRESULT result = root->GetEventManager(manager.Reset());
    return FAILED(result) ? result : manager.query();
}

} // namespace

void Post(HWND window, UINT message, HM::_IEvent* event) {
    const WPARAM wParam = reinterpret_cast<WPARAM>(event);
    Hold(event);
    if (!PostMessageW(window, message, wParam, 0))
        TakeHeldEvent(wParam);
}

void Send(HWND window, UINT message, UINT timeout, HM::_IEvent* event, const char* text) {
    const WPARAM wParam = reinterpret_cast<WPARAM>(event);
    if (timeout == 0) {
        std::unique_lock lock(g_deliveryLock);
        const auto entry = g_sentEvents.insert(wParam);
        lock.unlock();
        SendMessageW(window, message, wParam, reinterpret_cast<LPARAM>(text));
        lock.lock();
        g_sentEvents.erase(entry);
        return;
    }
    // The window may handle the message after the time-out, when the text no longer exists.
    Hold(event);
    if (!SendMessageTimeoutW(window, message, wParam, 0, SMTO_BLOCK, timeout, nullptr) && !IsWindow(window))
        TakeHeldEvent(wParam);
}

HM::IP<HM::_IEvent> TakeHeldEvent(WPARAM wParam) {
    if (const std::lock_guard lock(g_deliveryLock); g_heldEvents.extract(wParam).empty())
        return {};
    HM::IP<HM::_IEvent> event = SentEvent(wParam);
    event->ReleaseHold();
    return event;
}

CFrameworkEvent EventBeingSent(WPARAM event) {
    const std::lock_guard lock(g_deliveryLock);
    return g_sentEvents.contains(event) ? SentEvent(event) : CFrameworkEvent();
}

CStringA NameFor(const char* format, const void* owner) {
    CStringA name;
    name.Format(format, reinterpret_cast<LONG_PTR>(owner));
    return name;
}

void DropPostedEvents(HWND window, UINT firstMessage, UINT lastMessage) {
    MSG message;
    while (PeekMessageW(&message, window, firstMessage, lastMessage, PM_REMOVE)) {
        if (message.message == WM_QUIT) { // WM_QUIT passes every filter, but only when no other message does
            PostQuitMessage(int(message.wParam));
            return;
        }
        TakeHeldEvent(message.wParam);
    }
}

CStringA Register(HM::IHollowmere* root, HM::_IEventHandler* handler, const char* name, const char* scope,
                  LogChannel traceChannel, HRESULT* reason) {
    HM::IP<HM::IEventManager> manager;
    TRACE_MESSAGE(Detail, scope, ": REGISTER_EVENT_HANDLER");
    HRESULT result = GetEventManager(root, manager);
    const CStringA taken = TakeName(root, name);
    if (SUCCEEDED(result))
        result = manager->RegisterEventHandler(HM::IP<HM::_IEventHandler>(handler), taken);
    if (reason)
        *reason = result;
    if (SUCCEEDED(result))
        return taken;
    GiveNameBack(root, taken);
    TRACE_MESSAGE(Error, scope, ": REGISTER_EVENT_HANDLER failed! HRESULT = ", result);
    return {};
}

HRESULT Release(HM::IHollowmere* root, const CStringA& name, const char* scope, LogChannel traceChannel) {
    if (name.IsEmpty())
        return S_OK;
    HM::IP<HM::IEventManager> manager;
    TRACE_MESSAGE(Detail, scope, ": RELEASE_EVENT_HANDLER");
    HRESULT result = GetEventManager(root, manager);
    if (SUCCEEDED(result))
        result = manager->ReleaseEventHandler(name);
    if (FAILED(result))
        TRACE_MESSAGE(Error, scope, ": RELEASE_EVENT_HANDLER failed! HRESULT = ", result);
    GiveNameBack(root, name);
    return result;
}

} // namespace EventBridge
