/*
 * Finds the tall white gaps between the words of a region, together with the lines that end and
 * begin beside them. stripsIn marks the heights where words would be cut and maps the lines by
 * place, then lets emptyPlaces grow gaps rightwards from the words. addUsedParts narrows these to
 * the stretches with enough lines beside them, which linesBeside collects, and ends them with
 * freeLine where no word is cut.
 */
#include "toolkit/kernel/reading/sides/SheetStrips.h"

#include "toolkit/kernel/reading/ink/PieceMap.h"

namespace reading {

// For each of many strips the lines beside it are looked for.
class SheetStrips::LineMap {
public:
    explicit LineMap(const Pieces& lines) : lines(lines), boxes(boxesOf(lines)), map(boxes) {}

    std::vector<const Piece*> in(const RECT& area) const {
        std::vector<const Piece*> found;
        // A line is found by the offset of its box in boxes, so eachIn has to hand over references
        // into that vector; a copy would give a wrong index.
        map.eachIn(area, [&](const RECT& box) {
            if (isIn(box, area))
                found.push_back(&lines[size_t(&box - boxes.data())]);
        });
        std::ranges::sort(found);
        return found;
    }

private:
    static std::vector<RECT> boxesOf(const Pieces& lines) {
        std::vector<RECT> boxes;
        std::ranges::transform(lines, std::back_inserter(boxes), &Piece::box);
        return boxes;
    }

