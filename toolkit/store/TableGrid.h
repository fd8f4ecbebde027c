// The rows, columns and cells of a table zone. Lines count from 0, the left or top border, and their
// positions are twips from the table's corner. A cell may span several rows and columns; every cell is a
// rectangle, and every inner line is the edge of some cell.
#pragma once

#include "platform/core/Types.h"

#include <vector>

namespace store {

class TableGrid {
public:
    enum Direction { Rows = 0, Columns = 1 }; // what a line separates

    struct Span {
        int first, last; // rows or columns, both included
    };
    struct Cell {
        LONG id;
        Span rows, columns;
    };

    static constexpr int nearest = 30; // twips; lines never come closer to each other

    TableGrid() = default;
    TableGrid(int width, int height);

    int count(Direction direction) const { return int(lines(direction).size()) - 1; }
    int position(Direction direction, int line) const { return lines(direction)[size_t(line)]; }
    const std::vector<int>& lines(Direction direction) const { return direction == Columns ? across : down; }
    std::vector<Cell> cells() const; // in reading order
    Cell cellAt(int row, int column) const;
    bool hasInnerLines() const { return across.size() > 2 || down.size() > 2; }

    // The span says between which rows (for a line between columns) or columns the line stands. Each returns
    // false, and changes nothing, when there is no such line or no room for it. A piece that comes near a
    // line of other rows or columns joins it; a moved line stops before its neighbour.
    bool insert(Direction direction, int position, Span span);
    bool remove(Direction direction, int line, Span span);
    bool move(Direction direction, int line, int position, Span span);
    // The table now lies there; `dx` and `dy` say how far its corner has moved.
    void resize(int width, int height, int dx, int dy);
    void turn(int quarters, bool upsideDown); // to the right

    // For files. `restore` returns false, and changes nothing, for parts that make no table.
    struct Parts {
        std::vector<int> across, down;
        std::vector<LONG> owners;
    };
    Parts parts() const { return {across, down, owners}; }
    bool restore(Parts parts);

    bool operator==(const TableGrid&) const = default;

private:
    LONG& owner(int row, int column) { return owners[size_t(row) * size_t(count(Columns)) + size_t(column)]; }
    LONG owner(int row, int column) const { return const_cast<TableGrid*>(this)->owner(row, column); }
    void transpose();
    void mirrorColumns();
    bool insertColumnLine(int position, Span rows);
    bool removeColumnLine(int line, Span rows);
    bool moveColumnLine(int line, int position, Span rows);
    bool isEdge(int line, int row) const {
        return owner(row, line - 1) != owner(row, line);
    }                                                   // of an inner line
    int columnLineNear(int position, int except) const; // the nearest; -1 when none is near
    int addColumnLine(int position);                    // no cell ends at it yet
    void merge(Span rows, Span columns);
    void dropLinesWithoutCells();
    void dropColumnLine(int line);
    Span rowsCrossing(int column, Span rows) const;

    std::vector<int> across{0, 0}, down{0, 0};
    std::vector<LONG> owners{1}; // the cell of each row and column
    LONG lastId = 1;
};

} // namespace store
