// The numbers before the items of a list tell each other: what stands before "II." is an "I.", though it was
// read as "l.".
#pragma once

#include <string>
#include <vector>

namespace reading {

struct ReadNumber {
    std::u16string text;  // empty when nothing was read
    float confidence = 0; // per cent
    size_t signs = 0;     // that stand side by side on the paper; those that touch count as one
};

// From the first item to the last. Lists may begin late, skip numbers, count down or aren't sorted, and words
// may stand above and below them. So what was read becomes only what looks like it, and no number another
// one.
void correctBySeries(std::vector<ReadNumber>& numbers);

} // namespace reading
