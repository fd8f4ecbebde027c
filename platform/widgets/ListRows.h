// The rows of a list view: cells, states, selection. No windows here: a change of states is returned as a
// list of changed rows, so that the window can notify its parent row by row.
#pragma once

#include "platform/core/Types.h"
#include "platform/widgets/Selection.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct ListCell {
    std::u16string text;
    bool asked = false; // the parent gives the text each time
    bool imageAsked = false;
    int image = -1;
};

struct ListRow {
    std::vector<ListCell> cells; // those at the end may be missing
    LPARAM data = 0;
    UINT marks = 0; // LVIS_ without SELECTED and FOCUSED, which the selection knows
    int indent = 0;

    ListCell& cell(int column) {
        if (column >= int(cells.size()))
            cells.resize(size_t(column) + 1);
        return cells[size_t(column)];
    }
};

class ListRows {
public:
    int count() const { return int(rows.size()); }
    bool has(int row) const { return row >= 0 && row < count(); }
    ListRow& operator[](int row) { return rows[size_t(row)]; }
    const ListRow& operator[](int row) const { return rows[size_t(row)]; }
    const ListCell& cell(int row, int column) const; // an empty one where there is none

    int insert(int row, ListRow data); // beyond the end: appends
    void remove(int row);
    void clear();

    const Selection& selection() const { return chosen; }
    UINT state(int row) const;

    struct Change {
        int row;
        UINT before;
        UINT after;
    };
    // What setting a state of a row (-1: of each) changes, in the order of the notifications: the row that
    // loses focus or selection first. Without `several` a newly selected row takes the selection from the
    // others.
    std::vector<Change> changesFor(int row, UINT mask, UINT state, bool several) const;
    std::vector<Change> changesTo(const Selection& wanted) const;
    void apply(const Change& change);
    void setAnchor(int row) { chosen.anchor = row; }

    // LVNI_: the first one after `row` (or before it) that has all the wanted states; -1 without one.
    int next(int row, UINT flags) const;

private:
    std::vector<Change> inOrder(const std::vector<int>& order, const std::function<UINT(int)>& after) const;

    std::vector<ListRow> rows;
    Selection chosen;
};

} // namespace platform
