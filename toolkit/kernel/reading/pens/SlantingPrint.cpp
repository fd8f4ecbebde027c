/*
 * Finds groups of letters that slant against the rest of a page, and can cut each out and turn it
 * level. Letters that have neighbours on their own base or at their own top are dropped first, and
 * what is left is gathered into groups by closeness. A group counts only if its angle differs
 * enough from the page's and its letters do stand in lines once it is turned. Coloured ink is
 * searched alone before the rest, so that black print across a stamp doesn't get into its groups.
 */
#include "toolkit/kernel/reading/pens/SlantingPrint.h"

#include "toolkit/kernel/reading/ink/BlackBars.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Orientation.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/store/Leptonica.h"

#include <cmath>

namespace reading {
namespace {

constexpr ptrdiff_t fewestLetters = 5; // of a line

int highestStamp(int dpi) { return dpi / 2; }

// Beside a height of 24, heights from 16 to 36 are of one size.
bool areOfOneSize(const RECT& one, const RECT& other) {
    return 3 * heightOf(one) >= 2 * heightOf(other) && 2 * heightOf(one) <= 3 * heightOf(other);
}

// Whether others stand on the same base close to it, or are as high: those beside a "p". `letters` go from
// left to right.
bool isInLevelLine(const RECT& letter, const std::vector<RECT>& letters) {
    // The letter finds itself in `letters`, too, so three others are enough. At a height of 24
    // they may begin up to 96 pixels to either side and be 2 pixels off.
    constexpr int fewest = 4; // with itself
    const int height = heightOf(letter), reach = 4 * height, slack = std::max(1, height / 12);
    int onBase = 0, asHigh = 0;
    for (auto other = std::ranges::lower_bound(letters, letter.left - reach, {}, &RECT::left);
         other != letters.end() && other->left <= letter.left + reach && std::max(onBase, asHigh) < fewest;
         ++other)
        if (areOfOneSize(*other, letter)) {
            onBase += std::abs(other->bottom - letter.bottom) <= slack;
            asHigh += std::abs(other->top - letter.top) <= slack;
        }
    return std::max(onBase, asHigh) >= fewest;
}

// Whether enough letters stand in lines, on one base in each. Others may be parts of a frame.
bool isLevelText(const Pixels& ink, int dpi) {
    // More than a third of the letters must stand on the base of a line that has at least five
    // such. A letter 24 pixels high may be 3 pixels off.
    size_t all = 0, inLines = 0;
    for (const LetterLine& line : linesOf(lettersOn(ink, lowestLetter(dpi), highestStamp(dpi)))) {
        const int base = baselineOf(line.letters);
        const auto onBase = std::ranges::count_if(line.letters, [&](const RECT& letter) {
            return 8 * std::abs(letter.bottom - base) <= heightOf(letter);
        });
        all += line.letters.size();
        inLines += onBase >= fewestLetters ? size_t(onBase) : 0;
    }
    return 3 * inLines > all;
}

// What stands in no level line.
struct LoosePrint {
    LoosePrint(const Cutout& sheet, const Pixels& blackBars)
        : lowest(lowestLetter(sheet.dpi)), ink(sheet.ink.whitened(blackBars)) {
        std::vector<RECT> pieces = lettersOn(ink, lowest, highestStamp(sheet.dpi));
        std::erase_if(pieces, [](const RECT& piece) { return widthOf(piece) > 2 * heightOf(piece); });
        // Both `isInLevelLine` and `isLoose` search by the left edge, and copying keeps this order
        // in `letters`.
        std::ranges::sort(pieces, {}, &RECT::left);
        std::ranges::copy_if(pieces, std::back_inserter(letters),
                             [&](const RECT& piece) { return !isInLevelLine(piece, pieces); });
    }

    Pixels print() const {
        return maskOf(ink, [&](const RECT& piece) { return isLoose(piece); });
    }
    // Dots are too small to tell whose they are, so those of the level text stay, too, until
    // `findOn` takes only what lies within a group.
    Pixels withDots() const {
        const auto isDot = [&](const RECT& piece) {
            return std::max(widthOf(piece), heightOf(piece)) < lowest;
        };
        return ink.whitened(
            inverted(maskOf(ink, [&](const RECT& piece) { return isLoose(piece) || isDot(piece); })));
    }

