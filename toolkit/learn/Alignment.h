// Where two texts differ, by the shortest edit that turns one into the other.
#pragma once

#include "platform/core/Types.h"

#include <string_view>
#include <vector>

struct LearnAlignCell {
    WORD let; // a letter's code
    WORD n;   // at the first letter of a differing stretch, its length on this side; elsewhere 0
};

// Fills in `n` of both. A stretch that is empty on one side shows only on the other.
void LearnAlignLetters(LearnAlignCell* one, int oneLength, LearnAlignCell* other, int otherLength);

namespace learn {

// `count` letters from `first` on stand where the other text has `otherCount` from `otherFirst` on.
struct Difference {
    int first, count, otherFirst, otherCount;
    bool operator==(const Difference&) const = default;
};

// In order, with at least one common letter between any two.
std::vector<Difference> differences(std::u16string_view one, std::u16string_view other);

} // namespace learn
