// Brings the document framework's events to the window that wants them. The owner lists them in a static
// table; a new event is one row and one member function:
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

// Rows that name no message count from this one, by their position in the table.
inline constexpr UINT WM_FIRSTEVENT = WM_APP + 200;

template <class Owner>
struct __event_info_class {
    const char* source = nullptr; // null ends the table
    const char* event = nullptr;
    void (Owner::*member)(const CFrameworkEvent& event) = nullptr; // null: left to the message map
    EventDelivery delivery = EventDelivery::Sent;
    UINT message = 0;
    UINT timeout = 0; // in milliseconds, for sending; 0 waits as long as it takes

    // Such an event outlives its firing, so it is held until the window has taken it.
    bool IsHeld() const { return delivery == EventDelivery::Posted || timeout != 0; }
    UINT GetMessage(const __event_info_class* table) const {
        return message ? message : WM_FIRSTEVENT + UINT(this - table);
    }
};

namespace EventBridge {

// wParam of a message is the event. lParam is the text that came with it, or null when nobody waits until the
// window has read it: for posted messages, and those sent with a time-out.
void Post(HWND window, UINT message, HM::_IEvent* event);
void Send(HWND window, UINT message, UINT timeout, HM::_IEvent* event, const char* text);

// For message handlers: the event of a held row (empty unless the bridge holds it), and of any other.
CFrameworkEvent TakeHeldEvent(WPARAM event);
inline CFrameworkEvent SentEvent(WPARAM event) { return reinterpret_cast<HM::_IEvent*>(event); }
// Empty unless the bridge is sending that event right now: anybody can send a window any number.
CFrameworkEvent EventBeingSent(WPARAM event);
// Releases the events that are still in the queue. A request to quit stays there.
void DropPostedEvents(HWND window, UINT firstMessage, UINT lastMessage);

// A handler name with the owner's address in place of "%d".
CStringA NameFor(const char* format, const void* owner);

// `scope` is the calling method as the log names it: "Tvc.Int_Attach". Two owners on one root may want the
// same name: a taken one gets a suffix. Returns the name to release the handler by, empty on failure, of
// which `reason` tells more.
CStringA Register(HM::IHollowmere* root, HM::_IEventHandler* handler, const char* name, const char* scope,
                  LogChannel traceChannel, HRESULT* reason = nullptr);
HRESULT Release(HM::IHollowmere* root, const CStringA& name, const char* scope, LogChannel traceChannel);

} // namespace EventBridge

// What the framework calls.
template <class Owner>
class __event_handler_class final : public ground::Object<HM::_IEventHandler> {
public:
    using Row = __event_info_class<Owner>;

    // The window is the one that exists now: an owner with a new window registers again.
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

    // Replaces a former registration. `name` and `scope` as for EventBridge::Register.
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

    // Runs the member that the message stands for; false for any other message. An event that arrives after
    // Release is dropped.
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
