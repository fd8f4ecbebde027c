// Which rows of a list are selected, and what a click or a cursor key does to them with Shift and Control. No
// windows here; works alike for ten rows and for a million.
#pragma once

#include <vector>

namespace platform {

struct RowRange {
    int first;
    int last; // inside
    bool operator==(const RowRange&) const = default;
};

// A set of row numbers, kept as ranges that neither touch nor overlap.
class RowSet {
public:
    bool contains(int row) const;
    int count() const;
    int next(int after) const; // the first one beyond `after`, -1 without one
    const std::vector<RowRange>& ranges() const { return parts; }

    void add(RowRange range);
    void remove(RowRange range);
    void clear() { parts.clear(); }
    void toggle(int row) { contains(row) ? remove({row, row}) : add({row, row}); }
    RowSet without(const RowSet& other) const;

    // Inserting or deleting a row renumbers the rows after it.
    void insertRow(int row);
    void deleteRow(int row);

    bool operator==(const RowSet&) const = default;

private:
    std::vector<RowRange> parts;
};

struct Selection {
    RowSet rows;
    int focus = -1;  // the row that the keyboard is at
    int anchor = -1; // where a range with Shift begins

    // A press on a row. Without `several` only one row can be selected.
    void click(int row, bool shift, bool control, bool several = true);
    // The keyboard goes to a row: with Control it takes only the focus along.
    void move(int row, bool shift, bool control, bool several = true);

    void insertRow(int row);
    void deleteRow(int row); // its focus passes to the row that takes its place
    bool operator==(const Selection&) const = default;
};

} // namespace platform
