// Running workflows on a document, and querying their progress.
#pragma once

#include "platform/com/Values.h"
#include "toolkit/framework/Workflow.h"
#include "toolkit/store/PageState.h"

// Run states.
inline constexpr LONG RUN_IDLE = HM::WFSTATE_IDLE, RUN_FILE = HM::WFSTATE_FILE,
                      RUN_RUNNING = HM::WFSTATE_RUNNING, RUN_STOPPED = HM::WFSTATE_STOPPED,
                      RUN_CANCELLED = HM::WFSTATE_CANCELLED;

// The built-in workflows of SelectStep.
inline constexpr LONG STEP_LOAD = 1, STEP_SCAN = 2, STEP_OPEN = 3, STEP_SAVE = 4, STEP_RECOGNIZE = 5,
                      STEP_PROOFREAD = 6, STEP_EXPORT = 7, STEP_PREPROCESS = 8, STEP_RECOGNIZE_EXPORT = 9,
                      STEP_LOAD_RECOGNIZE_EXPORT = 10, STEP_SCAN_RECOGNIZE_EXPORT = 11, STEP_CONVERT = 14,
                      STEP_LOAD_CONVERT = 15, STEP_SCAN_CONVERT = 16, STEP_REDACT = 17;

// Sets of SelectPages; any other value means the pages with all these state bits. Without a selection the
// selected pages are the active one.
inline constexpr LONG PAGES_ALL = -1, PAGES_SELECTED = HM::PS_SELECTED, PAGES_ACTIVE = 0x40000,
                      PAGES_SELECTEDORACTIVE = PAGES_SELECTED | PAGES_ACTIVE;

// Bits of SetMode, for the next run only. MODE_REPLACEDOCUMENT with a step that loads or scans: the old pages
// go when the first new one has come, and one Undo brings them back.
inline constexpr LONG MODE_KEEPSTATES = 1, MODE_REPLACEDOCUMENT = 4, MODE_SELECTLOADED = 8,
                      MODE_KEEPSELECTION = 16;

// Execute returns once the run has begun, or after its end with its result.
inline constexpr LONG EXECUTE = 0, EXECUTE_AND_WAIT = -1;

inline constexpr LONG PAGETASK_NONE = 0, PAGETASK_ZONING = 5; // IWFProcInfo::GetPageState

INTERFACE_ID(IWFProcInfo, "847eb8d8-8a1f-407b-b0fb-7ea15ce23f9e")
struct IWFProcInfo : IUnknown {
    virtual HRESULT GetState(LONG* state) = 0;
    // Whether a task of that kind is open; class and interface as texts in braces.
    virtual HRESULT IsBusy(BSTR activityClass, BSTR activityInterface, LONG reserved, VARIANT_BOOL* busy) = 0;
    virtual HRESULT IsPageInTask(LONG page, VARIANT_BOOL* shown) = 0; // the page may be shown during the task
    virtual HRESULT GetPageState(LONG page, VARIANT* task, LONG* state) = 0;
    virtual HRESULT GetStepFlag(LONG stepOrAny, VARIANT_BOOL* waits) = 0;
};

// A step that lacks its input or output asks for it, in a run that doesn't wait. When the root names a window
// in HM::PROP_APPWINDOW, such a run ends by showing its errors and warnings in a box.
// While a run lasts, what would change it returns E_ACCESSDENIED.
INTERFACE_ID(IWFHandler, "3d229e1f-2943-47e7-80a7-c4a13807b384")
struct IWFHandler : IUnknown {
    virtual HRESULT IsRunning(VARIANT_BOOL* running) = 0;
    virtual HRESULT GetProcInfo(IWFProcInfo** info) = 0;
    virtual HRESULT GetWorkflow(HM::IWFDescription** description) = 0;
    virtual HRESULT GetWorkflowFile(HM::IWFFile** file) = 0;
    virtual HRESULT SetMode(LONG mode) = 0;
    virtual HRESULT SetParam(BSTR name, VARIANT value, LONG reserved) = 0;
    virtual HRESULT ClearParams() = 0;
    virtual HRESULT SelectStep(LONG kind, BSTR in, BSTR out) = 0;
    virtual HRESULT SelectPages(LONG set, LONG without) = 0;
    virtual HRESULT SetPage(LONG page) = 0;
    // `files`, for steps that load pictures: a path, an array of paths or an IDataObject. `document`, for
    // STEP_OPEN: the path of a saved document.
    virtual HRESULT SetInput(VARIANT files, VARIANT document) = 0;
    virtual HRESULT SetOutput(BSTR path, BSTR converter) = 0;
    virtual HRESULT Load(BSTR path, LONG reserved) = 0;
    virtual HRESULT WriteWorkflow(BSTR path) = 0;
    virtual HRESULT Execute(LONG wait, LONG priority = 2, LONG reserved = 0) = 0;
    virtual HRESULT Stop() = 0;
    virtual HRESULT StopWorkflow(LONG reserved) = 0;
    virtual HRESULT SignalStep(LONG step, LONG result) = 0;
};
