// Walking through the zones of a page in reading order.
#pragma once

#include "toolkit/framework/Zones.h"

// Marks zones that the page only recommends, among the bits of a zone's state.
inline constexpr LONG ZS_RECOMMENDED = 0x10;

// Calls `visit(zone)` until it returns false; the zone is empty where the page gives none. Returns whether
// the iteration could begin.
template <class Visit>
bool ForEachZone(const HM::IP<HM::IUserZones>& zones, Visit visit) {
    HM::IP<HM::IZoneIterator> iterator;
    if (!zones || FAILED(zones->CreateIterator(iterator.Out(), 1)) || FAILED(iterator->First()))
        return false;
    for (BOOL done = FALSE; SUCCEEDED(iterator->IsDone(&done)) && !done;) {
        HM::IP<HM::IZone> zone;
        iterator->CurrentItem(zone.Out());
        if (!visit(zone) || FAILED(iterator->Next()))
            break;
    }
    return true;
}

inline HM::IP<HM::IUserZones> GetUserZones(const HM::IP<HM::IPage>& page) { // empty without a page
    HM::IP<HM::IUserZones> zones;
    if (page)
        page->GetUserZones(zones.Out());
    return zones;
}

// Empty while they are still looked for, which takes a second on a scan. PSChanged tells when they are there.
inline HM::IP<HM::IUserZones> GetRecommendedZones(const HM::IP<HM::IPage>& page) {
    HM::IP<HM::IUserZones> zones;
    BOOL bReady = FALSE;
    if (page && SUCCEEDED(page->PrepareRecommendedZones(&bReady)) && bReady)
        page->GetRecommendedZones(zones.Out());
    return zones;
}

inline LONG GetZoneId(const HM::IP<HM::IZone>& zone) { // -1 when it can't be read
    LONG id = -1;
    return zone && SUCCEEDED(zone->GetUniqueId(&id)) ? id : -1;
}
