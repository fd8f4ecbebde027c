// Pieces that lie close together and make one thing: a logo, a signature.
#pragma once

#include "toolkit/kernel/reading/ink/PieceMap.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace reading {

inline int longerSideOf(const RECT& piece) {
    return std::max(platform::widthOf(piece), platform::heightOf(piece));
}

// The bounds of those that lie no further apart than `reach` says of the two. It may say no more than
// `farthest` says of the larger one. The first group is that of the first piece.
template <class Reach, class Farthest>
std::vector<RECT> groupsOf(const std::vector<RECT>& pieces, Reach reach, Farthest farthest) {
    std::vector<size_t> next(pieces.size()); // towards the first piece of the group
    std::iota(next.begin(), next.end(), 0);
    const auto firstOf = [&](size_t i) {
        while (next[i] != i)
            i = next[i] = next[next[i]];
        return i;
    };
    const PieceMap map(pieces);
    for (size_t i = 0; i < pieces.size(); ++i)
        map.eachIn(platform::grown(pieces[i], farthest(pieces[i])), [&](const RECT& other) {
            const size_t one = firstOf(i), two = firstOf(size_t(&other - pieces.data()));
            if (one != two && longerSideOf(other) <= longerSideOf(pieces[i]) &&
                platform::overlap(platform::grown(pieces[i], reach(pieces[i], other)), other))
                next[std::max(one, two)] = std::min(one, two);
        });
    std::vector<RECT> groups(pieces.size());
    for (size_t i = 0; i < pieces.size(); ++i)
        groups[firstOf(i)] = platform::united(groups[firstOf(i)], pieces[i]);
    std::erase_if(groups, [](const RECT& group) { return IsRectEmpty(&group) != FALSE; });
    return groups;
}

template <class Reach>
std::vector<RECT> groupsOf(const std::vector<RECT>& pieces, Reach reach) {
    return groupsOf(pieces, reach, longerSideOf);
}

} // namespace reading
