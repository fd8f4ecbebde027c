/*
 * Builds workflow descriptions, with one activity for a step, and moves those activities on while
 * a workflow runs. makeDescription fixes the list of steps; afterwards the state, the page
 * parameter and the report callback of an activity may still change. setActivityState and
 * giveUserTheTurn reach these by casting to the class defined here, so a null pointer or another
 * implementation of the interface is quietly ignored. Activities are handed out as the stored
 * objects, not as copies, so a caller that keeps one sees later changes. A callback left by
 * giveUserTheTurn waits in the activity until Report takes it out and runs it.
 */
#include "toolkit/framework/WorkflowObjects.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "toolkit/framework/Ids.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/Outputs.h"

#include <algorithm>

namespace HM {
namespace {

using toolkit::give;
using toolkit::giveText;

class Activity : public platform::Object<IWFActivity> {
public:
    explicit Activity(WorkflowStep step) : step(std::move(step)) {}
    const WorkflowStep step;
    // ACT_WAITING, until setActivityState writes another value.
    LONG state = 1;
    std::function<void(LONG result)> onReport; // while the user has the turn

    HRESULT GetType(LONG* code, LONG, LONG) override {
        TOOLKIT_CALL("IWFActivity::GetType");
        return give(code, step.code);
    }
    HRESULT GetState(LONG* target) override {
        TOOLKIT_CALL("IWFActivity::GetState");
        return give(target, state);
    }
    HRESULT GetParams(IHMParams** parameters) override {
        TOOLKIT_CALL("IWFActivity::GetParams");
        // Hands out the object itself, so whoever fetched it earlier also sees the "crPage" that
        // giveUserTheTurn puts in.
        return step.parameters.CopyTo(parameters);
    }
    HRESULT GetStep(IUnknown** object) override {
        TOOLKIT_CALL("IWFActivity::GetStep");
        return CComPtr<IUnknown>(this).CopyTo(object);
    }
    HRESULT Report(LONG result) override {
        TOOLKIT_CALL("IWFActivity::Report");
        // The callback is taken out before it runs. A second Report thus finds nothing and still
        // returns S_OK, and the callback may itself call giveUserTheTurn for the next page without
        // its new callback being lost.
        if (const auto report = std::exchange(onReport, nullptr))
            report(result);
        return S_OK;
    }
};

class Description : public platform::Object<IWFDescription> {
public:
    Description(LONG kind, std::vector<WorkflowStep> steps, std::u16string path)
        : kind(kind), path(std::move(path)) {
        for (auto& step : steps)
            activities.push_back(new Activity(std::move(step)));
    }
    std::vector<CComPtr<Activity>> activities;

    HRESULT GetKind(LONG* target) override {
        TOOLKIT_CALL("IWFDescription::GetKind");
        return give(target, kind);
    }
    HRESULT GetSubKind(LONG* target) override {
        TOOLKIT_CALL("IWFDescription::GetSubKind");
        // The comparison gives 1, WFSUBKIND_SINGLESTEP, for exactly one step and 0,
        // WFSUBKIND_SEQUENCE, for several or none.
        return give(target, activities.size() == 1);
    }
    HRESULT GetPath(BSTR* target) override {
        TOOLKIT_CALL("IWFDescription::GetPath");
        return giveText(target, path);
    }
    HRESULT GetName(BSTR* target) override {
        TOOLKIT_CALL("IWFDescription::GetName");
        return giveText(target, platform::fileName(path));
    }
    HRESULT GetOptions(IHMParams** options) override {
        TOOLKIT_CALL("IWFDescription::GetOptions");
        return makeParams({{"crwfhopt", 0}}).CopyTo(options);
    }
    HRESULT GetStepCount(LONG* count) override {
        TOOLKIT_CALL("IWFDescription::GetStepCount");
        return give(count, LONG(activities.size()));
    }
    // Indexes count from 0 but ids from 1, so index 2 gives id 3. The caller frees the type's
    // string. A bad index is refused before anything is written.
    HRESULT GetStep(LONG index, LONG* id, BSTR* type, LONG* value) override {
        TOOLKIT_CALL("IWFDescription::GetStep");
        if (!has(index))
            return E_INVALIDARG;
        *id = index + 1;
        *type = SysAllocString(u"");
        return give(value, activities[size_t(index)]->step.code);
    }
    HRESULT GetActivity(LONG index, IUnknown** activity) override {
        TOOLKIT_CALL("IWFDescription::GetActivity");
        return has(index) ? handOut(index, activity) : E_INVALIDARG;
    }
    HRESULT FindActivity(LONG, LONG code, IUnknown** activity) override {
        TOOLKIT_CALL("IWFDescription::FindActivity");
        // Remembers the first match and lets a running one replace it. With codes 3, 6, 6 and
        // states 10, 10, 5, a search for 6 gives index 2; if neither of the two ran, it would give
        // index 1.
        LONG found = -1;
        for (LONG i = 0; i < LONG(activities.size()); ++i) {
            const Activity& candidate = *activities[size_t(i)];
            if (candidate.step.code != code)
                continue;
            // ACT_WORKING or ACT_USERSTURN.
            const bool runs = candidate.state == 2 || candidate.state == 5;
            if (found < 0 || runs)
                found = i;
            if (runs)
                break;
        }
        return found < 0 ? E_FAIL : handOut(found, activity);
    }
    HRESULT FindStep(REFGUID, REFGUID, LONG*) override { return E_FAIL; } // comes with the workflow controls
    HRESULT GetStepEntry(LONG, LONG, LONG index, IUnknown** step) override {
        TOOLKIT_CALL("IWFDescription::GetStepEntry");
        return has(index) ? handOut(index, step) : E_FAIL;
    }
    HRESULT GetObject(LONG, IUnknown**) override { return E_FAIL; }

private:
    bool has(LONG index) const { return index >= 0 && size_t(index) < activities.size(); }
    // The index must have passed has() or come from a search, as it is not checked here. The
    // caller gets a reference of its own to release.
    HRESULT handOut(LONG index, IUnknown** activity) {
        return CComPtr<IUnknown>(activities[size_t(index)].p).CopyTo(activity);
    }

    const LONG kind;
    const std::u16string path;
};

} // namespace

CComPtr<IWFDescription> makeDescription(LONG kind, std::vector<WorkflowStep> steps, std::u16string path) {
    return new Description(kind, std::move(steps), std::move(path));
}

void setActivityState(IWFDescription* description, LONG index, LONG state) {
    // A negative index becomes a huge number as size_t and so fails the same comparison as one
    // past the end.
    if (auto* own = dynamic_cast<Description*>(description); own && size_t(index) < own->activities.size())
        own->activities[size_t(index)]->state = state;
}

// Leaves the activity's state alone; ACT_USERSTURN has to be set by setActivityState. A callback
// that has not been reported to yet is replaced and never called.
void giveUserTheTurn(IWFDescription* description, LONG index, LONG page,
                     std::function<void(LONG result)> report) {
    auto* own = dynamic_cast<Description*>(description);
    if (!own || size_t(index) >= own->activities.size())
        return;
    Activity& activity = *own->activities[size_t(index)];
    activity.step.parameters->PutItem("crPage", makeValue(page));
    activity.onReport = std::move(report);
}

} // namespace HM
