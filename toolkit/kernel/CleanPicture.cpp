#include "toolkit/kernel/ReadPage.h"

#include "toolkit/kernel/reading/Ink.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>

using namespace reading;

namespace {

Pixels cleaned(const Pixels& pixels, int dpi) {
    if (pixels.depth() == 1)
        return pixels.whitened(specksOf(pixels, dpi));
    const Pixels grey = withWhitePaper(pixels.evenlyLit());
    return (pixels.depth() == 8 ? grey : pixels)
        .whitened(paperOf(grey))
        .whitened(specksOf(grey.blackWhite(), dpi));
}

} // namespace

std::shared_ptr<store::Picture> KernelCleanPicture(store::Picture& picture) {
    return toolkit::orNothing([&] {
        Pixels pixels = cleaned(picture.pixels(), std::min(picture.xDpi, picture.yDpi));
        // Angles hold only between square pixels.
        const SIZE size{picture.width(), picture.height()};
        const Pixels square =
            pixels.scaled({size.cx, std::max(1, MulDiv(size.cy, picture.xDpi, picture.yDpi))});
        const double angle = straighteningAngle(square.blackWhite());
        if (angle != 0)
            pixels = square.rotated(angle).scaled(size).inDepth(picture.depth());
        auto result = store::Picture::from(pixels, picture.xDpi, picture.yDpi);
        if (result && angle == 0)
            result->drawnFrom = picture.drawnFrom;
        return result;
    });
}
