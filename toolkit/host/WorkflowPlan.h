// What is chosen before a run, besides the workflow itself; the run takes it with it.
#pragma once

#include "platform/com/DataObject.h"
#include "toolkit/host/RunProgress.h"

struct WorkflowPlan {
    HM::Texts files;           // for a step that loads
    CComPtr<IDataObject> data; // the same
    std::u16string document;   // for a step that opens
    std::u16string output;
    std::u16string converter; // for a step that exports; empty: its own
    LONG mode = 0;
    store::PageList pages;
    RunProgress progress;

    bool hasInput() const;
};
