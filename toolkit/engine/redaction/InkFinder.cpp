#include "toolkit/engine/redaction/InkFinder.h"

#include "toolkit/engine/LLEUtils.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/redaction/DropCaps.h"
#include "toolkit/engine/redaction/LevelInk.h"
#include "toolkit/engine/tree/Words.h"
#include "toolkit/support/Median.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

bool isTyped(const LLELetter& letter) { return letter.flags & LETTER_TYPED; }
int middleOf(const RECT& rect) { return (rect.left + rect.right) / 2; }

bool continuesLine(const RECT& line, const RECT& next) {
    return next.left >= line.left && platform::overlapDown(line, next);
}

struct PrintedLetter {
    RECT place; // in twips of the page
    char16_t unit;
    int direction;
    bool stays;
    bool isDeleted = false; // from the text, by itself
};

struct PrintedLetters : std::vector<PrintedLetter> {
    int usualHeight = 0;
    std::vector<LLERange> ranges; // of those that go
};

bool isIn(const std::vector<LLERange>& ranges, int position) {
    return std::ranges::any_of(
        ranges, [&](LLERange range) { return range.start <= position && position < range.end; });
}

PrintedLetters printedOn(const PageTree& tree, const std::vector<LLERange>& ranges) {
    PrintedLetters printed;
    printed.ranges = ranges;
    std::vector<int> heights;
    for (const ParagraphPlace& paragraph : tree.paragraphs())
        for (int position = paragraph.start; position < paragraph.end(); ++position) {
            const LLELetter& letter = paragraph.paragraph->letters[size_t(position - paragraph.start)];
            if (!letter.hasInk() || isSpace(letter.unit))
                continue;
            printed.push_back({letter.place, letter.unit, paragraph.box->direction, !isIn(ranges, position)});
            RECT level = letter.place;
            LLEUtils::ORIGINALtoHORIZONTAL(paragraph.box->direction, level);
            heights.push_back(heightOf(level));
        }
    printed.usualHeight = toolkit::median(heights);
    for (const RECT& place : tree.text().unmarkedInk)
        printed.push_back({place, 0, LLE_DIRECTION_HORIZONTAL, true, true});
    return printed;
}

// Works on one text box, with all places turned so that its text runs horizontally.
class InkFinder {
public:
    InkFinder(const PageTree& tree, const TextNode& box, const Picture& picture,
              const PrintedLetters& printed, std::vector<RECT>& found)
        : tree(tree), box(box), text(tree.rangeOf(box)), direction(box.direction),
          wasRead(tree.placeOf(box).zone != 0), ink(picture, direction), printed(printed), found(found) {
        for (const PrintedLetter& letter : printed)
            if (isWordLetter(letter.unit))
                wordLetters.push_back(level(letter.place));
    }

    void add(LLERange range) {
        const bool lacksPrint = hasMoreThanItsPrint(range);
        Run run;
        for (int position = range.start; position < range.end; ++position) {
            const LLELetter letter = tree.letterAt(position);
            if (isSpace(letter.unit) || letter.flags & LETTER_REDACTED)
                continue;
            if (!letter.hasInk()) {
                position = std::max(position, addGapAround(position) - 1);
                continue;
            }
            const RECT place = level(letter.place);
            const bool isInLine = continuesLine(run.place, place) && !run.isDropCap &&
                                  !leavesLevel(run, place, position),
                       isFar = isInLine && place.left - run.place.right >= 2 * heightOf(run.place);
            if (isFar) // a word that the reader missed is still in the picture
                addInkBesideText({run.place.right, std::min(run.place.top, place.top), place.left,
                                  std::max(run.place.bottom, place.bottom)});
            if (!isInLine || isFar) {
                addRun(run);
                run = {position,
                       position,
                       place,
                       place,
                       place,
                       heightOf(place),
                       isDropCapAmong(place, wordLetters),
                       lacksPrint};
                run.addRows(letter.unit, place);
                continue;
            }
            // One bar for neighbours, so that the outlines of the letters cannot be read.
            UnionRect(&run.place, &run.place, &place);
            run.last = position;
            run.lastPlace = place;
            run.tallest = std::max(run.tallest, heightOf(place));
            run.addRows(letter.unit, place);
        }
        addRun(run);
    }

private:
    // Letters that stand side by side.
    struct Run {
        int first = 0, last = 0;
        RECT place{}, firstPlace{}, lastPlace{};
        int tallest = 0;
        bool isDropCap = false;
        bool lacksPrint = false;     // so that it may also stand for what was deleted beside it
        std::vector<Span> rows = {}; // of each letter

