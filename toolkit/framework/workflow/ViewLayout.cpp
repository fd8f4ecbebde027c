/*
 * Computes the rectangles of a workflow view once, in the constructor, and then answers questions
 * about them. Measures for the mode come first, then the scroll position, then a loop that places
 * the stations and, in the mixed mode, the object rows beneath them, and at last the buttons that
 * scroll the stations. Painting and hit testing read the same rectangles, so what is drawn and
 * what takes a click agree. The rectangles already include the scrolling; after a change of model
 * or window size a new layout has to be built.
 */
#include "toolkit/framework/workflow/ViewLayout.h"

#include "platform/core/Machine.h"
#include "platform/user/Drawing.h"

#include <algorithm>

namespace HM {
namespace {

using platform::centred;

// Sizes are given for a screen of 96 dpi, and grow with the texts.
int px(int size) { return platform::onThisScreen(size); }
int rowHeight() { return px(20); }
int buttonSize() { return px(14); }
// The lower bound when stations are fitted to the window; below it they overflow and scroll
// instead of shrinking further.
int narrowest() { return px(44); }

// In pixels of this screen. A fieldHeight of 0 means that there is no field below the card, and
// placeStation puts a strip inside it instead.
struct Measures {
    int width, cardHeight, fieldHeight, gap, margin;
    int fieldGap = px(3);
};

// Their gaps are those between the bar's buttons, which don't grow.
Measures sizesInBar(const ViewModel::BarSizes& bar, bool compact) {
    return {.width = bar.button.cx,
            .cardHeight = bar.button.cy,
            .fieldHeight = compact ? 0 : bar.boxHeight,
            .gap = 5,
            .margin = 0,
            .fieldGap = 3};
}

Measures measuresOf(const ViewModel& model) {
    const bool compact = model.mode == WFVMODE_ROW_COMPACT;
    // A bar's sizes count only for the row modes, and there they win over the compact and
    // unlabelled sizes below.
    if (model.barSizes && model.mode != WFVMODE_MIXED && !model.isColumn())
        return sizesInBar(*model.barSizes, compact);
    if (compact)
        return {px(140), px(32), 0, px(14), px(4)};
    if (!model.hasLabels())
        return {narrowest(), px(46), 0, px(20), px(10)};
    // columnWidth is in screen pixels already; another px() would scale it twice.
    return {model.mode == WFVMODE_MIXED ? model.columnWidth : px(150), px(42), px(18), px(20), px(10)};
}

ViewLayout::Station placeStation(POINT corner, const Measures& measures, bool labelled) {
    ViewLayout::Station station{};
    const RECT head{corner.x, corner.y, corner.x + measures.width, corner.y + measures.cardHeight};
    RECT inside = head;
    station.head = head;
    if (measures.fieldHeight > 0) {
        station.progress = {head.left, head.bottom + measures.fieldGap, head.right,
                            head.bottom + measures.fieldGap + measures.fieldHeight};
    } else {
        // The strip takes its height from the card before the picture is sized, so the two don't
        // collide.
        const int stripHeight = px(3), bottom = head.bottom - px(2);
        station.progress = {head.left + px(3), bottom - stripHeight, head.right - px(3), bottom};
        inside.bottom -= stripHeight;
    }
    const int room = platform::height(inside);
    // At 96 dpi, a card of 42 with a field below leaves 42 and gets a picture of 32; a compact
    // card of 32 less a strip of 3 leaves 29 and gets 20.
    const int side = px(room >= px(38) ? 32 : room >= px(26) ? 20 : 16);
    // With a picture of 32 the card needs a width of 84 for a label; the picture then stands
    // centred in the first 44. Otherwise the picture has the whole card, and the label becomes an
    // empty rectangle at its right edge, which no point can hit.
    if (labelled && measures.width >= 2 * side + px(20))
        inside.right = inside.left + side + px(12);
    station.picture = centred(inside, {side, side});
    station.label = {inside.right, inside.top, std::max(inside.right, head.right - px(4)), inside.bottom};
    return station;
}

} // namespace

ViewLayout::ViewLayout(const ViewModel& model, SIZE client) : client(client), vertical(model.isColumn()) {
    const int count = int(model.stationCount());
    Measures measures = measuresOf(model);
    // Shares the window among the stations, less margins and gaps: 4 stations in a bar 415 wide,
    // with gaps of 5, get (415 - 15) / 4 = 100. In a column each has the full width. The check of
    // count also prevents a division by zero.
    if (model.elastic && model.mode != WFVMODE_MIXED && count > 0) {
        const int across = vertical ? 1 : count;
        measures.width =
            std::max(narrowest(), (client.cx - 2 * measures.margin - (across - 1) * measures.gap) / across);
    }
    if (model.mode == WFVMODE_MIXED && client.cx > 0) // the line that makes columns narrower stays in sight
        measures.width =
            std::min(measures.width, std::max(narrowest(), client.cx - measures.margin - measures.gap));
    stationSize = {measures.width,
                   measures.cardHeight +
                       (measures.fieldHeight > 0 ? measures.fieldGap + measures.fieldHeight : 0)};
    // Without stations, stationSize is still valid, but whole and pitch stay 0 and there are no
    // buttons.
    if (count == 0)
        return;
    pitch = (vertical ? stationSize.cy : stationSize.cx) + measures.gap;
    // The last station has no gap behind it. Three of width 150, with gaps of 20 and margins of
    // 10, have a pitch of 170 and a length of 510 - 20 + 20 = 510.
    const int length = count * pitch - measures.gap + 2 * measures.margin;
    whole = vertical ? SIZE{stationSize.cx + 2 * measures.margin, length}
                     : SIZE{length, stationSize.cy + 2 * measures.margin};
    const int farthest = std::max(0, length - (vertical ? client.cy : client.cx));
    // The model's wish may be out of range, for instance after the window grew; the position in
    // use is this one. With mayLeaveRoom it may pass `farthest`, and then no forward button
    // appears.
    scrolled = std::clamp(model.scrolled, 0, model.mayLeaveRoom ? length : farthest);

    for (int i = 0; i < count; ++i) {
        const int along = measures.margin + i * pitch - scrolled;
        Station station =
            placeStation(vertical ? POINT{measures.margin, along} : POINT{along, measures.margin}, measures,
                         model.hasLabels());
        const RECT& head = station.head;
        if (i + 1 < count)
            station.arrow = vertical ? RECT{head.left, along + stationSize.cy, head.right, along + pitch}
                                     : RECT{head.right, head.top, head.right + measures.gap, head.bottom};
        if (model.mode == WFVMODE_MIXED) {
            const int line = head.right + measures.gap / 2;
            station.column = {head.left - px(4), whole.cy, head.right + px(4), client.cy};
            station.gripper = {line - px(3), whole.cy, line + px(3) + 1, client.cy};
        }
        // Has to come before placeObjects, which finds the station by its index in the vector.
        stations.push_back(station);
        if (model.mode == WFVMODE_MIXED)
            placeObjects(model, size_t(i));
    }

    // In the mixed mode the band ends where the columns begin, so these buttons don't cover those
    // of the columns.
    const RECT band = vertical ? RECT{0, 0, whole.cx, client.cy} : RECT{0, 0, client.cx, whole.cy};
    const int size = buttonSize();
    if (scrolled > 0)
        buttons.push_back(vertical ? ScrollButton{WFVHIT_SCROLLUP, {0, 0, band.right, size}, {}}
                                   : ScrollButton{WFVHIT_SCROLLLEFT, {0, 0, size, band.bottom}, {}});
    if (scrolled < farthest)
        buttons.push_back(
            vertical ? ScrollButton{WFVHIT_SCROLLDOWN, {0, band.bottom - size, band.right, band.bottom}, {}}
                     : ScrollButton{WFVHIT_SCROLLRIGHT, {band.right - size, 0, band.right, band.bottom}, {}});
}

// A column that overflows keeps room for a button at each end.
void ViewLayout::placeObjects(const ViewModel& model, size_t index) {
    Station& station = stations[index];
    const std::vector<LONG> items = model.rowsOf(index);
    const int count = int(items.size());
    const RECT column = station.column;
    const int height = rowHeight(), button = buttonSize();
    const bool overflows = count * height > platform::height(column);
    // A column 100 high, with rows of 20 and buttons of 14, holds 5 rows without scrolling, but
    // (100 - 28) / 20 = 3 with it. The minimum of 1 keeps a very low column scrollable.
    rowsPerColumn = std::max(1, (platform::height(column) - 2 * button) / height);
    int last = count, top = column.top;
    if (overflows) {
        const auto wanted = model.hiddenRows.find(index);
        // Clamped so that the last page stays full: of 8 rows with 3 visible, at most 5 are
        // hidden.
        station.hiddenRows = wanted == model.hiddenRows.end()
                                 ? 0
                                 : std::clamp(wanted->second, 0, std::max(0, count - rowsPerColumn));
        last = std::min(count, station.hiddenRows + rowsPerColumn);
        // The room is kept even if no upper button is needed, so rows don't jump when it appears.
        top += button;
        if (station.hiddenRows > 0)
            buttons.push_back({WFVHIT_SCROLLUP, {column.left, column.top, column.right, top}, index});
        if (last < count)
            buttons.push_back({WFVHIT_SCROLLDOWN,
                               {column.left, column.bottom - button, column.right, column.bottom},
                               index});
    }
    for (int i = station.hiddenRows; i < last; ++i, top += height) {
        const LONG item = items[size_t(i)];
        const int left = column.left + (model.findItem(item)->parent ? px(12) : 0), bottom = top + height,
                  picture = left + px(14), side = px(16);
        rows.push_back({item,
                        index,
                        {column.left, top, column.right, bottom},
                        {left, top, picture, bottom},
                        centred({picture, top, picture + side, bottom}, {side, side}),
                        {picture + side + px(4), top, column.right, bottom}});
    }
}

// The order decides where rectangles overlap: buttons lie over stations, and picture and label lie
// inside the head, so the smaller parts are asked first. Stations are reported from 1, with 0 for
// none, and items as node numbers.
WFVHitTest ViewLayout::hitTest(POINT point) const {
    const auto hit = [&](LONG result, std::optional<size_t> station = {}, LONG item = 0) {
        return WFVHitTest{point.x, point.y, result, station ? LONG(*station) + 1 : 0, nodeOf(item)};
    };
    if (const RECT all{0, 0, client.cx, client.cy}; !PtInRect(&all, point))
        return hit(WFVHIT_NOWHERE);
    if (const ScrollButton* button = buttonAt(point))
        return hit(button->direction, button->station);
    for (const Row& row : rows)
        if (PtInRect(&row.whole, point))
            return hit(point.x < row.label.left ? WFVHIT_OBJECTICON : WFVHIT_OBJECTLABEL, row.station,
                       row.item);
    for (size_t i = 0; i < stations.size(); ++i) {
        const Station& station = stations[i];
        const std::pair<RECT, LONG> parts[] = {{station.picture, WFVHIT_STATIONHEAD | WFVHIT_STATIONBUTTON},
                                               {station.label, WFVHIT_STATIONHEAD | WFVHIT_STATIONLABEL},
                                               {station.head, WFVHIT_STATIONHEAD},
                                               {station.progress, WFVHIT_STATIONHEAD},
                                               {station.gripper, WFVHIT_STATIONGRIPPER}};
        for (const auto& [place, result] : parts)
            if (PtInRect(&place, point))
                return hit(result, i);
    }
    return hit(WFVHIT_CLIENT);
}

// Null also for an item that exists but is scrolled out or inside a collapsed file. The pointer is
// valid as long as this layout.
const ViewLayout::Row* ViewLayout::findRow(LONG item) const {
    const auto found = std::ranges::find(rows, item, &Row::item);
    return found == rows.end() ? nullptr : &*found;
}

const ViewLayout::ScrollButton* ViewLayout::buttonAt(POINT point) const {
    const auto found = std::ranges::find_if(
        buttons, [&](const ScrollButton& button) { return PtInRect(&button.place, point); });
    return found == buttons.end() ? nullptr : &*found;
}

// `station` must be a valid index. The result isn't limited to the farthest position; the
// constructor does that when the next layout is built.
int ViewLayout::scrollingTo(size_t station, bool partial) const {
    const RECT& head = stations[station].head;
    const int begin = vertical ? head.top : head.left,
              end = begin + (vertical ? stationSize.cy : stationSize.cx);
    // Keeps the station clear of the scroll button that may cover the end of the window.
    const int room = vertical ? client.cy : client.cx, clearance = buttonSize() + px(4);
    if (partial && end > 0 && begin < room)
        return scrolled;
    if (begin < clearance)
        return std::max(0, scrolled + begin - clearance);
    // A station from 300 to 450 in a room of 400, with a clearance of 18, needs 68 more. The upper
    // limit keeps the beginning in sight if the station is longer than the room.
    return scrolled + std::clamp(end + clearance - room, 0, begin - clearance);
}

} // namespace HM
