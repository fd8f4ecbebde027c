// What redaction has done to a picture, told by the outlines of its ink: a letter is hidden when no outline
// is left, and whole when all of it is.
#pragma once

#include "toolkit/store/Pixels.h"

struct RedactedInk {
    double nameLeft, restTaken; // shares of their outlines
};

// `before` shows the page, `name` nothing but the ink that had to go. All of 1 bit.
inline RedactedInk blackeningOf(const store::Pixels& before, const store::Pixels& name,
                                const store::Pixels& now) {
    int64_t outline = 0, left = 0, otherOutline = 0, taken = 0;
    for (int y = 0; y < before.height(); ++y)
        for (int x = 0; x < before.width(); ++x)
            for (const POINT beside : {POINT{x - 1, y}, POINT{x, y - 1}, POINT{x + 1, y}, POINT{x, y + 1}}) {
                if (!before.isInk(x, y) || before.isInk(beside.x, beside.y))
                    continue;
                const bool isVisible = !now.isInk(beside.x, beside.y);
                if (name.isInk(x, y)) {
                    ++outline;
                    left += isVisible;
                } else {
                    ++otherOutline;
                    taken += !isVisible;
                }
            }
    return {double(left) / double(std::max<int64_t>(outline, 1)),
            double(taken) / double(std::max<int64_t>(otherOutline, 1))};
}
