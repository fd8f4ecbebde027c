/*
 * Edits the zones of a page so that edits can be undone. An editing method takes a snapshot,
 * changes the copies in it and passes it to carryOut, which records the states before and after
 * and has apply put the new one in force. apply compares old and new, updates zones, page state
 * and picture, and fires the events. undo and redo move a step between two queues and apply one of
 * its two snapshots. Turning and straightening the picture bypass carryOut and empty both queues.
 * Places of zones are in twips of the picture.
 */
#include "toolkit/framework/ZoneModel.h"

#include "platform/core/Rectangles.h"
#include "toolkit/framework/ZoneObjects.h"
#include "toolkit/kernel/FindZones.h"

#include <algorithm>
#include <array>
#include <span>

namespace HM {
namespace {

using platform::heightOf, platform::widthOf;

constexpr size_t undoSteps = 200;
// The bits of the page's state that snapshots carry and undoing restores. apply leaves the others
// as they are, except PS_PENDING, which it works out anew.
constexpr LONG undoneState = PS_BACKGROUND | PS_PREPROCESSED;

// Compares the rectangles in their order, so the same area cut up differently counts as another
// shape.
bool sameShape(const LLEShape& one, const LLEShape& other) {
    return one.GetRectCount() == other.GetRectCount() &&
           std::equal(one.GetRectArray(), one.GetRectArray() + one.GetRectCount(), other.GetRectArray(),
                      [](const RECT& a, const RECT& b) { return EqualRect(&a, &b); });
}

// Combines a flag for each kind of difference: a new type along with a new grid gives ZC_TYPE |
// ZC_GRID. Zero means equal, by which callers avoid undo steps that change nothing.
LONG differences(const store::ZoneData& old, const store::ZoneData& now) {
    return (old.type != now.type ? ZC_TYPE : 0) | (old.content != now.content ? ZC_CONTENT : 0) |
           (sameShape(old.shape, now.shape) ? 0 : ZC_SHAPE) | (old.filling != now.filling ? ZC_FILLING : 0) |
           (old.module != now.module ? ZC_MODULE : 0) |
           (old.grid == now.grid && old.gridStyle == now.gridStyle && old.borderStyle == now.borderStyle
                ? 0
                : ZC_GRID);
}

} // namespace

LONG ZoneModel::stateWith(bool background) const {
    // Keeps PS_PREPROCESSED as it is and sets PS_BACKGROUND from the argument alone.
    return (page->state & undoneState & ~PS_BACKGROUND) | (background ? PS_BACKGROUND : 0);
}

RECT ZoneModel::pageArea() const {
    const SIZE size = page->picture->sizeInTwips();
    return {0, 0, size.cx, size.cy};
}

// An entry refers to the zone itself but copies its data, so changing an entry does not touch the
// page before apply. The picture stays unset; carryOut and the methods that replace the picture
// fill it in.
store::ZoneSnapshot ZoneModel::snapshot() const {
    store::ZoneSnapshot now;
    for (const auto& zone : zones().order)
        now.entries.push_back({zone, zone->data});
    now.state = page->state & undoneState;
    now.revision = zones().revision;
    now.pose = page->poses.present();
    return now;
}

// A null reference means the selected zones. Locked zones are left out either way, and a deleted
// one is no longer in the order, so the result may be empty.
store::ZoneOrder ZoneModel::chosen(const store::ZoneRef& zoneOrSelected) const {
    store::ZoneOrder result;
    std::copy_if(zones().order.begin(), zones().order.end(), std::back_inserter(result),
                 [&](const auto& zone) {
                     const bool meant = zoneOrSelected ? zone == zoneOrSelected : zone->state & ZS_SELECTED;
                     return meant && !(zone->state & ZS_LOCKED);
                 });
    return result;
}

// Upright zones that go with the picture may get into each other's way, or beyond the page. They lay apart,
// so each goes as far as it can, and on when the others have made room.
void ZoneModel::takeAlong(std::vector<store::ZoneSnapshot::Entry>& zones, const store::Turn& turn) const {
    if (turn.isNone())
        return;
    using Side = LONG RECT::*;
    // Pointers to members let one calculation serve both directions. Along the horizontal axis,
    // start and end are left and right, and the cross sides are top and bottom.
    struct Axis {
        Side start, end, crossStart, crossEnd;
    };
    constexpr Axis axes[] = {{&RECT::left, &RECT::right, &RECT::top, &RECT::bottom},
                             {&RECT::top, &RECT::bottom, &RECT::left, &RECT::right}};
    const auto partsOf = [](const LLEShape& shape) {
        return std::span(shape.GetRectArray(), size_t(shape.GetRectCount()));
    };
    const RECT area = pageArea();
    // Shortens a wished way, positive to the right or down, to what is free. With a right edge at
    // 900 on a page 1000 wide, a way of 300 becomes 100; an obstacle beside it that starts at 950
    // makes that 50. A shape already beyond the page gets 0 that way and is not pulled back.
    const auto freeWay = [&](const LLEShape& shape, const Axis& axis, int way) {
        way = way > 0 ? std::min(way, std::max(int(area.*axis.end - shape.bound.*axis.end), 0))
                      : std::max(way, std::min(int(area.*axis.start - shape.bound.*axis.start), 0));
        for (const auto& other : zones)
            for (const RECT& obstacle : partsOf(other.data.shape))
                for (const RECT& part : partsOf(shape)) {
                    // Strict comparisons: parts that merely touch along the cross axis can slide
                    // past each other.
                    const bool isBeside = obstacle.*axis.crossStart < part.*axis.crossEnd &&
                                          part.*axis.crossStart < obstacle.*axis.crossEnd;
                    const int ahead = obstacle.*axis.start - part.*axis.end,
                              behind = obstacle.*axis.end - part.*axis.start;
                    if (&other.data.shape == &shape || !isBeside)
                        continue;
                    // A distance ahead cannot be negative here, so it limits ways forward and
                    // leaves ways back alone; the test for what lies behind mirrors this. An
                    // obstacle that already overlaps the part passes neither test and does not
                    // hold it.
                    if (ahead >= 0)
                        way = std::min(way, ahead);
                    if (behind <= 0)
                        way = std::max(way, behind);
                }
        return way;
    };

    // The way each zone still has to go, horizontal first. It is reduced as the zone moves.
    std::vector<std::array<int, 2>> ways;
    for (const auto& zone : zones) {
        const POINT way = turn.wayOf(zone.data.shape.bound);
        ways.push_back({way.x, way.y});
    }
    bool goesOn = true;
    // Goes on until a round moves nothing, at most one round more than there are zones. If two
    // zones both go 100 to the right and the rear one has 20 free, it moves 20, the front one 100,
    // and the second round gives the rear one its remaining 80.
    for (size_t round = 0; std::exchange(goesOn, false) && round <= zones.size(); ++round)
        for (size_t i = 0; i < zones.size(); ++i)
            for (const int along : {0, 1})
                if (const int way = freeWay(zones[i].data.shape, axes[along], ways[i][along])) {
                    zones[i].data.shape.Offset(along == 0 ? way : 0, along == 0 ? 0 : way);
                    ways[i][along] -= way;
                    goesOn = true;
                }
}

// Puts a snapshot in force, for new edits as well as for undo and redo. Steps are recorded by the
// callers, not here.
void ZoneModel::apply(LONG kind, store::ZoneSnapshot next) {
    // Without a picture of its own, the snapshot is laid over the present one, so its zones first
    // follow the turns made since its pose. With a picture, the page goes back to that pose
    // further down, and the places already fit.
    if (!next.picture)
        takeAlong(next.entries, page->poses.since(next.pose));
    const bool movesZones = std::ranges::any_of(
        next.entries, [](const auto& entry) { return differences(entry.zone->data, entry.data) != 0; });
    // A change of the background fires no zone events, and a new picture does so just when the
    // data of some zone changes with it.
    const bool ofZones = kind != SetBackground && (kind != SetPicture || movesZones);
    if (ofZones)
        model->fire(EN_PREPAREZONESCHANGED);
    const store::ZoneSnapshot before = snapshot(); // handlers may have edited zones as well

    const auto changed = makeVector();
    const auto note = [&](const store::ZoneRef& zone, LONG flags) {
        if (flags)
            changed->PushBack(makeValue(CComPtr<IUnknown>(makeModZone(zone, flags).p)), 1);
    };
    store::ZoneOrder order;
    for (const auto& entry : next.entries) {
        // A zone that was not on the page before is reported as ZC_NEW, even if undoing a deletion
        // brings it back.
        const auto old = std::find_if(before.entries.begin(), before.entries.end(),
                                      [&](const auto& candidate) { return candidate.zone == entry.zone; });
        // Undoing brings back the same object, which still bears the mark from its deletion.
        entry.zone->deleted = false;
        entry.zone->data = entry.data;
        order.push_back(entry.zone);
        note(entry.zone, old == before.entries.end() ? ZC_NEW : differences(old->data, entry.data));
    }
    for (const auto& entry : before.entries)
        if (std::find(order.begin(), order.end(), entry.zone) == order.end()) {
            // Marked, not destroyed: steps that can be undone still refer to the object, and other
            // holders can tell by the mark that it has left the page.
            entry.zone->deleted = true;
            note(entry.zone, ZC_DELETED);
        }
    zones().order = std::move(order);
    zones().revision = next.revision;
    model->data.modified = true;

    // Undoing restores the older revision too. If the page was recognised at revision 5, an edit
    // to 6 makes it pending, and undoing back to 5 makes it current again without another
    // recognition.
    const bool pending = (page->state & PS_RECOGNISED) && next.revision != zones().recognisedRevision;
    const LONG state = (page->state & ~(undoneState | PS_PENDING)) | next.state | (pending ? PS_PENDING : 0);
    const LONG old = std::exchange(page->state, state);
    if (next.picture) {
        page->goToPose(next.pose);
        model->setPicture(*page, next.picture);
    }
    // Fired once order, data, state and picture are in place, so handlers see the finished result.
    if (ofZones)
        model->fire(EN_ZONESCHANGED, {{EPN_PAGE, CComPtr<IUnknown>(pageObject(*model, page).p)},
                                      {EPN_MODZONEVECTOR, CComPtr<IUnknown>(changed.p)}});
    if (old != state)
        model->stateChanged(*page, old);
}

HRESULT ZoneModel::carryOut(Kind kind, store::ZoneSnapshot next) {
    if (!page->document)
        return E_FAIL;
    // The counter never goes back, unlike the revision in force. An edit after an undo thus cannot
    // get the number of the undone state and pass for recognised.
    next.revision = ++zones().lastRevision;
    // The state before must be recorded ahead of apply, which overwrites the data of the zones.
    zones().undone.push_back({kind, snapshot(), next});
    // The former picture is kept just for steps that replace it; other steps leave the picture
    // alone when undone.
    if (next.picture)
        zones().undone.back().before.picture = page->picture;
    // A new edit starts from another state than the undone steps did, so they can no longer be
    // redone.
    zones().redone.clear();
    if (zones().undone.size() > undoSteps)
        zones().undone.pop_front();
    apply(kind, next);
    return answer();
}

HRESULT ZoneModel::check() const {
    // A pending page still counts as fresh in the update modes other than UPDATE_PROCESS.
    const bool fresh = (page->state & PS_RECOGNISED) &&
                       (zones().updateMode != UPDATE_PROCESS || !(page->state & PS_PENDING));
    return fresh ? S_OK : HM_E_PAGENOTRECOGNISED;
}

// Cuts the shape down to the page and to what other zones leave free. It fails if the shape and
// another zone lie one in the other, or if the rest is no single usable piece. The shape may be
// changed even on failure, so callers pass a copy.
bool ZoneModel::fit(LLEShape& shape, const store::Zone* self) const {
    LLEShape inside = shape;
    LLEShape beyond = shape;
    // Two subtractions make the intersection with the page: of 900 to 1100 on a page 1000 wide,
    // 1000 to 1100 lies beyond and 900 to 1000 is left.
    beyond.Subtract(pageArea());
    inside.Subtract(beyond);
    for (const auto& other : zones().order) {
        // A zone being reshaped must not be blocked by its own former place.
        if (other.get() == self)
            continue;
        if (inside.ShapeInShape(other->data.shape) || other->data.shape.ShapeInShape(inside))
            return false;
        inside.Subtract(other->data.shape);
    }
    shape = inside;
    return LLEPolyShape(shape).IsPizzaBox(); // pieces could be neither moved nor resized
}

// The grid covers the bounding rectangle. Lines are searched for in the picture on request;
// otherwise the grid is left as constructed.
store::TableGrid ZoneModel::gridOf(const LLEShape& shape, bool detectLines) const {
    store::TableGrid grid(widthOf(shape.bound), heightOf(shape.bound));
    if (detectLines && page->picture)
        KernelFindTableLines(*page->picture, shape.bound, grid);
    return grid;
}

HRESULT ZoneModel::create(const RECT& place, LONG type, bool detectLines) {
    store::ZoneData data;
    data.type = type ? type : ZT_AUTO;
    data.shape = place;
    // Must follow fit, which may cut a corner out of the rectangle where a neighbour lies; a table
    // cannot have such a shape.
    if (!page->picture || IsRectEmpty(&place) || !fit(data.shape, nullptr) ||
        (data.type == ZT_TABLE && data.shape.IsIrregular()))
        return HM_E_ZONEREFUSED;
    if (data.type == ZT_TABLE)
        data.grid = gridOf(data.shape, detectLines);
    auto zone = std::make_shared<store::Zone>();
    zone->id = ++zones().lastId;
    auto next = snapshot();
    next.entries.push_back({zone, std::move(data)});
    return carryOut(CreateZone, std::move(next));
}

HRESULT ZoneModel::replaceAll(const std::vector<store::ZoneData>& wanted, bool background) {
    store::ZoneSnapshot next{.state = stateWith(background)};
    const auto isSame = [](const store::ZoneRef& zone, const store::ZoneData& data) {
        return differences(zone->data, data) == 0;
    };
    // The same zones in the same order and with the same background leave no undo step. Otherwise
    // all zones are replaced by new objects with new ids, even those whose data stay equal.
    if (next.state == (page->state & undoneState) && std::ranges::equal(zones().order, wanted, isSame))
        return S_OK;
    for (const store::ZoneData& data : wanted) {
        const auto zone = std::make_shared<store::Zone>();
        zone->id = ++zones().lastId;
        next.entries.push_back({zone, data});
    }
    return carryOut(CreateZone, std::move(next));
}

HRESULT ZoneModel::setShape(const store::ZoneRef& zone, const LLEShape& shape) {
    // Works on a copy, as fit changes its argument. A table is refused if its neighbours would
    // leave it irregular.
    LLEShape fitted = shape;
    if (!zone || zone->deleted || (zone->state & ZS_LOCKED) || !fit(fitted, zone.get()) ||
        (zone->data.type == ZT_TABLE && fitted.IsIrregular()))
        return HM_E_ZONEREFUSED;
    auto next = snapshot();
    for (auto& entry : next.entries) {
        if (entry.zone != zone)
            continue;
        const RECT old = entry.data.shape.bound, now = fitted.bound;
        entry.data.shape = fitted;
        // The grid needs the shift of its origin besides the new size. If the left edge goes from
        // 100 to 140 and the right one stays at 500, it gets a width of 360 and a shift of 40.
        if (entry.data.type == ZT_TABLE)
            entry.data.grid.resize(widthOf(now), heightOf(now), now.left - old.left, now.top - old.top);
    }
    return carryOut(SetShape, std::move(next));
}

HRESULT ZoneModel::remove(const store::ZoneRef& zoneOrSelected) {
    const auto going = chosen(zoneOrSelected);
    if (going.empty())
        return HM_E_ZONEREFUSED;
    auto next = snapshot();
    std::erase_if(next.entries, [&](const auto& entry) {
        return std::find(going.begin(), going.end(), entry.zone) != going.end();
    });
    return carryOut(DeleteZones, std::move(next));
}

// Runs the change on the copies of the chosen zones and compares them with the zones themselves.
// If none differs, it succeeds without an undo step or an event.
HRESULT ZoneModel::set(Kind kind, const store::ZoneRef& zoneOrSelected,
                       const std::function<void(store::ZoneData&)>& change) {
    const auto touched = chosen(zoneOrSelected);
    if (touched.empty())
        return HM_E_ZONEREFUSED;
    auto next = snapshot();
    LONG changes = 0;
    for (auto& entry : next.entries)
        if (std::find(touched.begin(), touched.end(), entry.zone) != touched.end()) {
            change(entry.data);
            changes |= differences(entry.zone->data, entry.data);
        }
    return changes ? carryOut(kind, std::move(next)) : S_OK;
}

HRESULT ZoneModel::setType(const store::ZoneRef& zoneOrSelected, LONG type) {
    // The bounding rectangle of an irregular zone may lie over its neighbours.
    if (type == ZT_TABLE)
        for (const auto& zone : chosen(zoneOrSelected)) {
            // The whole bounding rectangle must be free. If fit refuses it or cuts anything off,
            // no zone is changed, even if others of the selection would do.
            LLEShape bound(zone->data.shape.bound);
            if (!fit(bound, zone.get()) || !sameShape(bound, LLEShape(zone->data.shape.bound)))
                return HM_E_ZONEREFUSED;
        }
    return set(SetType, zoneOrSelected, [&](store::ZoneData& data) {
        // A zone that is a table already keeps its grid and lines.
        if (type == ZT_TABLE && data.type != ZT_TABLE) {
            data.shape = LLEShape(data.shape.bound);
            data.grid = gridOf(data.shape, false);
        }
        data.type = type;
    });
}

HRESULT ZoneModel::editGrid(Kind kind, const store::ZoneRef& table, const GridModParams* line) {
    if (!line)
        return E_INVALIDARG;
    if (!table || table->deleted || table->data.type != ZT_TABLE || (table->state & ZS_LOCKED))
        return HM_E_ZONEREFUSED;
    using store::TableGrid;
    // Edited as a copy, so that a refused operation leaves the table alone and returns S_FALSE
    // without an undo step.
    TableGrid grid = table->data.grid;
    const auto direction = line->dir == 1 ? TableGrid::Columns : TableGrid::Rows;
    const TableGrid::Span span{line->begin, line->end};
    // Kinds other than InsertLine and MoveLine remove the line. Inserting goes by position,
    // removing by the line's number, and moving needs both.
    const bool done = kind == InsertLine ? grid.insert(direction, line->pos, span)
                      : kind == MoveLine ? grid.move(direction, line->grid, line->pos, span)
                                         : grid.remove(direction, line->grid, span);
    return done ? set(kind, table, [&](store::ZoneData& data) { data.grid = grid; }) : S_FALSE;
}

HRESULT ZoneModel::removeAllLines(const store::ZoneRef& table) {
    if (!table || table->deleted || table->data.type != ZT_TABLE)
        return HM_E_ZONEREFUSED;
    // Works as a switch: a table with inner lines loses them, and one without gets those found in
    // the picture. A locked table is refused by set.
    const bool detect = !table->data.grid.hasInnerLines();
    return set(DeleteAllLines, table, [&](store::ZoneData& data) { data.grid = gridOf(data.shape, detect); });
}

HRESULT ZoneModel::setOrder(const std::vector<LONG>& ids) {
    auto next = snapshot();
    // Zones missing from the ids share the rank past the end, and the stable sort keeps their
    // mutual order. Zones 1, 2, 3, 4 with ids 3, 1 become 3, 1, 2, 4.
    const auto rank = [&](const store::ZoneSnapshot::Entry& entry) {
        return std::find(ids.begin(), ids.end(), entry.zone->id) - ids.begin();
    };
    std::stable_sort(next.entries.begin(), next.entries.end(),
                     [&](const auto& one, const auto& other) { return rank(one) < rank(other); });
    const bool same = std::equal(next.entries.begin(), next.entries.end(), zones().order.begin(),
                                 [](const auto& entry, const auto& zone) { return entry.zone == zone; });
    return same ? S_OK : carryOut(SetOrder, std::move(next));
}

HRESULT ZoneModel::setBackground(bool process) {
    auto next = snapshot();
    // Compares the state that would result, so setting the present value again adds no undo step.
    if (next.state == stateWith(process))
        return S_OK;
    next.state = stateWith(process);
    return carryOut(SetBackground, std::move(next));
}

HRESULT ZoneModel::enhance(std::shared_ptr<store::Picture> picture, double radians) {
    auto next = snapshot();
    if (radians != 0) {
        const auto straightening = store::Turn::straightening(radians, page->picture->sizeInTwips());
        // The zones must be moved here, since apply does not take them along when a snapshot has
        // its own picture. The page itself goes to the new pose in apply, together with the
        // picture.
        takeAlong(next.entries, straightening);
        next.pose = page->poses.add(straightening);
    }
    next.state |= PS_PREPROCESSED;
    next.picture = std::move(picture);
    return carryOut(SetPicture, std::move(next));
}

HRESULT ZoneModel::undo() { return repeat(zones().undone, zones().redone, &Step::before); }
HRESULT ZoneModel::redo() { return repeat(zones().redone, zones().undone, &Step::after); }

// Serves both directions: takes the latest step of one queue, adds it to the other and applies the
// side that the member pointer selects.
HRESULT ZoneModel::repeat(std::deque<Step>& from, std::deque<Step>& to, store::ZoneSnapshot Step::*target) {
    if (!page->document || from.empty())
        return E_FAIL;
    Step step = std::move(from.back());
    from.pop_back();
    // What has replaced the picture since, such as a redaction, must not be undone with it. The places stay
    // with the picture then.
    const auto& expected = target == &Step::before ? step.after.picture : step.before.picture;
    // With both pictures dropped, apply treats the step as one of zones alone and fits their
    // places to the present picture.
    if (expected && expected != page->picture)
        step.before.picture = step.after.picture = nullptr;
    // Copied, not moved, as apply still needs the step.
    to.push_back(step);
    apply(step.kind, step.*target);
    return answer();
}

void ZoneModel::turn(const store::Picture& former, int quarters, bool upsideDown) {
    const auto turn = store::Turn::quarters(quarters, upsideDown, former.sizeInTwips());
    // Goes to the new pose before the snapshot is taken. The snapshot then bears that pose, and
    // apply does not move the zones a second time after the loop below has turned them.
    page->goToPose(page->poses.add(turn));
    auto next = snapshot();
    for (auto& entry : next.entries) {
        LLEShape shape;
        // Turns the rectangles one by one and unites them, so that an irregular zone keeps its
        // form.
        for (int i = 0; i < entry.data.shape.GetRectCount(); ++i)
            shape.Union(turn.of(entry.data.shape.GetRectArray()[i]));
        entry.data.shape = shape;
        entry.data.grid.turn(quarters, upsideDown);
    }
    // A new revision makes a recognised page with zones pending, as its recognition belongs to the
    // places before the turn.
    next.revision = ++zones().lastRevision;
    zones().undone.clear();
    zones().redone.clear();
    // Without zones there is nothing to put in force, and no event is fired.
    if (!next.entries.empty())
        apply(SetShape, next);
}

// Moves zones and pose as enhance does, but cannot be undone and does not mark the page as
// preprocessed.
void ZoneModel::straighten(std::shared_ptr<store::Picture> picture, const store::Turn& turn) {
    auto next = snapshot();
    takeAlong(next.entries, turn);
    next.pose = page->poses.add(turn);
    next.picture = std::move(picture);
    next.revision = ++zones().lastRevision;
    zones().undone.clear();
    zones().redone.clear();
    apply(SetPicture, std::move(next));
}

const store::ZoneOrder& ZoneModel::recommended() {
    // Searches the picture on the first call and reuses the result. Without a picture the list
    // stays unknown, so a later call can still search.
    if (!zones().recommendedKnown && page->picture)
        recommend(KernelFindZones(*page->picture));
    return zones().recommended;
}

void ZoneModel::recommend(const std::vector<store::ZoneData>& found) {
    // The first result stands, even an empty one; later ones are ignored while the flag is set.
    if (std::exchange(zones().recommendedKnown, true))
        return;
    zones().recommended.clear();
    for (const store::ZoneData& data : found) {
        auto zone = std::make_shared<store::Zone>();
        // Takes ids from the counter of the page's own zones, so the two lists share none. The
        // recommended zones stay out of the page's order.
        zone->id = ++zones().lastId;
        zone->data = data;
        zones().recommended.push_back(std::move(zone));
    }
}

} // namespace HM
