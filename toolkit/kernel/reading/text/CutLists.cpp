#include "toolkit/kernel/reading/text/CutLists.h"

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/text/EmptyColumns.h"
#include "toolkit/kernel/reading/text/Paragraphs.h"

#include <algorithm>
#include <climits>

namespace reading {
namespace {

struct Piece {
    Element* text;
    std::vector<Line> rows; // with the tabs that they show by themselves
    const Piece *above = nullptr, *below = nullptr;
};

int distanceBetween(const Piece& above, const Piece& below) {
    return below.rows.front().baseline - above.rows.back().baseline;
}

// From the first row to the next one, or from the last to the one before. A single row goes with the nearest.
int pitchOf(const Piece& piece, bool atEnd) {
    const std::vector<Line>& rows = piece.rows;
    if (rows.size() > 1)
        return atEnd ? rows.back().baseline - rows[rows.size() - 2].baseline
                     : rows[1].baseline - rows[0].baseline;
    return std::min(piece.above ? distanceBetween(*piece.above, piece) : INT_MAX,
                    piece.below ? distanceBetween(piece, *piece.below) : INT_MAX);
}

// Whether an entry of each begins or ends at the same place.
bool shareColumn(const Line& above, const Line& below) {
    const int tolerance = std::max(above.size, below.size) / 3;
    const auto isNear = [&](int edge, int other) { return std::abs(edge - other) <= tolerance; };
    const std::vector<RECT> others = entriesBehindTabs(below);
    return std::ranges::any_of(entriesBehindTabs(above), [&](const RECT& entry) {
        return std::ranges::any_of(others, [&](const RECT& other) {
            return isNear(entry.left, other.left) || isNear(entry.right, other.right);
        });
    });
}

// The rows of a list stand at equal distances. Two lists are farther apart.
bool goesOn(const Piece& piece) {
    constexpr int farthest = 3; // times the type size
    const Piece* const next = piece.below;
    if (!next || next->above != &piece)
        return false;
    const int distance = distanceBetween(piece, *next);
    const auto isEven = [&](int pitch) { return 12 * std::abs(distance - pitch) <= pitch; };
    return distance <= farthest * piece.rows.back().size && isEven(pitchOf(piece, true)) &&
           isEven(pitchOf(*next, false)) && shareColumn(piece.rows.back(), next->rows.front());
}

std::vector<Piece> piecesIn(std::vector<Element>& elements) {
    std::vector<Piece> pieces;
    for (Element& text : elements) {
        const bool isFound = text.zone == 0 && IsRectEmpty(&text.frame) && !text.shape.IsIrregular();
        if (!isFound || text.direction != LLE_DIRECTION_HORIZONTAL || text.lines.empty())
            continue;
        std::vector<Line> rows = text.lines;
        findTabs(rows);
        if (hasTabs(rows.front()) && hasTabs(rows.back()))
            pieces.push_back({&text, std::move(rows)});
    }
    std::ranges::sort(pieces, {}, [](const Piece& piece) { return piece.rows.front().baseline; });
    for (auto piece = pieces.begin(); piece != pieces.end(); ++piece) {
        const Line& last = piece->rows.back();
        const auto below = std::find_if(piece + 1, pieces.end(), [&](const Piece& other) {
            const Line& first = other.rows.front();
            return first.baseline > last.baseline + last.size / 2 && overlapAcross(first.box, last.box);
        });
        if (below == pieces.end())
            continue;
        piece->below = &*below;
        if (!below->above || distanceBetween(*piece, *below) < distanceBetween(*below->above, *below))
            below->above = &*piece;
    }
    return pieces;
}

// A total may stand farther to the right than the other rows. Its tabs, too, count from where the list
// begins.
void findTabsIn(const std::vector<Element*>& texts) {
    std::vector<Line> list;
    for (const Element* const text : texts)
        list.insert(list.end(), text->lines.begin(), text->lines.end());
    findItems(list);
    findTabs(list);
    auto row = std::move_iterator(list.begin());
    for (Element* const text : texts) {
        RECT place = text->shape.bound;
        place.left -= boundsOf(text->lines).left;
        for (Line& line : text->lines)
            line = *row++;
        place.left += boundsOf(text->lines).left;
        text->shape = place;
        text->hasTabs = true;
    }
}

} // namespace

void findTabsOfCutLists(std::vector<Element>& elements) {
    const std::vector<Piece> pieces = piecesIn(elements);
    for (const Piece& first : pieces) {
        if (first.above && goesOn(*first.above))
            continue;
        std::vector<Element*> list{first.text};
        for (const Piece* piece = &first; goesOn(*piece); piece = piece->below)
            list.push_back(piece->below->text);
        if (list.size() > 1)
            findTabsIn(list);
    }
}

} // namespace reading