    // The lines are only referred to and must outlive the map. boxes has to stay declared before
    // map, which is built from it.
    const Pieces& lines;
    const std::vector<RECT> boxes;
    const PieceMap map;
};

std::vector<Strip> SheetStrips::stripsIn(const RECT& region) const {
    std::vector<Strip> strips;
    const std::vector<bool> cuts = cutsIn(region);
    const LineMap map(lines);
    for (const RECT& place : emptyPlaces(region))
        addUsedParts(strips, place, region, cuts, map);
    std::ranges::sort(strips, std::greater(), [](const Strip& strip) { return heightOf(strip.place); });
    return strips;
}

std::vector<bool> SheetStrips::cutsIn(const RECT& region) const {
    std::vector<bool> cuts(size_t(ink.height()) + 1);
    for (const Piece& word : words)
        if (isIn(word.box, region)) {
            // A cut along the edge of a word is free: a word from 10 to 30 marks 11 to 29. A word
            // lower than half of height also blocks a quarter of height below it: with height 20,
            // one from 10 to 18 marks 11 to 22.
            const int belowAccent = 2 * heightOf(word.box) < height ? height / 4 : 0;
            std::fill(cuts.begin() + word.box.top + 1,
                      cuts.begin() + std::min<LONG>(word.box.bottom + belowAccent, ink.height()), true);
        }
    return cuts;
}

// Both ends are tried as well and must lie within cuts. Free heights are followed for at most
// height beyond the first: from 100 to 200, with height 20 and all free from 110 on, the result is
// 120.
int SheetStrips::freeLine(const std::vector<bool>& cuts, int from, int to) const {
    const int step = to < from ? -1 : 1;
    const auto isFree = [&](int y) { return !cuts[size_t(y)]; };
    for (int y = from;; y += step) {
        if (isFree(y)) {
            int end = y;
            while (end != to && std::abs(end - y) < height && isFree(end + step))
                end += step;
            return (y + end) / 2;
        }
        if (y == to)
            return -1;
    }
}

std::vector<RECT> SheetStrips::emptyPlaces(const RECT& region) const {
    std::vector<RECT> own, found;
    for (const Piece& word : words)
        if (isIn(word.box, region))
            own.push_back(word.box);
    std::ranges::sort(own, {}, &RECT::left);
    // A place starts at the word's right edge, as tall as the region, and is swept over the other
    // words from left to right. One above or below the word's middle trims it, so that the middle
    // stays inside; one level with the middle ends the sweep. With the middle at 100, words at 20
    // to 60 and 140 to 160 leave 60 to 140.
    for (const RECT& word : own) {
        RECT place{word.right, region.top, 0, region.bottom};
        const int middle = centreOf(word).y;
        for (const RECT& other : own) {
            if (&other == &word || other.right <= place.left + leaning() ||
                !(other.top < place.bottom && place.top < other.bottom))
                continue;
            place.right = other.left;
            if (widthOf(place) >= narrowest() && heightOf(place) > 3 * height)
                found.push_back(place);
            if (other.top <= middle && other.bottom > middle)
                break;
            if (other.bottom <= middle)
                place.top = other.bottom;
            else
                place.bottom = other.top;
            if (heightOf(place) <= 3 * height)
                break;
        }
    }
    // Words below each other find the same.
    std::ranges::sort(found, {}, [](const RECT& place) {
        return std::tuple(place.left, place.top, place.right, place.bottom);
    });
    const auto areSame = [](const RECT& one, const RECT& other) { return EqualRect(&one, &other) != 0; };
    found.erase(std::unique(found.begin(), found.end(), areSame), found.end());
    return found;
}

void SheetStrips::addUsedParts(std::vector<Strip>& strips, const RECT& place, const RECT& region,
                               const std::vector<bool>& cuts, const LineMap& map) const {
    const Pieces left = linesBeside(place, region, true, map), right = linesBeside(place, region, false, map);
    Pieces all = left;
    all.insert(all.end(), right.begin(), right.end());
    std::ranges::sort(all, {}, topOf);
    constexpr size_t fewestLines = 5;
    for (size_t i = 0; i < all.size();) {
        RECT group = all[i].box;
        const size_t first = i;
        while (++i < all.size() && all[i].box.top - group.bottom <= 5 * height)
            group = united(group, all[i].box);
        if (i - first < fewestLines)
            continue;
        // Copying keeps the order by top, on which the binary search in endsOfItems relies.
        const auto partOf = [&](const Pieces& side) {
            Pieces part;
            std::ranges::copy_if(side, std::back_inserter(part),
                                 [&](const Piece& line) { return overlapDown(line.box, group); });
            return part;
        };
        // The search goes outwards from the group, or inwards where the group reaches beyond the
        // limit, as freeLine takes its direction from the two heights. Without a free height at
        // either end the group gives no strip.
        const int top = freeLine(cuts, group.top, std::max(place.top - height / 2, region.top)),
                  bottom = freeLine(cuts, group.bottom, std::min(place.bottom + height / 2, region.bottom));
        if (top >= 0 && bottom >= 0)
            strips.push_back({{place.left, top, place.right, bottom}, partOf(left), partOf(right)});
    }
}

Pieces SheetStrips::linesBeside(const RECT& strip, const RECT& region, bool atLeft,
                                const LineMap& map) const {
    const RECT side = atLeft ? RECT{region.left, strip.top, strip.left + 1, strip.bottom}
                             : RECT{strip.right - 1, strip.top, region.right, strip.bottom};
    std::vector<const Piece*> found = map.in(side);
    std::erase_if(found, [&](const Piece* line) {
        return atLeft ? line->box.right > side.right + leaning() : line->box.left < side.left;
    });
    std::ranges::sort(found, {},
                      [&](const Piece* line) { return atLeft ? -line->box.right : line->box.left; });
    // The line closest to the strip sets the column; lines that are level with none so far and
    // don't overlap it across belong to a farther one. Level pieces join over small gaps only:
    // beside a strip of 40 with height 20, a gap of 25 joins and one of 45 doesn't. The boxes that
    // grow are copies, so the sheet's own lines stay as they are.
    RECT column = found.empty() ? RECT{} : found[0]->box;
    Pieces nearest;
    for (const Piece* line : found) {
        const RECT& box = line->box;
        const auto near =
            std::ranges::find_if(nearest, [&](const Piece& other) { return areLevel(box, other.box); });
        if (near == nearest.end()) {
            if (!overlapAcross(box, column))
                continue;
            column = united(column, box);
            nearest.push_back(*line);
        } else if (!isFull(near->box) && std::max(box.left - near->box.right, near->box.left - box.right) <
                                             std::min(widthOf(strip), 3 * height)) {
            near->box = united(near->box, box);
        }
    }
    std::ranges::sort(nearest, {}, topOf);
    return nearest;
}

} // namespace reading