        void addRows(char16_t unit, const RECT& letter) {
            if (isWordLetter(unit))
                rows.push_back({letter.top, letter.bottom});
        }
        // One that is much lower than most was read wrongly and tells nothing of the line.
        void forgetMisread() {
            std::vector<int> heights;
            std::ranges::transform(rows, std::back_inserter(heights), &Span::width);
            const int usual = toolkit::median(heights);
            std::erase_if(rows, [usual](Span letter) { return 5 * letter.width() < usual; });
        }
    };
    struct Neighbour {
        int position;
        std::optional<RECT> line; // from that letter on, away from the gap
    };

    RECT level(RECT rect) const {
        LLEUtils::ORIGINALtoHORIZONTAL(direction, rect);
        return rect;
    }

    void addBar(RECT bar) {
        LLEUtils::HORIZONTALtoORIGINAL(direction, bar);
        if (!IsRectEmpty(&bar))
            found.push_back(bar);
    }

    // Whether somebody has typed more letters than were printed there: those that are too many have no place,
    // or the same as the one before.
    bool hasMoreThanItsPrint(LLERange range) const {
        RECT last{};
        for (int position = range.start; position < range.end; ++position) {
            const LLELetter letter = tree.letterAt(position);
            if (isSpace(letter.unit))
                continue;
            if (!letter.hasInk() || (isTyped(letter) && EqualRect(&letter.place, &last)))
                return true;
            last = letter.place;
        }
        return false;
    }

    // ---- letters that have a place ----

    void addRun(Run run) {
        if (IsRectEmpty(&run.place))
            return;
        if (ink && !run.isDropCap)
            leaveOtherLines(run);
        RECT bar = run.place;
        if (ink && !run.isDropCap) {
            const RECT left = withInkBeside(run, -1), right = withInkBeside(run, 1);
            UnionRect(&bar, &left, &right);
        }
        if (ink)
            bar = addTailsOf(bar, heightOf(bar), heightOf(bar) / 4);
        addBar(bar);
    }

