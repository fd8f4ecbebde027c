// Editing the zones of a page: each successful edit is one undo step, and tells the views what has changed.
// Zones never overlap.
#pragma once

#include "toolkit/framework/DocumentModel.h"
#include "toolkit/framework/Zones.h"

#include <functional>

namespace HM {

class ZoneModel {
public:
    ZoneModel(std::shared_ptr<DocumentModel> model, store::PageRef page)
        : model(std::move(model)), page(std::move(page)) {}

    const std::shared_ptr<DocumentModel> model;
    const store::PageRef page;
    store::Zones& zones() const { return *page->zones; }

    // Change kinds, as the views name them in their undo commands.
    enum Kind : LONG {
        SetPicture = 4,
        DeleteZones = 5,
        InsertLine = 7,
        MoveLine = 8,
        DeleteLine = 9,
        DeleteAllLines = 10,
        CreateZone = 11,
        SetShape = 13,
        SetType = 14,
        SetContent = 15,
        SetGrid = 16,
        SetBorder = 17,
        SetModule = 18,
        SetFilling = 19,
        SetOrder = 20,
        SetBackground = 21
    };

    HRESULT create(const RECT& place, LONG type, bool detectLines);
    // In place of all that are there, as one step; none when the page has just these already.
    HRESULT replaceAll(const std::vector<store::ZoneData>& wanted, bool background);
    HRESULT setShape(const store::ZoneRef& zone, const LLEShape& shape);
    HRESULT remove(const store::ZoneRef& zoneOrSelected);
    HRESULT setType(const store::ZoneRef& zoneOrSelected, LONG type);
    // One property of the zone, or of all selected ones.
    HRESULT set(Kind kind, const store::ZoneRef& zoneOrSelected,
                const std::function<void(store::ZoneData&)>& change);
    HRESULT editGrid(Kind kind, const store::ZoneRef& table, const GridModParams* line);
    HRESULT removeAllLines(const store::ZoneRef& table);
    HRESULT setOrder(const std::vector<LONG>& ids);
    HRESULT setBackground(bool process);
    // Puts it in place of the page's, from which it was turned to the right by that angle. The places of text
    // and zones go with it.
    HRESULT enhance(std::shared_ptr<store::Picture> picture, double radians = 0);
    HRESULT check() const;
    HRESULT undo();
    HRESULT redo();

    // The picture was turned from what it was: quarter turns to the right, then upside down.
    void turn(const store::Picture& former, int quarters, bool upsideDown);
    // Puts the picture that this turn has made from the page's in its place, for good.
    void straighten(std::shared_ptr<store::Picture> picture, const store::Turn& turn);
    const store::ZoneOrder& recommended(); // looks for them when they aren't known
    void recommend(const std::vector<store::ZoneData>& found);

private:
    using Step = store::Zones::Step;

    store::ZoneSnapshot snapshot() const;
    store::ZoneOrder chosen(const store::ZoneRef& zoneOrSelected) const; // without locked ones
    // Changes the zones to `next`; returns the result of the edit.
    HRESULT carryOut(Kind kind, store::ZoneSnapshot next);
    void apply(LONG kind, store::ZoneSnapshot next);
    void takeAlong(std::vector<store::ZoneSnapshot::Entry>& zones, const store::Turn& turn) const;
    HRESULT repeat(std::deque<Step>& from, std::deque<Step>& to, store::ZoneSnapshot Step::*target);
    HRESULT answer() const { return zones().updateMode == UPDATE_PROCESS ? check() : S_OK; }
    // Without what other zones cover. False when nothing is left, or one would lie inside the other.
    bool fit(LLEShape& shape, const store::Zone* self) const;
    RECT pageArea() const;
    LONG stateWith(bool background) const;
    store::TableGrid gridOf(const LLEShape& shape, bool detectLines) const;
};

} // namespace HM
