// What follows every redaction: the pictures are read once more, since only they tell whether the right
// places are black.
#pragma once

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/framework/DocumentModel.h"
#include "toolkit/host/StepContext.h"

#include <vector>

class RedactionCheck {
public:
    using Outcome = StepContext::Outcome;

    RedactionCheck(StepContext& run, HM::DocumentModel& model) : run(run), model(model) {}

    Outcome readAgain(std::vector<LLERedactedPage> pages);

private:
    struct SecondReading;
    Outcome report(const std::vector<SecondReading>& readings);

    StepContext& run;
    HM::DocumentModel& model;
};
