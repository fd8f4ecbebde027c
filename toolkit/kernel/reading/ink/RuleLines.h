// Thin, straight lines that are longer than a letter, however pale. Dotted and dashed ones are those of
// tables.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

namespace reading {

struct RuleLines {
    // Upright lines may end at a dark head. Where that has been whitened, `headEdges` are its edges.
    RuleLines(const Pixels& grey, const Pixels& ink, int dpi, const Pixels& headEdges = {});
    Pixels horizontal, vertical;
    Pixels mask; // both, with their soft edges
    // Where the strokes of a pen cross them, these stay whole.
    Pixels maskBesideStrokes(const Pixels& ink, int dpi) const;
};

// The level ones of tables whose lines are dotted or dashed; empty without any.
Pixels brokenLinesOfTables(const Pixels& ink, int dpi);

} // namespace reading
