/*
 * Infers how the text in table cells is aligned by comparing the cells of a column with each
 * other. alignmentsOf gathers the cells with one line of text by column, and judge looks in each
 * column for one alignment that clearly leads. Cells without such an answer stay empty.
 */
#include "toolkit/kernel/reading/text/CellAlignment.h"

#include "toolkit/kernel/reading/ink/Median.h"

#include <array>
#include <cstdlib>

namespace reading {
namespace {

// In the order of Entry::offsets, since judge uses one index for both.
constexpr int alignments[] = {LLE_ALIGN_LEFT, LLE_ALIGN_RIGHT, LLE_ALIGN_CENTRE};

struct Entry {
    size_t cell;
    int size;
    std::array<int, 3> offsets; // from where it would stand with each alignment, but for the cell's padding
};

Entry entryOf(const Element& cell, size_t number) {
    const RECT &frame = cell.frame, &text = cell.lines[0].box;
    const int left = text.left - frame.left, right = frame.right - text.right;
    // The third is twice the shift from the centre: 30 on the left and 20 on the right give 10 for
    // a shift of 5.
    return {number, cell.lines[0].size, {left, right, left - right}};
}

void judge(const std::vector<Entry>& column, std::vector<std::optional<int>>& found) {
    constexpr size_t enough = 3;
    std::array<std::vector<const Entry*>, 3> standing;
    for (size_t way = 0; way < standing.size(); ++way) {
        std::vector<int> offsets;
        for (const Entry& entry : column)
            offsets.push_back(entry.offsets[way]);
        const int usual = median(offsets);
        // At a size of 20, an entry may differ by 5 from the usual offset, which itself may be at
        // most 10.
        for (const Entry& entry : column)
            if (std::abs(entry.offsets[way] - usual) <= entry.size / 4 && std::abs(usual) <= entry.size / 2)
                standing[way].push_back(&entry);
    }
    // The count below includes the leader itself, so it must lead by two: 5 against 4 decides
    // nothing, 5 against 3 does.
    const auto most = std::ranges::max_element(standing, {}, &std::vector<const Entry*>::size);
    // Texts of the same width stand on both sides at once.
    if (most->size() < enough || std::ranges::count_if(standing, [&](const auto& others) {
                                     return others.size() + 1 >= most->size();
                                 }) > 1)
        return;
    for (const Entry* entry : *most)
        found[entry->cell] = alignments[most - standing.begin()];
}

} // namespace

std::vector<std::optional<int>> alignmentsOf(const Element& table) {
    std::vector<std::optional<int>> found(table.cells.size());
    std::vector<std::vector<Entry>> columns(size_t(table.grid.count(store::TableGrid::Columns)));
    size_t number = 0;
    for (const store::TableGrid::Cell& place : table.grid.cells()) {
        const Element& cell = table.cells[number];
        if (place.columns.first == place.columns.last && cell.lines.size() == 1 &&
            !IsRectEmpty(&cell.frame) && cell.direction == LLE_DIRECTION_HORIZONTAL)
            columns[size_t(place.columns.first)].push_back(entryOf(cell, number));
        // Skipped cells count too, since table.cells is read in step with grid.cells().
        ++number;
    }
    for (const std::vector<Entry>& column : columns)
        if (!column.empty())
            judge(column, found);
    return found;
}

} // namespace reading
