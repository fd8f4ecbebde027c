// Hearing what happens to a document.
#pragma once

#include "toolkit/framework/EventNames.h"
#include "toolkit/host/HostObjects.h"

#include <functional>

// `act` is called at each such event, until the document ends or nobody listens under that name any more.
void Listen(const HM::DocumentModel& document, const char* name, const char* source, const char* event,
            std::function<void()> act);
void StopListening(const HM::DocumentModel& document, const char* name);
