#include "toolkit/framework/workflow/ViewLayout.h"

#include "platform/user/Drawing.h"

#include <algorithm>

namespace HM {
namespace {

using platform::centred;

constexpr int rowHeight = 20, buttonSize = 14, stripHeight = 3, fieldGap = 3, narrowest = 44;

struct Measures {
    int width, cardHeight, fieldHeight, gap, margin;
};

Measures measuresOf(const ViewModel& model) {
    const bool compact = model.mode == WFVMODE_ROW_COMPACT;
    if (model.barSizes && model.mode != WFVMODE_MIXED && !model.isColumn())
        return {model.barSizes->button.cx, model.barSizes->button.cy, compact ? 0 : model.barSizes->boxHeight,
                5, 0};
    if (compact)
        return {140, 32, 0, 14, 4};
    if (!model.hasLabels())
        return {narrowest, 46, 0, 20, 10};
    return {model.mode == WFVMODE_MIXED ? model.columnWidth : 150, 42, 18, 20, 10};
}

ViewLayout::Station placeStation(POINT corner, const Measures& measures, bool labelled) {
    ViewLayout::Station station{};
    const RECT head{corner.x, corner.y, corner.x + measures.width, corner.y + measures.cardHeight};
    RECT inside = head;
    station.head = head;
    if (measures.fieldHeight > 0) {
        station.progress = {head.left, head.bottom + fieldGap, head.right,
                            head.bottom + fieldGap + measures.fieldHeight};
    } else {
        station.progress = {head.left + 3, head.bottom - 2 - stripHeight, head.right - 3, head.bottom - 2};
        inside.bottom -= stripHeight;
    }
    const int side = platform::height(inside) >= 38 ? 32 : platform::height(inside) >= 26 ? 20 : 16;
    if (labelled && measures.width >= 2 * side + 20)
        inside.right = inside.left + side + 12;
    station.picture = centred(inside, {side, side});
    station.label = {inside.right, inside.top, std::max(inside.right, head.right - 4), inside.bottom};
    return station;
}

} // namespace

ViewLayout::ViewLayout(const ViewModel& model, SIZE client) : client(client), vertical(model.isColumn()) {
    const int count = int(model.stationCount());
    Measures measures = measuresOf(model);
    if (model.elastic && model.mode != WFVMODE_MIXED && count > 0) {
        const int across = vertical ? 1 : count;
        measures.width =
            std::max(narrowest, (client.cx - 2 * measures.margin - (across - 1) * measures.gap) / across);
    }
    stationSize = {measures.width,
                   measures.cardHeight + (measures.fieldHeight > 0 ? fieldGap + measures.fieldHeight : 0)};
    if (count == 0)
        return;
    pitch = (vertical ? stationSize.cy : stationSize.cx) + measures.gap;
    const int length = count * pitch - measures.gap + 2 * measures.margin;
    whole = vertical ? SIZE{stationSize.cx + 2 * measures.margin, length}
                     : SIZE{length, stationSize.cy + 2 * measures.margin};
    const int farthest = std::max(0, length - (vertical ? client.cy : client.cx));
    scrolled = std::clamp(model.scrolled, 0, farthest);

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
            station.column = {head.left - 4, whole.cy, head.right + 4, client.cy};
            station.gripper = {line - 3, whole.cy, line + 4, client.cy};
        }
        stations.push_back(station);
        if (model.mode == WFVMODE_MIXED)
            placeObjects(model, size_t(i));
    }

    const RECT band = vertical ? RECT{0, 0, whole.cx, client.cy} : RECT{0, 0, client.cx, whole.cy};
    if (scrolled > 0)
        buttons.push_back(vertical ? ScrollButton{WFVHIT_SCROLLUP, {0, 0, band.right, buttonSize}, {}}
                                   : ScrollButton{WFVHIT_SCROLLLEFT, {0, 0, buttonSize, band.bottom}, {}});
    if (scrolled < farthest)
        buttons.push_back(
            vertical
                ? ScrollButton{WFVHIT_SCROLLDOWN, {0, band.bottom - buttonSize, band.right, band.bottom}, {}}
                : ScrollButton{
                      WFVHIT_SCROLLRIGHT, {band.right - buttonSize, 0, band.right, band.bottom}, {}});
}

// A column that overflows keeps room for a button at each end.
void ViewLayout::placeObjects(const ViewModel& model, size_t index) {
    Station& station = stations[index];
    const std::vector<LONG> items = model.rowsOf(index);
    const int count = int(items.size());
    const RECT column = station.column;
    const bool overflows = count * rowHeight > platform::height(column);
    rowsPerColumn = std::max(1, (platform::height(column) - 2 * buttonSize) / rowHeight);
    int last = count, top = column.top;
    if (overflows) {
        const auto wanted = model.hiddenRows.find(index);
        station.hiddenRows = wanted == model.hiddenRows.end()
                                 ? 0
                                 : std::clamp(wanted->second, 0, std::max(0, count - rowsPerColumn));
        last = std::min(count, station.hiddenRows + rowsPerColumn);
        top += buttonSize;
        if (station.hiddenRows > 0)
            buttons.push_back({WFVHIT_SCROLLUP, {column.left, column.top, column.right, top}, index});
        if (last < count)
            buttons.push_back({WFVHIT_SCROLLDOWN,
                               {column.left, column.bottom - buttonSize, column.right, column.bottom},
                               index});
    }
    for (int i = station.hiddenRows; i < last; ++i, top += rowHeight) {
        const LONG item = items[size_t(i)];
        const int left = column.left + (model.findItem(item)->parent ? 12 : 0), bottom = top + rowHeight;
        rows.push_back({item,
                        index,
                        {column.left, top, column.right, bottom},
                        {left, top, left + 14, bottom},
                        centred({left + 14, top, left + 30, bottom}, {16, 16}),
                        {left + 34, top, column.right, bottom}});
    }
}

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

const ViewLayout::Row* ViewLayout::findRow(LONG item) const {
    const auto found = std::ranges::find(rows, item, &Row::item);
    return found == rows.end() ? nullptr : &*found;
}

const ViewLayout::ScrollButton* ViewLayout::buttonAt(POINT point) const {
    const auto found = std::ranges::find_if(
        buttons, [&](const ScrollButton& button) { return PtInRect(&button.place, point); });
    return found == buttons.end() ? nullptr : &*found;
}

int ViewLayout::scrollingTo(size_t station, bool partial) const {
    const RECT& head = stations[station].head;
    const int begin = vertical ? head.top : head.left,
              end = begin + (vertical ? stationSize.cy : stationSize.cx);
    const int room = vertical ? client.cy : client.cx, clearance = buttonSize + 4;
    if (partial && end > 0 && begin < room)
        return scrolled;
    if (begin < clearance)
        return std::max(0, scrolled + begin - clearance);
    return scrolled + std::clamp(end + clearance - room, 0, begin - clearance);
}

} // namespace HM
