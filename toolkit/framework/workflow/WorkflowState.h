// IQVWFState. Runs belong to the host document, which the framework doesn't know: the document leaves an
// IRunProgress among its root's properties, and all queries go there.
#pragma once

#include "toolkit/framework/Workflow.h"

namespace HM {

inline constexpr char PROP_RUNPROGRESS[] = "wfrun";

INTERFACE_ID(IRunProgress, "0d6a7c0e-3f0b-4f43-b0a6-6e1b7c54d2a9")
struct IRunProgress : IUnknown {
    virtual LONG state() = 0;
    virtual bool hasOpenTask(REFGUID activityClass, REFGUID activityInterface) = 0;
    virtual bool stillHasToTreat(LONG page) = 0;
};

CComPtr<IQVWFState> makeWorkflowState();

} // namespace HM
