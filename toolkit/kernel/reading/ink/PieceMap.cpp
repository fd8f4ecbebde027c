/*
 * Spreads pieces over a grid of square cells, so that a question about an area looks only into the
 * cells it touches. Filling and asking both go through cellsOf and so agree on the cells.
 */
#include "toolkit/kernel/reading/ink/PieceMap.h"

#include <algorithm>
#include <cmath>

namespace reading {

using platform::areaOf, platform::heightOf, platform::united, platform::widthOf;

PieceMap::PieceMap(std::span<const RECT> pieces) : bounds(united(pieces)) {
    constexpr int smallestSide = 8;
    const auto count = double(std::max<size_t>(1, pieces.size()));
    // 100 pieces on 1000 by 1000 pixels get cells of 100.
    side = std::max(smallestSide, int(std::sqrt(double(areaOf(bounds)) / count))); // one for each piece
    columns = widthOf(bounds) / side + 1;
    rows = heightOf(bounds) / side + 1;
    cells.resize(size_t(columns) * size_t(rows));
    for (const RECT& piece : pieces) {
        const Cells its = cellsOf(piece);
        for (int row = its.top; row <= its.bottom; ++row)
            for (int column = its.left; column <= its.right; ++column)
                cells[size_t(row) * size_t(columns) + size_t(column)].push_back(&piece);
    }
}

PieceMap::Cells PieceMap::cellsOf(const RECT& area) const {
    // What lies outside the bounds falls into the outermost cells; anyIn still tests the real
    // overlap.
    const auto cellAt = [&](LONG distance, int count) { return std::clamp(distance / side, 0, count - 1); };
    return {cellAt(area.left - bounds.left, columns), cellAt(area.top - bounds.top, rows),
            cellAt(area.right - 1 - bounds.left, columns), cellAt(area.bottom - 1 - bounds.top, rows)};
}

} // namespace reading
