/*
 * Cuts letters out of a page as bitmaps and measures how much two of them differ. Connected ink is
 * gathered by a flood fill over a limited area, and the pieces are then kept, trimmed or dropped
 * before their pixels become a glyph. Pixels travel as page coordinates until the glyph is built,
 * which keeps its place on the page. The comparison works on the bitmaps alone and ignores that
 * place.
 */
#include "toolkit/learn/Glyph.h"

#include <algorithm>
#include <utility>

namespace learn {

namespace {

constexpr double strayWeight = 4;
constexpr int leastSlimness = 6; // of a thin stem: its height by its width. "(" and "[" have less

// In a glyph of few pixels nearly all lie at an edge, and they are all that tells "e" from "o". The figures
// were found on scans of 100 to 300 dpi.
double edgeWeightFor(int area) { return std::clamp(150.0 / area, 0.5, strayWeight); }

bool contains(const RECT& area, POINT point) {
    return point.x >= area.left && point.x < area.right && point.y >= area.top && point.y < area.bottom;
}

// An area off the page comes out with right not above left, or bottom not above top, which
// glyphWithin tests before it goes on.
RECT clipped(const RECT& area, const store::Pixels& page) {
    return {std::max(area.left, 0), std::max(area.top, 0), std::min(area.right, page.width()),
            std::min(area.bottom, page.height())};
}

struct Blot {
    std::vector<POINT> ink;
    bool isCut = false; // it goes on outside the area
};

// Collects the connected ink within an area of the page; each pixel is handed out once.
class BlotFinder {
public:
    BlotFinder(const store::Pixels& page, const RECT& area)
        : page(page), area(area), seen(size_t(area.right - area.left) * size_t(area.bottom - area.top)) {}

    Blot at(POINT start) {
        Blot blot;
        visit(start, blot);
        // The list of ink is also the queue. It grows during the loop, so it is read by index, as
        // iterators would not survive that.
        for (size_t next = 0; next < blot.ink.size(); ++next)
            for (int dy = -1; dy <= 1; ++dy)
                for (int dx = -1; dx <= 1; ++dx)
                    visit({blot.ink[next].x + dx, blot.ink[next].y + dy}, blot);
        return blot;
    }

private:
    void visit(POINT point, Blot& blot) {
        if (!page.isInk(point.x, point.y))
            return;
        // Comes before the index, which is valid inside the area alone.
        if (!contains(area, point)) {
            blot.isCut = true;
            return;
        }
        const size_t index = size_t((point.y - area.top) * (area.right - area.left) + point.x - area.left);
        if (!std::exchange(seen[index], 1))
            blot.ink.push_back(point);
    }

    const store::Pixels& page;
    const RECT area;
    std::vector<BYTE> seen;
};

bool hasInkAround(const Glyph& glyph, int x, int y) {
    for (int dy = -1; dy <= 1; ++dy)
        for (int dx = -1; dx <= 1; ++dx)
            if (glyph.isInk(x + dx, y + dy))
                return true;
    return false;
}

Glyph scaled(const Glyph& glyph, int width, int height) {
    Glyph result(RECT{0, 0, width, height});
    // Samples at the middle of each target pixel: from 4 columns to 2 it takes columns 1 and 3.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (glyph.isInk((2 * x + 1) * glyph.width() / (2 * width),
                            (2 * y + 1) * glyph.height() / (2 * height)))
                result.setInk(x, y);
    return result;
}

// On a slanted scan thin stems lean by a pixel, each at another height. That is most of their ink, but tells
// nothing: so their rows count as full or empty.
Glyph withFullRows(const Glyph& stem) {
    Glyph result(RECT{0, 0, stem.width(), stem.height()});
    for (int y = 0; y < stem.height(); ++y)
        for (int x = 0; x < stem.width(); ++x)
            if (stem.isInk(x, y)) {
                for (int filled = 0; filled < stem.width(); ++filled)
                    result.setInk(filled, y);
                break;
            }
    return result;
}

// At 3 pixels wide a height of 18 is enough, 17 is not.
bool isThinStem(const Glyph& glyph) { return glyph.width() * leastSlimness <= glyph.height(); }

} // namespace

// `bits` is sized from `bounds`, which must stay declared before it. A row of 17 pixels takes 4
// bytes.
Glyph::Glyph(const RECT& place) : bounds(place), bits(size_t(rowBytes() * height())) {}

