/*
 * Answers the model's wish for a page's zones: a PageJob finds them in the picture, and its
 * closing function recommends them to the page. The shared list carries them from one function to
 * the other.
 */
#include "toolkit/host/ZoneFinder.h"

#include "toolkit/framework/ZoneModel.h"
#include "toolkit/kernel/FindZones.h"

ZoneFinder::ZoneFinder(HM::DocumentModel& model) : model(model), look(model) {
    model.onZonesWanted = [this](const store::PageRef& page) {
        const auto zones = std::make_shared<std::vector<store::ZoneData>>();
        look.want(
            page, 0,
            [zones](store::Picture& picture, const auto& goesOn) {
                *zones = KernelFindZones(picture, goesOn);
                return true;
            },
            [this, zones](const store::PageRef& found) {
                HM::ZoneModel(this->model.shared_from_this(), found).recommend(*zones);
            });
    };
}

// The callback holds this object's address, so the model must lose it first.
ZoneFinder::~ZoneFinder() { model.onZonesWanted = nullptr; }
