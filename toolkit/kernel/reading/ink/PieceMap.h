// Where pieces lie, for those who ask what is close to a place. Going through all pieces of the page for each
// of them would take minutes where it is full of dots.
#pragma once

#include "platform/core/Rectangles.h"

#include <span>
#include <vector>

namespace reading {

class PieceMap {
public:
    explicit PieceMap(std::span<const RECT> pieces); // which must outlive it

    // Whether it holds for any piece that overlaps the area. Asks about each of them once, until one does.
    template <class Condition>
    bool anyIn(const RECT& area, Condition holdsFor) const {
        const Cells own = cellsOf(area);
        for (int row = own.top; row <= own.bottom; ++row)
            for (int column = own.left; column <= own.right; ++column)
                for (const RECT* piece : cells[size_t(row) * size_t(columns) + size_t(column)]) {
                    const Cells its = cellsOf(*piece);
                    const bool isFirstShared =
                        row == std::max(own.top, its.top) && column == std::max(own.left, its.left);
                    if (isFirstShared && platform::overlap(*piece, area) && holdsFor(*piece))
                        return true;
                }
        return false;
    }

    template <class Visit>
    void eachIn(const RECT& area, Visit visit) const {
        anyIn(area, [&](const RECT& piece) { return visit(piece), false; });
    }

private:
    struct Cells {
        int left, top, right, bottom; // all inclusive
    };
    Cells cellsOf(const RECT& area) const;

    RECT bounds;
    int side = 1, columns = 1, rows = 1; // pixels of a cell; cells
    std::vector<std::vector<const RECT*>> cells;
};

} // namespace reading
