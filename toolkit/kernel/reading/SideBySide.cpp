#include "toolkit/kernel/reading/SideBySide.h"

#include "toolkit/kernel/reading/Measure.h"
#include "toolkit/kernel/reading/SheetLines.h"

namespace reading {
namespace {

// A white strip is an empty rectangle between words that cannot grow any further, as far down as text stands
// beside it.
struct Strip {
    RECT place;
    Pieces left, right; // the lines that end and begin there
};

class Sheet : SheetLines {
public:
    using SheetLines::SheetLines;

    void part(const RECT& region, std::vector<Part>& parts) {
        const auto [strip, relation] = partingStrip(region);
        if (relation == Relation::Unclear) {
            addUnparted(region, parts);
            return;
        }
        if (relation == Relation::TextAndBox) {
            const RECT box = boxBeside(strip, region, true);
            const auto isBoxed = [&](const Piece& piece) { return isIn(piece.box, box); };
            std::erase_if(words, isBoxed);
            std::erase_if(lines, isBoxed);
            part(region, parts);
            parts.push_back({box, Part::Kind::Box});
            return;
        }
        const auto partInner = [&](const RECT& inner) {
            if (ink.countInk(inner) > 0) // be it a single dash: what lies in no part isn't read
                part(inner, parts);
        };
        const auto& [left, stripTop, right, bottom] = strip.place;
        const bool areTexts = relation == Relation::Texts || relation == Relation::TextAndList;
        const LONG top = areTexts ? topBelowTitle(strip.place, region) : stripTop;
        partInner({region.left, region.top, region.right, top});
        if (relation == Relation::Rows || relation == Relation::Entries) {
            parts.push_back({{region.left, top, region.right, bottom},
                             relation == Relation::Entries || isBesideMarks(strip) || hasFullRows(strip)
                                 ? Part::Kind::Entries
                                 : Part::Kind::List});
        } else {
            LONG from = top;
            for (const LONG to :
                 relation == Relation::Texts ? endsOfItems(strip, region) : std::vector{bottom}) {
                partInner({region.left, from, (left + right) / 2, to});
                partInner({(left + right) / 2, from, region.right, to});
                from = to;
            }
        }
        partInner({region.left, bottom, region.right, region.bottom});
    }

private:
    enum class Relation { Unclear, Texts, TextAndBox, TextAndList, Rows, Entries };

    int leaning() const { return height / 8; } // of a strip, as on a page that slants a little

    // The first line in the region that is much larger than others; empty without any.
    RECT titleIn(const RECT& region) const {
        Pieces tall;
        std::ranges::copy_if(words, std::back_inserter(tall),
                             [&](const Piece& word) { return isIn(word.box, region) && isTitle(word); });
        const auto first = std::ranges::min_element(tall, {}, topOf);
        RECT title{};
        for (const Piece& word : tall)
            if (areLevel(word.box, first->box))
                title = united(title, word.box);
        return title;
    }

    // Unlike the heading of a list it shares its height with several lines.
    bool standsBesideLines(const RECT& title, const RECT& region) const {
        return std::ranges::count_if(lines, [&](const Piece& line) {
                   return isIn(line.box, region) && overlapDown(line.box, title) && !isTitle(line);
               }) > 1;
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
        std::vector<Strip> strips;
        const std::vector<bool> cuts = cutsIn(region);
        for (const RECT& place : emptyPlaces(region))
            addUsedParts(strips, place, region, cuts);
        std::ranges::sort(strips, std::greater(), [](const Strip& strip) { return heightOf(strip.place); });
        std::vector<RECT> unclear, texts; // the latter beside running text, which no list may take in
        std::vector<Strip> others;
        std::pair<Strip, Relation> list{{}, Relation::Unclear};
        for (Strip& strip : strips) {
            if (2 * heightOf(strip.place) < heightOf(list.first.place))
                break;
            const auto isBetweenSameTexts = [gap = gapAround(strip)](const RECT& other) {
                return areaOf(common(other, gap)) > 0;
            };
            if (std::ranges::any_of(unclear, isBetweenSameTexts))
                continue;
            const Relation relation = relationOf(strip, region);
            if (relation != Relation::Unclear && relation != Relation::Rows)
                return {std::move(strip), relation};
            unclear.push_back(strip.place);
            if (relation == Relation::Unclear && (runsOn(strip.left) || runsOn(strip.right)))
                texts.push_back(strip.place);
            else if (relation == Relation::Unclear)
                others.push_back(strip);
            const auto isBesideText = [&](const RECT& text) { return overlapDown(text, strip.place); };
            const bool isBetter =
                list.second == Relation::Unclear || (isBesideMarks(list.first) && !isBesideMarks(strip));
            if (relation == Relation::Rows && isBetter && std::ranges::none_of(texts, isBesideText))
                list = {std::move(strip), relation};
        }
        const auto between = std::ranges::find_if(others, [&](const Strip& other) {
            return list.second == Relation::Rows && standsBesideOther(list.first, other, region);
        });
        if (between != others.end()) {
            extendAlong(list.first.place, between->place);
            return {std::move(*between), Relation::TextAndList};
        }
        return list;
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
        return below < 0 ? strip.top : below;
    }

