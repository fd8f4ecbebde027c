// How a page's picture lies. Straightening or turning the picture gives it a new pose, and undoing that the
// former one; redaction and edited pixels leave it as it is. A place that is kept for later is kept together
// with the number of the pose in which it was taken.
#pragma once

#include "toolkit/store/PageText.h"

#include <vector>

namespace store {

// A motion of the whole picture, in twips.
class Turn {
public:
    Turn() = default;                                        // none
    static Turn straightening(double radians, SIZE picture); // to the right, about the centre
    static Turn quarters(int count, bool upsideDown, SIZE picture);

    bool isNone() const;
    Turn reversed() const;
    Turn followedBy(const Turn& next) const;

    // Places go with their centre: they stay upright and keep their size.
    RECT of(const RECT& place) const;
    LLEShape of(const LLEShape& place) const;
    TextRef of(const TextRef& text) const; // the places on the picture only; the layout stays

private:
    NodeRef of(const NodeRef& node) const;

    double xx = 1, xy = 0, dx = 0, yx = 0, yy = 1, dy = 0;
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
