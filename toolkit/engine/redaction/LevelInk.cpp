/*
 * Reads a picture's black and white pixels in coordinates turned so that the text runs
 * horizontally, and finds strokes, tails and bounds of ink there. The searches see pixels only
 * through isInk, which turns each dot back, so they can go by rows and columns whatever the
 * direction. rowOf splits a row into strokes and rules; printedIn merges these strokes over an
 * area, and tailsOf follows them from row to row beyond its edge.
 */
#include "toolkit/engine/redaction/LevelInk.h"

#include "toolkit/engine/LLEUtils.h"

#include <algorithm>

using namespace store;

namespace engine {

// Keeps a reference to the picture, which therefore has to outlive this object.
LevelInk::LevelInk(const Picture& picture, int direction)
    : picture(picture), pixels(picture.blackWhite()->pixels()), direction(direction) {}

bool LevelInk::isInk(int x, int y) const {
    // Turned as a rectangle of one pixel, so that left and top are the pixel's own again
    // afterwards.
    RECT dot{x, y, x + 1, y + 1};
    LLEUtils::HORIZONTALtoORIGINAL(direction, dot);
    return pixels.isInk(dot.left, dot.top);
}

RECT LevelInk::inPixels(RECT twips) const {
    LLEUtils::HORIZONTALtoORIGINAL(direction, twips);
    RECT result = picture.inPixels(twips);
    LLEUtils::ORIGINALtoHORIZONTAL(direction, result);
    return result;
}

RECT LevelInk::inTwips(RECT area) const {
    LLEUtils::HORIZONTALtoORIGINAL(direction, area);
    RECT result = picture.inTwips(area);
    LLEUtils::ORIGINALtoHORIZONTAL(direction, result);
    return result;
}

// Looks `longest` pixels past both sides, so that a rule is known even where only its end is in
// the columns. With columns 100 to 120 and `longest` 10, ink from 95 to 105 is the stroke 100 to
// 105, but ink from 90 to 101 is 11 long and a rule.
LevelInk::Row LevelInk::rowOf(int y, Span columns, int longest) const {
    Row row;
    for (int x = columns.left - longest; x < columns.right; ++x) {
        const int start = x;
        while (x < columns.right + longest && isInk(x, y))
            ++x;
        const Span stroke{std::max(start, columns.left), std::min(x, columns.right)};
        // Either x has no ink, or the run lies wholly outside the columns.
        if (stroke.width() <= 0)
            continue;
        if (x - start > longest)
            row.hasRule = true;
        else
            row.strokes.push_back(stroke);
    }
    return row;
}

std::vector<Span> LevelInk::printedIn(const RECT& area, int longest) const {
    std::vector<Span> strokes, joined;
    for (int y = area.top; y < area.bottom; ++y)
        std::ranges::copy(rowOf(y, {area.left, area.right}, longest).strokes, std::back_inserter(strokes));
    // In order of their left ends, a stroke can only join the last span. 2 to 5 and 5 to 8 become
    // 2 to 8, while 2 to 5 and 6 to 8 stay apart.
    std::ranges::sort(strokes, {}, &Span::left);
    for (const Span& stroke : strokes)
        if (joined.empty() || joined.back().right < stroke.left)
            joined.push_back(stroke);
        else
            joined.back().right = std::max(joined.back().right, stroke.right);
    return joined;
}

std::vector<RECT> LevelInk::tailsOf(const RECT& area, int step, int reach, int longest,
                                    const std::vector<RECT>& staying) const {
    const int edge = step < 0 ? area.top : area.bottom - 1;
    const auto rowAt = [&](int rows) { return rowOf(edge + step * rows, {area.left, area.right}, longest); };
    std::vector<Span> atEdge;
    // Goes from inside the area to its edge and keeps the last row that isn't just a rule. A blank
    // row clears the strokes, so one that ended before the edge has no tail.
    for (int rows = -reach; rows <= 0; ++rows)
        if (Row row = rowAt(rows); !row.strokes.empty() || !row.hasRule) // which the strokes may cross
            atEdge = std::move(row.strokes);

    struct Tail {
        Span last; // of its strokes
        RECT place{};
        int rows = 0; // so far
    };
    std::vector<Tail> tails;
    for (const Span& stroke : atEdge)
        tails.push_back({stroke});
    for (int rows = 1; rows <= reach; ++rows) {
        const Row row = rowAt(rows);
        for (Tail& tail : tails) {
            // A tail that didn't get through the previous row has ended and isn't taken up again.
            if (tail.rows != rows - 1)
                continue;
            Span next{INT32_MAX, INT32_MIN};
            // Equal ends count as touching, so a stroke may go on diagonally: 10 to 12, then 12 to
            // 14.
            for (const Span& stroke : row.strokes)
                if (stroke.left <= tail.last.right && tail.last.left <= stroke.right)
                    next = {std::min(next.left, stroke.left), std::max(next.right, stroke.right)};
            if (next.left > next.right) {
                // Behind a rule the stroke may go on, so the row counts and `last` stays. Without
                // one the count falls behind, which ends the tail.
                tail.rows += row.hasRule;
                continue;
            }
            const int y = edge + step * rows;
            const RECT ink{next.left, y, next.right, y + 1};
            if (std::ranges::any_of(staying, [&](const RECT& letter) { return overlap(letter, ink); }))
                continue;
            UnionRect(&tail.place, &tail.place, &ink);
            tail.last = next;
            tail.rows = rows;
        }
    }
    std::vector<RECT> found;
    // With a `reach` of 3, ink in rows 1 and 2 is a tail, but one that gets through row 3 as well
    // is dropped.
    for (const Tail& tail : tails)
        if (!IsRectEmpty(&tail.place) && tail.rows < reach)
            found.push_back(tail.place);
    return found;
}

int LevelInk::countIn(const RECT& area) const {
    int count = 0;
    for (int y = area.top; y < area.bottom; ++y)
        for (int x = area.left; x < area.right; ++x)
            count += isInk(x, y);
    return count;
}

RECT LevelInk::boundsIn(const RECT& area) const {
    // UnionRect ignores an empty rectangle, so the first dot replaces this one; without ink it
    // stays empty.
    RECT ink{};
    for (int y = area.top; y < area.bottom; ++y)
        for (int x = area.left; x < area.right; ++x)
            if (const RECT dot{x, y, x + 1, y + 1}; isInk(x, y))
                UnionRect(&ink, &ink, &dot);
    return ink;
}

} // namespace engine
