// The registry of event handlers, and the delivery of events. Every thread may fire and register at any time;
// no lock is held while a handler is called.
#pragma once

#include "toolkit/framework/Events.h"

namespace HM {

// Knows the events of EventNames.h from the start.
CComPtr<IEventManager> makeEventManager();
// As if each had been released by its name.
void releaseHandlers(IEventManager& manager);

} // namespace HM
