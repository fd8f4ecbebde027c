// Brings the document framework's events to the window that wants them. An owner lists the events in a static
// table; a row names either a member function, which is called at once on the thread of the event, or a
// window message, which is posted or sent.
//
// A posted event, or one sent with a time-out, is held until it is handled: the window's handler takes it
// over with TakeHeldEvent. Those still on their way when the window ends are let go by DropPostedEvents in
// its WM_DESTROY.
#pragma once

#include "frame/control/TraceScope.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"
#include "toolkit/framework/Events.h"
#include "toolkit/framework/Root.h"

template <class Owner>
struct __event_info_class {
    using Member = LONG (Owner::*)(HM::IP<HM::_IEvent> event, const char* text);

    const char* source; // null ends the table
    const char* event;
    Member member;
    UINT message;
    BYTE post;
    UINT timeout; // in milliseconds, for sending; 0 waits as long as it takes
};

namespace EventBridge {

// wParam of a message is the event. lParam is the text that came with it, or empty when nobody waits until
// the window has read it: for posted messages, and those sent with a time-out.
void Post(HWND window, UINT message, HM::_IEvent* event);
void Send(HWND window, UINT message, UINT timeout, HM::_IEvent* event, const char* text);

HM::IP<HM::_IEvent> TakeHeldEvent(WPARAM event);
inline HM::IP<HM::_IEvent> SentEvent(WPARAM event) { return reinterpret_cast<HM::_IEvent*>(event); }
void DropPostedEvents(HWND window, UINT firstMessage, UINT lastMessage);

// `scope` is the method that asks, as it stands in the log: "Tvc.Int_Attach". Two owners on one root may want
// the same name: a taken one gets a suffix. Answers the name to release the handler by, empty on failure, of
// which `reason` tells more.
CStringA Register(HM::IHollowmere* root, HM::_IEventHandler* handler, const char* name, const char* scope,
                  LogChannel traceChannel, HRESULT* reason = nullptr);
HRESULT Release(HM::IHollowmere* root, const CStringA& name, const char* scope, LogChannel traceChannel);

} // namespace EventBridge

template <class Owner>
class __event_handler_class final : public platform::Object<HM::_IEventHandler> {
public:
    using Row = __event_info_class<Owner>;

    // The window is the one that exists now: an owner with a new window registers again.
    __event_handler_class(Owner* owner, HWND window, const Row* table)
        : m_pOwner(owner), m_hWnd(window), m_pTable(table) {}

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
    HRESULT Invoke(HM::IP<HM::_IEvent> event, const char* text, const void* address) override {
        const Row* row = static_cast<const Row*>(address);
        if (!row || FAILED(event.query()))
            return S_OK;
        if (row->member)
            (m_pOwner->*row->member)(event, text);
        else if (row->post)
            EventBridge::Post(m_hWnd, row->message, event.get());
        else
            EventBridge::Send(m_hWnd, row->message, row->timeout, event.get(), text);
        return S_OK;
    }

private:
    Owner* const m_pOwner;
    const HWND m_hWnd;
    const Row* const m_pTable;
};
