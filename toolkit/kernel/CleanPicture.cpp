#include "toolkit/kernel/ReadPage.h"

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Orientation.h"
#include "toolkit/kernel/reading/ink/Paper.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>

using namespace reading;

namespace {

// Steps from light to dark between tiles of the paper.
struct Edges {
    int fresh = 0, old = 0; // that cleaning has made, and that were there before
};

Edges edgesIn(const Pixels& shadeBefore, const Pixels& shadeAfter, int apart) {
    constexpr int visible = 20;
    const auto step = [](const Pixels& shade, POINT one, POINT other) {
        return std::abs(GetRValue(shade.colourAt(one.x, one.y)) -
                        GetRValue(shade.colourAt(other.x, other.y)));
    };
    Edges edges;
    const int width = shadeBefore.width(), height = shadeBefore.height();
    for (int y = height / 40; y + apart < height - height / 40; ++y) // without a scanner's border
        for (int x = width / 40; x + apart < width - width / 40; ++x)
            for (const POINT other : {POINT{x + apart, y}, POINT{x, y + apart}})
                if (const int after = step(shadeAfter, {x, y}, other); after >= visible)
                    ++(2 * step(shadeBefore, {x, y}, other) < after ? edges.fresh : edges.old);
    return edges;
}

// Where the light falls off, a part of the paper may stay dark. With an edge between the two it would look
// worse than before, so such a page is evened out as a whole or left.
Pixels withWhitenedPaper(const Pixels& pixels, const Pixels& grey, int dpi) {
    const Pixels whitened = (pixels.depth() == 8 ? grey : pixels).whitened(paperOf(grey));
    const Pixels before = shadeOf(pixels), after = shadeOf(whitened);
    for (const int apart : {3, 10}) { // the grain of the paper blurs an edge
        const int most = apart * (before.width() + before.height()) / 16;
        const Edges edges = edgesIn(before, after, apart);
        if (edges.fresh <= most || edges.fresh <= 2 * edges.old)
            continue;
        // The shades of a photograph are no shadows.
        constexpr size_t fewestLetters = 20;
        const Pixels even = evenedOut(pixels, before);
        return edges.old > most || countLetters(even.blackWhite(), dpi) < fewestLetters
                   ? pixels
                   : even.whitened(paperOf(even.inDepth(8)));
    }
    return whitened;
}

Pixels cleaned(const Pixels& pixels, int dpi, const Cleaning& cleaning) {
    if (pixels.depth() == 1)
        return cleaning.removeSpecks ? pixels.whitened(specksOf(pixels, dpi)) : pixels;
    const Pixels lit = pixels.evenlyLit();
    if (isLightOnDark(lit))
        return pixels;
    const Pixels grey = withWhitePaper(lit);
    const Pixels whitened = cleaning.whitenPaper ? withWhitenedPaper(pixels, grey, dpi) : pixels;
    return cleaning.removeSpecks ? whitened.whitened(specksOf(grey.blackWhite(), dpi)) : whitened;
}

// No setting suits every picture; whatever goes wrong, the text must not be cleaned away with the dirt.
bool losesLetters(const Pixels& before, const Pixels& after, int dpi) {
    constexpr double clearlyFewer = 0.9;
    const auto lettersIn = [&](const Pixels& pixels) { // without the grain of shaded paper
        return double(countLetters(
            (pixels.depth() == 1 ? pixels : evenedOut(pixels, shadeOf(pixels))).blackWhite(), dpi));
    };
    return lettersIn(after) < clearlyFewer * lettersIn(before);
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
        const double angle = cleaning.straighten ? straighteningAngle(square.blackWhite(), picture.xDpi) : 0;
        if (angle != 0)
            pixels = square.rotated(angle).scaled(size).inDepth(picture.depth());
        if (losesLetters(picture.pixels(), pixels, picture.xDpi))
            return picture.shared_from_this();
        if (turnedBy)
            *turnedBy = angle;
        auto result = picture.withPixels(pixels);
        if (result && angle == 0)
            result->drawnFrom = picture.drawnFrom;
        return result;
    });
}
