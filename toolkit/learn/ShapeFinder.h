// Finding learned shapes among the letters of a page.
#pragma once

#include "toolkit/learn/TrainingSet.h"
#include "toolkit/learn/Trust.h"
#include "toolkit/store/Picture.h"

namespace learn {

// A letter as it was read. `place` is in pixels; it is empty for a letter that has no picture.
struct PlacedLetter {
    char16_t unit;
    RECT place;
    Trust trust = Trust::Unsure;
};

// The letters from `first` on, `count` of them, are really `letters`.
struct Correction {
    int first, count;
    std::vector<PlacedLetter> letters;
};

class ShapeFinder {
public:
    ShapeFinder(const store::Picture& blackWhite, const TrainingSet& set);

    // The shape that is most like the glyph, if any is near enough. Of equal ones the newest.
    const Shape* nearest(const Glyph& glyph) const;
    // Tries neighbouring letters together, each alone, and the halves of doubtful ones apart. With `only`,
    // corrections that other shapes would make are left out. The result is ordered and has no overlaps.
    std::vector<Correction> recheck(std::span<const PlacedLetter> letters, HART only = 0) const;

private:
    struct Match {
        const Shape* shape;
        RECT place;
    };
    SIZE sizeHere(const Shape& shape) const;
    bool couldHold(const RECT& place) const;
    std::optional<Match> matchWhole(const RECT& place) const;
    std::vector<Match> matchHalves(const RECT& place) const;

    const store::Pixels page;
    const SIZE dpi;
    const TrainingSet& set;
};

// The rectangle around the letters; nothing when one of them is a blank or has no picture.
std::optional<RECT> placeOf(std::span<const PlacedLetter> letters);
// The text's letters side by side within `place`.
std::vector<PlacedLetter> spread(std::u16string_view text, const RECT& place);

} // namespace learn
