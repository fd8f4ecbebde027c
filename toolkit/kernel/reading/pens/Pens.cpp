#include "toolkit/kernel/reading/pens/Pens.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Paper.h"
#include "toolkit/kernel/reading/ink/Shades.h"

namespace reading {
namespace {

// Most strokes of a pen are higher than a letter with all its parts.
bool isHigh(const RECT& piece, int height) { return 5 * heightOf(piece) >= 11 * height; }

// A bracket or a slash may be as high, too. What runs through a name is wider.
bool isNarrow(const RECT& piece, int height) { return widthOf(piece) < height; }

// Letters stand beside each other, and the strokes of drawings within each other.
bool standWithin(const std::vector<RECT>& pieces) {
    const auto isWithinNext = [](const RECT& one, const RECT& next) {
        return 2 * widthOf(common(one, next)) > std::min(widthOf(one), widthOf(next));
    };
    ptrdiff_t within = 0;
    for (size_t i = 1; i < pieces.size(); ++i)
        within += isWithinNext(pieces[i - 1], pieces[i]);
    return 2 * within >= std::ssize(pieces) - 1;
}

// Those on the line's baseline. Where much else is dark, the pieces are the darkest parts of a pen's strokes.
std::vector<RECT> lettersOf(const LetterLine& line, const Pixels& dark, int height) {
    const int baseline = baselineOf(line.letters), slack = std::max(1, height / 10);
    std::vector<RECT> letters = line.letters;
    std::erase_if(letters, [&](const RECT& letter) { return std::abs(letter.bottom - baseline) > slack; });
    int64_t inked = 0;
    for (const RECT& letter : letters)
        inked += dark.countInk(letter);
    return 3 * inked > 2 * dark.countInk(line.box) && !standWithin(letters) ? letters : std::vector<RECT>();
}

} // namespace

Pens::Pens(const Cutout& withoutLines) : height(LineLetters(withoutLines).height) {
    if (height == 0)
        return;
    const int dpi = withoutLines.dpi;
    const Pixels drawn = drawnOn(withoutLines.grey);
    signatures = blobsOf(drawn);
    std::erase_if(signatures, [&](const RECT& piece) { // letters and drawings
        return !isHigh(piece, height) || isNarrow(piece, height) || 2 * heightOf(piece) > 3 * dpi ||
               widthOf(piece) > 5 * dpi;
    });
    if (!signatures.empty())
        ink = blobsWith(drawn, signatures);
}

DarkerPrint::DarkerPrint(const Cutout& withoutLines, const Pens& pens, bool areColoursPale) {
    // Black print is darker than the last, but not all pens are paler than the first.
    std::vector<int> darkest{72, 50, 36};
    if (areColoursPale)
        darkest.insert(darkest.begin(), {140, 110});
    std::vector<RECT> around = pens.signatures;
    for (RECT& place : around)
        InflateRect(&place, 8 * pens.height, 0);
    if (!around.empty())
        for (const int grey : darkest)
            addLines(darkerThan(withoutLines.grey, grey).onlyWithin(around), pens);
}

void DarkerPrint::addLines(const Pixels& dark, const Pens& pens) {
    constexpr size_t fewest = 3;
    const int height = pens.height;
    std::vector<RECT> pieces = blobsOf(dark), strokes = pieces, found;
    const auto isStroke = [&](const RECT& piece) {
        return isHigh(piece, height) || widthOf(piece) >= 3 * height;
    };
    std::erase_if(strokes, [&](const RECT& piece) { return !isStroke(piece); });
    std::erase_if(pieces,
                  [&](const RECT& piece) { return isStroke(piece) || 5 * heightOf(piece) < 3 * height; });
    const auto isTouched = [&](const RECT& letter) {
        return 2 * pens.ink.countInk(letter) > dark.countInk(letter) &&
               std::ranges::any_of(pens.signatures, [&](const RECT& signature) { // not the letter itself
                   return areaOf(common(signature, letter)) == areaOf(letter) &&
                          2 * heightOf(signature) > 3 * heightOf(letter);
               });
    };
    for (const LetterLine& line : linesOf(std::move(pieces))) {
        std::vector<RECT> touched = lettersOf(line, dark, height);
        std::erase_if(touched, [&](const RECT& letter) { return !isTouched(letter); });
        if (touched.size() < fewest ||
            std::ranges::any_of(lines, [&](const RECT& other) { return platform::overlap(other, line.box); }))
            continue;
        letters.insert(letters.end(), touched.begin(), touched.end());
        found.push_back(grown(line.box, height / 3));
    }
    if (found.empty())
        return;
    lines.insert(lines.end(), found.begin(), found.end());
    const Pixels print = (strokes.empty() ? dark : dark.whitened(blobsWith(dark, strokes))).onlyWithin(found);
    ink = ink ? joined(ink, print) : print;
}

} // namespace reading
