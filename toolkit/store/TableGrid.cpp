/*
 * Keeps a table as two sorted lists of line positions and, row by row, the id of the cell that
 * owns each field between neighbouring lines. A merged cell is one id on several fields, and these
 * must form a rectangle: cellAt relies on it, and every edit restores it. Edits are written for
 * lines between columns only; for lines between rows the table is transposed, edited and
 * transposed back. Moving or removing ends with dropLinesWithoutCells, which deletes lines that
 * part no cells any more.
 */
#include "toolkit/store/TableGrid.h"

#include <algorithm>
#include <map>

namespace store {

TableGrid::TableGrid(int width, int height) : across{0, width}, down{0, height} {}

bool TableGrid::restore(Parts parts) {
    const auto areLines = [](const std::vector<int>& positions) {
        return positions.size() >= 2 && positions.front() == 0 && std::ranges::is_sorted(positions);
    };
    if (!areLines(parts.across) || !areLines(parts.down) ||
        parts.owners.size() != (parts.across.size() - 1) * (parts.down.size() - 1))
        return false;

    // Every cell is a rectangle exactly when the rectangles around the cells add up to the table.
    const size_t columns = parts.across.size() - 1;
    // A rectangle around an id covers at least that id's fields, so the sum matches only if each
    // is filled. Owners 1 1 over 1 2 give 4 + 1 = 5 for 4 fields and are refused.
    std::map<LONG, Cell> bounds;
    for (size_t i = 0; i < parts.owners.size(); ++i) {
        const int row = int(i / columns), column = int(i % columns);
        Cell& cell = bounds.try_emplace(parts.owners[i], Cell{0, {row, row}, {column, column}}).first->second;
        // Fields come row by row, so the row never decreases; the column can, and needs both min
        // and max.
        cell.rows.last = row;
        cell.columns = {std::min(cell.columns.first, column), std::max(cell.columns.last, column)};
    }
    size_t covered = 0;
    for (const auto& [id, cell] : bounds)
        covered +=
            size_t(cell.rows.last - cell.rows.first + 1) * size_t(cell.columns.last - cell.columns.first + 1);
    if (covered != parts.owners.size())
        return false;

    // Nothing is changed before all tests have passed, so a refused restore leaves the table as it
    // was.
    across = std::move(parts.across);
    down = std::move(parts.down);
    owners = std::move(parts.owners);
    // The map is sorted, so this is the greatest id, and new cells counted up from it can't clash.
    lastId = bounds.rbegin()->first;
    return true;
}

std::vector<TableGrid::Cell> TableGrid::cells() const {
    std::vector<Cell> result;
    for (int row = 0; row < count(Rows); ++row)
        for (int column = 0; column < count(Columns); ++column) {
            const Cell cell = cellAt(row, column);
            // A cell is listed at its top left field only, hence once, and in reading order.
            if (cell.rows.first == row && cell.columns.first == column)
                result.push_back(cell);
        }
    return result;
}

TableGrid::Cell TableGrid::cellAt(int row, int column) const {
    const LONG id = owner(row, column);
    Cell cell{id, {row, row}, {column, column}};
    // Walking along one column and one row is enough, since the cell is a rectangle.
    while (cell.rows.first > 0 && owner(cell.rows.first - 1, column) == id)
        --cell.rows.first;
    while (cell.rows.last + 1 < count(Rows) && owner(cell.rows.last + 1, column) == id)
        ++cell.rows.last;
    while (cell.columns.first > 0 && owner(row, cell.columns.first - 1) == id)
        --cell.columns.first;
    while (cell.columns.last + 1 < count(Columns) && owner(row, cell.columns.last + 1) == id)
        ++cell.columns.last;
    return cell;
}

// Operations on lines between columns serve lines between rows on the transposed table.
void TableGrid::transpose() {
    // The owners are collected before the lines are swapped, as the loops still need the old
    // layout.
    std::vector<LONG> turned;
    for (int column = 0; column < count(Columns); ++column)
        for (int row = 0; row < count(Rows); ++row)
            turned.push_back(owner(row, column));
    std::swap(across, down);
    owners = std::move(turned);
}

bool TableGrid::insert(Direction direction, int position, Span span) {
    if (direction == Columns)
        return insertColumnLine(position, span);
    transpose();
    const bool done = insertColumnLine(position, span);
    // Also after a failure, or rows and columns would stay exchanged.
    transpose();
    return done;
}

bool TableGrid::remove(Direction direction, int line, Span span) {
    if (direction == Columns)
        return removeColumnLine(line, span);
    transpose();
    const bool done = removeColumnLine(line, span);
    transpose();
    return done;
}

bool TableGrid::move(Direction direction, int line, int position, Span span) {
    if (direction == Columns)
        return moveColumnLine(line, position, span);
    transpose();
    const bool done = moveColumnLine(line, position, span);
    transpose();
    return done;
}

// A line can't end in the middle of a cell.
TableGrid::Span TableGrid::rowsCrossing(int column, Span rows) const {
    rows.first = std::clamp(rows.first, 0, count(Rows) - 1);
    rows.last = std::clamp(rows.last, rows.first, count(Rows) - 1);
    // Only the cells at both ends can stick out: rows 1 to 2 become 1 to 4 if the cell in row 2
    // reaches down to row 4.
    return {cellAt(rows.first, column).rows.first, cellAt(rows.last, column).rows.last};
}

int TableGrid::columnLineNear(int position, int except) const {
    // The search starts at the limit, so a line counts only if it is less than `nearest` away; of
    // two equally near ones the first wins, and -1 means none.
    int found = -1, distance = nearest;
    for (int line = 0; line <= count(Columns); ++line)
        if (const int way = std::abs(across[size_t(line)] - position); way < distance && line != except) {
            found = line;
            distance = way;
        }
    return found;
}

int TableGrid::addColumnLine(int position) {
    // The column that the line splits has its owner entered twice, so no cell changes yet: with
    // lines at 0, 100 and 200, a new one at 150 gets number 2 and owners a b become a b b. The
    // position must lie between the outer lines, or no column is doubled and the owners no longer
    // fit the lines.
    const int line = int(std::upper_bound(across.begin(), across.end(), position) - across.begin());
    std::vector<LONG> split;
    for (int row = 0; row < count(Rows); ++row)
        for (int column = 0; column < count(Columns); ++column)
            split.insert(split.end(), column == line - 1 ? 2 : 1, owner(row, column));
    across.insert(across.begin() + line, position);
    owners = std::move(split);
    return line;
}

bool TableGrid::insertColumnLine(int position, Span rows) {
    if (position < across.front() + nearest || position > across.back() - nearest)
        return false;
    // A line close by is used again instead of setting a second one beside it.
    int line = columnLineNear(position, -1);
    if (line < 0)
        line = addColumnLine(position);
    rows = rowsCrossing(line - 1, rows);
    for (int row = rows.first; row <= rows.last; ++row) {
        const Span own = cellAt(row, line - 1).columns;
        if (isEdge(line, row) || position - across[size_t(own.first)] < nearest ||
            across[size_t(own.last) + 1] - position < nearest)
            return false; // never after a line was added: that is far from all others
    }

    // What lies right of the line becomes a cell of its own.
    std::map<LONG, LONG> right;
    for (int row = rows.first; row <= rows.last; ++row) {
        const LONG cut = owner(row, line - 1);
        // One new id for each cell that is cut, shared by all its rows, so that a cell of several
        // rows splits into two and not into one piece a row. Zero marks an id not given yet.
        LONG& fresh = right[cut];
        if (!fresh)
            fresh = ++lastId;
        for (int at = line; at < count(Columns) && owner(row, at) == cut; ++at)
            owner(row, at) = fresh;
    }
    return true;
}

bool TableGrid::moveColumnLine(int line, int position, Span rows) {
    if (line <= 0 || line >= count(Columns))
        return false;
    // The cells on both sides stay rectangles, so the piece takes in all their rows.
    for (Span former{-1, -1}; rows.first != former.first || rows.last != former.last;) {
        former = rows;
        rows = rowsCrossing(line, rowsCrossing(line - 1, rows));
    }
    std::vector<int> moved;
    bool restStays = false;
    for (int row = 0; row < count(Rows); ++row) {
        if (!isEdge(line, row))
            continue;
        // Other rows still need the line where it is, so it may not vanish from under them.
        if (row < rows.first || row > rows.last) {
            restStays = true;
            continue;
        }
        moved.push_back(row);
        // Each moved row narrows the range, so that the cells on both sides keep a width of at
        // least `nearest`.
        position = std::max(position, across[size_t(cellAt(row, line - 1).columns.first)] + nearest);
        position = std::min(position, across[size_t(cellAt(row, line).columns.last) + 1] - nearest);
    }
    if (moved.empty())
        return false;

    // If the line moves as a whole it is left out of the search, or a short move would find the
    // line itself and do nothing. Another line close by becomes the target, and the two then
    // coincide.
    int target = columnLineNear(position, restStays ? -1 : line);
    if (target < 0) {
        target = addColumnLine(position);
        // A new line at or before the old number pushes the old one on: with lines at 0, 100, 200
        // and 300, moving number 2 to 150 adds a new number 2, and the old one becomes 3.
        line += target <= line;
    }
    for (const int row : moved) {
        // To the left the cell right of the line grows, to the right the one left of it, over the
        // columns between the old and the new place.
        const LONG growing = owner(row, target < line ? line : line - 1);
        for (int column = std::min(line, target); column < std::max(line, target); ++column)
            owner(row, column) = growing;
    }
    dropLinesWithoutCells();
    return true;
}

bool TableGrid::removeColumnLine(int line, Span rows) {
    if (line <= 0 || line >= count(Columns))
        return false;
    rows.first = std::clamp(rows.first, 0, count(Rows) - 1);
    rows.last = std::clamp(rows.last, rows.first, count(Rows) - 1);
    for (int row = rows.first; row <= rows.last; ++row)
        if (isEdge(line, row))
            merge({row, row}, {line - 1, line});
    dropLinesWithoutCells();
    return true;
}

// Grows until no cell is cut, so that the result is a rectangle again.
void TableGrid::merge(Span rows, Span columns) {
    for (bool grown = true; grown;) {
        grown = false;
        for (int row = rows.first; row <= rows.last; ++row)
            for (int column = columns.first; column <= columns.last; ++column) {
                // Cells that reach beyond the area widen it while it is being walked, so another
                // pass follows until one finds nothing new.
                const Cell cell = cellAt(row, column);
                const Span moreRows{std::min(rows.first, cell.rows.first),
                                    std::max(rows.last, cell.rows.last)};
                const Span moreColumns{std::min(columns.first, cell.columns.first),
                                       std::max(columns.last, cell.columns.last)};
                grown |= moreRows.first != rows.first || moreRows.last != rows.last ||
                         moreColumns.first != columns.first || moreColumns.last != columns.last;
                rows = moreRows;
                columns = moreColumns;
            }
    }
    // Taken after growing, so the merged cell gets the id of its final top left field.
    const LONG id = owner(rows.first, columns.first);
    for (int row = rows.first; row <= rows.last; ++row)
        for (int column = columns.first; column <= columns.last; ++column)
            owner(row, column) = id;
}

void TableGrid::dropColumnLine(int line) {
    std::vector<LONG> left;
    // Drops the column to the right of the line. Its owners must equal those to the left, or a
    // cell could be lost.
    for (int row = 0; row < count(Rows); ++row)
        for (int column = 0; column < count(Columns); ++column)
            if (column != line)
                left.push_back(owner(row, column));
    across.erase(across.begin() + line);
    owners = std::move(left);
}

void TableGrid::dropLinesWithoutCells() {
    for (int turn = 0; turn < 2; ++turn) {
        // From the last line down, so that dropping one doesn't renumber those still to be tested.
        // The second turn does the same for rows, and its transposing restores the layout.
        for (int line = count(Columns) - 1; line > 0; --line) {
            bool used = false;
            for (int row = 0; row < count(Rows); ++row)
                used |= isEdge(line, row);
            if (!used)
                dropColumnLine(line);
        }
        transpose();
    }
}

void TableGrid::resize(int width, int height, int dx, int dy) {
    for (const auto& [size, shift] : {std::pair(width, dx), std::pair(height, dy)}) {
        // Inner lines stay where they are on the page, as long as they are inside.
        for (int line = 1; line < count(Columns); ++line)
            across[size_t(line)] -= shift;
        across.back() = size;
        for (int line = 1; line < count(Columns); ++line) {
            const int position = across[size_t(line)];
            if (position >= nearest && position <= size - nearest)
                continue;
            removeColumnLine(line, {0, count(Rows) - 1}); // others may go with it
            line = 0;
        }
        transpose();
    }
}

void TableGrid::mirrorColumns() {
    const int width = across.back();
    // Reversing first keeps the positions ascending once they are mirrored: 0, 30, 100 becomes 0,
    // 70, 100.
    std::reverse(across.begin(), across.end());
    for (int& line : across)
        line = width - line;
    for (auto row = owners.begin(); row != owners.end(); row += count(Columns))
        std::reverse(row, row + count(Columns));
}

void TableGrid::turn(int quarters, bool upsideDown) {
    for (int i = 0; i < quarters; ++i) {
        // Transposing and mirroring make a quarter to the right: 1 2 over 3 4 becomes 1 3 over 2
        // 4, then 3 1 over 4 2.
        transpose();
        mirrorColumns();
    }
    if (upsideDown) {
        // Between two transpositions, mirroring reverses the rows. It comes after the quarters, as
        // in Turn::quarters, so that table and picture agree.
        transpose();
        mirrorColumns();
        transpose();
    }
}

} // namespace store
