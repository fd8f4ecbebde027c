#include "toolkit/kernel/ReadPage.h"

#include "toolkit/kernel/reading/Ink.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>

using namespace reading;

namespace {

Pixels cleaned(const Pixels& pixels, int dpi, const Cleaning& cleaning) {
    if (pixels.depth() == 1)
        return cleaning.removeSpecks ? pixels.whitened(specksOf(pixels, dpi)) : pixels;
    const Pixels grey = withWhitePaper(pixels.evenlyLit());
    const Pixels whitened =
        cleaning.whitenPaper ? (pixels.depth() == 8 ? grey : pixels).whitened(paperOf(grey)) : pixels;
    return cleaning.removeSpecks ? whitened.whitened(specksOf(grey.blackWhite(), dpi)) : whitened;
}

// No setting suits every picture; whatever goes wrong, the text must not be cleaned away with the dirt.
bool losesLetters(const Pixels& before, const Pixels& after, int dpi) {
    constexpr double clearlyFewer = 0.9;
    return double(countLetters(after.blackWhite(), dpi)) <
           clearlyFewer * double(countLetters(before.blackWhite(), dpi));
}

} // namespace

std::shared_ptr<store::Picture> KernelCleanPicture(store::Picture& picture, const Cleaning& cleaning,
                                                   double* turnedBy) {
    return toolkit::orNothing([&] {
        Pixels pixels = cleaned(picture.pixels(), std::min(picture.xDpi, picture.yDpi), cleaning);
        // Angles hold only between square pixels.
        const SIZE size{picture.width(), picture.height()};
        const Pixels square =
            pixels.scaled({size.cx, std::max(1, MulDiv(size.cy, picture.xDpi, picture.yDpi))});
        const double angle = cleaning.straighten ? straighteningAngle(square.blackWhite()) : 0;
        if (angle != 0)
            pixels = square.rotated(angle).scaled(size).inDepth(picture.depth());
        if (losesLetters(picture.pixels(), pixels, picture.xDpi))
            return picture.shared_from_this();
        if (turnedBy)
            *turnedBy = angle;
        auto result = store::Picture::from(pixels, picture.xDpi, picture.yDpi);
        if (result && angle == 0)
            result->drawnFrom = picture.drawnFrom;
        return result;
    });
}
