#include "toolkit/kernel/reading/Columns.h"

#include "toolkit/kernel/reading/Letters.h"
#include "toolkit/kernel/reading/Measure.h"

namespace reading {
namespace {

struct Piece {
    RECT box;
    int base; // on which its letters stand
};

using Pieces = std::vector<Piece>;

LONG topOf(const Piece& piece) { return piece.box.top; }

bool isIn(const RECT& box, const RECT& region) {
    const POINT centre = centreOf(box);
    return centre.x >= region.left && centre.x < region.right && centre.y >= region.top &&
           centre.y < region.bottom;
}

// White strips are the largest empty rectangles between the words that cannot grow any further.
class Strips {
public:
    explicit Strips(const Cutout& sheet)
        : letters(lettersOn(sheet.ink, lowestLetter(sheet.dpi) / 2, sheet.dpi)) {
        std::erase_if(letters, [&](const RECT& letter) { return widthOf(letter) > 2 * sheet.dpi; });
        std::ranges::sort(letters, {}, &RECT::left);
        std::vector<int> heights;
        std::ranges::transform(letters, std::back_inserter(heights), heightOf);
        height = median(std::move(heights));
        const double slant = straighteningAngleOfList(sheet.ink, sheet.dpi);
        words = piecesWithGaps(height / 2);
        lines = piecesWithGaps(narrowest());
        std::erase_if(lines, [&](const Piece& line) { return 3 * heightOf(line.box) < 2 * height; });
        for (Piece& line : lines) // a page of a few words only may not have been straightened
            line.base += int(slant * centreOf(line.box).x);
    }

    void part(const RECT& region, std::vector<Part>& parts) const {
        const RECT texts = bestStrip(region, false),
                   list = IsRectEmpty(&texts) ? bestStrip(region, true) : RECT{};
        const RECT& strip = IsRectEmpty(&texts) ? list : texts;
        if (IsRectEmpty(&strip)) {
            parts.push_back({region, false});
            return;
        }
        const auto partInner = [&](const RECT& inner) {
            if (std::ranges::any_of(words, [&](const Piece& word) { return isIn(word.box, inner); }))
                part(inner, parts);
        };
        partInner({region.left, region.top, region.right, strip.top});
        LONG top = strip.top;
        if (!IsRectEmpty(&list))
            parts.push_back({{region.left, top, region.right, list.bottom}, true});
        else
            for (const LONG bottom : endsOfItems(strip, region)) {
                partInner({region.left, top, centreOf(strip).x, bottom});
                partInner({centreOf(strip).x, top, region.right, bottom});
                top = bottom;
            }
        partInner({region.left, strip.bottom, region.right, region.bottom});
    }

private:
    int narrowest() const { return 3 * height / 2; }

    Pieces piecesWithGaps(int widest) const {
        Pieces pieces;
        std::vector<std::vector<int>> bottoms;
        for (const RECT& letter : letters) {
            const auto piece = std::ranges::find_if(pieces, [&](const Piece& piece) {
                return letter.left - piece.box.right < widest && areLevel(piece.box, letter);
            });
            const auto i = size_t(piece - pieces.begin());
            if (piece == pieces.end()) {
                pieces.push_back({letter, 0});
                bottoms.emplace_back();
            } else {
                piece->box = united(piece->box, letter);
            }
            if (2 * heightOf(letter) > height) // not the dot on an i
                bottoms[i].push_back(letter.bottom);
        }
        for (size_t i = 0; i < pieces.size(); ++i) { // some letters and many figures reach below
            std::ranges::sort(bottoms[i]);
            pieces[i].base = bottoms[i].empty() ? pieces[i].box.bottom : bottoms[i][bottoms[i].size() / 8];
        }
        return pieces;
    }

