/*
 * Lists the zones of the page, shows or hides them and selects what they hold. Zones drawn by the
 * user are read from the page's zone list, while those found by recognition are gathered from the
 * elements that carry their ids. Both end up as nodes directly under one root, and the other
 * methods work from the node's id. Which zones are hidden is kept in the session, not in the
 * nodes.
 */
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLENodes.h"
#include "toolkit/engine/editing/Session.h"

#include <algorithm>
#include <set>

using namespace engine;

namespace {

// The blocks that recognition has found outside the user's zones, which have negative ids, in reading order.
std::vector<std::pair<_LS_OBJID, int>> foundZones(const Session& session) {
    std::vector<std::pair<_LS_OBJID, int>> zones;
    if (!session.page())
        return zones;
    std::set<LONG> seen;
    // Several elements can share a zone, so only the first one adds it. A range that starts below
    // 0 means that the zone has no text.
    for (const NodePlace& place : session.tree().nodes())
        if (place.zone < 0 && seen.insert(place.zone).second)
            zones.emplace_back(_LS_OBJID{session.page()->id.second, place.zone},
                               session.tree().zoneRange(place.zone).start >= 0 ? LLEZoneNode::HasText
                                                                               : LLEZoneNode::NoText);
    return zones;
}

} // namespace

LLEZoneManager::LLEZoneManager(LLEDocument* document) : session(document->session()) {}
// The hidden zones live in the session, which can outlast this manager; without this they would
// stay hidden.
LLEZoneManager::~LLEZoneManager() { session.hiddenZones.clear(); }

LLEZoneManager::Zones LLEZoneManager::present() const {
    Zones zones;
    if (const store::PageRef& page = session.page())
        for (const store::ZoneRef& zone : page->zones->order) {
            const bool hasText = zone->data.type != HM::ZT_IGNORE && zone->data.type != HM::ZT_PICTURE;
            zones.emplace_back(_LS_OBJID{page->id.second, zone->id},
                               hasText ? LLEZoneNode::HasText : LLEZoneNode::NoText);
        }
    return zones;
}

// The user's zones come first, so that each has the index that it has in the image viewer.
LLEZoneNode* LLEZoneManager::GetZoneTree() {
    // Only the user's zones are remembered, so IsModified() notices a change in their number,
    // order or text state, but none in the found zones.
    fetched = present();
    LLEZoneNode* root = tree.reset();
    for (const Zones& zones : {fetched, foundZones(session)})
        for (const auto& [id, state] : zones)
            tree.add(root, id, 0)->state = state;
    return session.page() ? root : nullptr;
}

BOOL LLEZoneManager::IsModified() const { return present() != fetched; }

LLERange LLEZoneManager::GetTextRange(const LLEZoneNode* node) const {
    // Only the root has no parent; it is no zone and gets the default range.
    return node && node->parent ? session.tree().zoneRange(node->id.second) : LLERange();
}

// The root stands for all zones.
BOOL LLEZoneManager::ShowObject(const LLEZoneNode* node, BOOL show) {
    if (!node)
        return FALSE;
    // Hiding or showing a node goes down to its children first. The root's own id is never put
    // among the hidden ones, as it names no zone.
    for (const LLEZoneNode* child = node->First(); child; child = node->After(child))
        ShowObject(child, show);
    if (show)
        session.hiddenZones.erase(node->id.second);
    else if (node->parent)
        session.hiddenZones.insert(node->id.second);
    return TRUE;
}

BOOL LLEZoneManager::SelectObject(const LLEZoneNode* node) {
    if (!node || !node->parent || !session.isPageOpen())
        return FALSE;
    const PageTree& page = session.tree();
    // Text has precedence. A zone without any is selected through the first picture in it, and if
    // there is none either, the selection stays as it is.
    if (const LLERange range = GetTextRange(node); range.start >= 0) {
        session.select(Selection::ofText(page, range.start, range.end));
        return TRUE;
    }
    const auto place = std::ranges::find_if(page.nodes(), [&](const NodePlace& element) {
        return element.zone == node->id.second && element.node->kind == store::LayoutKind::Picture;
    });
    if (place == page.nodes().end())
        return FALSE;
    const LLEObject picture{LLE_OBJECT_PICTURE, 0, 0, place->node->id.second};
    session.select(Selection::between(page, picture, picture).value());
    return TRUE;
}
