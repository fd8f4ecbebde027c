// A page as a section of a word processor's document. There text only flows, so what stands at the right or
// in the middle keeps its place by its format, and running lines go into header and footer.
#pragma once

#include "toolkit/engine/formats/RunningLines.h"

#include <map>
#include <optional>
#include <vector>

namespace engine {

struct PicturePlace {
    int left;                    // from the margin
    std::optional<int> top = {}; // from that of the paragraph after it, if text flows around the picture
    bool continuesLine = false;  // that of the picture before it
    std::vector<int> next = {};  // where those that continue this one's line stand, from the margin
};

struct Section {
    store::PageText text; // its body has no rule lines, and its header and footer have their places
    std::map<LONG, PicturePlace> pictures; // by the second words of their ids
    CountedPage count;                     // its printed number is in header or footer
};

Section sectionOf(const store::PageText& page, const RunningLines& running);

} // namespace engine
