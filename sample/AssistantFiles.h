// Tells the workflow assistant which templates and dictionaries there are. The workflow bar does that for the
// assistant that it opens; for the one of the workflow control it is left to the host.
#pragma once

#include "toolkit/framework/Events.h"
#include "toolkit/host/HostDocument.h"

// Answers the assistant's questions for as long as it lives.
class AssistantFiles {
public:
    explicit AssistantFiles(IUnknown* application);
    ~AssistantFiles();
    AssistantFiles(const AssistantFiles&) = delete;
    AssistantFiles& operator=(const AssistantFiles&) = delete;

private:
    HM::IP<HM::IEventManager> events;
};
