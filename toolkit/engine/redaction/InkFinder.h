// Finds the ink of letters on the page's picture, for redaction. The rectangles of letters are recognition's
// guess: they may miss a part of a letter or a whole one. So they only tell where to look, and the ink
// decides.
#pragma once

#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/store/Picture.h"

namespace engine {

// Rectangles in twips that cover the letters of these ranges, and whatever else is printed between them and
// the nearest letters that stay.
std::vector<RECT> inkOf(const PageTree& tree, const std::vector<LLERange>& ranges,
                        const store::Picture& picture);

} // namespace engine
