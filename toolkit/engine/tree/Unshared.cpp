/*
 * Cuts off the paragraphs that two trees share at both ends and returns views of the rest, which
 * own nothing.
 */
#include "toolkit/engine/tree/Unshared.h"

#include <algorithm>

namespace engine {

std::pair<Paragraphs, Paragraphs> unsharedParagraphs(const PageTree& one, const PageTree& other) {
    const auto isShared = [](const ParagraphPlace& a, const ParagraphPlace& b) {
        return a.paragraph == b.paragraph;
    };
    const Paragraphs all = one.paragraphs(), others = other.paragraphs();
    const auto [first, otherFirst] = std::ranges::mismatch(all, others, isShared);
    // The walk from the back stops at `first`: A B B C and A B C leave B and nothing, and no
    // paragraph is cut off twice.
    const auto [last, otherLast] = std::mismatch(all.rbegin(), std::reverse_iterator(first), others.rbegin(),
                                                 std::reverse_iterator(otherFirst), isShared);
    return {{first, last.base()}, {otherFirst, otherLast.base()}};
}

} // namespace engine
