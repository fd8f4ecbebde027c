// The coordinates of a line of text that may be turned: x runs along the text, y from its top to its bottom.
#pragma once

#include "platform/core/Types.h"

#include <algorithm>

namespace platform {

struct TextFrame {
    static constexpr int upwards = 900, downwards = 2700;

    POINT origin{0, 0};
    int escapement = 0; // any other than the two above is horizontal

    bool turned() const { return escapement == upwards || escapement == downwards; }

    POINT place(LONG x, LONG y) const {
        return escapement == upwards     ? POINT{origin.x + y, origin.y - x}
               : escapement == downwards ? POINT{origin.x - y, origin.y + x}
                                         : POINT{origin.x + x, origin.y + y};
    }
    RECT place(const RECT& r) const { return spanned(place(r.left, r.top), place(r.right, r.bottom)); }

    // The inverses of `place`.
    POINT find(POINT point) const {
        const LONG dx = point.x - origin.x, dy = point.y - origin.y;
        return escapement == upwards     ? POINT{-dy, dx}
               : escapement == downwards ? POINT{dy, -dx}
                                         : POINT{dx, dy};
    }
    RECT find(const RECT& r) const {
        return spanned(find(POINT{r.left, r.top}), find(POINT{r.right, r.bottom}));
    }

    bool operator==(const TextFrame& other) const {
        return origin.x == other.origin.x && origin.y == other.origin.y && escapement == other.escapement;
    }

private:
    static RECT spanned(POINT a, POINT b) {
        return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
    }
};

} // namespace platform
