#include "toolkit/kernel/reading/cutouts/Boxes.h"

#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/words/Confidence.h"
#include "toolkit/kernel/reading/words/ReadingOrder.h"

#include <climits>
#include <optional>

namespace reading {
namespace {

using Block = OpticalReader::Block;

constexpr int squareLetter = 17; // pixels; in so few, a round letter can't be told from a box

// Where the frame lies along one direction: from its first to its last long, straight run of ink.
struct Sides {
    int first = 0, end = 0, length = 0;
};

// Two sides that stand apart have it. A tick may lengthen one of them, but not as much as the stem of a p.
int sideLengthOf(const std::vector<int>& runs) {
    const int longest = std::ranges::max(runs), shortest = std::max(squareLetter, longest * 3 / 4);
    for (int length = longest; length > shortest; --length) {
        const auto isSide = [&](int run) { return run >= length; };
        const auto first = std::ranges::find_if(runs, isSide);
        const auto end = std::find_if(runs.rbegin(), runs.rend(), isSide).base();
        if (2 * (end - first) >= length)
            return length;
    }
    return longest;
}

template <class HasInk>
int longestRun(int count, HasInk hasInk) {
    int run = 0, longest = 0;
    for (int i = 0; i < count; ++i) {
        run = hasInk(i) ? run + 1 : 0;
        longest = std::max(longest, run);
    }
    return longest;
}

// `hasInk(across, along)`. On a skewed page a side passes from one row of pixels to the next.
template <class HasInk>
Sides sidesOf(int acrossCount, int alongCount, HasInk hasInk) {
    std::vector<int> runs;
    for (int across = 0; across < acrossCount; ++across)
        runs.push_back(longestRun(
            alongCount, [&](int along) { return hasInk(across, along) || hasInk(across + 1, along); }));
    const int length = sideLengthOf(runs);
    const auto isSide = [&](int run) { return 5 * run >= 4 * length; };
    int first = int(std::ranges::find_if(runs, isSide) - runs.begin());
    if (first > 0 && 2 * longestRun(alongCount, [&](int along) { return hasInk(first, along); }) < length)
        ++first; // a tick's ink just above the side
    return {first, int(std::find_if(runs.rbegin(), runs.rend(), isSide).base() - runs.begin()), length};
}

// A square of four straight sides; a tick may reach beyond it. A round letter has no such sides.
std::optional<RECT> frameIn(const Pixels& ink, const RECT& blob) {
    const Sides columns = sidesOf(widthOf(blob), heightOf(blob),
                                  [&](int x, int y) { return ink.isInk(blob.left + x, blob.top + y); });
    const Sides rows = sidesOf(heightOf(blob), widthOf(blob),
                               [&](int y, int x) { return ink.isInk(blob.left + x, blob.top + y); });
    const int width = columns.end - columns.first, height = rows.end - rows.first;
    const auto areAlike = [](int one, int other) {
        return 4 * std::abs(one - other) <= std::max(one, other);
    };
    if (!areAlike(width, height) || !areAlike(width, rows.length) || !areAlike(height, columns.length))
        return std::nullopt;
    const RECT frame{blob.left + columns.first, blob.top + rows.first, blob.left + columns.end,
                     blob.top + rows.end};
    // Inked from end to end, with at most a tick beyond: a round letter goes on outside.
    constexpr double tick = 0.4;
    const double straight = std::min(0.95, 1 - 1.0 / std::max(width, squareLetter));
    const auto isSide = [&](const RECT& inner, const RECT& outer, bool level) {
        return coverage(ink, inner, level) >= straight && coverage(ink, outer, level) <= tick;
    };
    const int side = std::max(2, width / 8);
    const auto [left, top, right, bottom] = frame;
    const auto hasCorner = [&](LONG x, LONG y) { return ink.countInk({x, y, x + side, y + side}) > 0; };
    return hasCorner(left, top) && hasCorner(right - side, top) && hasCorner(left, bottom - side) &&
                   hasCorner(right - side, bottom - side) &&
                   isSide({left, top, right, top + side}, {left, top - 2, right, top - 1}, true) &&
                   isSide({left, bottom - side, right, bottom}, {left, bottom + 1, right, bottom + 2},
                          true) &&
                   isSide({left, top, left + side, bottom}, {left - 2, top, left - 1, bottom}, false) &&
                   isSide({right - side, top, right, bottom}, {right + 1, top, right + 2, bottom}, false)
               ? std::optional(frame)
               : std::nullopt;
}

// A line of ink with white on both sides. `full` has a '#' for each row or column that is inked throughout.
bool hasStrokeApart(const std::string& full) {
    const size_t first = full.find(' '), last = full.rfind(' ');
    return first != full.npos && full.find('#', first) < last;
}

// In few pixels the serifs of an "m" close it above and below, and a bold "в" of a typewriter is square. But
// a stem runs through the one, and a bar through the other; what fills a box or makes its frame thick does
// both or neither.
bool isSquareLetter(const Pixels& ink, const RECT& frame) {
    const int width = widthOf(frame), height = heightOf(frame);
    if (width >= 2 * squareLetter)
        return false;
    RECT across = frame, upright = frame;
    InflateRect(&upright, -(width / 4 + 1), -height / 5);
    InflateRect(&across, -width / 5, -(height / 4 + 1));
    std::string columns, rows;
    for (LONG x = upright.left; x < upright.right; ++x)
        columns += ink.countInk({x, upright.top, x + 1, upright.bottom}) == heightOf(upright) ? '#' : ' ';
    for (LONG y = across.top; y < across.bottom; ++y)
        rows += ink.countInk({across.left, y, across.right, y + 1}) == widthOf(across) ? '#' : ' ';
    const bool hasStem = columns.find('#') != columns.npos, hasBar = rows.find('#') != rows.npos;
    return (hasStem && !hasBar) || (hasStrokeApart(rows) && !hasStrokeApart(columns));
}

// Letters stand close to it on both sides. Other boxes may.
bool isInWord(const RECT& box, std::span<const RECT> blobs, std::span<const Box> boxes) {
    const int reach = std::max(2, widthOf(box) / 4);
    const auto isLetterAt = [&](const RECT& side) {
        return std::ranges::any_of(blobs, [&](const RECT& blob) {
            return areaOf(common(blob, side)) > 0 && 3 * heightOf(blob) > 2 * heightOf(box) &&
                   heightOf(blob) < 2 * heightOf(box) && areaOf(common(blob, box)) == 0 &&
                   std::ranges::none_of(boxes,
                                        [&](const Box& other) { return EqualRect(&other.ink, &blob); });
        });
    };
    return isLetterAt({box.left - reach, box.top, box.left, box.bottom}) &&
           isLetterAt({box.right, box.top, box.right + reach, box.bottom});
}

Word wordFor(const Box& box) {
    return {{{box.isTicked ? tickedBoxSign : boxSign, certain, box.bounds}}, certain, box.bounds};
}

// How far the box stands from a line at its height.
int distanceTo(const Line& line, const Box& box) {
    const int middle = centreOf(box.bounds).y, slack = heightOf(box.bounds) / 4;
    return middle < line.box.top - slack || middle > line.box.bottom + slack
               ? INT_MAX
               : std::max({0, line.box.left - box.bounds.right, box.bounds.left - line.box.right});
}

} // namespace

std::vector<Box> boxesOf(const Cutout& cutout, int usualWidth) {
    constexpr int fewestPixels = 12; // in fewer, a bold o or a typed n looks like a box
    const int smallest = std::max(cutout.dpi / 14, fewestPixels), largest = cutout.dpi / 4;
    std::vector<Box> boxes;
    const std::vector<RECT> blobs = blobsOf(cutout.ink);
    for (const RECT& blob : blobs) {
        const auto [shorter, longer] = std::minmax({widthOf(blob), heightOf(blob)});
        if (shorter < smallest || longer > 2 * largest) // a tick may be twice as large
            continue;
        const std::optional<RECT> frame = frameIn(cutout.ink, blob);
        if (!frame || widthOf(*frame) < smallest || widthOf(*frame) > largest ||
            isSquareLetter(cutout.ink, *frame))
            continue;
        const RECT inner = grown(*frame, -widthOf(*frame) / 5);
        const double inked = double(cutout.ink.countInk(inner)) / double(areaOf(inner));
        constexpr double dirt = 0.03, solid = 0.9;
        if (inked < solid || 6 * std::abs(widthOf(*frame) - usualWidth) <= usualWidth)
            boxes.push_back({*frame, blob, inked > dirt});
    }
    const std::vector<Box> found = boxes;
    std::erase_if(boxes, [&](const Box& box) { return isInWord(box.bounds, blobs, found); });
    return boxes;
}

int usualBoxWidth(const Cutout& page) {
    std::vector<int> widths;
    for (const Box& box : boxesOf(page, 0))
        widths.push_back(widthOf(box.bounds));
    return median(std::move(widths));
}

Cutout withoutBoxes(const Cutout& cutout, std::span<const Box> boxes) {
    const int softEdge = std::max(1, cutout.dpi / 100);
    std::vector<RECT> frames, larger;
    for (const Box& box : boxes) {
        frames.push_back(grown(box.bounds, softEdge));
        if (areaOf(common(box.ink, frames.back())) < areaOf(box.ink))
            larger.push_back(box.ink);
    }
    // A tick often reaches over the words beside it.
    const Cutout result = cutout.without(frames);
    return larger.empty() ? result : result.without(blobsWith(cutout.ink, larger));
}

void insertBoxes(std::vector<Block>& blocks, std::span<const Box> boxes, int dpi) {
    std::vector<Block> alone;
    for (const Box& box : boxes) {
        Block* itsBlock = nullptr;
        Line* itsLine = nullptr;
        int nearest = dpi;
        bool isDrawing = false; // a part of it
        for (Block& block : blocks) {
            isDrawing |= block.kind == Block::Kind::Picture && areaOf(common(block.box, box.bounds)) > 0;
            for (Line& line : block.lines)
                if (const int distance = distanceTo(line, box); distance < nearest) {
                    nearest = distance;
                    itsBlock = &block;
                    itsLine = &line;
                }
        }
        if (isDrawing)
            continue;
        if (!itsLine) {
            alone.push_back(
                {Block::Kind::Text, box.bounds, {Line{.words = {wordFor(box)}, .box = box.bounds}}});
            alone.back().lines[0].baseline = box.bounds.bottom;
            continue;
        }
        const auto next = std::ranges::find_if(
            itsLine->words, [&](const Word& word) { return centreOf(word.box).x > centreOf(box.bounds).x; });
        itsLine->words.insert(next, wordFor(box));
        itsLine->box = united(itsLine->box, box.bounds);
        itsBlock->box = united(itsBlock->box, box.bounds);
    }
    insertInOrder(blocks, std::move(alone), [](const Block& block) { return block.box; });
}

} // namespace reading
