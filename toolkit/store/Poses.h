// How a page's picture lies. Straightening or turning the picture gives it a new pose, and undoing that the
// former one; redaction and edited pixels leave it as it is. A place that is kept for later is kept together
// with the number of the pose in which it was taken.
#pragma once

#include "toolkit/store/PageText.h"

#include <array>
#include <vector>

namespace store {

// What was done to the whole picture, in twips: it was moved, turned, or freed from a camera's perspective.
class Turn {
public:
    struct Point {
        double x, y;
    };
    using Matrix = std::array<std::array<double, 3>, 3>;

    Turn() = default; // none
    // To the right, about the centre. Then each distance from there is divided by its place's depth, which is
    // 1 in the middle and grows by `perspective` a twip to the right.
    static Turn straightening(double radians, SIZE picture, double perspective = 0);
    static Turn quarters(int count, bool upsideDown, SIZE picture);
    static Turn shift(double right, double down);

    bool isNone() const;
    Turn reversed() const;
    Turn followedBy(const Turn& next) const;
    Turn inTwips(int dpi) const; // of one that was made for pixels

    Point of(const Point& place) const;
    // Places stay upright. They keep their size, unless the picture is nearer or farther there now.
    RECT of(const RECT& place) const;
    LLEShape of(const LLEShape& place) const;
    TextRef of(const TextRef& text) const; // the places on the picture only; the layout stays

    POINT wayOf(const RECT& place) const; // of its centre
    RECT boundsOf(const RECT& place) const;

    const Matrix& matrix() const { return rows; } // for x, y and 1; the third row gives the depth

private:
    explicit Turn(const Matrix& rows) : rows(rows) {}
    NodeRef of(const NodeRef& node) const;

    Matrix rows{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
};

class Poses {
public:
    int present() const { return current; }
    int add(const Turn& turn); // what leads from the present pose to a new one; returns its number
    void goTo(int pose) { current = pose; }
    // Leads to the present pose. An unknown one, as of a piece from elsewhere, counts as the present.
    Turn since(int pose) const;

private:
    std::vector<Turn> fromFirst{Turn()}; // to each pose
    int current = 0;
};

} // namespace store
