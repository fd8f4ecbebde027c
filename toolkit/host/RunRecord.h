// How far a document's workflow is. Whoever runs one writes here; the handler's questions are answered from
// it.
#pragma once

#include "toolkit/framework/Workflow.h"
#include "toolkit/host/WorkflowHandler.h"
#include "toolkit/store/Document.h"

#include <memory>
#include <vector>

class WorkflowRun;

struct Run {
    LONG state = RUN_IDLE;
    CComPtr<HM::IWFDescription> workflow;

    // A step in which the user has the turn.
    struct Task {
        LONG code = 0; // of the activity
        LONG step = 0;
        store::PageRef page = nullptr;
    };
    std::vector<Task> tasks;
    std::shared_ptr<WorkflowRun> run; // while one lasts
};
