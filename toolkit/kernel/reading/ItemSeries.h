// The numbers before the items of a list tell each other: what stands between "(2)" and "(4)" is a "(3)",
// though it was read as "8)".
#pragma once

#include <string>
#include <vector>

namespace reading {

struct ReadNumber {
    std::u16string text;  // empty when nothing was read
    float confidence = 0; // per cent
    size_t signs = 0;     // that stand side by side on the paper; those that touch count as one
};

// From the first item to the last. Lists may begin late, skip numbers, begin anew or follow each other, so a
// number that was surely read stays, and a doubtful one does where it makes sense.
void correctBySeries(std::vector<ReadNumber>& numbers);

} // namespace reading
