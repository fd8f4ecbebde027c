/*
 * Looks for groups of five long, level lines at equal distances and marks the ink that belongs to
 * them. The lines come sorted from top to bottom, and each in turn is tried as the top line of a
 * stave. The staves found then claim the pieces of ink that reach into their surroundings. That
 * mask must be there before the places grow, because growth stops at ink outside it. Without a
 * stave, places and mask stay empty.
 */
#include "toolkit/kernel/reading/parts/Staves.h"

#include <algorithm>
#include <optional>

namespace reading {
namespace {

constexpr size_t linesOfStave = 5;

// The heads of notes part the drawn lines, and pale lines are broken in the ink.
std::vector<RECT> longLinesOn(const Cutout& sheet, const Pixels& drawn) {
    const Pixels pieces = opened(joined(dilated(sheet.ink, 1, 2), drawn), sheet.dpi, 1);
    std::vector<RECT> lines = blobsOf(dilated(pieces, sheet.dpi / 2, 1));
    std::erase_if(lines, [&](const RECT& line) { return heightOf(line) > std::max(4, sheet.dpi / 25); });
    for (RECT& line : lines)
        InflateRect(&line, -sheet.dpi / 4, 0); // as long as before
    std::ranges::sort(lines, {}, [](const RECT& line) { return centreOf(line).y; });
    return lines;
}

bool areAlike(const RECT& line, const RECT& other) {
    const int shared = std::min(line.right, other.right) - std::max(line.left, other.left);
    return 3 * shared > 2 * std::max(widthOf(line), widthOf(other));
}

// Five lines below each other, equally far apart. No row of print has room between them.
std::optional<RECT> staveFrom(std::span<const RECT> lines, int dpi) {
    const RECT& top = lines.front();
    std::vector<RECT> own;
    for (const RECT& line : lines)
        if (centreOf(line).y - centreOf(top).y < dpi / 2 && areAlike(line, top))
            own.push_back(line);
    // A sixth such line within half an inch rules the group out as well, as in a table or on ruled
    // paper.
    if (own.size() != linesOfStave)
        return std::nullopt;
    const double pitch = double(centreOf(own.back()).y - centreOf(top).y) / (linesOfStave - 1);
    for (size_t i = 1; i < own.size(); ++i)
        if (std::abs(centreOf(own[i]).y - centreOf(own[i - 1]).y - pitch) > std::max(1.5, pitch / 8))
            return std::nullopt;
    // At 300 dpi the lines must be more than 10 and less than 30 pixels apart.
    return pitch < dpi / 10.0 && pitch > dpi / 30.0 ? std::optional(united(top, own.back())) : std::nullopt;
}

} // namespace

Staves::Staves(const Cutout& sheet, const RuleLines& drawn) {
    const std::vector<RECT> lines = longLinesOn(sheet, drawn.horizontal);
    std::vector<RECT> reaches;
    for (size_t i = 0; i + linesOfStave <= lines.size(); ++i)
        if (const auto stave = staveFrom(std::span(lines).subspan(i), sheet.dpi)) {
            places.push_back(*stave);
            reaches.push_back(grown(*stave, heightOf(*stave) / int(linesOfStave - 1)));
        }
    if (places.empty())
        return;
    const auto belongsToStave = [&](const RECT& piece) {
        return std::ranges::any_of(reaches, [&](const RECT& reach) {
            // A border around the music would otherwise be taken for a part of it.
            const bool isFrame = piece.left < reach.left && piece.right > reach.right;
            return !isFrame && areaOf(common(piece, reach)) > 0;
        });
    };
    ink = maskOf(sheet.ink, belongsToStave);
    const Pixels rest = sheet.ink.whitened(ink);
    for (RECT& place : places) {
        const int farthest = heightOf(place);
        // A blank row stops the growth just as foreign ink does.
        const auto isFree = [&](LONG y) {
            const RECT row{place.left, y, place.right, y + 1};
            return rest.countInk(row) == 0 && ink.countInk(row) > 0;
        };
        // The height is taken before growing, so a place becomes at most three times as high.
        for (int i = 0; i < farthest && isFree(place.top - 1); ++i)
            --place.top;
        for (int i = 0; i < farthest && isFree(place.bottom); ++i)
            ++place.bottom;
    }
}

} // namespace reading
