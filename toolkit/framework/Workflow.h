// Workflows: a list of steps, each with one activity of the same index. A description never changes once
// composed.
#pragma once

#include "platform/com/Values.h"
#include "toolkit/framework/Root.h"
#include "toolkit/framework/StepNames.h"

namespace HM {

// Activity codes are the values of the steps they belong to.
inline constexpr LONG WF_LOAD = 1, WF_OPEN = 2, WF_SCAN = 3, WF_EXPORT = 4, WF_SAVE = 5, WF_RECOGNISE = 6,
                      WF_PREPROCESS = 7, WF_PROOFREAD = 8, WF_ZONE = 9, WF_REDACT = 10, WF_LINKOUT = 11,
                      WF_LINKIN = 12;

// IWFDescription::GetKind and GetSubKind.
inline constexpr LONG WFKIND_NONE = 0, WFKIND_FILE = 1, WFKIND_BUILTIN = 2;
inline constexpr LONG WFSUBKIND_SEQUENCE = 0, WFSUBKIND_SINGLESTEP = 1;
// IWFActivity::GetState, and the user's results for Report.
inline constexpr LONG ACT_WAITING = 1, ACT_WORKING = 2, ACT_USERSTURN = 5, ACT_DONE = 10;
inline constexpr LONG UTRES_PAGEDONE = 1, UTRES_DOCUMENTDONE = 3, UTRES_CANCELLED = 4;

struct IWFActivity;

INTERFACE_ID(IWFDescription, "3401052b-da08-43f2-9903-4940c791c659")
struct IWFDescription : IUnknown {
    virtual HRESULT GetKind(LONG* kind) = 0; // WFKIND_NONE …
    virtual HRESULT GetSubKind(LONG* kind) = 0;
    virtual HRESULT GetPath(BSTR* path) = 0;
    virtual HRESULT GetName(BSTR* name) = 0;
    virtual HRESULT GetOptions(IHMParams** options) = 0;
    virtual HRESULT GetStepCount(LONG* count) = 0;
    virtual HRESULT GetStep(LONG index, LONG* id, BSTR* type, LONG* value) = 0;
    virtual HRESULT GetActivity(LONG index, IUnknown** activity) = 0;
    virtual HRESULT FindActivity(LONG reserved, LONG code,
                                 IUnknown** activity) = 0; // the running one of that kind, else the first
    virtual HRESULT FindStep(REFGUID id, REFGUID type, LONG* position) = 0;
    virtual HRESULT GetStepEntry(LONG reserved1, LONG reserved2, LONG index, IUnknown** step) = 0;
    virtual HRESULT GetObject(LONG id, IUnknown** object) = 0; // IWFObject
};

INTERFACE_ID(IWFActivity, "ec9e155d-996f-4450-9b14-bdfcda3d937b")
struct IWFActivity : IUnknown {
    virtual HRESULT GetType(LONG* code, LONG reserved1, LONG reserved2) = 0;
    virtual HRESULT GetState(LONG* state) = 0; // ACT_WAITING …
    virtual HRESULT GetParams(IHMParams** parameters) = 0;
    virtual HRESULT GetStep(IUnknown** step) = 0;
    // The user's result: UTRES_PAGEDONE … What follows comes from the message queue.
    virtual HRESULT Report(LONG result) = 0;
};

// Every activity implements this.
INTERFACE_ID(IWFStep, "48c33c64-ae57-4881-b0a9-c4844658d72e")
struct IWFStep : IUnknown {
    virtual HRESULT GetIds(GUID* step, GUID* type) = 0;
};

// Implemented by the activities that proofread and that recognise.
INTERFACE_ID(IWFUIA_Proof, "5f5698cd-f7bf-4067-84d4-7bdba631e181")
struct IWFUIA_Proof : IWFActivity {};
INTERFACE_ID(IWFA_RecImg, "beceb87d-eba7-4e86-926c-9ef2fe8d77df")
struct IWFA_RecImg : IWFActivity {};

// Something that a run has worked on: a file or a page. The item of a file implements IWFFileIn or
// IWFFileOut, whose parameters hold WFP_FILENAME.
INTERFACE_ID(IWFObject, "e82ce580-9cb4-4185-a66d-68e277ddd9d7")
struct IWFObject : IUnknown {
    virtual HRESULT GetItem(IUnknown** item) = 0;
};
INTERFACE_ID(IWFFileIn, "73a2f2c9-13c5-4b95-be71-0264d786c414")
struct IWFFileIn : IUnknown {
    virtual HRESULT GetParams(IHMParams** parameters) = 0;
};
INTERFACE_ID(IWFFileOut, "dc894fc7-e1e7-4bd5-8c9f-be12e784804c")
struct IWFFileOut : IUnknown {
    virtual HRESULT GetParams(IHMParams** parameters) = 0;
};

// A workflow as something with a name.
INTERFACE_ID(IWFFile, "498429e8-03d7-4946-ab43-61f980f927b7")
struct IWFFile : IUnknown {
    virtual HRESULT GetName(BSTR* name) = 0;
    virtual HRESULT Close() = 0;
};

// The state of a run (IQVWFState::GetState, IWFProcInfo::GetState).
inline constexpr LONG WFSTATE_IDLE = 1, WFSTATE_FILE = 2, WFSTATE_RUNNING = 3, WFSTATE_STOPPED = 4,
                      WFSTATE_CANCELLED = 6;

// The state of the workflow of a document's root, for callers without a host document. Class CLSID_QVSteps.
INTERFACE_ID(IQVWFState, "06b8ad2d-7f28-4c31-bf36-225240895082")
inline constexpr const IID& IID_QVWFState = IID_IQVWFState;
struct IQVWFState : IUnknown {
    virtual HRESULT Activate(IP<IHollowmere> root) = 0;
    // Queries refer to this description until the root gets another.
    virtual HRESULT SetCurrentWFD(IP<IWFDescription> description) = 0;
    virtual HRESULT Deactivate() = 0;
    virtual HRESULT IsBusy(BYTE* running) = 0;
    virtual HRESULT GetState(LONG* state, IUnknown** description) = 0; // the description may be null
    // Whether a task of that kind is open.
    virtual HRESULT IsStepActive(REFGUID activityClass, REFGUID activityInterface, BYTE* active) = 0;
    virtual HRESULT QueryPage(LONG page, BYTE* pending) = 0; // the run still has to treat it
};

} // namespace HM
