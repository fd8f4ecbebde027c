#include "toolkit/kernel/reading/ink/InvertedParts.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/store/Leptonica.h"

#include <algorithm>
#include <array>

namespace reading {
namespace {

using store::LentPix;

// Letters are what most of their surroundings aren't. What is thicker than their strokes is ground itself.
Pixels darkGroundOf(const Pixels& ink, int dpi) {
    const int around = dpi / 8, thickBlack = dpi / 25, thickWhite = dpi / 12;
    const Pixels most(pixBlockrank(LentPix(ink), nullptr, around, around, 0.5f));
    return joined(most, opened(ink, thickBlack, thickBlack))
        .whitened(opened(inverted(ink), thickWhite, thickWhite));
}

// Unlike the light spots of a photograph, many of the pieces stand in lines. Unlike the gaps between the
// letters of a bold title, they have ground beside them that is nearly as high as they are.
bool hasLines(const Pixels& ground, const Pixels& print, int dpi) {
    constexpr size_t fewestLetters = 6;
    return std::ranges::any_of(std::array{0, 1, 2, 3}, [&](int quarters) {
        const std::vector<RECT> letters =
            lettersOn(print.turned(quarters, false), lowestLetter(dpi), highestPrint(dpi));
        std::vector<RECT> inLines;
        for (const LetterLine& line : linesOf(letters))
            if (line.letters.size() >= fewestLetters && standOnOneBase(line.letters))
                std::ranges::copy(line.letters, std::back_inserter(inLines));
        return !inLines.empty() && 3 * inLines.size() > letters.size() &&
               hasSolidSquare(ground, 2 * usualHeightOf(inLines) / 3);
    });
}

} // namespace

Pixels invertedPartsOf(const Pixels& grey, const Pixels& ink, int dpi) {
    const int smallest = dpi / 3, thinnestGround = dpi / 12; // between two lines
    if (!hasSolidSquare(blackOf(grey), thinnestGround))
        return {};
    const Pixels ground = darkGroundOf(ink, dpi);
    Pixels parts = blankLike(ink);
    for (const RECT& place : blobsOf(ground)) {
        if (std::min(widthOf(place), heightOf(place)) < smallest)
            continue;
        const Pixels part = pieceWith(ground.part(place), {0, 0, widthOf(place), heightOf(place)}),
                     print = part.whitened(ink.part(place));
        if (looksPrinted(inverted(grey.part(place)).whitened(inverted(part))) &&
            hasLines(part.whitened(print), print, dpi))
            parts = parts.with(joined(parts.part(place), part), {place.left, place.top});
    }
    return parts;
}

} // namespace reading
