// Delivers the document framework's events to a window. The owner lists them in a static table; a new event
// is one row and one member function:
//
//     const __event_info_class<CMyView> CMyView::m_eventTable[] = {
//         {HM::ESN_DOCMAN, HM::EN_NEWPAGE, &CMyView::OnNewPage},
//         {HM::ESN_WFPROC, HM::EN_WFPROCEND, &CMyView::OnWFEnd, EventDelivery::Posted},
//         {},
//     };
//
// A CEventSubscription registers the table, and the window procedure offers it every message. Views of a
// document get both from CDocumentView.
#pragma once

#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"
#include "toolkit/framework/Events.h"
#include "toolkit/framework/Root.h"

#include <atomic>
#include <utility>

using CFrameworkEvent = HM::IP<HM::_IEvent>;

enum class EventDelivery {
    Sent,   // on the window's thread, while the thread that fires waits
    Posted, // on the window's thread, later
    Direct, // at once, on the thread that fires
};

// A row without a message of its own uses this one plus its position in the table.
inline constexpr UINT WM_FIRSTEVENT = WM_APP + 200;

template <class Owner>
struct __event_info_class {
    const char* source = nullptr; // null ends the table
    const char* event = nullptr;
    void (Owner::*member)(const CFrameworkEvent& event) = nullptr; // null: left to the message map
    EventDelivery delivery = EventDelivery::Sent;
    UINT message = 0;
    UINT timeout = 0; // in milliseconds, for sending; 0: no limit

    // Such an event is handled after the firing call has returned, so it is held until the window takes it.
    bool IsHeld() const { return delivery == EventDelivery::Posted || timeout != 0; }
    UINT GetMessage(const __event_info_class* table) const {
        return message ? message : WM_FIRSTEVENT + UINT(this - table);
    }
};

namespace EventBridge {

// wParam of the message is the event. lParam is the event's text, or null when the sender may not wait until
// the window has read it: for posted messages, and those sent with a time-out.
void Post(HWND window, UINT message, HM::_IEvent* event);
void Send(HWND window, UINT message, UINT timeout, HM::_IEvent* event, const char* text);

// For message handlers: TakeHeldEvent for held rows (empty unless the bridge holds that event), the next
// function for all others.
CFrameworkEvent TakeHeldEvent(WPARAM event);
inline CFrameworkEvent SentEvent(WPARAM event) { return reinterpret_cast<HM::_IEvent*>(event); }
// Empty unless the bridge is sending that event right now. wParam can't be trusted: anybody can send the
// message.
CFrameworkEvent EventBeingSent(WPARAM event);
// Releases the events that are still in the queue. WM_QUIT stays there.
void DropPostedEvents(HWND window, UINT firstMessage, UINT lastMessage);

// The name of a handler or event source, with the owner's address in place of "%d" or "%p".
CStringA NameFor(const char* format, const void* owner);

// `scope` is the calling method's name in the log: "Tvc.Int_Attach". Two owners on one root may ask for the
// same name; the second gets a suffix. Returns the name under which to release the handler, or an empty one
// on failure, with the error in `reason`.
CStringA Register(HM::IHollowmere* root, HM::_IEventHandler* handler, const char* name, const char* scope,
                  LogChannel traceChannel, HRESULT* reason = nullptr);
HRESULT Release(HM::IHollowmere* root, const CStringA& name, const char* scope, LogChannel traceChannel);

} // namespace EventBridge

// The handler object that the framework calls.
template <class Owner>
class __event_handler_class final : public ground::Object<HM::_IEventHandler> {
public:
    using Row = __event_info_class<Owner>;

    // Delivers to the owner's current window: an owner with a new window must register again.
    __event_handler_class(Owner* owner, HWND window, const Row* table)
        : m_pOwner(owner), m_hWnd(window), m_pTable(table) {}

