/*
 * Passes the model's requests for pixels to a PageJob, with the level as its variant.
 */
#include "toolkit/host/PictureUnpacker.h"

PictureUnpacker::PictureUnpacker(HM::DocumentModel& model) : model(model), work(model) {
    model.onPixelsWanted = [this](const store::PageRef& page, int level) {
        work.want(page, level, [level](const store::Picture& picture, const auto&) {
            return picture.unpack(level) ||
                   picture.isDamaged(); // if memory was short, the next painting asks again
        });
    };
}

// The handler holds `this`, so it must not outlive the object.
PictureUnpacker::~PictureUnpacker() { model.onPixelsWanted = nullptr; }
