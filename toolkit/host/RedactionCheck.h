// What follows every redaction: the pictures are read once more, since only they tell whether the right
// places are black. What they still show there turns black too, and the text loses it.
#pragma once

#include "toolkit/framework/DocumentModel.h"
#include "toolkit/host/RunProgress.h"
#include "toolkit/host/SecondLook.h"
#include "toolkit/host/StepContext.h"

#include <vector>

class RedactionCheck {
public:
    using Outcome = StepContext::Outcome;

    struct CheckedPage {
        store::PageRef page;
        SecondLook found;
        bool isEdited; // so that the text may have only a part of a name that the picture shows
        bool isBlack;  // what was missed is black now
    };

    RedactionCheck(StepContext& run, HM::DocumentModel& model, PageSet& unchecked)
        : run(run), model(model), unchecked(unchecked) {}

    // A text that is the same before and after has none of the given texts, or was redacted before a stop. In
    // the first case the picture is only read when it shows words that the text lacks, or when somebody has
    // edited the text. Pages that show nothing more leave the unchecked ones. `then` is called after the last
    // page, also when that is a stop.
    Outcome readAgain(std::vector<LLERedactedPage> pages, HiddenTexts hidden, std::function<Outcome()> then);

    const std::vector<CheckedPage>& checkedPages() const { return checked; }
    const store::PageList& unreadPages() const { return unread; } // also after a stop
    ReadFailure failure() const { return reason; }                // of the last one of these

private:
    struct Look;
    Outcome take(std::vector<Look>& looks, const HiddenTexts& hidden, const std::function<Outcome()>& then);
    void hide(const store::PageRef& page, const SecondLook& found);

    StepContext& run;
    HM::DocumentModel& model;
    PageSet& unchecked;
    std::vector<CheckedPage> checked;
    store::PageList unread;
    ReadFailure reason = ReadFailure::NoFailure;
};

// For a search that must miss nothing; `text` is that of the page.
ReadingJob jobToReadAgain(std::shared_ptr<store::Picture> picture, const store::PageText& text,
                          const HM::DocumentModel& model);
// `read` is called on other threads, once for each picture.
StepContext::Outcome
readAllAgain(StepContext& run, const std::vector<std::shared_ptr<store::Picture>>& pictures,
             std::function<void(size_t index, const std::function<bool(int)>& goesOn)> read,
             std::function<StepContext::Outcome()> then);

// The engine changes text and picture in the store, and fires nothing.
void announceRedacted(StepContext& run, HM::DocumentModel& model, const store::PageRef& page);
