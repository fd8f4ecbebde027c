// The bars over redacted text, and the marks of text that is to be redacted. They are as high as their line,
// without the space that wide spacing puts below it, unless they would hide letters of another line: nobody
// could tell these from redacted ones.
#pragma once

#include "toolkit/engine/layout/PageLayout.h"

namespace engine {

// The line with the height of the bar over its letters from `first` to `end`.
Line barOver(const PageLayout& page, int paragraph, Line line, int first, int end);

// Bars change with the letters beside them: adds those that a change of the page touches.
RECT withTouchedBars(const PageLayout& page, const RECT& changed);

} // namespace engine
