/*
 * Chains small, solid blobs into rows from left to right, each mark joining a row whose last dot
 * lies close before it. The rows found by leadersOf serve twice: withoutLeaders clears their dots
 * from the picture, and markLeaders compares their bounds with the words. Both work in pixels of
 * the same cutout.
 */
#include "toolkit/kernel/reading/words/Leaders.h"

#include <algorithm>
#include <cassert>

namespace reading {

std::vector<RECT> loneMarksOf(const Cutout& cutout, SIZE largest) {
    const int clearance = cutout.dpi / 40;
    std::vector<RECT> marks = blobsOf(cutout.ink);
    std::erase_if(marks, [&](const RECT& blob) {
        const RECT column{blob.left, blob.top - clearance, blob.right, blob.bottom + clearance};
        // Ink must fill three fifths of the box: a blob of 5 by 5 pixels needs 15.
        return widthOf(blob) > largest.cx || heightOf(blob) > largest.cy ||
               5 * cutout.ink.countInk(blob) < 3 * areaOf(blob) || // a letter of fine print
               cutout.ink.countInk(common(column, cutout.ink.bounds())) > cutout.ink.countInk(blob);
    });
    // rowsOf only appends to the right end of a row, so it needs this order.
    std::ranges::sort(marks, {}, &RECT::left);
    return marks;
}

std::vector<Leader> rowsOf(const std::vector<RECT>& marks, const Cutout& cutout) {
    constexpr size_t fewestMarks = 6;
    const int widestGap = cutout.dpi / 8;
    std::vector<Leader> rows;
    for (const RECT& mark : marks) {
        const auto leadsToMark = [&](const Leader& row) {
            const RECT& last = row.dots.back();
            // Reaches one mark's height above the mark, so that letters between two dots part the
            // row, too.
            const RECT gap{last.right, mark.top - heightOf(mark), mark.left, mark.bottom};
            return widthOf(gap) > 0 && widthOf(gap) <= widestGap && mark.top <= last.bottom &&
                   last.top <= mark.bottom && cutout.ink.countInk(common(gap, cutout.ink.bounds())) == 0;
        };
        auto row = std::ranges::find_if(rows, leadsToMark);
        if (row == rows.end())
            row = rows.insert(row, Leader{});
        row->bounds = united(row->bounds, mark);
        row->dots.push_back(mark);
    }
    std::erase_if(rows, [](const Leader& row) { return row.dots.size() < fewestMarks; });
    return rows;
}

std::vector<Leader> leadersOf(const Cutout& cutout) {
    const int largest = largestDot(cutout.dpi);
    return rowsOf(loneMarksOf(cutout, {largest, largest}), cutout);
}

// Dot by dot, since the bounds of a skewed leader reach into other lines.
Cutout withoutLeaders(const Cutout& cutout, std::span<const Leader> leaders) {
    // Below 100 dpi the division gives 0, yet a rim of one pixel must still go.
    const int softEdge = std::max(1, cutout.dpi / 100);
    std::vector<RECT> dots;
    for (const Leader& leader : leaders)
        for (const RECT& dot : leader.dots)
            dots.push_back(grown(dot, softEdge));
    return dots.empty() ? cutout : cutout.without(dots);
}

void markLeaders(std::vector<Line>& lines, std::span<const Leader> leaders) {
    for (Line& line : lines) {
        // measure() turns the boxes into twips, while the leaders stay in pixels.
        assert(!line.isMeasured);
        for (size_t i = 1; i < line.words.size(); ++i) {
            const RECT &before = line.words[i - 1].box, &box = line.words[i].box;
            // From centre to centre, since a word's box may reach into the dots. More than half of
            // the leader's width must lie between.
            const RECT gap{centreOf(before).x, box.top, centreOf(box).x, box.bottom + 1};
            line.words[i].afterLeader = std::ranges::any_of(leaders, [&](const Leader& leader) {
                return 2 * widthOf(common(leader.bounds, gap)) > widthOf(leader.bounds);
            });
        }
    }
}

} // namespace reading
