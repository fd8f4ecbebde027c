#include "toolkit/engine/commands/InkFinder.h"

#include "toolkit/engine/LLEUtils.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

int heightOf(const RECT& rect) { return rect.bottom - rect.top; }
int middleOf(const RECT& rect) { return (rect.left + rect.right) / 2; }

bool isOnLineOf(const RECT& one, const RECT& other) {
    return one.top < other.bottom && other.top < one.bottom;
}

bool continuesLine(const RECT& line, const RECT& next) {
    return next.left >= line.left && isOnLineOf(line, next);
}

// Columns from the first to behind the last.
struct Span {
    int left, right;
    int width() const { return right - left; }
};

// The page's ink as if the text of a box ran horizontally.
class LevelInk {
public:
    LevelInk(const Picture& picture, int direction)
        : picture(picture), pixels(picture.blackWhite()->pixels()), direction(direction) {}

    explicit operator bool() const { return bool(pixels); }

    RECT inPixels(RECT twips) const {
        LLEUtils::HORIZONTALtoORIGINAL(direction, twips);
        RECT result = picture.inPixels(twips);
        LLEUtils::ORIGINALtoHORIZONTAL(direction, result);
        return result;
    }
    RECT inTwips(RECT area) const {
        LLEUtils::HORIZONTALtoORIGINAL(direction, area);
        RECT result = picture.inTwips(area);
        LLEUtils::ORIGINALtoHORIZONTAL(direction, result);
        return result;
    }

    bool isInk(int x, int y) const {
        RECT dot{x, y, x + 1, y + 1};
        LLEUtils::HORIZONTALtoORIGINAL(direction, dot);
        return pixels.isInk(dot.left, dot.top);
    }

    struct Row {
        std::vector<Span> strokes;
        bool hasRule = false;
    };
    // A line that runs under several letters would join them all, so what is longer than `longest` is a rule.
    Row rowOf(int y, Span columns, int longest) const {
        Row row;
        for (int x = columns.left - longest; x < columns.right; ++x) {
            const int start = x;
            while (x < columns.right + longest && isInk(x, y))
                ++x;
            const Span stroke{std::max(start, columns.left), std::min(x, columns.right)};
            if (stroke.width() <= 0)
                continue;
            if (x - start > longest)
                row.hasRule = true;
            else
                row.strokes.push_back(stroke);
        }
        return row;
    }

    // The parts of the area's width that have ink, without rules.
    std::vector<Span> printedIn(const RECT& area, int longest) const {
        std::vector<Span> strokes, joined;
        for (int y = area.top; y < area.bottom; ++y)
            std::ranges::copy(rowOf(y, {area.left, area.right}, longest).strokes,
                              std::back_inserter(strokes));
        std::ranges::sort(strokes, {}, &Span::left);
        for (const Span& stroke : strokes)
            if (joined.empty() || joined.back().right < stroke.left)
                joined.push_back(stroke);
            else
                joined.back().right = std::max(joined.back().right, stroke.right);
        return joined;
    }

    // The row behind the last ink that is connected with the area's, upwards or downwards. What reaches
    // further than the tail of a letter belongs to the next line.
    int endOfStrokes(const RECT& area, int step, int longest) const {
        const int reach = heightOf(area) / 4, edge = step < 0 ? area.top : area.bottom - 1;
        int end = edge + step;
        std::vector<Span> former;
        for (int rows = -reach; rows <= reach; ++rows) {
            const int y = edge + step * rows;
            Row row = rowOf(y, {area.left, area.right}, longest);
            if (rows > 0)
                std::erase_if(row.strokes, [&](const Span& stroke) {
                    return std::ranges::none_of(former, [&](const Span& above) {
                        return stroke.left <= above.right && above.left <= stroke.right;
                    });
                });
            if (row.strokes.empty() && row.hasRule) // which the strokes may cross
                continue;
            if (row.strokes.empty() && rows > 0)
                return end;
            if (rows > 0)
                end = y + step;
            former = std::move(row.strokes);
        }
        return edge + step;
    }

    RECT boundsIn(const RECT& area) const {
        RECT ink{};
        for (int y = area.top; y < area.bottom; ++y)
            for (int x = area.left; x < area.right; ++x)
                if (const RECT dot{x, y, x + 1, y + 1}; isInk(x, y))
                    UnionRect(&ink, &ink, &dot);
        return ink;
    }

private:
    const Picture& picture;
    const Pixels pixels;
    const int direction;
};

// Works on one text box, with all places turned so that its text runs horizontally.
class InkFinder {
public:
    InkFinder(const PageTree& tree, const TextNode& box, const Picture& picture, std::vector<RECT>& found)
        : tree(tree), text(tree.rangeOf(box)), direction(box.direction),
          area(level(box.placeOnPicture().bound)), wasRead(tree.placeOf(box).zone != 0),
          ink(picture, direction), found(found) {}