    // Beside a drop cap and on noisy scans, the places that were read reach into the lines above and below.
    void leaveOtherLines(Run& run) {
        constexpr double usual = 1.2;
        RECT& place = run.place;
        run.forgetMisread();
        // What its letters have in common, however far a place reaches.
        int first = INT32_MIN / 2, end = INT32_MAX / 2, lowest = INT32_MAX;
        for (const Span& letter : run.rows) {
            first = std::max(first, letter.left);
            end = std::min(end, letter.right);
            lowest = std::min(lowest, letter.width());
        }
        const int shared = run.rows.empty() ? 0 : end - first;
        if (2 * shared >= printed.usualHeight && 10 * int64_t(shared) > 7 * int64_t(lowest)) {
            const int top = first - shared, bottom = end + shared;
            if (heightOf(place) > usual * 3 * shared) {
                if (hasStayingIn({place.left, place.top, place.right, top}))
                    place.top = top;
                if (hasStayingIn({place.left, bottom, place.right, place.bottom}))
                    place.bottom = bottom;
            }
            if (const auto row = blankRowIn({place.left, top, place.right, first}, 1))
                place.top = std::max(int(place.top), *row);
            if (const auto row = blankRowIn({place.left, end, place.right, bottom}, -1))
                place.bottom = std::min(int(place.bottom), *row);
        }
        std::vector<RECT> others;
        for (const PrintedLetter& letter : printed) {
            const RECT other = level(letter.place);
            if (isOfOtherLine(letter) && place.left <= middleOf(other) && middleOf(other) < place.right &&
                2 * heightOf(other) < shared && place.top <= other.top && other.top < place.bottom)
                others.push_back(other);
        }
        if (others.size() < 3)
            return;
        // What else is printed between those lines goes too; where most is, there is the run's own.
        std::ranges::sort(others, {}, &RECT::top);
        others.push_back({0, place.bottom, 0, place.bottom});
        std::vector<RECT> bands;
        int top = place.top;
        for (const RECT& other : others) {
            if (other.top > top)
                bands.push_back({place.left, top, place.right, other.top});
            top = std::max(top, int(other.bottom));
        }
        if (bands.empty())
            return;
        const auto own = std::ranges::max_element(
            bands, {}, [&](const RECT& band) { return ink.countIn(ink.inPixels(band)); });
        for (auto band = bands.begin(); band != bands.end(); ++band)
            if (band != own)
                addInkIn(*band);
        if (const RECT printedOwn = ink.boundsIn(ink.inPixels(*own)); !IsRectEmpty(&printedOwn))
            place = ink.inTwips(printedOwn);
    }

    // The last one before the letters, from the top or bottom. What lies beyond isn't theirs: a line that the
    // edge of a zone has cut off may have been read as a part of them.
    std::optional<int> blankRowIn(const RECT& area, int step) const {
        const RECT rows = ink.inPixels(area);
        std::optional<int> found;
        for (int y = step > 0 ? rows.top : rows.bottom - 1; rows.top <= y && y < rows.bottom; y += step)
            if (const RECT row{rows.left, y, rows.right, y + 1}; ink.countIn(row) == 0)
                found = step > 0 ? ink.inTwips(row).top : ink.inTwips(row).bottom;
            else if (found)
                break;
        return found;
    }
    bool hasStayingIn(const RECT& area) const {
        return std::ranges::any_of(printed, [&](const PrintedLetter& letter) {
            return isOfOtherLine(letter) && overlap(level(letter.place), area);
        });
    }
    // Of text on its side, reading may have made signs that run across it.
    bool isOfOtherLine(const PrintedLetter& letter) const {
        return letter.stays && isWordLetter(letter.unit) && letter.direction == direction;
    }

    // For strokes that run on beyond the area for less than `farthest`. Returns the area with what it can
    // take in.
    RECT addTailsOf(const RECT& bar, int lineHeight, int farthest) {
        const RECT area = ink.inPixels(bar);
        const auto pixels = [&](int twips) { return heightOf(ink.inPixels({0, 0, 0, twips})); };
        const int height = pixels(lineHeight), reach = pixels(farthest);
        RECT near = area;
        InflateRect(&near, 0, reach);
        std::vector<RECT> staying;
        for (const PrintedLetter& letter : printed)
            if (RECT place = ink.inPixels(level(letter.place));
                letter.stays && overlap(place, near) && !isWithin((place.top + place.bottom) / 2, area)) {
                // On slanting pages the places of lines may touch.
                InflateRect(&place, 0, -heightOf(place) / 5);
                staying.push_back(place);
            }
        RECT whole = area;
        for (const int step : {-1, 1}) {
            const std::vector<RECT> tails = ink.tailsOf(area, step, reach, 2 * height, staying);
            RECT beyond = area;
            for (const RECT& tail : tails)
                UnionRect(&beyond, &beyond, &tail);
            // Over its full width the bar hides their outlines too, if there is nothing else.
            if (std::ranges::none_of(staying, [&](const RECT& letter) { return overlap(letter, beyond); }))
                UnionRect(&whole, &whole, &beyond);
            else
                for (const RECT& tail : tails)
                    addBar(ink.inTwips(tail));
        }
        return ink.inTwips(whole);
    }
    static bool isWithin(int y, const RECT& area) { return area.top <= y && y < area.bottom; }