    // The tallest one that parts texts, or the entries of a list.
    RECT bestStrip(const RECT& region, bool ofList) const {
        std::vector<RECT> own;
        for (const Piece& word : words)
            if (isIn(word.box, region))
                own.push_back(word.box);
        std::ranges::sort(own, {}, &RECT::left);
        RECT best{};
        for (const RECT& word : own) {
            RECT strip{word.right, region.top, 0, region.bottom};
            const int middle = centreOf(word).y;
            for (const RECT& other : own) {
                if (&other == &word || other.right <= strip.left ||
                    !(other.top < strip.bottom && strip.top < other.bottom))
                    continue;
                strip.right = other.left;
                if (widthOf(strip) >= narrowest() && heightOf(strip) > std::max(heightOf(best), 3 * height))
                    if (const RECT used = usedPart(strip, region, ofList); heightOf(used) > heightOf(best))
                        best = used;
                if (other.top <= middle && other.bottom > middle)
                    break;
                (other.bottom <= middle ? strip.top : strip.bottom) =
                    other.bottom <= middle ? other.bottom : other.top;
            }
        }
        return best;
    }

    // As far down as texts stand beside the strip; empty when it parts none. A wide gap on both sides ends
    // them.
    RECT usedPart(const RECT& strip, const RECT& region, bool ofList) const {
        const Pieces left = linesBeside(strip, region, true), right = linesBeside(strip, region, false);
        Pieces all = left;
        all.insert(all.end(), right.begin(), right.end());
        std::ranges::sort(all, {}, topOf);
        RECT best{};
        for (size_t i = 0; i < all.size();) {
            RECT group = all[i].box;
            while (++i < all.size() && all[i].box.top - group.bottom <= 5 * height)
                group = united(group, all[i].box);
            const auto partOf = [&](const Pieces& side) {
                Pieces part;
                std::ranges::copy_if(side, std::back_inserter(part),
                                     [&](const Piece& line) { return overlapDown(line.box, group); });
                return part;
            };
            if (heightOf(group) <= heightOf(best) ||
                !isParting(partOf(left), partOf(right), widthOf(strip), ofList))
                continue;
            const int top = freeLine(region, group.top, std::max(strip.top - height / 2, region.top)),
                      bottom =
                          freeLine(region, group.bottom, std::min(strip.bottom + height / 2, region.bottom));
            if (top >= 0 && bottom >= 0)
                best = {strip.left, top, strip.right, bottom};
        }
        return best;
    }

    // From there, upwards or downwards, the first height at which no word would be cut; or -1.
    int freeLine(const RECT& region, int from, int to) const {
        const auto isCut = [&](const Piece& word, int y) {
            return isIn(word.box, region) && word.box.top < y && word.box.bottom > y;
        };
        for (int y = from;; y += to < from ? -1 : 1) {
            if (std::ranges::none_of(words, [&](const Piece& word) { return isCut(word, y); }))
                return y;
            if (y == to)
                return -1;
        }
    }

    // From the top. What stands apart from a line by no more than a wide blank is part of it.
    Pieces linesBeside(const RECT& strip, const RECT& region, bool atLeft) const {
        const RECT side = atLeft ? RECT{region.left, strip.top, strip.left + 1, strip.bottom}
                                 : RECT{strip.right - 1, strip.top, region.right, strip.bottom};
        Pieces found, nearest;
        std::ranges::copy_if(lines, std::back_inserter(found), [&](const Piece& line) {
            return isIn(line.box, side) &&
                   (atLeft ? line.box.right <= side.right : line.box.left >= side.left);
        });
        std::ranges::sort(found, {},
                          [&](const Piece& line) { return atLeft ? -line.box.right : line.box.left; });
        for (const Piece& line : found) {
            const auto near = std::ranges::find_if(
                nearest, [&](const Piece& other) { return areLevel(line.box, other.box); });
            if (near == nearest.end())
                nearest.push_back(line);
            else if (std::max(line.box.left - near->box.right, near->box.left - line.box.right) <
                     std::min(widthOf(strip), 3 * height))
                near->box = united(near->box, line.box);
        }
        std::ranges::sort(nearest, {}, topOf);
        return nearest;
    }