    // Such as the numbers of a list, or of the rows of a table: its other columns show better where it
    // begins.
    bool isBesideMarks(const Strip& strip) const { return widthOfMost(strip.left) < 3 * height; }

    // From the texts at its left to those at its right, between which a short one may be narrower.
    static RECT gapAround(const Strip& strip) {
        RECT gap = strip.place;
        if (!strip.left.empty())
            gap.left = boundsOf(strip.left).right;
        if (!strip.right.empty())
            gap.right = boundsOf(strip.right).left;
        return gap;
    }

    std::vector<RECT> emptyPlaces(const RECT& region) const {
        std::vector<RECT> own, found;
        for (const Piece& word : words)
            if (isIn(word.box, region))
                own.push_back(word.box);
        std::ranges::sort(own, {}, &RECT::left);
        for (const RECT& word : own) {
            RECT place{word.right, region.top, 0, region.bottom};
            const int middle = centreOf(word).y;
            for (const RECT& other : own) {
                if (&other == &word || other.right <= place.left + leaning() ||
                    !(other.top < place.bottom && place.top < other.bottom))
                    continue;
                place.right = other.left;
                if (widthOf(place) >= narrowest() && heightOf(place) > 3 * height)
                    found.push_back(place);
                if (other.top <= middle && other.bottom > middle)
                    break;
                (other.bottom <= middle ? place.top : place.bottom) =
                    other.bottom <= middle ? other.bottom : other.top;
                if (heightOf(place) <= 3 * height)
                    break;
            }
        }
        // Words below each other find the same.
        std::ranges::sort(found, {}, [](const RECT& place) {
            return std::tuple(place.left, place.top, place.right, place.bottom);
        });
        const auto areSame = [](const RECT& one, const RECT& other) { return EqualRect(&one, &other) != 0; };
        found.erase(std::unique(found.begin(), found.end(), areSame), found.end());
        return found;
    }

    // A wide gap on both sides ends them. Fewer than two lines beside three tell nothing.
    void addUsedParts(std::vector<Strip>& strips, const RECT& place, const RECT& region,
                      const std::vector<bool>& cuts) const {
        const Pieces left = linesBeside(place, region, true), right = linesBeside(place, region, false);
        Pieces all = left;
        all.insert(all.end(), right.begin(), right.end());
        std::ranges::sort(all, {}, topOf);
        constexpr size_t fewestLines = 5;
        for (size_t i = 0; i < all.size();) {
            RECT group = all[i].box;
            const size_t first = i;
            while (++i < all.size() && all[i].box.top - group.bottom <= 5 * height)
                group = united(group, all[i].box);
            if (i - first < fewestLines)
                continue;
            const auto partOf = [&](const Pieces& side) {
                Pieces part;
                std::ranges::copy_if(side, std::back_inserter(part),
                                     [&](const Piece& line) { return overlapDown(line.box, group); });
                return part;
            };
            const int top = freeLine(cuts, group.top, std::max(place.top - height / 2, region.top)),
                      bottom =
                          freeLine(cuts, group.bottom, std::min(place.bottom + height / 2, region.bottom));
            if (top >= 0 && bottom >= 0)
                strips.push_back({{place.left, top, place.right, bottom}, partOf(left), partOf(right)});
        }
    }

    // For each height of the sheet, whether a line across the region would cut a word there.
    std::vector<bool> cutsIn(const RECT& region) const {
        std::vector<bool> cuts(size_t(ink.height()) + 1);
        for (const Piece& word : words)
            if (isIn(word.box, region)) {
                const int belowAccent = 2 * heightOf(word.box) < height ? height / 4 : 0;
                std::fill(cuts.begin() + word.box.top + 1,
                          cuts.begin() + std::min<LONG>(word.box.bottom + belowAccent, ink.height()), true);
            }
        return cuts;
    }

    // From there, upwards or downwards, the middle of the first heights at which no word would be cut; or -1.
    int freeLine(const std::vector<bool>& cuts, int from, int to) const {
        const int step = to < from ? -1 : 1;
        const auto isFree = [&](int y) { return !cuts[size_t(y)]; };
        for (int y = from;; y += step) {
            if (isFree(y)) {
                int end = y;
                while (end != to && std::abs(end - y) < height && isFree(end + step))
                    end += step;
                return (y + end) / 2;
            }
            if (y == to)
                return -1;
        }
    }

