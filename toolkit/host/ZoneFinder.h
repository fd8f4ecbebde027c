// Looks for the zones that pages recommend, beside the window's thread.
#pragma once

#include "toolkit/host/PageJob.h"

class ZoneFinder {
public:
    explicit ZoneFinder(HM::DocumentModel& model); // which outlives it, and tells it what is wanted
    ~ZoneFinder();
    ZoneFinder(const ZoneFinder&) = delete;
    ZoneFinder& operator=(const ZoneFinder&) = delete;

private:
    HM::DocumentModel& model;
    PageJob look;
};