Glyph::Glyph(std::span<const POINT> ink) {
    if (ink.empty())
        return;
    // Right and bottom are to lie one past the last pixel; the first round of the loop moves them
    // there even for a single point.
    RECT place{ink[0].x, ink[0].y, ink[0].x, ink[0].y};
    for (const POINT& point : ink)
        place = {std::min(place.left, point.x), std::min(place.top, point.y),
                 std::max(place.right, point.x + 1), std::max(place.bottom, point.y + 1)};
    if (place.right - place.left > largestGlyph || place.bottom - place.top > largestGlyph)
        return;
    *this = Glyph(place);
    for (const POINT& point : ink)
        setInk(point.x - place.left, point.y - place.top);
}

std::vector<POINT> Glyph::ink() const {
    std::vector<POINT> points;
    for (int y = 0; y < height(); ++y)
        for (int x = 0; x < width(); ++x)
            if (isInk(x, y))
                points.push_back({bounds.left + x, bounds.top + y});
    return points;
}

// A letter 40 pixels high may go on for 6 more.
int usualReach(const RECT& letter) { return 1 + (letter.bottom - letter.top) / 8; }

Glyph glyphWithin(const store::Pixels& page, const RECT& wanted, int reach) {
    const RECT area = clipped(wanted, page);
    if (area.right <= area.left || area.bottom <= area.top || area.right - area.left > largestGlyph ||
        area.bottom - area.top > largestGlyph)
        return {};
    // The fill may go `reach` beyond the area; ink that goes on even there marks its blot as cut.
    BlotFinder finder(
        page, clipped({area.left - reach, area.top - reach, area.right + reach, area.bottom + reach}, page));
    const auto isOutside = [&](POINT point) { return !contains(area, point); };
    struct Piece {
        Blot blot;
        size_t outside;
    };
    std::vector<Piece> pieces;
    size_t total = 0; // inside
    // A blot comes with its first pixel, and its others then yield nothing. The total must be
    // complete before shares can be judged, hence the second pass below.
    for (LONG y = area.top; y < area.bottom; ++y)
        for (LONG x = area.left; x < area.right; ++x)
            if (Blot blot = page.isInk(x, y) ? finder.at({x, y}) : Blot(); !blot.ink.empty()) {
                const size_t outside = size_t(std::ranges::count_if(blot.ink, isOutside));
                total += blot.ink.size() - outside;
                pieces.push_back({std::move(blot), outside});
            }
    std::vector<POINT> ink;
    for (auto& [blot, outside] : pieces) {
        const size_t inside = blot.ink.size() - outside;
        const bool goesOn = blot.isCut || outside > 0;
        // Of 200 pixels inside, a piece that goes on outside needs 40 to stay. One that ends
        // inside, such as the dot of an i, stays however small.
        const bool isSliver = goesOn && inside * 5 < total;
        const bool isNeighbour = blot.isCut || outside > inside;
        if (isSliver)
            continue;
        // What is left is the part inside the area, while a piece at least half inside that ends
        // within reach keeps all of its ink.
        if (isNeighbour)
            std::erase_if(blot.ink, isOutside);
        ink.insert(ink.end(), blot.ink.begin(), blot.ink.end());
    }
    return Glyph(ink);
}

Glyph inkAt(const store::Pixels& page, POINT point) {
    if (!page.isInk(point.x, point.y))
        return {};
    constexpr int reach = largestGlyph / 2;
    // At most 1024 pixels a side, so a blot that isn't cut fits into a glyph.
    const RECT area = clipped({point.x - reach, point.y - reach, point.x + reach, point.y + reach}, page);
    const Blot blot = BlotFinder(page, area).at(point);
    return blot.isCut ? Glyph() : Glyph(blot.ink);
}

double difference(const Glyph& glyph, const Glyph& learned) {
    // The learned shape alone decides, so that both are treated alike. It must not be empty, as
    // its area divides the sum.
    const bool isStem = isThinStem(learned);
    const Glyph model = isStem ? withFullRows(learned) : learned;
    const Glyph fitted = scaled(isStem ? withFullRows(glyph) : glyph, model.width(), model.height());
    const int area = model.width() * model.height();
    // 1 at 150 pixels, 0.5 from 300 up, and 4 at 37 or fewer, where edges count as much as strays.
    const double edgeWeight = edgeWeightFor(area);
    double differing = 0;
    // Looks for nearby ink in whichever of the two has none at this pixel. In 20 by 30 pixels, 60
    // differing ones at edges give 30 / 600 = 0.05, and 60 strays 0.4.
    for (int y = 0; y < model.height(); ++y)
        for (int x = 0; x < model.width(); ++x)
            if (const bool isInk = model.isInk(x, y); isInk != fitted.isInk(x, y))
                differing += hasInkAround(isInk ? fitted : model, x, y) ? edgeWeight : strayWeight;
    return differing / area;
}

} // namespace learn
