// Measuring what was read against the ink it was read from.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// Gives each letter the bounds of its ink, each word its stroke and face, and each line its size, and turns
// all lengths into twips.
void measure(std::vector<Line>& lines, const Cutout& cutout);
void measureSizeAgain(Line& line); // of a measured one, once a letter has turned out to be another

} // namespace reading