    // On a slanting page a long bar would cover letters of the lines above and below.
    bool leavesLevel(const Run& run, const RECT& place, int position) const {
        constexpr double mostTilt = 1.6, mostInWord = 1.4; // which has letters of all heights
        const int height = heightOf(platform::united(run.place, place));
        return isSpace(tree.letterAt(position - 1).unit)
                   ? height > mostTilt * run.tallest
                   : height > mostInWord * std::max(run.tallest, heightOf(place));
    }

    // The letters next to a run, up to a blank, that keep their ink. Far behind a tab there are none.
    struct Staying {
        bool isApart; // a blank stands in between
        RECT nearest{}, all{};
        int count = 0;
    };
    std::optional<Staying> stayingBeside(const Run& run, int step) const {
        Staying staying{false};
        bool isBehindTab = false;
        for (int position = (step < 0 ? run.first : run.last) + step;
             position >= text.start && position < text.end; position += step) {
            const LLELetter letter = tree.letterAt(position);
            const bool isBlank = isSpace(letter.unit);
            if (letter.flags & LETTER_REDACTED || (isBlank && staying.count > 0))
                break;
            staying.isApart |= isBlank;
            isBehindTab |= letter.unit == u'\t';
            if (isBlank || !letter.hasInk())
                continue;
            const RECT place = level(letter.place);
            if (isTyped(letter) && overlap(place, run.place))
                continue; // it was typed over the same print, and stands beside nothing
            if (step < 0 ? !continuesLine(place, run.place) : !continuesLine(run.place, place))
                break;
            if (isBehindTab && gapAcross(run.place, place) >= 2 * heightOf(run.place))
                break;
            if (staying.count++ == 0)
                staying.nearest = place;
            UnionRect(&staying.all, &staying.all, &place);
        }
        return staying.count > 0 && !isSignBetweenHidden(run, step) ? std::optional(staying) : std::nullopt;
    }

    // As in "Marlowe/Harrison". It goes too: it is too narrow for telling where the letters beside it end.
    bool isSignBetweenHidden(const Run& run, int step) const {
        const int position = (step < 0 ? run.first : run.last) + step, next = position + step;
        const char16_t sign = tree.letterAt(position).unit;
        return !isSpace(sign) && !isWordLetter(sign) && next >= text.start && next < text.end &&
               (tree.letterAt(next).flags & LETTER_REDACTED || isIn(printed.ranges, next));
    }

    // Searches from the middle of the run's outermost letter to that of the letter that stays, to the left or
    // right. Returns the run's place with the ink that belongs to it.
    RECT withInkBeside(const Run& run, int step) {
        const auto staying = stayingBeside(run, step);
        const int height = heightOf(run.place);
        RECT beside = run.place;
        if (staying)
            UnionRect(&beside, &beside, &staying->nearest);
        const int outermost = middleOf(step < 0 ? run.firstPlace : run.lastPlace);
        const RECT line = staying ? staying->all : withDeletedBeside(run.place);
        const int limit = staying && staying->isApart ? middleOf(staying->nearest)
                          : step < 0                  ? line.left - height
                                                      : line.right + height;
        beside.left = std::min(outermost, limit);
        beside.right = std::max(outermost, limit);

        const RECT searched = ink.inPixels(beside), bar = ink.inPixels(run.place);
        // Columns grow away from the run, whichever way that is.
        const auto outwards = [&](Span span) { return step > 0 ? span : Span{-span.right, -span.left}; };
        std::vector<Span> printed = ink.printedIn(searched, 2 * heightOf(bar));
        std::ranges::transform(printed, printed.begin(), outwards);
        std::ranges::sort(printed, {}, &Span::left);
        const Span place = outwards({bar.left, bar.right});
        const RECT next = ink.inPixels(staying ? staying->nearest : run.place);
        const int farthest = outwards({searched.left, searched.right}).right;
        int end = endOfRun(printed, place.right, outwards({next.left, next.right}).left, farthest,
                           wordGapIn(bar), staying);
        if (!staying && end == farthest)
            end = endInNoise(place, end, [&](Span columns) { return rectOf(outwards(columns), bar); });
        Span joined = place;
        for (const Span& span : printed) {
            if (span.left >= end)
                break;
            if (span.left - joined.right < wordGapIn(bar))
                joined.right = std::max(joined.right, std::min(span.right, end));
            else if (const RECT beyond = rectOf(outwards(span), searched);
                     !isDot(beyond, bar) && !isOfOtherText(beyond, run))
                addInkIn(ink.inTwips(beyond)); // a word that the reader missed
        }
        return ink.inTwips(rectOf(outwards(joined), bar));
    }

