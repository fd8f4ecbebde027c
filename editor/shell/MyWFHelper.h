// The editor's questions to the workflow of a document's root. Nothing is cached. Without a root, or when the
// framework fails, every answer is empty, 0 or FALSE.
#pragma once

#include "toolkit/framework/Ids.h"
#include "toolkit/framework/Workflow.h"

#include <optional>

struct CStepKind {
    const GUID& activityClass;
    const GUID& activityInterface;
};
inline constexpr CStepKind STEP_PROOFING{HM::CLSID_QVUIA, HM::IID_WFUIA_Proof};
inline constexpr CStepKind STEP_RECOGNITION{HM::CLSID_RecA, HM::IID_WFA_RecImg};

class CMyWFHelper {
public:
    CMyWFHelper() = default;
    ~CMyWFHelper() { UnInitialize(); }
    CMyWFHelper(const CMyWFHelper&) = delete;
    CMyWFHelper& operator=(const CMyWFHelper&) = delete;

    BOOL Initialize(HM::IP<HM::IHollowmere> pIHollowmere);
    void UnInitialize();

    // ---- the root ----
    HM::IP<HM::IDLMManager> GetDLMMgr() const;
    HM::IP<HM::IWFDescription> GetWFDesc() const;
    std::optional<LONG> GetProperty(const char* name) const;
    HWND GetAppWindow() const;
    HWND GetOleWindow() const;

    // ---- the run ----
    BOOL IsBusy() const;
    LONG QueryState() const;                        // HM::WFSTATE_
    BOOL IsStepActive(const CStepKind& kind) const; // a task of that kind is open
    BOOL IsPagePending(LONG nPage) const;           // the run still has to treat it
    HM::IP<HM::IWFActivity> GetStep(const CStepKind& kind) const;
    LONG GetStepState(const CStepKind& kind) const; // HM::ACT_

private:
    HM::IP<HM::IHollowmere> m_pIHollowmere;
    HM::IP<HM::IQVWFState> m_pIQVWFState;
};
