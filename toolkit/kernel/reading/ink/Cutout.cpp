/*
 * Turns a picture into the grey and black-and-white images that the reading works on, and keeps
 * track of where their pixels lie on the page. The constructor scales the picture, smooths printed
 * dots, estimates the resolution and removes desk and specks. The other methods return changed
 * copies: cut out, turned, straightened, or with light print made dark. `origin` and `across` lead
 * from pixels to twips on the page, and whatever moves or turns the images has to change them too.
 * `frame` is the part of the images without the added margin.
 */
#include "toolkit/kernel/reading/ink/Cutout.h"

#include "toolkit/kernel/reading/ink/Groups.h"
#include "toolkit/kernel/reading/ink/InvertedParts.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Panels.h"
#include "toolkit/kernel/reading/ink/Paper.h"
#include "toolkit/kernel/reading/ink/Photographs.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/kernel/reading/ink/Tints.h"
#include "toolkit/store/PaperSize.h"

#include <algorithm>
#include <bitset>
#include <cmath>
#include <map>
#include <numbers>
#include <numeric>

namespace reading {
namespace {

constexpr int longestSide = 32000; // of the recognition library

// An image without pixels counts as a lack of memory, so that later steps needn't check for one.
const Pixels& needed(const Pixels& pixels) {
    if (!pixels)
        throw std::bad_alloc();
    return pixels;
}

// Where copiers, faxes and magazines have printed grey as dots, and how far to smooth so that they merge into
// a tint. Print elsewhere on the page stays sharp.
struct Screen {
    std::vector<RECT> areas;
    int reach = 1;

    // Areas that overlap count twice. It only serves to compare two screens.
    int64_t area() const {
        return std::accumulate(areas.begin(), areas.end(), int64_t(0),
                               [](int64_t sum, const RECT& each) { return sum + areaOf(each); });
    }
};

// Fine screens have a dot for 15 to 150 pixels, grainy photographs and newspapers of few dots to the inch one
// for 500.
bool isFull(int64_t dots, int64_t area) {
    constexpr int mostPixelsForEach = 250;
    // A square of 48 by 48 pixels has 2304, so ten dots fill it and nine don't.
    return mostPixelsForEach * dots > area;
}

// A part of the page. Dotted lines cross it, also each other, and a screen fills it. Small print of few
// pixels falls into some dots, too, but has letters.
struct Square {
    static constexpr int side = 48, cellsAcross = 4;
    int dots = 0, letters = 0;
    std::bitset<cellsAcross * cellsAcross> dottedCells;

