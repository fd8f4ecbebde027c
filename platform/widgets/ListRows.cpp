// What a change of selection, focus or marks means row by row.
#include "platform/widgets/ListRows.h"

#include "platform/widgets/ListView.h"

#include <algorithm>
#include <numeric>

namespace platform {

// Keeps the rows of a list view and works out changes of their states before they are made.
// changesFor and changesTo leave everything as it is and return a state before and after for each
// affected row; apply then carries out one such change. Selection and focus are kept in `chosen`,
// the other bits in the `marks` of each row, and state joins them. insert and remove therefore
// keep `chosen` in step with the rows.
const ListCell& ListRows::cell(int row, int column) const {
    // One empty cell stands in for all columns a row doesn't have, so that a reference can be
    // returned. The row itself must exist.
    static const ListCell none;
    const auto& cells = rows[size_t(row)].cells;
    return column >= 0 && column < int(cells.size()) ? cells[size_t(column)] : none;
}

int ListRows::insert(int row, ListRow data) {
    row = std::clamp(row, 0, count());
    rows.insert(rows.begin() + row, std::move(data));
    chosen.insertRow(row);
    return row;
}

void ListRows::remove(int row) {
    rows.erase(rows.begin() + row);
    chosen.deleteRow(row);
    chosen.focus = std::min(chosen.focus, count() - 1);
}

void ListRows::clear() {
    rows.clear();
    chosen = {};
}

UINT ListRows::state(int row) const {
    return rows[size_t(row)].marks | (chosen.rows.contains(row) ? LVIS_SELECTED : 0) |
           (chosen.focus == row ? LVIS_FOCUSED : 0);
}

std::vector<ListRows::Change> ListRows::inOrder(const std::vector<int>& order,
                                                const std::function<UINT(int)>& after) const {
    std::vector<Change> changes;
    std::vector<int> told;
    for (const int row : order) {
        // Lets callers list -1 for "no row" and name a row twice.
        if (!has(row) || std::ranges::find(told, row) != told.end())
            continue;
        told.push_back(row);
        if (const UINT now = after(row); now != state(row))
            changes.push_back({row, state(row), now});
    }
    return changes;
}

std::vector<ListRows::Change> ListRows::changesFor(int row, UINT mask, UINT value, bool several) const {
    // Bits outside `mask` stay: a selected and focused row has state 3, and mask 2 with value 0
    // leaves 1.
    const auto wanted = [&](int one) { return (state(one) & ~mask) | (value & mask); };
    if (row >= 0) {
        // Other rows lose the states that only one row can have.
        std::vector<int> order;
        const bool takesSelection = !several && mask & value & LVIS_SELECTED,
                   takesFocus = mask & value & LVIS_FOCUSED;
        if (takesSelection)
            order.push_back(chosen.rows.next(-1));
        if (takesFocus)
            order.push_back(chosen.focus);
        // Puts `row` last, behind those that lose something. If row 2 is selected and focused and
        // row 5 gets both, the changes are 2 from 3 to 0, then 5 from 0 to 3.
        std::erase(order, row);
        order.push_back(row);
        const UINT lost = (takesSelection ? LVIS_SELECTED : 0) | (takesFocus ? LVIS_FOCUSED : 0);
        return inOrder(order, [&](int one) { return one == row ? wanted(one) : state(one) & ~lost; });
    }
    // A negative row means all rows.
    std::vector<Change> changes;
    for (int one = 0; one < count(); ++one)
        if (const UINT now = wanted(one); now != state(one))
            changes.push_back({one, state(one), now});
    return changes;
}

std::vector<ListRows::Change> ListRows::changesTo(const Selection& wanted) const {
    constexpr UINT both = LVIS_SELECTED | LVIS_FOCUSED;
    std::vector<Change> changes;
    const auto add = [&](int row) {
        if (!has(row))
            return;
        const UINT before = state(row);
        const UINT after = (before & ~both) | (wanted.rows.contains(row) ? LVIS_SELECTED : 0) |
                           (wanted.focus == row ? LVIS_FOCUSED : 0);
        if (before != after)
            changes.push_back({row, before, after});
    };
    // The old and new focus rows are left out here and added on their own below, so no row appears
    // twice. Rows that lose the selection come before those that gain it, and the new focus row is
    // last.
    const auto addAll = [&](const RowSet& rows) {
        for (const RowRange& range : rows.ranges())
            for (int row = range.first; row <= range.last; ++row)
                if (row != wanted.focus && row != chosen.focus)
                    add(row);
    };
    addAll(chosen.rows.without(wanted.rows));
    if (chosen.focus != wanted.focus)
        add(chosen.focus);
    addAll(wanted.rows.without(chosen.rows));
    add(wanted.focus);
    return changes;
}

// Only the bits that differ: others may have changed since the list was made.
void ListRows::apply(const Change& change) {
    const int row = change.row;
    const UINT differ = change.before ^ change.after;
    if (differ & LVIS_SELECTED)
        change.after& LVIS_SELECTED ? chosen.rows.add({row, row}) : chosen.rows.remove({row, row});
    // A row that loses the focus clears it only while it still has it; another row may have got it
    // since.
    if (differ & LVIS_FOCUSED)
        chosen.focus = change.after & LVIS_FOCUSED ? row : chosen.focus == row ? -1 : chosen.focus;
    UINT& marks = rows[size_t(row)].marks;
    // `marks` mustn't hold these two bits, or state would go on reporting them after `chosen` has
    // dropped them.
    marks = ((marks & ~differ) | (change.after & differ)) & ~(LVIS_SELECTED | LVIS_FOCUSED);
}

int ListRows::next(int row, UINT flags) const {
    // These flags have the same values as the matching LVIS_ bits, so they can be compared with
    // state. If none is given, the neighbouring row matches.
    const UINT wanted = flags & (LVNI_FOCUSED | LVNI_SELECTED | LVNI_CUT | LVNI_DROPHILITED);
    const int step = flags & LVNI_ABOVE ? -1 : 1;
    for (int one = row + step; has(one); one += step)
        if ((state(one) & wanted) == wanted)
            return one;
    return -1;
}

} // namespace platform
