// The recognition zones of a page, in reading order, with what can be undone. Lengths are twips of the
// picture.
#pragma once

#include "toolkit/store/LLEShape.h"
#include "toolkit/store/TableGrid.h"
#include "toolkit/store/ZoneKinds.h"

#include <deque>
#include <memory>
#include <vector>

namespace HM {
struct IZone;
struct IShape;
} // namespace HM

namespace store {

struct ZoneData {
    LONG type = HM::ZT_AUTO;
    LONG content = 0;
    LONG filling = 1;
    LONG module = 1;
    LLEShape shape;
    // Of tables.
    TableGrid grid;
    LONG gridStyle = HM::LINES_SINGLE;
    LONG borderStyle = HM::LINES_SINGLE;
};

// A zone keeps its record for life: undo brings back the same object.
struct Zone {
    LONG id = 0;
    LONG state = HM::ZS_ZONE; // selection and the like are no part of what can be undone
    ZoneData data;
    bool deleted = false;
    HM::IZone* object = nullptr;
    HM::IShape* shapeObject = nullptr;
};
using ZoneRef = std::shared_ptr<Zone>;
using ZoneOrder = std::vector<ZoneRef>;

class Picture;

// All zones as they were or will be.
struct ZoneSnapshot {
    struct Entry {
        ZoneRef zone;
        ZoneData data;
    };
    std::vector<Entry> entries;
    LONG state = 0; // the page's state bits that can be undone
    int revision = 0;
    std::shared_ptr<Picture> picture; // null in steps that leave it alone
    int pose = 0;                     // of the picture, in which the zones lie there
};

struct Zones {
    ZoneOrder order;
    ZoneOrder recommended;
    bool recommendedKnown = false; // else the picture is analysed when somebody asks

    struct Step {
        LONG kind;
        ZoneSnapshot before, after;
    };
    std::deque<Step> undone, redone;
    LONG lastId = 0;
    int revision = 0, lastRevision = 0;
    int recognisedRevision = 0; // of the page's text
    LONG updateMode = 1;
};

} // namespace store
