/*
 * Arranges page elements by their rectangles alone. One function moves single lines at the very
 * top or bottom, outside the body, to the front or the end. The other finds the index at which a
 * further rectangle belongs among blocks already in reading order, and changes nothing itself.
 */
#include "toolkit/kernel/reading/ReadingOrder.h"

#include <climits>

namespace reading {

void setRunningLinesApart(std::vector<Element>& elements) {
    RECT body{};
    for (const Element& element : elements)
        if (element.lines.size() > 1)
            body = united(body, element.shape.bound);
    RECT all = body;
    for (const Element& element : elements)
        all = united(all, element.shape.bound);
    const auto rank = [&](const Element& element) {
        const RECT& place = element.shape.bound;
        if (element.lines.size() != 1)
            return 0;
        return place.bottom < body.top && place.top - all.top < heightOf(place)         ? -1
               : place.top > body.bottom && all.bottom - place.bottom < heightOf(place) ? 1
                                                                                        : 0;
    };
    // Without an element of several lines there is no body to lie outside of, and the order stays.
    if (!IsRectEmpty(&body))
        std::ranges::stable_sort(elements, {}, rank);
}

size_t positionAmong(std::span<const RECT> blocks, const RECT& place) {
    const auto inColumn = [&](const RECT& block) {
        return block.left < place.right && place.left < block.right;
    };
    const auto isAbove = [&](const RECT& block) { return centreOf(block).y < centreOf(place).y; };
    const auto distance = [&](const RECT& block) {
        const int gap = std::max(0, isAbove(block) ? place.top - block.bottom : block.top - place.bottom);
        // The large offset ranks each block outside the column behind those within it, and half
        // the range leaves room to add the gap.
        return inColumn(block) ? gap : INT_MAX / 2 + gap;
    };
    const auto nearest = std::ranges::min_element(blocks, {}, distance);
    if (nearest == blocks.end())
        return 0;
    size_t position = size_t(nearest - blocks.begin());
    if (!inColumn(*nearest) && nearest->top < place.bottom && place.top < nearest->bottom)
        return position + (nearest->left < place.left); // side by side
    // Something wide comes after all the columns above it, and before all below.
    if (isAbove(*nearest)) {
        // Under three columns that it spans, a wide place may be nearest to the first; the loop
        // then moves it from 1 to 3.
        for (++position; position < blocks.size() && inColumn(blocks[position]) && isAbove(blocks[position]);)
            ++position;
    } else {
        while (position > 0 && inColumn(blocks[position - 1]) && !isAbove(blocks[position - 1]))
            --position;
    }
    return position;
}

} // namespace reading
