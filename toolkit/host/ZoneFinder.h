// Looks for the zones that pages recommend, beside the window's thread: one page at a time, the one that was
// asked for last.
#pragma once

#include "toolkit/framework/DocumentModel.h"
#include "toolkit/host/BackgroundJob.h"
#include "toolkit/host/RunPump.h"

#include <memory>
#include <optional>

class ZoneFinder {
public:
    explicit ZoneFinder(HM::DocumentModel& model); // which outlives it, and tells it what is wanted
    ~ZoneFinder();
    ZoneFinder(const ZoneFinder&) = delete;
    ZoneFinder& operator=(const ZoneFinder&) = delete;

private:
    struct Look;

    void want(const store::PageRef& page);
    void begin(const store::PageRef& page);
    void follow();

    HM::DocumentModel& model;
    std::weak_ptr<store::Page> wanted;
    std::optional<RunPump> pump; // from the first look on
    std::shared_ptr<Look> look;
    std::unique_ptr<BackgroundJob> job;
};
