#include "toolkit/engine/layout/Overflow.h"

#include <algorithm>
#include <numeric>
#include <optional>

using namespace store;

namespace engine {

namespace {

constexpr int keptGap = 200; // more space than this between two elements is used up before the lower moves
constexpr int touching = 90; // the boxes of neighbouring lines overlap by up to this

// Nothing unless `lower` lies below `upper`, in the same column.
std::optional<int> gapBetween(const RECT& upper, const RECT& lower) {
    const bool shareColumn = lower.left < upper.right - touching && upper.left < lower.right - touching;
    const int gap = lower.top - upper.bottom;
    return shareColumn && gap >= -touching ? std::optional(std::min(gap, keptGap)) : std::nullopt;
}

// A box that was resized over its neighbour still keeps its text clear of it. A picture may cover it.
std::optional<int> gapToKeep(const Occupant& above, const Occupant& below) {
    const TextNode &upper = *above.node, &lower = *below.node;
    const auto reachOf = [](const Occupant& occupant) {
        const RECT& shape = occupant.node->shape.bound;
        return RECT{occupant.left, shape.top, occupant.right, shape.bottom};
    };
    const auto gap = gapBetween(reachOf(above), reachOf(below));
    if (gap || (upper.paragraphs.empty() && upper.children.empty()))
        return gap;
    const RECT &one = upper.shape.bound, &other = lower.shape.bound;
    const bool overlap = other.left < one.right && one.left < other.right;
    return overlap ? gapBetween(upper.placeOnPicture().bound, lower.placeOnPicture().bound) : std::nullopt;
}

} // namespace

std::vector<int> shiftsToClearOverflow(std::span<const Occupant> siblings) {
    std::vector<size_t> fromTop(siblings.size());
    std::iota(fromTop.begin(), fromTop.end(), 0);
    std::ranges::stable_sort(fromTop, {}, [&](size_t i) { return siblings[i].node->shape.bound.top; });

    std::vector<int> shifts(siblings.size());
    for (auto upper = fromTop.begin(); upper != fromTop.end(); ++upper) {
        const TextNode& node = *siblings[*upper].node;
        const int bottom = siblings[*upper].contentBottom + shifts[*upper];
        if (bottom <= std::min(node.shape.bound.bottom, node.placeOnPicture().bound.bottom))
            continue;
        for (auto lower = upper + 1; lower != fromTop.end(); ++lower) {
            const TextNode& below = *siblings[*lower].node;
            if (below.kind == LayoutKind::Form) // its fields are placed from the page's corner
                continue;
            if (const auto gap = gapToKeep(siblings[*upper], siblings[*lower]))
                shifts[*lower] = std::max(shifts[*lower], bottom + *gap - below.shape.bound.top);
            else if (RECT both; IntersectRect(&both, &node.shape.bound, &below.shape.bound))
                shifts[*lower] = std::max(shifts[*lower], shifts[*upper]); // what overlaps moves together
        }
    }
    return shifts;
}

} // namespace engine
