// Sets of rows as ranges, and the rules for selecting with Shift and Control.
#include "platform/widgets/Selection.h"

#include <algorithm>

namespace platform {

// Stores selected rows as sorted ranges with gaps between them, and applies clicks, keys and row
// changes to them. The lookups rely on that order, so add, remove, insertRow and deleteRow each
// restore it. Selection puts a focus and an anchor beside the set; its move hands most cases to
// click, and its insertRow and deleteRow keep all three in step with the list.
bool RowSet::contains(int row) const {
    const auto part = std::ranges::upper_bound(parts, row, {}, &RowRange::first);
    return part != parts.begin() && (part - 1)->last >= row;
}

int RowSet::count() const {
    int sum = 0;
    for (const RowRange& part : parts)
        sum += part.last - part.first + 1;
    return sum;
}

// For 2 to 4 and 8 to 9, next(3) is 4 and next(4) is 8. Starting with -1 and passing each result
// back visits the whole set.
int RowSet::next(int after) const {
    for (const RowRange& part : parts)
        if (part.last > after)
            return std::max(part.first, after + 1);
    return -1;
}

void RowSet::add(RowRange range) {
    // Merges every range that it touches.
    const auto first =
        std::ranges::find_if(parts, [&](RowRange part) { return part.last >= range.first - 1; });
    // Neighbours count as touching: adding 4 to 6 to a set with 1 to 3 makes 1 to 6.
    auto end = first;
    for (; end != parts.end() && end->first <= range.last + 1; ++end)
        range = {std::min(range.first, end->first), std::max(range.last, end->last)};
    // erase returns the place where the merged range belongs, which keeps the order even if
    // nothing was merged.
    parts.insert(parts.erase(first, end), range);
}

void RowSet::remove(RowRange range) {
    std::vector<RowRange> rest;
    for (const RowRange& part : parts) {
        if (part.last < range.first || part.first > range.last) {
            rest.push_back(part);
            continue;
        }
        // A range can leave a piece on both sides: 2 to 8 without 4 to 5 becomes 2 to 3 and 6 to
        // 8.
        if (part.first < range.first)
            rest.push_back({part.first, range.first - 1});
        if (part.last > range.last)
            rest.push_back({range.last + 1, part.last});
    }
    parts = std::move(rest);
}

RowSet RowSet::without(const RowSet& other) const {
    RowSet result = *this;
    for (const RowRange& part : other.parts)
        result.remove(part);
    return result;
}

void RowSet::insertRow(int row) {
    // Must be found out before the numbers shift. Inserting row 4 into 2 to 6 first gives 2 to 7,
    // then the new row is taken out: 2 to 3 and 5 to 7.
    const bool inside = contains(row) && contains(row - 1);
    for (RowRange& part : parts) {
        part.first += part.first >= row;
        part.last += part.last >= row;
    }
    if (inside)
        remove({row, row});
}

void RowSet::deleteRow(int row) {
    remove({row, row});
    for (RowRange& part : parts) {
        part.first -= part.first > row;
        part.last -= part.last > row;
    }
    // Closing the gap can make two ranges touch, and only at this one place. Deleting 4 from 2 to
    // 6 leaves 2 to 3 and 4 to 5, joined to 2 to 5.
    for (size_t i = 1; i < parts.size(); ++i)
        if (parts[i - 1].last + 1 == parts[i].first) {
            parts[i - 1].last = parts[i].last;
            parts.erase(parts.begin() + int(i));
            break;
        }
}

void Selection::click(int row, bool shift, bool control, bool several) {
    if (!several || (!shift && !control)) {
        const bool wasSelected = rows.contains(row);
        rows.clear();
        // Where only one row can be selected, Control on the selected row deselects it.
        if (several || !control || !wasSelected)
            rows.add({row, row});
        anchor = row;
    } else if (shift) {
        // Later clicks with Shift keep this anchor, so the range turns around the same row.
        if (anchor < 0)
            anchor = focus < 0 ? row : focus;
        if (!control)
            rows.clear();
        rows.add({std::min(anchor, row), std::max(anchor, row)});
    } else {
        rows.toggle(row);
        anchor = row;
    }
    focus = row;
}

void Selection::move(int row, bool shift, bool control, bool several) {
    if (several && control && !shift)
        focus = row;
    else
        click(row, shift, false, several);
}

void Selection::insertRow(int row) {
    rows.insertRow(row);
    focus += focus >= row;
    anchor += anchor >= row;
}

void Selection::deleteRow(int row) {
    rows.deleteRow(row);
    focus -= focus > row;
    // Without its anchor, the next range with Shift begins at the focus.
    anchor = anchor == row ? -1 : anchor - (anchor > row);
}

} // namespace platform
