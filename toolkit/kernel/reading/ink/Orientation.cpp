/*
 * Tells from 1-bit ink how a page must be turned. Quarter turns show in the number of blobs left
 * when letters are smeared sideways and downwards. Small slants come from Leptonica's skew search
 * or, for lists, from how the feet of letters gather in rows. The functions only measure: they
 * keep no state and leave the ink as it is.
 */
#include "toolkit/kernel/reading/ink/Orientation.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/store/Leptonica.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numbers>
#include <optional>

namespace reading {
namespace {

using store::LentPix;

std::optional<double> sureAngleOf(const Pixels& ink) {
    constexpr float widest = 12, leastDegrees = 0.25f, leastConfidence = 3;
    // Without the margins: the edge of a scanner's black border is level whatever the page is.
    const int x = ink.width() / 14, y = ink.height() / 14;
    const Pixels inner = ink.part({x, y, ink.width() - x, ink.height() - y});
    l_float32 degrees = 0, confidence = 0;
    pixFindSkewSweepAndSearch(LentPix(inner), &degrees, &confidence, 4, 2, widest, 1, 0.02f);
    if (confidence < leastConfidence)
        return std::nullopt;
    // A sure but tiny slant gives 0, not nothing, so straighteningAngle doesn't go on to ask the
    // whole ink.
    return std::abs(degrees) >= leastDegrees ? degrees * std::numbers::pi / 180 : 0;
}

} // namespace

bool liesOnItsSide(const Pixels& text, int dpi) {
    constexpr size_t fewestWords = 8;
    constexpr int narrow = 50, wide = 33; // parts of an inch; typewriters set letters further apart
    return std::ranges::any_of(std::array{narrow, wide}, [&](int part) {
        // Smearing along the lines joins letters into words and leaves fewer blobs. At 300 dpi the
        // gaps are 6 and 9 pixels.
        const int letterGap = std::max(2, dpi / part);
        const size_t across = blobsOf(dilated(text, letterGap, 1)).size(),
                     down = blobsOf(dilated(text, 1, letterGap)).size();
        // With 50 blobs across, 30 down mean a page on its side (120 < 150), 40 don't (160).
        return down >= fewestWords && 4 * down < 3 * across;
    });
}

int quartersUntilLevel(const Pixels& text, int dpi) {
    constexpr int fineEnough = 150;
    return dpi >= fineEnough && liesOnItsSide(text, dpi) ? 1 : 0;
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
    std::erase_if(letters, [&](const RECT& blob) { return !hasLetterSize(blob, dpi); });
    if (letters.size() < fewestLetters)
        return 0;
    const int step = std::max(1, dpi / 100);
    // The letters of a straight line stand at the same height.
    const auto evenness = [&](double slope) {
        // Rows can be negative once the slope is taken out; floor keeps those around 0 as high as
        // the others.
        std::map<int, int64_t> heights;
        for (const RECT& letter : letters)
            ++heights[int(std::floor((letter.bottom - slope * centreOf(letter).x) / step))];
        // Squares favour full rows: 20 letters in two rows of 10 give 200, in 20 rows only 20.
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
    // A positive slope falls to the right, as y grows downwards, so the turn back is negative: 20
    // tenths give about -0.035.
    return std::abs(best) < least ? 0 : -best * std::numbers::pi / 1800;
}

double slantOf(const Pixels& lines) {
    constexpr float widest = 42;
    l_float32 degrees = 0, confidence = 0;
    pixFindSkewSweepAndSearch(LentPix(lines), &degrees, &confidence, 2, 1, widest, 1, 0.1f);
    return degrees * std::numbers::pi / 180;
}

bool seemsUpsideDown(const Pixels& ink) {
    l_float32 upright = 0, leftwards = 0;
    // Negative means upside down; a failed call counts as upright.
    return pixOrientDetect(LentPix(ink), &upright, &leftwards, 0, 0) == 0 && upright < 0;
}

} // namespace reading
