#include "toolkit/kernel/FindZones.h"

#include "toolkit/store/ZoneKinds.h"

#include <algorithm>
#include <numeric>

using namespace store;

namespace {

// How coarsely blocks are looked for: a line of text is two or three cells high.
constexpr int cellsPerInch = 18;
constexpr double lineShare = 0.7; // of a table's side that a line covers at least

bool isInk(const Picture& picture, int x, int y) { return picture.pixels()->row(y)[x * 4] < 128; }

// The page as small squares: how many pixels of each are ink.
struct InkMap {
    int width, height, side;
    std::vector<int> ink;

    InkMap(Picture& picture) : side(std::max(1, picture.xDpi / cellsPerInch)) {
        const auto blackWhite = picture.blackWhite();
        width = (picture.width() + side - 1) / side;
        height = (picture.height() + side - 1) / side;
        ink.resize(size_t(width) * size_t(height));
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                ink[size_t(y / side) * size_t(width) + size_t(x / side)] += isInk(*blackWhite, x, y);
    }
    int at(int x, int y) const { return ink[size_t(y) * size_t(width) + size_t(x)]; }
};

struct Block {
    RECT cells{INT32_MAX, INT32_MAX, 0, 0};
    int64_t ink = 0, filled = 0;
};

// Cells with ink that are at most `reach` apart belong together.
std::vector<Block> findBlocks(const InkMap& map, int reach) {
    std::vector<int> group(map.ink.size(), -1);
    std::vector<Block> blocks;
    std::vector<POINT> open;
    for (int startY = 0; startY < map.height; ++startY)
        for (int startX = 0; startX < map.width; ++startX) {
            const size_t start = size_t(startY) * size_t(map.width) + size_t(startX);
            if (!map.ink[start] || group[start] >= 0)
                continue;
            Block block;
            group[start] = int(blocks.size());
            open.push_back({startX, startY});
            while (!open.empty()) {
                const POINT cell = open.back();
                open.pop_back();
                block.cells = {std::min(block.cells.left, cell.x), std::min(block.cells.top, cell.y),
                               std::max(block.cells.right, cell.x + 1),
                               std::max(block.cells.bottom, cell.y + 1)};
                block.ink += map.at(cell.x, cell.y);
                ++block.filled;
                for (int y = std::max(0, cell.y - reach); y <= std::min(map.height - 1, cell.y + reach); ++y)
                    for (int x = std::max(0, cell.x - reach); x <= std::min(map.width - 1, cell.x + reach);
                         ++x) {
                        const size_t next = size_t(y) * size_t(map.width) + size_t(x);
                        if (map.ink[next] && group[next] < 0) {
                            group[next] = int(blocks.size());
                            open.push_back({x, y});
                        }
                    }
            }
            blocks.push_back(block);
        }
    return blocks;
}

// The block in pixels, as narrow as its ink.
RECT inkBounds(const Picture& picture, const RECT& cells, int side) {
    const int right = std::min(cells.right * side, picture.width());
    const int bottom = std::min(cells.bottom * side, picture.height());
    RECT bounds{right, bottom, 0, 0};
    for (int y = cells.top * side; y < bottom; ++y)
        for (int x = cells.left * side; x < right; ++x)
            if (isInk(picture, x, y))
                bounds = {std::min(bounds.left, x), std::min(bounds.top, y), std::max(bounds.right, x + 1),
                          std::max(bounds.bottom, y + 1)};
    return bounds;
}

// Positions of drawn lines across `place` (pixels), measured from its edge.
std::vector<int> drawnLines(const Picture& picture, const RECT& place, bool vertical) {
    const int length = vertical ? place.right - place.left : place.bottom - place.top;
    const int side = vertical ? place.bottom - place.top : place.right - place.left;
    std::vector<int> lines;
    int runStart = -1;
    for (int at = 0; at <= length; ++at) {
        int dark = 0;
        for (int along = 0; at < length && along < side; ++along)
            dark += vertical ? isInk(picture, place.left + at, place.top + along)
                             : isInk(picture, place.left + along, place.top + at);
        const bool line = at < length && dark >= side * lineShare;
        if (line && runStart < 0)
            runStart = at;
        if (!line && runStart >= 0) {
            lines.push_back((runStart + at) / 2);
            runStart = -1;
        }
    }
    return lines;
}

} // namespace

void KernelFindTableLines(Picture& picture, const RECT& place, TableGrid& grid) {
    const auto blackWhite = picture.blackWhite();
    const RECT area{std::clamp(toPixels(place.left, picture.xDpi), 0, picture.width()),
                    std::clamp(toPixels(place.top, picture.yDpi), 0, picture.height()),
                    std::clamp(toPixels(place.right, picture.xDpi), 0, picture.width()),
                    std::clamp(toPixels(place.bottom, picture.yDpi), 0, picture.height())};
    for (const int x : drawnLines(*blackWhite, area, true))
        grid.insert(TableGrid::Columns, toTwips(x, picture.xDpi), {0, grid.count(TableGrid::Rows) - 1});
    for (const int y : drawnLines(*blackWhite, area, false))
        grid.insert(TableGrid::Rows, toTwips(y, picture.yDpi), {0, grid.count(TableGrid::Columns) - 1});
}

std::vector<ZoneData> KernelFindZones(Picture& picture) {
    const InkMap map(picture);
    std::vector<ZoneData> zones;
    for (const Block& block : findBlocks(map, 3)) {
        const RECT& cells = block.cells;
        const int64_t area = int64_t(cells.right - cells.left) * (cells.bottom - cells.top);
        if (area < 2)
            continue; // dust
        ZoneData zone;
        const RECT ink = inkBounds(*picture.blackWhite(), cells, map.side);
        const RECT place{toTwips(ink.left, picture.xDpi), toTwips(ink.top, picture.yDpi),
                         toTwips(ink.right, picture.xDpi), toTwips(ink.bottom, picture.yDpi)};
        zone.shape = place;
        zone.grid = TableGrid(place.right - place.left, place.bottom - place.top);
        KernelFindTableLines(picture, place, zone.grid);
        const bool dense = block.ink > area * map.side * map.side * 35 / 100;
        const bool grid = zone.grid.count(TableGrid::Rows) > 1 && zone.grid.count(TableGrid::Columns) > 1;
        zone.type = dense && area > 100 ? HM::ZT_PICTURE : grid ? HM::ZT_TABLE : HM::ZT_TEXT;
        zones.push_back(std::move(zone));
    }
    // Columns beside each other are read one after the other; what lies wholly above comes first.
    std::stable_sort(zones.begin(), zones.end(), [](const ZoneData& one, const ZoneData& other) {
        const RECT &a = one.shape.bound, &b = other.shape.bound;
        const bool beside = a.top < b.bottom && b.top < a.bottom;
        return beside ? a.left < b.left : a.top < b.top;
    });
    return zones;
}
