/*
 * Looks for a dark bar on top of a ruled table and turns it into the table's first row.
 * withDarkHead has barOn search the ink without lines, then the ink as printed, and makes the
 * print in the bar dark if it isn't yet. Only when hasHeadings finds column headings there are the
 * grid and bounds changed; until then the work is done on copies, so that every early return
 * leaves the table as it was.
 */
#include "toolkit/kernel/reading/tables/DarkHeads.h"

#include "toolkit/kernel/reading/ink/Panels.h"
#include "toolkit/kernel/reading/tables/TableText.h"

#include <algorithm>

namespace reading {
namespace {

using enum store::TableGrid::Direction;

// As wide as the table, and directly above it; empty where there is none. Where only light lines join the
// two, the bar may reach into the first row, which ends there.
RECT barOn(const Pixels& ink, const RECT& table, int rowEnd, int dpi) {
    constexpr double nearlyAll = 0.9;
    const int farthest = dpi / 20, lowest = dpi / 10, highest = dpi, edge = dpi / 30;
    // In a table 1000 pixels wide, 501 dark ones are enough, or 251 if more than half of the edge
    // is dark at both ends.
    const auto isDark = [&](int y) { // also where bold white letters leave little of the bar
        const auto isInk = [&](LONG left) { return 2 * ink.countInk({left, y, left + edge, y + 1}) > edge; };
        const int64_t dark = ink.countInk({table.left, y, table.right, y + 1});
        return 2 * dark > widthOf(table) ||
               (4 * dark > widthOf(table) && isInk(table.left) && isInk(table.right - edge));
    };
    int bottom = table.top + farthest;
    while (bottom < rowEnd && isDark(bottom))
        ++bottom;
    // The scan began inside the table and ran down through dark rows. If next to nothing of the
    // first row is left below them, the dark area is that row itself.
    if (bottom > table.top + farthest && rowEnd - bottom < lowest) // it is a row of the table already
        return {};
    while (bottom > table.top - farthest && !isDark(bottom - 1))
        --bottom;
    // This may go one step beyond the highest bar allowed, so that a taller dark area fails the
    // test below instead of passing as a bar cut short.
    int top = bottom;
    while (top > 0 && bottom - top <= highest && isDark(top - 1))
        --top;
    const auto isDarkFrom = [&](int left) {
        return coverage(ink, {left, top, left + edge, bottom}, false) > nearlyAll;
    };
    const bool isBar = bottom - top >= lowest && bottom - top <= highest && isDarkFrom(table.left) &&
                       isDarkFrom(table.right - edge);
    // One edge is left free on each side before looking, as the bar may stick out a little: with
    // an edge of 10 and a table from 100 to 900, 80 to 90 and 910 to 920 are tested.
    const bool isWider = isDarkFrom(table.left - 2 * edge) || isDarkFrom(table.right + edge);
    return isBar && !isWider ? RECT{table.left, top, table.right, bottom} : RECT{};
}

// Where a table slants a little, its sides stand beside its bar.
RECT withoutPaper(const Pixels& ink, RECT bar, int dpi) {
    const int farthest = dpi / 30;
    const auto isPaper = [&](int x) {
        return 2 * ink.countInk({x, bar.top, x + 1, bar.bottom}) < heightOf(bar);
    };
    for (int i = 0; i < farthest && isPaper(bar.left); ++i)
        ++bar.left;
    for (int i = 0; i < farthest && isPaper(bar.right - 1); ++i)
        --bar.right;
    return bar;
}

// Whether each column has its own heading there, unlike in the title of a table.
bool hasHeadings(const TableText& text, const std::vector<int>& columns) {
    const auto isTitle = [&](const TableText::Line& line) {
        return std::ranges::any_of(columns, [&](int column) { return text.runsThrough(line, column); });
    };
    return std::ranges::none_of(text.lines(), isTitle) &&
           std::ranges::any_of(text.lines(),
                               [](const TableText::Line& line) { return line.entries.size() > 1; });
}

} // namespace

Cutout withDarkHead(const Cutout& withoutLines, const Pixels& asPrinted, FoundTable& table) {
    if (!table.isRuled || table.direction != LLE_DIRECTION_HORIZONTAL)
        return withoutLines;
    // At 300 dpi 1000 pixels are 4800 twips, which makes about 0.208 pixels per twip.
    const double pixelsPerTwip = 1000.0 / withoutLines.inTwips(1000);
    const int rowEnd = table.bounds.top + int(table.grid.position(Rows, 1) * pixelsPerTwip);
    RECT bar = barOn(withoutLines.ink, table.bounds, rowEnd, withoutLines.dpi);
    const bool hasDarkPrint = IsRectEmpty(&bar);
    if (hasDarkPrint)
        bar = barOn(asPrinted, table.bounds, rowEnd, withoutLines.dpi);
    if (IsRectEmpty(&bar))
        return withoutLines;

    store::TableGrid grid = table.grid;
    const int edge = std::max(2, withoutLines.dpi / 50);
    std::vector<int> columns;
    // Where light lines may stand.
    std::vector<RECT> edges{{bar.left, bar.top, bar.right, bar.top + edge},
                            {bar.left, bar.bottom - edge, bar.right, bar.bottom}};
    for (const int line : grid.lines(Columns)) {
        columns.push_back(bar.left + int(line * pixelsPerTwip + 0.5));
        edges.push_back({columns.back() - edge, bar.top, columns.back() + edge, bar.bottom});
    }
    const RECT dark = withoutPaper(withoutLines.ink, bar, withoutLines.dpi);
    const Cutout head =
        (hasDarkPrint ? withoutLines
                      : withoutLines.withDarkPrintOn(withSoftEdges(bar, dark, withoutLines.dpi)))
            .without(edges);
    // A bar that is still more than half ink has not become dark print on white.
    if (2 * head.ink.countInk(bar) > areaOf(bar) || !hasHeadings({head.ink, bar, head.dpi}, columns))
        return withoutLines;

    // The grid grows upwards by what the bar adds above the old top, but the new row ends at the
    // bar's bottom. At 300 dpi, with the table at 500 and a bar from 440 to 520, that is 288 twips
    // more and a row line at 384. The old top is needed here and for reachesIn, so the bounds are
    // changed last.
    const int height = head.inTwips(table.bounds.top - bar.top);
    grid.resize(grid.lines(Columns).back(), grid.lines(Rows).back() + height, 0, -height);
    grid.insert(Rows, head.inTwips(heightOf(bar)), {0, grid.count(Columns) - 1});
    const bool reachesIn = bar.bottom > table.bounds.top + withoutLines.dpi / 20;
    // The loop runs over a copy, as inserting may change the grid's own list of lines.
    for (const int column : std::vector(grid.lines(Columns)))
        grid.insert(Columns, column, {0, reachesIn ? 1 : 0});
    table.grid = grid;
    table.bounds.top = bar.top;
    return head;
}

} // namespace reading
