// The zones of a page as document files and zone templates store them.
#pragma once

#include "toolkit/engine/formats/Archive.h"
#include "toolkit/store/Zones.h"

#include <algorithm>
#include <bit>
#include <set>

namespace engine {

template <class Archive>
void transferGrid(Archive& archive, Stored<Archive, store::TableGrid> grid) {
    store::TableGrid::Parts parts = grid.parts();
    archive(parts.across, parts.down, parts.owners);
    // On reading, the parts hold raw values from the archive, so their sizes and values are
    // checked before they are moved into the grid; restore can still refuse them as a whole.
    if constexpr (Archive::reads) {
        archive.require(parts.across.size() <= mostTableColumns && parts.down.size() <= mostTableRows &&
                        std::ranges::all_of(parts.across, isCoordinate) &&
                        std::ranges::all_of(parts.down, isCoordinate) &&
                        std::ranges::all_of(parts.owners, isIdentifier));
        archive.require(grid.restore(std::move(parts)));
    }
}

template <class Archive>
void transferZones(Archive& archive, Stored<Archive, store::Zones> zones) {
    // The archive keeps this flag instead of the two revision numbers: reading turns true into
    // revision 1 and false into 0. recognisedRevision isn't touched here, so the comparison comes
    // out the same again only where it is 0.
    bool changedSinceRecognition = zones.revision != zones.recognisedRevision;
    archive(zones.lastId, changedSinceRecognition);
    archive.require(isIdentifier(zones.lastId));
    std::set<LONG> ids;
    archive.list(zones.order, [&](auto& zone) {
        if constexpr (Archive::reads)
            zone = std::make_shared<store::Zone>();
        store::ZoneData& data = zone->data;
        archive(zone->id, zone->state, data.type, data.content, data.filling, data.module, data.shape,
                data.gridStyle, data.borderStyle);
        transferGrid(archive, data.grid);
        // The insertion fails for a second zone with the same id, so duplicates are refused, as
        // are types with no bit or several bits set.
        archive.require(isIdentifier(zone->id) && ids.insert(zone->id).second &&
                        (zone->state & HM::ZS_ZONE) && std::has_single_bit(DWORD(data.type)) &&
                        isWithin(data.type, HM::ZT_AUTO, HM::ZT_RIGHTVERTICAL) && !data.shape.IsShapeEmpty());
    });
    if constexpr (Archive::reads) {
        zones.revision = zones.lastRevision = changedSinceRecognition;
        // Keeps lastId at or above each id in use: 3 stored beside the ids 2 and 7 becomes 7.
        zones.lastId = std::max(zones.lastId, ids.empty() ? 0 : *ids.rbegin());
    }
}

} // namespace engine
