/*
 * Looks for the small turn at which the places of the letters cover the most ink of the picture.
 * InkUnderLetters picks a sample of places and counts the ink under them for a given angle;
 * fittingTurn() first leaves out pages that fit already, then searches coarsely and again finely
 * around the best angle. An empty Turn means that nothing needs turning, while nullopt means that
 * even the best angle leaves too many letters without ink.
 */
#include "toolkit/engine/redaction/FittingTurn.h"

#include "toolkit/engine/tree/Words.h"

#include <algorithm>
#include <numbers>

using namespace store;

namespace engine {
namespace {

class InkUnderLetters {
public:
    InkUnderLetters(const PageTree& tree, const Picture& picture)
        : picture(picture), ink(picture.blackWhite()->pixels()) {
        constexpr size_t enough = 800;
        for (const ParagraphPlace& place : tree.paragraphs())
            for (const LLELetter& letter : place.paragraph->letters)
                if (letter.hasPlace() && isWordLetter(letter.unit))
                    places.push_back(letter.place);
        // With 2000 letters the step is 3, and 667 places move to the front. A place is never
        // taken from before its target, so none is overwritten before it is read.
        const size_t step = places.size() / enough + 1;
        for (size_t i = 0; i * step < places.size(); ++i)
            places[i] = places[i * step];
        places.resize((places.size() + step - 1) / step);
    }

    size_t letters() const { return places.size(); }
    // Whose ink reaches all four sides, as where they were read.
    size_t fitting() const {
        const auto fits = [&](const RECT& place) {
            const RECT area = picture.inPixels(place);
            // At 300 dpi the rim is 3 pixels; low resolutions still get 1.
            const int rim = std::max(picture.yDpi / 100, 1);
            return ink.countInk({area.left, area.top, area.right, area.top + rim}) > 0 &&
                   ink.countInk({area.left, area.bottom - rim, area.right, area.bottom}) > 0 &&
                   ink.countInk({area.left, area.top, area.left + rim, area.bottom}) > 0 &&
                   ink.countInk({area.right - rim, area.top, area.right, area.bottom}) > 0;
        };
        return size_t(std::ranges::count_if(places, fits));
    }
    Turn turn(double degrees) const {
        return Turn::straightening(degrees * std::numbers::pi / 180, picture.sizeInTwips());
    }
    int64_t count(double degrees) const {
        int64_t sum = 0;
        for (const RECT& place : places)
            sum += inkIn(turn(degrees).of(place));
        return sum;
    }
    size_t withInk(double degrees) const {
        return size_t(std::ranges::count_if(
            places, [&](const RECT& place) { return inkIn(turn(degrees).of(place)) > 0; }));
    }

private:
    int64_t inkIn(const RECT& place) const { return int64_t(ink.countInk(picture.inPixels(place))); }

    const Picture& picture;
    const Pixels ink;
    std::vector<RECT> places;
};

} // namespace

std::optional<Turn> fittingTurn(const PageTree& tree, const Picture& picture) {
    constexpr double farthest = 8, step = 0.25, finest = 0.05; // degrees
    constexpr size_t fewestLetters = 20;                       // tell a turn from chance
    const InkUnderLetters ink(tree, picture);
    if (ink.letters() < fewestLetters || 3 * ink.fitting() > 2 * ink.letters())
        return Turn(); // also where black bars have more ink than letters
    double best = 0;
    int64_t most = ink.count(0);
    const int64_t now = most;
    const auto search = [&](double from, double to, double by) {
        // A tie changes nothing, so the angle found first stays, and 0 is there to begin with.
        for (double degrees = from; degrees <= to; degrees += by)
            if (const int64_t count = ink.count(degrees); count > most) {
                most = count;
                best = degrees;
            }
    };
    search(-farthest, farthest, step);
    // Both ends are worked out from the coarse result before the search moves `best` again.
    search(best - step, best + step, finest);
    // If 960 pixels are covered now and 1000 at best, 20 * 960 exceeds 19 * 1000 and the page
    // stays unturned.
    if (20 * now >= 19 * most) // they lie on it as well as they can
        best = 0;
    // Asked for the angle finally chosen, also for 0: of 100 letters, at least 90 must have some
    // ink.
    if (10 * ink.withInk(best) < 9 * ink.letters())
        return std::nullopt;
    return best == 0 ? Turn() : ink.turn(best);
}

} // namespace engine