    // Those of the next column. What stands apart from a line by no more than a wide blank is part of it.
    Pieces linesBeside(const RECT& strip, const RECT& region, bool atLeft) const {
        const RECT side = atLeft ? RECT{region.left, strip.top, strip.left + 1, strip.bottom}
                                 : RECT{strip.right - 1, strip.top, region.right, strip.bottom};
        Pieces found, nearest;
        std::ranges::copy_if(lines, std::back_inserter(found), [&](const Piece& line) {
            return isIn(line.box, side) &&
                   (atLeft ? line.box.right <= side.right + leaning() : line.box.left >= side.left);
        });
        std::ranges::sort(found, {},
                          [&](const Piece& line) { return atLeft ? -line.box.right : line.box.left; });
        RECT column = found.empty() ? RECT{} : found[0].box;
        for (const Piece& line : found) {
            const auto near = std::ranges::find_if(
                nearest, [&](const Piece& other) { return areLevel(line.box, other.box); });
            if (near == nearest.end()) {
                if (!overlapAcross(line.box, column))
                    continue;
                column = united(column, line.box);
                nearest.push_back(line);
            } else if (std::max(line.box.left - near->box.right, near->box.left - line.box.right) <
                       std::min(widthOf(strip), 3 * height)) {
                near->box = united(near->box, line.box);
            }
        }
        std::ranges::sort(nearest, {}, topOf);
        return nearest;
    }

    // Page analysis takes such rows for paragraphs.
    bool hasFullRows(const Strip& strip) const {
        size_t full = 0;
        for (size_t i = 0; i < strip.right.size(); ++i)
            full += goesOn(strip.right, i);
        return 4 * full >= strip.left.size();
    }

    // Behind the entries of a list stand several numbers, or one in nearly each line, or such as end below
    // each other without beginning so. Others may be dates, or count lines and paragraphs.
    bool areAmounts(const Strip& strip, const RECT& region) const {
        const RECT side{strip.place.right - 1, strip.place.top, region.right, strip.place.bottom};
        Pieces all, last;
        std::ranges::copy_if(lines, std::back_inserter(all),
                             [&](const Piece& line) { return isIn(line.box, side); });
        std::ranges::copy_if(all, std::back_inserter(last), [&](const Piece& line) {
            return std::ranges::none_of(all, [&](const Piece& other) {
                return other.box.left > line.box.right && areLevel(line.box, other.box);
            });
        });
        return last.size() > 3 && areFlush(last, &RECT::right) &&
               (2 * all.size() >= 3 * last.size() || 5 * last.size() >= 4 * strip.left.size() ||
                (!areFlush(last, &RECT::left) && widthOfMost(last) > 3 * height)) &&
               areNumbers(all);
    }

    // Whether the other strip parts a list from a text, of which some lines may be level with rows by chance.
    bool standsBesideOther(const Strip& list, const Strip& other, const RECT& region) const {
        Pieces rows = list.left;
        rows.insert(rows.end(), list.right.begin(), list.right.end());
        const RECT own = boundsOf(rows), place = other.place;
        const bool isAtLeft = place.right <= own.left + height;
        if (!isAtLeft && place.left < own.right - height)
            return false;
        const RECT side = isAtLeft ? RECT{region.left, own.top, place.left, own.bottom}
                                   : RECT{place.right, own.top, region.right, own.bottom};
        Pieces text;
        std::ranges::copy_if(lines, std::back_inserter(text),
                             [&](const Piece& line) { return isIn(line.box, side); });
        const RECT both = boundsOf(text); // beside the list
        if (place.top > both.top + height || place.bottom < both.bottom - height)
            return false;
        return 5 * countLevel(text, rows) < 3 * text.size();
    }

