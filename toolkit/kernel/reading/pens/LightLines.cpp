#include "toolkit/kernel/reading/pens/LightLines.h"

#include "toolkit/kernel/reading/ink/BlackBars.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/store/Leptonica.h"

#include <algorithm>

namespace reading {
namespace {

using store::LentPix;

// The squares of that side that are mostly ink, as where light print stands close on a dark ground.
Pixels mostlyInk(const Pixels& ink, int side) {
    const SIZE size{ink.width(), ink.height()}, squares{size.cx / side + 1, size.cy / side + 1};
    return ink.scaled(squares).inDepth(1).scaled(size).inDepth(1);
}

// A line that underlines or crosses letters joins them. Without it they stand apart, and whole.
Pixels withoutLines(const Pixels& strokes, int dpi) {
    const int shortest = dpi / 2, thickest = dpi / 25;
    // Widened first, since a scanned line wavers. Its soft edges go too, but not the feet that touch them.
    const Pixels lines = dilated(opened(dilated(strokes, 1, 2), shortest, 1), 1, 3),
                 rest = dilated(strokes.whitened(lines), 1, 3),
                 letters(pixCloseSafeBrick(nullptr, LentPix(rest), 1, thickest));
    return strokes.whitened(inverted(letters));
}

// A mask of thin light strokes in dark areas of any shape and shade, photographs too, without long lines.
// Empty without such areas.
Pixels lightStrokesOn(const Cutout& sheet, const Pixels& blackBars) {
    constexpr int leastContrast = 64;
    const int dpi = sheet.dpi, thickestDark = dpi / 8, widestLight = dpi / 2, thickestStroke = dpi / 12 | 1;
    if (!hasSolidSquare(sheet.ink, thickestDark)) // as on most pages, which need no search for bars
        return {};
    // Beside these any dark ground would seem light.
    const Pixels redacted = blackBars ? blackBars : blackBarsOn(sheet),
                 shades = sheet.grey.whitened(redacted), rest = sheet.ink.whitened(redacted),
                 solid = opened(rest, thickestDark, thickestDark);
    if (solid.countInk(solid.bounds()) == 0)
        return {};
    const Pixels dark(pixCloseSafeCompBrick(nullptr, LentPix(joined(solid, mostlyInk(rest, thickestDark))),
                                            widestLight, widestLight));
    Pixels strokes = dark;
    for (const RECT& area : blobsOf(dark)) {
        // Beyond the page it is white, so that paper that shows at the edge is no stroke.
        const Pixels around = smoothed(shades.part(grown(area, thickestStroke))),
                     light(pixTophat(LentPix(around), thickestStroke, thickestStroke, L_TOPHAT_WHITE)),
                     others = darkerThan(light, leastContrast);
        const RECT inner = grown(around.bounds(), -thickestStroke);
        strokes = strokes.with(dark.part(area).whitened(others.part(inner)), {area.left, area.top});
    }
    return withoutLines(strokes.whitened(redacted), dpi);
}

// Letters have clear, dark ground around them. The paper between black ones hasn't.
bool isText(const LetterLine& line, const Pixels& strokes, const Pixels& dark) {
    constexpr size_t fewestLetters = 6;
    if (line.letters.size() < fewestLetters || !standOnOneBase(line.letters))
        return false;
    int64_t light = 0;
    for (const RECT& letter : line.letters)
        light += strokes.countInk(letter);
    const RECT around = common(grown(line.box, usualHeightOf(line.letters) / 2), strokes.bounds());
    return 20 * light > 17 * strokes.countInk(around) && 2 * dark.countInk(around) > areaOf(around);
}

} // namespace

LightLines::LightLines(const Cutout& sheet, const Pixels& blackBars) {
    const Pixels strokes = lightStrokesOn(sheet, blackBars);
    if (!strokes)
        return;
    std::vector<RECT> letters = lettersOn(strokes, lowestLetter(sheet.dpi), highestPrint(sheet.dpi));
    std::erase_if(letters, [](const RECT& letter) { return widthOf(letter) > 3 * heightOf(letter); });
    for (const LetterLine& line : linesOf(std::move(letters)))
        if (isText(line, strokes, sheet.ink))
            places.push_back(grown(line.box, heightOf(line.box) / 2));
    if (!places.empty())
        ink = strokes.onlyWithin(places);
}

} // namespace reading