    // Some of the letters that were deleted may have belonged to the same word.
    RECT withDeletedBeside(RECT word) const {
        const auto goesOnWith = [&](const RECT& letter) {
            return platform::overlapDown(word, letter) && 4 * gapAcross(word, letter) < heightOf(word) &&
                   (letter.left < word.left || letter.right > word.right);
        };
        const auto next = [&] {
            return std::ranges::find_if(printed, [&](const PrintedLetter& letter) {
                return letter.isDeleted && goesOnWith(level(letter.place));
            });
        };
        for (auto letter = next(); letter != printed.end(); letter = next()) {
            const RECT place = level(letter->place);
            word = {std::min(word.left, place.left), word.top, std::max(word.right, place.right),
                    word.bottom};
        }
        return word;
    }

    // Specks may fill the blank behind the run. It has far less ink than the letters, all the same.
    template <class AreaOf>
    int endInNoise(Span run, int end, const AreaOf& areaOf) const {
        const auto density = [&](Span columns) {
            const RECT area = areaOf(columns);
            return ink.countIn(area) / double(std::max<int64_t>(platform::areaOf(area), 1));
        };
        const int width = 3 * wordGapIn(areaOf(run)) / 2;
        double least = density(run) / 4;
        int middle = end;
        for (int left = run.right; left + width <= end; ++left)
            if (const double own = density({left, left + width}); own < least) {
                least = own;
                middle = left + width / 2;
            }
        return middle;
    }

    // As in the rows of dots that lead to page numbers and prices: the text has none of them.
    bool isDot(const RECT& area, const RECT& line) const {
        const RECT printed = ink.boundsIn(area);
        return 4 * heightOf(printed) < heightOf(line);
    }

    // Text that somebody has moved or deleted was not missed, and keeps its ink.
    bool isOfOtherText(const RECT& area, const Run& run) const {
        return std::ranges::any_of(printed, [&](const PrintedLetter& letter) {
            const RECT place = ink.inPixels(level(letter.place));
            const POINT centre = platform::centreOf(place);
            return letter.stays && !(letter.isDeleted && run.lacksPrint) && PtInRect(&area, centre) &&
                   4 * widthOf(place) <= 5 * widthOf(area) + 8;
        });
    }

    static int wordGapIn(const RECT& line) { return std::max(heightOf(line) / 4, 2); }
    static RECT rectOf(Span columns, const RECT& rows) {
        return {columns.left, rows.top, columns.right, rows.bottom};
    }

