// The recognition zones of a page, in reading order, with what can be undone. Lengths are twips of the
// picture.
#pragma once

#include "toolkit/engine/LLEShape.h"
#include "toolkit/framework/store/TableGrid.h"

#include <deque>
#include <memory>
#include <vector>

namespace HM {
struct IZone;
struct IShape;
} // namespace HM

namespace store {

struct ZoneData {
    LONG type = 1; // automatic
    LONG content = 0;
    LONG filling = 1;
    LONG module = 1;
    LLEShape shape;
    // Of tables.
    TableGrid grid;
    LONG gridStyle = 2;
    LONG borderStyle = 2;
};

// The same record for life: what is undone comes back as the same zone.
struct Zone {
    LONG id = 0;
    LONG state = 1; // selection and the like are no part of what can be undone
    ZoneData data;
    bool deleted = false;
    HM::IZone* object = nullptr;
    HM::IShape* shapeObject = nullptr;
};
using ZoneRef = std::shared_ptr<Zone>;
using ZoneOrder = std::vector<ZoneRef>;

// All zones as they were or will be.
struct ZoneSnapshot {
    struct Entry {
        ZoneRef zone;
        ZoneData data;
    };
    std::vector<Entry> entries;
    LONG background = 0; // the page's state bit for processed backgrounds
    int revision = 0;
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
