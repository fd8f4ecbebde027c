/*
 * Works out where places on a picture end up once it is turned, shifted or freed from perspective.
 * Each change is a 3 by 3 matrix on x, y and 1. Points are divided by the depth that its third row
 * gives; rectangles, shapes and whole page texts are carried over by way of points. Poses keeps
 * the matrix from the first pose to each later one, so the way between two poses is one matrix
 * reversed, followed by the other.
 */
#include "toolkit/store/Poses.h"

#include "platform/core/Rectangles.h"

#include <algorithm>
#include <cmath>

namespace store {

Turn Turn::straightening(double radians, SIZE picture, double perspective) {
    const double cosine = std::cos(radians), sine = std::sin(radians), x = picture.cx / 2.0,
                 y = picture.cy / 2.0;
    // The third row is `perspective` times the turned x, plus 1, so depth grows along the picture
    // as it lies after the turn, not before it.
    const Turn aboutOrigin(
        {{{cosine, -sine, 0}, {sine, cosine, 0}, {perspective * cosine, -perspective * sine, 1}}});
    return shift(-x, -y).followedBy(aboutOrigin).followedBy(shift(x, y));
}

Turn Turn::quarters(int count, bool upsideDown, SIZE picture) {
    Turn turn;
    for (int i = 0; i < count; ++i) {
        // A quarter to the right takes (x, y) to (height - y, x): in a picture 200 wide and 100
        // high, (0, 0) goes to (100, 0). The sides are swapped afterwards, so that the next
        // quarter and the flip use the new height.
        turn = turn.followedBy(Turn({{{0, -1, double(picture.cy)}, {1, 0, 0}, {0, 0, 1}}}));
        std::swap(picture.cx, picture.cy);
    }
    const Turn flip({{{1, 0, 0}, {0, -1, double(picture.cy)}, {0, 0, 1}}});
    return upsideDown ? turn.followedBy(flip) : turn;
}

Turn Turn::shift(double right, double down) { return Turn({{{1, 0, right}, {0, 1, down}, {0, 0, 1}}}); }

bool Turn::isNone() const { return rows == Turn().rows; }

Turn Turn::followedBy(const Turn& next) const {
    // Points are columns, so the later matrix is the left factor; the other order would apply
    // `next` first.
    Matrix both{};
    for (size_t row = 0; row < 3; ++row)
        for (size_t column = 0; column < 3; ++column)
            for (size_t i = 0; i < 3; ++i)
                both[row][column] += next.rows[row][i] * rows[i][column];
    return Turn(both);
}

Turn Turn::reversed() const {
    // Going round in a circle to the next two rows and columns gives each cofactor its sign
    // without a factor of -1.
    const auto cofactor = [&](size_t row, size_t column) {
        const auto &one = rows[(row + 1) % 3], &other = rows[(row + 2) % 3];
        const size_t next = (column + 1) % 3, last = (column + 2) % 3;
        return one[next] * other[last] - one[last] * other[next];
    };
    double determinant = 0;
    for (size_t column = 0; column < 3; ++column)
        determinant += rows[0][column] * cofactor(0, column);
    Matrix back;
    for (size_t row = 0; row < 3; ++row)
        for (size_t column = 0; column < 3; ++column)
            back[row][column] = cofactor(column, row) / determinant;
    return Turn(back);
}

Turn Turn::inTwips(int dpi) const {
    const double twips = 1440.0 / dpi;
    Turn turn = *this;
    // At 96 dpi a pixel is 15 twips: a shift of 10 becomes 150, and the perspective of a pixel is
    // divided by 15. The turning part has no unit and stays.
    for (size_t i = 0; i < 2; ++i) {
        turn.rows[i][2] *= twips;
        turn.rows[2][i] /= twips;
    }
    return turn;
}

Turn::Point Turn::of(const Point& place) const {
    constexpr double nearest = 0.1; // what is nearer, or behind the camera, lies far beyond the picture
    const auto times = [&](const std::array<double, 3>& row) {
        return row[0] * place.x + row[1] * place.y + row[2];
    };
    const double depth = std::max(times(rows[2]), nearest);
    return {times(rows[0]) / depth, times(rows[1]) / depth};
}

RECT Turn::of(const RECT& place) const {
    struct Line {
        Point from, to;
        double width() const { return std::abs(to.x - from.x); }
        double height() const { return std::abs(to.y - from.y); }
        int length() const { return int(std::lround(std::hypot(width(), height()))); }
    };
    // The middle lines are measured instead of the corners, so a slight slant doesn't enlarge the
    // rectangle.
    const double x = (place.left + place.right) / 2.0, y = (place.top + place.bottom) / 2.0;
    Line across{of(Point{double(place.left), y}), of(Point{double(place.right), y})},
        down{of(Point{x, double(place.top)}), of(Point{x, double(place.bottom)})};
    // After a quarter turn, a place 100 wide and 20 high has an upright `across` of 100 and a
    // level `down` of 20. Swapped, they give a width of 20 and a height of 100.
    if (across.height() + down.width() > across.width() + down.height()) // it lies on its side now
        std::swap(across, down);
    const int width = across.length(), height = down.length(),
              left = int(std::lround((across.from.x + across.to.x - width) / 2)),
              top = int(std::lround((down.from.y + down.to.y - height) / 2));
    return {left, top, left + width, top + height};
}

LLEShape Turn::of(const LLEShape& place) const {
    const RECT bound = of(place.bound);
    // True for a turn of less than 45 degrees that doesn't mirror. An irregular outline is then
    // moved without being slanted; after a larger turn only its bounding rectangle is left.
    const bool keepsSides = rows[0][0] > std::abs(rows[0][1]) && rows[1][1] > 0;
    if (!place.IsIrregular() || !keepsSides)
        return bound; // lines have no area and would not survive an offset
    LLEShape moved = place;
    const POINT way = wayOf(place.bound);
    moved.Offset(way.x, way.y);
    return moved;
}

POINT Turn::wayOf(const RECT& place) const {
    const POINT from = platform::centreOf(place), to = platform::centreOf(of(place));
    return {to.x - from.x, to.y - from.y};
}

TextRef Turn::of(const TextRef& text) const {
    if (!text || isNone())
        return text;
    const auto turned = std::make_shared<PageText>(*text);
    for (NodeRef* part : turned->parts())
        *part = of(*part);
    for (RECT& ink : turned->markedInk)
        ink = boundsOf(ink);
    for (RECT& ink : turned->unmarkedInk)
        ink = of(ink);
    return turned;
}

// With its corners, however long it is: a slanting line covers more.
RECT Turn::boundsOf(const RECT& place) const {
    RECT bounds{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (const LONG x : {place.left, place.right})
        for (const LONG y : {place.top, place.bottom}) {
            const Point corner = of(Point{double(x), double(y)});
            // The cast drops the fraction, so one is added on the far sides: a corner at 10.4
            // gives a right side of 11.
            bounds = {std::min(bounds.left, LONG(corner.x)), std::min(bounds.top, LONG(corner.y)),
                      std::max(bounds.right, LONG(corner.x) + 1),
                      std::max(bounds.bottom, LONG(corner.y) + 1)};
        }
    return bounds;
}

NodeRef Turn::of(const NodeRef& node) const {
    if (!node)
        return node;
    // Nodes and paragraphs are held by shared pointers, so each is copied before it changes; the
    // text passed in keeps its places.
    const auto turned = std::make_shared<TextNode>(*node);
    turned->source = of(node->placeOnPicture());
    for (NodeRef& child : turned->children)
        child = of(child);
    for (ParagraphRef& paragraph : turned->paragraphs) {
        const auto copy = std::make_shared<Paragraph>(*paragraph);
        for (LLELetter& letter : copy->letters)
            if (letter.hasInk())
                letter.place = of(letter.place);
        paragraph = copy;
    }
    return turned;
}

int Poses::add(const Turn& turn) {
    // The present pose stays until goTo is called. Poses are only appended, so a number once given
    // stays valid.
    fromFirst.push_back(fromFirst[size_t(current)].followedBy(turn));
    return int(fromFirst.size()) - 1;
}

Turn Poses::since(int pose) const {
    // Returning a plain Turn here keeps isNone true, which compares exactly and could fail after
    // rounding. Otherwise the way leads back to the first pose and on to the present: from a shift
    // of 10 to one of 25, it is 15.
    if (pose == current || pose < 0 || size_t(pose) >= fromFirst.size())
        return Turn();
    return fromFirst[size_t(pose)].reversed().followedBy(fromFirst[size_t(current)]);
}

} // namespace store
