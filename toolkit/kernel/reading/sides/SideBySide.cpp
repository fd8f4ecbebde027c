#include "toolkit/kernel/reading/sides/SideBySide.h"

#include "toolkit/kernel/reading/sides/SheetSides.h"

#include <optional>

namespace reading {
namespace {

class Sheet : SheetSides {
public:
    using SheetSides::SheetSides;

    void part(const RECT& region, std::vector<Part>& parts) {
        const auto [strip, relation] = partingStrip(region);
        if (relation == Relation::Unclear)
            addUnparted(region, parts);
        else if (relation == Relation::TextAndBox)
            partAround(boxBeside(strip, region, true), region, parts);
        else
            partAlong(strip, relation, region, parts);
    }

private:
    void partAround(const RECT& box, const RECT& region, std::vector<Part>& parts) {
        const auto isBoxed = [&](const Piece& piece) { return isIn(piece.box, box); };
        std::erase_if(words, isBoxed);
        if (std::erase_if(lines, isBoxed) > 0) // or it would go on for ever
            part(region, parts);
        else
            addUnparted(region, parts);
        parts.push_back({box, Part::Kind::Box});
    }

    // Only narrower parts, and lower ones as wide, are parted again, so that it comes to an end. A narrower
    // one may be higher: words reach beyond the region's top.
    static bool isSmaller(const RECT& inner, const RECT& region) {
        return std::pair(widthOf(inner), heightOf(inner)) < std::pair(widthOf(region), heightOf(region));
    }

    void partAlong(const Strip& strip, Relation relation, const RECT& region, std::vector<Part>& parts) {
        const auto partInner = [&](const RECT& inner) {
            if (ink.countInk(inner) == 0) // a single dash is enough: what lies in no part isn't read
                return;
            if (isSmaller(inner, region))
                part(inner, parts);
            else
                addUnparted(inner, parts);
        };
        const LONG middle = (strip.place.left + strip.place.right) / 2, bottom = strip.place.bottom;
        const bool isList = relation == Relation::Rows || relation == Relation::Entries;
        LONG top = relation == Relation::Texts ? topOfTexts(strip, region)
                   : isList                    ? strip.place.top
                                               : topBelowTitle(strip.place, region);
        partInner({region.left, region.top, region.right, top});
        if (isList) {
            const bool goOnBelow =
                relation == Relation::Entries || isBesideMarks(strip) || hasFullRows(strip);
            parts.push_back({{region.left, top, region.right, bottom},
                             goOnBelow ? Part::Kind::Entries : Part::Kind::List});
        } else {
            for (const LONG end :
                 relation == Relation::Texts ? endsOfItems(strip, region) : std::vector{bottom}) {
                partInner({region.left, top, middle, end});
                partInner({middle, top, region.right, end});
                top = end;
            }
        }
        partInner({region.left, bottom, region.right, region.bottom});
    }

    // With those that go on closely below them.
    RECT linesBesideTitle(const RECT& title, const RECT& region) const {
        Pieces small;
        std::ranges::copy_if(lines, std::back_inserter(small),
                             [&](const Piece& line) { return isIn(line.box, region) && !isTitle(line); });
        std::ranges::sort(small, {}, topOf);
        RECT beside{};
        for (const Piece& line : small) {
            const bool goesOn = overlapAcross(line.box, beside) && !overlapAcross(line.box, title) &&
                                line.box.top < beside.bottom + 2 * height;
            if (overlapDown(line.box, title) || goesOn)
                beside = united(beside, line.box);
        }
        return beside;
    }

