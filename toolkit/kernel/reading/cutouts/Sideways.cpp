/*
 * Finds tables and text that lie on their side, and tells which way they run. Where ink lies on
 * its side, the text is turned both ways and the surer reading decides. Tables are then looked for
 * on a turned copy of the page, and their bounds and grids are brought back to the page as it was.
 * The other functions work on what has been read already: they order elements as if the page were
 * turned, and mark blocks as vertical text.
 */
#include "toolkit/kernel/reading/cutouts/Sideways.h"

#include "toolkit/kernel/reading/ink/Orientation.h"
#include "toolkit/kernel/reading/words/ReadingOrder.h"

#include <algorithm>
#include <utility>

namespace reading {
namespace {

// To the right, until the text stands upright.
int quartersOf(int direction) { return direction == LLE_DIRECTION_UPWARDS ? 1 : 3; }

// From a page that was turned.
RECT turnedBack(const RECT& place, int quarters, const Pixels& page) {
    // `page` is the page before the turn. If it is 800 high and was turned once, {100, 50, 300,
    // 200} goes back to {50, 500, 200, 700}.
    return quarters == 1
               ? RECT{place.top, page.height() - place.right, place.bottom, page.height() - place.left}
               : RECT{page.width() - place.bottom, place.left, page.width() - place.top, place.right};
}

} // namespace

int directionOf(const Cutout& text, const Confidence& confidenceOf) {
    if (!liesOnItsSide(text.ink, text.dpi))
        return LLE_DIRECTION_HORIZONTAL;
    // Each call reads the text once more, so level text has to be ruled out first. A tie counts as
    // upwards.
    const auto readAs = [&](int direction) { return confidenceOf(text.turned(quartersOf(direction))); };
    return readAs(LLE_DIRECTION_UPWARDS) >= readAs(LLE_DIRECTION_DOWNWARDS) ? LLE_DIRECTION_UPWARDS
                                                                            : LLE_DIRECTION_DOWNWARDS;
}

std::vector<FoundTable> findSidewaysTables(const Cutout& level, const Cutout& withoutLines,
                                           const RuleLines& lines, const Confidence& confidenceOf) {
    std::vector<RECT> nets = blobsOf(lines.mask);
    std::erase_if(nets, [&](const RECT& net) {
        return std::min(widthOf(net), heightOf(net)) < level.dpi / 4 ||
               !liesOnItsSide(withoutLines.ink.part(net), level.dpi);
    });
    if (nets.empty())
        return {};
    // The largest net decides for all of them, so that directions are tried only once.
    const int direction = directionOf(withoutLines.within(std::ranges::max(nets, {}, areaOf)), confidenceOf),
              quarters = quartersOf(direction);
    const Cutout upright = level.turned(quarters);
    std::vector<FoundTable> tables =
        findRuledTables(upright, RuleLines(upright.grey, upright.ink, upright.dpi));
    for (FoundTable& table : tables) {
        table.bounds = turnedBack(table.bounds, quarters, level.ink);
        table.grid.turn(4 - quarters, false);
        table.direction = direction;
    }
    return tables;
}

RECT uprightPlace(const RECT& place, int direction) {
    // Places may become negative; they serve only for comparing. Of two texts that run upwards,
    // the one further left comes out on top.
    return direction == LLE_DIRECTION_UPWARDS     ? RECT{-place.bottom, place.left, -place.top, place.right}
           : direction == LLE_DIRECTION_DOWNWARDS ? RECT{place.top, -place.right, place.bottom, -place.left}
                                                  : place;
}

void orderSidewaysText(std::vector<Element>& elements) {
    const auto isText = [](const Element& element) { return element.kind == store::LayoutKind::TextBox; };
    const auto runsUpwards = [&](const Element& element) {
        return isText(element) && element.direction == LLE_DIRECTION_UPWARDS;
    };
    const auto upwards = std::ranges::count_if(elements, runsUpwards);
    // One text box that runs otherwise is enough to leave the order alone.
    if (upwards == 0 || upwards < std::ranges::count_if(elements, isText))
        return;
    const auto placeOf = [](const Element& element) {
        return uprightPlace(element.shape.bound, LLE_DIRECTION_UPWARDS);
    };
    for (Element& element : std::exchange(elements, {}))
        insertInOrder(elements, {std::move(element)}, placeOf);
}

bool standsOnEnd(const Line& line) {
    size_t letters = 0;
    for (const Word& word : line.words)
        letters += word.letters.size();
    return letters > 2 && heightOf(line.box) > 2 * widthOf(line.box);
}

void markSidewaysText(std::vector<OpticalReader::Block>& blocks, const Cutout& sheet) {
    using Kind = OpticalReader::Block::Kind;
    const bool hasSome = std::ranges::count(blocks, Kind::VerticalText, &OpticalReader::Block::kind) > 0,
               mayHaveMore = hasSome && liesOnItsSide(sheet.ink, sheet.dpi);
    const auto isSideways = [&](const OpticalReader::Block& block) {
        // This also holds for a block without lines, which is why the loop below asks for lines
        // first.
        return std::ranges::all_of(block.lines, standsOnEnd) ||
               (mayHaveMore && liesOnItsSide(sheet.ink.part(block.box), sheet.dpi));
    };
    for (OpticalReader::Block& block : blocks)
        if (block.kind == Kind::Text && !block.lines.empty() && isSideways(block))
            block.kind = Kind::VerticalText;
}

} // namespace reading