    // Where the ink ends that belongs to the run, whose letters were found up to `border`. The letter that
    // stays begins at `next`.
    static int endOfRun(const std::vector<Span>& printed, int border, int next, int limit, int wordGap,
                        const std::optional<Staying>& staying) {
        if (printed.empty())
            return border;
        std::vector<Span> gaps; // between the strokes
        for (size_t i = 0; i < printed.size(); ++i)
            if (const int end = i + 1 < printed.size() ? printed[i + 1].left : limit; end > printed[i].right)
                gaps.push_back({printed[i].right, end});
        if (!staying) {
            const auto first = std::ranges::find_if(gaps, [&](Span gap) { return gap.width() >= wordGap; });
            return std::max(border, first != gaps.end() ? first->left : limit);
        }
        if (gaps.empty()) // they touch
            return std::max(border, next);
        if (!staying->isApart) {
            const auto nextWord = std::ranges::find_if(
                gaps, [&](Span gap) { return gap.left >= next && gap.width() >= wordGap; });
            const int endOfWord = nextWord != gaps.end() ? nextWord->left : limit;
            auto nearest = std::min_element(gaps.begin(), nextWord, [&](Span one, Span other) {
                return std::abs(one.left - border) < std::abs(other.left - border);
            });
            if (nearest == nextWord) // they touch
                return std::max(border, next);
            // One stroke too many for the letters that stay: the reader was off by a letter.
            const auto strokesBehind = std::ranges::count_if(printed, [&](const Span& stroke) {
                return stroke.left >= nearest->right && stroke.right <= endOfWord;
            });
            if (strokesBehind == staying->count + 1 && nearest + 1 != nextWord)
                ++nearest;
            return nearest->left;
        }
        // The last one between words.
        const int widest = std::ranges::max_element(gaps, {}, &Span::width)->width();
        return std::find_if(gaps.rbegin(), gaps.rend(),
                            [&](Span gap) { return 10 * gap.width() >= 6 * widest; })
            ->left;
    }

    // ---- letters that were corrected or typed over ----
    // They have no place any more, but what they replaced is still in the picture: somewhere between the
    // neighbours that have one.

    Neighbour neighbour(int position, int step) const {
        Neighbour nearest{step < 0 ? text.start : text.end};
        for (; position >= text.start && position < text.end; position += step) {
            const LLELetter letter = tree.letterAt(position);
            if (!letter.hasInk() || isSpace(letter.unit))
                continue;
            const RECT place = level(letter.place);
            if (!nearest.line)
                nearest = {position, place};
            else if (step < 0 ? continuesLine(place, *nearest.line) : continuesLine(*nearest.line, place))
                UnionRect(&*nearest.line, &*nearest.line, &place);
            else
                break;
        }
        return nearest;
    }

    // Returns the position at which the gap ends.
    int addGapAround(int position) {
        const auto before = neighbour(position, -1).line;
        const auto [end, after] = neighbour(position, 1);
        const bool continuesWord = isOfWordWithInk(position, -1), beginsWord = isOfWordWithInk(position, 1);
        if (before && after && continuesLine(*before, *after)) {
            // An ascender or descender may have been the only one in its line.
            const int reach =
                (std::max(before->bottom, after->bottom) - std::min(before->top, after->top)) / 4;
            addInkBesideText({before->right, std::min(before->top, after->top) - reach, after->left,
                              std::max(before->bottom, after->bottom) + reach});
        } else if (continuesWord || beginsWord) { // then its ink is beside that word
            if (continuesWord)
                addRestOfWord(*before, 1);
            if (beginsWord)
                addRestOfWord(*after, -1);
        } else if (before && after && after->bottom <= before->top) {
            // Text that was moved here stands around it, and what was printed has no gap there.
        } else if (before || after || wasRead) {
            const int lineHeight = LLEFormatOf(tree.letterAt(position).format).character.size / 5;
            const RECT area = areaOfText(lineHeight);
            // The ink may run on beyond, most of all on a slanting page, whose cells are upright.
            const auto addWithTails = [&](const RECT& gaps) {
                for (const RECT& gap : besideText(withoutDeletedLines(gaps)))
                    if (const RECT found = ink ? ink.inTwips(ink.boundsIn(ink.inPixels(gap))) : gap;
                        !IsRectEmpty(&found))
                        addBar(ink ? addTailsOf(found, lineHeight, lineHeight) : found);
            };
            if (before)
                addWithTails({before->right, before->top, area.right, before->bottom});
            addWithTails({area.left, before ? before->bottom : area.top, area.right,
                          after ? after->top : area.bottom});
            if (after)
                addWithTails({area.left, after->top, after->left, after->bottom});
        }
        return end;
    }

