// The rows of dots that lead to the page numbers of a table of contents. The recognition library makes words
// of them, so they are taken out before reading and come back as tab stops.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

struct Leader {
    RECT bounds;
    std::vector<RECT> dots; // from left to right
};

inline int largestDot(int dpi) { return dpi / 25; }
// Blobs without other ink just above or below them, unlike the dots of letters and of shading. From left to
// right.
std::vector<RECT> loneMarksOf(const Cutout& cutout, SIZE largest);
std::vector<Leader> rowsOf(const std::vector<RECT>& marks, const Cutout& cutout);

std::vector<Leader> leadersOf(const Cutout& cutout);
Cutout withoutLeaders(const Cutout& cutout, std::span<const Leader> leaders);
// Marks the word behind each leader. For lines that are not measured yet.
void markLeaders(std::vector<Line>& lines, std::span<const Leader> leaders);

} // namespace reading
