// Work on the pictures of a document's pages that must not hold up the window: beside its thread, on one page
// at a time, the one that was asked for last.
#pragma once

#include "toolkit/framework/DocumentModel.h"
#include "toolkit/host/BackgroundJob.h"
#include "toolkit/host/RunPump.h"

#include <functional>
#include <memory>
#include <optional>

class PageJob {
public:
    // Runs beside the window's thread, and must own all that it touches. False: there is no result.
    using Work = std::function<bool(store::Picture& picture, const std::function<bool()>& goesOn)>;
    // Takes the result over in the window's thread. It is called only while the page has that picture, and
    // PSChanged follows.
    using Finish = std::function<void(const store::PageRef& page)>;

    explicit PageJob(HM::DocumentModel& model) : model(model) {} // which outlives it
    // `variant` tells different results for the same page apart.
    void want(const store::PageRef& page, int variant, Work work, Finish finish = {});

private:
    struct Task;

    void begin();
    void follow();

    HM::DocumentModel& model;
    std::optional<RunPump> pump; // from the first work on
    std::shared_ptr<Task> wanted, running;
    std::unique_ptr<BackgroundJob> job;
};