    // Long lines that end where the text does stand below each other, unlike those of a list.
    bool isRunningText(const Pieces& side) const {
        const LONG right =
            std::ranges::max(side, {}, [](const Piece& line) { return line.box.right; }).box.right;
        const auto isFull = [&](const Piece& line) {
            return widthOf(line.box) > 18 * height && right - line.box.right < 10 * height;
        };
        size_t followed = 0;
        for (size_t i = 1; i < side.size(); ++i)
            followed += isFull(side[i - 1]) && isFull(side[i]);
        return followed >= 2 && 8 * followed >= side.size();
    }

    static int widthOfMost(const Pieces& side) {
        std::vector<int> widths;
        for (const Piece& line : side)
            widths.push_back(widthOf(line.box));
        return median(std::move(widths));
    }

    // The entries of a list share their base lines, and those of one side are short, unlike an index in
    // columns. So may two columns of running text, and notes beside one.
    bool isParting(const Pieces& left, const Pieces& right, int gap, bool ofList) const {
        const Pieces &fewer = left.size() < right.size() ? left : right,
                     &more = left.size() < right.size() ? right : left;
        if (fewer.size() < 2 || more.size() < 3)
            return false;
        size_t level = 0, stacked = 0;
        for (const Piece& line : fewer) {
            level += std::ranges::any_of(
                more, [&](const Piece& other) { return 3 * std::abs(line.base - other.base) <= height; });
            stacked += std::ranges::any_of(fewer, [&](const Piece& other) {
                return line.box.top > other.box.top && 2 * (line.box.top - other.box.bottom) < 5 * height;
            });
        }
        const int running = isRunningText(left) + isRunningText(right);
        if (ofList)
            return 2 * gap > 5 * height && fewer.size() >= 3 && 5 * level >= 4 * fewer.size() &&
                   running < 2 &&
                   2 * std::min(widthOfMost(left), widthOfMost(right)) <
                       std::max(widthOfMost(left), widthOfMost(right));
        const int shared = std::min(left.back().box.bottom, right.back().box.bottom) -
                           std::max(left[0].box.top, right[0].box.top);
        const bool areNotes = running == 1 && 5 * stacked >= 2 * fewer.size() && 3 * level <= 2 * more.size();
        return 2 * shared >= fewer.back().box.bottom - fewer[0].box.top &&
               ((fewer.size() >= 3 && more.size() >= 5 && (running == 2 || areNotes)) ||
                (gap > 3 * height && 5 * level < 3 * fewer.size()));
    }

    // Notes at the side of a text follow the paragraph beside which they begin.
    std::vector<LONG> endsOfItems(const RECT& strip, const RECT& region) const {
        const Pieces left = linesBeside(strip, region, true), right = linesBeside(strip, region, false);
        const Pieces &notes = left.size() < right.size() ? left : right,
                     &text = left.size() < right.size() ? right : left;
        std::vector<LONG> ends;
        for (size_t i = 1; i < notes.size() && 5 * notes.size() < 4 * text.size() && !isRunningText(notes);
             ++i) {
            const LONG top = notes[i].box.top, above = notes[i - 1].box.bottom;
            const auto first = std::ranges::lower_bound(text, top - height, {}, topOf);
            if (top - above < 3 * height || first == text.begin() || first == text.end())
                continue;
            const LONG textAbove = std::prev(first)->box.bottom, textTop = first->box.top;
            if (std::abs(textTop - top) < height && 5 * (textTop - textAbove) > 6 * height)
                ends.push_back((std::min(top, textTop) + std::max(above, textAbove)) / 2);
        }
        ends.push_back(strip.bottom);
        return ends;
    }

    std::vector<RECT> letters;
    int height = 0; // of most letters
    Pieces words, lines;
};

} // namespace

std::vector<Part> partsOf(const Cutout& sheet) {
    std::vector<Part> parts;
    Strips(sheet).part(sheet.ink.bounds(), parts);
    return parts;
}

} // namespace reading