    // The rows of a list share their base lines. Texts that are set apart do so by chance only.
    Relation relationOf(const Strip& strip, const RECT& region) const {
        const auto& [place, left, right] = strip;
        const auto besideOther = [](const Pieces& side, const Pieces& other) {
            Pieces beside;
            std::ranges::copy_if(side, std::back_inserter(beside), [&](const Piece& line) {
                return std::ranges::any_of(
                    other, [&](const Piece& partner) { return overlapDown(line.box, partner.box); });
            });
            return beside;
        };
        const Pieces leftBeside = besideOther(left, right), rightBeside = besideOther(right, left);
        const bool leftIsFewer = leftBeside.size() < rightBeside.size();
        const Pieces &fewer = leftIsFewer ? leftBeside : rightBeside, &more = leftIsFewer ? right : left;
        if (fewer.size() < 2 || more.size() < 3)
            return Relation::Unclear;
        const size_t level = countLevel(fewer, more);
        const bool mostAreLevel = 5 * level >= 4 * fewer.size();
        const bool manyAreNot = 5 * level < 3 * fewer.size();
        const bool areApart =
            leftBeside.size() + rightBeside.size() > 4 && manyAreNot && isStacked(left) && isStacked(right);
        const bool rightHasGaps = 5 * right.size() <= 4 * left.size(); // as notes beside a text
        const bool leftRuns = runsOn(left), rightRuns = runsOn(right);
        if (const RECT box = boxBeside(strip, region, areApart); !IsRectEmpty(&box))
            return Relation::TextAndBox;
        // Blanks of a text that stand below each other.
        const auto isBlankIn = [&](const Pieces& text) {
            return 5 * widthOf(strip.place) < 8 * usualBlank(text);
        };
        if ((leftRuns && (rightRuns || isBlankIn(left))) || (rightRuns && isBlankIn(right)))
            return Relation::Unclear;
        if (mostAreLevel && ((leftRuns && areAmounts(strip, region)) || standAtEnds(right, left)))
            return Relation::Entries;
        if (areApart || (leftRuns && rightHasGaps))
            return Relation::Texts;
        if (!mostAreLevel || fewer.size() < 4 || leftRuns || runsOnBeside(right, left) ||
            isCutByEntry(strip, region))
            return Relation::Unclear;
        if (standsBesideLines(titleIn({region.left, place.top, region.right, place.bottom}), region))
            return Relation::Unclear;
        const auto [narrow, wide] = std::minmax({widthOfMost(left), widthOfMost(right)});
        const bool areWordsAndTexts = fewer.size() > 4 && narrow < 25 * height && 2 * narrow < wide;
        return areFigures(leftBeside) || areFigures(rightBeside) || areWordsAndTexts ? Relation::Rows
                                                                                     : Relation::Unclear;
    }

    // Whether the strip goes on above or below, where a long entry hardly leaves room for it.
    bool isCutByEntry(const Strip& strip, const RECT& region) const {
        const RECT& place = strip.place;
        return std::ranges::any_of(lines, [&](const Piece& line) {
            const int gap = std::max(place.top - line.box.bottom, line.box.top - place.bottom);
            return isIn(line.box, region) && gap > -height && gap < 2 * height &&
                   (line.box.top >= place.bottom - height || line.box.bottom <= place.top + height) &&
                   line.box.left < place.left && line.box.right > place.left && line.box.right <= place.right;
        });
    }

    // Text that flows around a box goes on closely above and below it, across the strip, and further out.
    RECT boxBeside(const Strip& strip, const RECT& region, bool areApart) const {
        const RECT& place = strip.place;
        const Pieces &left = strip.left, &right = strip.right;
        if (!isStacked(left) || !isStacked(right))
            return {};
        RECT above{}, below{}, margins{};
        for (const Piece& line : lines)
            if (isIn(line.box, region) && line.box.left < place.left - 3 * height &&
                line.box.right > place.right + 3 * height) {
                margins = united(margins, line.box);
                if (line.box.bottom <= place.top + height && line.box.bottom > place.top - 4 * height)
                    above = united(above, line.box);
                else if (line.box.top >= place.bottom - height && line.box.top < place.bottom + 4 * height)
                    below = united(below, line.box);
            }
        if (areApart ? IsRectEmpty(&above) && IsRectEmpty(&below)
                     : IsRectEmpty(&above) || IsRectEmpty(&below))
            return {};
        const auto isInner = [&](const Piece& line) {
            return 2 * (line.box.left - margins.left) > height &&
                   2 * (margins.right - line.box.right) > height;
        };
        const auto boxOf = [&](const Pieces& side, const Pieces& text) {
            const auto begin = std::ranges::find_if(side, isInner), // a line of the text may end above
                end = std::find_if_not(begin, side.end(), isInner); // or below
            const RECT box = boundsOf({begin, end}), flow = boundsOf(text);
            const auto isBeyond = [&](const Piece& line) {
                return isIn(line.box, region) && overlapDown(line.box, box) &&
                       (box.left < place.left ? line.box.right <= box.left : line.box.left >= box.right);
            };
            return runsOn(text) && std::ranges::none_of(lines, isBeyond) && begin - side.begin() <= 1 &&
                           end - begin >= 3 && side.end() - end <= 1 &&
                           (IsRectEmpty(&above) || box.top > flow.top + height / 2) &&
                           (IsRectEmpty(&below) || box.bottom < flow.bottom - height / 2)
                       ? grown(box, height)
                       : RECT{};
        };
        const RECT box = boxOf(left, right);
        return IsRectEmpty(&box) ? boxOf(right, left) : box;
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
