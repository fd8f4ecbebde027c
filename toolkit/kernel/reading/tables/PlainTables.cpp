/*
 * Finds tables that have no ruled frame by the wide gaps within their lines of text. runsOf
 * gathers neighbouring lines with such gaps, listsOn keeps the runs whose text forms columns and
 * rows, and tableOf makes a grid of each. If the page is to be one table, the columns of the
 * largest list are used for all its lines, and uniteSentence then joins the cells that plain
 * sentences run across.
 */
#include "toolkit/kernel/reading/tables/PlainTables.h"

#include "toolkit/kernel/reading/tables/TableText.h"

#include <algorithm>

namespace reading {
namespace {

using Line = TableText::Line;
using enum store::TableGrid::Direction;

struct List {
    RECT area;
    std::vector<int> columns;
};

std::vector<FoundTable> tableOf(const List& list, const Cutout& withoutLines, const RuleLines& lines) {
    const RECT bounds = grown(list.area, withoutLines.dpi / 30);
    store::TableGrid grid = gridWithin(withoutLines, lines, bounds, list.columns);
    if (grid.count(Columns) < 2 || grid.count(Rows) < 2)
        return {};
    return {{.bounds = bounds, .grid = std::move(grid), .isRuled = false}};
}

bool hasWideGap(const Line& line) {
    const int wide = 2 * heightOf(line.box);
    return std::ranges::adjacent_find(line.entries, [&](const RECT& entry, const RECT& next) {
               return next.left - entry.right > wide;
           }) != line.entries.end();
}

// From one line with columns to another, with at most one between them that has none: wrapped text or the
// heading of a section.
std::vector<std::span<const Line>> runsOf(const std::vector<Line>& lines) {
    // Each run is a span into lines, which must outlive it. Extending a run takes in the line that
    // was passed over, so that two lines with gaps and one without between them make a run of
    // three, enough for listsOn.
    std::vector<std::span<const Line>> runs;
    for (size_t i = 0; i < lines.size(); ++i) {
        if (!hasWideGap(lines[i]))
            continue;
        const Line* const last = runs.empty() ? nullptr : &runs.back().back();
        const bool goesOn =
            last && &lines[i] - last <= 2 && lines[i].box.top - last->box.bottom < 5 * heightOf(lines[i].box);
        if (goesOn)
            runs.back() = {runs.back().data(), &lines[i] + 1};
        else
            runs.emplace_back(&lines[i], 1);
    }
    return runs;
}

// The words of a sentence happen to part where columns do.
void uniteSentence(const Line& line, const Cutout& cutout, FoundTable& table) {
    const auto twips = [&](int from, int to) { return cutout.inTwips(to - from); };
    store::TableGrid& grid = table.grid;
    const int left = twips(table.bounds.left, line.box.left),
              right = twips(table.bounds.left, line.box.right),
              middle = twips(table.bounds.top, centreOf(line.box).y);
    const auto& rows = grid.lines(Rows);
    // The row is the one whose start is the last at or above the line's middle: with rows starting
    // at 0, 300 and 600, a middle of 350 gives row 1.
    const int row = int(std::ranges::upper_bound(rows, middle) - rows.begin()) - 1;
    // Going from the last column to the first, a removal can't shift the indices still to come.
    // Only this row loses its cell borders.
    for (int column = grid.count(Columns) - 1; column > 0; --column)
        if (const int position = grid.position(Columns, column); position > left && position < right)
            grid.remove(Columns, column, {row, row});
}

std::vector<List> listsOn(const Cutout& withoutLines, const TableText& page) {
    constexpr size_t fewestRows = 3;
    std::vector<List> lists;
    for (const std::span<const Line> run : runsOf(page.lines())) {
        RECT area{};
        for (const Line& line : run)
            area = united(area, line.box);
        // The columns are looked for in the run's own area, so that text elsewhere on the page
        // can't hide them.
        const TableText text(withoutLines.ink, area, withoutLines.dpi);
        std::vector<int> columns = text.columns();
        if (run.size() >= fewestRows && !columns.empty() && text.isInRows(columns))
            lists.push_back({area, std::move(columns)});
    }
    return lists;
}

} // namespace

std::vector<FoundTable> findPlainTables(const Cutout& withoutLines, const RuleLines& lines, bool isOneTable) {
    const TableText page(withoutLines.ink, withoutLines.frame, withoutLines.dpi);
    const std::vector<List> lists = listsOn(withoutLines, page);
    std::vector<FoundTable> tables;
    if (!isOneTable || lists.empty()) {
        for (const List& list : lists)
            std::ranges::move(tableOf(list, withoutLines, lines), std::back_inserter(tables));
        return tables;
    }
    // Only the area grows to take in the whole page; the columns remain those of the largest list.
    List whole = std::ranges::max(lists, {}, [](const List& list) { return areaOf(list.area); });
    for (const Line& line : page.lines())
        whole.area = united(whole.area, line.box);
    tables = tableOf(whole, withoutLines, lines);
    // Lines that touch a list keep their cells, even without a wide gap, as they may be wrapped
    // text in one column.
    for (const Line& line : page.lines())
        if (const auto isOutside = [&](const List& list) { return areaOf(common(list.area, line.box)) == 0; };
            !tables.empty() && !hasWideGap(line) && std::ranges::all_of(lists, isOutside))
            uniteSentence(line, withoutLines, tables[0]);
    return tables;
}

} // namespace reading
