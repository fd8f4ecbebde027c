#include "toolkit/kernel/reading/Ink.h"

#include "toolkit/kernel/reading/Letters.h"
#include "toolkit/kernel/reading/Measure.h"
#include "toolkit/store/Leptonica.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numbers>
#include <numeric>

namespace reading {
namespace {

using store::LentPix;

Pixels dilated(const Pixels& ink, int width, int height) {
    return Pixels(pixDilateBrick(nullptr, LentPix(ink), width, height));
}

// The ink into which a rectangle of that size fits.
Pixels opened(const Pixels& ink, int width, int height) {
    return Pixels(pixOpenCompBrick(nullptr, LentPix(ink), width, height));
}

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

std::vector<float> histogramOf(const Pixels& grey) {
    std::vector<float> counts(256);
    Numa* histogram = pixGetGrayHistogram(LentPix(grey), 2);
    for (int level = 0; level < numaGetCount(histogram); ++level)
        numaGetFValue(histogram, level, &counts[size_t(level)]);
    numaDestroy(&histogram);
    return counts;
}

// The first level of the lighter of two groups.
int lightFrom(const std::vector<float>& counts) {
    Numa* histogram = numaCreateFromFArray(const_cast<float*>(counts.data()), int(counts.size()), L_COPY);
    l_int32 split = 0;
    numaSplitDistribution(histogram, 0, &split, nullptr, nullptr, nullptr, nullptr, nullptr);
    numaDestroy(&histogram);
    return std::clamp(split, 0, 255);
}

RECT rectangleOf(Boxa* boxes, int index) {
    l_int32 x = 0, y = 0, width = 0, height = 0;
    boxaGetBoxGeometry(boxes, index, &x, &y, &width, &height);
    return {x, y, x + width, y + height};
}

bool isLetter(const RECT& blob, int dpi) { // by its size
    return heightOf(blob) >= lowestLetter(dpi) && heightOf(blob) <= highestPrint(dpi) &&
           widthOf(blob) <= highestPrint(dpi);
}

Pixels inverted(const Pixels& pixels) { return Pixels(pixInvert(nullptr, LentPix(pixels))); }

Pixels brightened(const Pixels& grey) {
    constexpr int darkestPaper = 48, whiteEnough = 245, smallestShare = 6;
    const std::vector<float> counts = histogramOf(grey);
    const auto commonestFrom = [&](int level) {
        return int(std::max_element(counts.begin() + level, counts.end()) - counts.begin());
    };
    // The commonest shade is the paper's, unless it is that of a desk on which a lighter sheet lies.
    const int light = std::max(darkestPaper, lightFrom(counts));
    const double all = std::accumulate(counts.begin(), counts.end(), 0.0),
                 lightOnes = std::accumulate(counts.begin() + light, counts.end(), 0.0);
    const int paper = commonestFrom(smallestShare * lightOnes > all ? light : darkestPaper);
    if (paper >= whiteEnough || counts[size_t(paper)] == 0)
        return grey;
    return Pixels(pixGammaTRC(nullptr, LentPix(grey), 1, 0, paper));
}

// Of a mostly dark page, what is light, when more marks are lighter than their surroundings than darker.
Pixels lightPrintOn(const Pixels& grey) {
    const std::vector<float> counts = histogramOf(grey);
    const int split = lightFrom(counts);
    if (std::accumulate(counts.begin(), counts.begin() + split, 0.0) <
        std::accumulate(counts.begin() + split, counts.end(), 0.0))
        return {};
    const Pixels dark(pixThresholdToBinary(LentPix(grey), split)), light = inverted(dark);
    const auto countMarks = [](const Pixels& ink) {
        const int lowest = std::max(4, ink.height() / 400), highest = ink.height() / 6;
        return std::ranges::count_if(blobsOf(ink), [&](const RECT& blob) {
            return heightOf(blob) >= lowest && heightOf(blob) <= highest && widthOf(blob) <= highest;
        });
    };
    return countMarks(light) > countMarks(dark) ? light : Pixels();
}

// Whether no shade prevails, as in a coloured panel or a bar of a chart.
bool hasManyShades(const Pixels& grey) {
    constexpr int bucket = 16;
    const std::vector<float> counts = histogramOf(grey);
    std::vector<double> shades;
    for (size_t level = 0; level < counts.size(); level += bucket)
        shades.push_back(std::accumulate(&counts[level], &counts[level] + bucket, 0.0));
    std::ranges::sort(shades, std::greater());
    return shades[0] + shades[1] < 0.7 * std::accumulate(shades.begin(), shades.end(), 0.0);
}

// The shade of nearly all of a panel, however a printer's dots or a scanner's grain hide it. They vanish in a
// small copy, and the darkest of each of its tiles is no light print. A photograph has no such shade.
std::optional<int> groundOf(const Pixels& panel) {
    constexpr int tile = 8, range = 12;
    constexpr double nearlyAll = 0.75;
    const Pixels small = panel.halved().halved(),
                 darkest(pixScaleGrayMinMax(LentPix(small), tile, tile, L_CHOOSE_MIN));
    if (!darkest)
        return std::nullopt;
    const std::vector<float> counts = histogramOf(darkest);
    const auto sum = [&](int from, int to) {
        return std::accumulate(&counts[0] + from, &counts[0] + to, 0.0);
    };
    for (int from = 0; from + range <= 256; ++from)
        if (sum(from, from + range) > nearlyAll * sum(0, 256))
            return from + range;
    return std::nullopt;
}

// The chosen pieces, with their soft edges.
template <class IsChosen>
Pixels maskOf(const Pixels& ink, IsChosen isChosen) {
    Pixa* pieces = nullptr;
    Boxa* boxes = pixConnComp(LentPix(ink), &pieces, 8);
    Pix* const mask = pixCreate(ink.width(), ink.height(), 1);
    for (int i = 0; i < boxaGetCount(boxes); ++i) {
        const RECT blob = rectangleOf(boxes, i);
        if (!isChosen(blob))
            continue;
        Pix* piece = pixaGetPix(pieces, i, L_CLONE);
        pixRasterop(mask, blob.left, blob.top, widthOf(blob), heightOf(blob), PIX_PAINT, piece, 0, 0);
        pixDestroy(&piece);
    }
    boxaDestroy(&boxes);
    pixaDestroy(&pieces);
    return dilated(Pixels(mask), 3, 3);
}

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

