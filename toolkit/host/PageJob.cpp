/*
 * Runs one job at a time for the latest request. want() puts the request in `wanted`, begin()
 * copies it to `running` and starts the job, and follow(), called through the pump, takes the
 * result over and begins what is still wanted. Requests that were replaced before they began are
 * dropped.
 */
#include "toolkit/host/PageJob.h"

#include <utility>

struct PageJob::Task {
    const std::weak_ptr<store::Page> page;
    const int variant;
    const Work work;
    const Finish finish;
    std::shared_ptr<store::Picture> picture = {}; // the page's, when the work began
    bool isStopped = false, hasResult = false;    // written by the job

    // Null when the page is gone, belongs to another document or has no picture.
    store::PageRef pageIn(const HM::DocumentModel& model) const {
        const store::PageRef present = page.lock();
        return present && present->document == &model.data && present->picture ? present : nullptr;
    }
    bool isOf(const store::PageRef& other, int otherVariant) const {
        return other && other == page.lock() && other->picture == picture && variant == otherVariant;
    }
};

void PageJob::want(const store::PageRef& page, int variant, Work work, Finish finish) {
    // If the running job already does the same, it goes on, and follow() lets its result serve
    // this request.
    wanted = std::make_shared<Task>(Task{page, variant, std::move(work), std::move(finish)});
    if (!job)
        begin();
    else if (!running->isOf(page, variant))
        job->cancel();
}

void PageJob::begin() {
    const store::PageRef page = wanted->pageIn(model);
    if (!page)
        return;
    if (!pump)
        pump.emplace([this] { follow(); });
    // A copy, because want() may replace `wanted` while the job writes to its own task.
    running = std::make_shared<Task>(*wanted);
    running->picture = page->picture;
    job = std::make_unique<BackgroundJob>(
        [task = running](const BackgroundJob::Progress& progress) {
            const auto goesOn = [&] { return progress(0); };
            task->hasResult = task->work(*task->picture, goesOn);
            // Asked after the work, so a cancel that came during it discards the result.
            task->isStopped = !goesOn();
        },
        pump->requestFromAnyThread());
}

void PageJob::follow() {
    if (!job || !job->isDone())
        return;
    job = nullptr;
    const std::shared_ptr<Task> done = std::exchange(running, nullptr);
    const auto kept = model.shared_from_this(); // a handler may close the document
    const store::PageRef page = done->pageIn(model);
    const bool counts = !done->isStopped && done->isOf(page, done->variant);
    // A request that this result doesn't answer stays in `wanted` and begins now.
    if (counts && done->isOf(wanted->page.lock(), wanted->variant))
        wanted = nullptr;
    else
        begin();
    if (!counts || !done->hasResult)
        return;
    if (done->finish)
        done->finish(page);
    // Through `kept`, as the handler may have ended this object along with the document.
    kept->stateChanged(*page, page->state);
}