    // Page analysis would make one line of a title and the small ones beside it.
    void addUnparted(const RECT& region, std::vector<Part>& parts) const {
        const RECT title = titleIn(region);
        const RECT others = linesBesideTitle(title, region);
        const LONG middle = (std::min(title.right, others.right) + std::max(title.left, others.left)) / 2,
                   bottom = freeLine(cutsIn(region), std::max(title.bottom, others.bottom), region.bottom);
        const auto isCut = [&](const Piece& word) {
            return isIn(word.box, {region.left, region.top, region.right, bottom}) &&
                   word.box.left < middle && word.box.right > middle;
        };
        const auto goesOnBelow = [&](const Piece& line) {
            return isIn(line.box, region) && line.box.top >= bottom && line.box.top < bottom + 3 * height;
        };
        if (IsRectEmpty(&others) || overlapAcross(title, others) || bottom < 0 ||
            std::ranges::any_of(words, isCut) || std::ranges::any_of(lines, goesOnBelow)) {
            parts.push_back({region});
            return;
        }
        parts.push_back({{region.left, region.top, middle, bottom}});
        parts.push_back({{middle, region.top, region.right, bottom}});
        if (const RECT below{region.left, bottom, region.right, region.bottom}; ink.countInk(below) > 0)
            parts.push_back({below});
    }

    // The tallest one that tells how the texts beside it belong together. What a tall one leaves unclear is
    // not judged again by its parts.
    std::pair<Strip, Relation> partingStrip(const RECT& region) const {
        std::vector<RECT> judged, texts; // the latter beside running text, which no list may take in
        std::vector<Strip> unclear;
        std::optional<Strip> list;
        for (Strip& strip : stripsIn(region)) {
            if (list && 2 * heightOf(strip.place) < heightOf(list->place))
                break;
            const auto isBetweenSameTexts = [gap = gapAround(strip)](const RECT& other) {
                return areaOf(common(other, gap)) > 0;
            };
            if (std::ranges::any_of(judged, isBetweenSameTexts))
                continue;
            Relation relation = relationOf(strip, region);
            if (relation == Relation::Texts && topOfTexts(strip, region) < 0)
                relation = Relation::Unclear;
            if (relation != Relation::Unclear && relation != Relation::Rows)
                return {std::move(strip), relation};
            judged.push_back(strip.place);
            if (relation == Relation::Rows) {
                const auto isBesideText = [&](const RECT& text) { return overlapDown(text, strip.place); };
                const bool isBetter = !list || (isBesideMarks(*list) && !isBesideMarks(strip));
                if (isBetter && std::ranges::none_of(texts, isBesideText))
                    list = std::move(strip);
            } else if (runsOn(strip.left) || runsOn(strip.right)) {
                texts.push_back(strip.place);
            } else {
                unclear.push_back(std::move(strip));
            }
        }
        if (!list)
            return {{}, Relation::Unclear};
        const auto besideList = std::ranges::find_if(
            unclear, [&](const Strip& other) { return standsBesideOther(*list, other, region); });
        if (besideList == unclear.end())
            return {std::move(*list), Relation::Rows};
        extendAlong(list->place, besideList->place);
        return {std::move(*besideList), Relation::TextAndList};
    }

    // A list that is longer than the text beside it is not to be cut where that ends.
    void extendAlong(const RECT& list, RECT& strip) const {
        const LONG top = std::min(list.top, strip.top), bottom = std::max(list.bottom, strip.bottom),
                   middle = (strip.left + strip.right) / 2;
        const auto isCut = [&](const Piece& word) {
            return areaOf(common(word.box, {middle, top, middle + 1, bottom})) > 0;
        };
        if (std::ranges::none_of(words, isCut))
            strip = {strip.left, top, strip.right, bottom};
    }

    // A title that stands alone above texts belongs to none of them, though it may be as short as one of them
    // is wide.
    LONG topBelowTitle(const RECT& strip, const RECT& region) const {
        const RECT title = titleIn({region.left, strip.top, region.right, strip.bottom});
        const auto isOther = [&](const Piece& line) {
            return isIn(line.box, region) && line.box.bottom > strip.top && line.box.top < title.bottom &&
                   areaOf(common(line.box, title)) == 0;
        };
        if (IsRectEmpty(&title) || std::ranges::any_of(lines, isOther))
            return strip.top;
        const int below = freeLine(cutsIn(region), title.bottom, strip.bottom);
        const bool isAboveTexts = below >= 0 && below < strip.bottom;
        return isAboveTexts ? below : strip.top;
    }

