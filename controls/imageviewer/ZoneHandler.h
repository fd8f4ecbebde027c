// Zones lie on the page's image in twips; the image view works in pixels of the scaled image. `zoom` is the
// size of that image in proportion to the original, `dpi` the original's resolution. Where either is 0 the
// results are 0.
//
// Rectangles are rounded to whole pixels of the original first; lengths, and shapes on their way to twips,
// are not, so that a shape that goes there and back may move by a pixel.
#pragma once

#include "platform/mfc/Graphics.h"
#include "toolkit/framework/Root.h"
#include "toolkit/framework/Zones.h"

struct ZoneHandler {
    static int ToPixels(int twips, int dpi, double zoom);
    static int ToTwips(int pixels, int dpi, double zoom);
    static void ScaleRectFromTwips(CRect& rect, int dpiX, int dpiY, double zoom);
    static void ScaleRectToTwips(CRect& rect, int dpiX, int dpiY, double zoom);
    // Without a shape `out` stays as it is.
    static void ScaleShapeFromTwips(HM::IP<HM::IShape> shape, SIZE dpi, double zoom, LLEPolyShape& out);
    // `out` is a new shape of the framework, empty on failure.
    static void ScaleShapeToTwips(const LLEShape& shape, SIZE dpi, double zoom, HM::IP<HM::IShape>& out,
                                  HM::IP<HM::IHollowmere> root);
};
