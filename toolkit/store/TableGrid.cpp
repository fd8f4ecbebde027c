#include "toolkit/store/TableGrid.h"

#include <algorithm>
#include <map>

namespace store {
namespace {

bool near(int one, int other) { return std::abs(one - other) < TableGrid::nearest; }

} // namespace

TableGrid::TableGrid(int width, int height) : across{0, width}, down{0, height} {}

std::vector<TableGrid::Cell> TableGrid::cells() const {
    std::vector<Cell> result;
    for (int row = 0; row < count(Rows); ++row)
        for (int column = 0; column < count(Columns); ++column) {
            const Cell cell = cellAt(row, column);
            if (cell.rows.first == row && cell.columns.first == column)
                result.push_back(cell);
        }
    return result;
}

TableGrid::Cell TableGrid::cellAt(int row, int column) const {
    const LONG id = owner(row, column);
    Cell cell{id, {row, row}, {column, column}};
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

// What is written for lines between columns serves lines between rows on the table laid on its side.
void TableGrid::transpose() {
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
    auto& own = direction == Columns ? across : down;
    if (line <= 0 || line >= int(own.size()) - 1)
        return false;
    const bool whole = span.first <= 0 && span.last >= count(direction == Columns ? Rows : Columns) - 1;
    if (whole) {
        if (position < own[size_t(line) - 1] + nearest || position > own[size_t(line) + 1] - nearest)
            return false;
        own[size_t(line)] = position;
        return true;
    }
    TableGrid changed = *this;
    if (!changed.remove(direction, line, span) || !changed.insert(direction, position, span))
        return false;
    *this = std::move(changed);
    return true;
}

// A line can't end in the middle of a cell.
TableGrid::Span TableGrid::rowsCrossing(int column, Span rows) const {
    rows.first = std::clamp(rows.first, 0, count(Rows) - 1);
    rows.last = std::clamp(rows.last, rows.first, count(Rows) - 1);
    return {cellAt(rows.first, column).rows.first, cellAt(rows.last, column).rows.last};
}

bool TableGrid::insertColumnLine(int position, Span rows) {
    if (std::any_of(across.begin(), across.end(), [&](int line) { return near(line, position); }) ||
        position < across.front() || position > across.back())
        return false;
    const int column = int(std::upper_bound(across.begin(), across.end(), position) - across.begin()) - 1;
    rows = rowsCrossing(column, rows);

    std::vector<LONG> split;
    for (int row = 0; row < count(Rows); ++row)
        for (int at = 0; at < count(Columns); ++at)
            split.insert(split.end(), at == column ? 2 : 1, owner(row, at));
    across.insert(across.begin() + column + 1, position);
    owners = std::move(split);

    // What lies right of the line becomes a cell of its own.
    std::map<LONG, LONG> right;
    for (int row = rows.first; row <= rows.last; ++row) {
        const LONG cut = owner(row, column);
        LONG& fresh = right[cut];
        if (!fresh)
            fresh = ++lastId;
        for (int at = column + 1; at < count(Columns) && owner(row, at) == cut; ++at)
            owner(row, at) = fresh;
    }
    return true;
}

bool TableGrid::removeColumnLine(int line, Span rows) {
    if (line <= 0 || line >= count(Columns))
        return false;
    rows.first = std::clamp(rows.first, 0, count(Rows) - 1);
    rows.last = std::clamp(rows.last, rows.first, count(Rows) - 1);
    for (int row = rows.first; row <= rows.last; ++row)
        if (owner(row, line - 1) != owner(row, line))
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
    const LONG id = owner(rows.first, columns.first);
    for (int row = rows.first; row <= rows.last; ++row)
        for (int column = columns.first; column <= columns.last; ++column)
            owner(row, column) = id;
}

void TableGrid::dropColumnLine(int line) {
    std::vector<LONG> left;
    for (int row = 0; row < count(Rows); ++row)
        for (int column = 0; column < count(Columns); ++column)
            if (column != line)
                left.push_back(owner(row, column));
    across.erase(across.begin() + line);
    owners = std::move(left);
}

void TableGrid::dropLinesWithoutCells() {
    for (int turn = 0; turn < 2; ++turn) {
        for (int line = count(Columns) - 1; line > 0; --line) {
            bool used = false;
            for (int row = 0; row < count(Rows); ++row)
                used |= owner(row, line - 1) != owner(row, line);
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
    std::reverse(across.begin(), across.end());
    for (int& line : across)
        line = width - line;
    for (auto row = owners.begin(); row != owners.end(); row += count(Columns))
        std::reverse(row, row + count(Columns));
}

void TableGrid::turn(int quarters, bool upsideDown) {
    for (int i = 0; i < quarters; ++i) {
        transpose();
        mirrorColumns();
    }
    if (upsideDown) {
        transpose();
        mirrorColumns();
        transpose();
    }
}

} // namespace store
