// Named events. A source fires them; every registered handler whose rows name the pair is called, on the
// thread of the call that caused the event, before that call returns.
#pragma once

#include "toolkit/framework/EventNames.h"
#include "toolkit/framework/Values.h"

namespace HM {

INTERFACE_ID(_IEvent, "d76167f3-4fa2-4ac4-9842-cb6ac03afb90")
struct _IEvent : IUnknown {
    // The live value: a handler responds to the event by writing it. Fails when absent.
    virtual HRESULT GetEventParam(const char* name, IDSVar** value) = 0;
    virtual HRESULT CreateEventParam(const char* name, IDSVar** value) = 0;
    // An event lives while it has references or holds.
    virtual HRESULT Hold() = 0;
    virtual HRESULT ReleaseHold() = 0;
};

INTERFACE_ID(_IEventHandler, "d5986b4d-0153-41c2-9639-d220def70394")
struct _IEventHandler : IUnknown {
    virtual HRESULT GetEntryCount(LONG* count) = 0;
    virtual HRESULT GetEntry(LONG index, const char** source, const char** event, const void** row) = 0;
    virtual HRESULT Invoke(IP<_IEvent> event, const char* text, const void* row) = 0;
};

INTERFACE_ID(IEventSource, "41f58e65-cbf8-4cfd-985b-1c8dec07dfac")
struct IEventSource : IUnknown {
    virtual HRESULT CreateEvent(const char* name, _IEvent** event) = 0; // fails without a template
    virtual HRESULT FireEvent(_IEvent* event, LONG reserved) = 0;
};

INTERFACE_ID(IEventManager, "d6f3ba10-a266-4408-9517-f1fda356b690")
struct IEventManager : IUnknown {
    // Reads all rows once. A name already taken is replaced.
    virtual HRESULT RegisterEventHandler(IP<_IEventHandler> handler, const char* name) = 0;
    // No call starts after it has returned. It waits for deliveries on other threads, never for its own.
    virtual HRESULT ReleaseEventHandler(const char* name) = 0;
    virtual HRESULT RegisterEventTemplate(const char* source, const char* event) = 0;
    virtual HRESULT ActivateEventSource(const char* source, const char* instance, IEventSource** object) = 0;
};

} // namespace HM
