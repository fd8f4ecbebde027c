#include "toolkit/host/ZoneFinder.h"

#include "toolkit/framework/ZoneModel.h"
#include "toolkit/kernel/FindZones.h"

#include <utility>

// Shared with the job. Its result counts only while the page has the same picture.
struct ZoneFinder::Look {
    const std::weak_ptr<store::Page> page;
    const std::shared_ptr<store::Picture> picture;
    std::vector<store::ZoneData> zones = {};
    bool isStopped = false;

    bool isOf(const store::PageRef& other) const {
        return other && other == page.lock() && other->picture == picture;
    }
};

ZoneFinder::ZoneFinder(HM::DocumentModel& model) : model(model) {
    model.onZonesWanted = [this](const store::PageRef& page) { want(page); };
}

ZoneFinder::~ZoneFinder() { model.onZonesWanted = nullptr; }

void ZoneFinder::want(const store::PageRef& page) {
    wanted = page;
    if (!job)
        begin(page);
    else if (!look->isOf(page))
        job->cancel();
}

void ZoneFinder::begin(const store::PageRef& page) {
    if (!pump)
        pump.emplace([this] { follow(); });
    look = std::make_shared<Look>(Look{page, page->picture});
    job = std::make_unique<BackgroundJob>(
        [look = look](const BackgroundJob::Progress& progress) {
            const auto goesOn = [&] { return progress(0); };
            look->zones = KernelFindZones(*look->picture, goesOn);
            look->isStopped = !goesOn();
        },
        pump->requestFromAnyThread());
}

void ZoneFinder::follow() {
    if (!job || !job->isDone())
        return;
    job = nullptr;
    const std::shared_ptr<Look> done = std::exchange(look, nullptr);
    const auto kept = model.shared_from_this(); // a handler may close the document
    const store::PageRef page = done->page.lock(), next = std::exchange(wanted, {}).lock();
    const bool counts = !done->isStopped && done->isOf(page) && page->document == &model.data;
    if (counts)
        HM::ZoneModel(kept, page).recommend(done->zones);
    if (next && next->document == &model.data)
        model.hasRecommendedZones(next); // or asks for them again
    if (counts)
        kept->stateChanged(*page, page->state);
}
