// Lines of light letters in dark areas of any shape and shade, photographs too.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"

namespace reading {

struct LightLines {
    explicit LightLines(const Cutout& sheet);

    std::vector<RECT> places; // with dots and accents
    Pixels ink;               // of the letters; empty without lines
};

} // namespace reading
