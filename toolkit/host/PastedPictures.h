// Pictures that were pasted into the text have pixels of their own, which no bar on the scan covers. So they
// are read after a redaction, too.
#pragma once

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/framework/DocumentModel.h"
#include "toolkit/host/StepContext.h"
#include "toolkit/kernel/ReadPage.h"

#include <vector>

class PastedPictures {
public:
    using Outcome = StepContext::Outcome;

    struct Hidden {
        HM::Texts texts;
        DWORD findFlags = 0;
        bool turnsBlack = false; // else the pictures that show one are only named
    };
    struct Finding {
        store::PageRef page;
        HM::Texts words;
        bool isBlack; // now
    };

    PastedPictures(StepContext& run, HM::DocumentModel& model) : run(run), model(model) {}

    // `then` is called after the last picture, also when that is a stop.
    Outcome read(const store::PageList& pages, Hidden hidden, std::function<Outcome()> then);

    const std::vector<Finding>& findings() const { return found; }
    const store::PageList& unreadPages() const { return unread; }
    ReadFailure failure() const { return reason; } // of the last one of these

private:
    struct Reading;
    void take(const Reading& reading);

    StepContext& run;
    HM::DocumentModel& model;
    std::vector<Finding> found;
    store::PageList unread;
    ReadFailure reason = ReadFailure::NoFailure;
};
