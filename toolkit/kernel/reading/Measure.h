// Measuring what was read against the ink it was read from.
#pragma once

#include "toolkit/kernel/reading/Cutout.h"
#include "toolkit/kernel/reading/Findings.h"

#include <algorithm>

namespace reading {

// Gives each letter the bounds of its ink, each word its stroke and face, and each line its size, and turns
// all lengths into twips.
void measure(std::vector<Line>& lines, const Cutout& cutout);
void measureSizeAgain(Line& line); // of a measured one, once a letter has turned out to be another

template <class Number>
Number median(std::vector<Number> values) {
    std::ranges::sort(values);
    return values.empty() ? Number() : values[values.size() / 2];
}

} // namespace reading