    // The sheet is cut there from side to side: not through a third column, if it ends beside the texts; else
    // they can't be parted (-1).
    LONG topOfTexts(const Strip& strip, const RECT& region) const {
        const LONG top = topBelowTitle(strip.place, region), end = endOfColumnsAt(top, strip, region);
        if (end < strip.place.bottom)
            return end == top ? top : freeLine(cutsIn(region), end, strip.place.bottom);
        return -1;
    }

    // Of other running text than that beside the strip; `y` without any.
    LONG endOfColumnsAt(LONG y, const Strip& strip, const RECT& region) const {
        const auto isOther = [&](const Piece& line) {
            const auto holdsIt = [&](const Piece& own) { return isIn(line.box, own.box); };
            return isIn(line.box, region) && std::ranges::none_of(strip.left, holdsIt) &&
                   std::ranges::none_of(strip.right, holdsIt);
        };
        Pieces others;
        std::ranges::copy_if(lines, std::back_inserter(others), isOther);
        std::ranges::sort(others, {}, topOf);
        LONG end = y;
        for (const Piece& line : others) {
            if (std::abs(line.box.top - y) > 2 * height)
                continue;
            const Pieces column = columnOf(line.box, others);
            const auto below = std::ranges::lower_bound(column, y, {}, topOf);
            if (below != column.begin() && below != column.end() && !standApart(*std::prev(below), *below) &&
                runsOn(column))
                end = std::max(end, column.back().box.bottom);
        }
        return end;
    }

    Pieces columnOf(const RECT& widest, const Pieces& from) const {
        Pieces column;
        for (const auto& [box, base, depths] : from) {
            if (box.left < widest.left - height || box.right > widest.right + height)
                continue;
            if (!column.empty() && areLevel(column.back().box, box))
                column.back().box = united(column.back().box, box);
            else
                column.push_back({box, base, depths});
        }
        return column;
    }

    // From the texts at its left to those at its right, between which a short one may be narrower.
    static RECT gapAround(const Strip& strip) {
        RECT gap = strip.place;
        if (!strip.left.empty())
            gap.left = boundsOf(strip.left).right;
        if (!strip.right.empty())
            gap.right = boundsOf(strip.right).left;
        return gap;
    }

    // Notes at the side of a text follow the paragraph beside which they begin. No other column may be cut
    // there.
    std::vector<LONG> endsOfItems(const Strip& strip, const RECT& region) const {
        const std::vector<bool> cuts = cutsIn(region);
        const bool leftIsFewer = strip.left.size() < strip.right.size();
        const Pieces &notes = leftIsFewer ? strip.left : strip.right,
                     &text = leftIsFewer ? strip.right : strip.left;
        const bool areSingle = areNumbers(notes) && standAtBeginnings(notes, text); // others may go on below
        const bool areNotes = 5 * notes.size() < 4 * text.size() && !runsOn(notes);
        std::vector<LONG> ends;
        for (size_t i = 1; areNotes && i < notes.size(); ++i) {
            const LONG top = notes[i].box.top, above = notes[i - 1].box.bottom;
            const auto first = std::ranges::lower_bound(text, top - height, {}, topOf);
            if ((!areSingle && top - above < 3 * height) || first == text.begin() || first == text.end())
                continue;
            const LONG textAbove = std::prev(first)->box.bottom, textTop = first->box.top,
                       end = (std::min(top, textTop) + std::max(above, textAbove)) / 2;
            if (std::abs(textTop - top) < height && !cuts[size_t(end)] &&
                (areSingle || standApart(*std::prev(first), *first)))
                ends.push_back(end);
        }
        ends.push_back(strip.place.bottom);
        return ends;
    }
};

} // namespace

std::vector<Part> partsOf(const Pixels& ink, int dpi) {
    std::vector<Part> parts;
    Sheet(ink, dpi).part(ink.bounds(), parts);
    return parts;
}

bool areInOnePart(const std::vector<Part>& parts, const RECT& place, LONG text) {
    const RECT beside{text, place.top, text + 1, place.bottom};
    return std::ranges::all_of(
        parts, [&](const Part& part) { return isIn(place, part.place) == isIn(beside, part.place); });
}

} // namespace reading
