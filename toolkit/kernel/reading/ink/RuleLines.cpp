#include "toolkit/kernel/reading/ink/RuleLines.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/store/Leptonica.h"

namespace reading {
namespace {

using store::LentPix;

// What has lighter paper close to it on both sides, unlike the lines on a dark bar. Thin or pale lines are
// broken in the black-and-white ink. The stems of letters part the level strokes between them, as their bars
// do the upright ones.
struct Hairlines {
    Hairlines(const Pixels& grey, const Pixels& dark, int dpi) {
        constexpr int fainter = 15; // than that is grain
        const int reach = std::max(2, dpi / 50), gap = std::max(1, dpi / 60);
        const int width = grey.width(), height = grey.height();
        std::vector<uint8_t> shades(size_t(width) * size_t(height)), paper(shades.size());
        grey.toRows(shades.data(), size_t(width));
        dark.inDepth(8).toRows(paper.data(), size_t(width));
        for (size_t i = 0; i < paper.size(); ++i)
            paper[i] = std::min(paper[i], shades[i]);
        const auto find = [&](int right, int down) {
            const size_t rowBytes = size_t(width + 7) / 8;
            const ptrdiff_t step = right + ptrdiff_t(down) * width;
            std::vector<uint8_t> lines(rowBytes * size_t(height));
            for (int y = down; y < height - down; ++y) {
                const uint8_t *const row = &shades[size_t(y) * size_t(width)],
                                     *const beside = &paper[size_t(y) * size_t(width)];
                uint8_t* const bits = &lines[size_t(y) * rowBytes];
                for (int x = right; x < width - right; ++x) {
                    const bool isDarker = std::min(beside[x - step], beside[x + step]) - row[x] >= fainter;
                    bits[x / 8] |= uint8_t(isDarker << (7 - x % 8));
                }
            }
            return Pixels::fromRows(lines.data(), {width, height}, 1, rowBytes);
        };
        // Lines that cross part each other.
        level = Pixels(pixCloseSafeBrick(nullptr, LentPix(find(0, reach)), gap, 1));
        upright = Pixels(pixCloseSafeBrick(nullptr, LentPix(find(reach, 0)), 1, gap));
    }
    Pixels level, upright;
};

// Dotted and dashed lines that cross each other as those of a table do. Leaders, lines to write on and dashed
// frames have none that cross them.
class BrokenLines {
public:
    BrokenLines(const Pixels& ink, int dpi) : ink(ink), dpi(dpi) {
        std::vector<int> heights;
        std::ranges::transform(lettersOn(ink, lowestLetter(dpi), highestPrint(dpi)),
                               std::back_inserter(heights), heightOf);
        thickest = std::min(dpi / 25, median(std::move(heights)) / 2); // or fine print would pass for dots
        const int largestCorner = dpi / 4;
        const Pixels dashes = dashesOf(Level), rows = dilated(joinedAlong(Level, dashes), largestCorner, 1);
        if (rows.countInk(rows.bounds()) == 0)
            return;
        // Dashes that meet in a corner are one piece, which belongs to both lines.
        const Pixels corners = maskOf(ink, [&](const RECT& piece) {
            return std::max(widthOf(piece), heightOf(piece)) <= largestCorner && rows.countInk(piece) > 0;
        });
        level = joinedAlong(Level, joined(dashes, corners));
        upright = joinedAlong(Upright, joined(dashesOf(Upright), corners));
        const Pixels others = inverted(nets());
        level = level.whitened(others);
        upright = upright.whitened(others);
    }
    Pixels level, upright; // empty where there are none

private:
    enum Direction { Level, Upright };

    // With white on both sides of the line, unlike the dots of letters and of shading. An l that stands among
    // letters is no upright dash.
    Pixels dashesOf(Direction direction) const {
        const int longest = dpi / 8;
        return maskOf(ink, [&](const RECT& piece) {
            const bool isLevel = direction == Level;
            const int clearance = isLevel || heightOf(piece) <= thickest ? dpi / 60 : dpi / 48;
            RECT around = piece;
            InflateRect(&around, isLevel ? 0 : clearance, isLevel ? clearance : 0);
            return (isLevel ? heightOf(piece) : widthOf(piece)) <= thickest &&
                   (isLevel ? widthOf(piece) : heightOf(piece)) <= longest &&
                   ink.countInk(common(around, ink.bounds())) == ink.countInk(piece);
        });
    }