    // Of lines that were deleted, only the tops or tails of letters may reach into it, and they stay.
    RECT withoutDeletedLines(RECT area) const {
        for (const PrintedLetter& letter : printed) {
            const RECT place = level(letter.place);
            if (const int y = (place.top + place.bottom) / 2; !letter.isDeleted || !overlap(place, area))
                continue;
            else if (y >= area.bottom)
                area.bottom = place.top;
            else if (y < area.top)
                area.top = place.bottom;
        }
        return area;
    }

    // What the area has beside letters of the text, line by line. There may be some that were moved to
    // elsewhere, and they keep their ink.
    std::vector<RECT> besideText(const RECT& area) const {
        std::vector<RECT> letters, beside;
        RECT line{};
        for (const PrintedLetter& letter : printed)
            if (const RECT place = platform::common(level(letter.place), area);
                letter.direction == direction && isWordLetter(letter.unit) && !IsRectEmpty(&place) &&
                (letters.empty() || platform::overlapDown(line, place))) {
                letters.push_back(place);
                UnionRect(&line, &line, &place);
            }
        if (letters.empty())
            return IsRectEmpty(&area) ? std::vector<RECT>() : std::vector{area};
        std::ranges::sort(letters, {}, &RECT::left);
        letters.push_back({area.right, 0, area.right, 0});
        int start = area.left;
        for (const RECT& letter : letters) {
            if (4 * (letter.left - start) > 3 * heightOf(line)) // else a corrected word lacks a letter there
                beside.push_back({start, line.top, letter.left, line.bottom});
            start = std::max(start, int(letter.right));
        }
        for (const RECT& rest : {RECT{area.left, area.top, area.right, line.top},
                                 RECT{area.left, line.bottom, area.right, area.bottom}})
            if (2 * heightOf(rest) > heightOf(line)) // else there is no room for another one
                std::ranges::copy(besideText(rest), std::back_inserter(beside));
        return beside;
    }
    void addInkBesideText(const RECT& area) {
        for (const RECT& gap : besideText(area))
            addInkIn(gap);
    }

    // Where the box's text lies. The reader gives a slanting table level cells, which only lie right in its
    // middle.
    RECT areaOfText(int lineHeight) const {
        const TextNode* table = tree.placeOf(box).parent;
        RECT area = level(box.placeOnPicture().bound);
        if (!table || table->kind != LayoutKind::Table)
            return area;
        const RECT whole = level(table->placeOnPicture().bound);
        const double slope = slopeOf(*table), x = middleOf(area) - middleOf(whole),
                     y = (area.top + area.bottom - whole.top - whole.bottom) / 2.0;
        OffsetRect(&area, int(-slope * y), int(slope * x));
        // Without its rules.
        constexpr int ruleWidth = 25;
        const auto rim = [&](int length, int room) {
            return std::clamp(ruleWidth + int(std::abs(slope) * length / 2), 0, std::max(room / 2, 0));
        };
        const int width = widthOf(area), height = heightOf(area);
        InflateRect(&area, -rim(height, width - lineHeight), -rim(width, height - lineHeight));
        return area;
    }