    // The framework may refuse to release a handler, and then keeps it longer than its owner lives.
    void Disconnect() { m_pOwner = nullptr; }

    HRESULT GetEntryCount(LONG* count) override {
        *count = 0;
        while (m_pTable[*count].source)
            ++*count;
        return S_OK;
    }
    HRESULT GetEntry(LONG index, const char** source, const char** event, const void** row) override {
        *source = m_pTable[index].source;
        *event = m_pTable[index].event;
        *row = &m_pTable[index];
        return S_OK;
    }
    HRESULT Invoke(CFrameworkEvent event, const char* text, const void* address) override {
        const Row* const row = static_cast<const Row*>(address);
        Owner* const owner = m_pOwner;
        if (!row || !owner || FAILED(event.query()))
            return S_OK;
        return ground::answer([&] {
            if (row->delivery == EventDelivery::Direct)
                (owner->*row->member)(event);
            else if (row->delivery == EventDelivery::Posted)
                EventBridge::Post(m_hWnd, row->GetMessage(m_pTable), event.get());
            else
                EventBridge::Send(m_hWnd, row->GetMessage(m_pTable), row->timeout, event.get(), text);
            return S_OK;
        });
    }

private:
    std::atomic<Owner*> m_pOwner;
    const HWND m_hWnd;
    const Row* const m_pTable;
};

// One owner's registration with one root. Release it before the window is destroyed.
template <class Owner>
class CEventSubscription {
public:
    using Row = __event_info_class<Owner>;

    CEventSubscription(const Row* table, LogChannel channel) : m_pTable(table), m_channel(channel) {}
    ~CEventSubscription() { Release("EventSubscription.~CEventSubscription"); }
    CEventSubscription(const CEventSubscription&) = delete;
    CEventSubscription& operator=(const CEventSubscription&) = delete;

    // Replaces a previous registration. `name` and `scope` as for EventBridge::Register.
    HRESULT Register(HM::IHollowmere* root, Owner* owner, HWND window, const char* name, const char* scope) {
        Release(scope);
        m_pRoot = root;
        m_hWnd = window;
        m_pHandler = new __event_handler_class<Owner>(owner, window, m_pTable);
        HRESULT result = S_OK;
        m_strName = EventBridge::Register(root, m_pHandler, name, scope, m_channel, &result);
        return result;
    }

    HRESULT Release(const char* scope) {
        if (!m_pHandler)
            return S_OK;
        const CComPtr<HM::IHollowmere> root = std::exchange(m_pRoot, nullptr);
        std::exchange(m_pHandler, nullptr)->Disconnect();
        const HRESULT result = EventBridge::Release(root, m_strName, scope, m_channel);
        for (const Row* row = m_pTable; m_hWnd && row->source; ++row)
            if (row->delivery == EventDelivery::Posted)
                EventBridge::DropPostedEvents(m_hWnd, row->GetMessage(m_pTable), row->GetMessage(m_pTable));
        return result;
    }

    // Calls the member function that belongs to the message; returns false for any other message. An event
    // that arrives after Release is dropped.
    bool Dispatch(Owner& owner, UINT message, WPARAM wParam) {
        if (message < WM_USER)
            return false;
        for (const Row* row = m_pTable; row->source; ++row) {
            if (!row->member || row->delivery == EventDelivery::Direct ||
                row->GetMessage(m_pTable) != message)
                continue;
            const CFrameworkEvent event =
                row->IsHeld() ? EventBridge::TakeHeldEvent(wParam) : EventBridge::EventBeingSent(wParam);
            if (m_pHandler)
                (owner.*row->member)(event);
            return true;
        }
        return false;
    }

private:
    const Row* const m_pTable;
    const LogChannel m_channel;
    CComPtr<HM::IHollowmere> m_pRoot;
    CComPtr<__event_handler_class<Owner>> m_pHandler; // null while nothing is registered
    HWND m_hWnd = nullptr;
    CStringA m_strName;
};