    void add(LLERange range) {
        Run run;
        for (int position = range.start; position < range.end; ++position) {
            const LLELetter letter = tree.letterAt(position);
            if (isSpace(letter.unit) || letter.flags & LETTER_REDACTED)
                continue;
            if (!letter.hasPlace()) {
                position = std::max(position, addGapAround(position) - 1);
                continue;
            }
            const RECT place = level(letter.place);
            if (!continuesLine(run.place, place)) {
                addRun(run);
                run = {position, position, place, place, place};
                continue;
            }
            // A word that the reader missed is still in the picture.
            if (place.left - run.place.right >= 2 * heightOf(run.place)) {
                addInkIn({run.place.right, std::min(run.place.top, place.top), place.left,
                          std::max(run.place.bottom, place.bottom)});
                addBar(run.place);
                run.place = place;
            }
            // One bar for neighbours, so that the outlines of the letters cannot be read.
            UnionRect(&run.place, &run.place, &place);
            run.last = position;
            run.lastPlace = place;
        }
        addRun(run);
    }

private:
    // Letters that stand side by side.
    struct Run {
        int first = 0, last = 0;
        RECT place{}, firstPlace{}, lastPlace{};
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

    // ---- letters that have a place ----

    void addRun(const Run& run) {
        if (IsRectEmpty(&run.place))
            return;
        RECT bar = run.place;
        if (ink) {
            const RECT left = withInkBeside(run, -1), right = withInkBeside(run, 1);
            UnionRect(&bar, &left, &right);
            const RECT area = ink.inPixels(bar);
            const int longest = 2 * heightOf(area);
            bar = ink.inTwips({area.left, ink.endOfStrokes(area, -1, longest) + 1, area.right,
                               ink.endOfStrokes(area, 1, longest)});
        }
        addBar(bar);
    }

    // The letters next to a run, up to a blank, that keep their ink.
    struct Staying {
        bool isApart; // a blank stands in between
        RECT nearest{}, all{};
        int count = 0;
    };
    std::optional<Staying> stayingBeside(const Run& run, int step) const {
        Staying staying{false};
        for (int position = (step < 0 ? run.first : run.last) + step;
             position >= text.start && position < text.end; position += step) {
            const LLELetter letter = tree.letterAt(position);
            const bool isBlank = isSpace(letter.unit);
            if (letter.flags & LETTER_REDACTED || (isBlank && staying.count > 0))
                break;
            staying.isApart |= isBlank;
            if (isBlank || !letter.hasPlace())
                continue;
            const RECT place = level(letter.place);
            if (step < 0 ? !continuesLine(place, run.place) : !continuesLine(run.place, place))
                break;
            if (staying.count++ == 0)
                staying.nearest = place;
            UnionRect(&staying.all, &staying.all, &place);
        }
        return staying.count > 0 ? std::optional(staying) : std::nullopt;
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
        const int limit = staying && staying->isApart ? middleOf(staying->nearest)
                          : step < 0                  ? (staying ? staying->all : run.place).left - height
                                                      : (staying ? staying->all : run.place).right + height;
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
        const int end = endOfRun(printed, place.right, outwards({next.left, next.right}).left,
                                 outwards({searched.left, searched.right}).right, wordGapIn(bar), staying);
        Span joined = place;
        for (const Span& span : printed) {
            if (span.left >= end)
                break;
            if (span.left - joined.right < wordGapIn(bar))
                joined.right = std::max(joined.right, std::min(span.right, end));
            else // a word that the reader missed
                addInkIn(ink.inTwips(rectOf(outwards(span), searched)));
        }
        return ink.inTwips(rectOf(outwards(joined), bar));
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
            if (!letter.hasPlace() || isSpace(letter.unit))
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
        if (before && after && continuesLine(*before, *after)) {
            // An ascender or descender may have been the only one in its line.
            const int reach =
                (std::max(before->bottom, after->bottom) - std::min(before->top, after->top)) / 4;
            addInkIn({before->right, std::min(before->top, after->top) - reach, after->left,
                      std::max(before->bottom, after->bottom) + reach});
        } else if (before || after || wasRead) {
            if (before)
                addInkIn({before->right, before->top, area.right, before->bottom});
            addInkIn({area.left, before ? before->bottom : area.top, area.right,
                      after ? after->top : area.bottom});
            if (after)
                addInkIn({area.left, after->top, after->left, after->bottom});
        }
        return end;
    }

    void addInkIn(const RECT& gap) {
        if (!IsRectEmpty(&gap))
            addBar(ink ? ink.inTwips(ink.boundsIn(ink.inPixels(gap))) : gap);
    }

    const PageTree& tree;
    const LLERange text;
    const int direction;
    const RECT area;
    const bool wasRead;
    const LevelInk ink;
    std::vector<RECT>& found;
};

} // namespace

std::vector<RECT> inkOf(const PageTree& tree, const std::vector<LLERange>& ranges, const Picture& picture) {
    std::vector<RECT> found;
    for (const LLERange range : ranges)
        for (const ParagraphPlace& place : tree.paragraphsIn(range))
            InkFinder(tree, *place.box, picture, found)
                .add({std::max(range.start, place.start), std::min(range.end, place.end())});
    return found;
}

} // namespace engine
