/*
 * Finds the tick boxes of a form, takes them off the sheet and puts signs for them into the text.
 * A blob of ink counts as a box if it has the right size and four straight sides; the ink inside
 * tells whether it's ticked. Callers first find the boxes, then read the sheet without them, and
 * last insert them into the blocks, with everything in pixels of the same sheet.
 */
#include "toolkit/kernel/reading/Boxes.h"

#include "toolkit/kernel/reading/ReadingOrder.h"

#include <optional>

namespace reading {
namespace {

using Block = OpticalReader::Block;

// Where the frame lies along one direction: from its first to its last long, straight run of ink.
struct Sides {
    // `end` is one past the last long run, so `end - first` is the extent across the runs;
    // `length` is the longest run itself.
    int first = 0, end = 0, length = 0;
};

// `hasInk(across, along)`. On a skewed page a side passes from one row of pixels to the next.
template <class HasInk>
Sides sidesOf(int acrossCount, int alongCount, HasInk hasInk) {
    std::vector<int> runs;
    for (int across = 0; across < acrossCount; ++across) {
        int run = 0, longest = 0;
        for (int along = 0; along < alongCount; ++along) {
            // A row counts as inked where it or the next one is, so this asks for one row beyond
            // the last.
            run = hasInk(across, along) || hasInk(across + 1, along) ? run + 1 : 0;
            longest = std::max(longest, run);
        }
        runs.push_back(longest);
    }
    const int longest = std::ranges::max(runs);
    // Four fifths of the longest are enough: if that is 40 pixels, a run of 32 is still a side.
    // The longest always passes, so both searches find something, but there must be at least one
    // row.
    const auto isSide = [&](int run) { return 5 * run >= 4 * longest; };
    return {int(std::ranges::find_if(runs, isSide) - runs.begin()),
            int(std::find_if(runs.rbegin(), runs.rend(), isSide).base() - runs.begin()), longest};
}

// A square of four straight sides; a tick may reach beyond it. A round letter has no such sides.
std::optional<RECT> frameIn(const Pixels& ink, const RECT& blob) {
    const Sides columns = sidesOf(widthOf(blob), heightOf(blob),
                                  [&](int x, int y) { return ink.isInk(blob.left + x, blob.top + y); });
    const Sides rows = sidesOf(heightOf(blob), widthOf(blob),
                               [&](int y, int x) { return ink.isInk(blob.left + x, blob.top + y); });
    const int width = columns.end - columns.first, height = rows.end - rows.first;
    const auto areAlike = [](int one, int other) {
        // May differ by a quarter of the larger: 40 and 30 are alike, 40 and 29 aren't.
        return 4 * std::abs(one - other) <= std::max(one, other);
    };
    // The runs must also be about as long as the frame is wide and high. The straight stretches of
    // a round letter are shorter.
    if (!areAlike(width, height) || !areAlike(width, rows.length) || !areAlike(height, columns.length))
        return std::nullopt;
    const RECT frame{blob.left + columns.first, blob.top + rows.first, blob.left + columns.end,
                     blob.top + rows.end};
    // Inked from end to end, with at most a tick beyond: a round letter goes on outside.
    constexpr double straight = 0.95, tick = 0.4;
    const auto isSide = [&](const RECT& inner, const RECT& outer, bool level) {
        return coverage(ink, inner, level) >= straight && coverage(ink, outer, level) <= tick;
    };
    // The band in which a side must lie is an eighth of the width, so 5 pixels for 40, which
    // leaves room for a slight slant. The strip outside begins one pixel further out, so that a
    // soft edge doesn't count as ink beyond the side.
    const int side = std::max(2, width / 8);
    const auto [left, top, right, bottom] = frame;
    return isSide({left, top, right, top + side}, {left, top - 2, right, top - 1}, true) &&
                   isSide({left, bottom - side, right, bottom}, {left, bottom + 1, right, bottom + 2},
                          true) &&
                   isSide({left, top, left + side, bottom}, {left - 2, top, left - 1, bottom}, false) &&
                   isSide({right - side, top, right, bottom}, {right + 1, top, right + 2, bottom}, false)
               ? std::optional(frame)
               : std::nullopt;
}

Word wordFor(const Box& box) {
    constexpr float certain = 100;
    return {{{box.isTicked ? tickedBoxSign : boxSign, certain, box.bounds}}, certain, box.bounds};
}

// How far the box stands from a line at its height.
int distanceTo(const Line& line, const Box& box) {
    // A box 20 pixels high may have its middle up to 5 above or below the line. Beyond that,
    // INT_MAX keeps it from ever being the nearest; 0 means that it overlaps the line across.
    const int middle = centreOf(box.bounds).y, slack = heightOf(box.bounds) / 4;
    return middle < line.box.top - slack || middle > line.box.bottom + slack
               ? INT_MAX
               : std::max({0, line.box.left - box.bounds.right, box.bounds.left - line.box.right});
}

} // namespace

std::vector<Box> boxesOf(const Cutout& cutout) {
    // From 21 to 75 pixels at 300 dpi. The blob includes a tick that sticks out, so it may be up
    // to twice as long as wide, and the frame within is measured again below.
    const int smallest = cutout.dpi / 14, largest = cutout.dpi / 4;
    std::vector<Box> boxes;
    for (const RECT& blob : blobsOf(cutout.ink)) {
        const auto [shorter, longer] = std::minmax({widthOf(blob), heightOf(blob)});
        if (shorter < smallest || longer > largest || longer > 2 * shorter)
            continue;
        const std::optional<RECT> frame = frameIn(cutout.ink, blob);
        if (!frame || widthOf(*frame) < smallest)
            continue;
        // A fifth is taken off each side, so that the frame's own ink isn't counted. Of 40 pixels
        // 24 remain, and of their 576 more than 17 must be inked for a tick.
        const RECT inner = grown(*frame, -widthOf(*frame) / 5);
        const double inked = double(cutout.ink.countInk(inner)) / double(areaOf(inner));
        constexpr double dirt = 0.03, solid = 0.9; // a solid square is a bullet
        // Keeps the whole blob and not just the frame, so that a tick reaching beyond it is taken
        // off the sheet as well.
        if (inked < solid)
            boxes.push_back({blob, inked > dirt});
    }
    return boxes;
}

Cutout withoutBoxes(const Cutout& cutout, std::span<const Box> boxes) {
    const int softEdge = std::max(1, cutout.dpi / 100);
    std::vector<RECT> areas;
    for (const Box& box : boxes)
        areas.push_back(grown(box.bounds, softEdge));
    return cutout.without(areas);
}

void insertBoxes(std::vector<Block>& blocks, std::span<const Box> boxes, int dpi) {
    std::vector<Block> alone;
    for (const Box& box : boxes) {
        Block* itsBlock = nullptr;
        Line* itsLine = nullptr;
        // A line further away than an inch isn't the box's own.
        int nearest = dpi;
        bool isDrawing = false; // a part of it
        for (Block& block : blocks) {
            // One that touches a picture is left out altogether, even if a line is near.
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
            // Collected apart until all boxes are placed, so a later box can't join the line of a
            // lone one.
            alone.push_back(
                {Block::Kind::Text, box.bounds, {Line{.words = {wordFor(box)}, .box = box.bounds}}});
            alone.back().lines[0].baseline = box.bounds.bottom;
            continue;
        }
        // Goes before the first word whose middle lies further right, or to the end if there is
        // none.
        const auto next = std::ranges::find_if(
            itsLine->words, [&](const Word& word) { return centreOf(word.box).x > centreOf(box.bounds).x; });
        itsLine->words.insert(next, wordFor(box));
        // The line grows with the box, so the next box in a row measures its distance from this
        // one.
        itsLine->box = united(itsLine->box, box.bounds);
        itsBlock->box = united(itsBlock->box, box.bounds);
    }
    insertInOrder(blocks, std::move(alone), [](const Block& block) { return block.box; });
}

} // namespace reading
