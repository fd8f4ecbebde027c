/*
 * Gathers from a whole page where its text blocks, pictures and tables stand and how densely its
 * wrapped text is set, and uses that to tell how much room a short text had. The constructor goes
 * over the page once and fills all the shared state; settingOf then only reads it, and roomBehind
 * searches the blocks for neighbours that show or limit the width.
 */
#include "toolkit/kernel/reading/text/Surroundings.h"

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/ink/Median.h"

namespace reading {
namespace {

RECT placeOf(const Element& element) {
    RECT place{};
    for (const Line& line : element.lines)
        place = united(place, line.place());
    // An element without lines, such as a picture, falls back to its shape.
    return IsRectEmpty(&place) ? element.shape.bound : place;
}

} // namespace

Surroundings::Surroundings(const std::vector<Element>& page, int paperWidth) {
    std::vector<double> pitches;
    RECT printed{};
    for (const Element& element : page) {
        printed = united(printed, element.shape.bound);
        if (element.kind == store::LayoutKind::Table)
            tables.push_back(element.shape.bound);
        if (element.kind == store::LayoutKind::RuleLine || element.direction != LLE_DIRECTION_HORIZONTAL)
            continue;
        const bool runsOn = isWrapped(element.lines);
        // Only wrapped text votes on the pitch, as a share of its size: 240 at size 200 counts as
        // 1.2.
        for (size_t i = 1; runsOn && i < element.lines.size(); ++i)
            pitches.push_back(double(element.lines[i].baseline - element.lines[i - 1].baseline) /
                              std::max(1, element.lines[i].size));
        blocks.push_back({placeOf(element), runsOn, hasLongLine(element.lines),
                          element.kind == store::LayoutKind::Picture});
    }
    usualPitch = median(std::move(pitches));
    // Mirrors the left margin: print that begins at 1000 on paper 12000 wide puts the right margin
    // at 11000, or farther out if something is printed there.
    rightMargin = std::max(printed.right, paperWidth - printed.left);
}

Setting Surroundings::settingOf(const Element& text, bool isCentred) const {
    const RECT place = placeOf(text);
    if (text.lines.size() < 2 || text.direction != LLE_DIRECTION_HORIZONTAL || isWrapped(text.lines) ||
        std::ranges::any_of(tables, [&](const RECT& table) { return areaOf(common(table, place)) > 0; }))
        return {};
    const int size = sizeOf(text.lines);
    const int room = isCentred ? 2 * roomBehind(place, size, false) // it grows to both sides
                               : roomBehind(place, size, hasLongLine(text.lines));
    // A usual pitch of 1.2 gives 240 at size 200.
    return {room, int(usualPitch * size)};
}

// Up to where the nearest running text of the same column ends, or the page's margin begins where none shows
// it, or something stands in the way. A caption is as wide as its picture, but a signature, which is low, has
// none. A quotation that begins farther to the right ends farther to the left.
int Surroundings::roomBehind(const RECT& text, int size, bool mayBeQuotation) const {
    const auto distance = [&](const Block& block) {
        // Negative where the two overlap in height, so a block beside the text is nearer than one
        // above or below.
        return std::max(block.place.top - text.bottom, text.top - block.place.bottom);
    };
    const Block* nearest = nullptr;
    LONG limit = INT32_MAX, nextColumn = rightMargin;
    for (const Block& block : blocks) {
        const RECT& place = block.place;
        // The text is itself among the blocks, and is known by its equal rectangle.
        if (EqualRect(&place, &text))
            continue;
        if (block.isPicture && heightOf(place) > 5 * size && distance(block) < 2 * size &&
            place.left < text.right && place.right > text.left)
            return 0;
        // Whatever stands at the right on the same height limits the room, whether or not it is
        // running text.
        if (overlapDown(place, text) && place.left >= text.right)
            limit = std::min(limit, place.left - size);
        if (block.runsOn && place.left >= text.right)
            nextColumn = std::min(nextColumn, place.left - size);
        if ((block.runsOn || block.hasLongLine) && place.left < text.left + 3 * size &&
            place.right > text.left && (!nearest || distance(block) < distance(*nearest)))
            nearest = &block;
    }
    if (nearest && mayBeQuotation && text.left > nearest->place.left + size &&
        text.left < centreOf(nearest->place).x)
        return 0;
    // A nearest block that doesn't run on can show a quotation, but not the width of the column.
    // The limit holds in both cases, and a text that already reaches past it gets 0.
    const LONG right = nearest && nearest->runsOn ? nearest->place.right : nextColumn;
    return std::max<LONG>(0, std::min(right, limit) - text.right);
}

} // namespace reading
