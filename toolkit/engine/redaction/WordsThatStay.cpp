/*
 * Judges a place by how much of its width the kept words on its line fill: more than half covers
 * it, more than two thirds may count as ringed. The constructor sorts the words by left edge, and
 * `widthWithin`, on which both public answers rest, needs that order to go through them just once.
 */
#include "toolkit/engine/redaction/WordsThatStay.h"

#include "toolkit/engine/layout/Rectangles.h"

#include <algorithm>

namespace engine {

static bool isAmong(const std::vector<PrintedWord>& words, const RECT& place) {
    const RECT around = grown(place, 2 * heightOf(place), 0);
    return std::ranges::any_of(words, [&](const PrintedWord& word) {
        return !word.isDoubtful && !platform::overlap(word.place, place) &&
               platform::overlap(word.place, around) && isOnLineOf(place, word.place);
    });
}

WordsThatStay::WordsThatStay(std::vector<RECT> places) : fromLeft(std::move(places)) {
    std::ranges::sort(fromLeft, {}, &RECT::left);
}

bool WordsThatStay::cover(const RECT& place) const { return 2 * widthWithin(place) > widthOf(place); }

bool WordsThatStay::explain(const RECT& place, const std::vector<PrintedWord>& words,
                            const std::vector<RECT>& pieces) const {
    return cover(place) && (isAmong(words, place) || isRinged(place, pieces));
}

// A ring may have made one word of several.
int WordsThatStay::widthWithin(const RECT& place) const {
    // `end` is how far the place is filled already, so overlapping words count once: in a place
    // from 0 to 100, words at 10 to 40 and 30 to 60 give 30 + 20 = 50, just too little for
    // `cover`.
    int width = 0, end = place.left;
    for (const RECT& word : fromLeft)
        if (const int right = std::min(word.right, place.right);
            right > end && platform::overlap(word, place) && isOnLineOf(place, word)) {
            width += right - std::max(int(word.left), end);
            end = right;
        }
    return width;
}

bool WordsThatStay::isRinged(const RECT& place, const std::vector<RECT>& pieces) const {
    return 3 * widthWithin(place) > 2 * widthOf(place) &&
           std::ranges::none_of(pieces, [&](const RECT& piece) {
               // One touching piece more than twice as high as the place rules out a ring.
               return platform::overlap(piece, place) && heightOf(piece) > 2 * heightOf(place);
           });
}

} // namespace engine
