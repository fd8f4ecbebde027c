// The progress of a document's workflow. The run writes it; the handler's queries read it.
#pragma once

#include "toolkit/framework/workflow/Description.h"
#include "toolkit/host/OutputFile.h"
#include "toolkit/host/WorkflowHandler.h"
#include "toolkit/host/WorkflowPlan.h"
#include "toolkit/store/Document.h"

#include <memory>
#include <optional>
#include <vector>

class WorkflowRun;

using WeakPages = std::vector<std::weak_ptr<store::Page>>; // they may end with their document

// What is left of a run that was stopped, or whose step failed.
struct StoppedRun {
    WorkflowPlan plan; // without its pages
    WeakPages pages;
};

// It waits while the document is saved, which takes the place of its workflow file.
struct WaitingRun {
    std::u16string file;
    std::vector<HM::Step> steps;
    StoppedRun left;
};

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
    std::shared_ptr<WorkflowRun> run;  // while one lasts
    OutputFile::Record written;        // by the workflow files that have run for this document
    std::optional<StoppedRun> stopped; // with which the next run goes on
    std::optional<WaitingRun> waiting;
};
