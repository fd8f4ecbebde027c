/*
 * Tells print from bars, staves, handwriting and drawings. touchesBar() and isOnStaff() turn page
 * places into pixels and count ink there, while isInWord() and arePrint() go by rectangles alone
 * and share the comparison in isLike(). The tests keep no state and don't depend on each other.
 */
#include "toolkit/engine/redaction/FalseLetters.h"

#include "toolkit/engine/layout/Rectangles.h"

#include <algorithm>

using namespace store;

namespace engine {

bool touchesBar(const RECT& word, const Picture& picture, const Pixels& ink) {
    const RECT place = picture.inPixels(word);
    const int height = heightOf(place), top = place.top + height / 3, bottom = place.bottom - height / 3;
    // In a word 30 pixels high, the middle 10 rows have to be wholly black in 15 neighbouring
    // columns; one white pixel starts the count again.
    int black = 0; // columns in a row
    for (int x = place.left - height / 2; x < place.right + height / 2 && 2 * black < height; ++x)
        black = ink.countInk({x, top, x + 1, bottom}) == bottom - top ? black + 1 : 0;
    return 2 * black >= height;
}

bool isOnStaff(const RECT& place, const Picture& picture, const Pixels& ink) {
    constexpr int fewestLines = 4, reach = 400, length = 220; // twips
    const int x = (place.left + place.right) / 2, y = (place.top + place.bottom) / 2;
    const RECT around = picture.inPixels({x - length / 2, y - reach, x + length / 2, y + reach});
    int lines = 0;
    bool wasLine = false;
    for (int row = around.top; row < around.bottom; ++row) {
        const bool isLine =
            10 * ink.countInk({around.left, row, around.right, row + 1}) > 9 * widthOf(around);
        // A line several rows thick is counted once, at its first row.
        lines += isLine && !wasLine;
        wasLine = isLine;
    }
    return lines >= fewestLines;
}

// Whether it stands on the same baseline and is about as high.
static bool isLike(const RECT& letter, const RECT& other) {
    const int height = heightOf(letter);
    // With a height of 30, the bottoms may differ by 3, and the other height must lie between 20
    // and 45.
    return 10 * std::abs(other.bottom - letter.bottom) <= height && 3 * heightOf(other) > 2 * height &&
           2 * heightOf(other) < 3 * height;
}

bool isInWord(const RECT& letter, const std::vector<RECT>& letters) {
    constexpr int leastLetters = 5;
    // If `letters` includes the letter itself, it is one of the five. A single one at least a
    // third as wide as high is enough to rule out a barcode.
    int count = 0;
    bool areSlim = true;
    for (const RECT& other : letters)
        if (std::abs(other.left - letter.left) < 3 * heightOf(letter) && isLike(letter, other)) {
            ++count;
            areSlim &= 3 * widthOf(other) < heightOf(other);
        }
    return count >= leastLetters && !areSlim;
}

static bool standsOnLine(const RECT& piece, const std::vector<RECT>& pieces) {
    return std::ranges::any_of(pieces, [&](const RECT& other) {
        return std::abs(gapAcross(piece, other)) < heightOf(piece) && isLike(piece, other) &&
               !EqualRect(&piece, &other);
    });
}

bool arePrint(const std::vector<RECT>& pieces, const std::vector<RECT>& letters) {
    using Turned = RECT (*)(const RECT&);
    // isLike() compares bottoms, so the second and third turn make the right or the left edge the
    // bottom. The minus signs keep top above bottom.
    constexpr Turned sides[] = {
        [](const RECT& place) { return place; },
        [](const RECT& place) {
            return RECT{place.top, place.left, place.bottom, place.right};
        },
        [](const RECT& place) {
            return RECT{place.top, -place.right, place.bottom, -place.left};
        },
    };
    return std::ranges::any_of(sides, [&](Turned turned) {
        std::vector<RECT> places;
        std::ranges::transform(letters, std::back_inserter(places), turned);
        const auto onLines = std::ranges::count_if(
            pieces, [&](const RECT& piece) { return standsOnLine(turned(piece), places); });
        // Of 12 pieces at least 3 must stand on a line; without pieces the answer is no.
        return 6 * onLines > std::ssize(pieces);
    });
}

} // namespace engine
