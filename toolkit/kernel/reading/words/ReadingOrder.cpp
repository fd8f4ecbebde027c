/*
 * Brings the elements of a page into the order in which they are read. Running lines are found by
 * comparing elements of one line with those of several, which stand for the body of the text, and
 * a stable sort by the ranks -1, 0 and 1 moves them to the ends. Words that were read apart go
 * into a gap of a line where they fit. Anything else gets its index from the nearest block, where
 * blocks of the same column go first.
 */
#include "toolkit/kernel/reading/words/ReadingOrder.h"

#include "toolkit/kernel/reading/ink/Median.h"

#include <climits>

namespace reading {
namespace {

int usualSizeOf(const std::vector<Element>& elements) {
    std::vector<int> sizes;
    // Single lines are what is to be judged, so they have no say in what is usual.
    for (const Element& element : elements)
        if (element.lines.size() > 1)
            for (const Line& line : element.lines)
                sizes.push_back(line.size);
    return median(std::move(sizes));
}

// The heading of a column is larger than the text or stands close to it, and so do a column's single lines.
// Others begin where its text does, but not near the edges of the sheet, where running lines stand.
bool belongsToText(const Element& line, const std::vector<Element>& elements, int usualSize,
                   const RECT& sheet) {
    const RECT& place = line.shape.bound;
    const int height = heightOf(place), edge = heightOf(sheet) / 8;
    const bool isAtEdge = place.top < sheet.top + edge || place.bottom > sheet.bottom - edge;
    // Compares addresses, so the line must be the one in the vector and not a copy. The gap is
    // negative where the two overlap in height, which counts as close.
    const auto isNeighbour = [&](const Element& other) {
        const RECT& text = other.shape.bound;
        return &other != &line && !other.lines.empty() && overlapAcross(text, place) &&
               (std::max(text.top - place.bottom, place.top - text.bottom) < height ||
                (!isAtEdge && other.lines.size() > 1 && 4 * std::abs(text.left - place.left) < height));
    };
    return 8 * line.lines[0].size > 9 * usualSize || std::ranges::any_of(elements, isNeighbour);
}

// The title of the page, or of its first column.
bool isAboveAll(const Element& line, const std::vector<Element>& elements) {
    const RECT* first = nullptr;
    for (const Element& other : elements) {
        const RECT& place = other.shape.bound;
        if (&other == &line)
            continue;
        if (place.top < line.shape.bound.bottom)
            return false;
        if (other.lines.size() > 1 && (!first || place.left < first->left))
            first = &place;
    }
    return first && line.shape.bound.left < first->right;
}

} // namespace

void setRunningLinesApart(std::vector<Element>& elements, const RECT& sheet) {
    RECT body{};
    for (const Element& element : elements)
        if (element.lines.size() > 1)
            body = united(body, element.shape.bound);
    RECT all = body;
    for (const Element& element : elements)
        all = united(all, element.shape.bound);
    if (IsRectEmpty(&body))
        return;
    const int usualSize = usualSizeOf(elements);
    const auto rankOf = [&](const Element& element) {
        const RECT& place = element.shape.bound;
        if (element.lines.size() != 1)
            return 0;
        // Asked first, as a large title would otherwise count as part of the text and keep its
        // place.
        if (isAboveAll(element, elements))
            return -1;
        if (belongsToText(element, elements, usualSize, sheet))
            return 0;
        return place.bottom < body.top && place.top - all.top < heightOf(place)         ? -1
               : place.top > body.bottom && all.bottom - place.bottom < heightOf(place) ? 1
                                                                                        : 0;
    };
    std::vector<std::pair<int, Element*>> ranked;
    for (Element& element : elements)
        ranked.emplace_back(rankOf(element), &element);
    std::ranges::stable_sort(ranked, {}, &std::pair<int, Element*>::first);
    std::vector<Element> ordered;
    // This empties the elements, so all ranks have to be known before; finding one means looking
    // at the others.
    for (const auto& [rank, element] : ranked)
        ordered.push_back(std::move(*element));
    elements = std::move(ordered);
}

bool putIntoLine(std::vector<Element>& elements, const std::vector<Word>& words) {
    RECT box{}, place{};
    for (const Word& word : words) {
        box = united(box, word.box);
        for (const Letter& letter : word.letters)
            place = united(place, letter.box);
    }
    const int middle = centreOf(box).y;
    for (Element& element : elements)
        for (Line& line : element.lines) {
            const auto next = std::ranges::find_if(
                line.words, [&](const Word& word) { return word.box.left >= box.right; });
            // The line has to pass through the middle of the words, and the word before the gap
            // must not reach into them. Between words that end at 50 and begin at 120, a box from
            // 60 to 110 fits, and one from 40 to 110 doesn't.
            if (line.box.top > middle || line.box.bottom <= middle ||
                (next != line.words.begin() && (next - 1)->box.right > box.left))
                continue;
            line.words.insert(next, words.begin(), words.end());
            line.box = united(line.box, box);
            element.shape = united(element.shape.bound, grown(place, textPadding));
            return true;
        }
    return false;
}

size_t positionAmong(std::span<const RECT> blocks, const RECT& place) {
    const auto inColumn = [&](const RECT& block) {
        return block.left < place.right && place.left < block.right;
    };
    const auto isAbove = [&](const RECT& block) { return centreOf(block).y < centreOf(place).y; };
    const auto distance = [&](const RECT& block) {
        const int gap = std::max(0, isAbove(block) ? place.top - block.bottom : block.top - place.bottom);
        // The large amount puts blocks of other columns behind those of the same one, and being
        // half the range it leaves room for the gap.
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
        // With two columns at 0 and 1 above something wide, the nearest may be 0; the loop then
        // passes 1 as well, and the position is 2.
        for (++position; position < blocks.size() && inColumn(blocks[position]) && isAbove(blocks[position]);)
            ++position;
    } else {
        while (position > 0 && inColumn(blocks[position - 1]) && !isAbove(blocks[position - 1]))
            --position;
    }
    return position;
}

} // namespace reading
