// What the image library can tell about the ink of a page. `ink` has 1 bit, `grey` 8; lengths are pixels.
#pragma once

#include "platform/core/Rectangles.h"
#include "toolkit/store/Pixels.h"

#include <optional>
#include <vector>

namespace reading {

using store::Pixels;

using platform::areaOf, platform::centreOf, platform::common, platform::grown, platform::heightOf,
    platform::overlapAcross, platform::overlapDown, platform::united, platform::widthOf;

std::vector<RECT> blobsOf(const Pixels& ink); // the bounds of each connected piece
std::vector<RECT> specksOf(const Pixels& ink, int dpi);
size_t countLetters(const Pixels& ink, int dpi); // pieces of their size
// At which ordinary print would have letters of that height; nothing without text.
std::optional<int> dpiByLetters(const Pixels& ink);
// A mask of the pieces that lie mostly outside the areas, soft edges included.
Pixels blobsOutside(const Pixels& ink, std::span<const RECT> areas);
Pixels blobsWith(const Pixels& ink, std::span<const RECT> bounds); // the same of the pieces that have those
Pixels joined(const Pixels& one, const Pixels& other);             // the ink of both
bool hasSolidSquare(const Pixels& ink, int side);                  // anywhere
// How far a pen has gone that drew it, as a multiple of the way around its bounds; 1 for a frame.
double windingOf(const Pixels& ink, const RECT& piece);
// The share of an area's length along which it has ink, from left to right or from top to bottom.
double coverage(const Pixels& ink, const RECT& area, bool level);

// Whether the letters stand close above each other, not side by side.
bool liesOnItsSide(const Pixels& text, int dpi);

// The angle to the right, in radians, that makes the lines level; 0 when they are, or when there are none.
double straighteningAngle(const Pixels& ink, int dpi);
double straighteningAngleOfList(const Pixels& ink, int dpi); // told by a few short lines

// A suspicion only: print in capitals or in Russian seems so, too.
bool seemsUpsideDown(const Pixels& ink);

// A mask of the dark desk that surrounds a photographed sheet; empty where there is none.
Pixels deskOn(const Pixels& ink, int dpi);

// Whether the print is lighter than the page, as on many title pages. With white paper it is black.
bool isLightOnDark(const Pixels& grey);
Pixels withWhitePaper(const Pixels& grey);         // brightened, when the paper is dark
Pixels paperOf(const Pixels& grey);                // a mask of what is nearly white
Pixels blackOf(const Pixels& grey, int upTo = 72); // and of what is nearly black
bool hasColours(const Pixels& pixels);             // more than a speck, and not only of the paper
// Grey; only black and grey ink stays darker than this.
Pixels withPaleColours(const Pixels& pixels, int palest);
Pixels drawnOn(const Pixels& grey);    // all but the paper, also what a pale pen wrote
bool looksPrinted(const Pixels& grey); // dark on light with few shades between, unlike a photograph
// As redaction leaves them: black throughout.
std::vector<RECT> blackBarsOn(const Pixels& grey, int dpi);
std::vector<RECT> photographsOn(const Pixels& grey, int dpi); // large areas without paper, in many shades
bool hasPictureAtEdge(const Pixels& grey, int dpi); // an inch or more of it, wider than a scanner's border
Pixels smoothed(const Pixels& pixels);              // without their grain; grey or coloured

// A small copy of a grey or coloured page as if nothing were printed on it.
Pixels shadeOf(const Pixels& pixels);
Pixels evenedOut(const Pixels& pixels, const Pixels& shade); // the paper is white, colours stay

// Thin, straight lines that are longer than a letter, however pale. Dotted and dashed ones are those of
// tables.
struct RuleLines {
    // Upright lines may end at a dark head. Where that has been whitened, `headEdges` are its edges.
    RuleLines(const Pixels& grey, const Pixels& ink, int dpi, const Pixels& headEdges = {});
    Pixels horizontal, vertical;
    Pixels mask; // both, with their soft edges
    // Where the strokes of a pen cross them, these stay whole.
    Pixels maskBesideStrokes(const Pixels& ink, int dpi) const;
};

// The dark bars and panels on which light letters may stand.
struct Panel {
    RECT place, inner; // with and without its edges, which may be soft and slant a little
};
Panel withSoftEdges(const RECT& place, const RECT& inner, int dpi);
std::vector<Panel> panelsOn(const Pixels& ink, int dpi);
// A mask of the letters that stand within the panel's bounds but not on it, as where it slants. They may
// touch it. Empty where there are none.
Pixels printBeside(const Panel& panel, const Pixels& ink, int dpi);
Pixels levelEdgesOfPanels(const Pixels& ink, int dpi);
// Grey: light print on a dark ground becomes black on white. Empty for a dark photograph.
Pixels withDarkPrint(const Pixels& panel);
// A mask of thin light strokes in dark areas of any shape and shade, photographs too, without long lines.
// Empty without such areas.
Pixels lightStrokesOn(const Pixels& grey, const Pixels& ink, int dpi);

} // namespace reading