    void addDot(const RECT& dot) {
        // Cells are 12 pixels wide: place 61 is 13 within its square and falls into cell 1.
        const auto cellOf = [](LONG place) { return place % side * cellsAcross / side; };
        ++dots;
        dottedCells.set(size_t(cellOf(dot.top) * cellsAcross + cellOf(dot.left)));
    }
    bool isScreened() const {
        constexpr int fewestForLetter = 12;
        // Twelve of the sixteen cells must have a dot. Two dotted lines that cross fill only
        // seven, however many dots they have.
        return isFull(dots, side * side) && dots > fewestForLetter * letters &&
               4 * dottedCells.count() >= 3 * dottedCells.size();
    }
};

Screen fineScreenOn(const std::vector<RECT>& pieces, const RECT& page, int largestDot) {
    constexpr int side = Square::side, lowestLetter = 5;
    std::map<std::pair<LONG, LONG>, Square> squares;
    for (const RECT& piece : pieces) {
        // A piece belongs to the square of its upper left corner, even if it reaches into others.
        Square& square = squares[{piece.left / side, piece.top / side}];
        if (longerSideOf(piece) <= largestDot)
            square.addDot(piece);
        else
            square.letters += heightOf(piece) >= lowestLetter;
    }
    std::erase_if(squares, [](const auto& square) { return !square.second.isScreened(); });
    // Once screened squares cover more than half of the page, all of it is smoothed.
    if (2 * side * side * int64_t(squares.size()) > areaOf(page)) // in darker parts its dots touch
        return {{page}};
    Screen screen;
    for (const auto& [place, square] : squares) {
        const auto [column, row] = place;
        const RECT own{column * side, row * side, (column + 1) * side, (row + 1) * side};
        screen.areas.push_back(common(grown(own, side / 2), page)); // the next one may have fewer
    }
    return screen;
}

Screen screenOn(const Pixels& ink) {
    // Coarse dots are as large as the letters of a coarse scan, but no page has so many letters.
    constexpr int fine = 3, coarse = 8, coarseReach = 4;
    constexpr int64_t mostLetters = 40000;
    const RECT page = ink.bounds();
    const std::vector<RECT> pieces = blobsOf(ink);
    const auto dotsUpTo = [&](int largest) {
        return int64_t(
            std::ranges::count_if(pieces, [&](const RECT& piece) { return longerSideOf(piece) <= largest; }));
    };
    // The page as a whole must have enough dots before single squares are looked at, so a small
    // screen on an otherwise clean page stays as it is.
    if (isFull(dotsUpTo(fine), areaOf(page)))
        return fineScreenOn(pieces, page, fine);
    const int64_t dots = dotsUpTo(coarse);
    return dots > mostLetters && isFull(dots, areaOf(page)) ? Screen{{page}, coarseReach} : Screen{};
}

RECT rounded(double left, double top, double right, double bottom) {
    return {LONG(std::lround(left)), LONG(std::lround(top)), LONG(std::lround(right)),
            LONG(std::lround(bottom))};
}

} // namespace

Cutout::Cutout(const store::Picture& picture, Colours colours) {
    constexpr int specksPerSquareInch = 15, mostSmoothings = 3, screenDpi = 96, pale = 200, white = 255;
    const SIZE twips = picture.sizeInTwips();
    const int longestTwips = std::max({twips.cx, twips.cy, 1});
    // The finer of both resolutions is used in both directions, so a fax of 204 by 98 dpi gets
    // square pixels without losing any. The limit keeps the longest side within what the library
    // takes: a sheet of 100 inches gets 320 dpi at most.
    const int resolution =
        std::min(std::max(picture.xDpi, picture.yDpi), MulDiv(longestSide, 1440, longestTwips));
    const SIZE size{std::max(1, MulDiv(picture.width(), resolution, picture.xDpi)),
                    std::max(1, MulDiv(picture.height(), resolution, picture.yDpi))};
    page = {0, 0, twips.cx, twips.cy};
    // Twips for a step of one pixel to the right, 4.8 at 300 dpi. This follows the size that the
    // picture claims.
    across = {1440.0 / resolution, 0};
    frame = {0, 0, size.cx, size.cy};
    const SIZE believable = store::believableDpi(picture);
    // Unlike `across`, this tells how large print is likely to be in pixels. It may differ from
    // the resolution above and is corrected further below, without moving any place on the page.
    dpi = std::max(resolution, int(std::max(believable.cx, believable.cy)));
    Pixels pixels = colours == Colours::AsInk
                        ? picture.pixels()
                        : withPaleColours(picture.pixels(), colours == Colours::Pale ? pale : white);
    // Works on the current `pixels`, so it must run again whenever they are replaced.
    const auto prepare = [&] {
        grey = needed(withWhitePaper(pixels.evenlyLit().scaled(size)));
        ink = needed(grey.blackWhite());
    };
    prepare();
    const Pixels sharpGrey = grey, sharpInk = ink;
    const Screen found = screenOn(ink);
    Screen screen = found;
    for (int i = 0; i < mostSmoothings && !screen.areas.empty(); ++i) {
        // The areas are in pixels of the scaled picture, so it has to be scaled before it is
        // smoothed. Each round goes on from the last one, and from the screen that is still found.
        pixels = smoothedWithin(screen.areas, pixels.scaled(size), screen.reach);
        prepare();
        screen = screenOn(ink);
    }
    // If more than half of the screened area is left, smoothing has only blurred the print, and
    // the sharp images come back. Without any screen both areas are 0 and nothing changes.
    if (2 * screen.area() > found.area()) { // its dots don't merge
        grey = sharpGrey;
        ink = sharpInk;
    }
    // A guessed resolution is only ever lowered here. One of 96 dpi or less is raised if the
    // letters suggest more than one and a half times as much: from 96 to 200, but not to 140.
    if (picture.hasGuessedDpi())
        dpi = std::min(dpi, dpiByLetters(ink).value_or(dpi));
    else if (const int printed = dpi > screenDpi ? 0 : dpiByLetters(ink).value_or(0); 2 * printed > 3 * dpi)
        dpi = printed; // a scan that a program has marked as a screen's
    if (const Pixels desk = deskOn(ink, dpi)) {
        *this = without(desk);
    } else if (4 * ink.countInk(frame) > areaOf(frame)) { // even light has left the grain of a desk
        // Taken from the picture itself, as evening out the light may have hidden how dark the
        // desk is.
        const Pixels shades = needed(picture.pixels().inDepth(8).scaled(size));
        if (const Pixels grain = deskOn(darkPartsOf(shades), dpi)) {
            *this = without(grain);
            dpi = std::max(dpi, dpiByLetters(ink).value_or(dpi)); // the sheet may be as small as a receipt
        }
    }
    // A few specks do no harm, and may be fine print.
    const std::vector<RECT> specks = specksOf(ink, dpi);
    // In 64 bits, as the product may exceed an int. A page of 2550 by 3300 pixels at 300 dpi may
    // keep 1402 specks; with one more, all are removed.
    if (int64_t(specks.size()) * dpi * dpi > specksPerSquareInch * areaOf(frame))
        *this = without(specks);
}

// Everything but the images is copied, also their position. Images of another size or place need a
// new `origin` and `frame` from the caller.
Cutout Cutout::with(Pixels newGrey, Pixels newInk) const {
    Cutout result = *this;
    result.grey = needed(newGrey);
    result.ink = needed(newInk);
    return result;
}

Cutout Cutout::without(std::span<const RECT> areas) const {
    return areas.empty() ? *this : with(grey.whitened(areas), ink.whitened(areas));
}

Cutout Cutout::without(const Pixels& mask) const { return with(grey.whitened(mask), ink.whitened(mask)); }

// Both cutouts must share the same pixel grid, as `place` is used for either.
Cutout Cutout::withPartOf(const Cutout& other, const RECT& place) const {
    const POINT corner{place.left, place.top};
    return with(grey.with(other.grey.part(place), corner), ink.with(other.ink.part(place), corner));
}

Cutout Cutout::within(std::span<const RECT> areas) const {
    RECT bounds{};
    for (const RECT& area : areas)
        bounds = united(bounds, common(area, grey.bounds()));
    const int margin = std::max(4, dpi / 8); // shows whose the ink at the edge is, and the library needs it
    const RECT outer = grown(bounds, margin);
    std::vector<RECT> inner(areas.begin(), areas.end());
    for (RECT& area : inner)
        OffsetRect(&area, -outer.left, -outer.top);
    // Pieces that belong to the surroundings are removed before the cut; otherwise parts of them
    // that reach into the areas would be read as signs.
    const Pixels surroundings = ink.part(outer), foreign = blobsOutside(surroundings, inner);
    Cutout result = with(grey.part(outer).whitened(foreign).onlyWithin(inner),
                         surroundings.whitened(foreign).onlyWithin(inner));
    result.origin = toPage({double(outer.left), double(outer.top)});
    result.isWholePage = false;
    // The margin isn't part of what was asked for, so it is left out of the frame.
    result.frame = grown(result.grey.bounds(), -margin);
    return result;
}

Cutout Cutout::fewLines(ptrdiff_t enoughLetters) const {
    std::vector<RECT> letters = lettersOn(ink, lowestLetter(dpi), highestPrint(dpi));
    std::ranges::sort(letters, {}, &RECT::top);
    if (std::ssize(letters) <= enoughLetters)
        return *this;
    // The middle of the page is taken, in its full width. Of 100 letters with 40 enough, it
    // reaches from the letter at 30 to that at 70. The index stays valid because there are more
    // letters than enough.
    const auto first = letters.begin() + (std::ssize(letters) - enoughLetters) / 2;
    return within(RECT{frame.left, first->top, frame.right, first[enoughLetters].bottom});
}

Cutout Cutout::rotatedInto(const Pixels& newGrey, const Pixels& newInk, double radians) const {
    Cutout result = with(newGrey, newInk);
    const double cosine = std::cos(radians), sine = std::sin(radians);
    // The images turn to the right, so their axes turn to the left on the page. After a quarter, a
    // step to the right in pixels leads up the page.
    result.across = {across.x * cosine + across.y * sine, across.y * cosine - across.x * sine};
    // The centre stays in place. First `origin` is set to where the old centre lies, then moved
    // back by half the new size along the new axes; the second step needs the result of the first.
    result.origin = toPage({grey.width() / 2.0, grey.height() / 2.0});
    result.origin = result.toPage({-newGrey.width() / 2.0, -newGrey.height() / 2.0});
    return result;
}

Cutout Cutout::turned(int quarters) const {
    Cutout result = rotatedInto(grey.turned(quarters, false), ink.turned(quarters, false),
                                quarters * std::numbers::pi / 2);
    if (quarters % 2) // its margins are equal
        result.frame = {frame.top, frame.left, frame.bottom, frame.right};
    return result;
}

Cutout Cutout::straightened(double angle) const {
    // Where a photograph reaches the paper's edge, page analysis may read columns across each other once
    // white wedges stand beside it; lines that slant so little can be read as they are.
    constexpr double smallAngle = 0.5 * std::numbers::pi / 180;
    if (angle == 0 || (std::abs(angle) < smallAngle && hasPictureAtEdge(grey, dpi)))
        return *this;
    // With room for the corners.
    const int room = int(std::abs(std::sin(angle)) * std::max(grey.width(), grey.height()) / 2);
    const Pixels level = grey.part(grown(grey.bounds(), room)).rotated(angle);
    // The ink is made anew from the turned grey, as turning black and white pixels by a small
    // angle would leave ragged edges.
    Cutout result = rotatedInto(level, level.blackWhite(), angle);
    OffsetRect(&result.frame, room, room);
    return result;
}

Cutout Cutout::withDarkPrint() const {
    const WithoutTints clear(grey, ink, dpi);
    Cutout result = with(clear.grey, ink);
    // Ink is made again only where a tint was removed. Panels are looked for afterwards, on the
    // new ink.
    for (const RECT& place : clear.places)
        result.ink = needed(result.ink.with(clear.grey.part(place).blackWhite(), {place.left, place.top}));
    for (const Panel& panel : panelsOn(result.ink, dpi))
        result = result.withDarkPrintOn(panel, printBeside(panel, result.ink, dpi));
    return result;
}

Cutout Cutout::withDarkPrintEverywhere() const {
    const Cutout result = withDarkPrint();
    const Pixels parts = invertedPartsOf(result.grey, result.ink, dpi);
    return parts ? result.with(inverted(result.grey, parts), inverted(result.ink, parts)) : result;
}

Cutout Cutout::withDarkPrintOn(const Panel& panel, const Pixels& beside, size_t fewestLetters) const {
    const auto& [place, inner] = panel;
    // The namespace is needed, as the method of the same name hides the function.
    const Pixels print = reading::withDarkPrint(grey.part(inner));
    if (!print || !looksPrinted(print))
        return *this;
    const Pixels letters = needed(print.blackWhite());
    if (countLetters(letters, dpi) < fewestLetters)
        return *this;
    // The whole panel is cleared with its border, except for the print beside it if there is some.
    // Only then is the dark print put inside, or it would be cleared as well.
    const Cutout paper =
        beside ? without(blankLike(ink).blackened({{place}}).whitened(beside)) : without({&place, 1});
    return paper.with(paper.grey.with(print, {inner.left, inner.top}),
                      paper.ink.with(letters, {inner.left, inner.top}));
}

Cutout Cutout::onlyPrint(Print wanted) const {
    const Pixels print = needed(wanted == Print::Light   ? paperOf(grey)
                                : wanted == Print::Black ? blackOf(grey)
                                                         : ink);
    std::vector<RECT> others = blobsOf(print);
    // What has the size of a letter is struck from the list, since the list holds what will be
    // removed. At 300 dpi, pieces from 12 to 299 pixels high stay, unless their box covers half of
    // the frame or more.
    std::erase_if(others, [&](const RECT& piece) {
        return heightOf(piece) >= dpi / 25 && heightOf(piece) < dpi && 2 * areaOf(piece) < areaOf(frame);
    });
    return withOnly(needed(print.whitened(needed(blobsWith(print, others)))));
}

Cutout Cutout::withOnly(const Pixels& print) const { return with(needed(print.inDepth(8)), print); }

Cutout::Point Cutout::toPage(Point point) const {
    return {origin.x + point.x * across.x - point.y * across.y,
            origin.y + point.x * across.y + point.y * across.x};
}

int Cutout::inTwips(double pixels) const { return int(std::lround(pixels * std::hypot(across.x, across.y))); }

// Scales only, without position or turn. For a place on the page there is onPage.
RECT Cutout::inTwips(const RECT& area) const {
    return {inTwips(area.left), inTwips(area.top), inTwips(area.right), inTwips(area.bottom)};
}

RECT Cutout::onPage(const RECT& area) const {
    const Point centre = toPage({(area.left + area.right) / 2.0, (area.top + area.bottom) / 2.0});
    // Half the size of the upright box around the turned area. After a quarter turn width and
    // height change places: at 4.8 twips to the pixel, 100 by 20 pixels become 96 by 480 twips.
    const double x = (std::abs(across.x) * widthOf(area) + std::abs(across.y) * heightOf(area)) / 2;
    const double y = (std::abs(across.y) * widthOf(area) + std::abs(across.x) * heightOf(area)) / 2;
    return common(rounded(centre.x - x, centre.y - y, centre.x + x, centre.y + y), page);
}

RECT Cutout::pageInPixels() const {
    const double pixel = std::hypot(across.x, across.y);
    // The reverse of toPage for the middle of the page. Dividing by the length of `across` twice,
    // here and below, gives pixels.
    const double right = (page.right / 2.0 - origin.x) / pixel, down = (page.bottom / 2.0 - origin.y) / pixel;
    const Point centre{(right * across.x + down * across.y) / pixel,
                       (down * across.x - right * across.y) / pixel};
    const bool liesOnItsSide = std::abs(across.y) > std::abs(across.x);
    const double x = (liesOnItsSide ? page.bottom : page.right) / pixel / 2,
                 y = (liesOnItsSide ? page.right : page.bottom) / pixel / 2;
    return rounded(centre.x - x, centre.y - y, centre.x + x, centre.y + y);
}

RECT Cutout::fromPage(const RECT& place) const {
    // Only `across.x` is used, so this is for cutouts that stand upright. After a quarter turn it
    // is about 0, and the result has no meaning.
    const auto pixel = [&](double twips) { return LONG(std::lround(twips / across.x)); };
    return {pixel(place.left - origin.x), pixel(place.top - origin.y), pixel(place.right - origin.x),
            pixel(place.bottom - origin.y)};
}

std::vector<RECT> Cutout::fromPage(const LLEShape& shape) const {
    std::vector<RECT> areas;
    for (const RECT& place : std::span(shape.GetRectArray(), size_t(shape.GetRectCount())))
        areas.push_back(fromPage(place));
    return areas;
}

} // namespace reading
