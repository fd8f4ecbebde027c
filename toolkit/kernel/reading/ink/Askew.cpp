#include "toolkit/kernel/reading/ink/Askew.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/store/Leptonica.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

namespace reading {
namespace {

using store::LentPix, store::Turn;

constexpr double leastSlant = 0.07; // radians; page analysis copes with less

struct SlantingLines {
    double angle = 0;       // to the right, in radians, that makes those in the picture's middle level
    double convergence = 0; // how much more a line falls to the right then than one a pixel above it
};

// The angle that makes the lines level, up to so many degrees on either side.
std::optional<double> clearSlantOf(const Pixels& lines, float widest) {
    constexpr float leastConfidence = 1;
    l_float32 degrees = 0, confidence = 0;
    pixFindSkewSweepAndSearch(LentPix(lines), &degrees, &confidence, 4, 2, widest, 1, 0.1f);
    return confidence < leastConfidence ? std::nullopt : std::optional(degrees * std::numbers::pi / 180);
}

// The straight line through some points: the heights of bands of text, and their slants.
struct Trend {
    double count = 0, y = 0, yy = 0, slant = 0, ySlant = 0;

    void add(double height, double its) {
        ++count, y += height, yy += height * height, slant += its, ySlant += height * its;
    }
    double steepness() const {
        const double spread = count * yy - y * y;
        return spread > 0 ? (count * ySlant - y * slant) / spread : 0;
    }
    double slantAt0() const { return count > 0 ? (slant - steepness() * y) / count : 0; }
};

Trend trendOf(const Pixels& level, const std::vector<RECT>& letters) {
    constexpr float widest = 10;
    constexpr size_t bands = 4;
    Trend trend;
    for (size_t band = 0; band < bands; ++band) {
        const LONG top = letters[band * letters.size() / bands].top,
                   bottom = letters[(band + 1) * letters.size() / bands - 1].bottom;
        if (const auto slant = clearSlantOf(level.part({0, top, level.width(), bottom}), widest))
            trend.add((top + bottom - level.height()) / 2.0, *slant);
    }
    return trend;
}

// Nothing where they are about level, or where there are none.
std::optional<SlantingLines> slantingLinesOn(const Pixels& ink, int dpi) {
    constexpr float widest = 35;
    constexpr double mostPerspective = 0.2; // that a camera sees, from the picture's middle to its edge
    constexpr size_t fewestLetters = 30;
    const int lowest = lowestLetter(dpi), highest = highestPrint(dpi);
    if (lettersOn(ink, lowest, highest).size() < fewestLetters)
        return std::nullopt;
    const Pixels print = maskOf(ink, [&](const RECT& piece) {
        return heightOf(piece) >= lowest && std::max(widthOf(piece), heightOf(piece)) <= highest;
    });
    const std::optional<double> angle = clearSlantOf(print, widest);
    if (!angle)
        return std::nullopt;
    const int longest = std::max(ink.width(), ink.height()),
              room = int(std::abs(std::sin(*angle)) * longest / 2); // for the corners
    const Pixels level = print.part(grown(print.bounds(), room)).rotated(*angle);
    std::vector<RECT> letters = lettersOn(level, lowest, highest);
    if (letters.size() < fewestLetters)
        return std::nullopt;
    std::ranges::sort(letters, {}, &RECT::top);
    const Trend trend = trendOf(level, letters);
    const double perspective = std::abs(trend.steepness()) * longest / 2;
    if (perspective > mostPerspective)
        return SlantingLines{*angle};
    const SlantingLines found{*angle + trend.slantAt0(), -trend.steepness()};
    return std::max(std::abs(found.angle), perspective) < leastSlant ? std::nullopt : std::optional(found);
}

// What mostly lies around the sheet. White corners beside a desk would pass for the paper, and the sheet for
// dark.
uint32_t colourAround(const Pixels& pixels) {
    constexpr int side = 16;
    const Pixels small = pixels.scaled({side, side});
    std::vector<COLORREF> edge;
    for (int i = 0; i < side; ++i)
        for (const POINT place : {POINT{i, 0}, POINT{i, side - 1}, POINT{0, i}, POINT{side - 1, i}})
            edge.push_back(small.colourAt(place.x, place.y));
    const auto middle = edge.begin() + std::ssize(edge) / 2;
    std::ranges::nth_element(edge, middle, {}, [](COLORREF colour) {
        return GetRValue(colour) + GetGValue(colour) + GetBValue(colour);
    });
    return pixels.depth() == 8 ? GetRValue(*middle)
                               : uint32_t(GetRValue(*middle)) << 24 | uint32_t(GetGValue(*middle)) << 16 |
                                     uint32_t(GetBValue(*middle)) << 8;
}

// What bounds the whole picture once it is turned: its first and its last point.
std::pair<Turn::Point, Turn::Point> boundsAfter(const Turn& turn, SIZE picture) {
    Turn::Point first{picture.cx / 2.0, picture.cy / 2.0}, last = first;
    for (const double x : {0, picture.cx})
        for (const double y : {0, picture.cy}) {
            const Turn::Point corner = turn.of(Turn::Point{x, y});
            first = {std::min(first.x, corner.x), std::min(first.y, corner.y)};
            last = {std::max(last.x, corner.x), std::max(last.y, corner.y)};
        }
    return {first, last};
}

// The pixels where the turn brings them, on a picture of that size.
Pixels turned(const Pixels& pixels, const Turn& turn, int width, int height) {
    const Turn::Matrix reversed = turn.reversed().matrix();
    float back[9]; // for each new pixel
    for (size_t i = 0; i < std::size(back); ++i)
        back[i] = float(reversed[i / 3][i % 3] / reversed[2][2]);
    const Pixels shaded = pixels.inDepth(std::max(pixels.depth(), 8));
    const uint32_t around = colourAround(shaded);
    const Pixels sheet(pixAddBorderGeneral(LentPix(shaded), 0, std::max(0, width - shaded.width()), 0,
                                           std::max(0, height - shaded.height()), around));
    const Pixels level(shaded.depth() == 8 ? pixProjectiveGray(LentPix(sheet), back, l_uint8(around))
                                           : pixProjectiveColor(LentPix(sheet), back, around));
    return level.part({0, 0, width, height}).inDepth(pixels.depth());
}

} // namespace

Straightened straightened(const store::Picture& picture, const Cutout& page) {
    constexpr int64_t mostPixels = 64'000'000; // of a photograph; larger ones are plans
    const bool mayBePhotograph =
        picture.xDpi == picture.yDpi && int64_t(picture.width()) * picture.height() <= mostPixels;
    const auto lines = mayBePhotograph ? slantingLinesOn(page.ink, page.dpi) : std::nullopt;
    if (!lines)
        return {};
    const SIZE size{picture.width(), picture.height()};
    const double perspective = lines->convergence * page.ink.width() / size.cx;
    const Turn inPlace = Turn::straightening(lines->angle, size, perspective);
    const auto [first, last] = boundsAfter(inPlace, size);
    const int width = int(std::ceil(last.x - first.x)), height = int(std::ceil(last.y - first.y));
    const Turn turn = inPlace.followedBy(Turn::shift(-first.x, -first.y));
    return {picture.withPixels(turned(picture.pixels(), turn, width, height)), turn.inTwips(picture.xDpi)};
}

} // namespace reading
