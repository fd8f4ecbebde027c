/*
 * Decides how the lines at the left and right of a white strip belong together, from how many
 * share a base, which side is running text and what runs across the strip. The tests go from the
 * surest shape to the weakest: a box with text around it, running text, entries with something
 * behind them, separate texts, and rows last. Whatever fits none stays unclear. The limits are
 * multiples of the letter height, and the lines come from the base classes, so a region is
 * searched anew among all lines of the sheet.
 */
#include "toolkit/kernel/reading/sides/SheetSides.h"

namespace reading {
namespace {

Pieces linesFacing(const Pieces& other, const Pieces& side) {
    Pieces facing;
    std::ranges::copy_if(side, std::back_inserter(facing), [&](const Piece& line) {
        // Only the height counts, so lines above or below all of the other side drop out.
        return std::ranges::any_of(other,
                                   [&](const Piece& partner) { return overlapDown(line.box, partner.box); });
    });
    return facing;
}

} // namespace

// The rows of a list share their base lines. Texts that are set apart do so by chance only.
SheetSides::Relation SheetSides::relationOf(const Strip& strip, const RECT& region) const {
    const auto& [place, left, right] = strip;
    const Pieces leftFacing = linesFacing(right, left), rightFacing = linesFacing(left, right);
    const bool leftIsFewer = leftFacing.size() < rightFacing.size();
    // The smaller facing side is compared with the whole other side, not only with its facing
    // lines. Chance partners weigh least this way.
    const Pieces &fewer = leftIsFewer ? leftFacing : rightFacing, &more = leftIsFewer ? right : left;
    if (fewer.size() < 2 || more.size() < 3)
        return Relation::Unclear;
    const size_t level = countLevel(fewer, more);
    // Of 10 lines, 8 level ones are most and 5 are too few. With 6 or 7 neither holds, and the
    // side is taken neither for rows nor for separate texts on this ground.
    const bool mostAreLevel = 5 * level >= 4 * fewer.size();
    const bool manyAreNot = 5 * level < 3 * fewer.size();
    const bool areApart =
        leftFacing.size() + rightFacing.size() > 4 && manyAreNot && isStacked(left) && isStacked(right);
    // Comes before the test of running text, which would give up where both the box and the text
    // around it run on.
    if (const RECT box = boxBeside(strip, region, areApart); !IsRectEmpty(&box))
        return Relation::TextAndBox;
    const bool leftRuns = runsOn(left), rightRuns = runsOn(right);
    // Two running sides stay unclear, even when few lines are level. So does a strip hardly wider
    // than the blanks of the running text beside it, as it may be blanks that happen to stand
    // below each other.
    if ((leftRuns && (rightRuns || isBlankIn(left, place))) || (rightRuns && isBlankIn(right, place)))
        return Relation::Unclear;
    if (mostAreLevel && ((leftRuns && areAmounts(strip, region)) || standAtEnds(right, left)))
        return Relation::Entries;
    // With 10 lines at the left, up to 8 at the right count as having gaps.
    const bool rightHasGaps = 5 * right.size() <= 4 * left.size(); // as notes beside a text
    if (areApart || (leftRuns && rightHasGaps))
        return Relation::Texts;
    // A running right side is allowed, as the texts of a list may be long, but not when labels at
    // the left stand within its paragraphs.
    const bool mayBeRows = mostAreLevel && fewer.size() > 3 && !leftRuns && !runsOnBeside(right, left) &&
                           !isCutByEntry(strip, region) && !hasTitleBesideLines(place, region);
    // Figures at either side are enough. Without them it takes a fifth line and a clear difference
    // in width.
    return mayBeRows && (areFigures(leftFacing) || areFigures(rightFacing) ||
                         (fewer.size() > 4 && areWordsAndTexts(strip)))
               ? Relation::Rows
               : Relation::Unclear;
}

bool SheetSides::standsBesideOther(const Strip& list, const Strip& other, const RECT& region) const {
    Pieces rows = list.left;
    rows.insert(rows.end(), list.right.begin(), list.right.end());
    const RECT own = boundsOf(rows), place = other.place;
    const bool isAtLeft = place.right <= own.left + height;
    // The strip must lie outside the list, give or take one height, and not run through it.
    if (!isAtLeft && place.left < own.right - height)
        return false;
    const RECT side = isAtLeft ? RECT{region.left, own.top, place.left, own.bottom}
                               : RECT{place.right, own.top, region.right, own.bottom};
    Pieces text;
    std::ranges::copy_if(lines, std::back_inserter(text),
                         [&](const Piece& line) { return isIn(line.box, side); });
    const RECT both = boundsOf(text); // beside the list
    // The strip must reach along all of the text, or it parts only some of its lines from the
    // list.
    if (place.top > both.top + height || place.bottom < both.bottom - height)
        return false;
    // Without any text beside the list this is false, as 0 < 0 fails.
    return 5 * countLevel(text, rows) < 3 * text.size();
}

RECT SheetSides::boxBeside(const Strip& strip, const RECT& region, bool areApart) const {
    if (!isStacked(strip.left) || !isStacked(strip.right))
        return {};
    const Flow flow = flowAcross(strip.place, region);
    const bool goesOnAbove = !IsRectEmpty(&flow.above), goesOnBelow = !IsRectEmpty(&flow.below);
    // Sides that are surely apart need lines across the strip at one end, others at both. So
    // flow.all is never empty in boxAmong.
    if (areApart ? !goesOnAbove && !goesOnBelow : !goesOnAbove || !goesOnBelow)
        return {};
    const RECT box = boxAmong(strip.left, strip.right, flow, true, region);
    return IsRectEmpty(&box) ? boxAmong(strip.right, strip.left, flow, false, region) : box;
}

SheetSides::Flow SheetSides::flowAcross(const RECT& strip, const RECT& region) const {
    Flow flow;
    for (const auto& [line, base, depths] : lines) {
        // Lines must reach more than three heights past both edges of the strip, so an entry that
        // is only a little too long doesn't count.
        if (!isIn(line, region) || line.left >= strip.left - 3 * height ||
            line.right <= strip.right + 3 * height)
            continue;
        // Takes lines anywhere in the region, also those far from the strip, as their outer edges
        // show how wide the text is.
        flow.all = united(flow.all, line);
        // At a height of 20, a line may end up to 20 below the top of the strip or less than 80
        // above it.
        if (line.bottom <= strip.top + height && line.bottom > strip.top - 4 * height)
            flow.above = united(flow.above, line);
        else if (line.top >= strip.bottom - height && line.top < strip.bottom + 4 * height)
            flow.below = united(flow.below, line);
    }
    return flow;
}

RECT SheetSides::boxAmong(const Pieces& side, const Pieces& text, const Flow& flow, bool isAtLeft,
                          const RECT& region) const {
    const auto isInner = [&](const Piece& line) {
        // The box is set in from both outer edges of the text by more than half a height.
        return 2 * (line.box.left - flow.all.left) > height && 2 * (flow.all.right - line.box.right) > height;
    };
    const auto begin = std::ranges::find_if(side, isInner), // a line of the text may end above
        end = std::find_if_not(begin, side.end(), isInner); // or below
    // One line at each end may belong to the text, but at least three between them must be set in
    // without a break.
    if (begin - side.begin() > 1 || end - begin < 3 || side.end() - end > 1 || !runsOn(text))
        return {};
    const RECT box = boundsOf({begin, end}), around = boundsOf(text);
    const auto isBeyond = [&](const Piece& line) {
        return isIn(line.box, region) && overlapDown(line.box, box) &&
               (isAtLeft ? line.box.right <= box.left : line.box.left >= box.right);
    };
    // Where lines run across above, the text beside must begin higher than the box, and where they
    // do below, end lower. Otherwise the text doesn't flow around it.
    const bool isSurrounded = (IsRectEmpty(&flow.above) || box.top > around.top + height / 2) &&
                              (IsRectEmpty(&flow.below) || box.bottom < around.bottom - height / 2);
    // Further out than the box nothing may stand at its height, or it would be a column between
    // others.
    return isSurrounded && std::ranges::none_of(lines, isBeyond) ? grown(box, height) : RECT{};
}

bool SheetSides::hasFullRows(const Strip& strip) const {
    size_t full = 0;
    for (size_t i = 0; i < strip.right.size(); ++i)
        full += goesOn(strip.right, i);
    // Compared with the number of labels at the left: for 8 of them, 2 lines that go on are
    // enough.
    return 4 * full >= strip.left.size();
}

bool SheetSides::isBlankIn(const Pieces& text, const RECT& strip) const {
    // With a usual blank of 10, a strip of 15 is one of them and a strip of 16 isn't.
    return 5 * widthOf(strip) < 8 * usualBlank(text);
}

bool SheetSides::areAmounts(const Strip& strip, const RECT& region) const {
    const RECT side{strip.place.right - 1, strip.place.top, region.right, strip.place.bottom};
    Pieces all, last;
    std::ranges::copy_if(lines, std::back_inserter(all),
                         [&](const Piece& line) { return isIn(line.box, side); });
    // Keeps the outermost line of each row, which makes up the last column.
    std::ranges::copy_if(all, std::back_inserter(last), [&](const Piece& line) {
        return std::ranges::none_of(all, [&](const Piece& other) {
            return other.box.left > line.box.right && areLevel(line.box, other.box);
        });
    });
    // Besides being flush at the right, the last column needs one more sign. For 10 lines in it,
    // that is 15 in all columns, or at most 12 lines at the left, or uneven beginnings with a
    // width of more than three heights.
    return last.size() > 3 && areFlush(last, &RECT::right) &&
           (2 * all.size() >= 3 * last.size() || 5 * last.size() >= 4 * strip.left.size() ||
            (!areFlush(last, &RECT::left) && widthOfMost(last) > 3 * height)) &&
           areNumbers(all);
}

bool SheetSides::areWordsAndTexts(const Strip& strip) const {
    const auto [narrow, wide] = std::minmax({widthOfMost(strip.left), widthOfMost(strip.right)});
    // At a height of 20, words less than 500 wide and texts more than twice as wide.
    return narrow < 25 * height && 2 * narrow < wide;
}

bool SheetSides::isCutByEntry(const Strip& strip, const RECT& region) const {
    const RECT& place = strip.place;
    return std::ranges::any_of(lines, [&](const Piece& line) {
        // The larger difference is the distance to the nearer end of the strip, negative where the
        // line reaches into its height.
        const int gap = std::max(place.top - line.box.bottom, line.box.top - place.bottom);
        return isIn(line.box, region) && gap > -height && gap < 2 * height &&
               (line.box.top >= place.bottom - height || line.box.bottom <= place.top + height) &&
               line.box.left < place.left && line.box.right > place.left && line.box.right <= place.right;
    });
}

bool SheetSides::hasTitleBesideLines(const RECT& strip, const RECT& region) const {
    // Searched over the whole width of the region, as the title may stand at either side.
    const RECT title = titleIn({region.left, strip.top, region.right, strip.bottom});
    return std::ranges::count_if(lines, [&](const Piece& line) {
               return isIn(line.box, region) && overlapDown(line.box, title) && !isTitle(line);
           }) > 1;
}

} // namespace reading
