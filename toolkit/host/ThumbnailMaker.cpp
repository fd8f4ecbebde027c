/*
 * Fills in missing thumbnails with background jobs that share one queue. Painting a page without a
 * thumbnail calls `want`, which queues its picture as urgent; `prepare` queues pages ahead of
 * that. The jobs take pictures until none is left and wake `followJobs` through the pump, which
 * has the finished pages drawn again and starts new jobs if needed.
 */
#include "toolkit/host/ThumbnailMaker.h"

#include <algorithm>
#include <deque>
#include <mutex>
#include <thread>

// Shared with the jobs.
struct ThumbnailMaker::Queue {
    using Picture = std::weak_ptr<store::Picture>;
    std::mutex lock;
    // Weak, so that a picture that is dropped meanwhile isn't kept alive for its thumbnail.
    std::deque<Picture> urgent, others;

    void add(std::deque<Picture>& pictures, const Picture& picture) {
        const std::lock_guard guard(lock);
        pictures.push_back(picture);
    }
    std::optional<Picture> next() {
        const std::lock_guard guard(lock);
        std::optional<Picture> picture;
        if (!urgent.empty()) {
            // The latest request first, since it is most likely still in view; the others keep
            // their order.
            picture = std::move(urgent.back());
            urgent.pop_back();
        } else if (!others.empty()) {
            picture = std::move(others.front());
            others.pop_front();
        }
        return picture;
    }
    size_t size() {
        const std::lock_guard guard(lock);
        return urgent.size() + others.size();
    }
};

ThumbnailMaker::ThumbnailMaker(HM::DocumentModel& model) : model(model), queue(std::make_shared<Queue>()) {
    model.onThumbnailWanted = [this](const store::PageRef& page) { want(page); };
}

ThumbnailMaker::~ThumbnailMaker() {
    // The function set by the constructor holds `this`.
    model.onThumbnailWanted = nullptr;
    for (const auto& job : jobs) // all before waiting for the first
        job->cancel();
}

void ThumbnailMaker::prepare(const store::PageList& pages) {
    for (const store::PageRef& page : pages)
        if (page->picture)
            queue->add(queue->others, page->picture);
    startJobs();
}

void ThumbnailMaker::want(const store::PageRef& page) {
    // A page that is painted again while it waits isn't queued twice.
    const auto isPage = [&](const std::weak_ptr<store::Page>& other) { return other.lock() == page; };
    if (std::ranges::any_of(drawnWithout, isPage))
        return;
    drawnWithout.push_back(page);
    queue->add(queue->urgent, page->picture);
    startJobs();
}

void ThumbnailMaker::startJobs() {
    // The number of cores may be reported as 0, which becomes 1.
    const size_t most = std::clamp(std::thread::hardware_concurrency(), 1u, 8u);
    if (!pump)
        pump.emplace([this] { followJobs(); });
    // No more jobs than pictures: with 3 waiting, none at work and 8 allowed, 3 start. A job that
    // finds the queue empty just ends.
    for (size_t waiting = queue->size(); jobs.size() < most && waiting > 0; --waiting)
        jobs.push_back(std::make_unique<BackgroundJob>(
            [queue = queue, side = model.thumbnailSide(),
             wake = pump->requestFromAnyThread()](const BackgroundJob::Progress& progress) {
                while (progress(0)) {
                    const auto next = queue->next();
                    if (!next)
                        return;
                    if (const auto picture = next->lock()) {
                        picture->thumbnail(side);
                        wake();
                    }
                }
            },
            pump->requestFromAnyThread()));
}

// A job may have ended just before something was added to the queue.
void ThumbnailMaker::followJobs() {
    std::erase_if(jobs, [](const auto& job) { return job->isDone(); });
    store::PageList ready;
    std::erase_if(drawnWithout, [&](const std::weak_ptr<store::Page>& weak) {
        const store::PageRef page = weak.lock();
        const bool isThere = page && page->picture && page->picture->hasThumbnail(model.thumbnailSide());
        if (isThere && page->document == &model.data)
            ready.push_back(page);
        // Pages that have gone or have their thumbnail are forgotten, also those that moved to
        // another document, which aren't announced here.
        return !page || isThere;
    });
    if (queue->size() > 0)
        startJobs();
    else if (jobs.empty())
        drawnWithout.clear();                   // memory was short: the next painting asks again
    const auto kept = model.shared_from_this(); // a handler may close the document
    // Works on locals alone, as `this` may have gone with the document after the first handler.
    for (const store::PageRef& page : ready)
        if (page->document == &kept->data)
            kept->stateChanged(*page, page->state);
}
