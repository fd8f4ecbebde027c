/*
 * Finds rows of small lone dots in the ink, takes them off the sheet and later marks the words
 * they led to. The same rows, in the pixels of the cutout, serve both later steps: withoutLeaders
 * needs the single dots, markLeaders the bounds. Marking has to happen while the boxes of the read
 * lines can still be compared with those bounds.
 */
#include "toolkit/kernel/reading/Leaders.h"

#include <algorithm>
#include <cassert>

namespace reading {
namespace {

// From left to right. The dots of letters and of shading have other ink just above or below them.
std::vector<RECT> loneDotsOf(const Cutout& cutout) {
    // At 300 dpi a dot is at most 12 pixels wide and high, with 7 clear pixels above and below.
    const int largest = cutout.dpi / 25, clearance = cutout.dpi / 40;
    std::vector<RECT> dots = blobsOf(cutout.ink);
    std::erase_if(dots, [&](const RECT& blob) {
        const RECT column{blob.left, blob.top - clearance, blob.right, blob.bottom + clearance};
        return std::max(widthOf(blob), heightOf(blob)) > largest ||
               5 * cutout.ink.countInk(blob) < 3 * areaOf(blob) || // a letter of fine print
               cutout.ink.countInk(common(column, cutout.ink.bounds())) > cutout.ink.countInk(blob);
    });
    // leadersOf looks only at the last dot of each row, so the dots must come in this order.
    std::ranges::sort(dots, {}, &RECT::left);
    return dots;
}

} // namespace

std::vector<Leader> leadersOf(const Cutout& cutout) {
    constexpr size_t fewestDots = 6;
    const int widestGap = cutout.dpi / 8;
    std::vector<Leader> rows;
    for (const RECT& dot : loneDotsOf(cutout)) {
        const auto leadsToDot = [&](const Leader& row) {
            const RECT& last = row.dots.back();
            // Reaches one dot's height above the dot, so that a letter between two dots ends the
            // row.
            const RECT gap{last.right, dot.top - heightOf(dot), dot.left, dot.bottom};
            return widthOf(gap) > 0 && widthOf(gap) <= widestGap && dot.top <= last.bottom &&
                   last.top <= dot.bottom && cutout.ink.countInk(common(gap, cutout.ink.bounds())) == 0;
        };
        auto row = std::ranges::find_if(rows, leadsToDot);
        if (row == rows.end())
            row = rows.insert(row, Leader{});
        row->bounds = united(row->bounds, dot);
        row->dots.push_back(dot);
    }
    // Drops an ellipsis of three dots, for one.
    std::erase_if(rows, [](const Leader& row) { return row.dots.size() < fewestDots; });
    return rows;
}

// Dot by dot, since the bounds of a skewed leader reach into other lines.
Cutout withoutLeaders(const Cutout& cutout, std::span<const Leader> leaders) {
    const int softEdge = std::max(1, cutout.dpi / 100);
    std::vector<RECT> dots;
    for (const Leader& leader : leaders)
        for (const RECT& dot : leader.dots)
            dots.push_back(grown(dot, softEdge));
    return dots.empty() ? cutout : cutout.without(dots);
}

void markLeaders(std::vector<Line>& lines, std::span<const Leader> leaders) {
    for (Line& line : lines) {
        assert(!line.isMeasured);
        for (size_t i = 1; i < line.words.size(); ++i) {
            const RECT &before = line.words[i - 1].box, &box = line.words[i].box;
            // The extra pixel row catches dots that begin just at the bottom of the box, which is
            // exclusive.
            const RECT gap{centreOf(before).x, box.top, centreOf(box).x, box.bottom + 1};
            line.words[i].afterLeader = std::ranges::any_of(leaders, [&](const Leader& leader) {
                // Gaps meet in the middle of a word, so with words in order a leader marks one of
                // a line at most.
                return 2 * widthOf(common(leader.bounds, gap)) > widthOf(leader.bounds);
            });
        }
    }
}

} // namespace reading
