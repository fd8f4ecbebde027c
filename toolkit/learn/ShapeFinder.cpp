#include "toolkit/learn/ShapeFinder.h"

#include "toolkit/kernel/Characters.h"

#include <algorithm>
#include <cstdlib>

namespace learn {

namespace {

constexpr double largestDifference = 0.10;
constexpr int mostLettersOfAShape = 5;
constexpr size_t longestCorrection = 31; // a learn object counts a run in five bits

// Size tells "o" from "O" and a dot from a blot, so only nearly equal sizes are compared at all.
bool isAbout(int length, int expected) { return std::abs(length - expected) <= 1 + expected / 8; }

// An "l" looks like an "I", so likeness alone must not replace what may well have been read rightly.
bool mayReplace(const Shape& shape, std::span<const PlacedLetter> read) {
    const auto has = [](Trust trust) {
        return [=](const PlacedLetter& letter) { return letter.trust == trust; };
    };
    return std::ranges::none_of(read, has(Trust::Certain)) &&
           (std::ranges::all_of(read, has(Trust::Doubtful)) ||
            std::ranges::equal(read, shape.misread, {}, &PlacedLetter::unit));
}

} // namespace

ShapeFinder::ShapeFinder(const store::Picture& blackWhite, const TrainingSet& set)
    : page(blackWhite.pixels()), dpi{blackWhite.xDpi, blackWhite.yDpi}, set(set) {}

SIZE ShapeFinder::sizeHere(const Shape& shape) const {
    return {MulDiv(shape.glyph->width(), dpi.cx, shape.dpi.cx),
            MulDiv(shape.glyph->height(), dpi.cy, shape.dpi.cy)};
}

const Shape* ShapeFinder::nearest(const Glyph& glyph) const {
    const Shape* best = nullptr;
    double least = largestDifference;
    for (const Shape& shape : set.shapes()) {
        const SIZE size = sizeHere(shape);
        if (glyph.isEmpty() || !isAbout(glyph.width(), size.cx) || !isAbout(glyph.height(), size.cy))
            continue;
        if (const double found = difference(glyph, *shape.glyph); found <= least) {
            least = found;
            best = &shape;
        }
    }
    return best;
}

// Spares cutting out the ink of places that are far too wide or too narrow for every shape.
bool ShapeFinder::couldHold(const RECT& place) const {
    const int64_t width = int64_t(place.right) - place.left;
    return std::ranges::any_of(set.shapes(), [&](const Shape& shape) {
        const SIZE size = sizeHere(shape);
        return width >= size.cx * 3 / 4 - 1 && width <= size.cx + size.cy;
    });
}

std::optional<ShapeFinder::Match> ShapeFinder::matchWhole(const RECT& place) const {
    if (!couldHold(place))
        return std::nullopt;
    // A letter that touches its neighbour was learned as its rectangle cuts it, so that is tried too.
    for (const int reach : {usualReach(place), 0}) {
        const Glyph glyph = glyphWithin(page, place, reach);
        if (const Shape* const shape = nearest(glyph))
            return Match{shape, glyph.place()};
        if (const RECT& ink = glyph.place(); ink.left >= place.left && ink.right <= place.right &&
                                             ink.top >= place.top && ink.bottom <= place.bottom)
            break; // nothing was cut off
    }
    return std::nullopt;
}

// Two letters that touch and were read as one: cuts where a learned shape would end. Letters touch in few
// places; what is inked from top to bottom is a thick stem, not two thin ones.
std::vector<ShapeFinder::Match> ShapeFinder::matchHalves(const RECT& place) const {
    const RECT ink = glyphWithin(page, place).place();
    const int height = ink.bottom - ink.top;
    const auto isJoint = [&](int x) { return page.countInk({x - 1, ink.top, x + 1, ink.bottom}) <= height; };
    std::vector<int> tried;
    for (const Shape& shape : set.shapes()) {
        const SIZE size = sizeHere(shape);
        const int cut = ink.left + size.cx;
        if (cut >= ink.right - 2 || size.cy > height + 2 || std::ranges::count(tried, cut) || !isJoint(cut))
            continue;
        tried.push_back(cut);
        if (const auto left = matchWhole({ink.left, ink.top, cut, ink.bottom}))
            if (const auto right = matchWhole({cut, ink.top, ink.right, ink.bottom}))
                return {*left, *right};
    }
    return {};
}

std::vector<Correction> ShapeFinder::recheck(std::span<const PlacedLetter> letters, HART only) const {
    std::vector<Correction> corrections;
    for (int first = 0, count = 1; first < std::ssize(letters); first += count) {
        std::vector<Match> matches;
        std::span<const PlacedLetter> read;
        for (count = std::min(mostLettersOfAShape, int(letters.size()) - first);; --count) {
            read = letters.subspan(size_t(first), size_t(count));
            const auto place = placeOf(read);
            const auto whole = place ? matchWhole(*place) : std::nullopt;
            if (whole && mayReplace(*whole->shape, read))
                matches = {*whole};
            else if (place && !whole && count == 1 && read[0].trust == Trust::Doubtful)
                matches = matchHalves(*place);
            if (!matches.empty() || count == 1)
                break;
        }

        Correction correction{first, count, {}};
        bool isWanted = false;
        for (const Match& match : matches) {
            std::ranges::copy(spread(match.shape->text, match.place), std::back_inserter(correction.letters));
            isWanted |= only == 0 || match.shape->handle == only;
        }
        if (isWanted && correction.letters.size() <= longestCorrection &&
            !std::ranges::equal(read, correction.letters, {}, &PlacedLetter::unit, &PlacedLetter::unit))
            corrections.push_back(std::move(correction));
    }
    return corrections;
}

std::optional<RECT> placeOf(std::span<const PlacedLetter> letters) {
    std::optional<RECT> all;
    for (const auto& [unit, place, trust] : letters) {
        if (ChrUIsSpace(unit) || place.right <= place.left || place.bottom <= place.top)
            return std::nullopt;
        all = !all ? place
                   : RECT{std::min(all->left, place.left), std::min(all->top, place.top),
                          std::max(all->right, place.right), std::max(all->bottom, place.bottom)};
    }
    return all;
}

std::vector<PlacedLetter> spread(std::u16string_view text, const RECT& place) {
    const int count = int(text.size());
    const auto edge = [&](int index) { return place.left + (place.right - place.left) * index / count; };
    std::vector<PlacedLetter> letters;
    for (int i = 0; i < count; ++i)
        letters.push_back(
            {text[size_t(i)], {edge(i), place.top, std::max(edge(i + 1), edge(i) + 1), place.bottom}});
    return letters;
}

} // namespace learn
