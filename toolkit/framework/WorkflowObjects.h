// Composing workflow descriptions.
#pragma once

#include "toolkit/framework/Objects.h"
#include "toolkit/framework/Workflow.h"

#include <functional>

namespace HM {

struct WorkflowStep {
    LONG code;
    CComPtr<IHMParams> parameters = makeParams();
};
// Kind 0 none, 1 file, 2 built-in. It never changes; activities may change their state.
CComPtr<IWFDescription> makeDescription(LONG kind = 0, std::vector<WorkflowStep> steps = {},
                                        std::u16string path = {});
void setActivityState(IWFDescription* description, LONG index, LONG state);
// The activity shows the page's number as "crPage". `report` is called once, by its Report.
void giveUserTheTurn(IWFDescription* description, LONG index, LONG page,
                     std::function<void(LONG result)> report);

} // namespace HM
