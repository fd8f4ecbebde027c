// What a document's workflow handler holds at one moment.
#pragma once

#include "platform/core/Text.h"
#include "toolkit/host/WorkflowHandler.h"

struct CHandlerState {
    explicit CHandlerState(CComPtr<IWFHandler> pHandler); // may be null

    struct Step {
        LONG activity = 0; // HM::WF_
        CString type;
    };
    std::vector<Step> GetSteps() const;
    bool WaitsForUser(LONG stepOrAny) const;
    bool HoldsFile(LPCWSTR file) const { return kind == HM::WFKIND_FILE && path.CompareNoCase(file) == 0; }

    CComPtr<IWFProcInfo> info;
    CComPtr<HM::IWFDescription> workflow;
    LONG state = 0; // RUN_; 0 when the handler doesn't tell
    LONG kind = HM::WFKIND_NONE;
    LONG subKind = HM::WFSUBKIND_SEQUENCE;
    CString path, name;
};
