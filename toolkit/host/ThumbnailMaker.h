// Makes the thumbnails of a document's pages on all cores, beside the window's thread: first those that
// painting has asked for, the latest of them before the others.
#pragma once

#include "toolkit/framework/DocumentModel.h"
#include "toolkit/host/BackgroundJob.h"
#include "toolkit/host/RunPump.h"

#include <memory>
#include <optional>

class ThumbnailMaker {
public:
    explicit ThumbnailMaker(HM::DocumentModel& model); // which outlives it, and tells it of painted pages
    ~ThumbnailMaker();
    ThumbnailMaker(const ThumbnailMaker&) = delete;
    ThumbnailMaker& operator=(const ThumbnailMaker&) = delete;

    void prepare(const store::PageList& pages); // before they are painted

private:
    struct Queue;

    void want(const store::PageRef& page);
    void startJobs();
    void followJobs();

    HM::DocumentModel& model;
    const std::shared_ptr<Queue> queue;
    std::vector<std::weak_ptr<store::Page>> drawnWithout; // their tiles are drawn again
    std::optional<RunPump> pump;                          // from the first thumbnail on
    std::vector<std::unique_ptr<BackgroundJob>> jobs;
};
