// Running workflows on a document, and asking how far they are.
#pragma once

#include "platform/com/Values.h"
#include "toolkit/framework/Workflow.h"

// Run states.
inline constexpr LONG RUN_IDLE = 1, RUN_FILE = 2, RUN_RUNNING = 3, RUN_STOPPED = 4, RUN_CANCELLED = 6;

INTERFACE_ID(IWFProcInfo, "847eb8d8-8a1f-407b-b0fb-7ea15ce23f9e")
struct IWFProcInfo : IUnknown {
    virtual HRESULT GetState(LONG* state) = 0;
    // Whether a task of that kind is open; class and interface as texts in braces.
    virtual HRESULT IsBusy(BSTR activityClass, BSTR activityInterface, LONG, VARIANT_BOOL* busy) = 0;
    virtual HRESULT IsPageInTask(LONG page, VARIANT_BOOL* shown) = 0; // the page may be shown during the task
    virtual HRESULT GetPageState(LONG page, VARIANT* task, LONG* state) = 0;
    virtual HRESULT GetStepFlag(LONG stepOrAny, VARIANT_BOOL* waits) = 0;
    virtual HRESULT GetWorkflow(HM::IWFDescription** description) = 0;
};

// While a run lasts, what would change it answers E_ACCESSDENIED.
INTERFACE_ID(IWFHandler, "3d229e1f-2943-47e7-80a7-c4a13807b384")
struct IWFHandler : IUnknown {
    virtual HRESULT IsRunning(VARIANT_BOOL* running) = 0;
    virtual HRESULT GetProcInfo(IWFProcInfo** info) = 0;
    virtual HRESULT GetWorkflow(HM::IWFDescription** description) = 0;
    virtual HRESULT SetMode(LONG mode) = 0;
    virtual HRESULT SetParam(BSTR name, VARIANT value, LONG) = 0;
    virtual HRESULT ClearParams() = 0;
    virtual HRESULT SelectStep(LONG kind, BSTR in, BSTR out) = 0;
    virtual HRESULT SelectPages(LONG set, LONG without) = 0;
    virtual HRESULT SetPage(LONG page) = 0;
    virtual HRESULT SetInput(VARIANT files, VARIANT document) = 0;
    virtual HRESULT SetOutput(BSTR path, BSTR converter) = 0;
    virtual HRESULT Load(BSTR path, LONG) = 0;
    virtual HRESULT WriteWorkflow(BSTR path) = 0;
    virtual HRESULT Execute(LONG wait, LONG, LONG) = 0; // -1: returns after the end, with the run's result
    virtual HRESULT Stop() = 0;
    virtual HRESULT StopWorkflow(LONG) = 0;
    virtual HRESULT SignalStep(LONG step, LONG result) = 0;
};
