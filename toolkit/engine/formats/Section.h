// A page as a section of a word processor's document. There text only flows, so what stands at the right or
// in the middle keeps its place by its format, and running lines go into header and footer.
#pragma once

#include "toolkit/engine/formats/RunningLines.h"

namespace engine {

// Its body has no rule lines, and its header and footer have their places.
store::PageText sectionOf(const store::PageText& page, const RunningLines& running);

} // namespace engine