    std::vector<RECT> letters;

private:
    bool isLoose(const RECT& piece) const {
        return std::any_of(std::ranges::lower_bound(letters, piece.left, {}, &RECT::left),
                           std::ranges::upper_bound(letters, piece.left, {}, &RECT::left),
                           [&](const RECT& letter) { return EqualRect(&letter, &piece) != 0; });
    }

    const int lowest;
    const Pixels ink;
};

std::vector<SlantingPrint> findOn(const Cutout& sheet, const Pixels& blackBars) {
    constexpr double leastAngle = 0.07;
    constexpr ptrdiff_t mostLetters = 150; // else it is the page's own text
    const int gap = sheet.dpi / 8;         // between words and lines
    const LoosePrint loose(sheet, blackBars);
    if (std::ssize(loose.letters) < fewestLetters)
        return {};
    const Pixels looseInk = loose.print();
    const double pageAngle = straighteningAngle(sheet.ink, sheet.dpi);
    std::vector<SlantingPrint> found;
    // Widening the ink by the gap makes one blob of letters that are close to each other, which at
    // 300 dpi is 37 pixels.
    for (const RECT& group : blobsOf(dilated(looseInk, gap, gap))) {
        std::vector<RECT> own;
        std::ranges::copy_if(loose.letters, std::back_inserter(own), [&](const RECT& letter) {
            return areaOf(common(letter, group)) == areaOf(letter);
        });
        if (std::ssize(own) < fewestLetters || std::ssize(own) > mostLetters)
            continue;
        const Pixels print = looseInk.part(group);
        const double angle = slantOf(print);
        const int room = std::max(print.width(), print.height()) / 2; // for the corners
        // 0.07 radians are about 4 degrees. The angle is compared with the page's own, so that a
        // page that is scanned askew doesn't make a stamp of its text. The white room keeps the
        // corners from being cut off when the print is turned.
        if (std::abs(angle - pageAngle) >= leastAngle &&
            isLevelText(print.part(grown(print.bounds(), room)).rotated(angle), sheet.dpi))
            found.push_back({std::move(own), loose.withDots().onlyWithin({&group, 1}), angle});
    }
    return found;
}

// Whole where black print runs through it.
Pixels colouredInk(const store::Picture& picture, const Cutout& sheet) {
    const int thickestStroke = sheet.dpi / 25;
    // Black ink is widened before it is taken away, as its edges may be left over as colour. That
    // tears gaps into coloured strokes, which closing bridges up to about 12 pixels at 300 dpi.
    // The closed shape serves only as a mask, so no ink is made up.
    const Pixels black = Cutout(picture, Cutout::Colours::Gone).ink,
                 coloured = sheet.ink.whitened(dilated(black, 3, 3)),
                 closed(pixCloseSafeBrick(nullptr, store::LentPix(coloured), thickestStroke, thickestStroke));
    return sheet.ink.whitened(inverted(closed));
}

} // namespace

Cutout SlantingPrint::levelOn(const Cutout& sheet) const {
    // Other print has to go before the box is grown, or the room would bring in parts of the
    // neighbours.
    const int room = sheet.dpi / 20; // for dots and accents
    return sheet.withOnly(ink).within(grown(united(letters), room)).straightened(angle);
}

std::vector<SlantingPrint> findSlantingPrint(const store::Picture& picture, const Cutout& sheet,
                                             const Pixels& blackBars) {
    std::vector<SlantingPrint> found;
    // Coloured stamps are taken out of `rest`, so that they aren't found twice.
    Cutout rest = sheet;
    if (hasColours(picture.pixels())) {
        const Cutout coloured = sheet.withOnly(colouredInk(picture, sheet));
        found = findOn(coloured, blackBarsOn(coloured));
        for (const SlantingPrint& stamp : found)
            rest = rest.without(stamp.ink);
    }
    // The given bars belong to the whole sheet. Once stamps are gone from it, they are looked for
    // again on what is left.
    const bool areKnown = found.empty() && blackBars;
    std::ranges::move(findOn(rest, areKnown ? blackBars : blackBarsOn(rest)), std::back_inserter(found));
    return found;
}

} // namespace reading
