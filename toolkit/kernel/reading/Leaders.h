// The rows of dots that lead to the page numbers of a table of contents. The recognition library makes words
// of them, so they are taken out before reading and come back as tab stops.
#pragma once

#include "toolkit/kernel/reading/Cutout.h"
#include "toolkit/kernel/reading/Findings.h"

namespace reading {

struct Leader {
    RECT bounds;
    std::vector<RECT> dots; // from left to right
};

std::vector<Leader> leadersOf(const Cutout& cutout);
Cutout withoutLeaders(const Cutout& cutout, std::span<const Leader> leaders);
// Marks the word behind each leader. For lines that are not measured yet.
void markLeaders(std::vector<Line>& lines, std::span<const Leader> leaders);

} // namespace reading
