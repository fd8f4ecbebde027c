// Pieces that lie close together and make one thing: a logo, a signature.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"

#include <algorithm>
#include <functional>
#include <vector>

namespace reading {

// Joins the pieces that lie no further apart than `reach` says of the two.
template <class Reach>
std::vector<RECT> groupsOf(std::vector<RECT> pieces, Reach reach) {
    std::vector<RECT> groups;
    while (!pieces.empty()) {
        std::vector<RECT> members{pieces.back()};
        pieces.pop_back();
        for (size_t i = 0; i < members.size(); ++i) {
            const auto joins = [&](const RECT& piece) {
                return areaOf(common(grown(members[i], reach(members[i], piece)), piece)) > 0;
            };
            const auto joined = std::partition(pieces.begin(), pieces.end(), std::not_fn(joins));
            members.insert(members.end(), joined, pieces.end());
            pieces.erase(joined, pieces.end());
        }
        groups.push_back(members[0]);
        for (const RECT& member : members)
            groups.back() = united(groups.back(), member);
    }
    return groups;
}

} // namespace reading
