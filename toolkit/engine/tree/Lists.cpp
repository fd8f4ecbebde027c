/*
 * Tells which items belong to one list and lets numbered items that are put somewhere go on with a
 * list there. Numbered items are of the same list only if `character` agrees too; for others,
 * looking alike is enough. `joinLists` changes only the pieces, never the paragraphs around them,
 * and needs at least one piece.
 */
#include "toolkit/engine/tree/Lists.h"

#include <algorithm>

using namespace store;

namespace engine {

bool looksAlike(const _LS_BULLETS& one, const _LS_BULLETS& other) {
    return one.kind == other.kind && std::ranges::equal(one.before, other.before) &&
           std::ranges::equal(one.after, other.after);
}

bool isSameList(const _LS_BULLETS& one, const _LS_BULLETS& other) {
    return looksAlike(one, other) && (!one.IsNumbered() || one.character == other.character);
}

void joinList(_LS_BULLETS& item, const _LS_BULLETS& list) {
    item.character = list.character;
    item.start = list.start;
}

void joinLists(std::span<Paragraph> pieces, const Landing& place) {
    using Paragraphs = std::initializer_list<const Paragraph*>;
    const auto find = [](Paragraphs paragraphs, auto matches, const _LS_BULLETS& list) {
        const auto found = std::ranges::find_if(paragraphs, [&](const Paragraph* other) {
            return other && matches(other->format.bullets, list);
        });
        return found == paragraphs.end() ? nullptr : *found;
    };
    // `own` is a copy on purpose: the loop overwrites the bullets it was taken from, and later
    // pieces must still be compared with the old ones.
    const auto join = [&](const _LS_BULLETS own, Paragraphs touched) {
        const Paragraph* item = find(touched, looksAlike, own);
        if (!own.IsNumbered() || !item || find({place.there, place.above, place.below}, isSameList, own))
            return;
        for (Paragraph& piece : pieces)
            if (isSameList(piece.format.bullets, own))
                joinList(piece.format.bullets, item->format.bullets);
    };
    // If both ends are of one list, any neighbour may take it on, `there` before the others.
    // Otherwise the first list can only continue from above and the last one only into what is
    // below.
    if (isSameList(pieces.front().format.bullets, pieces.back().format.bullets))
        return join(pieces.front().format.bullets, {place.there, place.above, place.below});
    join(pieces.front().format.bullets, {place.above});
    join(pieces.back().format.bullets, {place.below});
}

} // namespace engine
