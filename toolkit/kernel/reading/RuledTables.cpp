#include "toolkit/kernel/reading/RuledTables.h"

#include <algorithm>

namespace reading {
namespace {

using store::TableGrid;
using Direction = TableGrid::Direction;
using enum TableGrid::Direction;

Direction other(Direction direction) { return direction == Rows ? Columns : Rows; }

// A table's surroundings in twips from its corner, seen so that the lines of one direction are horizontal.
class GridView {
public:
    GridView(const Cutout& cutout, const RECT& bounds)
        : bounds(bounds), twipsPerPixel(cutout.inTwips(1000) / 1000.0) {}

    int twips(int pixels) const { return int(pixels * twipsPerPixel + 0.5); }
    int pixels(int twips) const { return int(twips / twipsPerPixel + 0.5); }
    // The pixels from `first` to `end` across the lines, and from `from` to `to` along them.
    RECT area(Direction direction, int first, int end, int from, int to) const {
        RECT result = direction == Rows ? RECT{pixels(from), pixels(first), pixels(to), pixels(end)}
                                        : RECT{pixels(first), pixels(from), pixels(end), pixels(to)};
        OffsetRect(&result, bounds.left, bounds.top);
        return result;
    }

private:
    const RECT bounds;
    const double twipsPerPixel;
};

constexpr int lowestRow = 110; // twips; closer lines are one double line

const Pixels& drawn(const RuleLines& lines, Direction direction) {
    return direction == Rows ? lines.horizontal : lines.vertical;
}

// Every drawn piece suggests a line through the whole table.
void insertCandidates(const GridView& view, const Pixels& ink, Direction direction, TableGrid& grid) {
    std::vector<RECT> pieces = blobsOf(ink);
    const auto length = [](const RECT& piece) { return std::max(widthOf(piece), heightOf(piece)); };
    std::ranges::sort(pieces, std::greater(), length);
    for (const RECT& piece : pieces) {
        const int position = view.twips(direction == Rows ? centreOf(piece).y : centreOf(piece).x);
        if (std::ranges::none_of(grid.lines(direction),
                                 [&](int line) { return std::abs(line - position) < lowestRow; }))
            grid.insert(direction, position, {0, grid.count(other(direction)) - 1});
    }
}

// Whether the line is drawn beside each row or column of the other direction.
std::vector<bool> drawnPieces(const GridView& view, const RuleLines& lines, const TableGrid& grid,
                              Direction direction, int position) {
    constexpr double leastCoverage = 0.8;
    const std::vector<int>& crossings = grid.lines(other(direction));
    std::vector<bool> pieces;
    for (size_t i = 0; i + 1 < crossings.size(); ++i)
        pieces.push_back(coverage(drawn(lines, direction),
                                  view.area(direction, position - lowestRow / 2, position + lowestRow / 2,
                                            crossings[i], crossings[i + 1]),
                                  direction == Rows) >= leastCoverage);
    return pieces;
}

// The stems of tall letters and underlines suggest lines too. A true one runs through much of the table or
// meets a crossing line at both ends.
Pixels withoutStrays(const RuleLines& lines, const RECT& bounds, Direction direction, int reach) {
    const Pixels own = drawn(lines, direction).part(bounds),
                 crossing = drawn(lines, other(direction)).part(bounds);
    std::vector<RECT> strays = blobsOf(own);
    std::erase_if(strays, [&](const RECT& piece) {
        const auto meets = [&](LONG x, LONG y) {
            const RECT around = grown({x, y, x, y}, reach);
            return areaOf(common(around, own.bounds())) < areaOf(around) || crossing.countInk(around) > 0;
        };
        const POINT centre = centreOf(piece);
        return direction == Rows ? 2 * widthOf(piece) > widthOf(bounds) ||
                                       (meets(piece.left, centre.y) && meets(piece.right, centre.y))
                                 : 2 * heightOf(piece) > heightOf(bounds) ||
                                       (meets(centre.x, piece.top) && meets(centre.x, piece.bottom));
    });
    return own.whitened(strays);
}

// Many tables rule only their head and foot. Between two rules, lines of text that nearly all begin in the
// first column and go on in another are rows, not the wrapped text of one cell.
void insertUnruledRows(const GridView& view, const Pixels& text, TableGrid& grid) {
    const std::vector<int> rules = grid.lines(Rows);
    const int second = grid.position(Columns, 1), width = grid.lines(Columns).back();
    const int step = view.twips(1) + 1; // never less than a pixel, in which there would be no ink
    const auto hasInk = [&](int top, int bottom, int from, int to) {
        return text.countInk(view.area(Rows, top, bottom, from, to)) > 0;
    };
    for (size_t row = 0; row + 1 < rules.size(); ++row) {
        std::vector<int> gaps; // above each line of text that begins a row
        int textLines = 0;
        for (int y = rules[row], lastBottom = y; y < rules[row + 1]; y += step) {
            const int top = y;
            while (y < rules[row + 1] && hasInk(y, y + step, 0, width))
                y += step;
            if (y - top < lowestRow / 2)
                continue;
            if (++textLines > 1 && hasInk(top, y, 0, second) && hasInk(top, y, second, width))
                gaps.push_back((lastBottom + top) / 2);
            lastBottom = y;
        }
        const int fewestLines = rules.size() <= 3 ? 2 : rules.size() <= 5 ? 3 : 5;
        if (textLines >= fewestLines && 4 * int(gaps.size()) >= 3 * (textLines - 1))
            for (const int gap : gaps)
                grid.insert(Rows, gap, {0, grid.count(Columns) - 1});
    }
}

// The grid of a chart or a drawing has large marks in it, or nothing.
bool holdsText(const GridView& view, const Pixels& text, const RECT& bounds, const TableGrid& grid, int dpi) {
    if (std::ranges::any_of(blobsOf(text.part(bounds)),
                            [&](const RECT& blob) { return heightOf(blob) > dpi / 2; }))
        return false;
    const auto cells = grid.cells();
    const auto filled = std::ranges::count_if(cells, [&](const TableGrid::Cell& cell) {
        const RECT place = grown(placeOf(grid, cell), -lowestRow / 3);
        return text.countInk(view.area(Rows, place.top, place.bottom, place.left, place.right)) > dpi / 10;
    });
    return filled >= 2 && size_t(filled) * 8 >= cells.size();
}

// Adds the lines that are drawn within `bounds` to a grid of that size which has none. Cells that no line
// parts are merged.
void addDrawnLines(const Cutout& cutout, const RuleLines& lines, const RECT& bounds, TableGrid& grid) {
    const GridView view(cutout, bounds);
    for (const Direction direction : {Columns, Rows})
        insertCandidates(view, withoutStrays(lines, bounds, direction, std::max(3, cutout.dpi / 60)),
                         direction, grid);
    // Removing a piece may renumber the lines, so the missing ones are noted by position.
    struct Gap {
        Direction direction;
        int position, along;
    };
    std::vector<Gap> gaps;
    for (const Direction direction : {Columns, Rows})
        for (int line = 1; line < grid.count(direction); ++line) {
            const int position = grid.position(direction, line);
            const std::vector<bool> pieces = drawnPieces(view, lines, grid, direction, position);
            for (size_t i = 0; i < pieces.size(); ++i)
                if (!pieces[i])
                    gaps.push_back({direction, position, grid.lines(other(direction))[i]});
        }
    for (const Gap& gap : gaps) {
        const std::vector<int>&own = grid.lines(gap.direction), &crossing = grid.lines(other(gap.direction));
        const int line = int(std::ranges::find(own, gap.position) - own.begin());
        const int piece = int(std::ranges::upper_bound(crossing, gap.along) - crossing.begin()) - 1;
        grid.remove(gap.direction, line, {piece, piece});
    }
}

} // namespace

RECT placeOf(const TableGrid& grid, const TableGrid::Cell& cell) {
    return {grid.position(Columns, cell.columns.first), grid.position(Rows, cell.rows.first),
            grid.position(Columns, cell.columns.last + 1), grid.position(Rows, cell.rows.last + 1)};
}

// People draw a zone around the table's frame. The white strip between the two is no row or column, so the
// lines are looked for within the ink.
void addDrawnLinesOfZone(const Cutout& around, const RuleLines& lines, const RECT& zone, TableGrid& grid) {
    RECT table{};
    for (const RECT& piece : blobsOf(around.ink))
        if (std::max(widthOf(piece), heightOf(piece)) > around.dpi / 30) // no speck
            table = united(table, common(piece, zone));
    TableGrid found(around.inTwips(widthOf(table)), around.inTwips(heightOf(table)));
    addDrawnLines(around, lines, table, found);
    if (found.count(Columns) > 1)
        insertUnruledRows(GridView(around, table), around.ink.whitened(lines.mask), found);
    found.resize(grid.lines(Columns).back(), grid.lines(Rows).back(), around.inTwips(zone.left - table.left),
                 around.inTwips(zone.top - table.top));
    grid = found;
}

std::vector<RuledTable> findRuledTables(const Cutout& cutout, const RuleLines& lines) {
    const Pixels text = cutout.ink.whitened(lines.mask);
    std::vector<RECT> nets = blobsOf(lines.mask);
    std::ranges::sort(nets, std::greater(), areaOf);
    std::vector<RuledTable> tables;
    for (const RECT& net : nets) {
        const bool nested = std::ranges::any_of(
            tables, [&](const RuledTable& table) { return areaOf(common(table.bounds, net)) > 0; });
        if (nested || widthOf(net) < cutout.dpi / 2 || heightOf(net) < cutout.dpi / 4)
            continue;
        const RECT bounds = grown(net, -2); // the mask is wider than the lines
        const GridView view(cutout, bounds);
        TableGrid grid(view.twips(widthOf(bounds)), view.twips(heightOf(bounds)));
        addDrawnLines(cutout, lines, bounds, grid);
        // Two columns of running text under a common rule are no table.
        if (grid.count(Columns) < 2 || grid.count(Rows) < 2 ||
            !holdsText(view, text, bounds, grid, cutout.dpi))
            continue;
        insertUnruledRows(view, text, grid);
        tables.push_back({bounds, grid});
    }
    std::ranges::sort(tables, {},
                      [](const RuledTable& table) { return std::pair(table.bounds.top, table.bounds.left); });
    return tables;
}

} // namespace reading
