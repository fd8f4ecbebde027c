// Unpacks the large pictures that views paint, beside the window's thread.
#pragma once

#include "toolkit/host/PageJob.h"

class PictureUnpacker {
public:
    explicit PictureUnpacker(HM::DocumentModel& model); // which outlives it, and tells it what is wanted
    ~PictureUnpacker();
    PictureUnpacker(const PictureUnpacker&) = delete;
    PictureUnpacker& operator=(const PictureUnpacker&) = delete;

private:
    HM::DocumentModel& model;
    PageJob work;
};
