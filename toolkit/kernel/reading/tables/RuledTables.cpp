#include "toolkit/kernel/reading/tables/RuledTables.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Orientation.h"
#include "toolkit/kernel/reading/tables/TableText.h"
#include "toolkit/kernel/reading/words/Leaders.h"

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

    const RECT bounds; // pixels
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

// Where they begin, in pixels.
std::vector<int> columnsOf(const GridView& view, const TableGrid& grid) {
    std::vector<int> columns;
    for (int line = 1; line < grid.count(Columns); ++line)
        columns.push_back(view.area(Columns, grid.position(Columns, line), 0, 0, 0).left);
    return columns;
}

// Many tables rule only their head and foot. Between two rules, lines of text that nearly all begin in the
// first column and go on in another are rows, not the wrapped text of one cell. A list has rows in any case.
void insertUnruledRows(const GridView& view, const TableText& text, bool isList, TableGrid& grid) {
    const std::vector<int> rules = grid.lines(Rows), columns = columnsOf(view, grid);
    for (size_t row = 0; row + 1 < rules.size(); ++row) {
        const RECT between = view.area(Rows, rules[row], rules[row + 1], 0, 0);
        std::vector<int> gaps; // above each line of text that begins a row
        int textLines = 0;
        for (size_t i = 0; i < text.lines().size(); ++i) {
            const RECT& line = text.lines()[i].box;
            if (const int middle = centreOf(line).y; middle < between.top || middle >= between.bottom)
                continue;
            if (++textLines > 1 && (isList ? text.beginsRow(i, columns) : text.runsAcross(i, columns)))
                gaps.push_back(view.twips((text.lines()[i - 1].box.bottom + line.top) / 2 - view.bounds.top));
        }
        const int fewestLines = rules.size() <= 3 ? 2 : rules.size() <= 5 ? 3 : 5;
        if (isList || (textLines >= fewestLines && 4 * int(gaps.size()) >= 3 * (textLines - 1)))
            for (const int gap : gaps)
                grid.insert(Rows, gap, {0, grid.count(Columns) - 1});
    }
}