    // With white on both sides of the line, unlike the dots of letters and of shading.
    Pixels dashesOf(Direction direction) const {
        const int longest = dpi / 8, clearance = dpi / 60;
        return maskOf(ink, [&](const RECT& piece) {
            const bool isLevel = direction == Level;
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

// The part of a dark blob that has ink along the whole of each side; empty when the blob is no rectangle. A
// scanned bar or column slants a little, and grain makes its edges ragged. The side that lacks most moves in
// first: where a long bar slants, its ends are whole once the wedges above and below it are gone.
RECT withoutEdges(const Pixels& ink, const RECT& blob, int dpi, int widest) {
    constexpr double straight = 0.97;
    struct Side {
        LONG RECT::*edge, RECT::*opposite;
        bool level;
    };
    constexpr std::array<Side, 4> sides{{{&RECT::left, &RECT::right, false},
                                         {&RECT::right, &RECT::left, false},
                                         {&RECT::top, &RECT::bottom, true},
                                         {&RECT::bottom, &RECT::top, true}}};
    const int step = std::max(2, dpi / 100);
    RECT inner = blob;
    const auto inwards = [&](const Side& side) {
        return blob.*side.edge < blob.*side.opposite ? step : -step;
    };
    const auto inkAlong = [&](const Side& side) {
        RECT strip = inner; // without the corners, which are as ragged as the sides beside them
        InflateRect(&strip, side.level ? -step : 0, side.level ? 0 : -step);
        strip.*side.opposite = strip.*side.edge + inwards(side);
        return coverage(ink, strip, side.level);
    };
    for (;;) {
        const Side& worst = *std::ranges::min_element(sides, {}, inkAlong);
        if (inkAlong(worst) >= straight)
            return inner;
        inner.*worst.edge += inwards(worst);
        if (std::abs(inner.*worst.edge - blob.*worst.edge) > widest)
            return {};
    }
}

RECT withoutEdges(const Pixels& ink, const RECT& blob, int dpi) {
    constexpr int levelEnough = 220; // straightening leaves a slope of one in so many
    const auto [shorter, longer] = std::minmax({widthOf(blob), heightOf(blob)});
    return withoutEdges(ink, blob, dpi, shorter / 16 + longer / levelEnough);
}

// The panel around a part of it, without letters that touch it: those beside it are lower than the panel,
// those above and below it narrower.
Pixels shapeAround(const RECT& inner, const Pixels& ink, int dpi) {
    const Pixels all = ink.blackened({{inner}}),
                 high = opened(all, 1, std::min(dpi / 2, heightOf(inner) / 2)),
                 wide = opened(all, std::min(dpi / 2, widthOf(inner) / 2), 1);
    return high.whitened(inverted(wide));
}

// The bounds of a long bar or column without letters that touch it; empty where there are other things at its
// sides, as a table has lines below its dark head, and for the strokes of a large title.
RECT withoutTouchingLetters(const Pixels& ink, const RECT& blob, int dpi) {
    RECT inner = withoutEdges(ink, blob, dpi, highestPrint(dpi));
    if (IsRectEmpty(&inner))
        return {};
    OffsetRect(&inner, -blob.left, -blob.top);
    const Pixels own = ink.part(blob), shape = shapeAround(inner, own, dpi);
    const int softEdge = 2 * std::max(1, dpi / 100) + 1;
    for (const RECT& piece : blobsOf(own.blackened({{inner}}).whitened(dilated(shape, softEdge, softEdge))))
        if (std::max(widthOf(piece), heightOf(piece)) > highestPrint(dpi))
            return {};
    RECT bounds{};
    for (const RECT& piece : blobsOf(shape))
        bounds = united(bounds, piece);
    const auto [shorter, longer] = std::minmax({widthOf(bounds), heightOf(bounds)});
    OffsetRect(&bounds, blob.left, blob.top);
    return longer >= dpi && longer >= 3 * shorter ? bounds : RECT{};
}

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

std::optional<double> sureAngleOf(const Pixels& ink) {
    constexpr float widest = 12, leastDegrees = 0.25f, leastConfidence = 3;
    // Without the margins: the edge of a scanner's black border is level whatever the page is.
    const int x = ink.width() / 14, y = ink.height() / 14;
    const Pixels inner = ink.part({x, y, ink.width() - x, ink.height() - y});
    l_float32 degrees = 0, confidence = 0;
    pixFindSkewSweepAndSearch(LentPix(inner), &degrees, &confidence, 4, 2, widest, 1, 0.02f);
    if (confidence < leastConfidence)
        return std::nullopt;
    return std::abs(degrees) >= leastDegrees ? degrees * std::numbers::pi / 180 : 0;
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

std::vector<RECT> specksOf(const Pixels& ink, int dpi) {
    const int largest = std::max(1, dpi / 150); // the dot of a small i is twice as wide
    std::vector<RECT> specks = blobsOf(ink);
    std::erase_if(specks,
                  [&](const RECT& blob) { return std::max(widthOf(blob), heightOf(blob)) > largest; });
    return specks;
}

size_t countLetters(const Pixels& ink, int dpi) {
    return size_t(std::ranges::count_if(blobsOf(ink), [&](const RECT& blob) { return isLetter(blob, dpi); }));
}

std::optional<int> dpiByLetters(const Pixels& ink) {
    constexpr int lowest = 4, highest = 60, lowestDpi = 72; // pixels
    constexpr size_t fewestLetters = 30;
    constexpr double usualHeight = 0.074; // inches: the small letters of 11 points
    std::vector<int> heights;
    for (const RECT& blob : blobsOf(ink))
        if (heightOf(blob) >= lowest && heightOf(blob) <= highest && widthOf(blob) <= 2 * heightOf(blob) &&
            5 * widthOf(blob) >= heightOf(blob))
            heights.push_back(heightOf(blob));
    if (heights.size() < fewestLetters)
        return std::nullopt;
    std::ranges::nth_element(heights, heights.begin() + ptrdiff_t(heights.size() / 2));
    return std::max(lowestDpi, int(std::lround(heights[heights.size() / 2] / usualHeight)));
}

Pixels blobsOutside(const Pixels& ink, std::span<const RECT> areas) {
    return maskOf(ink, [&](const RECT& blob) {
        int64_t inside = 0;
        for (const RECT& area : areas)
            inside += areaOf(common(blob, area));
        return 2 * inside < areaOf(blob);
    });
}

Pixels blobsWith(const Pixels& ink, std::span<const RECT> bounds) {
    return maskOf(ink, [&](const RECT& blob) {
        return std::ranges::any_of(bounds, [&](const RECT& each) { return EqualRect(&blob, &each) != 0; });
    });
}

Pixels joined(const Pixels& one, const Pixels& other) {
    return Pixels(pixOr(nullptr, LentPix(one), LentPix(other)));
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
                ++covered;
                break;
            }
    return length > 0 ? double(covered) / length : 0;
}

bool liesOnItsSide(const Pixels& text, int dpi) {
    constexpr size_t fewestWords = 8;
    const int letterGap = std::max(2, dpi / 50);
    const size_t across = blobsOf(dilated(text, letterGap, 1)).size(),
                 down = blobsOf(dilated(text, 1, letterGap)).size();
    return down >= fewestWords && 3 * down < 2 * across;
}

double straighteningAngle(const Pixels& ink, int dpi) {
    // A map, a plan or a drawing has a slant of its own. Only a page with few words is judged by its lines.
    const int longest = dpi / 2;
    const Pixels letters(
        pixSelectBySize(LentPix(ink), longest, longest, 8, L_SELECT_IF_BOTH, L_SELECT_IF_LT, nullptr));
    const std::optional<double> angle = sureAngleOf(letters);
    return angle ? *angle : sureAngleOf(ink).value_or(0);
}

double straighteningAngleOfList(const Pixels& ink, int dpi) {
    constexpr int widest = 50, least = 3; // tenths of a degree
    constexpr size_t fewestLetters = 20;
    constexpr double clearlyBetter = 1.2;
    std::vector<RECT> letters = blobsOf(ink);
    std::erase_if(letters, [&](const RECT& blob) { return !isLetter(blob, dpi); });
    if (letters.size() < fewestLetters)
        return 0;
    const int step = std::max(1, dpi / 100);
    // The letters of a straight line stand at the same height.
    const auto evenness = [&](double slope) {
        std::map<int, int64_t> heights;
        for (const RECT& letter : letters)
            ++heights[int(std::floor((letter.bottom - slope * centreOf(letter).x) / step))];
        int64_t sum = 0;
        for (const auto& [height, count] : heights)
            sum += count * count;
        return double(sum);
    };
    int best = 0;
    double most = clearlyBetter * evenness(0);
    for (int tenths = -widest; tenths <= widest; ++tenths)
        if (const double found = evenness(std::tan(tenths * std::numbers::pi / 1800)); found > most) {
            most = found;
            best = tenths;
        }
    return std::abs(best) < least ? 0 : -best * std::numbers::pi / 1800;
}

bool seemsUpsideDown(const Pixels& ink) {
    l_float32 upright = 0, leftwards = 0;
    return pixOrientDetect(LentPix(ink), &upright, &leftwards, 0, 0) == 0 && upright < 0;
}

Pixels deskOn(const Pixels& ink, int dpi) {
    constexpr size_t mostHoles = 20; // more are white print on a dark page
    Pixa* pieces = nullptr;
    Boxa* boxes = pixConnComp(LentPix(opened(ink, dpi / 8, dpi / 8)), &pieces, 8);
    Pixels desk;
    for (int i = 0; i < boxaGetCount(boxes) && !desk; ++i) {
        const RECT area = rectangleOf(boxes, i);
        if (20 * widthOf(area) < 19 * ink.width() || 20 * heightOf(area) < 19 * ink.height())
            continue;
        const Pixels dark =
            Pixels(pixaGetPix(pieces, i, L_COPY))
                .part({-area.left, -area.top, ink.width() - area.left, ink.height() - area.top});
        const Pixels light = inverted(ink);
        const Pixels around = dilated(dark, dpi / 15, dpi / 15);
        if (countLetters(light.whitened(inverted(around)), dpi) <= mostHoles)
            desk = around;
    }
    boxaDestroy(&boxes);
    pixaDestroy(&pieces);
    return desk;
}

bool isLightOnDark(const Pixels& grey) {
    const Pixels light = lightPrintOn(grey);
    if (!light)
        return false;
    // A sheet on a desk and a photograph have solid light areas, or shades.
    const int solid = std::max(8, light.width() / 60);
    return 4 * opened(light, solid, solid).countInk(light.bounds()) < light.countInk(light.bounds()) &&
           looksPrinted(brightened(inverted(grey)));
}

Pixels withWhitePaper(const Pixels& grey) {
    // Brightening a dark page would make light print vanish, also beside a light picture.
    return isLightOnDark(grey) ? brightened(inverted(grey)) : lightPrintOn(grey) ? grey : brightened(grey);
}

Pixels paperOf(const Pixels& grey) {
    constexpr int paperFrom = 220;
    return inverted(Pixels(pixThresholdToBinary(LentPix(grey), paperFrom)));
}

Pixels blackOf(const Pixels& grey, int upTo) { return Pixels(pixThresholdToBinary(LentPix(grey), upTo)); }

bool hasColours(const Pixels& pixels) {
    constexpr int black = 40, paper = 230, leastDifference = 60, step = 2;
    constexpr float speck = 5e-5f;
    l_float32 ink = 0, coloured = 0; // shares of the page and of its ink
    return pixels.depth() == 32 &&
           pixColorFraction(LentPix(pixels), black, paper, leastDifference, step, &ink, &coloured) == 0 &&
           ink * coloured > speck;
}

Pixels withPaleColours(const Pixels& pixels, int palest) {
    if (pixels.depth() != 32)
        return pixels;
    const Pixels grey = pixels.inDepth(8);
    const size_t width = size_t(pixels.width()), height = size_t(pixels.height());
    std::vector<uint8_t> colours(3 * width * height), shades(width * height);
    pixels.toRows(colours.data(), 3 * width);
    grey.toRows(shades.data(), width);
    for (size_t i = 0; i < shades.size(); ++i) {
        const auto [least, most] = std::minmax({colours[3 * i], colours[3 * i + 1], colours[3 * i + 2]});
        shades[i] = std::max(shades[i], uint8_t(std::min(palest, 3 * most - 2 * least)));
    }
    return Pixels::fromRows(shades.data(), {pixels.width(), pixels.height()}, 8, width);
}

Pixels drawnOn(const Pixels& grey) { return inverted(paperOf(grey)); }

std::vector<RECT> blackBarsOn(const Pixels& grey, int dpi) {
    const int lowest = dpi / 25;
    const Pixels black = opened(Pixels(pixThresholdToBinary(LentPix(grey), 1)), lowest, lowest);
    std::vector<RECT> bars = blobsOf(black);
    std::erase_if(bars, [&](const RECT& blob) { return black.countInk(blob) < areaOf(blob); });
    return bars;
}

constexpr int shadeReduction = 8;

Pixels shadeOf(const Pixels& pixels) {
    constexpr int widestStroke = 11;
    const Pixels smooth = pixels.inDepth(8).halved().halved(); // the paper has a grain
    const Pixels small(
        pixScaleGrayMinMax(LentPix(smooth), shadeReduction / 4, shadeReduction / 4, L_CHOOSE_MAX));
    const Pixels paper(pixCloseGray(LentPix(small), widestStroke, widestStroke));
    return Pixels(pixExtendByReplication(LentPix(paper), 1, 1)); // for what is less than a tile
}

Pixels evenedOut(const Pixels& pixels, const Pixels& shade) {
    Pix* const factors = pixGetInvBackgroundMap(LentPix(shade), 255, 2, 2);
    Pix* const result =
        pixels.depth() == 32
            ? pixApplyInvBackgroundRGBMap(LentPix(pixels), factors, factors, factors, shadeReduction,
                                          shadeReduction)
            : pixApplyInvBackgroundGrayMap(LentPix(pixels), factors, shadeReduction, shadeReduction);
    Pix* owned = factors;
    pixDestroy(&owned);
    return Pixels(result);
}

bool looksPrinted(const Pixels& grey) {
    const std::vector<float> counts = histogramOf(grey);
    const auto sum = [&](int from, int to) {
        return std::accumulate(&counts[0] + from, &counts[0] + to, 0.0);
    };
    return sum(96, 192) < sum(0, 256) / 6 && sum(192, 256) > sum(0, 256) / 3;
}

std::vector<RECT> photographsOn(const Pixels& grey, int dpi) {
    constexpr double filled = 0.75;
    constexpr size_t fewLetters = 5; // in the shades of a light photograph, or on it
    const int smallest = dpi / 2, widestLight = dpi / 40, thickestStroke = dpi / 8;
    const Pixels noPaper = drawnOn(grey),
                 closed(pixCloseSafeBrick(nullptr, LentPix(noPaper), widestLight, widestLight)),
                 solid = opened(closed, thickestStroke, thickestStroke);
    std::vector<RECT> areas = blobsOf(solid);
    std::erase_if(areas, [&](const RECT& area) {
        if (std::min(widthOf(area), heightOf(area)) < smallest ||
            double(solid.countInk(area)) < filled * double(areaOf(area)))
            return true;
        const Pixels content = grey.part(area);
        return !hasManyShades(content) ||
               (looksPrinted(content) && countLetters(content.blackWhite(), dpi) > fewLetters);
    });
    return areas;
}

Pixels smoothed(const Pixels& pixels) {
    const Pixels shaded = pixels.inDepth(std::max(pixels.depth(), 8));
    return Pixels(pixBlockconv(LentPix(shaded), 1, 1));
}

bool hasPictureAtEdge(const Pixels& grey, int dpi) {
    constexpr int paperFrom = 220;
    const int step = std::max(1, dpi / 50), right = grey.width() - 1, bottom = grey.height() - 1;
    int length = 0;
    const auto look = [&](auto pointAt) { // by its depth, from the edge inwards
        length +=
            step * std::ranges::all_of(std::array{dpi / 50, dpi / 10, dpi / 6, dpi / 4}, [&](int depth) {
                const POINT point = pointAt(depth);
                return GetRValue(grey.colourAt(point.x, point.y)) < paperFrom;
            });
    };
    for (int x = 0; x <= right; x += step) {
        look([&](int depth) { return POINT{x, depth}; });
        look([&](int depth) { return POINT{x, bottom - depth}; });
    }
    for (int y = 0; y <= bottom; y += step) {
        look([&](int depth) { return POINT{depth, y}; });
        look([&](int depth) { return POINT{right - depth, y}; });
    }
    return length >= dpi;
}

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

Panel withSoftEdges(const RECT& place, const RECT& inner, int dpi) {
    const int softEdge = std::max(1, dpi / 100);
    return {grown(place, softEdge), grown(inner, -softEdge)};
}

std::vector<Panel> panelsOn(const Pixels& ink, int dpi) {
    std::vector<Panel> panels;
    const auto add = [&](const RECT& place) {
        if (heightOf(place) < std::max(8, dpi / 10) || widthOf(place) < std::max(8, dpi / 6) ||
            2 * ink.countInk(place) < areaOf(place))
            return false;
        const RECT inner = withoutEdges(ink, place, dpi);
        if (!IsRectEmpty(&inner))
            panels.push_back(withSoftEdges(place, inner, dpi));
        return !IsRectEmpty(&inner);
    };
    for (const RECT& blob : blobsOf(ink))
        if (!add(blob) && std::max(widthOf(blob), heightOf(blob)) >= dpi)
            add(withoutTouchingLetters(ink, blob, dpi));
    return panels;
}

Pixels printBeside(const Panel& panel, const Pixels& ink, int dpi) {
    const auto& [place, inner] = panel;
    const int softEdge = std::max(1, dpi / 100), side = 2 * softEdge + 1;
    const RECT area = grown(place, highestPrint(dpi));
    const auto inArea = [&](RECT part) {
        OffsetRect(&part, -area.left, -area.top);
        return part;
    };
    const Pixels all = ink.part(area).blackened({{inArea(inner)}}),
                 dark = dilated(shapeAround(inArea(inner), all, dpi), side, side), print = all.whitened(dark);
    const RECT bounds = inArea(grown(place, -softEdge));
    std::vector<RECT> letters = blobsOf(print);
    std::erase_if(letters, [&](const RECT& piece) {
        return !isLetter(piece, dpi) || areaOf(common(piece, bounds)) == 0;
    });
    if (letters.empty())
        return {};
    for (RECT& letter : letters)
        letter = grown(letter, heightOf(letter) / 2); // with its accents
    const Pixels mask = dilated(print.onlyWithin(letters), side, side).whitened(dark);
    return ink.whitened({{ink.bounds()}}).with(mask, {area.left, area.top});
}

Pixels levelEdgesOfPanels(const Pixels& ink, int dpi) {
    std::vector<RECT> edges;
    for (const auto& [place, inner] : panelsOn(ink, dpi)) {
        edges.push_back({place.left, place.top, place.right, inner.top});
        edges.push_back({place.left, inner.bottom, place.right, place.bottom});
    }
    return ink.whitened({{ink.bounds()}}).blackened(edges);
}

Pixels withDarkPrint(const Pixels& panel) {
    if (!hasManyShades(panel))
        return withWhitePaper(inverted(panel));
    const std::optional<int> ground = groundOf(panel);
    return ground ? Pixels(pixGammaTRC(nullptr, LentPix(inverted(smoothed(panel))), 1, 0, 255 - *ground))
                  : Pixels();
}

Pixels lightStrokesOn(const Pixels& grey, const Pixels& ink, int dpi) {
    constexpr int leastContrast = 64;
    const int thickestDark = dpi / 8, widestLight = dpi / 2, thickestStroke = dpi / 12 | 1;
    // Beside these any dark ground would seem light.
    const std::vector<RECT> redacted = blackBarsOn(grey, dpi);
    const Pixels shades = grey.whitened(redacted), rest = ink.whitened(redacted),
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
                     others(pixThresholdToBinary(LentPix(light), leastContrast));
        const RECT inner = grown(around.bounds(), -thickestStroke);
        strokes = strokes.with(dark.part(area).whitened(others.part(inner)), {area.left, area.top});
    }
    return withoutLines(strokes.whitened(redacted), dpi);
}

} // namespace reading