    // How far the text of its cells goes down for each twip to the right, against the level cells.
    double slopeOf(const TextNode& table) const {
        double count = 0, x = 0, y = 0, xx = 0, xy = 0;
        for (const NodeRef& cell : table.children) {
            RECT text{};
            for (const ParagraphRef& paragraph : cell->paragraphs)
                for (const LLELetter& letter : paragraph->letters)
                    if (const RECT place = level(letter.place); letter.hasInk() && !isSpace(letter.unit))
                        UnionRect(&text, &text, &place);
            const RECT own = level(cell->placeOnPicture().bound);
            if (IsRectEmpty(&text))
                continue;
            const double across = middleOf(own), down = (text.top + text.bottom - own.top - own.bottom) / 2.0;
            ++count, x += across, y += down, xx += across * across, xy += across * down;
        }
        const double spread = count * xx - x * x;
        constexpr double steepest = 0.2;
        return spread > 1 ? std::clamp((count * xy - x * y) / spread, -steepest, steepest) : 0;
    }

    // Whether letters that have a place belong to the same word, in that direction.
    bool isOfWordWithInk(int position, int step) const {
        while (position >= text.start && position < text.end && !isSpace(tree.letterAt(position).unit) &&
               !tree.letterAt(position).hasInk())
            position += step;
        return position >= text.start && position < text.end && !isSpace(tree.letterAt(position).unit);
    }

    void addRestOfWord(const RECT& word, int step) {
        const int height = heightOf(word), reach = 10 * height;
        const RECT beside = step > 0 ? RECT{word.right, word.top, word.right + reach, word.bottom}
                                     : RECT{word.left - reach, word.top, word.left, word.bottom};
        const RECT searched = ink ? ink.inPixels(beside) : RECT{};
        std::vector<Span> printed =
            ink ? ink.printedIn(searched, 2 * heightOf(searched)) : std::vector<Span>();
        int end = step > 0 ? searched.left : searched.right;
        if (step < 0)
            std::ranges::reverse(printed);
        for (const Span& span : printed) {
            if ((step > 0 ? span.left - end : end - span.right) >= wordGapIn(searched))
                break;
            end = step > 0 ? span.right : span.left;
        }
        const int start = step > 0 ? searched.left : searched.right;
        if (end != start)
            addBar(ink.inTwips(rectOf({std::min(start, end), std::max(start, end)}, searched)));
    }

    void addInkIn(const RECT& gap) {
        if (!IsRectEmpty(&gap))
            addBar(ink ? ink.inTwips(ink.boundsIn(ink.inPixels(gap))) : gap);
    }

    const PageTree& tree;
    const TextNode& box;
    const LLERange text;
    const int direction;
    const bool wasRead;
    const LevelInk ink;
    const PrintedLetters& printed; // on the whole page
    std::vector<RECT> wordLetters; // of them, level
    std::vector<RECT>& found;
};

// Recognition may pass over letters and give their place to the sign behind them: "Howard," becomes "How,".
// No such sign is half as wide as its line is high.
bool coversLetters(const PageTree& tree, int position) {
    const LLELetter sign = tree.letterAt(position);
    const ParagraphPlace& paragraph = tree.paragraphAt(position);
    const bool endsWord = position + 1 == paragraph.end() || isSpace(tree.letterAt(position + 1).unit);
    RECT place = sign.place;
    LLEUtils::ORIGINALtoHORIZONTAL(paragraph.box->direction, place);
    return endsWord && std::u16string_view(u".,:;").find(sign.unit) != std::u16string_view::npos &&
           2 * widthOf(place) > LLEFormatOf(sign.format).character.size / 5;
}

} // namespace

std::vector<RECT> inkOf(const PageTree& tree, const std::vector<LLERange>& ranges, const Picture& picture) {
    const PrintedLetters printed = printedOn(tree, ranges);
    std::vector<RECT> found;
    for (const LLERange range : ranges)
        for (const ParagraphPlace& place : tree.paragraphsIn(range))
            InkFinder(tree, *place.box, picture, printed, found)
                .add({std::max(range.start, place.start), std::min(range.end, place.end())});
    for (const LLERange range : ranges)
        if (range.length() > 0 && range.end < tree.length() && !isSpace(tree.letterAt(range.end - 1).unit) &&
            coversLetters(tree, range.end))
            found.push_back(tree.letterAt(range.end).place);
    return found;
}

} // namespace engine
