// The progress of a document's workflow. The run writes it; the handler's queries read it.
#pragma once

#include "toolkit/framework/workflow/Description.h"
#include "toolkit/host/OutputFile.h"
#include "toolkit/host/WorkflowHandler.h"
#include "toolkit/store/Document.h"

#include <memory>
#include <vector>

class WorkflowRun;

using WeakPages = std::vector<std::weak_ptr<store::Page>>; // they may end with their document

struct Run {
    LONG state = RUN_IDLE;
    CComPtr<HM::Description> workflow = new HM::Description;

    // A step in which the user has the turn.
    struct Task {
        LONG code = 0; // of the activity
        LONG step = 0;
        store::PageRef page = nullptr;
    };
    std::vector<Task> tasks;
    std::shared_ptr<WorkflowRun> run; // while one lasts
    OutputFile::Record written;       // by the workflow files that have run for this document

    // In RUN_STOPPED: where the next run goes on.
    size_t stoppedStep = 0;
    WeakPages stoppedPages;
};