    Pixels joinedAlong(Direction direction, const Pixels& dashes) const {
        const int widestGap = dpi / 18, shortest = dpi / 4;
        return direction == Level
                   ? opened(Pixels(pixCloseSafeBrick(nullptr, LentPix(dashes), widestGap, 1)), shortest, 1)
                   : opened(Pixels(pixCloseSafeBrick(nullptr, LentPix(dashes), 1, widestGap)), 1, shortest);
    }

    // Lines that hang together, more of them than a frame has.
    Pixels nets() const {
        constexpr ptrdiff_t linesOfFrame = 4;
        std::vector<RECT> lines = blobsOf(level);
        std::ranges::move(blobsOf(upright), std::back_inserter(lines));
        return maskOf(joined(level, upright), [&](const RECT& net) {
            const auto isIn = [&](const RECT& line) { return areaOf(common(line, net)) == areaOf(line); };
            return std::ranges::count_if(lines, isIn) > linesOfFrame;
        });
    }

    const Pixels& ink;
    const int dpi;
    int thickest = 0;
};

// Leaves out what may be a stroke of a large letter: it is no longer than one, and meets no crossing line at
// one of its ends.
Pixels withoutStrokes(const Pixels& lines, const Pixels& crossing, int longestStroke, int reach) {
    std::vector<RECT> strokes = blobsOf(lines);
    std::erase_if(strokes, [&](const RECT& line) {
        const bool level = widthOf(line) > heightOf(line);
        const POINT centre = centreOf(line);
        const auto meets = [&](LONG x, LONG y) { return crossing.countInk(grown({x, y, x, y}, reach)) > 0; };
        return std::max(widthOf(line), heightOf(line)) > longestStroke ||
               (level ? meets(line.left, centre.y) && meets(line.right, centre.y)
                      : meets(centre.x, line.top) && meets(centre.x, line.bottom));
    });
    return lines.whitened(strokes);
}

} // namespace

RuleLines::RuleLines(const Pixels& grey, const Pixels& ink, int dpi, const Pixels& headEdges) {
    const int thickest = std::max(4, dpi / 25), shortest = std::max(8, dpi / 4),
              lowest = std::max(8, dpi / 7), longestStem = dpi, longestBar = dpi / 2,
              reach = std::max(3, dpi / 60);
    const Pixels solid = opened(ink, thickest, thickest), thin = ink.whitened(dilated(solid, 3, 3)),
                 bars = opened(ink, longestBar, 1), ends = headEdges ? joined(bars, headEdges) : bars;
    // Widened first, since a scanned line wavers.
    horizontal = opened(dilated(thin, 1, 2), shortest, 1);
    vertical = opened(dilated(thin, 2, 1), 1, lowest);
    const Hairlines hairlines(grey, joined(solid, bars), dpi);
    horizontal = joined(horizontal, opened(dilated(hairlines.level, 1, 2), shortest, 1));
    vertical = joined(vertical, opened(dilated(hairlines.upright, 2, 1), 1, lowest));
    vertical =
        withoutStrokes(vertical, joined(horizontal, ends), longestStem, reach); // also below a dark head
    horizontal = withoutStrokes(horizontal, vertical, longestBar, reach);
    vertical = withoutStrokes(vertical, joined(horizontal, ends), longestStem, reach); // an E has two bars
    if (const BrokenLines broken(ink, dpi); broken.level) {
        horizontal = joined(horizontal, broken.level);
        vertical = joined(vertical, broken.upright);
    }
    mask = dilated(joined(horizontal, vertical), 5, 5);
}

Pixels RuleLines::maskBesideStrokes(const Pixels& ink, int dpi) const {
    const int thickness = std::max(4, dpi / 25) + 6;
    const Pixels rest = ink.whitened(mask),
                 across = joined(Pixels(pixCloseSafeBrick(nullptr, LentPix(rest), 1, thickness)),
                                 Pixels(pixCloseSafeBrick(nullptr, LentPix(rest), thickness, 1)));
    return mask.whitened(across);
}

Pixels brokenLinesOfTables(const Pixels& ink, int dpi) { return BrokenLines(ink, dpi).level; }

} // namespace reading
