// The pieces of a page's ink, and masks of them. `ink` has 1 bit; lengths are pixels.
#pragma once

#include "platform/core/Rectangles.h"
#include "toolkit/store/Pixels.h"

#include <functional>
#include <vector>

namespace reading {

using store::Pixels;

using platform::areaOf, platform::centreOf, platform::common, platform::grown, platform::heightOf,
    platform::overlapAcross, platform::overlapDown, platform::united, platform::widthOf;

std::vector<RECT> blobsOf(const Pixels& ink);                   // the bounds of each connected piece
std::vector<RECT> blobsIn(const Pixels& ink, const RECT& area); // of what lies in it, in places of `ink`
std::vector<RECT> specksOf(const Pixels& ink, int dpi);

// A mask of the pieces whose bounds are chosen, soft edges included.
Pixels maskOf(const Pixels& ink, const std::function<bool(const RECT& piece)>& isChosen);
Pixels blobsOutside(const Pixels& ink, std::span<const RECT> areas); // that lie mostly outside them
Pixels blobsWith(const Pixels& ink, std::span<const RECT> bounds);   // that have those
Pixels pieceWith(const Pixels& ink, const RECT& bounds);             // a single one, without soft edges

Pixels blankLike(const Pixels& ink);                       // of the same size, without any
Pixels joined(const Pixels& one, const Pixels& other);     // the ink of both
Pixels inverted(const Pixels& pixels);                     // of any depth
Pixels inverted(const Pixels& pixels, const Pixels& mask); // only where the mask has ink
Pixels dilated(const Pixels& ink, int width, int height);
Pixels opened(const Pixels& ink, int width, int height); // the ink into which a rectangle of that size fits
bool hasSolidSquare(const Pixels& ink, int side);        // anywhere

// How far a pen has gone that drew it, as a multiple of the way around its bounds; 1 for a frame.
double windingOf(const Pixels& ink, const RECT& piece);
// The share of an area's length along which it has ink, from left to right or from top to bottom.
double coverage(const Pixels& ink, const RECT& area, bool level);

} // namespace reading
