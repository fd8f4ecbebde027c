// The progress of a document's run, for the host's callers and for the framework's.
#include "toolkit/framework/workflow/WorkflowState.h"
#include "toolkit/host/WorkflowRun.h"
#include "toolkit/support/Outputs.h"

#include <algorithm>

namespace {

using namespace HM;
using toolkit::give;

// Answers both interfaces from the run's list of open tasks and keeps no state of its own, so each
// answer is that of the moment.
class ProcInfo : public platform::Object<IWFProcInfo, IRunProgress> {
public:
    // Registers itself by a plain pointer. A counted one would form a ring with `parts`, and
    // neither would ever be freed.
    explicit ProcInfo(std::shared_ptr<HostParts> document) : parts(std::move(document)) {
        parts->procInfo = this;
    }
    // Lets procInfoOf() make a new object instead of returning one that has ended.
    ~ProcInfo() override { parts->procInfo = nullptr; }

    HRESULT GetState(LONG* target) override { return give(target, state()); }
    HRESULT IsBusy(BSTR activityClass, BSTR activityInterface, LONG reserved, VARIANT_BOOL* busy) override {
        GUID ids[2];
        if (FAILED(CLSIDFromString(activityClass, &ids[0])) ||
            FAILED(CLSIDFromString(activityInterface, &ids[1])))
            return E_INVALIDARG;
        return give(busy, truth(hasOpenTask(ids[0], ids[1])));
    }
    HRESULT IsPageInTask(LONG index, VARIANT_BOOL* shown) override {
        const auto page = parts->model->data.at(index);
        // For a recognised page any open task will do; for others it must be the task's own page.
        // `page` is tested before this runs, since it is dereferenced here.
        const auto allows = [&](const Run::Task& task) {
            return task.page == page || (page->state & PS_RECOGNISED);
        };
        return give(shown, truth(page && anyTask(allows)));
    }
    HRESULT GetPageState(LONG index, VARIANT* task, LONG* pageState) override {
        const auto page = parts->model->data.at(index);
        // Only an open zoning task on this very page counts; an index without a page gives
        // PAGETASK_NONE, not an error.
        const bool zoning =
            page && anyTask([&](const Run::Task& open) { return open.code == WF_ZONE && open.page == page; });
        if (!task || !pageState)
            return E_POINTER;
        task->vt = VT_I4;
        task->lVal = *pageState = zoning ? PAGETASK_ZONING : PAGETASK_NONE;
        return S_OK;
    }
    HRESULT GetStepFlag(LONG stepOrAny, VARIANT_BOOL* waits) override {
        // -1 stands for any step.
        const auto isMeant = [&](const Run::Task& task) { return stepOrAny == -1 || task.step == stepOrAny; };
        return give(waits, truth(anyTask(isMeant)));
    }

    LONG state() override { return parts->run.state; }
    bool hasOpenTask(REFGUID activityClass, REFGUID activityInterface) override {
        CComPtr<IDLMManager> factory;
        LONG code = 0;
        // Each part needs the one before: without a factory or a known type code the answer is
        // false, and the tasks aren't looked at.
        return SUCCEEDED(parts->root->GetDLMManager(&factory)) &&
               SUCCEEDED(factory->GetTypeCode(activityClass, activityInterface, &code)) &&
               anyTask([&](const Run::Task& task) { return task.code == code; });
    }
    bool stillHasToTreat(LONG index) override {
        // False when there is no run at all.
        return parts->run.run && parts->run.run->stillHasToTreat(parts->model->data.at(index));
    }

private:
    template <class Test>
    bool anyTask(Test test) const {
        return std::ranges::any_of(parts->run.tasks, test);
    }

    const std::shared_ptr<HostParts> parts;
};

} // namespace

CComPtr<IWFProcInfo> procInfoOf(const std::shared_ptr<HostParts>& parts) {
    // Callers share one object while somebody holds it; `parts` doesn't keep it alive.
    return parts->procInfo ? parts->procInfo : new ProcInfo(parts);
}
