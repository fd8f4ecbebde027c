/*
 * Splits a 1-bit picture into connected pieces and paints masks of those that a caller picks by
 * their bounds. The choosing runs through piecesOf, which paints pieces exactly as they are, and
 * mostly on through maskOf, which widens them a little. The rest wraps Leptonica's image
 * operations, which here give back new pictures and leave their arguments as they were, or
 * measures how ink is spread.
 */
#include "toolkit/kernel/reading/ink/Ink.h"

#include "toolkit/kernel/reading/ink/PieceMap.h"
#include "toolkit/store/Leptonica.h"

#include <algorithm>

namespace reading {
namespace {

using store::LentPix;

RECT rectangleOf(Boxa* boxes, int index) {
    l_int32 x = 0, y = 0, width = 0, height = 0;
    boxaGetBoxGeometry(boxes, index, &x, &y, &width, &height);
    return {x, y, x + width, y + height};
}

// Pixels that touch only at a corner count as joined, here as in blobsOf, so bounds found by one
// can be looked up in the other.
Pixels piecesOf(const Pixels& ink, const std::function<bool(const RECT&)>& isChosen) {
    Pixa* pieces = nullptr;
    Boxa* boxes = pixConnComp(LentPix(ink), &pieces, 8);
    Pix* const mask = pixCreate(ink.width(), ink.height(), 1);
    for (int i = 0; i < boxaGetCount(boxes); ++i) {
        const RECT blob = rectangleOf(boxes, i);
        if (!isChosen(blob))
            continue;
        // The clone shares its pixels with the array, so pixDestroy gives back just this
        // reference. Painting adds ink and clears none, which keeps pieces with overlapping bounds
        // from erasing one another.
        Pix* piece = pixaGetPix(pieces, i, L_CLONE);
        pixRasterop(mask, blob.left, blob.top, widthOf(blob), heightOf(blob), PIX_PAINT, piece, 0, 0);
        pixDestroy(&piece);
    }
    boxaDestroy(&boxes);
    pixaDestroy(&pieces);
    return Pixels(mask);
}

} // namespace

std::vector<RECT> blobsOf(const Pixels& ink) {
    Boxa* boxes = pixConnCompBB(LentPix(ink), 8);
    std::vector<RECT> blobs;
    for (int i = 0; i < boxaGetCount(boxes); ++i)
        blobs.push_back(rectangleOf(boxes, i));
    boxaDestroy(&boxes);
    return blobs;
}

// A piece that crosses the edge of the area is cut there, and gets the bounds of what is left of
// it.
std::vector<RECT> blobsIn(const Pixels& ink, const RECT& area) {
    std::vector<RECT> blobs = blobsOf(ink.part(area));
    for (RECT& blob : blobs)
        OffsetRect(&blob, area.left, area.top);
    return blobs;
}

std::vector<RECT> specksOf(const Pixels& ink, int dpi) {
    // At 300 dpi this gives 2 pixels. Below 150 the division gives 0, which would rule out even a
    // single pixel, hence the lower limit.
    const int largest = std::max(1, dpi / 150); // the dot of a small i is twice as wide
    std::vector<RECT> specks = blobsOf(ink);
    std::erase_if(specks,
                  [&](const RECT& blob) { return std::max(widthOf(blob), heightOf(blob)) > largest; });
    return specks;
}

Pixels maskOf(const Pixels& ink, const std::function<bool(const RECT&)>& isChosen) {
    // Adds one pixel on every side. This ring can't cover ink of a piece that wasn't chosen, as
    // ink that close would have been joined to the same piece.
    return dilated(piecesOf(ink, isChosen), 3, 3);
}

Pixels blobsOutside(const Pixels& ink, std::span<const RECT> areas) {
    const PieceMap map(areas);
    return maskOf(ink, [&](const RECT& blob) {
        int64_t inside = 0;
        map.eachIn(blob, [&](const RECT& area) { inside += areaOf(common(blob, area)); });
        // A piece that lies exactly half inside isn't taken: with 50 of 100 pixels covered, 100 <
        // 100 fails. Where areas overlap, their common part counts twice.
        return 2 * inside < areaOf(blob);
    });
}

Pixels blobsWith(const Pixels& ink, std::span<const RECT> bounds) {
    constexpr int margin =
        2; // for soft edges; a piece that is cut reaches across it, and so isn't taken for one of these
    const RECT around = common(grown(united(bounds), margin), ink.bounds());
    const Pixels blank = blankLike(ink);
    if (IsRectEmpty(&around))
        return blank;
    const PieceMap map(bounds);
    const Pixels mask = maskOf(ink.part(around), [&](RECT blob) {
        // The pieces come in places of the cut part, the wanted bounds in those of the whole ink.
        // They must match to the pixel, so the shift has to come first.
        OffsetRect(&blob, around.left, around.top);
        return map.anyIn(blob, [&](const RECT& each) { return EqualRect(&blob, &each) != 0; });
    });
    return blank.with(mask, {around.left, around.top});
}

Pixels pieceWith(const Pixels& ink, const RECT& bounds) {
    return piecesOf(ink, [&](const RECT& blob) { return EqualRect(&blob, &bounds) != 0; });
}

Pixels blankLike(const Pixels& ink) { return ink.whitened({{ink.bounds()}}); }

Pixels joined(const Pixels& one, const Pixels& other) {
    return Pixels(pixOr(nullptr, LentPix(one), LentPix(other)));
}

Pixels inverted(const Pixels& pixels) { return Pixels(pixInvert(nullptr, LentPix(pixels))); }

Pixels inverted(const Pixels& pixels, const Pixels& mask) {
    Pix* const result = pixCopy(nullptr, LentPix(pixels));
    pixCombineMasked(result, LentPix(inverted(pixels)), LentPix(mask));
    return Pixels(result);
}

Pixels dilated(const Pixels& ink, int width, int height) {
    return Pixels(pixDilateBrick(nullptr, LentPix(ink), width, height));
}

Pixels opened(const Pixels& ink, int width, int height) {
    return Pixels(pixOpenCompBrick(nullptr, LentPix(ink), width, height));
}

bool hasSolidSquare(const Pixels& ink, int side) {
    return opened(ink, side, side).countInk(ink.bounds()) > 0;
}

double windingOf(const Pixels& ink, const RECT& piece) {
    const Pixels own = ink.part(piece), inner(pixErodeBrick(nullptr, LentPix(own), 3, 3));
    const int64_t edges = own.countInk(own.bounds()) - inner.countInk(own.bounds()); // a stroke has two
    return double(edges) / (4.0 * std::max(1, widthOf(piece) + heightOf(piece)));
}

double coverage(const Pixels& ink, const RECT& area, bool level) {
    const int length = level ? widthOf(area) : heightOf(area),
              breadth = level ? heightOf(area) : widthOf(area);
    int covered = 0;
    for (int along = 0; along < length; ++along)
        for (int across = 0; across < breadth; ++across)
            if (level ? ink.isInk(area.left + along, area.top + across)
                      : ink.isInk(area.left + across, area.top + along)) {
                // One pixel is enough for a column, or for a row when not level, so thick strokes
                // count no more than thin ones.
                ++covered;
                break;
            }
    return length > 0 ? double(covered) / length : 0;
}

} // namespace reading
