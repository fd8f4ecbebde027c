// The ink of a page as if the text of a box ran horizontally, in pixels that are turned with it.
#pragma once

#include "platform/core/Rectangles.h"
#include "toolkit/store/Picture.h"

#include <vector>

namespace engine {

// Columns or rows, from the first to behind the last.
struct Span {
    int left, right;
    int width() const { return right - left; }
};

using platform::overlap;

class LevelInk {
public:
    LevelInk(const store::Picture& picture, int direction);
    explicit operator bool() const { return bool(pixels); }

    RECT inPixels(RECT twips) const;
    RECT inTwips(RECT area) const;

    // The parts of the area's width that have ink, without rules: what is longer than `longest`. A line that
    // runs under several letters would join them all.
    std::vector<Span> printedIn(const RECT& area, int longest) const;
    // The strokes that run on beyond the area, upwards or downwards: a rectangle for each. One that goes on
    // for more than `reach` rows is a line or belongs to other letters, and each ends before a letter that
    // stays.
    std::vector<RECT> tailsOf(const RECT& area, int step, int reach, int longest,
                              const std::vector<RECT>& staying) const;
    int countIn(const RECT& area) const;
    RECT boundsIn(const RECT& area) const;

private:
    struct Row {
        std::vector<Span> strokes;
        bool hasRule = false;
    };
    Row rowOf(int y, Span columns, int longest) const;
    bool isInk(int x, int y) const;

    const store::Picture& picture;
    const store::Pixels pixels;
    const int direction;
};

} // namespace engine
