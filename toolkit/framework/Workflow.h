// Workflows: a list of steps, each with one activity of the same index. A description never changes once
// composed.
#pragma once

#include "platform/com/Values.h"
#include "toolkit/framework/Values.h"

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
    virtual HRESULT GetKind(LONG* kind) = 0; // 0 none, 1 file, 2 built-in
    virtual HRESULT GetSubKind(LONG* kind) = 0;
    virtual HRESULT GetPath(BSTR* path) = 0;
    virtual HRESULT GetName(BSTR* name) = 0;
    virtual HRESULT GetOptions(IHMParams** options) = 0;
    virtual HRESULT GetStepCount(LONG* count) = 0;
    virtual HRESULT GetStep(LONG index, LONG* id, BSTR* type, LONG* value) = 0;
    virtual HRESULT GetActivity(LONG index, IUnknown** activity) = 0;
    virtual HRESULT FindActivity(LONG, LONG code,
                                 IUnknown** activity) = 0; // the running one of that kind, else the first
    virtual HRESULT FindStep(REFGUID id, REFGUID type, LONG* position) = 0;
    virtual HRESULT GetStepEntry(LONG, LONG, LONG index, IUnknown** step) = 0;
    virtual HRESULT GetObject(LONG id, IUnknown** object) = 0;
};

INTERFACE_ID(IWFActivity, "ec9e155d-996f-4450-9b14-bdfcda3d937b")
struct IWFActivity : IUnknown {
    virtual HRESULT GetType(LONG* code, LONG, LONG) = 0;
    virtual HRESULT GetState(LONG* state) = 0; // 1 waiting, 2 working, 5 the user's turn, 10 done
    virtual HRESULT GetParams(IHMParams** parameters) = 0;
    virtual HRESULT GetStep(IUnknown** step) = 0;
    // The user's result: 1 page done, 3 document done, 4 cancelled. What follows comes from the message
    // queue.
    virtual HRESULT Report(LONG result) = 0;
};

} // namespace HM
