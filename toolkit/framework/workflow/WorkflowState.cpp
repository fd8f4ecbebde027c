/*
 * Answers questions about the present run by looking up IRunProgress among the root's properties
 * at each call, so a run that begins or ends is noticed without any notice to this object.
 * Activate must come first, as it supplies the root; Deactivate drops the root and both
 * descriptions.
 */
#include "toolkit/framework/workflow/WorkflowState.h"

#include "toolkit/framework/workflow/RootProperties.h"
#include "toolkit/support/Outputs.h"

namespace HM {
namespace {

using toolkit::give;

class WorkflowState : public platform::Object<IQVWFState> {
public:
    HRESULT Activate(IP<IHollowmere> given) override {
        if (FAILED(given.query()))
            return E_INVALIDARG;
        root = given.get();
        return S_OK;
    }
    HRESULT SetCurrentWFD(IP<IWFDescription> description) override {
        description.query();
        current = description.get();
        // Remembers what the root had at this moment. If the root has A when B is set here,
        // GetState gives out B while the root still has A, and the root's own description once
        // that has changed.
        replaced = rootsDescription();
        return S_OK;
    }
    HRESULT Deactivate() override {
        root = nullptr;
        current = replaced = nullptr;
        return S_OK;
    }
    HRESULT IsBusy(BYTE* running) override { return give(running, state() == WFSTATE_RUNNING); }
    HRESULT GetState(LONG* target, IUnknown** description) override {
        if (!root)
            return E_FAIL;
        if (target && description) {
            const CComPtr<IWFDescription> latest = rootsDescription();
            CComPtr<IUnknown>(current && latest == replaced ? current.p : latest.p).CopyTo(description);
        }
        return give(target, state());
    }
    HRESULT IsStepActive(REFGUID activityClass, REFGUID activityInterface, BYTE* active) override {
        // Without a run the answer is no, not an error.
        const auto run = progress();
        return give(active, run && run->hasOpenTask(activityClass, activityInterface));
    }
    HRESULT QueryPage(LONG page, BYTE* pending) override {
        const auto run = progress();
        return give(pending, run && run->stillHasToTreat(page));
    }

private:
    CComPtr<IRunProgress> progress() const { return objectProperty<IRunProgress>(root, PROP_RUNPROGRESS); }
    CComPtr<IWFDescription> rootsDescription() const {
        return objectProperty<IWFDescription>(root, PROP_WORKFLOW);
    }
    LONG state() const {
        const auto run = progress();
        // No run counts as idle.
        return run ? run->state() : WFSTATE_IDLE;
    }

    CComPtr<IHollowmere> root;
    CComPtr<IWFDescription> current, replaced; // `current` counts as long as the root still has `replaced`
};

} // namespace

CComPtr<IQVWFState> makeWorkflowState() { return new WorkflowState; }

} // namespace HM
