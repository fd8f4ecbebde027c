// What follows every redaction: the pictures are read once more, since only they tell whether the right
// places are black.
#pragma once

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/framework/DocumentModel.h"
#include "toolkit/host/RunProgress.h"
#include "toolkit/host/StepContext.h"

#include <vector>

class RedactionCheck {
public:
    using Outcome = StepContext::Outcome;

    // Given texts must be nowhere any more. Without any, passages were marked one by one.
    struct Hidden {
        HM::Texts texts;
        DWORD findFlags = 0;
    };

    RedactionCheck(StepContext& run, HM::DocumentModel& model, PageSet& unchecked)
        : run(run), model(model), unchecked(unchecked) {}

    // Pages that show nothing more leave the unchecked ones. A text that is the same before and after
    // was redacted before a stop.
    Outcome readAgain(std::vector<LLERedactedPage> pages, const Hidden& hidden);

private:
    struct SecondReading;
    Outcome report(const std::vector<SecondReading>& readings, const Hidden& hidden);

    StepContext& run;
    HM::DocumentModel& model;
    PageSet& unchecked;
};
