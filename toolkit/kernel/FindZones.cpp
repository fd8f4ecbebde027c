/*
 * Turns what the page reader sees into zones, and lets a table zone add its ruled lines to a grid.
 * For zones, a picture that is too fine is first reduced, then read for its layout, and each
 * element becomes a zone whose shape is cut against the earlier ones. The order of the elements
 * therefore decides which zone keeps a disputed area.
 */
#include "toolkit/kernel/FindZones.h"

#include "toolkit/kernel/reading/PageReader.h"
#include "toolkit/support/OrNothing.h"

using namespace reading;
using store::LayoutKind;

void KernelFindTableLines(store::Picture& picture, const RECT& place, store::TableGrid& grid) {
    toolkit::orNothing([&] {
        TableZone(Cutout(picture), place).addLines(grid);
        return true;
    });
}

// A finer picture shows no more zones, but takes seconds longer. Null: it is coarse enough.
static std::shared_ptr<store::Picture> withEnoughDpi(const store::Picture& picture) {
    constexpr int enough = 300;
    const int dpi = std::max(picture.xDpi, picture.yDpi);
    // The pixels are fetched only when a reduction is due. If there are none, the result is null
    // and the caller goes on with the original.
    const store::Pixels pixels = dpi > enough ? picture.pixels() : store::Pixels();
    const auto reduced = [&](int value) { return std::max(1, MulDiv(value, enough, dpi)); };
    // Size and resolution shrink by the same factor, so places in twips stay valid: 5000 pixels at
    // 600 dpi become 2500 at 300. The minimum of 1 keeps a very thin picture from vanishing.
    return pixels ? store::Picture::from(pixels.scaled({reduced(picture.width()), reduced(picture.height())}),
                                         reduced(picture.xDpi), reduced(picture.yDpi))
                  : nullptr;
}

static std::vector<Element> elementsOf(const store::Picture& picture, const std::function<bool()>& goesOn) {
    try {
        return PageReader(picture, Cutout(picture), {}, [&](int) { return goesOn(); }).read({}, true);
    } catch (ReadFailure) { // it was stopped
        // Elements found before the stop are dropped too, so the caller gets no half-finished
        // list.
        return {};
    }
}

std::vector<store::ZoneData> KernelFindZones(store::Picture& original, const std::function<bool()>& goesOn) {
    return toolkit::orNothing([&] {
        // This pointer owns the reduced picture and must live as long as the reference below.
        const std::shared_ptr<store::Picture> smaller = withEnoughDpi(original);
        const store::Picture& picture = smaller ? *smaller : original;
        std::vector<store::ZoneData> zones;
        for (const Element& element : elementsOf(picture, goesOn)) {
            store::ZoneData zone{HM::ZT_TEXT};
            zone.shape = element.shape;
            zone.grid = element.grid;
            if (element.kind == LayoutKind::Table)
                zone.type = HM::ZT_TABLE;
            else if (element.kind == LayoutKind::Picture)
                zone.type = HM::ZT_PICTURE;
            else if (element.direction != LLE_DIRECTION_HORIZONTAL)
                zone.type = HM::ZT_VERTICAL;
            // Zones don't overlap. Tables and pictures stay rectangles, and text has room beside them.
            const auto keepsShape = [](const store::ZoneData& each) {
                return each.type == HM::ZT_TABLE || each.type == HM::ZT_PICTURE;
            };
            // A new table or picture takes its area from earlier text; otherwise the new zone
            // gives way to the earlier one. A new table is never cut, and a rule line neither cuts
            // nor is cut.
            for (store::ZoneData& earlier : zones)
                if (keepsShape(zone) && !keepsShape(earlier))
                    earlier.shape.Subtract(zone.shape);
                else if (zone.type != HM::ZT_TABLE && element.kind != LayoutKind::RuleLine)
                    zone.shape.Subtract(earlier.shape);
            if (element.kind != LayoutKind::RuleLine)
                zones.push_back(std::move(zone));
        }
        // This waits until the end because a later table or picture can still swallow an earlier
        // text zone whole.
        std::erase_if(zones, [](const store::ZoneData& zone) { return zone.shape.IsShapeEmpty(); });
        return zones;
    });
}
