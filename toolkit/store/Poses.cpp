#include "toolkit/store/Poses.h"

#include <cmath>

namespace store {

Turn Turn::straightening(double radians, SIZE picture) {
    const double cosine = std::cos(radians), sine = std::sin(radians), x = picture.cx / 2.0,
                 y = picture.cy / 2.0;
    Turn turn;
    turn.xx = turn.yy = cosine;
    turn.xy = -sine;
    turn.yx = sine;
    turn.dx = x - cosine * x + sine * y;
    turn.dy = y - sine * x - cosine * y;
    return turn;
}

Turn Turn::quarters(int count, bool upsideDown, SIZE picture) {
    Turn turn;
    for (int i = 0; i < count; ++i) {
        Turn quarter;
        quarter.xx = quarter.yy = 0;
        quarter.xy = -1;
        quarter.yx = 1;
        quarter.dx = picture.cy;
        turn = turn.followedBy(quarter);
        std::swap(picture.cx, picture.cy);
    }
    Turn flip;
    flip.yy = -1;
    flip.dy = picture.cy;
    return upsideDown ? turn.followedBy(flip) : turn;
}

bool Turn::isNone() const { return xx == 1 && yy == 1 && xy == 0 && yx == 0 && dx == 0 && dy == 0; }

Turn Turn::followedBy(const Turn& next) const {
    Turn both;
    both.xx = next.xx * xx + next.xy * yx;
    both.xy = next.xx * xy + next.xy * yy;
    both.dx = next.xx * dx + next.xy * dy + next.dx;
    both.yx = next.yx * xx + next.yy * yx;
    both.yy = next.yx * xy + next.yy * yy;
    both.dy = next.yx * dx + next.yy * dy + next.dy;
    return both;
}

// No turn changes a distance, so rows and columns only change places.
Turn Turn::reversed() const {
    Turn back = *this;
    std::swap(back.xy, back.yx);
    back.dx = -(back.xx * dx + back.xy * dy);
    back.dy = -(back.yx * dx + back.yy * dy);
    return back;
}

RECT Turn::of(const RECT& place) const {
    const double x = (place.left + place.right) / 2.0, y = (place.top + place.bottom) / 2.0;
    int width = place.right - place.left, height = place.bottom - place.top;
    if (std::abs(xy) > std::abs(xx)) // it lies on its side now
        std::swap(width, height);
    const int left = int(std::lround(xx * x + xy * y + dx - width / 2.0)),
              top = int(std::lround(yx * x + yy * y + dy - height / 2.0));
    return {left, top, left + width, top + height};
}

LLEShape Turn::of(const LLEShape& place) const {
    const RECT bound = of(place.bound);
    const bool keepsSides = std::abs(xx) > std::abs(xy) && xx > 0 && yy > 0;
    if (!place.IsIrregular() || !keepsSides)
        return bound; // lines have no area and would not survive an offset
    LLEShape moved = place;
    moved.Offset(bound.left - place.bound.left, bound.top - place.bound.top);
    return moved;
}

TextRef Turn::of(const TextRef& text) const {
    if (!text || isNone())
        return text;
    const auto turned = std::make_shared<PageText>(*text);
    for (NodeRef* part : turned->parts())
        *part = of(*part);
    return turned;
}

NodeRef Turn::of(const NodeRef& node) const {
    if (!node)
        return node;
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
    fromFirst.push_back(fromFirst[size_t(current)].followedBy(turn));
    return int(fromFirst.size()) - 1;
}

Turn Poses::since(int pose) const {
    if (pose == current || pose < 0 || size_t(pose) >= fromFirst.size())
        return Turn();
    return fromFirst[size_t(pose)].reversed().followedBy(fromFirst[size_t(current)]);
}

} // namespace store