// Where the heading of a section runs through the columns, its cells are one.
void uniteCells(const GridView& view, const TableText& text, TableGrid& grid) {
    for (const int position : std::vector(grid.lines(Columns)))
        for (const TableText::Line& line : text.lines()) {
            const auto column = std::ranges::find(grid.lines(Columns), position);
            if (column == grid.lines(Columns).end() ||
                !text.runsThrough(line, view.area(Columns, position, 0, 0, 0).left))
                continue;
            const int middle = view.twips(centreOf(line.box).y - view.bounds.top);
            const int row =
                int(std::ranges::upper_bound(grid.lines(Rows), middle) - grid.lines(Rows).begin()) - 1;
            grid.remove(Columns, int(column - grid.lines(Columns).begin()), {row, row});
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

// Adds the lines that are drawn within `bounds` to a grid of that size which has none in these directions.
// Cells that no line parts are merged.
void addDrawnLines(const Cutout& cutout, const RuleLines& lines, const RECT& bounds,
                   const std::vector<Direction>& directions, TableGrid& grid) {
    const GridView view(cutout, bounds);
    for (const Direction direction : directions)
        insertCandidates(view, withoutStrays(lines, bounds, direction, std::max(3, cutout.dpi / 60)),
                         direction, grid);
    // Removing a piece may renumber the lines, so the missing ones are noted by position.
    struct Gap {
        Direction direction;
        int position, along;
    };
    std::vector<Gap> gaps;
    for (const Direction direction : directions)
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

// Adds a grid's lines of one direction to another of the same size, whose own lines stay as they are.
void copyLines(const TableGrid& from, Direction direction, TableGrid& grid) {
    const std::vector<int> crossing = grid.lines(other(direction));
    for (int line = 1; line < from.count(direction); ++line)
        for (int piece = 0; piece + 1 < int(crossing.size()); ++piece) {
            const int middle = (crossing[size_t(piece)] + crossing[size_t(piece) + 1]) / 2;
            const auto& own = from.lines(other(direction));
            const int at = int(std::ranges::upper_bound(own, middle) - own.begin()) - 1;
            const auto idAt = [&](int side) {
                return (direction == Columns ? from.cellAt(at, side) : from.cellAt(side, at)).id;
            };
            if (idAt(line - 1) != idAt(line))
                grid.insert(direction, from.position(direction, line), {piece, piece});
        }
}

Cutout straightSurroundings(const Cutout& page, const RECT& zone) {
    const Cutout around = page.within(grown(zone, page.dpi / 8));
    // Straightening would move the letters of the zone's neighbours into it.
    const RECT inner = around.fromPage(page.onPage(zone));
    std::vector<RECT> letters = blobsOf(around.ink);
    std::erase_if(letters, [&](const RECT& blob) {
        return std::max(widthOf(blob), heightOf(blob)) > highestPrint(page.dpi) ||
               2 * areaOf(common(blob, inner)) >= areaOf(blob);
    });
    const Cutout own = around.without(blobsWith(around.ink, letters));
    return own.straightened(straighteningAngleOfList(own.ink, own.dpi));
}

// People draw a zone around the table's frame. The white strip between the two is no row or column, so the
// lines are looked for within the ink. Nor is a piece of the text beyond the frame that the zone's edge cuts.
RECT inkedPartOf(const TableZone& zone) {
    RECT table{};
    for (const RECT& piece : blobsOf(zone.around.ink))
        if (std::max(widthOf(piece), heightOf(piece)) > zone.around.dpi / 30) // no speck
            table = united(table, common(piece, zone.bounds));
    const int strip = GridView(zone.around, table).pixels(lowestRow);
    for (const RECT& rule : blobsOf(zone.lines.mask)) {
        const RECT frame = common(rule, table);
        if (2 * widthOf(frame) > widthOf(table)) {
            table.top = frame.top - table.top < strip ? frame.top : table.top;
            table.bottom = table.bottom - frame.bottom < strip ? frame.bottom : table.bottom;
        }
        if (2 * heightOf(frame) > heightOf(table)) {
            table.left = frame.left - table.left < strip ? frame.left : table.left;
            table.right = table.right - frame.right < strip ? frame.right : table.right;
        }
    }
    return table;
}

// Adds the rows and columns that only the gaps in the text show, where `own` has none.
void insertGaps(const Cutout& printed, const RECT& table, const TableGrid& own, TableGrid& found,
                std::vector<int> columns = {}) {
    const GridView view(printed, table);
    const TableText text(withoutLeaders(printed, leadersOf(printed)).ink, table, printed.dpi);
    const bool areColumnsDrawn = found.count(Columns) > 1;
    if (!areColumnsDrawn)
        for (const int column : columns.empty() ? text.columns() : std::move(columns))
            found.insert(Columns, view.twips(column - table.left), {0, found.count(Rows) - 1});
    if (own.count(Rows) == 1 && found.count(Columns) > 1) {
        constexpr int mostRuledRows = 3; // a head, the rows, and a foot
        const bool isWhollyRuled = own.count(Columns) == 1 && areColumnsDrawn && found.count(Rows) > 1;
        insertUnruledRows(view, text, !isWhollyRuled && found.count(Rows) <= mostRuledRows, found);
    }
    if (!areColumnsDrawn)
        uniteCells(view, text, found);
}

} // namespace

RECT placeOf(const TableGrid& grid, const TableGrid::Cell& cell) {
    return {grid.position(Columns, cell.columns.first), grid.position(Rows, cell.rows.first),
            grid.position(Columns, cell.columns.last + 1), grid.position(Rows, cell.rows.last + 1)};
}

TableZone::TableZone(const Cutout& page, const RECT& place)
    : around(straightSurroundings(page, page.fromPage(place))), bounds(page.fromPage(place)),
      lines(around.grey, around.ink, around.dpi) {
    const RECT shown = common(grown(bounds, page.dpi / 8), page.grey.bounds());
    OffsetRect(&bounds, around.frame.left - shown.left, around.frame.top - shown.top);
}

void TableZone::addLines(TableGrid& grid) const {
    std::vector<Direction> missing;
    for (const Direction direction : {Columns, Rows})
        if (grid.count(direction) == 1)
            missing.push_back(direction);
    const RECT table = inkedPartOf(*this);
    if (missing.empty() || IsRectEmpty(&table))
        return;
    const int dx = around.inTwips(table.left - bounds.left), dy = around.inTwips(table.top - bounds.top);
    TableGrid found = grid;
    found.resize(around.inTwips(widthOf(table)), around.inTwips(heightOf(table)), dx, dy);
    addDrawnLines(around, lines, table, missing, found);

    if (const Cutout printed = around.without(lines.mask);
        !liesOnItsSide(printed.ink.part(table), around.dpi))
        insertGaps(printed, table, grid, found);

    found.resize(grid.lines(Columns).back(), grid.lines(Rows).back(), -dx, -dy);
    if (missing.size() == 2)
        grid = found;
    else
        copyLines(found, missing[0], grid);
}

TableGrid gridWithin(const Cutout& withoutLines, const RuleLines& lines, const RECT& table,
                     const std::vector<int>& columns) {
    const GridView view(withoutLines, table);
    const TableGrid none(view.twips(widthOf(table)), view.twips(heightOf(table)));
    TableGrid grid = none;
    addDrawnLines(withoutLines, lines, table, {Columns, Rows}, grid);
    insertGaps(withoutLines, table, none, grid, columns);
    return grid;
}

std::vector<FoundTable> findRuledTables(const Cutout& cutout, const RuleLines& lines) {
    const Pixels text = cutout.ink.whitened(lines.mask);
    std::vector<RECT> nets = blobsOf(lines.mask);
    std::ranges::sort(nets, std::greater(), areaOf);
    std::vector<FoundTable> tables;
    for (const RECT& net : nets) {
        const bool nested = std::ranges::any_of(
            tables, [&](const FoundTable& table) { return areaOf(common(table.bounds, net)) > 0; });
        if (nested || widthOf(net) < cutout.dpi / 2 || heightOf(net) < cutout.dpi / 4)
            continue;
        const RECT bounds = grown(net, -2); // the mask is wider than the lines
        const GridView view(cutout, bounds);
        TableGrid grid(view.twips(widthOf(bounds)), view.twips(heightOf(bounds)));
        addDrawnLines(cutout, lines, bounds, {Columns, Rows}, grid);
        if (grid.count(Columns) < 2 || !holdsText(view, text, bounds, grid, cutout.dpi) ||
            liesOnItsSide(text.part(bounds), cutout.dpi))
            continue;
        // Two columns of running text under a common rule, or within a frame, are no table.
        const TableText printed(text, bounds, cutout.dpi);
        const std::vector<int> columns = columnsOf(view, grid);
        const bool hasNoRules = grid.count(Rows) < 2;
        if (hasNoRules && (!printed.isInRows(columns) || printed.mayBeAddresses(columns)))
            continue;
        insertUnruledRows(view, printed, hasNoRules, grid);
        tables.push_back({bounds, grid});
    }
    return tables;
}

} // namespace reading
